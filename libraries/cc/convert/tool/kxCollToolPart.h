#pragma once

#include "cc/primitives/kxPrimitiveVector.h"

#include <vector>

namespace cc
{

/// The primitives of one part of a tool: its holder, its arbor, and so on. Copies clone them.
struct kxCollToolPart
{
    kxCollToolPart(const kxTolerance& tolerance, bool active) : tolerance(tolerance), active(active) {}

    std::vector<kxPrimitiveVector> vectors; ///< each a stack along the axis
    kxTolerance tolerance;
    bool active; ///< an inactive part is never placed or checked

    /// An active part without primitives counts as absent.
    bool IsPresent() const { return active && !vectors.empty(); }

    /// Drops an empty vector.
    void Append(kxPrimitiveVector vector);

    void SetPosition(const kxFrame& frame);
    void SetMotion(const kxFrameMove& move);
};

/// The vectors of those of both parts that are active, with the tolerance and the flag of the first. Where the first
/// brings one vector, the primitives of the second join it. Throws misc::kxException where it brings more, and for
/// tolerances that differ.
kxCollToolPart GetActiveVectorsSum(const kxCollToolPart& first, const kxCollToolPart& second);

/// The vector that begins highest, the last of equals. There must be one, and none may be empty.
kxPrimitiveVector& GetTopmostVector(std::vector<kxPrimitiveVector>& vectors);

} // namespace cc
