#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"
#include "cadcam/geometry/plane/Visitors2d.h"
#include "cadcam/geometry/space/Visitors3d.h"
#include "misc/memory/kxAutoPointer.h"
#include "misc/text/kxstring.h"

#include <cstdint>
#include <utility>
#include <vector>

namespace cadcam
{
class kxTool;
template <class T>
struct kx2dBoundingBox;
template <class T>
struct kx3dBoundingBox;
template <class T>
class kx2dMultipleClosedPolyLine;
} // namespace cadcam

namespace debugTools
{

/// What lines, polylines and arcs get beside themselves.
struct kxDecorationOptions
{
    bool showDirection = false; ///< an arrow head at the end
    bool showIndices = false;   ///< a running number; for a polyline the numbers of its segments
    double colorFraction = 0;   ///< where in the gradient their colour lies

    bool operator==(const kxDecorationOptions&) const = default;
};

/// Shows geometry in a window, from anywhere in a program:
///
///     kxDebugGLView::SetColor(1, 0, 0);
///     kxDebugGLView::Add(mesh, false, false);
///     kxDebugGLView::Show(true, false, L"after the cut");
///
/// Each Add puts a float copy into the current group, in the current colour, line width, point size and
/// transparency. Groups stay until they are removed. T is float or double; z is the height at which geometry of the
/// plane is drawn, a tolerance the largest distance between a curve and its chords.
///
/// Any thread may call; the others wait while one has the window open. The gradient and the decoration options have
/// no lock, and threads that draw at the same time may get each other's colours.
namespace kxDebugGLView
{

// The window

/// Opens the window on the calling thread and returns when the user closes it. A listening window takes what other
/// processes send through kxDebugExtWindowChannel. misc::kxException without a display or OpenGL.
void Show(bool fitOnOpen, bool listenToExternalWindow, const misc::kxstring& titleSuffix);
/// Without the first, Show returns at once; without the second, what is added is dropped. "Skip" clears both.
void SetEnabled(bool showEnabled, bool collectEnabled);
/// Removes all groups, and goes back to white and the default gradient.
void Reset();

/// The view with which the window opens from now on; the distance 0 stands for none. An impossible one is dropped.
template <class T>
void SetView(const cadcam::kxTPoint3d<T>& target, const cadcam::kxTPoint3d<T>& direction, float distance);
/// The same, turned by the rotation in degrees. With the flag, the next Show opens no window but writes the picture
/// <snapshotText>DebugView-<running number>.gif.
template <class T>
void SetSnapshotView(const cadcam::kxTPoint3d<T>& target, double distance, bool snapshot,
                     const misc::kxstring& snapshotText, const cadcam::kxTPoint3d<T>& direction,
                     const cadcam::kxTPoint3d<T>& rotation);

// Groups, which the window's list shows and hides. Their names are kept in lower case.

misc::kxstring GetGroup();
/// The flag matters only for a new group. That which is current already, at first "default", stays as it is.
void SetGroup(const misc::kxstring& name, bool visible);
/// Whether it was there. "default" stands for the first group, which is emptied and stays.
bool RemoveGroup(const misc::kxstring& name);
void HideAllGroups();
void ShowAllGroups();

// The pen

void SetColor(double red, double green, double blue);
void SetColor(const cadcam::kxTPoint3d<double>& rgb);
/// From 0 to 1 along the gradient; white when that is empty.
void SetColorByFraction(double fraction);
/// One slot, no stack. Drawing a curve overwrites it.
void SaveColor();
void RestoreColor();
/// Both ignore what isn't positive.
void SetLineWidth(double width);
void SetPointSize(double size);
/// Throws a range exception outside [0, 1].
void SetTransparency(double transparency);

void AddGradientColor(double red, double green, double blue);
void ClearGradient();
/// Red, yellow, green, cyan, blue, magenta.
void ResetGradient();
/// As a bar in a corner of the window, in the group "gradient".
void ShowGradient();

kxDecorationOptions& GetDecorationOptions();
void SetDecorationOptions(const kxDecorationOptions& options);

// Points. A positive size becomes the current one. Those of the plane lie at z = 0.

template <class T>
void Add(const cadcam::kxTPoint3d<T>& point, double pointSize);
template <class T>
void Add(const cadcam::kx3dPoint<T>& point, double pointSize);
template <class T>
void Add(const cadcam::kxTPoint2d<T>& point, double pointSize);
template <class T>
void Add(const cadcam::kx2dPoint<T>& point, double pointSize);

// Curves in space. An arrow head on a segment without length throws kxcadcamException 2189.

/// Whatever its kind; a helix throws "Not implemented".
template <class T>
void Add(const cadcam::kx3dGeometry<T>& geometry, double tolerance);
template <class T>
void Add(const cadcam::kx3dLine<T>& line);
template <class T>
void Add(const cadcam::kx3dPolyLine<T>& polyLine);
void Add(const misc::kxAutoPointer<cadcam::kx3dPolyLine<float>>& polyLine);
template <class T>
void Add(const cadcam::kx3dContour<T>& contour, double tolerance);
template <class T>
void Add(const cadcam::kx3dBoundingBox<T>& box);
/// Any curve, also a helix, with one arrow head and one number.
template <class T>
void AddArc(const cadcam::kx3dGeometry<T>& arc, double tolerance);
/// Always with an arrow head.
template <class T>
void AddVector(const cadcam::kxTPoint3d<T>& start, const cadcam::kxTPoint3d<T>& vector);
/// Of these lengths, in red, green and blue.
template <class T>
void AddCoordinateAxes(T x, T y, T z);

// Curves of the plane. The numbers of segments and the decorations of arcs lie at z = 0.

template <class T>
void Add(const cadcam::kx2dGeometry<T>& geometry, double tolerance, double z);
template <class T>
void Add(const cadcam::kx2dLine<T>& line, double z);
template <class T>
void Add(const cadcam::kx2dArc<T>& arc, double tolerance, double z);
template <class T>
void Add(const cadcam::kx2dPolyLine<T>& polyLine, double z);
template <class T>
void Add(const cadcam::kx2dMultipleClosedPolyLine<T>& polyLines, double z);
void Add(const std::vector<cadcam::kx2dPolyLine<double>>& polyLines, double z);
void Add(const std::pair<double, std::vector<cadcam::kx2dPolyLine<double>>>& polyLinesAtZ);
template <class T>
void Add(const cadcam::kx2dContour<T>& contour, double tolerance, double z);
void Add(const std::pair<double, std::vector<cadcam::kx2dContour<double>>>& contoursAtZ, double tolerance);
template <class T>
void Add(const cadcam::kx2dBoundingBox<T>& box, double z);

// Surfaces. Where the orientation is shown, front faces are green and back faces red.

/// With its orientation.
template <class T>
void AddTriangle(const cadcam::kxTPoint3d<T>& a, const cadcam::kxTPoint3d<T>& b, const cadcam::kxTPoint3d<T>& c);
template <class T>
void Add(const cadcam::kxTMesh<T>& mesh, bool wireframe, bool showOrientation);
template <class T>
void Add(const cadcam::kxCylinder<T>& cylinder);
void Add(const misc::kxAutoPointer<cadcam::kxCylinder<float>>& cylinder);
template <class T>
void Add(const cadcam::kxSphere<T>& sphere);
template <class T>
void Add(const cadcam::kxTruncatedCone<T>& cone);
/// Without its holder in the current colour; or whole, each part in a colour of the gradient, the last of which
/// stays current.
template <class T>
void Add(const cadcam::kxTool& tool, const cadcam::kxTPoint3d<T>& position, const cadcam::kxTPoint3d<T>& axis,
         double tolerance, bool colourParts);
/// The mask is a bitwise or of cadcam::ToolPartFlag.
template <class T>
void AddTool(const cadcam::kxTool& tool, const cadcam::kxTPoint3d<T>& position, const cadcam::kxTPoint3d<T>& direction,
             double tolerance, std::uint32_t partMask);

// Texts

template <class T>
void AddText(const misc::kxstring& text, const cadcam::kxTPoint3d<T>& position);
template <class T>
void AddText(const misc::kxstring& text, const cadcam::kxTPoint2d<T>& position, double z);
/// In pixels from the lower left corner of the view.
template <class T>
void AddScreenText(const misc::kxstring& text, const cadcam::kxTPoint2d<T>& position);

// Decorations alone, in the current colour. Those of the plane lie at z = 0.

/// At the line's end, 18.4 long and 6 thick whatever the size of the scene.
template <class T>
void AddDirectionArrow(const cadcam::kx3dLine<T>& line);
template <class T>
void AddDirectionArrow(const cadcam::kx2dLine<T>& line);
template <class T>
void AddDirectionArrows(const std::vector<cadcam::kxTPoint3d<T>>& points);
template <class T>
void AddDirectionArrows(const std::vector<cadcam::kxTPoint2d<T>>& points);
/// At the line's middle.
template <class T>
void AddIndexLabel(const cadcam::kx3dLine<T>& line, std::uint64_t number);
template <class T>
void AddIndexLabel(const cadcam::kx2dLine<T>& line, std::uint64_t number);
/// From 1.
template <class T>
void AddSegmentNumbers(const std::vector<cadcam::kxTPoint3d<T>>& points);
template <class T>
void AddSegmentNumbers(const std::vector<cadcam::kxTPoint2d<T>>& points);

} // namespace kxDebugGLView
} // namespace debugTools
