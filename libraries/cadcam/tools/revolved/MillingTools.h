#pragma once

#include "cadcam/tools/revolved/kxTypedRevolvedKind.h"

/// The milling cutters. All lengths count from the tip:
///
///      +---------------------+
///      |       holder        |    stands on the arbor, or without one on the shoulder
///      +----+-----------+----+
///           |   arbor   |         stands on the shoulder
///         +-+-----------+-+  ---  shoulderLength
///         |               |
///         +---------------+  ---  where a shoulder that is given begins
///          \             /
///           \           /         a cone
///            +---------+     ---  fluteLength
///            |  \ \ \  |
///            +---------+     ---  0, the tip
///            : diameter :
///
/// A part's own z = 0 stands on what is below it. Parts and tools have units, because a holder from one catalogue may
/// carry a mill from another: it is converted to the mill's. The checker takes the tool's numbers as they are.
///
///     using enum CornerRadiusType;
///     const kxTypedRevolvedTool::Dimensions size{
///         .diameter = 10, .holder = holder, .shoulderLength = 35, .fluteLength = 20, .arbor = arbor, .units = units};
///     kxEndMill endMill(size, {});
///     kxSpherMill ballMill(size, {});
///     kxBullMill bullMill(size, {.cornerRadius = 2});
///     kxRadMill radiusMill(size, {.cornerRadius = 2});
///     kxSlotMill slotMill(size, {.cornerRadius = 2, .cornerRadiusType = Given});
///     kxLolMill lollipop(size, {.outsideDiameter = 6});
///     kxTaperMill taperMill(size, {.cornerRadius = 2, .taperAngle = 5, .cornerRadiusType = Given});
///     kxDoveMill dovetail(size, {.cornerRadius = 0, .taperAngle = 5, .cornerRadiusType = None});
///     kxChamferMill chamferMill(
///         size, {.cornerRadius = 0, .taperAngle = 45, .outsideDiameter = 16, .cornerRadiusType = None});
///     kxFaceMill faceMill(
///         size, {.cornerRadius = 0, .outsideDiameter = 16, .taperAngle = 45, .cornerRadiusType = None});
///
/// `.shoulder = kxTypedRevolvedTool::Shoulder(diameter, base, units)` before the units gives a shoulder of its own.
/// Angles are in degrees, taper angles from the axis.
///
/// Without the names, the same numbers come in the order
///
///     (diameter, holder, SHOULDER length, FLUTE length, arbor, the tool's own in their order, [shoulder,] units)
///
/// except for the slot mill. The default constructors build valid metric tools.

namespace cadcam
{

/// A cylinder with a flat bottom.
class kxEndMill : public kxMillKind<kxEndMill, kxPlainToolParameters>
{
public:
    static constexpr ToolType type = ToolType::EndMill;
    using kxMillKind::kxMillKind;
    kxEndMill();
};

/// A cylinder that ends in a half sphere.
class kxSpherMill : public kxMillKind<kxSpherMill, kxPlainToolParameters>
{
public:
    static constexpr ToolType type = ToolType::SpherMill;
    using kxMillKind::kxMillKind;
    kxSpherMill();

    double GetCornerRadius() const { return GetDiameter() / 2; }
    CornerRadiusType GetCornerRadiusType() const { return CornerRadiusType::Full; }
};

struct kxBullMillParameters
{
    double cornerRadius;

    static constexpr std::tuple fields{field::Length(&kxBullMillParameters::cornerRadius)};
    static constexpr auto failure = kxcadcamException::cannotConstructBullMill;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A cylinder with a rounded corner.
class kxBullMill : public kxMillKind<kxBullMill, kxBullMillParameters, double>
{
public:
    static constexpr ToolType type = ToolType::BullMill;
    using kxMillKind::kxMillKind;
    kxBullMill();

    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    CornerRadiusType GetCornerRadiusType() const { return CornerRadiusType::Given; }
};

struct kxChamferMillParameters
{
    double cornerRadius;
    double taperAngle;
    double outsideDiameter;
    CornerRadiusType cornerRadiusType;

    using Own = kxChamferMillParameters;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius, field::followed),
                                       field::Plain(&Own::cornerRadiusType), field::Plain(&Own::taperAngle),
                                       field::Length(&Own::outsideDiameter)};
    static constexpr auto failure = kxcadcamException::cannotConstructChamferMill;
    void Complete(kxTypedRevolvedTool::Dimensions& dimensions) const;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A cone that widens from the diameter, which may be 0, to a cylinder of the outside diameter.
class kxChamferMill
    : public kxMillKind<kxChamferMill, kxChamferMillParameters, double, double, double, CornerRadiusType>
{
public:
    static constexpr ToolType type = ToolType::ChamferMill;
    using kxMillKind::kxMillKind;
    kxChamferMill();

    /// As the type resolves it.
    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    CornerRadiusType GetCornerRadiusType() const { return m_parameters.cornerRadiusType; }
    double GetTaperAngle() const { return m_parameters.taperAngle; }
    double GetOutsideDiameter() const { return m_parameters.outsideDiameter; }
    bool HasShoulderExtension() const override { return IsShoulderOtherThan(GetOutsideDiameter()); }

    /// The height of the cone, but at least the flute length.
    static double ComputeShoulderBaseLength(double diameter, double outsideDiameter, double taperAngle,
                                            double fluteLength);
};

struct kxDoveMillParameters
{
    double cornerRadius;
    double taperAngle;
    CornerRadiusType cornerRadiusType;

    using Own = kxDoveMillParameters;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius), field::Plain(&Own::taperAngle),
                                       field::Plain(&Own::cornerRadiusType)};
    static constexpr auto failure = kxcadcamException::cannotConstructDoveMill;
    void Complete(kxTypedRevolvedTool::Dimensions& dimensions) const;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A dovetail cutter: a cone that narrows upwards from the diameter.
class kxDoveMill : public kxMillKind<kxDoveMill, kxDoveMillParameters, double, double, CornerRadiusType>
{
public:
    static constexpr ToolType type = ToolType::DoveMill;
    using kxMillKind::kxMillKind;
    kxDoveMill();

    /// 0 unless it is given.
    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    CornerRadiusType GetCornerRadiusType() const { return m_parameters.cornerRadiusType; }
    double GetTaperAngle() const { return m_parameters.taperAngle; }
    /// At the top of the flutes.
    double GetUpperDiameter() const
    {
        return ComputeUpperDiameter(GetDiameter(), GetCornerRadius(), GetTaperAngle(), GetFluteLength());
    }
    bool HasShoulderExtension() const override { return IsShoulderOtherThan(GetUpperDiameter()); }

    static double ComputeUpperDiameter(double diameter, double cornerRadius, double taperAngle, double height);
};

struct kxFaceMillParameters
{
    double cornerRadius;
    double outsideDiameter;
    double taperAngle;
    CornerRadiusType cornerRadiusType;

    using Own = kxFaceMillParameters;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius), field::Length(&Own::outsideDiameter),
                                       field::Plain(&Own::taperAngle), field::Plain(&Own::cornerRadiusType)};
    static constexpr auto failure = kxcadcamException::cannotConstructFaceMill;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A flat bottom of the diameter, then a corner and a cone out to the outside diameter.
class kxFaceMill : public kxMillKind<kxFaceMill, kxFaceMillParameters, double, double, double, CornerRadiusType>
{
public:
    static constexpr ToolType type = ToolType::FaceMill;
    using kxMillKind::kxMillKind;
    kxFaceMill();

    /// 0 unless it is given.
    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    CornerRadiusType GetCornerRadiusType() const { return m_parameters.cornerRadiusType; }
    double GetOutsideDiameter() const { return m_parameters.outsideDiameter; }
    double GetTaperAngle() const { return m_parameters.taperAngle; }
};

struct kxLolMillParameters
{
    double outsideDiameter;

    static constexpr std::tuple fields{field::Length(&kxLolMillParameters::outsideDiameter, field::nearly)};
    static constexpr auto failure = kxcadcamException::cannotConstructLolMill;
    void Complete(kxTypedRevolvedTool::Dimensions& dimensions) const;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A lollipop: a ball of the diameter on a neck of the outside diameter.
class kxLolMill : public kxMillKind<kxLolMill, kxLolMillParameters, double>
{
public:
    static constexpr ToolType type = ToolType::LolMill;
    using kxMillKind::kxMillKind;
    kxLolMill();
    /// The neck is as wide as the arbor begins.
    kxLolMill(double diameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
              measures::Units units);

    double GetOutsideDiameter() const { return m_parameters.outsideDiameter; }
    double GetCornerRadius() const { return GetDiameter() / 2; }
    CornerRadiusType GetCornerRadiusType() const { return CornerRadiusType::Full; }
    bool HasShoulderExtension() const override { return IsShoulderOtherThan(GetOutsideDiameter()); }

    /// At the first point of the profile off the axis, in the arbor's units. 0 for an arbor that isn't revolved;
    /// arborNotDefined for an empty one.
    static double GetArborFirstDiameter(const Arbor& arbor);
};

struct kxRadMillParameters
{
    double cornerRadius;

    static constexpr std::tuple fields{field::Length(&kxRadMillParameters::cornerRadius)};
    static constexpr auto failure = kxcadcamException::cannotConstructTypedRevolvedTool;
    void Check(const kxTypedRevolvedTool& tool) { tool.ValidateDiameter(tool.GetDiameter()); }
};

/// A corner-rounding cutter. Its radius has no limits.
class kxRadMill : public kxMillKind<kxRadMill, kxRadMillParameters, double>
{
public:
    static constexpr ToolType type = ToolType::RadMill;
    using kxMillKind::kxMillKind;
    kxRadMill();

    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    CornerRadiusType GetCornerRadiusType() const { return CornerRadiusType::Given; }
};

struct kxSlotMillParameters
{
    double cornerRadius;
    CornerRadiusType cornerRadiusType;

    using Own = kxSlotMillParameters;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius), field::Plain(&Own::cornerRadiusType)};
    static constexpr auto failure = kxcadcamException::cannotConstructSlotMill;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A disc as thick as the flute length, with both corners rounded. Its neck is as wide as the shoulder from the disc
/// up. Its arguments have an order of their own.
class kxSlotMill : public kxTypedRevolvedKind<kxSlotMill, kxSlotMillParameters>
{
public:
    static constexpr ToolType type = ToolType::SlotMill;
    using kxTypedRevolvedKind::kxTypedRevolvedKind;
    kxSlotMill();
    kxSlotMill(double diameter, const Holder& holder, double fluteLength, const Arbor& arbor, double cornerRadius,
               CornerRadiusType cornerRadiusType, double shoulderLength, const Shoulder& shoulder,
               measures::Units units);
    /// The arbor stands on the disc.
    kxSlotMill(double diameter, const Holder& holder, double fluteLength, const Arbor& arbor, double cornerRadius,
               CornerRadiusType cornerRadiusType, measures::Units units);

    /// As the type resolves it.
    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    CornerRadiusType GetCornerRadiusType() const { return m_parameters.cornerRadiusType; }
};

struct kxTaperMillParameters
{
    double cornerRadius;
    double taperAngle;
    CornerRadiusType cornerRadiusType;

    using Own = kxTaperMillParameters;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius), field::Plain(&Own::taperAngle),
                                       field::Plain(&Own::cornerRadiusType)};
    static constexpr auto failure = kxcadcamException::cannotConstructTaperMill;
    void Complete(kxTypedRevolvedTool::Dimensions& dimensions) const;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A cone that widens upwards from the diameter, up to the base of its shoulder.
class kxTaperMill : public kxMillKind<kxTaperMill, kxTaperMillParameters, double, double, CornerRadiusType>
{
public:
    static constexpr ToolType type = ToolType::TaperMill;
    using kxMillKind::kxMillKind;
    kxTaperMill();

    /// As the type resolves it.
    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    CornerRadiusType GetCornerRadiusType() const { return m_parameters.cornerRadiusType; }
    double GetTaperAngle() const { return m_parameters.taperAngle; }
    /// Whether the cone ends below the shoulder length.
    bool HasShoulderExtension() const override;

    static double ComputeDiameterAtHeight(double diameter, double cornerRadius, double taperAngle, double height,
                                          double fluteLength);
};

} // namespace cadcam
