#pragma once

#include "cadcam/toolparts/solids/kxExtrudedSolidDefinition.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "cadcam/toolparts/solids/kxWireSolidDefinition.h"
#include "cadcam/toolparts/turning/kxContourTurningSolidDefinition.h"
#include "cadcam/toolparts/turning/kxTurningSolidDefinition.h"

namespace cadcam
{

/// A visitor that treats all kinds alike.
template <class T>
class kxUniformSolidVisitor : public kxSolidDefinitionVisitorGetter<T>
{
public:
    void Visit(const kxWireSolidDefinition<T>& solid) override { VisitAny(solid); }
    void Visit(const kxContourTurningSolidDefinition<T>& solid) override { VisitAny(solid); }
    void Visit(const kxTurningSolidDefinition<T>& solid) override { VisitAny(solid); }
    void Visit(const kxMeshSolidDefinition<T>& solid) override { VisitAny(solid); }
    void Visit(const kxExtrudedSolidDefinition<T>& solid) override { VisitAny(solid); }
    void Visit(const kxRevolvedSolidDefinition<T>& solid) override { VisitAny(solid); }
    void Visit(const kxSolidDefinition<T>& solid) override { VisitAny(solid); }

private:
    virtual void VisitAny(const kxSolidDefinition<T>& solid) = 0;
};

/// Puts a copy of the definition that it visits into the caller's pointer, which stays as it was when that fails.
template <class T>
class kxSolidDefinitionCloner : public kxUniformSolidVisitor<T>
{
public:
    explicit kxSolidDefinitionCloner(misc::kxAutoPointer<kxSolidDefinition<T>>* target) : m_target(*target) {}

private:
    void VisitAny(const kxSolidDefinition<T>& solid) override { m_target = solid.Clone(); }

    misc::kxAutoPointer<kxSolidDefinition<T>>& m_target;
};

/// Tells whether the definition that it visited last equals the caller's.
template <class T>
class kxSolidDefinitionComparer : public kxUniformSolidVisitor<T>
{
public:
    explicit kxSolidDefinitionComparer(const misc::kxAutoPointer<kxSolidDefinition<T>>* reference)
        : m_reference(*reference)
    {
    }

    bool GetResult() const { return m_result; }

private:
    void VisitAny(const kxSolidDefinition<T>& solid) override { m_result = solid.IsEqual(*m_reference); }

    const misc::kxAutoPointer<kxSolidDefinition<T>>& m_reference;
    bool m_result = false;
};

} // namespace cadcam
