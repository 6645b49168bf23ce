/*
 * Keeps a list of touching pieces along x and works each new segment into it. AddSegment puts the
 * ends in order from left to right. Insert then extends the list where the segment goes beyond it,
 * and replaces the pieces that it passes by what is left of them and by its own visible parts.
 * Gaps fill the ranges between segments, so that a piece ends where the next one starts.
 */
#include "cadcam/contours/pieces/kxUpperEnvelope.h"

#include <algorithm>

namespace cadcam
{

namespace
{

template <class T>
using Segment = typename kxUpperEnvelope<T>::Segment;

// The new heights are calculated before the ends change, because ValueAt depends on them. The
// slope stays that of the whole segment, so repeated cutting doesn't let it drift.
template <class S, class T>
S GetPart(S segment, T from, T to)
{
    const T start = segment.ValueAt(from), end = segment.ValueAt(to);
    segment.x0 = from;
    segment.y0 = start;
    segment.x1 = to;
    segment.y1 = end;
    return segment;
}

template <class S>
S MakeGap(decltype(S::x0) from, decltype(S::x0) to)
{
    constexpr auto none = -GeometryConstants<decltype(S::x0)>::noDistance;
    return S(from, none, to, none, -1);
}

/// Where the segment is higher than the piece, on the range that both cover. Empty when from isn't below to.
template <class S, class T>
void FindVisibleRange(const S& segment, const S& piece, T& from, T& to)
{
    from = std::max(segment.x0, piece.x0);
    to = std::min(segment.x1, piece.x1);
    if (piece.IsGap())
        return;
    const T aboveStart = segment.ValueAt(from) - piece.ValueAt(from);
    const T aboveEnd = segment.ValueAt(to) - piece.ValueAt(to);
    if (!(aboveStart > 0 || aboveEnd > 0))
        to = from;
    else if (aboveStart < 0 || aboveEnd < 0)
    {
        // With 2 above at x = 0 and 1 below at x = 3 the crossing is 0 + 3 * (2 / 3) = 2, and 0 to
        // 2 stays visible. The clamp keeps rounding from leaving the range.
        const T crossing = std::clamp(from + (to - from) * (aboveStart / (aboveStart - aboveEnd)), from, to);
        (aboveStart > 0 ? to : from) = crossing;
    }
}

} // namespace

template <class T>
void kxUpperEnvelope<T>::AddSegment(T xa, T ya, T xb, T yb, std::int64_t id)
{
    if (xa < xb)
        Insert(Segment(xa, ya, xb, yb, id));
    else if (xb < xa)
        Insert(Segment(xb, yb, xa, ya, id));
}

template <class T>
void kxUpperEnvelope<T>::Insert(const Segment& segment)
{
    if (m_pieces.empty())
    {
        m_pieces.push_back(segment);
        return;
    }
    const T low = m_pieces.front().x0, high = m_pieces.back().x1;
    if (segment.x0 < low)
    {
        if (segment.x1 < low)
            m_pieces.insert(m_pieces.begin(), MakeGap<Segment>(segment.x1, low));
        m_pieces.insert(m_pieces.begin(), GetPart(segment, segment.x0, std::min(segment.x1, low)));
    }
    if (segment.x0 > high)
        m_pieces.push_back(MakeGap<Segment>(high, segment.x0));

    // What takes the place of the pieces that the segment passes.
    std::vector<Segment> replaced;
    bool isLastVisible = false;
    // A visible part that follows another is merged with it, so a segment that passes above
    // several pieces comes as one.
    const auto addVisible = [&](T from, T to)
    {
        const Segment part = GetPart(segment, isLastVisible ? replaced.back().x0 : from, to);
        if (isLastVisible)
            replaced.back() = part;
        else
            replaced.push_back(part);
        isLastVisible = true;
    };
    const auto addHidden = [&](const Segment& piece, T from, T to)
    {
        if (!(from < to))
            return;
        replaced.push_back(GetPart(piece, from, to));
        isLastVisible = false;
    };
    // When the segment begins left of the old pieces, the search starts at their low end and so
    // passes over what was just put in front.
    const auto first = std::ranges::upper_bound(m_pieces, std::max(segment.x0, low), std::less(), &Segment::x1);
    auto next = first;
    for (; next != m_pieces.end() && next->x0 < segment.x1; ++next)
    {
        T from, to;
        FindVisibleRange(segment, *next, from, to);
        if (!(from < to))
        {
            addHidden(*next, next->x0, next->x1);
            continue;
        }
        addHidden(*next, next->x0, from);
        addVisible(from, to);
        addHidden(*next, to, next->x1);
    }
    if (segment.x1 > high)
        addVisible(std::max(segment.x0, high), segment.x1);
    m_pieces.insert(m_pieces.erase(first, next), replaced.begin(), replaced.end());
}

template class kxUpperEnvelope<float>;
template class kxUpperEnvelope<double>;

} // namespace cadcam
