#include "cc/primitives/kxPrimitiveVector.h"

#include "cc/primitives/kxCollCone.h"
#include "cc/primitives/kxCollCylinder.h"
#include "cc/primitives/kxCollSphere.h"

#include <algorithm>
#include <cmath>

namespace cc
{

namespace
{

constexpr double equalRadii = 1e-6;

} // namespace

kxPrimitiveVector::kxPrimitiveVector(const kxPrimitiveVector& other) : kxPrimitiveVector(other.m_tolerance)
{
    Combine(other);
}

kxPrimitiveVector& kxPrimitiveVector::operator=(kxPrimitiveVector other) noexcept
{
    m_primitives.swap(other.m_primitives);
    m_tolerance = other.m_tolerance;
    return *this;
}

void kxPrimitiveVector::Combine(const kxPrimitiveVector& other)
{
    if (!(m_tolerance == other.m_tolerance))
        throw misc::kxException(0, L"Combining geometries of different tolerances");
    Primitives clones;
    for (const auto& primitive : other)
        clones.push_back(primitive->Clone());
    std::ranges::move(clones, std::back_inserter(m_primitives));
}

void kxPrimitiveVector::SetPosition(const kxFrame& frame)
{
    for (const auto& primitive : m_primitives)
        primitive->SetPosition(frame);
}

void kxPrimitiveVector::SetMotion(const kxFrameMove& move)
{
    for (const auto& primitive : m_primitives)
        primitive->SetMotion(move);
}

kxPrimitiveVector::Primitives::const_iterator kxPrimitiveVector::FindLowest() const
{
    return std::ranges::min_element(m_primitives, {},
                                    [](const auto& primitive) { return primitive->GetBottomHeight(); });
}

kxCollPrimitiveGeo* kxPrimitiveVector::GetLowestPrimitive() const
{
    return m_primitives.empty() ? nullptr : FindLowest()->get();
}

kxCollPrimitiveGeo* kxPrimitiveVector::GetHighestPrimitive() const
{
    kxCollPrimitiveGeo* highest = nullptr;
    for (const auto& primitive : m_primitives)
        if (!highest || primitive->GetTopHeight() > highest->GetTopHeight() + 1e-12)
            highest = primitive.get();
    return highest;
}

void kxPrimitiveVector::RemoveLowestPrimitive()
{
    if (!m_primitives.empty())
        m_primitives.erase(FindLowest());
}

void kxPrimitiveVector::AddCylinder(double radius, double height, double axialPosition, std::uint32_t mode)
{
    Add(std::make_unique<kxCollCylinder>(axialPosition, radius, height, mode, m_tolerance));
}

void kxPrimitiveVector::AddCone(double bottomRadius, double topRadius, double height, double axialPosition,
                                std::uint32_t mode)
{
    if (std::abs(topRadius - bottomRadius) < equalRadii)
        AddCylinder(std::max(bottomRadius, topRadius), height, axialPosition, mode);
    else
        Add(std::make_unique<kxCollCone>(axialPosition, bottomRadius, topRadius, height, mode, m_tolerance));
}

void kxPrimitiveVector::AddSphere(double radius, double axialPosition)
{
    Add(std::make_unique<kxCollSphere>(axialPosition, radius, m_tolerance));
}

bool IsDegenerateTorus(double outerRadius, double cornerRadius)
{
    if (outerRadius - cornerRadius >= equalRadii)
        return false;
    if (std::abs(outerRadius - cornerRadius) < equalRadii)
        return true;
    throw CollCoreException(kxcollCoreException::toolDefinedWrong, L"torus majorRad == 0");
}

} // namespace cc
