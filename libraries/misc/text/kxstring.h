#pragma once

#include <compare>
#include <concepts>
#include <cstddef>
#include <functional>
#include <initializer_list>
#include <iterator>
#include <string>
#include <string_view>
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

/// What std::wstring takes as a std::wstring_view.
template <class Text>
concept WideView = std::convertible_to<const Text&, std::wstring_view> && !std::derived_from<Text, std::wstring> &&
                   !std::convertible_to<const Text&, const wchar_t*>;
template <class Type>
concept InputIterator = requires
{
    typename std::iterator_traits<Type>::iterator_category;
};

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
    kxstring& append(const Arguments&... arguments)
    {
        const size_type end = size();
        std::wstring::append(arguments...);
        SplitIntoUnits(end);
        return *this;
    }

    kxstring& append(std::initializer_list<wchar_t> units) { return append(units.begin(), units.size()); }
    template <InputIterator Iterator>
    kxstring& append(Iterator from, Iterator to)
    {
        return append(std::wstring(from, to));
    }

    // So do these, and look only at what they put in. Their parameters are those of std::wstring one by one: a template
    // for all would refuse lists, ranges from an array to a pointer, and constants that are declared but not defined.

    kxstring& assign(std::wstring&& text) { return *this = std::move(text); }
    kxstring& assign(const std::wstring& text, size_type from = 0, size_type length = npos)
    {
        return replace(0, npos, text, from, length);
    }
    template <WideView Text>
    kxstring& assign(const Text& text, size_type from = 0, size_type length = npos)
    {
        return replace(0, npos, text, from, length);
    }
    kxstring& assign(const wchar_t* text) { return replace(0, npos, text); }
    kxstring& assign(const wchar_t* text, size_type length) { return replace(0, npos, text, length); }
    kxstring& assign(size_type length, wchar_t unit) { return replace(0, npos, length, unit); }
    kxstring& assign(std::initializer_list<wchar_t> units) { return replace(0, npos, units.begin(), units.size()); }
    template <InputIterator Iterator>
    kxstring& assign(Iterator from, Iterator to)
    {
        return assign(std::wstring(from, to));
    }

    kxstring& insert(size_type place, const std::wstring& text, size_type from = 0, size_type length = npos)
    {
        return replace(place, 0, text, from, length);
    }
    template <WideView Text>
    kxstring& insert(size_type place, const Text& text, size_type from = 0, size_type length = npos)
    {
        return replace(place, 0, text, from, length);
    }
    kxstring& insert(size_type place, const wchar_t* text) { return replace(place, 0, text); }
    kxstring& insert(size_type place, const wchar_t* text, size_type length) { return replace(place, 0, text, length); }
    kxstring& insert(size_type place, size_type length, wchar_t unit) { return replace(place, 0, length, unit); }
    iterator insert(const_iterator place, wchar_t unit) { return insert(place, 1, unit); }
    iterator insert(const_iterator place, size_type length, wchar_t unit)
    {
        return Insert(place, std::wstring(length, unit));
    }
    iterator insert(const_iterator place, std::initializer_list<wchar_t> units)
    {
        return Insert(place, std::wstring(units));
    }
    template <InputIterator Iterator>
    iterator insert(const_iterator place, Iterator from, Iterator to)
    {
        return Insert(place, std::wstring(from, to));
    }

    kxstring& replace(size_type place, size_type count, const std::wstring& text, size_type from = 0,
                      size_type length = npos)
    {
        return replace(place, count, std::wstring_view(text), from, length);
    }
    template <WideView Text>
    kxstring& replace(size_type place, size_type count, const Text& text, size_type from = 0, size_type length = npos)
    {
        const std::wstring_view part = std::wstring_view(text).substr(from, length);
        return replace(place, count, part.data(), part.size());
    }
    kxstring& replace(size_type place, size_type count, const wchar_t* text)
    {
        return replace(place, count, text, traits_type::length(text));
    }
    kxstring& replace(size_type place, size_type count, const wchar_t* text, size_type length);
    kxstring& replace(size_type place, size_type count, size_type length, wchar_t unit)
    {
        return replace(place, count, std::wstring(length, unit));
    }
    kxstring& replace(const_iterator first, const_iterator last, const std::wstring& text)
    {
        return replace(first, last, text.data(), text.size());
    }
    template <WideView Text>
    kxstring& replace(const_iterator first, const_iterator last, const Text& text)
    {
        return replace(size_type(first - cbegin()), size_type(last - first), text);
    }
    kxstring& replace(const_iterator first, const_iterator last, const wchar_t* text)
    {
        return replace(first, last, text, traits_type::length(text));
    }
    kxstring& replace(const_iterator first, const_iterator last, const wchar_t* text, size_type length)
    {
        return replace(size_type(first - cbegin()), size_type(last - first), text, length);
    }
    kxstring& replace(const_iterator first, const_iterator last, size_type length, wchar_t unit)
    {
        return replace(first, last, std::wstring(length, unit));
    }
    kxstring& replace(const_iterator first, const_iterator last, std::initializer_list<wchar_t> units)
    {
        return replace(first, last, units.begin(), units.size());
    }
    template <class From, class To = From, InputIterator Iterator = std::common_type_t<From, To>>
    kxstring& replace(const_iterator first, const_iterator last, From from, To to)
    {
        return replace(first, last, std::wstring(Iterator(from), Iterator(to)));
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
    iterator Insert(const_iterator place, const std::wstring& text)
    {
        const difference_type offset = place - cbegin();
        replace(place, place, text);
        return begin() + offset;
    }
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
