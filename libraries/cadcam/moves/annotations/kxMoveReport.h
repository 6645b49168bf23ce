#pragma once

#include "misc/memory/kxAutoPointer.h"

namespace cadcam
{

/// What some processing found out about a move: six members, each of which may be absent. Their
/// meaning is up to whoever attaches the report. Copies share the members.
class kxMoveReport
{
public:
    struct ValuePair
    {
        double first = 0;
        double second = 0;
    };
    template <int number>
    struct Value
    {
        double value = number == 1 ? 2 : 0;
    };
    using Value1 = Value<1>;
    using Value2 = Value<2>;
    using Value3 = Value<3>;
    using Value4 = Value<4>;
    /// Only its presence counts.
    struct Marker
    {
    };

    /// Shares nothing.
    kxMoveReport DeepCopy() const;

    /// Numbers within the moveTolerance. Of value 3 only the presence counts.
    bool operator==(const kxMoveReport& other) const;

    const misc::kxAutoPointer<ValuePair>& GetValuePair() const { return m_valuePair; }
    const misc::kxAutoPointer<Value1>& GetValue1() const { return m_value1; }
    const misc::kxAutoPointer<Value2>& GetValue2() const { return m_value2; }
    const misc::kxAutoPointer<Marker>& GetMarker() const { return m_marker; }
    const misc::kxAutoPointer<Value3>& GetValue3() const { return m_value3; }
    const misc::kxAutoPointer<Value4>& GetValue4() const { return m_value4; }

    void SetValuePair(const misc::kxAutoPointer<ValuePair>& pair) { m_valuePair = pair; }
    void SetValue1(const misc::kxAutoPointer<Value1>& value) { m_value1 = value; }
    void SetValue2(const misc::kxAutoPointer<Value2>& value) { m_value2 = value; }
    void SetMarker(const misc::kxAutoPointer<Marker>& marker) { m_marker = marker; }
    void SetValue3(const misc::kxAutoPointer<Value3>& value) { m_value3 = value; }
    void SetValue4(const misc::kxAutoPointer<Value4>& value) { m_value4 = value; }

private:
    misc::kxAutoPointer<ValuePair> m_valuePair;
    misc::kxAutoPointer<Value1> m_value1;
    misc::kxAutoPointer<Value2> m_value2;
    misc::kxAutoPointer<Marker> m_marker;
    misc::kxAutoPointer<Value3> m_value3;
    misc::kxAutoPointer<Value4> m_value4;
};

} // namespace cadcam
