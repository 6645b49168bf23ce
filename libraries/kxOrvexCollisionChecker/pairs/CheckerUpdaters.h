#pragma once

#include "kxOrvexCollisionChecker/pairs/kxStaticCollisionChecker.h"
#include "kxOrvexCollisionChecker/pairs/kxToolMotionCheck.h"

/// Tells a dynamic checker how its objects have moved before a swept check. As long as neither is placed anew, the
/// checker stays with the moves that it was told before. A static one sees by itself where the objects are.
class kxTransformCollisionCheckerUpdater final : public kxCollisionCheckerSetterVisitor
{
public:
    /// The first object is the tool. The moves stay the caller's.
    kxTransformCollisionCheckerUpdater(const ObjectMove& first, const ObjectMove& second, std::uint64_t check,
                                       FollowedMoves followed)
        : m_first(first), m_second(second), m_check(check), m_followed(followed)
    {
    }

    using kxCollisionCheckerSetterVisitor::Visit;
    void Visit(kxDynamicCollisionChecker& checker) override;
    void Visit(kxStaticCollisionChecker&) override {}

private:
    const ObjectMove& m_first;
    const ObjectMove& m_second;
    std::uint64_t m_check;
    FollowedMoves m_followed;
};

/// Gives a checker other solids to check at rest.
class kxSolidCollisionCheckerUpdater final : public kxCollisionCheckerSetterVisitor
{
public:
    explicit kxSolidCollisionCheckerUpdater(const kxStaticCollisionChecker& checker) : m_checker(checker) {}

    using kxCollisionCheckerSetterVisitor::Visit;
    void Visit(kxDynamicCollisionChecker& checker) override;
    void Visit(kxStaticCollisionChecker& checker) override { checker = m_checker; }

private:
    kxStaticCollisionChecker m_checker;
};

/// Runs a static checker over placements of its first object relative to its second.
class kxInterpolationChecker final : public kxCollisionCheckerSetterVisitor
{
public:
    explicit kxInterpolationChecker(std::vector<ObjectMove::Matrix> steps) : m_steps(std::move(steps)) {}

    using kxCollisionCheckerSetterVisitor::Visit;
    /// kxOrvexCollisionCheckException 192.
    void Visit(kxDynamicCollisionChecker& checker) override;
    void Visit(kxStaticCollisionChecker& checker) override { m_result = checker.CheckSteps(m_steps); }

    const kxCollisionChecker::Event& GetResult() const { return m_result; }

private:
    std::vector<ObjectMove::Matrix> m_steps;
    kxCollisionChecker::Event m_result;
};
