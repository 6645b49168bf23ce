/*
 * Divides the work: the motion check sweeps the tool along its last move, while the decorated
 * checker answers at rest and measures distances. Zones and ignored parts go to both, so that
 * either can answer next. With interpolation on, the motion check just supplies placements and the
 * decorated checker tests them.
 */
#include "kxOrvexCollisionChecker/pairs/kxDynamicCollisionChecker.h"

#include "kxOrvexCollisionChecker/pairs/CheckerUpdaters.h"

kxDynamicCollisionChecker::kxDynamicCollisionChecker(const misc::kxAutoPointer<kxCollisionChecker>& decorated,
                                                     const misc::kxAutoPointer<kxToolMotionCheck>& motionCheck)
    : kxCollisionCheckerDecorator(decorated), m_motionCheck(motionCheck)
{
    StoreProximityThreshold(decorated->GetProximityThreshold());
}

misc::kxAutoPointer<kxCollisionChecker> kxDynamicCollisionChecker::Clone() const
{
    const misc::kxAutoPointer clone(new kxDynamicCollisionChecker(*this));
    // The copy constructor shares both pointers. Each is replaced by a copy, or settings changed
    // in the clone would show here too.
    clone->SetDecorated(GetDecorated().Clone());
    clone->m_motionCheck = misc::kxAutoPointer(new kxToolMotionCheck(*m_motionCheck));
    return clone;
}

kxCollisionChecker::Event kxDynamicCollisionChecker::Check(bool staticCheckOnly)
{
    if (staticCheckOnly)
        return GetDecorated().Check(false);
    if (!m_interpolate)
        return m_motionCheck->CheckMotion();

    kxInterpolationChecker sampler(m_motionCheck->GetInterpolationSteps());
    GetDecorated().AcceptVisitor(sampler);
    return sampler.GetResult();
}

void kxDynamicCollisionChecker::SetProximityThreshold(Threshold threshold)
{
    // The motion check comes first because building tools for the new distance can throw. The
    // decorated checker and the stored threshold then still hold the old zones.
    m_motionCheck->SetProximityThreshold(threshold);
    GetDecorated().SetProximityThreshold(threshold);
    StoreProximityThreshold(std::move(threshold));
}

void kxDynamicCollisionChecker::SetIgnoredParts(unsigned int firstMask, unsigned int secondMask)
{
    m_motionCheck->SetIgnoredParts(firstMask);
    GetDecorated().SetIgnoredParts(firstMask, secondMask);
}

double kxDynamicCollisionChecker::GetDistance(Point& firstPoint, Point& secondPoint)
{
    return GetDecorated().GetDistance(firstPoint, secondPoint);
}

void kxDynamicCollisionChecker::ChangeTool(const misc::kxAutoPointer<const cadcam::kxTool>& tool)
{
    m_motionCheck->SetTool(tool);
    m_interpolate = false;
}
