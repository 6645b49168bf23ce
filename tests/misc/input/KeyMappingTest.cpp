/*
 * Checks how key names turn into key codes and back, and how key bindings are read, layered and
 * written. The fixture is itself the mapping service, so tests call its loading, saving and
 * binding methods directly. Text usually goes into a file in a temporary folder, is read by the
 * parser or the service, and the resulting map is compared as a whole. The sheet supplies the
 * keywords that a line may name.
 */
#include "misc/input/keys/kxKeyMappingService.h"

#include "support/Exceptions.h"
#include "support/TemporaryFolder.h"

namespace
{

using namespace misc;

// In each pair the first string is the action, which is the key of the maps, and the second is the
// keyword that stands in the file: ZOOMIN=Q binds Zoom.
struct Sheet : kxKeyMappingActionStringSheet
{
    Sheet() { Sheet::FillSheet(); }
    void FillSheet() override
    {
        AddPair({L"Zoom", L"ZOOMIN"});
        AddPair({L"Fit", L"FIT"});
        AddPair({L"Turn", L"TURN"});
        AddPair({L"Pan", L"PAN"});
    }
};

kxKeyCombination Key(const wchar_t* name, std::uint16_t modifiers = 0)
{
    return kxKeyCombination(KeyCodeFromName(name), modifiers);
}

class KeyMapping : public testing::Test, public kxKeyMappingService
{
protected:
    KeyMapping() : kxKeyMappingService(kxAutoPointer(new Sheet)) {}
    // Leaves the defaults empty, so that a test sees only the bindings it loads itself.
    void InitDefaultMapping() override {}

    // All texts go to the same file name, so a file has to be loaded before the next call.
    kxstring File(const std::string& text)
    {
        folder.Write("keys.txt", text);
        return folder("keys.txt");
    }

    TemporaryFolder folder;
    kxAutoPointer<Sheet> sheet{new Sheet};
};

TEST(KeyNames, LeadToTheirKeysAndBack)
{
    // Several names may lead to one key, but the way back has one spelling: "+" gives 187, which
    // is written "=". The flag separates keys with the same number, here 38. Unknown and empty
    // names give the empty key, whose name is empty.
    for (const auto& [name, key, written] : {std::tuple<kxstring, kxKeyCode, kxstring>{L"z", {90, false}, L"Z"},
                                             {L"uparrw", {38, true}, L"UpArrw"},
                                             {L"NUMUPARRW", {38, false}, L"NumUpArrw"},
                                             {L"+", {187, false}, L"="},
                                             {L"drMouse", {6144, false}, L"drMouse"},
                                             {L"F13", {}, L""},
                                             {L"", {}, L""}})
    {
        EXPECT_EQ(KeyCodeFromName(name), key) << ToStdString(name);
        EXPECT_EQ(KeyNameFromCode(key), written);
    }
    // Shift is 1, Ctrl 2 and Alt 4, so 6 gives C and A, while 8 matches none of them.
    EXPECT_EQ(ModifierNameFromMask(6), L"CA");
    EXPECT_EQ(ModifierNameFromMask(8), L"");
    EXPECT_EQ(Key(L"z", 7).ToString(), L"Ctrl+Shift+Alt+Z");
}

TEST_F(KeyMapping, ReadsWhatALineSays)
{
    // A known keyword with an unusable value still makes an entry, only without a key. An unknown
    // keyword makes none.
    const ActionKeyMap unbound{{L"Zoom", {}}};
    // The last line for a keyword wins. Key names may be lower case, modifiers may not, and only
    // the field behind the first comma counts: Q,SC,A gives 1 + 2 = 3. Quotes allow a separator as
    // the key. The overlong line ends the reading without an error, so Fit stays and Zoom is
    // missing.
    for (const auto& [text, expected] : std::vector<std::pair<std::string, ActionKeyMap>>{
             {"ZOOMIN=Q\r\n\r\nZOOMIN=W,C\r\n", {{L"Zoom", Key(L"W", 2)}}},
             {"ZOOMIN=q,c", {{L"Zoom", Key(L"Q")}}},
             {"ZOOMIN=Q,SC,A", {{L"Zoom", Key(L"Q", 3)}}},
             {"ZOOMIN=\"=\",C", {{L"Zoom", Key(L"=", 2)}}},
             {"ZOOMIN=Q=R", unbound},
             {"ZOOMIN= Q", unbound},
             {"ZOOMIN=,", unbound},
             {"ZOOMIN=", unbound},
             {"ZOOMIN=NoSuchKey,C", unbound},
             {"zoomin=Q\nZOOMIN = Q\n(ZOOMIN=Q", {}},
             {"FIT=F\n" + std::string(2048, 'x') + "\nZOOMIN=Q", {{L"Fit", Key(L"F")}}}})
    {
        // The stale entry must be gone afterwards, because parsing replaces the map's content.
        ActionKeyMap mapping{{L"Stale", {}}};
        EXPECT_TRUE(kxKeyMappingParser(File(text), sheet).Parse(mapping));
        EXPECT_EQ(mapping, expected) << text;
    }
}

TEST_F(KeyMapping, NamesAMalformedLineAndKeepsItsBindings)
{
    const kxstring file = File("(keys\nFIT=F\n==\n");
    ActionKeyMap mapping;
    EXPECT_MESSAGE(kxKeyMappingParser(file, sheet).Parse(mapping),
                   L"Parse exception in file: " + file + L" at line 3 (==)");
    EXPECT_EQ(mapping.size(), 1u);

    // The service takes nothing over from a file that fails, not even the good FIT line.
    for (const kxstring& bad : {file, folder("missing"), kxstring()})
    {
        EXPECT_FALSE(LoadMapping(bad));
        EXPECT_FALSE(LoadDefaultMapping(bad));
    }
    EXPECT_TRUE(GetMapping().empty() && GetDefaultMapping().empty() && GetMappingFileName().empty());
}

TEST_F(KeyMapping, LaysFilesOverEachOther)
{
    ASSERT_TRUE(LoadDefaultMapping(File("ZOOMIN=Z\nFIT=F")));
    ASSERT_TRUE(LoadMapping(File("ZOOMIN=Q")));
    // Loading a mapping starts from the defaults of that moment, so Fit got F there. This later G
    // reaches the defaults alone.
    ASSERT_TRUE(LoadDefaultMapping(File("FIT=G")));
    EXPECT_EQ(GetMapping(), (ActionKeyMap{{L"Zoom", Key(L"Q")}, {L"Fit", Key(L"F")}}));
    EXPECT_EQ(GetDefaultMapping(), (ActionKeyMap{{L"Zoom", Key(L"Z")}, {L"Fit", Key(L"G")}}));
    EXPECT_EQ(GetAction(Key(L"Q")), L"Zoom");
    EXPECT_EQ(GetAction(Key(L"Q", 1)), L"Action_Unknown");
}

TEST_F(KeyMapping, WritesWhatItCanReadAgain)
{
    GetMapping() = {{L"Zoom", Key(L"=", 5)}, {L"Fit", {}}, {L"Turn", Key(L",", 2)}, {L"Pan", Key(L",")}};
    ASSERT_TRUE(SaveMapping(folder("saved")));
    // The literal is split because F would otherwise be read as a further hex digit of \xFE, and
    // the length is given because the text contains zeros.
    EXPECT_EQ(folder.Read("saved").substr(0, 6), std::string("\xFF\xFE"
                                                             "F\0I\0",
                                                             6));
    ActionKeyMap read;
    kxKeyMappingParser(folder("saved"), sheet).Parse(read);
    EXPECT_EQ(read, GetMapping());
    EXPECT_FALSE(SaveMapping(folder("no/such/folder")));
}

TEST_F(KeyMapping, RefusesWhatTheSheetLacksOrHasAlready)
{
    EXPECT_CODE(AddBinding(GetMapping(), {L"Fly", {}}), 8002);
    EXPECT_CODE(sheet->GetActionString(L"fit"), 8003);
    EXPECT_CODE(sheet->GetKeyword(L"Fly"), 8004);
    // The constructor has filled the sheet already, so a second filling meets pairs that exist.
    EXPECT_CODE(sheet->FillSheet(), 8005);
}

} // namespace
