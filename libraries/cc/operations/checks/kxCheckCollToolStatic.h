#pragma once

#include "cc/operations/checks/CheckStrategy.h"

namespace cc
{

/// Whether a tool collides at a frame, where it is left standing.
class kxCheckCollToolStaticIf
{
public:
    virtual ~kxCheckCollToolStaticIf() = default;

    virtual bool CheckCollision(kxCollTool& tool, const kxFrame& frame) = 0;
    /// The mask of all parts that do.
    virtual std::uint32_t CheckCollisionParts(kxCollTool& tool, const kxFrame& frame) = 0;
};

/// Checks primitive by primitive.
class kxCheckCollToolStatic : public kxCheckCollToolStaticIf, protected CheckStrategy
{
public:
    using CheckStrategy::CheckStrategy;

    bool CheckCollision(kxCollTool& tool, const kxFrame& frame) override;
    std::uint32_t CheckCollisionParts(kxCollTool& tool, const kxFrame& frame) override;

protected:
    virtual bool CheckPrimitive(kxCollPrimitiveGeo& primitive, CollFilterIf& filter, const kxFrame& frame);

private:
    std::uint32_t CheckParts(kxCollTool& tool, const kxFrame& frame, Wanted wanted);
};

/// The same with a memory of the last ten balls that it has checked. A ball mill that is tilted about the centre of its
/// ball, in search of a free axis, then has the ball checked only once.
class kxCheckCollToolStaticProxy : public kxCheckCollToolStatic
{
public:
    kxCheckCollToolStaticProxy(const CollOptMesh& mesh, const FilterManager& filters);

protected:
    bool CheckPrimitive(kxCollPrimitiveGeo& primitive, CollFilterIf& filter, const kxFrame& frame) override;

private:
    static constexpr std::size_t capacity = 10;

    struct SphereResult
    {
        kxFrame::Point center;
        double radius;
        bool collides;
    };

    void Remember(const SphereResult& result);

    std::vector<SphereResult> m_cache;
    std::size_t m_oldest = 0;
};

} // namespace cc
