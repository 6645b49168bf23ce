/*
 * Decides whether a corner radius fits an insert that is given by its inscribed circle, by a form
 * angle with width and length, or by the sizes of a groove insert. Each overload first validates
 * the dimensions and throws kxException when they are out of range, so a result of false means
 * only that the radius is too large.
 */
#include "cadcam/turning/kxTurningToolHelper.h"

#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string>

namespace cadcam
{
namespace
{

constexpr double degree = measures::radiansPerDegree<double>;
constexpr double rightAngle = std::numbers::pi / 2;

void Validate(bool isValid, const std::wstring& text)
{
    if (!isValid)
        throw misc::kxException(0, (L"`anonymous-namespace'::Validate: " + text).c_str());
}

void ValidateLength(double length, const std::wstring& name)
{
    Validate(length >= -roundingTolerance, name + L" must be greater than zero.");
}

// The type is checked first because the comparison with Dovetail relies on the order of the
// enumerators: from Dovetail on the body must be narrower than the head. A Tapered body must be
// truly wider, while the other types allow equal widths.
void ValidateGrooveWidths(GrooveType grooveType, double head, double body)
{
    Validate(grooveType <= GrooveType::SlantedDovetail, L"Invalid groove type.");
    if (grooveType >= GrooveType::Dovetail)
        Validate(body < head - roundingTolerance, L"D size must be less than B size");
    else
        Validate(grooveType == GrooveType::Tapered ? body > head + roundingTolerance : body >= head - roundingTolerance,
                 L"D size must be greater than B size");
}

/// Of the triangle with these sides, by Heron's formula.
double GetInradius(double a, double b, double c)
{
    const double half = (a + b + c) / 2;
    // Rounding can make the product slightly negative for a flat triangle, and max keeps the root
    // real. Sides 3, 4 and 5 give half = 6 and a radius of sqrt(3 * 2 * 1 / 6) = 1.
    return std::sqrt(std::max(0.0, (half - a) * (half - b) * (half - c) / half));
}

double GetLargestGrooveRadius(GrooveType grooveType, double a, double b, double c, double d, double angle)
{
    const double edge = b / std::cos(angle);
    const double belowEdge = c - std::sin(angle) * edge;
    switch (grooveType)
    {
    case GrooveType::Square:
        return std::min({a, b, c}) / 2;
    case GrooveType::Pointed:
        // With b = 3, c = 4 and no slant the sides are 5, 3 and 4, so the limit is 1.
        return GetInradius(std::hypot(belowEdge, b), edge, c);
    case GrooveType::SlantedDovetail:
        return GetInradius(std::hypot((b - d) / 2, a - c), edge, std::hypot(belowEdge, (b + d) / 2));
    default:
        return std::min(a - c, b) / 2;
    }
}

} // namespace

bool kxTurningToolHelper::IsCornerRadiusValid(double cornerRadius, double inscribedCircleDiameter)
{
    ValidateLength(cornerRadius, L"Corner radius");
    ValidateLength(inscribedCircleDiameter, L"Inscribed circle diameter");
    return cornerRadius <= inscribedCircleDiameter / 2 + roundingTolerance;
}

bool kxTurningToolHelper::IsCornerRadiusValid(double cornerRadius, double formAngle, double width, double length)
{
    const double angle = formAngle * degree;
    ValidateLength(cornerRadius, L"Corner radius");
    Validate(angle >= -roundingTolerance && angle <= rightAngle + roundingTolerance,
             L"Form angle must be within (0..90] range");
    ValidateLength(width, L"Width");
    ValidateLength(length, L"Length");
    // Half the smaller distance between opposite sides: at 30 degrees a length of 10 is only 5
    // across, so with a width of 8 the limit is 2.5.
    return cornerRadius <= std::min(width, std::sin(angle) * length) / 2 + roundingTolerance;
}

bool kxTurningToolHelper::IsCornerRadiusValid(double cornerRadius, GrooveType grooveType, double a, double b, double c,
                                              double d, double e)
{
    const double angle = e * degree;
    ValidateLength(cornerRadius, L"Corner radius");
    for (const double length : {a, b, c, d})
        ValidateLength(length, L"Groove linear value");
    // A right angle is refused because GetLargestGrooveRadius divides by the cosine.
    Validate(angle >= -roundingTolerance && angle < rightAngle - roundingTolerance,
             L"Groove angle value must be within (0..90] range");
    Validate(a > c + roundingTolerance, L"A size must be greater than C size");
    ValidateGrooveWidths(grooveType, b, d);
    return cornerRadius <= GetLargestGrooveRadius(grooveType, a, b, c, d, angle) + roundingTolerance;
}

} // namespace cadcam
