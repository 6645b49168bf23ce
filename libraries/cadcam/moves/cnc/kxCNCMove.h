#pragma once

#include "cadcam/geometry/algebra/kxTPoint3d.h"
#include "cadcam/moves/cnc/kxCNCMoveVisitor.h"
#include "misc/memory/kxAutoPointer.h"

#include <cstdint>
#include <functional>
#include <list>

namespace cadcam
{

/// One target of the tool along a toolpath: where its tip goes, how its axis stands there and how fast
/// it gets there. Lengths are in the units of the toolpath. Values are stored as given, unchecked.
class kxCNCMove
{
public:
    using Vector = kxTPoint3d<double>;

    enum CompensationType : std::int32_t
    {
        MOVE_INVALID = 0,
        MOVE_NORMAL = 1,
        MOVE_COMPENSATION = 2,
        MOVE_OFFSET = 3
    };

    kxCNCMove() = default;
    kxCNCMove(const Vector& position, const Vector& orientation, double feedRate, bool rapid,
              std::int32_t collisionState, double originalPathParameter);
    /// Between two moves, with the feed, rapid flag and collision state of the second.
    /// kxcadcamException 2189 when the weighted orientations cancel.
    kxCNCMove(double weightA, const kxCNCMove& a, double weightB, const kxCNCMove& b);
    kxCNCMove(const kxCNCMove&) = default;
    kxCNCMove& operator=(const kxCNCMove&) = default;
    virtual ~kxCNCMove() = default;

    virtual void AcceptVisitor(kxCNCMoveVisitorSetter& visitor) { visitor.Visit(*this); }
    virtual void AcceptConstVisitor(kxCNCMoveVisitor& visitor) const { visitor.Visit(*this); }

    /// Within the moveTolerance. The compensation type takes no part.
    bool operator==(const kxCNCMove& other) const;

    virtual const Vector& GetPosition() const { return m_position; }
    virtual void SetPosition(const Vector& position) { m_position = position; }
    /// The direction of the tool's axis, also called up.
    virtual const Vector& GetOrientation() const { return m_orientation; }
    virtual void SetOrientation(const Vector& orientation) { m_orientation = orientation; }

    CompensationType GetCompensationType() const { return m_compensationType; }
    void SetCompensationType(CompensationType type) { m_compensationType = type; }
    std::int32_t GetCollisionState() const { return m_collisionState; }
    void SetCollisionState(std::int32_t state) { m_collisionState = state; }
    double GetFeedRate() const { return m_feedRate; }
    void SetFeedRate(double feedRate) { m_feedRate = feedRate; }
    /// Where the move lies on the path that the toolpath was made from.
    double GetOriginalPathParameter() const { return m_originalPathParameter; }
    void SetOriginalPathParameter(double parameter) { m_originalPathParameter = parameter; }
    bool IsRapid() const { return m_rapid; }
    void SetRapid(bool rapid) { m_rapid = rapid; }

private:
    Vector m_position;
    Vector m_orientation{0, 0, 1};
    CompensationType m_compensationType = MOVE_NORMAL;
    std::int32_t m_collisionState = 0;
    double m_feedRate = 0;
    double m_originalPathParameter = 0;
    bool m_rapid = false;
};

using MovePointer = misc::kxAutoPointer<kxCNCMove>;
using MoveList = std::list<MovePointer>;

/// For maps whose entries belong to a move object, wherever it stands. An empty pointer throws.
struct ByMoveObject
{
    bool operator()(const MovePointer& a, const MovePointer& b) const { return std::less<>()(&*a, &*b); }
};

/// "MOVE_NORMAL" and so on; misc::kxException for another value.
misc::kxstring GetCompensationTypeName(kxCNCMove::CompensationType type);

} // namespace cadcam
