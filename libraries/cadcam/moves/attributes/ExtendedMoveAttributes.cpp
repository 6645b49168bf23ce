/*
 * Constructs and compares the attributes that hold more than a few plain settings. The keep-parts
 * constructors all end in the one that takes both points and lines, so the members are set in one
 * place. Comparisons are exact except for arcs, which allow a small tolerance.
 */
#include "cadcam/moves/attributes/ExtendedMoveAttributes.h"

#include <algorithm>

using misc::kxstring;

kxKeepPartsAttribute::kxKeepPartsAttribute(Points points, Lines lines, const kxstring& name, bool flag)
    : m_points(std::move(points)), m_lines(std::move(lines)), m_name(name), m_flag(flag)
{
}

kxKeepPartsAttribute::kxKeepPartsAttribute(const Points& points, const kxstring& name, bool flag)
    : kxKeepPartsAttribute(points, {}, name, flag)
{
}

kxKeepPartsAttribute::kxKeepPartsAttribute(const Lines& lines, const kxstring& name, bool flag)
    : kxKeepPartsAttribute({}, lines, name, flag)
{
}

// The list of one point leads on to the overload for points, which leaves the lines empty.
kxKeepPartsAttribute::kxKeepPartsAttribute(const cadcam::kxTPoint3d<float>& point, const kxstring& name, bool flag)
    : kxKeepPartsAttribute(Points{point}, name, flag)
{
}

kxKeepPartsAttribute::kxKeepPartsAttribute(const cadcam::kx3dLine<float>& line, const kxstring& name, bool flag)
    : kxKeepPartsAttribute(Lines{line}, name, flag)
{
}

bool kxKeepPartsAttribute::operator==(const kxKeepPartsAttribute& other) const
{
    // A line that runs the other way counts as different, since start is compared with start.
    const auto sameEnds = [](const auto& a, const auto& b)
    { return a.GetStartPoint() == b.GetStartPoint() && a.GetEndPoint() == b.GetEndPoint(); };
    // Lists of different lengths or in another order differ as well.
    return this == &other || (m_points == other.m_points && std::ranges::equal(m_lines, other.m_lines, sameEnds) &&
                              m_name == other.m_name && m_flag == other.m_flag);
}

bool kxThreadAttribute::operator==(const kxThreadAttribute& other) const
{
    return this == &other || (m_parameter1 == other.m_parameter1 && m_parameter2 == other.m_parameter2);
}

bool kxArcAttribute::operator==(const kxArcAttribute& other) const
{
    // An absolute bound. From 16 upwards neighbouring floats are about 1.9e-6 apart, so larger
    // values have to be identical.
    constexpr float tolerance = 1e-6f;
    if (this == &other)
        return true;
    // Not transitive: 0 equals 8e-7 and that equals 1.6e-6, but 0 doesn't equal 1.6e-6. It can't
    // serve to group attributes.
    return m_firstPoint.IsTolerantEqual(other.m_firstPoint, tolerance) &&
           m_secondPoint.IsTolerantEqual(other.m_secondPoint, tolerance) && m_flag1 == other.m_flag1 &&
           std::abs(m_value1 - other.m_value1) <= tolerance && std::abs(m_value2 - other.m_value2) <= tolerance;
}

// Leaves the single name empty and the number 0.
kxChuckJawsStateChangeAttribute::kxChuckJawsStateChangeAttribute(const std::vector<kxstring>& names,
                                                                 std::uint32_t state)
    : m_state(state), m_names(names)
{
}

kxChuckJawsStateChangeAttribute::kxChuckJawsStateChangeAttribute(const kxstring& name, std::uint32_t state,
                                                                 std::uint32_t number)
    : m_state(state), m_name(name), m_number(number)
{
}

bool kxChuckJawsStateChangeAttribute::operator==(const kxChuckJawsStateChangeAttribute& other) const
{
    // Both forms are compared at once; the members that a constructor doesn't set are equal by
    // default.
    return m_names == other.m_names && m_text == other.m_text && m_state == other.m_state && m_name == other.m_name;
}

kxShortestPathRotationAttribute::kxShortestPathRotationAttribute(std::vector<kxstring> names)
    : m_names(std::move(names))
{
    // Keeps the order of the remaining names.
    std::erase(m_names, kxstring());
}
