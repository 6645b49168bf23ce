#pragma once

#include "solid/adapters/kxCollObject.h"

namespace collision
{

/// Tests objects that are grown by others. It builds a new shape for every leaf, so it suits objects of few leaves;
/// those that are grown must be convex, or kxSolidAdaptersException::notConvex is thrown.
template <class T>
class kxCollComplexChecker
{
public:
    using Pointer = typename kxCollObject<T>::Pointer;

    virtual ~kxCollComplexChecker() = default;

    /// Whether the third object touches the Minkowski sum of a leaf of the first and a leaf of the second.
    /// kxSolidAdaptersException::rotated when two such leaves are turned against each other.
    virtual bool CheckMinkowskiSum(const Pointer& first, const Pointer& second, const Pointer& third) const = 0;

    /// Whether the other object touches a leaf that has grown to all sides by half of a box along the world's axes.
    /// Only the size of the box counts, not where its corners lie. A leaf whose axes aren't along the world's can't
    /// be grown so: kxSolidAdaptersException::rotated, unless another leaf is touched.
    virtual bool CheckBoxMinkowskiSum(const cadcam::kxTPoint3d<T>& firstCorner,
                                      const cadcam::kxTPoint3d<T>& secondCorner, const Pointer& object,
                                      const Pointer& other) const = 0;
};

} // namespace collision

namespace solid
{

class kxCollSolidComplexChecker : public collision::kxCollComplexChecker<double>
{
public:
    bool CheckMinkowskiSum(const Pointer& first, const Pointer& second, const Pointer& third) const override;
    bool CheckBoxMinkowskiSum(const cadcam::kxTPoint3d<double>& firstCorner,
                              const cadcam::kxTPoint3d<double>& secondCorner, const Pointer& object,
                              const Pointer& other) const override;
};

void CreateCollSolidComplexChecker(misc::kxAutoPointer<collision::kxCollComplexChecker<double>>& checker);

} // namespace solid
