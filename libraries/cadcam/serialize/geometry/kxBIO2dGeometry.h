#pragma once

namespace cadcam
{

/// What the reader and the writer of geometry in the plane agree on. A record is a tag and a body;
/// tags and doubles keep their full width also in a stream of the short layout.
///
///     point     x, y
///     line      two point records
///     arc       the centre's point record, radius, start angle, sweep, two point records
///     contour   a count, then records of any kind
///     polyline  a count, then point records
class kxBIO2dGeometry
{
public:
    enum GeometryType : int
    {
        anyType = -1, ///< never stored
        point = 0,
        line = 1,
        arc = 2,
        spline = 3,
        contour = 4,
        polyLine = 5,
        closedContour = 6,
        ellipse = 8,
        bezier = 9
    };

    /// Contours inside contours are read this deep, so that a file can't exhaust the stack.
    static constexpr int deepestNesting = 256;
};

} // namespace cadcam
