#include "cadcam/polylines/kx2dPolyReductor.h"

namespace cadcam
{

namespace
{

/// The run of points from a kept one, the anchor. The offset points and the distance last over the
/// change of the anchor.
template <class T>
class kx2dPolyReductorPipe
{
public:
    explicit kx2dPolyReductorPipe(T tolerance) : m_tolerance(tolerance) {}

    void SetAnchor(const kxTPoint2d<T>& point)
    {
        m_anchor = point;
        m_reached = 0;
        AddPointIfDistinct(m_result, point);
    }

    /// False when the run must end before the point.
    bool Push(const kxTPoint2d<T>& point)
    {
        if (!Measure(point))
            return true;
        if (m_reached == 0)
        {
            m_right = m_offsetRight;
            m_left = m_offsetLeft;
            m_reached = m_length;
            return true;
        }
        if (m_tolerance >= m_length || CrossProduct(m_right, m_way) < 0 || CrossProduct(m_way, m_left) < 0 ||
            !(m_length > m_reached))
            return false;
        if (CrossProduct(m_right, m_offsetRight) >= 0)
            m_right = m_offsetRight;
        if (CrossProduct(m_offsetLeft, m_left) >= 0)
            m_left = m_offsetLeft;
        m_reached = m_length;
        return true;
    }

    kx2dPolyLine<T>& GetResult() { return m_result; }

private:
    /// False for a point that belongs to the anchor, because the run hasn't gone further than the
    /// tolerance yet.
    bool Measure(const kxTPoint2d<T>& point)
    {
        m_way = point - m_anchor;
        const T distance = m_way.Length();
        const bool isClose = m_tolerance >= distance;
        if (isClose && m_tolerance >= m_length)
        {
            m_length += distance;
            return false;
        }
        m_length = distance;
        if (!isClose)
        {
            const kxTPoint2d<T> toRight = m_tolerance * kxTPoint2d<T>(m_way.y, -m_way.x).GetNormalized();
            m_offsetRight = m_way + toRight;
            m_offsetLeft = m_way - toRight;
        }
        return true;
    }

    T m_tolerance;
    kx2dPolyLine<T> m_result;
    kxTPoint2d<T> m_anchor;
    T m_reached = 0; ///< how far from the anchor the run has come; 0 when it has only begun
    kxTPoint2d<T> m_right;
    kxTPoint2d<T> m_left;
    kxTPoint2d<T> m_way;
    kxTPoint2d<T> m_offsetRight;
    kxTPoint2d<T> m_offsetLeft;
    T m_length = 0;
};

} // namespace

template <class T>
void kx2dPolyReductor<T>::Reduce()
{
    for (int pass = 0; pass < 3; ++pass)
        ReducePass();
    RemoveClosePoints();
}

template <class T>
void kx2dPolyReductor<T>::ReducePass()
{
    const auto& points = m_polyLine.GetPoints();
    if (points.size() < 3)
        return;
    kx2dPolyReductorPipe<T> pipe(m_tolerance);
    pipe.SetAnchor(points.front());
    for (std::size_t i = 1; i < points.size(); ++i)
        if (!pipe.Push(points[i]))
        {
            pipe.SetAnchor(points[i - 1]);
            pipe.Push(points[i]);
        }
    pipe.SetAnchor(points.back());
    m_polyLine.GetPoints().swap(pipe.GetResult().GetPoints());
}

template <class T>
void kx2dPolyReductor<T>::RemoveClosePoints()
{
    auto& points = m_polyLine.GetPoints();
    if (points.size() < 2)
        return;
    std::size_t kept = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const bool isClose = (points[i] - points[kept]).Length() <= m_tolerance;
        // The last point takes the place of the one that it is close to.
        if (!isClose)
            points[++kept] = points[i];
        else if (i + 1 == points.size())
            points[kept] = points[i];
    }
    points.resize(kept + 1);
}

template class kx2dPolyReductor<float>;
template class kx2dPolyReductor<double>;

} // namespace cadcam
