#pragma once

#include <typeinfo>

namespace misc
{

/// A value of some type behind one base.
class kxAnyType
{
public:
    virtual ~kxAnyType() = default;

    /// The type of the holder, kxTAnyType<T>.
    virtual const std::type_info& GetType() const = 0;
};

template <class T>
class kxTAnyType final : public kxAnyType
{
public:
    explicit kxTAnyType(const T& value) : m_value(value) {}

    const std::type_info& GetType() const override { return typeid(kxTAnyType); }
    const T& GetValue() const { return m_value; }

private:
    const T m_value;
};

template <class T>
bool IsOfType(const kxAnyType& holder)
{
    return holder.GetType() == typeid(kxTAnyType<T>);
}

} // namespace misc
