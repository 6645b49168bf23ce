#pragma once

#include "misc/settings/kxParamStorageException.h"
#include "misc/text/kxstring.h"

#include <cstdint>
#include <span>
#include <vector>

namespace misc
{

/// Named, typed values that outlive the process, grouped by company, product and section. A value
/// is stored as the bytes of its type: what has another size doesn't count as that type. One
/// object is used by one thread at a time.
class kxParamStorage
{
public:
    /// What the listings return.
    struct Entry
    {
        kxstring name;
        kxstring text;
    };

    kxParamStorage(const kxstring& company, const kxstring& product, const kxstring& section)
        : m_company(company), m_product(product), m_section(section)
    {
    }
    virtual ~kxParamStorage() = default;

    virtual void SetCompany(const kxstring& company) { m_company = company; }
    virtual const kxstring& GetCompany() const { return m_company; }
    virtual void SetProduct(const kxstring& product) { m_product = product; }
    virtual const kxstring& GetProduct() const { return m_product; }
    virtual void SetSection(const kxstring& section) { m_section = section; }
    virtual const kxstring& GetSection() const { return m_section; }

    // SetInt, GetInt, GetIntOrDefault and so on. The first two throw kxParamStorageException.
#define KX_VALUE_FAMILY(Name, Type)                                                                                    \
    void Set##Name(const kxstring& name, Type value)                                                                   \
    {                                                                                                                  \
        SetValue(name, std::as_bytes(std::span(&value, 1)));                                                           \
    }                                                                                                                  \
    Type Get##Name(const kxstring& name)                                                                               \
    {                                                                                                                  \
        Type value{};                                                                                                  \
        GetValue(name, std::as_writable_bytes(std::span(&value, 1)));                                                  \
        return value;                                                                                                  \
    }                                                                                                                  \
    Type Get##Name##OrDefault(const kxstring& name, Type otherwise)                                                    \
    {                                                                                                                  \
        return OrDefault([&] { return Get##Name(name); }, otherwise);                                                  \
    }

    KX_VALUE_FAMILY(Float, float)
    KX_VALUE_FAMILY(Double, double)
    KX_VALUE_FAMILY(Int, std::int32_t)
    KX_VALUE_FAMILY(UInt, std::uint32_t)
    KX_VALUE_FAMILY(Int64, std::int64_t)
    KX_VALUE_FAMILY(UInt64, std::uint64_t)
    KX_VALUE_FAMILY(Long, std::int32_t)
    KX_VALUE_FAMILY(ULong, std::uint32_t)
    KX_VALUE_FAMILY(Short, std::int16_t)
    KX_VALUE_FAMILY(UShort, std::uint16_t)
    KX_VALUE_FAMILY(Char, std::int8_t)
    KX_VALUE_FAMILY(UChar, std::uint8_t)
#undef KX_VALUE_FAMILY

    void SetBool(const kxstring& name, bool value)
    {
        SetUChar(name, value);
    }
    bool GetBool(const kxstring& name)
    {
        return GetUChar(name) != 0;
    }
    bool GetBoolOrDefault(const kxstring& name, bool otherwise)
    {
        return GetUCharOrDefault(name, otherwise) != 0;
    }

    virtual void SetString(const kxstring& name, const kxstring& text) = 0;
    /// Ends at a zero in the stored text.
    virtual kxstring GetString(const kxstring& name) = 0;
    kxstring GetStringOrDefault(const kxstring& name, const kxstring& otherwise)
    {
        return OrDefault([&] { return GetString(name); }, otherwise);
    }

    virtual void SetBinary(const kxstring& name, std::span<const std::byte> bytes) = 0;
    virtual std::vector<std::byte> GetBinary(const kxstring& name) = 0;

    virtual std::vector<Entry> GetSectionNames() = 0;
    virtual std::vector<Entry> GetParameterNames() = 0;
    /// Only a section without sections of its own can be deleted.
    virtual void DeleteSection(const kxstring& name) = 0;
    virtual void DeleteParameter(const kxstring& name) = 0;

    /// Free for custom storages; the library doesn't ask for it.
    virtual bool GetStorageFlag() const
    {
        return false;
    }

    /// The bytes of a value of fixed size.
    virtual void SetValue(const kxstring& name, std::span<const std::byte> value) = 0;
    virtual void GetValue(const kxstring& name, std::span<std::byte> value) = 0;

private:
    template <class Get, class T>
    static T OrDefault(Get get, const T& otherwise)
    {
        try
        {
            return get();
        }
        catch (const kxParamStorageException&)
        {
            return otherwise;
        }
    }

    kxstring m_company;
    kxstring m_product;
    kxstring m_section;
};

} // namespace misc
