#pragma once

#include "cadcam/toolparts/solids/kxSolidDefinitionTypeFinder.h"

namespace cadcam
{

/// Copies a definition of one kind out of a reference to the base. Any other kind throws as ThrowUnhandledSolid does
/// and leaves what was extracted before: at first an empty metric definition.
template <template <class> class Kind, class T>
class kxSolidExtractor : public kxPartialSolidVisitor<T>
{
public:
    using kxPartialSolidVisitor<T>::Visit;
    void Visit(const Kind<T>& solid) override { m_solid = solid; }

    const Kind<T>& GetSolidDefinition() const { return m_solid; }

private:
    void VisitOther(SolidKind kind) override { ThrowUnhandledSolid(kind); }

    Kind<T> m_solid{measures::Units::METRIC};
};

/// The same without a copy.
template <class Kind, class T>
const Kind& ExtractSolid(const kxSolidDefinition<T>& solid)
{
    if (solid.GetKind() != Kind::kind)
        ThrowUnhandledSolid(solid.GetKind());
    return static_cast<const Kind&>(solid);
}

} // namespace cadcam
