#pragma once

#include "cadcam/moves/toolpath/kxTPSlice.h"

namespace cadcam
{

/// One pass of the tool over the workpiece, slice by slice.
class kxTPPass : public MoveCollection<kxTPSlice>
{
public:
    void EnsureContainerForInsert() override;

    /// Replaces the slices by copies that share nothing with the source's.
    void DeepCopy(const kxTPPass& source);

    bool operator==(const kxTPPass& other) const;
};

} // namespace cadcam
