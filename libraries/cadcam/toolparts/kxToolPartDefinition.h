#pragma once

#include "cadcam/toolparts/ToolParts.h"
#include "cadcam/toolparts/solids/kxSolidDefinition.h"

namespace cadcam
{

template <class T>
class kxToolPartDefinition;
template <class T, ToolPartFlag part>
class kxToolPartKind;

template <class T>
using kxHolderDefinition = kxToolPartKind<T, HOLDER_PART>;
template <class T>
using kxArborDefinition = kxToolPartKind<T, ARBOR_PART>;
template <class T>
using kxNonCuttingPartDefinition = kxToolPartKind<T, NON_CUTTING_PART>;
template <class T>
using kxCuttingPartDefinition = kxToolPartKind<T, CUTTING_PART>;

template <class T>
class kxToolPartDefinitionVisitor
{
public:
    virtual ~kxToolPartDefinitionVisitor() = default;

    virtual void Visit(const kxHolderDefinition<T>& part) = 0;
    virtual void Visit(const kxArborDefinition<T>& part) = 0;
    virtual void Visit(const kxNonCuttingPartDefinition<T>& part) = 0;
    virtual void Visit(const kxCuttingPartDefinition<T>& part) = 0;
    /// A part of none of these kinds.
    virtual void Visit(const kxToolPartDefinition<T>& part) = 0;
};

/// One part of a tool: a holder, an arbor, a non-cutting or a cutting part. It owns a copy of the solid that it is
/// given, and so does each copy of the part.
template <class T>
class kxToolPartDefinition : public measures::kxMeasurable
{
public:
    using SolidPointer = misc::kxAutoPointer<kxSolidDefinition<T>>;

    virtual void AcceptVisitor(kxToolPartDefinitionVisitor<T>& visitor) const = 0;

    /// Units and solids; not the kinds of the parts.
    bool operator==(const kxToolPartDefinition& other) const;

    const SolidPointer& GetSolidDefinition() const { return m_solid; }
    /// The units of the part stay, but its size goes by those of the solid.
    void SetSolidDefinition(const kxSolidDefinition<T>& solid) { m_solid = solid.Clone(); }

    /// A part may be given in other units than its tool, so whoever builds the tool's shape asks for the solid in the
    /// tool's units: the solid itself, or a converted copy.
    misc::kxAutoPointer<const kxSolidDefinition<T>> GetSolidIn(measures::Units units) const;
    kx3dBoundingBox<T> GetBoundingBoxIn(measures::Units units) const;

    /// The extent along the tool axis; 0 for an empty solid.
    T GetHeight() const;

protected:
    explicit kxToolPartDefinition(const kxSolidDefinition<T>& solid);
    explicit kxToolPartDefinition(measures::Units units);
    kxToolPartDefinition(const kxToolPartDefinition& other);
    kxToolPartDefinition& operator=(const kxToolPartDefinition& other);

    void Scale(measures::Units units, const double& factor) override;

private:
    SolidPointer m_solid;
};

template <class T, ToolPartFlag part>
class kxToolPartKind : public kxToolPartDefinition<T>
{
public:
    static constexpr ToolPartFlag flag = part;

    /// In the units of the solid.
    explicit kxToolPartKind(const kxSolidDefinition<T>& solid) : kxToolPartDefinition<T>(solid) {}
    /// With an empty revolved solid.
    explicit kxToolPartKind(measures::Units units) : kxToolPartDefinition<T>(units) {}

    void AcceptVisitor(kxToolPartDefinitionVisitor<T>& visitor) const override { visitor.Visit(*this); }
};

/// The kind of a part; unknownToolPartDefinition when it is none of the four.
ToolPartFlag GetPartFlag(const kxToolPartDefinition<double>& part);

extern template class kxToolPartDefinition<float>;
extern template class kxToolPartDefinition<double>;

} // namespace cadcam
