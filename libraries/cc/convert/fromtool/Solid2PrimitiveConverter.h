#pragma once

#include "cadcam/profiles/kxToolPartProfileValidation.h"
#include "cadcam/toolparts/solids/kxSolidDefinitionTypeFinder.h"
#include "cc/convert/tool/SolidCheckerContext.h"
#include "cc/primitives/kxPrimitiveVector.h"

namespace cc
{

/// Turns the revolved solid or the mesh that accepts it into primitives, lifted by a base height. Throws
/// misc::kxException for other kinds.
class Solid2PrimitiveConverter : public cadcam::kxPartialSolidVisitor<double>
{
public:
    /// The context stays the caller's.
    Solid2PrimitiveConverter(const kxTolerance& tolerance, double baseHeight, const SolidCheckerContext& context)
        : m_tolerance(tolerance), m_baseHeight(baseHeight), m_context(context)
    {
    }

    /// Null before the first visit.
    misc::kxAutoPointer<kxPrimitiveVector> GetResult() const { return m_result; }

    using kxPartialSolidVisitor::Visit;
    void Visit(const cadcam::kxRevolvedSolidDefinition<double>& solid) override;
    void Visit(const cadcam::kxMeshSolidDefinition<double>& solid) override;

private:
    void VisitOther(cadcam::SolidKind kind) override;

    misc::kxAutoPointer<kxPrimitiveVector> m_result;
    kxTolerance m_tolerance;
    double m_baseHeight;
    const SolidCheckerContext& m_context;
};

/// The same as a function.
kxPrimitiveVector ConvertSolid(const cadcam::kxSolidDefinition<double>& solid, const kxTolerance& tolerance,
                               double baseHeight, const SolidCheckerContext& context = {});

/// The profile of a part of a generic revolved tool may begin above height 0.
class CollCoreGenericRevolvedToolProfileValidation : public cadcam::kxToolPartProfileValidation
{
public:
    void ReportInvalidStartHeight() override {}
};

} // namespace cc
