/*
 * Cuts contours and polylines at given distances along them. A cutter walks once through the
 * elements or segments of a chain and carries the distance passed and the next cut from part to
 * part, so the distances must ascend. Splitting first cuts the contour, then walks the cut
 * elements again to group them between the cuts.
 */
#include "cadcam/contours/pieces/ContourCutting.h"

#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/contours/pieces/SubGeometry.h"

#include <algorithm>
#include <cmath>

namespace cadcam::kx2dContourUtils
{

namespace
{

template <class T>
constexpr T tolerance = GeometryConstants<T>::relativeTolerance;

/// Takes the parts of a chain one after the other and gives their pieces between the cuts.
template <class T>
class Cutter
{
public:
    explicit Cutter(const std::vector<T>& lengths) : m_lengths(lengths) {}

    // Parts must come in chain order. With cuts at 3, 10 and 12, a part of length 10 gives 0 to 3
    // and 3 to 10. In the next part, of length 5, the cut at 10 lies at 0 and is passed over, and
    // the one at 12 gives 0 to 2 and 2 to 5.
    template <class AddPiece>
    void Cut(const kx2dGeometry<T>& part, const AddPiece& addPiece)
    {
        const T length = part.GetLength();
        // GetSubGeometry takes a share of the length that is smaller than the tolerance for nothing.
        const T closest = tolerance<T> * std::max<T>(1, T(1.01) * length);
        T done = 0;
        const auto add = [&](T end)
        {
            if (const auto piece = GetSubGeometry(part, done, end))
                addPiece(piece);
            done = end;
        };
        for (; m_next < m_lengths.size(); ++m_next)
        {
            const T cut = m_lengths[m_next] - m_passed;
            // Leaves a cut near or behind the end to the next part.
            if (!(length - cut > closest))
                break;
            if (cut - done > closest)
                add(cut);
        }
        if (length - done > tolerance<T>)
            add(length);
        // Counts parts too short for a piece as well, or later cuts would come too far along.
        m_passed += length;
    }

private:
    const std::vector<T>& m_lengths;
    std::size_t m_next = 0;
    T m_passed = 0;
};

} // namespace

template <class T>
kx2dContour<T> CutContourAtLengths(const kx2dContour<T>& contour, const std::vector<T>& lengths)
{
    kx2dContour<T> result;
    Cutter<T> cutter(lengths);
    for (const auto& element : contour.GetElements())
        cutter.Cut(*element, [&](const auto& piece) { result.AddGeometry(piece); });
    return result;
}

template <class T>
kx2dPolyLine<T> InsertPointsAtLengths(const kx2dPolyLine<T>& polyLine, const std::vector<T>& lengths)
{
    kx2dPolyLine<T> result;
    Cutter<T> cutter(lengths);
    const auto addPiece = [&](const auto& piece)
    {
        AddPointIfDistinct(result, piece->GetStartPoint());
        AddPointIfDistinct(result, piece->GetEndPoint());
    };
    for (auto line = polyLine.LinesBegin(); line != polyLine.LinesEnd(); ++line)
        cutter.Cut(*line, addPiece);
    return result;
}

template <class T>
std::vector<kx2dContour<T>> SplitContourAtLengths(const kx2dContour<T>& contour, const std::vector<T>& lengths)
{
    if (lengths.empty())
        return {contour};
    const kx2dContour<T> cut = CutContourAtLengths(contour, lengths);
    std::vector<kx2dContour<T>> pieces;
    T passed = 0;
    std::size_t next = 0;
    for (const auto& element : cut.GetElements())
    {
        const T length = element->GetLength();
        bool isBehindCut = pieces.empty();
        // Taking the middle of the element leaves room for rounding in the sums. With elements of
        // 3 and 7 and a cut at 3, 1.5 is before it and 6.5 behind it.
        for (; next < lengths.size() && passed + length / 2 > lengths[next]; ++next)
            isBehindCut = true;
        if (isBehindCut)
            pieces.emplace_back();
        pieces.back().AddGeometry(element);
        passed += length;
    }

    const bool isCutAtEnds =
        std::abs(lengths.front()) <= tolerance<T> || std::abs(lengths.back() - passed) <= tolerance<T>;
    if (pieces.size() > 1 && !isCutAtEnds)
    {
        // Cuts at 2 and 6 on a length of 10 end as 6 to 10 followed by 0 to 2, then 2 to 6.
        AppendContour(pieces.back(), pieces.front());
        pieces.front() = std::move(pieces.back());
        pieces.pop_back();
    }
    return pieces;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx2dContour<T> CutContourAtLengths(const kx2dContour<T>&, const std::vector<T>&);                         \
    template kx2dPolyLine<T> InsertPointsAtLengths(const kx2dPolyLine<T>&, const std::vector<T>&);                     \
    template std::vector<kx2dContour<T>> SplitContourAtLengths(const kx2dContour<T>&, const std::vector<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kx2dContourUtils
