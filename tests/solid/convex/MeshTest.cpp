/*
 * Compares a mesh with the same polygons taken one at a time. MeshAndElements builds both from one
 * list of vertices and keeps their placement, margin and deformation alike, so that element k of
 * the mesh and object k of the list are the same polygon. The helpers collect contacts or the
 * smallest distance once from the whole mesh and once pair by pair, and the results have to agree;
 * casts are compared in the same way. The last test moves vertices under a Meeting that already
 * exists.
 */
#include "Bodies.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

using model::Vector;

namespace
{

using Polygon = std::vector<std::uint32_t>;

/// A mesh and, beside it, every one of its polygons as an object of its own. They are placed alike.
class MeshAndElements
{
public:
    MeshAndElements(Random& random, int polygonCount, double size)
    {
        // Small polygons that lie near each other in the order in which they are given, as in real meshes.
        for (int i = 0; i < polygonCount; ++i)
        {
            // Spreads the polygons evenly from -size / 2 onwards: four polygons at size 10 start
            // from -5, -2.5, 0 and 2.5.
            const double along = size * (double(i) / polygonCount - 0.5);
            Polygon polygon;
            const int corners = random.Integer(0, 9) == 0 ? random.Integer(1, 6) : 3;
            for (int k = 0; k < corners; ++k)
            {
                const auto offset = random.Point3d<double>(size / 10);
                const double wave = size / 4 * std::sin(10 * along / size);
                m_vertices.push_back(Triple(along + offset.x, wave + offset.y, offset.z));
                polygon.push_back(static_cast<std::uint32_t>(m_vertices.size() - 1));
            }
            m_polygons.push_back(polygon);
        }
        // All corners are in m_vertices before its address is handed out, because a later
        // push_back could reallocate the array and leave the address dangling.
        m_base.reset(DT_NewVertexBase(m_vertices.data(), sizeof(Triple)));
        m_shape.reset(DT_NewComplexShape(m_base.get()));
        for (const Polygon& polygon : m_polygons)
            DT_VertexIndices(static_cast<std::uint32_t>(polygon.size()), polygon.data());
        DT_EndComplexShape();
        m_object.reset(DT_CreateObject(this, m_shape.get()));
        MakeElements();
    }

    void Place(Random& random, bool scaled, double away)
    {
        std::array<Vector, 3> axes = RandomRotation(random);
        for (Vector& axis : axes)
            axis = axis * (scaled ? random.Number(-1.5, 1.5) : 1);
        // A zero axis presses the mesh flat, so its placement can't be inverted.
        if (scaled && random.Integer(0, 3) == 0)
            axes[1] = {};
        const auto shift = random.Point3d<double>(1);
        for (int i = 0; i < 3; ++i)
        {
            const Triple axis(axes[i]);
            // The matrix is stored column by column: the axes start at 0, 4 and 8 and the origin
            // at 12. The places 3, 7, 11 and 15 are never written here and keep the 0, 0, 0 and 1
            // of the initial value.
            std::copy(axis.values, axis.values + 3, m_matrix + 4 * i);
        }
        const Triple origin(away + shift.x, away + shift.y, shift.z);
        std::copy(origin.values, origin.values + 3, m_matrix + 12);
        PlaceAll();
    }
    void SetMargin(const Triple& margin)
    {
        // Kept in a member because Deform makes new elements, which need the same margin again.
        m_margin = margin;
        PlaceAll();
    }

    /// The caller's vertices move in place, now and then one of them to nowhere, until the next time.
    void Deform(Random& random, double amount)
    {
        for (Triple& vertex : m_vertices)
        {
            // A value that was put nowhere before starts again from 0, since adding to NaN or
            // infinity would never bring it back.
            for (double& value : vertex.values)
                value = (IsNowhere(value) ? 0 : value) + random.Number(-amount, amount);
        }
        constexpr double nowhere[] = {std::numeric_limits<double>::quiet_NaN(),
                                      -std::numeric_limits<double>::infinity(), 1e160};
        if (random.Flip())
            m_vertices[random.Integer(0, int(m_vertices.size()) - 1)].values[random.Integer(0, 2)] =
                nowhere[random.Integer(0, 2)];
        // The order matters: the mesh is told of its changed vertices, then the elements are built
        // anew from them, and these new objects lack the mesh's placement and margin until
        // PlaceAll sets them.
        DT_ChangeVertexBase(m_base.get(), m_vertices.data());
        MakeElements();
        PlaceAll();
    }

    DT_Object* Get() const { return m_object.get(); }
    const std::vector<Handle<DT_Object>>& GetElements() const { return m_elements; }

private:
    // Written as a negation because comparisons with NaN are false, which makes NaN count as
    // nowhere along with infinity and 1e160.
    static bool IsNowhere(double value) { return !(std::abs(value) < 1e15); }

    /// Without corners where the mesh leaves a polygon out.
    void MakeElements()
    {
        m_elements.clear();
        m_elementShapes.clear();
        for (const Polygon& polygon : m_polygons)
        {
            // A shape is made for a polygon that is left out too. Without it the later elements
            // would move up by one, and their indices would no longer match the element numbers
            // that the mesh reports.
            m_elementShapes.emplace_back(DT_NewPolytope(m_base.get()));
            if (std::ranges::none_of(polygon, [&](std::uint32_t corner)
                                     { return std::ranges::any_of(m_vertices[corner].values, IsNowhere); }))
                DT_VertexIndices(static_cast<std::uint32_t>(polygon.size()), polygon.data());
            DT_EndPolytope();
            m_elements.emplace_back(DT_CreateObject(nullptr, m_elementShapes.back().get()));
        }
    }
    void PlaceAll()
    {
        DT_SetMatrixd(m_object.get(), m_matrix);
        DT_SetMarginNonuniform(m_object.get(), m_margin);
        for (const Handle<DT_Object>& element : m_elements)
        {
            DT_SetMatrixd(element.get(), m_matrix);
            DT_SetMarginNonuniform(element.get(), m_margin);
        }
    }

    std::vector<Triple> m_vertices;
    std::vector<Polygon> m_polygons;
    Handle<DT_VertexBase> m_base;
    Handle<DT_Shape> m_shape;
    Handle<DT_Object> m_object;
    std::vector<Handle<DT_Shape>> m_elementShapes;
    std::vector<Handle<DT_Object>> m_elements;
    double m_matrix[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
    Triple m_margin;
};

using ElementPairs = std::set<std::pair<std::uint32_t, std::uint32_t>>;

// Records a reported contact as a pair of element numbers, with the first object's in front.
// emplace fails if the pair is already there, so a contact that is reported twice fails the test.
std::int32_t Collect(void* pairs, void*, void*, const DT_CollisionRecord* collision)
{
    // Both objects have the same class, so the second comes first.
    EXPECT_TRUE(static_cast<ElementPairs*>(pairs)->emplace(collision->element2, collision->element1).second);
    return 0;
}

ElementPairs FindContacts(DT_Object* first, DT_Object* second, std::int32_t type, double distance = 0)
{
    // Declared before meeting, whose callback writes to the set, so that it is there for as long
    // as meeting is.
    ElementPairs pairs;
    Meeting meeting(first, second, type, Collect, &pairs);
    meeting.Within(distance);
    return pairs;
}

/// The two lists of objects, each pair by itself.
ElementPairs FindContactsOneByOne(const std::vector<DT_Object*>& first, const std::vector<DT_Object*>& second,
                                  std::int32_t type, double distance = 0)
{
    ElementPairs pairs;
    // The indices stand in for the element numbers of the mesh. For a single convex in the second
    // list k is 0, so the library has to report that object's element as 0 too.
    for (std::uint32_t i = 0; i < first.size(); ++i)
    {
        for (std::uint32_t k = 0; k < second.size(); ++k)
        {
            if (Meeting(first[i], second[k], type).Within(distance))
                pairs.emplace(i, k);
        }
    }
    return pairs;
}

double DistanceOneByOne(const std::vector<DT_Object*>& first, const std::vector<DT_Object*>& second)
{
    double distance = 1e300;
    Triple points[2];
    for (DT_Object* a : first)
    {
        for (DT_Object* b : second)
            distance = std::min(distance, DT_GetClosestPair(a, b, farthest, points[0], points[1]));
    }
    return distance;
}

std::vector<DT_Object*> Pointers(const std::vector<Handle<DT_Object>>& objects)
{
    std::vector<DT_Object*> pointers;
    for (const Handle<DT_Object>& object : objects)
        pointers.push_back(object.get());
    return pointers;
}

void ExpectSameDistance(DT_Object* a, DT_Object* b, double expected)
{
    Triple onA;
    Triple onB;
    const double distance = DT_GetClosestPair(a, b, farthest, onA, onB);
    EXPECT_NEAR(distance, expected, 4e-6 * expected + 1e-6);
    // Beyond farthest there are no closest points to look at, as when the polygons have all been
    // left out.
    if (distance > farthest)
        return;
    EXPECT_NEAR(double(Length(Vector(onA) - Vector(onB))), distance, 1e-6);
    if (distance > 0)
    {
        const Triple untouched(7, 7, 7);
        onA = onB = untouched;
        // A limit just below the distance must find nothing and leave the points as they were.
        // With a distance of 2, the limit 1.98 must give more than 2, while 2.02 must give 2 again
        // to within 8e-6.
        EXPECT_GT(DT_GetClosestPair(a, b, distance * 0.99, onA, onB), distance);
        EXPECT_EQ(onA[0], 7);
        EXPECT_NEAR(DT_GetClosestPair(a, b, distance * 1.01, onA, onB), distance, 4e-6 * distance);
    }
}

} // namespace

TEST(Mesh, MeetsAConvexWhereItsElementsDo)
{
    Random random(5);
    const int count = GetCaseCount(150);
    for (int i = 0; i < count && !testing::Test::HasFailure(); ++i)
    {
        const int kind = random.Integer(0, BodyMaker::kindCount - 1);
        SCOPED_TRACE(std::string("case ") + std::to_string(i) + ": " + BodyMaker::kinds[kind]);
        const double away = random.Flip() ? 0 : 1e4;
        MeshAndElements mesh(random, random.Integer(1, 60), 10);
        mesh.Place(random, random.Flip(), away);
        if (random.Flip())
            mesh.SetMargin(Triple(0.1, 0.1, random.Flip() ? 0.1 : 0.3));
        for (int changes = random.Integer(0, 2); changes > 0; --changes)
            mesh.Deform(random, 2);

        Body body = BodyMaker::Make(random, kind, [&] { return random.Number(0.3, 4); });
        for (int k = 0; k < 4; ++k)
        {
            // The first of the four positions is spread over 40 and the rest over 4, so the body
            // is tried both farther from the mesh and among its polygons.
            const auto position = random.Point3d<double>(k == 0 ? 40 : 4);
            std::array<Vector, 3> axes = RandomRotation(random);
            // The last position also stretches and shears the body, which becomes nearly flat
            // where the factor of axes[1] comes close to 0.
            if (k == 3)
                axes[1] = axes[1] * random.Number(0, 2) + axes[0] * random.Number(-1, 1);
            body.Place(axes, {away + position.x, away + position.y, position.z});
            const std::vector<DT_Object*> elements = Pointers(mesh.GetElements());
            const std::vector<DT_Object*> alone = {body.object.get()};
            for (const std::int32_t type : {DT_RESPONSE_SIMPLE, DT_RESPONSE_WITNESSED, DT_RESPONSE_DEPTH})
                EXPECT_EQ(FindContacts(mesh.Get(), body.object.get(), type),
                          FindContactsOneByOne(elements, alone, type));
            // With a limit of 0.7, pairs that are near without touching count as well, and the
            // mesh must find the same ones.
            EXPECT_EQ(FindContacts(mesh.Get(), body.object.get(), DT_RESPONSE_SIMPLE, 0.7),
                      FindContactsOneByOne(elements, alone, DT_RESPONSE_SIMPLE, 0.7));
            const double distance = DistanceOneByOne(elements, alone);
            ExpectSameDistance(mesh.Get(), body.object.get(), distance);
            ExpectSameDistance(body.object.get(), mesh.Get(), distance);
        }
    }
}

TEST(Mesh, MeetsAnotherWhereTheirElementsDo)
{
    Random random(6);
    const int count = GetCaseCount(60);
    for (int i = 0; i < count && !testing::Test::HasFailure(); ++i)
    {
        SCOPED_TRACE(std::string("case ") + std::to_string(i));
        MeshAndElements a(random, random.Integer(1, 30), 10);
        MeshAndElements b(random, random.Integer(1, 60), 5);
        a.Place(random, random.Flip(), 0);
        b.Place(random, random.Flip(), random.Integer(0, 3));
        if (random.Flip())
            a.SetMargin(Triple(0.2, 0.1, 0.3));
        if (random.Flip())
            b.Deform(random, 1);
        const std::vector<DT_Object*> ofA = Pointers(a.GetElements());
        const std::vector<DT_Object*> ofB = Pointers(b.GetElements());
        EXPECT_EQ(FindContacts(a.Get(), b.Get(), DT_RESPONSE_SIMPLE),
                  FindContactsOneByOne(ofA, ofB, DT_RESPONSE_SIMPLE));
        EXPECT_EQ(FindContacts(a.Get(), b.Get(), DT_RESPONSE_WITNESSED),
                  FindContactsOneByOne(ofA, ofB, DT_RESPONSE_WITNESSED));
        const double distance = DistanceOneByOne(ofA, ofB);
        ExpectSameDistance(a.Get(), b.Get(), distance);
        ExpectSameDistance(b.Get(), a.Get(), distance);
    }
}

TEST(Mesh, IsPassedByACastWhereItsElementsAre)
{
    using Numbers = std::set<std::uint32_t>;
    const auto collect = [](void* passed, void*, std::uint32_t element, double, double)
    {
        static_cast<Numbers*>(passed)->insert(element);
        return 0;
    };
    Random random(7);
    for (int i = 0; i < GetCaseCount(300) && !HasFailure(); ++i)
    {
        const int kind = random.Integer(0, BodyMaker::kindCount - 1);
        SCOPED_TRACE(std::string("case ") + std::to_string(i) + ": " + BodyMaker::kinds[kind]);
        MeshAndElements mesh(random, random.Integer(1, 60), 10);
        mesh.Place(random, random.Flip(), 0);
        const Body body = BodyMaker::Make(random, kind, [&] { return random.Number(0.3, 4); });
        const auto somewhere = [&] { return Triple(random.Number(-5, 5), random.Number(-5, 5), random.Number(-5, 5)); };
        const Triple source = somewhere();
        // Every tenth cast has no length and asks what the body overlaps where it stands.
        const Triple target = i % 10 == 0 ? source : somewhere();
        const auto cast = [&](DT_Object* object)
        {
            Numbers passed;
            DT_ObjectShapeCast(object, body.shape.get(), nullptr, source, target, collect, &passed);
            return passed;
        };
        Numbers oneByOne;
        // An element on its own doesn't know its number in the mesh, so being passed at all
        // counts, and k is entered for it.
        for (std::uint32_t k = 0; k < mesh.GetElements().size(); ++k)
        {
            if (!cast(mesh.GetElements()[k].get()).empty())
                oneByOne.insert(k);
        }
        EXPECT_EQ(cast(mesh.Get()), oneByOne);
    }
}

TEST(Mesh, IsFollowedByItsSceneWhenItsVerticesMove)
{
    std::vector<Triple> vertices = {{10, -1, -1}, {10, 1, -1}, {10, 0, 1}};
    // The stride of 0 has to mean that the vertices lie side by side. Taken literally, it would
    // shrink the moved triangle to (0, -1, -1), which is 1.41 from the centre of the ball, and the
    // contact expected below would be missing.
    const Handle<DT_VertexBase> base(DT_NewVertexBase(vertices.data(), 0));
    const Handle<DT_Shape> shape(DT_NewComplexShape(base.get()));
    DT_VertexRange(0, 3);
    DT_EndComplexShape();
    const Handle<DT_Shape> sphere(DT_NewSphere(1));
    const Handle<DT_Object> mesh(DT_CreateObject(nullptr, shape.get()));
    const Handle<DT_Object> ball(DT_CreateObject(nullptr, sphere.get()));
    Meeting meeting(mesh.get(), ball.get());
    EXPECT_EQ(meeting.Test(), 0u);
    std::vector<Triple> moved = {{0, -1, -1}, {0, 1, -1}, {0, 0, 1}};
    // The centre of the ball lies in the moved triangle. Neither object is placed again, so the
    // existing meeting has to learn of the change through the vertex base.
    DT_ChangeVertexBase(base.get(), moved.data());
    EXPECT_EQ(meeting.Test(), 1u);
}
