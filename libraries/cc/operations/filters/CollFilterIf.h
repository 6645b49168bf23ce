#pragma once

#include "cc/primitives/kxPrimitiveVector.h"

#include <cstdint>

namespace cc
{

/// Hands out the triangles of a mesh that primitives may touch, each once, the likely ones first:
///
///     filter.SetStaticPrimitive(primitive, frame);
///     for (filter.Start(); !filter.IsDone(); filter.MoveNext())
///         if (primitive.CheckTriangle(triangles[filter.GetCurrent()]).collides)
///
/// It searches only as far as it is asked, so a loop that stops early saves the rest.
class CollFilterIf
{
public:
    virtual ~CollFilterIf() = default;

    /// Each begins a new query.
    virtual void SetMovingPrimitive(const kxCollPrimitiveGeo& primitive, const kxFrameMove& move) = 0;
    virtual void SetMovingPrimitives(const kxPrimitiveVector& primitives, const kxFrameMove& move) = 0;
    virtual void SetStaticPrimitive(const kxCollPrimitiveGeo& primitive, const kxFrame& frame) = 0;
    virtual void SetStaticPrimitives(const kxPrimitiveVector& primitives, const kxFrame& frame) = 0;
    /// The rest of the search may leave out what the move touches only after this parameter.
    virtual void ShortenMotion(double /*end*/) {}

    /// Within a query it begins with the same triangles again.
    virtual void Start() = 0;
    virtual bool IsDone() = 0;
    /// Both throw misc::kxException when it is done.
    virtual std::uint32_t GetCurrent() = 0;
    virtual void MoveNext() = 0;

    /// Later queries look at the place of the current triangle first: a tool tends to collide where it did before.
    virtual void MarkCollision() {}
    virtual void ClearMarks() = 0;
};

} // namespace cc
