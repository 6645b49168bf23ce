#pragma once

#include <compare>
#include <concepts>
#include <cstddef>
#include <functional>
#include <string>
#include <type_traits>
#include <utility>

namespace misc
{

// The library and its host hand each other strings and vectors, so both must lay them out alike.
#if defined(_GLIBCXX_DEBUG) || !_GLIBCXX_USE_CXX11_ABI
#error "kxOrvexCollisionChecker is built without _GLIBCXX_DEBUG and with _GLIBCXX_USE_CXX11_ABI=1. So must its host be."
#endif

/// Text in bytes. Beside a kxstring it counts as the one made from it.
template <class Text>
concept NarrowText = std::convertible_to<const Text&, const char*> || std::derived_from<Text, std::string>;

// The templates hand on positions and counts, which callers write as int.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wsign-conversion"

/// The text of every identifier, message, path and key: one UTF-16 unit per wchar_t, so that
/// lengths, hashes, order and stored bytes count in units. Compared unit by unit, without locale.
class kxstring : public std::wstring
{
public:
    kxstring() = default;
    /// A character above U+FFFF, which wide text holds in one wchar_t here, becomes a surrogate pair.
    kxstring(const wchar_t* text);
    kxstring(const wchar_t* text, int length);
    kxstring(const std::wstring& text);
    kxstring(std::wstring&& text);
    explicit kxstring(wchar_t unit);
    /// The byte is widened as a signed value: 0xE9 becomes U+FFE9.
    explicit kxstring(char unit);
    /// Narrow text is UTF-8; if it can't be, it is Latin-1, so that different bytes stay different texts.
    kxstring(const char* text);
    /// Reads up to the first zero byte.
    kxstring(const std::string& text);

    /// These split characters above U+FFFF, too.
    template <class... Arguments>
    kxstring& assign(const Arguments&... arguments)
    {
        std::wstring::assign(arguments...);
        SplitIntoUnits(0);
        return *this;
    }
    template <class... Arguments>
    kxstring& append(const Arguments&... arguments)
    {
        const size_type end = size();
        std::wstring::append(arguments...);
        SplitIntoUnits(end);
        return *this;
    }
    template <class... Arguments>
    kxstring& insert(size_type position, const Arguments&... arguments)
    {
        std::wstring::insert(position, arguments...);
        SplitIntoUnits(position);
        return *this;
    }
    template <class... Arguments>
    iterator insert(const_iterator position, const Arguments&... arguments)
    {
        const difference_type offset = position - cbegin();
        std::wstring::insert(position, arguments...);
        SplitIntoUnits(size_type(offset));
        return begin() + offset;
    }
    template <class... Arguments>
    kxstring& replace(const Arguments&... arguments)
    {
        std::wstring::replace(arguments...);
        SplitIntoUnits(0);
        return *this;
    }
    void push_back(wchar_t unit) { append(size_type(1), unit); }
    template <class Text>
    kxstring& operator+=(const Text& text)
    {
        if constexpr (NarrowText<Text> || std::same_as<Text, char>)
            return append(kxstring(text));
        else if constexpr (std::is_convertible_v<Text, wchar_t>)
            return append(size_type(1), wchar_t(text));
        else
            return append(text);
    }

    /// Unit by unit under the process's locale: in the default one only ASCII letters change.
    kxstring ToLowerCopy() const;

    /// Empty when the text can't be converted.
    std::string WideToMultiByte() const;
    /// Length -1 reads up to the terminating zero. A null pointer gives an empty text.
    static std::wstring MultiByteToWide(const char* text, int length);

private:
    void SplitIntoUnits(size_type from);
};

#pragma GCC diagnostic pop

inline kxstring operator+(const kxstring& left, const kxstring& right)
{
    kxstring result(left);
    result.append(right);
    return result;
}
inline kxstring operator+(const kxstring& left, const wchar_t* right)
{
    return left + kxstring(right);
}
inline kxstring operator+(const wchar_t* left, const kxstring& right)
{
    kxstring result(left);
    result.append(right);
    return result;
}

// By value, since a reference to a temporary std::wstring would fit the operators of std::wstring as well.
inline kxstring operator+(const kxstring& left, std::wstring right)
{
    return left + kxstring(std::move(right));
}
inline kxstring operator+(std::wstring left, const kxstring& right)
{
    return kxstring(std::move(left)) + right;
}

template <NarrowText Text>
bool operator==(const kxstring& left, const Text& right)
{
    return left == kxstring(right);
}
template <NarrowText Text>
std::strong_ordering operator<=>(const kxstring& left, const Text& right)
{
    return left <=> kxstring(right);
}

/// The hash of the containers keyed by text.
std::size_t hash_value(const kxstring& text);

std::string ToStdString(const kxstring& text);
std::string ToStdString(const wchar_t* text, int length);
std::string ToStdString(wchar_t unit);
std::wstring ToStdWString(const kxstring& text);
std::wstring ToStdWString(const char* text, int length);
std::wstring ToStdWString(const wchar_t* text, int length);

} // namespace misc

template <>
struct std::hash<misc::kxstring>
{
    std::size_t operator()(const misc::kxstring& text) const { return misc::hash_value(text); }
};
