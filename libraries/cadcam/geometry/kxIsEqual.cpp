#include "cadcam/geometry/kxIsEqual.h"

#include "cadcam/geometry/kx2dArc.h"
#include "cadcam/geometry/kx2dContour.h"
#include "cadcam/geometry/kx2dPoint.h"
#include "cadcam/geometry/kx2dPolyLine.h"
#include "cadcam/geometry/kx3dArc.h"
#include "cadcam/geometry/kx3dContour.h"
#include "cadcam/geometry/kx3dHelix.h"
#include "cadcam/geometry/kx3dPoint.h"
#include "cadcam/geometry/kx3dPolyLine.h"
#include "cadcam/geometry/kxIsGeometry.h"
#include "misc/errors/kxException.h"

#include <algorithm>

namespace cadcam::kxIsEqual
{

namespace
{

template <class Space>
bool AreSame(const kxPointBase<Space>& a, const kxPointBase<Space>& b)
{
    return a.GetPoint() == b.GetPoint();
}

template <class Space>
bool AreSame(const kxLineBase<Space>& a, const kxLineBase<Space>& b)
{
    return a.GetStartPoint() == b.GetStartPoint() && a.GetEndPoint() == b.GetEndPoint();
}

template <class T>
bool AreSame(const kx2dArc<T>& a, const kx2dArc<T>& b)
{
    return a.GetStartAngle() == b.GetStartAngle() && a.GetSweepAngle() == b.GetSweepAngle() &&
           a.GetRadius() == b.GetRadius() && a.GetCenter() == b.GetCenter();
}

template <class T>
bool AreSame(const kx3dArc<T>& a, const kx3dArc<T>& b)
{
    return a.GetStartPoint() == b.GetStartPoint() && a.GetEndPoint() == b.GetEndPoint() &&
           a.GetStartVector() == b.GetStartVector() && a.GetEndVector() == b.GetEndVector() &&
           a.GetSweepAngle() == b.GetSweepAngle() && a.GetCenter() == b.GetCenter();
}

template <class Space>
bool AreSame(const kxPolyLineBase<Space>& a, const kxPolyLineBase<Space>& b)
{
    return a == b;
}

template <class Space>
bool AreSame(const kxContourBase<Space>& a, const kxContourBase<Space>& b)
{
    // The elements are compared in their own direction: a contour turns as a whole.
    return a.GetElements().size() == b.GetElements().size() &&
           std::ranges::equal(a.GetElements(), b.GetElements(),
                              [](const auto& elementOfA, const auto& elementOfB)
                              { return IsEqual(*elementOfA, *elementOfB, false); });
}

/// Visits the second geometry to learn its kind.
template <class Geometry>
class kxIsEqualVisitorBase
{
public:
    kxIsEqualVisitorBase(const Geometry& first, bool reverse) : m_first(first), m_reverse(reverse) {}

    bool result = false;

protected:
    template <class G>
    void Compare(const G& second)
    {
        const G* const first = dynamic_cast<const G*>(&m_first);
        result = first && (AreSame(*first, second) || (m_reverse && AreSame(GetReversed(*first), second)));
    }

private:
    template <class G>
    static G GetReversed(const G& geometry)
    {
        G reversed(geometry);
        reversed.Reverse();
        return reversed;
    }

    const Geometry& m_first;
    bool m_reverse;
};

template <class T>
class kx2dIsEqualVisitor : public kxIsEqualVisitorBase<kx2dGeometry<T>>, public kx2dGeometryConstVisitor<T>
{
public:
    using kxIsEqualVisitorBase<kx2dGeometry<T>>::kxIsEqualVisitorBase;

    void Visit(const kx2dCurve<T>&) override { ThrowNotImplemented(); }
    void Visit(const kx2dPolyLine<T>& polyLine) override { this->Compare(polyLine); }
    void Visit(const kx2dContour<T>& contour) override { this->Compare(contour); }
    void Visit(const kx2dArc<T>& arc) override { this->Compare(arc); }
    void Visit(const kx2dLine<T>& line) override { this->Compare(line); }
    void Visit(const kx2dPoint<T>& point) override { this->Compare(point); }
};

template <class T>
class kx3dIsEqualVisitor : public kxIsEqualVisitorBase<kx3dGeometry<T>>, public kx3dGeometryConstVisitor<T>
{
public:
    using kxIsEqualVisitorBase<kx3dGeometry<T>>::kxIsEqualVisitorBase;

    void Visit(const kx3dPolyLine<T>& polyLine) override { this->Compare(polyLine); }
    void Visit(const kx3dContour<T>& contour) override { this->Compare(contour); }
    void Visit(const kx3dHelix<T>&) override { ThrowNotImplemented(); }
    void Visit(const kx3dArc<T>& arc) override { this->Compare(arc); }
    void Visit(const kx3dLine<T>& line) override { this->Compare(line); }
    void Visit(const kx3dPoint<T>& point) override { this->Compare(point); }
};

/// Refused is the kind that has no equality.
template <class Visitor, class Refused, class Geometry>
bool Compare(const Geometry& first, const Geometry& second, bool reverse)
{
    if (dynamic_cast<const Refused*>(&first))
        ThrowNotImplemented();
    Visitor visitor(first, reverse);
    second.AcceptConstVisitor(visitor);
    return visitor.result;
}

} // namespace

template <class T>
bool IsEqual(const kx2dGeometry<T>& first, const kx2dGeometry<T>& second, bool reverse)
{
    return Compare<kx2dIsEqualVisitor<T>, kx2dCurve<T>>(first, second, reverse);
}

template <class T>
bool IsEqual(const kx3dGeometry<T>& first, const kx3dGeometry<T>& second, bool reverse)
{
    if (reverse && (kxGeometryUtils::Is3dArc(first) || kxGeometryUtils::Is3dArc(second)))
        throw misc::kxException(0, L"kx3dGeometryEqualityChecker: Reverse function for kx3dArc isn't implemented.");
    return Compare<kx3dIsEqualVisitor<T>, kx3dHelix<T>>(first, second, reverse);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template bool IsEqual(const kx2dGeometry<T>&, const kx2dGeometry<T>&, bool);                                       \
    template bool IsEqual(const kx3dGeometry<T>&, const kx3dGeometry<T>&, bool);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxIsEqual
