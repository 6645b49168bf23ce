/*
 * Supplies shapes, tools and placements for tests of the collision checker, and turns its
 * callbacks into values that can be compared. A Machine registers an Ear with itself while it is
 * constructed; the Ear converts collision and proximity callbacks into Heard records and appends
 * them to its events. Check empties that list, runs the checker and returns a copy, so a result
 * holds the events of one run only.
 */
#pragma once

#include "cadcam/geometry/algebra/MatrixBuilders.h"
#include "cadcam/geometry/shapes/kxSphere.h"
#include "cadcam/mesh/kxMeshFactory.h"
#include "cadcam/toolparts/DefaultToolParts.h"
#include "cadcam/tools/revolved/MillingTools.h"
#include "kxOrvexCollisionChecker/kxOrvexCollisionChecker.h"

#include <cmath>
#include <ostream>
#include <string>
#include <vector>

/// What a host of the checker needs: things to register, places to put them, and an ear for the events.
namespace host
{

using Checker = kxOrvexCollisionChecker;
using Matrix = Checker::Matrix;
using Mesh = misc::kxAutoPointer<cadcam::kxTMesh<float>>;
using Tool = misc::kxAutoPointer<const cadcam::kxTool>;

constexpr auto metric = measures::Units::METRIC;

inline Matrix At(float x, float y, float z)
{
    return cadcam::MakeTranslationMatrix<float>({x, y, z});
}

inline misc::kxAutoPointer<cadcam::kx3dShape<double>> Ball(double radius)
{
    return misc::kxAutoPointer(new cadcam::kxSphere<double>({0, 0, 0}, radius));
}

inline Mesh Block(const cadcam::kxTPoint3d<float>& min, const cadcam::kxTPoint3d<float>& max)
{
    return cadcam::kxMeshFactory<float>::CreateBoxMesh(min, max, metric);
}

inline float GetWaveHeight(float x, float y)
{
    return 3 * std::sin(x / 15) * std::cos(y / 20);
}

/// Hills over a square about the origin, of about so many triangles.
inline Mesh Waves(float size, int triangleCount)
{
    // A cell gives two triangles, so 200 asks for 10 by 10 cells on 121 points. The root is
    // rounded down: 250 gives 11 cells a side and 242 triangles. Ask for 2 at least, because the
    // coordinates are divided by the number of cells.
    const auto cells = static_cast<std::uint32_t>(std::sqrt(triangleCount / 2));
    std::vector<cadcam::kxTPoint3d<float>> points;
    std::vector<cadcam::kxMeshTriangle<float>> triangles;
    for (std::uint32_t i = 0; i <= cells; ++i)
        for (std::uint32_t k = 0; k <= cells; ++k)
        {
            const float x = size * (float(i) / float(cells) - 0.5f), y = size * (float(k) / float(cells) - 0.5f);
            const auto here = static_cast<std::uint32_t>(points.size());
            points.emplace_back(x, y, GetWaveHeight(x, y));
            // The first row and column only add points, as a cell reaches back to i - 1 and k - 1.
            if (i == 0 || k == 0)
                continue;
            // A row has cells + 1 points, so here - cells - 1 is the same k one row back. Both
            // triangles run counterclockwise seen from above; keep that order, or their normals
            // turn down.
            triangles.push_back({{here, here - cells - 1, here - cells - 2}});
            triangles.push_back({{here, here - cells - 2, here - 1}});
        }
    return Mesh(new cadcam::kxTMesh<float>(std::move(points), std::move(triangles), metric));
}

/// Radius 5, flute up to 20 and shaft up to 40; then an arbor of radius 8 up to 50 and a holder of radius 20 up to 80.
template <class Kind = cadcam::kxEndMill>
Tool Mill()
{
    // The sizes across are diameters: 10, 40 and 16 make the radii 5, 20 and 8. The arbor's 10
    // reaches from 40 to 50, the holder's 30 from there to 80.
    return Tool(new Kind(10, cadcam::CreateHolderFromCylinder(40, 30, metric), 40, 20,
                         cadcam::CreateArborFromCylinder(16, 10, metric), metric));
}

/// The same without arbor and holder.
inline Tool BareMill()
{
    return Tool(new cadcam::kxEndMill(10, cadcam::kxHolderDefinition<double>(metric), 40, 20,
                                      cadcam::kxArborDefinition<double>(metric), metric));
}

struct Heard
{
    // Compares the doubles exactly, so an expected margin has to be the very value that the
    // checker reports.
    bool operator==(const Heard&) const = default;

    std::string first; ///< the components
    std::string second;
    bool isCollision = true;
    double from = 0; ///< the left margin, or the threshold
    double to = 0;
    int level = 0; ///< of depth, or the zone's index
};

inline Heard Warning(const std::string& first, const std::string& second, double threshold, int zone)
{
    return {first, second, false, threshold, 0, zone};
}

inline std::ostream& operator<<(std::ostream& out, const Heard& heard)
{
    return out << heard.first << (heard.isCollision ? " hits " : " nears ") << heard.second << " (" << heard.from
               << ", " << heard.to << ", level " << heard.level << ")";
}

using Events = std::vector<Heard>;

class Ear : public kxOrvexCollisionCheckerNotificationHandler
{
public:
    void OnCollisionCheckFailed(const kxOrvexCollisionEvent& event, const unsigned int& depthLevel) override
    {
        // The ids stay empty here, because Add fills them in from the event.
        Add(event, {{}, {}, true, event.GetLeftMargin(), event.GetRightMargin(), int(depthLevel)});
    }
    void OnProximityEvent(const kxOrvexProximityEvent& event) override
    {
        Add(event, Warning({}, {}, event.GetThreshold(), event.GetZoneIdx()));
    }
    void ObjectComponentsCheckingDisabled(const std::set<misc::kxstring>& components, const misc::kxstring&) override
    {
        // Replaces the set of an earlier call; Check doesn't clear it.
        unchecked = components;
    }

    Events events;
    std::set<misc::kxstring> unchecked;

private:
    void Add(const kxOrvexObjectInterferenceEvent& event, Heard heard)
    {
        // Both component ids must begin with the id of their object. Otherwise nothing is
        // recorded, and the exception leaves through the callback.
        if (!event.GetFirstObjectCollidingComponentId().starts_with(event.GetFirstObjectId()) ||
            !event.GetSecondObjectCollidingComponentId().starts_with(event.GetSecondObjectId()))
            throw std::logic_error("A component of another object");
        heard.first = misc::ToStdString(event.GetFirstObjectCollidingComponentId());
        heard.second = misc::ToStdString(event.GetSecondObjectCollidingComponentId());
        events.push_back(std::move(heard));
    }
};

/// A checker that is listened to.
class Machine : public Checker
{
public:
    using Checker::Checker;

    Events Check(bool staticCheckOnly = false)
    {
        ear->events.clear();
        // The checker has to return true exactly when an event came in, and a mere proximity
        // warning counts as one. The comparison holds for the two bad pairs: true without events,
        // and false with some.
        if (CheckCollision(staticCheckOnly) == ear->events.empty())
            throw std::logic_error("The answer and the events disagree");
        return ear->events;
    }
    Events CheckWith(const misc::kxstring& id, const Matrix& placement)
    {
        ObjectChanged(id, placement);
        return Check();
    }

    // Initialised once the Checker base is complete, which Listen needs to register with it; the
    // inherited constructors run this too.
    const misc::kxAutoPointer<Ear> ear = Listen();

private:
    misc::kxAutoPointer<Ear> Listen()
    {
        const misc::kxAutoPointer listener(new Ear);
        RegisterNotificationHandler(listener, false);
        return listener;
    }
};

} // namespace host
