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

/// Sweeps the body of a speed shape, its cutting part, from its face at x = 0 along -x. Arbor and holder stand on its
/// top. kxException for dimensions that would take more than a million points.
template <class T>
class kxSpeedShapeToolMeshCreator : public kxToolMeshBase<T>
{
public:
    /// The tolerance is how far chords may stray from the curves.
    kxSpeedShapeToolMeshCreator(const kxSpeedShapeTool& tool, SpeedShapeMeshMode mode, T tolerance,
                                std::uint32_t partMask = CUTTING_PART)
        : m_tool(tool), m_mode(mode), m_tolerance(tolerance), m_partMask(partMask)
    {
    }

    misc::kxAutoPointer<kxTMesh<T>> GetMesh() override;

private:
    kxSpeedShapeTool m_tool;
    SpeedShapeMeshMode m_mode;
    T m_tolerance;
    std::uint32_t m_partMask;
};

extern template class kxSpeedShapeToolMeshCreator<float>;
extern template class kxSpeedShapeToolMeshCreator<double>;

} // namespace cadcam
