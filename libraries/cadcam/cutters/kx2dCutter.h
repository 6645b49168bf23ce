#pragma once

#include "cadcam/geometry/bounds/kxBoundingBoxesTree.h"
#include "cadcam/geometry/kinds/GeometryConstVisitorParam.h"
#include "misc/memory/kxAutoPointer.h"

#include <vector>

namespace intersect
{

/// A region of the plane that is cut away from lines and arcs: after one has accepted the cutter as its
/// visitor, the cutter tells which parts of it stay. Other geometries throw "Not implemented".
///
/// The answer stands in the cutter, so one thread at a time may use it.
template <class T>
class kx2dCutter : public cadcam::kx2dGeometryConstVisitorParam<T>
{
public:
    using cadcam::kx2dGeometryConstVisitorParam<T>::Visit;
    void Visit(const cadcam::kx2dArc<T>& arc) override = 0;
    void Visit(const cadcam::kx2dLine<T>& line) override = 0;

    virtual const cadcam::kx2dBoundingBox<T>& GetBoundingBox() const = 0;
    /// The parts outside the region, of the geometry that was visited last.
    const std::vector<T>& GetKeptIntervals() const { return m_keptIntervals; }

protected:
    std::vector<T> m_keptIntervals;
};

template <class T>
using CutterList = std::vector<misc::kxAutoPointer<kx2dCutter<T>>>;
template <class T>
using CutterTree = cadcam::kxBoundingBoxesTree<kx2dCutter<T>>;

} // namespace intersect
