#pragma once

#include "kxOrvexCollisionChecker/InterferenceEvents.h"

#include <set>

/// What a host derives from to hear the checker's answers. The checker never makes two calls at once. An exception
/// from a handler reaches whoever called the checker.
class kxOrvexCollisionCheckerNotificationHandler
{
public:
    virtual ~kxOrvexCollisionCheckerNotificationHandler() = default;

    /// Two objects collide. The level is 1, and one more for each of the checker's additional depth thresholds below
    /// the event's right margin, or for all where that is 0; a tool's own thresholds only set the margins. It is 0
    /// where depths aren't graded: without thresholds at rest, in pairs without a tool, and when a swept pair repeats a
    /// collision because it is asked again without a move.
    virtual void OnCollisionCheckFailed(const kxOrvexCollisionEvent& event, const unsigned int& depthLevel) = 0;
    virtual void OnProximityEvent(const kxOrvexProximityEvent& /*event*/) {}
    /// Follows the registration of every tool, which stays in the scene when this throws. The components are those too
    /// thin to be checked at the tolerance; they are collected only when a handler was registered with that wish.
    virtual void ObjectComponentsCheckingDisabled(const std::set<misc::kxstring>& /*components*/,
                                                  const misc::kxstring& /*objectId*/)
    {
    }
};
