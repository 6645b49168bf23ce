/*
 * Turns a solid definition into triangles, by a route that depends on its kind. Wires and revolved
 * solids are reduced to a profile that Revolve offsets and spins about z, extruded solids go to
 * CreateExtrudedSolidMesh, and given meshes are taken over without offset or tolerance. Each route
 * ends in m_mesh, which the next visit overwrites.
 */
#include "cadcam/toolmesh/kxToolPartMeshCreator.h"

#include "cadcam/approximations/MillForWire.h"
#include "cadcam/approximations/ToolProfileOffset.h"
#include "cadcam/contours/pieces/ElementBuilding.h"
#include "cadcam/mesh/kxMeshFactory.h"
#include "cadcam/toolmesh/ExtrudedSolidMesh.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/toolparts/solids/kxWireSolidDefinition.h"

namespace cadcam
{

namespace
{

/// A finite wire ends in a ball where there is room for one.
template <class T>
kx2dContour<T> MakeWireProfile(const kxWireSolidDefinition<T>& wire)
{
    const T radius = wire.GetDiameter() / 2;
    const T bottom = wire.IsInfinite() ? -T(endlessWireReach) : 0;
    const T top = wire.IsInfinite() ? T(endlessWireReach) : wire.GetLength();
    kx2dContour<T> profile;
    // The ball's centre lies one radius above the tip, so the wire must be at least that long.
    // Diameter 6 and length 10 give an arc from (0, 0) to (3, 3) and a side up to (3, 10); with
    // length 2 the bottom is a flat line from (0, 0) to (3, 0).
    if (wire.IsInfinite() || radius > top)
        profile.AddGeometry(MakeLine<T>({0, bottom}, {radius, bottom}));
    else
        profile.AddGeometry(misc::kxAutoPointer<kx2dGeometry<T>>(
            new kx2dArc<T>({0, radius}, radius, 270, 90, {0, 0}, {radius, radius})));
    profile.AddGeometry(MakeLine<T>(profile.GetEndPoint(), {radius, top}));
    profile.AddGeometry(MakeLine<T>({radius, top}, {0, top}));
    return profile;
}

// The comparison is exact: (1, 0, 0) gives YZ, (0, 0, 1) gives XY, and whatever else comes in
// gives XZ, the plane across y.
template <class T>
CoordinatePlane GetPlaneAcross(const kxTPoint3d<T>& direction)
{
    if (direction == kxTPoint3d<T>(1, 0, 0))
        return CoordinatePlane::YZ;
    return direction == kxTPoint3d<T>(0, 0, 1) ? CoordinatePlane::XY : CoordinatePlane::XZ;
}

} // namespace

template <class T>
void kxToolPartMeshCreator<T>::Visit(const kxWireSolidDefinition<T>& wire)
{
    Revolve(MakeWireProfile(wire), wire.GetUnits());
}

template <class T>
void kxToolPartMeshCreator<T>::Visit(const kxMeshSolidDefinition<T>& solid)
{
    m_mesh = solid.GetMesh();
    // No visit sets this back to true, so it stays false even when a later solid is generated.
    m_isGenerated = false;
}

template <class T>
void kxToolPartMeshCreator<T>::Visit(const kxExtrudedSolidDefinition<T>& solid)
{
    const CoordinatePlane plane = GetPlaneAcross(solid.GetProfileData().direction.GetPoint());
    // m_offset counts inwards, hence the sign: 0.5 is passed on as -0.5.
    m_mesh = *CreateExtrudedSolidMesh(solid, -m_offset, m_tolerance, plane);
}

template <class T>
void kxToolPartMeshCreator<T>::Visit(const kxRevolvedSolidDefinition<T>& solid)
{
    Revolve(solid.GetProfile(), solid.GetUnits());
}

template <class T>
void kxToolPartMeshCreator<T>::Revolve(const kx2dContour<T>& profile, measures::Units units)
{
    // The offset is applied to the flat profile, before it is spun. An exception in either step
    // leaves the previous mesh in m_mesh.
    m_mesh = *kxMeshFactory<T>::CreateRevolvedMesh(units, OffsetToolProfile(profile, m_tolerance, m_offset, false),
                                                   m_tolerance, RevolutionAxis::Z);
}

template class kxToolPartMeshCreator<float>;
template class kxToolPartMeshCreator<double>;

} // namespace cadcam
