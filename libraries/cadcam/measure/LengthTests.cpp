/*
 * Answers whether a length lies above a bound by adding up parts and stopping at the first sum
 * that decides it. The public functions turn their bound into a test with IsLongerThan or IsAbove
 * and pass it to TestLength, which finds out whether the geometry is a contour, a polyline or a
 * single piece. The adding itself is left to kxRunningLength, which AreArcsLongerThan uses
 * directly for its vector.
 */
#include "cadcam/measure/LengthTests.h"

#include "cadcam/geometry/kx2dArc.h"
#include "cadcam/geometry/kxContourBase.h"
#include "cadcam/geometry/kxPolyLineBase.h"

#include <cmath>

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
    // Called once the last part has been added, since it hands out the sum as the total. A null
    // pointer means that no total was asked for.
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

template <class Space, class Test, class T = typename Space::Scalar>
bool TestLength(const typename Space::Geometry& geometry, T* total, Test test)
{
    kxRunningLength<T, Test> length(test, total);
    if (const auto* contour = dynamic_cast<const kxContourBase<Space>*>(&geometry))
    {
        // Returning from inside the loop bypasses Finish, so the caller's total stays as it was
        // even when it is the last element that passes the test. An empty contour gives false and
        // a total of 0.
        for (const auto& element : contour->GetElements())
            if (length.Add(element->GetLength()))
                return true;
        return length.Finish(false);
    }
    if (const auto* polyLine = dynamic_cast<const kxPolyLineBase<Space>*>(&geometry))
    {
        const auto& points = polyLine->GetPoints();
        for (std::size_t i = 1; i < points.size(); ++i)
            if (length.Add((points[i] - points[i - 1]).Length()))
                return true;
        return length.Finish(false);
    }
    // A single piece is summed whole in one step, so the total is written whatever the answer.
    return length.Finish(length.Add(geometry.GetLength()));
}

template <class T>
auto IsLongerThan(T length, T tolerance)
{
    return [bound = length + tolerance](T sum) { return sum > bound; };
}

template <class T>
auto IsAbove(T tolerance)
{
    // Negated so that NaN, for which the inner comparison is false, counts as above; a plain sum >
    // tolerance would say no.
    return [tolerance](T sum) { return !(std::abs(sum) <= tolerance); };
}

} // namespace

template <class T>
bool IsGeometryLongerThan(const kx2dGeometry<T>& geometry, T length, T tolerance, T* total)
{
    return TestLength<kx2dSpace<T>>(geometry, total, IsLongerThan(length, tolerance));
}

template <class T>
bool IsGeometryLongerThan(const kx3dGeometry<T>& geometry, T length, T tolerance, T* total)
{
    return TestLength<kx3dSpace<T>>(geometry, total, IsLongerThan(length, tolerance));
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
    return TestLength<kx2dSpace<T>>(geometry, total, IsAbove(tolerance));
}

template <class T>
bool IsGeometryLengthAbove(const kx3dGeometry<T>& geometry, T tolerance, T* total)
{
    return TestLength<kx3dSpace<T>>(geometry, total, IsAbove(tolerance));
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
