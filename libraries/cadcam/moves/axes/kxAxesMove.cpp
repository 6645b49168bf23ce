/*
 * Compares, fills and prints moves, and checks that moves appended to a list have one axis count.
 * Texts and axes pass through small helpers: an empty text is held as a null pointer and read back
 * as a shared empty string, and an axis number is checked before it indexes the values.
 */
#include "cadcam/moves/axes/kxAxesMove.h"

#include "cadcam/moves/attributes/kxExtendedMoveAttributeComparer.h"
#include "misc/errors/kxcadcamException.h"
#include "misc/text/NumberText.h"

#include <cmath>

namespace cadcam
{

bool kxAxesMove::operator==(const kxAxesMove& other) const
{
    if (this == &other)
        return true;
    const auto sameAttribute = [](const auto& a, const auto& b)
    {
        // Each pair needs a comparer of its own, since a used one still remembers its first
        // attribute.
        kxExtendedMoveAttributeComparer comparer(a);
        b->AcceptVisitor(comparer);
        return comparer.GetResult();
    };
    // 1 and 1.0000005 agree, but neighbouring floats from 16 upwards lie further apart than 1e-6,
    // so there only equal values pass.
    const auto sameValue = [](float a, float b) { return std::abs(a - b) <= 1e-6f; };
    return GetFirstText() == other.GetFirstText() && GetSecondText() == other.GetSecondText() &&
           std::ranges::equal(m_attributes, other.m_attributes, sameAttribute) &&
           std::ranges::equal(GetAxisValues(), other.GetAxisValues(), sameValue) && m_firstFlag == other.m_firstFlag &&
           m_secondFlag == other.m_secondFlag && m_thirdFlag == other.m_thirdFlag && m_firstReal == other.m_firstReal &&
           m_secondReal == other.m_secondReal && m_thirdReal == other.m_thirdReal && m_integer == other.m_integer;
}

void kxAxesMove::SetAxisCount(std::uint16_t count)
{
    if (count == 0)
        return;
    m_values.Resize(count);
    // Resize leaves new values undefined, and keeps the old ones when the count is the same.
    std::ranges::fill(m_values.Get(), 0.f);
}

std::size_t kxAxesMove::CheckAxis(std::size_t axis) const
{
    if (axis >= GetAxisCount())
        throw kxcadcamException(kxcadcamException::indexOutOfBounds);
    return axis;
}

misc::kxstring kxAxesMove::AxisValuesToString() const
{
    constexpr unsigned short decimals = 3;
    misc::kxstring text = L"[";
    for (unsigned axis = 0; axis < GetAxisCount(); ++axis)
        text += misc::ToString(axis) + L":" + misc::ToString(GetAxisValue(axis), decimals) + L", ";
    return text + L"]";
}

const misc::kxstring& kxAxesMove::Get(const Text& text)
{
    static const misc::kxstring none;
    return text ? *text : none;
}

kxAxesMove::Text kxAxesMove::Hold(const misc::kxstring& text)
{
    return Text(text.empty() ? nullptr : new misc::kxstring(text));
}

} // namespace cadcam

void misc::kxMemoryPoolList<cadcam::kxAxesMove>::push_back(const cadcam::kxAxesMove& move)
{
    CheckAxisCount(move.GetAxisCount());
    // The manager selects the constructor that places the axis values in the thread's heap; a
    // plain copy would put them in ordinary memory.
    emplace(end(), move, kxMemoryPoolManager());
}

void misc::kxMemoryPoolList<cadcam::kxAxesMove>::CheckAxisCount(std::size_t count) const
{
    // The first move stands for the whole list, and an empty list takes any count.
    if (!empty() && begin()->GetAxisCount() != count)
        throw kxcadcamException(kxcadcamException::invalidAxisCount);
}
