#include "solid/distance/kxSolidScene.h"

#include "solid/convex/scene/DT_Scene.h"

namespace solid
{

// Both go past the C interface, which wouldn't tell of a failure.
void kxSolidScene::AddObject(SolidPointer object)
{
    if (m_scene == nullptr)
        misc::ThrowNullPointerAccess();
    m_scene->Add(*object->GetObjectHandle());
}

void kxSolidScene::RecreateScene()
{
    DT_DestroyScene(std::exchange(m_scene, DT_Scenes::Create()));
}

} // namespace solid
