#pragma once

#include "solid/convex/shapes/DT_Shape.h"

struct DT_VertexBase
{
    std::shared_ptr<convex::VertexArray> vertices;
};

/// The shapes that one thread is building. Vertices and polygons go to the one opened last.
struct DT_C_StaticData
{
public:
    /// Each returns the shape that is already open, if there is one.
    DT_Shape* OpenComplexShape(DT_VertexBase* base) { return Open(m_mesh, base); }
    DT_Shape* OpenPolytope(DT_VertexBase* base) { return Open(m_polytope, base); }
    void CloseComplexShape();
    void ClosePolytope();

    void AddVertex(const convex::Vector& vertex);
    void AddIndex(std::uint32_t index);
    void AddPolygon(std::span<const std::uint32_t> indices);
    void ClosePolygon();

    /// Something was lost: the open shape can't be finished.
    void Spoil() { m_current->spoiled = true; }

private:
    struct Construction
    {
        DT_Shape* shape = nullptr;
        std::shared_ptr<convex::VertexArray> base;
        platform::LargeVector<convex::Vector> vertices;
        std::vector<std::uint32_t> indices; ///< of the open polygon or the whole polytope
        convex::DT_Complex::Input elements;
        bool spoiled = false;
    };

    DT_Shape* Open(Construction& construction, DT_VertexBase* base);
    /// What was open, without a shape when that can't be finished.
    Construction Close(Construction& construction);

    Construction m_mesh;
    Construction m_polytope;
    Construction* m_current = &m_mesh;
};
