#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

namespace cadcam
{

/// Measures distances to one polyline of the plane or of space.
template <class P>
class kxIDistCalcPolyLine
{
public:
    virtual ~kxIDistCalcPolyLine() = default;

    virtual const P& GetPolyLine() const = 0;
    /// The distance from a point; where the nearest point lies, by its segment and its parameter on
    /// that segment. Of equally near segments the first counts. A polyline without segments throws.
    virtual ScalarOf<P> Calculate(const PointOf<P>& point, PointOf<P>& closest, ScalarOf<P>& t,
                                  std::size_t& segment) const = 0;
};

/// Refers to the polyline, which must outlive the calculator.
template <class P>
class kxDistCalcPolyLineBase : public kxIDistCalcPolyLine<P>
{
public:
    explicit kxDistCalcPolyLineBase(const P& polyLine) : m_polyLine(&polyLine) {}

    const P& GetPolyLine() const override { return *m_polyLine; }

private:
    const P* m_polyLine;
};

/// Looks at every segment.
template <class P>
class kxDistCalcPolyLine : public kxDistCalcPolyLineBase<P>
{
public:
    using kxDistCalcPolyLineBase<P>::kxDistCalcPolyLineBase;

    ScalarOf<P> Calculate(const PointOf<P>& point, PointOf<P>& closest, ScalarOf<P>& t,
                          std::size_t& segment) const override;
    /// 3e38 or 1e308 for a polyline without segments, as to a point.
    virtual ScalarOf<P> CalculateToSegment(const PointOf<P>& start, const PointOf<P>& end) const;
    virtual ScalarOf<P> CalculateToPoint(const PointOf<P>& point) const;
};

extern template class kxDistCalcPolyLine<kx2dPolyLine<float>>;
extern template class kxDistCalcPolyLine<kx2dPolyLine<double>>;
extern template class kxDistCalcPolyLine<kx3dPolyLine<float>>;
extern template class kxDistCalcPolyLine<kx3dPolyLine<double>>;

} // namespace cadcam
