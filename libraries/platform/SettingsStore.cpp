/*
 * Keeps the settings in one text file that is parsed into nested maps and written back as a whole.
 * Reading takes no lock, because the file is replaced by a rename, and a reader gets either the
 * old or the new one complete. A change holds an exclusive lock on a separate file while it reads,
 * parses, lets the caller alter the maps, formats them, writes a new file and renames it over the
 * old one. Failed system calls surface as std::system_error.
 */
#include "platform/SettingsStore.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <charconv>
#include <cstdlib>
#include <cwchar>
#include <filesystem>
#include <optional>
#include <string_view>
#include <system_error>

namespace platform
{

namespace
{

[[noreturn]] void ThrowSystemError(const std::filesystem::path& path)
{
    throw std::system_error(errno, std::generic_category(), path.string());
}

// Folds ASCII only and ignores the locale, so names sort the same way in every process.
wchar_t ToLower(wchar_t unit)
{
    return unit >= L'A' && unit <= L'Z' ? unit - L'A' + L'a' : unit;
}

class SettingsFile
{
public:
    // Opening comes last, so errno still tells the reason when the caller finds the file not open.
    // A file created here is open to its owner only.
    SettingsFile(const std::filesystem::path& path, int flags)
        : m_path(path), m_number(open(path.c_str(), flags | O_CLOEXEC, 0600))
    {
    }
    ~SettingsFile()
    {
        if (IsOpen())
            close(m_number);
    }
    SettingsFile(const SettingsFile&) = delete;
    SettingsFile& operator=(const SettingsFile&) = delete;

    bool IsOpen() const { return m_number >= 0; }

    std::string Read() const
    {
        std::string text;
        char block[16384];
        // Zero means the end of the file and ends the loop. A read interrupted by a signal is
        // tried again.
        while (const ssize_t count = read(m_number, block, sizeof block))
        {
            if (count > 0)
                text.append(block, static_cast<std::size_t>(count));
            else if (errno != EINTR)
                ThrowSystemError(m_path);
        }
        return text;
    }

    void Write(std::string_view text) const
    {
        while (!text.empty())
        {
            const ssize_t count = write(m_number, text.data(), text.size());
            // The system may take only part of the text; the rest goes into the next round.
            if (count >= 0)
                text.remove_prefix(static_cast<std::size_t>(count));
            else if (errno != EINTR)
                ThrowSystemError(m_path);
        }
        // The data must be on the disk before the caller renames the file, or a crash could leave
        // the final name with incomplete contents.
        if (fdatasync(m_number) != 0)
            ThrowSystemError(m_path);
    }

    void Lock() const
    {
        while (flock(m_number, LOCK_EX) != 0)
            if (errno != EINTR)
                ThrowSystemError(m_path);
    }
    /// Closing alone would leave the lock with a process forked in the meantime.
    void Unlock() const { flock(m_number, LOCK_UN); }

private:
    std::filesystem::path m_path;
    int m_number;
};

std::filesystem::path GetFolder()
{
    const auto variable = [](const char* name) -> std::filesystem::path
    {
        const char* const value = std::getenv(name);
        // An unset variable gives an empty path, which isn't absolute, so unset, empty and
        // relative values are all passed over.
        return value ? value : "";
    };
    if (const auto folder = variable("XDG_CONFIG_HOME"); folder.is_absolute())
        return folder / "kx";
    if (const auto home = variable("HOME"); home.is_absolute())
        return home / ".config" / "kx";
    throw std::system_error(ENOENT, std::generic_category(), "the user's configuration folder");
}

// [Software\KX\zentrak\OpenmpParams]
// ThreadCount=3:08000000
//
// Kind and bytes are hexadecimal. In names, whatever isn't a plain letter, digit or sign is written
// as its number, like &#228;

void AppendName(std::string& text, const std::wstring& name)
{
    for (const wchar_t unit : name)
    {
        // These four have a meaning in the file: & opens a number, = ends a name, and brackets
        // enclose a path. So a=b is written as a&#61;b.
        if (unit >= L' ' && unit < 0x7F && !std::wcschr(L"&=[]", unit))
            text += static_cast<char>(unit);
        else
            text += "&#" + std::to_string(static_cast<std::uint32_t>(unit)) + ";";
    }
}

// Reverses AppendName. A plain byte becomes the unit of the same number; an & that doesn't begin a
// complete number makes the whole name invalid.
std::optional<std::wstring> ParseName(std::string_view text)
{
    std::wstring name;
    while (!text.empty())
    {
        if (text.front() != '&')
        {
            name += static_cast<unsigned char>(text.front());
            text.remove_prefix(1);
            continue;
        }
        std::uint32_t unit = 0;
        const char* const end = text.data() + text.size();
        if (!text.starts_with("&#"))
            return std::nullopt;
        const auto [next, error] = std::from_chars(text.data() + 2, end, unit);
        if (error != std::errc() || next == end || *next != ';')
            return std::nullopt;
        name += static_cast<wchar_t>(unit);
        // For &#61; the digits start at offset 2 and next points at the semicolon, so 5 characters
        // are removed.
        text.remove_prefix(static_cast<std::size_t>(next + 1 - text.data()));
    }
    return name;
}

std::optional<Setting> ParseSetting(std::string_view text)
{
    const auto parse = [](std::string_view digits, auto& value)
    {
        const char* const end = digits.data() + digits.size();
        const auto [next, error] = std::from_chars(digits.data(), end, value, 16);
        // Requires that every digit was used. Empty text, a stray character or a number too large
        // for the value is refused.
        return error == std::errc() && next == end;
    };
    Setting setting;
    const std::size_t colon = text.find(':');
    // The remainder includes the colon, so whole bytes make its length odd: :08000000 has 9
    // characters. An even length means half a byte and is refused.
    if (colon == text.npos || !parse(text.substr(0, colon), setting.kind) || (text.size() - colon) % 2 == 0)
        return std::nullopt;
    for (std::size_t i = colon + 1; i < text.size(); i += 2)
    {
        unsigned char byte = 0;
        if (!parse(text.substr(i, 2), byte))
            return std::nullopt;
        setting.bytes += static_cast<char>(byte);
    }
    return setting;
}

Settings Parse(std::string_view text)
{
    Settings settings;
    SettingsKey* key = nullptr;
    while (!text.empty())
    {
        // A last line without a line feed gives npos, which is cut to the rest of the text.
        const std::size_t length = std::min(text.find('\n'), text.size());
        std::string_view line = text.substr(0, length);
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        text.remove_prefix(std::min(length + 1, text.size()));

        if (line.starts_with('['))
        {
            const auto path = line.ends_with(']') ? ParseName(line.substr(1, line.size() - 2)) : std::nullopt;
            // An unreadable heading clears the key, so the lines below it are skipped and don't
            // land in the key before. A repeated heading adds to the key that is already there.
            key = path ? &settings[*path] : nullptr;
            continue;
        }
        const std::size_t equals = line.find('=');
        if (!key || equals == line.npos)
            continue;
        const auto name = ParseName(line.substr(0, equals));
        const auto setting = ParseSetting(line.substr(equals + 1));
        // The last of several lines with the same name decides the value.
        if (name && setting)
            (*key)[*name] = *setting;
    }
    return settings;
}

// Writes in the order of the maps, so the same contents give the same text. ChangeSettings relies
// on this to see whether anything changed.
std::string Format(const Settings& settings)
{
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (const auto& [path, key] : settings)
    {
        text += '[';
        AppendName(text, path);
        text += "]\n";
        for (const auto& [name, setting] : key)
        {
            AppendName(text, name);
            // Enough for the largest 32-bit kind, ffffffff.
            char kind[8];
            text += '=';
            text.append(kind, std::to_chars(kind, kind + sizeof kind, setting.kind, 16).ptr);
            text += ':';
            for (const char byte : setting.bytes)
            {
                // The cast comes first because a plain char may be negative, and shifting it would
                // give an index below zero. The byte E4 gives digits 14 and 4.
                text += digits[static_cast<unsigned char>(byte) >> 4];
                text += digits[byte & 0xF];
            }
            text += '\n';
        }
    }
    return text;
}

std::string ReadText(const std::filesystem::path& path)
{
    const SettingsFile file(path, O_RDONLY);
    if (file.IsOpen())
        return file.Read();
    // A missing file means no settings yet. Any other failure must not look like that, or the next
    // change would replace the existing settings with nearly nothing.
    if (errno != ENOENT)
        ThrowSystemError(path);
    return {};
}

} // namespace

bool SettingNameOrder::operator()(const std::wstring& a, const std::wstring& b) const
{
    // Names that differ only in ASCII case compare as equal, so the maps hold one entry for them.
    return std::ranges::lexicographical_compare(a, b, {}, ToLower, ToLower);
}

bool HasPrefix(const std::wstring& path, const std::wstring& prefix)
{
    // A path shorter than the prefix doesn't match, and an empty prefix matches every path. Parts
    // of a path aren't looked at: Software\KX is also a prefix of Software\KXY.
    return std::ranges::equal(std::wstring_view(path).substr(0, prefix.size()), prefix, {}, ToLower, ToLower);
}

Settings ReadSettings()
{
    return Parse(ReadText(GetFolder() / "settings"));
}

void ChangeSettings(const std::function<void(Settings&)>& change)
{
    const std::filesystem::path folder = GetFolder();
    std::filesystem::create_directories(folder);
    const std::filesystem::path path = folder / "settings";

    // The settings themselves can't carry the lock, because they are replaced.
    const SettingsFile lock(folder / "settings.lock", O_RDWR | O_CREAT);
    if (!lock.IsOpen())
        ThrowSystemError(folder / "settings.lock");
    lock.Lock();
    // Unlocks on every way out, also when the change throws. Declared after the lock file, it is
    // destroyed first, while the file is still open.
    const struct Unlocker
    {
        const SettingsFile& lock;
        ~Unlocker() { lock.Unlock(); }
    } unlocker{lock};

    // Read only once the lock is held; otherwise a change stored by another process in between
    // would be lost.
    const std::string before = ReadText(path);
    Settings settings = Parse(before);
    change(settings);
    const std::string after = Format(settings);
    // Compares texts, so a file with skipped lines or other formatting is rewritten even if the
    // change did nothing.
    if (after == before)
        return;

    const std::filesystem::path newPath = folder / "settings.new";
    std::filesystem::remove(newPath); // left by a process that died, or a link to another file
    {
        // O_EXCL insists on a new file and doesn't follow a link. The block closes the file before
        // it is renamed.
        const SettingsFile file(newPath, O_WRONLY | O_CREAT | O_EXCL);
        if (!file.IsOpen())
            ThrowSystemError(newPath);
        file.Write(after);
    }
    // Both names are in one folder, so the system can swap the file in a single step.
    std::filesystem::rename(newPath, path);
}

} // namespace platform
