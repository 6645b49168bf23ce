#pragma once

#include "cadcam/tools/kxTool.h"

namespace cadcam
{

/// Checked casts from a tool to its family or class. They return the same object, or throw kxException.
class kxToolCaster
{
public:
    /// The visitor behind a cast: notes a tool that is no Target, and throws for it if asked.
    template <class Target, class Visitor>
    struct Checker : Visitor
    {
        explicit Checker(bool throwOnFailure = true) : throwOnFailure(throwOnFailure) {}

        void Default(const kxTool& tool) override;

        bool failed = false;
        bool throwOnFailure;
    };
    using kxCasting2RevolvedChecker = Checker<kxRevolvedTool, kxToolBranchVisitor>;
    using kxCasting2WireChecker = Checker<kxWireTool, kxToolBranchVisitor>;
    using kxCasting2GenericRevolvedChecker = Checker<kxGenericRevolvedTool, kxToolVisitor>;
    using kxCasting2TypedExtrudedToolChecker = Checker<kxTypedExtrudedTool, kxToolVisitor>;
    using kxCastingToGenericToolChecker = Checker<kxGenericTool, kxToolVisitor>;
    struct kxCasting2TypedRevolvedChecker : Checker<kxTypedRevolvedTool, kxToolVisitor>
    {
        using kxToolVisitor::Visit;
        void Visit(const kxTool& tool) override;
    };

    static const kxRevolvedTool& CastToRevolved(const kxTool& tool);
    static const kxTypedRevolvedTool& CastToTypedRevolved(const kxTool& tool);
    static const kxGenericRevolvedTool& CastToGenericRevolved(const kxTool& tool);
    static const kxTypedExtrudedTool& CastToTypedExtruded(const kxTool& tool);
    static const kxWireTool& CastToWire(const kxTool& tool);
    static const kxGenericTool& CastToGeneric(const kxTool& tool);

    /// Whether the cast would succeed.
    static bool IsRevolved(const kxTool& tool);
    static bool IsGenericRevolved(const kxTool& tool);
    static bool IsTypedExtruded(const kxTool& tool);
};

} // namespace cadcam
