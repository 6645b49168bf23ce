/*
 * Gives the C interface of the collision library owners that clean up after themselves, and
 * repeatable random input. A Thing pairs a shape with an object on it, and a Testing joins a scene
 * with a response table. Things are added to a Testing by raw pointer, so they stay owned by the
 * caller.
 */
#pragma once

#include "solid/convex/ConvexCollision.h"

#include <array>
#include <cmath>
#include <memory>
#include <random>
#include <vector>

// The overloads let one deleter serve all the handle types; unique_ptr does not call it for null.
struct HandleDeleter
{
    void operator()(DT_Shape* shape) const { DT_DeleteShape(shape); }
    void operator()(DT_Object* object) const { DT_DestroyObject(object); }
    void operator()(DT_Scene* scene) const { DT_DestroyScene(scene); }
    void operator()(DT_RespTable* table) const { DT_DestroyRespTable(table); }
};
template <class T>
using Handle = std::unique_ptr<T, HandleDeleter>;

using Point = std::array<double, 3>;

// The engine has a fixed seed, so two instances asked in the same order give the same numbers.
class Random
{
public:
    double Number(double from, double to) { return std::uniform_real_distribution<double>(from, to)(m_engine); }
    Point InBox(double half) { return {Number(-half, half), Number(-half, half), Number(-half, half)}; }
    /// In a random direction, as far as between the two numbers.
    Point Away(double from, double to)
    {
        // Three independent normal numbers favour no direction; dividing by their length and
        // multiplying by the drawn distance then sets how far away the point is.
        std::normal_distribution<double> normal;
        const Point p{normal(m_engine), normal(m_engine), normal(m_engine)};
        const double scale = Number(from, to) / std::sqrt(p[0] * p[0] + p[1] * p[1] + p[2] * p[2]);
        return {p[0] * scale, p[1] * scale, p[2] * scale};
    }
    void Turn(DT_Object* object)
    {
        std::normal_distribution<double> normal;
        const double quaternion[4] = {normal(m_engine), normal(m_engine), normal(m_engine), normal(m_engine)};
        DT_SetOrientation(object, quaternion);
    }

private:
    std::mt19937 m_engine{1};
};

/// A shape and an object on it.
struct Thing
{
    Handle<DT_Shape> shape;
    // Declared after the shape and so destroyed before it, as the object is built on that shape.
    Handle<DT_Object> object;

    explicit Thing(DT_Shape* itsShape) : shape(itsShape), object(DT_CreateObject(nullptr, itsShape)) {}
    void MoveTo(const Point& position) const { DT_SetPosition(object.get(), position.data()); }
};

/// A scene in which all objects have one response.
class Testing
{
public:
    explicit Testing(DT_ResponseCallback callback = Ignore)
    {
        // The returned class is not kept; Add assigns class 0 to its objects.
        DT_GenResponseClass(m_table.get());
        DT_AddDefaultResponse(m_table.get(), callback, DT_RESPONSE_SIMPLE, nullptr);
    }
    void Add(const Thing& thing) const
    {
        DT_SetResponseClass(m_table.get(), thing.object.get(), 0);
        DT_AddObject(m_scene.get(), thing.object.get());
    }
    void SetSafetyDistance(double d) const { DT_SetSafetyDistance(m_scene.get(), Point{d, d, d}.data()); }
    std::uint32_t Run() const { return Run(m_table.get()); }
    // With another table the same scene is run under other responses, while the classes were set
    // through m_table.
    std::uint32_t Run(DT_RespTable* table) const { return DT_Test(m_scene.get(), table); }

    /// Ends the pair at its first contact.
    static std::int32_t Ignore(void*, void*, void*, const DT_CollisionRecord*) { return 1; }

private:
    Handle<DT_Scene> m_scene{DT_CreateScene()};
    Handle<DT_RespTable> m_table{DT_CreateRespTable()};
};
