#pragma once

#include "cadcam/tools/revolved/kxRevolvedTool.h"

#include <optional>

namespace cadcam
{

enum class CornerRadiusType : std::uint32_t
{
    None = 0,
    Given = 1,
    Full = 2 ///< the largest that the other dimensions allow
};

/// A given radius of at most 1e-6 is none.
CornerRadiusType NormalizeCornerRadiusType(CornerRadiusType type, double cornerRadius);

/// A milling or drilling tool that is described by named dimensions. Both of its lengths count from the tip: the flute
/// length to the top of the cutting part, the shoulder length to the top of the non-cutting part.
class kxTypedRevolvedTool : public kxRevolvedTool
{
public:
    /// The shoulder's diameter, and the height between flute length and shoulder length at which it begins. A tool
    /// keeps it converted to its own units.
    class kxShoulderDefinitionExtender : public measures::kxMeasurable
    {
    public:
        /// Both values are 1.
        explicit kxShoulderDefinitionExtender(measures::Units units) : kxMeasurable(units) {}
        kxShoulderDefinitionExtender(double shoulderDiameter, double shoulderBaseLength, measures::Units units);

        double GetShoulderDiameter() const { return m_diameter; }
        double GetShoulderBaseLength() const { return m_baseLength; }
        void SetShoulderDiameter(double diameter);
        void SetShoulderBaseLength(double length);
        void Resize(double factor);

        /// Both must exceed 1e-12.
        static void ValidateShoulderDiameter(double diameter);
        static void ValidateShoulderBaseLength(double length);

    private:
        void Scale(measures::Units, const double& factor) override { Resize(factor); }

        double m_diameter = 1;
        double m_baseLength = 1;
    };
    using Shoulder = kxShoulderDefinitionExtender;

    /// What all typed revolved tools are built from. It only refers to the parts.
    struct Dimensions
    {
        double diameter;
        const Holder& holder;
        double shoulderLength;
        double fluteLength;
        const Arbor& arbor;
        std::optional<Shoulder> shoulder = {}; ///< without it the shoulder continues the flutes
        measures::Units units;
    };

    double GetDiameter() const override { return m_diameter; }
    double GetFluteLength() const { return m_fluteLength; }
    double GetShoulderLength() const { return m_shoulderLength; }
    const Shoulder& GetShoulderDefinitionExtender() const { return m_shoulder; }
    Dimensions GetDimensions() const;

    /// Whether the shoulder is another than the one that would continue the flutes.
    virtual bool HasShoulderExtension() const { return IsShoulderOtherThan(m_diameter); }

    /// Of the named diameters: a tool that widens above its tip is wider than its box.
    Box& GetBoundingBox(Box& box, std::int32_t partMask) const override;

    bool operator==(const kxTypedRevolvedTool& other) const;

    /// Refuses 0.
    virtual void ValidateDiameter(double diameter) const;
    virtual void ValidateDiameterNonNegative(double diameter) const;
    virtual void ValidateFluteLength(double fluteLength) const;
    virtual void ValidateShoulderLength(double shoulderLength) const;
    void ValidateShoulderExtension() const;

protected:
    /// Checks the parts, then the diameter, the flute length, the shoulder length and the shoulder.
    explicit kxTypedRevolvedTool(const Dimensions& dimensions);

    bool IsShoulderOtherThan(double diameter) const;
    /// By how much the diameters and the flute lengths of equal tools may differ.
    virtual double GetDimensionRounding() const { return 0; }
    /// The holder and the arbor stay.
    void Resize(double factor);
    void Scale(measures::Units units, const double& factor) override;

private:
    double m_diameter;
    double m_fluteLength;
    double m_shoulderLength;
    Shoulder m_shoulder;
};

} // namespace cadcam
