/*
 * Meshes an optic diamond by enclosing each of its parts in planes. DiamondBody turns the tool's
 * dimensions and the offset into a set of planes and a clearance surface, and hands out the planes
 * round the part that is asked for. CreateBodyMesh builds a solid from them for each selected
 * part, joins the solids in double and only then converts to the wanted precision. GetMesh merges
 * holder and arbor into that body.
 */
#include "cadcam/toolmesh/kxOpticDiamondToolMeshCreator.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/intersect/space/kxPlaneIntersector.h"
#include "cadcam/mesh/MeshCleanUp.h"
#include "cadcam/toolmesh/ConvexSolidMesh.h"
#include "cadcam/toolmesh/ToolPartMeshes.h"
#include "cadcam/tools/PartBases.h"
#include "cadcam/tools/special/OpticDiamondGeometry.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <algorithm>

namespace cadcam
{

namespace
{

using Point = kxTPoint3d<double>;
using Plane = kxPlane<double>;
using Face = OpticDiamondPlane;

constexpr double degree = measures::radiansPerDegree<double>;

/// The planes round the two parts of a diamond. They are found in double for meshes of either precision: neighbours
/// are so nearly parallel that float would lose their edges.
class DiamondBody
{
public:
    // The angles arrive in degrees and are kept in radians. The planes are built with the offset,
    // while the surface is built without it and gets it each time it is evaluated.
    DiamondBody(const kxOpticDiamondTool& tool, double offset)
        : m_offset(offset), m_radius(tool.GetRadius()), m_included(tool.GetIncludedAngle() * degree),
          m_clearance(tool.GetClearanceAngle() * degree), m_rake(tool.GetRakeAngle() * degree),
          m_isConical(tool.GetOption1() == 0), m_isHalf(tool.GetOption2() != 0),
          m_surface(BuildOpticDiamondClearanceSurface(m_radius, m_isConical, m_clearance, m_rake)),
          m_planes(BuildOpticDiamondPlanes(m_included, tool.GetLength(), tool.GetWidth(), tool.GetThickness(), m_rake,
                                           m_clearance, m_isHalf, m_surface, offset))
    {
    }

    const Point& GetNoseCenter() const { return m_surface.noseCenter; }
    const Plane& GetSeam() const { return m_planes[Face::NoseCenter]; }

    // A part other than CUTTING_PART gets the planes of the non-cutting part. Negating both normal
    // and offset turns the seam round without moving it. Both parts get the same tangent planes,
    // so their outlines agree along the seam.
    std::vector<Plane> GetPlanes(ToolPartFlag part, double tolerance) const
    {
        std::vector<Plane> planes{m_planes[Face::Back], m_planes[Face::NegativeSide], m_planes[Face::NegativeFlank]};
        if (part == CUTTING_PART)
            planes.insert(planes.end(), {GetSeam(), m_planes[Face::Rake]});
        else
            planes.insert(planes.end(),
                          {{-GetSeam().normal, -GetSeam().offset}, m_planes[Face::Front], m_planes[Face::Top]});
        if (m_isHalf)
            planes.push_back(m_planes[Face::Cut]);
        else
            planes.insert(planes.end(), {m_planes[Face::PositiveFlank], m_planes[Face::PositiveSide]});
        for (const double angle : GetSampleAngles(tolerance))
        {
            const auto sample = EvaluateClearanceSurface(m_surface, angle, m_offset);
            planes.push_back(MakePlaneFromNormalAndPoint(sample.normal, sample.point));
        }
        return planes;
    }

private:
    /// Where planes touch the clearance surface: evenly, with one at the tip, and at the corners of a half tool.
    std::vector<double> GetSampleAngles(double tolerance) const
    {
        constexpr double longestStep = 3 * degree, mostSamples = 361;
        // Planes that are nearer to each other make no face worth having.
        constexpr double leastGap = 1e-4;
        // A chord over the angle s departs from its arc by r * (1 - cos(s / 2)); this solves that
        // for the tolerance. Radius 1 and tolerance 0.001 give about 5.1 degrees, which the next
        // line cuts to 3.
        const double step = 2 * std::acos(std::clamp(1 - tolerance / GetEdgeRadius(), 0.0, 1.0));
        const double wanted = std::ceil(2 * m_included / (step > 0 ? std::min(step, longestStep) : longestStep));
        // An odd count puts the middle sample at angle 0, and at least 3 keeps the divisor below
        // from being 0. With 60 degrees to each side and steps of 3, a wanted 40 becomes 41.
        const int count = static_cast<int>(std::clamp(wanted, 3.0, mostSamples)) | 1;

        std::vector<double> angles;
        for (int i = 0; i < count; ++i)
            angles.push_back(i * 2 * m_included / (count - 1) - m_included);
        if (m_isHalf)
            for (const double corner : {GetFrontCornerAngle(), GetBackCornerAngle()})
                if (std::abs(corner) < m_included &&
                    std::ranges::all_of(angles, [&](double angle) { return std::abs(angle - corner) > leastGap; }))
                    angles.push_back(corner);
        return angles;
    }

    double GetBackRadius() const
    {
        return m_radius - m_offset / m_surface.cosine - m_surface.slope * m_planes[Face::Back].offset;
    }

    /// What the tolerance is measured against. The rake plane cuts a cone in an ellipse: this is its minor half axis.
    double GetEdgeRadius() const
    {
        // The larger of the front and back radius needs the shorter step, so it decides. As the
        // front one can't fall below 0, the result isn't negative even where the cone runs out
        // before the back face.
        double radius = std::max(0.0, m_radius - m_offset);
        if (m_isConical)
            radius *= std::sqrt(std::cos(m_clearance + m_rake) / std::cos(m_clearance - m_rake));
        return radius > GetBackRadius() ? radius : GetBackRadius();
    }

    /// Where the cut plane of a half tool meets the cutting edge.
    double GetFrontCornerAngle() const
    {
        // Two candidates compete: the higher meeting point of rake plane and negative flank, and
        // the point where a line parallel to both rake and cut plane hits the offset surface. The
        // greater y wins, the hit on a tie; without a hit the first stands.
        const auto meet = [&](std::size_t a, std::size_t b, std::size_t c)
        { return intersect::kxPlaneIntersector<double>::IntersectThreePlanes(m_planes[a], m_planes[b], m_planes[c]); };
        const auto higher = [](const Point& a, const Point& b) { return b.z > a.z ? b : a; };
        const Point start =
            higher(meet(Face::Cut, Face::Front, Face::NoseCenter), meet(Face::Cut, Face::Front, Face::NegativeFlank));
        Point corner = higher(meet(Face::Rake, Face::NegativeFlank, Face::Generator),
                              meet(Face::Rake, Face::NegativeFlank, Face::Cut));
        const auto onEdge =
            IntersectLineWithQuadric(BuildClearanceSurfaceQuadric(m_surface, m_offset),
                                     CrossProduct(m_planes[Face::Rake].normal, m_planes[Face::Cut].normal), start);
        if (onEdge && !(corner.y > onEdge->y))
            corner = *onEdge;
        // Only the part at right angles to the surface's axis counts. A y of 0.5 in its unit
        // vector means 30 degrees, and a point on the axis gives 0.
        const Point fromCenter = corner - GetNoseCenter();
        const Point radial = fromCenter - DotProduct(fromCenter, m_surface.axis) * m_surface.axis;
        return std::asin(std::clamp(radial.GetNormalizedOrZero().y, -1.0, 1.0));
    }

    /// And where it meets the curve on the back face.
    double GetBackCornerAngle() const
    {
        // With a clearance of 10 degrees, a back plane offset of 2 and no tool offset, y is about
        // -0.353, or -20.7 degrees on a back radius of 1. Without a positive radius the result is
        // -90 degrees, which GetSampleAngles drops unless the included angle is larger.
        const double y = -std::tan(m_clearance) * m_planes[Face::Back].offset - m_offset / std::cos(m_clearance);
        return std::asin(GetBackRadius() > 0 ? std::clamp(y / GetBackRadius(), -1.0, 1.0) : -1);
    }

    // Members are initialised in this order: m_surface reads the radius and the angles, and
    // m_planes reads m_surface, so they can't be rearranged freely.
    double m_offset;
    double m_radius;
    double m_included;
    double m_clearance;
    double m_rake;
    bool m_isConical;
    bool m_isHalf;
    kxOpticDiamondClearanceSurface<double> m_surface;
    kxOpticDiamondPlaneSet<double> m_planes;
};

void MirrorInY(kxTMesh<double>& mesh)
{
    // A reflection reverses the winding of the triangles; swapping two corners of each restores
    // it.
    mesh.Transform(MakeReflectionMatrix<double>({0, 1, 0}));
    for (kxMeshTriangle<double>& triangle : mesh.ChangeTriangles())
        std::swap(triangle.points[1], triangle.points[2]);
}

} // namespace

template <class T>
misc::kxAutoPointer<kxTMesh<T>> kxOpticDiamondToolMeshCreator<T>::GetMesh()
{
    if (!(m_tolerance > 0))
        throw misc::kxException(0, L" Profile Tolerance must be greater than zero. ");
    misc::kxAutoPointer<kxTMesh<T>> mesh(new kxTMesh<T>(CreateBodyMesh()));

    // Taken with an offset of 0, so holder and arbor stay in place however much the body shrinks.
    const double backFace = DiamondBody(m_tool, 0).GetNoseCenter().x - m_tool.GetThickness();
    const auto add = [&](const auto& part, double base)
    {
        const auto placement = MakeTranslationMatrix<T>({T(backFace), 0, T(base)});
        if (m_partMask & part.flag)
            mesh->Merge(
                CreatePlacedPartMesh<T>(*part.GetSolidDefinition(), m_tool.GetUnits(), placement, 0, m_tolerance));
    };
    add(m_tool.GetHolder(), GetHolderBase(m_tool));
    add(m_tool.GetArbor(), GetArborBase(m_tool));
    return mesh;
}

template <class T>
kxTMesh<T> kxOpticDiamondToolMeshCreator<T>::CreateBodyMesh() const
{
    const DiamondBody body(m_tool, m_offset);
    kxTMesh<double> parts(m_tool.GetUnits());
    for (const ToolPartFlag part : PartsOf(m_partMask & (CUTTING_PART | NON_CUTTING_PART)))
        parts.Append(
            *BuildConvexSolidMesh(body.GetPlanes(part, m_tolerance), body.GetSeam(), m_tool.GetUnits(), m_omitSeam));
    // 0 is the whole tool and 1 the half as it is built; other values give the mirrored half.
    if (m_tool.GetOption2() != 0 && m_tool.GetOption2() != 1)
        MirrorInY(parts);
    WeldMeshPoints(parts, GeometryConstants<double>::relativeTolerance);

    kxTMesh<T> mesh(m_tool.GetUnits());
    CopyMeshData(parts, mesh);
    // Rounding to T can bring points together, so they are welded again. That can leave triangles
    // without area, and removing those can leave points unused. Normals come last, when the
    // triangles are final.
    WeldMeshPoints(mesh, GeometryConstants<T>::squaredCoincidence);
    RemoveTrianglesWithoutArea(mesh);
    RemoveUnreferencedPoints(mesh);
    ComputeFaceNormals(mesh);
    return mesh;
}

template class kxOpticDiamondToolMeshCreator<float>;
template class kxOpticDiamondToolMeshCreator<double>;

} // namespace cadcam
