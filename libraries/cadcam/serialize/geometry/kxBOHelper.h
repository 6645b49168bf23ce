#pragma once

#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/serialize/geometry/kxBO2dGeometry.h"
#include "cadcam/serialize/geometry/kxBO3dShape.h"

#include <array>
#include <map>
#include <memory_resource>
#include <tuple>

namespace cadcam
{

/// The frame through which the larger formats write their geometry, shapes and meshes to one stream,
/// for kxBIHelper to read. Every write returns the stream. The same objects always give the same
/// bytes. T is float or double.
class kxBOHelper
{
public:
    /// The stream must outlive the frame. Contours and shapes keep the full layout in any case.
    kxBOHelper(misc::kxBinOutputStream& stream, bool shortLayout);

    misc::kxBinOutputStream& WriteInteger(int value) { return m_basic << value; }
    template <class T>
    misc::kxBinOutputStream& WritePoint3d(const kxTPoint3d<T>& point);
    template <class T>
    misc::kxBinOutputStream& WriteContour(const kx2dContour<T>& contour);
    misc::kxBinOutputStream& WritePolyLine(const kx2dPolyLine<double>& polyLine);

    /// The pointer may be empty.
    template <class T>
    misc::kxBinOutputStream& WriteOptionalShape(const misc::kxAutoPointer<kx3dShape<T>>& shape);

    /// The pointer may be empty. A mesh that equals one written before takes only that one's id; for
    /// this the frame keeps a fingerprint of each. misc::kxIdxRangeException, before anything is
    /// written, for a triangle that names a point that isn't there, and for more normals than the short
    /// layout can name.
    template <class T>
    misc::kxBinOutputStream& WriteMesh(const misc::kxAutoPointer<kxTMesh<T>>& mesh);

    /// For an owner who drops the bytes of a record that failed: the meshes written since the last
    /// call then don't count as written either.
    void EndRecord(bool isKept);

private:
    template <class T>
    struct Precision
    {
        explicit Precision(misc::kxBinOutputStream& stream) : geometries(stream), shapes(stream) {}

        kxBO2dGeometry<T> geometries;
        kxBO3dShape<T> shapes;
        /// The ids lie together in it. Strewn between the large blocks that come and go with every mesh, they would
        /// keep the process from using these again.
        std::pmr::monotonic_buffer_resource idMemory{1 << 16};
        std::pmr::map<std::array<std::uint64_t, 2>, std::uint64_t> meshIds{&idMemory}; ///< by fingerprint
    };

    template <class T>
    Precision<T>& In()
    {
        return std::get<Precision<T>>(m_precisions);
    }

    misc::kxBinOutputStream& m_stream;
    misc::kxBOBasicTypes m_basic;
    bool m_shortLayout;
    std::tuple<Precision<float>, Precision<double>> m_precisions;
    std::uint64_t m_lastMeshId = 0;
    std::uint64_t m_lastKeptMeshId = 0;
};

} // namespace cadcam
