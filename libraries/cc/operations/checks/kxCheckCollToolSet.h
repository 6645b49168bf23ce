/*
 * Holds one static, one dynamic and one info check, built on the same mesh and filters, and hands
 * them out by their interfaces. The references end with the set. The static check is the proxy, so
 * the balls that it remembers last as long as the set.
 */
#pragma once

#include "cc/operations/checks/kxCheckCollToolDynamic.h"
#include "cc/operations/checks/kxCheckCollToolInfo.h"
#include "cc/operations/checks/kxCheckCollToolStatic.h"

namespace cc
{

/// The check strategies for one mesh, which share its filters. The mesh must outlive them.
class kxCheckCollToolSet
{
public:
    kxCheckCollToolSet(const CollOptMesh& mesh, const CheckStrategy::FilterManager& filters)
        : m_filters(filters), m_static(mesh, filters), m_dynamic(mesh, filters), m_info(mesh, filters)
    {
    }

    kxCheckCollToolStaticIf& GetStaticCheck() { return m_static; }
    kxCheckCollToolDynamicIf& GetDynamicCheck() { return m_dynamic; }
    kxCheckCollToolInfoIf& GetInfoCheck() { return m_info; }
    const CheckStrategy::FilterManager& GetFilterManager() const { return m_filters; }

private:
    CheckStrategy::FilterManager m_filters;
    kxCheckCollToolStaticProxy m_static;
    kxCheckCollToolDynamic m_dynamic;
    kxCheckCollToolInfo m_info;
};

} // namespace cc
