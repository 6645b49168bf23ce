#pragma once

#include "solid/adapters/SolidShape.h"
#include "solid/adapters/kxCollChecker.h"
#include "solid/adapters/kxCollEvent.h"

#include <memory>
#include <vector>

namespace solid
{

/// Tests every leaf of one object against every leaf of another. The leaves are those at the time of construction.
///
/// A level is given as HALF of its distance: level d is violated when the objects are at most 2d apart, and level 0.0
/// when they touch. A level per axis is an ellipsoid with these semi-axes, doubled, along the axes of one leaf's
/// placement: that of a mesh before that of a convex, otherwise of the one that was made first, unless SetAxes names
/// the object. Levels must come with the largest first. One that isn't finite throws kxException; a negative one counts
/// as 0.
///
/// A checker only reads its objects, so any number of checkers over the same objects can be made, run and destroyed
/// on different threads. One checker belongs to one thread at a time. Without a receiver a check allocates nothing.
class kxCollSolidChecker : public collision::kxCollChecker<double>
{
public:
    /// Hears of one contact for every two leaves that violate a level that is tested.
    using Receiver = misc::kxAutoPointer<collision::kxCollEvent<double>>;

    kxCollSolidChecker(const Pointer& first, const Pointer& second, const Receiver& receiver,
                       const std::vector<double>& levels);
    kxCollSolidChecker(const Pointer& first, const Pointer& second, const Receiver& receiver,
                       const std::vector<Point>& levels);
    kxCollSolidChecker(const Pointer& first, const Pointer& second, const std::vector<double>& levels);
    kxCollSolidChecker(const Pointer& first, const Pointer& second, const std::vector<Point>& levels);
    ~kxCollSolidChecker() override;

    /// Begins at the level of the last check, so after a small move it takes one or two tests, and none when nothing
    /// has moved.
    bool Check() override;
    double GetMinimalDistance(Point& firstPoint, Point& secondPoint) const override;
    std::int32_t GetLevel() const override { return m_level; }
    bool IsLastLevel() const override { return static_cast<std::size_t>(m_level) + 1 == m_distances.size(); }

    enum class Axes
    {
        OfLeaves,
        OfFirst,
        OfSecond
    };
    void SetAxes(Axes axes);

    /// Whether no level is larger along an axis than the one before it.
    bool AreLevelsOrdered() const;

    /// Always throws kxException: this build has no viewer for it.
    [[noreturn]] void ShowCurrentScene() const;

private:
    class LeafPairs;

    bool FindLevel();
    bool IsViolated(std::int32_t level);

    std::unique_ptr<LeafPairs> m_pairs;
    std::vector<Point> m_distances; ///< twice the levels
    std::int32_t m_level = 0;
    bool m_isViolated = false;
    bool m_isAnswered = false; ///< for the present placements
};

using CheckerPointer = misc::kxAutoPointer<collision::kxCollChecker<double>>;

/// As the constructors: a level is half of its distance.
void CreateCollSolidChecker(CheckerPointer& checker, const collision::ObjectPointer& first,
                            const collision::ObjectPointer& second, const kxCollSolidChecker::Receiver& receiver,
                            const std::vector<double>& levels);
void CreateCollSolidChecker(CheckerPointer& checker, const collision::ObjectPointer& first,
                            const collision::ObjectPointer& second, const kxCollSolidChecker::Receiver& receiver,
                            const std::vector<Point>& levels);
void CreateCollSolidChecker(CheckerPointer& checker, const collision::ObjectPointer& first,
                            const collision::ObjectPointer& second, const std::vector<double>& levels);
void CreateCollSolidChecker(CheckerPointer& checker, const collision::ObjectPointer& first,
                            const collision::ObjectPointer& second, const std::vector<Point>& levels);

} // namespace solid
