#pragma once

#include "cc/primitives/contact/collTri.h"
#include "cc/prof/obstacles/Dreieck.h"
#include "cc/prof/obstacles/Kante.h"
#include "cc/prof/obstacles/Punkt.h"

namespace cc
{

/// Hands a triangle to the kernel, which has no use for one that is too thin for a normal; such a one is its edges.
template <class Check>
void VisitSimplices(const collTri& triangle, Check&& check)
{
    constexpr double shortest = 1e-9; // also the smallest doubled area
    const collTri::Point& a = triangle.GetVertex(0);
    const collTri::Point& b = triangle.GetVertex(1);
    const collTri::Point& c = triangle.GetVertex(2);
    double normal[3];
    if (prof::FindTriangleNormal(a.GetCoordinates(), b.GetCoordinates(), c.GetCoordinates(), normal) > 2.0 * shortest)
    {
        prof::Dreieck simplex(a.GetCoordinates(), b.GetCoordinates(), c.GetCoordinates());
        check(simplex);
        return;
    }
    const collTri::Point* const edges[][2] = {{&a, &b}, {&b, &c}, {&c, &a}};
    for (const auto& [start, end] : edges)
        if ((*end - *start).Length() > 2.0 * shortest)
        {
            prof::Kante simplex(start->GetCoordinates(), end->GetCoordinates());
            check(simplex);
        }
        else
        {
            prof::Punkt simplex(start->GetCoordinates());
            check(simplex);
        }
}

} // namespace cc
