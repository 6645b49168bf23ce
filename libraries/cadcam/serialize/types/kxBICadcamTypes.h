#pragma once

#include "cadcam/serialize/LostData.h"
#include "cadcam/serialize/geometry/kxBIHelper.h"

#include <memory>

namespace cadcam
{

class kxBITools;
class kxTool;
class kxToolRecord;

/// Reads the values of the machining model from a binary stream, as versions 3 and 4 stored them.
/// Each class derived from it adds later versions; kxBICadcamTypes2 is the one to use.
///
/// Every read returns the stream. One that fails throws and takes nothing back. An object that a
/// read creates belongs to the caller; the pointer to it is set only when the read succeeds.
class kxBICadcamTypes
{
public:
    /// The stream and the list, which hears what old tools lose, must outlive the reader. The switches
    /// are those of misc::kxBIBasicTypes. misc::kxException 2335 for a version that can't be read.
    kxBICadcamTypes(misc::kxBinInputStream& stream, std::uint32_t version, bool shortLayout, LostDataList* lostData,
                    bool wideCharacters, bool longSizes);
    kxBICadcamTypes(const kxBICadcamTypes&) = delete;
    virtual ~kxBICadcamTypes() = default;

    virtual std::uint32_t GetSupportedVersion() const { return 4; }

    /// For the meshes and shapes of the same stream.
    kxBIHelper& GetGeometryReader() { return m_geometry; }

    /// The units serve where the record has none.
    misc::kxBinInputStream& ReadTool(kxTool*& tool, measures::Units units);

protected:
    misc::kxBinInputStream& m_stream;
    misc::kxBIBasicTypes m_basic;
    kxBIHelper m_geometry;
    std::uint32_t m_version;

private:
    LostDataList* m_lostData;
    std::shared_ptr<kxBITools> m_tools; ///< made for the first tool
};

/// Adds the moves of versions 5 and 6.
class kxBICadcamTypes1 : public kxBICadcamTypes
{
public:
    using kxBICadcamTypes::kxBICadcamTypes;

    std::uint32_t GetSupportedVersion() const override { return 6; }
};

/// Reads every version.
class kxBICadcamTypes2 : public kxBICadcamTypes1
{
public:
    using kxBICadcamTypes1::kxBICadcamTypes1;

    std::uint32_t GetSupportedVersion() const override { return newestBinaryVersion; }

    /// As stored; whoever takes them checks them.
    misc::kxBinInputStream& ReadUnits(measures::Units& units);
    misc::kxBinInputStream& ReadContour2d(kx2dContour<double>& contour) { return m_geometry >> contour; }
    misc::kxBinInputStream& ReadToolMeshesRecord(kxToolRecord& record);
};

} // namespace cadcam
