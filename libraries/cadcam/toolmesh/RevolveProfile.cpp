/*
 * Makes a solid of revolution from a flat tool profile in two steps: ToRevolveProfile moves the
 * profile into the xz plane, and RevolveToolProfile turns it about z into silhouettes and joins
 * these to a mesh. An open profile is led to the axis by the first and capped by the second; a
 * closed one needs neither.
 */
#include "cadcam/toolmesh/RevolveProfile.h"

#include "cadcam/mesh/kxMeshFactory.h"

namespace cadcam
{

template <class T>
kx3dPolyLine<T> ToRevolveProfile(const kx2dPolyLine<double>& profile)
{
    kx3dPolyLine<T> result;
    if (profile.GetPoints().empty())
        return result;
    const auto addAxisPointFor = [&](const kxTPoint2d<double>& end)
    {
        // An end that already lies on the axis, within the tolerance of T, gets no extra point.
        if (!profile.IsClosed() && T(end.x) > GeometryConstants<T>::relativeTolerance)
            AddPointIfDistinct(result, {0, 0, T(end.y)});
    };
    // The axis points go before the first and after the last point: (5, 0), (5, 10) becomes (0, 0,
    // 0), (5, 0, 0), (5, 0, 10), (0, 0, 10).
    addAxisPointFor(profile.GetStartPoint());
    for (const kxTPoint2d<double>& point : profile.GetPoints())
        AddPointIfDistinct(result, {T(point.x), 0, T(point.y)});
    addAxisPointFor(profile.GetEndPoint());
    return result;
}

template <class T>
misc::kxAutoPointer<kxTMesh<T>> RevolveToolProfile(const kx3dPolyLine<T>& profile, T tolerance, measures::Units units,
                                                   bool flip)
{
    // A single point spans no surface; the caller still gets a mesh in its units, not null.
    if (profile.GetPoints().size() < 2)
        return misc::kxAutoPointer<kxTMesh<T>>(new kxTMesh<T>(units));
    const auto silhouettes =
        kxRevolveProfileSrv<T>(tolerance).RevolveToPolyLines(profile, true, RevolutionAxis::Z, true);
    return kxMeshFactory<T>::CreateMeshFromSilhouettes(
        units, silhouettes, flip, profile.IsClosed() ? CapsMode::None : CapsMode::Both, RevolutionAxis::Z, 0, 0);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template kx3dPolyLine<T> ToRevolveProfile(const kx2dPolyLine<double>&);                                            \
    template misc::kxAutoPointer<kxTMesh<T>> RevolveToolProfile(const kx3dPolyLine<T>&, T, measures::Units, bool);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
