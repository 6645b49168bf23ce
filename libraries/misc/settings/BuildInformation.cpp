/*
 * Answers questions about the build, mostly with fixed text and numbers. Only the compiler's own
 * version and the configuration depend on how this code is compiled; the configuration follows
 * NDEBUG, whereas kxBuildFacts goes by _GLIBCXX_DEBUG. GetRevisionText puts its line together from
 * other functions here.
 */
#include "misc/settings/BuildInformation.h"

#include "misc/text/NumberText.h"

namespace misc
{

kxstring GetCompilerName()
{
    return L"GCC " + ToString(__GNUC__) + L"." + ToString(__GNUC_MINOR__);
}

const char* GetCompilerName(int version)
{
    constexpr struct
    {
        int version;
        const char* name;
    } names[] = {
        {1200, "Visual Studio 6.0"},
        {1300, "Visual Studio 7.0"},
        {1310, "Visual Studio 7.1"},
        {1400, "Visual Studio 8.0 (VS 2005)"},
        {1500, "Visual Studio 9.0 (VS 2008)"},
        {1600, "Visual Studio 10.0 (VS 2010)"},
        {1700, "Visual Studio 11.0 (VS 2012)"},
        {1800, "Visual Studio 12.0 (VS 2013)"},
        {1900, "Visual Studio 14.0 (VS 2015)"},
        {1910, "Visual Studio 15.0 (VS 2017)"},
        {1911, "Visual Studio 15.0 (VS 2017)"},
    };
    // Only an exact number counts: 1910 is found, 1912 gives the unknown text. The result points
    // to a string literal, so it outlives the local table.
    for (const auto& entry : names)
        if (entry.version == version)
            return entry.name;
    return "Unknown Version";
}

kxstring GetBuildConfiguration()
{
#ifdef NDEBUG
    return L"Release";
#else
    return L"Debug";
#endif
}

kxstring GetLegalNotice()
{
    return L"All rights reserved.";
}

kxstring GetPlatformName()
{
    return L"x64";
}

kxstring GetVersionText()
{
    return L"2017, 12, 11, 1";
}

kxstring GetDottedVersionText()
{
    return L"2017.12.11.1";
}

int GetRevisionNumber()
{
    // DescribeDifferences mentions a checker with another revision, but AreCompatible ignores it.
    return 772574;
}

kxstring GetRevisionText()
{
    return L"  Revision: " + ToString(GetRevisionNumber()) + L", " + GetPlatformName();
}

kxstring GetSourceLocation()
{
    return L"kxOrvexCollisionChecker";
}

kxstring GetOptionState()
{
    return L"off";
}

int GetBuildYear()
{
    return 2018;
}

} // namespace misc
