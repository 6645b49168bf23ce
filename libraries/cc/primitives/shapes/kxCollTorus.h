#pragma once

#include "cc/primitives/shapes/kxCollAnalyticGeo.h"

namespace cc
{

/// A rounded corner: what a ball covers whose centre runs all over a disc across the axis. Its lowest points lie at the
/// axial position.
class kxCollTorus : public kxCollKind<kxCollTorus>
{
public:
    static constexpr const wchar_t* className = L"kxCollTorus";

    /// Throws CollCoreException for a corner radius below 1e-9, for one above the outer radius and for numbers that
    /// aren't finite.
    kxCollTorus(double axialPosition, double outerRadius, double cornerRadius, const kxTolerance& tolerance);

    double GetBottomRadius() const override { return m_majorRadius + m_minorRadius; }
    double GetTopRadius() const override { return m_majorRadius + m_minorRadius; }

    /// Of the disc.
    double GetMajorRadius() const { return m_majorRadius; }
    /// Of the ball.
    double GetMinorRadius() const { return m_minorRadius; }

private:
    double m_majorRadius;
    double m_minorRadius;
};

} // namespace cc
