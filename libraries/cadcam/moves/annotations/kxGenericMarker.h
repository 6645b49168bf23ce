#pragma once

#include "cadcam/moves/annotations/kxMoveMarker.h"
#include "cadcam/moves/cnc/kxCNCMove.h"

#include <map>
#include <memory>

namespace cadcam
{

/// A tag on a move: a value and a kind whose meaning is the caller's, or, with the kind objectKind,
/// a kxMoveMarker that it owns.
class kxGenericMarker
{
public:
    static constexpr std::uint32_t valueKind = 1;
    static constexpr std::uint32_t objectKind = 4;

    explicit kxGenericMarker(std::uint64_t value) : m_value(value), m_kind(valueKind) {}
    /// The value is the object's address.
    explicit kxGenericMarker(std::unique_ptr<kxMoveMarker> object);
    /// Clones an object, so the copy of an object marker isn't equal to it.
    kxGenericMarker(const kxGenericMarker& other);
    kxGenericMarker& operator=(const kxGenericMarker& other) { return *this = kxGenericMarker(other); }
    kxGenericMarker& operator=(kxGenericMarker&&) = default;

    bool operator==(const kxGenericMarker& other) const;

    std::uint64_t GetValue() const { return m_value; }
    void SetValue(std::uint64_t value) { m_value = value; }
    const std::uint32_t& GetKind() const { return m_kind; }
    void SetKind(std::uint32_t kind) { m_kind = kind; }
    /// Null unless it was made from an object and is of that kind.
    kxMoveMarker* GetObject() const { return m_kind == objectKind ? m_object.get() : nullptr; }

private:
    std::uint64_t m_value;
    std::uint32_t m_kind;
    std::unique_ptr<kxMoveMarker> m_object;
};

/// In the order in which they were attached.
using MarkerList = std::list<misc::kxAutoPointer<kxGenericMarker>>;
using MarkerMap = std::map<MovePointer, MarkerList, ByMoveObject>;

/// Each call appends one more.
void AttachDifferenceMarker(MarkerMap& markers, const MovePointer& move);
void AttachVisualDifferenceMarker(MarkerMap& markers, const MovePointer& move);

} // namespace cadcam
