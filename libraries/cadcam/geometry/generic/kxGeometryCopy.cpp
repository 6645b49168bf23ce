/*
 * Clones a geometry known by its base only. CopyBy sends a visitor into the geometry, double
 * dispatch picks the Visit overload of the concrete type, and that overload runs the type's copy
 * constructor. The new object goes straight into the kind of owning pointer the public function
 * asked for and leaves through GetResult. A visitor serves one call, so nothing is shared between
 * copies.
 */
#include "cadcam/geometry/generic/kxGeometryCopy.h"

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dHelix.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

namespace cadcam::kxGeometryCopy
{

namespace
{

// Holder is the owning pointer template, which lets one visitor serve misc::kxAutoPointer and
// std::shared_ptr alike.
template <class T, template <class> class Holder>
class kx2dGeometryCopyVisitor : public kx2dGeometryConstVisitor<T>
{
public:
    // A general curve is refused, so the caller gets an exception and not an empty result.
    void Visit(const kx2dCurve<T>&) override { ThrowNotImplemented(); }
    void Visit(const kx2dPolyLine<T>& polyLine) override { Copy(polyLine); }
    void Visit(const kx2dContour<T>& contour) override { Copy(contour); }
    void Visit(const kx2dArc<T>& arc) override { Copy(arc); }
    void Visit(const kx2dLine<T>& line) override { Copy(line); }
    void Visit(const kx2dPoint<T>& point) override { Copy(point); }

    Holder<kx2dGeometry<T>> GetResult() const { return m_result; }

private:
    template <class G>
    void Copy(const G& geometry)
    {
        // G is the type named in the Visit overload, and exactly that type is built. A class that
        // dispatches as its base would come back as that base.
        m_result = Holder<kx2dGeometry<T>>(new G(geometry));
    }

    Holder<kx2dGeometry<T>> m_result;
};

// Works like the plane visitor, but each of its overloads copies, the one for the helix included.
template <class T, template <class> class Holder>
class kx3dGeometryCopyVisitor : public kx3dGeometryConstVisitor<T>
{
public:
    void Visit(const kx3dPolyLine<T>& polyLine) override { Copy(polyLine); }
    void Visit(const kx3dContour<T>& contour) override { Copy(contour); }
    void Visit(const kx3dHelix<T>& helix) override { Copy(helix); }
    void Visit(const kx3dArc<T>& arc) override { Copy(arc); }
    void Visit(const kx3dLine<T>& line) override { Copy(line); }
    void Visit(const kx3dPoint<T>& point) override { Copy(point); }

    Holder<kx3dGeometry<T>> GetResult() const { return m_result; }

private:
    template <class G>
    void Copy(const G& geometry)
    {
        m_result = Holder<kx3dGeometry<T>>(new G(geometry));
    }

    Holder<kx3dGeometry<T>> m_result;
};

// The visitor ends with this function, so the result is returned by value; auto takes over
// whichever Holder the visitor was made with.
template <class Visitor, class Geometry>
auto CopyBy(const Geometry& geometry)
{
    Visitor visitor;
    geometry.AcceptConstVisitor(visitor);
    return visitor.GetResult();
}

} // namespace

template <class T>
misc::kxAutoPointer<kx2dGeometry<T>> Copy2dGeometry(const kx2dGeometry<T>& geometry)
{
    return CopyBy<kx2dGeometryCopyVisitor<T, misc::kxAutoPointer>>(geometry);
}

template <class T>
std::shared_ptr<kx2dGeometry<T>> Copy2dGeometryShared(const kx2dGeometry<T>& geometry)
{
    return CopyBy<kx2dGeometryCopyVisitor<T, std::shared_ptr>>(geometry);
}

template <class T>
misc::kxAutoPointer<kx3dGeometry<T>> Copy3dGeometry(const kx3dGeometry<T>& geometry)
{
    return CopyBy<kx3dGeometryCopyVisitor<T, misc::kxAutoPointer>>(geometry);
}

template <class T>
std::shared_ptr<kx3dGeometry<T>> Copy3dGeometryShared(const kx3dGeometry<T>& geometry)
{
    return CopyBy<kx3dGeometryCopyVisitor<T, std::shared_ptr>>(geometry);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template misc::kxAutoPointer<kx2dGeometry<T>> Copy2dGeometry(const kx2dGeometry<T>&);                              \
    template std::shared_ptr<kx2dGeometry<T>> Copy2dGeometryShared(const kx2dGeometry<T>&);                            \
    template misc::kxAutoPointer<kx3dGeometry<T>> Copy3dGeometry(const kx3dGeometry<T>&);                              \
    template std::shared_ptr<kx3dGeometry<T>> Copy3dGeometryShared(const kx3dGeometry<T>&);
// The template bodies are in a source file, so callers can link only against the scalars listed
// here.
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam::kxGeometryCopy
