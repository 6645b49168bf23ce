#pragma once

#include "solid/convex/ConvexCollision.h"
#include "solid/convex/HandleStore.h"
#include "solid/convex/shapes/DT_Complex.h"
#include "solid/convex/shapes/DT_CompositeConvex.h"

#include <memory>

/// A convex or a complex shape; neither while it is still being given its vertices. Whoever uses the
/// shape copies what is in here, so a shape can be deleted at any time.
struct DT_Shape
{
    enum class State
    {
        Unfinished,
        Convex,
        Complex
    };

    State state = State::Unfinished;
    convex::OwnedConvex convex;
    std::shared_ptr<convex::DT_Complex> complex;
};

using DT_Shapes = convex::HandleStore<DT_Shape>;
