/*
 * Turns a mode and two colours into the four corner colours between which a backdrop blends. The
 * constructor computes them once and the getters only read them. Since the corners follow from
 * mode and colours, equality leaves them out.
 */
#include "mmedia/arena/backdrop/kxBackgroundGradient.h"

#include "mmedia/scene/support/kxRangedFloat.h"

namespace mmedia
{

kxBackgroundGradient::kxBackgroundGradient(Mode mode, const RgbColor& colorA, const RgbColor& colorB)
    : m_mode(mode), m_colorA(colorA), m_colorB(colorB)
{
    ComputeCorners();
}

bool kxBackgroundGradient::operator==(const kxBackgroundGradient& other) const
{
    return m_mode == other.m_mode && AreAlike(m_colorA, other.m_colorA) && AreAlike(m_colorB, other.m_colorB);
}

RgbColor kxBackgroundGradient::GetMean() const
{
    RgbColor mean;
    for (std::size_t i = 0; i < mean.size(); ++i)
    {
        kxRangedFloat channel;
        channel.Set((m_colorA[i] + m_colorB[i]) * 0.5f);
        mean[i] = channel.Value;
    }
    return mean;
}

void kxBackgroundGradient::ComputeCorners()
{
    switch (m_mode)
    {
    // The partial modes get the same corners as the full one; drawing tells them apart by the
    // height where the blend begins.
    case Mode::Downwards:
    case Mode::InLowestThird:
    case Mode::InLowerHalf:
        m_topLeft = m_topRight = m_colorA;
        m_bottomLeft = m_bottomRight = m_colorB;
        break;
    case Mode::Rightwards:
        m_topLeft = m_bottomLeft = m_colorA;
        m_topRight = m_bottomRight = m_colorB;
        break;
    case Mode::FromBottomLeft:
        // The corners off the diagonal get the mean: between black and white both are 0.5 grey.
        m_topLeft = m_bottomRight = GetMean();
        m_bottomLeft = m_colorA;
        m_topRight = m_colorB;
        break;
    case Mode::FromTopLeft:
        m_bottomLeft = m_topRight = GetMean();
        m_topLeft = m_colorA;
        m_bottomRight = m_colorB;
        break;
    }
}

} // namespace mmedia
