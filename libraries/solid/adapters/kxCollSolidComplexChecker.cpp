/*
 * Answers whether objects touch once they have been grown by others, by building the Minkowski sum
 * of two leaves and running an ordinary checker on it with the single level 0. Both checks split
 * their objects into leaves, try one sum after another and stop at the first touch. For growth by
 * a box, a box is made anew for each leaf and turned like it.
 */
#include "solid/adapters/kxCollSolidComplexChecker.h"

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/shapes/kxBox.h"
#include "cadcam/transform/MatrixProperties.h"
#include "solid/adapters/kxCollObjectVisitor.h"
#include "solid/adapters/kxCollSolidChecker.h"
#include "solid/adapters/kxCollSolidObjectFactory.h"
#include "solid/adapters/kxSolidAdaptersException.h"

namespace solid
{

using collision::CollectLeaves;
using collision::ObjectPointer;

namespace
{

bool DoesSumTouch(const ObjectPointer& a, const ObjectPointer& b, const ObjectPointer& other)
{
    const ObjectPointer sum = kxCollSolidObjectFactory().CreateMinkowskiSum(a, b);
    return kxCollSolidChecker(sum, other, std::vector{0.0}).Check();
}

} // namespace

bool kxCollSolidComplexChecker::CheckMinkowskiSum(const Pointer& first, const Pointer& second,
                                                  const Pointer& third) const
{
    // Collected once, as the inner loop runs over them again for each leaf of the first object.
    const std::list<ObjectPointer> secondLeaves = CollectLeaves(second);
    for (const ObjectPointer& a : CollectLeaves(first))
    {
        for (const ObjectPointer& b : secondLeaves)
        {
            if (DoesSumTouch(a, b, third))
                return true;
        }
    }
    return false;
}

bool kxCollSolidComplexChecker::CheckBoxMinkowskiSum(const Point& firstCorner, const Point& secondCorner,
                                                     const Pointer& object, const Pointer& other) const
{
    const Point diagonal = secondCorner - firstCorner;
    bool anyRotated = false;
    for (const ObjectPointer& leaf : CollectLeaves(object))
    {
        // The entries are signed and count from 1. With {2, -1, 3} and a diagonal of (10, 20, 30)
        // the box measures 20, 10 and 30 in the leaf's frame.
        std::array<std::int32_t, 3> axes{};
        if (!cadcam::IsAxisPermutation(leaf->GetPlacement(), axes))
        {
            anyRotated = true;
            continue;
        }
        // A sum wants both turned alike, so the box is described in the leaf's frame.
        const auto size = [&](int axis) { return std::abs(diagonal[std::abs(axes[axis]) - 1]); };
        const ObjectPointer box =
            kxCollSolidObjectFactory().CreateFromObject(cadcam::kxBox<double>({}, size(0), size(1), size(2)), {});
        box->SetPlacement(cadcam::GetRotationPart(leaf->GetPlacement()));
        if (DoesSumTouch(box, leaf, other))
            return true;
    }
    // Thrown only after the other leaves were tried, since a touch there settles the answer.
    // Returning false would speak for leaves that were never tested.
    if (anyRotated)
        throw kxSolidAdaptersException(kxSolidAdaptersException::rotated);
    return false;
}

void CreateCollSolidComplexChecker(misc::kxAutoPointer<collision::kxCollComplexChecker<double>>& checker)
{
    checker = misc::kxAutoPointer(new kxCollSolidComplexChecker);
}

} // namespace solid
