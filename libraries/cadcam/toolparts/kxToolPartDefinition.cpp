/*
 * Gives each tool part a solid of its own and answers for the size of that solid in any units. A
 * part and its solid each carry units, and sizes go by those of the solid. Requests for other
 * units work on a clone or on the finished box, so they leave the part as it is. The kind of a
 * part is found through the visitor.
 */
#include "cadcam/toolparts/kxToolPartDefinition.h"

#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"
#include "misc/errors/kxcadcamException.h"

namespace cadcam
{

template <class T>
kxToolPartDefinition<T>::kxToolPartDefinition(const kxSolidDefinition<T>& solid)
    : kxMeasurable(solid.GetUnits()), m_solid(solid.Clone())
{
}

template <class T>
kxToolPartDefinition<T>::kxToolPartDefinition(measures::Units units)
    : kxMeasurable(units), m_solid(new kxRevolvedSolidDefinition<T>(units))
{
}

template <class T>
kxToolPartDefinition<T>::kxToolPartDefinition(const kxToolPartDefinition& other)
    : kxMeasurable(other), m_solid(other.m_solid->Clone())
{
}

template <class T>
kxToolPartDefinition<T>& kxToolPartDefinition<T>::operator=(const kxToolPartDefinition& other)
{
    // The clone is made before the old solid is let go, so assigning a part to itself works, and a
    // failing clone leaves the part unchanged.
    m_solid = other.m_solid->Clone();
    kxMeasurable::operator=(other);
    return *this;
}

template <class T>
bool kxToolPartDefinition<T>::operator==(const kxToolPartDefinition& other) const
{
    // Units count as well: a part of 1 inch and one of 25.4 mm are not equal.
    return GetUnits() == other.GetUnits() && m_solid->IsEqual(*other.m_solid);
}

template <class T>
misc::kxAutoPointer<const kxSolidDefinition<T>> kxToolPartDefinition<T>::GetSolidIn(measures::Units units) const
{
    const measures::Units own = m_solid->GetLengthUnits();
    if (own == units)
        return m_solid;
    const SolidPointer converted = m_solid->Clone();
    // Marks the clone with the units its lengths are in, keeping the numbers, so that the next
    // call converts from those: 1 inch becomes 25.4 mm.
    converted->SetUnits(own, true);
    converted->SetUnits(units, false);
    return converted;
}

template <class T>
kx3dBoundingBox<T> kxToolPartDefinition<T>::GetBoundingBoxIn(measures::Units units) const
{
    kx3dBoundingBox<T> box;
    // An empty solid returns its uninitialized box unscaled, so callers can still tell that it is
    // empty.
    if (!m_solid->GetBoundingBox(box).IsInitialized())
        return box;
    const T factor = T(measures::GetScaleFactor(m_solid->GetLengthUnits(), units));
    return {box.min * factor, box.max * factor};
}

template <class T>
T kxToolPartDefinition<T>::GetHeight() const
{
    kx3dBoundingBox<T> box;
    return m_solid->GetBoundingBox(box).GetSizeZ();
}

template <class T>
void kxToolPartDefinition<T>::Scale(measures::Units units, const double& factor)
{
    // The factor isn't handed on. A factor of 1 means that the numbers stay; with any other the
    // solid converts by its own units.
    m_solid->SetUnits(units, factor == 1);
}

ToolPartFlag GetPartFlag(const kxToolPartDefinition<double>& part)
{
    struct Finder : kxToolPartDefinitionVisitor<double>
    {
        void Visit(const kxHolderDefinition<double>&) override { flag = HOLDER_PART; }
        void Visit(const kxArborDefinition<double>&) override { flag = ARBOR_PART; }
        void Visit(const kxNonCuttingPartDefinition<double>&) override { flag = NON_CUTTING_PART; }
        void Visit(const kxCuttingPartDefinition<double>&) override { flag = CUTTING_PART; }
        void Visit(const kxToolPartDefinition<double>&) override
        {
            throw kxcadcamException(kxcadcamException::unknownToolPartDefinition);
        }

        ToolPartFlag flag{};
    } finder;
    part.AcceptVisitor(finder);
    return finder.flag;
}

// The member definitions are only in this source file, so other value types can't be linked
// without a line here.
template class kxToolPartDefinition<float>;
template class kxToolPartDefinition<double>;

} // namespace cadcam
