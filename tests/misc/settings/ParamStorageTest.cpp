/*
 * Stores typed values, texts and blocks by name and reads them back, partly through the raw
 * settings beneath. A storage builds its key from company, product and section, and a value is
 * accepted when its kind and length fit the type asked for. Further tests cover listing and
 * deleting, a storage supplied by the host program, and the copying of settings from older roots.
 */
#include "misc/settings/LegacyRegistryMigration.h"
#include "misc/settings/kxWinRegOrCustomParamStorage.h"
#include "misc/settings/kxWinRegParamStorage.h"
#include "platform/SettingsStore.h"
#include "support/Exceptions.h"
#include "support/Processes.h"

#include <limits>

using namespace misc;

namespace
{

// The key under which the fixture's storage keeps its values: its three names in order, behind a
// common root.
constexpr wchar_t groupKey[] = L"Software\\KX\\zentrak\\Camera";

class ParamStorage : public testing::Test
{
protected:
    // Declared before the storage, so it is set up first and outlives it.
    support::SettingsFolder folder;
    kxWinRegParamStorage storage{L"KX", L"zentrak", L"Camera"};
};

// Puts the names into one string, so that a single comparison covers their number, their order and
// their spelling.
std::wstring Names(const std::vector<kxParamStorage::Entry>& entries)
{
    std::wstring names;
    for (const auto& entry : entries)
        names += entry.name + L";";
    return names;
}

} // namespace

TEST_F(ParamStorage, ValuesAreTheBytesOfTheirType)
{
    storage.SetDouble(L"half", 0.5);
    storage.SetBool(L"flag", true);
    storage.SetInt64(L"wide", std::numeric_limits<std::int64_t>::min());
    EXPECT_EQ(storage.GetDouble(L"half"), 0.5);
    EXPECT_TRUE(storage.GetBool(L"flag"));
    EXPECT_EQ(storage.GetInt64(L"wide"), std::numeric_limits<std::int64_t>::min());
    EXPECT_EQ(storage.GetIntOrDefault(L"missing", 7), 7);

    auto settings = platform::ReadSettings();
    // 0.5 is 0x3FE0000000000000 as a double, stored with the lowest byte first. The length is
    // given because the zeros would otherwise end the string at once.
    EXPECT_EQ(settings[groupKey][L"half"].bytes, std::string("\0\0\0\0\0\0\xE0\x3F", 8));
    EXPECT_EQ(settings[groupKey][L"half"].kind, 3u);
    EXPECT_EQ(settings[groupKey].size(), 3u) << "reading a default stores nothing";
}

TEST_F(ParamStorage, AnotherSizeOrKindIsNoValue)
{
    storage.SetInt(L"value", -1);
    // Both types have four bytes and the same kind, so the bits of -1 are read as the largest
    // unsigned value.
    EXPECT_EQ(storage.GetUInt(L"value"), 0xFFFFFFFFu);
    // Four stored bytes don't fit a short. The default is returned, although the low half would
    // have given a plausible -1.
    EXPECT_EQ(storage.GetShortOrDefault(L"value", 5), 5);
    // A target that is too small and one that is too large fail in different ways: here the value
    // doesn't fit, below it fits but leaves four of eight bytes unfilled.
    EXPECT_MESSAGE(storage.GetShort(L"value"),
                   L"Couldn't read parameter value: (Couldn't read registry value:value [Message too long].)");
    EXPECT_MESSAGE(storage.GetInt64(L"value"),
                   L"Couldn't read parameter value: (Parameter type/length mismatch:value [Success].)");

    // The bytes stay as they were and just the kind changes, which is enough to make the value
    // unreadable as a number or a block.
    platform::ChangeSettings([](platform::Settings& settings) { settings[groupKey][L"value"].kind = 4; });
    EXPECT_THROW(storage.GetInt(L"value"), kxParamStorageException);
    EXPECT_THROW(storage.GetBinary(L"value"), kxParamStorageException);
}

TEST_F(ParamStorage, TextsComeWithTheirLength)
{
    // The last two characters form a surrogate pair and must come back as the same two units, not
    // joined into one.
    storage.SetString(L"Title", L"\u00C4\xD83D\xDE00");
    storage.SetString(L"empty", L"");
    // All four characters are handed over, but reading stops at the zero and returns "ab".
    storage.SetString(L"zero", kxstring(L"ab\0c", 4));
    EXPECT_EQ(storage.GetString(L"Title"), L"\u00C4\xD83D\xDE00");
    EXPECT_EQ(storage.GetString(L"empty"), L"");
    EXPECT_EQ(storage.GetString(L"zero"), L"ab");
    EXPECT_EQ(storage.GetStringOrDefault(L"missing", L"default"), L"default");
    // Each text has a companion entry for its length. The order ignores case, or else Title would
    // come before empty.
    EXPECT_EQ(Names(storage.GetParameterNames()),
              L"empty;emptywrps_string_length;Title;Titlewrps_string_length;zero;zerowrps_string_length;");

    // A false length is noticed and refused instead of being used to read beyond the text.
    storage.SetUInt(L"Titlewrps_string_length", 0xFFFFFFFF);
    EXPECT_MESSAGE(storage.GetString(L"Title"),
                   L"Couldn't read parameter value: (Couldn't read string parameter:Title [Success].)");
}

TEST_F(ParamStorage, BlocksKeepTheirLength)
{
    const std::vector<std::byte> block(1000, std::byte(0xAB));
    storage.SetBinary(L"block", block);
    storage.SetBinary(L"nothing", {});
    EXPECT_EQ(storage.GetBinary(L"block"), block);
    // An empty block is a value in its own right, unlike a missing one, which throws.
    EXPECT_TRUE(storage.GetBinary(L"nothing").empty());
    EXPECT_THROW(storage.GetBinary(L"missing"), kxParamStorageException);
}

TEST_F(ParamStorage, ListsAndDeletes)
{
    storage.SetInt(L"value", 1);
    kxWinRegParamStorage(L"KX", L"zentrak", L"Camera\\left").SetInt(L"x", 1);
    // Constructing a storage is enough to create its section, even if no value follows.
    kxWinRegParamStorage(L"KX", L"zentrak", L"Camera\\left lens");
    kxWinRegParamStorage(L"KX", L"zentrak", L"Camera\\left\\deep");
    // Just the direct children are listed, so deep is absent. The name "left lens" begins like
    // left but is a section beside it.
    EXPECT_EQ(Names(storage.GetSectionNames()), L"left;left lens;");

    const std::wstring prefix = L"Couldn't delete parameter/section from the parameter storage: (";
    // This section still contains another one and is refused, while "left lens" below has none and
    // can go.
    EXPECT_MESSAGE(storage.DeleteSection(L"left"), prefix + L"Directory not empty)");
    EXPECT_MESSAGE(storage.DeleteSection(L"right"), prefix + L"No such file or directory)");
    EXPECT_MESSAGE(storage.DeleteParameter(L"none"), prefix + L"No such file or directory)");
    storage.DeleteSection(L"left lens");
    storage.DeleteParameter(L"value");
    EXPECT_EQ(Names(storage.GetSectionNames()), L"left;");
    EXPECT_EQ(Names(storage.GetParameterNames()), L"");
}

TEST_F(ParamStorage, MovesWithItsNames)
{
    storage.SetInt(L"value", 1);
    // From here on the storage reads and writes in the other section, where the value doesn't
    // exist.
    storage.SetSection(L"Other");
    EXPECT_EQ(storage.GetIntOrDefault(L"value", 0), 0);

    setenv("XDG_CONFIG_HOME", "/proc", 1);
    EXPECT_THROW(storage.SetSection(L"Third"), kxParamStorageException);
    EXPECT_THROW(storage.GetParameterNames(), kxParamStorageException);
    // Where the caller supplies a default, an unreachable store counts as a missing value. The
    // calls above have no such way out and throw.
    EXPECT_EQ(storage.GetIntOrDefault(L"value", 3), 3);
}

TEST_F(ParamStorage, ACustomStorageTakesOver)
{
    kxWinRegParamStorage custom(L"Host", L"product", L"section");
    kxWinRegOrCustomParamStorage::SetCustomParamStorage(&custom);
    kxWinRegOrCustomParamStorage wrapper(L"KX", L"zentrak", L"Camera");
    // The wrapper chose its target when it was built, so clearing the shared pointer no longer
    // affects it. The custom storage must live as long as the wrapper.
    kxWinRegOrCustomParamStorage::SetCustomParamStorage(nullptr);

    EXPECT_FALSE(wrapper.OwnsTarget());
    EXPECT_EQ(wrapper.GetCompany(), L"Host");
    // The wrapper may not move a storage it doesn't own: the section stays as the host set it, and
    // the value written next lands there.
    wrapper.SetSection(L"mine");
    EXPECT_EQ(custom.GetSection(), L"section");
    wrapper.SetInt(L"value", 4);
    EXPECT_EQ(custom.GetInt(L"value"), 4);

    kxWinRegOrCustomParamStorage own(L"KX", L"zentrak", L"Camera");
    EXPECT_TRUE(own.OwnsTarget());
    // The 4 went to the custom storage, so the wrapper's own one doesn't know the value.
    EXPECT_EQ(own.GetIntOrDefault(L"value", 0), 0);
}

TEST(LegacyMigration, CopiesWhatIsMissing)
{
    const support::SettingsFolder folder;
    platform::ChangeSettings(
        [](platform::Settings& settings)
        {
            // Two old roots offer the same value, a third root merely begins with the same
            // letters, and the current root already holds one of the values.
            settings[L"Software\\Quillark\\Some"] = {{L"shared", {3, "old"}}, {L"changed", {3, "old"}}};
            settings[L"Software\\Gantrix\\Some"] = {{L"shared", {4, "newer"}}};
            settings[L"Software\\GantrixOther"] = {{L"shared", {3, "foreign"}}};
            settings[L"Software\\KX\\Some"] = {{L"changed", {3, "by the user"}}};
        });

    // As long as this variable is set the migration copies nothing, and the current root keeps its
    // single value.
    setenv("KX_KEEP_OLD_KX_REGISTRY", "", 1);
    MigrateLegacyRegistryRoots();
    unsetenv("KX_KEEP_OLD_KX_REGISTRY");
    EXPECT_EQ(platform::ReadSettings()[L"Software\\KX\\Some"].size(), 1u);

    MigrateLegacyRegistryRoots();
    auto settings = platform::ReadSettings();
    // The old roots remain after copying, and no key is created for the foreign root.
    EXPECT_EQ(settings.size(), 4u);
    // Where both old roots have a value, this one wins, and its kind comes along with the bytes.
    EXPECT_EQ(settings[L"Software\\KX\\Some"][L"shared"].bytes, "newer");
    EXPECT_EQ(settings[L"Software\\KX\\Some"][L"shared"].kind, 4u);
    EXPECT_EQ(settings[L"Software\\KX\\Some"][L"changed"].bytes, "by the user");
}
