#pragma once

#include "cadcam/toolparts/turning/kxTypedExtrudedSolidDefinition.h"

#include <cstdint>

namespace cadcam
{

/// The numbers are stored in files.
enum class InsertType : std::uint32_t
{
    Triangle = 0,
    Diamond = 1,
    Parallelogram = 2,
    Square = 3,
    Octagonal = 4,
    Pentagonal = 5,
    Round = 6,
    Hexagonal = 7,
    Groove = 8
};

/// The inserts that share their styles of holder.
enum class HolderFamily
{
    Triangle,
    Parallelogram, ///< also diamond and square
    Round,         ///< also the polygons of five sides and more
    Groove
};

/// kxcadcamException 2264 for a number that is no insert type.
HolderFamily GetHolderFamily(InsertType insertType);

/// The dimensions of a turning holder as a catalogue lists them: lengths, and angles in degrees. What they measure
/// depends on the insert and the style. Those that aren't named are 0. Those with a * must be valid, but have no
/// effect.
///
/// The head with the insert is in front, the shank behind. A is the overall length, B the length of the head, C the
/// width of the shank, D the width of the head. "Chamfer" stands for the head's corner away from the insert, cut off by
/// E along the shank and F across it; "slant" for a whole front at the angle E to the shank.
///
///     Triangle
///      0  chamfer
///      1  slant; the insert points ahead
///      2  the head comes to a point and has no D
///      3  slant, F*
///      8  chamfer; B is the length of the shank, and G that of the head's straight side
///     Diamond, parallelogram, square
///      0  slant, F*
///      1  chamfer, G*
///      2  slant; F turns the insert
///      3  chamfer; G turns the insert and the front
///      4  the head comes to a point as the insert does; B*, no D
///      5  the same, with D for half the point's angle; B*
///      6  slant; the insert points ahead
///      8  chamfer; D turns the insert and the front; the head is as wide as the shank
///      9  chamfer, G*; the head narrows to the shank at 45 degrees
///     10  chamfer; the insert points sideways
///     Round, and polygons of five and more sides
///      0  B and D are those of a neck, which widens to both sides, at the angle E to the shank
///      1  the same to one side; C is the width of all, F that of the shank
///      8  as the triangle's 8, but G and H are how far the insert stands out in front and at the side, and the head
///         narrows to the shank at the angle I
///     Groove
///      0  B and D are those of a neck, which widens to both sides, at the angle E to the shank
///      1  the same to one side
///      2  the insert points sideways, on a neck that is B long and D wide
template <class T>
struct kxHolderDimensions
{
    T a = 0;
    T b = 0;
    T c = 0;
    T d = 0;
    T e = 0;
    T f = 0;
    T g = 0;
    T h = 0;
    T i = 0;

    bool operator==(const kxHolderDimensions&) const = default;
};

/// What a kxTurningSolidDefinition is built from. It starts with the defaults of a style; nothing that is set
/// afterwards is checked before a definition is built.
template <class T>
struct kxTurningSolidDefinitionData : kxHolderDimensions<T>
{
    /// kxcadcamException 2264 or 2267 when there is no such style.
    explicit kxTurningSolidDefinitionData(measures::Units units = measures::Units::METRIC,
                                          InsertType insertType = InsertType::Triangle,
                                          std::uint32_t definitionType = 0);

    /// Of the style and the units; also shank, hand and height.
    void SetDefaultDimensions();
    /// Throws the kxcadcamException of the first dimension that doesn't suit the style or the other dimensions.
    void Validate() const;

    void SetInsertType(InsertType value) { insertType = value; }
    void SetDefinitionType(std::uint32_t value) { definitionType = value; }
    void SetShank(ShankKind value) { shank = value; }
    void SetHand(TurningHand value) { hand = value; }
    void SetHeight(T value) { height = value; }
    void SetUnits(measures::Units value) { units = value; }
    void SetA(T value) { this->a = value; }
    void SetB(T value) { this->b = value; }
    void SetC(T value) { this->c = value; }
    void SetD(T value) { this->d = value; }
    void SetE(T value) { this->e = value; }
    void SetF(T value) { this->f = value; }
    void SetG(T value) { this->g = value; }
    void SetH(T value) { this->h = value; }
    void SetI(T value) { this->i = value; }

    InsertType insertType;
    std::uint32_t definitionType; ///< the style among those of the insert type
    ShankKind shank{};
    TurningHand hand{};
    T height = 0;
    measures::Units units;
};

template <class T>
using kxTurningSolidDefinitionDimensions = kxTurningSolidDefinitionData<T>;

extern template struct kxTurningSolidDefinitionData<float>;
extern template struct kxTurningSolidDefinitionData<double>;

} // namespace cadcam
