#pragma once

#include "cadcam/serialize/BasicValues.h"
#include "kxOrvexCollisionChecker/kxOrvexCollisionChecker.h"
#include "kxOrvexCollisionChecker/session/LogStreams.h"

#include <tuple>

/// The kinds of field in a session log. Each has the type of its Value, a Write and a Read.
namespace session
{

template <class T>
struct Plain
{
    using Value = T;
    static void Write(LogOutput& out, const T& value) { cadcam::WriteField(out.basic, value); }
    static T Read(LogInput& in) { return cadcam::ReadValue<T>(in.basic); }
};

using Id = Plain<misc::kxstring>;
using Flag = Plain<bool>;
using Number = Plain<double>;
using Integer = Plain<std::int32_t>;
using PartMask = Plain<std::uint32_t>;

/// A count of 32 bits.
using Count = Plain<std::uint32_t>;
/// A count as wide as the log's sizes.
struct Size : Plain<std::uint64_t>
{
    static Value Read(LogInput& in) { return in.basic.ReadSize(); }
};

/// Older logs lack the field, and give its zero.
template <std::uint32_t version, class Field>
struct Since : Field
{
    using Value = typename Field::Value;
    static Value Read(LogInput& in) { return in.version >= version ? Field::Read(in) : Value(); }
};

template <class Length, class Element, class Container = std::vector<typename Element::Value>>
struct List
{
    using Value = Container;
    static void Write(LogOutput& out, const Value& list)
    {
        Length::Write(out, static_cast<typename Length::Value>(list.size()));
        for (const auto& element : list)
            Element::Write(out, element);
    }
    /// Grows with what really arrives.
    static Value Read(LogInput& in)
    {
        Value list;
        for (auto count = Length::Read(in); count > 0; --count)
            list.insert(list.end(), Element::Read(in));
        return list;
    }
};

/// One after the other.
template <class... Field>
struct Fields
{
    using Values = std::tuple<typename Field::Value...>;
    static void Write([[maybe_unused]] LogOutput& out, const typename Field::Value&... values)
    {
        (Field::Write(out, values), ...);
    }
    /// The braces fix the order of the reads.
    static Values Read([[maybe_unused]] LogInput& in) { return Values{Field::Read(in)...}; }
};

/// Row by row.
struct Matrix
{
    using Value = kxOrvexCollisionChecker::Matrix;
    static void Write(LogOutput& out, const Value& value);
    static Value Read(LogInput& in);
};

/// An id and a matrix.
struct Placement
{
    using Value = kxOrvexCollisionChecker::DecoratedMatrix;
    static void Write(LogOutput& out, const Value& value);
    static Value Read(LogInput& in);
};

/// Its units, then its record. An empty pointer can't be written.
struct Tool
{
    using Value = misc::kxAutoPointer<const cadcam::kxTool>;
    static void Write(LogOutput& out, const Value& value);
    static Value Read(LogInput& in);
};

/// One that came before is only named, and is read as the same object.
struct Mesh
{
    using Value = misc::kxAutoPointer<cadcam::kxTMesh<float>>;
    static void Write(LogOutput& out, const Value& value);
    static Value Read(LogInput& in);
};

struct Shape
{
    using Value = misc::kxAutoPointer<cadcam::kx3dShape<double>>;
    static void Write(LogOutput& out, const Value& value);
    static Value Read(LogInput& in);
};

/// Whether the pointer is empty, else the three distances.
struct ToolPartDistances
{
    using Value = misc::kxAutoPointer<kxOrvexCollisionChecker::ToolPartSafetyDistances>;
    static void Write(LogOutput& out, const Value& value);
    static Value Read(LogInput& in);
};

using Thresholds = List<Count, Number, std::set<double>>;
using Distances = List<Count, Number>;
using AxisDistances = List<Count, Plain<kxOrvexCollisionChecker::Point>>;
using Motion = List<Size, List<Size, Placement>>;

} // namespace session
