#pragma once

#include "solid/distance/kxSolidObject.h"

namespace solid
{

/// Owns a scene of the convex library, but not the objects in it: one that is destroyed leaves the scene. It holds the
/// objects of this folder; kxCollSolidScene is for casting those of checks.
class kxSolidScene
{
public:
    kxSolidScene() { kxSolidScene::RecreateScene(); }
    kxSolidScene(const kxSolidScene&) = delete;
    kxSolidScene& operator=(const kxSolidScene&) = delete;
    virtual ~kxSolidScene() { DT_DestroyScene(m_scene); }

    virtual void AddObject(SolidPointer object);
    virtual void RemoveObject(SolidPointer object) { DT_RemoveObject(m_scene, object->GetObjectHandle()); }
    /// Null between DestroyScene and RecreateScene.
    virtual DT_Scene* GetSceneHandle() const { return m_scene; }
    /// Begins again with an empty scene.
    virtual void RecreateScene();
    virtual void DestroyScene() { DT_DestroyScene(std::exchange(m_scene, nullptr)); }

private:
    DT_Scene* m_scene = nullptr;
};

} // namespace solid
