#pragma once

#include "cadcam/geometry/bounds/kx2dBoundingBox.h"
#include "cadcam/geometry/bounds/kx3dBoundingBox.h"
#include "cadcam/toolparts/solids/kxSolidDefinitionVisitorGetter.h"

#include "misc/memory/kxAutoPointer.h"
#include "misc/units/kxMeasurable.h"

namespace cadcam
{

enum class SolidKind : std::int32_t
{
    Unknown = 0,
    Revolved = 1,
    Extruded = 2,
    Mesh = 3,
    Turning = 4,
    Wire = 5,
    ContourTurning = 6
};

/// The shape of one part of a tool, in the part's own frame: Z is the tool axis.
template <class T>
class kxSolidDefinition : public measures::kxMeasurable
{
public:
    /// Fills the box and returns it.
    virtual kx3dBoundingBox<T>& GetBoundingBox(kx3dBoundingBox<T>& box) const = 0;
    virtual void AcceptVisitor(kxSolidDefinitionVisitorGetter<T>& visitor) const = 0;

    /// 0 for an empty solid.
    virtual T GetHeight() const;
    /// The box seen along Y: radius and height.
    virtual kx2dBoundingBox<T>& Get2dBoundingBox(kx2dBoundingBox<T>& box) const;

    /// Those of its lengths, which count wherever a tool is built: its own, or those of the mesh that it holds.
    virtual measures::Units GetLengthUnits() const { return this->GetUnits(); }

    virtual SolidKind GetKind() const { return SolidKind::Unknown; }
    /// Both throw unknownSolidDefinition for a class that is none of the six kinds. Different kinds are unequal.
    virtual misc::kxAutoPointer<kxSolidDefinition> Clone() const;
    virtual bool IsEqual(const kxSolidDefinition& other) const;

protected:
    using kxMeasurable::kxMeasurable;
};

/// What every kind writes the same way. A kind brings `kind`, its copy constructor and its operator==.
template <class Kind, class T, class Base = kxSolidDefinition<T>>
class kxSolidKind : public Base
{
public:
    void AcceptVisitor(kxSolidDefinitionVisitorGetter<T>& visitor) const override { visitor.Visit(Self()); }
    SolidKind GetKind() const override { return Kind::kind; }
    misc::kxAutoPointer<kxSolidDefinition<T>> Clone() const override
    {
        return misc::kxAutoPointer<Kind>(new Kind(Self()));
    }
    bool IsEqual(const kxSolidDefinition<T>& other) const override
    {
        return other.GetKind() == Kind::kind && Self() == static_cast<const Kind&>(other);
    }

protected:
    using Base::Base;

private:
    const Kind& Self() const { return static_cast<const Kind&>(*this); }
};

/// The solid as the given class, or null when it is of another kind.
template <class Kind, class T>
const Kind* GetSolidIf(const kxSolidDefinition<T>& solid)
{
    return solid.GetKind() == Kind::kind ? static_cast<const Kind*>(&solid) : nullptr;
}

/// The kxcadcamException "Couldn't handle ... solid definition" of the kind.
[[noreturn]] void ThrowUnhandledSolid(SolidKind kind);

extern template class kxSolidDefinition<float>;
extern template class kxSolidDefinition<double>;

} // namespace cadcam
