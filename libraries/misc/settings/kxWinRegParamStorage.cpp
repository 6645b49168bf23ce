/*
 * Maps named values to one key of the user's settings, whose path is made of company, product and
 * section. OpenKey finds or creates that key and leaves its path in m_key, which the other methods
 * use for their reads and changes. Values travel as raw bytes in a platform::Setting and must come
 * back with the binary kind and, except for binary data, with the expected size. The helpers raise
 * failures as std::system_error, and Try or Delete turns these into kxParamStorageException.
 */
#include "misc/settings/kxWinRegParamStorage.h"

#include "misc/errors/kxmiscException.h"
#include "misc/settings/kxCompatibilityChecker.h"
#include "platform/SettingsStore.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <ranges>
#include <set>
#include <system_error>

namespace misc
{

namespace
{

using Type = kxParamStorageException::Type;
using Key = platform::SettingsKey;

// Added to a text's name for the value that holds its length: "Title" is accompanied by
// "Titlewrps_string_length".
constexpr wchar_t lengthSuffix[] = L"wrps_string_length";

[[noreturn]] void Throw(Type type, const kxstring& detail, const std::error_code& error)
{
    throw kxParamStorageException(type, detail + L" [" + kxstring(error.message()) + L"].");
}

[[noreturn]] void ThrowMismatch(const kxstring& detail)
{
    // There is no system error behind a mismatch, so the brackets hold the message of error code
    // 0.
    Throw(Type::Read, detail, std::error_code());
}

/// Turns the system's errors into the storage's own.
template <class Action>
auto Try(Type type, const kxstring& detail, Action action)
{
    // Other exceptions, such as std::bad_alloc, pass through unchanged.
    try
    {
        return action();
    }
    catch (const std::system_error& error)
    {
        Throw(type, detail, error.code());
    }
}

void Require(bool condition, std::errc error)
{
    if (!condition)
        throw std::system_error(std::make_error_code(error));
}

Key ReadKey(const std::wstring& path)
{
    // The path is empty after a failed OpenKey. A group that doesn't exist gives an empty key
    // instead of an error, so a value looked up in it counts as missing.
    Require(!path.empty(), std::errc::bad_file_descriptor);
    return platform::ReadSettings()[path];
}

/// A value larger than the maximum isn't read.
platform::Setting ReadValue(const std::wstring& path, const std::wstring& name,
                            std::uint64_t maximum = std::numeric_limits<std::uint64_t>::max())
{
    const Key key = ReadKey(path);
    const auto value = key.find(name);
    Require(value != key.end(), std::errc::no_such_file_or_directory);
    Require(value->second.bytes.size() <= maximum, std::errc::message_size);
    return value->second;
}

void WriteValues(const std::wstring& path, const Key& values)
{
    // Values that aren't named here stay as they are, and the group is made again if it has gone.
    // All the values go into one change, which keeps a text and its length together.
    platform::ChangeSettings(
        [&](platform::Settings& settings)
        {
            for (const auto& [name, value] : values)
                settings[path][name] = value;
        });
}

// Counterpart of Try for deletions: the detail is only the system's message, without the name. The
// callbacks report a missing or non-empty target by throwing std::system_error from inside the
// change.
void Delete(const std::wstring& path, const std::function<void(platform::Settings&)>& erase)
{
    try
    {
        Require(!path.empty(), std::errc::bad_file_descriptor);
        platform::ChangeSettings(erase);
    }
    catch (const std::system_error& error)
    {
        throw kxParamStorageException(Type::Delete, kxstring(error.code().message()));
    }
}

platform::Setting MakeSetting(std::span<const std::byte> bytes)
{
    // The kind keeps the default of platform::Setting. IsBinary accepts the value later only if
    // that default is binary.
    return {.bytes = std::string(reinterpret_cast<const char*>(bytes.data()), bytes.size())};
}

template <class Names>
std::vector<kxParamStorage::Entry> MakeEntries(const Names& names)
{
    std::vector<kxParamStorage::Entry> entries;
    for (const std::wstring& name : names)
        entries.push_back({name, {}});
    return entries;
}

bool IsBinary(const platform::Setting& setting, std::uint64_t size)
{
    return setting.kind == platform::Setting::binary && setting.bytes.size() == size;
}

} // namespace

kxWinRegParamStorage::kxWinRegParamStorage(const kxstring& company, const kxstring& product, const kxstring& section)
    : kxParamStorage(company, product, section)
{
    // When OpenKey throws, no object comes into being.
    RunStartUpCheck();
    OpenKey();
}

void kxWinRegParamStorage::SetCompany(const kxstring& company)
{
    // The name must change first, because OpenKey builds the path from it. If opening fails, the
    // new name stays and m_key is empty.
    kxParamStorage::SetCompany(company);
    OpenKey();
}

void kxWinRegParamStorage::SetProduct(const kxstring& product)
{
    // Each setter opens its key at once, so changing the company and then the product also creates
    // the group in between if it is missing.
    kxParamStorage::SetProduct(product);
    OpenKey();
}

void kxWinRegParamStorage::SetSection(const kxstring& section)
{
    kxParamStorage::SetSection(section);
    OpenKey();
}

void kxWinRegParamStorage::OpenKey()
{
    // Cleared first and set last, so that a failure leaves no path of the former group behind for
    // later calls to use.
    m_key.clear();
    const kxstring path = L"Software\\" + GetCompany() + L"\\" + GetProduct() + L"\\" + GetSection();
    Try(Type::Open, L"Couldn't open registry for the key: HKEY_CURRENT_USER\\" + path,
        [&]
        {
            // An existing key can be used where nothing can be written.
            if (!platform::ReadSettings().contains(path))
                platform::ChangeSettings([&](platform::Settings& settings) { settings[path]; });
        });
    m_key = path;
}

void kxWinRegParamStorage::SetValue(const kxstring& name, std::span<const std::byte> value)
{
    // Makes the group again if it was deleted since the last call.
    OpenKey();
    Try(Type::Write, L"Couldn't write registry value:" + name,
        [&] {
            WriteValues(m_key, {{name, MakeSetting(value)}});
        });
}

void kxWinRegParamStorage::GetValue(const kxstring& name, std::span<std::byte> value)
{
    OpenKey();
    // Both wrong sizes end as a Read exception, by different ways. For a 4-byte value, 8 stored
    // bytes already fail in ReadValue, while 2 bytes get through and fail in IsBinary.
    const platform::Setting setting =
        Try(Type::Read, L"Couldn't read registry value:" + name, [&] { return ReadValue(m_key, name, value.size()); });
    if (!IsBinary(setting, value.size()))
        ThrowMismatch(L"Parameter type/length mismatch:" + name);
    // Reached only with equal sizes, so a failed read leaves the caller's bytes untouched.
    std::memcpy(value.data(), setting.bytes.data(), value.size());
}

void kxWinRegParamStorage::SetString(const kxstring& name, const kxstring& text)
{
    OpenKey();
    // The length is stored in 32 bits, so a longer text must be refused before the cast.
    if (text.size() > std::numeric_limits<std::uint32_t>::max())
        throw kxmiscException(2578);
    const auto length = static_cast<std::uint32_t>(text.size());
    const std::vector<std::uint16_t> units(text.begin(), text.end());
    Try(Type::Write, L"Couldn't write string parameter:" + name,
        [&]
        {
            // The length counts 16-bit units, not bytes, and no closing zero is stored: "abc"
            // gives the length 3 and 6 bytes of text.
            WriteValues(m_key, {{name + lengthSuffix, MakeSetting(std::as_bytes(std::span(&length, 1)))},
                                {name, MakeSetting(std::as_bytes(std::span(units)))}});
        });
}

kxstring kxWinRegParamStorage::GetString(const kxstring& name)
{
    const kxstring detail = L"Couldn't read string parameter:" + name;
    return Try(Type::Read, detail,
               [&]
               {
                   std::uint32_t length = 0;
                   const platform::Setting storedLength = ReadValue(m_key, name + lengthSuffix, sizeof length);
                   if (!IsBinary(storedLength, sizeof length))
                       ThrowMismatch(detail);
                   std::memcpy(&length, storedLength.bytes.data(), sizeof length);

                   // Widened before multiplying, since a length of 0x80000000 would give 0 in 32
                   // bits.
                   const std::uint64_t size = std::uint64_t(length) * sizeof(std::uint16_t);
                   // With a length of 3 the text must have exactly 6 bytes. Up to 8 are read and
                   // then judged by IsBinary; more than that fails in ReadValue.
                   const platform::Setting storedText = ReadValue(m_key, name, size + sizeof(std::uint16_t));
                   if (!IsBinary(storedText, size))
                       ThrowMismatch(detail);
                   // Allocated only after the stored text has confirmed the length, so a wrong
                   // length can't ask for a huge buffer.
                   std::vector<std::uint16_t> units(length);
                   std::ranges::copy(storedText.bytes, reinterpret_cast<char*>(units.data()));
                   return kxstring(std::wstring(units.begin(), std::find(units.begin(), units.end(), 0)));
               });
}

void kxWinRegParamStorage::SetBinary(const kxstring& name, std::span<const std::byte> bytes)
{
    OpenKey();
    Try(Type::Write, L"Couldn't write binary parameter:" + name,
        [&] {
            WriteValues(m_key, {{name, MakeSetting(bytes)}});
        });
}

std::vector<std::byte> kxWinRegParamStorage::GetBinary(const kxstring& name)
{
    const platform::Setting setting =
        Try(Type::Read, L"Couldn't read binary parameter:" + name, [&] { return ReadValue(m_key, name); });
    // Compares the size with itself, so only the kind decides: binary data may have any length,
    // including 0.
    if (!IsBinary(setting, setting.bytes.size()))
        ThrowMismatch(L"Parameter type/length mismatch:" + name);
    const auto bytes = std::as_bytes(std::span(setting.bytes));
    return {bytes.begin(), bytes.end()};
}

std::vector<kxParamStorage::Entry> kxWinRegParamStorage::GetSectionNames()
{
    return Try(Type::Read, L"Couldn't list the sections of " + m_key,
               [&]
               {
                   Require(!m_key.empty(), std::errc::bad_file_descriptor);
                   const kxstring prefix = m_key + L"\\";
                   // A set, because a section turns up once for itself and again for each key
                   // below it.
                   std::set<std::wstring, platform::SettingNameOrder> names;
                   // Cuts out the part after the prefix up to the next backslash. With the prefix
                   // "Software\A\B\C\" of 15 characters, "Software\A\B\C\D\E" has its next
                   // backslash at 16, which leaves 1 character, "D". Without another backslash the
                   // count becomes huge and substr stops at the end of the path.
                   for (const auto& [path, key] : platform::ReadSettings())
                       if (platform::HasPrefix(path, prefix))
                           names.insert(path.substr(prefix.size(), path.find(L'\\', prefix.size()) - prefix.size()));
                   return MakeEntries(names);
               });
}

std::vector<kxParamStorage::Entry> kxWinRegParamStorage::GetParameterNames()
{
    return Try(Type::Read, L"Couldn't list the parameters of " + m_key,
               [&]
               {
                   // Held in a variable because the view of its names refers to it. The length
                   // values of texts are listed like other parameters.
                   const Key key = ReadKey(m_key);
                   return MakeEntries(std::views::keys(key));
               });
}

void kxWinRegParamStorage::DeleteSection(const kxstring& name)
{
    Delete(m_key,
           [&](platform::Settings& settings)
           {
               const kxstring path = m_key + L"\\" + name;
               // The first path at or after the section's own prefix shows whether anything lies
               // below it. The closing backslash keeps a neighbour such as "Tools2" from counting
               // as part of "Tools".
               const auto below = settings.lower_bound(path + L"\\");
               Require(below == settings.end() || !platform::HasPrefix(below->first, path + L"\\"),
                       std::errc::directory_not_empty);
               Require(settings.erase(path) != 0, std::errc::no_such_file_or_directory);
           });
}

void kxWinRegParamStorage::DeleteParameter(const kxstring& name)
{
    // erase returns the number of values removed, so 0 means that the name wasn't there.
    Delete(m_key, [&](platform::Settings& settings)
           { Require(settings[m_key].erase(name) != 0, std::errc::no_such_file_or_directory); });
}

} // namespace misc
