/*
 * Lists, copies, replaces and deletes whole folder trees in a temporary folder. The finder tests
 * collect paths by filter, order them and look for names that collide. The folder tests then check
 * that a tree is copied or removed completely, that links are treated as entries and not entered,
 * and that a refused or failed copy leaves the old target as it was. Some tests change the current
 * folder or permissions, which must be put back before they end.
 */
#include "misc/files/kxFileFinder.h"
#include "misc/files/kxFileSystem.h"
#include "support/Exceptions.h"
#include "support/Processes.h"
#include "support/TemporaryFolder.h"

#include <gmock/gmock.h>

#include <sys/stat.h>

using misc::kxFileFinder;
using misc::kxFileSystem;
using misc::kxstring;
using testing::ElementsAre;
using SortMode = misc::kxFileFinder::SortMode;

TEST(FileFinder, ListsWhatItsFiltersMatch)
{
    const TemporaryFolder folder;
    for (const char* name : {"b.txt", "A.txt", "c.dat", "README"})
        folder.Write(name, "");
    // Each call builds a new finder, so filters of one check don't reach the next.
    const auto found = [&](std::initializer_list<const wchar_t*> filters)
    {
        kxFileFinder finder(folder());
        for (const wchar_t* filter : filters)
            finder.AddFilter(filter);
        EXPECT_TRUE(finder.Search(false, SortMode::SORT_BY_NAME));
        return finder.GetFiles();
    };
    // No filter means every file. Names are ordered by character value, which puts capitals first:
    // "README" comes before "b.txt".
    EXPECT_THAT(found({}), ElementsAre(folder("A.txt"), folder("README"), folder("b.txt"), folder("c.dat")));
    // Results are collected per filter and not made unique: "b.txt" matches both and appears
    // twice.
    EXPECT_THAT(found({L"*.txt", L"b.*"}), ElementsAre(folder("A.txt"), folder("b.txt"), folder("b.txt")));
    // The question mark takes "c", the first star "d" and the second star nothing, which leaves
    // "a" and "t" to match literally.
    EXPECT_THAT(found({L"?.*a*t"}), ElementsAre(folder("c.dat")));
    // In a search this filter also finds "README", which has no dot, although Matches rejects that
    // pair in the table further down.
    EXPECT_EQ(found({L"*.*"}).size(), 4u);
    EXPECT_FALSE(kxFileFinder(folder("missing")).Search(true, SortMode::SORT_BY_NAME));
}

TEST(FileFinder, SortsTheWholeTree)
{
    const TemporaryFolder folder;
    folder.Write("x/y/1", "333");
    folder.Write("x/2", "22");
    folder.Write("3", "1");
    // The link leads back to the root of the search. Following it would never end, so it is listed
    // as a folder but not entered.
    std::filesystem::create_directory_symlink(folder.Native(), folder.Native("x/loop"));

    kxFileFinder finder(folder());
    EXPECT_TRUE(finder.Search(true, SortMode::SORT_BY_SIZE));
    // The contents are 1, 2 and 3 bytes long, so the order by size is plain.
    EXPECT_THAT(finder.GetFiles(), ElementsAre(folder("3"), folder("x/2"), folder("x/y/1")));
    EXPECT_THAT(finder.GetDirectories(), ElementsAre(folder("x"), folder("x/loop"), folder("x/y")));
    finder.SortFiles(SortMode::SORT_BY_NAME);
    // Sorting again needs no new search. Whole paths are compared; by the last part alone, "1"
    // would come first and not last.
    EXPECT_EQ(finder.GetFiles().back(), folder("x/y/1"));
    EXPECT_MESSAGE(finder.SortFiles(SortMode(0)), L"kxFileFinder::SortFiles -> Unknown sort mode");
    // No search was started on this finder, yet the file is found one level down: the call looks
    // through the subfolders by itself.
    EXPECT_TRUE(kxFileFinder(folder()).ContainsFile(L"2"));
    EXPECT_FALSE(kxFileFinder(folder()).ContainsFile(L"4"));
}

TEST(FileFinder, TestsNamesByParts)
{
    // Case counts, a star may stand for nothing, and a dot in the filter needs one in the name.
    // The folder part of a filter is ignored, so "d\*" acts like "*". Texts on both sides of a
    // star may share characters: "ab*b" accepts "ab", with the one "b" serving twice.
    const struct
    {
        const wchar_t* filter;
        const wchar_t* name;
        bool matches;
    } cases[] = {
        {L"*", L"README", true},      {L"*.*", L"README", false},
        {L"*.*", L"a.b", true},       {L"*.txt", L"C:\\d\\a.txt", true},
        {L"*.txt", L"a.TXT", false},  {L"ab*", L"abc", true},
        {L"ab*", L"ab", true},        {L"*xyz", L"xy", false},
        {L"a*c.*", L"abc.txt", true}, {L"ab*b", L"ab", true},
        {L"a.*", L"a", false},        {L"a", L"a.b", false},
        {L"d\\*", L"README", true},   {L"d\\*", L"a.b", true},
    };
    for (const auto& expected : cases)
        EXPECT_EQ(kxFileFinder(L"", expected.filter).Matches(expected.name), expected.matches)
            << misc::ToStdString(expected.filter) << " " << misc::ToStdString(expected.name);
}

TEST(FileFinder, ReportsNamesThatDifferOnlyInCase)
{
    const TemporaryFolder folder;
    folder.Write("a/x.txt", "");
    folder.Write("b/y.txt", "");
    kxFileFinder finder(folder());
    finder.Search(true, SortMode::SORT_BY_NAME);
    // This call throws when names collide, so getting past it is the check that "x.txt" and
    // "y.txt" don't.
    finder.CheckForDuplicates();
    folder.Write("b/X.TXT", "");
    finder.ClearResults();
    finder.Search(true, SortMode::SORT_BY_NAME);
    // The check also prints a line. Capturing must start before the call, and the text is fetched
    // after it.
    testing::internal::CaptureStdout();
    // Only the last parts are compared, since the two files lie in different folders. The message
    // names the later one of the sorted list first.
    EXPECT_MESSAGE(finder.CheckForDuplicates(),
                   L"Duplicates found:\n" + folder("b/X.TXT") + L"\nAND\n" + folder("a/x.txt") + L"\n##########\n");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Duplicates found. Listed in exactoutput.dat_ns.\n");
}

TEST(Folder, IsCopiedWithAllThatIsInIt)
{
    const TemporaryFolder folder;
    folder.Write("source/Sub/file", "new");
    folder.Write("source/.svn/entries", "");
    folder.Write("target/old", "");
    folder.Write("outside/file", "");
    // The target is relative to the link's own folder. It leads to "outside" from the copy too,
    // because "target/Sub" lies equally deep.
    std::filesystem::create_directory_symlink("../../outside", folder.Native("source/Sub/link"));

    // With the third argument true, an existing target is refused.
    EXPECT_FALSE(kxFileSystem::CopyDirectory(folder("source"), folder("target"), true, false));
    EXPECT_FALSE(kxFileSystem::CopyDirectory(folder("missing"), folder("target"), false, false));
    // The second round meets the files and the link left by the first and must cope with them.
    for (int i = 0; i < 2; ++i)
    {
        // With the last argument true the copy is merged into the target: "old" stays, and ".svn"
        // is created but its entries are left out.
        EXPECT_TRUE(kxFileSystem::CopyDirectory(folder("source"), folder("target"), false, true));
        EXPECT_TRUE(std::filesystem::exists(folder.Native("target/old")));
        EXPECT_TRUE(std::filesystem::is_symlink(folder.Native("target/Sub/link")));
        EXPECT_TRUE(std::filesystem::is_empty(folder.Native("target/.svn")));
    }
    // With false the target is replaced: "old" is gone, and the content of ".svn" is copied like
    // the rest.
    EXPECT_TRUE(kxFileSystem::CopyDirectory(folder("source"), folder("target"), false, false));
    EXPECT_EQ(folder.Read("target/Sub/file"), "new");
    EXPECT_FALSE(std::filesystem::exists(folder.Native("target/old")));
    EXPECT_TRUE(std::filesystem::exists(folder.Native("target/.svn/entries")));

    // The target is the source itself, a folder inside it, or the folder around it. Replacing any
    // of these would destroy the source or copy it into itself.
    for (const char* overlapping : {"source", "source/Sub/copy", ""})
        EXPECT_FALSE(kxFileSystem::CopyDirectory(folder("source"), folder(overlapping), false, false)) << overlapping;
    EXPECT_EQ(folder.Read("source/Sub/file"), "new");
}

TEST(Folder, IsReplacedOnlyByAWholeCopy)
{
    const TemporaryFolder folder;
    folder.Write("source/file", "new");
    folder.Write("target/file", "old");
    // The current folder belongs to the whole process, so it is remembered here and restored at
    // the end for later tests.
    const std::filesystem::path before = std::filesystem::current_path();
    std::filesystem::current_path(folder.Native());

    const std::string pipe = folder.Native("source/pipe");
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    // The copy has to fail halfway without harm, so the old target may only give way once the new
    // content is complete.
    EXPECT_FALSE(kxFileSystem::CopyDirectory(L"source", L"target", false, false)) << "a pipe can't be copied";
    EXPECT_EQ(folder.Read("target/file"), "old");

    std::filesystem::remove(pipe);
    // The same call succeeds as soon as the pipe is gone, which shows that the pipe alone was the
    // obstacle.
    EXPECT_TRUE(kxFileSystem::CopyDirectory(L"source", L"target", false, false));
    EXPECT_EQ(folder.Read("target/file"), "new");
    kxFileFinder finder(folder());
    finder.SearchDirectories(false);
    // The two are "source" and "target". A half-finished copy or a set-aside old folder, from the
    // failed call too, would be counted here.
    EXPECT_EQ(finder.GetDirectories().size(), 2u) << "nothing else is left";

    std::filesystem::current_path(folder.Native("target"));
    // The dot names the folder the process is standing in, which must not be replaced.
    EXPECT_FALSE(kxFileSystem::CopyDirectory(folder("source"), L".", false, false));
    EXPECT_EQ(folder.Read("target/file"), "new");
    std::filesystem::current_path(before);
}

TEST(Folder, IsReplacedWhateverItsNameAndContent)
{
    using std::filesystem::perms;
    const TemporaryFolder folder;
    folder.Write("source/file", "new");
    // The copy runs under another user, who needs the right to create and rename entries here.
    permissions(folder.Native(), perms::all);
    // A name on Linux holds at most 255 bytes. With the second target there is no room to form a
    // neighbouring name by adding a suffix.
    for (const std::string& target : {std::string("target"), std::string(255, 't')})
    {
        folder.Write(target + "/locked/file", "old");
        permissions(folder.Native(target), perms::all);
        // Without write permission on "locked", an ordinary user can't remove the file in it, so
        // the old tree can't simply be deleted.
        permissions(folder.Native(target + "/locked"), perms(0555));
        const auto replace = [&]
        {
            // Root isn't bound by permission bits, so the child gives up its rights first. That
            // can't be undone, which is why it happens in a forked process.
            EXPECT_TRUE(getuid() != 0 || setuid(65534) == 0) << "root may write everywhere";
            EXPECT_TRUE(kxFileSystem::CopyDirectory(folder("source"), folder(target), false, false));
        };
        EXPECT_EQ(support::WaitFor(support::Fork(replace)), 0);
        EXPECT_EQ(folder.Read(target + "/file"), "new");
        EXPECT_FALSE(std::filesystem::exists(folder.Native(target + "/locked")));
    }
    // The old tree may live on under another name, because the child couldn't delete it. Write
    // permission is given back wherever "locked" turns up, so that it can be removed.
    for (const auto& entry : std::filesystem::directory_iterator(folder.Native()))
        if (const auto locked = entry.path() / "locked"; exists(locked))
            permissions(locked, perms::all);
}

TEST(Folder, IsDeletedWithoutFollowingLinks)
{
    const TemporaryFolder folder;
    folder.Write("outside/file", "");
    folder.Write("tree/deep/file", "");
    std::filesystem::create_directory_symlink(folder.Native("outside"), folder.Native("tree/link"));
    std::filesystem::create_directory_symlink(folder.Native("outside"), folder.Native("link"));
    EXPECT_TRUE(kxFileSystem::DeleteDirectory(folder("tree")));
    EXPECT_FALSE(std::filesystem::exists(folder.Native("tree")));
    // A trailing separator normally makes the system resolve the link to its folder. Still only
    // the link may go, which the check of "outside/file" confirms for both links.
    EXPECT_TRUE(kxFileSystem::DeleteDirectory(folder("link") + L"\\"));
    EXPECT_FALSE(std::filesystem::exists(folder.Native("link")));
    EXPECT_TRUE(std::filesystem::exists(folder.Native("outside/file")));
    EXPECT_FALSE(kxFileSystem::DeleteDirectory(folder("tree")));
}

/// A name with a '\' must not turn into a path, nor may one in another encoding get lost.
TEST(Folder, FindsFilesWithStrangeNames)
{
    const TemporaryFolder folder;
    folder.Write("victim", "");
    // On Linux a backslash is an ordinary character, so this is one file inside "in". Read as a
    // separator, the same name would lead out to "victim".
    folder.Write("in/..\\victim", "1");
    // The byte 0xE4 followed by "s" is not valid UTF-8, so the name survives only if the
    // conversion can be reversed.
    folder.Write("in/Fr\xE4ser", "2");
    kxFileFinder finder(folder("in"));
    finder.Search(false, SortMode::SORT_BY_SIZE);
    ASSERT_EQ(finder.GetFiles().size(), 2u);
    for (const kxstring& path : finder.GetFiles())
    {
        // Both strange files hold one byte and "victim" none, so the size shows which file the
        // path really reached.
        EXPECT_EQ(kxFileSystem::GetFileSize(path), 1u);
        EXPECT_TRUE(kxFileSystem::DeleteFile(path));
    }
    EXPECT_TRUE(std::filesystem::exists(folder.Native("victim")));
    EXPECT_TRUE(std::filesystem::is_empty(folder.Native("in")));
}
