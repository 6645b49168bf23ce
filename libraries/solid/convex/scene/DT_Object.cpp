/*
 * Joins a shape to a placement and a margin, and keeps the placed shape, its world box and its
 * boxes in the scenes in step with them. A new margin or a refitted mesh enters at Refresh, a new
 * basis at Place and a new origin at MoveTo; each of these ends in the next, so a change costs no
 * more than it has to. RefreshProxies must follow, since it is what hands the new box to the
 * scenes. The C functions check handles and numbers before they touch an object.
 */
#include "solid/convex/scene/DT_Object.h"

#include "solid/convex/Arguments.h"
#include "solid/convex/DT_Settings.h"
#include "solid/convex/scene/DT_Scene.h"

#include <algorithm>
#include <atomic>

using namespace convex;

namespace
{

std::uint64_t NextId()
{
    // The ids need only differ, and nothing else is published through the counter, so relaxed
    // order is enough.
    static std::atomic<std::uint64_t> next{0};
    return next.fetch_add(1, std::memory_order_relaxed);
}

AxisBox Shifted(const AxisBox& box, const Vector& by)
{
    return {box.low + by, box.high + by};
}

bool IsUsable(const DT_Placement& placement)
{
    const Vector* column = placement.basis.column;
    return IsCoordinate(column[0]) && IsCoordinate(column[1]) && IsCoordinate(column[2]) &&
           IsCoordinate(placement.origin);
}

} // namespace

DT_Object::DT_Object(void* client, const DT_Shape& shape)
    : m_client(client), m_id(NextId()), m_convex(shape.convex), m_complex(shape.complex)
{
    Refresh();
    // Comes last, because a constructor that throws is not followed by the destructor, and the
    // complex would keep a follower that doesn't exist.
    if (m_complex != nullptr)
        m_complex->AddFollower(*this);
}

DT_Object::~DT_Object()
{
    if (m_complex != nullptr)
        m_complex->RemoveFollower(*this);
}

bool DT_Object::SetPlacement(const DT_Placement& placement)
{
    // Checked before anything changes, so a refused placement leaves the object as it was.
    if (!IsUsable(placement))
        return false;
    // Most moves of a machine turn nothing.
    if (placement.basis != m_placed.placement.basis)
        Place(placement);
    else if (placement.origin != m_placed.placement.origin)
        MoveTo(placement.origin);
    // Runs for an unchanged placement too, which lets a safety margin set in the meantime reach
    // the scenes.
    RefreshProxies();
    return true;
}

void DT_Object::SetOrigin(const Vector& origin)
{
    MoveTo(origin);
    RefreshProxies();
}

void DT_Object::SetMargin(const DT_Margin& margin)
{
    // Replaces the old margin instead of adding to it, since Refresh starts again from the bare
    // convex.
    m_margin = margin;
    Refresh();
    RefreshProxies();
}

PlacedShape DT_Object::GetGrown(const DT_Margin& more) const
{
    // Built from the bare convex with the sum of both margins, as the convex in m_placed already
    // contains the first. The object itself stays as it is.
    return convex::Place(m_convex.convex, m_complex.get(), m_placed.placement, m_margin + more);
}

PlacedShape DT_Object::GetBare() const
{
    return m_margin.IsZero() ? m_placed : convex::Place(m_convex.convex, m_complex.get(), m_placed.placement, {});
}

// Looks for an axis on which the boxes are farther apart than the ellipsoid reaches. True is proof
// of a distance; false just means that a closer look is needed.
bool DT_Object::IsFarFrom(const DT_Object& other, const Matrix& semiAxes) const
{
    const double touching =
        std::sqrt(Tolerance.load(std::memory_order_relaxed)) * (m_placed.size + other.m_placed.size);
    const Matrix rows = Transposed(semiAxes);
    for (int i = 0; i < 3; ++i)
    {
        const double gap = std::max(m_box.low[i] - other.m_box.high[i], other.m_box.low[i] - m_box.high[i]) - touching;
        // The ellipsoid reaches along an axis as far as the row of its semi-axes is long. A row of
        // (3, 4, 0) reaches 5, so a gap of 6 is enough and one of 4.5 is not. Overlapping boxes
        // have a negative gap, whose square would mislead, hence the first test.
        if (gap > 0 && gap * gap > Dot(rows.column[i], rows.column[i]) * (1 + 4 * basisRounding))
            return true;
    }
    return false;
}

void DT_Object::Refresh()
{
    // Kept in the shape's own frame, so that each new placement starts from it and not from a
    // convex that has been placed before.
    m_grown = Grown(m_convex.convex, m_margin);
    m_placed.convex = m_grown;
    m_placed.complex = m_complex.get();
    Place(m_placed.placement);
}

void DT_Object::Place(const DT_Placement& placement)
{
    // Copied first, because Refresh passes m_placed.placement itself, whose origin the next step
    // sets to zero.
    const Vector origin = placement.origin;
    // Placed around the origin, so that MoveTo can shift one and the same box to any place without
    // adding up errors.
    m_placed.SetPlacement(m_grown, {placement.basis, {}});
    m_boxAroundOrigin = IsComplex() ? BoxOf(m_placed) : BoxOf(m_placed.convex);
    MoveTo(origin);
}

void DT_Object::MoveTo(const Vector& origin)
{
    m_placed.MoveTo(origin);
    m_box = Shifted(m_boxAroundOrigin, origin);
    // Changes of the basis, the margin and the mesh end here as well, so the revision counts them
    // all.
    ++m_revision;
}

void DT_Object::OnRefit()
{
    // The size and the box were taken from the mesh's tree, so they have to be made again before
    // the scenes get them.
    Refresh();
    RefreshProxies();
}

void DT_Object::RemoveProxy(BP_Proxy& proxy)
{
    m_proxies.erase(std::find(m_proxies.begin(), m_proxies.end(), &proxy));
}

void DT_Object::RefreshProxies()
{
    for (BP_Proxy* proxy : m_proxies)
        proxy->scene->Move(*proxy, GetBoxForScene(proxy->scene->GetSafetyMargin()));
}

AxisBox DT_Object::GetBoxForScene(const Vector& safetyMargin) const
{
    // Of two objects the first is grown by both margins in its own frame, the second not at all. Half
    // of it from each is enough where the margin is the same whatever the frame; elsewhere this one
    // may have to bring all of it.
    const DT_Margin margin(safetyMargin);
    const double half = std::max({margin.Extent().x, margin.Extent().y, margin.Extent().z}) * (1 + basisRounding);
    Vector growth{half, half, half};
    if (half > 0 && !(margin.IsUniform() && IsRigid()))
    {
        // A point grown by both margins and put under the basis: the high corner of its box tells
        // how far they reach along each axis. A margin of 1 under a scale of 3 gives 6 here,
        // against about 1 for the half. The larger of the two is kept for each axis.
        const AxisBox whole = BoxOf(Placed(Grown({}, margin + margin), {m_placed.placement.basis, {}}, m_placed.scale));
        for (int i = 0; i < 3; ++i)
            growth[i] = std::max(growth[i], whole.high[i]);
    }
    // Shapes touch a little before their surfaces do.
    const double touching = std::sqrt(Tolerance.load(std::memory_order_relaxed)) * m_placed.size;
    growth += Vector{touching, touching, touching};
    return {m_box.low - growth, m_box.high + growth};
}

DT_Object* DT_CreateObject(void* client, DT_Shape* shape)
{
    if (!DT_Shapes::IsAlive(shape) || shape->state == DT_Shape::State::Unfinished)
        return nullptr;
    return Guarded<DT_Object*>(nullptr, [&] { return DT_Objects::Create(client, *shape); });
}

void DT_DestroyObject(DT_Object* object)
{
    if (!DT_Objects::IsAlive(object))
        return;
    // This needs a live object, so it has to come before the handle is destroyed.
    DT_Scene::RemoveFromAll(*object);
    DT_Objects::Destroy(object);
}

void DT_SetPosition(DT_Object* object, const double position[3])
{
    Vector origin;
    if (DT_Objects::IsAlive(object) && Read(position, origin))
        Guarded([&] { object->SetOrigin(origin); });
}

void DT_SetOrientation(DT_Object* object, const double quaternion[4])
{
    const misc::kxFloatExceptionGuard silence(false);
    if (!DT_Objects::IsAlive(object) || quaternion == nullptr)
        return;
    const double x = quaternion[0];
    const double y = quaternion[1];
    const double z = quaternion[2];
    const double w = quaternion[3];
    // The quaternion needn't have length 1. One of length 0 gives nothing finite and is refused.
    const double s = 2 / (x * x + y * y + z * z + w * w);
    // Each inner brace is a column. A quarter turn about z, given as z = w = 1, has s = 1 and the
    // columns (0, 1, 0), (-1, 0, 0) and (0, 0, 1). The result replaces the whole basis, and with
    // it any scaling set before.
    const Matrix basis{{{1 - s * (y * y + z * z), s * (x * y + w * z), s * (x * z - w * y)},
                        {s * (x * y - w * z), 1 - s * (x * x + z * z), s * (y * z + w * x)},
                        {s * (x * z + w * y), s * (y * z - w * x), 1 - s * (x * x + y * y)}}};
    Guarded([&] { object->SetPlacement({basis, object->GetPlacement().origin}); });
}

void DT_SetScaling(DT_Object* object, const double scaling[3])
{
    const misc::kxFloatExceptionGuard silence(false);
    Vector scale;
    if (!DT_Objects::IsAlive(object) || !Read(scaling, scale))
        return;
    DT_Placement placement = object->GetPlacement();
    // Multiplies the columns of the present basis, so it scales along the object's own axes, and
    // repeated calls build on each other: 3 and then 2 make 6. To have both, set the orientation
    // first.
    for (int i = 0; i < 3; ++i)
        placement.basis.column[i] = placement.basis.column[i] * scale[i];
    Guarded([&] { object->SetPlacement(placement); });
}

namespace
{

template <class T>
void SetMatrix(DT_Object* object, const T* matrix)
{
    if (DT_Objects::IsAlive(object) && matrix != nullptr)
        Guarded([&] { object->SetPlacement(ReadMatrix(matrix)); });
}

template <class T>
void GetMatrix(DT_Object* object, T* matrix)
{
    const misc::kxFloatExceptionGuard silence(false);
    if (!DT_Objects::IsAlive(object) || matrix == nullptr)
        return;
    const DT_Placement& placement = object->GetPlacement();
    // Written column by column with the origin as the fourth, so its coordinates land at 12, 13
    // and 14, and the bottom row is 0, 0, 0, 1.
    for (int column = 0; column < 4; ++column)
    {
        const Vector& v = column < 3 ? placement.basis.column[column] : placement.origin;
        for (int row = 0; row < 3; ++row)
            matrix[4 * column + row] = static_cast<T>(v[row]);
        matrix[4 * column + 3] = column < 3 ? T(0) : T(1);
    }
}

} // namespace

void DT_SetMatrixd(DT_Object* object, const double matrix[16])
{
    SetMatrix(object, matrix);
}
void DT_SetMatrixf(DT_Object* object, const float matrix[16])
{
    SetMatrix(object, matrix);
}
void DT_GetMatrixd(DT_Object* object, double matrix[16])
{
    GetMatrix(object, matrix);
}
void DT_GetMatrixf(DT_Object* object, float matrix[16])
{
    GetMatrix(object, matrix);
}

void DT_SetMargin(DT_Object* object, double margin)
{
    // The same extent on all three axes; the checks are left to the nonuniform function.
    const double margins[3] = {margin, margin, margin};
    DT_SetMarginNonuniform(object, margins);
}

void DT_SetMarginNonuniform(DT_Object* object, const double margin[3])
{
    Vector extent;
    if (DT_Objects::IsAlive(object) && Read(margin, extent))
        Guarded([&] { object->SetMargin(DT_Margin(extent)); });
}

void DT_GetBBox(DT_Object* object, double minimum[3], double maximum[3])
{
    if (!DT_Objects::IsAlive(object))
        return;
    Write(object->GetBox().low, minimum);
    Write(object->GetBox().high, maximum);
}
