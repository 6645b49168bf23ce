/*
 * Carries changes into a checker by double dispatch: AcceptVisitor picks the overload for its
 * kind. For a dynamic checker the moves go to its motion check and new solids replace the
 * decorated checker, while sampled steps are refused with an exception.
 */
#include "kxOrvexCollisionChecker/pairs/CheckerUpdaters.h"

#include "kxOrvexCollisionChecker/kxOrvexCollisionCheckException.h"
#include "kxOrvexCollisionChecker/pairs/kxDynamicCollisionChecker.h"

#include <algorithm>

void kxCollisionCheckerSetterVisitor::Visit(kxCollisionChecker&)
{
    throw kxOrvexCollisionCheckException(kxOrvexCollisionCheckException::visitingAbstractClass);
}

void kxTransformCollisionCheckerUpdater::Visit(kxDynamicCollisionChecker& checker)
{
    // With checks 4 and 6 and a stored number of 6, nothing is new. Returning here keeps the
    // motion check's answer, which SetMotion would reset.
    kxToolMotionCheck& motion = checker.GetMotionCheck();
    if (std::max(m_first.check, m_second.check) <= motion.GetMotion().check)
        return;
    const auto follow = [&](const ObjectMove& move) -> PairMotion::Travel
    {
        const bool isFollowed =
            move.check == m_check &&
            (m_followed == FollowedMoves::All || (m_followed == FollowedMoves::WithGivenStart && move.isStartGiven));
        return {isFollowed ? move.start : move.end, move.end};
    };
    motion.SetMotion({m_check, follow(m_first), follow(m_second)});
}

void kxSolidCollisionCheckerUpdater::Visit(kxDynamicCollisionChecker& checker)
{
    checker.SetDecorated(misc::kxAutoPointer(new kxStaticCollisionChecker(m_checker)));
}

void kxInterpolationChecker::Visit(kxDynamicCollisionChecker&)
{
    throw kxOrvexCollisionCheckException(kxOrvexCollisionCheckException::interpolationNotSupported);
}
