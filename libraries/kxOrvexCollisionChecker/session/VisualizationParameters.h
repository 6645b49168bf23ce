#pragma once

namespace session
{

/// When a visual replay opens the viewer, and which of its groups are visible at first. The switches are read anew
/// for each showing.
class VisualizationParameters
{
public:
    explicit VisualizationParameters(bool displayOnlyCollisions = false, bool collisionPairMarkings = true,
                                     bool boundingBoxes = false, bool objectIds = true, bool statistics = true)
        : m_displayOnlyCollisions(displayOnlyCollisions), m_collisionPairMarkings(collisionPairMarkings),
          m_boundingBoxes(boundingBoxes), m_objectIds(objectIds), m_statistics(statistics)
    {
    }

    /// Only after checks and motions that gave an event. Motions then stop at their first.
    bool DisplayOnlyCollisions() const { return m_displayOnlyCollisions; }
    bool AreCollisionPairsMarkingsEnabled() const { return m_collisionPairMarkings; }
    bool AreBoundingBoxesEnabled() const { return m_boundingBoxes; }
    bool AreObjectIDsEnabled() const { return m_objectIds; }
    bool AreStatisticsEnabled() const { return m_statistics; }

    void DisplayOnlyCollisions(bool enable) { m_displayOnlyCollisions = enable; }
    void EnableCollisionPairMarkings(bool enable) { m_collisionPairMarkings = enable; }
    void EnableBoundingBoxes(bool enable) { m_boundingBoxes = enable; }
    void EnableObjectIDs(bool enable) { m_objectIds = enable; }
    void EnableStatistics(bool enable) { m_statistics = enable; }

private:
    bool m_displayOnlyCollisions;
    bool m_collisionPairMarkings;
    bool m_boundingBoxes;
    bool m_objectIds;
    bool m_statistics;
};

} // namespace session
