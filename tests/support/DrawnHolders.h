#pragma once

#include "support/RandomOutlines.h"

#include <algorithm>

/// The outlines of holders as customers draw them, and as their files list them.

/// With roundings, bellies, the grooves of O-rings, and short lines that trimming has left. It is as wide as it is
/// drawn at every height, but for a hair beside a groove of more than half a circle.
inline cadcam::kx2dContour<double> DrawHolder(Random& random, double bore, double shortestLine, double scale = 1)
{
    OutlineBuilder::Point end(bore, 0);
    OutlineBuilder outline(scale * end);
    const auto lineTo = [&](double x, double y) { outline.LineTo(scale * (end = {x, y})); };
    const auto arcTo = [&](double x, double y, double sweep) { outline.ArcTo(scale * (end = {x, y}), sweep); };
    const auto riseBy = [&](double way)
    {
        const auto leaveShortLine = [&]
        {
            if (random.Flip())
                lineTo(end.x, end.y + shortestLine * random.Number(1, 10));
        };
        leaveShortLine();
        lineTo(end.x, end.y + way);
        leaveShortLine();
    };
    const double foot = random.Number(14, 20), edge = random.Number(0.5, 1.5);
    lineTo(foot - edge, 0);
    if (random.Flip())
        arcTo(foot, edge, 90);
    for (int features = random.Integer(1, 4); features > 0; --features)
    {
        const double size = random.Number(0.5, 1.5);
        riseBy(random.Number(0.5, 4));
        switch (random.Integer(0, 3))
        {
        case 0:
            arcTo(end.x - size, end.y + size, 90);
            break;
        case 1:
            arcTo(end.x + size, end.y + size, -90);
            break;
        case 2:
            arcTo(end.x, end.y + 4 * size, random.Flip() ? -180 : -random.Number(180, 185));
            break;
        default:
            arcTo(end.x + random.Number(-1, 1), end.y + 3, random.Number(5, 60) * (random.Flip() ? 1 : -1));
        }
    }
    riseBy(std::exp(random.Number(1, 5.3)));
    lineTo(bore, end.y);
    return bore > 0 ? outline.Close() : outline;
}

/// Whether one of its arcs turns by more than half a circle. Then it can't be swept.
inline bool HasWideArc(const cadcam::kx2dContour<double>& profile)
{
    const auto isWide = [](const auto& element)
    {
        const auto* const arc = dynamic_cast<const cadcam::kx2dArc<double>*>(&*element);
        return arc && std::abs(arc->GetSweepAngle()) > 180.000001;
    };
    return std::ranges::any_of(profile.GetElements(), isWide);
}

inline double Round(double value, int decimals)
{
    const double scale = std::pow(10, decimals);
    return std::round(value * scale) / scale;
}

/// As a file with so many decimals holds it that gives arcs by centre, radius and angles: these miss their neighbours.
inline cadcam::kx2dContour<double> RoundArcs(const cadcam::kx2dContour<double>& profile, int decimals)
{
    const auto round = [&](double value) { return Round(value, decimals); };
    cadcam::kx2dContour<double> rounded;
    for (const auto& element : profile.GetElements())
        if (const auto* const arc = dynamic_cast<const cadcam::kx2dArc<double>*>(&*element))
            rounded.AddGeometry(misc::kxAutoPointer<cadcam::kx2dGeometry<double>>(new cadcam::kx2dArc<double>(
                {round(arc->GetCenter().x), round(arc->GetCenter().y)}, round(arc->GetRadius()),
                round(arc->GetStartAngle()), round(arc->GetSweepAngle()))));
        else
            rounded.AddGeometry(element);
    return rounded;
}

/// As programs list what was drawn by hand: in any order, and running in either sense.
inline cadcam::kx2dContour<double> ListInDisorder(const cadcam::kx2dContour<double>& profile, Random& random)
{
    const cadcam::kx2dContour<double> copy(profile);
    std::vector elements(copy.GetElements().begin(), copy.GetElements().end());
    cadcam::kx2dContour<double> listed;
    while (!elements.empty())
    {
        std::swap(elements[random.Integer(0, int(elements.size()) - 1)], elements.back());
        if (random.Flip())
            elements.back()->Reverse();
        listed.AddGeometry(elements.back());
        elements.pop_back();
    }
    return listed;
}
