#include "cc/convert/describe/kxCollGeoAdapterVisitor.h"

#include "cadcam/geometry/shapes/kxClosedTorus.h"
#include "cadcam/geometry/shapes/kxCylinder.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/geometry/shapes/kxTruncatedCone.h"
#include "cc/convert/tool/kxCollTool.h"
#include "cc/primitives/shapes/kxCollCone.h"
#include "cc/primitives/shapes/kxCollCylinder.h"
#include "cc/primitives/shapes/kxCollSphere.h"
#include "cc/primitives/shapes/kxCollTorus.h"

namespace cc
{

namespace
{

template <class T>
cadcam::kxTPoint3d<T> Round(const kxFrame::Point& point)
{
    return {static_cast<T>(point.x), static_cast<T>(point.y), static_cast<T>(point.z)};
}

/// The middles of its bottom and its top.
template <class T>
std::pair<cadcam::kxTPoint3d<T>, cadcam::kxTPoint3d<T>> GetEnds(const kxCollPrimitiveGeo& primitive)
{
    const kxFrame& frame = primitive.GetPosition();
    return {Round<T>(frame.GetAxisPoint(primitive.GetBottomHeight())),
            Round<T>(frame.GetAxisPoint(primitive.GetTopHeight()))};
}

template <class T>
using Element = typename cadcam::kx3dShapeList<T>::Element;

} // namespace

template <class T>
void kxCollGeoAdapterVisitor<T>::Visit(const kxCollCylinder& cylinder)
{
    const auto [bottom, top] = GetEnds<T>(cylinder);
    m_target->Add(Element<T>(new cadcam::kxCylinder<T>(bottom, T(cylinder.GetRadius()), top)));
}

template <class T>
void kxCollGeoAdapterVisitor<T>::Visit(const kxCollCone& cone)
{
    const auto [bottom, top] = GetEnds<T>(cone);
    m_target->Add(
        Element<T>(new cadcam::kxTruncatedCone<T>(bottom, T(cone.GetBottomRadius()), top, T(cone.GetTopRadius()))));
}

template <class T>
void kxCollGeoAdapterVisitor<T>::Visit(const kxCollSphere& sphere)
{
    m_target->Add(Element<T>(new cadcam::kxSphere<T>(Round<T>(sphere.GetCenter()), T(sphere.GetRadius()))));
}

template <class T>
void kxCollGeoAdapterVisitor<T>::Visit(const kxCollTorus& torus)
{
    const auto [bottom, top] = GetEnds<T>(torus);
    m_target->Add(Element<T>(new cadcam::kxClosedTorus<T>(bottom, top, T(torus.GetMajorRadius()))));
}

template <class T>
void kxCollGeoAdapterVisitor<T>::Refuse(const wchar_t* kind)
{
    throw misc::kxException(0, misc::kxstring(kind) + L" not implemented yet");
}

template <class T>
void PrimitivesToShapes(cadcam::kx3dShapeList<T>& target, const kxPrimitiveVector& primitives)
{
    kxCollGeoAdapterVisitor<T> adapter(&target);
    for (const auto& primitive : primitives)
        primitive->Accept(adapter);
}

template <class T>
void ToolPartToShapes(cadcam::kx3dShapeList<T>& target, const kxCollToolPart& part)
{
    if (part.active)
        for (const kxPrimitiveVector& vector : part.vectors)
            PrimitivesToShapes(target, vector);
}

template <class T>
void CollToolToShapes(cadcam::kx3dShapeList<T>& target, const kxCollTool& tool)
{
    using enum cadcam::ToolPartFlag;
    for (const cadcam::ToolPartFlag part : {HOLDER_PART, ARBOR_PART, CUTTING_PART, NON_CUTTING_PART})
        ToolPartToShapes(target, tool.GetPart(part));
}

template class kxCollGeoAdapterVisitor<float>;
template class kxCollGeoAdapterVisitor<double>;
template void PrimitivesToShapes(cadcam::kx3dShapeList<float>&, const kxPrimitiveVector&);
template void PrimitivesToShapes(cadcam::kx3dShapeList<double>&, const kxPrimitiveVector&);
template void ToolPartToShapes(cadcam::kx3dShapeList<float>&, const kxCollToolPart&);
template void ToolPartToShapes(cadcam::kx3dShapeList<double>&, const kxCollToolPart&);
template void CollToolToShapes(cadcam::kx3dShapeList<float>&, const kxCollTool&);
template void CollToolToShapes(cadcam::kx3dShapeList<double>&, const kxCollTool&);

} // namespace cc
