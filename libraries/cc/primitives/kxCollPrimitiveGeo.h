#pragma once

#include "cc/primitives/contact/collTri.h"
#include "cc/primitives/kxCollPrimitiveGeoVisitor.h"
#include "cc/primitives/placement/kxDynamicPosVector.h"
#include "cc/primitives/placement/kxFrameMove.h"
#include "cc/primitives/results/kxCheckRes.h"
#include "cc/primitives/results/kxCheckTolerances.h"
#include "cc/primitives/results/kxTolerance.h"

#include <memory>

namespace cc
{

/// A piece of a tool: a solid of revolution about the axis of a frame, its heights measured along that axis from the
/// frame's origin. It stands at a frame or moves from one to another, whatever was set last; a new one stands at the
/// default frame.
///
/// Checks only read, so any number of threads may check one primitive.
class kxCollPrimitiveGeo
{
public:
    using Point = cadcam::kxTPoint3d<double>;

    virtual ~kxCollPrimitiveGeo() = default;

    virtual void Accept(kxCollPrimitiveGeoConstVisitor& visitor) const = 0;
    virtual void Accept(kxCollPrimitiveGeoVisitor& visitor) = 0;
    virtual std::unique_ptr<kxCollPrimitiveGeo> Clone() const = 0;

    /// A move that hardly moves leaves the primitive standing at its start.
    virtual void SetMotion(const kxFrameMove& move) = 0;
    virtual void SetPosition(const kxFrame& frame) = 0;
    /// The last move, or the last position, that was set.
    virtual const kxFrameMove& GetMotion() const = 0;
    virtual const kxFrame& GetPosition() const = 0;
    virtual bool IsMoving() const = 0;

    /// Radius of a ball about the frame's origin that holds the primitive.
    virtual double GetEnclosingRadius() const = 0;
    virtual double GetBottomHeight() const = 0;
    virtual double GetTopHeight() const = 0;
    /// How wide a neighbour may join on at either end. A round end counts with the largest radius.
    virtual double GetBottomRadius() const = 0;
    virtual double GetTopRadius() const = 0;
    virtual const kxTolerance& GetTolerance() const = 0;
    kxCheckTolerances GetCheckTolerances() const { return kxCheckTolerances(GetTolerance()); }

    /// Whether the move turns so far that callers who look at its path should do so piece by piece, or at least so many
    /// pieces are asked for. Checks need no pieces. Throws misc::kxException 7002 when the tolerance asks for too many.
    virtual bool NeedsSubdivision(int minimumPieces = 0) const = 0;
    /// These pieces; none when one is enough.
    virtual kxDynamicPosVector GetDynamicPositions(int minimumPieces = 0) const = 0;

    /// Whether the primitive touches a point, a line or a triangle, at rest or anywhere along its move. Failures are
    /// thrown as CollCoreException. Along a move a failure isn't the end: the check goes on piece by piece, and where a
    /// contact can't be ruled out it assumes one and says so in the result.
    kxCheckRes CheckPoint(const Point& point) const;
    kxCheckRes CheckTriangle(const collTri& triangle) const { return CheckTriangleUpTo(triangle, 1.0); }
    /// Of a move only the parameters up to an end count.
    kxCheckRes CheckTriangleUpTo(const collTri& triangle, double end) const;
    /// No kind can do this yet: throws misc::kxException.
    kxCheckRes CheckLine(const Point& start, const Point& end) const { return CheckLineImpl(start, end); }

    /// The checks of each kind, along a move from parameter t0 to t1. They may also put a failure into their result,
    /// and let failures of the kernel pass.
    virtual kxCheckRes CheckPointImpl(const Point& point, double t0, double t1) const = 0;
    virtual kxCheckRes CheckTriangleImpl(const collTri& triangle, double t0, double t1) const = 0;
    virtual kxCheckRes CheckLineImpl(const Point& start, const Point& end) const = 0;

protected:
    kxCollPrimitiveGeo() = default;
    kxCollPrimitiveGeo(const kxCollPrimitiveGeo&) = default;
    kxCollPrimitiveGeo& operator=(const kxCollPrimitiveGeo&) = default;

private:
    kxCheckRes CheckWholeTriangle(const collTri& triangle, double end) const;
    kxCheckRes CheckVastTriangle(const collTri& triangle, double end) const;
};

/// The result for an answer of the kernel's motions: 0 for none and 2 for a contact over the interval. Any other is an
/// error, 7001.
kxCheckRes MakeCheckRes(int outcome, const double* interval);

} // namespace cc
