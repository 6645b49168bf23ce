/*
 * Chooses the approximation class by the type of the visited tool and keeps the new object as the
 * result. The typed tools share one macro for their Visit methods, and generic revolved tools have
 * their own. A finite wire is first turned into an end mill, which the approximation has to own
 * because no caller holds it.
 */
#include "cadcam/approximations/kxRevolvedToolApproximationCreator.h"

#include "cadcam/approximations/MillForWire.h"
#include "cadcam/approximations/TypedToolApproximations.h"
#include "cadcam/approximations/kxGenericRevolvedApproximation.h"
#include "misc/math/kxFloatExceptionGuard.h"

namespace cadcam
{

namespace
{

struct OwnedEndMill
{
    kxEndMill mill;
};

/// Keeps the mill that it refers to. That is a base, so that it is built first.
template <class T>
class WireApproximation : private OwnedEndMill, public kxEndMillApproximation<T>
{
public:
    // The approximation keeps the address of the mill in this same object. That address stays good
    // because the base class forbids copying, and because the mill is destroyed after the
    // approximation.
    WireApproximation(const kxWireTool& wire, T tolerance, T offset)
        : OwnedEndMill{MakeMillForWire<kxEndMill>(wire)}, kxEndMillApproximation<T>(&mill, tolerance, offset)
    {
    }
};

} // namespace

#define KX_DEFINE_VISIT(Tool)                                                                                          \
    template <class T>                                                                                                 \
    void kxRevolvedToolApproximationCreator<T>::Visit(const Tool& tool)                                                \
    {                                                                                                                  \
        const misc::kxFloatExceptionGuard silence(false);                                                              \
        m_result = Result(new kxTypedToolApproximation<T, Tool>(&tool, m_tolerance, m_offset));                        \
    }
KX_TYPED_REVOLVED_TOOL_CLASSES(KX_DEFINE_VISIT)
#undef KX_DEFINE_VISIT

template <class T>
void kxRevolvedToolApproximationCreator<T>::Visit(const kxGenericRevolvedTool& tool)
{
    // Declared first so that it is in force while the constructor computes the profiles.
    const misc::kxFloatExceptionGuard silence(false);
    m_result = Result(new kxGenericRevolvedApproximation<T>(&tool, m_tolerance, m_offset));
}

template <class T>
void kxRevolvedToolApproximationCreator<T>::Visit(const kxWireTool& wire)
{
    const misc::kxFloatExceptionGuard silence(false);
    // An infinite wire leaves the result as it was, so a creator that has visited another tool
    // before still holds that one's approximation.
    if (!wire.IsInfinite())
        m_result = Result(new WireApproximation<T>(wire, m_tolerance, m_offset));
}

template class kxRevolvedToolApproximationCreator<double>;

} // namespace cadcam
