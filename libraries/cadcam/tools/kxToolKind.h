#pragma once

#include "cadcam/tools/ToolFields.h"
#include "cadcam/tools/kxTool.h"

#include <utility>

namespace cadcam
{

/// What every concrete tool writes the same way: visiting, cloning, comparing and rescaling. A tool derives from it
/// with its own name, its abstract base and the struct of its own parameters (see ToolFields.h), and brings its
/// `type`, its constructors and its getters. Then it is added to ToolClasses.h and AllTools.h.
template <class Kind, class Base, class Own = field::None>
class kxToolKind : public Base
{
public:
    using Parameters = Own;

    const Parameters& GetParameters() const { return m_parameters; }

    using Base::AcceptVisitor;
    void AcceptVisitor(kxToolVisitor& visitor) const override { visitor.Visit(Self()); }

    ToolType GetType() const override { return Kind::type; }
    misc::kxAutoPointer<kxTool> Clone() const override { return misc::kxAutoPointer<Kind>(new Kind(Self())); }
    bool IsEqual(const kxTool& other) const override
    {
        const Kind* const sibling = dynamic_cast<const Kind*>(&other);
        return sibling && Self() == *sibling;
    }

    friend bool operator==(const Kind& first, const Kind& second)
    {
        return &first == &second || (static_cast<const Base&>(first) == static_cast<const Base&>(second) &&
                                     field::AreEqual(first.GetParameters(), second.GetParameters()));
    }

protected:
    /// The parameters, then the arguments of the base.
    template <class... Arguments>
    explicit kxToolKind(Parameters parameters, const Arguments&... arguments)
        : Base(arguments...), m_parameters(std::move(parameters))
    {
    }

    void Scale(measures::Units units, const double& factor) override
    {
        Base::Scale(units, factor);
        field::Scale(m_parameters, units, factor);
    }

    Parameters m_parameters;

private:
    const Kind& Self() const { return static_cast<const Kind&>(*this); }
};

} // namespace cadcam
