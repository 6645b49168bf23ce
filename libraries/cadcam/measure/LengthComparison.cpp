/*
 * Compares the length of a geometry with a bound without always measuring all of it. Each public
 * function wraps its bound in a test on the running sum, and the pieces of contours, polylines and
 * lists of arcs are added until that test passes. For these the total is written only when the
 * test never passes, so after a true the caller's variable is as it was.
 */
#include "cadcam/measure/LengthComparison.h"

#include "cadcam/geometry/kinds/GeometryKinds.h"
#include "cadcam/geometry/kinds/VisitKind.h"
#include "cadcam/geometry/space/kx3dHelix.h"
#include "cadcam/measure/ForEachKind.h"

#include <cmath>
#include <typeinfo>

namespace cadcam
{

namespace
{

/// Adds lengths until the sum passes the test.
template <class T, class Test>
class kxRunningLength
{
public:
    kxRunningLength(Test test, T* total) : m_test(test), m_total(total) {}

    bool Add(T length)
    {
        m_sum += length;
        return m_test(m_sum);
    }
    // Stores the sum if the caller asked for it; a null total is allowed.
    bool Finish(bool result)
    {
        if (m_total)
            *m_total = m_sum;
        return result;
    }

private:
    Test m_test;
    T* m_total;
    T m_sum = 0;
};

// A single curve has one length, so its total is written for either answer. A chain without pieces
// never asks the test and gives false with a total of 0.
template <class Kind, class T, class Test>
bool TestKind(const Kind& geometry, T* total, Test test)
{
    kxRunningLength<T, Test> length(test, total);
    if constexpr (IsContour<Kind>)
    {
        for (const auto& element : geometry.GetElements())
            if (length.Add(element->GetLength()))
                return true;
        return length.Finish(false);
    }
    else if constexpr (IsPolyLine<Kind>)
    {
        const auto& points = geometry.GetPoints();
        for (std::size_t i = 1; i < points.size(); ++i)
            if (length.Add((points[i] - points[i - 1]).Length()))
                return true;
        return length.Finish(false);
    }
    else
        return length.Finish(length.Add(geometry.GetLength()));
}

template <class Geometry, class T, class Test>
bool TestLength(const Geometry& geometry, T* total, Test test)
{
    // A helix known only by its base type goes around VisitKind and is measured through that base.
    // The typeid comparison holds for exactly this class, not for one derived from it.
    if constexpr (std::same_as<Geometry, kx3dGeometry<T>>)
        if (typeid(geometry) == typeid(kx3dHelix<T>))
            return TestKind(geometry, total, test);
    bool result = false;
    VisitKind(geometry, [&](const auto& kind) { result = TestKind(kind, total, test); });
    return result;
}

template <class T>
auto IsLongerThan(T length, T tolerance)
{
    // Length 10 and tolerance 0.5 give the bound 10.5: pieces of 6, 4 and 1 add up to 6, 10 and
    // 11, so the third one ends the search. A sum equal to the bound is not longer.
    return [bound = length + tolerance](T sum) { return sum > bound; };
}

template <class T>
auto IsAbove(T tolerance)
{
    // Negated, so that a sum that is not a number counts as above, while IsLongerThan says false
    // for it.
    return [tolerance](T sum) { return !(std::abs(sum) <= tolerance); };
}

} // namespace

template <class T>
bool IsGeometryLongerThan(const kx2dGeometry<T>& geometry, T length, T tolerance, T* total)
{
    return TestLength(geometry, total, IsLongerThan(length, tolerance));
}

template <class T>
bool IsGeometryLongerThan(const kx3dGeometry<T>& geometry, T length, T tolerance, T* total)
{
    return TestLength(geometry, total, IsLongerThan(length, tolerance));
}

template <class T>
bool AreArcsLongerThan(const std::vector<kx2dArc<T>>& arcs, T length, T tolerance, T* total)
{
    kxRunningLength sum(IsLongerThan(length, tolerance), total);
    for (const kx2dArc<T>& arc : arcs)
        if (sum.Add(arc.GetLength()))
            return true;
    return sum.Finish(false);
}

template <class T>
bool IsGeometryLengthAbove(const kx2dGeometry<T>& geometry, T tolerance, T* total)
{
    return TestLength(geometry, total, IsAbove(tolerance));
}

template <class T>
bool IsGeometryLengthAbove(const kx3dGeometry<T>& geometry, T tolerance, T* total)
{
    return TestLength(geometry, total, IsAbove(tolerance));
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool IsGeometryLongerThan(const kx2dGeometry<T>&, T, T, T*);                                              \
    template bool IsGeometryLongerThan(const kx3dGeometry<T>&, T, T, T*);                                              \
    template bool AreArcsLongerThan(const std::vector<kx2dArc<T>>&, T, T, T*);                                         \
    template bool IsGeometryLengthAbove(const kx2dGeometry<T>&, T, T*);                                                \
    template bool IsGeometryLengthAbove(const kx3dGeometry<T>&, T, T*);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
