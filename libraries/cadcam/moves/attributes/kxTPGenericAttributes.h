#pragma once

#include "cadcam/moves/attributes/kxTPAttributeDeclarations.h"
#include "misc/memory/kxAnyType.h"
#include "misc/memory/kxAutoPointer.h"

#include <map>

namespace cadcam
{

/// A set of optional values, each under a declared id with its declared type. Copies share the values,
/// which never change: setting one replaces it.
template <class Declarations>
class kxTPGenericAttributes : public Declarations
{
public:
    using typename Declarations::AttributeId;
    using typename Declarations::AttributeValue;
    using AttributeMap = std::map<int, misc::kxAutoPointer<misc::kxAnyType>>;

    template <AttributeId id>
    using ValueType = std::variant_alternative_t<Declarations::declarations[id - 1].zero.index(), AttributeValue>;

    kxTPGenericAttributes() = default;
    /// An entry of another type than the declared one counts as not set.
    explicit kxTPGenericAttributes(AttributeMap attributes) : m_attributes(std::move(attributes)) {}

    bool HasAttribute(AttributeId id) const;

    /// misc::kxException for an attribute that isn't set, or has another type.
    template <AttributeId id>
    const ValueType<id>& GetAttribute() const
    {
        return static_cast<const misc::kxTAnyType<ValueType<id>>&>(GetHolder(id)).GetValue();
    }
    template <AttributeId id>
    void SetAttribute(const ValueType<id>& value)
    {
        SetAttribute(id, value);
    }

    /// The same for code that walks the declarations. A value of another type is refused.
    AttributeValue GetAttribute(AttributeId id) const;
    void SetAttribute(AttributeId id, const AttributeValue& value);

    const AttributeMap& GetAttributeMap() const { return m_attributes; }

private:
    const misc::kxAnyType& GetHolder(AttributeId id) const;

    AttributeMap m_attributes;
};

extern template class kxTPGenericAttributes<kxTPAttributeDeclarations>;

/// The attributes of a toolpath's section.
using kxExtendedAttributeSet = kxTPGenericAttributes<kxTPAttributeDeclarations>;

} // namespace cadcam
