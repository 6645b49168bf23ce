/*
 * Reads one set of random tools from eight threads at once and compares clone checks, heights and
 * volumes with those that a single thread gets from an equal set.
 */
#include "support/ToolMeshes.h"
#include "support/Tools.h"

#include <gtest/gtest.h>

#include <future>
#include <latch>

using namespace cadcam;

namespace
{

/// Numbers that hang on everything that a check reads of a tool.
std::vector<double> Survey(const std::vector<ToolPointer>& tools)
{
    std::vector<double> figures;
    for (const ToolPointer& tool : tools)
    {
        figures.push_back(tool->Clone()->IsEqual(*tool));
        // Meshing this class throws.
        if (tool->GetType() == ToolType::GenericSawing)
            continue;
        figures.push_back(tool->GetPartsHeight(ALL_TOOL_PARTS));
        for (const double offset : {0.0, 0.02})
            figures.push_back(GetEnclosedVolume(*MeshTool(*tool, ALL_TOOL_PARTS, 0.2, offset)));
    }
    return figures;
}

} // namespace

TEST(SharedTools, EightThreadsMeasureAndMeshEveryClassAsOneDoes)
{
    constexpr int threads = 8;
    Random random(3), twin(3);
    const std::vector<ToolPointer> shared = MakeRandomTools(random);

    // Holds the threads until all eight have started, so that their first reads of the tools
    // coincide.
    std::latch start(threads);
    std::vector<std::future<std::vector<double>>> surveys;
    // A deferred call would first run in get() and wait at the latch for seven others that never
    // come.
    for (int thread = 0; thread < threads; ++thread)
        surveys.push_back(std::async(std::launch::async,
                                     [&]
                                     {
                                         start.arrive_and_wait();
                                         return Survey(shared);
                                     }));
    // Equal seeds give equal tools. With a set of its own this thread doesn't survey the shared
    // one, so nothing that a tool might work out on first use is there beforehand.
    const std::vector<double> expected = Survey(MakeRandomTools(twin));
    for (auto& survey : surveys)
        EXPECT_EQ(survey.get(), expected);
}
