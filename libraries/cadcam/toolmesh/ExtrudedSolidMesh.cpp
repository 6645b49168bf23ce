/*
 * Builds prisms out of profile contours, each as walls between a near and a far section plus a cap
 * on both. CreateExtrudedSolidMesh takes the two levels from GetRange and the near outlines from
 * GetOutlines, which offsets the contour, turns it into polylines and fits these to the
 * triangulation. The far outlines are shifted copies of the near ones, so both sections agree
 * point for point. Walls and caps are made from the same outlines, which lets their edges coincide
 * when the arrays are unified at the end.
 */
#include "cadcam/toolmesh/ExtrudedSolidMesh.h"

#include "cadcam/arcs/kx2dArcMerger.h"
#include "cadcam/contours/nesting/ContourOrientation.h"
#include "cadcam/contours/pieces/ContourBuilding.h"
#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/contours/repair/kxParallelSegmentsEliminator.h"
#include "cadcam/mesh/kxMeshFactory.h"
#include "cadcam/offset/ContourOffset.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/wildmagic/Triangulation.h"
#include "misc/errors/kxException.h"

namespace cadcam
{

namespace
{

/// One end of a prism.
template <class T>
struct Section
{
    // Outline k of the near section belongs to outline k of the far one, with the same number of
    // points in the same order; MakeWalls indexes both alike.
    std::vector<kx2dPolyLine<T>> outlines;
    T level;
};

/// Where the prism begins and ends.
template <class T>
std::pair<T, T> GetRange(T level, T depth, T offset)
{
    // Growth takes the sign of the depth, so that a positive offset moves both ends outwards:
    // level 0, depth -10 and offset 1 give the range from 1 to -11.
    const T growth = depth > 0 ? offset : -offset;
    const T from = level - growth, to = level + depth + growth;
    // A shrinking offset can make the ends pass each other. Level 0, depth 10 and offset -6 would
    // run from 6 to 4, against the depth, so both ends become 5.
    if ((to - from) * depth < 0)
        return {level + depth / 2, level + depth / 2};
    return {from, to};
}

template <class T>
std::vector<kx2dPolyLine<T>> GetOutlines(const kx2dContour<T>& contour, T offset, T tolerance)
{
    std::vector<kx2dPolyLine<T>> outlines;
    for (const kx2dContour<T>& piece : OffsetProfileContour(kx2dContourUtils::FlattenContour(contour), offset))
    {
        const kx2dPolyLine<T> polyLine = kx2dGeometryPolygonizer<T>::ToPolyLine(piece, tolerance);
        // The caps take the square of this in time, and one arc of an absurd radius gives millions.
        constexpr std::size_t mostPoints = 20'000;
        if (polyLine.GetPoints().size() > mostPoints)
            throw misc::kxException(0, L"Profile could not be extruded. (too many points)");
        // The walls must stand on the edges of the caps, or the seam between them is open.
        kx2dPolyLine<T> outline = WMAdapter::GetTriangulatedBorder(MakeClosedOutline(polyLine));
        // Outlines that come back empty are left out here, so a contour of which nothing remains
        // yields an empty list, and the caller skips it.
        if (!outline.GetPoints().empty())
            outlines.push_back(std::move(outline));
    }
    return outlines;
}

template <class T>
kxTMesh<T> MakeWalls(const Section<T>& near, const Section<T>& far, CoordinatePlane plane, measures::Units units)
{
    kxMeshArrays<T> walls;
    for (std::size_t k = 0; k < near.outlines.size(); ++k)
    {
        // Both sections go through the same conversion to space and differ only in their points
        // and level.
        const auto place = [&](const Section<T>& section, std::size_t i)
        { return ExtrusionPointTo3d(section.outlines[k].GetPoints()[i], section.level, plane); };
        // Joins each point to the one before it and doesn't wrap around, so the last point of an
        // outline has to repeat the first, or the wall keeps a gap. A square thus has five points
        // and gives eight triangles.
        for (std::size_t i = 1; i < near.outlines[k].GetPoints().size(); ++i)
        {
            kxMeshFactory<T>::AddTriangle(place(near, i - 1), place(far, i - 1), place(far, i), walls, true);
            kxMeshFactory<T>::AddTriangle(place(near, i - 1), place(far, i), place(near, i), walls, true);
        }
    }
    kxTMesh<T> mesh(units);
    mesh.AssignUnified(walls);
    return mesh;
}

} // namespace

template <class T>
misc::kxAutoPointer<kxTMesh<T>> CreateExtrudedSolidMesh(const kxExtrudedSolidDefinition<T>& solid,
                                                        std::type_identity_t<T> offset,
                                                        std::type_identity_t<T> tolerance, CoordinatePlane plane)
{
    const measures::Units units = solid.GetUnits();
    const kxTPoint3d<T>& extrusion = solid.Get3dPointMember().GetPoint();
    // The z of the extrusion is the depth, while its x and y shift the far section sideways. The
    // range may run downwards, and its direction goes into the orientation: in the xy plane, 0 to
    // 10 gives clockwise and 10 to 0 the opposite.
    const auto [from, to] = GetRange(solid.GetProfileData().planeOffset, extrusion.z, offset);
    // The xz plane is seen from the other side than the other two.
    const bool isClockwise = (to > from) == (plane != CoordinatePlane::XZ);

    misc::kxAutoPointer<kxTMesh<T>> mesh(new kxTMesh<T>(units));
    for (const kx2dContour<T>& contour : solid.GetProfileData().profiles)
    {
        Section<T> near{GetOutlines(contour, offset, tolerance), from}, far{{}, to};
        // One contour may vanish under the offset while others remain, so the loop goes on. If all
        // vanish, the mesh stays empty.
        if (near.outlines.empty())
            continue;
        // Has to come before the copying below: the far outlines inherit the direction, and
        // turning only one section would make the walls join points that don't belong together.
        kx2dContourUtils::SetNestedOrientation(near.outlines, isClockwise);
        for (const kx2dPolyLine<T>& outline : near.outlines)
            far.outlines.push_back(TranslateOutline(outline, extrusion));
        mesh->Append(MakeWalls(near, far, plane, units));
        // The caps look in opposite directions, hence the opposite flags for the same outlines.
        mesh->Append(TriangulateOutlines(near.outlines, from, units, isClockwise, plane));
        mesh->Append(TriangulateOutlines(far.outlines, to, units, !isClockwise, plane));
    }
    // Merging would leave seams open at corners whose x differ only by rounding.
    mesh->AssignUnified(kxMeshArrays<T>(mesh->GetArrays()));
    return mesh;
}

template <class T>
std::vector<kx2dContour<T>> OffsetProfileContour(const kx2dContour<T>& contour, std::type_identity_t<T> offset)
{
    constexpr T tolerance = 1e-6f;
    std::vector<kx2dContour<T>> contours{contour};
    // An open contour whose ends lie no more than 1e-6 apart is treated as closed; a wider gap is
    // left open here.
    if (!contour.IsClosed() && (contour.GetEndPoint() - contour.GetStartPoint()).Length() <= tolerance)
        kx2dContourUtils::CloseContour(contours.front());
    // Works on the front contour alone, which is enough only before the offset, when the list
    // still holds just the one.
    kxParallelSegmentsEliminator::Eliminate(contours.front(), tolerance, false);
    contours = Offset2dContour(contours, offset);
    // The offset may have returned several outlines or none, so the arcs are merged in each one
    // separately.
    for (kx2dContour<T>& outline : contours)
        outline = kx2dArcMerger::MergeContourArcs(outline, false);
    return contours;
}

template <class T>
kx2dPolyLine<T> MakeClosedOutline(const kx2dPolyLine<T>& polyLine)
{
    kx2dPolyLine<T> outline;
    for (const kxTPoint2d<T>& point : polyLine.GetPoints())
        AddPointIfDistinct(outline, point);
    // A single point has no second one to form an outline with and is returned as it is.
    if (outline.GetPoints().size() > 1)
        outline.Close();
    return outline;
}

template <class T>
kx2dPolyLine<T> TranslateOutline(const kx2dPolyLine<T>& outline, const kxTPoint3d<T>& shift)
{
    kx2dPolyLine<T> result = outline;
    // The same shift for each point keeps their number and order, on which MakeWalls depends.
    for (kxTPoint2d<T>& point : result.GetPoints())
        point += {shift.x, shift.y};
    return result;
}

#define KX_INSTANTIATE(T)                                                                                              \
    template misc::kxAutoPointer<kxTMesh<T>> CreateExtrudedSolidMesh(const kxExtrudedSolidDefinition<T>&, T, T,        \
                                                                     CoordinatePlane);                                 \
    template std::vector<kx2dContour<T>> OffsetProfileContour(const kx2dContour<T>&, T);                               \
    template kx2dPolyLine<T> MakeClosedOutline(const kx2dPolyLine<T>&);                                                \
    template kx2dPolyLine<T> TranslateOutline(const kx2dPolyLine<T>&, const kxTPoint3d<T>&);
// The template bodies are in this source file, so another number type would need its own line
// here.
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
