#pragma once

#include "cc/primitives/kxPrimitiveVector.h"

#include <vector>

namespace cc
{

/// How far primitives on one axis reach from it, at every height. Hollow and mesh primitives don't count, so all that
/// lies within the outline is solid.
class StackOutline
{
public:
    /// The side of a primitive, or a part of it: a line, or an arc that bulges outwards.
    struct Side
    {
        double bottom;
        double top;
        double radius; ///< of a line at the height below; of an arc that of its centre
        double height;
        double slope;     ///< of a line
        double arcRadius; ///< 0 for a line

        /// Beyond its ends, that of the nearer one.
        double GetRadiusAt(double z) const;
        double GetWidestHeight() const;
    };

    void Add(const kxCollPrimitiveGeo& primitive);
    void Add(const kxPrimitiveVector& vector);
    void Add(const std::vector<kxPrimitiveVector>& vectors);

    /// By their bottoms.
    const std::vector<Side>& GetSides() const { return m_sides; }
    /// The pieces of sides that no other hides, from the bottom to the top. A gap is a piece on the axis.
    std::vector<Side> GetVisibleSides() const;

    /// 0 where there is nothing.
    double GetRadiusAt(double z) const;
    /// Of what goes on from a height upwards, and downwards.
    double GetRadiusAbove(double z) const;
    double GetRadiusBelow(double z) const;

    /// Whether a primitive lies within it, judged at close heights.
    bool Covers(const kxCollPrimitiveGeo& primitive) const;

private:
    void Append(const kxCollPrimitiveGeo& primitive);
    void Sort();
    /// Calls the action with every side that reaches from below one height, or from there, to another or beyond.
    template <class Action>
    void ForSidesBetween(double lower, double upper, Action action) const;

    std::vector<Side> m_sides;
    std::vector<double> m_tops; ///< the highest up to each side
};

} // namespace cc
