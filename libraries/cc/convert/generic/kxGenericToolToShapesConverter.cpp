/*
 * Takes a tool's part solids one by one through a visitor that picks the route by the kind of
 * solid. A wire is rebuilt as a revolved solid and then follows the route of the revolved ones:
 * first into collision primitives, then into shapes, and last into place through the matrix. Where
 * a primitive has no shape, and for meshes and extruded solids, the solid is meshed directly at
 * its place. The results are appended to the caller's lists, one for each category of part.
 */
#include "cc/convert/generic/kxGenericToolToShapesConverter.h"

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/toolmesh/ToolPartMeshes.h"
#include "cadcam/toolparts/solids/kxExtrudedSolidDefinition.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/toolparts/solids/kxWireSolidDefinition.h"
#include "cadcam/transform/kx3dObjectTransformation.h"
#include "cc/convert/describe/kxCollGeoAdapterVisitor.h"
#include "cc/convert/fromtool/Solid2PrimitiveConverter.h"

namespace
{

constexpr double tolerance = 0.01; // in the units of the solid

/// A finite wire ends in a ball, if it is long enough.
cadcam::kx2dContour<double> MakeWireProfile(const cadcam::kxWireSolidDefinition<double>& wire)
{
    using Contour = cadcam::kx2dContour<double>;
    const double radius = 0.5 * wire.GetDiameter();
    const double length = wire.GetLength();
    Contour profile;
    cadcam::kx2dPolyLine<double> lines({{0.0, 0.0}, {radius, 0.0}});
    // The ball's quarter circle climbs to the height of the radius, so a shorter wire has no room
    // for it and gets a flat end, as an infinite one does. Diameter 10 and length 30 give an arc
    // from (0, 0) to (5, 5), then lines to (5, 30) and (0, 30).
    if (!wire.IsInfinite() && radius <= length)
    {
        profile.AddGeometry(Contour::Element(
            new cadcam::kx2dArc<double>({0.0, radius}, radius, 270.0, 90.0, {0.0, 0.0}, {radius, radius})));
        lines.GetPoints() = {{radius, radius}};
    }
    // With a length equal to the radius the side has no height; the check then drops the point
    // that would repeat the end of the arc.
    cadcam::AddPointIfDistinct(lines, {radius, length});
    cadcam::AddPointIfDistinct(lines, {0.0, length});
    profile.AppendContour(cadcam::PolyLineToContour(lines));
    return profile;
}

} // namespace

template <class T>
class kxGenericToolToShapesConverter::SolidDefinitionToShapesConverter : public cadcam::kxPartialSolidVisitor<double>
{
public:
    explicit SolidDefinitionToShapesConverter(const cadcam::kxMatrix<double, 4, 4>& placement) : m_placement(placement)
    {
    }

    ListPointer<T> GetResult() const { return m_result; }

    using kxPartialSolidVisitor::Visit;
    void Visit(const cadcam::kxMeshSolidDefinition<double>& solid) override { AddMesh(solid); }
    void Visit(const cadcam::kxExtrudedSolidDefinition<double>& solid) override { AddMesh(solid); }
    void Visit(const cadcam::kxWireSolidDefinition<double>& wire) override
    {
        Visit(cadcam::kxRevolvedSolidDefinition<double>(MakeWireProfile(wire), wire.GetUnits()));
    }
    void Visit(const cadcam::kxRevolvedSolidDefinition<double>& solid) override
    {
        cc::kxPrimitiveVector primitives = cc::ConvertSolid(solid, {solid.GetUnits(), tolerance}, 0.0);
        primitives.SimplifyTruncatedPrimitives();
        // The shapes collect in a list of their own, so when a primitive fails halfway, those made
        // before it are dropped and don't stand beside the mesh in the result.
        cadcam::kx3dShapeList<T> shapes;
        try
        {
            cc::PrimitivesToShapes(shapes, primitives);
        }
        catch (const misc::kxException&)
        {
            return AddMesh(solid); // one of the primitives has no shape
        }
        for (const auto& shape : shapes)
            m_result->Add(cadcam::kx3dObjectTransformation::Transform(*shape, m_placement));
    }

private:
    void VisitOther(cadcam::SolidKind kind) override { cadcam::ThrowUnhandledSolid(kind); }

    void AddMesh(const cadcam::kxSolidDefinition<double>& solid)
    {
        m_result->Add(misc::kxAutoPointer<cadcam::kxTMesh<T>>(new cadcam::kxTMesh<T>(
            cadcam::CreatePlacedPartMesh(solid, solid.GetUnits(), m_placement, T(0), T(tolerance)))));
    }

    cadcam::kxMatrix<T, 4, 4> m_placement;
    ListPointer<T> m_result{new cadcam::kx3dShapeList<T>};
};

template <class T>
auto kxGenericToolToShapesConverter::ConvertSolidDefinition(const cadcam::kxSolidDefinition<double>& solid,
                                                            const cadcam::kxMatrix<double, 4, 4>& placement)
    -> ListPointer<T>
{
    SolidDefinitionToShapesConverter<T> converter(placement);
    solid.AcceptVisitor(converter);
    return converter.GetResult();
}

template <class T>
void kxGenericToolToShapesConverter::Convert(const cadcam::kxGenericTool& tool,
                                             std::span<cadcam::kx3dShapeList<T>, listCount> lists)
{
    const auto convert = [&](const auto& parts, ListIndex index)
    {
        // The solid is fetched in the tool's units, since nothing after this step converts the
        // shapes.
        for (const auto& [part, placement] : parts)
            lists[index].Append(*ConvertSolidDefinition<T>(*part->GetSolidIn(tool.GetUnits()), *placement));
    };
    convert(tool.GetCuttingParts(), cuttingParts);
    convert(tool.GetNonCuttingParts(), nonCuttingParts);
    convert(tool.GetArbors(), arbors);
    convert(tool.GetHolders(), holders);
}

// The templates are defined here and not in the header, so a coordinate type links only if it is
// instantiated below; another one needs a line of its own.
#define KX_INSTANTIATE(T)                                                                                              \
    template void kxGenericToolToShapesConverter::Convert<T>(const cadcam::kxGenericTool&,                             \
                                                             std::span<cadcam::kx3dShapeList<T>, listCount>);          \
    template auto kxGenericToolToShapesConverter::ConvertSolidDefinition<T>(const cadcam::kxSolidDefinition<double>&,  \
                                                                            const cadcam::kxMatrix<double, 4, 4>&)     \
        ->ListPointer<T>;
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE
