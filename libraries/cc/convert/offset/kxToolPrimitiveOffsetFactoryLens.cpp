#include "cc/convert/offset/kxToolPrimitiveOffsetFactory.h"

#include "cc/convert/describe/PrimitiveFamilyVisitor.h"
#include "cc/primitives/shapes/kxCollLens.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

constexpr double tolerance = 1e-12;

/// Whether arcs that span a width rise enough to make a lens.
bool HasThickness(double arcWidth, double profileRadius)
{
    return arcWidth > 0.0 && profileRadius > tolerance && arcWidth * arcWidth > 4e-9 * profileRadius;
}

} // namespace

/// Arcs move about their centres, so the lower cap moves as it should. Lenses stay symmetric: the upper cap moves less,
/// but there is always more of the tool above it.
void kxToolPrimitiveOffsetFactory::Visit(const kxCollLens& lens)
{
    const double offset = GetUniformOffset();
    const double flatness = lens.GetFlatnessRadius();
    const double profileRadius = lens.GetProfileRadius() + offset;
    const double scale = profileRadius / lens.GetProfileRadius();
    const double rim = lens.GetBottomHeight() + 0.5 * lens.GetHeight();
    const std::uint32_t mode = lens.GetMode();
    const auto add = [&](double diameter, double newFlatness, std::uint32_t newMode)
    {
        if (HasThickness(0.5 * diameter - newFlatness, profileRadius))
            m_output.AddLens(diameter, profileRadius, lens.GetBottomHeight() - offset, newMode, newFlatness,
                             lens.GetRadiusReserve() + offset, lens.GetShrinkLimit() + offset);
    };

    if (mode == LensMode::TipWithCorner && offset < -tolerance)
        ShrinkTip(lens, -offset);
    else if (mode == LensMode::TipWithCorner)
        add(2.0 * (scale * (lens.GetRadius() - flatness) + flatness), flatness, mode);
    else if (mode == LensMode::Scaled || (mode == LensMode::WithRim && offset >= 0.0))
        add(scale * lens.GetDiameter(), scale * flatness, LensMode::Scaled);
    else if (mode == LensMode::WithRim)
    {
        const double radius = lens.GetRadius() + offset;
        const double arcWidth = std::max(radius - flatness, 0.0); // 0 when only the flat remains
        add(2.0 * radius, flatness, LensMode::Final);
        const double newRim = lens.GetProfileRadius() - std::sqrt(profileRadius * profileRadius - arcWidth * arcWidth);
        const double height = 0.5 * lens.GetHeight() - offset - newRim;
        if (radius > tolerance && height > tolerance)
            m_output.AddCylinder(radius, height, lens.GetBottomHeight() + newRim, OffsetMode::Final);
    }
    if (mode == LensMode::TipWithCorner || mode == LensMode::WithRim)
        AddRoundDisc(lens.GetRadius(), rim, offset);
}

/// Up to the radius of the tool's corner only the arc shrinks. From there on the tool's side comes in too.
void kxToolPrimitiveOffsetFactory::ShrinkTip(const kxCollLens& lens, double depth)
{
    const double left = lens.GetShrinkLimit() - depth;
    if (left < -tolerance)
        return;
    const double bottom = lens.GetBottomHeight() + depth;
    const double flatness = lens.GetFlatnessRadius();
    const double ofCorner = std::min(depth, lens.GetRadiusReserve());
    const double ofSide = depth - ofCorner;
    const double scale = 1.0 - ofCorner / lens.GetProfileRadius();
    const double radius = scale * (lens.GetRadius() - flatness) + flatness - ofSide;
    const double profileRadius = lens.GetProfileRadius() - depth;
    if (radius <= tolerance)
        return;
    if (!HasThickness(radius - flatness, profileRadius))
    {
        if (left > tolerance) // only the flat of the tip remains
            m_output.AddCylinder(radius, left, bottom, OffsetMode::CoveredWhenGrowing);
    }
    else
    {
        const kxCollLens tip(profileRadius, 2.0 * radius, bottom, lens.GetMode(), m_output.GetTolerance(), flatness,
                             lens.GetRadiusReserve() - ofCorner, left);
        // Its upper cap mustn't stand out of flutes that have lost as much at their top.
        if (tip.GetHeight() <= left - depth)
            m_output.Add(tip.Clone());
        else
            GetCaps(tip).first.AddTo(m_output);
    }
}

} // namespace cc
