#include "cadcam/toolmesh/kxSpeedShapeToolMeshCreator.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/mesh/MeshCleanUp.h"
#include "cadcam/toolmesh/ToolPartMeshes.h"
#include "cadcam/tools/PartBases.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{

constexpr double degree = measures::radiansPerDegree<double>;
constexpr double mostPoints = 1e6;

/// The outline of a cross-section, counter-clockwise from the middle of its top when seen from +x.
template <class T>
using Section = std::vector<kxTPoint3d<T>>;

/// How far from the middle the centre of the corner is that touches the flank, at a height and without the inset.
double GetCornerCenter(const kxSpeedShapeParameters& shape, double height)
{
    const double angle = shape.flankAngle * degree;
    return shape.width / 2 + height * std::tan(angle) - shape.cornerRadius / std::cos(angle);
}

/// The body ends where its two corners meet, or where the flanks have turned by a right angle.
double GetLength(const kxSpeedShapeParameters& shape)
{
    const double flat = GetCornerCenter(shape, shape.cornerRadius);
    double length = shape.flankRadius;
    if (flat > 0 && flat < shape.flankRadius)
        length = std::sqrt(flat * (2 * shape.flankRadius - flat));
    return std::min(shape.maxLength, length);
}

/// Of a part of a circle, in radians. Without a tolerance they are as long as a drawing takes them.
double CountChords(double radius, double angle, double tolerance)
{
    constexpr double usual = degree;
    if (!(radius > 0 && angle > 0))
        return 0;
    const double step = 2 * std::acos(std::clamp(1 - tolerance / radius, 0.0, 1.0));
    return std::ceil(angle / (step > 0 ? step : usual));
}

template <class T>
Section<T> BuildSection(const kxSpeedShapeParameters& shape, double x, int arcSteps)
{
    const double r = shape.cornerRadius;
    const double rise = -x * std::tan(shape.riseAngle * degree);
    const double inset = shape.flankRadius - std::sqrt(std::max(0.0, shape.flankRadius * shape.flankRadius - x * x));
    const double centerZ = r + rise;
    const double centerY = GetCornerCenter(shape, centerZ) - inset;
    // Without a flat bottom the two corners would start in one point.
    const double firstAngle = GetCornerCenter(shape, r) < 5e-7 ? 1e-5 : 0;

    Section<T> right;
    for (int i = 0; i <= arcSteps && arcSteps > 0; ++i)
    {
        const double angle = i == 0 ? firstAngle : i * (90 - shape.flankAngle) * degree / arcSteps;
        right.emplace_back(T(x), T(centerY + r * std::sin(angle)), T(centerZ - r * std::cos(angle)));
    }
    if (right.empty())
        right.emplace_back(T(x), T(centerY), T(centerZ));
    right.emplace_back(T(x), T(shape.width / 2 + shape.height * std::tan(shape.flankAngle * degree) - inset),
                       T(shape.height));

    Section<T> section{{T(x), 0, T(shape.height)}};
    for (auto point = right.rbegin(); point != right.rend(); ++point)
        section.emplace_back(point->x, -point->y, point->z);
    section.insert(section.end(), right.begin(), right.end());
    return section;
}

template <class T>
void AddTriangle(kxMeshArrays<T>& arrays, const kxTPoint3d<T>& a, const kxTPoint3d<T>& b, const kxTPoint3d<T>& c)
{
    AddMeshTriangleIfValid(arrays, a, b, c, {});
}

template <class T>
void AddCap(kxMeshArrays<T>& arrays, const Section<T>& section)
{
    for (std::size_t i = 2; i < section.size(); ++i)
        AddTriangle(arrays, section[0], section[i - 1], section[i]);
}

/// The diagonals of the two halves mirror each other.
template <class T>
void StitchSections(kxMeshArrays<T>& arrays, const Section<T>& front, const Section<T>& back)
{
    for (std::size_t i = 0; i < front.size(); ++i)
    {
        const std::size_t next = (i + 1) % front.size();
        const bool isLeft = i < front.size() / 2;
        AddTriangle(arrays, front[i], back[i], isLeft ? front[next] : back[next]);
        AddTriangle(arrays, isLeft ? back[i] : front[i], back[next], front[next]);
    }
}

template <class T>
kxMeshArrays<T> Sweep(const kxSpeedShapeParameters& shape, SpeedShapeMeshMode mode, double tolerance)
{
    // Even steps along the curve of the flanks are the shorter along the body the more that has turned.
    const double turn = std::asin(std::clamp(GetLength(shape) / shape.flankRadius, 0.0, 1.0));
    const double steps = CountChords(shape.flankRadius, turn, tolerance);
    const double arcSteps = CountChords(shape.cornerRadius, (90 - shape.flankAngle) * degree, tolerance);
    if (!(steps * (2 * arcSteps + 5) <= mostPoints))
        throw misc::kxException(0, L"kxSpeedShapeToolMeshCreator: too many verts");

    kxMeshArrays<T> arrays;
    Section<T> section = BuildSection<T>(shape, 0, int(arcSteps));
    AddCap(arrays, section);
    if (mode == SpeedShapeMeshMode::Face)
        return arrays;
    for (int step = 1; step <= steps; ++step)
    {
        const double x = -shape.flankRadius * std::sin(turn * (step / steps));
        Section<T> next = BuildSection<T>(shape, x, int(arcSteps));
        StitchSections(arrays, section, next);
        section = std::move(next);
    }
    std::reverse(section.begin() + 1, section.end());
    AddCap(arrays, section);
    return arrays;
}

} // namespace

template <class T>
misc::kxAutoPointer<kxTMesh<T>> kxSpeedShapeToolMeshCreator<T>::GetMesh()
{
    const measures::Units units = m_tool.GetUnits();
    misc::kxAutoPointer<kxTMesh<T>> mesh(new kxTMesh<T>(units));
    if (m_partMask & CUTTING_PART)
    {
        mesh->AssignUnified(Sweep<T>(m_tool.GetParameters(), m_mode, m_tolerance));
        RemoveTrianglesWithoutArea(*mesh);
        ComputeFaceNormals(*mesh);
    }
    const auto add = [&](const auto& part, double base)
    {
        if (m_partMask & part.flag)
            mesh->Merge(CreatePlacedPartMesh<T>(*part.GetSolidDefinition(), units,
                                                MakeTranslationMatrix<T>({0, 0, T(base)}), 0, m_tolerance));
    };
    add(m_tool.GetArbor(), GetArborBase(m_tool));
    add(m_tool.GetHolder(), GetHolderBase(m_tool));
    return mesh;
}

template class kxSpeedShapeToolMeshCreator<float>;
template class kxSpeedShapeToolMeshCreator<double>;

} // namespace cadcam
