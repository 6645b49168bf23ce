#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"
#include "cadcam/serialize/geometry/kxBIO2dGeometry.h"
#include "misc/streams/kxBOBasicTypes.h"

namespace cadcam
{

/// Writes geometry of the plane to a binary stream.
template <class T>
class kxBO2dGeometry : public kxBIO2dGeometry
{
public:
    /// Writes the record of what it visits. A reversed arc is stored as the arc that it travels.
    class kxBinGeom final : public kx2dGeometryConstVisitor<T>
    {
    public:
        explicit kxBinGeom(kxBO2dGeometry& writer) : m_out(writer.m_basic) {}

        /// Has no record: misc::kxException.
        void Visit(const kx2dCurve<T>& geometry) override;
        void Visit(const kx2dPolyLine<T>& geometry) override;
        void Visit(const kx2dContour<T>& geometry) override;
        void Visit(const kx2dArc<T>& geometry) override;
        void Visit(const kx2dLine<T>& geometry) override;
        void Visit(const kx2dPoint<T>& geometry) override;

    private:
        misc::kxBOBasicTypes& m_out;
    };

    /// The stream must outlive the writer.
    explicit kxBO2dGeometry(misc::kxBinOutputStream& stream) : m_stream(stream), m_basic(stream, false) {}

    /// A whole record.
    misc::kxBinOutputStream& operator<<(const kx2dGeometry<T>& geometry);

private:
    misc::kxBinOutputStream& m_stream;
    misc::kxBOBasicTypes m_basic;
};

extern template class kxBO2dGeometry<float>;
extern template class kxBO2dGeometry<double>;

} // namespace cadcam
