/*
 * Compares two attributes by double dispatch. The first visit remembers its attribute and sends
 * the same visitor on to the second, so the nested visit knows the second's class and can test the
 * first against it. The result is ready once the outer call returns.
 */
#include "cadcam/moves/attributes/kxExtendedMoveAttributeComparer.h"

#include "cadcam/moves/attributes/ExtendedMoveAttributes.h"
#include "misc/errors/kxException.h"

namespace cadcam
{

template <class Attribute>
void kxExtendedMoveAttributeComparer::Take(const Attribute& attribute)
{
    if (!m_first)
    {
        m_first = &attribute;
        m_second->AcceptVisitor(*this);
        return;
    }
    // The cast gives null when the remembered attribute isn't of this class, so a pair of
    // different classes ends as unequal without a call to operator==.
    const auto* const first = dynamic_cast<const Attribute*>(m_first);
    m_result = first && attribute == *first;
}

void kxExtendedMoveAttributeComparer::Visit(const kxShortestPathRotationAttribute& attribute)
{
    Take(attribute);
}

void kxExtendedMoveAttributeComparer::Visit(const kxCustomerMoveAttribute& attribute)
{
    Take(attribute);
}

void kxExtendedMoveAttributeComparer::Visit(const kxChuckJawsStateChangeAttribute& attribute)
{
    Take(attribute);
}

void kxExtendedMoveAttributeComparer::Visit(const kxArcAttribute& attribute)
{
    Take(attribute);
}

void kxExtendedMoveAttributeComparer::Visit(const kxThreadAttribute& attribute)
{
    Take(attribute);
}

void kxExtendedMoveAttributeComparer::Visit(const kxAdditionalInfoAttribute& attribute)
{
    Take(attribute);
}

void kxExtendedMoveAttributeComparer::Visit(const kxKeepPartsAttribute& attribute)
{
    Take(attribute);
}

void kxExtendedMoveAttributeComparer::Visit(const kxExtendedMoveAttribute&)
{
    throw misc::kxException(0, L"Cannot visit abstract class");
}

} // namespace cadcam
