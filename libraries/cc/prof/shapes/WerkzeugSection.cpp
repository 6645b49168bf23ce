/*
 * Finds the travels at which a moving convex shape first and last touches an edge, working in the
 * sweep plane. EdgeEntryExit gets the two ends of the shape's section from the virtual
 * SectionExtremes, whose version here runs SearchSection once for each sense. SearchSection asks
 * the shape only for its ExtremePoints. The ends then become travels and parameters along the
 * edge, written to the caller's structures.
 */
#include "cc/prof/shapes/Werkzeug.h"

#include "cc/prof/ProfExceptions.h"
#include "cc/prof/obstacles/Kante.h"

#include <algorithm>
#include <cstdio>
#include <numbers>

namespace prof
{

void Werkzeug::SectionExtremes(const EdgeSweep& sweep, SectionExtreme& first, SectionExtreme& second) const
{
    first = SearchSection(sweep, 1.0);
    second = SearchSection(sweep, -1.0);
}

/// The section's end along the line normal w (times the sense) is also the shape's farthest point along some direction
/// between the plane's normal n, through w, and -n. On the way that farthest point crosses the plane once.
Werkzeug::SectionExtreme Werkzeug::SearchSection(const EdgeSweep& sweep, double sense) const
{
    const auto heightOf = [&](const double* point) { return Dot(sweep.planeNormal, point) + sweep.planeOffset; };

    SectionExtreme extreme;
    double before[3]; // farthest points on either side of the plane
    double behind[3];
    // The angle runs from n at 0 to -n at pi, so a farthest point above the plane raises low and
    // one below it lowers high.
    double low = 0.0;
    double high = std::numbers::pi;
    std::copy(sweep.section, sweep.section + 3, before);
    std::copy(sweep.section, sweep.section + 3, behind);
    constexpr int maxHalvings = 64;
    for (int step = 0; step < maxHalvings; ++step)
    {
        const double angle = 0.5 * (low + high);
        if (!(angle > low && angle < high))
            break;
        double direction[3];
        LinearCombination(std::cos(angle), sweep.planeNormal, sense * std::sin(angle), sweep.lineNormal, direction);
        ExtremePoint ends[2];
        ExtremePoints(direction, ends[0], ends[1]);
        const ExtremePoint& farthest = ends[Dot(direction, ends[1].p) > Dot(direction, ends[0].p)];
        const double height = heightOf(farthest.p);
        if (farthest.kind == ExtremePoint::Circle)
        {
            // The plane may cut the disc along a chord, which is as far everywhere.
            const double across = Length2d(sweep.planeNormal);
            // With centre height 0.3, across 0.6 and radius 1.3 the chord runs 0.5 from the axis
            // and its half length is sqrt(1.69 - 0.25) = 1.2.
            if (across > 0.0 && std::abs(height) <= across * farthest.radius)
            {
                const double offset = -height / across;
                extreme.point[0] = offset * sweep.planeNormal[0] / across;
                extreme.point[1] = offset * sweep.planeNormal[1] / across;
                extreme.point[2] = farthest.p[2];
                extreme.slack = std::sqrt(farthest.radius * farthest.radius - offset * offset);
                return extreme;
            }
        }
        const double* other = farthest.kind == ExtremePoint::Segment ? farthest.q : farthest.p;
        if (height * heightOf(other) <= 0.0)
        {
            std::copy(farthest.p, farthest.p + 3, before);
            std::copy(other, other + 3, behind);
            break;
        }
        std::copy(farthest.p, farthest.p + 3, height > 0.0 ? before : behind);
        (height > 0.0 ? low : high) = angle;
    }

    const double from = heightOf(before);
    const double to = heightOf(behind);
    double between[3];
    LinearCombination(1.0, behind, -1.0, before, between);
    const bool within = std::max(std::abs(from), std::abs(to)) < 1e-9;
    // The two points can stay apart when a straight side joins them. Heights 0.3 and -0.1 then put
    // the end at 0.3 / 0.4 = 0.75 of the way. When both lie in the plane that quotient means
    // nothing, so the middle is taken.
    LinearCombination(1.0, before, within ? 0.5 : from / (from - to), between, extreme.point);
    extreme.slack = within ? 0.5 * Length(between) : 0.0;
    return extreme;
}

void Werkzeug::EdgeEntryExit(const EdgeSweep& sweep, EdgeTouch& entry, EdgeTouch& exit) const
{
    if (entry.known && exit.known)
        return;
    SectionExtreme extremes[2];
    SectionExtremes(sweep, extremes[0], extremes[1]);

    double travels[2];
    // X + t d meets the line when w (X + t d) + lineOffset = 0: a value of -2 at t = 0 and a rate
    // of 0.5 give t = 4.
    for (int i = 0; i < 2; ++i)
        travels[i] =
            -(Dot(extremes[i].point, sweep.lineNormal) + sweep.lineOffset) / Dot(sweep.lineNormal, sweep.motion);
    const int first = travels[1] < travels[0];

    const auto touch = [&](int i, EdgeTouch& end, const char* refusal)
    {
        if (end.known)
            return;
        double place[3];
        LinearCombination(1.0, extremes[i].point, travels[i], sweep.motion, place);
        end.parameter = sweep.edge.ParameterOfPoint(place);
        // A chord can still touch the edge when its middle lies beyond the end: a half length of 1
        // on an edge of length 4 admits parameters from about -0.25 to 1.25.
        const double slack = extremes[i].slack / sweep.edge.GetLength() + 1e-9;
        if (!sweep.wholeLine && !(end.parameter >= -slack && end.parameter <= 1.0 + slack))
        {
            std::fprintf(stderr, refusal, end.parameter);
            throw WerkzeugFehler();
        }
        end.travel = travels[i];
        end.known = true;
    };
    touch(first, entry, "lambda_ein passt nicht: %.10f\n");
    touch(1 - first, exit, "lambda_aus passt nicht: %.10f\n");
}

} // namespace prof
