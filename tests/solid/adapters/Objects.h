/*
 * Builds, places and measures the objects of the adapter tests. Objects and groups come from one
 * shared const factory. Placing changes the given object itself and returns it, so calls can be
 * nested, and a distance is taken by a checker against a point object.
 */
#pragma once

#include "cadcam/geometry/space/kx3dPoint.h"
#include "solid/adapters/kxCollGroup.h"
#include "solid/adapters/kxCollSolidChecker.h"
#include "solid/adapters/kxCollSolidObject.h"
#include "solid/adapters/kxCollSolidObjectFactory.h"
#include "solid/adapters/kxSolidAdaptersException.h"
#include "support/Exceptions.h"
#include "support/SolidOracle.h"

using namespace cadcam;
using namespace solids;
using collision::ObjectPointer;

inline const solid::kxCollSolidObjectFactory factory;

inline ObjectPointer Make(const kx3dObject<double>& geometry, std::uint32_t partFlags = 0)
{
    const ObjectPointer object = factory.CreateFromObject(geometry, L"object");
    object->SetPartFlags(partFlags);
    return object;
}

inline ObjectPointer MakeBall(const Point& centre, double radius, std::uint32_t partFlags = 0)
{
    return Make(kxSphere<double>(centre, radius), partFlags);
}

inline ObjectPointer MakeGroup(const std::list<ObjectPointer>& members)
{
    return factory.CreateGroup(members, L"group");
}

inline ObjectPointer Place(const ObjectPointer& object, const Matrix& placement)
{
    object->SetPlacement(placement);
    object->UpdateTransform();
    return object;
}

inline ObjectPointer MoveTo(const ObjectPointer& object, const Point& position)
{
    return Place(object, MakeTranslationMatrix(position));
}

inline double GetDistance(const ObjectPointer& object, const Point& point)
{
    Point closest[2];
    /* The level does not limit the measurement: the tests read distances far above 0 through it.
       No Check is needed beforehand, and the closest points are dropped. */
    return solid::kxCollSolidChecker(object, Make(kx3dPoint<double>(point)), std::vector{0.0})
        .GetMinimalDistance(closest[0], closest[1]);
}
