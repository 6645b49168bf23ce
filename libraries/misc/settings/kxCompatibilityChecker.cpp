/*
 * Compares two sets of build facts and turns the differences into a report for the user or an
 * exception. AreCompatible and DescribeDifferences both walk the factTexts table, the first to
 * decide, the second to write the text. Check asks through ShowMessage whether to go on, and
 * throws the report if the answer is Cancel or nobody may be asked. Making a checker also migrates
 * old settings, so even a check that finds no difference may write to them.
 */
#include "misc/settings/kxCompatibilityChecker.h"

#include "misc/settings/BuildInformation.h"
#include "misc/settings/LegacyRegistryMigration.h"
#include "platform/Messages.h"

#include <atomic>
#include <mutex>
#include <stdexcept>

namespace misc
{

namespace
{

constinit std::atomic<bool> wasReportShown = false;

std::string GetConfigurationName(int isDebugBuild)
{
    return isDebugBuild == 1 ? "DEBUG" : "RELEASE";
}

std::string GetVersionName(int version)
{
    return GetCompilerName(version);
}

std::string GetNumber(int value)
{
    return std::to_string(value);
}

struct FactText
{
    // A new member of kxBuildFacts takes part in the comparison only once factTexts has an entry
    // for it.
    int kxBuildFacts::*fact;
    const char* name;
    const char* yours;
    const char* library;
    std::string (*format)(int value);
};

// In the order of the report.
constexpr FactText factTexts[] = {
    {&kxBuildFacts::compilerVersion, "Visual Studio Version", "Your compiler: ", "with: ", GetVersionName},
    {&kxBuildFacts::isDebugBuild, "DEBUG / RELEASE", "Your configuration is: ", "as: ", GetConfigurationName},
    {&kxBuildFacts::iteratorDebugLevel, "_ITERATOR_DEBUG_LEVEL", "Your setting: ", "value: ", GetNumber},
    {&kxBuildFacts::secureIterators, "_SECURE_SCL", "Your setting: ", "value: ", GetNumber},
    {&kxBuildFacts::iteratorDebugging, "_HAS_ITERATOR_DEBUGGING", "Your setting: ", "value: ", GetNumber},
    {&kxBuildFacts::stringSize, "Size of string", "Your setting: ", "value: ", GetNumber},
    {&kxBuildFacts::vectorSize, "Size of vector<double>", "Your setting: ", "value: ", GetNumber},
    {&kxBuildFacts::iteratorSize, "Size of vector<double>::iterator", "Your setting: ", "value: ", GetNumber},
};

bool AreCompatible(const kxBuildFacts& yours, const kxBuildFacts& library)
{
    for (const FactText& text : factTexts)
    {
        const int a = yours.*text.fact, b = library.*text.fact;
        // Compilers may differ within limits, 1900 against 1911 for example; every other fact must
        // be equal.
        if (text.fact == &kxBuildFacts::compilerVersion ? !CompilerVersionsMatch(a, b) : a != b)
            return false;
    }
    return true;
}

std::string DescribeDifferences(const kxBuildFacts& yours, const kxCompatibilityChecker& checker)
{
    std::string report;
    for (const FactText& text : factTexts)
    {
        const int a = yours.*text.fact, b = checker.facts.*text.fact;
        // A plain comparison, unlike the one in AreCompatible: 1900 against 1911 is listed once
        // another fact has led to a report.
        if (a != b)
            report += std::string(text.name) + " Mismatch!\n" + text.yours + text.format(a) + ", Quillark compiled " +
                      text.library + text.format(b) + "\n\n";
    }
    // Adds text only: a different revision alone never gets here, since Check returns before.
    if (checker.revision != GetRevisionNumber())
        report += "Revision of Quillark-Library Mismatch! (Not critical)\nExpected: " + GetNumber(GetRevisionNumber()) +
                  ", Quillark compiled with: " + GetNumber(checker.revision) + "\n\n";
    return report + "Make sure you are not mixing debug and release DLLs or Assemblies.\nPlease contact Quillark "
                    "Support if you need advice on how to resolve the incompatibilities, thank you!";
}

} // namespace

bool CompilerVersionsMatch(int a, int b)
{
    const auto isCurrent = [](int version) { return version % 1900 >= 0 && version % 1900 <= 99; };
    return a == b || (isCurrent(a) && isCurrent(b));
}

// The facts are filled in here, inside the library, while the default argument of Check is filled
// in by its caller; that is how the two builds meet.
kxCompatibilityChecker::kxCompatibilityChecker() : revision(GetRevisionNumber())
{
    MigrateLegacyRegistryRoots();
}

void kxCompatibilityChecker::Check(bool showMessage, const kxBuildFacts& yours) const
{
    if (AreCompatible(yours, facts))
        return;
    const std::string report = DescribeDifferences(yours, *this);
    if (!showMessage || ShowMessage(report.c_str(), true) == static_cast<int>(platform::MessageAnswer::Cancel))
        throw std::runtime_error(report);
}

int kxCompatibilityChecker::ShowMessage(const char* report, bool askUser) const
{
    if (!askUser)
        return static_cast<int>(platform::ShowMessage({.title = "Compilation Settings", .text = report}));
    // The exchange comes first, so a checker without showOnce marks the report as shown, too. A
    // later one with showOnce then gets None, which Check takes as leave to go on.
    if (wasReportShown.exchange(true) && showOnce)
        return static_cast<int>(platform::MessageAnswer::None);
    return static_cast<int>(platform::ShowMessage({
        .title = "Incompatible Quillark-Version!",
        .text = std::string(report) + "\n\nPress OK to ignore the error or Cancel to quit!",
        .isError = true,
        .canCancel = true,
    }));
}

void RunStartUpCheck()
{
    static std::once_flag done;
    // If Check throws, call_once leaves the flag unset, and a later call tries again.
    std::call_once(done,
                   []
                   {
                       kxCompatibilityChecker checker;
                       checker.showOnce = true;
                       CheckCompatibility(checker, true);
                   });
}

} // namespace misc
