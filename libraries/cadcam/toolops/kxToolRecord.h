#pragma once

#include "cadcam/mesh/kxTMesh.h"
#include "cadcam/tools/kxTool.h"
#include "misc/text/kxstring.h"

#include <map>

namespace cadcam
{

/// A tool and what travels with it in a file: two names, a number, meshes and a flag, whose meaning is the host's.
/// Copies share the tool and the meshes.
class kxToolRecord
{
public:
    using Meshes = std::map<std::int32_t, misc::kxAutoPointer<kxTMesh<float>>>;

    kxToolRecord() = default;
    /// Shares the tool. In place of a typed turning tool it keeps the generic extruded one, made at the tolerance.
    kxToolRecord(const misc::kxAutoPointer<kxTool>& tool, const misc::kxstring& name, const misc::kxstring& secondName,
                 std::uint32_t number, double profileTolerance, const Meshes& meshes = {});

    /// Of tools and meshes, not of the pointers.
    bool operator==(const kxToolRecord& other) const;

    const misc::kxAutoPointer<kxTool>& GetTool() const { return m_tool; }
    const misc::kxstring& GetName() const { return m_name; }
    const misc::kxstring& GetSecondName() const { return m_secondName; }
    std::uint32_t GetNumber() const { return m_number; }
    double GetProfileTolerance() const { return m_profileTolerance; }
    const Meshes& GetMeshes() const { return m_meshes; }
    bool GetFlag() const { return m_flag; }

    void SetName(const misc::kxstring& name) { m_name = name; }
    void SetSecondName(const misc::kxstring& name) { m_secondName = name; }
    void SetNumber(std::uint32_t number) { m_number = number; }
    void SetProfileTolerance(double tolerance) { m_profileTolerance = tolerance; }
    void SetMeshes(const Meshes& meshes) { m_meshes = meshes; }
    void SetFlag(bool flag) { m_flag = flag; }

    /// Converts the tool, for all who share it, and nothing else.
    void SetUnits(measures::Units units) { m_tool->SetUnits(units, false); }

private:
    misc::kxAutoPointer<kxTool> m_tool;
    misc::kxstring m_name;
    misc::kxstring m_secondName;
    std::uint32_t m_number = 0;
    double m_profileTolerance = 0;
    Meshes m_meshes;
    bool m_flag = false;
};

} // namespace cadcam
