#pragma once

#include "cc/primitives/kxcollCoreException.h"

namespace cc
{

/// What a check found. Along a move it gives the first and the last parameter of contact; at rest a contact fills
/// [0, 1]. Only the flag tells whether the interval means anything.
///
/// A result can carry an error. Without the flag it means that the check failed. With the flag it means that a contact
/// couldn't be ruled out and was assumed.
struct kxCheckRes
{
    bool collides = false;
    double begin = 1.0;
    double end = 0.0;

    /// Free.
    kxCheckRes() = default;
    kxCheckRes(double begin, double end, bool collides) : collides(collides), begin(begin), end(end) {}

    static kxCheckRes AtRest(bool collides) { return collides ? kxCheckRes(0.0, 1.0, true) : kxCheckRes(); }

    bool operator==(const kxCheckRes& other) const;

    /// Widens the interval so that it holds another contact.
    void AddContact(double from, double to);

    bool HasError() const { return static_cast<bool>(m_error); }
    /// Null when there is none.
    const CollCoreException* GetError() const { return m_error.Get(); }
    void SetError(const CollCoreException& error);
    void SetError(std::uint32_t code, const misc::kxstring& message) { SetError(CollCoreException(code, message)); }

private:
    misc::kxAutoPointer<const CollCoreException> m_error; ///< copies share it, for nobody changes it
};

} // namespace cc
