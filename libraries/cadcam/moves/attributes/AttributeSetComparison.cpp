/*
 * Compares two attribute sets over the declared attributes, either for a plain verdict or with a
 * text for each difference. Both ways only clear the caller's flag, so one flag can gather several
 * comparisons.
 */
#include "cadcam/moves/attributes/AttributeSetComparison.h"

#include "misc/text/NumberText.h"

namespace cadcam
{

namespace
{

using Set = kxExtendedAttributeSet;

misc::kxstring Describe(const Set& set, Set::AttributeId id)
{
    return set.HasAttribute(id) ? ToDifferenceText(set.GetAttribute(id)) : L"Attribute is empty";
}

} // namespace

bool IsAttributeEqual(Set::AttributeId id, const Set& first, const Set& second)
{
    const bool isSet = first.HasAttribute(id);
    // Values are read only when both sets have them. Values of different types differ, even 1 and
    // 1.0.
    return isSet == second.HasAttribute(id) && (!isSet || first.GetAttribute(id) == second.GetAttribute(id));
}

void AreAttributeSetsEqual(const Set& first, const Set& second, bool& equal)
{
    // Once the flag is false, no more values are compared.
    for (const Set::Declaration& declaration : Set::declarations)
        equal = equal && IsAttributeEqual(declaration.id, first, second);
}

void CollectAttributeDifferences(const Set& first, const Set& second, bool& equal,
                                 std::vector<misc::kxstring>& differences)
{
    if (first.GetAttributeMap().empty() && second.GetAttributeMap().empty())
        return;
    // Goes on after a difference, so the lines come complete and in the order of the declarations.
    for (const auto& [id, name, zero] : Set::declarations)
        if (!IsAttributeEqual(id, first, second))
        {
            equal = false;
            differences.push_back(misc::kxstring(name) + L":" + Describe(first, id) + L"->" + Describe(second, id));
        }
}

misc::kxstring ToDifferenceText(const Set::AttributeValue& value)
{
    constexpr unsigned short decimals = 20;
    // Doubles are handled apart, because the cast below would turn 0.5 into 0.
    if (const double* const real = std::get_if<double>(&value))
        return misc::ToString(*real, decimals);
    return misc::ToString(std::visit([](auto whole) { return static_cast<std::int64_t>(whole); }, value));
}

} // namespace cadcam
