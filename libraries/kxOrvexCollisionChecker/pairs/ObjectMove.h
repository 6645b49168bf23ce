#pragma once

#include "cadcam/geometry/algebra/kxMatrix.h"

#include <cstdint>

/// The last move of an object of the scene. Swept checks are numbered, and the one that follows a move ends it: from
/// then on the object stands still.
struct ObjectMove
{
    using Matrix = cadcam::kxMatrix<float, 4, 4>;

    Matrix start;
    Matrix end;
    std::uint64_t check = 0; ///< the number of the swept check that follows
    bool isStartGiven = false;
};

/// Which moves of its objects a pair follows.
enum class FollowedMoves
{
    All,
    WithGivenStart,
    None
};

/// How both objects of a pair move before a swept check.
struct PairMotion
{
    struct Travel
    {
        ObjectMove::Matrix start;
        ObjectMove::Matrix end;
    };

    std::uint64_t check = 0;
    Travel first;
    Travel second;
};
