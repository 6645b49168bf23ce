#include "cadcam/geometry/kinds/KindPredicates.h"

#include "cadcam/geometry/kinds/GeometryConstVisitorParam.h"

namespace cadcam::kxGeometryUtils
{

namespace
{

/// For a kind of the other dimension the visit overrides nothing, and no geometry reaches it.
template <class G, class V>
class kxIsGeometryVisitor : public V
{
public:
    kxIsGeometryVisitor() : V(IgnoreGeometry) {}

    using V::Visit;
    virtual void Visit(const G&) { isGeometry = true; }

    bool isGeometry = false;
};

template <class G, class V, class Geometry>
bool Test(const Geometry& geometry)
{
    kxIsGeometryVisitor<G, V> visitor;
    geometry.AcceptConstVisitor(visitor);
    return visitor.isGeometry;
}

} // namespace

template <class G, class T>
bool IsGeometry(const kx2dGeometry<T>& geometry)
{
    return Test<G, kx2dGeometryConstVisitorParam<T>>(geometry);
}

template <class G, class T>
bool IsGeometry(const kx3dGeometry<T>& geometry)
{
    return Test<G, kx3dGeometryConstVisitorParam<T>>(geometry);
}

#define KX_INSTANTIATE_KIND(G, T)                                                                                      \
    template bool IsGeometry<G<T>>(const kx2dGeometry<T>&);                                                            \
    template bool IsGeometry<G<T>>(const kx3dGeometry<T>&);
#define KX_INSTANTIATE(T)                                                                                              \
    KX_INSTANTIATE_KIND(kx2dArc, T)                                                                                    \
    KX_INSTANTIATE_KIND(kx2dContour, T)                                                                                \
    KX_INSTANTIATE_KIND(kx2dLine, T)                                                                                   \
    KX_INSTANTIATE_KIND(kx2dPoint, T)                                                                                  \
    KX_INSTANTIATE_KIND(kx3dArc, T)                                                                                    \
    KX_INSTANTIATE_KIND(kx3dContour, T)                                                                                \
    KX_INSTANTIATE_KIND(kx3dLine, T)                                                                                   \
    KX_INSTANTIATE_KIND(kx3dPoint, T)
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE
#undef KX_INSTANTIATE_KIND

} // namespace cadcam::kxGeometryUtils
