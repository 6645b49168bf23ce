#pragma once

#include "cadcam/moves/axes/kxAxesMove.h"
#include "cadcam/serialize/LostData.h"
#include "cadcam/serialize/geometry/kxBIHelper.h"
#include "cadcam/serialize/types/StoredTypes.h"

#include <memory>

namespace cadcam
{

class kxBITools;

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

    /// A tag and a body; kxcadcamException 2637 for a tag that the version doesn't have.
    virtual misc::kxBinInputStream& ReadMove(kxCNCMove*& move);
    /// A count and so many moves, which are added at the end of any level of a toolpath.
    template <class Level>
    misc::kxBinInputStream& ReadMoves(Level& level)
    {
        for (unsigned count = ReadListSize(); count > 0; --count)
            level.AddMoveAtEnd(ReadSharedMove());
        return m_stream;
    }

    /// The parts of a move's record. What a version doesn't store stays as it is.
    misc::kxBinInputStream& ReadMoveTag(int& tag) { return m_basic >> tag; }
    misc::kxBinInputStream& ReadCollisionState(int& state) { return m_basic >> state; }
    virtual misc::kxBinInputStream& ReadMoveData(kxCNCMove& move);
    virtual misc::kxBinInputStream& Read3axMove(kx3axMove& move);
    virtual misc::kxBinInputStream& Read5axMove(kx5axMove& move);

    misc::kxBinInputStream& ReadDoublePair(kxTPoint2d<double>& pair);
    misc::kxBinInputStream& ReadDoublePair2(mathdef::kxTVector2<double>& pair);
    misc::kxBinInputStream& ReadThreeDoubles(kxTPoint3d<double>& point) { return m_geometry >> point; }
    misc::kxBinInputStream& ReadFourDoubles(FourDoubles& values);

    /// These refuse a count of 0 as their containers do.
    misc::kxBinInputStream& ReadKnotVectorsUV(kxKnotVectorsUV& knots);
    misc::kxBinInputStream& ReadDoubleMatrix(kxValueMatrix<double>& matrix);
    misc::kxBinInputStream& ReadPointMatrix(kxValueMatrix<kxTPoint3d<double>>& matrix);
    misc::kxBinInputStream& ReadFourDoublesMatrix(kxValueMatrix<FourDoubles>& matrix);

protected:
    /// How many moves, fits, sections, slices or passes follow.
    unsigned ReadListSize();
    misc::kxAutoPointer<kxCNCMove> ReadSharedMove();
    /// Old bodies begin with a version of their own; kxcadcamException 2335 for another one.
    void ExpectRecordVersion(int version);
    /// The three-axis body of versions 3 to 6, with which their other bodies begin.
    void ReadOldMoveBody(kxCNCMove& move);
    void ReadAuxData(kx5axMove& move);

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

    misc::kxBinInputStream& ReadMove(kxCNCMove*& move) override;
    misc::kxBinInputStream& Read3axMove(kx3axMove& move) override;
    misc::kxBinInputStream& Read5axMove(kx5axMove& move) override;
    misc::kxBinInputStream& Read6axMove(kx6axMove& move);
};

/// Reads every version.
class kxBICadcamTypes2 : public kxBICadcamTypes1
{
public:
    using kxBICadcamTypes1::kxBICadcamTypes1;

    std::uint32_t GetSupportedVersion() const override { return newestBinaryVersion; }

    misc::kxBinInputStream& ReadMoveData(kxCNCMove& move) override;
    misc::kxBinInputStream& Read3axMove(kx3axMove& move) override;
    misc::kxBinInputStream& Read5axMove(kx5axMove& move) override;

    /// These append to what is there. The toolpath takes the stored units without rescaling.
    misc::kxBinInputStream& ReadToolPath(kxToolPath& toolPath);
    misc::kxBinInputStream& ReadPass(kxTPPass& pass);
    misc::kxBinInputStream& ReadSlice(kxTPSlice& slice);
    /// kxcadcamException 2253 for an unknown kind.
    misc::kxBinInputStream& ReadSection(kxTPSection*& section);
    misc::kxBinInputStream& ReadSectionFit(kxTPSectionFit*& fit);

    /// The bodies of sections and fits.
    misc::kxBinInputStream& ReadContour(kxTPSection& contour);
    misc::kxBinInputStream& ReadLink(kxTPLink& link);
    misc::kxBinInputStream& ReadPolyLineFit(kxTPPolyLineFit& fit);
    misc::kxBinInputStream& ReadHelixFit(kxTPHelixFit*& fit);
    /// Passes over entries that are unknown or don't ascend.
    misc::kxBinInputStream& ReadExtendedAttributes(kxTPGenericAttributes<kxTPAttributeDeclarations>& attributes);

    /// Markers go to the next move that has their original path parameter, which there must be. Those
    /// that held an object are dropped.
    misc::kxBinInputStream& ReadMarkers(kxToolPath& toolPath);
    /// Replaces the reports; kxcadcamException 2052 for one whose move isn't there or lies behind.
    misc::kxBinInputStream& ReadMoveReports(kxToolPath& toolPath);
    misc::kxBinInputStream& ReadMoveReport(kxMoveReport& report);
    misc::kxBinInputStream& ReadReportPart1(kxMoveReport::ValuePair& part);
    misc::kxBinInputStream& ReadReportPart2(kxMoveReport::Value1& part) { return m_basic >> part.value; }
    misc::kxBinInputStream& ReadReportPart3(kxMoveReport::Value2& part) { return m_basic >> part.value; }
    misc::kxBinInputStream& ReadReportPart4(kxMoveReport::Marker&) { return m_stream; }
    misc::kxBinInputStream& ReadReportPart5(kxMoveReport::Value3& part) { return m_basic >> part.value; }
    misc::kxBinInputStream& ReadReportPart6(kxMoveReport::Value4& part) { return m_basic >> part.value; }

    /// kxcadcamException 2637 for an unknown tag.
    misc::kxBinInputStream& ReadExtendedMoveAttribute(kxExtendedMoveAttribute*& attribute);
    /// kxcadcamException 2052 for more axes than a move can have.
    misc::kxBinInputStream& ReadPoolRecord(kxAxesMove& move);
    /// Appends.
    misc::kxBinInputStream& ReadPoolRecordList(misc::kxMemoryPoolList<kxAxesMove>& moves);
    /// Replaces the record.
    misc::kxBinInputStream& ReadToolMeshesRecord(kxToolRecord& record);

    misc::kxBinInputStream& ReadContour2d(kx2dContour<double>& contour) { return m_geometry >> contour; }
    /// Leaves out points that coincide with the one before.
    misc::kxBinInputStream& ReadPolyLine3d(kx3dPolyLine<double>& polyLine);
    misc::kxBinInputStream& ReadFourPoints(kxCoordinateFrame3d& frame);
    misc::kxBinInputStream& ReadFourFlags(FourFlags& flags);

    /// As stored; whoever takes them checks them.
    misc::kxBinInputStream& ReadUnits(measures::Units& units);
    misc::kxBinInputStream& ReadSectionKind(int& kind) { return m_basic >> kind; }
    misc::kxBinInputStream& ReadFitKind(int& kind) { return m_basic >> kind; }
    misc::kxBinInputStream& ReadLinkKind(int& kind) { return m_basic >> kind; }
    misc::kxBinInputStream& ReadMarkerType(int& type) { return m_basic >> type; }
    misc::kxBinInputStream& ReadPoolRecordInteger(int& value) { return m_basic >> value; }
};

} // namespace cadcam
