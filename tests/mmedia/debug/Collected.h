/*
 * Clears the viewer that the drawing calls share, so that a test finds only what it has drawn
 * itself. Tests draw through the view alias and then read the result: GetGroup gives surfaces and
 * labels, GetCurves turns the contents of the containers back into plain points. Both look at a
 * group by its index in the store, which shifts when an earlier group is removed.
 */
#pragma once

#include "cadcam/geometry/space/kx3dLine.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "mmedia/debug/kxDebugGLView.h"
#include "mmedia/debug/kxDebugViewer.h"
#include "mmedia/scene/objects/kx3dGeometryGraphic.h"

#include <gmock/gmock.h>

namespace view = debugTools::kxDebugGLView;
using mmedia::Point3d;
using mmedia::RgbColor;
using Points = std::vector<Point3d>;

/// Starts each test with an empty viewer, and reads back what that has collected.
class Collected : public testing::Test
{
public:
    Collected()
    {
        view::Reset();
        // The switch is static, so a test that turns drawing off would otherwise silence the next
        // one.
        view::SetEnabled(true, true);
        view::SetDecorationOptions({});
        view::SetPointSize(1);
        view::SetLineWidth(1);
        view::SetTransparency(0);
        GetViewer().GetPendingView() = {};
    }

    static debugTools::kxDebugViewer& GetViewer() { return debugTools::kxDebugViewer::Instance(); }
    static debugTools::kxViewerGroup& GetGroup(std::size_t index = 0)
    {
        return *GetViewer().GetStore().GetGroups().at(index);
    }

    /// The points of each point, line and polyline.
    static std::vector<Points> GetCurves(std::size_t group = 0)
    {
        std::vector<Points> curves;
        for (const auto& container : GetGroup(group).containers)
            for (const auto& member : container.GetMembers())
            {
                // Casting to a reference makes a member of another kind throw instead of being
                // skipped. Curves come container by container, which need not be the order of
                // drawing.
                const auto curve = dynamic_cast<mmedia::kx3dGeometryGraphic&>(*member).GetGeometry();
                if (const auto* polyLine = dynamic_cast<cadcam::kx3dPolyLine<float>*>(curve.Get()))
                    curves.push_back(polyLine->GetPoints());
                else if (dynamic_cast<cadcam::kx3dLine<float>*>(curve.Get()))
                    curves.push_back({curve->GetStartPoint(), curve->GetEndPoint()});
                else
                    curves.push_back({curve->GetStartPoint()});
            }
        return curves;
    }
};
