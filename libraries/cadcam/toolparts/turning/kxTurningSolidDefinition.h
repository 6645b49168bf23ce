#pragma once

#include "cadcam/toolparts/kxToolPartDefinition.h"
#include "cadcam/toolparts/solids/kxSolidExtractor.h"
#include "cadcam/toolparts/turning/kxTurningSolidDefinitionData.h"

namespace cadcam
{

/// A turning holder from a catalogue: the insert that it carries, its style and up to nine dimensions. Its outline
/// also depends on the size of the insert, so it is drawn with the tool (cadcam/turning).
template <class T>
class kxTurningSolidDefinition : public kxSolidKind<kxTurningSolidDefinition<T>, T, kxTypedExtrudedSolidDefinition<T>>
{
public:
    static constexpr SolidKind kind = SolidKind::Turning;
    using Data = kxTurningSolidDefinitionData<T>;

    /// Checks hand, shank and height, then the dimensions.
    explicit kxTurningSolidDefinition(const Data& data);
    /// With the default dimensions of the style.
    explicit kxTurningSolidDefinition(measures::Units units, InsertType insertType = InsertType::Triangle,
                                      std::uint32_t definitionType = 0);

    static void SetDefaultDimensions(Data& data) { data.SetDefaultDimensions(); }
    static void ValidateData(const Data& data) { data.Validate(); }

    bool operator==(const kxTurningSolidDefinition& other) const;

    InsertType GetInsertType() const { return m_insertType; }
    std::uint32_t GetDefinitionType() const { return m_definitionType; }
    const kxHolderDimensions<T>& GetDimensions() const { return m_dimensions; }
    T GetA() const { return m_dimensions.a; }
    T GetB() const { return m_dimensions.b; }
    T GetC() const { return m_dimensions.c; }
    T GetD() const { return m_dimensions.d; }
    T GetE() const { return m_dimensions.e; }
    T GetF() const { return m_dimensions.f; }
    T GetG() const { return m_dimensions.g; }
    T GetH() const { return m_dimensions.h; }
    T GetI() const { return m_dimensions.i; }

    /// Only the height, along Y.
    kx3dBoundingBox<T>& GetBoundingBox(kx3dBoundingBox<T>& box) const override;

private:
    void Scale(measures::Units units, const double& factor) override;

    InsertType m_insertType;
    std::uint32_t m_definitionType;
    kxHolderDimensions<T> m_dimensions;
};

template <class T>
using kxTurningSolidDefinitionExtractor = kxSolidExtractor<kxTurningSolidDefinition, T>;

/// Of the first style for the insert.
template <class T = double>
kxHolderDefinition<T> CreateDefaultTurningHolderDefinition(InsertType insertType, measures::Units units)
{
    return kxHolderDefinition<T>(kxTurningSolidDefinition<T>(units, insertType));
}

/// Whether the holder of a round or polygonal insert has a seat for one of this diameter. kxcadcamException 2050 or
/// 2051 if not, 2264 for the holder of another insert.
void ValidateHolderAgainstInsertDiameter(const kxTurningSolidDefinition<double>& holder, double diameter);
inline constexpr auto& ValidateInsertDiameter = ValidateHolderAgainstInsertDiameter;

extern template class kxTurningSolidDefinition<float>;
extern template class kxTurningSolidDefinition<double>;

} // namespace cadcam

/// The width and length of a holder in the frame of its outline, with the shank along -Y and the height below Z = 0.
/// kxException for the styles whose width depends on their insert.
namespace cadcam::kxTurningSolidDefinitionHelper
{

template <class T>
kx3dBoundingBox<T> Get3dBoundingBox(const kxTurningSolidDefinition<T>& holder);
template <class T>
kx2dBoundingBox<T> Get2dBoundingBox(const kxTurningSolidDefinition<T>& holder);

} // namespace cadcam::kxTurningSolidDefinitionHelper
