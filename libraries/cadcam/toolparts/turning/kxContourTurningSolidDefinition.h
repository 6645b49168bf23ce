#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/toolparts/solids/kxSolidExtractor.h"
#include "cadcam/toolparts/turning/kxTypedExtrudedSolidDefinition.h"

namespace cadcam
{

/// A turning holder with a free outline, whose x is the tool's x and whose y is its -z: the outline 0..20 by 0..30
/// stands at x 0..20 and z -30..0. In a left-hand tool it is mirrored, to x -20..0.
template <class T>
class kxContourTurningSolidDefinition
    : public kxSolidKind<kxContourTurningSolidDefinition<T>, T, kxTypedExtrudedSolidDefinition<T>>
{
public:
    static constexpr SolidKind kind = SolidKind::ContourTurning;

    /// The contour is empty, or closed and free of crossings: else kxcadcamException 3415.
    kxContourTurningSolidDefinition(const kx2dContour<T>& contour, T height, TurningHand hand, ShankKind shank,
                                    measures::Units units);
    /// Empty.
    explicit kxContourTurningSolidDefinition(measures::Units units);

    bool operator==(const kxContourTurningSolidDefinition& other) const;

    const kx2dContour<T>& GetContour() const { return m_contour; }
    kx3dBoundingBox<T>& GetBoundingBox(kx3dBoundingBox<T>& box) const override;

private:
    void Scale(measures::Units units, const double& factor) override;

    kx2dContour<T> m_contour;
};

template <class T>
using kxContourTurningSolidDefinitionExtractor = kxSolidExtractor<kxContourTurningSolidDefinition, T>;

extern template class kxContourTurningSolidDefinition<float>;
extern template class kxContourTurningSolidDefinition<double>;

} // namespace cadcam
