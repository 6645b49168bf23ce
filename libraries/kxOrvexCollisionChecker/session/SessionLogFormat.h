#pragma once

#include "kxOrvexCollisionChecker/session/LogFields.h"

/// The session log: a binary file with all calls that a host made on one checker. After the format version and two
/// flags (16-bit characters, 64-bit sizes) come the header, a record for each call, and the end marker. A record is its
/// id and its fields, without a length. Recorder and player both take the layouts from here.
///
/// For a new record: add its line below, a Record call to the checker's operation, and a case to RecordReplay.cpp.
///
/// For a new field in a record: raise cadcam::newestBinaryVersion to n and write the field as Since<n, ...>, or every
/// older log is misread. It also becomes an argument of the checker's operation and of Callback's.
namespace session
{

template <std::uint32_t number, class... Field>
struct RecordLayout : Fields<Field...>
{
    static constexpr std::uint32_t id = number;
};

constexpr std::uint32_t endMarker = 100000;

constexpr std::uint32_t depthThresholdsSince = 821;
constexpr std::uint32_t dynamicFlagsSince = 1080;
constexpr std::uint32_t staticCheckFlagSince = 1086;

/// Tolerance, depth thresholds, safety distance, components checking, dynamic collision supported and enabled.
using Header = Fields<Number, Since<depthThresholdsSince, Thresholds>, Number, Flag, Since<dynamicFlagsSince, Flag>,
                      Since<dynamicFlagsSince, Flag>>;

/// The fields are the arguments of the call, in their order; only SimulateMotion has its flag first.
// clang-format off
using AddObjectTool                             = RecordLayout< 1, Id, Tool, Number>;
using AddObjectMesh                             = RecordLayout< 2, Id, Mesh>;
using RemoveObject                              = RecordLayout< 3, Id>;
using EnableObject                              = RecordLayout< 4, Id, Flag>;
using AddCollisionPairNoSafetyDistances         = RecordLayout< 5, Id, Id>;
using AddCollisionPairSafetyDistance            = RecordLayout< 6, Id, Id, Number>;
using ObjectChanged                             = RecordLayout< 7, Id, Matrix, Matrix>;
using CheckCollision                            = RecordLayout< 8, Since<staticCheckFlagSince, Flag>>;
using GetSpatialInformation                     = RecordLayout< 9, Id, Id>;
using Reset                                     = RecordLayout<11>;
using SimulateMotion                            = RecordLayout<12, Flag, Motion>;
using RemoveCollisionPair                       = RecordLayout<13, Id, Id>;
using AddCollisionPairSafetyDistances           = RecordLayout<14, Id, Id, Distances>;
using SetSafetyDistances                        = RecordLayout<15, Id, Id, Distances>;
using AddObjectToolWithAdditionalDepthThresholds
                                                = RecordLayout<16, Id, Tool, Number, Thresholds>;
using SetIgnoreObjectParts                      = RecordLayout<17, Id, Id, PartMask, PartMask>;
using AddObjectToolWithAdditionalDepthThresholdsEnableComponentsChecking
                                                = RecordLayout<18, Id, Tool, Number, Thresholds, Flag>;
using AddCollisionPairNonUniformSafetyDistances = RecordLayout<19, Id, Id, AxisDistances>;
using SetNonUniformSafetyDistances              = RecordLayout<20, Id, Id, AxisDistances>;
using ObjectChangedSimple                       = RecordLayout<21, Id, Matrix>;
using SetCollisionDetectionTolerance            = RecordLayout<22, Number, List<Size, Number, std::set<double>>>;
using SetDynamicCollisionEnabled                = RecordLayout<23, Flag>;
using SetToolPartSafetyDistances                = RecordLayout<24, ToolPartDistances>;
using RemoveCollisionPairsWithObject            = RecordLayout<25, Id>;
using SetMaxNumberOfParallelChecks              = RecordLayout<26, Integer>;
using AddObjectShape                            = RecordLayout<27, Id, Shape>;
using ThreadSafeNotification                    = RecordLayout<28, Flag>;
using RunCheckOnSeparateThread                  = RecordLayout<29, Flag>;
using EnableCollisionPair                       = RecordLayout<30, Id, Id, Flag>;
// clang-format on

} // namespace session
