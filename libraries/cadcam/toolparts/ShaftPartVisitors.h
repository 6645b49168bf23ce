#pragma once

#include "cadcam/toolparts/kxToolShaft.h"

/// The walks over the parts of a shaft, each done by its constructor. All throw kxcadcamException for a holder, an
/// arbor or a part of no known kind.
namespace cadcam
{

class kxToolShaftPartsVisitor : public kxToolPartDefinitionVisitor<double>
{
public:
    using CuttingPart = kxCuttingPartDefinition<double>;
    using NonCuttingPart = kxNonCuttingPartDefinition<double>;

    using kxToolPartDefinitionVisitor::Visit;
    void Visit(const kxHolderDefinition<double>& part) final;
    void Visit(const kxArborDefinition<double>& part) final;
    void Visit(const kxToolPartDefinition<double>& part) final;

protected:
    void VisitAll(const kxToolShaft::PartList& parts);
};

/// Throws for a solid that isn't revolved, and for an invalid profile.
class kxToolShaftPartsValidator : public kxToolShaftPartsVisitor
{
public:
    explicit kxToolShaftPartsValidator(const kxToolShaft::PartList& parts) { VisitAll(parts); }

private:
    using kxToolShaftPartsVisitor::Visit;
    void Visit(const CuttingPart& part) override;
    void Visit(const NonCuttingPart& part) override;
};

class kxToolShaftPartsCloner : public kxToolShaftPartsVisitor
{
public:
    explicit kxToolShaftPartsCloner(const kxToolShaft::PartList& parts) { VisitAll(parts); }

    const kxToolShaft::PartList& GetCopies() const { return m_copies; }

private:
    using kxToolShaftPartsVisitor::Visit;
    void Visit(const CuttingPart& part) override { m_copies.emplace_back(new CuttingPart(part)); }
    void Visit(const NonCuttingPart& part) override { m_copies.emplace_back(new NonCuttingPart(part)); }

    kxToolShaft::PartList m_copies;
};

/// Measures the stack of the parts. A part that ends below its own origin doesn't lower the parts after it.
class kxBasicToolShaftAnalyser : public kxToolShaftPartsVisitor
{
public:
    explicit kxBasicToolShaftAnalyser(const kxToolShaft::PartList& parts) { VisitAll(parts); }

    double GetTop() const { return m_top; }
    double GetMaxCuttingDiameter() const { return m_maxCuttingDiameter; }
    double GetBottom() const { return m_bottom; }
    const kx3dBoundingBox<double>& GetCuttingBox() const { return m_cuttingBox; }
    const kx3dBoundingBox<double>& GetNonCuttingBox() const { return m_nonCuttingBox; }

private:
    using kxToolShaftPartsVisitor::Visit;
    void Visit(const CuttingPart& part) override;
    void Visit(const NonCuttingPart& part) override { Stack(part, m_nonCuttingBox); }
    /// False for an empty part.
    bool Stack(const kxToolPartDefinition<double>& part, kx3dBoundingBox<double>& boxOfItsKind);

    bool m_isFirst = true;
    double m_bottom = 0;
    double m_top = 0;
    double m_maxCuttingDiameter = 0;
    kx3dBoundingBox<double> m_cuttingBox;
    kx3dBoundingBox<double> m_nonCuttingBox;
};

/// Lists the parts that a mask selects, each with the height by which those before it lift it: by pointer as
/// placements, else as copies.
class kxToolShaftPartsExtractor : public kxToolShaftPartsVisitor
{
public:
    kxToolShaftPartsExtractor(const kxToolShaft::PartList& parts, std::int32_t partMask, bool byPointer);

    const kxToolShaft::Placements& GetPlacements() const { return m_placements; }
    const kxToolShaft::Copies<CuttingPart>& GetCuttingCopies() const { return m_cuttingCopies; }
    const kxToolShaft::Copies<NonCuttingPart>& GetNonCuttingCopies() const { return m_nonCuttingCopies; }

private:
    using kxToolShaftPartsVisitor::Visit;
    void Visit(const CuttingPart& part) override { Take(part, m_cuttingCopies); }
    void Visit(const NonCuttingPart& part) override { Take(part, m_nonCuttingCopies); }
    template <class Part>
    void Take(const Part& part, kxToolShaft::Copies<Part>& copies);

    std::int32_t m_partMask;
    bool m_byPointer;
    bool m_isLastSelected = false;
    kxBasicToolShaftAnalyser m_below{{}};
    kxToolShaft::Placements m_placements;
    kxToolShaft::Copies<CuttingPart> m_cuttingCopies;
    kxToolShaft::Copies<NonCuttingPart> m_nonCuttingCopies;
};

} // namespace cadcam
