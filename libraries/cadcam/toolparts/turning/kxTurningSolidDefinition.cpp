/*
 * Keeps the insert type, style number and dimensions of a catalogue holder, and leaves hand,
 * shank, height and units to the base class. A definition is built either from data, which is
 * validated, or from the catalogue's defaults. What a dimension means depends on the style, so
 * scaling goes through the catalogue, and the helper's box picks its width by family and style.
 * That box is not the member's: it covers width, length and height in the frame of the outline.
 */
#include "cadcam/toolparts/turning/kxTurningSolidDefinition.h"

#include "cadcam/toolparts/turning/HolderStyles.h"
#include "cadcam/toolparts/turning/kxTurningParameterValidators.h"
#include "cadcam/tools/ToolChecks.h"

#include <algorithm>

namespace cadcam
{

template <class T>
kxTurningSolidDefinition<T>::kxTurningSolidDefinition(const Data& data)
    : kxTurningSolidDefinition::kxSolidKind(data.hand, data.shank, data.height, data.units),
      m_insertType(data.insertType), m_definitionType(data.definitionType), m_dimensions(data)
{
    // Runs after the base and the members are set, so a bad hand, shank or height is reported
    // before a bad dimension. A throw here leaves no object behind.
    data.Validate();
}

// Needs no Validate call for the style: the lookup of the defaults throws if the insert doesn't
// have it.
template <class T>
kxTurningSolidDefinition<T>::kxTurningSolidDefinition(measures::Units units, InsertType insertType,
                                                      std::uint32_t definitionType)
    : kxTurningSolidDefinition::kxSolidKind(units), m_insertType(insertType), m_definitionType(definitionType),
      m_dimensions(GetDefaultHolderDimensions<T>(insertType, definitionType, units))
{
}

template <class T>
bool kxTurningSolidDefinition<T>::operator==(const kxTurningSolidDefinition& other) const
{
    return kxTypedExtrudedSolidDefinition<T>::operator==(other) && m_insertType == other.m_insertType &&
           m_definitionType == other.m_definitionType && m_dimensions == other.m_dimensions;
}

template <class T>
kx3dBoundingBox<T>& kxTurningSolidDefinition<T>::GetBoundingBox(kx3dBoundingBox<T>& box) const
{
    return box = kx3dBoundingBox<T>(kxTPoint3d<T>(0, 0, 0), kxTPoint3d<T>(0, this->GetHeight(), 0));
}

template <class T>
void kxTurningSolidDefinition<T>::Scale(measures::Units units, const double& factor)
{
    kxTypedExtrudedSolidDefinition<T>::Scale(units, factor);
    // Goes through the catalogue because only the style tells which dimensions are angles, and
    // those must not be scaled.
    ScaleHolderDimensions(m_insertType, m_definitionType, m_dimensions, T(factor));
}

void ValidateHolderAgainstInsertDiameter(const kxTurningSolidDefinition<double>& holder, double diameter)
{
    Require(GetHolderFamily(holder.GetInsertType()) == HolderFamily::Round, kxcadcamException::invalidInsertType);
    // The other round styles pass with any diameter.
    if (holder.GetDefinitionType() == 8)
        kxTurningParameterValidators<double>::ValidateGHAgainstDiameter(holder.GetG(), holder.GetH(), diameter);
}

template class kxTurningSolidDefinition<float>;
template class kxTurningSolidDefinition<double>;

namespace kxTurningSolidDefinitionHelper
{

template <class T>
kx3dBoundingBox<T> Get3dBoundingBox(const kxTurningSolidDefinition<T>& holder)
{
    const HolderFamily family = GetHolderFamily(holder.GetInsertType());
    const std::uint32_t style = holder.GetDefinitionType();
    if (family == HolderFamily::Parallelogram && (style == 8 || style == 10))
        throw misc::kxException(
            0, L"cadcam::kxTurningSolidDefinitionHelper::Get3dBoundingBox: Unsupported insert and type!");
    // Without this, a D of 60 degrees would win over a C of 30 mm and be taken for the width.
    const bool isAngle = family == HolderFamily::Parallelogram && style == 5; // D
    // Groove 2 adds B and C: its defaults 10 and 20 give 30. Elsewhere the larger of C and D
    // counts: 26 and 30 give 30 for Triangle 0. In a style without D it is 0, so C remains.
    const T width = family == HolderFamily::Groove && style == 2 ? holder.GetB() + holder.GetC()
                                                                 : std::max(holder.GetC(), isAngle ? 0 : holder.GetD());
    return {kxTPoint3d<T>(0, 0, 0), kxTPoint3d<T>(width, -holder.GetA(), -holder.GetHeight())};
}

template <class T>
kx2dBoundingBox<T> Get2dBoundingBox(const kxTurningSolidDefinition<T>& holder)
{
    // Drops z, and throws for the same styles as the box in space.
    const kx3dBoundingBox<T> box = Get3dBoundingBox(holder);
    return {{box.min.x, box.min.y}, {box.max.x, box.max.y}};
}

template kx3dBoundingBox<float> Get3dBoundingBox(const kxTurningSolidDefinition<float>&);
template kx3dBoundingBox<double> Get3dBoundingBox(const kxTurningSolidDefinition<double>&);
template kx2dBoundingBox<float> Get2dBoundingBox(const kxTurningSolidDefinition<float>&);
template kx2dBoundingBox<double> Get2dBoundingBox(const kxTurningSolidDefinition<double>&);

} // namespace kxTurningSolidDefinitionHelper
} // namespace cadcam
