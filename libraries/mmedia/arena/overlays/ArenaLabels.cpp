/*
 * Keeps text labels for the objects of named groups and draws them over the scene. Labels are
 * collected in records by key and group name; visibility, removal and style then work on whole
 * records, by looking for a part of the key. When a group is drawn, each visible record finds its
 * style, and each label has its points projected to the screen, where leaders and a text box are
 * drawn in pixels.
 */
#include "mmedia/arena/kxOpenGLInteractiveArena.h"

#include "misc/text/kxStringTokenizer.h"
#include "mmedia/arena/overlays/OverlayShapes.h"
#include "mmedia/scene/OpenGL.h"
#include "mmedia/scene/view/SceneMath.h"

#include <algorithm>

namespace mmedia
{

namespace
{

bool Contains(const kxstring& text, const kxstring& part)
{
    return text.find(part) != kxstring::npos;
}

void DrawLeaders(const RgbaColor& color, float pointSize, std::initializer_list<Point2d> anchors,
                 std::initializer_list<Point2d> line)
{
    glColor4fv(color.data());
    glPointSize(pointSize);
    DrawFlat(GL_POINTS, anchors);
    glLineWidth(1);
    DrawFlat(GL_LINE_STRIP, line);
}

} // namespace

// Here the key must match exactly, unlike in the methods below. The visibility counts for a new
// record only; a label added to an existing one follows that record's state.
void kxOpenGLInteractiveArena::AddObjectLabel(const kxstring& key, const kxLabelItem& label, bool isVisible,
                                              const kxstring& name)
{
    for (kxObjectLabelRecord& record : m_labelRecords)
        if (record.Key == key && record.Name == name)
            return record.Labels.push_back(label);
    m_labelRecords.push_back({key, name, {label}, isVisible});
}

// A part of the key is enough: "arc1" also removes the records of "arc12". The group name must be
// equal. Returns whether anything was removed.
bool kxOpenGLInteractiveArena::RemoveObjectLabels(const kxstring& key, const kxstring& name)
{
    return std::erase_if(m_labelRecords,
                         [&](const auto& record) { return record.Name == name && Contains(record.Key, key); }) != 0;
}

void kxOpenGLInteractiveArena::SetObjectLabelsVisible(const kxstring& key, bool areVisible, const kxstring& name)
{
    // The empty second key is contained in any key, so the first one alone decides.
    SetObjectLabelsVisibleByKeys(key, {}, areVisible, name);
}

void kxOpenGLInteractiveArena::SetObjectLabelsVisibleByKeys(const kxstring& key1, const kxstring& key2, bool areVisible,
                                                            const kxstring& name)
{
    for (kxObjectLabelRecord& record : m_labelRecords)
        if (record.Name == name && Contains(record.Key, key1) && Contains(record.Key, key2))
            record.Visible = areVisible;
}

void kxOpenGLInteractiveArena::DrawGroupLabels(const kxstring& name)
{
    if (GetGroupFrame(name).CanShowLabels)
        DrawGroupLabelRecords(name);
}

void kxOpenGLInteractiveArena::DrawGroupLabelRecords(const kxstring& name)
{
    for (const kxObjectLabelRecord& record : m_labelRecords)
    {
        if (record.Name != name || !record.Visible)
            continue;
        // The first style whose key occurs in the record's key wins, so the order of the styles
        // matters where several fit. Without a match the default style applies.
        const auto own =
            std::ranges::find_if(m_labelStyles, [&](const auto& style) { return Contains(record.Key, style.first); });
        const kxLabelStyle style = own != m_labelStyles.end() ? own->second : kxLabelStyle();
        for (const kxLabelItem& label : record.Labels)
            DrawLabel(label, style);
    }
}

void kxOpenGLInteractiveArena::DrawLabel(const kxLabelItem& label, const kxLabelStyle& style)
{
    constexpr float anchorSize = 6;
    if (label.Points.empty())
        return;
    const bool isDimension = label.Points.size() > 1;
    const Point2d first = ProjectPointXY(Transformed(label.Points[0], m_sceneMatrixB));
    // For a single point both ends are the same, so the midpoint below is the point itself.
    const Point2d second = isDimension ? ProjectPointXY(Transformed(label.Points[1], m_sceneMatrixB)) : first;
    const Point2d rise(0, style.LabelOffset);

    const SavedAttributes attributes;
    const Overlay2D overlay(*this, true);
    SetEnabled({GL_TEXTURE_2D, GL_TEXTURE_GEN_S, GL_TEXTURE_GEN_T}, false);
    ApplyLabelBlending(style);
    // Two points get a bracket, up from the first, across and down to the second; one point gets a
    // single upright line.
    if (isDimension)
        DrawLeaders(style.InkColor, style.PointSize, {first, second}, {first, first + rise, second + rise, second});
    else
        DrawLeaders(style.FrameColor, anchorSize, {first}, {first, first + rise});
    // With ends at (100, 50) and (140, 70) and an offset of 20, the box is placed at (120, 80).
    DrawLabelBox((first + second) * 0.5f + rise, isDimension, label.Text, style);
}

void kxOpenGLInteractiveArena::DrawLabelBox(Point2d corner, bool isCentered, const kxstring& text,
                                            const kxLabelStyle& style)
{
    int width = 0, height = 0, lineCount = 0;
    MeasureText(text, width, height, lineCount, Font::Label);
    // Text without extent gets no box, though its leaders are already drawn.
    if (width == 0 || height == 0)
        return;
    if (isCentered)
        corner.x -= float(width / 2);
    const Point2d padding(style.TextPadding, style.TextPadding);
    Point2d opposite = corner + Point2d(float(width), float(height)) + padding * 2;
    const int lineHeight = GetLineHeight(Font::Label);
    // The pen starts at the top line, as y grows upwards. With a corner at (80, 80), padding 4,
    // line height 20 and two lines it starts at (84, 109), and the second line is drawn at y = 89.
    Point2d pen = corner + padding + Point2d(0, float(lineHeight / 4 + (lineCount - 1) * lineHeight));
    Point2d unused;
    // The pen goes in together with the corners, so that the text can follow a box that is moved.
    ClampRectToViewport(corner, opposite, pen, unused);

    DrawLabelShadow(corner, opposite, style);
    DrawStyledQuad(style, corner, {opposite.x, corner.y}, opposite, {corner.x, opposite.y});
    // Semicolons separate the lines. The split must agree with the line count from MeasureText,
    // from which the pen's start and the box height come.
    misc::kxStringTokenizer lines(L";", L"\"", true);
    lines.Tokenize(text);
    for (const kxstring& line : lines)
    {
        DrawText({std::max(pen.x, 0.f), pen.y, 0}, line, Font::Label, style.InkColor);
        pen.y -= float(lineHeight);
    }
}

} // namespace mmedia
