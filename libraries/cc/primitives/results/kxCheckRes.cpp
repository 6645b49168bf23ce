/*
 * Compares results, widens their interval and stores errors, which are compared by content and not
 * by pointer.
 */
#include "cc/primitives/results/kxCheckRes.h"

#include <algorithm>

namespace cc
{

bool kxCheckRes::operator==(const kxCheckRes& other) const
{
    const bool sameError = m_error && other.m_error ? *m_error == *other.m_error : !m_error && !other.m_error;
    return collides == other.collides && begin == other.begin && end == other.end && sameError;
}

void kxCheckRes::AddContact(double from, double to)
{
    // The flag is set last, because both lines read it to tell a first contact, which replaces the
    // interval, from a later one.
    begin = collides ? std::min(begin, from) : from;
    end = collides ? std::max(end, to) : to;
    collides = true;
}

void kxCheckRes::SetError(const CollCoreException& error)
{
    m_error = misc::kxAutoPointer<const CollCoreException>(new CollCoreException(error));
}

} // namespace cc
