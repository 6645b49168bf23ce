#pragma once

#include "cadcam/geometry/shapes/kx3dShapeList.h"
#include "cadcam/tools/generic/kxGenericTool.h"

#include <span>

/// Turns the parts of a generic tool into solid shapes where they stand in the tool. A revolved part or a wire becomes
/// cylinders, cones, balls and tori if it consists of nothing else; every other part becomes one mesh. Throws
/// kxcadcamException for turning solids.
class kxGenericToolToShapesConverter
{
public:
    template <class T>
    using ListPointer = misc::kxAutoPointer<cadcam::kx3dShapeList<T>>;

    enum ListIndex
    {
        holders,
        arbors,
        nonCuttingParts,
        cuttingParts,
        listCount
    };

    /// Appends, from the cutting parts to the holders and in the tool's units. What was appended before a failure
    /// stays.
    template <class T>
    static void Convert(const cadcam::kxGenericTool& tool, std::span<cadcam::kx3dShapeList<T>, listCount> lists);

    template <class T>
    static ListPointer<T> ConvertSolidDefinition(const cadcam::kxSolidDefinition<double>& solid,
                                                 const cadcam::kxMatrix<double, 4, 4>& placement);

private:
    template <class T>
    class SolidDefinitionToShapesConverter;
};
