#pragma once

#include "cadcam/toolparts/turning/kxTurningSolidDefinition.h"
#include "cadcam/tools/ToolChecks.h"
#include "cadcam/tools/kxToolKind.h"
#include "cadcam/tools/turning/kxTypedExtrudedTool.h"

/// The turning tools whose insert has one of the standard shapes. Each takes its units from its holder, which must be
/// a kxTurningSolidDefinition for that shape. Angles are in degrees. Invalid parameters throw the class's
/// cannotConstruct... with the first error as the cause.

namespace cadcam
{

/// A regular polygon with rounded corners.
struct kxPolygonInsert
{
    double cornerRadius;
    double inscribedCircleDiameter;

    using Own = kxPolygonInsert;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius), field::Length(&Own::inscribedCircleDiameter)};
    static Own GetDefaults(measures::Units units);
    void Check(const kxTypedExtrudedTool& tool, InsertType shape) const;
};

/// A rhombus with rounded corners.
struct kxDiamondInsert
{
    double cornerRadius;
    double inscribedCircleDiameter;
    double angle; ///< of the cutting corner

    using Own = kxDiamondInsert;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius), field::Length(&Own::inscribedCircleDiameter),
                                       field::Plain(&Own::angle)};
    static Own GetDefaults(measures::Units units);
    void Check(const kxTypedExtrudedTool& tool, InsertType shape) const;
};

struct kxParallelogramInsert
{
    double cornerRadius;
    double angle;               ///< of the cutting corner
    double width;               ///< between the two cutting edges
    double cuttingEdgeDistance; ///< the length of each

    using Own = kxParallelogramInsert;
    static constexpr std::tuple fields{field::Length(&Own::cornerRadius), field::Plain(&Own::angle),
                                       field::Length(&Own::width), field::Length(&Own::cuttingEdgeDistance)};
    static Own GetDefaults(measures::Units units);
    void Check(const kxTypedExtrudedTool& tool, InsertType shape) const;
};

struct kxRoundInsert
{
    double diameter;

    static constexpr std::tuple fields{field::Length(&kxRoundInsert::diameter)};
    static kxRoundInsert GetDefaults(measures::Units units);
    void Check(const kxTypedExtrudedTool& tool, InsertType shape) const;
};

/// The head of a groove insert, which stands on a rectangular body. The numbers are stored in files.
enum class GrooveType : std::uint32_t
{
    Square = 0,         ///< flush with one side of the body
    Tapered = 1,        ///< narrowing towards the edge, its flanks E from the vertical
    Pointed = 2,        ///< flush with the other side, its edge falling by E from one corner
    Dovetail = 3,       ///< wider than the body
    SlantedDovetail = 4 ///< the same with an edge that falls by E
};

struct kxGrooveInsert
{
    GrooveType grooveType;
    double cornerRadius;
    double a; ///< overall length
    double b; ///< width of the head; for Tapered between the centres of its corners
    double c; ///< length of the head for Square and Pointed, else of the body
    double d; ///< width of the body
    double e; ///< angle

    using Own = kxGrooveInsert;
    static constexpr std::tuple fields{field::Plain(&Own::grooveType), field::Length(&Own::cornerRadius),
                                       field::Length(&Own::a),         field::Length(&Own::b),
                                       field::Length(&Own::c),         field::Length(&Own::d),
                                       field::Plain(&Own::e)};
    static Own GetDefaults(measures::Units units, GrooveType grooveType = GrooveType::Square);
    void Check(const kxTypedExtrudedTool& tool, InsertType shape) const;

    double GetHeadLength() const
    {
        return grooveType == GrooveType::Square || grooveType == GrooveType::Pointed ? c : a - c;
    }
};

/// The code under which the tool with this insert reports its invalid parameters.
std::uint32_t GetTurningToolFailure(InsertType insertType);

/// The construction of them all. The arguments are the members of the insert, in their order.
template <class Kind, InsertType shape, class Insert, class... Arguments>
class kxTurningKind : public kxToolKind<Kind, kxTypedExtrudedTool, Insert>
{
public:
    static constexpr InsertType insertType = shape;

    /// The default insert in the default holder.
    explicit kxTurningKind(measures::Units units = measures::Units::METRIC)
        : kxTurningKind(Insert::GetDefaults(units), units)
    {
    }
    kxTurningKind(const kxTool::Holder& holder, double thickness, Arguments... dimensions)
        : kxTurningKind(holder, thickness, Insert{dimensions...})
    {
    }
    kxTurningKind(const kxTool::Holder& holder, double thickness, const Insert& insert)
        : kxTurningKind::kxToolKind(insert, holder, thickness, holder.GetUnits())
    {
        CheckUnder(GetTurningToolFailure(shape),
                   [&]
                   {
                       this->ValidateHolderDefinition(shape);
                       insert.Check(*this, shape);
                   });
    }

protected:
    kxTurningKind(const Insert& defaults, measures::Units units)
        : kxTurningKind::kxToolKind(defaults, CreateDefaultTurningHolderDefinition(shape, units), units)
    {
    }
};

template <class Kind, InsertType shape>
class kxPolygonTurningKind : public kxTurningKind<Kind, shape, kxPolygonInsert, double, double>
{
public:
    using kxTurningKind<Kind, shape, kxPolygonInsert, double, double>::kxTurningKind;

    double GetCornerRadius() const { return this->m_parameters.cornerRadius; }
    double GetInscribedCircleDiameter() const { return this->m_parameters.inscribedCircleDiameter; }
};

class kxTriangleTurningTool : public kxPolygonTurningKind<kxTriangleTurningTool, InsertType::Triangle>
{
public:
    static constexpr ToolType type = ToolType::TriangleTurning;
    using kxPolygonTurningKind::kxPolygonTurningKind;
};

class kxSquareTurningTool : public kxPolygonTurningKind<kxSquareTurningTool, InsertType::Square>
{
public:
    static constexpr ToolType type = ToolType::SquareTurning;
    using kxPolygonTurningKind::kxPolygonTurningKind;
};

class kxPentagonalTurningTool : public kxPolygonTurningKind<kxPentagonalTurningTool, InsertType::Pentagonal>
{
public:
    static constexpr ToolType type = ToolType::PentagonalTurning;
    using kxPolygonTurningKind::kxPolygonTurningKind;
};

class kxHexagonalTurningTool : public kxPolygonTurningKind<kxHexagonalTurningTool, InsertType::Hexagonal>
{
public:
    static constexpr ToolType type = ToolType::HexagonalTurning;
    using kxPolygonTurningKind::kxPolygonTurningKind;
};

class kxOctagonalTurningTool : public kxPolygonTurningKind<kxOctagonalTurningTool, InsertType::Octagonal>
{
public:
    static constexpr ToolType type = ToolType::OctagonalTurning;
    using kxPolygonTurningKind::kxPolygonTurningKind;
};

class kxDiamondTurningTool
    : public kxTurningKind<kxDiamondTurningTool, InsertType::Diamond, kxDiamondInsert, double, double, double>
{
public:
    static constexpr ToolType type = ToolType::DiamondTurning;
    using kxTurningKind::kxTurningKind;

    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    double GetInscribedCircleDiameter() const { return m_parameters.inscribedCircleDiameter; }
    double GetAngle() const { return m_parameters.angle; }
};

class kxParallelogramTurningTool : public kxTurningKind<kxParallelogramTurningTool, InsertType::Parallelogram,
                                                        kxParallelogramInsert, double, double, double, double>
{
public:
    static constexpr ToolType type = ToolType::ParallelogramTurning;
    using kxTurningKind::kxTurningKind;

    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    double GetAngle() const { return m_parameters.angle; }
    double GetWidth() const { return m_parameters.width; }
    double GetCuttingEdgeDistance() const { return m_parameters.cuttingEdgeDistance; }
};

class kxRoundTurningTool : public kxTurningKind<kxRoundTurningTool, InsertType::Round, kxRoundInsert, double>
{
public:
    static constexpr ToolType type = ToolType::RoundTurning;
    using kxTurningKind::kxTurningKind;

    double GetDiameter() const { return m_parameters.diameter; }
};

class kxGrooveTurningTool : public kxTurningKind<kxGrooveTurningTool, InsertType::Groove, kxGrooveInsert, GrooveType,
                                                 double, double, double, double, double, double>
{
public:
    static constexpr ToolType type = ToolType::GrooveTurning;
    using kxTurningKind::kxTurningKind;

    kxGrooveTurningTool() = default;
    /// With the defaults of the type; invalidGrooveType when it is none.
    kxGrooveTurningTool(GrooveType grooveType, measures::Units units)
        : kxTurningKind(kxGrooveInsert::GetDefaults(units, grooveType), units)
    {
    }

    GrooveType GetGrooveType() const { return m_parameters.grooveType; }
    double GetCornerRadius() const { return m_parameters.cornerRadius; }
    double GetA() const { return m_parameters.a; }
    double GetB() const { return m_parameters.b; }
    double GetC() const { return m_parameters.c; }
    double GetD() const { return m_parameters.d; }
    double GetE() const { return m_parameters.e; }
};

} // namespace cadcam
