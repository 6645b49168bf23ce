#pragma once

#include "cadcam/toolparts/solids/kxSolidDefinition.h"

namespace cadcam
{

/// A visitor that treats most kinds alike: whatever it doesn't override ends in VisitOther.
template <class T>
class kxPartialSolidVisitor : public kxSolidDefinitionVisitorGetter<T>
{
public:
    void Visit(const kxWireSolidDefinition<T>&) override { VisitOther(SolidKind::Wire); }
    void Visit(const kxContourTurningSolidDefinition<T>&) override { VisitOther(SolidKind::ContourTurning); }
    void Visit(const kxTurningSolidDefinition<T>&) override { VisitOther(SolidKind::Turning); }
    void Visit(const kxMeshSolidDefinition<T>&) override { VisitOther(SolidKind::Mesh); }
    void Visit(const kxExtrudedSolidDefinition<T>&) override { VisitOther(SolidKind::Extruded); }
    void Visit(const kxRevolvedSolidDefinition<T>&) override { VisitOther(SolidKind::Revolved); }
    void Visit(const kxSolidDefinition<T>&) override { VisitOther(SolidKind::Unknown); }

protected:
    virtual void VisitOther(SolidKind kind) = 0;
};

/// Tells the kind of the definition that it visited last.
class kxSolidDefinitionTypeFinder : public kxPartialSolidVisitor<double>
{
public:
    SolidKind GetKind() const { return m_kind; }

private:
    void VisitOther(SolidKind kind) override { m_kind = kind; }

    SolidKind m_kind = SolidKind::Unknown;
};

} // namespace cadcam
