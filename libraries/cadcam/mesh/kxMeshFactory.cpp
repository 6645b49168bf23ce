/*
 * Turns profiles and solid shapes into triangle meshes. The visitor draws half the cross-section
 * of a round shape as a contour, which becomes a polyline, then a ring of turned copies, and in
 * Loft the strips and caps between them; a box takes its corners from a table instead. Shapes are
 * built about the origin and moved by their placement at the end. In Loft a point has to be
 * numbered before a triangle can name it, and the mesh is taken once, last.
 */
#include "cadcam/mesh/kxMeshFactory.h"

#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCone.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/mesh/kxPointUnifier.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"

namespace cadcam
{

namespace
{

/// Numbers the points before it makes triangles of them. So a triangle is left out exactly when two of its corners
/// become one, and the surface stays closed however near the axis its points lie.
template <class T>
class Loft
{
public:
    using Numbers = std::vector<std::uint32_t>;

    explicit Loft(bool keepsOrder) : m_keepsOrder(keepsOrder) {}

    std::uint32_t AddPoint(const kxTPoint3d<T>& point)
    {
        // Has to come before the unifier, where a NaN coordinate matches nothing and would leave a
        // seam open.
        CheckFinite(point);
        return m_points.Add(point);
    }

    // Both need the same length, since b is read with the indices of a. Each quad is cut from a[k]
    // to b[k - 1], an edge that its two triangles run in opposite directions, so both face the
    // same way. Where a[k - 1] and b[k - 1] are one point on the axis, the first triangle drops
    // out.
    void AddStrip(const Numbers& a, const Numbers& b)
    {
        for (std::size_t k = 1; k < a.size(); ++k)
        {
            AddTriangle(a[k - 1], a[k], b[k - 1]);
            AddTriangle(b[k - 1], a[k], b[k]);
        }
    }

    void AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c)
    {
        // The swap turns the face round. It precedes the normal's calculation, so that normal and
        // corner order agree.
        if (!m_keepsOrder)
            std::swap(b, c);
        const auto& points = m_points.GetPoints();
        if (IsValidTriangle(m_limits, points[a], points[b], points[c]))
            m_triangles.push_back({{a, b, c}, {-1, -1, -1}, GetFaceNormal(points[a], points[b], points[c])});
    }

    kxTMesh<T> TakeMesh(measures::Units units)
    {
        if (m_triangles.empty())
            return kxTMesh<T>(units);
        return {m_points.GetPoints(), std::move(m_triangles), units};
    }

private:
    bool m_keepsOrder;
    kxMeshArrays<T> m_limits;
    kxPointUnifier<T> m_points{kxMeshArrays<T>::defaultPrecision};
    std::vector<kxMeshTriangle<T>> m_triangles;
};

template <class T>
kxTPoint3d<T> GetAxisPoint(RevolutionAxis axis, T height, T p, T q)
{
    if (axis == RevolutionAxis::X)
        return {height, p, q};
    return axis == RevolutionAxis::Y ? kxTPoint3d<T>(p, height, q) : kxTPoint3d<T>(p, q, height);
}

bool HasCap(CapsMode caps, CapsMode cap)
{
    return caps == cap || caps == CapsMode::Both;
}

/// About the y axis, with its middle in the origin.
template <class T>
kx2dContour<T> MakeConeProfile(const kxCenterlineShape<T>& cone)
{
    // Length 10 with radii 3 and 1 gives (0, -5), (3, -5), (1, 5), (0, 5). The ends lie on the
    // axis, so the profile includes the end discs, and the caps added later collapse to nothing.
    const T half = cone.GetLength() / 2;
    return PolyLineToContour(
        kx2dPolyLine<T>({{0, -half}, {cone.GetRadius1(), -half}, {cone.GetRadius2(), half}, {0, half}}));
}

/// Of a disc about the origin that is swept by a ball.
template <class T>
kx2dContour<T> MakeRoundedDiscProfile(T discRadius, T ballRadius)
{
    const kxTPoint2d<T> low(discRadius, -ballRadius), high(discRadius, ballRadius);
    kx2dContour<T> profile;
    profile.AddGeometry(MakeLine<T>({0, low.y}, low));
    // Starts at 270 degrees and sweeps 180 counter-clockwise: for a disc of 5 and a ball of 2 it
    // leaves (5, -2), bulges to (7, 0) and ends at (5, 2). With a disc of 0 both lines shrink to
    // points and a half circle remains.
    profile.AddGeometry(
        misc::kxAutoPointer<kx2dGeometry<T>>(new kx2dArc<T>({discRadius, 0}, ballRadius, 270, 180, low, high)));
    profile.AddGeometry(MakeLine<T>(high, {0, high.y}));
    return profile;
}

} // namespace

template <class T>
void kxMeshFactory<T>::ValidateSilhouttes(const Silhouettes& silhouettes)
{
    // The checks build on each other: front() needs a silhouette, the caps need a first and a last
    // point, and AddStrip reads two neighbours with one index.
    if (silhouettes.size() < 2)
        throw misc::kxException(
            0, L"kxMeshFactory::ValidateSilhouttes -> Profile list must contain at least two profiles!");
    const std::size_t pointCount = silhouettes.front().GetPoints().size();
    if (pointCount == 0)
        throw misc::kxException(0, L"kxMeshFactory::ValidateSilhouttes -> Profiles must not be empty!");
    for (const kx3dPolyLine<T>& silhouette : silhouettes)
        if (silhouette.GetPoints().size() != pointCount)
            throw misc::kxException(
                0, L"kxMeshFactory::ValidateSilhouttes -> All profiles must contain the same number of points!");
}

template <class T>
auto kxMeshFactory<T>::CreateMeshFromSilhouettes(measures::Units units, const Silhouettes& silhouettes, bool flip,
                                                 CapsMode caps, RevolutionAxis axis, T p, T q) -> MeshPointer
{
    ValidateSilhouttes(silhouettes);
    const T start = silhouettes.front().GetStartPoint()[static_cast<std::size_t>(axis)];
    const T end = silhouettes.front().GetEndPoint()[static_cast<std::size_t>(axis)];
    // For a profile that goes up the axis, the order in AddStrip faces inwards: (1, 0, 0), (1, 0,
    // 1), (0, 1, 0) about z gives the direction (-1, -1, 0). So its corners are swapped and those
    // of a downward one kept, unless flip reverses that. A closed profile has start equal to end
    // and counts as upward.
    Loft<T> loft((start > end) != flip);

    std::vector<typename Loft<T>::Numbers> ring(silhouettes.size());
    for (std::size_t i = 0; i < ring.size(); ++i)
        for (const Point& point : silhouettes[i].GetPoints())
            ring[i].push_back(loft.AddPoint(point));

    for (std::size_t i = 0; i < ring.size(); ++i)
    {
        const auto& a = ring[i];
        const auto& b = ring[(i + 1) % ring.size()];
        // The axis point is added for each pair again but keeps its number. The start cap runs
        // from a to b and the end cap from b to a, each against the strip's edge there, so caps
        // and strips face the same way.
        if (HasCap(caps, CapsMode::Start))
            loft.AddTriangle(loft.AddPoint(GetAxisPoint(axis, start, p, q)), a.front(), b.front());
        loft.AddStrip(a, b);
        if (HasCap(caps, CapsMode::End))
            loft.AddTriangle(loft.AddPoint(GetAxisPoint(axis, end, p, q)), b.back(), a.back());
    }
    return MeshPointer(new kxTMesh<T>(loft.TakeMesh(units)));
}

template <class T>
auto kxMeshFactory<T>::CreateRevolvedMesh(measures::Units units, const kx3dPolyLine<T>& profile, T tolerance,
                                          RevolutionAxis axis) -> MeshPointer
{
    if (profile.GetPoints().size() < 2)
        return MeshPointer(new kxTMesh<T>(units));
    const Silhouettes silhouettes = kxRevolveProfileSrv<T>(tolerance).RevolveToPolyLines(profile, true, axis, false);
    // The ring about y counts as clockwise, so its corners have to be flipped for the faces to
    // look outwards. A closed profile bounds its solid alone; caps would put walls inside it.
    const bool turnsClockwise = axis == RevolutionAxis::Y;
    return CreateMeshFromSilhouettes(units, silhouettes, turnsClockwise,
                                     profile.IsClosed() ? CapsMode::None : CapsMode::Both, axis, 0, 0);
}

template <class T>
auto kxMeshFactory<T>::CreateRevolvedMesh(measures::Units units, const kx2dPolyLine<T>& profile, T tolerance,
                                          RevolutionAxis axis) -> MeshPointer
{
    return CreateRevolvedMesh(units, kxRevolveProfileSrv<T>::Make3dProfile(profile), tolerance, axis);
}

template <class T>
auto kxMeshFactory<T>::CreateRevolvedMesh(measures::Units units, const kx2dContour<T>& profile, T tolerance,
                                          RevolutionAxis axis) -> MeshPointer
{
    return CreateRevolvedMesh(units, kx2dGeometryPolygonizer<T>::ToPolyLine(profile, tolerance), tolerance, axis);
}

template <class T>
auto kxMeshFactory<T>::CreateBoxMesh(const Point& min, const Point& max, measures::Units units) -> MeshPointer
{
    // The bits of a corner are its x, y and z: set for the maximum.
    constexpr int triangles[12][3] = {{0b000, 0b010, 0b100}, {0b100, 0b010, 0b110}, {0b001, 0b101, 0b011},
                                      {0b101, 0b111, 0b011}, {0b000, 0b001, 0b010}, {0b001, 0b011, 0b010},
                                      {0b100, 0b110, 0b101}, {0b101, 0b110, 0b111}, {0b000, 0b100, 0b001},
                                      {0b100, 0b101, 0b001}, {0b010, 0b011, 0b110}, {0b110, 0b011, 0b111}};
    const auto corner = [&](int bits)
    { return Point((bits & 0b100 ? max : min).x, (bits & 0b010 ? max : min).y, (bits & 0b001 ? max : min).z); };
    kxMeshArrays<T> arrays;
    // The flip keeps the table's corner order, which faces outwards as long as min isn't above
    // max. A box that is flat in z loses the eight triangles of its side walls and keeps the other
    // four.
    for (const auto& [a, b, c] : triangles)
        AddTriangle(corner(a), corner(b), corner(c), arrays, true);
    MeshPointer mesh(new kxTMesh<T>(units));
    mesh->AssignUnified(arrays);
    return mesh;
}

template <class T>
auto kxMeshFactory<T>::CreateShapeMesh(const kx3dShape<T>& shape, measures::Units units, T tolerance) -> MeshPointer
{
    kxShapeMeshCreator creator(units, tolerance);
    shape.AcceptVisitor(creator);
    return creator.GetMesh();
}

template <class T>
void kxMeshFactory<T>::AddTriangle(const Point& a, const Point& b, const Point& c, kxMeshArrays<T>& arrays, bool flip)
{
    const Point& second = flip ? b : c;
    const Point& third = flip ? c : b;
    AddMeshTriangleIfValid(arrays, a, second, third, GetFaceNormal(a, second, third));
}

template <class T>
void kxMeshFactory<T>::kxShapeMeshCreator::Visit(const kxBox<T>& box)
{
    // A single negative size would mirror the box and turn its faces inwards.
    const Point half = Point(std::abs(box.GetSizeX()), std::abs(box.GetSizeY()), std::abs(box.GetSizeZ())) / 2;
    MeshPointer mesh = CreateBoxMesh(-half, half, m_units);
    mesh->Transform(box.GetPlacement());
    // Stored only after the transformation, so a placement that can't be inverted leaves the
    // former mesh in place.
    m_mesh = mesh;
}

template <class T>
void kxMeshFactory<T>::kxShapeMeshCreator::Visit(const kxCylinder<T>& cylinder)
{
    Revolve(MakeConeProfile(cylinder), cylinder.GetPlacement());
}

template <class T>
void kxMeshFactory<T>::kxShapeMeshCreator::Visit(const kxCone<T>& cone)
{
    // Without the cast the call would pick this same overload again and never end.
    Visit(static_cast<const kxTruncatedCone<T>&>(cone));
}

template <class T>
void kxMeshFactory<T>::kxShapeMeshCreator::Visit(const kxClosedTorus<T>& torus)
{
    Revolve(MakeRoundedDiscProfile(torus.GetRadius(), torus.GetHalfCenterDistance()), torus.GetPlacement());
}

template <class T>
void kxMeshFactory<T>::kxShapeMeshCreator::Visit(const kxTruncatedCone<T>& cone)
{
    Revolve(MakeConeProfile(cone), cone.GetPlacement());
}

template <class T>
void kxMeshFactory<T>::kxShapeMeshCreator::Visit(const kxSphere<T>& sphere)
{
    // A disc of radius 0 swept by a ball. The absolute value keeps the profile running upwards.
    Revolve(MakeRoundedDiscProfile(T(0), std::abs(sphere.GetRadius())), MakeTranslationMatrix(sphere.GetCenter()));
}

template <class T>
void kxMeshFactory<T>::kxShapeMeshCreator::Revolve(const kx2dContour<T>& profile, const kxMatrix<T, 4, 4>& placement)
{
    // The profiles have their height along y, so the placement has to take the y axis to the
    // shape's own.
    MeshPointer mesh = CreateRevolvedMesh(m_units, profile, m_tolerance, RevolutionAxis::Y);
    mesh->Transform(placement);
    m_mesh = mesh;
}

template class kxMeshFactory<float>;
template class kxMeshFactory<double>;

} // namespace cadcam
