#pragma once

#include "cc/prof/profile/ProfileFoot.h"

namespace prof
{

class Kante;
class Punkt;
class ToolProbe;
struct ProfileLine;
struct SweptHyperbola;

/// Where a shape reaches farthest along a direction. All points of the set have the same component along it.
struct ExtremePoint
{
    enum Kind : int
    {
        Point = 0,
        Segment = 1,
        Circle = 2,
    };

    int kind;
    double p[3];   ///< the point, one end of the segment, or the circle's centre, which lies on the axis
    double q[3];   ///< the segment's other end
    double radius; ///< of the circle, which is horizontal
};

/// An edge against which a shape travels, in the shape's frame. The edge and the motion span the sweep plane.
struct EdgeSweep
{
    const Kante& edge;
    double motion[3];
    double planeNormal[3]; ///< unit n of the sweep plane n x + planeOffset = 0
    double planeOffset;
    double lineNormal[3]; ///< unit w within the sweep plane; the edge's line is w x + lineOffset = 0 there
    double lineOffset;
    double section[3]; ///< a point of the sweep plane inside the shape

    bool wholeLine = false; ///< contacts beyond the edge's ends count too
};

/// The first or last contact of a travelling shape with an edge.
struct EdgeTouch
{
    bool known = false;
    double travel = 0.0;
    double parameter = 0.0; ///< 0 at the edge's start, 1 at its end
};

/// A tool shape: a convex solid of revolution in a frame of its own, with the z axis as its axis.
///
/// Frame. Callers carry points into the shape's frame before they ask, and directions back. The shape fills the heights
/// [bottom, top]; its bottom height is the axial position given to its constructor. Profile pairs are (z, r): height
/// first, distance from the axis second.
///
/// Signs. A distance is positive when the two are apart, 0 when they touch, and minus the depth when they overlap. A
/// direction is a unit vector from the shape towards the other object; it means something only with a positive
/// distance.
///
/// Side codes. The sign of a direction against a normal: 1 above 1e-8, -1 below -1e-8, else 0. For a point inside that
/// is equally near to several faces, the code speaks for all directions at once: 1 or -1 only when they all agree.
///
/// Travel. When the shape travels by t along a motion d, a fixed point P is at P - t d as seen from the shape, and a
/// point X of the shape has moved to X + t d.
///
/// What a new shape writes: NearestInProfile answers points, and by way of a chosen point lines and planes too; then
/// RadiusAtHeight, ExtremePoints and ClassifyPoint. HeightOfTrace and HeightOfHyperbola choose the point of a line in
/// closed form, IntersectLine finds its ends inside the shape, SectionExtremes the ends of a section, and Support its
/// reach. They are there for speed: without them a search finds the same. Check a shape with support/ShapeOracle.h;
/// Kugel shows how.
///
/// The contact operations write the contact point, so one shape serves one thread at a time.
class Werkzeug
{
public:
    virtual ~Werkzeug() = default;

    /// The largest distance of any point of the shape from the frame's origin.
    double GetBoundingRadius() const { return m_boundingRadius; }
    double GetBottomHeight() const { return m_bottom; }
    double GetTopHeight() const { return m_top; }
    /// Of the last call of a contact operation.
    const double* GetContactPoint() const { return m_contactPoint; }

    /// Signed distance of a point. The two normals can be null; a side is written when its normal is given and the
    /// direction is distinguished. True when the direction leans neither along the first normal nor against the second:
    /// with the edge that arrives at a vertex and the one that leaves it, the vertex is then the nearest point of both.
    bool DistanceToPoint(const double* point, const double* firstNormal, int* firstSide, const double* secondNormal,
                         int* secondSide, double* direction, double& distance) const;

    /// Signed distance of the whole line through a point. A normal comes with a companion: for an edge of a triangle
    /// the normal towards the triangle's inside, and the triangle's own normal. True when the direction doesn't lean
    /// against the normal: the edge is then nearer than the triangle's inside.
    bool DistanceToLine(const double* point, const double* line, const double* normal, const double* companion,
                        double* direction, double& distance) const;

    /// Signed distance of the plane through a point with a unit normal.
    double DistanceToPlane(const double* point, const double* normal, double* direction) const;

    /// The same three, which also store the contact point: the shape's nearest point when the two are apart, otherwise
    /// the point of the other object that lies deepest in the shape.
    bool DistanceToPointWithContact(const double* point, const double* firstNormal, int* firstSide,
                                    const double* secondNormal, int* secondSide, double* direction, double& distance);
    bool DistanceToLineWithContact(const double* point, const double* line, const double* normal,
                                   const double* companion, double* direction, double& distance);
    double DistanceToPlaneWithContact(const double* point, const double* normal, double* direction);

    /// Radius of the cross-section; exactly 0 below the bottom and above the top.
    virtual double RadiusAtHeight(double z) const = 0;

    /// The travels at which a point enters and leaves the shape, ascending and equal for a tangent. Returns 2, or 0
    /// when the point's track misses the shape. Without a motion it throws WerkzeugFehler for a point of the shape.
    virtual int IntersectLine(const Punkt& point, const double* motion, double travels[2]) const;

    /// Whether the plane n x + offset = 0 (n unit) meets the shape, with a point of both.
    bool IntersectsPlane(const double* normal, double offset, double* point) const;

    /// Where the shape reaches farthest along a unit direction and against it, in either order.
    virtual void ExtremePoints(const double* direction, ExtremePoint& first, ExtremePoint& second) const = 0;

    /// The largest component of any point of the shape along a unit direction with the given axial and radial parts.
    virtual double Support(double axial, double radial) const;

    /// Side code of the outward normal at a surface point against an edge. On a rim, which has two normals, 1 when
    /// either leans along the edge and -1 when both lean against it. The sense is 1 when the shape arrives along the
    /// motion and -1 when it leaves.
    virtual int ClassifyPoint(const double* surfacePoint, const double* edge, const double* motion,
                              int sense) const = 0;

    /// Finds those of the first and last contact with an edge that aren't known yet. They must lie between the edge's
    /// ends; otherwise it says so on the standard error stream and throws WerkzeugFehler.
    void EdgeEntryExit(const EdgeSweep& sweep, EdgeTouch& entry, EdgeTouch& exit) const;

protected:
    /// Where the section of the shape by a sweep plane reaches farthest across the edge. When a whole chord parallel to
    /// the edge does, the point is its middle and slack half its length.
    struct SectionExtreme
    {
        double point[3];
        double slack = 0.0;
    };

    /// Throws WerkzeugFehler when a number isn't finite.
    Werkzeug(double boundingRadius, double bottom, double top);
    Werkzeug(const Werkzeug&) = default;
    Werkzeug& operator=(const Werkzeug&) = default;

    /// The surface feature nearest to the profile point (z, r), r >= 0.
    virtual ProfileFoot NearestInProfile(double z, double r) const = 0;

    /// The height at which a straight line in a plane through the axis is nearest to the shape or deepest in it. This
    /// serves lines that meet the axis or are parallel to it (slope 0), and planes. Returns false when it doesn't know.
    virtual bool HeightOfTrace(const ProfileLine& trace, double& height) const;

    /// The same for a line that passes the axis at a distance.
    virtual bool HeightOfHyperbola(const SweptHyperbola& line, double& height) const;

    /// The two ends of the section across the edge, in either order.
    virtual void SectionExtremes(const EdgeSweep& sweep, SectionExtreme& first, SectionExtreme& second) const;

    /// For shapes that are made of another one.
    static ProfileFoot NearestInProfileOf(const Werkzeug& shape, double z, double r)
    {
        return shape.NearestInProfile(z, r);
    }

private:
    friend class ToolProbe;

    bool NearestToPoint(const double* point, const double* firstNormal, int* firstSide, const double* secondNormal,
                        int* secondSide, double* direction, double& distance, double* contact) const;
    bool NearestToLine(const double* point, const double* line, const double* normal, const double* companion,
                       double* direction, double& distance, double* contact) const;
    double NearestToPlane(const double* point, const double* normal, double* direction, double* contact) const;

    void ChoosePointOfLine(const double* point, const double* line, double* chosen) const;
    double SearchLine(const double* point, const double* unitLine, double guess, double stride) const;
    SectionExtreme SearchSection(const EdgeSweep& sweep, double sense) const;

    double m_boundingRadius;
    double m_bottom;
    double m_top;
    double m_contactPoint[3] = {};
};

/// The shapes whose profile has corners.
class Werkzeug_irreg : public Werkzeug
{
protected:
    using Werkzeug::Werkzeug;
};

} // namespace prof
