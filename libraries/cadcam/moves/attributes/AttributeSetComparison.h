#pragma once

#include "cadcam/moves/attributes/kxTPGenericAttributes.h"

#include <vector>

namespace cadcam
{

/// Whether both lack the attribute or have exactly the same value.
bool IsAttributeEqual(kxExtendedAttributeSet::AttributeId id, const kxExtendedAttributeSet& first,
                      const kxExtendedAttributeSet& second);

/// Clears the flag when the sets differ, and never sets it.
void AreAttributeSetsEqual(const kxExtendedAttributeSet& first, const kxExtendedAttributeSet& second, bool& equal);

/// The same, and appends a line like "CRC_ON:1->Attribute is empty" for every difference.
void CollectAttributeDifferences(const kxExtendedAttributeSet& first, const kxExtendedAttributeSet& second, bool& equal,
                                 std::vector<misc::kxstring>& differences);

/// A value as reports of differences print it: a flag as 0 or 1, a double with 20 decimals.
misc::kxstring ToDifferenceText(const kxExtendedAttributeSet::AttributeValue& value);

} // namespace cadcam
