/*
 * Answers for two resting objects with several solid checkers over the same second object: one for
 * each depth, and one for each run of nested zones. Check tries the zones first and goes on to the
 * depths only from the innermost level of a run. CheckSteps repeats this over a list of placements
 * and carries the depth reached from one step to the next. The masks are handed to a solid checker
 * right before it runs.
 */
#include "kxOrvexCollisionChecker/pairs/kxStaticCollisionChecker.h"

#include "misc/errors/kxException.h"

#include <algorithm>

using collision::ObjectPointer;

namespace
{

solid::CheckerPointer MakeChecker(const ObjectPointer& first, const ObjectPointer& second,
                                  const std::vector<kxCollisionChecker::Point>& margins = {{0, 0, 0}},
                                  kxStaticCollisionChecker::Axes axes = kxStaticCollisionChecker::Axes::OfLeaves)
{
    const misc::kxAutoPointer checker(new solid::kxCollSolidChecker(first, second, margins));
    checker->SetAxes(axes);
    return checker;
}

} // namespace

// The main checker is also the entry for the tolerance, so index 0 of m_depths means the
// unshrunk-further first object. As m_depths is initialised from m_main, m_main has to stay
// declared before it in the class.
kxStaticCollisionChecker::kxStaticCollisionChecker(const ObjectPointer& first, const ObjectPointer& second,
                                                   const DepthObjects& depthObjects, double tolerance,
                                                   const Threshold& threshold, Axes axes)
    : kxCollisionChecker(tolerance), m_axes(axes), m_main(MakeChecker(first, second)), m_depths{{tolerance, m_main}}
{
    for (const auto& [depth, shrunk] : depthObjects)
        if (depth > tolerance)
            m_depths.emplace(depth, MakeChecker(shrunk, second));
    kxStaticCollisionChecker::SetProximityThreshold(threshold);
}

kxStaticCollisionChecker::kxStaticCollisionChecker(const ObjectPointer& first, const ObjectPointer& second,
                                                   double tolerance, const Threshold& threshold)
    : kxStaticCollisionChecker(first, second, {}, tolerance, threshold)
{
}

void kxStaticCollisionChecker::SetProximityThreshold(Threshold threshold)
{
    // The tolerance gives back what shrinking took from the tool.
    const std::vector<Point> margins = threshold ? threshold->GetZoneMargins(GetTolerance()) : std::vector<Point>();
    std::vector<NestedZones> zones;
    for (auto first = margins.begin(); first != margins.end();)
    {
        // Finds the first margin that doesn't enclose its successor; it still belongs to the run,
        // hence the step past it. If the second of three margins doesn't enclose the third, the
        // runs are {0, 1} and {2}, with firstZone 0 and 2.
        auto last = std::adjacent_find(first, margins.end(), std::not_fn(EnclosesLimits));
        if (last != margins.end())
            ++last;
        zones.push_back({static_cast<std::size_t>(first - margins.begin()),
                         MakeChecker(m_main->GetFirstObject(), m_main->GetSecondObject(), {first, last}, m_axes)});
        first = last;
    }
    // The old zones are replaced only after every new checker is built, so an exception on the way
    // leaves them in force.
    m_zones = std::move(zones);
    StoreProximityThreshold(std::move(threshold));
}

void kxStaticCollisionChecker::SetIgnoredParts(unsigned int firstMask, unsigned int secondMask)
{
    m_firstIgnoreMask = firstMask;
    m_secondIgnoreMask = secondMask;
}

double kxStaticCollisionChecker::GetDistance(Point& firstPoint, Point& secondPoint)
{
    return m_main->GetMinimalDistance(firstPoint, secondPoint);
}

misc::kxAutoPointer<kxCollisionChecker> kxStaticCollisionChecker::Clone() const
{
    return misc::kxAutoPointer<kxCollisionChecker>(new kxStaticCollisionChecker(*this));
}

bool kxStaticCollisionChecker::IsViolated(const solid::CheckerPointer& checker) const
{
    checker->SetIgnoreMasks(m_firstIgnoreMask, m_secondIgnoreMask);
    return checker->Check();
}

kxCollisionChecker::Event kxStaticCollisionChecker::Check(bool)
{
    if (m_zones.empty())
        return CheckAtDepth(0);
    const NestedZones* const zones = FindViolatedZones();
    if (!zones)
        return nullptr;
    // A violated outer level is only a warning. The depths are tried when the last level of the
    // run is reached, and a collision then takes the place of the warning.
    if (zones->checker->IsLastLevel())
        if (Event collision = CheckAtDepth(0))
            return collision;
    return MakeProximityEvent(*zones);
}

kxCollisionChecker::Event kxStaticCollisionChecker::CheckProximity()
{
    const NestedZones* const zones = FindViolatedZones();
    return zones ? MakeProximityEvent(*zones) : nullptr;
}

const kxStaticCollisionChecker::NestedZones* kxStaticCollisionChecker::FindViolatedZones()
{
    // The runs are stored from the outside in, so walking backwards meets the innermost violated
    // one first. The pointer is good until SetProximityThreshold replaces m_zones.
    for (auto zones = m_zones.rbegin(); zones != m_zones.rend(); ++zones)
        if (IsViolated(zones->checker))
            return &*zones;
    return nullptr;
}

kxCollisionChecker::Event kxStaticCollisionChecker::MakeProximityEvent(const NestedZones& zones) const
{
    // The level counts within its run: level 1 in a run whose firstZone is 2 is zone 3 of the
    // threshold.
    const ProximityZone zone = GetProximityThreshold()->GetZone(zones.firstZone + zones.checker->GetLevel());
    return Event(new kxOrvexProximityEvent(m_main->GetFirstObject()->GetName(), m_main->GetSecondObject()->GetName(),
                                           zone.limits.x, zone.zoneIdx));
}

kxCollisionChecker::Event kxStaticCollisionChecker::CheckAtDepth(std::size_t index)
{
    if (index >= m_depths.size())
        throw misc::kxException(0, L"Invalid additional depth threshold index specified");
    const auto first = std::next(m_depths.begin(), static_cast<std::ptrdiff_t>(index));
    // Stops at the first depth that is free; deeper ones aren't tried. With depths 0.01, 0.1 and
    // 0.5 of which the first two collide, the event gets 0.1 as reached and 0.5 as not reached. If
    // the last one collides too, the second number is 0. Without additional depths, the first
    // number is 0 as well.
    const auto free = std::find_if(first, m_depths.end(), [&](const auto& entry) { return !IsViolated(entry.second); });
    if (free == first)
        return nullptr;
    const auto& [depth, deepest] = *std::prev(free);
    const bool isGraded = m_depths.size() > 1;
    return Event(new kxOrvexCollisionEvent(deepest->GetFirstObject()->GetName(), deepest->GetSecondObject()->GetName(),
                                           isGraded ? depth : 0, free == m_depths.end() ? 0 : free->first));
}

void kxStaticCollisionChecker::SetPlacements(const ObjectLeaf::Placement& first, const ObjectLeaf::Placement& second)
{
    // m_depths includes the main checker, so this places the first object together with its shrunk
    // copies. The second object is common to them and is placed once.
    for (const auto& [depth, checker] : m_depths)
        ObjectLeaf::Place(*checker->GetFirstObject(), first);
    ObjectLeaf::Place(*m_main->GetSecondObject(), second);
}

kxCollisionChecker::Event kxStaticCollisionChecker::CheckSteps(const std::vector<cadcam::kxMatrix<float, 4, 4>>& steps)
{
    const ObjectLeaf::Placement first = m_main->GetFirstObject()->GetPlacement();
    const ObjectLeaf::Placement second = m_main->GetSecondObject()->GetPlacement();
    try
    {
        Event event = FindDeepestEvent(steps);
        SetPlacements(first, second);
        return event;
    }
    catch (...)
    {
        SetPlacements(first, second);
        throw;
    }
}

kxCollisionChecker::Event
kxStaticCollisionChecker::FindDeepestEvent(const std::vector<cadcam::kxMatrix<float, 4, 4>>& steps)
{
    Event result;
    std::size_t depth = 0; // the first that no step has reached
    for (auto step = steps.begin(); step != steps.end() && depth < m_depths.size(); ++step)
    {
        // The steps are relative to the second object, which therefore gets a default placement.
        SetPlacements(ObjectLeaf::Placement(*step), {});
        // Zones are asked only until there is a first result. A step that violates none is skipped
        // without trying a depth.
        if (!result && !m_zones.empty() && !(result = CheckProximity()))
            continue;
        // Goes on where earlier steps stopped. If the first step reaches indices 0 and 1 of three,
        // later ones try just index 2, and one that reaches it ends the search.
        for (; depth < m_depths.size(); ++depth)
        {
            Event deeper = CheckAtDepth(depth);
            if (!deeper)
                break;
            result = std::move(deeper);
        }
    }
    return result;
}
