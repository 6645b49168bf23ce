/*
 * Sets up the input side of the tool records, giving the basic and the geometry reader the same
 * stream and layout, and adds the reading of single solids and a check of revolved profiles.
 */
#include "cadcam/serialize/tools/kxBITools.h"

#include "cadcam/profiles/kxToolPartProfileValidation.h"

namespace cadcam
{

kxBITools::kxBITools(misc::kxBinInputStream& stream, std::uint32_t version, bool shortLayout, bool wideCharacters,
                     bool longSizes, LostDataList* lostData, measures::Units defaultUnits)
    : m_stream(stream), m_in{{stream, shortLayout, wideCharacters, longSizes},
                             {stream, version, shortLayout, wideCharacters, longSizes},
                             version,
                             lostData,
                             defaultUnits}
{
    CheckBinaryVersion(version);
}

misc::kxBinInputStream& kxBITools::operator>>(misc::kxAutoPointer<kxSolidDefinition<double>>& solid)
{
    solid = m_in.ReadSolid(m_in.ReadUnits());
    return m_stream;
}

// False means that the profile was rejected as an invalid part contour and has been emptied. Other
// error codes leave the solid as it is and give true.
bool kxBITools::CheckProfile(kxRevolvedSolidDefinition<double>& solid)
{
    try
    {
        kxToolPartProfileValidation().Validate(solid.GetProfile());
    }
    catch (const kxcadcamException& error)
    {
        if (error.GetErrorCode() != kxcadcamException::invalidPartContour)
            return true;
        solid.SetProfile({});
        return false;
    }
    return true;
}

} // namespace cadcam
