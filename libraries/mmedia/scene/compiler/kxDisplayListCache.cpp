/*
 * Remembers which display list belongs to which object and deletes a list with its last reference.
 * One map leads from objects to lists, the other from lists to their objects and reference counts,
 * and releasing a list clears both.
 */
#include "mmedia/scene/compiler/kxDisplayListCache.h"

#include "mmedia/scene/OpenGL.h"

namespace mmedia
{

kxDisplayListCache::~kxDisplayListCache()
{
    // Lists can only be deleted while a context is current.
    if (m_lists.empty() || !platform::GetCurrentGLContext())
        return;
    for (const auto& [list, entry] : m_lists)
        glDeleteLists(list, 1);
}

std::optional<std::uint32_t> kxDisplayListCache::FindList(const kx3dGraphicObject* object, bool addReference)
{
    const auto found = m_objects.find(object);
    // An entry made under other properties than the object has now doesn't count as found.
    if (found == m_objects.end() || found->second.properties != object->GetProperties())
        return std::nullopt;
    if (addReference)
        AddListReference(found->second.list);
    return found->second.list;
}

void kxDisplayListCache::Insert(const kx3dGraphicObject* object, std::uint32_t list)
{
    if (const auto before = FindList(object, false))
        ReleaseList(*before);
    if (m_objects.try_emplace(object, ObjectEntry{object->GetProperties(), list}).second)
        m_lists[list].objects.push_back(object);
    AddListReference(list);
}

void kxDisplayListCache::ReleaseList(std::uint32_t list)
{
    const auto found = m_lists.find(list);
    if (found == m_lists.end() || --found->second.references > 0)
        return;
    // The object entries go first, because erasing the list's entry destroys the very vector that
    // names them.
    for (const kx3dGraphicObject* object : found->second.objects)
        m_objects.erase(object);
    m_lists.erase(found);
    glDeleteLists(list, 1);
}

bool kxDisplayListCache::ReleaseKnownList(std::uint32_t list)
{
    // Asked beforehand, since the release may remove the entry.
    const bool isKnown = HasList(list);
    ReleaseList(list);
    return isKnown;
}

} // namespace mmedia
