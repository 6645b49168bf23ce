#pragma once

#include "cadcam/toolparts/solids/kxSolidDefinition.h"

#include <cstdint>

namespace cadcam
{

/// Seen on the face of its insert, from +Y, with the tip pointing away, a right-hand tool has its cutting corner on the
/// left.
enum class TurningHand : std::uint32_t
{
    Left = 0,
    Right = 1
};

enum class ShankKind : std::uint32_t
{
    SK_RECTANGULAR = 0,
    SK_CYLINDRICAL = 1 ///< reserved, and refused
};

/// The holder of a turning tool: an outline in the tool's XZ plane with a thickness along Y, its height.
template <class T>
class kxTypedExtrudedSolidDefinition : public kxSolidDefinition<T>
{
public:
    T GetHeight() const override { return m_height; }
    ShankKind GetShank() const { return m_shank; }
    TurningHand GetHand() const { return m_hand; }

    bool operator==(const kxTypedExtrudedSolidDefinition& other) const;

protected:
    /// kxcadcamException for the first of hand, shank and height that is invalid.
    kxTypedExtrudedSolidDefinition(TurningHand hand, ShankKind shank, T height, measures::Units units);
    explicit kxTypedExtrudedSolidDefinition(measures::Units units);

    void Scale(measures::Units, const double& factor) override { m_height *= T(factor); }

private:
    T m_height;
    ShankKind m_shank;
    TurningHand m_hand;
};

extern template class kxTypedExtrudedSolidDefinition<float>;
extern template class kxTypedExtrudedSolidDefinition<double>;

} // namespace cadcam
