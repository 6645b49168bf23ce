/*
 * Stores and reads attribute values as type-erased holders in a map, with the declarations
 * deciding which type belongs to an id. Reads go through a check that the entry exists and has the
 * declared type, because a map passed to the constructor may hold other types. Writes refuse a
 * value of another alternative before they touch the map.
 */
#include "cadcam/moves/attributes/kxTPGenericAttributes.h"

#include "misc/errors/kxException.h"

namespace cadcam
{

namespace
{

template <class Value>
bool HoldsTypeOf(const misc::kxAnyType& holder, const Value& zero)
{
    return std::visit([&]<class T>(T) { return misc::IsOfType<T>(holder); }, zero);
}

[[noreturn]] void ThrowWrongType()
{
    throw misc::kxException(0, L"Wrong attribute type");
}

} // namespace

auto kxTPAttributeDeclarations::GetDeclaration(int id) -> const Declaration&
{
    if (!IsDeclared(id))
        throw misc::kxException(0, L"String not found");
    return declarations[id - 1];
}

template <class Declarations>
bool kxTPGenericAttributes<Declarations>::HasAttribute(AttributeId id) const
{
    const auto entry = m_attributes.find(id);
    // An undeclared id without an entry yields false; with an entry, GetDeclaration throws.
    return entry != m_attributes.end() && HoldsTypeOf(*entry->second, this->GetDeclaration(id).zero);
}

template <class Declarations>
const misc::kxAnyType& kxTPGenericAttributes<Declarations>::GetHolder(AttributeId id) const
{
    const auto entry = m_attributes.find(id);
    if (entry == m_attributes.end())
        throw misc::kxException(0, L"Attribute not set");
    if (!HoldsTypeOf(*entry->second, this->GetDeclaration(id).zero))
        ThrowWrongType();
    return *entry->second;
}

template <class Declarations>
auto kxTPGenericAttributes<Declarations>::GetAttribute(AttributeId id) const -> AttributeValue
{
    const misc::kxAnyType& holder = GetHolder(id);
    const auto read = [&]<class T>(T) -> AttributeValue
    { return static_cast<const misc::kxTAnyType<T>&>(holder).GetValue(); };
    return std::visit(read, this->GetDeclaration(id).zero);
}

template <class Declarations>
void kxTPGenericAttributes<Declarations>::SetAttribute(AttributeId id, const AttributeValue& value)
{
    if (value.index() != this->GetDeclaration(id).zero.index())
        ThrowWrongType();
    const auto hold = []<class T>(T held)
    { return misc::kxAutoPointer<misc::kxAnyType>(new misc::kxTAnyType<T>(held)); };
    // Puts a new holder in the map instead of writing into the old one, which copies of the set
    // may share.
    m_attributes.insert_or_assign(id, std::visit(hold, value));
}

// The member definitions are in this source file, so another Declarations class needs an
// instantiation of its own here.
template class kxTPGenericAttributes<kxTPAttributeDeclarations>;

} // namespace cadcam
