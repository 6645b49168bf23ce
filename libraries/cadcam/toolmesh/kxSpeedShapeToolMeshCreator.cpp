#include "cadcam/toolmesh/kxSpeedShapeToolMeshCreator.h"

#include "cadcam/mesh/MeshCleanUp.h"
#include "misc/errors/kxException.h"
#include "misc/units/Angles.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{

constexpr double degree = measures::radiansPerDegree<double>;
constexpr double cornerChord = 0.05;
constexpr double fewestSteps = 10;
constexpr double mostPoints = 1e6;

/// The outline of a cross-section, counter-clockwise from the middle of its top when seen from +x.
template <class T>
using Section = std::vector<kxTPoint3d<T>>;

/// The body ends where its two corners meet, or where the flanks have turned by a right angle.
double GetLength(const kxSpeedShapeParameters& shape)
{
    const double flat = shape.width / 2 - shape.cornerRadius;
    double length = shape.flankRadius;
    if (flat > 0 && flat < shape.flankRadius)
        length = std::sqrt(flat * (2 * shape.flankRadius - flat));
    return std::min(shape.maxLength, length);
}

template <class T>
Section<T> BuildSection(const kxSpeedShapeParameters& shape, double x, int arcSteps)
{
    const double r = shape.cornerRadius;
    const double flare = std::tan(shape.flankAngle * degree);
    const double rise = -x * std::tan(shape.riseAngle * degree);
    const double inset = shape.flankRadius - std::sqrt(std::max(0.0, shape.flankRadius * shape.flankRadius - x * x));
    const double centerY = shape.width / 2 - r - inset + flare * rise;
    const double centerZ = r + rise;
    // Without a flat bottom the two corners would start in one point.
    const double firstAngle = shape.width - 2 * r < 1e-6 ? 1e-5 : 0;

    Section<T> right;
    for (int i = 0; i <= arcSteps && arcSteps > 0; ++i)
    {
        const double angle = i == 0 ? firstAngle : i * (90 - shape.flankAngle) * degree / arcSteps;
        right.emplace_back(T(x), T(centerY + r * std::sin(angle)), T(centerZ - r * std::cos(angle)));
    }
    if (right.empty())
        right.emplace_back(T(x), T(centerY), T(centerZ));
    right.emplace_back(T(x), T(shape.width / 2 + shape.height * flare - inset), T(shape.height));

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
kxMeshArrays<T> Sweep(const kxSpeedShapeParameters& shape, SpeedShapeMeshMode mode)
{
    const double length = GetLength(shape);
    const double steps = std::floor(std::max(length, fewestSteps));
    const double arcSteps =
        std::floor(std::max((90 - shape.flankAngle) * degree * shape.cornerRadius / cornerChord, 0.0) + 0.5);
    if (!(steps * (2 * arcSteps + 5) <= mostPoints))
        throw misc::kxException(0, L"kxSpeedShapeToolMeshCreator: too many verts");

    kxMeshArrays<T> arrays;
    Section<T> section = BuildSection<T>(shape, 0, int(arcSteps));
    AddCap(arrays, section);
    if (mode == SpeedShapeMeshMode::Face)
        return arrays;
    for (int step = 1; step <= steps; ++step)
    {
        Section<T> next = BuildSection<T>(shape, -length * (step / steps), int(arcSteps));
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
    misc::kxAutoPointer<kxTMesh<T>> mesh(new kxTMesh<T>(m_units));
    if (m_partMask & CUTTING_PART)
    {
        mesh->AssignUnified(Sweep<T>(m_shape, m_mode));
        RemoveTrianglesWithoutArea(*mesh);
        ComputeFaceNormals(*mesh);
    }
    return mesh;
}

template class kxSpeedShapeToolMeshCreator<float>;
template class kxSpeedShapeToolMeshCreator<double>;

} // namespace cadcam
