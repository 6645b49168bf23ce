/*
 * Takes a tool, rejects those it can't handle, and builds an approximation with zero tolerance and
 * zero offset from a copy. GetContour then asks that approximation for the joined profile of the
 * selected parts. The check comes before the copy, so a refused tool is never cloned.
 */
#include "cadcam/approximations/kxToolProfileContourExtractor.h"

#include "cadcam/approximations/kxRevolvedToolApproximationCreator.h"
#include "misc/errors/kxException.h"

namespace cadcam
{

namespace
{

/// Lets the library's own tools pass.
class ConcreteToolCheck : public kxToolVisitor
{
    void Visit(const kxTool&) override { throw misc::kxException(0, L"Can't extract contour from abstract tool."); }
    void Default(const kxTool&) override {}
};

class ExactApproximationCreator : public kxRevolvedToolApproximationCreator<double>
{
public:
    ExactApproximationCreator() : kxRevolvedToolApproximationCreator(0, 0) {}

    void Default(const kxTool&) override
    {
        throw misc::kxException(0, L"kxToolProfileContourExtractor: not implemented yet");
    }
};

} // namespace

kxToolProfileContourExtractor::kxToolProfileContourExtractor(const kxTool& tool)
{
    ConcreteToolCheck check;
    tool.AcceptVisitor(check);
    // The creator has to visit this copy and not the argument, since an approximation may keep a
    // pointer to its tool, and the argument may be gone by the next GetContour.
    m_tool = tool.Clone();
    ExactApproximationCreator creator;
    m_tool->AcceptVisitor(creator);
    m_approximation = creator.GetApproximation();
}

void kxToolProfileContourExtractor::GetContour(misc::kxAutoPointer<kx2dContour<double>>& contour,
                                               const ToolPartSelection& parts, bool perPart) const
{
    // Cleared first, so neither an early return nor an exception leaves an old contour with the
    // caller.
    contour = nullptr;
    if (!m_approximation)
        return;
    kx2dContour<double> profile;
    m_approximation->GetProfileContour(profile, parts, perPart);
    contour = misc::kxAutoPointer<kx2dContour<double>>(new kx2dContour<double>(profile));
}

} // namespace cadcam
