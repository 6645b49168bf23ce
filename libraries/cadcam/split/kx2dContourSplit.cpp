/*
 * Splits whatever geometry it visits into two contours by handing its lines and arcs to
 * SplitArcByLine and SplitLineByLine. Polylines and contours are taken apart element by element
 * and come back through the visits for lines and arcs. Pieces pile up in the two contours over
 * several visits, so both must outlive the visitor's use. If an element throws, the pieces of
 * those before it stay in the contours.
 */
#include "cadcam/split/kx2dContourSplit.h"

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/split/SplitByLine.h"
#include "misc/errors/kxException.h"

namespace intersect
{

using namespace cadcam;

namespace
{

// Moves the list nodes over without copying a geometry, and leaves the pieces list empty.
template <class Contour, class Pieces>
void Append(Contour& contour, Pieces& pieces)
{
    auto& elements = contour.ChangeElements();
    elements.splice(elements.end(), pieces);
}

} // namespace

template <class T, class Contour>
void kx2dContourSplit<T, Contour>::Visit(const kx2dCurve<T>&)
{
    throw misc::kxException(0, L"Unable to copy abstract class");
}

template <class T, class Contour>
void kx2dContourSplit<T, Contour>::Visit(const kx2dPolyLine<T>& polyLine)
{
    for (auto line = polyLine.LinesBegin(); line != polyLine.LinesEnd(); ++line)
        Visit(*line);
}

template <class T, class Contour>
void kx2dContourSplit<T, Contour>::Visit(const kx2dContour<T>& contour)
{
    for (const auto& element : contour.GetElements())
        element->AcceptConstVisitor(*this);
}

template <class T, class Contour>
void kx2dContourSplit<T, Contour>::Visit(const kx2dArc<T>& arc)
{
    GeometryList<T> left, right;
    SplitArcByLine(arc, m_splitSegment, left, right);
    Append(*m_left, left);
    Append(*m_right, right);
}

template <class T, class Contour>
void kx2dContourSplit<T, Contour>::Visit(const kx2dLine<T>& line)
{
    GeometryList<T> left, right;
    // A refused line has added nothing to the local lists, so AddUnsplit alone decides where it
    // goes.
    if (!SplitLineByLine(line, m_splitSegment, left, right))
        return AddUnsplit(line);
    Append(*m_left, left);
    Append(*m_right, right);
}

template <class T, class Contour>
void kx2dContourSplit<T, Contour>::Visit(const kx2dPoint<T>&)
{
    throw misc::kxException(0, L"Unable to split a point");
}

template <class T, class Contour>
void kx2dContourSplit<T, Contour>::AddUnsplit(const kx2dLine<T>& line)
{
    // Makes a new line at each call, so that with TO_BOTH the two contours don't share one object.
    const auto addTo = [&](Contour* contour)
    { contour->AddGeometry(misc::kxAutoPointer<kx2dGeometry<T>>(new kx2dLine<T>(line))); };
    switch (m_option)
    {
    case ImpossibleSplitOption::TO_LEFT:
        return addTo(m_left);
    case ImpossibleSplitOption::TO_RIGHT:
        return addTo(m_right);
    case ImpossibleSplitOption::TO_BOTH:
        addTo(m_left);
        return addTo(m_right);
    case ImpossibleSplitOption::SKIP:
        return;
    case ImpossibleSplitOption::THROW:
        throw misc::kxException(0, L"Split geoemtry impossible");
    }
    // Reached only with a value outside the enumeration, such as 0 cast to it.
    throw misc::kxException(0, L"Unknown type of impossible split option");
}

template class kx2dContourSplit<float>;
template class kx2dContourSplit<double>;

} // namespace intersect
