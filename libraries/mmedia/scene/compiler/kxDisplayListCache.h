#pragma once

#include "mmedia/scene/objects/kx3dGraphicObject.h"

#include <map>
#include <optional>
#include <vector>

namespace mmedia
{

/// Lets one display list serve every registration of an object while its properties stay the
/// same, and deletes a list with its last reference. It knows objects by their addresses, so their
/// lists are released before they die. It is used and destroyed with the lists' context current.
class kxDisplayListCache
{
public:
    kxDisplayListCache() = default;
    ~kxDisplayListCache();
    kxDisplayListCache(const kxDisplayListCache&) = delete;
    kxDisplayListCache& operator=(const kxDisplayListCache&) = delete;

    std::optional<std::uint32_t> FindList(const kx3dGraphicObject* object, bool addReference);
    bool IsCompiled(const kx3dGraphicObject* object) { return FindList(object, false).has_value(); }
    bool HasList(std::uint32_t list) const { return m_lists.contains(list); }

    /// Of a list just compiled, with one reference. An entry that the object has already stays.
    void Insert(const kx3dGraphicObject* object, std::uint32_t list);
    void AddListReference(std::uint32_t list) { ++m_lists[list].references; }
    /// An unknown list is ignored; the second form tells whether it was known.
    void ReleaseList(std::uint32_t list);
    bool ReleaseKnownList(std::uint32_t list);

private:
    struct ObjectEntry
    {
        kxGraphicObjectProperties properties;
        std::uint32_t list;
    };
    struct ListEntry
    {
        std::uint32_t references = 0;
        /// Those whose entries name the list.
        std::vector<const kx3dGraphicObject*> objects;
    };

    std::map<const kx3dGraphicObject*, ObjectEntry> m_objects;
    std::map<std::uint32_t, ListEntry> m_lists;
};

} // namespace mmedia
