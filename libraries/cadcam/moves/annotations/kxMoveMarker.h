#pragma once

namespace cadcam
{

class kxToolPathDifferenceMarker;
class kxToolPathVisualDifferenceMarker;

/// For a host that wants to tell marker objects apart.
class kxMoveMarkerVisitor
{
public:
    virtual ~kxMoveMarkerVisitor() = default;

    virtual void Visit(kxToolPathVisualDifferenceMarker& marker) = 0;
    virtual void Visit(kxToolPathDifferenceMarker& marker) = 0;
};

/// An object whose class says something about the move that it marks.
class kxMoveMarker
{
public:
    virtual ~kxMoveMarker() = default;

    virtual void Accept(kxMoveMarkerVisitor& visitor) = 0;
    /// The caller owns it.
    virtual kxMoveMarker* Clone() const = 0;
};

/// The move differs from another toolpath.
class kxToolPathDifferenceMarker : public kxMoveMarker
{
public:
    void Accept(kxMoveMarkerVisitor& visitor) override { visitor.Visit(*this); }
    kxMoveMarker* Clone() const override { return new kxToolPathDifferenceMarker; }
};

/// The move has no counterpart in the contours of another toolpath, however they are ordered.
class kxToolPathVisualDifferenceMarker : public kxMoveMarker
{
public:
    void Accept(kxMoveMarkerVisitor& visitor) override { visitor.Visit(*this); }
    kxMoveMarker* Clone() const override { return new kxToolPathVisualDifferenceMarker; }
};

} // namespace cadcam
