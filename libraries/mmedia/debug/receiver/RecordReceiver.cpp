/*
 * Turns records into changes of the debug viewer. A single point goes to the viewer at once, and a
 * command to the viewer or its store. A series gathers in m_receivingObject from its first chunk
 * to its end, and then shows itself through kxViewDlgRenderer; this open series is the only state
 * kept between records. Take has to run on the thread that holds the viewer's lock, because
 * commands work on the store directly.
 */
#include "mmedia/debug/receiver/RecordReceiver.h"

#include "cadcam/geometry/space/kx3dPoint.h"
#include "mmedia/debug/kxDebugViewer.h"

#include <cstdlib>
#include <span>

namespace debugTools
{

using namespace cadcam;

namespace
{

constexpr std::uint32_t meshSeries = 10;
constexpr float fullByte = 255;

// 0x0080FF gives red 1, green 128 / 255, about 0.5, and blue 0. The highest byte is ignored.
mmedia::RgbColor ToColor(std::uint32_t value)
{
    const auto byte = [&](int shift) { return float(value >> shift & 0xFF) / fullByte; };
    return {byte(0), byte(8), byte(16)};
}

mmedia::RgbColor GetRandomColor()
{
    std::uint32_t value = 0;
    for (int i = 0; i < 3; ++i)
        value = value << 8 | static_cast<std::uint32_t>(std::rand() & 0xFF);
    return ToColor(value);
}

void AddReceivedPoint(const kxTPoint3d<float>& point)
{
    CheckFinite(point);
    // The empty braces mean default properties, so the viewer's current colour and point size
    // don't apply.
    kxDebugViewer::Instance().AddGeometry(misc::kxAutoPointer(new kx3dPoint<float>(point)), {});
}

void ExecuteExternalCommand(ExternalCommand command, std::uint32_t value)
{
    kxDebugViewer& viewer = kxDebugViewer::Instance();
    kxViewerGroupStore& store = viewer.GetStore();
    const std::size_t count = store.GetObjectCount();
    // Without objects it wraps around, to an index that the store ignores.
    const std::size_t last = count - 1;
    const float transparency = float(value) / fullByte;
    switch (command)
    {
    case ExternalCommand::SetColor:
        return viewer.SetColor(ToColor(value));
    case ExternalCommand::SetTransparency:
        return viewer.SetTransparency(transparency);
    case ExternalCommand::RemoveFirst:
        return store.RemoveObject(0);
    case ExternalCommand::RemoveLast:
        return store.RemoveObject(last);
    case ExternalCommand::SetColorOfLast:
        return store.SetObjectColor(last, ToColor(value));
    case ExternalCommand::SetTransparencyOfLast:
        return store.SetObjectTransparency(last, transparency);
    case ExternalCommand::HideLast:
    case ExternalCommand::ShowLast:
        return store.SetObjectShown(last, command == ExternalCommand::ShowLast);
    case ExternalCommand::RemoveAll:
        // Goes from the back, so that the indices still to come stay valid: 2, 1, 0 for three
        // objects.
        for (std::size_t i = 0; i < count; ++i)
            store.RemoveObject(last - i);
        return;
    case ExternalCommand::HideAll:
    case ExternalCommand::ShowAll:
        for (std::size_t i = 0; i < count; ++i)
            store.SetObjectShown(i, command == ExternalCommand::ShowAll);
        return;
    case ExternalCommand::ColorAllAtRandom:
        for (std::size_t i = 0; i < count; ++i)
            store.SetObjectColor(i, GetRandomColor());
        return;
    }
}

} // namespace

void kxViewDlgRenderer::ShowMesh(const misc::kxAutoPointer<kxTMesh<float>>& mesh)
{
    kxDebugViewer::Instance().AddMesh(mesh, false);
}

void kxViewDlgRenderer::ShowPolyLine(const kx3dPolyLine<float>& polyLine)
{
    if (!polyLine.GetPoints().empty())
        kxDebugViewer::Instance().AddGeometry(misc::kxAutoPointer(new kx3dPolyLine<float>(polyLine)), {});
}

void RecordReceiver::AddVertices(const kxDebugExtWindowRecord& record)
{
    // An exception takes the series with it.
    auto object = std::move(m_receivingObject);
    // Null if no series is open or the last one failed; its remaining chunks and its end then do
    // nothing.
    if (!object)
        return;
    for (const kxTPoint3d<float>& vertex : std::span(record.entries).first(record.count))
    {
        CheckFinite(vertex);
        object->AddVertex(vertex.x, vertex.y, vertex.z);
    }
    m_receivingObject = std::move(object);
}

void RecordReceiver::Take(const kxDebugExtWindowRecord& record)
{
    switch (record.phase)
    {
    case kxDebugExtWindowRecord::SinglePoint:
        return AddReceivedPoint(record.entries[0]);
    case kxDebugExtWindowRecord::FirstChunk:
        // A series that is still open is replaced here without being shown. A kind other than
        // meshSeries makes a polyline.
        if (record.kind == meshSeries)
            m_receivingObject = std::make_unique<kxDebugGLObjectMesh>(&m_viewRenderer);
        else
            m_receivingObject = std::make_unique<kxDebugGLObject3dPolyline>(&m_viewRenderer);
        return AddVertices(record);
    case kxDebugExtWindowRecord::FurtherChunk:
        return AddVertices(record);
    case kxDebugExtWindowRecord::EndOfSeries:
        // Moving the object out closes the series even if Show throws, and a second end finds
        // nothing to show.
        if (const auto object = std::move(m_receivingObject))
            object->Show();
        return;
    case kxDebugExtWindowRecord::Command:
        // In a command, count carries the value, such as a colour, and not a number of entries.
        // The enum has a fixed underlying type, so an unknown kind is a valid value that matches
        // no case.
        return ExecuteExternalCommand(ExternalCommand(record.kind), record.count);
    }
}

} // namespace debugTools
