#pragma once

#include "cadcam/geometry/shapes/kx3dShape.h"
#include "misc/streams/kxBOBasicTypes.h"

namespace cadcam
{

/// Writes solid shapes to a binary stream. A cone is stored as the truncated cone that it is.
template <class T>
class kxBO3dShape
{
public:
    /// Writes the record of what it visits.
    class kxBinShapeWriter final : public kx3dShapeVisitor<T>
    {
    public:
        explicit kxBinShapeWriter(kxBO3dShape& writer) : m_out(writer.m_basic) {}

        void Visit(const kxBox<T>& box) override;
        void Visit(const kxCylinder<T>& cylinder) override;
        void Visit(const kxCone<T>& cone) override;
        void Visit(const kxClosedTorus<T>& torus) override;
        void Visit(const kxTruncatedCone<T>& cone) override;
        void Visit(const kxSphere<T>& sphere) override;

    private:
        misc::kxBOBasicTypes& m_out;
    };

    /// The stream must outlive the writer.
    explicit kxBO3dShape(misc::kxBinOutputStream& stream) : m_stream(stream), m_basic(stream, false) {}

    /// A whole record.
    misc::kxBinOutputStream& operator<<(const kx3dShape<T>& shape);

private:
    misc::kxBinOutputStream& m_stream;
    misc::kxBOBasicTypes m_basic;
};

extern template class kxBO3dShape<float>;
extern template class kxBO3dShape<double>;

} // namespace cadcam
