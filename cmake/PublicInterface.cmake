# What a host gets. Everything else stays inside the shared library.

# Below libraries/. A folder stands for all headers below it. Whatever these include is installed with them.
set(KX_PUBLIC_HEADERS
    misc/errors misc/streams misc/text misc/units misc/files/kxIFStream.h misc/files/kxOFStream.h
    misc/settings/kxCompatibilityChecker.h
    cadcam/geometry cadcam/transform cadcam/mesh/kxTMesh.h cadcam/mesh/kxMeshFactory.h cadcam/mesh/StlWriter.h
    cadcam/mesh/decimation/kxMeshDecimator.h cadcam/offset/ContourOffset.h cadcam/offset/kx2dPolygonOffseter.h
    cadcam/contours/boolean/PolygonBoolean.h
    cadcam/toolparts cadcam/tools cadcam/toolops cadcam/toolmesh/kxToolMeshCreator.h
    cadcam/turning/kxGenericExtrudedToolHelper.h cadcam/turning/kxTurningToolHelper.h
    cadcam/turning/kxTypedExtrudedToGenericExtrudedConverter.h cadcam/volumex/kxToolApproximationHelper.h
    cc/convert/generic cadcam/moves cadcam/serialize
    cadcam/debug mmedia/debug/kxDebugGLView.h mmedia/debug/net/NetDrawing.h
    solid/convex/ConvexCollision.h solid/distance/kxSolidCollisionDeterminator.h
    solid/distance/kxSolidDistCalcMesh.h solid/distance/kxSolidDistCalcPolyLine.h
    kxOrvexCollisionChecker/kxOrvexCollisionChecker.h kxOrvexCollisionChecker/kxCollisionCheckHelper.h
    kxOrvexCollisionChecker/ProximityThreshold.h kxOrvexCollisionChecker/session/SessionLogger.h)

# Namespaces, and classes and functions, which may stand in a namespace that is otherwise not public.
set(KX_PUBLIC_SCOPES
    misc measures mathdef interact geoDef cadcam debugTools confspace OpenMeshUtils::kxMeshDecimator
    kxKeepPartsAttribute kxThreadAttribute kxArcAttribute kxChuckJawsStateChangeAttribute
    kxShortestPathRotationAttribute
    solid::kxSolidObject solid::kxSolidObjectT solid::kxSolidScene solid::kxSolidDistCalcMesh
    solid::kxSolidMaxDevCalcMeshMesh solid::kxSolidDistCalcPolyLine solid::kxSolidCollisionDeterminator
    solid::CreateSolidObject solid::SetSolidObjectMatrix solid::FindClosestPair
    kxcadcamException kxmeasuresException kxmiscException w_basic_filebuf
    kxGenericToolOffsetter kxGenericToolToShapesConverter kxSolidDefinitionOffsetter
    kxOrvexCollisionChecker kxOrvexCollisionCheckerNotificationHandler kxCollisionCheckHelper
    kxOrvexObjectInterferenceEvent kxOrvexCollisionEvent kxOrvexProximityEvent
    kxOrvexCollisionCheckException kxCollisionCheckFormatException ProximityThresholdFactory
    kxOrvexCollCheckingSessionDeserializer)

set(KX_PUBLIC_C_FUNCTIONS DT_* BP_* GetUnsafeThreadBuffer)
