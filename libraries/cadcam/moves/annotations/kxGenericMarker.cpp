/*
 * Creates, copies and compares the tags on moves, and appends difference markers to the list of a
 * move. A tag with an object has that object's address as its value, so a copy clones the object
 * and takes the new address.
 */
#include "cadcam/moves/annotations/kxGenericMarker.h"

namespace cadcam
{

namespace
{

template <class Marker>
void Attach(MarkerMap& markers, const MovePointer& move)
{
    const misc::kxAutoPointer<kxGenericMarker> marker(new kxGenericMarker(std::make_unique<Marker>()));
    // The first marker of a move creates its list.
    markers[move].push_back(marker);
}

} // namespace

// The address is read before the pointer is moved from, as m_value is declared before m_object.
kxGenericMarker::kxGenericMarker(std::unique_ptr<kxMoveMarker> object)
    : m_value(reinterpret_cast<std::uintptr_t>(object.get())), m_kind(objectKind), m_object(std::move(object))
{
}

kxGenericMarker::kxGenericMarker(const kxGenericMarker& other) : m_value(other.m_value), m_kind(other.m_kind)
{
    // Replaces the value copied above by the clone's address. If SetKind has changed the kind,
    // value and kind are copied without the object.
    if (other.GetObject())
        *this = kxGenericMarker(std::unique_ptr<kxMoveMarker>(other.m_object->Clone()));
}

bool kxGenericMarker::operator==(const kxGenericMarker& other) const
{
    return m_kind == other.m_kind && m_value == other.m_value && GetObject() == other.GetObject();
}

void AttachDifferenceMarker(MarkerMap& markers, const MovePointer& move)
{
    Attach<kxToolPathDifferenceMarker>(markers, move);
}

void AttachVisualDifferenceMarker(MarkerMap& markers, const MovePointer& move)
{
    Attach<kxToolPathVisualDifferenceMarker>(markers, move);
}

} // namespace cadcam
