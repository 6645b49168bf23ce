#pragma once

#include "solid/adapters/SolidShape.h"
#include "solid/adapters/kxCollCastResults.h"
#include "solid/adapters/kxCollObject.h"

namespace collision
{

/// Leaves through which another object can be cast: moved in a straight line, to learn where it touches them.
template <class T>
class kxCollScene
{
public:
    using Pointer = typename kxCollObject<T>::Pointer;
    using Point = cadcam::kxTPoint3d<T>;

    virtual ~kxCollScene() = default;

    /// A leaf, not a group.
    virtual void AddObject(const Pointer& object) = 0;
    /// However often it was added; kxException when it never was.
    virtual void RemoveObject(const Pointer& object) = 0;

    /// The moving object is shifted from where it stands by the source, and then on to the target. Its leaves must be
    /// convex (kxSolidAdaptersException::notConvex), and are placed in single precision. The results bring the
    /// collision type and get the intervals. Both return the number of contacts that they have looked at.
    virtual std::uint32_t ObjectShapeCast(const Pointer& moving, const Pointer& standing, const Point& source,
                                          const Point& target, kxCollCastResults& results) = 0;
    /// Against everything in the scene.
    virtual std::uint32_t ShapeCast(const Pointer& moving, const Point& source, const Point& target,
                                    kxCollCastResults& results) = 0;
};

} // namespace collision

namespace solid
{

/// Unlike a checker it registers with its leaves: adding and removing one counts as moving it. The scene of the objects
/// that measure distances is a kxSolidScene.
class kxCollSolidScene : public collision::kxCollScene<double>
{
public:
    kxCollSolidScene();
    kxCollSolidScene(const kxCollSolidScene&) = delete;
    kxCollSolidScene& operator=(const kxCollSolidScene&) = delete;
    ~kxCollSolidScene() override;

    void AddObject(const Pointer& object) override;
    void RemoveObject(const Pointer& object) override;
    std::uint32_t ObjectShapeCast(const Pointer& moving, const Pointer& standing, const Point& source,
                                  const Point& target, collision::kxCollCastResults& results) override;
    std::uint32_t ShapeCast(const Pointer& moving, const Point& source, const Point& target,
                            collision::kxCollCastResults& results) override;

private:
    DT_Scene* m_scene;
    std::list<Pointer> m_objects;
};

void CreateCollSolidScene(misc::kxAutoPointer<collision::kxCollScene<double>>& scene);

} // namespace solid
