#pragma once

#include "cadcam/geometry/space/kx3dObject.h"
#include "mmedia/scene/appearance/kxGraphicObjectProperties.h"
#include "mmedia/scene/objects/kx3dGraphicObjectVisitor.h"

namespace mmedia
{

/// Something that a scene shows: its looks, its placement and whether it is shown. Copies share
/// properties and placement. Where a pointer is empty, reading through it throws.
class kx3dGraphicObject
{
public:
    virtual ~kx3dGraphicObject() = default;

    /// A dynamic object is drawn anew in every frame, any other from a display list.
    virtual bool IsDynamic() const { return false; }
    virtual void AcceptVisitor(kx3dGraphicObjectVisitor& visitor) = 0;
    /// Before the transformation.
    virtual const BoundingBox& GetBoundingBox() const = 0;

    /// The setters share what a pointer holds and copy anything else.
    virtual Matrix& GetTransformation() const { return *m_transformation; }
    virtual void SetTransformation(const kxAutoPointer<Matrix>& matrix) { m_transformation = matrix; }
    virtual void SetTransformation(const Matrix& matrix) { m_transformation = kxAutoPointer(new Matrix(matrix)); }
    virtual kxGraphicObjectProperties& GetProperties() const { return *m_properties; }
    virtual void SetProperties(const kxAutoPointer<kxGraphicObjectProperties>& properties)
    {
        m_properties = properties;
    }
    virtual void SetProperties(const kxGraphicObjectProperties& properties)
    {
        m_properties = kxAutoPointer(new kxGraphicObjectProperties(properties));
    }

    /// Called under the transformation in each pass that leaves the object out because it is hidden.
    virtual void Refresh() {}

    // Asked only of objects that go to VisitAbsentKind.
    virtual void DrawItself() {}
    virtual bool IsInWorldCoordinates() const { return false; }

    bool IsShown() const { return m_isShown; }
    void SetShown(bool isShown) { m_isShown = isShown; }

protected:
    kx3dGraphicObject() = default;
    kx3dGraphicObject(const kx3dGraphicObject&) = default;
    kx3dGraphicObject& operator=(const kx3dGraphicObject&) = default;

private:
    kxAutoPointer<kxGraphicObjectProperties> m_properties{new kxGraphicObjectProperties};
    kxAutoPointer<Matrix> m_transformation{new Matrix};
    bool m_isShown = true;
};

/// Shows one object of the model, which it shares with whoever has handed it in.
class kx3dGraphicObjectBase : public kx3dGraphicObject
{
public:
    const BoundingBox& GetBoundingBox() const override { return m_object->GetBoundingBox(); }
    virtual kxAutoPointer<cadcam::kx3dObject<float>> GetObject() const { return m_object; }

protected:
    explicit kx3dGraphicObjectBase(kxAutoPointer<cadcam::kx3dObject<float>> object = {}) : m_object(std::move(object))
    {
    }

private:
    kxAutoPointer<cadcam::kx3dObject<float>> m_object;
};

} // namespace mmedia
