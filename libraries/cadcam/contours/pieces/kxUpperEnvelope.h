#pragma once

#include "cadcam/geometry/algebra/GeometryConstants.h"

#include <cstdint>
#include <vector>

namespace cadcam
{

/// The greatest value at every x of straight segments over the x axis, and which of them has it.
template <class T>
class kxUpperEnvelope
{
public:
    /// The line y0 + (x - x0) * slope from x0 to x1.
    struct Segment
    {
        Segment(T x0, T y0, T x1, T y1, std::int64_t id)
            : x0(x0), y0(y0), x1(x1), y1(y1), slope((y1 - y0) / (x1 - x0)), id(id)
        {
        }

        T ValueAt(T x) const { return x == x1 ? y1 : y0 + (x - x0) * slope; }
        bool IsGap() const { return y0 == -GeometryConstants<T>::noDistance; }

        T x0;
        T y0;
        T x1;
        T y1;
        T slope;
        std::int64_t id; ///< the caller's; -1 for none
    };

    /// Between these points, in any order. One that stands upright is left out.
    void AddSegment(T xa, T ya, T xb, T yb, std::int64_t id = -1);

    /// Along x without a break. Where there is no segment between others, a gap has -3e38 or -1e308 as its
    /// value. Where several segments are equally high, the one added first counts.
    const std::vector<Segment>& GetPieces() const { return m_pieces; }

private:
    void Insert(const Segment& segment);

    std::vector<Segment> m_pieces;
};

extern template class kxUpperEnvelope<float>;
extern template class kxUpperEnvelope<double>;

} // namespace cadcam
