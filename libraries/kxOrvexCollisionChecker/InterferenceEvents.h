#pragma once

#include "misc/text/kxstring.h"

class kxOrvexCollisionEvent;
class kxOrvexObjectInterferenceEvent;
class kxOrvexProximityEvent;

class kxOrvexObjectInterferenceEventVisitor
{
public:
    virtual void Visit(const kxOrvexProximityEvent& event) = 0;
    virtual void Visit(const kxOrvexCollisionEvent& event) = 0;
    virtual void Visit(const kxOrvexObjectInterferenceEvent& event) = 0;

protected:
    ~kxOrvexObjectInterferenceEventVisitor() = default;
};

/// What a check found between two objects, named in the order in which their pair was added. A component is the
/// object itself, or for a tool that is checked part by part one such as "T1 (Holder Part)".
class kxOrvexObjectInterferenceEvent
{
public:
    kxOrvexObjectInterferenceEvent() = default;
    kxOrvexObjectInterferenceEvent(const misc::kxstring& firstObjectId, const misc::kxstring& secondObjectId);
    kxOrvexObjectInterferenceEvent(const kxOrvexObjectInterferenceEvent&) = default;
    kxOrvexObjectInterferenceEvent(kxOrvexObjectInterferenceEvent&&) = default;
    kxOrvexObjectInterferenceEvent& operator=(const kxOrvexObjectInterferenceEvent&) = default;
    kxOrvexObjectInterferenceEvent& operator=(kxOrvexObjectInterferenceEvent&&) = default;
    virtual ~kxOrvexObjectInterferenceEvent();

    virtual void AcceptVisitor(kxOrvexObjectInterferenceEventVisitor& visitor) const = 0;

    const misc::kxstring& GetFirstObjectId() const { return m_firstObjectId; }
    const misc::kxstring& GetSecondObjectId() const { return m_secondObjectId; }
    const misc::kxstring& GetFirstObjectCollidingComponentId() const { return m_firstComponentId; }
    const misc::kxstring& GetSecondObjectCollidingComponentId() const { return m_secondComponentId; }
    void SetFirstObjectId(const misc::kxstring& id) { m_firstObjectId = id; }
    void SetSecondObjectId(const misc::kxstring& id) { m_secondObjectId = id; }
    void SetFirstObjectCollidingComponentId(const misc::kxstring& id) { m_firstComponentId = id; }
    void SetSecondObjectCollidingComponentId(const misc::kxstring& id) { m_secondComponentId = id; }

    /// The flag of the tool part that the component's id names: 1 cutting part, 2 non-cutting part, 4 arbor,
    /// 8 holder. 15 for a whole tool, a mesh or a shape.
    unsigned int GetFirstObjectCollidingComponentType() const;
    unsigned int GetSecondObjectCollidingComponentType() const;

private:
    misc::kxstring m_firstObjectId;
    misc::kxstring m_firstComponentId;
    misc::kxstring m_secondObjectId;
    misc::kxstring m_secondComponentId;
};

/// Two objects collide. With depth thresholds, a tool reaches in deeper than the left margin, and not as deep as the
/// right one; that is 0 beyond the last threshold.
class kxOrvexCollisionEvent : public kxOrvexObjectInterferenceEvent
{
public:
    kxOrvexCollisionEvent() = default;
    kxOrvexCollisionEvent(const misc::kxstring& firstObjectId, const misc::kxstring& secondObjectId, double leftMargin,
                          double rightMargin);

    void AcceptVisitor(kxOrvexObjectInterferenceEventVisitor& visitor) const override;

    double GetLeftMargin() const { return m_leftMargin; }
    double GetRightMargin() const { return m_rightMargin; }
    void SetLeftMargin(double margin) { m_leftMargin = margin; }
    void SetRightMargin(double margin) { m_rightMargin = margin; }

private:
    double m_leftMargin = 0;
    double m_rightMargin = 0;
};

/// Two objects are nearer than a safety distance, without colliding.
class kxOrvexProximityEvent : public kxOrvexObjectInterferenceEvent
{
public:
    kxOrvexProximityEvent() = default;
    kxOrvexProximityEvent(const misc::kxstring& firstObjectId, const misc::kxstring& secondObjectId,
                          const double& threshold, int zoneIdx);

    void AcceptVisitor(kxOrvexObjectInterferenceEventVisitor& visitor) const override;

    /// The innermost distance that is violated; of distances per axis, the one along x, but the largest for a
    /// swept move.
    const double& GetThreshold() const { return m_threshold; }
    void SetThreshold(const double& threshold) { m_threshold = threshold; }
    /// Its place in the pair's list of distances, 0 for an only one. -1 for the checker's own, and for a swept move.
    int GetZoneIdx() const { return m_zoneIdx; }

private:
    double m_threshold = 0;
    int m_zoneIdx = 0;
};
