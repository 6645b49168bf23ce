#pragma once

#include <string>
#include <vector>

namespace misc
{

/// What decides whether two binaries can hand each other objects of the standard library. An
/// aggregate, so that each binary fills in its own.
struct kxBuildFacts
{
#ifdef _GLIBCXX_DEBUG
    int iteratorDebugLevel = 2;
    int secureIterators = 1;
    int isDebugBuild = 1;
    int iteratorDebugging = 1;
#else
    int iteratorDebugLevel = 0;
    int secureIterators = 0;
    int isDebugBuild = 0;
    int iteratorDebugging = 0;
#endif
    int compilerVersion = 1900;
    int stringSize = sizeof(std::string);
    int vectorSize = sizeof(std::vector<double>);
    int iteratorSize = sizeof(std::vector<double>::iterator);
};

/// All versions from 1900 to 1999 match each other, any other only itself.
bool CompilerVersionsMatch(int a, int b);

/// Compares the library's build with that of the component that uses it.
class kxCompatibilityChecker
{
public:
    /// Describes the library's build. Also takes over settings of earlier versions.
    kxCompatibilityChecker();
    virtual ~kxCompatibilityChecker() = default;

    /// Returns when the builds match, or when the user, who sees the differences with showMessage,
    /// goes on in spite of them. Otherwise throws a std::exception with the differences.
    void Check(bool showMessage, const kxBuildFacts& yours = {}) const;

    /// Returns the button that was pressed: 0 without a message, 1 for OK, 2 for Cancel.
    int ShowMessage(const char* report, bool askUser) const;

    kxBuildFacts facts;
    const char* versionText = "Unknown Version";
    int revision;
    /// Asks the user only once in a process.
    bool showOnce = false;
};

inline void CheckCompatibility(const kxCompatibilityChecker& checker, bool interactive)
{
    checker.Check(interactive);
}

/// Checks the library against itself, once in a process.
void RunStartUpCheck();

} // namespace misc
