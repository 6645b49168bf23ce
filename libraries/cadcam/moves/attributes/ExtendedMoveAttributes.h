/*
 * Defines the attribute classes that give a move extra data and lets a visitor tell them apart.
 * Each class passes itself to VisitedMoveAttribute, which casts back to it and so selects the
 * visitor's overload for that class. The data are held by value, and each class decides in its own
 * comparison which members count.
 */
#pragma once

#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/moves/attributes/kxExtendedMoveAttribute.h"
#include "misc/text/kxstring.h"

#include <cstdint>
#include <vector>

/// The base through which each of the attribute classes below is visited as itself.
template <class Attribute>
class VisitedMoveAttribute : public kxExtendedMoveAttribute
{
public:
    // A new attribute class needs its own Visit overload in the visitor for this call to resolve
    // to it.
    void AcceptVisitor(kxExtendedMoveAttributeVisitor& visitor) const override
    {
        // The cast holds only if the deriving class names itself as the template argument.
        visitor.Visit(static_cast<const Attribute&>(*this));
    }
};

/// Points and lines that pick the parts to keep.
class kxKeepPartsAttribute : public VisitedMoveAttribute<kxKeepPartsAttribute>
{
public:
    using Points = std::vector<cadcam::kxTPoint3d<float>>;
    using Lines = std::vector<cadcam::kx3dLine<float>>;

    // Takes the lists by value, so a caller can move them in.
    kxKeepPartsAttribute(Points points, Lines lines, const misc::kxstring& name, bool flag);
    kxKeepPartsAttribute(const Points& points, const misc::kxstring& name, bool flag);
    kxKeepPartsAttribute(const Lines& lines, const misc::kxstring& name, bool flag);
    // Short for a list with this one point.
    kxKeepPartsAttribute(const cadcam::kxTPoint3d<float>& point, const misc::kxstring& name, bool flag);
    kxKeepPartsAttribute(const cadcam::kx3dLine<float>& line, const misc::kxstring& name, bool flag);

    // Points and lines have to match in order too.
    bool operator==(const kxKeepPartsAttribute& other) const;

    // Points and lines have no setters; after construction only the name and the flag can be
    // changed one by one.
    const Points& GetPoints() const { return m_points; }
    const Lines& GetLines() const { return m_lines; }
    const misc::kxstring& GetName() const { return m_name; }
    void SetName(const misc::kxstring& name) { m_name = name; }
    bool GetFlag() const { return m_flag; }
    void SetFlag(bool flag) { m_flag = flag; }

private:
    Points m_points;
    Lines m_lines;
    misc::kxstring m_name;
    // Has no default, so every constructor has to set it.
    bool m_flag;
};

/// The move cuts a thread.
class kxThreadAttribute : public VisitedMoveAttribute<kxThreadAttribute>
{
public:
    // Exact, without the tolerance that arcs have.
    bool operator==(const kxThreadAttribute& other) const;

    double GetParameter1() const { return m_parameter1; }
    void SetParameter1(double value) { m_parameter1 = value; }
    double GetParameter2() const { return m_parameter2; }
    void SetParameter2(double value) { m_parameter2 = value; }

private:
    // Both parameters are 0 until they are set, as there is no constructor that takes them.
    double m_parameter1 = 0;
    double m_parameter2 = 0;
};

/// The move runs on an arc.
class kxArcAttribute : public VisitedMoveAttribute<kxArcAttribute>
{
public:
    using Point = cadcam::kxTPoint3d<float>;

    /// Numbers within 1e-6. Flag 2 takes no part.
    bool operator==(const kxArcAttribute& other) const;

    const Point& GetFirstPoint() const { return m_firstPoint; }
    void SetFirstPoint(const Point& point) { m_firstPoint = point; }
    const Point& GetSecondPoint() const { return m_secondPoint; }
    void SetSecondPoint(const Point& point) { m_secondPoint = point; }
    bool GetFlag1() const { return m_flag1; }
    void SetFlag1(bool flag) { m_flag1 = flag; }
    float GetValue1() const { return m_value1; }
    void SetValue1(float value) { m_value1 = value; }
    // Arcs that differ only here compare equal, so whoever depends on this flag has to compare it
    // separately.
    bool GetFlag2() const { return m_flag2; }
    void SetFlag2(bool flag) { m_flag2 = flag; }
    float GetValue2() const { return m_value2; }
    void SetValue2(float value) { m_value2 = value; }

private:
    Point m_firstPoint;
    Point m_secondPoint;
    bool m_flag1 = false;
    float m_value1 = 0;
    bool m_flag2 = false;
    float m_value2 = 0;
};

/// Groups of lines of text.
class kxAdditionalInfoAttribute : public VisitedMoveAttribute<kxAdditionalInfoAttribute>
{
public:
    using Group = std::vector<misc::kxstring>;

    // The order of the groups and of the lines in them counts, and so does an empty group.
    bool operator==(const kxAdditionalInfoAttribute& other) const { return m_groups == other.m_groups; }

    // Each call adds one group, however many lines it has: two lines in one call raise the count
    // by 1.
    void AddInfo(const Group& group) { m_groups.push_back(group); }
    std::size_t GetInfoCount() const { return m_groups.size(); }
    // Lets a range-based loop run over the groups. Adding a group during the loop can invalidate
    // the iterators.
    std::vector<Group>::const_iterator begin() const { return m_groups.begin(); }
    std::vector<Group>::const_iterator end() const { return m_groups.end(); }

private:
    std::vector<Group> m_groups;
};

/// The jaws of a chuck change their state: those of a list of names, or those of one name and number.
class kxChuckJawsStateChangeAttribute : public VisitedMoveAttribute<kxChuckJawsStateChangeAttribute>
{
public:
    kxChuckJawsStateChangeAttribute(const std::vector<misc::kxstring>& names, std::uint32_t state);
    // This form leaves the list of names empty.
    kxChuckJawsStateChangeAttribute(const misc::kxstring& name, std::uint32_t state, std::uint32_t number);

    /// The number takes no part.
    bool operator==(const kxChuckJawsStateChangeAttribute& other) const;

    std::uint32_t GetState() const { return m_state; }
    const misc::kxstring& GetName() const { return m_name; }
    // Also 0 when the attribute was made from a list of names, so 0 alone doesn't tell the two
    // forms apart.
    std::uint32_t GetNumber() const { return m_number; }
    const misc::kxstring& GetText() const { return m_text; }
    // The text is empty after either constructor, and it takes part in the comparison.
    void SetText(const misc::kxstring& text) { m_text = text; }
    const std::vector<misc::kxstring>& GetNames() const { return m_names; }

private:
    // Set by both constructors, as it has no default.
    std::uint32_t m_state;
    misc::kxstring m_name;
    std::uint32_t m_number = 0;
    misc::kxstring m_text;
    std::vector<misc::kxstring> m_names;
};

/// The move is the customer's own.
class kxCustomerMoveAttribute : public VisitedMoveAttribute<kxCustomerMoveAttribute>
{
public:
    // There are no data to compare, so any two are equal.
    bool operator==(const kxCustomerMoveAttribute&) const { return true; }
};

/// Names what rotates the shortest way.
class kxShortestPathRotationAttribute : public VisitedMoveAttribute<kxShortestPathRotationAttribute>
{
public:
    // Leaves the list of names empty.
    kxShortestPathRotationAttribute() = default;
    /// Leaves empty names out.
    explicit kxShortestPathRotationAttribute(std::vector<misc::kxstring> names);

    // The order counts: A B differs from B A. Lists that differ only in empty names given to the
    // constructor are equal.
    bool operator==(const kxShortestPathRotationAttribute& other) const { return m_names == other.m_names; }

    const std::vector<misc::kxstring>& GetNames() const { return m_names; }

private:
    // Holds no empty name, since only the filtering constructor takes names and there is no
    // setter.
    std::vector<misc::kxstring> m_names;
};
