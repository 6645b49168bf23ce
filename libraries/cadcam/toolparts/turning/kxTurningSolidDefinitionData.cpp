/*
 * Fills the plain data of a turning holder with the defaults of its style, and checks it. Validate
 * first makes sure that the style exists, then hands a copy of the dimensions to StyleChecks,
 * which has a method for each holder family and branches by style number. These methods combine
 * the single checks of kxTurningParameterValidators and end at the first that throws. Nothing is
 * corrected on the way.
 */
#include "cadcam/toolparts/turning/kxTurningSolidDefinitionData.h"

#include "cadcam/toolparts/turning/HolderStyles.h"
#include "cadcam/toolparts/turning/kxTurningParameterValidators.h"

#include <initializer_list>

namespace cadcam
{
namespace
{

/// The checks of each style. Their order decides which of several faults is reported.
template <class T>
class StyleChecks : kxHolderDimensions<T>
{
public:
    explicit StyleChecks(const kxHolderDimensions<T>& dimensions) : kxHolderDimensions<T>(dimensions) {}

    void CheckTriangle(std::uint32_t style) const
    {
        Positive({a, b, c});
        Unused({h, i});
        Check::ValidateAGreaterThanB(a, b);
        if (style == 2)
            return Unused({d, e, f, g});
        if (style == 1 || style == 3)
            return CheckSlantedHead(style == 3);
        // Only styles 0 and 8 get here; they differ in G, which style 0 doesn't use.
        Positive({d, e, f});
        style == 8 ? Positive({g}) : Unused({g});
        Check::ValidateDGreaterThanC(d, c);
        CheckChamfer();
        if (style == 8)
        {
            // The defaults of style 8 have A 100 and B 70, so E and G must each be below 30; both
            // are 10.
            Check::ValidateELessThanAMinusB(e, a, b);
            Check::ValidateGLessThanAMinusB(g, a, b);
        }
    }

    void CheckParallelogram(std::uint32_t style) const
    {
        Positive({a, b, c});
        Check::ValidateAGreaterThanB(a, b);
        switch (style)
        {
        case 0:
        case 2:
        case 6:
            // Style 6 is the one of these three without an angle F.
            return CheckSlantedHead(style != 6);
        case 4:
            return Unused({d, e, f, g, h, i});
        case 5:
            Check::ValidateAngleD90(d);
            return Unused({e, f, g, h, i});
        case 8:
            Positive({f, e});
            // D is an angle in this style, so it isn't compared with C as in the default branch.
            Check::ValidateAngleD360(d);
            Unused({g, h, i});
            return CheckChamfer();
        default:
            // Styles 1, 3, 9 and 10, of which only 10 has no angle G.
            Positive({d, e, f});
            style == 10 ? Unused({g}) : Check::ValidateAngleG360(g);
            Unused({h, i});
            Check::ValidateDGreaterThanC(d, c);
            return CheckChamfer();
        }
    }

    void CheckRound(std::uint32_t style) const
    {
        Positive({a, b, c, d});
        Check::ValidateAGreaterThanB(a, b);
        // In style 8 D must exceed C, by default 30 over 26. In styles 0 and 1 it must be smaller,
        // by default 8 under 30.
        if (style == 8)
        {
            Positive({e, f, g, h});
            Check::ValidateAngleI90(i);
            Check::ValidateDGreaterThanC(d, c);
            Check::ValidateCGreaterThanF(c, f);
            return Check::ValidateELessThanAMinusB(e, a, b);
        }
        Check::ValidateAngleE90(e);
        style == 1 ? Positive({f}) : Unused({f});
        Unused({g, h, i});
        CheckNeck(style);
        if (style == 1)
            Check::ValidateFBetweenDAndC(f, d, c);
    }

    void CheckGroove(std::uint32_t style) const
    {
        Positive({a, b, c, d});
        Unused({f, g, h, i});
        if (style == 2)
        {
            Unused({e});
            // Style 2 has no angle E, and its A is limited by D instead of B: the defaults are 100
            // and 6.
            return Check::ValidateAGreaterThanD(a, d);
        }
        Check::ValidateAngleE90(e);
        Check::ValidateAGreaterThanB(a, b);
        CheckNeck(style);
    }

private:
    using Check = kxTurningParameterValidators<T>;
    using Own = kxHolderDimensions<T>;
    using Own::a, Own::b, Own::c, Own::d, Own::e, Own::f, Own::g, Own::h, Own::i;

    // All lengths fail with the same exception, so the order within one list makes no difference
    // to the caller. The order of the calls does.
    static void Positive(std::initializer_list<T> lengths)
    {
        for (const T length : lengths)
            Check::ValidatePositiveLength(length);
    }
    static void Unused(std::initializer_list<T> values)
    {
        for (const T value : values)
            Check::ValidateUnusedParameter(value);
    }

    // E is an angle above 0 and up to 90. F is an angle up to 360 if turnsInsert is set, and must
    // be 0 otherwise.
    void CheckSlantedHead(bool turnsInsert) const
    {
        Positive({d});
        Check::ValidateAngleE90(e);
        turnsInsert ? Check::ValidateAngleF360(f) : Unused({f});
        Unused({g, h, i});
        Check::ValidateDGreaterThanC(d, c);
    }
    void CheckChamfer() const
    {
        Check::ValidateCGreaterThanF(c, f);
        Check::ValidateBGreaterThanE(b, e);
    }
    /// Style 0 widens to both sides.
    void CheckNeck(std::uint32_t style) const
    {
        // Compares half widths, the step on one side: C 30 and D 8 give 15 against 4. Dividing by
        // 2.0 makes the values double, so the tolerance for double applies even if T is float.
        if (style == 0)
            kxTurningParameterValidators<double>::ValidateCGreaterThanD(c / 2.0, d / 2.0);
        else
            Check::ValidateCGreaterThanD(c, d);
    }
};

} // namespace

template <class T>
kxTurningSolidDefinitionData<T>::kxTurningSolidDefinitionData(measures::Units units, InsertType insertType,
                                                              std::uint32_t definitionType)
    : insertType(insertType), definitionType(definitionType), units(units)
{
    // Reads the insert type, style and units, so the initialisers above must have set them.
    SetDefaultDimensions();
}

template <class T>
void kxTurningSolidDefinitionData<T>::SetDefaultDimensions()
{
    // The cast assigns the dimensions alone and keeps insert type, style and units. An unknown
    // style throws before anything has changed.
    static_cast<kxHolderDimensions<T>&>(*this) = GetDefaultHolderDimensions<T>(insertType, definitionType, units);
    shank = ShankKind::SK_RECTANGULAR;
    hand = TurningHand::Right;
    // 0.39 is 10 mm to the nearest hundredth of an inch, rounded as the catalogue does it.
    height = units == measures::Units::METRIC ? T(10) : T(0.39);
}

template <class T>
void kxTurningSolidDefinitionData<T>::Validate() const
{
    // Must come first: the branches of StyleChecks assume a style from the catalogue, and
    // CheckParallelogram would treat an unknown number like style 1. Hand, shank and height are
    // not looked at here.
    ValidateDefinitionType(insertType, definitionType);
    const StyleChecks<T> checks(*this);
    switch (GetHolderFamily(insertType))
    {
    case HolderFamily::Triangle:
        return checks.CheckTriangle(definitionType);
    case HolderFamily::Parallelogram:
        return checks.CheckParallelogram(definitionType);
    case HolderFamily::Round:
        return checks.CheckRound(definitionType);
    case HolderFamily::Groove:
        return checks.CheckGroove(definitionType);
    }
}

template struct kxTurningSolidDefinitionData<float>;
template struct kxTurningSolidDefinitionData<double>;

} // namespace cadcam
