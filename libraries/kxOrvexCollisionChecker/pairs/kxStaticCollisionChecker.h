#pragma once

#include "kxOrvexCollisionChecker/objects/ObjectLeaf.h"
#include "kxOrvexCollisionChecker/pairs/kxCollisionChecker.h"
#include "solid/adapters/kxCollSolidChecker.h"

#include <vector>

/// Checks two objects where they stand: first the safety zones, then for collision, and then how deep, by trying
/// copies of the first object that are shrunk more and more. Whoever moves the first object moves these copies too.
///
/// A copy of this checker shares the solid checkers.
class kxStaticCollisionChecker : public kxCollisionChecker
{
public:
    using Axes = solid::kxCollSolidChecker::Axes;

    /// The first object is already shrunk by the tolerance, and depths up to that don't count. Distances per axis
    /// follow the axes.
    kxStaticCollisionChecker(const collision::ObjectPointer& first, const collision::ObjectPointer& second,
                             const DepthObjects& depthObjects, double tolerance, const Threshold& threshold,
                             Axes axes = Axes::OfLeaves);
    kxStaticCollisionChecker(const collision::ObjectPointer& first, const collision::ObjectPointer& second,
                             double tolerance, const Threshold& threshold);

    misc::kxAutoPointer<kxCollisionChecker> Clone() const override;
    Event Check(bool staticCheckOnly) override;
    void SetProximityThreshold(Threshold threshold) override;
    void SetIgnoredParts(unsigned int firstMask, unsigned int secondMask) override;
    double GetDistance(Point& firstPoint, Point& secondPoint) override;
    void AcceptVisitor(kxCollisionCheckerSetterVisitor& visitor) override { visitor.Visit(*this); }

    /// For the innermost zone that is violated, collision or not.
    Event CheckProximity();
    /// Tries the depths from this one on, counted from the least. misc::kxException for an index outside.
    Event CheckAtDepth(std::size_t index);

    /// These two move the objects, so no other checker over them may run meanwhile.
    void SetPlacements(const ObjectLeaf::Placement& first, const ObjectLeaf::Placement& second);
    /// The deepest collision over placements of the first object relative to the second, else the first warning.
    /// Puts the objects back afterwards.
    Event CheckSteps(const std::vector<cadcam::kxMatrix<float, 4, 4>>& steps);

private:
    /// Zones of which each encloses the next, as a solid checker needs them. Only distances per axis can make more
    /// than one such run.
    struct NestedZones
    {
        std::size_t firstZone;
        solid::CheckerPointer checker;
    };

    /// Copies share the solid checkers, but not what they ignore.
    bool IsViolated(const solid::CheckerPointer& checker) const;
    /// The innermost run with a violated zone, or null.
    const NestedZones* FindViolatedZones();
    Event MakeProximityEvent(const NestedZones& zones) const;
    Event FindDeepestEvent(const std::vector<cadcam::kxMatrix<float, 4, 4>>& steps);

    Axes m_axes;
    unsigned int m_firstIgnoreMask = 0;
    unsigned int m_secondIgnoreMask = 0;
    solid::CheckerPointer m_main;
    std::map<double, solid::CheckerPointer> m_depths; ///< with the main checker, under the tolerance
    std::vector<NestedZones> m_zones;                 ///< the outermost first
};
