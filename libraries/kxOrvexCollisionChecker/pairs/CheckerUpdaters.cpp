#include "kxOrvexCollisionChecker/pairs/CheckerUpdaters.h"

#include "kxOrvexCollisionChecker/kxOrvexCollisionCheckException.h"
#include "kxOrvexCollisionChecker/pairs/kxDynamicCollisionChecker.h"

void kxCollisionCheckerSetterVisitor::Visit(kxCollisionChecker&)
{
    throw kxOrvexCollisionCheckException(kxOrvexCollisionCheckException::visitingAbstractClass);
}

void kxTransformCollisionCheckerUpdater::Visit(kxDynamicCollisionChecker& checker)
{
    if (m_tool && m_toolChange)
        checker.ChangeTool(m_tool);
    kxToolMotionCheck& motion = checker.GetMotionCheck();
    if (m_tool)
        m_start ? motion.MoveFirst(*m_start, m_end) : motion.MoveFirst(m_end);
    else
        m_start ? motion.MoveSecond(*m_start, m_end) : motion.MoveSecond(m_end);
}

void kxSolidCollisionCheckerUpdater::Visit(kxDynamicCollisionChecker& checker)
{
    checker.SetDecorated(misc::kxAutoPointer(new kxStaticCollisionChecker(m_checker)));
}

void kxInterpolationChecker::Visit(kxDynamicCollisionChecker&)
{
    throw kxOrvexCollisionCheckException(kxOrvexCollisionCheckException::interpolationNotSupported);
}
