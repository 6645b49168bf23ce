#pragma once

#include "cadcam/debug/kxDebugExtWindowChannel.h"
#include "mmedia/debug/receiver/DebugGLObjects.h"

#include <memory>

namespace debugTools
{

/// What a sender can ask for. The objects are the shapes and meshes of the current group. A colour has red in its
/// lowest byte, then green and blue; a transparency runs from 0 to 255.
enum class ExternalCommand : std::uint32_t
{
    RemoveAll = 0,
    SetColor = 1,
    SetTransparency = 2,
    RemoveFirst = 3,
    RemoveLast = 4,
    SetColorOfLast = 5,
    SetTransparencyOfLast = 6,
    HideAll = 7,
    ShowAll = 8,
    HideLast = 9,
    ShowLast = 10,
    ColorAllAtRandom = 11
};

/// Hands received geometry to the debug viewer: meshes in its current colour, polylines in white.
class kxViewDlgRenderer final : public kxParentShowIntf
{
public:
    void ShowMesh(const misc::kxAutoPointer<cadcam::kxTMesh<float>>& mesh) override;
    void ShowPolyLine(const cadcam::kx3dPolyLine<float>& polyLine) override;
};

/// Does to the debug viewer's groups what the records of kxDebugExtWindowChannel say. It never waits for a sender: a
/// series stays open beside other records until it ends or the next begins.
class RecordReceiver
{
public:
    /// The record's count is within its entries. Throws for a coordinate that isn't finite, which also gives its series
    /// up, and for a transparency above 255. What it doesn't know it ignores.
    void Take(const kxDebugExtWindowRecord& record);

private:
    void AddVertices(const kxDebugExtWindowRecord& record);

    kxViewDlgRenderer m_viewRenderer;
    std::unique_ptr<kxDebugGLObjectVertexBasedIntf> m_receivingObject;
};

} // namespace debugTools
