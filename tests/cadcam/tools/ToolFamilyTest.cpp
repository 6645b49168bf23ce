#include "cadcam/tools/visitors/kxToolCloner.h"
#include "cadcam/tools/visitors/kxToolComparator.h"
#include "cadcam/tools/visitors/kxToolTypeQuery.h"
#include "support/Exceptions.h"
#include "support/Tools.h"

#include <set>

using namespace cadcam;
using measures::Units;

namespace
{

misc::kxAutoPointer<kxTool> Clone(const kxTool& tool)
{
    misc::kxAutoPointer<kxTool> clone;
    kxToolCloner cloner(clone);
    tool.AcceptVisitor(cloner);
    return clone;
}

bool AreEqual(const kxTool& first, const kxTool& second)
{
    return kxToolComparator(first, second).AreEqual();
}

} // namespace

TEST(ToolFamily, AToolEqualsItsCloneAndNoOtherTool)
{
    Random random(1);
    for (int round = 0; round < GetCaseCount(20); ++round)
    {
        std::vector<ToolPointer> tools = MakeDefaultTools();
        for (const ToolPointer& tool : MakeRandomTools(random))
            tools.push_back(tool);
        for (const ToolPointer& tool : tools)
        {
            const ToolPointer clone = Clone(*tool);
            for (const ToolPointer& other : tools)
                ASSERT_EQ(AreEqual(*clone, *other), other == tool)
                    << int(tool->GetType()) << ' ' << int(other->GetType());
        }
    }
}
