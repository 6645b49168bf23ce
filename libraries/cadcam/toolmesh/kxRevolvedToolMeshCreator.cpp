#include "cadcam/toolmesh/kxRevolvedToolMeshCreator.h"

#include "cadcam/approximations/kxRevolvedToolApproximationCreator.h"
#include "cadcam/approximations/kxtoolapproximationException.h"
#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/mesh/PointTextFile.h"
#include "cadcam/toolmesh/RevolveProfile.h"
#include "cadcam/toolmesh/ToolPartMeshes.h"
#include "cadcam/tools/revolved/kxRevolvedTool.h"
#include "cadcam/transform/kxRevolveProfileSrv.h"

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
                                                        std::uint32_t partMask)
    : m_tolerance(tolerance), m_otherParts(tool.GetUnits())
{
    const auto approximation = StrictApproximationCreator(tolerance, offset).Create(tool);
    kx2dPolyLine<double> profile;
    m_profile = ToRevolveProfile<T>(approximation->GetProfilePolyline(profile, SelectToolParts(partMask), tolerance));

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

template <class T>
auto kxRevolvedToolMeshCreator<T>::GetMesh(bool flip) const -> MeshPointer
{
    MeshPointer revolved = RevolveToolProfile(m_profile, m_tolerance, m_otherParts.GetUnits(), flip);
    if (m_otherParts.GetTriangleCount() == 0)
        return revolved;
    MeshPointer mesh(new kxTMesh<T>(m_otherParts));
    mesh->Merge(*revolved);
    return mesh;
}

template <class T>
std::vector<kx3dPolyLine<T>> kxRevolvedToolMeshCreator<T>::GetSilhouettes() const
{
    if (m_profile.GetPoints().size() < 2)
        return {};
    return kxRevolveProfileSrv<T>(m_tolerance).RevolveToPolyLines(m_profile, true, RevolutionAxis::Z, true);
}

template <class T>
void kxRevolvedToolMeshCreator<T>::WriteProfile(const misc::kxstring& path) const
{
    WritePolyLineToTextFile(m_profile, path);
}

template class kxRevolvedToolMeshCreator<float>;
template class kxRevolvedToolMeshCreator<double>;

} // namespace cadcam
