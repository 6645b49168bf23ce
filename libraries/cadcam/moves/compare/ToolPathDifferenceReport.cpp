/*
 * Judges how far two toolpaths agree and describes their differences by category. Unless they are
 * equal outright, the moves of each go into a map sorted by position, from which pairs with the
 * same position and orientation are taken out while their other differences are recorded. What is
 * left in the maps then decides about positions and orientations, first side by side and, if that
 * fails, by a comparison of the paths as polylines. The pairing has to come first, because the
 * later steps work on the remainders.
 */
#include "cadcam/moves/compare/ToolPathDifferenceReport.h"

#include "cadcam/geometry/algebra/AngleHelpers.h"
#include "cadcam/moves/attributes/AttributeSetComparison.h"
#include "cadcam/moves/cnc/MoveTolerance.h"
#include "cadcam/moves/compare/kxPolyLineSnakeCompare.h"
#include "misc/text/NumberText.h"

namespace cadcam
{

using misc::kxstring;

namespace
{

using Vector = kxCNCMove::Vector;

/// By x, then y, then z, where they differ by more than the tolerance. That isn't transitive: a tree may
/// then miss an entry, but std::sort might leave its range.
struct ByPosition
{
    // Coordinates within the tolerance count as the same, and the next one decides. Were
    // moveTolerance 0.001, (0.0005, 2, 0) would come before (0, 5, 0): x is skipped and 2 < 5.
    bool operator()(const Vector& p, const Vector& q) const
    {
        if (std::abs(p.x - q.x) > moveTolerance)
            return p.x < q.x;
        if (std::abs(p.y - q.y) > moveTolerance)
            return p.y < q.y;
        // Points that are close in all three coordinates are less in neither direction. The map
        // takes them as equivalent keys, which lets a lookup find a position that isn't exactly
        // the same.
        return p.z < q.z - moveTolerance;
    }
};

struct PlacedMove
{
    // Both pointers refer to objects of the toolpath, which must outlive the map. The section is
    // kept because attributes and the link flag are read from it.
    const kxCNCMove* move;
    const kxTPSection* section;
};

using PositionMap = std::multimap<Vector, PlacedMove, ByPosition>;

PositionMap MapPositions(const kxToolPath& toolPath)
{
    // A multimap, so that moves at the same place all stay. Equivalent keys keep the order in
    // which they were inserted, that of the toolpath.
    PositionMap positions;
    for (const kxTPSection* const section : toolPath.GetAllSections())
        for (const MovePointer& move : *section)
            positions.emplace(move->GetPosition(), PlacedMove{move.Get(), section});
    return positions;
}

/// What the moves that could be paired differ in.
struct Differences
{
    void Record(const PlacedMove& first, const PlacedMove& second, std::uint64_t ordinal);
    bool IsEmpty() const { return attributes.empty() && type.empty() && feed.empty() && link.empty(); }

    DifferenceMap attributes;
    DifferenceMap type;
    DifferenceMap feed;
    DifferenceMap link;
    std::size_t pairCount = 0;
};

void Differences::Record(const PlacedMove& first, const PlacedMove& second, std::uint64_t ordinal)
{
    const auto compare = [&](DifferenceMap& category, const wchar_t* label, auto from, auto to)
    {
        // The text of the change is the key, so equal changes share an entry: if the pairs 4 and 5
        // both turn from rapid to not rapid, one key holds 4 and 5.
        if (!ValuesAgree(from, to))
            category[label + ToDifferenceText(from) + L"->" + ToDifferenceText(to)].push_back(ordinal);
    };
    const kxCNCMove& a = *first.move;
    const kxCNCMove& b = *second.move;
    if (a.GetCompensationType() != b.GetCompensationType())
        type[GetCompensationTypeName(a.GetCompensationType()) + L"->" +
             GetCompensationTypeName(b.GetCompensationType())]
            .push_back(ordinal);
    compare(type, L"Rapid move status:", a.IsRapid(), b.IsRapid());
    compare(type, L"Collision state:", a.GetCollisionState(), b.GetCollisionState());
    compare(type, L"Parameterization against original path:", a.GetOriginalPathParameter(),
            b.GetOriginalPathParameter());
    compare(feed, L"", a.GetFeedRate(), b.GetFeedRate());
    compare(link, L"", GetSectionInfo(*first.section).isLink, GetSectionInfo(*second.section).isLink);

    bool equal = true;
    std::vector<kxstring> lines;
    CollectAttributeDifferences(*first.section, *second.section, equal, lines);
    // Attributes belong to sections, so every pair of moves from the same two sections adds its
    // ordinal to the same lines.
    for (const kxstring& line : lines)
        attributes[line].push_back(ordinal);
    // Counted even if nothing differs: AppendToReport needs it to tell "Eq" from "n/a".
    ++pairCount;
}

/// Takes the pairs out of both maps.
Differences PairMoves(PositionMap& first, PositionMap& second)
{
    Differences differences;
    std::uint64_t ordinal = 0;
    // The ordinal counts all entries of the second map, paired or not. If the middle one of three
    // finds no partner, the pairs get 0 and 2.
    for (auto b = second.begin(); b != second.end(); ++ordinal)
    {
        const auto a = first.lower_bound(b->first);
        // lower_bound gives the first entry that isn't before the position sought, which may lie
        // far behind it, so the position is checked again.
        if (a == first.end() || !a->first.IsTolerantEqual(b->first, moveTolerance) ||
            !ValuesAgree(a->second.move->GetOrientation(), b->second.move->GetOrientation()))
        {
            ++b;
            continue;
        }
        // Must precede the erasing, which destroys the entries that are passed here. The second
        // erase returns the next entry to go on with.
        differences.Record(a->second, b->second, ordinal);
        first.erase(a);
        b = second.erase(b);
    }
    return differences;
}

/// From best to worst.
enum class Status
{
    Equal,
    WithinTolerance,
    Different
};

struct Statuses
{
    Status position;
    Status orientation;
};

const wchar_t* GetText(Status status)
{
    return status == Status::Equal ? L"Eq" : status == Status::WithinTolerance ? L"Tol" : L"Dif";
}

/// The maps must be equally large.
Statuses CompareSideBySide(const PositionMap& first, const PositionMap& second, double positionTolerance,
                           double cosineTolerance)
{
    Statuses statuses{Status::Equal, Status::Equal};
    // A status can only get worse, because std::max relies on the order of the enumerators. One
    // bad pair therefore outweighs any number of good ones.
    const auto worsen = [](Status& status, bool isWithin)
    { status = std::max(status, isWithin ? Status::WithinTolerance : Status::Different); };
    // Only the first map's end is checked, hence the need for equal sizes. Entries are paired by
    // their rank in the sorted order.
    for (auto a = first.begin(), b = second.begin(); a != first.end(); ++a, ++b)
    {
        if (!ValuesAgree(a->first, b->first))
            worsen(statuses.position, (a->first - b->first).SquaredLength() < positionTolerance * positionTolerance);
        const Vector& upA = a->second.move->GetOrientation();
        const Vector& upB = b->second.move->GetOrientation();
        if (!ValuesAgree(upA, upB))
            worsen(statuses.orientation, IsCosAngleAbove(upB, upA, cosineTolerance));
        // The better of the two is Different only if both are, and then no further pair can change
        // the result.
        if (std::min(statuses.position, statuses.orientation) == Status::Different)
            break;
    }
    return statuses;
}

void AppendToReport(DifferenceReport& report, const Differences& differences, const Statuses& statuses)
{
    // An empty category means agreement only if there were pairs to compare; without any it
    // becomes "n/a".
    const auto describe = [&](const DifferenceMap& category)
    { return category.empty() ? kxstring(differences.pairCount > 0 ? L"Eq" : L"n/a") : DifferencesToText(category); };
    report.insert(report.end(), {{L"attr", describe(differences.attributes)},
                                 {L"type", describe(differences.type)},
                                 {L"feed", describe(differences.feed)},
                                 {L"link", describe(differences.link)},
                                 {L"xyz", GetText(statuses.position)},
                                 {L"abc", GetText(statuses.orientation)}});
}

kxstring OrdinalsToText(const std::vector<std::uint64_t>& ordinals)
{
    kxstring text;
    for (std::size_t first = 0, last = 0; first < ordinals.size(); first = ++last)
    {
        // The bound keeps the last ordinal out of a range: 4, 5, 6, 7 become "4-6;7;". Ordinals
        // must ascend, as PairMoves delivers them.
        while (last + 2 < ordinals.size() && ordinals[last + 1] == ordinals[last] + 1)
            ++last;
        text += misc::ToString(ordinals[first]);
        // Two neighbours aren't written as a range: 4, 5, 9 become "4;5;9;".
        if (last > first)
            text += (last == first + 1 ? L";" : L"-") + misc::ToString(ordinals[last]);
        text += L";";
    }
    return text;
}

} // namespace

ToolPathComparison CompareToolpaths(const kxToolPath& first, const kxToolPath& second, double positionTolerance,
                                    double axisTolerance, double cosineTolerance, double axisLength,
                                    DifferenceReport& report)
{
    // This equality covers markers and move reports as well, so toolpaths with the same moves can
    // still go on to the steps below.
    if (first == second)
    {
        for (const wchar_t* const category : {L"attr", L"link", L"type", L"feed", L"xyz", L"abc"})
            report.emplace_back(category, GetText(Status::Equal));
        return toolPathsEqual;
    }

    PositionMap restA = MapPositions(first), restB = MapPositions(second);
    const Differences differences = PairMoves(restA, restB);
    // If all moves are paired and nothing was recorded, the verdict stays open: their order or
    // their division into sections may still differ, and the polyline comparison below decides.
    if (restA.empty() && restB.empty() && !differences.IsEmpty())
    {
        AppendToReport(report, differences, {Status::Equal, Status::Equal});
        return toolPathsDifferent;
    }

    // Stays like this when the numbers left over differ or nothing is left, so that the polyline
    // comparison is asked.
    Statuses statuses{Status::Different, Status::Different};
    if (!restA.empty() && restA.size() == restB.size())
        statuses = CompareSideBySide(restA, restB, positionTolerance, cosineTolerance);

    ToolPathComparison result = toolPathsDifferent;
    if (std::max(statuses.position, statuses.orientation) != Status::Different)
        result = movesWithinTolerance;
    else if (kxPolyLineSnakeCompare::AreToolPathsWithinTolerance(first, second, positionTolerance, axisTolerance,
                                                                 axisLength))
    {
        result = pathsWithinTolerance;
        // Lifts Different to WithinTolerance but leaves a better status alone: Equal and Different
        // become Equal and WithinTolerance.
        statuses = {std::min(statuses.position, Status::WithinTolerance),
                    std::min(statuses.orientation, Status::WithinTolerance)};
    }
    AppendToReport(report, differences, statuses);
    return result;
}

kxstring DifferencesToText(const DifferenceMap& differences)
{
    kxstring text;
    for (const auto& [difference, ordinals] : differences)
        text += difference + L":" + OrdinalsToText(ordinals);
    return text;
}

} // namespace cadcam
