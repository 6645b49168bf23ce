#pragma once

#include "cadcam/geometry/kx2dArc.h"
#include "cadcam/geometry/kx2dLine.h"
#include "cadcam/geometry/kxGeometryConstVisitorParam.h"
#include "cadcam/geometry/kxPublishedValue.h"

#include <vector>

namespace intersect
{

/// A region that is cut away from lines and arcs. It visits a geometry, and keeps what lies outside until
/// it visits the next one; so each thread needs a cutter of its own. Other kinds throw "Not implemented".
template <class T>
class kx2dCutter : public cadcam::kx2dGeometryConstVisitorParam<T>
{
public:
    using cadcam::kx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const cadcam::kx2dArc<T>& arc) override = 0;
    void Visit(const cadcam::kx2dLine<T>& line) override = 0;

    /// Of the region.
    const cadcam::kx2dBoundingBox<T>& GetBoundingBox() const
    {
        return m_box.Get([this] { return CalculateBoundingBox(); });
    }
    /// What is left of the last geometry: pairs of parameters in ascending order, from 0 at its start to 1 at
    /// its end.
    const std::vector<T>& GetKeptIntervals() const { return m_keptIntervals; }

protected:
    virtual cadcam::kx2dBoundingBox<T> CalculateBoundingBox() const = 0;

    std::vector<T> m_keptIntervals;

private:
    cadcam::kxPublishedValue<cadcam::kx2dBoundingBox<T>> m_box;
};

/// Cuts a geometry at the border of its region and looks on which side each piece lies. What runs along the
/// border survives.
template <class T>
class kx2dGeometryInflatedCutter : public kx2dCutter<T>
{
public:
    using kx2dCutter<T>::Visit;
    void Visit(const cadcam::kx2dArc<T>& arc) override { Cut(arc); }
    void Visit(const cadcam::kx2dLine<T>& line) override { Cut(line); }

    /// Whether the geometry is a part of the border.
    virtual bool IsOnBoundary(const cadcam::kx2dArc<T>& arc) const = 0;
    virtual bool IsOnBoundary(const cadcam::kx2dLine<T>& line) const = 0;
    /// Where the geometry meets the border, and 0 and 1. In ascending order, each once.
    virtual std::vector<T> GetIntersectionParameters(const cadcam::kx2dArc<T>& arc) const = 0;
    virtual std::vector<T> GetIntersectionParameters(const cadcam::kx2dLine<T>& line) const = 0;
    virtual bool IsPointInside(const cadcam::kxTPoint2d<T>& point) const = 0;

private:
    template <class Geometry>
    void Cut(const Geometry& geometry);
};

extern template class kx2dGeometryInflatedCutter<float>;
extern template class kx2dGeometryInflatedCutter<double>;

} // namespace intersect
