#include "cadcam/tools/visitors/kxToolCaster.h"

#include "cadcam/tools/AllTools.h"
#include "cadcam/tools/visitors/kxToolTypeQuery.h"

namespace cadcam
{

namespace
{

[[noreturn]] void Refuse(const misc::kxstring& checker, const misc::kxstring& text)
{
    throw misc::kxException(0, L"cadcam::kxToolCaster::" + checker + L"::Default: " + text);
}

template <class Target>
const Target& Cast(const kxTool& tool, const wchar_t* checker, const wchar_t* text = nullptr)
{
    const Target* const target = dynamic_cast<const Target*>(&tool);
    if (!target)
        Refuse(checker, text ? misc::kxstring(text) : misc::kxstring(checker) + L": Illegal casting");
    return *target;
}

} // namespace

const kxRevolvedTool& kxToolCaster::CastToRevolved(const kxTool& tool)
{
    return Cast<kxRevolvedTool>(tool, L"kxCasting2RevolvedChecker");
}

const kxTypedRevolvedTool& kxToolCaster::CastToTypedRevolved(const kxTool& tool)
{
    struct AbstractToolChecker : kxToolVisitor
    {
        void Default(const kxTool&) override {}
        void Visit(const kxTool&) override
        {
            throw misc::kxException(0, L"cadcam::kxToolCaster::kxCasting2TypedRevolvedChecker::Visit: Illegal casting "
                                       L"of kxTool& to kxTypedRevolvedTool& type object");
        }
    } checker;
    tool.AcceptVisitor(checker);
    return Cast<kxTypedRevolvedTool>(tool, L"kxCasting2TypedRevolvedChecker",
                                     L"kxCasting2TypedRevolvedChecker: illegal casting");
}

const kxGenericRevolvedTool& kxToolCaster::CastToGenericRevolved(const kxTool& tool)
{
    return Cast<kxGenericRevolvedTool>(tool, L"kxCasting2GenericRevolvedChecker",
                                       L"kxCasting2GenericRevolvedTool: Illegal casting");
}

const kxTypedExtrudedTool& kxToolCaster::CastToTypedExtruded(const kxTool& tool)
{
    return Cast<kxTypedExtrudedTool>(tool, L"kxCasting2TypedExtrudedToolChecker");
}

const kxWireTool& kxToolCaster::CastToWire(const kxTool& tool)
{
    return Cast<kxWireTool>(tool, L"kxCasting2WireChecker");
}

const kxGenericTool& kxToolCaster::CastToGeneric(const kxTool& tool)
{
    return Cast<kxGenericTool>(tool, L"kxCastingToGenericToolChecker");
}

bool kxToolCaster::IsRevolved(const kxTool& tool)
{
    return dynamic_cast<const kxRevolvedTool*>(&tool);
}

bool kxToolCaster::IsGenericRevolved(const kxTool& tool)
{
    return dynamic_cast<const kxGenericRevolvedTool*>(&tool);
}

bool kxToolCaster::IsTypedExtruded(const kxTool& tool)
{
    return dynamic_cast<const kxTypedExtrudedTool*>(&tool);
}

} // namespace cadcam
