/*
 * Models a wire by a few plain numbers: diameter and length feed equality, the bounding box and
 * scaling, and a flag makes the box endless along z.
 */
#include "cadcam/toolparts/solids/kxWireSolidDefinition.h"

#include <limits>

namespace cadcam
{

template <class T>
kxWireSolidDefinition<T>::kxWireSolidDefinition(T diameter, T length, measures::Units units, bool infinite)
    : kxWireSolidDefinition::kxSolidKind(units), m_diameter(diameter), m_length(length), m_infinite(infinite)
{
}

template <class T>
bool kxWireSolidDefinition<T>::operator==(const kxWireSolidDefinition& other) const
{
    // The address test makes a definition equal to itself even if it holds NaN. Infinite wires
    // with different stored lengths are unequal.
    return this == &other || (this->GetUnits() == other.GetUnits() && m_diameter == other.m_diameter &&
                              m_length == other.m_length && m_infinite == other.m_infinite);
}

template <class T>
kx3dBoundingBox<T>& kxWireSolidDefinition<T>::GetBoundingBox(kx3dBoundingBox<T>& box) const
{
    constexpr T endless = std::numeric_limits<T>::infinity();
    const T radius = m_diameter / 2;
    // Diameter 10 and length 50 give -5..5 in x and y and 0..50 in z. An infinite wire ignores its
    // length here.
    return box = kx3dBoundingBox<T>({-radius, -radius, m_infinite ? -endless : 0},
                                    {radius, radius, m_infinite ? endless : m_length});
}

template <class T>
void kxWireSolidDefinition<T>::Scale(measures::Units, const double& factor)
{
    m_diameter *= T(factor);
    m_length *= T(factor);
}

template class kxWireSolidDefinition<float>;
template class kxWireSolidDefinition<double>;

} // namespace cadcam
