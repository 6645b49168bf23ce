/*
 * Copies and compares move reports member by member. As plain copies share their members, DeepCopy
 * allocates a new one for each that is present.
 */
#include "cadcam/moves/annotations/kxMoveReport.h"

#include "cadcam/moves/cnc/MoveTolerance.h"

namespace cadcam
{

namespace
{

using misc::kxAutoPointer;

template <class Member>
kxAutoPointer<Member> Copy(const kxAutoPointer<Member>& member)
{
    // An absent member stays absent.
    return kxAutoPointer<Member>(member ? new Member(*member) : nullptr);
}

bool Agree(const kxAutoPointer<kxMoveReport::ValuePair>& a, const kxAutoPointer<kxMoveReport::ValuePair>& b)
{
    // The first test covers two absent members and a shared one; past it, a single absent one
    // means a difference.
    return a == b || (a && b && ValuesAgree(a->first, b->first) && ValuesAgree(a->second, b->second));
}

template <class Value>
bool Agree(const kxAutoPointer<Value>& a, const kxAutoPointer<Value>& b)
{
    return a == b || (a && b && ValuesAgree(a->value, b->value));
}

} // namespace

kxMoveReport kxMoveReport::DeepCopy() const
{
    kxMoveReport copy;
    copy.m_valuePair = Copy(m_valuePair);
    copy.m_value1 = Copy(m_value1);
    copy.m_value2 = Copy(m_value2);
    copy.m_marker = Copy(m_marker);
    copy.m_value3 = Copy(m_value3);
    copy.m_value4 = Copy(m_value4);
    return copy;
}

bool kxMoveReport::operator==(const kxMoveReport& other) const
{
    // The negations reduce a pointer to its presence, so a value 3 of 1 agrees with one of 5 but
    // not with an absent one.
    return Agree(m_valuePair, other.m_valuePair) && Agree(m_value1, other.m_value1) &&
           Agree(m_value2, other.m_value2) && !m_marker == !other.m_marker && !m_value3 == !other.m_value3 &&
           Agree(m_value4, other.m_value4);
}

} // namespace cadcam
