#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dLine.h"
#include "support/Tools.h"

#include <numbers>
#include <utility>

/// One of each of the typed revolved classes.

using RevolvedTools = std::vector<misc::kxAutoPointer<cadcam::kxTypedRevolvedTool>>;

inline RevolvedTools MakeDefaultRevolvedTools()
{
    RevolvedTools tools;
    ForEachTypedRevolvedClass([&]<class Tool>(std::type_identity<Tool>) { tools.emplace_back(new Tool); });
    return tools;
}

inline RevolvedTools MakeRandomRevolvedTools(Random& random)
{
    RevolvedTools tools;
    ForEachTypedRevolvedClass([&]<class Tool>(std::type_identity<Tool>)
                              { tools.emplace_back(new Tool(MakeRandomTool<Tool>(random))); });
    return tools;
}

/// The spigot of a shell mill, or the screw of a slot mill: it reaches down into a tool of this height, or through it.
inline cadcam::kxTool::Arbor MakeRandomSpigot(Random& random, double toolHeight)
{
    const double radius = random.Number(1, 8), bottom = -random.Number(0, 1.3) * toolHeight;
    const cadcam::kx2dPolyLine<double> profile(
        {{0, bottom}, {radius, bottom}, {radius, 2}, {radius + 3, 2}, {radius + 3, random.Number(5, 20)}});
    return cadcam::kxTool::Arbor(cadcam::kxRevolvedSolidDefinition<double>(profile, measures::Units::METRIC));
}

/// As drawings have them: on a chamfered foot or a nut, with collars, and with numbers that were rounded on their way,
/// so that what is level or upright is so only nearly, and arcs miss their neighbours by the last decimal.
inline cadcam::kxTool::Holder MakeDrawnHolder(Random& random)
{
    using Point = cadcam::kxTPoint2d<double>;
    using Contour = cadcam::kx2dContour<double>;
    const double radius = random.Number(6, 25);
    const auto chamfer = [&] { return radius * std::exp(random.Number(-7, -1)); };
    const bool isRounded = random.Flip();
    const double grain = std::pow(10, -random.Number(3.5, 7)), decimals = std::pow(10, random.Integer(3, 6));
    const auto write = [&](double value)
    {
        // What stands on another part does so without a slit.
        return isRounded && value != 0 ? double(float(value + random.Number(-grain, grain))) : value;
    };
    const auto round = [&](double value) { return std::round(value * decimals) / decimals; };
    Contour profile;
    Point at;
    const auto add = [&](double x, double y)
    {
        const Point from = std::exchange(at, Point(write(x), write(y)));
        profile.AddGeometry(Contour::Element(new cadcam::kx2dLine<double>(from, at)));
    };
    const auto addRounding = [&](double x, double y) // in place of a chamfer
    {
        constexpr double degree = std::numbers::pi / 180;
        const Point way = Point(x, y) - at;
        const double slope = std::atan2(way.y, way.x) / degree, sweep = 2 * std::min(slope, 90 - slope);
        if (sweep < 10)
            return add(x, y);
        const Point center = at + 0.5 * way + (0.5 / std::tan(sweep / 2 * degree)) * Point(-way.y, way.x);
        const Point start = at - center;
        profile.AddGeometry(Contour::Element(
            new cadcam::kx2dArc<double>({round(center.x), round(center.y)}, round(start.Length()),
                                        round(360 + std::atan2(start.y, start.x) / degree), round(sweep))));
        at = {x, y};
    };
    double top = 0;
    if (random.Flip())
    {
        const double nut = radius * random.Number(0.3, 0.9);
        add(nut - 0.5 * chamfer(), 0);
        add(nut, top = chamfer());
        add(nut, top += random.Number(0.1, 5));
    }
    for (int collars = random.Integer(1, 3); collars > 0; --collars)
    {
        const double side = radius * random.Number(0.8, 1.2);
        add(side - chamfer(), top);
        top += chamfer();
        if (isRounded && at.y > 0 && random.Flip()) // but level at the foot
            addRounding(side, top);
        else
            add(side, top);
        add(side, top += random.Number(1, 10));
    }
    add(0, top + random.Integer(-1, 1) * grain);
    return cadcam::kxTool::Holder(cadcam::kxRevolvedSolidDefinition<double>(profile, measures::Units::METRIC));
}

/// Valid, but not what one could buy: the flutes may end within the tip, the shoulder may be narrow, begin with a step
/// or have no length, and some stand on a spigot or in a holder from a drawing.
template <class Tool>
Tool MakeOddRevolvedTool(Random& random)
{
    for (;;)
        try
        {
            const Tool usual = MakeRandomTool<Tool>(random);
            cadcam::kxTypedRevolvedTool::Dimensions dimensions = usual.GetDimensions();
            const double shaft = random.Integer(0, 5) == 0 ? 0 : random.Number(0.2, 2) * dimensions.diameter;
            if constexpr (Tool::type != cadcam::ToolType::BarrelAdvancedMill)
                dimensions.fluteLength *= random.Number(0.1, 1.1);
            dimensions.shoulderLength = dimensions.fluteLength + shaft;
            dimensions.shoulder.reset();
            if (random.Flip())
                dimensions.shoulder.emplace(random.Number(0.5, 1.5) * dimensions.diameter,
                                            dimensions.fluteLength + (random.Flip() ? 0 : random.Number(0, 1) * shaft),
                                            dimensions.units);
            const cadcam::kxTool::Arbor arbor =
                random.Integer(0, 3) == 0 ? MakeRandomSpigot(random, dimensions.shoulderLength) : usual.GetArbor();
            const cadcam::kxTool::Holder holder = random.Flip() ? MakeDrawnHolder(random) : dimensions.holder;
            return Tool({dimensions.diameter, holder, dimensions.shoulderLength, dimensions.fluteLength, arbor,
                         dimensions.shoulder, dimensions.units},
                        usual.GetParameters());
        }
        catch (const misc::kxException&)
        {
        }
}

inline RevolvedTools MakeOddRevolvedTools(Random& random)
{
    RevolvedTools tools;
    ForEachTypedRevolvedClass([&]<class Tool>(std::type_identity<Tool>)
                              { tools.emplace_back(new Tool(MakeOddRevolvedTool<Tool>(random))); });
    return tools;
}
