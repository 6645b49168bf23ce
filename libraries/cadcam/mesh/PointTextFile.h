#pragma once

#include "cadcam/geometry/space/kx3dPolyLine.h"
#include "misc/text/kxstring.h"

#include <vector>

/// Points as lines of text. A file that can't be written throws kxException.
namespace cadcam
{

/// The coordinates with single blanks between them, independent of any locale. Digits 0 stands for
/// as many as give the same values back.
template <class T>
std::wstring GetCoordinateText(const kxTPoint3d<T>& point, int digits);

/// With six digits, in UTF-16. Noise about zero in x and y becomes 0.
template <class T>
void WritePointList(const std::vector<kxTPoint3d<T>>& points, const misc::kxstring& path);

/// With all digits.
template <class T>
void WritePolyLineToTextFile(const kx3dPolyLine<T>& polyLine, const misc::kxstring& path);

} // namespace cadcam
