/*
 * Carries what was found between two objects from the checker to a visitor. The base keeps the ids
 * and works out part flags from the component ids on request, while the derived events add depth
 * margins or a violated distance. Constructors fill in the object ids but leave the component ids
 * empty, so these have to be set before the part flags mean anything.
 */
#include "kxOrvexCollisionChecker/InterferenceEvents.h"

#include "kxOrvexCollisionChecker/kxCollisionCheckHelper.h"

using misc::kxstring;

kxOrvexObjectInterferenceEvent::kxOrvexObjectInterferenceEvent(const kxstring& firstObjectId,
                                                               const kxstring& secondObjectId)
    : m_firstObjectId(firstObjectId), m_secondObjectId(secondObjectId)
{
}

kxOrvexObjectInterferenceEvent::~kxOrvexObjectInterferenceEvent() = default;

unsigned int kxOrvexObjectInterferenceEvent::GetFirstObjectCollidingComponentType() const
{
    return kxCollisionCheckHelper::GetToolPartSelector(m_firstComponentId);
}

unsigned int kxOrvexObjectInterferenceEvent::GetSecondObjectCollidingComponentType() const
{
    return kxCollisionCheckHelper::GetToolPartSelector(m_secondComponentId);
}

kxOrvexCollisionEvent::kxOrvexCollisionEvent(const kxstring& firstObjectId, const kxstring& secondObjectId,
                                             double leftMargin, double rightMargin)
    : kxOrvexObjectInterferenceEvent(firstObjectId, secondObjectId), m_leftMargin(leftMargin),
      m_rightMargin(rightMargin)
{
}

void kxOrvexCollisionEvent::AcceptVisitor(kxOrvexObjectInterferenceEventVisitor& visitor) const
{
    // Here *this is a kxOrvexCollisionEvent, which picks the matching Visit overload at compile
    // time. Moved into the base, the call would pick the overload for the base event.
    visitor.Visit(*this);
}

kxOrvexProximityEvent::kxOrvexProximityEvent(const kxstring& firstObjectId, const kxstring& secondObjectId,
                                             const double& threshold, int zoneIdx)
    : kxOrvexObjectInterferenceEvent(firstObjectId, secondObjectId), m_threshold(threshold), m_zoneIdx(zoneIdx)
{
}

void kxOrvexProximityEvent::AcceptVisitor(kxOrvexObjectInterferenceEventVisitor& visitor) const
{
    visitor.Visit(*this);
}
