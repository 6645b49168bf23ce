#pragma once

#include "solid/convex/shapes/DT_Convex.h"

/// The questions about two placed convexes, all answered by GJK (see GjkSimplex). They read the convexes and the
/// settings only and keep their work on the stack. Convexes touch, and so intersect, within about 1e-8 of their size.
namespace convex
{

/// The result of a closest-points query beyond its bound.
constexpr double noDistance = std::numeric_limits<double>::infinity();

/// A point on each of two convexes, in the frame in which they are placed.
struct Witnesses
{
    Vector a;
    Vector b;
};

/// A direction from b to a across which the two were apart the last time they were asked about, or zero.
/// It decides at once as long as they stay apart, and never has a say in the answer: that is the same
/// whatever happened before.
using Separation = Vector;

/// With a clearance they meet as soon as they are that close.
bool GjkIntersect(const DT_Convex& a, const DT_Convex& b, double clearance, Separation& separation);

/// The witnesses are a common point as each of the convexes has it.
bool GjkCommonPoint(const DT_Convex& a, const DT_Convex& b, Separation& separation, Witnesses& witnesses);

/// The distance, 0 when they intersect (the witnesses are a common point then), or noDistance with
/// the witnesses untouched when it is beyond the bound. The direction, from b to a, is a guess (zero
/// for none) and comes back as the last one tried.
double GjkClosestPoints(const DT_Convex& a, const DT_Convex& b, double bound, Vector& direction, Witnesses& witnesses);

/// The witnesses are the points that are deepest in the other convex: moving b by a - b parts the
/// two by the shortest way. Hybrid: GJK answers while only their balls overlap, the expanding polytope when their cores
/// do.
bool HybridPenetrationDepth(const DT_Convex& a, const DT_Convex& b, Separation& separation, Witnesses& witnesses);

/// Moves b by source + parameter * (target - source) and finds the first parameter from 0 to the
/// given one where it meets a. The normal is a's, of unit length, and zero when b meets a at once.
/// By conservative advancement: b goes on as far as the plane between their closest points, which can't be too far.
bool CastConvex(const DT_Convex& a, const DT_Convex& b, const Vector& source, const Vector& target, double& parameter,
                Vector& normal);

} // namespace convex
