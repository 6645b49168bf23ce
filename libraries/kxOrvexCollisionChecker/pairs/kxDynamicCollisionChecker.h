#pragma once

#include "kxOrvexCollisionChecker/pairs/kxCollisionChecker.h"
#include "kxOrvexCollisionChecker/pairs/kxToolMotionCheck.h"

/// A checker that adds to another one.
class kxCollisionCheckerDecorator : public kxCollisionChecker
{
public:
    kxCollisionChecker& GetDecorated() const { return *m_decorated; }
    void SetDecorated(const misc::kxAutoPointer<kxCollisionChecker>& decorated) { m_decorated = decorated; }

protected:
    explicit kxCollisionCheckerDecorator(const misc::kxAutoPointer<kxCollisionChecker>& decorated)
        : kxCollisionChecker(0), m_decorated(decorated)
    {
    }

private:
    misc::kxAutoPointer<kxCollisionChecker> m_decorated;
};

/// Checks a tool against a mesh along its last move. The checker that it decorates answers at rest.
class kxDynamicCollisionChecker : public kxCollisionCheckerDecorator
{
public:
    kxDynamicCollisionChecker(const misc::kxAutoPointer<kxCollisionChecker>& decorated,
                              const misc::kxAutoPointer<kxToolMotionCheck>& motionCheck);

    misc::kxAutoPointer<kxCollisionChecker> Clone() const override;
    Event Check(bool staticCheckOnly) override;
    void SetProximityThreshold(Threshold threshold) override;
    void SetIgnoredParts(unsigned int firstMask, unsigned int secondMask) override;
    double GetDistance(Point& firstPoint, Point& secondPoint) override;
    void AcceptVisitor(kxCollisionCheckerSetterVisitor& visitor) override { visitor.Visit(*this); }
    void ForgetAnswer() override { m_motionCheck->ForgetAnswer(); }

    kxToolMotionCheck& GetMotionCheck() const { return *m_motionCheck; }
    /// Ends interpolating.
    void ChangeTool(const misc::kxAutoPointer<const cadcam::kxTool>& tool);
    /// Samples moves at rest instead of sweeping them. That can leap over a thin wall, and it moves the objects.
    void SetInterpolate(bool interpolate) { m_interpolate = interpolate; }

private:
    misc::kxAutoPointer<kxToolMotionCheck> m_motionCheck;
    bool m_interpolate = false;
};
