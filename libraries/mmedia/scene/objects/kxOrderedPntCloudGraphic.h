#pragma once

#include "cadcam/geometry/space/kxTOrderedPntCloud.h"
#include "mmedia/scene/objects/kx3dGraphicObject.h"

namespace mmedia
{

/// Shows a grid of points as a surface of strips.
class kxOrderedPntCloudGraphic : public kx3dGraphicObjectBase
{
public:
    using Grid = cadcam::kxTOrderedPntCloud<float>;

    kxOrderedPntCloudGraphic(const kxAutoPointer<Grid>& grid, std::uint16_t step, float flatTolerance,
                             bool simplifyAlongLines, bool simplifyAcrossLines)
        : kx3dGraphicObjectBase(grid), Step(step), FlatTolerance(flatTolerance), SimplifyAlongLines(simplifyAlongLines),
          SimplifyAcrossLines(simplifyAcrossLines), m_grid(grid)
    {
    }

    void AcceptVisitor(kx3dGraphicObjectVisitor& visitor) override { visitor.Visit(*this); }
    kxAutoPointer<Grid> GetGrid() const { return m_grid; }

    /// Every so many lines and points are used; with 0, none.
    std::uint16_t Step;
    /// A simplified strip leaves out points where its slope changes by less.
    float FlatTolerance;
    /// Both together are refused when the grid is drawn.
    bool SimplifyAlongLines;
    bool SimplifyAcrossLines;

private:
    kxAutoPointer<Grid> m_grid;
};

} // namespace mmedia
