#pragma once

#include "cadcam/moves/toolpath/kxTPSection.h"

namespace cadcam
{

/// The sections of one layer of a pass.
class kxTPSlice : public MoveCollection<kxTPSection>
{
public:
    class kxTpSectionDeepCopy;

    /// Gives a slice without sections a contour.
    void EnsureContainerForInsert() override;

    /// Replaces the sections by copies that share nothing with the source's.
    void DeepCopy(const kxTPSlice& source);

    bool operator==(const kxTPSlice& other) const;
};

} // namespace cadcam
