#pragma once

#include <cstdint>
#include <vector>

namespace collision
{

/// The stretches of a straight motion, from 0 at its source to 1 at its target, during which something is touched.
class kxCollCastResults
{
public:
    enum CollisionType : std::uint32_t
    {
        allIntervals = 0,
        firstInterval = 1 ///< the one that is found first, which needn't be the earliest
    };

    explicit kxCollCastResults(std::uint32_t type = firstInterval) { SetCollisionType(type); }

    std::uint32_t GetCollisionType() const { return m_type; }
    /// Forgets the intervals. kxException for a number that is no CollisionType.
    void SetCollisionType(std::uint32_t type);

    /// Where intervals begin and end, in turn and ascending.
    const std::vector<double>& GetBoundaries() const { return m_boundaries; }
    /// Joins those that it overlaps, and one at whose end it begins. kxException when it ends before it begins.
    void AddInterval(double lower, double upper);
    /// Whether the collision type is satisfied, or the whole motion collides.
    bool IsComplete() const;

private:
    std::vector<double> m_boundaries;
    std::uint32_t m_type;
};

} // namespace collision
