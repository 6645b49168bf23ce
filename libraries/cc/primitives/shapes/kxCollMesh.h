#pragma once

#include "cadcam/mesh/kxTMesh.h"
#include "cc/primitives/kxCollPrimitiveGeo.h"

#include <optional>
#include <vector>

namespace collision
{
template <class T>
class kxCollObject;
template <class T>
class kxCollChecker;
} // namespace collision

namespace cc
{

/// A piece of a tool that is given as a triangle mesh, such as a holder. It isn't checked triangle by triangle: it is
/// built for one counterpart, and the convex collision library tells whether the two surfaces come within a margin.
///
/// Unlike the other primitives it changes in a check, so it belongs to one thread at a time; copies are independent.
class kxCollMesh : public kxCollPrimitiveGeo
{
public:
    using Counterpart = misc::kxAutoPointer<collision::kxCollObject<double>>;

    /// The base height is that of the grown piece: the mesh's own z = 0 lies a margin above it. A mesh can't shrink, so
    /// a negative margin only places it. Without a counterpart it can be measured but not checked. Throws
    /// misc::kxException for a mesh without triangles.
    kxCollMesh(const cadcam::kxTMesh<double>& mesh, double baseHeight, const kxTolerance& tolerance,
               const Counterpart& counterpart, double margin);
    kxCollMesh(const kxCollMesh& other);
    kxCollMesh& operator=(const kxCollMesh&) = delete;
    ~kxCollMesh() override;

    void Accept(kxCollPrimitiveGeoConstVisitor& visitor) const override { visitor.Visit(*this); }
    void Accept(kxCollPrimitiveGeoVisitor& visitor) override { visitor.Visit(*this); }
    std::unique_ptr<kxCollPrimitiveGeo> Clone() const override { return std::make_unique<kxCollMesh>(*this); }

    void SetMotion(const kxFrameMove& move) override;
    void SetPosition(const kxFrame& frame) override;
    const kxFrameMove& GetMotion() const override { return m_motion; }
    const kxFrame& GetPosition() const override { return m_position; }
    bool IsMoving() const override { return m_moving; }

    double GetEnclosingRadius() const override { return m_enclosingRadius; }
    double GetBottomHeight() const override { return GetLift() + m_box.min.z; }
    double GetTopHeight() const override { return GetLift() + m_box.max.z; }
    double GetBottomRadius() const override { return m_radius; }
    double GetTopRadius() const override { return m_radius; }
    const kxTolerance& GetTolerance() const override { return m_tolerance; }
    bool NeedsSubdivision(int = 0) const override { return false; }
    kxDynamicPosVector GetDynamicPositions(int = 0) const override { return {}; }

    double GetMargin() const { return m_margin; }
    /// The largest distance from the axis, with the margin.
    double GetRadius() const { return m_radius; }
    /// With the margin, in the mesh's own coordinates and in those of the frame.
    const cadcam::kx3dBoundingBox<double>& GetBoundingBox() const { return m_box; }
    cadcam::kx3dBoundingBox<double> GetFrameBox() const;

    /// At rest the interval is [0, 1] whatever the flag says. A move is followed by conservative advancement: no point
    /// steps farther than the surfaces are known to be apart. Only steps shorter than the tolerance, or a thousandth of
    /// the mesh's size, are taken on trust. The interval reaches from the last free parameter before the first contact
    /// to the first free one after the last, each found by bisection to 1e-9.
    kxCheckRes Check();

    /// These throw misc::kxException: only Check knows the counterpart.
    kxCheckRes CheckPointImpl(const Point& point, double t0, double t1) const override;
    kxCheckRes CheckTriangleImpl(const collTri& triangle, double t0, double t1) const override;
    kxCheckRes CheckLineImpl(const Point& start, const Point& end) const override;

private:
    class Path;
    using Checker = misc::kxAutoPointer<collision::kxCollChecker<double>>;

    double GetLift() const { return m_baseHeight + m_margin; }
    void CreateCheckers(const Counterpart& counterpart);
    void Place(const kxFrame& frame);
    bool CollidesAt(const kxFrame& frame);
    std::optional<double> FindSafeWay(const kxFrame& frame);
    std::optional<double> FindContact(const Path& path, double from, double to);
    double BisectContact(const Path& path, double free, double colliding);

    kxTolerance m_tolerance;
    double m_baseHeight;
    double m_margin;
    double m_radius = 0.0;
    double m_enclosingRadius = 0.0;
    cadcam::kx3dBoundingBox<double> m_box;

    bool m_moving = false;
    kxFrame m_position;
    kxFrameMove m_motion;

    misc::kxAutoPointer<collision::kxCollObject<double>> m_meshObject;
    Checker m_checker;
    /// Tells which of these gaps beyond the margin are kept, far faster than a distance could be measured. They halve
    /// down to the shortest step, and the last is 0.
    Checker m_gapChecker;
    std::vector<double> m_gaps;
};

} // namespace cc
