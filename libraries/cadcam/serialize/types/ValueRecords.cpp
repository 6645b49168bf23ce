#include "cadcam/serialize/BasicValues.h"
#include "cadcam/serialize/types/kxBICadcamTypes.h"
#include "cadcam/serialize/types/kxBOCadcamTypes.h"

namespace cadcam
{

using misc::kxBinInputStream;
using misc::kxBinOutputStream;

kxBICadcamTypes::kxBICadcamTypes(kxBinInputStream& stream, std::uint32_t version, bool shortLayout,
                                 LostDataList* lostData, bool wideCharacters, bool longSizes)
    : m_stream(stream), m_basic(stream, shortLayout, wideCharacters, longSizes),
      m_geometry(stream, version, shortLayout, wideCharacters, longSizes), m_version(version), m_lostData(lostData)
{
    CheckBinaryVersion(version);
}

kxBOCadcamTypes::kxBOCadcamTypes(kxBinOutputStream& stream, bool shortLayout)
    : m_stream(stream), m_basic(stream, shortLayout), m_geometry(stream, shortLayout), m_shortLayout(shortLayout)
{
}

kxBinInputStream& kxBICadcamTypes2::ReadUnits(measures::Units& units)
{
    ReadField(m_basic, units);
    return m_stream;
}

kxBinOutputStream& kxBOCadcamTypes::operator<<(measures::Units units)
{
    WriteField(m_basic, units);
    return m_stream;
}

} // namespace cadcam
