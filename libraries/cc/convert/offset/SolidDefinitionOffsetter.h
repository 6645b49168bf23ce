#pragma once

#include "cadcam/toolparts/solids/kxSolidDefinitionTypeFinder.h"
#include "cc/convert/tool/SolidCheckerContext.h"
#include "cc/primitives/kxPrimitiveVector.h"
#include "cc/primitives/reshape/kxOffsetTriple.h"

namespace cc
{

/// Makes the primitives of the solid that accepts it, grown or shrunk by the radial offsets and lifted by a base
/// height. A revolved solid is offset as a profile; a mesh stays as it is and gets the lower offset as its margin.
class SolidDefinitionOffsetter : public cadcam::kxPartialSolidVisitor<double>
{
public:
    /// Where arcs have to become chords, these stray by half the polygonizing tolerance. The context stays the
    /// caller's.
    SolidDefinitionOffsetter(double baseHeight, double polygonizeTolerance, const kxOffsetTriple& offsets,
                             const kxTolerance& targetTolerance, const SolidCheckerContext& context)
        : m_baseHeight(baseHeight), m_polygonizeTolerance(polygonizeTolerance), m_offsets(offsets),
          m_targetTolerance(targetTolerance), m_context(context)
    {
    }

    /// Null for the kinds of solids that have no offset.
    misc::kxAutoPointer<kxPrimitiveVector> GetResult() const { return m_result; }

    using kxPartialSolidVisitor::Visit;
    void Visit(const cadcam::kxRevolvedSolidDefinition<double>& solid) override;
    void Visit(const cadcam::kxMeshSolidDefinition<double>& solid) override;

private:
    void VisitOther(cadcam::SolidKind kind) override;

    double m_baseHeight;
    double m_polygonizeTolerance;
    kxOffsetTriple m_offsets;
    kxTolerance m_targetTolerance;
    const SolidCheckerContext& m_context;
    misc::kxAutoPointer<kxPrimitiveVector> m_result;
};

} // namespace cc
