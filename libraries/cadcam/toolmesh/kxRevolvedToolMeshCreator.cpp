/*
 * Reduces a revolved tool to polylines once, in the constructor, and revolves them on request. The
 * tool is approximated in double, and each contour of its selected bodies becomes one profile in
 * T. An arbor or holder of another kind goes into m_otherParts as a finished mesh. The other
 * methods only read these two stores, so they can be called in any order and repeatedly.
 */
#include "cadcam/toolmesh/kxRevolvedToolMeshCreator.h"

#include "cadcam/approximations/ToolProfileOffset.h"
#include "cadcam/approximations/kxRevolvedToolApproximationCreator.h"
#include "cadcam/approximations/kxtoolapproximationException.h"
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/mesh/PointTextFile.h"
#include "cadcam/polylines/kx2dGeometryPolygonizer.h"
#include "cadcam/toolmesh/RevolveProfile.h"
#include "cadcam/toolmesh/ToolPartMeshes.h"
#include "cadcam/tools/revolved/kxRevolvedTool.h"
#include "cadcam/transform/kxRevolveProfileSrv.h"
#include "misc/errors/kxcadcamException.h"

#include <algorithm>
#include <iterator>

namespace cadcam
{

namespace
{

/// Makes an approximation, or throws.
class StrictApproximationCreator : public kxRevolvedToolApproximationCreator<double>
{
public:
    using kxRevolvedToolApproximationCreator::kxRevolvedToolApproximationCreator;

    Result Create(const kxTool& tool)
    {
        tool.AcceptVisitor(*this);
        // The visit may end without an approximation. Default then throws, so the caller can use
        // the result without a null check.
        if (!GetApproximation())
            Default(tool);
        return GetApproximation();
    }

private:
    void Visit(const kxGenericExtrudedTool&) override
    {
        throw kxtoolapproximationException(kxtoolapproximationException::unhandledGenericExtrudedTool);
    }
    void Default(const kxTool&) override { throw misc::kxException(0, L"kxRevolvedToolMeshCreator: Not implemented!"); }
};

} // namespace

template <class T>
kxRevolvedToolMeshCreator<T>::kxRevolvedToolMeshCreator(const kxRevolvedTool& tool, T tolerance, T offset,
                                                        std::uint32_t partMask, ToolShrinking shrinking)
    : m_tolerance(tolerance), m_otherParts(tool.GetUnits())
{
    // The rings of a generic tool are joined before they shrink: afterwards there are slits between them.
    const bool isBody = shrinking == ToolShrinking::AsBody || tool.GetType() == ToolType::GenericRevolved;
    // The offset is applied once: here, or to each body by OffsetToolBody when isBody is set.
    // Passing it in both places would shrink the tool twice, by 0.2 for an offset of 0.1.
    const auto approximation = StrictApproximationCreator(tolerance, isBody ? 0 : offset).Create(tool);
    for (const kx2dContour<double>& body : approximation->GetBodies(SelectToolParts(partMask)))
        for (const kx2dContour<double>& profile : isBody ? OffsetToolBody(body, tolerance, offset) : std::vector{body})
            m_profiles.push_back(ToRevolveProfile<T>(kx2dGeometryPolygonizer<double>::ToPolyLine(profile, tolerance)));

    // A revolved arbor or holder is skipped because the profiles cover it already. The base
    // heights come from the approximation, not from the tool, and these parts take the offset too.
    const auto addUnlessRevolved = [&](const auto& part, double base)
    {
        const kxSolidDefinition<double>& solid = *part.GetSolidDefinition();
        if ((partMask & part.flag) != 0 && solid.GetKind() != SolidKind::Revolved)
            m_otherParts.Merge(CreatePlacedPartMesh(solid, tool.GetUnits(), MakeTranslationMatrix<T>({0, 0, T(base)}),
                                                    offset, tolerance));
    };
    addUnlessRevolved(tool.GetHolder(), approximation->GetHolderBase());
    addUnlessRevolved(tool.GetArbor(), approximation->GetArborBase());
}

// Flip reaches the revolved surfaces only; the other parts keep their orientation. Without
// profiles the result is a copy of those parts, which may be empty.
template <class T>
auto kxRevolvedToolMeshCreator<T>::GetMesh(bool flip) const -> MeshPointer
{
    MeshPointer mesh(new kxTMesh<T>(m_otherParts));
    for (const kx3dPolyLine<T>& profile : m_profiles)
    {
        const MeshPointer revolved = RevolveToolProfile(profile, m_tolerance, mesh->GetUnits(), flip);
        if (mesh->GetTriangleCount() == 0)
            mesh = revolved;
        else
            mesh->Merge(*revolved);
    }
    return mesh;
}

template <class T>
kx3dPolyLine<T> kxRevolvedToolMeshCreator<T>::GetProfile() const
{
    // No profile at all isn't an error and gives an empty polyline; only several are refused.
    // GetMesh and GetSilhouettes accept any number.
    if (m_profiles.size() > 1)
        throw kxcadcamException(kxcadcamException::cannotConnectContours);
    return m_profiles.empty() ? kx3dPolyLine<T>() : m_profiles.front();
}

template <class T>
std::vector<kx3dPolyLine<T>> kxRevolvedToolMeshCreator<T>::GetSilhouettes() const
{
    std::vector<kx3dPolyLine<T>> silhouettes;
    // A single point has no line to revolve. The parts in m_otherParts add no silhouettes.
    for (const kx3dPolyLine<T>& profile : m_profiles)
        if (profile.GetPoints().size() >= 2)
            std::ranges::move(
                kxRevolveProfileSrv<T>(m_tolerance).RevolveToPolyLines(profile, true, RevolutionAxis::Z, true),
                std::back_inserter(silhouettes));
    return silhouettes;
}

template <class T>
void kxRevolvedToolMeshCreator<T>::WriteProfile(const misc::kxstring& path) const
{
    WritePolyLineToTextFile(GetProfile(), path);
}

template class kxRevolvedToolMeshCreator<float>;
template class kxRevolvedToolMeshCreator<double>;

} // namespace cadcam
