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
        switch (random.Integer(0, 4))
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
        case 3: // in a taper
            arcTo(end.x + size * random.Number(-0.2, 0.2), end.y + 4 * size, -180);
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

/// As programs list what was drawn by hand: from the middle or in any order, running in either sense, some of it twice,
/// and some in a contour of its own.
inline cadcam::kx2dContour<double> ListInDisorder(const cadcam::kx2dContour<double>& profile, Random& random)
{
    cadcam::kx2dContour<double> copy(profile);
    if (random.Flip())
        copy.Reverse();
    std::vector elements(copy.GetElements().begin(), copy.GetElements().end());
    const auto pick = [&] { return random.Integer(0, int(elements.size()) - 1); };
    const auto isFace = [](const auto& element)
    {
        const OutlineBuilder::Point start = element->GetStartPoint(), end = element->GetEndPoint();
        return start.y == end.y && (start.x == 0 || end.x == 0);
    };
    if (const auto face = random.Flip() ? elements.begin() : std::prev(elements.end());
        random.Flip() && elements.size() > 2 && isFace(*face))
        elements.erase(face); // goes without saying
    std::ranges::rotate(elements, elements.begin() + pick());
    if (random.Flip())
        for (auto& element : elements)
        {
            std::swap(element, elements[pick()]);
            if (random.Flip())
                element->Reverse();
        }
    if (const int repeated = pick(); random.Flip())
        elements.insert(elements.begin() + pick(), elements[repeated]);
    const auto firstNested = random.Flip() ? elements.end() : elements.begin() + pick();
    cadcam::kx2dContour<double> listed, nested;
    std::for_each(elements.begin(), firstNested, [&](const auto& element) { listed.AddGeometry(element); });
    std::for_each(firstNested, elements.end(), [&](const auto& element) { nested.AddGeometry(element); });
    if (!nested.GetElements().empty())
        listed.AddGeometry(misc::kxAutoPointer<cadcam::kx2dGeometry<double>>(new cadcam::kx2dContour<double>(nested)));
    return listed;
}
