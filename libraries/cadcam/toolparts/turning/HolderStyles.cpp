/*
 * Holds a constant table of holder styles, keyed by holder family and style number. An insert type
 * is first reduced to its family, then the table is searched for the pair. Validation, defaults
 * and scaling share this lookup, so they accept the same styles. The table also records which
 * dimensions are lengths, and that decides what is converted to inches and what is scaled.
 */
#include "cadcam/toolparts/turning/HolderStyles.h"

#include "cadcam/tools/ToolChecks.h"

#include <algorithm>
#include <array>

namespace cadcam
{
namespace
{

constexpr std::size_t dimensionCount = 9;

// Entry i belongs to entry i of a style's defaults, so the order here and in the rows of the table
// must stay A to I.
template <class T>
constexpr std::array<T kxHolderDimensions<T>::*, dimensionCount> members{
    &kxHolderDimensions<T>::a, &kxHolderDimensions<T>::b, &kxHolderDimensions<T>::c,
    &kxHolderDimensions<T>::d, &kxHolderDimensions<T>::e, &kxHolderDimensions<T>::f,
    &kxHolderDimensions<T>::g, &kxHolderDimensions<T>::h, &kxHolderDimensions<T>::i};

// A default left out of a row is 0 and not a length, so it stays 0 in inches and under scaling, as
// the check of unused parameters demands.
struct Default
{
    bool isLength = false;
    double value = 0; ///< millimetres or degrees

    /// The catalogue in inches has the same lengths, to the nearest hundredth.
    double In(measures::Units units) const
    {
        if (!isLength || units == measures::Units::METRIC)
            return value;
        // 10 mm is 0.3937 inches and becomes 0.39; 100 mm becomes 3.94.
        return std::round(value * measures::GetMetricToInchFactor() * 100) / 100;
    }
};

// Takes whole numbers only: 2.5_mm would not compile.
constexpr Default operator""_mm(unsigned long long length)
{
    return {true, double(length)};
}

constexpr Default operator""_deg(unsigned long long angle)
{
    return {false, double(angle)};
}

struct Style
{
    HolderFamily family;
    std::uint32_t definitionType;
    std::array<Default, dimensionCount> defaults; ///< from A on; the rest is unused
};

using enum HolderFamily;

// One position can be a length in one style and an angle in another: D is 30 mm in Triangle 0 but
// 60 degrees in Parallelogram 5. A new row also needs its rules in StyleChecks, whose branches go
// by the same numbers.
constexpr Style styles[] = {
    {Triangle, 0, {100_mm, 30_mm, 26_mm, 30_mm, 10_mm, 10_mm}},
    {Triangle, 1, {100_mm, 30_mm, 26_mm, 30_mm, 60_deg}},
    {Triangle, 2, {100_mm, 30_mm, 26_mm}},
    {Triangle, 3, {100_mm, 30_mm, 26_mm, 30_mm, 60_deg, 30_deg}},
    {Triangle, 8, {100_mm, 70_mm, 26_mm, 30_mm, 10_mm, 10_mm, 10_mm}},
    {Parallelogram, 0, {100_mm, 30_mm, 26_mm, 30_mm, 55_deg, 35_deg}},
    {Parallelogram, 1, {100_mm, 30_mm, 26_mm, 30_mm, 20_mm, 20_mm, 35_deg}},
    {Parallelogram, 2, {100_mm, 30_mm, 26_mm, 30_mm, 60_deg, 30_deg}},
    {Parallelogram, 3, {100_mm, 30_mm, 26_mm, 30_mm, 20_mm, 20_mm, 30_deg}},
    {Parallelogram, 4, {100_mm, 30_mm, 30_mm}},
    {Parallelogram, 5, {100_mm, 30_mm, 30_mm, 60_deg}},
    {Parallelogram, 6, {100_mm, 30_mm, 26_mm, 30_mm, 50_deg}},
    {Parallelogram, 8, {100_mm, 30_mm, 26_mm, 30_deg, 20_mm, 20_mm}},
    {Parallelogram, 9, {100_mm, 30_mm, 26_mm, 30_mm, 20_mm, 20_mm, 30_deg}},
    {Parallelogram, 10, {100_mm, 30_mm, 26_mm, 30_mm, 20_mm, 20_mm}},
    {Round, 0, {100_mm, 30_mm, 30_mm, 8_mm, 45_deg}},
    {Round, 1, {100_mm, 30_mm, 30_mm, 8_mm, 45_deg, 26_mm}},
    {Round, 8, {100_mm, 70_mm, 26_mm, 30_mm, 20_mm, 20_mm, 3_mm, 3_mm, 20_deg}},
    {Groove, 0, {100_mm, 30_mm, 26_mm, 6_mm, 45_deg}},
    {Groove, 1, {100_mm, 30_mm, 26_mm, 6_mm, 45_deg}},
    {Groove, 2, {100_mm, 10_mm, 20_mm, 6_mm}},
};

const Style* FindStyle(InsertType insertType, std::uint32_t definitionType)
{
    const HolderFamily family = GetHolderFamily(insertType);
    const Style* const found = std::ranges::find_if(
        styles, [&](const Style& style) { return style.family == family && style.definitionType == definitionType; });
    // Turns the past-the-end pointer into null, which the callers test for.
    return found == std::end(styles) ? nullptr : found;
}

const Style& GetStyle(InsertType insertType, std::uint32_t definitionType)
{
    const Style* const style = FindStyle(insertType, definitionType);
    if (!style)
        throw kxcadcamException(kxcadcamException::invalidTurningSolidType);
    return *style;
}

} // namespace

HolderFamily GetHolderFamily(InsertType insertType)
{
    // The comparisons rest on the order of the enumerators: Triangle is taken out first, the rest
    // up to Square is Parallelogram, and what lies between Square and Groove is Round. The place
    // of a new enumerator therefore decides its family.
    Require(insertType <= InsertType::Groove, kxcadcamException::invalidInsertType);
    if (insertType == InsertType::Triangle)
        return Triangle;
    if (insertType <= InsertType::Square)
        return Parallelogram;
    return insertType == InsertType::Groove ? Groove : Round;
}

bool IsValidDefinitionType(InsertType insertType, std::uint32_t definitionType)
{
    // An unknown style gives false, but a number above Groove still throws from GetHolderFamily.
    return FindStyle(insertType, definitionType) != nullptr;
}

void ValidateDefinitionType(InsertType insertType, std::uint32_t definitionType)
{
    // Called only for its exception.
    GetStyle(insertType, definitionType);
}

template <class T>
kxHolderDimensions<T> GetDefaultHolderDimensions(InsertType insertType, std::uint32_t definitionType,
                                                 measures::Units units)
{
    const Style& style = GetStyle(insertType, definitionType);
    kxHolderDimensions<T> dimensions;
    for (std::size_t i = 0; i < dimensionCount; ++i)
        dimensions.*members<T>[i] = T(style.defaults[i].In(units));
    return dimensions;
}

template <class T>
void ScaleHolderDimensions(InsertType insertType, std::uint32_t definitionType, kxHolderDimensions<T>& dimensions,
                           T factor)
{
    const Style& style = GetStyle(insertType, definitionType);
    // Angles keep their value. A default of 10 mm scaled to inches is 0.3937, not the 0.39 of the
    // inch catalogue.
    for (std::size_t i = 0; i < dimensionCount; ++i)
        if (style.defaults[i].isLength)
            dimensions.*members<T>[i] *= factor;
}

template kxHolderDimensions<float> GetDefaultHolderDimensions(InsertType, std::uint32_t, measures::Units);
template kxHolderDimensions<double> GetDefaultHolderDimensions(InsertType, std::uint32_t, measures::Units);
template void ScaleHolderDimensions(InsertType, std::uint32_t, kxHolderDimensions<float>&, float);
template void ScaleHolderDimensions(InsertType, std::uint32_t, kxHolderDimensions<double>&, double);

} // namespace cadcam
