#include "cc/convert/fromtool/Solid2PrimitiveConverter.h"

#include "cadcam/geometry/generic/kxGeometryUtils.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cc/convert/fromtool/kxContour2PrimitiveConversion.h"
#include "cc/primitives/shapes/OffsetMode.h"
#include "cc/primitives/shapes/kxCollMesh.h"

namespace cc
{

void Solid2PrimitiveConverter::Visit(const cadcam::kxRevolvedSolidDefinition<double>& solid)
{
    m_result = misc::kxAutoPointer<kxPrimitiveVector>(new kxPrimitiveVector(m_tolerance));
    if (cadcam::kxGeometryUtils::ContainsArc(solid.GetProfile()))
        kxContour2PrimitiveConversion::ConvertGeometry(solid.GetProfile(), m_baseHeight, OffsetMode::FreeEnds,
                                                       m_result.Get(), m_tolerance.GetTolerance(), true);
    else
        kxContour2PrimitiveConversion::ConvertPolyline(solid.GetProfilePolyLine(), m_baseHeight, OffsetMode::FreeEnds,
                                                       m_result.Get(), m_tolerance.GetTolerance(), true);
}

void Solid2PrimitiveConverter::Visit(const cadcam::kxMeshSolidDefinition<double>& solid)
{
    m_result = misc::kxAutoPointer<kxPrimitiveVector>(new kxPrimitiveVector(m_tolerance));
    if (!solid.GetMesh().GetPoints().empty())
        m_result->Add(std::make_unique<kxCollMesh>(solid.GetMesh(), m_baseHeight, m_tolerance, m_context, 0.0));
}

void Solid2PrimitiveConverter::VisitOther(cadcam::SolidKind kind)
{
    throw misc::kxException(
        0, misc::kxstring(L"cc::Solid2PrimitiveConverter::Visit: ") +
               (kind == cadcam::SolidKind::Unknown ? L"Visit called for base class" : L"Not implemented"));
}

kxPrimitiveVector ConvertSolid(const cadcam::kxSolidDefinition<double>& solid, const kxTolerance& tolerance,
                               double baseHeight, const SolidCheckerContext& context)
{
    Solid2PrimitiveConverter converter(tolerance, baseHeight, context);
    solid.AcceptVisitor(converter);
    return std::move(*converter.GetResult());
}

} // namespace cc
