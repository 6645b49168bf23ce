#include "cc/primitives/shapes/kxCollMesh.h"

#include "solid/adapters/kxCollSolidChecker.h"
#include "solid/adapters/kxCollSolidObjectFactory.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

using Point = kxFrame::Point;
using Matrix = cadcam::kxMatrix<double, 4, 4>;

Point GetXAxis(const kxFrame& frame)
{
    const Matrix matrix = frame.ToMatrix();
    return {matrix(0, 0), matrix(1, 0), matrix(2, 0)};
}

[[noreturn]] void RefuseSingleCheck()
{
    throw misc::kxException(0, L"cc::kxCollMesh::CheckMain: invalid use of kxCollMesh");
}

} // namespace

kxCollMesh::kxCollMesh(const cadcam::kxTMesh<double>& mesh, double baseHeight, const kxTolerance& tolerance,
                       const Counterpart& counterpart, double margin)
    : m_tolerance(tolerance), m_baseHeight(baseHeight + std::min(margin, 0.0)), m_margin(std::max(margin, 0.0)),
      m_box(mesh.GetBoundingBox())
{
    m_box.Inflate(m_margin, m_margin, m_margin);
    for (const Point& point : mesh.GetPoints())
    {
        m_radius = std::max(m_radius, std::hypot(point.x, point.y) + m_margin);
        m_enclosingRadius = std::max(m_enclosingRadius, (point + Point(0.0, 0.0, GetLift())).Length() + m_margin);
    }
    m_meshObject = solid::kxCollSolidObjectFactory().CreateFromObject(mesh, L"checkSurfaces");
    if (counterpart)
        CreateChecker(counterpart);
}

kxCollMesh::kxCollMesh(const kxCollMesh& other)
    : kxCollPrimitiveGeo(other), m_tolerance(other.m_tolerance), m_baseHeight(other.m_baseHeight),
      m_margin(other.m_margin), m_radius(other.m_radius), m_enclosingRadius(other.m_enclosingRadius),
      m_box(other.m_box), m_moving(other.m_moving), m_position(other.m_position), m_motion(other.m_motion),
      m_meshObject(other.m_meshObject->Clone())
{
    if (other.m_checker)
        CreateChecker(other.m_checker->GetFirstObject());
}

kxCollMesh::~kxCollMesh() = default;

void kxCollMesh::CreateChecker(const Counterpart& counterpart)
{
    // The checker takes half of the distance.
    solid::CreateCollSolidChecker(m_checker, counterpart, m_meshObject, std::vector{0.5 * m_margin});
}

void kxCollMesh::SetMotion(const kxFrameMove& move)
{
    m_motion = move;
    m_moving = true;
}

void kxCollMesh::SetPosition(const kxFrame& frame)
{
    m_position = frame;
    m_moving = false;
}

cadcam::kx3dBoundingBox<double> kxCollMesh::GetFrameBox() const
{
    const Point lift(0.0, 0.0, GetLift());
    return {m_box.min + lift, m_box.max + lift};
}

kxCheckRes kxCollMesh::Check()
{
    if (!m_moving)
        return {0.0, 1.0, CollidesAt(m_position.ToMatrix())};

    const int steps = CountSteps();
    const auto parameterOf = [&](int sample) { return double(sample) / steps; };
    int first = 0;
    while (first <= steps && !CollidesAt(GetPlacementAt(parameterOf(first))))
        ++first;
    if (first > steps)
        return {};
    int last = steps;
    while (last > first && !CollidesAt(GetPlacementAt(parameterOf(last))))
        --last;
    return {first == 0 ? 0.0 : BisectContact(parameterOf(first - 1), parameterOf(first)),
            last == steps ? 1.0 : BisectContact(parameterOf(last + 1), parameterOf(last)), true};
}

/// A turn counts with the way of the farthest point.
int kxCollMesh::CountSteps() const
{
    constexpr double stepLength = 3.0;
    constexpr double fewestSteps = 10.0;
    constexpr double mostSteps = 500.0;
    const double travel = (m_motion.GetEnd().GetOrigin() - m_motion.GetStart().GetOrigin()).Length();
    return int(std::clamp((travel + m_enclosingRadius * m_motion.GetAxisChord()) / stepLength, fewestSteps, mostSteps));
}

/// Origin and axis go as those of every primitive. The mesh's x axis goes straight from its first direction to its
/// last, so it doesn't flip where the axis passes the reference direction.
Matrix kxCollMesh::GetPlacementAt(double t) const
{
    constexpr double parallel = 1e-12;
    const Point axis = m_motion.GetAxisAt(t);
    const Point first = GetXAxis(m_motion.GetStart());
    Point x = first + t * (GetXAxis(m_motion.GetEnd()) - first);
    if (CrossProduct(axis, x).SquaredLength() < parallel)
        x = CrossProduct(axis, first).SquaredLength() < parallel ? axis.GetOrthogonal() : first;
    return kxFrame(m_motion.GetAxisPointAt(0.0, t), axis, x).ToMatrix();
}

/// The placement is that of the frame.
bool kxCollMesh::CollidesAt(Matrix placement)
{
    for (std::size_t row = 0; row < 3; ++row)
        placement(row, 3) += GetLift() * placement(row, 2);
    m_meshObject->SetPlacement(placement);
    m_meshObject->UpdateTransform();
    return m_checker->Check();
}

double kxCollMesh::BisectContact(double free, double colliding)
{
    constexpr double precision = 1e-9;
    while (std::abs(free - colliding) > precision)
    {
        const double middle = 0.5 * (free + colliding);
        (CollidesAt(GetPlacementAt(middle)) ? colliding : free) = middle;
    }
    return free;
}

kxCheckRes kxCollMesh::CheckPointImpl(const Point&, double, double) const
{
    RefuseSingleCheck();
}

kxCheckRes kxCollMesh::CheckTriangleImpl(const collTri&, double, double) const
{
    RefuseSingleCheck();
}

kxCheckRes kxCollMesh::CheckLineImpl(const Point&, const Point&) const
{
    RefuseSingleCheck();
}

} // namespace cc
