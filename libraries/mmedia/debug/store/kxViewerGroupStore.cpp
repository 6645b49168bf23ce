/*
 * Keeps the named groups of drawable things and routes additions to the current one. Additions go
 * through GetReceivingGroup, which drops them while collecting is off and creates the first group
 * on demand. The current group is held twice, as an index and as a lower-case name, and both have
 * to change together. While the store is empty the index is 0, so the first group to be created
 * lands where it points.
 */
#include "mmedia/debug/store/kxViewerGroupStore.h"

#include <algorithm>
#include <tuple>

namespace debugTools
{

using misc::kxstring;

void kxViewerGroupStore::CreateGroup(const kxstring& name, bool visible)
{
    const misc::kxAutoPointer group(new kxViewerGroup);
    group->name = name;
    group->visible = visible;
    m_groups.push_back(group);
}

void kxViewerGroupStore::EnsureDefaultGroup()
{
    if (m_groups.empty())
        CreateGroup(defaultGroupName, true);
}

kxViewerGroupStore::Groups::iterator kxViewerGroupStore::FindGroup(const kxstring& name)
{
    return std::ranges::find_if(m_groups, [&](const auto& group) { return group->name == name; });
}

// The current name may stand for a group that isn't there yet: at the start it is "default" with
// an empty store, and the first addition creates that group.
void kxViewerGroupStore::SetCurrentGroup(const kxstring& name, bool visible)
{
    kxstring lowerName = name.ToLowerCopy();
    if (lowerName == m_currentGroupName)
        return;
    // A number is kept instead of the iterator, because the push_back in CreateGroup may
    // invalidate iterators. For an unknown name it equals the old size, which is the place of the
    // new group: with three groups it is 3.
    const auto index = static_cast<std::size_t>(FindGroup(lowerName) - m_groups.begin());
    if (index == m_groups.size())
        CreateGroup(lowerName, visible);
    m_currentGroupIndex = index;
    m_currentGroupName = std::move(lowerName);
}

bool kxViewerGroupStore::RemoveGroup(const kxstring& name)
{
    const kxstring lowerName = name.ToLowerCopy();
    if (m_groups.empty())
        return false;
    if (lowerName == defaultGroupName)
    {
        kxViewerGroup& first = *m_groups.front();
        first.containers.clear();
        first.objects.clear();
        first.labels.clear();
        first.screenLabels.clear();
        return true;
    }

    const auto group = FindGroup(lowerName);
    // The first group stays, so index 0 remains valid after a removal and RemoveAllGroups alone
    // can empty the store.
    if (group == m_groups.begin() || group == m_groups.end())
        return false;
    // The index has to follow the erase below. With default, a, b, c and c current at 3, removing
    // a moves the index to 2, where c then stands; removing c itself falls back to 0.
    if (lowerName == m_currentGroupName)
    {
        m_currentGroupName = defaultGroupName;
        m_currentGroupIndex = 0;
    }
    else if (static_cast<std::size_t>(group - m_groups.begin()) < m_currentGroupIndex)
        --m_currentGroupIndex;
    m_groups.erase(group);
    return true;
}

void kxViewerGroupStore::RemoveAllGroups()
{
    m_currentGroupName = defaultGroupName;
    m_currentGroupIndex = 0;
    m_groups.clear();
}

void kxViewerGroupStore::SetAllGroupsVisible(bool visible)
{
    for (const auto& group : m_groups)
        group->visible = visible;
}

// The index needs no check here: it is 0 for an empty store, and EnsureDefaultGroup has just put a
// group there.
kxViewerGroup* kxViewerGroupStore::GetReceivingGroup()
{
    if (!m_collectEnabled)
        return nullptr;
    EnsureDefaultGroup();
    return m_groups[m_currentGroupIndex].Get();
}

void kxViewerGroupStore::AddWithProperties(const Object& object, const mmedia::kxGraphicObjectProperties& properties)
{
    kxViewerGroup* group = GetReceivingGroup();
    if (!group)
        return;
    auto& containers = group->containers;
    // Of a member only the colour is drawn; the rest is its container's.
    const auto getPen = [](const mmedia::kxGraphicObjectProperties& pen)
    { return std::tuple(pen.GetPointSize(), pen.GetLineWidth(), pen.GetMaterial().Transparency.Value); };
    // The comparison is with the last container alone, so earlier ones aren't reopened. Point
    // sizes 2, 2, 3, 2 with equal width and transparency give three containers.
    if (containers.empty() || getPen(containers.back().GetProperties()) != getPen(properties))
        containers.emplace_back().SetProperties(properties);
    containers.back().AddObject(object);
}

void kxViewerGroupStore::AddObject(const Object& object)
{
    if (kxViewerGroup* group = GetReceivingGroup())
        group->objects.push_back(object);
}

void kxViewerGroupStore::AddLabel(const mmedia::kxOverlayLabelItem& label)
{
    if (kxViewerGroup* group = GetReceivingGroup())
        group->labels.push_back(label);
}

void kxViewerGroupStore::AddScreenLabel(const mmedia::kxOverlayLineItem& label)
{
    if (kxViewerGroup* group = GetReceivingGroup())
        group->screenLabels.push_back(label);
}

// Gives 0 for an empty store, so that the index checks in FindObject and RemoveObject also keep
// them from reaching into m_groups when it has no element.
std::size_t kxViewerGroupStore::GetObjectCount() const
{
    return m_groups.empty() ? 0 : m_groups[m_currentGroupIndex]->objects.size();
}

mmedia::kx3dGraphicObject* kxViewerGroupStore::FindObject(std::size_t index) const
{
    return index < GetObjectCount() ? m_groups[m_currentGroupIndex]->objects[index].Get() : nullptr;
}

void kxViewerGroupStore::RemoveObject(std::size_t index)
{
    if (index >= GetObjectCount())
        return;
    auto& objects = m_groups[m_currentGroupIndex]->objects;
    objects.erase(objects.begin() + static_cast<std::ptrdiff_t>(index));
}

void kxViewerGroupStore::SetObjectShown(std::size_t index, bool isShown)
{
    if (auto* object = FindObject(index))
        object->SetShown(isShown);
}

// The colour is held by the material as diffuse and specular and by the properties themselves, so
// the three are set together.
void kxViewerGroupStore::SetObjectColor(std::size_t index, const mmedia::RgbColor& color)
{
    if (auto* object = FindObject(index))
    {
        mmedia::kxGraphicObjectProperties& properties = object->GetProperties();
        properties.GetMaterial().SetDiffuseColor(color);
        properties.GetMaterial().SetSpecularColor(color);
        properties.SetColor(color);
    }
}

void kxViewerGroupStore::SetObjectTransparency(std::size_t index, double transparency)
{
    if (auto* object = FindObject(index))
        object->GetProperties().GetMaterial().SetTransparency(static_cast<float>(transparency));
}

} // namespace debugTools
