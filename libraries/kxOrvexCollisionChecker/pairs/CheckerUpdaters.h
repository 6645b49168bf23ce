#pragma once

#include "kxOrvexCollisionChecker/pairs/kxStaticCollisionChecker.h"
#include "kxOrvexCollisionChecker/pairs/kxToolMotionCheck.h"

/// Tells a dynamic checker that one of its objects has moved. A static one sees that by itself.
class kxTransformCollisionCheckerUpdater final : public kxCollisionCheckerSetterVisitor
{
public:
    using Matrix = kxToolMotionCheck::Matrix;

    /// The tool is that of the moved object, so empty for the mesh. The start may be null. All stay the caller's.
    kxTransformCollisionCheckerUpdater(const misc::kxAutoPointer<const cadcam::kxTool>& tool, const Matrix* start,
                                       const Matrix& end, bool toolChange)
        : m_tool(tool), m_start(start), m_end(end), m_toolChange(toolChange)
    {
    }

    using kxCollisionCheckerSetterVisitor::Visit;
    void Visit(kxDynamicCollisionChecker& checker) override;
    void Visit(kxStaticCollisionChecker&) override {}

private:
    const misc::kxAutoPointer<const cadcam::kxTool>& m_tool;
    const Matrix* m_start;
    const Matrix& m_end;
    bool m_toolChange;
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
    explicit kxInterpolationChecker(std::vector<kxToolMotionCheck::Matrix> steps) : m_steps(std::move(steps)) {}

    using kxCollisionCheckerSetterVisitor::Visit;
    /// kxOrvexCollisionCheckException 192.
    void Visit(kxDynamicCollisionChecker& checker) override;
    void Visit(kxStaticCollisionChecker& checker) override { m_result = checker.CheckSteps(m_steps); }

    const kxCollisionChecker::Event& GetResult() const { return m_result; }

private:
    std::vector<kxToolMotionCheck::Matrix> m_steps;
    kxCollisionChecker::Event m_result;
};
