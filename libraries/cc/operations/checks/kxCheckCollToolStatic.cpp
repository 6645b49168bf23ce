/*
 * Tests a standing tool against the mesh. The tool is placed at the frame, each primitive that
 * FindParts hands over sets up the filter given with it, and TouchesFiltered checks what the
 * filter lets through. The proxy overrides the step for a single primitive and answers balls from
 * a small memory where it can.
 */
#include "cc/operations/checks/kxCheckCollToolStatic.h"

#include "cc/primitives/kxCollPrimitiveTypeTeller.h"
#include "cc/primitives/shapes/kxCollSphere.h"

namespace cc
{

bool kxCheckCollToolStatic::CheckCollision(kxCollTool& tool, const kxFrame& frame)
{
    return CheckParts(tool, frame, Wanted::FirstPart) != 0;
}

std::uint32_t kxCheckCollToolStatic::CheckCollisionParts(kxCollTool& tool, const kxFrame& frame)
{
    return CheckParts(tool, frame, Wanted::AllParts);
}

std::uint32_t kxCheckCollToolStatic::CheckParts(kxCollTool& tool, const kxFrame& frame, Wanted wanted)
{
    // The tool must stand at the frame before the callback runs, as the proxy reads a ball's
    // centre from the primitive itself.
    tool.SetPosition(frame);
    return FindParts(tool, wanted,
                     [&](kxCollPrimitiveGeo& primitive, CollFilterIf& filter)
                     { return CheckPrimitive(primitive, filter, frame); });
}

bool kxCheckCollToolStatic::CheckPrimitive(kxCollPrimitiveGeo& primitive, CollFilterIf& filter, const kxFrame& frame)
{
    filter.SetStaticPrimitive(primitive, frame);
    return TouchesFiltered(primitive, filter);
}

kxCheckCollToolStaticProxy::kxCheckCollToolStaticProxy(const CollOptMesh& mesh, const FilterManager& filters)
    : kxCheckCollToolStatic(mesh, filters)
{
    m_cache.reserve(capacity);
}

bool kxCheckCollToolStaticProxy::CheckPrimitive(kxCollPrimitiveGeo& primitive, CollFilterIf& filter,
                                                const kxFrame& frame)
{
    if (GetPrimitiveType(primitive) != kxCollPrimitiveType::Sphere)
        return kxCheckCollToolStatic::CheckPrimitive(primitive, filter, frame);

    constexpr double same = 1e-12;
    const auto& sphere = static_cast<const kxCollSphere&>(primitive);
    const kxFrame::Point center = sphere.GetCenter();
    // A ball looks the same however the frame is tilted, so centre and radius are enough. An entry
    // goes only when it is overwritten, and so holds only while the mesh stays the same.
    for (const SphereResult& known : m_cache)
        if (std::abs(known.radius - sphere.GetRadius()) <= same && known.center.IsWithinDistance(center, same))
            return known.collides;

    const bool collides = kxCheckCollToolStatic::CheckPrimitive(primitive, filter, frame);
    Remember({center, sphere.GetRadius(), collides});
    return collides;
}

void kxCheckCollToolStaticProxy::Remember(const SphereResult& result)
{
    // Until the memory is full m_oldest stays 0. The eleventh ball then replaces slot 0, the
    // twelfth slot 1, and so on round.
    if (m_cache.size() < capacity)
        return m_cache.push_back(result);
    m_cache[m_oldest] = result;
    m_oldest = (m_oldest + 1) % capacity;
}

} // namespace cc
