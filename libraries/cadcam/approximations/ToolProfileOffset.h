#pragma once

#include "cadcam/approximations/SectionThroughAxis.h"

/// Shrinks or grows the profile of a solid of revolution, for meshes and outlines: as chords, in one piece, with round
/// corners unless sharp ones are asked for. cc::kxProfileOffsetter does it for the primitives of a tool, and has the
/// opposite sign.
namespace cadcam
{

/// A POSITIVE distance SHRINKS. The result is a chain of lines that runs counter-clockwise: upwards from axis to axis,
/// or closed for a ring. By next to nothing the profile comes back as it is.
///
/// A solid that vanishes gives an empty contour. Where one falls apart, its pieces are joined along the axis. One
/// whose rim would come loose shrinks only as far as it holds together; kxcadcamException 2179 when it hangs by a
/// point. The tolerance is how far a chord may be from its arc. With replaceArcs corners stay sharp, as far as twice
/// the distance reaches.
template <class T>
kx2dContour<T> OffsetToolProfile(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance,
                                 std::type_identity_t<T> distance, bool replaceArcs);
/// The same, but a rim that comes loose is a body of its own, and shrinks as far as the others.
template <class T>
std::vector<kx2dContour<T>> OffsetToolBody(const kx2dContour<T>& profile, std::type_identity_t<T> tolerance,
                                           std::type_identity_t<T> distance);
/// Also takes a whole cross-section.
template <class T>
kx2dContour<T> OffsetToolProfilePolyLine(const kx2dPolyLine<T>& profile, std::type_identity_t<T> tolerance,
                                         std::type_identity_t<T> distance, bool replaceArcs);

/// The closed cross-section of a profile, which may be closed itself. An empty pointer gets a new polyline.
/// kxcadcamException 2216 for one point on the axis.
template <class T>
void MirrorProfileToSection(const kx2dPolyLine<T>& profile, misc::kxAutoPointer<kx2dPolyLine<T>>& section);

/// Closes the polygon and grows it by a positive distance. All outlines of the result follow each other in one contour.
template <class T>
misc::kxAutoPointer<kx2dContour<T>> OffsetClosedPolyLine(const kx2dPolyLine<T>& polygon,
                                                         std::type_identity_t<T> distance);
/// To the right of its way by a positive distance.
template <class T>
misc::kxAutoPointer<kx2dContour<T>> OffsetOpenPolyLine(const kx2dPolyLine<T>& polyLine,
                                                       std::type_identity_t<T> distance);

/// Whether two points that follow each other lie on the axis.
template <class T>
bool HasAxisSegment(const kx2dPolyLine<T>& profile);
/// Whether no point lies within 1e-5 of it.
template <class T>
bool IsClearOfAxis(const kx2dPolyLine<T>& profile);

} // namespace cadcam
