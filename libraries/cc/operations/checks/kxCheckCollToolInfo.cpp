/*
 * Finds when a tool collides during a move, either as a list of intervals or as the earliest
 * parameter. Both searches set the tool's motion first, then take triangles from the filter of
 * each part and test them against its primitives. The interval search gathers contacts until they
 * cover the whole move, while the search for the first one shortens the move with each contact it
 * finds. The drops are built on the latter, as straight moves from top to bottom.
 */
#include "cc/operations/checks/kxCheckCollToolInfo.h"

#include "cc/operations/checks/DropRange.h"
#include "misc/progress/kxUpdateHandlerExecutant.h"

namespace cc
{

namespace
{

using Point = kxFrame::Point;

constexpr double instant = 1e-12;

// A touch at a single moment doesn't count: a contact from 0.3 to 0.3 is dropped, one from 0.3 to
// 0.31 is kept.
bool IsLastingContact(const kxCheckRes& result)
{
    return result.collides && result.end - result.begin > instant;
}

/// Nobody knows how many triangles a filter will hand out. Progress takes it to be fifty.
double GuessProgress(int steps)
{
    // Ten steps give 0.2, and from fifty on the value stays at 1 so that progress can't overshoot.
    constexpr int usualSteps = 50;
    return double(std::min(steps, usualSteps)) / usualSteps;
}

} // namespace

kxParamIntervalList kxCheckCollToolInfo::GetCheckInfo(kxCollTool& tool, const kxFrameMove& move,
                                                      const Progress& progress)
{
    tool.SetMotion(move);
    kxParamIntervalList intervals;
    const auto parts = tool.GetParts();
    // Once the intervals cover the whole move, further parts can't add anything.
    for (std::size_t i = 0; i < parts.size() && !intervals.CoversWholeMove(); ++i)
        if (parts[i]->IsPresent())
            FindNextCollisions(*parts[i], move, m_filters->GetFilter(i), progress, intervals);
    return intervals;
}

void kxCheckCollToolInfo::FindNextCollisions(kxCollToolPart& part, const kxFrameMove& move, CollFilterIf& filter,
                                             const Progress& progress, kxParamIntervalList& intervals) const
{
    // Of a vector's share in the progress, the search for the next colliding triangle fills this stretch each time, and
    // the number of those triangles the rest.
    constexpr double searchStart = 0.1;
    constexpr double searchEnd = 0.45;
    // Each vector gets an equal share. With two vectors, a share of 0.1 in the second one gives (1
    // + 0.1) / 2 = 0.55.
    const auto progressAt = [&](std::size_t vector, double share)
    { return (double(vector) + share) / double(part.vectors.size()); };

    SetHandlerProgress(progress, 0.0);
    for (std::size_t i = 0; i < part.vectors.size(); ++i)
    {
        kxPrimitiveVector& primitives = part.vectors[i];
        // A mesh is alone in its vector, so only a vector of one needs the test. It checks itself
        // and needs no filter.
        if (kxCollMesh* mesh = primitives.GetSize() == 1 ? AsMesh(primitives[0]) : nullptr)
        {
            if (const kxCheckRes result = mesh->Check(); result.collides)
                intervals.Insert({result.begin, result.end});
            continue;
        }
        // One query covers all primitives of the vector, so each triangle found is tested against
        // every one of them.
        filter.SetMovingPrimitives(primitives, move);
        filter.Start();
        SetHandlerProgress(progress, progressAt(i, searchStart));
        // Each pass resumes where the last one left the filter, so no triangle is tested twice
        // within a query.
        for (int pass = 1; !filter.IsDone() && !intervals.CoversWholeMove(); ++pass)
        {
            const Progress search =
                progress ? progress->CreateChild(L"kxCheckCollToolInfo::GetCheckInfo::FindNextCollisions", 0,
                                                 progressAt(i, searchStart), progressAt(i, searchEnd))
                         : nullptr;
            CollectNextTriangleCollisions(primitives, filter, search, intervals);
            // After ten passes this is 0.45 + 0.55 * 0.2 = 0.56 of the vector's share.
            SetHandlerProgress(progress, progressAt(i, std::lerp(searchEnd, 1.0, GuessProgress(pass))));
        }
        SetHandlerProgress(progress, progressAt(i, 1.0));
    }
    SetHandlerProgress(progress, 1.0);
}

/// Leaves the filter behind the first triangle that collides.
void kxCheckCollToolInfo::CollectNextTriangleCollisions(const kxPrimitiveVector& primitives, CollFilterIf& filter,
                                                        const Progress& progress, kxParamIntervalList& intervals) const
{
    bool found = false;
    for (int count = 0; !found && !filter.IsDone(); ++count, filter.MoveNext())
    {
        SetHandlerProgress(progress, GuessProgress(count));
        const CTriang& triangle = GetCurrent(filter);
        // The loop doesn't stop at the first hit, because other primitives may touch the same
        // triangle during other stretches of the move.
        for (const auto& primitive : primitives)
            if (const kxCheckRes result = primitive->CheckTriangle(triangle); IsLastingContact(result))
            {
                intervals.Insert({result.begin, result.end});
                found = true;
            }
    }
    SetHandlerProgress(progress, 1.0);
}

double kxCheckCollToolInfo::GetFirstCollisionParameter(kxCollTool& tool, const kxFrameMove& move)
{
    tool.SetMotion(move);
    double first = 1.0;
    const auto parts = tool.GetParts();
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (parts[i]->active)
            for (kxPrimitiveVector& vector : parts[i]->vectors)
                for (const auto& primitive : vector)
                {
                    // The earliest contact so far becomes the limit for the next primitive. After
                    // a contact at 0.6, only what happens before 0.6 can change the result.
                    first = FindFirstCollision(*primitive, move, m_filters->GetFilter(i), first);
                    // Nothing can come before the start of the move, so the remaining parts are
                    // skipped.
                    if (first <= instant)
                        return 0.0;
                }
    return first;
}

/// The limit itself when there is none before it. Each contact ends the move there for the triangles that follow. It
/// stays the same move: a new one between two of its frames would turn at another pace.
double kxCheckCollToolInfo::FindFirstCollision(kxCollPrimitiveGeo& primitive, const kxFrameMove& move,
                                               CollFilterIf& filter, double limit) const
{
    if (kxCollMesh* mesh = AsMesh(primitive))
    {
        const kxCheckRes result = mesh->Check();
        return result.collides ? std::min(result.begin, limit) : limit;
    }
    filter.SetMovingPrimitive(primitive, move);
    // The filter has just been set to the whole move, so the limit found by earlier primitives
    // must be applied again.
    filter.ShortenMotion(limit);
    for (filter.Start(); limit > instant && !filter.IsDone(); filter.MoveNext())
        if (const kxCheckRes result = primitive.CheckTriangleUpTo(GetCurrent(filter), limit); IsLastingContact(result))
        {
            // Contacts at 0.7 and then 0.4 lower the limit twice, and the filter is narrowed along
            // with it so that it can leave out triangles met only later.
            limit = result.begin;
            filter.ShortenMotion(limit);
        }
    return limit;
}

DropTool3dResult kxCheckCollToolInfo::DropTool3d(kxCollTool& tool, const DropLine& line)
{
    const DropRange range = FindDropRange(m_mesh, tool, line);
    if (range.result)
        return *range.result;
    // The move runs downwards, so its first collision is the highest place where the tool touches.
    const double t = GetFirstCollisionParameter(tool, kxFrameMove(range.top, range.bottom, line.direction));
    // With the top at 100, the bottom at 0 and t = 0.25, the tool rests at 75. A free tool gets
    // the bottom of the range as its point.
    return {t >= 1.0 - instant, range.bottom + (1.0 - t) * (range.top - range.bottom), noPoint};
}

DropTool2dResult kxCheckCollToolInfo::DropTool2d(kxCollTool& tool, double x, double y)
{
    if (!m_mesh.GetMeshBox().IsInitialized())
        return {};
    // A grown tool reaches below its origin.
    const double top = m_mesh.GetMeshBox().max.z - std::min(tool.GetBoundingBox(kxFrame()).min.z, 0.0);
    const double bottom = m_mesh.GetMeshBox().min.z;
    // The axis stays upright during the move. For a mesh up to z = 20 and a tool reaching 2 below
    // its origin, the move starts at 22.
    const double t = GetFirstCollisionParameter(tool, kxFrameMove({x, y, top}, {x, y, bottom}, Point(0.0, 0.0, 1.0)));
    return {t >= 1.0 - instant, bottom + (top - bottom) * (1.0 - t), {}};
}

} // namespace cc
