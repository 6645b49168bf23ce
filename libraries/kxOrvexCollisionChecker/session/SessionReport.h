#pragma once

#include <cstdint>

namespace session
{

/// What a replay has counted. The averages are taken over its checks and motions, and rounded down. Whatever was added
/// counts as active, switched on or not. A collision is one event; warnings aren't counted.
class SessionReport
{
public:
    std::uint64_t GetAverageNumberOfActivePairs() const { return m_pairs; }
    std::uint64_t GetAverageNumberOfSafetyDistanceEnabledActivePairs() const { return m_pairsWithDistance; }
    std::uint64_t GetAverageNumberOfActiveObjects() const { return m_objects; }
    std::uint64_t GetAverageNumberOfActiveTools() const { return m_tools; }
    std::uint64_t GetAverageNumberOfActiveTriangles() const { return m_triangles; }
    std::uint64_t GetTotalNumberOfSimulateMotionCalls() const { return m_motions; }
    std::uint64_t GetTotalNumberOfCollCheckCalls() const { return m_checks; }
    std::uint64_t GetCollisionCount() const { return m_collisions; }

    void SetAverageNumberOfActivePairs(std::uint64_t count) { m_pairs = count; }
    void SetAverageNumberOfSafetyDistanceEnabledActivePairs(std::uint64_t count) { m_pairsWithDistance = count; }
    void SetAverageNumberOfActiveObjects(std::uint64_t count) { m_objects = count; }
    void SetAverageNumberOfActiveTools(std::uint64_t count) { m_tools = count; }
    void SetAverageNumberOfActiveTriangles(std::uint64_t count) { m_triangles = count; }
    void SetTotalNumberOfSimulateMotionCalls(std::uint64_t count) { m_motions = count; }
    void SetTotalNumberOfCollCheckCalls(std::uint64_t count) { m_checks = count; }
    void SetCollisionCount(std::uint64_t count) { m_collisions = count; }

private:
    std::uint64_t m_pairs = 0;
    std::uint64_t m_pairsWithDistance = 0;
    std::uint64_t m_objects = 0;
    std::uint64_t m_tools = 0;
    std::uint64_t m_triangles = 0;
    std::uint64_t m_motions = 0;
    std::uint64_t m_checks = 0;
    std::uint64_t m_collisions = 0;
};

} // namespace session
