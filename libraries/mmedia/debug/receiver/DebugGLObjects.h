#pragma once

#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "cadcam/mesh/kxTMesh.h"

/// Geometry that arrives vertex by vertex, and is shown when it is whole.
namespace debugTools
{

class kxParentShowIntf
{
public:
    virtual void ShowMesh(const misc::kxAutoPointer<cadcam::kxTMesh<float>>& mesh) = 0;
    virtual void ShowPolyLine(const cadcam::kx3dPolyLine<float>& polyLine) = 0;

protected:
    ~kxParentShowIntf() = default;
};

class kxDebugGLObjectIntf
{
public:
    /// The parent outlives the object.
    explicit kxDebugGLObjectIntf(kxParentShowIntf* parent) : m_parent(parent) {}
    virtual ~kxDebugGLObjectIntf() = default;

    virtual void Show() = 0;

protected:
    kxParentShowIntf* m_parent;
};

class kxDebugGLObjectVertexBasedIntf : public kxDebugGLObjectIntf
{
public:
    using kxDebugGLObjectIntf::kxDebugGLObjectIntf;

    virtual void AddVertex(float x, float y, float z) = 0;
};

/// Drops a vertex that repeats the one before.
class kxDebugGLObject3dPolyline : public kxDebugGLObjectVertexBasedIntf
{
public:
    using kxDebugGLObjectVertexBasedIntf::kxDebugGLObjectVertexBasedIntf;

    void AddVertex(float x, float y, float z) override;
    void Show() override { m_parent->ShowPolyLine(m_polyLine); }

private:
    cadcam::kx3dPolyLine<float> m_polyLine;
};

/// Every three vertices are a triangle; what is left over isn't shown.
class kxDebugGLObjectMesh : public kxDebugGLObjectVertexBasedIntf
{
public:
    using kxDebugGLObjectVertexBasedIntf::kxDebugGLObjectVertexBasedIntf;

    void AddVertex(float x, float y, float z) override;
    void Show() override;

private:
    std::array<cadcam::kxTPoint3d<float>, 3> m_triangle;
    std::size_t m_vertexCount = 0;
    cadcam::kxMeshArrays<float> m_builder;
};

} // namespace debugTools
