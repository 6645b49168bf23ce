#pragma once

#include "cadcam/tools/ToolChecks.h"
#include "cadcam/tools/kxToolKind.h"
#include "cadcam/tools/revolved/kxTypedRevolvedTool.h"

namespace cadcam
{

/// The construction of all typed revolved tools. Beside its members and its list of fields, the struct of a tool's
/// parameters has
///
///     void Check(const kxTypedRevolvedTool& tool);  // resolves and checks them once the base stands
///     static constexpr auto failure = ...;          // optional: the code that wraps what Check throws
///     void Complete(Dimensions& dimensions) const;  // optional: what they contribute to the base
///
/// Errors of Complete and of the base aren't wrapped.
template <class Kind, class Own>
class kxTypedRevolvedKind : public kxToolKind<Kind, kxTypedRevolvedTool, Own>
{
public:
    using Dimensions = kxTypedRevolvedTool::Dimensions;

    kxTypedRevolvedKind(const Dimensions& dimensions, const Own& parameters)
        : kxToolKind<Kind, kxTypedRevolvedTool, Own>(parameters, Complete(dimensions, parameters))
    {
        if constexpr (requires { Own::failure; })
            CheckUnder(Own::failure, [this] { Check(); });
        else
            Check();
    }

    /// A tool with the values of one that was built before. The rules allow a fixed length for rounding, but a change
    /// of units since then has multiplied by how much they are missed. So the tool may pass in another size; powers of
    /// two keep every digit.
    static Kind Rebuild(const Dimensions& dimensions, const Own& parameters)
    {
        for (const double size : {1.0, 1.0 / 32, 32.0})
            try
            {
                Dimensions resized = dimensions;
                resized.diameter *= size;
                resized.fluteLength *= size;
                resized.shoulderLength *= size;
                if (resized.shoulder)
                    resized.shoulder->Resize(size);
                Own own = parameters;
                field::Resize(own, size);
                Kind tool(resized, own);
                tool.Resize(1 / size);
                bool isSame = std::abs(tool.GetFluteLength() - dimensions.fluteLength) <= tool.GetDimensionRounding();
                field::ForEach<Own>(
                    [&](const auto& each)
                    { isSame = isSame && (!each.isStored || each.IsEqual(tool.GetParameters(), parameters)); });
                if (isSame)
                    return tool;
            }
            catch (const misc::kxException&)
            {
            }
        return Kind(dimensions, parameters);
    }

protected:
    void Resize(double factor)
    {
        kxTypedRevolvedTool::Resize(factor);
        field::Resize(this->m_parameters, factor);
    }

    double GetDimensionRounding() const override
    {
        constexpr bool isCompleted = requires(const Own& own, Dimensions dimensions)
        {
            own.Complete(dimensions);
        };
        return isCompleted ? field::followed : 0;
    }

private:
    static Dimensions Complete(Dimensions dimensions, const Own& parameters)
    {
        if constexpr (requires { parameters.Complete(dimensions); })
            parameters.Complete(dimensions);
        return dimensions;
    }

    void Check()
    {
        this->m_parameters.Check(*this);
        // Only NaN differs from itself; this finds it in the values that have no limits.
        Require(field::AreEqual(this->m_parameters, this->m_parameters), kxcadcamException::invalidToolDefinition);
    }
};

/// Adds the argument order that most of the tools share. The shoulder length comes BEFORE the flute length, and the
/// tool's own arguments are the members of its parameters, in their order.
template <class Kind, class Own, class... Arguments>
class kxMillKind : public kxTypedRevolvedKind<Kind, Own>
{
public:
    using kxTypedRevolvedKind<Kind, Own>::kxTypedRevolvedKind;

    kxMillKind(double diameter, const kxTool::Holder& holder, double shoulderLength, double fluteLength,
               const kxTool::Arbor& arbor, Arguments... own, const kxTypedRevolvedTool::Shoulder& shoulder,
               measures::Units units)
        : kxTypedRevolvedKind<Kind, Own>({diameter, holder, shoulderLength, fluteLength, arbor, shoulder, units},
                                         Own{own...})
    {
    }
    kxMillKind(double diameter, const kxTool::Holder& holder, double shoulderLength, double fluteLength,
               const kxTool::Arbor& arbor, Arguments... own, measures::Units units)
        : kxTypedRevolvedKind<Kind, Own>({diameter, holder, shoulderLength, fluteLength, arbor, {}, units}, Own{own...})
    {
    }
};

/// The parameters of a tool that has none of its own: only a diameter of 0 is refused.
struct kxPlainToolParameters : field::None
{
    static constexpr auto failure = kxcadcamException::cannotConstructTypedRevolvedTool;
    void Check(const kxTypedRevolvedTool& tool) { tool.ValidateDiameter(tool.GetDiameter()); }
};

} // namespace cadcam
