/*
 * Draws a grid of points as quad strips, each between two rails that lie Step apart. Visit hands
 * the cloud to a temporary Strips, whose Draw checks the sizes and walks the rails, and DrawStrip
 * emits two vertices for each position it keeps. With simplification on, positions are left out
 * where the slopes match those of the last compared position that was kept, which m_rises
 * remembers.
 */
#include "mmedia/scene/compiler/kxOpenGLCompiler.h"

#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/objects/kxOrderedPntCloudGraphic.h"

#include <algorithm>

namespace mmedia
{

namespace
{

/// Strips between neighbouring rails, which are the lines of the grid or run across them.
class Strips
{
public:
    // A grid of 10 lines with 50 points has 10 rails of length 50, or 50 rails of length 10 when
    // they run across the lines.
    explicit Strips(const kxOrderedPntCloudGraphic& graphic)
        : m_graphic(graphic), m_grid(graphic.GetGrid()), m_step(graphic.Step), m_isAcross(graphic.SimplifyAcrossLines),
          m_railCount(m_isAcross ? m_grid->GetPointsPerLine() : m_grid->GetLineCount()),
          m_railLength(m_isAcross ? m_grid->GetLineCount() : m_grid->GetPointsPerLine())
    {
    }

    void Draw()
    {
        // A step of 0 would keep the loops from ending, and DrawStrip reads position m_step
        // unasked, so a rail must be longer than the step.
        if (m_step == 0 || m_railCount <= m_step || m_railLength <= m_step)
            return;
        if (m_graphic.SimplifyAlongLines && m_graphic.SimplifyAcrossLines)
            ThrowViewError(L"Not supported");
        // With 10 rails and a step of 3 the strips start at rails 0, 3 and 6, and the last one
        // ends at 9.
        for (std::size_t rail = 0; rail + m_step < m_railCount; rail += m_step)
            DrawStrip(rail);
    }

private:
    const Point3d& At(std::size_t rail, std::size_t position) const
    {
        return m_isAcross ? m_grid->GetPoint(position, rail) : m_grid->GetPoint(rail, position);
    }

    /// How much higher the rail is at one position than at another.
    float GetRise(std::size_t rail, std::size_t position, std::size_t other) const
    {
        return DotProduct(At(rail, position) - At(rail, other),
                          m_isAcross ? m_grid->GetPositionDirection(rail) : m_grid->GetLineDirection(rail));
    }

    /// Compares with the last pair that was kept, and remembers this one unless it is flat.
    bool IsFlat(std::size_t rail, std::size_t position)
    {
        // The last position is kept, since the strip must reach the end of its rails and there is
        // nothing ahead to compare. The caller rules out position 0, so looking back by m_step
        // can't underflow.
        if (!(m_graphic.SimplifyAlongLines || m_isAcross) || position + m_step >= m_railLength)
            return false;
        const std::array rises{
            GetRise(rail, position, position + m_step), GetRise(rail + m_step, position, position + m_step),
            GetRise(rail, position, position - m_step), GetRise(rail + m_step, position, position - m_step)};
        // In the first strip, heights 0, 1, 2, 3, 3 on both rails with step 1 and a tolerance of
        // 0.1 keep positions 0, 1, 3 and 4: position 2 repeats the rises of position 1, -1 ahead
        // and 1 behind.
        if (std::ranges::equal(rises, m_rises,
                               [&](float a, float b) { return std::abs(a - b) < m_graphic.FlatTolerance; }))
            return true;
        m_rises = rises;
        return false;
    }

    void DrawStrip(std::size_t rail)
    {
        const Primitive primitive(GL_QUAD_STRIP);
        m_rises[0] = GetRise(rail, 0, m_step);
        m_rises[1] = GetRise(rail + m_step, 0, m_step);
        for (std::size_t position = 0; position < m_railLength; position += m_step)
        {
            if (position > 0 && IsFlat(rail, position))
                continue;
            const Point3d& here = At(rail, position);
            const Point3d& opposite = At(rail + m_step, position);
            // Position 0 has nothing behind it, so the first segment is prolonged backwards to
            // give a direction for the normal.
            const Point3d backwards = position > 0 ? At(rail, position - m_step) - here : here - At(rail, m_step);
            Normal(CrossProduct(backwards, opposite - here));
            Vertex(opposite);
            Vertex(here);
        }
    }

    const kxOrderedPntCloudGraphic& m_graphic;
    kxAutoPointer<kxOrderedPntCloudGraphic::Grid> m_grid;
    std::size_t m_step;
    bool m_isAcross;
    std::size_t m_railCount;
    std::size_t m_railLength;
    /// Forwards on both rails, then backwards.
    std::array<float, 4> m_rises{};
};

} // namespace

void kxOpenGLCompiler::Visit(kxOrderedPntCloudGraphic& cloud)
{
    Strips(cloud).Draw();
}

} // namespace mmedia
