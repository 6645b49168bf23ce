/*
 * Keeps the scene's draw list and its named groups in step. A new object passes through
 * RegisterFor, which gives it a draw entry with its display list and widens the scene box, and
 * then joins a group if its specification names one. Draw entries hold raw pointers while groups
 * hold counted ones, so removal drops the entries before the group that may be the last owner.
 * Work on display lists runs inside a ContextScope, which these methods nest.
 */
#include "mmedia/scene/kxOpenGLScene.h"

#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/compiler/kxOpenGLCompiler.h"
#include "mmedia/scene/objects/kxContainerObject.h"
#include "mmedia/scene/view/SceneMath.h"

#include <algorithm>

namespace mmedia
{

namespace
{

// Cuts out the first occurrence only, wherever it stands: with a marker "#a", "Lens#a" and
// "#aLens" both become "Lens", while "Lens" stays as it is and gives false.
bool TakeMarker(std::wstring& text, const std::wstring& marker)
{
    const std::size_t position = text.find(marker);
    if (position != std::wstring::npos)
        text.erase(position, marker.size());
    return position != std::wstring::npos;
}

/// The name, and the frame that its markers ask for.
std::pair<kxstring, kxSceneGroupFrame> SplitOffMarkers(kxstring text)
{
    kxSceneGroupFrame frame;
    frame.ShouldSmoothAngle = kxOpenGLScene::TakeShouldSmoothAngleMarker(text);
    frame.CanShowLabels = kxOpenGLScene::TakeCanShowLabelsMarker(text);
    return {text, frame};
}

void CheckIdIsFree(const kxGraphicObjectGroup& group, const kxstring& graphicObjectId)
{
    if (group.Objects.contains(graphicObjectId))
        ThrowViewError(L"graphicObjectId already present");
}

const kxAutoPointer<kx3dGraphicObject>* FindMember(const kxGraphicObjectGroup& group, const kx3dGraphicObject* object)
{
    for (const auto& [id, member] : group.Objects)
        if (&*member == object)
            return &member;
    return nullptr;
}

std::set<const kx3dGraphicObject*> GetAddresses(const kxGraphicObjectGroup& group)
{
    std::set<const kx3dGraphicObject*> addresses;
    for (const auto& [id, member] : group.Objects)
        addresses.insert(&*member);
    return addresses;
}

} // namespace

// Returns the members of the named group, or null when nothing but markers was given. Checks and
// compiling come before the first change, so a null object, a taken id or a failed compilation
// leaves draw list, box and groups as they were.
kxGraphicObjectGroup* kxOpenGLScene::RegisterFor(kx3dGraphicObject* object, const kxstring& groupSpecification,
                                                 const kxstring& graphicObjectId)
{
    const auto [name, frame] = SplitOffMarkers(groupSpecification);
    const ContextScope scope(*this);
    if (!object)
        misc::ThrowNullPointerAccess();
    // contains comes first because operator[] would create the group. AddGroupMember checks the id
    // again, but by then the object is already in the draw list.
    if (!name.empty() && m_groups.contains(name))
        CheckIdIsFree(m_groups[name].Members, graphicObjectId);
    const BoundingBox box = object->GetBoundingBox();
    m_drawList.push_back({object, CompileGraphicObject(object)});
    MergeObjectBox(m_boundingBox, box);
    // try_emplace uses the frame only for a new group; the markers of later additions to the same
    // group are cut off but have no effect.
    return name.empty() ? nullptr : &m_groups.try_emplace(name, kxSceneGroupEntry{{}, frame}).first->second.Members;
}

// Several entries may hold the same object, and each of them releases its list before it is
// erased.
void kxOpenGLScene::Unregister(const std::set<const kx3dGraphicObject*>& objects)
{
    const auto isLeaving = [&](const kxSceneDrawEntry& entry) { return objects.contains(entry.Object); };
    for (const kxSceneDrawEntry& entry : m_drawList)
        if (isLeaving(entry))
            m_displayListCache->ReleaseKnownList(entry.DisplayList);
    std::erase_if(m_drawList, isLeaving);
}

void kxOpenGLScene::RecomputeBoundingBox()
{
    m_boundingBox = m_drawList.empty() ? BoundingBox({}, {}) : BoundingBox();
    for (const kxSceneDrawEntry& entry : m_drawList)
        if (IsMeasurable(entry.Object->GetBoundingBox()))
            m_boundingBox.Extend(entry.Object->GetBoundingBox());
}

// In a named group the object is kept by a counted pointer. Without a name it gets just a draw
// entry, so something else must keep it alive as long as that exists.
void kxOpenGLScene::AddGraphicObject(kx3dGraphicObject* object, const kxstring& groupSpecification,
                                     const kxstring& graphicObjectId)
{
    kxGraphicObjectGroup* group = RegisterFor(object, groupSpecification, graphicObjectId);
    if (!group)
        return;
    // A second count of its own would delete the object twice.
    const auto* owner = FindGroupOfObject(object);
    AddGroupMember(*group, owner ? *FindMember(owner->second.Members, object) : kxAutoPointer(object), graphicObjectId);
}

void kxOpenGLScene::AddSharedObject(const kxAutoPointer<kx3dGraphicObject>& object, const kxstring& groupSpecification,
                                    const kxstring& graphicObjectId)
{
    if (kxGraphicObjectGroup* group = RegisterFor(object.Get(), groupSpecification, graphicObjectId))
        AddGroupMember(*group, object, graphicObjectId);
}

void kxOpenGLScene::AddContainer(const kxGraphicObjectGroup& members, const kxstring& groupSpecification)
{
    const auto [name, frame] = SplitOffMarkers(groupSpecification);
    const ContextScope scope(*this);
    const std::set<const kx3dGraphicObject*> staying = GetAddresses(members);
    // Copied before the group is touched, because members may refer to the very group that is
    // being replaced.
    kxSceneGroupEntry replacement{members, frame};
    kxSceneGroupEntry& group = m_groups[name];

    std::set<const kx3dGraphicObject*> leaving = GetAddresses(group.Members);
    std::erase_if(leaving, [&](const kx3dGraphicObject* object) { return staying.contains(object); });
    // Before the assignment, which may delete the old members while draw entries still point at
    // them.
    Unregister(leaving);
    group = std::move(replacement);
    for (const auto& [id, member] : group.Members.Objects)
        AddGraphicObject(member.Get(), {}, {});
}

void kxOpenGLScene::RemoveAllGraphicObjects(bool)
{
    const ContextScope scope(*this);
    for (const kxSceneDrawEntry& entry : m_drawList)
        m_displayListCache->ReleaseKnownList(entry.DisplayList);
    m_drawList.clear();
    m_boundingBox = m_baseBoundingBox;
    // Comes last because it may delete the objects that the draw entries point at.
    m_groups.clear();
}

// One member takes its whole group with it; an object in no group loses its first draw entry. For
// an unknown object nothing is removed, yet the box is still measured again.
void kxOpenGLScene::RemoveGraphicObject(kx3dGraphicObject* object, bool redraw)
{
    const ContextScope scope(*this);
    if (const auto* group = FindGroupOfObject(object))
    {
        Unregister(GetAddresses(group->second.Members));
        m_groups.erase(m_groups.find(group->first));
    }
    else if (const auto entry = std::ranges::find(m_drawList, object, &kxSceneDrawEntry::Object);
             entry != m_drawList.end())
    {
        m_displayListCache->ReleaseKnownList(entry->DisplayList);
        m_drawList.erase(entry);
    }
    RecomputeBoundingBox();
    if (redraw)
        Draw(true);
}

// For an object in several groups the first in the order of m_groups wins, which also decides what
// GetGroupName and RemoveGraphicObject do.
const kxOpenGLScene::Groups::value_type* kxOpenGLScene::FindGroupOfObject(const kx3dGraphicObject* object) const
{
    for (const auto& group : m_groups)
        if (FindMember(group.second.Members, object))
            return &group;
    return nullptr;
}

kxstring kxOpenGLScene::GetGroupName(const kx3dGraphicObject* object) const
{
    const auto* group = FindGroupOfObject(object);
    return group ? group->first : kxstring();
}

void kxOpenGLScene::AddGroupMember(kxGraphicObjectGroup& group, const kxAutoPointer<kx3dGraphicObject>& object,
                                   const kxstring& graphicObjectId)
{
    CheckIdIsFree(group, graphicObjectId);
    MergeObjectBox(group.Box, object->GetBoundingBox());
    group.Objects.emplace(graphicObjectId, object);
}

// Hands on the member's own reference, so a caller can change properties through a const group. An
// unknown id throws.
kxGraphicObjectProperties& kxOpenGLScene::GetGroupMemberProperties(const kxGraphicObjectGroup& group,
                                                                   const kxstring& graphicObjectId)
{
    const auto member = group.Objects.find(graphicObjectId);
    if (member == group.Objects.end())
        ThrowViewError(L"graphicObjectId not found");
    return member->second->GetProperties();
}

// An empty id addresses the whole group; an unknown one changes nothing.
void kxOpenGLScene::SetGroupObjectsShown(kxGraphicObjectGroup& group, bool isShown, const kxstring& graphicObjectId)
{
    for (const auto& [id, member] : group.Objects)
        if (graphicObjectId.empty() || id == graphicObjectId)
            member->SetShown(isShown);
}

bool kxOpenGLScene::AnyGroupMemberShown(const kxGraphicObjectGroup& group)
{
    return std::ranges::any_of(group.Objects, [](const auto& member) { return member.second->IsShown(); });
}

Matrix kxOpenGLScene::GetFirstMemberTransformation(const kxGraphicObjectGroup& group)
{
    return group.Objects.empty() ? Matrix() : group.Objects.begin()->second->GetTransformation();
}

// The frame's matrix is multiplied on the right of the first member's. Within 1e-5 of the identity
// it is left out, and the member's matrix is returned unchanged.
DoubleMatrix kxOpenGLScene::GetGroupPlacement(const kxSceneGroupEntry& group)
{
    const DoubleMatrix first(GetFirstMemberTransformation(group.Members));
    return IsIdentity(group.Frame.Transformation, 1e-5) ? first : first * group.Frame.Transformation;
}

kxSceneGroupFrame kxOpenGLScene::GetGroupFrame(const kxstring& name) const
{
    const auto group = m_groups.find(name);
    return group != m_groups.end() ? group->second.Frame : kxSceneGroupFrame();
}

// An unknown name is ignored; without the test operator[] would create an empty group.
void kxOpenGLScene::SetGroupFrame(const kxstring& name, const kxSceneGroupFrame& frame)
{
    if (m_groups.contains(name))
        m_groups[name].Frame = frame;
}

void kxOpenGLScene::SetAxesAtGroupFrame(const kxstring& name, bool isAtFrame)
{
    if (m_groups.contains(name))
        m_groups[name].Frame.AxesAtGroupFrame = isAtFrame;
}

void kxOpenGLScene::ClearAxesAtGroupFrame()
{
    for (auto& [name, group] : m_groups)
        group.Frame.AxesAtGroupFrame = false;
}

// For an unknown name the matrix keeps the caller's value, so it should be set beforehand.
void kxOpenGLScene::GetGroupTransformation(const kxstring& name, DoubleMatrix& matrix) const
{
    if (m_groups.contains(name))
        matrix = m_groups.at(name).Frame.Transformation;
}

void kxOpenGLScene::SetGroupTransformation(const kxstring& name, const DoubleMatrix& matrix)
{
    if (m_groups.contains(name))
        m_groups[name].Frame.Transformation = matrix;
}

bool kxOpenGLScene::TakeShouldSmoothAngleMarker(std::wstring& text)
{
    return TakeMarker(text, GetShouldSmoothAngleMarker());
}

bool kxOpenGLScene::TakeCanShowLabelsMarker(std::wstring& text)
{
    return TakeMarker(text, GetCanShowLabelsMarker());
}

// Returns the cached list where there is one, else records a new one and caches it. A dynamic
// object gets no list: it is drawn at once, and noGLName goes into its draw entry.
std::uint32_t kxOpenGLScene::CompileGraphicObject(kx3dGraphicObject* object)
{
    const ContextScope scope(*this);
    if (const auto list = m_displayListCache->FindList(object, true))
        return *list;
    const kxGraphicObjectProperties& properties = object->GetProperties();
    // Before glNewList, since an open list would record OpenGL calls made while preparing.
    properties.GetAppearanceApplier().PrepareTextures(properties);
    if (object->IsDynamic())
    {
        CheckSurface();
        DrawGeometryDirect(object);
        return noGLName;
    }

    const GLuint list = glGenLists(1);
    glNewList(list, GL_COMPILE);
    try
    {
        DrawGeometryDirect(object);
    }
    catch (...)
    {
        // An open list would swallow everything that is drawn from now on.
        glEndList();
        glDeleteLists(list, 1);
        throw;
    }
    glEndList();
    m_displayListCache->Insert(object, list);
    return list;
}

void kxOpenGLScene::RecompileAll()
{
    const ContextScope scope(*this);
    for (kxSceneDrawEntry& entry : m_drawList)
    {
        // The old list goes first, or the search in CompileGraphicObject could find it again. The
        // exchange leaves noGLName in the entry, so a failing compilation doesn't leave it with a
        // released name.
        m_displayListCache->ReleaseKnownList(std::exchange(entry.DisplayList, noGLName));
        entry.DisplayList = CompileGraphicObject(entry.Object);
    }
}

void kxOpenGLScene::RecompileAndDraw()
{
    const ContextScope scope(*this);
    RecompileAll();
    Draw(true);
}

// The visitor's OpenGL calls go into the list that CompileGraphicObject has open, if there is one.
// A recorded list keeps the smooth angle read here until it is recompiled.
void kxOpenGLScene::DrawGeometryDirect(kx3dGraphicObject* object)
{
    const ContextScope scope(*this);
    kxOpenGLCompiler compiler(GetSmoothAngle());
    object->AcceptVisitor(compiler);
}

} // namespace mmedia
