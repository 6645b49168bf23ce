#pragma once

#include "cadcam/approximations/kxRevolvedToolApproximation.h"
#include "cadcam/tools/visitors/kxToolVisitor.h"

namespace cadcam
{

/// Makes the approximation that suits the tool it visits; that tool must outlive it. A finite wire gets that of an end
/// mill. Infinite wires, saws, generic and generic extruded tools get none, and all others throw visitNotImplemented.
template <class T>
class kxRevolvedToolApproximationCreator : public kxToolVisitor
{
public:
    using Result = misc::kxAutoPointer<kxRevolvedToolApproximation<T>>;

    kxRevolvedToolApproximationCreator(T tolerance, T offset) : m_tolerance(tolerance), m_offset(offset) {}

    /// The last one made, if any.
    Result GetApproximation() const { return m_result; }

    using kxToolVisitor::Visit;
#define KX_DECLARE_VISIT(Tool) void Visit(const Tool& tool) override;
    KX_TYPED_REVOLVED_TOOL_CLASSES(KX_DECLARE_VISIT)
#undef KX_DECLARE_VISIT
    void Visit(const kxGenericRevolvedTool& tool) override;
    void Visit(const kxWireTool& wire) override;

    void Visit(const kxGenericTool&) override {}
    void Visit(const kxChainSawTool&) override {}
    void Visit(const kxGenericSawingTool&) override {}
    void Visit(const kxGenericExtrudedTool&) override {}
    void Visit(const kxTool&) override {}

private:
    Result m_result;
    T m_tolerance;
    T m_offset;
};

extern template class kxRevolvedToolApproximationCreator<double>;

} // namespace cadcam
