#pragma once

#include "misc/units/kxMeasurable.h"

#include <cmath>
#include <tuple>

/// The words in which a tool describes its own parameters. They are the members of a struct, which lists them once:
///
///     static constexpr std::tuple fields{field::Length(&Own::cornerRadius), field::Plain(&Own::taperAngle)};
///
/// Rescaling, comparing and the binary format follow from that list, which is in the order of the stored record.
/// A struct that the words don't fit has no list, and brings Scale(units, factor) and operator== itself.

namespace cadcam::field
{

/// For numbers that compare equal within 1e-12 in place of exactly.
constexpr double nearly = 1e-12;
/// For lengths that follow from others, and so differ by rounding after a change of units and back.
constexpr double followed = 1e-9;

enum class Role
{
    Length, ///< multiplied when the units change
    Plain,  ///< an angle, a fraction, a choice or a text
    Part    ///< has units of its own
};

template <Role role, class Parameters, class Value>
struct Field
{
    Value Parameters::*member;
    double tolerance = 0;
    bool isStored = true;

    /// Follows from the other fields, so files don't hold it.
    constexpr Field Derived() const { return {member, followed, false}; }

    void Scale(Parameters& parameters, measures::Units units, double factor) const
    {
        if constexpr (role == Role::Length)
            parameters.*member *= factor;
        else if constexpr (role == Role::Part)
            (parameters.*member).SetUnits(units, factor == 1);
    }

    /// Without a change of units.
    void Resize(Parameters& parameters, double factor) const
    {
        if constexpr (role == Role::Length)
            parameters.*member *= factor;
        else if constexpr (role == Role::Part)
            (parameters.*member).Resize(factor);
    }

    bool IsEqual(const Parameters& first, const Parameters& second) const
    {
        if constexpr (std::is_floating_point_v<Value>)
            if (std::abs(first.*member - second.*member) <= tolerance)
                return true;
        return first.*member == second.*member;
    }
};

template <class Parameters>
constexpr Field<Role::Length, Parameters, double> Length(double Parameters::*member, double tolerance = 0)
{
    return {member, tolerance};
}

template <class Parameters, class Value>
constexpr Field<Role::Plain, Parameters, Value> Plain(Value Parameters::*member, double tolerance = 0)
{
    return {member, tolerance};
}

template <class Parameters, class Value>
constexpr Field<Role::Part, Parameters, Value> Part(Value Parameters::*member)
{
    return {member};
}

/// Of a tool that has no parameters beyond those of its base.
struct None
{
    static constexpr std::tuple<> fields{};
};

template <class Parameters, class Action>
void ForEach(Action action)
{
    std::apply([&](const auto&... each) { (action(each), ...); }, Parameters::fields);
}

template <class Parameters>
void Scale(Parameters& parameters, measures::Units units, double factor)
{
    if constexpr (requires { Parameters::fields; })
        ForEach<Parameters>([&](const auto& each) { each.Scale(parameters, units, factor); });
    else
        parameters.Scale(units, factor);
}

template <class Parameters>
void Resize(Parameters& parameters, double factor)
{
    ForEach<Parameters>([&](const auto& each) { each.Resize(parameters, factor); });
}

template <class Parameters>
bool AreEqual(const Parameters& first, const Parameters& second)
{
    if constexpr (requires { Parameters::fields; })
        return std::apply([&](const auto&... each) { return (each.IsEqual(first, second) && ...); },
                          Parameters::fields);
    else
        return first == second;
}

} // namespace cadcam::field
