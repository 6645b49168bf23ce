/*
 * Owns the primitives of a tool part and builds them from plain dimensions. The methods that take
 * dimensions hand the vector's tolerance to the constructors and replace borderline shapes by
 * simpler ones: a cone by a cylinder, a torus by a ball, a piece of a torus by a piece of a ball
 * or a barrel. Copying goes through Combine and so yields clones, while assignment swaps the
 * finished copy in. Positions and moves go to the primitives present at that moment; one added
 * later keeps its own.
 */
#include "cc/primitives/kxPrimitiveVector.h"

#include "cc/primitives/shapes/kxCollBarrel.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"
#include "cc/primitives/shapes/kxCollLens.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/primitives/shapes/kxCollTorus.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace cc
{

namespace
{

// Radii closer than this count as equal, in the cone, the torus and the piece of a torus alike.
constexpr double equalRadii = 1e-6;

} // namespace

// The tolerance is set first by the other constructor, since Combine compares it before it takes
// anything over.
kxPrimitiveVector::kxPrimitiveVector(const kxPrimitiveVector& other) : kxPrimitiveVector(other.m_tolerance)
{
    Combine(other);
}

// The parameter is already a copy or a moved vector, so whatever cloning may throw happens before
// this body runs, and the target is still untouched then.
kxPrimitiveVector& kxPrimitiveVector::operator=(kxPrimitiveVector other) noexcept
{
    m_primitives.swap(other.m_primitives);
    m_tolerance = other.m_tolerance;
    return *this;
}

void kxPrimitiveVector::Combine(const kxPrimitiveVector& other)
{
    if (!(m_tolerance == other.m_tolerance))
        throw misc::kxException(0, L"Combining geometries of different tolerances");
    // Cloning into a separate list keeps the vector unchanged when a Clone throws. It also allows
    // combining a vector with itself, as the loop is over before m_primitives grows.
    Primitives clones;
    for (const auto& primitive : other)
        clones.push_back(primitive->Clone());
    std::ranges::move(clones, std::back_inserter(m_primitives));
}

void kxPrimitiveVector::SetPosition(const kxFrame& frame)
{
    for (const auto& primitive : m_primitives)
        primitive->SetPosition(frame);
}

void kxPrimitiveVector::SetMotion(const kxFrameMove& move)
{
    for (const auto& primitive : m_primitives)
        primitive->SetMotion(move);
}

// Gives the end iterator for an empty vector, so callers test for that before they dereference or
// erase. Removing the lowest primitive uses the same search as GetLowestPrimitive and therefore
// hits the same one.
kxPrimitiveVector::Primitives::const_iterator kxPrimitiveVector::FindLowest() const
{
    return std::ranges::min_element(m_primitives, {},
                                    [](const auto& primitive) { return primitive->GetBottomHeight(); });
}

kxCollPrimitiveGeo* kxPrimitiveVector::GetLowestPrimitive() const
{
    return m_primitives.empty() ? nullptr : FindLowest()->get();
}

kxCollPrimitiveGeo* kxPrimitiveVector::GetHighestPrimitive() const
{
    kxCollPrimitiveGeo* highest = nullptr;
    // A later primitive has to be higher by more than 1e-12 to win, so rounding between equal tops
    // doesn't change the choice.
    for (const auto& primitive : m_primitives)
        if (!highest || primitive->GetTopHeight() > highest->GetTopHeight() + 1e-12)
            highest = primitive.get();
    return highest;
}

void kxPrimitiveVector::RemoveLowestPrimitive()
{
    if (!m_primitives.empty())
        m_primitives.erase(FindLowest());
}

void kxPrimitiveVector::AddCylinder(double radius, double height, double axialPosition, std::uint32_t mode)
{
    Add(std::make_unique<kxCollCylinder>(axialPosition, radius, height, mode, m_tolerance));
}

void kxPrimitiveVector::AddCone(double bottomRadius, double topRadius, double height, double axialPosition,
                                std::uint32_t mode)
{
    // Radii of 5 and 5.0000004 give a cylinder of radius 5.0000004; taking the larger one keeps
    // the solid from getting thinner than asked.
    if (std::abs(topRadius - bottomRadius) < equalRadii)
        AddCylinder(std::max(bottomRadius, topRadius), height, axialPosition, mode);
    else
        Add(std::make_unique<kxCollCone>(axialPosition, bottomRadius, topRadius, height, mode, m_tolerance));
}

void kxPrimitiveVector::AddSphere(double radius, double axialPosition)
{
    Add(std::make_unique<kxCollSphere>(axialPosition, radius, m_tolerance));
}

void kxPrimitiveVector::AddTorus(double outerRadius, double cornerRadius, double axialPosition)
{
    if (IsDegenerateTorus(outerRadius, cornerRadius))
        AddSphere(cornerRadius, axialPosition);
    else
        Add(std::make_unique<kxCollTorus>(axialPosition, outerRadius, cornerRadius, m_tolerance));
}

void kxPrimitiveVector::AddBarrel(const ArcProfile& profile, double axialPosition)
{
    Add(std::make_unique<kxCollBarrel>(profile, axialPosition, m_tolerance));
}

void kxPrimitiveVector::AddBarrelAdvanced(const ArcProfile& profile, double axialPosition)
{
    Add(std::make_unique<kxCollBarrelAdvanced>(profile, axialPosition, m_tolerance));
}

void kxPrimitiveVector::AddLens(double diameter, double profileRadius, double axialPosition, std::uint32_t mode,
                                double flatnessRadius, double radiusReserve, double shrinkLimit)
{
    Add(std::make_unique<kxCollLens>(profileRadius, diameter, axialPosition, mode, m_tolerance, flatnessRadius,
                                     radiusReserve, shrinkLimit));
}

void kxPrimitiveVector::AddTruncatedSphere(double radius, double axialPosition, const TruncationCuts& cuts)
{
    Add(std::make_unique<kxCollTruncatedSphere>(radius, axialPosition, cuts, m_tolerance));
}

void kxPrimitiveVector::AddTruncatedTorus(double outerRadius, double cornerRadius, double axialPosition,
                                          const TruncationCuts& cuts)
{
    // How far the centre of the corner's arc lies beyond the axis. With an outer radius of 2 and a
    // corner radius of 5 it is 3, so the centre sits at radius -3.
    const double missing = cornerRadius - outerRadius;
    if (std::abs(missing) < equalRadii)
        return AddTruncatedSphere(cornerRadius, axialPosition, cuts);
    // Written as a negation so that NaN, too, goes to the constructor of the torus and not into
    // the barrel arithmetic below.
    if (!(missing > 0.0))
        return Add(std::make_unique<kxCollTruncatedTorus>(outerRadius, cornerRadius, axialPosition, cuts, m_tolerance));

    // The arc crosses the axis. What it cuts off is a barrel that ends in two tips.
    const ArcProfile torus = ArcProfile::OfTorus(outerRadius, cornerRadius);
    // The arc has to be on the tool's side of the axis at both cuts; a cut beyond a tip would have
    // a negative radius. The small margin lets a cut exactly at a tip pass in spite of rounding.
    if (!(std::min(torus.GetRadiusAt(cuts.lower), torus.GetRadiusAt(cuts.upper)) >= -1e-9))
        throw CollCoreException(kxcollCoreException::toolDefinedWrong, L"torus majorRad == 0");
    // With the widest point between the cuts, the piece is a plain barrel. For radii 2 and 5 and
    // cuts at 2 and 7 it is 5 high, with the arc's centre 3 above its bottom.
    if (cuts.lower < cornerRadius && cuts.upper > cornerRadius)
        return AddBarrel({cuts.upper - cuts.lower, cornerRadius, -missing, cornerRadius - cuts.lower}, axialPosition);
    // Half the distance between the tips, by Pythagoras: 5² - 3² equals 2 * (5 + 3), so the root
    // is 4 and the tips lie at heights 1 and 9.
    const double toTip = std::sqrt(outerRadius * (cornerRadius + missing));
    const double tip = cornerRadius - toTip;
    // The widest point isn't between the cuts, so the barrel from tip to tip is cut. Its heights
    // count from the lower tip: cuts at 6 and 8 become 5 and 7 on a barrel 8 high.
    AddTruncatedBarrel({2.0 * toTip, cornerRadius, -missing, toTip}, axialPosition,
                       {cuts.lower - tip, cuts.upper - tip, cuts.mode});
}

void kxPrimitiveVector::AddTruncatedBarrel(const ArcProfile& profile, double axialPosition, const TruncationCuts& cuts)
{
    Add(std::make_unique<kxCollTruncatedBarrel>(profile, axialPosition, cuts, m_tolerance));
}

void kxPrimitiveVector::AddTruncatedBarrelAdvanced(const ArcProfile& profile, double axialPosition,
                                                   const TruncationCuts& cuts)
{
    Add(std::make_unique<kxCollTruncatedBarrelAdvanced>(profile, axialPosition, cuts, m_tolerance));
}

// An outer radius of 5 gives false with a corner of 3, true with 5.0000004, and throws with 5.1.
// NaN fails both comparisons and throws as well.
bool IsDegenerateTorus(double outerRadius, double cornerRadius)
{
    if (outerRadius - cornerRadius >= equalRadii)
        return false;
    if (std::abs(outerRadius - cornerRadius) < equalRadii)
        return true;
    throw CollCoreException(kxcollCoreException::toolDefinedWrong, L"torus majorRad == 0");
}

} // namespace cc
