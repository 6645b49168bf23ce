#pragma once

#include "cadcam/toolparts/turning/kxTurningSolidDefinitionData.h"

/// The catalogue of turning holders: which styles there are for an insert, and their default dimensions. Everything
/// here throws kxcadcamException 2264 for a number that is no insert type.
namespace cadcam
{

bool IsValidDefinitionType(InsertType insertType, std::uint32_t definitionType);
/// This and the following throw kxcadcamException 2267 for a style that the insert doesn't have.
void ValidateDefinitionType(InsertType insertType, std::uint32_t definitionType);

template <class T>
kxHolderDimensions<T> GetDefaultHolderDimensions(InsertType insertType, std::uint32_t definitionType,
                                                 measures::Units units);
/// Those that are lengths in this style.
template <class T>
void ScaleHolderDimensions(InsertType insertType, std::uint32_t definitionType, kxHolderDimensions<T>& dimensions,
                           T factor);

} // namespace cadcam
