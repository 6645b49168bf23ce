/*
 * Covers a chain with circles and bands, and finds which parts of a line or arc lie outside such
 * cutters. AddCutters fills the list. GetIntervalsOutsideCutters starts a TrimFunctor with the
 * whole parameter range and lets the cutters near the geometry cut it down, from a list by its own
 * loop or from a tree by a traversal. An empty result means that the geometry is covered
 * completely; without cutters the full range comes back.
 */
#include "cadcam/cutters/CutterContainment.h"

#include "cadcam/cutters/ParameterIntervals.h"
#include "cadcam/cutters/kx2dCircleCutter.h"
#include "cadcam/cutters/kx2dCutterFactory.h"
#include "cadcam/geometry/kinds/ArcOrLineVisitors.h"
#include "misc/errors/kxException.h"

namespace intersect
{

using namespace cadcam;

namespace
{

/// Takes away from a geometry what each cutter covers that a walk through a tree comes to.
template <class T>
class TrimFunctor : public CutterTree<T>::kxBoundingBoxTreeTraverserFunctor
{
public:
    explicit TrimFunctor(const kx2dGeometry<T>& geometry) : m_geometry(geometry)
    {
        // Other kinds are refused also where there is no cutter.
        FindArc(geometry);
    }

    // The cutter holds the outcome of its visit, so it has to be read before the cutter visits
    // another geometry. If 0 to 0.4 and 0.6 to 1 are left and this cutter keeps 0.5 to 1, then 0.6
    // to 1 remains. The zero tolerance keeps even the shortest piece, so the order of the cutters
    // doesn't matter.
    void Process(kx2dCutter<T>& cutter) override
    {
        m_geometry.AcceptConstVisitor(cutter);
        IntersectIntervals(kept, cutter.GetKeptIntervals(), 0);
    }
    const kx2dBoundingBox<T>& GetBoundingBox() const override { return m_geometry.GetBoundingBox(); }
    bool IsFinished() const override { return kept.empty(); }

    std::vector<T> kept{0, 1};

private:
    // Not a copy: the geometry must outlive the functor, which here lasts for one call.
    const kx2dGeometry<T>& m_geometry;
};

template <class T>
void AddCircle(CutterList<T>& cutters, const kxTPoint2d<T>& center, T radius)
{
    cutters.emplace_back(new kx2dCircleCutter<T>(center, radius));
}
/// What has no length is covered by the circles around its ends.
template <class T>
void AddBand(CutterList<T>& cutters, const kx2dGeometry<T>& geometry, T radius)
{
    if (geometry.GetLength() > 0)
        cutters.push_back(kx2dCutterFactory<T>::CreateCutter(geometry, radius));
}

} // namespace

// The check comes before the first cutter, so an empty contour leaves the list as it was. Taking
// the start once and then the end of each element gives a joint one circle, which relies on the
// elements following one another.
template <class T>
void AddCutters(CutterList<T>& cutters, const kx2dContour<T>& contour, std::type_identity_t<T> radius)
{
    if (contour.GetElements().empty())
        throw misc::kxException(0, L"`anonymous-namespace'::AddCutters: Contour should not be empty!");
    AddCircle(cutters, contour.GetStartPoint(), radius);
    for (const auto& element : contour.GetElements())
    {
        AddCircle(cutters, element->GetEndPoint(), radius);
        AddBand(cutters, *element, radius);
    }
}

template <class T>
void AddCutters(CutterList<T>& cutters, const kx2dPolyLine<T>& polyLine, std::type_identity_t<T> radius)
{
    for (auto segment = polyLine.LinesBegin(); segment != polyLine.LinesEnd(); ++segment)
        AddBand<T>(cutters, *segment, radius);
    for (const kxTPoint2d<T>& point : polyLine.GetPoints())
        AddCircle(cutters, point, radius);
}

template <class T>
std::vector<T> GetIntervalsOutsideCutters(const kx2dGeometry<T>& geometry, const CutterList<T>& cutters)
{
    TrimFunctor<T> trim(geometry);
    // A list has no tree to pick out what is near, so the loop compares the boxes itself. Once
    // nothing is left, the remaining cutters are skipped.
    for (const auto& cutter : cutters)
        if (!trim.IsFinished() && cutter->GetBoundingBox().Overlaps(trim.GetBoundingBox()))
            trim.Process(*cutter);
    return trim.kept;
}

template <class T>
std::vector<T> GetIntervalsOutsideCutters(const kx2dGeometry<T>& geometry, const CutterTree<T>& cutters)
{
    TrimFunctor<T> trim(geometry);
    cutters.Traverse(cutters.root, trim);
    return trim.kept;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template void AddCutters(CutterList<T>&, const kx2dContour<T>&, T);                                                \
    template void AddCutters(CutterList<T>&, const kx2dPolyLine<T>&, T);                                               \
    template std::vector<T> GetIntervalsOutsideCutters(const kx2dGeometry<T>&, const CutterList<T>&);                  \
    template std::vector<T> GetIntervalsOutsideCutters(const kx2dGeometry<T>&, const CutterTree<T>&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace intersect
