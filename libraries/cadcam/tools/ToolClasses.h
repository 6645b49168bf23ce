#pragma once

#include <cstdint>

/// The list of all concrete tool classes, from which the visitors, the file format and many tests are written. A new
/// mill or drill takes these steps:
///
/// 1. Here: its name among the typed revolved tools, and a number of its own in ToolType.
/// 2. tools/revolved/MillingTools.h, BarrelMills.h or DrillingTools.h: the class with its parameters. An error code of
///    its own stands in misc/errors/kxcadcamException.h and .cpp.
/// 3. approximations/MillOutlines.cpp and its like: DrawOutline, the shape for meshes and profiles.
/// 4. cc/convert/fromtool/kxTool2PrimitiveConversionFactory.h: its name; and in a source beside it Convert and its
///    name, the same shape in primitives. A tool without them can't be swept.
/// 5. tools/visitors/kxToolRadiusCalculator.cpp: its flat radius, and its name beside kxEndMill in CalcCornerRadius
///    when it has no corner radius; unless these are to be refused.
/// 6. tests/support/Tools.h: a random one; RevolvedToolOutline.h: its closed form, by which the tests prove 3. They
///    compare 4 with 3. Run cadcam_approximations_tests, cc_convert_tests and host_tests.
///
/// Any other tool is named where its nearest relative is: kxSquareTurningTool for inserts, else kxSpeedShapeTool.
// clang-format off
#define KX_TURNING_TOOL_CLASSES(EACH) \
    EACH(kxContourTurningTool) EACH(kxDiamondTurningTool) EACH(kxGrooveTurningTool) EACH(kxHexagonalTurningTool) \
    EACH(kxOctagonalTurningTool) EACH(kxRoundTurningTool) EACH(kxPentagonalTurningTool) EACH(kxSquareTurningTool) \
    EACH(kxParallelogramTurningTool) EACH(kxTriangleTurningTool)

#define KX_TYPED_REVOLVED_TOOL_CLASSES(EACH) \
    EACH(kxConvexTipMill) EACH(kxBarrelTaperMill) EACH(kxBarrelTangentMill) EACH(kxBarrelLensMill) \
    EACH(kxBarrelAdvancedMill) EACH(kxBarrelMill) EACH(kxTapRH) EACH(kxTapLH) EACH(kxTaperMill) EACH(kxSpotDrill) \
    EACH(kxSpherMill) EACH(kxSlotMill) EACH(kxReamer) EACH(kxRadMill) EACH(kxLolMill) EACH(kxFaceMill) \
    EACH(kxEndMill) EACH(kxDrill) EACH(kxDoveMill) EACH(kxCtrDrill) EACH(kxCSink) EACH(kxCntrBore) \
    EACH(kxChamferMill) EACH(kxBullMill) EACH(kxBoreBar)

#define KX_OTHER_TOOL_CLASSES(EACH) \
    EACH(kxOpticDiamondTool) EACH(kxGenericTool) EACH(kxChainSawTool) EACH(kxGenericSawingTool) EACH(kxWireTool) \
    EACH(kxGenericExtrudedTool) EACH(kxGenericRevolvedTool)

#define KX_TOOL_CLASSES(EACH) \
    KX_TURNING_TOOL_CLASSES(EACH) KX_TYPED_REVOLVED_TOOL_CLASSES(EACH) KX_OTHER_TOOL_CLASSES(EACH) \
    EACH(kxSpeedShapeTool)
// clang-format on

namespace cadcam
{

class kxTool;
class kxRevolvedTool;
class kxTypedRevolvedTool;
class kxExtrudedTool;
class kxTypedExtrudedTool;
class kxSawingTool;

#define KX_DECLARE_CLASS(Tool) class Tool;
KX_TOOL_CLASSES(KX_DECLARE_CLASS)
#undef KX_DECLARE_CLASS

/// One for each class, but two for wires. The numbers are stored in files.
enum class ToolType : std::int32_t
{
    CtrDrill = 1,
    SpotDrill = 2,
    Drill = 3,
    TapRH = 4,
    TapLH = 5,
    Reamer = 6,
    BoreBar = 7,
    CntrBore = 8,
    CSink = 9,
    EndMill = 10,
    SpherMill = 11,
    ChamferMill = 12,
    FaceMill = 13,
    SlotMill = 14,
    RadMill = 15,
    DoveMill = 16,
    TaperMill = 17,
    LolMill = 18,
    BullMill = 19,
    BarrelMill = 20,
    ConvexTipMill = 21,
    TriangleTurning = 22,
    DiamondTurning = 23,
    ParallelogramTurning = 24,
    SquareTurning = 25,
    PentagonalTurning = 26,
    RoundTurning = 27,
    OctagonalTurning = 28,
    HexagonalTurning = 29,
    GenericRevolved = 30,
    GrooveTurning = 31,
    GenericExtruded = 40,
    Wire = 41, ///< without end; in files every wire
    GenericSawing = 42,
    ChainSaw = 43,
    FiniteWire = 44,
    Generic = 45,
    BarrelAdvancedMill = 46,
    OpticDiamond = 47,
    SpeedShape = 48,
    ContourTurning = 49,
    BarrelTangentMill = 50,
    BarrelLensMill = 51,
    BarrelTaperMill = 52
};

enum class ToolFamily : std::int32_t
{
    Revolved = 0,
    Extruded = 1,
    Wire = 2,
    Sawing = 3,
    OpticDiamond = 4,
    SpeedShape = 5,
    Generic = 20
};

} // namespace cadcam
