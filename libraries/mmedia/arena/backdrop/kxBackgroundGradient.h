#pragma once

#include "mmedia/scene/SceneTypes.h"

namespace mmedia
{

/// Two colours that blend across the window, from A to B.
class kxBackgroundGradient
{
public:
    enum class Mode : std::uint32_t
    {
        Downwards = 1,
        Rightwards = 2,
        FromBottomLeft = 3,
        FromTopLeft = 4,
        InLowestThird = 5,
        InLowerHalf = 6
    };

    /// Black.
    kxBackgroundGradient() = default;
    kxBackgroundGradient(Mode mode, const RgbColor& colorA, const RgbColor& colorB);

    bool operator==(const kxBackgroundGradient& other) const;
    /// An unknown mode leaves them. A diagonal one throws misc::kxRangeException when the mean of
    /// the colours lies outside [0, 1].
    void ComputeCorners();

    Mode GetMode() const { return m_mode; }
    const RgbColor& GetColorA() const { return m_colorA; }
    const RgbColor& GetColorB() const { return m_colorB; }
    const RgbColor& GetBottomLeft() const { return m_bottomLeft; }
    const RgbColor& GetBottomRight() const { return m_bottomRight; }
    const RgbColor& GetTopRight() const { return m_topRight; }
    const RgbColor& GetTopLeft() const { return m_topLeft; }

private:
    RgbColor GetMean() const;

    Mode m_mode = Mode::Downwards;
    RgbColor m_colorA{};
    RgbColor m_colorB{};
    RgbColor m_bottomLeft{};
    RgbColor m_bottomRight{};
    RgbColor m_topRight{};
    RgbColor m_topLeft{};
};

} // namespace mmedia
