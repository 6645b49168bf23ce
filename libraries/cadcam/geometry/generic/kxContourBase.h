#pragma once

#include "cadcam/geometry/bounds/kxPublishedValue.h"
#include "cadcam/geometry/generic/GeometrySpace.h"

#include "misc/memory/kxAutoPointer.h"

#include <list>

namespace cadcam
{

/// What the contours of plane and space share: an ordered chain of geometries treated as one.
///
/// Copies are deep; assignment, AddGeometry and AppendContour share the elements. No operation
/// changes an element that others hold: it is replaced by a copy first. Who keeps a pointer to an
/// element after handing it over only reads through it.
template <class Space>
class kxContourBase : public Space::Geometry
{
public:
    using T = typename Space::Scalar;
    using Geometry = typename Space::Geometry;
    using Element = misc::kxAutoPointer<Geometry>;
    using Elements = std::list<Element>;

    kxContourBase() = default;
    kxContourBase(const kxContourBase& other);
    kxContourBase(kxContourBase&& other) noexcept;
    kxContourBase& operator=(const kxContourBase& other);
    kxContourBase& operator=(kxContourBase&& other) noexcept;

    void AddGeometry(const Element& element) { ChangeElements().push_back(element); }
    /// A contour appended to itself doubles.
    void AppendContour(const kxContourBase& other);
    void Clear() { ChangeElements().clear(); }

    const Elements& GetElements() const { return m_elements; }
    /// For inserting, erasing and replacing elements. Use the reference at once, don't keep it.
    Elements& ChangeElements();
    /// The element there, for this contour alone. Use the reference at once, don't keep it.
    Geometry& ChangeElement(typename Elements::iterator position);

    const typename Space::Box& GetBoundingBox() const override;
    /// The end points of an empty contour throw kxcadcamException 2229.
    const typename Space::Point& GetStartPoint() const override;
    const typename Space::Point& GetEndPoint() const override;
    /// Doesn't look at the gap between the last and the first element.
    bool IsContinuous(T tolerance) const override;
    T GetLength() const override;
    /// Leaves the contour as it was when an element refuses to turn.
    void Reverse() override;

    /// Whether the chain has no gap at all and ends where it starts. kxcadcamException 2190 when empty.
    bool IsClosed() const;

private:
    Elements m_elements;
    kxPublishedValue<typename Space::Box> m_box;
};

extern template class kxContourBase<kx2dSpace<float>>;
extern template class kxContourBase<kx2dSpace<double>>;
extern template class kxContourBase<kx3dSpace<float>>;
extern template class kxContourBase<kx3dSpace<double>>;

} // namespace cadcam
