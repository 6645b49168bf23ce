/*
 * Sets the colour and the other pen properties that the viewer gives to whatever is added next.
 * Colours can also come from a gradient, a list of evenly spaced colours kept here and shared by
 * all callers without a lock; a fraction is turned into a colour at the moment of the call, so
 * later changes of the gradient leave the current colour alone.
 */
#include "mmedia/debug/kxDebugGLView.h"

#include "mmedia/debug/kxDebugViewer.h"

#include <algorithm>
#include <cmath>

namespace debugTools::kxDebugGLView
{

namespace
{

using Color = cadcam::kxTPoint3d<double>;

constexpr Color white{1, 1, 1};
constexpr std::array<Color, 6> rainbow{{{1, 0, 0}, {1, 1, 0}, {0, 1, 0}, {0, 1, 1}, {0, 0, 1}, {1, 0, 1}}};

std::vector<Color>& GetGradient()
{
    static std::vector<Color> gradient(rainbow.begin(), rainbow.end());
    return gradient;
}

Color GetGradientColor(double fraction)
{
    constexpr double nearlyAtEnd = 1e-12;
    const std::vector<Color>& gradient = GetGradient();
    if (gradient.empty())
        return white;
    // Zero, NaN and both infinities aren't normal numbers and become 0; the rest is clamped, so 7
    // gives 1.
    fraction = std::isnormal(fraction) ? std::clamp(fraction, 0.0, 1.0) : 0;
    // The interpolation below reads index + 1, which at the end, or with a single colour, would
    // lie past the vector.
    if (gradient.size() == 1 || 1 - fraction <= nearlyAtEnd)
        return gradient.back();
    // With the six default colours 0.3 gives position 1.5, thus index 1 and share 0.5: halfway
    // from yellow to green, (0.5, 1, 0).
    const double position = fraction * static_cast<double>(gradient.size() - 1);
    const auto index = static_cast<std::size_t>(position);
    const double share = position - static_cast<double>(index);
    return (1 - share) * gradient[index] + share * gradient[index + 1];
}

} // namespace

void SetColor(double red, double green, double blue)
{
    kxDebugViewer::Instance().SetColor({float(red), float(green), float(blue)});
}

void SetColor(const Color& rgb)
{
    SetColor(rgb.x, rgb.y, rgb.z);
}

void SetColorByFraction(double fraction)
{
    SetColor(GetGradientColor(fraction));
}

void SaveColor()
{
    kxDebugViewer::Instance().SaveColor();
}

void RestoreColor()
{
    kxDebugViewer::Instance().RestoreColor();
}

void SetLineWidth(double width)
{
    kxDebugViewer::Instance().SetLineWidth(width);
}

void SetPointSize(double size)
{
    kxDebugViewer::Instance().SetPointSize(size);
}

void SetTransparency(double transparency)
{
    kxDebugViewer::Instance().SetTransparency(transparency);
}

void AddGradientColor(double red, double green, double blue)
{
    // Goes behind the colours already there and moves them closer together; for a gradient of
    // one's own, call ClearGradient first.
    GetGradient().emplace_back(red, green, blue);
}

void ClearGradient()
{
    GetGradient().clear();
}

void ResetGradient()
{
    GetGradient().assign(rainbow.begin(), rainbow.end());
}

void ShowGradient()
{
    // Letters a pixel apart melt into a bar.
    constexpr int steps = 200;
    // Remembered because the bar goes into a group of its own, and the caller's group must be
    // current again afterwards.
    const misc::kxstring group = GetGroup();
    SetGroup(L"Gradient", true);
    for (int step = 0; step <= steps; ++step)
    {
        SetColorByFraction(double(step) / steps);
        for (const float y : {8.f, 16.f, 24.f})
            AddScreenText(L"H", mmedia::Point2d(float(step + 1), y));
    }
    SetGroup(group, true);
}

} // namespace debugTools::kxDebugGLView
