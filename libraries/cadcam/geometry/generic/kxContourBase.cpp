/*
 * Implements a contour as a list of counted element pointers, once for the plane and once for
 * space. Copy construction clones the elements, while copy assignment and AppendContour share
 * them; ChangeElement and Reverse therefore clone what has another holder before they alter it.
 * The bounding box is computed on demand and kept, so changes to the list or an element must go
 * through ChangeElements or ChangeElement, which discard it.
 */
#include "cadcam/geometry/generic/kxContourBase.h"

#include "cadcam/geometry/generic/kxGeometryCopy.h"
#include "misc/errors/kxcadcamException.h"

#include <vector>

namespace cadcam
{

namespace
{

template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> Copy(const kx2dGeometry<T>& geometry)
{
    return kxGeometryCopy::Copy2dGeometry(geometry);
}
template <class T>
misc::kxAutoPointer<kx3dGeometry<T>> Copy(const kx3dGeometry<T>& geometry)
{
    return kxGeometryCopy::Copy3dGeometry(geometry);
}

template <class Point, class T>
bool DoEndsMeet(const Point& end, const Point& start, T tolerance)
{
    // Zero asks for equal points, since the square of a tiny gap can underflow to zero and pass.
    // Otherwise squares are compared without a root: a gap of (3, 4) gives 25 and meets at
    // tolerance 5.
    return tolerance == 0 ? end == start : (start - end).SquaredLength() <= tolerance * tolerance;
}

} // namespace

template <class Space>
kxContourBase<Space>::kxContourBase(const kxContourBase& other) : Space::Geometry(other), m_box(other.m_box)
{
    for (const Element& element : other.m_elements)
        m_elements.push_back(Copy(*element));
}

template <class Space>
kxContourBase<Space>::kxContourBase(kxContourBase&& other) noexcept
    : m_elements(std::move(other.m_elements)), m_box(other.m_box)
{
    other.m_elements.clear();
    // The other contour is empty now and must not go on reporting its former box.
    other.m_box.Invalidate();
}

template <class Space>
kxContourBase<Space>& kxContourBase<Space>::operator=(const kxContourBase& other)
{
    if (this != &other)
    {
        // The list is copied before anything changes, so a failed allocation leaves this contour
        // as it was. The old elements go with the local list, after the last read from the other
        // contour, which they may own.
        Elements shared = other.m_elements;
        m_elements.swap(shared);
        m_box = other.m_box;
    }
    return *this;
}

template <class Space>
kxContourBase<Space>& kxContourBase<Space>::operator=(kxContourBase&& other) noexcept
{
    if (this != &other)
    {
        // What this contour held may own the other one, so it goes last.
        Elements taken = std::move(other.m_elements);
        other.m_elements.clear();
        m_box = other.m_box;
        other.m_box.Invalidate();
        m_elements.swap(taken);
    }
    return *this;
}

template <class Space>
void kxContourBase<Space>::AppendContour(const kxContourBase& other)
{
    // Splicing a copy leaves the other contour whole and lets a contour be appended to itself.
    Elements shared = other.m_elements;
    ChangeElements().splice(m_elements.end(), shared);
}

template <class Space>
typename kxContourBase<Space>::Elements& kxContourBase<Space>::ChangeElements()
{
    // The box is dropped now, not when the caller makes the change. A reference kept past the next
    // GetBoundingBox would alter the elements behind a box that counts as valid.
    m_box.Invalidate();
    return m_elements;
}

template <class Space>
typename Space::Geometry& kxContourBase<Space>::ChangeElement(typename Elements::iterator position)
{
    // Other holders of the element keep the old one unchanged.
    if (position->GetUseCount() > 1)
        *position = Copy(**position);
    m_box.Invalidate();
    return **position;
}

template <class Space>
const typename Space::Box& kxContourBase<Space>::GetBoundingBox() const
{
    return m_box.Get(
        [this]
        {
            typename Space::Box box;
            for (const Element& element : m_elements)
                box.Extend(element->GetBoundingBox());
            return box;
        });
}

template <class Space>
const typename Space::Point& kxContourBase<Space>::GetStartPoint() const
{
    if (m_elements.empty())
        throw kxcadcamException(kxcadcamException::emptyContourHasNoEnds);
    return m_elements.front()->GetStartPoint();
}

template <class Space>
const typename Space::Point& kxContourBase<Space>::GetEndPoint() const
{
    if (m_elements.empty())
        throw kxcadcamException(kxcadcamException::emptyContourHasNoEnds);
    return m_elements.back()->GetEndPoint();
}

template <class Space>
bool kxContourBase<Space>::IsContinuous(T tolerance) const
{
    const Geometry* previous = nullptr;
    for (const Element& element : m_elements)
    {
        if (!element->IsContinuous(tolerance))
            return false;
        if (previous && !DoEndsMeet(previous->GetEndPoint(), element->GetStartPoint(), tolerance))
            return false;
        previous = element.Get();
    }
    // An empty contour isn't continuous. The gap between the last end and the first start isn't
    // looked at here.
    return previous != nullptr;
}

template <class Space>
typename Space::Scalar kxContourBase<Space>::GetLength() const
{
    T length = 0;
    for (const Element& element : m_elements)
        length += element->GetLength();
    return length;
}

template <class Space>
void kxContourBase<Space>::Reverse()
{
    Elements reversed;
    std::vector<Geometry*> own;
    for (const Element& element : m_elements)
    {
        // Judged before the new list holds the pointer as well.
        if (element.GetUseCount() == 1)
        {
            own.push_back(element.Get());
            reversed.push_front(element);
            continue;
        }
        // An element with another holder is reversed as a clone. This also covers a contour
        // appended to itself: both entries of an element have use count 2, so each gets its own
        // clone instead of one object being turned twice.
        Element copy = Copy(*element);
        copy->Reverse();
        reversed.push_front(std::move(copy));
    }

    // Elements held by this contour alone are turned in place, after all cloning has succeeded. If
    // the third one throws, the second and the first are turned back, and the list hasn't been
    // replaced yet.
    for (auto next = own.begin(); next != own.end(); ++next)
    {
        try
        {
            (*next)->Reverse();
        }
        catch (...)
        {
            while (next != own.begin())
                (*--next)->Reverse();
            throw;
        }
    }
    ChangeElements().swap(reversed);
}

template <class Space>
bool kxContourBase<Space>::IsClosed() const
{
    if (m_elements.empty())
        throw kxcadcamException(kxcadcamException::emptyContourHasNoClosure);
    // Both tests are exact, and a gap between elements makes the contour open even when its two
    // ends coincide.
    return IsContinuous(0) && GetStartPoint() == GetEndPoint();
}

template class kxContourBase<kx2dSpace<float>>;
template class kxContourBase<kx2dSpace<double>>;
template class kxContourBase<kx3dSpace<float>>;
template class kxContourBase<kx3dSpace<double>>;

} // namespace cadcam
