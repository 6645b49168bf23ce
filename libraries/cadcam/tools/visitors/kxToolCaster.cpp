/*
 * Checks whether a tool belongs to a class before handing out a reference of that class. Each cast
 * sends a throwing Checker through AcceptVisitor, where the visit ends in Default and its
 * dynamic_cast, and only then does Cast convert the reference. The yes-or-no questions run the
 * same checkers with throwing turned off and read their flag.
 */
#include "cadcam/tools/visitors/kxToolCaster.h"

#include "cadcam/tools/AllTools.h"

namespace cadcam
{

namespace
{

// A new Target needs its own text below, because Default hands this pointer to Refuse and the
// general case is null.
template <class Target>
constexpr const wchar_t* refusal = nullptr;
template <>
constexpr const wchar_t* refusal<kxRevolvedTool> =
    L"kxCasting2RevolvedChecker::Default: kxCasting2RevolvedChecker: Illegal casting";
template <>
constexpr const wchar_t* refusal<kxWireTool> =
    L"kxCasting2WireChecker::Default: kxCasting2WireChecker: Illegal casting";
template <>
constexpr const wchar_t* refusal<kxGenericRevolvedTool> =
    L"kxCasting2GenericRevolvedChecker::Default: kxCasting2GenericRevolvedTool: Illegal casting";
template <>
constexpr const wchar_t* refusal<kxTypedExtrudedTool> =
    L"kxCasting2TypedExtrudedToolChecker::Default: kxCasting2TypedExtrudedToolChecker: Illegal casting";
template <>
constexpr const wchar_t* refusal<kxGenericTool> =
    L"kxCastingToGenericToolChecker::Default: kxCastingToGenericToolChecker: Illegal casting";
template <>
constexpr const wchar_t* refusal<kxTypedRevolvedTool> =
    L"kxCasting2TypedRevolvedChecker::Default: kxCasting2TypedRevolvedChecker: illegal casting";

[[noreturn]] void Refuse(const misc::kxstring& text)
{
    throw misc::kxException(0, L"cadcam::kxToolCaster::" + text);
}

template <class Target, class Visitor>
const Target& Cast(const kxTool& tool, kxToolCaster::Checker<Target, Visitor>&& checker)
{
    // Throws for a wrong tool, so the unchecked static_cast below is reached only after the
    // checker has accepted it. The result refers to the caller's tool and doesn't outlive it.
    tool.AcceptVisitor(checker);
    return static_cast<const Target&>(tool);
}

template <class Checker>
bool Admits(const kxTool& tool)
{
    // With false, Default only records the failure. kxCasting2TypedRevolvedChecker can't be used
    // here: it doesn't inherit this constructor, and its Visit for kxTool throws regardless of the
    // flag.
    Checker checker(false);
    tool.AcceptVisitor(checker);
    return !checker.failed;
}

} // namespace

template <class Target, class Visitor>
void kxToolCaster::Checker<Target, Visitor>::Default(const kxTool& tool)
{
    // The pointer form yields null instead of throwing, and it also accepts classes derived from
    // Target.
    failed = !dynamic_cast<const Target*>(&tool);
    if (failed && throwOnFailure)
        Refuse(refusal<Target>);
}

// Default is defined in this source file, so each Checker that others use must be instantiated
// here, after the refusal texts it reads.
template struct kxToolCaster::Checker<kxRevolvedTool, kxToolBranchVisitor>;
template struct kxToolCaster::Checker<kxWireTool, kxToolBranchVisitor>;
template struct kxToolCaster::Checker<kxGenericRevolvedTool, kxToolVisitor>;
template struct kxToolCaster::Checker<kxTypedExtrudedTool, kxToolVisitor>;
template struct kxToolCaster::Checker<kxGenericTool, kxToolVisitor>;
template struct kxToolCaster::Checker<kxTypedRevolvedTool, kxToolVisitor>;

// Refuses a tool that arrives as plain kxTool without trying the dynamic_cast.
void kxToolCaster::kxCasting2TypedRevolvedChecker::Visit(const kxTool&)
{
    Refuse(L"kxCasting2TypedRevolvedChecker::Visit: Illegal casting of kxTool& to kxTypedRevolvedTool& type object");
}

const kxRevolvedTool& kxToolCaster::CastToRevolved(const kxTool& tool)
{
    return Cast(tool, kxCasting2RevolvedChecker());
}

const kxTypedRevolvedTool& kxToolCaster::CastToTypedRevolved(const kxTool& tool)
{
    return Cast(tool, kxCasting2TypedRevolvedChecker());
}

const kxGenericRevolvedTool& kxToolCaster::CastToGenericRevolved(const kxTool& tool)
{
    return Cast(tool, kxCasting2GenericRevolvedChecker());
}

const kxTypedExtrudedTool& kxToolCaster::CastToTypedExtruded(const kxTool& tool)
{
    return Cast(tool, kxCasting2TypedExtrudedToolChecker());
}

const kxWireTool& kxToolCaster::CastToWire(const kxTool& tool)
{
    return Cast(tool, kxCasting2WireChecker());
}

const kxGenericTool& kxToolCaster::CastToGeneric(const kxTool& tool)
{
    return Cast(tool, kxCastingToGenericToolChecker());
}

bool kxToolCaster::IsRevolved(const kxTool& tool)
{
    return Admits<kxCasting2RevolvedChecker>(tool);
}

bool kxToolCaster::IsGenericRevolved(const kxTool& tool)
{
    return Admits<kxCasting2GenericRevolvedChecker>(tool);
}

bool kxToolCaster::IsTypedExtruded(const kxTool& tool)
{
    return Admits<kxCasting2TypedExtrudedToolChecker>(tool);
}

} // namespace cadcam
