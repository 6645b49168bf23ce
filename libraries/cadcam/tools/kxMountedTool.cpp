#include "cadcam/tools/kxMountedTool.h"

namespace cadcam
{

kxMountedTool::kxMountedTool(const Holder& holder, const Arbor& arbor, measures::Units units)
    : kxTool(units), m_holder(holder), m_arbor(arbor)
{
}

kxMountedTool::kxMountedTool(measures::Units units) : kxTool(units), m_holder(units), m_arbor(units) {}

bool kxMountedTool::operator==(const kxMountedTool& other) const
{
    return this == &other || (kxTool::operator==(other) && m_holder == other.m_holder && m_arbor == other.m_arbor);
}

void kxMountedTool::AssignParts(const kxMountedTool& other)
{
    m_holder = other.m_holder;
    m_arbor = other.m_arbor;
}

void kxMountedTool::Scale(measures::Units units, const double& factor)
{
    m_arbor.SetUnits(units, factor == 1);
    m_holder.SetUnits(units, factor == 1);
}

} // namespace cadcam
