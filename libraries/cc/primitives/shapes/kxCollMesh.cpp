#include "cc/primitives/shapes/kxCollMesh.h"

#include "solid/adapters/kxCollSolidChecker.h"
#include "solid/adapters/kxCollSolidObjectFactory.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace cc
{

namespace
{

using Point = kxFrame::Point;

constexpr double precision = 1e-9; ///< of the parameter of a contact

Point GetXAxis(const kxFrame& frame)
{
    const cadcam::kxMatrix<double, 4, 4> matrix = frame.ToMatrix();
    return {matrix(0, 0), matrix(1, 0), matrix(2, 0)};
}

std::vector<double> ChooseGaps(double size, double tolerance)
{
    std::vector<double> gaps{0.0, std::clamp(tolerance, 1e-5 * size, 1e-3 * size)};
    while (gaps.back() < 0.25 * size)
        gaps.push_back(2.0 * gaps.back());
    std::ranges::reverse(gaps);
    return gaps;
}

[[noreturn]] void RefuseSingleCheck()
{
    throw misc::kxException(0, L"cc::kxCollMesh::CheckMain: invalid use of kxCollMesh");
}

} // namespace

/// Origin and axis go as those of every primitive. A mesh isn't round, so its spin matters too: it is carried along
/// with the axis, and spins evenly by what is then left to reach the last frame.
class kxCollMesh::Path
{
public:
    /// No point of the mesh is farther from the origin than the reach.
    Path(const kxFrameMove& move, double reach) : m_move(move), m_reach(reach), m_firstX(GetXAxis(move.GetStart()))
    {
        const Point& lastAxis = move.GetEnd().GetAxis();
        const Point carried = CarryXTo(lastAxis);
        const Point lastX = GetXAxis(move.GetEnd());
        m_spin = std::atan2(DotProduct(CrossProduct(carried, lastX), lastAxis), DotProduct(carried, lastX));
    }

    kxFrame GetFrameAt(double t) const
    {
        const Point axis = m_move.GetAxisAt(t);
        const Point x = CarryXTo(axis);
        return {m_move.GetAxisPointAt(0.0, t), axis,
                std::cos(t * m_spin) * x + std::sin(t * m_spin) * CrossProduct(axis, x)};
    }

    /// A parameter towards another, or that one, up to which no point has gone more than a way.
    double Advance(double from, double to, double way) const
    {
        // Aiming a little short ends the search soon, although the axis turns unevenly.
        constexpr double caution = 0.95;
        for (double needed; (needed = GetLongestWay(from, to)) > way;)
            to = from + (to - from) * caution * way / needed;
        return to;
    }

private:
    /// By the shortest turn from the first axis to this one.
    Point CarryXTo(const Point& axis) const
    {
        const Point halfway = m_move.GetStart().GetAxis() + axis;
        return m_firstX - (2.0 * DotProduct(m_firstX, axis) / halfway.SquaredLength()) * halfway;
    }

    double GetLongestWay(double from, double to) const
    {
        const Point first = m_move.GetAxisAt(from);
        const Point last = m_move.GetAxisAt(to);
        const double tilt = std::atan2(CrossProduct(first, last).Length(), DotProduct(first, last));
        const double travel = (m_move.GetEnd().GetOrigin() - m_move.GetStart().GetOrigin()).Length();
        return std::abs(to - from) * (travel + m_reach * std::abs(m_spin)) + m_reach * tilt;
    }

    const kxFrameMove& m_move;
    double m_reach;
    Point m_firstX;
    double m_spin;
};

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
        CreateCheckers(counterpart);
}

kxCollMesh::kxCollMesh(const kxCollMesh& other)
    : kxCollPrimitiveGeo(other), m_tolerance(other.m_tolerance), m_baseHeight(other.m_baseHeight),
      m_margin(other.m_margin), m_radius(other.m_radius), m_enclosingRadius(other.m_enclosingRadius),
      m_box(other.m_box), m_moving(other.m_moving), m_position(other.m_position), m_motion(other.m_motion),
      m_meshObject(other.m_meshObject->Clone())
{
    if (other.m_checker)
        CreateCheckers(other.m_checker->GetFirstObject());
}

kxCollMesh::~kxCollMesh() = default;

void kxCollMesh::CreateCheckers(const Counterpart& counterpart)
{
    // A checker takes half of the distance.
    solid::CreateCollSolidChecker(m_checker, counterpart, m_meshObject, std::vector{0.5 * m_margin});
    m_gaps = ChooseGaps(m_box.GetDiagonal(), m_tolerance.GetTolerance());
    std::vector<double> levels;
    for (const double gap : m_gaps)
        levels.push_back(0.5 * (m_margin + gap));
    solid::CreateCollSolidChecker(m_gapChecker, counterpart, m_meshObject, levels);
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
        return {0.0, 1.0, CollidesAt(m_position)};

    const Path path(m_motion, m_enclosingRadius);
    const std::optional<double> first = FindContact(path, 0.0, 1.0);
    if (!first)
        return {};
    // The way back can step over a contact that lasts less than the shortest step.
    return {*first, FindContact(path, 1.0, *first).value_or(std::min(*first + 2.0 * precision, 1.0)), true};
}

void kxCollMesh::Place(const kxFrame& frame)
{
    kxFrame lifted = frame;
    lifted.SetOrigin(frame.GetAxisPoint(GetLift()));
    m_meshObject->SetPlacement(lifted.ToMatrix());
    m_meshObject->UpdateTransform();
}

bool kxCollMesh::CollidesAt(const kxFrame& frame)
{
    Place(frame);
    return m_checker->Check();
}

/// How far the mesh's points may go from a frame before it must be checked again; nothing where it collides.
std::optional<double> kxCollMesh::FindSafeWay(const kxFrame& frame)
{
    Place(frame);
    if (!m_gapChecker->Check())
        return m_gaps.front();
    if (m_gapChecker->IsLastLevel())
        return {};
    const double shortestStep = m_gaps[m_gaps.size() - 2];
    return std::max(m_gaps[std::size_t(m_gapChecker->GetLevel()) + 1], shortestStep);
}

/// The last free parameter on the way, forwards or backwards, to the first contact; its start when that collides.
std::optional<double> kxCollMesh::FindContact(const Path& path, double from, double to)
{
    constexpr int mostSteps = 10'000'000;
    double free = from;
    double t = from;
    for (int step = 0; step < mostSteps; ++step)
    {
        const std::optional<double> way = FindSafeWay(path.GetFrameAt(t));
        if (!way)
            return BisectContact(path, free, t);
        if (t == to)
            return {};
        free = std::exchange(t, path.Advance(t, to, *way));
    }
    throw CollCoreException(kxcollCoreException::collisionCore, L"Invalid move.");
}

double kxCollMesh::BisectContact(const Path& path, double free, double colliding)
{
    while (std::abs(free - colliding) > precision)
    {
        const double middle = 0.5 * (free + colliding);
        (CollidesAt(path.GetFrameAt(middle)) ? colliding : free) = middle;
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
