#pragma once

#include "mmedia/arena/overlays/OverlayItems.h"
#include "mmedia/scene/objects/kxContainerObject.h"

#include <deque>
#include <vector>

namespace debugTools
{

/// What the debug viewer shows and hides as one.
struct kxViewerGroup
{
    misc::kxstring name;
    bool visible = true;
    /// Shapes and meshes.
    std::vector<misc::kxAutoPointer<mmedia::kx3dGraphicObject>> objects;
    /// Points and curves, many to a display list. They keep their addresses, by which an arena knows them.
    std::deque<mmedia::kxContainerObject> containers;
    std::vector<mmedia::kxOverlayLabelItem> labels;
    std::vector<mmedia::kxOverlayLineItem> screenLabels;
};

/// The groups of the debug viewer, one of which is current and takes what is added. Names are unique and in lower
/// case. The first group, whatever its name, plays the part of "default": it can be emptied, but not removed.
class kxViewerGroupStore
{
public:
    using Object = misc::kxAutoPointer<mmedia::kx3dGraphicObject>;
    using Groups = std::vector<misc::kxAutoPointer<kxViewerGroup>>;

    static constexpr wchar_t defaultGroupName[] = L"default";

    const Groups& GetGroups() const { return m_groups; }
    misc::kxstring GetCurrentGroupName() const { return m_currentGroupName; }
    /// The flag matters only for a new group. Naming the current one does nothing, even before it exists.
    void SetCurrentGroup(const misc::kxstring& name, bool visible);
    /// Whether it was there.
    bool RemoveGroup(const misc::kxstring& name);
    void RemoveAllGroups();
    void SetAllGroupsVisible(bool visible);

    /// While it is off, additions are dropped.
    void SetCollectEnabled(bool isEnabled) { m_collectEnabled = isEnabled; }
    /// Into the last container, unless that has another point size, line width or transparency.
    void AddWithProperties(const Object& object, const mmedia::kxGraphicObjectProperties& properties);
    void AddObject(const Object& object);
    void AddLabel(const mmedia::kxOverlayLabelItem& label);
    void AddScreenLabel(const mmedia::kxOverlayLineItem& label);

    /// These work on the shapes and meshes of the current group, which no arena may hold meanwhile. An index beyond
    /// them does nothing.
    std::size_t GetObjectCount() const;
    void RemoveObject(std::size_t index);
    void SetObjectShown(std::size_t index, bool isShown);
    void SetObjectColor(std::size_t index, const mmedia::RgbColor& color);
    /// Throws a range exception outside [0, 1].
    void SetObjectTransparency(std::size_t index, double transparency);

private:
    void CreateGroup(const misc::kxstring& name, bool visible);
    void EnsureDefaultGroup();
    Groups::iterator FindGroup(const misc::kxstring& name);
    /// Null while additions are dropped.
    kxViewerGroup* GetReceivingGroup();
    mmedia::kx3dGraphicObject* FindObject(std::size_t index) const;

    Groups m_groups;
    std::size_t m_currentGroupIndex = 0;
    misc::kxstring m_currentGroupName = defaultGroupName;
    bool m_collectEnabled = true;
};

} // namespace debugTools
