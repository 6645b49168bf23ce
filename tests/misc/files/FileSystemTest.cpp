/*
 * Runs the file functions, temporary files and library loading against the real file system. Most
 * tests fill a TemporaryFolder through native paths, call the code under test with the backslash
 * paths the folder object hands out, and then look at the result from outside. Refusals are tested
 * as closely as successes: some functions answer false, -1 or null, others throw with a fixed
 * text. Sharing of a temporary file is tested through the moment at which it disappears.
 */
#include "misc/files/DynamicLibrary.h"
#include "misc/files/kxFileSystem.h"
#include "misc/files/kxOFStream.h"
#include "misc/files/kxTempFile.h"
#include "misc/text/NumberText.h"
#include "support/Exceptions.h"
#include "support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <ctime>

using misc::kxFileSystem;
using misc::kxstring;

namespace
{

/// A library that every program has loaded.
std::string FindMathLibrary()
{
    // Linux lists the mappings of the process here, with the file's path at the end of a line. The
    // fields before it hold no slash, so the first one starts the path.
    std::ifstream mappings("/proc/self/maps");
    for (std::string line; std::getline(mappings, line);)
        if (line.ends_with("libm.so.6"))
            return line.substr(line.find('/'));
    return {};
}

} // namespace

TEST(FileSystem, TellsFilesFromFolders)
{
    const TemporaryFolder folder;
    folder.Write("empty", "");
    folder.Write("file", "12345");
    // Only the size is set, no data written. 0xFFFFFFFF read as a signed 32-bit number is -1, the
    // value GetFileSize32 also returns for a folder, so existence can't be concluded from that
    // size.
    std::filesystem::resize_file(folder.Native("empty"), 0xFFFFFFFF);
    EXPECT_TRUE(kxFileSystem::FileExists(folder("empty"))) << "whose 32-bit size is -1";
    EXPECT_EQ(kxFileSystem::GetFileSize32(folder("file")), 5);
    EXPECT_EQ(kxFileSystem::GetFileSize32(folder()), -1);
    EXPECT_FALSE(kxFileSystem::FileExists(folder()));
    EXPECT_TRUE(kxFileSystem::IsDirectory(folder()));
    EXPECT_FALSE(kxFileSystem::IsDirectory(folder("file")));
    EXPECT_FALSE(kxFileSystem::IsDirectory(L""));
    EXPECT_TRUE(kxFileSystem::FileExists(folder.Native("file").native())) << "'/' separates, too";
}

TEST(FileSystem, APathWithAZeroIsNotItsFirstHalf)
{
    const TemporaryFolder folder;
    folder.Write("file", "12345");
    // The explicit length of 5 keeps the zero and the four characters behind it. Without it the
    // literal would end at once and the path would simply name the existing file.
    const kxstring path = folder("file") + kxstring(L"\0.log", 5);
    EXPECT_FALSE(kxFileSystem::FileExists(path));
    EXPECT_FALSE(misc::kxOFStream(path).is_open());
    // A path cut at the zero would have opened this file for writing and emptied it, so its
    // content is checked as well.
    EXPECT_EQ(folder.Read("file"), "12345");
}

TEST(FileSystem, KnowsTimes)
{
    const TemporaryFolder folder;
    folder.Write("file", "");
    const auto now = double(std::time(nullptr));
    // A minute of tolerance covers the time between writing and asking, and clocks of different
    // resolution.
    EXPECT_NEAR(double(kxFileSystem::GetModificationTime(folder("file"))), now, 60);
    EXPECT_NEAR(double(kxFileSystem::GetCreationTime(folder("file"))), now, 60);
    // The two functions word the same failure differently: one names the path, the other gives the
    // system's text.
    EXPECT_MESSAGE(kxFileSystem::GetLastAccessTime(L"\\nowhere"), L"File does not exist: \\nowhere");
    EXPECT_MESSAGE(kxFileSystem::GetModificationTime(L"\\nowhere"), L"No such file or directory");
}

TEST(FileSystem, CreatesFoldersAndNamesThemCanonically)
{
    const TemporaryFolder folder;
    EXPECT_TRUE(kxFileSystem::CreateDirectories(folder("A/b/C")));
    // Folders that exist already count as success, and a separator at the end makes no difference.
    EXPECT_TRUE(kxFileSystem::CreateDirectories(folder("A/b/C/")));
    EXPECT_TRUE(std::filesystem::is_directory(folder.Native("A/b/C"))) << "names keep their case";
    folder.Write("A/file", "");
    // A file that occupies the name is a failure, although the path exists.
    EXPECT_FALSE(kxFileSystem::CreateDirectories(folder("A/file")));
    EXPECT_FALSE(kxFileSystem::CreateDirectories(L"nowhere\\to\\go"));

    const kxstring canonical = kxFileSystem::Canonical(folder("A/b/.."));
    // The canonical name of a folder ends in a backslash, so a file name can be appended directly,
    // as the next check does.
    EXPECT_TRUE(canonical.ends_with(L"\\A\\")) << misc::ToStdString(canonical);
    EXPECT_EQ(kxFileSystem::Canonical(folder("A/b/../file")), canonical + L"file");
    // Only "A" exists. Case counts, so "a" must not be taken for it.
    EXPECT_MESSAGE(kxFileSystem::Canonical(folder("a")), L"misc::kxFileSystem::Canonical: Path does not exist");
}

TEST(FileSystem, CopiesMovesAndRenames)
{
    const TemporaryFolder folder;
    folder.Write("a", "first");
    folder.Write("b", "second");
    // The last argument true means that an existing target is refused; with false it is
    // overwritten.
    EXPECT_FALSE(kxFileSystem::CopyFile(folder("a"), folder("b"), true));
    EXPECT_FALSE(kxFileSystem::MoveFile(folder("a"), folder("b"), true));
    EXPECT_FALSE(kxFileSystem::MoveFile(folder("a"), folder("a"), false)) << "would delete it";
    EXPECT_FALSE(kxFileSystem::RenameFile(folder("a"), folder("b")));
    // One comparison covers the four refused calls above: neither file may have changed or
    // vanished.
    EXPECT_EQ(folder.Read("a") + folder.Read("b"), "firstsecond");

    EXPECT_TRUE(kxFileSystem::CopyFile(folder("a"), folder("b"), false));
    EXPECT_TRUE(kxFileSystem::AreFilesEqual(folder("a"), folder("b")));
    // Here the same flag does no harm, because "c" doesn't exist yet.
    EXPECT_TRUE(kxFileSystem::MoveFile(folder("b"), folder("c"), true));
    EXPECT_TRUE(kxFileSystem::RenameFile(folder("c"), folder("d")));
    EXPECT_FALSE(kxFileSystem::FileExists(folder("c")));
    EXPECT_EQ(folder.Read("d"), "first");
    EXPECT_TRUE(kxFileSystem::DeleteFile(folder("d")));
    EXPECT_FALSE(kxFileSystem::DeleteFile(folder("d")));
    EXPECT_FALSE(kxFileSystem::DeleteFile(folder())) << "a folder is no file";
}

TEST(FileSystem, ComparesFilesByLines)
{
    const TemporaryFolder folder;
    // The line ends CR LF and LF count as equal: "a\r\n\n" and "a\n\r\n" both hold "a" and an
    // empty line. The order of lines matters, and so does a line that only begins like the other.
    const struct
    {
        std::string left;
        std::string right;
        bool equal;
    } cases[] = {
        {"", "", true},           {"a\nb", "b\na", false}, {"a\r\n\n", "a\n\r\n", true},
        {"a\nb", "a\n\n", false}, {"a", "ab", false},
    };
    for (const auto& expected : cases)
    {
        folder.Write("left", expected.left);
        folder.Write("right", expected.right);
        EXPECT_EQ(kxFileSystem::AreFilesEqual(folder("left"), folder("right")), expected.equal) << expected.left;
    }
    // A file that can't be found is equal to nothing; the call answers false and doesn't throw.
    EXPECT_FALSE(kxFileSystem::AreFilesEqual(folder("left"), folder("missing")));
}

TEST(TemporaryFile, HasANameOfItsOwn)
{
    const TemporaryFolder folder;
    // The arguments are folder, extension and prefix. The extension works with or without its dot,
    // and two calls in quick succession must still give different names.
    const kxstring first = kxFileSystem::CreateTempFile(folder(), L"txt", L"log");
    const kxstring second = kxFileSystem::CreateTempFile(folder(), L".txt", L"log");
    EXPECT_NE(first, second);
    for (const kxstring& path : {first, second})
    {
        EXPECT_TRUE(path.starts_with(folder("log")) && path.ends_with(L".txt")) << misc::ToStdString(path);
        std::int64_t milliseconds = 0;
        // What is left behind folder and prefix is a number followed by the extension; the number
        // is read from the front.
        misc::FromString(path.substr(folder("log").size()), milliseconds);
        constexpr double year = 365.2425 * 24 * 60 * 60;
        // The number counts milliseconds from the start of the year 1400. Both sides are turned
        // into a year with a fraction, using the mean Gregorian year. The tolerance of 0.01 years,
        // about three and a half days, absorbs the uneven spread of leap days.
        EXPECT_NEAR(1400 + double(milliseconds) / 1000 / year, 1970 + double(std::time(nullptr)) / year, 0.01);
        EXPECT_TRUE(kxFileSystem::FileExists(path));
    }
    EXPECT_THROW(kxFileSystem::CreateTempFile(folder("missing"), L"", L""), misc::kxException);
}

TEST(TemporaryFile, GoesWithItsLastHolder)
{
    // Declared outside the block so that it outlives both kxTempFile objects and becomes the last
    // holder.
    misc::kxAutoPointer<misc::kxFile> file;
    {
        const misc::kxTempFile first;
        const misc::kxTempFile second = first;
        file = second.GetFile();
        EXPECT_TRUE(file->GetPath().starts_with(kxFileSystem::GetTempFolder()));
    }
    // The path is taken while the file is still held; after the release below there is no object
    // left to ask.
    const kxstring path = file->GetPath();
    EXPECT_TRUE(kxFileSystem::FileExists(path));
    file = nullptr;
    EXPECT_FALSE(kxFileSystem::FileExists(path));
}

TEST(DynamicLibrary, IsFoundByItsNameOnEverySystem)
{
    const TemporaryFolder folder;
    // The link gives a library that is surely present a name of the test's own. Loading
    // "kxSample.dll" must then find "libkxSample.so" in the same folder.
    std::filesystem::create_symlink(FindMathLibrary(), folder.Native("libkxSample.so"));
    const misc::kxModule module = misc::LoadDynamicLibrary(folder("kxSample.dll"));
    EXPECT_NE(misc::GetDynamicLibrarySymbol(module, "cos"), nullptr);
    try
    {
        misc::GetDynamicLibrarySymbol(module, "kxNothing");
        FAIL();
    }
    catch (const misc::kxException& error)
    {
        // The loader's own text stands between these two parts and can vary, so only the start and
        // the end are compared.
        EXPECT_TRUE(error.GetMessage().starts_with(
            L"Symbol \"kxNothing\" could not be loaded from the library!\nLast error message: "));
        EXPECT_TRUE(error.GetMessage().ends_with(L"undefined symbol: kxNothing"));
    }
    EXPECT_TRUE(misc::FreeDynamicLibrary(module));

    // The Try variant reports failure by null, whereas LoadDynamicLibrary throws and quotes the
    // name as it was given, followed by the loader's message with the translated one.
    EXPECT_EQ(misc::TryLoadDynamicLibrary(L""), nullptr);
    EXPECT_MESSAGE(misc::LoadDynamicLibrary(L"kxNowhere.dll"),
                   L"The library \"kxNowhere.dll\" could not be loaded!\nLast error message: libkxNowhere.so: cannot "
                   L"open shared object file: No such file or directory");
}
