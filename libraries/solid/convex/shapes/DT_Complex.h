#pragma once

#include "solid/convex/math/TriangleNearby.h"
#include "solid/convex/shapes/DT_Convex.h"
#include "solid/convex/shapes/VertexArray.h"
#include "solid/convex/tree/BoxTree.h"

#include <functional>
#include <memory>
#include <optional>
#include <span>

namespace convex
{

/// A mesh: many small convex elements over shared vertices, under a tree of boxes. Without elements
/// it never meets anything.
class DT_Complex
{
public:
    /// The corners of an element by their vertex numbers.
    using Polygon = std::span<const std::uint32_t>;

    /// Collects elements before the tree is built.
    class Input
    {
    public:
        void Reserve(std::size_t elementCount, std::size_t cornerCount)
        {
            m_ends.reserve(elementCount);
            m_corners.reserve(cornerCount);
        }
        void Add(Polygon corners);
        std::size_t GetCount() const { return m_ends.size(); }
        Polygon operator[](std::size_t element) const;

    private:
        platform::LargeVector<std::uint32_t> m_corners;
        platform::LargeVector<std::size_t> m_ends;
    };

    /// Leaves out what has no corner or refers to vertices that don't exist, and what has a corner that isn't finite
    /// for as long as that is so.
    DT_Complex(std::shared_ptr<VertexArray> vertices, const Input& input, int threads = 1);
    DT_Complex(const DT_Complex&) = delete;
    DT_Complex& operator=(const DT_Complex&) = delete;
    ~DT_Complex();

    /// Learns that the mesh has changed its form.
    class Follower
    {
    public:
        virtual void OnRefit() = 0;

    protected:
        ~Follower() = default;
    };
    void AddFollower(Follower& follower);
    void RemoveFollower(Follower& follower);

    /// Follows vertices that have moved.
    void Refit();

    const BoxTree& GetTree() const { return m_tree; }
    /// The number under which the caller knows an element of the tree.
    std::uint32_t GetNumber(std::uint32_t element) const { return m_elements[element].number; }
    std::size_t GetElementCount() const { return m_elements.size(); }
    std::size_t GetByteCount() const;

    /// Turns the convex into an element as it stands under a placement. The margin that the convex
    /// brings stays. The corners are kept by the caller while the convex is in use.
    class DT_Polytope;
    void Place(std::uint32_t element, const DT_Placement& placement, DT_Convex& convex, DT_Polytope& polygon) const;
    /// The same with a part of an element.
    static void Place(const Triangle& part, const DT_Placement& placement, DT_Convex& convex);
    /// Its corners, or nothing for a polygon with more than three.
    std::optional<Triangle> GetTriangle(std::uint32_t element) const;

private:
    /// Up to three corners stand in the element itself. A polygon with more has its first corner's
    /// place in m_corners, their number and a mark.
    struct Element
    {
        std::uint32_t corner[3];
        std::uint32_t number;

        bool IsPolygon() const { return corner[2] == polygonMark; }
    };
    static constexpr std::uint32_t polygonMark = 0xffff'ffff;

    using Elements = platform::LargeVector<Element>;

    void Build(Elements elements, int threads);
    BoxTree::CornersOf ReadCorners(const Elements& elements) const;
    Polygon CornersOf(const Element& element) const;
    /// Whether all its corners are coordinates.
    bool IsSomewhere(const Element& element) const;

    std::shared_ptr<VertexArray> m_vertices;
    Elements m_elements;       ///< in the order of the tree, then those that are left out
    std::uint32_t m_count = 0; ///< of those in the tree
    std::vector<std::uint32_t> m_corners;
    BoxTree m_tree;

    std::mutex m_followersLock;
    std::vector<Follower*> m_followers;
};

/// The farthest corner of an element with more than three corners.
class DT_Complex::DT_Polytope final : public DT_GeneralConvex
{
public:
    Vector Support(const Vector& direction, std::uint32_t& hint) const override;

private:
    friend class DT_Complex;

    const VertexArray* m_vertices = nullptr;
    Polygon m_corners;
    Vector m_centre;
};

} // namespace convex
