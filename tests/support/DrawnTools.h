/*
 * Makes random tools whose dimensions look typed in by hand, for tests that need awkward but
 * acceptable input. MakeDrawnTool gives a random model to a new Draftsman, whose Redraw picks the
 * way to rebuild it from the tool's type at compile time. Single lengths go through Draw, which
 * scales, reuses and rounds them; outlines go through RedrawOutline, which rounds more finely.
 * Units and step are fixed for one Draftsman, and the lengths drawn so far are shared by all parts
 * of its tool, so the order of the draws shapes the result.
 */
#pragma once

#include "cadcam/contours/pieces/ContourFlattening.h"
#include "cadcam/toolparts/solids/kxMeshSolidDefinition.h"
#include "cadcam/toolparts/solids/kxWireSolidDefinition.h"
#include "support/Meshes.h"
#include "support/RandomOutlines.h"
#include "support/Tools.h"

/// Redraws a random tool as customers send them: in either units, and with rounded numbers, many of which agree or are
/// each other's half. Then the rules of the constructors are met by a hair, or only by what they allow for rounding,
/// and the ends of arcs miss their circles. The parts are solids of any kind.
class Draftsman
{
public:
    // Keeps a reference, so the generator must outlive the Draftsman, and each draw advances it
    // for the caller too.
    explicit Draftsman(Random& random) : m_random(random) {}

    /// Throws when the tool refuses what came out.
    template <class Tool>
    Tool Redraw(const Tool& model)
    {
        using enum cadcam::ToolType;
        using Cutting = cadcam::kxCuttingPartDefinition<double>;
        using NonCutting = cadcam::kxNonCuttingPartDefinition<double>;
        constexpr cadcam::ToolType type = Tool::type;
        // The argument only carries the part's type, which lets a call deduce Part instead of
        // naming the lambda's template parameter.
        const auto drawPlaced = [&]<class Part>(std::type_identity<Part>)
        { return random_tools::Place(m_random, DrawPart<Part>()); };

        if constexpr (std::is_base_of_v<cadcam::kxTypedRevolvedTool, Tool>)
            return RedrawRevolved(model);
        else if constexpr (type == ContourTurning)
            return {Holder(cadcam::kxContourTurningSolidDefinition<double>(DrawInsert(), Draw(20), {}, {}, m_units)),
                    DrawInsert(), Draw(3)};
        else if constexpr (std::is_base_of_v<cadcam::kxTypedExtrudedTool, Tool>)
        {
            // A copy, because the model is const. The holder keeps its shape here, and only the
            // thickness and the parameters are redrawn.
            Holder holder = model.GetHolder();
            holder.SetUnits(m_units, false);
            return {holder, Draw(model.GetThickness()), RedrawParameters(model.GetParameters())};
        }
        else if constexpr (type == SpeedShape || type == OpticDiamond)
            return {DrawPart<Holder>(), DrawPart<Arbor>(), RedrawParameters(model.GetParameters()), m_units};
        else if constexpr (type == ChainSaw)
            return {DrawPart<Holder>(), RedrawParameters(model.GetParameters()), Draw(model.GetBladeThickness()),
                    m_units};
        else if constexpr (type == GenericSawing)
            return {DrawPart<Holder>(), Draw(model.GetBladeThickness()), m_units};
        else if constexpr (type == Wire)
            return {Draw(model.GetDiameter()), Draw(model.GetLength()), m_units, m_random.Flip()};
        else if constexpr (type == GenericRevolved)
            return {DrawPart<Holder>(), DrawPart<Arbor>(), NonCutting(DrawRevolved()), Cutting(DrawRevolved()),
                    m_units};
        else if constexpr (type == GenericExtruded)
            return {Cutting(DrawExtruded()), Holder(DrawExtruded()), m_units};
        else
        {
            // A tool type that none of the branches above handles stops the build here.
            static_assert(type == Generic);
            // Braces evaluate their elements from left to right, so the four parts use up the
            // random numbers in a fixed order. A call with parentheses would not promise that.
            return {drawPlaced(std::type_identity<Holder>()), drawPlaced(std::type_identity<Arbor>()),
                    drawPlaced(std::type_identity<NonCutting>()), drawPlaced(std::type_identity<Cutting>()), m_units};
        }
    }

private:
    using Holder = cadcam::kxTool::Holder;
    using Arbor = cadcam::kxTool::Arbor;
    using Point = cadcam::kxTPoint2d<double>;
    using Contour = cadcam::kx2dContour<double>;

    // A step of 0 means no rounding. With a step of 0.01, 12.346 becomes 1235 steps and so 12.35.
    static double Round(double value, double step) { return step > 0 ? std::round(value / step) * step : value; }

    // Takes millimetres and returns a length in m_units. A reused length is in m_units already and
    // replaces the scaled one, so it isn't scaled twice. Small lengths can vanish: 0.1 mm is about
    // 0.004 inches, which a step of 0.1 rounds to 0.
    double Draw(double millimetres)
    {
        double length = millimetres * m_size;
        if (!m_lengths.empty() && m_random.Integer(0, 3) == 0)
            length = m_lengths[m_random.Integer(0, int(m_lengths.size()) - 1)] * (m_random.Flip() ? 1 : 0.5);
        // Stored after rounding, so that a length that is reused whole comes out equal to the last
        // bit. Half of one is rounded again: 2.5 with a step of 0.1 gives 1.3 instead of 1.25.
        m_lengths.push_back(Round(length, m_step));
        return m_lengths.back();
    }

    // The field's role decides before the type of its value does. A part keeps its type and gets a
    // new value, other doubles go to the nearest multiple of 15 or stay as they are (118 becomes
    // 120, and 7 becomes 0), and values that match no branch are left alone.
    template <cadcam::field::Role role, class Parameters, class Value>
    void RedrawField(const cadcam::field::Field<role, Parameters, Value>& field, Parameters& parameters)
    {
        Value& value = parameters.*field.member;
        if constexpr (role == cadcam::field::Role::Length)
            value = Draw(value);
        else if constexpr (role == cadcam::field::Role::Part)
            value = {value.GetType(), Draw(value.GetValue()), m_units};
        else if constexpr (std::is_same_v<Value, double>)
            value = Round(value, m_random.Flip() ? 15 : 0);
        else if constexpr (std::is_same_v<Value, cadcam::CornerRadiusType>)
            value = cadcam::CornerRadiusType(m_random.Integer(0, 2));
    }

    template <class Parameters>
    Parameters RedrawParameters(Parameters parameters)
    {
        // Has to come before the sharp corner is set: Draw would round 1e-5 to 0 with a coarse
        // step, and would offer it to later lengths.
        cadcam::field::ForEach<Parameters>([&](const auto& field) { RedrawField(field, parameters); });
        // Where a tool must have a corner, sharp ones are given like this.
        if constexpr (requires { parameters.cornerRadius; })
            if (m_random.Integer(0, 9) == 0)
                parameters.cornerRadius = 1e-5;
        return parameters;
    }

    template <class Tool>
    Tool RedrawRevolved(const Tool& model)
    {
        const double diameter = Draw(model.GetDiameter());
        const typename Tool::Parameters parameters = RedrawParameters(model.GetParameters());
        // Draws a very short flute now and then. The shoulder below may copy the result without
        // another Draw, so that both lengths are exactly equal.
        const double flutes = Draw(m_random.Integer(0, 3) == 0 ? 0.1 : model.GetFluteLength());
        const double shoulder = m_random.Integer(0, 3) == 0 ? flutes : Draw(model.GetShoulderLength());
        const Holder holder = DrawPart<Holder>();
        const Arbor arbor = DrawPart<Arbor>();
        cadcam::kxTypedRevolvedTool::Dimensions dimensions{diameter, holder, shoulder, flutes, arbor, {}, m_units};
        // Drawn from the same model values as the main dimensions, so the two agree unless Draw
        // reused another length for one of them.
        if (m_random.Flip())
            dimensions.shoulder.emplace(Draw(model.GetDiameter()), Draw(model.GetShoulderLength()), m_units);
        return Tool(dimensions, parameters);
    }

    Contour RedrawOutline(const Contour& outline) const
    {
        // A coarser one could cross itself.
        const double step = std::min(m_step, 1e-4);
        // Depends on the point alone, so neighbours that shared an end before still share it after
        // rounding.
        const auto redraw = [&](const Point& point)
        { return Point(Round(point.x * m_size, step), Round(point.y * m_size, step)); };
        const Contour flat = cadcam::kx2dContourUtils::FlattenContour(outline);
        Contour redrawn;
        for (const Contour::Element& element : flat.GetElements())
        {
            const Point start = redraw(element->GetStartPoint()), end = redraw(element->GetEndPoint());
            // Centre, radius and ends are rounded apart from each other while the angles stay. An
            // end can thus miss its circle by nearly two steps: 0.71 each for the end and the
            // centre, and 0.5 for the radius. Elements other than arcs become straight lines
            // between their ends.
            if (const auto* const arc = dynamic_cast<const cadcam::kx2dArc<double>*>(element.Get()))
                redrawn.AddGeometry(Contour::Element(
                    new cadcam::kx2dArc<double>(redraw(arc->GetCenter()), Round(arc->GetRadius() * m_size, step),
                                                arc->GetStartAngle(), arc->GetSweepAngle(), start, end, 10 * step)));
            else
                redrawn.AddGeometry(Contour::Element(new cadcam::kx2dLine<double>(start, end)));
        }
        return redrawn;
    }

    // Both kinds are drawn in millimetres and scaled by RedrawOutline, so the result is in
    // m_units. Their sizes don't enter m_lengths.
    Contour DrawInsert()
    {
        if (m_random.Integer(0, 3) == 0)
            return RedrawOutline(DrawKeyedBar());
        return RedrawOutline(cadcam::GetCuttingPartContour(MakeRandomTool<cadcam::kxDiamondTurningTool>(m_random)));
    }

    /// Round but for a keyway anywhere, which may be narrow.
    Contour DrawKeyedBar()
    {
        const Point center = m_random.Point2d<double>(20);
        const double radius = m_random.Number(3, 30), middle = m_random.Number(0, 360), half = m_random.Number(1, 30);
        // A point at a share of the radius, with the angle counted from the middle of the keyway.
        const auto at = [&](double share, double degrees)
        {
            const double angle = (middle + degrees) * std::numbers::pi / 180;
            return center + share * radius * Point(std::cos(angle), std::sin(angle));
        };
        // With half at 10, the arc starts at 10 degrees and sweeps 340 to end at -10; the lines
        // then go in to 0.8 of the radius, across, and back out. At radius 3 and half 1 the keyway
        // is only about 0.1 wide.
        return OutlineBuilder(at(1, half))
            .ArcTo(at(1, -half), 360 - 2 * half)
            .LineTo(at(0.8, -half))
            .LineTo(at(0.8, half))
            .Close();
    }

    cadcam::kxExtrudedSolidDefinition<double> DrawExtruded()
    {
        return cadcam::kxExtrudedSolidDefinition<double>::CreateFromContours({DrawInsert()}, 1e-6, -Draw(3), Draw(2),
                                                                             m_units);
    }

    // Climbs from the origin in one to four steps and returns to the axis at the top. The profile
    // is in millimetres until RedrawOutline scales it.
    cadcam::kxRevolvedSolidDefinition<double> DrawRevolved()
    {
        OutlineBuilder profile({0, 0});
        double height = 0;
        for (int steps = m_random.Integer(1, 4); steps > 0; --steps)
        {
            const double radius = m_random.Number(8, 25);
            profile.LineTo({radius, height});
            height += m_random.Number(1, 10);
            // The sign bends the side one way or the other, and 0 leaves it straight. Even 90
            // degrees over a height of 10 bow by only 2.1, so a side at radius 8 stays clear of
            // the axis.
            if (const int bend = m_random.Integer(-1, 1))
                profile.ArcTo({radius, height}, bend * m_random.Number(10, 90));
            else
                profile.LineTo({radius, height});
        }
        return {RedrawOutline(profile.LineTo({0, height})), m_units};
    }

    template <class Part>
    Part DrawPart()
    {
        switch (m_random.Integer(0, 7))
        {
        case 0:
            return Part(cadcam::kxWireSolidDefinition<double>(Draw(1), Draw(20), m_units, m_random.Flip()));
        case 1:
        {
            // The size from Draw is in m_units already, so the mesh is labelled with them and
            // needs no scaling.
            const cadcam::kxMeshArrays<double> cube = MakeCube<double>({}, Draw(20));
            return Part(cadcam::kxMeshSolidDefinition<double>({cube.points, cube.triangles, m_units}));
        }
        case 2:
            return Part(DrawExtruded());
        case 3:
            // A part that has units but no solid.
            return Part(m_units);
        default:
            return Part(DrawRevolved());
        }
    }

    // Must stay the first member: the initialisers of the units and the step draw from it, and
    // members are initialised in the order of their declaration.
    Random& m_random;
    const measures::Units m_units = m_random.Flip() ? measures::Units::METRIC : measures::Units::INCH;
    const double m_size = measures::GetScaleFactor(measures::Units::METRIC, m_units);
    // Either no rounding or a power of ten from 0.1 down to 1e-9, counted in m_units: 0.1 is 2.54
    // mm when those are inches.
    const double m_step = m_random.Integer(0, 4) == 0 ? 0 : std::pow(10, -m_random.Integer(1, 9));
    std::vector<double> m_lengths;
};

template <class Tool>
Tool MakeDrawnTool(Random& random)
{
    // Each attempt takes a new model, units and step from the same generator, so a refusal isn't
    // simply repeated. There is no limit to the attempts, and exceptions of other types reach the
    // caller.
    for (;;)
        try
        {
            return Draftsman(random).Redraw(MakeRandomTool<Tool>(random));
        }
        catch (const misc::kxException&)
        {
        }
}
