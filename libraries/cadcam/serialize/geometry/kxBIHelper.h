#pragma once

#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/serialize/BinaryVersion.h"
#include "cadcam/serialize/geometry/kxBI2dGeometry.h"
#include "cadcam/serialize/geometry/kxBI3dShape.h"

#include <map>
#include <tuple>

namespace cadcam
{

/// The frame through which the larger formats read their geometry, shapes and meshes from one
/// stream. Every read returns the stream. Input that ends too early throws kxmiscException 2018; a
/// read that fails leaves its target as it was. T is float or double.
class kxBIHelper
{
public:
    /// The stream must outlive the frame. The switches are those of misc::kxBIBasicTypes; contours
    /// and shapes keep the full layout in any case.
    kxBIHelper(misc::kxBinInputStream& stream, std::uint32_t version, bool shortLayout, bool wideCharacters,
               bool longSizes);

    std::uint32_t GetSupportedVersion() const { return newestBinaryVersion; }

    misc::kxBinInputStream& operator>>(int& value) { return m_basic >> value; }
    template <class T>
    misc::kxBinInputStream& operator>>(kxTPoint3d<T>& point);
    /// A record of another kind is refused before its body is read.
    template <class T>
    misc::kxBinInputStream& operator>>(kx2dContour<T>& contour);
    /// Up to version 48 it appends, point by point; later versions replace the points.
    misc::kxBinInputStream& operator>>(kx2dPolyLine<double>& polyLine);

    /// Empties the pointer where no shape was stored.
    template <class T>
    misc::kxBinInputStream& ReadOptionalShape(misc::kxAutoPointer<kx3dShape<T>>& shape);

    /// Empties the pointer where no mesh was stored. Records of one mesh give one shared object.
    /// misc::kxIdxRangeException for a triangle that names a point that isn't there; a corner whose
    /// normal isn't there has none.
    template <class T>
    misc::kxBinInputStream& ReadMesh(misc::kxAutoPointer<kxTMesh<T>>& mesh);
    /// For records that hold a float mesh since version 789: before, it was units and a double mesh.
    misc::kxBinInputStream& ReadFormerDoubleMesh(misc::kxAutoPointer<kxTMesh<float>>& mesh);

private:
    template <class T>
    struct Precision
    {
        kxBI2dGeometry<T> geometries;
        kxBI3dShape<T> shapes;
        std::map<std::uint64_t, misc::kxAutoPointer<kxTMesh<T>>> meshes; ///< by their ids
    };

    template <class T>
    Precision<T>& In()
    {
        return std::get<Precision<T>>(m_precisions);
    }
    template <class T, class Kind>
    void ReadGeometry(kxBIO2dGeometry::GeometryType type, Kind& target);

    misc::kxBinInputStream& m_stream;
    misc::kxBIBasicTypes m_basic;
    std::uint32_t m_version;
    std::tuple<Precision<float>, Precision<double>> m_precisions;
};

} // namespace cadcam
