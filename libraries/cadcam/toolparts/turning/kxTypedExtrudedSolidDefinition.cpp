/*
 * Refuses an invalid hand, shank or height while a turning holder is being built, and supplies the
 * defaults. The constructor with defaults delegates to the other, so its values pass the same
 * checks; Scale later multiplies the height without repeating them.
 */
#include "cadcam/toolparts/turning/kxTypedExtrudedSolidDefinition.h"

#include "cadcam/tools/ToolChecks.h"

namespace cadcam
{

template <class T>
kxTypedExtrudedSolidDefinition<T>::kxTypedExtrudedSolidDefinition(TurningHand hand, ShankKind shank, T height,
                                                                  measures::Units units)
    : kxSolidDefinition<T>(units), m_height(height), m_shank(shank), m_hand(hand)
{
    Require(hand == TurningHand::Left || hand == TurningHand::Right, kxcadcamException::invalidHand);
    // Must come before the next check, which would otherwise report a cylindrical shank as merely
    // invalid.
    Require(shank != ShankKind::SK_CYLINDRICAL, kxcadcamException::cylindricalShankUnsupported);
    Require(shank == ShankKind::SK_RECTANGULAR, kxcadcamException::invalidShank);
    // A positive height within the tolerance is refused like zero, and so is NaN.
    Require(height > GeometryConstants<T>::relativeTolerance, kxcadcamException::heightNotPositive);
}

template <class T>
kxTypedExtrudedSolidDefinition<T>::kxTypedExtrudedSolidDefinition(measures::Units units)
    : kxTypedExtrudedSolidDefinition(TurningHand::Right, ShankKind::SK_RECTANGULAR,
                                     units == measures::Units::METRIC ? T(10) : T(0.393), units)
{
}

template <class T>
bool kxTypedExtrudedSolidDefinition<T>::operator==(const kxTypedExtrudedSolidDefinition& other) const
{
    // Exact and without conversion: equal heights held in different units compare unequal.
    return this->GetUnits() == other.GetUnits() && m_height == other.m_height && m_shank == other.m_shank &&
           m_hand == other.m_hand;
}

template class kxTypedExtrudedSolidDefinition<float>;
template class kxTypedExtrudedSolidDefinition<double>;

} // namespace cadcam
