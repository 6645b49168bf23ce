#pragma once

#include "cadcam/cutters/kx2dCutter.h"
#include "cadcam/geometry/algebra/kxTPoint2d.h"

#include <initializer_list>

namespace intersect
{

/// A cutter around a point, a line or an arc. Cuts a geometry where it meets the border and drops the
/// pieces whose middle lies inside.
template <class T>
class kx2dGeometryInflatedCutter : public kx2dCutter<T>
{
public:
    using kx2dCutter<T>::Visit;
    void Visit(const cadcam::kx2dArc<T>& arc) override { Cut(arc); }
    void Visit(const cadcam::kx2dLine<T>& line) override { Cut(line); }

    /// Whether the geometry is a piece of the border, bit for bit. Such a piece stays, whatever
    /// IsPointInside says: the offset of what the cutter was made around must survive it.
    virtual bool IsOnBoundary(const cadcam::kx2dArc<T>& arc) const = 0;
    virtual bool IsOnBoundary(const cadcam::kx2dLine<T>& line) const = 0;
    /// Where the border is on a line or an arc, with 0 and 1. In ascending order, each once.
    virtual std::vector<T> GetIntersectionParameters(const cadcam::kx2dGeometry<T>& geometry) const = 0;
    virtual bool IsPointInside(const cadcam::kxTPoint2d<T>& point) const = 0;

protected:
    /// For a border of these lines and arcs, each of which starts in another corner.
    static std::vector<T> GetParametersOnPieces(const cadcam::kx2dGeometry<T>& geometry,
                                                std::initializer_list<const cadcam::kx2dGeometry<T>*> pieces);

private:
    template <class G>
    void Cut(const G& geometry);
};

extern template class kx2dGeometryInflatedCutter<float>;
extern template class kx2dGeometryInflatedCutter<double>;

} // namespace intersect
