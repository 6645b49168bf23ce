#pragma once

#include "misc/errors/kxcadcamException.h"

namespace cadcam
{

class kxCNCMove;
class kx3axMove;
class kx5axMove;
class kx6axMove;

/// Learns the class of a move. A move is visited as what it is, never as its base; a visit that
/// isn't overridden throws kxcadcamException 2022.
template <class Plain, class ThreeAxes, class FiveAxes, class SixAxes>
class MoveVisitorBase
{
public:
    virtual ~MoveVisitorBase() = default;

    virtual void Visit(SixAxes&) { Default(); }
    virtual void Visit(FiveAxes&) { Default(); }
    virtual void Visit(ThreeAxes&) { Default(); }
    virtual void Visit(Plain&) { Default(); }
    virtual void Default() { throw kxcadcamException(kxcadcamException::constVisitNotImplemented); }
};

using kxCNCMoveVisitor = MoveVisitorBase<const kxCNCMove, const kx3axMove, const kx5axMove, const kx6axMove>;
/// May change the move.
using kxCNCMoveVisitorSetter = MoveVisitorBase<kxCNCMove, kx3axMove, kx5axMove, kx6axMove>;

/// For visitors that treat all classes alike: every visit goes to the template Derived::Take.
template <class Derived, class Base = kxCNCMoveVisitor>
class UniformMoveVisitor : public Base
{
public:
    void Visit(const kx6axMove& move) override { static_cast<Derived*>(this)->Take(move); }
    void Visit(const kx5axMove& move) override { static_cast<Derived*>(this)->Take(move); }
    void Visit(const kx3axMove& move) override { static_cast<Derived*>(this)->Take(move); }
    void Visit(const kxCNCMove& move) override { static_cast<Derived*>(this)->Take(move); }
};

} // namespace cadcam
