#pragma once

#include "cadcam/moves/attributes/kxExtendedMoveAttribute.h"
#include "cadcam/moves/axes/AxisValues.h"
#include "misc/memory/kxMemoryPoolList.h"

#include <list>

namespace cadcam
{

/// One move of a machine, given by the values of its axes, in a compact record for long lists. What
/// its texts, flags and numbers mean is up to the host. Copies share the extended attributes.
class kxAxesMove
{
public:
    using Attributes = std::list<misc::kxAutoPointer<kxExtendedMoveAttribute>>;

    kxAxesMove() = default;
    /// All values are 0.
    explicit kxAxesMove(std::uint16_t axisCount) { SetAxisCount(axisCount); }
    /// With the manager, the axis values lie in the calling thread's heap.
    explicit kxAxesMove(const misc::kxMemoryPoolManager& manager) : m_values(manager.GetThreadHeap()) {}
    kxAxesMove(const kxAxesMove& other, const misc::kxMemoryPoolManager& manager) : kxAxesMove(manager)
    {
        *this = other;
    }

    /// Axis values within 1e-6, everything else exactly.
    bool operator==(const kxAxesMove& other) const;

    std::uint16_t GetAxisCount() const { return static_cast<std::uint16_t>(m_values.Get().size()); }
    /// Sets all values to 0. A count of 0 changes nothing.
    void SetAxisCount(std::uint16_t count);
    std::span<const float> GetAxisValues() const { return m_values.Get(); }
    /// kxcadcamException 2052 for an axis that isn't there.
    float GetAxisValue(std::size_t axis) const { return m_values.Get()[CheckAxis(axis)]; }
    void SetAxisValue(std::size_t axis, float value) { m_values.Get()[CheckAxis(axis)] = value; }
    /// "[0:1.000, 1:2.500, ]"
    misc::kxstring AxisValuesToString() const;

    const misc::kxstring& GetFirstText() const { return Get(m_firstText); }
    void SetFirstText(const misc::kxstring& text) { m_firstText = Hold(text); }
    const misc::kxstring& GetSecondText() const { return Get(m_secondText); }
    void SetSecondText(const misc::kxstring& text) { m_secondText = Hold(text); }

    bool GetFirstFlag() const { return m_firstFlag; }
    void SetFirstFlag(bool flag) { m_firstFlag = flag; }
    bool GetSecondFlag() const { return m_secondFlag; }
    void SetSecondFlag(bool flag) { m_secondFlag = flag; }
    bool GetThirdFlag() const { return m_thirdFlag; }
    void SetThirdFlag(bool flag) { m_thirdFlag = flag; }

    float GetFirstReal() const { return m_firstReal; }
    void SetFirstReal(float value) { m_firstReal = value; }
    float GetSecondReal() const { return m_secondReal; }
    void SetSecondReal(float value) { m_secondReal = value; }
    float GetThirdReal() const { return m_thirdReal; }
    void SetThirdReal(float value) { m_thirdReal = value; }
    std::int32_t GetInteger() const { return m_integer; }
    void SetInteger(std::int32_t value) { m_integer = value; }

    const Attributes& GetAttributes() const { return m_attributes; }
    Attributes& GetAttributes() { return m_attributes; }
    void SetAttributes(const Attributes& attributes) { m_attributes = attributes; }

private:
    /// Most records have no text, and then take no more than the pointer. A text is only ever replaced.
    using Text = misc::kxAutoPointer<const misc::kxstring>;

    static const misc::kxstring& Get(const Text& text);
    static Text Hold(const misc::kxstring& text);
    std::size_t CheckAxis(std::size_t axis) const;

    Text m_firstText;
    Text m_secondText;
    AxisValues m_values;
    float m_firstReal = 0;
    float m_secondReal = 0;
    float m_thirdReal = 0;
    std::int32_t m_integer = 0;
    bool m_firstFlag = false;
    bool m_secondFlag = false;
    bool m_thirdFlag = false;
    Attributes m_attributes;
};

} // namespace cadcam

/// A list of moves that have the same number of axes. Only insert doesn't check that.
template <>
class misc::kxMemoryPoolList<cadcam::kxAxesMove> : public kxMemoryPoolList<cadcam::kxAxesMove, PlainPoolList>
{
public:
    /// The copy's axis values lie in the calling thread's heap.
    void push_back(const cadcam::kxAxesMove& move);
    /// kxcadcamException 2156 when the first move has another number.
    void CheckAxisCount(std::size_t count) const;
};
