/*
 * Turns a solid into one vector of primitives, grown or shrunk on the way. A revolved solid keeps
 * its arcs when both radial offsets are alike and no arc of its profile falls; otherwise the
 * profile becomes a polyline, whose offset may change with the height. A mesh is wrapped in a
 * single primitive, and other known kinds make no result.
 */
#include "cc/convert/offset/SolidDefinitionOffsetter.h"

#include "cadcam/geometry/kinds/KindPredicates.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cc/convert/fromtool/kxContour2PrimitiveConversion.h"
#include "cc/convert/offset/kxProfileOffsetter.h"
#include "cc/primitives/shapes/OffsetMode.h"
#include "cc/primitives/shapes/kxCollMesh.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

constexpr double tolerance = 1e-12;
constexpr double largestGap = 1e-6f;

// Only the ends are compared: an arc from height 3 to height 2 falls, while one that ends level
// with its start or above it doesn't, even if it dips in between.
bool HasFallingArc(const cadcam::kx2dContour<double>& profile)
{
    return std::ranges::any_of(profile.GetElements(),
                               [](const auto& element)
                               {
                                   return cadcam::kxGeometryUtils::Is2dArc(*element) &&
                                          element->GetEndPoint().y + tolerance < element->GetStartPoint().y;
                               });
}

} // namespace

void SolidDefinitionOffsetter::Visit(const cadcam::kxRevolvedSolidDefinition<double>& solid)
{
    m_result = misc::kxAutoPointer<kxPrimitiveVector>(new kxPrimitiveVector(m_targetTolerance));
    const double fitTolerance = m_targetTolerance.GetTolerance();
    if (std::abs(m_offsets.lowerRadial - m_offsets.upperRadial) <= tolerance && !HasFallingArc(solid.GetProfile()))
    {
        cadcam::kx2dContour<double> profile;
        kxProfileOffsetter::OffsetByExtendingLines(solid.GetProfile(), m_offsets.upperRadial, profile, largestGap);
        kxContour2PrimitiveConversion::ConvertGeometry(profile, m_baseHeight, OffsetMode::FreeEnds, m_result.Get(),
                                                       fitTolerance, false);
        return;
    }
    // Arcs become chords before the offset and again after it, so each step gets half: 0.005 out
    // of 0.01.
    const double chordTolerance = 0.5 * m_polygonizeTolerance;
    cadcam::kx2dPolyLine<double> profile;
    kxProfileOffsetter::OffsetPolyLineProfile(solid.GetProfilePolyLine(chordTolerance), profile, m_offsets.lowerRadial,
                                              m_offsets.upperRadial, chordTolerance);
    kxContour2PrimitiveConversion::ConvertPolyline(profile, m_baseHeight, OffsetMode::FreeEnds, m_result.Get(),
                                                   fitTolerance, false);
}

void SolidDefinitionOffsetter::Visit(const cadcam::kxMeshSolidDefinition<double>& solid)
{
    // A mesh takes one margin, and the upper offset has no say in it. The base goes down by the
    // margin: base 10 becomes 9.5 with a margin of 0.5, and 10.5 with -0.5.
    const double margin = m_offsets.lowerRadial;
    m_result = misc::kxAutoPointer<kxPrimitiveVector>(new kxPrimitiveVector(m_targetTolerance));
    m_result->Add(
        std::make_unique<kxCollMesh>(solid.GetMesh(), m_baseHeight - margin, m_targetTolerance, m_context, margin));
}

// Known kinds that have no offset pass quietly and leave m_result as it was.
void SolidDefinitionOffsetter::VisitOther(cadcam::SolidKind kind)
{
    if (kind == cadcam::SolidKind::Unknown)
        throw misc::kxException(0, L"cc::SolidDefinitionOffsetter::Visit: Visit called for base class");
}

} // namespace cc
