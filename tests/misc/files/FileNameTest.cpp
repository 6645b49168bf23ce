/*
 * Checks how path text is split, edited and joined, without touching any file. A kxFileName is
 * taken apart into directory, name and extension, changed through one part at a time and put
 * together again. The static helpers of kxFileSystem then join and judge plain strings by the same
 * separator rules: both slashes are accepted, and the edited or joined path has backslashes.
 */
#include "misc/files/kxFileName.h"
#include "misc/files/kxFileSystem.h"

#include <gtest/gtest.h>

using misc::kxFileName;
using misc::kxFileSystem;
using misc::kxstring;

TEST(FileName, SplitsAPath)
{
    // A non-empty directory ends in a backslash. The extension starts behind the last dot of the
    // last component, so "archive.tar.gz" gives "archive.tar" and "gz", while the dot in "my.dir"
    // doesn't count. A bare "C:" is a directory, but in "C:file.txt" no separator follows the
    // drive, so it stays in the name.
    const struct
    {
        const wchar_t* path;
        const wchar_t* directory;
        const wchar_t* name;
        const wchar_t* extension;
    } cases[] = {
        {L"C:", L"C:\\", L"", L""},
        {L"C:/dir/", L"C:\\dir\\", L"", L""},
        {L"file", L"", L"file", L""},
        {L"archive.tar.gz", L"", L"archive.tar", L"gz"},
        {L"C:\\my.dir/file", L"C:\\my.dir\\", L"file", L""},
        {L"C:/dir\\.profile", L"C:\\dir\\", L"", L"profile"},
        {L"C:file.txt", L"", L"C:file", L"txt"},
        {L"\\\\server\\share\\a.b", L"\\\\server\\share\\", L"a", L"b"},
        {L"/checker.ini", L"\\", L"checker", L"ini"},
        {L"", L"", L"", L""},
    };
    for (const auto& expected : cases)
    {
        const kxFileName name(expected.path);
        EXPECT_EQ(name.GetDirectory(), expected.directory) << misc::ToStdString(expected.path);
        EXPECT_EQ(name.GetName(), expected.name) << misc::ToStdString(expected.path);
        EXPECT_EQ(name.GetExtension(), expected.extension) << misc::ToStdString(expected.path);
    }
    // The flag makes the comparison ignore case. An extension may be passed with its dot.
    EXPECT_EQ(kxFileName(L"C:/Dir/File.TXT", true), kxFileName(L"c:/dir/", L"file", L".txt", true));
}

TEST(FileName, IsEditedPartByPart)
{
    kxFileName name(L"/opt/host/bin/machine.exe");
    name.SetFullName(L"kxOrvexCollisionChecker.ini");
    EXPECT_EQ(name.GetFullPath(), L"\\opt\\host\\bin\\kxOrvexCollisionChecker.ini");
    // The added ".bak" becomes the extension and pushes ".ini" into the name, so setting the full
    // name to the name takes the suffix off again.
    name.SetFullName(name.GetFullName() + L".bak");
    EXPECT_EQ(name.GetName(), L"kxOrvexCollisionChecker.ini");
    name.SetFullName(name.GetName());
    EXPECT_EQ(name.GetFullName(), L"kxOrvexCollisionChecker.ini");
    // A name without a dot must clear the old extension, or the path would end in "README.ini".
    name.SetFullName(L"README");
    EXPECT_EQ(name.GetFullPath(), L"\\opt\\host\\bin\\README");

    name.SetName(L"shot");
    name.AppendToName(L"1");
    name.PrependToName(L"screen");
    // The leading dot is dropped here, and the surrounding dots of ".tar." below don't double:
    // "gz" becomes "tar.gz".
    name.SetExtension(L".gz");
    name.PrependToExtension(L".tar.");
    EXPECT_EQ(name.GetFullName(), L"screenshot1.tar.gz");
}

TEST(FileName, MovesBetweenFolders)
{
    kxFileName name(L"C:\\src\\sub\\file");
    EXPECT_FALSE(name.RemoveDirectoryPrefix(L"C:\\other"));
    EXPECT_TRUE(name.RemoveDirectoryPrefix(L"C:\\src"));
    // The separator behind the removed prefix stays, and joining doesn't double it: "D:/dst" and
    // "\sub\" make "D:\dst\sub\".
    EXPECT_EQ(name.GetDirectory(), L"\\sub\\");
    name.PrependDirectory(L"D:/dst");
    name.AppendDirectory(L"\\deeper");
    EXPECT_EQ(name.GetFullPath(), L"D:\\dst\\sub\\deeper\\file");
}

TEST(PathText, IsJoinedAndJudged)
{
    EXPECT_EQ(kxFileSystem::Combine(L"C:/base", L"x\\y.txt"), L"C:\\base\\x\\y.txt");
    // A second part with a drive replaces the base instead of being appended to it.
    EXPECT_EQ(kxFileSystem::Combine(L"C:\\base", L"D:x"), L"D:x");
    EXPECT_EQ(kxFileSystem::Combine(L"", L"x"), L"x");
    EXPECT_EQ(kxFileSystem::Combine(L"C:\\base", L""), L"C:\\base");
    EXPECT_TRUE(kxFileSystem::IsAbsolutePath(L"\\x"));
    // A drive is enough to count as absolute, even with no separator behind it.
    EXPECT_TRUE(kxFileSystem::IsAbsolutePath(L"C:x"));
    EXPECT_FALSE(kxFileSystem::IsAbsolutePath(L""));
    EXPECT_TRUE(kxFileSystem::IsDotRelativePath(L"."));
    EXPECT_TRUE(kxFileSystem::IsDotRelativePath(L".\\x"));
    EXPECT_FALSE(kxFileSystem::IsDotRelativePath(L"..\\x"));
    EXPECT_EQ(kxFileSystem::GetParentPath(L"C:\\a\\b.txt"), L"C:\\a");
    // Without a separator the text comes back unchanged, not empty. A loop that climbs to the
    // parents must therefore stop when the result no longer changes.
    EXPECT_EQ(kxFileSystem::GetParentPath(L"b.txt"), L"b.txt");
}
