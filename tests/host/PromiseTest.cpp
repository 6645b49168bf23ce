// The promise, for every class of tool: what reaches in deeper than twice the tolerance plus the approximation
// tolerance is always reported, what is clear by more than the approximation tolerance never is, and each collision is
// graded by its depth.

#include "cadcam/toolmesh/kxOpticDiamondToolMeshCreator.h"
#include "cadcam/toolmesh/kxToolMeshCreator.h"
#include "cadcam/tools/visitors/kxToolTypeQuery.h"
#include "kxOrvexCollisionChecker/kxCollisionCheckHelper.h"
#include "support/CheckerHost.h"
#include "support/DrawnHolders.h"
#include "support/RandomRevolvedTools.h"
#include "support/RevolvedToolOutline.h"
#include "support/Tools.h"

#include <gtest/gtest.h>

#include <bit>
#include <map>

using namespace host;

namespace
{

using Point = Checker::Point;
using Placement = cadcam::kxMatrix<double, 4, 4>;
using Contour = cadcam::kx2dContour<double>;
using Depths = std::map<int, double>; ///< of a point in each part and in the whole; negative outside

constexpr double tolerance = 0.05, approximation = 0.01;
constexpr double probeSize = 0.002; // also covers the rounding of matrices far from the origin
// For a hit exactly on a boundary, the checks below give way by this much: 0.01 + 2 * 0.002 =
// 0.014.
constexpr double slack = approximation + 2 * probeSize;
constexpr double leastShare = 0.75; // of a threshold, at which corners of the shrunk tool may lie
const std::vector<std::set<double>> thresholdChoices{{0.2, 0.6}, {0.2, 0.6, 2, 6}}; // many parts are narrower than 6
// Widest first. The index is the level of a warning, and swept trials rely on the first being the
// outermost.
const std::vector<double> zones{1.5, 0.5};
constexpr int whole = cadcam::ALL_TOOL_PARTS;

/// Onto the segment.
Point Project(const Point& point, const Point& a, const Point& b)
{
    const double length = (b - a).SquaredLength();
    // Clamping keeps the result between the ends. A segment without length would divide zero by
    // zero, so it yields its one point.
    return a + (b - a) * (length == 0 ? 0 : std::clamp(DotProduct(point - a, b - a) / length, 0.0, 1.0));
}

double GetDistanceToSegment(const Point& point, const Point& a, const Point& b)
{
    return (point - Project(point, a, b)).Length();
}

/// Whether the material at this point of a surface is a fin sharper than 60 degrees, which shrinking shortens by more
/// than twice the tolerance.
bool IsFin(const Point& onSurface, const auto& getDepth)
{
    constexpr int count = 1000;
    for (int i = 0; i < count; ++i)
    {
        // The heights run from -0.999 to 0.999, so the poles are never hit exactly and the root
        // stays real.
        const double height = (2 * i + 1.) / count - 1, radius = std::sqrt(1 - height * height);
        const double angle = i * std::numbers::pi * (3 - std::sqrt(5)); // a spiral that covers the sphere evenly
        const Point direction(radius * std::cos(angle), radius * std::sin(angle), height);
        // A step of 0.1 must get deeper than 0.05. Along the bisector of a wedge the depth is 0.1
        // times the sine of half its angle, and half of 60 degrees gives exactly 0.05. A single
        // direction that gets deeper settles that this is no fin.
        if (getDepth(onSurface + direction * (2 * tolerance)) > tolerance)
            return false;
    }
    return true;
}

/// The closed-form outline of some parts as a fine chain of (radius, 0, height).
class Section
{
public:
    Section(const RevolvedToolOutline& outline, int parts) : m_outline(outline), m_parts(parts)
    {
        // The 500 evenly spaced samples start 1 below the tool and end 1 above it, so both end
        // faces lie within the chain.
        const double bottom = outline.GetBottom() - 1, step = (outline.GetTop() + 1 - bottom) / 499;
        m_chain.push_back(At(bottom));
        // The last point of the chain is the sample before this one, so each call continues where
        // the previous one stopped.
        for (int i = 1; i < 500; ++i)
            Refine(m_chain.back(), At(i * step + bottom));
        // A jump of the radius ends up as a segment less than 1e-5 high, because refining goes on
        // until then. A change of more than 0.01 within 1e-4 of height is therefore taken for a
        // flat face. The index is that of the segment's upper end, so the one before it exists
        // too.
        for (int i = 1; i < int(m_chain.size()); ++i)
            if (std::abs(m_chain[i].x - m_chain[i - 1].x) > 0.01 && m_chain[i].z - m_chain[i - 1].z < 1e-4)
                m_faces.push_back(i);
    }

    double GetDepth(const Point& point) const
    {
        // Turning the point into the half plane of the chain keeps its distance to a revolved
        // surface, so a search in two dimensions is enough.
        const Point flat(std::hypot(point.x, point.y), 0, point.z);
        const double distance = (flat - GetNearest(flat)).Length();
        // Where the outline has radius 0, above or below the material, nothing counts as inside,
        // since the radius of a point is never negative.
        return flat.x < At(point.z).x ? distance : -distance;
    }

    bool IsNearestToFin(const Point& point) const
    {
        return IsFin(GetNearest({std::hypot(point.x, point.y), 0, point.z}),
                     [&](const Point& at) { return GetDepth(at); });
    }

    // Falls back on nothing: the constructor puts at least one point into the chain, so there is a
    // maximum even for a part without material.
    double GetLargestRadius() const { return std::ranges::max(m_chain, {}, &Point::x).x; }

    /// Often at a corner or a step, where the chain is dense, or on a face.
    Point GetPointOnSurface(Random& random) const
    {
        const bool isOnFace = !m_faces.empty() && random.Integer(0, 2) == 0;
        // Picks a segment by its index and not by its length, which is what favours the places
        // with many short segments. It starts at 1 because a segment also needs the point before.
        const int i =
            isOnFace ? m_faces[random.Integer(0, int(m_faces.size()) - 1)] : random.Integer(1, int(m_chain.size()) - 1);
        return Turn(m_chain[i - 1] + (m_chain[i] - m_chain[i - 1]) * random.Number(0, 1), random);
    }
    /// Where a face of the tool, or of the thinner one, would be met if it went on beyond its edge.
    Point GetPointBesideFace(Random& random) const
    {
        if (m_faces.empty())
            return GetPointOnSurface(random);
        const int i = m_faces[random.Integer(0, int(m_faces.size()) - 1)];
        // Goes beyond the outer edge of the face by e^-4 = 0.018 up to e^2 = 7.4, with small
        // distances as likely as large ones on a logarithmic scale.
        const double radius = std::max(m_chain[i - 1].x, m_chain[i].x) + std::exp(random.Number(-4, 2));
        return Turn({radius, 0, m_chain[i].z - random.Integer(-1, 1) * tolerance}, random);
    }

private:
    static Point Turn(const Point& flat, Random& random)
    {
        // A full turn is about 6.28, so 7 covers all directions.
        const double angle = random.Number(0, 7);
        return {flat.x * std::cos(angle), flat.x * std::sin(angle), flat.z};
    }
    Point At(double z) const { return {m_outline.GetRadius(z, m_parts), 0, z}; }
    Point GetNearest(const Point& flat) const
    {
        // Segments with radius 0 at both ends run along the axis outside the material and are no
        // surface. If a part has no others, this far point remains and the depth comes out near
        // -1e9, so the part counts as out of reach.
        Point nearest(1e9, 0, 0);
        for (std::size_t i = 1; i < m_chain.size(); ++i)
            if (const Point next = Project(flat, m_chain[i - 1], m_chain[i]);
                (m_chain[i - 1].x > 0 || m_chain[i].x > 0) &&
                (next - flat).SquaredLength() < (nearest - flat).SquaredLength())
                nearest = next;
        return nearest;
    }
    // Appends what follows `from`, which has to be the last point of the chain already. The points
    // are taken by value, as the caller passes an element of the very vector that grows here.
    void Refine(Point from, Point to)
    {
        const Point middle = At((from.z + to.z) / 2);
        // Stops when the middle is within 1e-4 of the straight line and the piece is shorter than
        // 0.5, or when it is too low to split. The height limit ends the recursion at steps, where
        // the middle never gets close to the line.
        if (to.z - from.z < 1e-5 || (GetDistanceToSegment(middle, from, to) < 1e-4 && (to - from).Length() < 0.5))
            return m_chain.push_back(to);
        Refine(from, middle);
        Refine(middle, to);
    }

    // Kept by reference, so the outline must outlive the section.
    const RevolvedToolOutline& m_outline;
    int m_parts;
    std::vector<Point> m_chain;
    std::vector<int> m_faces; ///< their ends in the chain
};

struct PlaceInMesh
{
    // Positive inside, negative outside; about -1e9 for a mesh without triangles.
    double depth;
    Point nearest; ///< on the surface
};

/// By the winding number and the distance to every triangle.
PlaceInMesh LocateInMesh(const cadcam::kxTMesh<double>& mesh, const Point& point)
{
    // Sums the signed angles under which the triangles are seen from the point. For a closed mesh
    // with outward normals that is 4 pi inside and 0 outside, so half of it, 2 pi, separates the
    // two despite rounding. A gap in the mesh would spoil this.
    double solidAngle = 0;
    Point way(1e9, 0, 0); // to the nearest
    const auto look = [&](const Point& next)
    {
        if (next.SquaredLength() < way.SquaredLength())
            way = next;
    };
    for (const auto& triangle : mesh.GetTriangles())
    {
        const auto corner = [&](int i) { return mesh.GetPoint(triangle.points[i]) - point; };
        // The corners are relative to the point, which thus becomes the origin; whatever is
        // nearest to the origin is the way to the surface.
        const Point a = corner(0), b = corner(1), c = corner(2), normal = CrossProduct(b - a, c - a);
        solidAngle += 2 * std::atan2(DotProduct(a, CrossProduct(b, c)),
                                     a.Length() * b.Length() * c.Length() + DotProduct(a, b) * c.Length() +
                                         DotProduct(b, c) * a.Length() + DotProduct(c, a) * b.Length());
        // A triangle without area has no usable normal, and dividing by its squared length would
        // fail. Its edges are still looked at.
        bool isOverFace = !normal.IsZero();
        for (const auto& [from, to] : {std::pair(a, b), {b, c}, {c, a}})
        {
            look(Project({}, from, to));
            // Tells whether the foot of the perpendicular lies within the triangle without
            // computing it: the foot is parallel to the normal, so it drops out of these products.
            isOverFace = isOverFace && DotProduct(CrossProduct(from, to), normal) >= 0;
        }
        if (isOverFace)
            look(normal * (DotProduct(a, normal) / normal.SquaredLength()));
    }
    return {solidAngle > 2 * std::numbers::pi ? way.Length() : -way.Length(), point + way};
}

misc::kxAutoPointer<cadcam::kxTMesh<double>> CreateClosedMesh(const cadcam::kxTool& tool, int part)
{
    if (const auto* const diamond = dynamic_cast<const cadcam::kxOpticDiamondTool*>(&tool))
    {
        cadcam::kxOpticDiamondToolMeshCreator<double> creator(*diamond, approximation / 2, 0, part);
        // The winding number needs a closed surface, so the seam has to be there.
        creator.SetOmitSeam(false);
        return creator.GetMesh();
    }
    cadcam::kxToolMeshCreator<double> creator(approximation / 2, 0, part);
    tool.AcceptVisitor(creator);
    return creator.GetMesh();
}

Mesh MakeSliver(float length)
{
    // Starts at the origin, which Judge puts on the point under test, and is at most 0.001 wide.
    // With a length of 0.001 it stays within probeSize of that point.
    const std::vector<cadcam::kxTPoint3d<float>> points{{0, 0, 0}, {length, 0, 0}, {length, float(probeSize) / 2, 0}};
    return Mesh(new cadcam::kxTMesh<float>(points, std::vector<cadcam::kxMeshTriangle<float>>{{{0, 1, 2}}}, metric));
}

/// A tool and a probe, far from the origin.
class Trial
{
public:
    /// The radii are those of the widest circles of the tool's parts. Those that aren't watched are ignored.
    Trial(const Tool& tool, const std::map<int, double>& radii, const auto& probe, bool perPart, bool swept,
          Random& random, int watched = whole)
        : m_machine(tolerance, thresholdChoices[random.Flip()], swept, swept, 0, perPart), m_perPart(perPart),
          m_watched(watched), m_swept(swept), m_isShrunk(!IsOpticDiamondTool(*tool) && !IsSpeedShapeTool(*tool)),
          m_radii(radii), m_placement(Matrix(MakeRandomPlacement<double>(random, 570)))
    {
        m_machine.AddObject(L"T", tool, approximation);
        m_machine.AddObject(L"probe", probe);
        m_machine.AddCollisionPair(L"T", L"probe", zones);
        // With the whole tool watched the mask is 0 and nothing is ignored.
        m_machine.SetIgnoreObjectParts(L"T", L"probe", whole & ~watched, 0);
        // The tool is placed once; afterwards only the probe moves.
        m_machine.ObjectChanged(L"T", Matrix(m_placement));
    }

    // Set anew by the callers for each point, since their functions refer to that point. It costs
    // up to a thousand depth queries, so Judge asks it only once a warning seems to be missing.
    std::function<bool(int part)> isNearestToFin = [](int) { return false; };

    /// A probe that sticks far out of the point can't be judged as clear.
    void Judge(const Point& point, const Depths& depths, bool isSmall = true)
    {
        // The point is given in the coordinates of the tool, so it goes through the tool's random
        // placement as well.
        const Matrix placement(m_placement * cadcam::MakeTranslationMatrix(point));
        m_machine.ObjectChanged(L"probe", placement, placement);
        std::map<int, Heard> events;
        // Keyed by the part of the tool that the event names; a later event for the same part
        // replaces an earlier one.
        for (const Heard& heard : m_machine.Check())
            events[kxCollisionCheckHelper::GetToolPartSelector(heard.first)] = heard;

        for (const auto& [part, depth] : depths)
        {
            // Checking per part judges the single bits and skips combinations such as 2 | 8.
            // Otherwise there is one event for all that is watched, and just that depth is
            // compared.
            if (m_perPart ? std::popcount(unsigned(part)) > 1 : part != m_watched)
                continue;
            const int name = m_perPart ? part : whole;
            // Silence becomes a warning from 1e9 away at level -1: too far to satisfy any zone,
            // and by its level exempt from the check for invented warnings.
            const Heard heard = events.contains(name) ? events[name] : Warning("nothing", "", 1e9, -1);
            SCOPED_TRACE(testing::Message()
                         << "part " << part << (m_swept ? " swept" : "") << ", depth " << depth << " at radius "
                         << std::hypot(point.x, point.y) << " and height " << point.z << ": " << heard);
            ExpectNoCollisionMissed(heard, depth);
            EXPECT_TRUE(!IsWarningMissed(heard, depth) || isNearestToFin(part));
            if (isSmall)
            {
                ExpectNothingInvented(heard, depth, depths.at(whole));
                // A grade above the tolerance needs some depth in the whole tool: 0.6 is accepted
                // from 0.75 * 0.6 - 0.014 = 0.436 on. Exempt are tools that aren't shrunk and
                // parts too narrow for the threshold.
                EXPECT_TRUE(depths.at(whole) > leastShare * heard.from - slack || !heard.isCollision || !m_isShrunk ||
                            heard.from == tolerance || IsInNarrowPart(depths, heard.from));
            }
        }
    }

private:
    void ExpectNoCollisionMissed(const Heard& heard, double depth) const
    {
        // A copy, so that adding the tolerance leaves the machine's own set alone.
        std::set<double> thresholds = m_machine.GetAdditionalDepthThresholds();
        thresholds.insert(tolerance);
        // With thresholds 0.2 and 0.6, a depth of 0.5 exceeds 2 * 0.2 + 0.014 = 0.414 but not
        // 1.214, so the collision must be graded 0.2 or deeper.
        for (const double threshold : thresholds)
            EXPECT_TRUE(depth < 2 * threshold + slack || (heard.isCollision && heard.from >= threshold));
    }
    // For the zone of 0.5, a point closer than 0.5 - 0.1 - 0.014 = 0.386 must give a warning from
    // at most 0.5. A swept trial is content with a warning from the outermost zone, 1.5. A
    // collision satisfies all zones.
    bool IsWarningMissed(const Heard& heard, double depth) const
    {
        // Shrinking and growing again takes the tips off corners.
        const auto isMissed = [&](double zone)
        { return -depth < zone - 2 * tolerance - slack && heard.from > (m_swept ? zones[0] : zone); };
        return !heard.isCollision && std::ranges::any_of(zones, isMissed);
    }
    /// What touches a part that is too narrow for a threshold counts as that deep. The part stays as it was for the one
    /// before, and may reach into its neighbours by twice that.
    bool IsInNarrowPart(const Depths& depths, double threshold) const
    {
        const std::set<double>& thresholds = m_machine.GetAdditionalDepthThresholds();
        const auto next = thresholds.find(threshold);
        // For thresholds 0.2 and 0.6, the one before 0.6 is 0.2 and the one before 0.2 is the
        // tolerance. For 0.6, a part counts as touched if its radius is at most 0.7 and the point
        // is less than 0.414 outside it.
        const double before = next == thresholds.begin() ? tolerance : *std::prev(next);
        const auto isTouched = [&](const auto& part)
        { return part.second <= threshold + 2 * tolerance && depths.at(part.first) > -2 * before - slack; };
        return std::ranges::any_of(m_radii, isTouched);
    }
    void ExpectNothingInvented(const Heard& heard, double depth, double depthInWhole) const
    {
        if (heard.isCollision)
        {
            // Parts overlap where they meet.
            EXPECT_GT(depthInWhole, -slack);
            // A part may be named up to 0.1 + 0.014 = 0.114 away from it, provided that the point
            // touches the tool as a whole.
            EXPECT_GT(depth, -2 * tolerance - slack);
        }
        else if (heard.level >= 0)
        {
            // A warning may come early by the same 0.114, and its distance must be that of the
            // zone its level stands for.
            EXPECT_LT(-depth, heard.from + 2 * tolerance + slack);
            EXPECT_EQ(zones.at(heard.level), heard.from);
        }
    }

    // Members are initialised in this order, and both the first and the last draw random numbers,
    // so reordering them changes the cases that a seed yields.
    Machine m_machine;
    bool m_perPart;
    int m_watched;
    bool m_swept;
    /// The holder of a diamond and a speed shape aren't, so every touch counts as deepest.
    bool m_isShrunk;
    // By part, to recognise those too narrow for a threshold.
    std::map<int, double> m_radii;
    Placement m_placement;
};

Point Scatter(Random& random, const Point& point)
{
    // From e^-4 = 0.018 to e^0.8 = 2.2 away, which reaches from within the tolerance to beyond the
    // outer zone of 1.5.
    return point + random.Direction3d<double>() * std::exp(random.Number(-4, 0.8));
}

/// In a holder of so many profile points that the checker leaves some out.
Tool MakeMillInSampledHolder(Random& random)
{
    const double depth = random.Number(1, 6), length = random.Number(50, 300);
    std::vector<cadcam::kxTPoint2d<double>> profile{{0, 0}};
    // A wave of 2001 points over a height of 40, between radius 14 and 26 at most. The points on
    // the axis before and after it close the profile.
    for (int i = 0; i <= 2000; ++i)
        profile.emplace_back(20 + depth * std::sin(i / length), i / 50.0);
    profile.emplace_back(0, 40);
    const auto holder = cadcam::CreateHolderFromPoints(profile.data(), int(profile.size()), metric);
    return Tool(new cadcam::kxEndMill(10, holder, 40, 20, cadcam::kxTool::Arbor(metric), metric));
}

std::vector<Tool> GetTypedRevolvedTools(Random& random)
{
    std::vector<Tool> tools;
    for (int round = 0; round < GetCaseCount(1); ++round)
    {
        for (const RevolvedTools& some : {MakeRandomRevolvedTools(random), MakeOddRevolvedTools(random)})
            tools.insert(tools.end(), some.begin(), some.end());
        tools.push_back(MakeMillInSampledHolder(random));
    }
    return tools;
}

std::vector<Tool> GetOtherTools(Random& random)
{
    std::vector<Tool> tools;
    for (int round = 0; round < GetCaseCount(1); ++round)
        for (const Tool& tool : MakeRandomTools(random))
            if (!dynamic_cast<const cadcam::kxTypedRevolvedTool*>(tool.Get()))
                tools.push_back(tool);
    return tools;
}

void ExpectPromise(const Tool& tool, const RevolvedToolOutline& outline, bool isSweepable, Random& random)
{
    SCOPED_TRACE(testing::Message() << "tool type " << int(tool->GetType()));
    std::map<int, Section> sections;
    std::map<int, double> radii;
    // Even numbers from 2 to 14, so bit 1 is never set; 10, for example, watches parts 2 and 8.
    const int watched = 2 * random.Integer(1, 7); // with the flutes ignored, and maybe more
    // The random combination may equal a single part; try_emplace then keeps the section that is
    // there.
    for (const int parts : {1, 2, 4, 8, watched, whole})
        sections.try_emplace(parts, outline, parts);
    for (const int part : {1, 2, 4, 8})
        radii[part] = sections.at(part).GetLargestRadius();

    // A list constructs each trial in place and never moves it when more are added.
    std::list<Trial> trials;
    trials.emplace_back(tool, radii, Ball(probeSize / 2), false, false, random, watched);
    for (const bool perPart : {false, true})
    {
        trials.emplace_back(tool, radii, Ball(probeSize / 2), perPart, false, random);
        trials.emplace_back(tool, radii, MakeSliver(probeSize / 2), perPart, false, random);
        if (isSweepable)
            trials.emplace_back(tool, radii, MakeSliver(probeSize / 2), perPart, true, random);
    }
    for (int i = 0; i < 400; ++i)
    {
        // The faces between two parts lie inside the tool.
        const Section& section = i % 2 == 0 ? sections.at(whole) : sections.at(1 << random.Integer(0, 3));
        // Points beside a face are used as they are, because scattering would take them off the
        // planes at which they aim.
        const Point point = random.Integer(0, 4) == 0 ? section.GetPointBesideFace(random)
                                                      : Scatter(random, section.GetPointOnSurface(random));
        Depths depths;
        // Every trial needs the depth in the whole, and those per part need the single ones, so
        // all are computed once for the point.
        for (const auto& [parts, section] : sections)
            depths[parts] = section.GetDepth(point);
        for (Trial& trial : trials)
        {
            trial.isNearestToFin = [&](int part) { return sections.at(part).IsNearestToFin(point); };
            trial.Judge(point, depths);
        }
        // Stops at the first point that fails. It leaves just this function, so the callers check
        // again to end their own loops.
        ASSERT_FALSE(testing::Test::HasFailure());
    }
}

} // namespace

TEST(Promise, HoldsForTypedRevolvedToolsByTheirClosedForms)
{
    using enum cadcam::ToolType;
    // Tools of these types are tested without sweeping.
    const std::set withoutPrimitives{TapLH, TapRH, SpotDrill, BoreBar, CntrBore, CSink, RadMill};
    Random random(1);
    for (const Tool& tool : GetTypedRevolvedTools(random))
    {
        const RevolvedToolOutline outline(dynamic_cast<const cadcam::kxTypedRevolvedTool&>(*tool));
        ExpectPromise(tool, outline, !withoutPrimitives.contains(tool->GetType()), random);
        ASSERT_FALSE(HasFailure());
    }
}

TEST(Promise, HoldsForHoldersHoweverTheirOutlineIsGiven)
{
    Random random(6);
    for (int i = 0; i < GetCaseCount(30); ++i)
    {
        SCOPED_TRACE(i);
        const bool isInInches = random.Flip(), isRounded = random.Flip();
        const double shortestLine = isRounded && isInInches ? 0.025 : 0.001; // ten times what rounding moves
        // A copy of the generator, taken right before both drawings, makes them consume the same
        // numbers and so yield the same holder. Any draw in between would make them differ.
        Random sameHolder(random);
        const Contour drawing = DrawHolder(sameHolder, 0, shortestLine);
        // Draws from the original generator, so the cases that follow move on. In inches all is
        // scaled by 1 / 25.4, which the unit given with the contour makes up for.
        Contour given = DrawHolder(random, 0, shortestLine, isInInches ? 1 / 25.4 : 1);
        if (isRounded)
            given = RoundArcs(given, 4);
        if (random.Flip())
            given = ListInDisorder(given, random);

        const double width = random.Number(10, 100), height = random.Number(2, 8);
        const cadcam::kxTool::Arbor arbor =
            random.Flip() ? MakeRandomSpigot(random, height) : cadcam::kxTool::Arbor(metric);
        // Builds both mills with the same width, height and arbor, so they differ in nothing but
        // how the holder is given.
        const auto clamp = [&](const cadcam::kxRevolvedSolidDefinition<double>& holder)
        {
            return cadcam::kxSlotMill(width, cadcam::kxTool::Holder(holder), height, arbor, 0,
                                      cadcam::CornerRadiusType::None, metric);
        };
        // The expected depths come from the exact drawing in millimetres, while the checker gets
        // the scaled, rounded or shuffled contour.
        const RevolvedToolOutline outline(clamp({drawing, metric}));
        const Tool tool = ShareTool(clamp({given, isInInches ? measures::Units::INCH : metric}));
        ExpectPromise(tool, outline, !HasWideArc(drawing), random);
        ASSERT_FALSE(HasFailure());
    }
}

TEST(Promise, HoldsForAllOtherToolsByTheirMeshes)
{
    Random random(2);
    for (const Tool& tool : GetOtherTools(random))
    {
        SCOPED_TRACE(testing::Message() << "tool type " << int(tool->GetType()));
        if (tool->GetType() == cadcam::ToolType::GenericSawing)
        {
            // This type has to be refused when it is added, so there is nothing to judge
            // afterwards.
            EXPECT_THROW(Machine(tolerance, 0, false).AddObject(L"T", tool, approximation), misc::kxException);
            continue;
        }
        std::map<int, misc::kxAutoPointer<const cadcam::kxTMesh<double>>> meshes;
        std::map<int, double> radii;
        for (const int part : {1, 2, 4, 8})
        {
            // The checker takes a wire for a cylinder.
            const auto* const wire = dynamic_cast<const cadcam::kxWireTool*>(tool.Get());
            const Tool shape =
                wire
                    ? Tool(new cadcam::kxEndMill(wire->GetDiameter(), cadcam::kxTool::Holder(metric), wire->GetLength(),
                                                 wire->GetLength(), cadcam::kxTool::Arbor(metric), metric))
                    : tool;
            // Parts without triangles are left out of both maps, which keeps their keys the same.
            // At least one part must remain for the choice of a mesh below.
            if (const auto mesh = CreateClosedMesh(*shape, part); mesh->GetTriangleCount() > 0)
            {
                meshes[part] = mesh;
                // Half the narrower side of the bounding box stands in for the radius, as these
                // parts needn't be round.
                radii[part] = std::min(mesh->GetBoundingBox().GetSizeX(), mesh->GetBoundingBox().GetSizeY()) / 2;
            }
        }

        // These tools may be surfaces, so only what sticks out of them is sure to be found.
        std::list<Trial> needles, balls;
        for (const bool perPart : {false, true})
        {
            // At a length of 1000 it sticks out of the tool from any point inside, so it crosses
            // the surface.
            needles.emplace_back(tool, radii, MakeSliver(1000), perPart, false, random);
            balls.emplace_back(tool, radii, Ball(probeSize / 2), perPart, false, random);
        }
        for (int i = 0; i < 100; ++i)
        {
            const auto& mesh = *std::next(meshes.begin(), i % meshes.size())->second;
            const int triangle = random.Integer(0, int(mesh.GetTriangleCount()) - 1);
            Point onFace = mesh.GetTrianglePoint(triangle, 0);
            for (const int corner : {1, 2})
                onFace += (mesh.GetTrianglePoint(triangle, corner) - onFace) * random.Number(0, 1);
            const Point point = Scatter(random, onFace);

            Depths depths{{whole, -1e9}};
            // The greatest depth in any part stands for the whole. Outside that is exact; inside,
            // near a joint of two parts, it may be too small, which merely demands less of the
            // checker.
            for (const auto& [part, partMesh] : meshes)
                depths[whole] = std::max(depths[whole], depths[part] = LocateInMesh(*partMesh, point).depth);
            const bool isInside = depths[whole] > 0;
            for (Trial& trial : isInside ? needles : balls)
            {
                trial.isNearestToFin = [&](int part)
                {
                    // The comparison can be exact, since the depth of the whole is a copy of one
                    // part's depth. It finds the part whose surface matters for the whole.
                    const auto isWhole = [&](const auto& other) { return depths[other.first] == depths[whole]; };
                    const auto& partMesh =
                        part == whole ? *std::ranges::find_if(meshes, isWhole)->second : *meshes[part];
                    return IsFin(LocateInMesh(partMesh, point).nearest,
                                 [&](const Point& at) { return LocateInMesh(partMesh, at).depth; });
                };
                // A needle reaches far beyond the point, so for it just the missed reports are
                // judged.
                trial.Judge(point, depths, !isInside);
            }
            ASSERT_FALSE(HasFailure());
        }
    }
}
