/*
 * Sends a solid to a visitor whose overload for that kind builds the offset solid and leaves it in
 * m_result, from where Offset fetches it. Revolved and extruded solids are offset through their
 * plane contours, wires by their diameter, and meshes by functions looked up in a library loaded
 * at run time. An overload that can't handle its solid throws, so m_result is set only on success.
 */
#include "cc/convert/generic/kxSolidDefinitionOffsetter.h"

#include "cadcam/approximations/ToolProfileOffset.h"
#include "cadcam/contours/repair/ContourRepair.h"
#include "cadcam/mesh/decimation/kxMeshDecimator.h"
#include "cadcam/profiles/kxRevolvedProfileValidation.h"
#include "cadcam/toolmesh/ExtrudedSolidMesh.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/toolparts/solids/kxWireSolidDefinition.h"
#include "cadcam/transform/kx2dContourTransformationVisitor.h"
#include "cadcam/volumex/kxVolumexLibrary.h"
#include "cadcam/volumex/kxVolumexMeshOffsetter.h"
#include "cc/convert/offset/kxProfileOffsetter.h"
#include "misc/errors/kxException.h"
#include "misc/files/DynamicLibrary.h"
#include "platform/Messages.h"

#include <algorithm>
#include <cmath>
#include <memory>

namespace
{

using Visitor = kxSolidDefinitionOffsetter::kxSolidDefinitionOffsetterVisitor;
using SolidPointer = kxSolidDefinitionOffsetter::SolidPointer;
using cadcam::kxVolumexMeshOffsetter;
using Contour = cadcam::kx2dContour<double>;

// Serves as the widest gap that is closed in an outline and also as the offset above which a prism
// counts as growing.
constexpr double largestGap = 1e-6f;
constexpr float finestMeshTolerance = 0.01f;
constexpr float meshToleranceScale = 60.0f;

void Tell(const std::wstring& text, const wchar_t* function = L"Visit")
{
    platform::WriteDebugOutput(std::wstring(L"kxSolidDefinitionOffsetter::kxSolidDefinitionOffsetterVisitor::") +
                               function + L":\t" + text + L"\n");
}

// The contour comes by value, since closing gaps changes it. The result can hold several outlines
// or none, so callers have to loop over it.
std::vector<Contour> OffsetOutline(Contour contour, double offset)
{
    if (contour.GetElements().empty())
        return {};
    if (!contour.IsContinuous(0.0))
        cadcam::kx2dContourUtils::CloseSmallGaps(contour, largestGap);
    return cadcam::OffsetProfileContour(contour, offset);
}

// A failed lookup ends as the error for an unhandled mesh. The handler has no return value and
// relies on ThrowUnhandledSolid to leave by an exception.
template <class Function>
Function* FindEntryPoint(misc::kxModule library, const char* name)
try
{
    return reinterpret_cast<Function*>(misc::GetDynamicLibrarySymbol(library, name));
}
catch (const misc::kxException&)
{
    Tell(L"ERROR: could not retrieve volumex mesh offsetter interface !!", L"OffsetMeshByVolumexMeshOffsetter");
    cadcam::ThrowUnhandledSolid(cadcam::SolidKind::Mesh);
}

} // namespace

SolidPointer kxSolidDefinitionOffsetter::Offset(const cadcam::kxSolidDefinition<double>& solid, double offset,
                                                double tolerance)
{
    Visitor visitor(offset, tolerance);
    solid.AcceptVisitor(visitor);
    return visitor.GetResult();
}

void Visitor::Visit(const cadcam::kxRevolvedSolidDefinition<double>& solid)
{
    Tell(L"kxRevolvedSolidDefinition ...");
    const Contour& profile = solid.GetProfile();
    Contour result;
    // Lines are extended only for a profile without the slightest gap; any gap leads to the
    // fallback, which takes the offset with the opposite sign. An empty profile goes neither way
    // and gives a revolved solid with an empty profile.
    if (!profile.GetElements().empty() && profile.IsContinuous(0.0))
    {
        Tell(L"-> cc::kxProfileOffsetter::OffsetByExtendingLines ...");
        cc::kxProfileOffsetter::OffsetByExtendingLines(profile, m_offset, result, m_tolerance);
    }
    else if (!profile.GetElements().empty())
    {
        Tell(L"-> FALLBACK: cadcam::kxRevolvedToolApproximationHelpers::BuildOffsetPartContour ...");
        result = cadcam::OffsetToolProfile(profile, m_tolerance, -m_offset, false);
    }
    m_result = SolidPointer(new cadcam::kxRevolvedSolidDefinition<double>(result, solid.GetUnits()));
}

/// Both ends move along the extrusion. The walls of a slanted prism are closer together than its outline shows.
void Visitor::Visit(const cadcam::kxExtrudedSolidDefinition<double>& solid)
{
    Tell(L"kxExtrudedSolidDefinition ...");
    const cadcam::kxTPoint3d<double>& extrusion = solid.Get3dPointMember().GetPoint();
    // The share of the extrusion by which each end has to move for its plane to shift by the
    // offset. Extrusion (6, 0, 8) and offset 1 give 0.125, so the outline widens by 0.125 * 10 =
    // 1.25 and starts 0.75 further back in x, and the extrusion grows by the factor 1.25 to (7.5,
    // 0, 10). With z = 0 the division is impossible; such a solid keeps its extrusion and only
    // widens.
    const double share = extrusion.z == 0.0 ? 0.0 : m_offset / std::abs(extrusion.z);
    const double widening = extrusion.z == 0.0 ? m_offset : share * extrusion.Length();
    cadcam::kxMatrix<double, 3, 3> shift;
    shift(0, 2) = -share * extrusion.x;
    shift(1, 2) = -share * extrusion.y;

    const auto& source = solid.GetProfileData();
    cadcam::kxExtrudedSolidDefinition<double>::ContourData data;
    // The base moves against the extrusion: from plane 5 with offset 1 it goes to 4 if the prism
    // rises and to 6 if it hangs down.
    data.planeOffset = source.planeOffset - (extrusion.z < 0.0 ? -m_offset : m_offset);
    data.direction = source.direction;
    // Twice the share, as both ends move. With z = 10 and offset -5 the factor is 0: the ends
    // meet, no outline is kept, and the result is a solid without profiles, not an error.
    const double factor = 1.0 + 2.0 * share;
    for (const Contour& contour : source.profiles)
        for (const Contour& outline : OffsetOutline(contour, widening))
        {
            // Every contour is a prism of its own, so a hollow that growing shuts in is filled.
            const bool isHollow = m_offset > largestGap && cadcam::kxRevolvedProfileValidation::IsClockwise(outline);
            if (factor > 0.0 && !isHollow)
                data.profiles.push_back(
                    cadcam::kx2dContourTransformationVisitor<double>::TransformContour(outline, shift));
        }
    m_result = SolidPointer(new cadcam::kxExtrudedSolidDefinition<double>(
        data, cadcam::kx3dPoint<double>(std::max(factor, 0.0) * extrusion), solid.GetUnits()));
}

void Visitor::Visit(const cadcam::kxWireSolidDefinition<double>& wire)
{
    Tell(L"kxWireSolidDefinition ...");
    const double diameter = wire.GetDiameter() - 2.0 * m_offset;
    // Written as a negation so that NaN is refused along with zero and negative values.
    if (!(diameter > 0.0))
        cadcam::ThrowUnhandledSolid(cadcam::SolidKind::Wire);
    if (!wire.IsInfinite())
    {
        Tell(L"WARNING: wireSolidDefinition - offset wire length & start POSITION must be adapted !!");
        if (!(wire.GetLength() > 0.0))
            cadcam::ThrowUnhandledSolid(cadcam::SolidKind::Wire);
    }
    Tell(L"WARNING: wireSolidDefinition offsetting NOT yet tested !!");
    m_result = SolidPointer(
        new cadcam::kxWireSolidDefinition<double>(diameter, wire.GetLength(), wire.GetUnits(), wire.IsInfinite()));
}

void Visitor::Visit(const cadcam::kxMeshSolidDefinition<double>& solid)
{
    Tell(L"kxMeshSolidDefinition ...");
    const auto mesh = OffsetMeshByVolumexMeshOffsetter(solid.GetMesh(), m_offset, m_tolerance);
    if (!mesh)
        Tell(L"WARNING: meshSolidDefinition could NOT be offset (original mesh is used) !!");
    m_result = mesh ? SolidPointer(new cadcam::kxMeshSolidDefinition<double>(mesh)) : solid.Clone();
}

void Visitor::Visit(const cadcam::kxContourTurningSolidDefinition<double>&)
{
    Tell(L"kxContourTurningSolidDefinition ...");
    Tell(L"WARNING: kxContourTurningSolidDefinition offsetting NOT yet implemented !!");
    cadcam::ThrowUnhandledSolid(cadcam::SolidKind::ContourTurning);
}

void Visitor::Visit(const cadcam::kxTurningSolidDefinition<double>&)
{
    Tell(L"kxTurningSolidDefinition ...");
    Tell(L"WARNING: kxTurningSolidDefinition offsetting NOT yet implemented !!");
    cadcam::ThrowUnhandledSolid(cadcam::SolidKind::Turning);
}

void Visitor::Visit(const cadcam::kxSolidDefinition<double>&)
{
    Tell(L"kxSolidDefinition (base class!!)");
    cadcam::ThrowUnhandledSolid(cadcam::SolidKind::Unknown);
}

/// The library stays loaded: an exception that it throws needs its code to the last.
misc::kxAutoPointer<cadcam::kxTMesh<double>>
Visitor::OffsetMeshByVolumexMeshOffsetter(const cadcam::kxTMesh<double>& mesh, double offset, double tolerance)
{
    const misc::kxModule library = misc::TryLoadDynamicLibrary(cadcam::kxVolumexLibrary::standardName);
    if (!library)
    {
        Tell(L"WARNING: offsetting NOT possible (kxVolumex lib not available) !!", L"OffsetMeshByVolumexMeshOffsetter");
        return {};
    }
    // Both functions are looked up before anything is created, so a library that lacks the second
    // one can't leave behind an object that nobody can release.
    auto* const create = FindEntryPoint<kxVolumexMeshOffsetter*()>(library, "CreateMeshOffsetter");
    auto* const release = FindEntryPoint<void(kxVolumexMeshOffsetter*)>(library, "FreeMeshOffsetter");

    const kxVolumexMeshOffsetter::MeshPointer source(new cadcam::kxTMesh<float>(mesh.GetUnits()));
    cadcam::CopyMeshData(mesh, *source);
    // The library gets no tolerance below 0.01: a requested 0.001 becomes 0.01, with a scaled
    // tolerance of 0.6, while 0.05 stays and gives 3.
    const float effectiveTolerance = std::max(static_cast<float>(tolerance), finestMeshTolerance);
    // What the library creates goes back through its own release function, also when one of the
    // calls below throws.
    std::unique_ptr<kxVolumexMeshOffsetter, decltype(release)> offsetter(create(), release);
    if (!offsetter)
        misc::ThrowNullPointerAccess();
    // The offsetter gets the address of the local pointer; source is declared before offsetter and
    // so outlives it.
    offsetter->SetMesh(&source);
    offsetter->SetOffset(static_cast<float>(offset));
    offsetter->SetScaledTolerance(meshToleranceScale * effectiveTolerance);
    offsetter->SetTolerance(effectiveTolerance);
    offsetter->SetIntegerOption(1);
    offsetter->SetFlag(true);
    const kxVolumexMeshOffsetter::MeshPointer moved = offsetter->GetOffsetMesh();
    offsetter.reset();

    // Works on the float mesh before it is copied back to double, and with the caller's own
    // tolerance, not the raised one.
    OpenMeshUtils::kxMeshDecimator::DecimateMesh(*moved, static_cast<float>(tolerance), true, {});
    misc::kxAutoPointer<cadcam::kxTMesh<double>> result(new cadcam::kxTMesh<double>(mesh.GetUnits()));
    cadcam::CopyMeshData(*moved, *result);
    return result;
}

misc::kxAutoPointer<Contour> Visitor::OffsetExtrudedContour(const Contour& contour, double offset)
{
    misc::kxAutoPointer<Contour> result(new Contour);
    for (const Contour& outline : OffsetOutline(contour, offset))
        result->AppendContour(outline);
    return result;
}
