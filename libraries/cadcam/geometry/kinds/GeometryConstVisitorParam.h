#pragma once

#include "cadcam/geometry/plane/kx2dGeometry.h"
#include "cadcam/geometry/space/kx3dGeometry.h"

#include <functional>

namespace cadcam
{

/// Base of visitors that handle a few kinds: every kind whose visit isn't overridden runs the
/// callback, usually ThrowNotImplemented or IgnoreGeometry.
template <class T>
class kx2dGeometryConstVisitorParam : public kx2dGeometryConstVisitor<T>
{
public:
    explicit kx2dGeometryConstVisitorParam(std::function<void()> callback = ThrowNotImplemented)
        : m_callback(std::move(callback))
    {
    }

    void Visit(const kx2dCurve<T>&) override { VisitDefault(); }
    void Visit(const kx2dPolyLine<T>&) override { VisitDefault(); }
    void Visit(const kx2dContour<T>&) override { VisitDefault(); }
    void Visit(const kx2dArc<T>&) override { VisitDefault(); }
    void Visit(const kx2dLine<T>&) override { VisitDefault(); }
    void Visit(const kx2dPoint<T>&) override { VisitDefault(); }

protected:
    virtual void VisitDefault() { m_callback(); }

private:
    std::function<void()> m_callback;
};

template <class T>
class kx3dGeometryConstVisitorParam : public kx3dGeometryConstVisitor<T>
{
public:
    explicit kx3dGeometryConstVisitorParam(std::function<void()> callback = ThrowNotImplemented)
        : m_callback(std::move(callback))
    {
    }

    void Visit(const kx3dPolyLine<T>&) override { VisitDefault(); }
    void Visit(const kx3dContour<T>&) override { VisitDefault(); }
    void Visit(const kx3dHelix<T>&) override { VisitDefault(); }
    void Visit(const kx3dArc<T>&) override { VisitDefault(); }
    void Visit(const kx3dLine<T>&) override { VisitDefault(); }
    void Visit(const kx3dPoint<T>&) override { VisitDefault(); }

protected:
    virtual void VisitDefault() { m_callback(); }

private:
    std::function<void()> m_callback;
};

inline void IgnoreGeometry() {}

} // namespace cadcam
