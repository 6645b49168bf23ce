/*
 * Compares build facts of the library with those of the code that uses it, and checks the text and
 * the choice a mismatch leads to. Tests change single facts in a checker and call Check, which
 * either throws the report at once or shows it and lets the user decide. The last test compares
 * the version texts with each other.
 */
#include "misc/settings/BuildInformation.h"
#include "misc/settings/kxCompatibilityChecker.h"
#include "platform/Messages.h"
#include "support/Processes.h"

using namespace misc;

namespace
{

// Passing false makes Check throw its report without asking anyone, so the whole text can be
// compared. An empty result means that no exception came.
std::string GetReport(const kxCompatibilityChecker& checker)
{
    try
    {
        checker.Check(false);
        return "";
    }
    catch (const std::exception& error)
    {
        return error.what();
    }
}

constexpr char ending[] = "Make sure you are not mixing debug and release DLLs or Assemblies.\nPlease contact Quillark "
                          "Support if you need advice on how to resolve the incompatibilities, thank you!";

} // namespace

TEST(Compatibility, ReportsEveryDifference)
{
    const support::SettingsFolder folder;
    kxCompatibilityChecker checker;
    checker.revision = 1;
    checker.facts.compilerVersion = 1910;
    EXPECT_EQ(GetReport(checker), "") << "neither the revision nor a matching compiler is reported alone";

    // The build type is a difference that counts. The report now also lists the compiler and the
    // revision, which were passed over while they stood alone.
    checker.facts.isDebugBuild = 1;
    EXPECT_EQ(GetReport(checker),
              std::string("Visual Studio Version Mismatch!\nYour compiler: Visual Studio 14.0 (VS 2015), Quillark "
                          "compiled with: Visual Studio 15.0 (VS 2017)\n\n"
                          "DEBUG / RELEASE Mismatch!\nYour configuration is: RELEASE, Quillark compiled as: DEBUG\n\n"
                          "Revision of Quillark-Library Mismatch! (Not critical)\nExpected: 772574, Quillark compiled "
                          "with: 1\n\n") +
                  ending);

    kxCompatibilityChecker larger;
    larger.facts.vectorSize = 32;
    // One wrong size yields one paragraph and the ending; facts that agree leave no text behind.
    EXPECT_EQ(GetReport(larger), std::string("Size of vector<double> Mismatch!\nYour setting: 24, Quillark compiled "
                                             "value: 32\n\n") +
                                     ending);
    // Versions need not be equal to match: 1999 still goes with 1900, while 1800 does not.
    EXPECT_TRUE(CompilerVersionsMatch(1900, 1999));
    EXPECT_FALSE(CompilerVersionsMatch(1900, 1800));
}

TEST(Compatibility, TheUserMayGoOn)
{
    const support::SettingsFolder folder;
    int shown = 0;
    auto answer = platform::MessageAnswer::Ok;
    // The handler refers to the two local variables, so it has to be removed before the test
    // returns. Changing answer later changes what it replies.
    platform::SetMessageHandler(
        [&](const platform::Message& message)
        {
            ++shown;
            EXPECT_EQ(message.title, "Incompatible Quillark-Version!");
            EXPECT_TRUE(message.text.ends_with("thank you!\n\nPress OK to ignore the error or Cancel to quit!"));
            return answer;
        });
    // The unchanged facts agree, so the check at start-up shows no message.
    RunStartUpCheck();
    EXPECT_EQ(shown, 0);

    kxCompatibilityChecker checker;
    checker.facts.stringSize = 40;
    EXPECT_NO_THROW(checker.Check(true));
    answer = platform::MessageAnswer::Cancel;
    EXPECT_THROW(checker.Check(true), std::exception);
    checker.showOnce = true;
    // The message has been shown before, so it is not repeated. The answer would still be Cancel,
    // yet nothing is thrown and the count stays at 2.
    EXPECT_NO_THROW(checker.Check(true));
    EXPECT_EQ(shown, 2);
    platform::SetMessageHandler({});
}

TEST(BuildInformation, TextsAgree)
{
    EXPECT_EQ(GetRevisionText(), L"  Revision: 772574, x64");
    kxstring dotted = GetVersionText();
    // Each pass replaces one comma and its space by a dot, until find reports npos: "1, 2, 3"
    // becomes "1.2.3".
    for (std::size_t at; (at = dotted.find(L", ")) != dotted.npos;)
        dotted.replace(at, 2, L".");
    EXPECT_EQ(GetDottedVersionText(), dotted);
}
