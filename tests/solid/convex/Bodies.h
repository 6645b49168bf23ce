/*
 * Builds random convex bodies twice over, as the library's shape and object and as a model that
 * tells how far the solid reaches along a direction. BodyMaker makes both from the same sizes, and
 * Place, MoveTo and SetMargin change both together, so that a test can hold the library's answers
 * against the model's. Moving the object by the library alone leaves the model behind. Meeting
 * puts two objects into a scene of their own and asks whether they respond.
 */
#pragma once

#include "solid/convex/ConvexCollision.h"
#include "support/ConvexModel.h"
#include "support/Random.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

// The pointer's type picks the library's function, so one deleter serves all handles.
struct HandleDeleter
{
    void operator()(DT_Shape* shape) const { DT_DeleteShape(shape); }
    void operator()(DT_Object* object) const { DT_DestroyObject(object); }
    void operator()(DT_Scene* scene) const { DT_DestroyScene(scene); }
    void operator()(DT_RespTable* table) const { DT_DestroyRespTable(table); }
    void operator()(DT_VertexBase* base) const { DT_DeleteVertexBase(base); }
    void operator()(BP_Scene* scene) const { BP_DestroyScene(scene); }
};
template <class T>
using Handle = std::unique_ptr<T, HandleDeleter>;

/// Three doubles as the interface wants them.
struct Triple
{
    double values[3];

    Triple(double x = 0, double y = 0, double z = 0) : values{x, y, z} {}
    explicit Triple(const model::Vector& v) : values{double(v.x), double(v.y), double(v.z)} {}
    // These conversions also make indexing work: triple[2] goes through the pointer to values[2].
    operator const double*() const { return values; }
    operator double*() { return values; }
    operator model::Vector() const { return {values[0], values[1], values[2]}; }
};

/// An object of the library beside its independent model.
struct Body
{
    // Stands before the object so that it is destroyed after it: members go in reverse order, and
    // the object was made from this shape.
    Handle<DT_Shape> shape;
    Handle<DT_Object> object;
    model::Solid solid;
    // No point of a shape from BodyMaker lies farther than this from the shape's own origin,
    // margin aside. A box of 2, 2, 2 has 6 here, and its corners lie at about 1.73.
    double size;

    /// The columns of the basis, then the origin.
    void Place(const std::array<model::Vector, 3>& axes, const model::Vector& origin)
    {
        double matrix[16] = {};
        for (int i = 0; i < 3; ++i)
        {
            // Axis i fills the elements from 4 * i, the origin those from 12. The model takes the
            // axis back from doubles, so it holds the same numbers as the library gets.
            const Triple axis(axes[i]);
            std::copy(axis.values, axis.values + 3, matrix + 4 * i);
            solid.axes[i] = axis;
        }
        const Triple position(origin);
        std::copy(position.values, position.values + 3, matrix + 12);
        solid.origin = position;
        DT_SetMatrixd(object.get(), matrix);
    }
    void MoveTo(const model::Vector& origin)
    {
        const Triple position(origin);
        solid.origin = position;
        DT_SetPosition(object.get(), position);
    }
    void SetMargin(const Triple& margin)
    {
        solid.margin = margin;
        DT_SetMarginNonuniform(object.get(), margin);
    }
};

inline std::array<model::Vector, 3> RandomRotation(Random& random)
{
    const auto direction = [&]
    {
        const auto v = random.Direction3d<double>();
        return model::Vector{v.x, v.y, v.z};
    };
    const model::Vector x = direction();
    // This is perpendicular to x but mostly shorter than 1, hence the division by its length. The
    // last cross product then has length 1 by itself and makes the basis right-handed.
    const model::Vector across = Cross(x, direction());
    const model::Vector y = across * (1 / Length(across));
    return {x, y, Cross(x, y)};
}

/// Along the axes of the world.
inline std::array<model::Vector, 3> RandomQuarterTurns(Random& random)
{
    const std::array<model::Vector, 3> axes = {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    const int first = random.Integer(0, 2);
    const model::Vector x = axes[first] * (random.Flip() ? 1 : -1);
    // Adding 1 or 2 modulo 3 gives an axis other than the first: from 2 it leads to 0 or 1. With
    // the signs that makes 3 * 2 * 2 * 2 = 24 turns, none of them mirrored.
    const model::Vector y = axes[(first + random.Integer(1, 2)) % 3] * (random.Flip() ? 1 : -1);
    return {x, y, Cross(x, y)};
}

/// Runs cases at the usual accuracy and at a finer one, until a case fails. Returns how many were true.
template <class Case>
int RunAtTwoAccuracies(int caseCount, const Case& runCase)
{
    constexpr double usual = 1e-3;
    int count = 0;
    // The count covers both rounds, so it may reach twice caseCount.
    for (const double accuracy : {usual, 1e-6})
    {
        DT_SetAccuracy(accuracy);
        for (int i = 0; i < caseCount && !testing::Test::HasFailure(); ++i)
        {
            SCOPED_TRACE("case " + std::to_string(i) + " at " + std::to_string(accuracy));
            count += runCase(i);
        }
    }
    // The accuracy belongs to no object, so it would stay for later tests. A failed case only ends
    // the loops, and this line is still reached.
    DT_SetAccuracy(usual);
    return count;
}

/// Shapes of every kind with sizes that the given function makes up. Of whole sizes all is whole.
class BodyMaker
{
public:
    // The place of a name is its number in the switch of Make, so both must keep the same order.
    static constexpr const char* kinds[] = {"box",       "cylinder",    "cone",  "sphere",    "disk",
                                            "ellipsoid", "barrel",      "point", "segment",   "polytope",
                                            "hull",      "rounded box", "torus", "truncated", "prism sum"};
    static constexpr int kindCount = std::size(kinds);

    template <class Size>
    static Body Make(Random& random, int kind, const Size& size)
    {
        using model::Vector;
        const double a = size();
        const double b = size();
        const double c = size();
        const bool isWhole = std::floor(a) == a && std::floor(b) == b && std::floor(c) == c;
        // With whole sizes the bounds are whole too, so rounding can't leave the range.
        const auto within = [&](double from, double to)
        {
            const double value = random.Number(from, to);
            return isWhole ? std::round(value) : value;
        };
        // A reach is the greatest dot product of v with a point of the solid; v needn't have
        // length 1. The sizes are full edges, so each axis adds half of its edge.
        const auto box = [](double x, double y, double z) -> model::Reach
        { return [=](const Vector& v) { return (std::abs(v.x) * x + std::abs(v.y) * y + std::abs(v.z) * z) / 2; }; };
        // The hull of two circles around the y axis, the lower at -height / 2 and the upper at
        // height / 2. For rings(2, 0, 4) and v = (1, 1, 0) the lower gives 2 - 2 = 0 and the tip 0
        // + 2 = 2, so the reach is 2.
        const auto rings = [](double lower, double upper, double height) -> model::Reach
        {
            return [=](const Vector& v)
            {
                const model::Real across = std::hypot(v.x, v.z);
                return std::max(across * lower - v.y * height / 2, across * upper + v.y * height / 2);
            };
        };
        const auto points = [](std::vector<Vector> corners) -> model::Reach
        {
            return [corners = std::move(corners)](const Vector& v)
            {
                // Starts from a corner and not from 0, as all products may be negative. There must
                // be at least one corner.
                model::Real reach = Dot(corners[0], v);
                for (const Vector& corner : corners)
                    reach = std::max(reach, Dot(corner, v));
                return reach;
            };
        };
        const auto sum = [](model::Reach first, model::Reach second) -> model::Reach
        { return [=](const Vector& v) { return first(v) + second(v); }; };
        const auto sphere = [](double radius) -> model::Reach
        { return [=](const Vector& v) { return radius * Length(v); }; };
        const auto corner = [&] { return Triple(within(-a, a), within(-b, b), within(-c, c)); };

        switch (kind)
        {
        case 0:
            return Finish(DT_NewBox(a, b, c), box(a, b, c), a + b + c);
        case 1:
            return Finish(DT_NewCylinder(a, b), rings(a, a, b), a + b);
        case 2:
            return Finish(DT_NewCone(a, b), rings(a, 0, b), a + b);
        case 3:
            return Finish(DT_NewSphere(a), sphere(a), a);
        case 4:
            return Finish(DT_NewDisk(a), rings(a, a, 0), a);
        case 5:
            return Finish(
                DT_NewEllipsoid(a, b, c),
                [=](const Vector& v) {
                    return Length(Vector{a * v.x, b * v.y, c * v.z});
                },
                a + b + c);
        case 6:
        {
            const double height = within(0, 2 * a);
            // The barrel is a ball of radius a, cut flat at half the height above and below. The
            // height is at most 2 * a, so the root has no negative argument. With a = 5 and height
            // = 6 the faces have radius 4.
            const model::Real face = std::sqrt(model::Real(a) * a - model::Real(height) * height / 4);
            return Finish(
                DT_NewBarrel(a, height),
                [=](const Vector& v)
                {
                    const model::Real across = std::hypot(v.x, v.z);
                    // True if the ball's farthest point, at a * v.y / Length(v), lies beyond the
                    // cut; then the rim of the face is farthest. In that example v = (0, 1, 0)
                    // gives 0 * 4 + 3 = 3, and v = (1, 0, 0) gives the ball's 5.
                    const bool onFace = std::abs(v.y) * a >= height / 2 * Length(v);
                    return onFace ? across * face + std::abs(v.y) * height / 2 : a * Length(v);
                },
                a);
        }
        case 7:
        {
            const Triple point = corner();
            return Finish(DT_NewPoint(point), points({point}), a + b + c);
        }
        case 8:
        {
            const Triple from = corner();
            const Triple to = corner();
            return Finish(DT_NewLineSegment(from, to), points({from, to}), a + b + c);
        }
        case 9:
        {
            std::vector<Vector> corners;
            // DT_Vertex names no shape, so the corners go to the polytope being built until
            // DT_EndPolytope. No other shape may be begun in between.
            DT_Shape* polytope = DT_NewPolytope(nullptr);
            for (int i = random.Integer(1, 80); i > 0; --i)
            {
                const Triple point = corner();
                DT_Vertex(point);
                corners.push_back(point);
            }
            DT_EndPolytope();
            return Finish(polytope, points(corners), a + b + c);
        }
        case 10:
        {
            const Triple point = corner();
            const model::Reach ball = sphere(a);
            const model::Reach tip = points({point});
            return Compose(
                DT_NewHull, DT_NewSphere(a), DT_NewPoint(point),
                [=](const Vector& v) { return std::max(ball(v), tip(v)); }, a + b + c);
        }
        case 11:
            return Compose(DT_NewMinkowski, DT_NewBox(a, b, c), DT_NewSphere(a), sum(box(a, b, c), sphere(a)),
                           2 * a + b + c);
        case 12:
            return Compose(DT_NewMinkowski, DT_NewCylinder(a, 0), DT_NewSphere(b), sum(rings(a, a, 0), sphere(b)),
                           a + b);
        case 13:
            // The disk widens the cone by a at each height: from a + b at the base to a at the
            // top.
            return Compose(DT_NewMinkowski, DT_NewCylinder(a, 0), DT_NewCone(b, c), rings(a + b, a, c), a + b + c);
        default:
            return Compose(DT_NewMinkowski, DT_NewBox(a, b, c), DT_NewCone(b, c), sum(box(a, b, c), rings(b, 0, c)),
                           a + 2 * b + 2 * c);
        }
    }

private:
    // Takes over the shape. The model starts unturned at the origin and without a margin.
    static Body Finish(DT_Shape* shape, model::Reach reach, double size)
    {
        Body body{Handle<DT_Shape>(shape), nullptr,
                  model::Solid{std::move(reach), {{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}}, {}, {}}, size};
        body.object.reset(DT_CreateObject(nullptr, shape));
        return body;
    }

    /// Deletes the parts at once: the whole doesn't need them.
    template <class Combine>
    static Body Compose(const Combine& combine, DT_Shape* first, DT_Shape* second, model::Reach reach, double size)
    {
        const Handle<DT_Shape> a(first);
        const Handle<DT_Shape> b(second);
        return Finish(combine(first, second), std::move(reach), size);
    }
};

/// Small even sizes at small whole coordinates: such shapes often touch exactly.
inline Body MakeWhole(Random& random, int kind)
{
    // Half of an even size is whole, so the faces of a box lie at whole coordinates even after a
    // quarter turn. A size may be 0, which gives flat shapes and single points.
    Body body = BodyMaker::Make(random, kind, [&] { return 2.0 * random.Integer(0, 4); });
    const auto coordinate = [&] { return model::Real(random.Integer(-5, 5)); };
    body.Place(RandomQuarterTurns(random), {coordinate(), coordinate(), coordinate()});
    return body;
}

/// Beyond all distances.
constexpr double farthest = 3e38;

inline std::int32_t Ignore(void*, void*, void*, const DT_CollisionRecord*)
{
    return 0;
}

/// Two objects in a scene of their own.
class Meeting
{
public:
    // Doesn't own the objects, which must outlive the meeting. Both get one response class, and
    // the default response is the only one in the table.
    Meeting(DT_Object* a, DT_Object* b, std::int32_t type = DT_RESPONSE_SIMPLE, DT_ResponseCallback callback = Ignore,
            void* clientData = nullptr)
        : m_scene(DT_CreateScene()), m_table(DT_CreateRespTable())
    {
        const std::uint32_t both = DT_GenResponseClass(m_table.get());
        DT_AddDefaultResponse(m_table.get(), callback, type, clientData);
        for (DT_Object* object : {a, b})
        {
            DT_SetResponseClass(m_table.get(), object, both);
            DT_AddObject(m_scene.get(), object);
        }
    }
    // The distance stays set in the scene, so a later Test uses it too.
    bool Within(double distance)
    {
        DT_SetSafetyDistance(m_scene.get(), Triple(distance, distance, distance));
        return Test() != 0;
    }
    std::uint32_t Test() { return DT_Test(m_scene.get(), m_table.get()); }

private:
    Handle<DT_Scene> m_scene;
    Handle<DT_RespTable> m_table;
};
