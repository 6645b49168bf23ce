/*
 * Builds complex shapes and polytopes piece by piece, from the caller's vertex array or from
 * single vertices. A thread's DT_C_StaticData has room for one open shape of each kind: opening
 * one makes it m_current, the vertex and polygon calls add to it, and closing turns what was
 * collected into a DT_Complex or a convex. The handle exists from the opening on but stays
 * Unfinished until then. An exception while adding spoils the open shape, and closing then leaves
 * it unfinished.
 */
#include "solid/convex/shapes/DT_VertexBase.h"

#include "misc/memory/ThreadData.h"
#include "solid/convex/Arguments.h"
#include "solid/convex/shapes/DT_Polyhedron.h"

#include <algorithm>
#include <numeric>

using namespace convex;

using VertexBases = HandleStore<DT_VertexBase>;

DT_Shape* DT_C_StaticData::Open(Construction& construction, DT_VertexBase* base)
{
    // While a shape is open, base is ignored and m_current stays as it is. A shape deleted while
    // open counts as not open, and its leftovers are replaced.
    if (!DT_Shapes::IsAlive(construction.shape))
    {
        // Put together aside, so that an exception leaves the old construction and m_current as
        // they were.
        Construction opened;
        // An empty base marks a shape that collects its own vertices; Close moves them in.
        opened.base = VertexBases::IsAlive(base) ? base->vertices : std::make_shared<VertexArray>();
        opened.shape = DT_Shapes::Create();
        construction = std::move(opened);
        m_current = &construction;
    }
    return construction.shape;
}

DT_C_StaticData::Construction DT_C_StaticData::Close(Construction& construction)
{
    Construction closed = std::exchange(construction, {});
    // Closing a polytope returns to a mesh that is still open. With nothing open, m_mesh has no
    // shape and the adding calls add nothing.
    m_current = m_polytope.shape != nullptr ? &m_polytope : &m_mesh;
    // A construction that was never opened has no base, so the base is looked at only after this
    // check.
    if (closed.spoiled || !DT_Shapes::IsAlive(closed.shape))
        closed.shape = nullptr;
    else if (closed.base->IsEmpty())
    {
        closed.vertices.shrink_to_fit();
        closed.base->Own(std::move(closed.vertices));
    }
    return closed;
}

void DT_C_StaticData::CloseComplexShape()
{
    const Construction closed = Close(m_mesh);
    if (closed.shape == nullptr)
        return;
    closed.shape->complex = std::make_shared<DT_Complex>(closed.base, closed.elements);
    // The state changes last: if building throws, the shape stays Unfinished.
    closed.shape->state = DT_Shape::State::Complex;
}

void DT_C_StaticData::ClosePolytope()
{
    const Construction closed = Close(m_polytope);
    if (closed.shape == nullptr)
        return;
    std::vector<Vector> points;
    for (const std::uint32_t index : closed.indices)
    {
        // Skips indices outside the array and vertices that aren't coordinates, since MakePolytope
        // takes finite points only.
        if (closed.base->Has(index) && IsCoordinate((*closed.base)[index]))
            points.push_back((*closed.base)[index]);
    }
    // MakePolytope needs a point, so a polytope without one becomes a complex shape without
    // elements.
    if (points.empty())
    {
        closed.shape->complex = std::make_shared<DT_Complex>(closed.base, DT_Complex::Input());
        closed.shape->state = DT_Shape::State::Complex;
        return;
    }
    closed.shape->convex = MakePolytope(std::move(points));
    closed.shape->state = DT_Shape::State::Convex;
}

/// Neighbouring polygons share corners, so an equal vertex is mostly among the last ones. A shape on the
/// caller's array knows no vertices but those.
void DT_C_StaticData::AddVertex(const Vector& vertex)
{
    if (m_current->shape == nullptr || !m_current->base->IsEmpty())
        return;
    constexpr std::size_t lookBack = 20;
    auto& vertices = m_current->vertices;
    // With 50 vertices this looks at 30 to 49. If none is equal the index is 50, the place where
    // push_back then puts the vertex. An equal one farther back is stored again.
    const auto same = std::find_if(vertices.end() - std::min(vertices.size(), lookBack), vertices.end(),
                                   [&](const Vector& other)
                                   { return other.x == vertex.x && other.y == vertex.y && other.z == vertex.z; });
    m_current->indices.push_back(static_cast<std::uint32_t>(same - vertices.begin()));
    if (same == vertices.end())
        vertices.push_back(vertex);
}

void DT_C_StaticData::AddIndex(std::uint32_t index)
{
    if (m_current->shape != nullptr)
        m_current->indices.push_back(index);
}

void DT_C_StaticData::AddPolygon(std::span<const std::uint32_t> indices)
{
    // A polytope only gathers the corners; for a mesh the span is one polygon, and indices
    // collected singly stay untouched.
    if (m_current == &m_polytope)
        m_polytope.indices.insert(m_polytope.indices.end(), indices.begin(), indices.end());
    else if (m_mesh.shape != nullptr)
        m_mesh.elements.Add(indices);
}

/// A polytope goes on collecting.
void DT_C_StaticData::ClosePolygon()
{
    if (m_current == &m_polytope)
        return;
    if (m_mesh.shape != nullptr)
        m_mesh.elements.Add(m_mesh.indices);
    m_mesh.indices.clear();
}

namespace
{

/// Lets the caller's thread give a part of its open shape. One that gets lost must not be missed
/// silently: a mesh with a hole lets things through.
template <class Part>
void Give(DT_C_StaticData* buffer, const Part& part) noexcept
{
    if (buffer == nullptr)
        return;
    try
    {
        part();
    }
    catch (...)
    {
        buffer->Spoil();
    }
}

} // namespace

DT_VertexBase* DT_NewVertexBase(const void* pointer, uint32_t stride)
{
    return Guarded<DT_VertexBase*>(nullptr,
                                   [&]
                                   {
                                       return VertexBases::Create(DT_VertexBase{std::make_shared<VertexArray>(
                                           pointer, stride == 0 ? sizeof(Vector) : stride)});
                                   });
}

void DT_ChangeVertexBase(DT_VertexBase* base, const void* pointer)
{
    // This array object is the one that complex shapes opened on the base were given. A polytope
    // has copied its points by the time it is closed.
    if (VertexBases::IsAlive(base) && pointer != nullptr)
        Guarded([&] { base->vertices->MoveTo(pointer); });
}

void DT_DeleteVertexBase(DT_VertexBase* base)
{
    VertexBases::Destroy(base);
}

DT_C_StaticData* GetUnsafeThreadBuffer(void)
{
    return &misc::GetThreadData<DT_C_StaticData>();
}

DT_Shape* DT_NewComplexShape(DT_VertexBase* base)
{
    return Guarded<DT_Shape*>(nullptr, [&] { return GetUnsafeThreadBuffer()->OpenComplexShape(base); });
}

void DT_EndComplexShape(void)
{
    Guarded([] { GetUnsafeThreadBuffer()->CloseComplexShape(); });
}

DT_Shape* DT_NewPolytope(DT_VertexBase* base)
{
    return Guarded<DT_Shape*>(nullptr, [&] { return GetUnsafeThreadBuffer()->OpenPolytope(base); });
}

void DT_EndPolytope(void)
{
    Guarded([] { GetUnsafeThreadBuffer()->ClosePolytope(); });
}

// Nothing to prepare: DT_End leaves the mesh's index list empty for the next polygon.
void DT_Begin(void) {}

void DT_End(void)
{
    DT_EndUnsafe(GetUnsafeThreadBuffer());
}

void DT_EndUnsafe(DT_C_StaticData* buffer)
{
    Give(buffer, [&] { buffer->ClosePolygon(); });
}

void DT_Vertex(const double vertex[3])
{
    DT_VertexUnsafe(vertex, GetUnsafeThreadBuffer());
}

void DT_VertexUnsafe(const double vertex[3], DT_C_StaticData* buffer)
{
    Vector point;
    if (Read(vertex, point))
        Give(buffer, [&] { buffer->AddVertex(point); });
}

void DT_VertexIndex(uint32_t index)
{
    DT_C_StaticData* buffer = GetUnsafeThreadBuffer();
    Give(buffer, [&] { buffer->AddIndex(index); });
}

void DT_VertexIndices(uint32_t count, const uint32_t* indices)
{
    DT_VertexIndicesUnsafe(count, indices, GetUnsafeThreadBuffer());
}

void DT_VertexIndicesUnsafe(uint32_t count, const uint32_t* indices, DT_C_StaticData* buffer)
{
    if (indices != nullptr || count == 0)
        Give(buffer, [&] { buffer->AddPolygon({indices, count}); });
}

void DT_VertexRange(uint32_t first, uint32_t count)
{
    DT_C_StaticData* buffer = GetUnsafeThreadBuffer();
    Give(buffer,
         [&]
         {
             // Allocated inside the part, so that a failure here spoils the shape too. First 4 and
             // count 3 give 4, 5, 6.
             std::vector<std::uint32_t> indices(count);
             std::iota(indices.begin(), indices.end(), first);
             buffer->AddPolygon(indices);
         });
}
