#pragma once

#include "kxOrvexCollisionChecker/objects/ObjectLeaf.h"
#include "kxOrvexCollisionChecker/pairs/kxCollisionChecker.h"
#include "kxOrvexCollisionChecker/pairs/kxToolMotionCheck.h"

#include <vector>

/// The distances of pairs that have none of their own; 0 for none.
struct SafetyDistanceSettings
{
    double safetyDistance = 0;
    bool toolPartDistancesSet = false; ///< whether single tool parts get the following instead
    double holder = 0;
    double arbor = 0;
    double nonCuttingPart = 0;
};

/// All that is built from what the host registers.
struct ObjectBody
{
    std::vector<ObjectLeaf> leaves;
    misc::kxAutoPointer<const cadcam::kxTool> tool; ///< empty for a mesh or a shape
    misc::kxAutoPointer<SweptMesh> sweptMesh;       ///< of a mesh added while dynamic collision was enabled
    double approximationTolerance = 0;              ///< of a tool
};

struct CollisionPairRecord;

struct ObjectState
{
    misc::kxstring id;
    bool enabled = true;
    bool isAdded = false; ///< false as long as it was only given as an empty pointer
    ObjectBody body;
    cadcam::kxMatrix<float, 4, 4> placement;
    bool isPlaced = false;                   ///< by the host, since it was registered
    std::vector<CollisionPairRecord*> pairs; ///< in the order of their creation
};

/// One leaf of an object against one leaf of another.
struct CollisionPairRecord
{
    ObjectState* firstObject = nullptr;
    ObjectState* secondObject = nullptr;
    misc::kxstring first; ///< the ids of the leaves
    misc::kxstring second;
    bool active = true;
    bool isSwapped = false; ///< a checker has the tool first, whichever the host named first
    misc::kxAutoPointer<kxCollisionChecker> checker;

    const ObjectState* GetCheckersFirstObject() const { return isSwapped ? secondObject : firstObject; }
    bool AreObjectsEnabled() const { return firstObject->enabled && secondObject->enabled; }
};
