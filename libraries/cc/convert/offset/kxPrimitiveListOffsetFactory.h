#pragma once

#include "cc/convert/tool/kxCollToolPart.h"
#include "cc/primitives/reshape/kxOffsetTriple.h"

#include <memory>

namespace cc
{

class kxToolPrimitiveOffsetFactory;
class StackOutline;

/// Offsets whole stacks of primitives: first by the part of the offsets that goes all round, then by what is left of
/// the radial one, then by what is left of the axial one.
///
/// An end that is meant to be covered, but stands out from its neighbour, moves like any other face. With the outline
/// of the whole tool as surroundings this holds for all ends; without, for those between primitives of one stack.
class kxPrimitiveListOffsetFactory
{
public:
    virtual ~kxPrimitiveListOffsetFactory() = default;

    /// Appends. Throws misc::kxException when all offsets are 0, and for those that a primitive can't take.
    void OffsetVector(const kxPrimitiveVector& source, kxPrimitiveVector& destination, const kxOffsetTriple& offsets,
                      bool roughOffset, const StackOutline* surroundings = nullptr) const;
    /// Appends a vector for each one that doesn't vanish.
    void OffsetVectors(const std::vector<kxPrimitiveVector>& source, kxCollToolPart& destination,
                       const kxOffsetTriple& offsets, bool roughOffset,
                       const StackOutline* surroundings = nullptr) const;

protected:
    virtual std::unique_ptr<kxToolPrimitiveOffsetFactory> MakeCommonStage(kxPrimitiveVector& output,
                                                                          const kxOffsetTriple& offsets) const;
};

/// For tools that never tilt, see kxToolPrimitiveOffsetFactory3ax.
class kxPrimitiveListOffsetFactory3ax : public kxPrimitiveListOffsetFactory
{
protected:
    std::unique_ptr<kxToolPrimitiveOffsetFactory> MakeCommonStage(kxPrimitiveVector& output,
                                                                  const kxOffsetTriple& offsets) const override;
};

} // namespace cc
