#pragma once

#include "cc/convert/tool/kxCollTool.h"
#include "cc/operations/CollOpParams.h"
#include "cc/operations/mesh/CollOptMesh.h"

#include <optional>
#include <span>

namespace cc
{

/// Turns one cutting tool into collision tools, one for each set of offsets that is asked for, and keeps them. It
/// belongs to one thread at a time, and so do the tools that it hands out.
class kxToolManager
{
public:
    using CollTool = misc::kxAutoPointer<kxCollTool>;

    /// The flags go to the collision tools. Parts that are meshes are built for checks against the mesh given here.
    kxToolManager(bool threeAxis, bool offsetFlag, double tolerance,
                  const misc::kxAutoPointer<const CollOptMesh>& mesh);
    /// Copies the tools that are built.
    kxToolManager(const kxToolManager& other);
    kxToolManager& operator=(const kxToolManager&) = delete;
    ~kxToolManager();

    double GetTolerance() const { return m_tolerance; }

    /// Forgets all tools and the clearance levels. Builds nothing yet: offsets come with each request, whatever the
    /// params say here.
    void SetToolInfo(const misc::kxAutoPointer<const cadcam::kxTool>& tool, const kxCollOpToolParams& params,
                     const kxCollOpPartParams& partParams, measures::Units units, bool coneExtensions);

    const kxCollOpPartParams& GetPartParams() const { return m_partParams; }
    /// The active parts and their offsets count from the next request on. Tolerances, the extender's length, rotation
    /// and clipping stay as SetToolInfo has made them.
    void SetPartParams(const kxCollOpPartParams& partParams);

    /// Offsets that agree within 1e-12 get the same tool. Throws kxcollControlException 6501 before SetToolInfo, and
    /// what kxCollTool throws; nothing is kept then.
    CollTool GetTool(const kxCollOpToolParams& params);
    /// Takes over copies of what another manager has built, if it was given the same tool for the same tolerance. Parts
    /// that are meshes are tied to the mesh that they are checked against.
    void CopyTools(const kxToolManager& other);
    /// Forgets the tools with other offsets.
    void KeepTools(std::span<const kxCollOpToolParams> params);

    /// Many different offsets would each get a tool. This provides for so many levels of offset from the first to the
    /// last, whose distances from a base grow geometrically. Throws misc::kxException unless there are at least two and
    /// base < first < last.
    void SetClearanceLevels(double base, double first, double last, std::uint64_t count);
    /// A tool that is at least as large as asked for. Without an angle it is that of the next level, if there is one;
    /// with an angle, in degrees, it is widened for that much more rotation, rounded up to 0.0001.
    CollTool GetClearanceTool(const kxCollOpToolParams& params, double angle);

private:
    /// What SetToolInfo fixes.
    struct ToolInfo
    {
        misc::kxAutoPointer<const cadcam::kxTool> tool;
        kxCollToolSettings settings;
        kxCollOpPartParams partParams;
        bool coneExtensions;
    };
    struct Entry
    {
        CollTool tool;
        kxCollOpToolParams params;
        kxCollOpPartParams partParams;
        double extraAngle;
    };

    static std::vector<Entry> CloneTools(const kxToolManager& other);
    CollTool GetTool(const kxCollOpToolParams& params, double extraAngle);
    CollTool BuildTool(const kxCollOpToolParams& params, double extraAngle);
    void PrepareMeshPartObject();

    bool m_threeAxis;
    bool m_offsetFlag;
    double m_tolerance;
    misc::kxAutoPointer<const CollOptMesh> m_mesh;
    SolidCheckerContext m_solidCheckerContext; ///< the mesh as a solid object, once a tool has needed it

    std::optional<ToolInfo> m_info;
    kxCollOpPartParams m_partParams;
    std::vector<double> m_levels; ///< ascending offsets
    std::vector<Entry> m_tools;
};

} // namespace cc
