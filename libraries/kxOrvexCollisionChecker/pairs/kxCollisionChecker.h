#pragma once

#include "kxOrvexCollisionChecker/InterferenceEvents.h"
#include "kxOrvexCollisionChecker/ProximityThreshold.h"

class kxCollisionChecker;
class kxDynamicCollisionChecker;
class kxStaticCollisionChecker;

/// Brings a change to a checker, as its kind needs it.
class kxCollisionCheckerSetterVisitor
{
public:
    virtual void Visit(kxDynamicCollisionChecker& checker) = 0;
    virtual void Visit(kxStaticCollisionChecker& checker) = 0;
    /// A checker of neither kind: kxOrvexCollisionCheckException 177.
    virtual void Visit(kxCollisionChecker& checker);

protected:
    ~kxCollisionCheckerSetterVisitor() = default;
};

/// Watches two collision objects, of which the first is the tool where there is one. One thread uses it at a time.
class kxCollisionChecker
{
public:
    using Event = misc::kxAutoPointer<kxOrvexObjectInterferenceEvent>;
    using Threshold = misc::kxAutoPointer<ProximityThreshold>;
    using Point = cadcam::kxTPoint3d<double>;

    virtual ~kxCollisionChecker() = default;

    /// Its settings can be changed without a trace in this one.
    virtual misc::kxAutoPointer<kxCollisionChecker> Clone() const = 0;

    /// Empty when there is nothing to report.
    virtual Event Check(bool staticCheckOnly) = 0;
    /// An empty one takes the zones away.
    virtual void SetProximityThreshold(Threshold threshold) = 0;
    virtual void SetIgnoredParts(unsigned int firstMask, unsigned int secondMask) = 0;
    virtual double GetDistance(Point& firstPoint, Point& secondPoint) = 0;
    virtual void AcceptVisitor(kxCollisionCheckerSetterVisitor& visitor) = 0;
    /// Nobody has heard its last answer, so the next check gives it in full again.
    virtual void ForgetAnswer() {}

    double GetTolerance() const { return m_tolerance; }
    const Threshold& GetProximityThreshold() const { return m_threshold; }

protected:
    explicit kxCollisionChecker(double tolerance) : m_tolerance(tolerance) {}
    kxCollisionChecker(const kxCollisionChecker&) = default;
    kxCollisionChecker& operator=(const kxCollisionChecker&) = default;

    void StoreProximityThreshold(Threshold threshold) { m_threshold = std::move(threshold); }

private:
    Threshold m_threshold;
    double m_tolerance;
};
