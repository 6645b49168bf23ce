/*
 * Does the work behind the polylines of plane and space, and behind the iterator that shows their
 * consecutive points as lines. Lengths, ends and closure are worked out from m_points at each
 * call, and the box is published through m_box so that a reference can be returned. A polyline is
 * closed when its last point repeats its first exactly; Close creates that repetition and SetBegin
 * preserves it. Refusals supplies the error texts, which differ between plane and space.
 */
#include "cadcam/geometry/generic/kxPolyLineBase.h"

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "misc/errors/kxcadcamException.h"

#include <algorithm>

namespace cadcam
{

namespace
{

using misc::kxstring;

template <class T>
constexpr const wchar_t* scalarName = std::is_same_v<T, float> ? L"float" : L"double";

/// The refusals of the editing operations, worded apart for plane and space.
template <class Space>
struct Refusals;

template <class T>
struct Refusals<kx2dSpace<T>>
{
    static kxstring In(const wchar_t* method, const wchar_t* text)
    {
        // The leading kxstring turns the + chain into concatenation, as raw wchar_t pointers can't
        // be added. For float, In(L"SetBegin", ...) starts with
        // "cadcam::kx2dPolyLine<float>::SetBegin: ".
        return kxstring(L"cadcam::kx2dPolyLine<") + scalarName<T> + L">::" + method + L": " + text;
    }
    static kxstring OpenPolyLine() { return In(L"SetBegin", L"Can't cycle begin point on open polyline."); }
    static kxstring InvalidBegin() { return In(L"SetBegin", L"Invalid input iterator"); }
    static kxstring RemovedEnd() { return In(L"RemovePoint", L"End point can't be removed"); }
    static constexpr const wchar_t* dimension = L"2d";
};

template <class T>
struct Refusals<kx3dSpace<T>>
{
    static kxstring OpenPolyLine() { return L"Can't cycle begin point on open polyline"; }
    static kxstring InvalidBegin() { return L"Invalid input iterator for kx3dPolyLine::SetBegin()."; }
    static kxstring RemovedEnd() { return L"PolyLine::RemovePoint(). Bad Argument."; }
    static constexpr const wchar_t* dimension = L"3d";
};

template <class Space>
[[noreturn]] void ThrowBadLine()
{
    const kxstring dimension = Refusals<Space>::dimension;
    const kxstring scalar = scalarName<typename Space::Scalar>;
    throw misc::kxException(0, L"cadcam::kxLineContainerConstIteratorConvertor<struct cadcam::kxTPoint" + dimension +
                                   L"<" + scalar + L">,class cadcam::kx" + dimension + L"Line<" + scalar +
                                   L"> >::operator *: Dereference of bad pointer");
}

} // namespace

template <class P, class L>
const L& kxLineContainerConstIteratorConvertor<P, L>::operator*() const
{
    if (!m_lineIsCurrent)
    {
        // The size is tested first because size() - 1 of an empty vector wraps to the largest
        // size_t and would let any position through. With 4 points the positions 0 to 2 give lines
        // and 3 throws. Stepping back from 0 wraps the position, which is refused here too.
        if (!m_points || m_points->size() < 2 || m_position >= m_points->size() - 1)
            ThrowBadLine<std::conditional_t<std::is_base_of_v<kx2dGeometry<typename L::T>, L>, kx2dSpace<typename L::T>,
                                            kx3dSpace<typename L::T>>>();
        // The line is built on the first dereference and reused until MoveBy clears the flag, so
        // points changed in the meantime don't show in it.
        m_line.SetPoints((*m_points)[m_position], (*m_points)[m_position + 1]);
        m_lineIsCurrent = true;
    }
    return m_line;
}

template <class Space>
const typename Space::Box& kxPolyLineBase<Space>::GetBoundingBox() const
{
    // Without points the box is published as its default constructor leaves it.
    typename Space::Box box;
    for (const Point& point : m_points)
        box.Extend(point);
    return m_box.Publish(box);
}

template <class Space>
const typename Space::Point& kxPolyLineBase<Space>::GetStartPoint() const
{
    // front() of an empty vector is undefined, hence the exception. The reference returned points
    // into m_points and is lost when the vector reallocates.
    if (m_points.empty())
        throw kxcadcamException(kxcadcamException::emptyPolyLineHasNoEnds);
    return m_points.front();
}

template <class Space>
const typename Space::Point& kxPolyLineBase<Space>::GetEndPoint() const
{
    if (m_points.empty())
        throw kxcadcamException(kxcadcamException::emptyPolyLineHasNoEnds);
    return m_points.back();
}

template <class Space>
typename Space::Scalar kxPolyLineBase<Space>::GetLength() const
{
    T length = 0;
    // Starting at 1 gives length 0 for no point or a single one. The points (0,0), (3,0), (3,4)
    // give 3 + 4 = 7.
    for (std::size_t i = 1; i < m_points.size(); ++i)
        length += (m_points[i] - m_points[i - 1]).Length();
    return length;
}

template <class Space>
void kxPolyLineBase<Space>::Reverse()
{
    // A closed polyline stays closed, since its equal first and last points just change places.
    std::ranges::reverse(m_points);
}

template <class Space>
bool kxPolyLineBase<Space>::IsClosed() const
{
    if (m_points.empty())
        throw kxcadcamException(kxcadcamException::emptyContourHasNoClosure);
    // An exact comparison, without tolerance. A single point is compared with itself.
    return m_points.front() == m_points.back();
}

template <class Space>
void kxPolyLineBase<Space>::Close()
{
    if (m_points.size() < 2)
        throw kxcadcamException(kxcadcamException::cannotClosePolyLine);
    if (IsClosed())
        return;
    std::size_t kept = m_points.size();
    // Drops the points at the end that coincide with the first, so that the exact copy added below
    // leaves no tiny last segment. For A, B, C, A' with A' coinciding with A, kept goes from 4 to
    // 3 and the result is A, B, C, A. If C is last and lies apart, nothing is dropped and A is
    // appended.
    while (kept > 0 && DoPointsCoincide(m_points.front(), m_points[kept - 1]))
        --kept;
    // When every point coincides with the first, the first matches itself as well and kept reaches
    // 0. The throw comes before any change, so the points stay as they were.
    if (kept < 2)
        throw kxcadcamException(kxcadcamException::cannotClosePolyLine);
    const Point first = m_points.front();
    m_points.resize(kept);
    m_points.push_back(first);
}

template <class Space>
void kxPolyLineBase<Space>::SetBegin(PointIterator point)
{
    if (!IsClosed())
        throw misc::kxException(0, Refusals<Space>::OpenPolyLine());
    if (point == m_points.end())
        throw misc::kxException(0, Refusals<Space>::InvalidBegin());
    // Both iterators stand for the point the polyline already begins with.
    if (point == m_points.begin() || point == m_points.end() - 1)
        return;
    // The closing point is left out of the rotation and then rewritten. A, B, C, A begun at C
    // becomes C, A, B, A and then C, A, B, C; rotating it along would leave A twice in the middle.
    std::rotate(m_points.begin(), point, m_points.end() - 1);
    m_points.back() = m_points.front();
}

template <class Space>
typename kxPolyLineBase<Space>::PointIterator kxPolyLineBase<Space>::RemovePoint(PointIterator point)
{
    if (point == m_points.end())
        throw misc::kxException(0, Refusals<Space>::RemovedEnd());
    // Gives the iterator to the point that followed, or end(). Iterators from the removed point
    // onwards are no longer valid.
    return m_points.erase(point);
}

template <class T>
std::size_t kx2dPolyLine<T>::RemovePoint(std::size_t index)
{
    // Checked first, since moving an iterator beyond end() is undefined.
    if (index >= this->GetPoints().size())
        throw misc::kxException(
            0, Refusals<kx2dSpace<T>>::In(L"RemovePoint", L"Index of point to remove is out of range"));
    RemovePoint(this->GetPoints().begin() + static_cast<std::ptrdiff_t>(index));
    // The index now names the point that followed: removing 1 from A, B, C returns 1, where C
    // stands. After removing the last point it equals the new size.
    return index;
}

template std::size_t kx2dPolyLine<float>::RemovePoint(std::size_t);
template std::size_t kx2dPolyLine<double>::RemovePoint(std::size_t);

// operator* is defined in this file, so the iterator has to be instantiated here for each pair of
// point and line.
template class kxLineContainerConstIteratorConvertor<kxTPoint2d<float>, kx2dLine<float>>;
template class kxLineContainerConstIteratorConvertor<kxTPoint2d<double>, kx2dLine<double>>;
template class kxLineContainerConstIteratorConvertor<kxTPoint3d<float>, kx3dLine<float>>;
template class kxLineContainerConstIteratorConvertor<kxTPoint3d<double>, kx3dLine<double>>;

template class kxPolyLineBase<kx2dSpace<float>>;
template class kxPolyLineBase<kx2dSpace<double>>;
template class kxPolyLineBase<kx3dSpace<float>>;
template class kxPolyLineBase<kx3dSpace<double>>;

} // namespace cadcam
