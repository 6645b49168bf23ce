#pragma once

#include "cadcam/moves/cnc/kx3axMove.h"
#include "cadcam/moves/cnc/kx6axMove.h"
#include "cadcam/moves/helix/kxTPHelixFit.h"
#include "cadcam/moves/toolpath/kxToolPath.h"
#include "support/Random.h"

#include <vector>

using Vector = cadcam::kxCNCMove::Vector;
using Way = std::vector<Vector>;

template <class T>
misc::kxAutoPointer<T> Share(const T& object)
{
    return misc::kxAutoPointer<T>(new T(object));
}

inline cadcam::MovePointer MoveTo(const Vector& position, const Vector& orientation = {0, 0, 1})
{
    return Share(cadcam::kx3axMove(position, orientation, 100, false, 0, 0));
}

/// Appends a level of this class to the one above.
template <class Child, class Level>
Child& AddTo(Level& level)
{
    const misc::kxAutoPointer<Child> child(new Child);
    level.GetContainers().push_back(child);
    return *child;
}

/// Appends a section that goes this way to the last slice.
template <class Section = cadcam::kxTPContour>
Section& AddSection(cadcam::kxToolPath& toolPath, const Way& way, const Vector& orientation = {0, 0, 1})
{
    toolPath.EnsureContainerForInsert();
    cadcam::kxTPPass& pass = *toolPath.GetContainers().back();
    pass.EnsureContainerForInsert();
    Section& section = AddTo<Section>(*pass.GetContainers().back());
    for (const Vector& position : way)
        section.AddMoveAtEnd(MoveTo(position, orientation));
    return section;
}

inline cadcam::kxToolPath MakeToolPath(const Way& way = {})
{
    cadcam::kxToolPath toolPath(measures::Units::METRIC);
    for (const Vector& position : way)
        toolPath.AddMoveAtEnd(MoveTo(position));
    return toolPath;
}

inline cadcam::kxToolPath CopyDeeply(const cadcam::kxToolPath& source)
{
    cadcam::kxToolPath copy(source.GetUnits());
    copy.DeepCopy(source);
    return copy;
}

/// Toolpaths with everything that one can hold and a file can store, empty levels too. The moves are
/// numbered by their original path parameter.
class RandomToolPaths
{
public:
    explicit RandomToolPaths(unsigned seed) : random(seed) {}

    cadcam::MovePointer Move()
    {
        using namespace cadcam;
        const kxCNCMove common(random.Point3d<double>(50), random.Direction3d<double>(), random.Number(1, 900),
                               random.Flip(), random.Integer(-3, 3), ++m_moveCount);
        const kx5axMove tilted(common, random.Point3d<double>(50), random.Direction3d<double>(),
                               std::uint64_t(random.Integer(0, 9)) << 40, random.Flip());
        const int axes = random.Integer(0, 2);
        if (axes == 0)
            return Share(kx3axMove(common));
        if (axes == 1)
            return Share(tilted);
        return Share(kx6axMove(tilted, random.Flip() ? common.GetOrientation().GetOrthogonal() : Vector()));
    }

    cadcam::kxToolPath ToolPath()
    {
        using namespace cadcam;
        kxToolPath toolPath(measures::GetUnitsFromMetricFlag(random.Flip()));
        for (int passes = random.Integer(1, 3); passes > 0; --passes)
        {
            kxTPPass& pass = AddTo<kxTPPass>(toolPath);
            for (int slices = Few(); slices > 0; --slices)
            {
                kxTPSlice& slice = AddTo<kxTPSlice>(pass);
                for (int sections = Few(); sections > 0; --sections)
                    AddSection(slice);
            }
        }
        for (auto position = toolPath.begin(); position != toolPath.end(); ++position)
            Annotate(toolPath, position);
        return toolPath;
    }

    Random random;

private:
    int Few() { return random.Integer(0, 3); }

    void AddSection(cadcam::kxTPSlice& slice)
    {
        using namespace cadcam;
        if (random.Flip())
            AddTo<kxTPLink>(slice).SetLinkKind(unsigned(Few()));
        else
            AddTo<kxTPContour>(slice);
        kxTPSection& section = *slice.GetContainers().back();
        for (const auto& declaration : section.declarations)
            if (Few() == 0)
                std::visit([&]<class T>(T) { section.SetAttribute(declaration.id, T(Few())); }, declaration.zero);

        for (int fits = Few(); fits > 0; --fits)
        {
            kxTPPolyLineFit& fit = AddTo<kxTPPolyLineFit>(section);
            for (int moves = Few(); moves > 0; --moves)
                fit.AddMoveAtEnd(Move());
            if (!fit.empty() && Few() == 0)
                section.GetContainers().back() = Share(
                    kxTPHelixFit(Move(), Vector(0, 0, 1), random.Number(0.2, 2), 0.01, 3, fit.begin(), fit.end()));
        }
    }

    void Annotate(cadcam::kxToolPath& toolPath, const cadcam::kxToolPath::iterator& position)
    {
        using namespace cadcam;
        while (Few() == 0)
        {
            const auto marker = Share(kxGenericMarker(std::uint64_t(random.Integer(1, 99)) << 35));
            marker->SetKind(unsigned(Few()));
            toolPath.AttachMarker(position, marker);
        }
        if (Few() > 0)
            return;
        const auto maybe = [&]<class Part>(const Part& part) { return random.Flip() ? Share(part) : nullptr; };
        kxMoveReport report;
        report.SetValuePair(maybe(kxMoveReport::ValuePair{1, random.Number(0, 1)}));
        report.SetValue1(maybe(kxMoveReport::Value1{random.Number(0, 1)}));
        report.SetValue2(maybe(kxMoveReport::Value2{random.Number(0, 1)}));
        report.SetMarker(maybe(kxMoveReport::Marker()));
        report.SetValue3(maybe(kxMoveReport::Value3{random.Number(0, 1)}));
        report.SetValue4(maybe(kxMoveReport::Value4{random.Number(0, 1)}));
        toolPath.GetMoveReportsMapper().AttachReport(position, report);
    }

    int m_moveCount = 0;
};
