#pragma once

#include "cadcam/toolmesh/kxToolMeshBase.h"
#include "cadcam/tools/special/kxSpeedShapeTool.h"

namespace cadcam
{

enum class SpeedShapeMeshMode : std::uint32_t
{
    Body = 0,
    Face = 1 ///< only the flat front
};

/// Sweeps the body of a speed shape from its face at x = 0 along -x, in steps of about one unit, with chords of 0.05
/// at its corners. The body is the cutting part, and the other parts are empty. kxException for dimensions that would
/// take more than a million points.
template <class T>
class kxSpeedShapeToolMeshCreator : public kxToolMeshBase<T>
{
public:
    kxSpeedShapeToolMeshCreator(const kxSpeedShapeTool& tool, SpeedShapeMeshMode mode,
                                std::uint32_t partMask = CUTTING_PART)
        : m_shape(tool.GetParameters()), m_units(tool.GetUnits()), m_mode(mode), m_partMask(partMask)
    {
    }

    misc::kxAutoPointer<kxTMesh<T>> GetMesh() override;

private:
    kxSpeedShapeParameters m_shape;
    measures::Units m_units;
    SpeedShapeMeshMode m_mode;
    std::uint32_t m_partMask;
};

extern template class kxSpeedShapeToolMeshCreator<float>;
extern template class kxSpeedShapeToolMeshCreator<double>;

} // namespace cadcam
