/*
 * Turns points into text, one point a line. Both public writers go through WriteLines and differ
 * in digits, encoding and whether small values are cleaned first. The formatting itself is done by
 * GetCoordinateText, which opens no file and can serve other writers.
 */
#include "cadcam/mesh/PointTextFile.h"

#include "misc/errors/kxException.h"
#include "misc/files/kxOFStream.h"

#include <charconv>
#include <cmath>

namespace cadcam
{

template <class T>
std::wstring GetCoordinateText(const kxTPoint3d<T>& point, int digits)
{
    std::wstring text;
    for (const T coordinate : {point.x, point.y, point.z})
    {
        // The shortest exact form of a double has at most 24 characters, as in
        // -1.7976931348623157e+308.
        char number[32];
        const auto end = digits == 0
                             ? std::to_chars(number, std::end(number), coordinate)
                             : std::to_chars(number, std::end(number), coordinate, std::chars_format::general, digits);
        if (!text.empty())
            text += L' ';
        text.append(number, end.ptr);
    }
    return text;
}

namespace
{

template <class T>
void WriteLines(const std::vector<kxTPoint3d<T>>& points, int digits, const misc::kxstring& path,
                kxTextEncoding encoding)
{
    misc::kxOFStream stream(path, std::ios::out | std::ios::trunc, encoding);
    for (const kxTPoint3d<T>& point : points)
        stream << GetCoordinateText(point, digits) << L'\n';
    // Closing flushes the buffer, so the test after it also catches lines that couldn't be
    // written. A failed opening shows there too, since stream errors stay set.
    stream.close();
    if (!stream)
        throw misc::kxException(0, L"File: " + path + L" couldn't be opened.");
}

} // namespace

template <class T>
void WritePointList(const std::vector<kxTPoint3d<T>>& points, const misc::kxstring& path)
{
    // In float 5e-7 becomes 0, in double it stays. A -0 also turns into 0 and loses its sign,
    // while z isn't touched.
    constexpr T noise = std::is_same_v<T, float> ? T(9.999e-7) : T(9.9e-11);
    std::vector<kxTPoint3d<T>> cleaned = points;
    for (kxTPoint3d<T>& point : cleaned)
        for (T* coordinate : {&point.x, &point.y})
            if (std::abs(*coordinate) < noise)
                *coordinate = 0;
    WriteLines(cleaned, 6, path, kxTextEncoding::UTF16LE);
}

template <class T>
void WritePolyLineToTextFile(const kx3dPolyLine<T>& polyLine, const misc::kxstring& path)
{
    WriteLines(polyLine.GetPoints(), 0, path, kxTextEncoding::ASCII);
}

#define KX_INSTANTIATE(T)                                                                                              \
    template std::wstring GetCoordinateText(const kxTPoint3d<T>&, int);                                                \
    template void WritePointList(const std::vector<kxTPoint3d<T>>&, const misc::kxstring&);                            \
    template void WritePolyLineToTextFile(const kx3dPolyLine<T>&, const misc::kxstring&);
KX_INSTANTIATE(float)
KX_INSTANTIATE(double)
#undef KX_INSTANTIATE

} // namespace cadcam
