#pragma once

#include "cadcam/tools/revolved/kxTypedRevolvedKind.h"

/// The tools that make holes. Unless a class says otherwise it is built from
///
///     (diameter, holder, SHOULDER length, FLUTE length, arbor, its parameters in their order, [shoulder,] units)
///
/// Angles are in degrees; a tip angle is the whole angle of the cone. A corner radius is 0 unless it is given. The
/// default constructors build valid metric tools.

namespace cadcam
{

struct kxBoreBarParameters
{
    double cornerRadius;
    double taperAngle;
    CornerRadiusType cornerRadiusType;

    using Own = kxBoreBarParameters;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius), field::Plain(&Own::taperAngle),
                                       field::Plain(&Own::cornerRadiusType)};
    void Check(const kxTypedRevolvedTool& tool);
};

/// A boring bar: narrows upwards from the diameter at the taper angle.
class kxBoreBar : public kxMillKind<kxBoreBar, kxBoreBarParameters, double, double, CornerRadiusType>
{
public:
    static constexpr ToolType type = ToolType::BoreBar;
    using kxMillKind::kxMillKind;
    kxBoreBar();

    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    CornerRadiusType GetCornerRadiusType() const { return m_parameters.cornerRadiusType; }
    double GetTaperAngle() const { return m_parameters.taperAngle; }
};

/// A counterbore: a cylinder.
class kxCntrBore : public kxMillKind<kxCntrBore, kxPlainToolParameters>
{
public:
    static constexpr ToolType type = ToolType::CntrBore;
    using kxMillKind::kxMillKind;
    kxCntrBore();
};

struct kxCSinkParameters
{
    double cornerRadius;
    CornerRadiusType cornerRadiusType;
    double tipAngle;

    using Own = kxCSinkParameters;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius), field::Plain(&Own::cornerRadiusType),
                                       field::Plain(&Own::tipAngle)};
    static constexpr auto failure = kxcadcamException::cannotConstructCSink;
    void Check(const kxTypedRevolvedTool& tool);
};

/// A countersink.
class kxCSink : public kxMillKind<kxCSink, kxCSinkParameters, double, CornerRadiusType, double>
{
public:
    static constexpr ToolType type = ToolType::CSink;
    using kxMillKind::kxMillKind;
    kxCSink();

    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    CornerRadiusType GetCornerRadiusType() const { return m_parameters.cornerRadiusType; }
    double GetTipAngle() const { return m_parameters.tipAngle; }
};

struct kxCtrDrillParameters
{
    double tipAngle;
    double shoulderAngle;
    double pilotDiameter;
    double pilotLength;

    using Own = kxCtrDrillParameters;
    static constexpr std::tuple fields{field::Plain(&Own::tipAngle), field::Plain(&Own::shoulderAngle),
                                       field::Length(&Own::pilotDiameter), field::Length(&Own::pilotLength)};
    static constexpr auto failure = kxcadcamException::cannotConstructCtrDrill;
    void Check(const kxTypedRevolvedTool& tool);

    static double GetDefaultPilotDiameter(double diameter) { return diameter * 2 / 3; }
    static double GetDefaultPilotLength(double diameter) { return diameter / 2; }
};

/// A centre drill: the tip cone, the thin pilot, and from the pilot length a second cone out to the diameter. The
/// pilot's length, or both of its sizes, may be left out.
class kxCtrDrill : public kxMillKind<kxCtrDrill, kxCtrDrillParameters, double, double, double, double>
{
public:
    static constexpr ToolType type = ToolType::CtrDrill;
    using kxMillKind::kxMillKind;
    kxCtrDrill();
    kxCtrDrill(double diameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
               double tipAngle, double shoulderAngle, double pilotDiameter, const Shoulder& shoulder,
               measures::Units units);
    kxCtrDrill(double diameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
               double tipAngle, double shoulderAngle, double pilotDiameter, measures::Units units);
    kxCtrDrill(double diameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
               double tipAngle, double shoulderAngle, const Shoulder& shoulder, measures::Units units);
    kxCtrDrill(double diameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
               double tipAngle, double shoulderAngle, measures::Units units);

    double GetTipAngle() const { return m_parameters.tipAngle; }
    double GetShoulderAngle() const { return m_parameters.shoulderAngle; }
    double GetPilotDiameter() const { return m_parameters.pilotDiameter; }
    double GetPilotLength() const { return m_parameters.pilotLength; }
};

struct kxDrillParameters
{
    double tipAngle;

    static constexpr std::tuple fields{field::Plain(&kxDrillParameters::tipAngle, field::nearly)};
    static constexpr auto failure = kxcadcamException::cannotConstructDrill;
    void Check(const kxTypedRevolvedTool& tool);
};

class kxDrill : public kxMillKind<kxDrill, kxDrillParameters, double>
{
public:
    static constexpr ToolType type = ToolType::Drill;
    using kxMillKind::kxMillKind;
    kxDrill();

    double GetTipAngle() const { return m_parameters.tipAngle; }
};

struct kxSpotDrillParameters
{
    double tipAngle;

    static constexpr std::tuple fields{field::Plain(&kxSpotDrillParameters::tipAngle)};
    static constexpr auto failure = kxcadcamException::cannotConstructSpotDrill;
    void Check(const kxTypedRevolvedTool& tool);
};

class kxSpotDrill : public kxMillKind<kxSpotDrill, kxSpotDrillParameters, double>
{
public:
    static constexpr ToolType type = ToolType::SpotDrill;
    using kxMillKind::kxMillKind;
    kxSpotDrill();

    double GetTipAngle() const { return m_parameters.tipAngle; }
};

struct kxReamerParameters
{
    double chamferDistance; ///< a fraction of the radius

    static constexpr std::tuple fields{field::Plain(&kxReamerParameters::chamferDistance)};
    static constexpr auto failure = kxcadcamException::cannotConstructTypedRevolvedTool;
    void Check(const kxTypedRevolvedTool& tool) { tool.ValidateDiameter(tool.GetDiameter()); }
};

/// A cylinder with a chamfered corner. The constructors take the chamfer distance last, and set it no limits.
class kxReamer : public kxTypedRevolvedKind<kxReamer, kxReamerParameters>
{
public:
    static constexpr ToolType type = ToolType::Reamer;
    using kxTypedRevolvedKind::kxTypedRevolvedKind;
    kxReamer();
    kxReamer(double diameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
             const Shoulder& shoulder, measures::Units units, double chamferDistance);
    kxReamer(double diameter, const Holder& holder, double shoulderLength, double fluteLength, const Arbor& arbor,
             measures::Units units, double chamferDistance);

    double GetChamferDistance() const { return m_parameters.chamferDistance; }
    void SetChamferDistance(double distance);
    /// kxException unless it lies in [0, 1] and the chamfer ends within the flutes.
    void ValidateChamferDistance(double distance) const;
};

template <std::uint32_t code>
struct kxTapParameters
{
    double cornerRadius;
    CornerRadiusType cornerRadiusType;
    double tipAngle;
    std::uint32_t parameter4; ///< the host's; only carried along

    using Own = kxTapParameters;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius), field::Plain(&Own::cornerRadiusType),
                                       field::Plain(&Own::tipAngle), field::Plain(&Own::parameter4)};
    static constexpr auto failure = code;
    void Check(const kxTypedRevolvedTool& tool);
};

/// What the taps of both hands share.
template <class Kind, std::uint32_t failure>
class kxTap : public kxMillKind<Kind, kxTapParameters<failure>, double, CornerRadiusType, double, std::uint32_t>
{
public:
    using kxTap::kxMillKind::kxMillKind;

    double GetCornerRadius() const { return this->m_parameters.cornerRadius; }
    CornerRadiusType GetCornerRadiusType() const { return this->m_parameters.cornerRadiusType; }
    double GetTipAngle() const { return this->m_parameters.tipAngle; }
    std::uint32_t GetParameter4() const { return this->m_parameters.parameter4; }
    void SetParameter4(std::uint32_t value) { this->m_parameters.parameter4 = value; }
};

class kxTapLH : public kxTap<kxTapLH, kxcadcamException::cannotConstructTapLH>
{
public:
    static constexpr ToolType type = ToolType::TapLH;
    using kxTap::kxTap;
    kxTapLH();
};

class kxTapRH : public kxTap<kxTapRH, kxcadcamException::cannotConstructTapRH>
{
public:
    static constexpr ToolType type = ToolType::TapRH;
    using kxTap::kxTap;
    kxTapRH();
};

} // namespace cadcam
