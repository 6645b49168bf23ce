#pragma once

#include "cadcam/geometry/plane/kx2dPolyLine.h"

#include <optional>

/// Fewer points that stay within the tolerance of the given ones. The ends of an open polyline, and the
/// tips and arm ends of its spikes, stay exactly where they are.
namespace cadcam
{

/// In place. Above 1e-9 the points may move, else they are some of the given ones.
template <class T>
void SimplifyPolyLine(kx2dPolyLine<T>& polyLine, T tolerance);

/// With points anywhere within the tolerance of the given ones, so that one segment can follow a long,
/// slightly bent run. It may not find a way; then nothing is returned.
template <class T>
std::optional<kx2dPolyLine<T>> SimplifyPolyLineByCones(const kx2dPolyLine<T>& polyLine, T tolerance);

/// With some of the given points.
template <class T>
kx2dPolyLine<T> SimplifyPolyLineByVertices(const kx2dPolyLine<T>& polyLine, T tolerance);

} // namespace cadcam
