/*
 * Turns one table of attributes into an enumeration and a constexpr array, by expanding it twice
 * with different macros. The enumeration gives each name its id, while the array keeps the rows in
 * table order, so a row is found at its id less one. Each row also carries a default value whose
 * variant alternative records the attribute's type, and the code that stores and reads values
 * checks against that alternative. An id has to pass the range check before it serves as an index.
 */
#pragma once

#include "misc/text/kxstring.h"

#include <iterator>
#include <variant>

/// The attributes that a section of a toolpath can have: id, name and type. Model, comparison and
/// format all read this table, so a new attribute is one more line. Files store the ids, which count
/// from 1 without a gap.
#define KX_SECTION_ATTRIBUTES(ATTRIBUTE)                                                                               \
    ATTRIBUTE(1, IMPELLER_START_LEADING_SIDE, bool)                                                                    \
    ATTRIBUTE(2, IMPELLER_START_TRAILING_SIDE, bool)                                                                   \
    ATTRIBUTE(3, IMPELLER_AROUND_BLADE_CW, bool)                                                                       \
    ATTRIBUTE(4, IMPELLER_AROUND_BLADE_CCW, bool)                                                                      \
    ATTRIBUTE(5, IMPELLER_SLOT_CUT, bool)                                                                              \
    ATTRIBUTE(6, IMPELLER_BLADE_TO_THE_LEFT, bool)                                                                     \
    ATTRIBUTE(7, IMPELLER_BLADE_TO_THE_RIGHT, bool)                                                                    \
    ATTRIBUTE(8, IMPELLER_INCOMPLETE_CUT, bool)                                                                        \
    ATTRIBUTE(9, IMPELLER_CUT_NUMBER, int)                                                                             \
    ATTRIBUTE(10, IMPELLER_APPROACH_NUMBER, int)                                                                       \
    ATTRIBUTE(11, IMPELLER_BLADE_NUMBER, int)                                                                          \
    ATTRIBUTE(12, IMPELLER_SECTION_NUMBER, int)                                                                        \
    ATTRIBUTE(13, IMPELLER_LAYER_NUMBER, int)                                                                          \
    ATTRIBUTE(14, ROTATION_NUMBER, int)                                                                                \
    ATTRIBUTE(15, ORIGINAL_TOOLPATH, bool)                                                                             \
    ATTRIBUTE(16, IMPELLER_FOLLOWING_CUT_IS_MISSING, bool)                                                             \
    ATTRIBUTE(17, IMPELLER_PREVIOUS_CUT_IS_MISSING, bool)                                                              \
    ATTRIBUTE(18, GOUGE_FLAGS, unsigned)                                                                               \
    ATTRIBUTE(19, CORNER_TYPE, unsigned)                                                                               \
    ATTRIBUTE(20, SWARF_WITHIN_BALANCE_THRESHOLD, bool)                                                                \
    ATTRIBUTE(21, TOOL_INSPECTION, bool)                                                                               \
    ATTRIBUTE(22, NON_CUTTING, bool)                                                                                   \
    ATTRIBUTE(23, CRC_ON, bool)                                                                                        \
    ATTRIBUTE(24, IGNORE_FLUTE_COLLISION, bool)                                                                        \
    ATTRIBUTE(25, OFFSETTED_CORNERS, bool)                                                                             \
    ATTRIBUTE(26, AC_GEODESIC_NORMALS_FLIPPED, bool)                                                                   \
    ATTRIBUTE(27, AC_GEODESIC_IS_CURVE, bool)                                                                          \
    ATTRIBUTE(28, AC_GEODESIC_DISTANCE, double)                                                                        \
    ATTRIBUTE(29, AC_SURFACE_PATHS_CUT_DIRECTION_CHANGE, bool)                                                         \
    ATTRIBUTE(30, AC_ORIGINAL_DRIVE_CURVE_INDEX, unsigned)                                                             \
    ATTRIBUTE(31, AC_CURVE_REVERSED, bool)                                                                             \
    ATTRIBUTE(32, AC_IGNORE_TILTING_OPTIONS, bool)                                                                     \
    ATTRIBUTE(33, AC_IS_PILLAR_REMOVAL_HELIX, bool)                                                                    \
    ATTRIBUTE(34, AC_CIRCULAR_SAW_TOO_DEEP, bool)                                                                      \
    ATTRIBUTE(35, SPEEDSHAPE_INCOMPLET_CUT, bool)                                                                      \
    ATTRIBUTE(36, AC_IMPELLER_FINAL_CUT, bool)                                                                         \
    ATTRIBUTE(37, AC_IMPELLER_INTERMEDIATE_CUT, bool)

namespace cadcam
{

class kxTPAttributeDeclarations
{
public:
    using AttributeValue = std::variant<bool, int, unsigned, double>;

    // The fixed underlying type lets any int be cast to an AttributeId, even one that no row
    // declares, so having an AttributeId doesn't prove that the id is declared.
    enum AttributeId : int
    {
// Row 9 becomes IMPELLER_CUT_NUMBER = 9. The number is written out, not counted, so moving a row
// changes no enumerator, but it would break the lookup by position.
#define KX_ENUMERATE(id, name, Type) name = id,
        KX_SECTION_ATTRIBUTES(KX_ENUMERATE)
#undef KX_ENUMERATE
    };

    struct Declaration
    {
        AttributeId id;
        // The identifier itself as text, so renaming a row also changes what GetAttributeName
        // returns.
        const char* name;
        // It matters for its active alternative, not for its value: false for a bool has index 0,
        // and 0.0 for a double has index 3. HoldsTypeOf visits it to learn the type.
        AttributeValue zero; ///< of the attribute's type
    };

    // Has to stay constexpr, because ValueType reads the index of zero at compile time. The order
    // must follow the ids: 28 leads to declarations[27], AC_GEODESIC_DISTANCE, whose zero is a
    // double, and so its ValueType is double.
    static constexpr Declaration declarations[] = {
#define KX_DECLARE(id, name, Type) {name, #name, Type()},
        KX_SECTION_ATTRIBUTES(KX_DECLARE)
#undef KX_DECLARE
    };

    static constexpr bool IsDeclared(int id)
    {
        // With 37 rows, 1 and 37 pass while 0, 38 and negative numbers fail. std::ssize is signed,
        // so a negative id is compared as it is and not as a huge unsigned number.
        return id >= 1 && id <= std::ssize(declarations);
    }
    /// Both throw misc::kxException for an id that isn't declared.
    static const Declaration& GetDeclaration(int id);
    // Builds a new string from the row's literal, after GetDeclaration has checked the id.
    static misc::kxstring GetAttributeName(int id)
    {
        return GetDeclaration(id).name;
    }
};

} // namespace cadcam

#undef KX_SECTION_ATTRIBUTES
