#pragma once

#include "kxOrvexCollisionChecker/objects/ObjectLeaf.h"
#include "kxOrvexCollisionChecker/pairs/kxCollisionChecker.h"
#include "kxOrvexCollisionChecker/pairs/kxToolMotionCheck.h"

#include <optional>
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
    std::vector<ObjectLeaf> leaves;      ///< none where an empty pointer was given
    misc::kxAutoPointer<SweptTool> tool; ///< empty for a mesh or a shape
    double approximationTolerance = 0;   ///< of a tool
    bool isMesh = false;
    misc::kxAutoPointer<SweptMesh> sweptMesh; ///< of a mesh added while dynamic collision was enabled
};

struct CollisionPair;

struct ObjectState
{
    misc::kxstring id;
    std::uint64_t rank = 0; ///< lower for an object that was added earlier, whatever has replaced it since
    ObjectBody body;
    std::uint64_t firstCheck = 0; ///< the number of the first swept check after this body came
    /// Of the first that sees the object where it stands. There is none as long as it was never placed and is switched
    /// off, like a tool in the magazine.
    std::uint64_t firstSight = 0;
    ObjectMove move;
    bool isPlaced = false; ///< by the host, since it was registered
    bool enabled = true;
    std::vector<CollisionPair*> pairs; ///< in the order of the scene's
};

/// One leaf of an object against one leaf of another.
struct LeafPair
{
    const CollisionPair* pair;
    const ObjectLeaf* first;
    const ObjectLeaf* second;
    misc::kxAutoPointer<kxCollisionChecker> checker; ///< has the tool first, whichever the host named first
};

/// What the host sets for one pair. A new body of one of its objects takes that away.
struct PairSettings
{
    std::optional<kxCollisionChecker::Threshold> zones; ///< none for the checker's own distances
    unsigned int ignoredPartsOfFirst = 0;
    unsigned int ignoredPartsOfSecond = 0;
};

struct CollisionPair
{
    ObjectState* first;
    ObjectState* second;
    PairSettings settings;
    std::uint64_t firstCheck; ///< the number of the first swept check that sees the pair
    bool active = true;
    /// Whether the host is told, by an exception, when a new mesh can't have the tool swept against it.
    bool isSweepExpected = false;
    std::vector<LeafPair> leaves = {}; ///< none as long as one of the objects has no body

    bool AreObjectsEnabled() const { return first->enabled && second->enabled; }
    bool HasToolSecond() const { return !first->body.tool && second->body.tool; }
};
