#pragma once

#include <cstddef>
#include <functional>
#include <string>

namespace misc
{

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
    /// Narrow text is in the system code page; what can't be converted gives an empty text.
    kxstring(const char* text);
    /// Reads up to the first zero byte.
    kxstring(const std::string& text);

    /// Unit by unit under the process's locale: in the default one only ASCII letters change.
    kxstring ToLowerCopy() const;

    /// Empty when the text can't be converted.
    std::string WideToMultiByte() const;
    /// Length -1 reads up to the terminating zero. A null pointer gives an empty text.
    static std::wstring MultiByteToWide(const char* text, int length);
};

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
