#pragma once

#include "cadcam/mesh/kxTMesh.h"
#include "mmedia/scene/objects/kx3dGraphicObject.h"

#include <vector>

namespace mmedia
{

/// Shows a mesh in its material, with its creases and borders as black lines.
class kxMeshGraphic : public kx3dGraphicObjectBase
{
public:
    /// Texture coordinates, one pair for each point of the mesh, for an arena's textured objects.
    using EntryList = std::vector<Point2d>;

    explicit kxMeshGraphic(const kxAutoPointer<cadcam::kxTMesh<float>>& mesh)
        : kx3dGraphicObjectBase(mesh), m_mesh(mesh)
    {
    }

    void AcceptVisitor(kx3dGraphicObjectVisitor& visitor) override { visitor.Visit(*this); }
    virtual kxAutoPointer<cadcam::kxTMesh<float>> GetMesh() const { return m_mesh; }

    virtual void SetEntryList(const kxAutoPointer<EntryList>& entries) { m_entries = entries; }
    virtual void SetEntryList(const EntryList& entries) { m_entries = kxAutoPointer(new EntryList(entries)); }
    /// Throws before a list has been set.
    virtual EntryList& GetEntryList() const { return *m_entries; }

    virtual void SetShowEdges(bool areShown) { m_showsEdges = areShown; }
    virtual bool GetShowEdges() const { return m_showsEdges; }
    virtual void SetEdgeWidth(float pixels) { m_edgeWidth = pixels; }
    virtual float GetEdgeWidth() const { return m_edgeWidth; }

private:
    kxAutoPointer<cadcam::kxTMesh<float>> m_mesh;
    kxAutoPointer<EntryList> m_entries;
    bool m_showsEdges = true;
    float m_edgeWidth = 1;
};

} // namespace mmedia
