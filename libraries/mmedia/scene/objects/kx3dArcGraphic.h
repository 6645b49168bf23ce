#pragma once

#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "mmedia/scene/objects/kx3dGraphicObject.h"

namespace mmedia
{

/// An arc with the equal chords that stand for it within a tolerance. The compiler draws arcs with
/// its help, but a scene shows them as geometry graphics.
template <class T>
class kx3dArcGraphic : public kx3dGraphicObjectBase
{
public:
    /// misc::kxException when the normal lies along the start vector.
    kx3dArcGraphic(const kxAutoPointer<cadcam::kx3dArc<T>>& arc, T tessellationTolerance);

    void AcceptVisitor(kx3dGraphicObjectVisitor& visitor) override { visitor.Visit(*this); }

    /// Empty for an arc without sweep or with a radius below half the tolerance.
    const cadcam::kx3dPolyLine<T>& GetPolyLine() const { return m_polyLine; }
    /// In degrees; 0 where there are no chords.
    T GetAngleStep() const;
    void Polygonize();

private:
    int GetChordCount() const;

    T m_tessellationTolerance;
    cadcam::kx3dArc<T> m_arc;
    cadcam::kx3dPolyLine<T> m_polyLine;
};

extern template class kx3dArcGraphic<float>;

} // namespace mmedia
