#pragma once

#include "solid/convex/shapes/DT_Convex.h"

#include <memory>

namespace convex
{

/// A convex in its own frame with what it refers to. Copies share that, so whatever is made from a shape
/// outlives it.
struct OwnedConvex
{
    DT_Convex convex;
    std::shared_ptr<const DT_GeneralConvex> general;

    OwnedConvex() = default;
    OwnedConvex(std::shared_ptr<const DT_GeneralConvex> itsGeneral, const Vector& centre, double size)
        : general(std::move(itsGeneral))
    {
        convex.kind = DT_Convex::Kind::General;
        convex.general = general.get();
        convex.centre = centre;
        convex.size = size;
        const Matrix identity;
        std::copy(identity.column, identity.column + 3, convex.axis);
    }
};

} // namespace convex
