#pragma once

#include "cadcam/geometry/shapes/kx3dShapeList.h"
#include "cc/primitives/kxPrimitiveVector.h"

namespace cc
{

class kxCollTool;
struct kxCollToolPart;

/// Turns cylinders, cones, balls and tori into solid shapes, each where its primitive stands. Throws misc::kxException
/// for all other kinds; what was appended before stays.
template <class T>
class kxCollGeoAdapterVisitor : public kxCollPrimitiveGeoConstVisitor
{
public:
    /// The list stays the caller's.
    explicit kxCollGeoAdapterVisitor(cadcam::kx3dShapeList<T>* target) : m_target(target) {}

    void Visit(const kxCollCylinder& cylinder) override;
    void Visit(const kxCollCone& cone) override;
    void Visit(const kxCollSphere& sphere) override;
    void Visit(const kxCollTorus& torus) override;

    void Visit(const kxCollMesh&) override { Refuse(L"mesh"); }
    void Visit(const CollisionHollowGeometry&) override { Refuse(L"hollow geometry"); }
    void Visit(const kxCollTruncatedBarrelAdvanced&) override { Refuse(L"truncated barrel advance"); }
    void Visit(const kxCollTruncatedBarrel&) override { Refuse(L"truncated barrel"); }
    void Visit(const kxCollTruncatedTorus&) override { Refuse(L"truncated torus"); }
    void Visit(const kxCollTruncatedSphere&) override { Refuse(L"truncated shpere"); }
    void Visit(const kxCollLens&) override { Refuse(L"lens"); }
    void Visit(const kxCollBarrelAdvanced&) override { Refuse(L"barrel advanced"); }
    void Visit(const kxCollBarrel&) override { Refuse(L"barrel"); }
    void Visit(const kxCollPrimitiveGeo&) override { Refuse(L"[kxCollGeoAdapterVisitor]: CollPrimitiveGeo objects"); }

private:
    [[noreturn]] static void Refuse(const wchar_t* kind);

    cadcam::kx3dShapeList<T>* m_target;
};

template <class T>
void PrimitivesToShapes(cadcam::kx3dShapeList<T>& target, const kxPrimitiveVector& primitives);
/// Nothing for an inactive part.
template <class T>
void ToolPartToShapes(cadcam::kx3dShapeList<T>& target, const kxCollToolPart& part);
/// Holder, arbor, cutting and non-cutting part, in this order.
template <class T>
void CollToolToShapes(cadcam::kx3dShapeList<T>& target, const kxCollTool& tool);

} // namespace cc
