#pragma once

#include "cadcam/tools/kxTool.h"

#include <optional>

namespace cadcam
{

struct kxToolIdentity
{
    ToolType type{};
    ToolFamily family{};
    bool isTyped = false; ///< described by named dimensions, not by parts
};

/// Writes what a tool is into the caller's record. kxException for a class that isn't one of the library's tools.
class kxToolFinder : public kxToolVisitor
{
public:
    explicit kxToolFinder(kxToolIdentity& identity) : m_identity(identity) {}

    void Default(const kxTool& tool) override;

private:
    kxToolIdentity& m_identity;
};

/// Examines tools and remembers the last one.
class kxToolTypeQuery
{
public:
    kxToolTypeQuery() = default;
    explicit kxToolTypeQuery(const kxTool& tool) { Examine(tool); }

    ToolType QueryToolType(const kxTool& tool) { return Examine(tool).type; }
    ToolFamily QueryToolFamily(const kxTool& tool) { return Examine(tool).family; }
    bool QueryIsTypedTool(const kxTool& tool) { return Examine(tool).isTyped; }

    /// kxException before any tool was examined.
    ToolType GetToolType() const { return GetIdentity().type; }
    ToolFamily GetToolFamily() const { return GetIdentity().family; }
    bool IsTypedTool() const { return GetIdentity().isTyped; }

private:
    const kxToolIdentity& Examine(const kxTool& tool);
    const kxToolIdentity& GetIdentity() const;

    std::optional<kxToolIdentity> m_identity;
};

bool IsRevolvedTool(const kxTool& tool);
bool IsWireTool(const kxTool& tool);
bool IsSawingTool(const kxTool& tool);
bool IsOpticDiamondTool(const kxTool& tool);
bool IsSpeedShapeTool(const kxTool& tool);
bool IsTypedTurningTool(const kxTool& tool);
bool IsGenericRevolvedTool(const kxTool& tool);
bool IsSameToolFamily(const kxTool& first, const kxTool& second);
/// Every extruded tool, and a generic tool whose cutting parts are all extruded and not rotated.
bool IsTurningTool(const kxTool& tool);

/// Finds whether GetArbor and GetHolder answer; the parts may still be empty.
class kxToolPartChecker : public kxToolVisitor
{
public:
    bool HasArbor() const { return m_isMounted; }
    bool HasHolder() const { return m_isMounted; }

    using kxToolVisitor::Visit;
    void Visit(const kxGenericTool&) override { m_isMounted = false; }
    void Visit(const kxWireTool&) override { m_isMounted = false; }
    void Default(const kxTool&) override { m_isMounted = true; }

private:
    bool m_isMounted = false;
};

bool HasArbor(const kxTool& tool);
bool HasHolder(const kxTool& tool);

} // namespace cadcam
