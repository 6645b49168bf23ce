#pragma once

#include "solid/convex/queries/PlacedShape.h"
#include "solid/convex/scene/BP_Scene.h"
#include "solid/convex/shapes/DT_Shape.h"

#include <vector>

/// A shape in the world. What belongs to a query is never stored here, so any number of queries can
/// use one object at a time.
struct DT_Object final : public convex::DT_Complex::Follower
{
public:
    DT_Object(void* client, const DT_Shape& shape);
    DT_Object(const DT_Object&) = delete;
    DT_Object& operator=(const DT_Object&) = delete;
    ~DT_Object();

    void* GetClient() const { return m_client; }
    /// Counts up with every object and never returns.
    std::uint64_t GetId() const { return m_id; }
    /// Counts up whenever the object moves or changes its form; never 0.
    std::uint64_t GetRevision() const { return m_revision; }
    bool IsComplex() const { return m_complex != nullptr; }

    const convex::DT_Placement& GetPlacement() const { return m_placed.placement; }
    /// False, and the object stays as it is, when the placement isn't made of coordinates.
    bool SetPlacement(const convex::DT_Placement& placement);
    void SetOrigin(const convex::Vector& origin);
    void SetMargin(const convex::DT_Margin& margin);

    /// The shape in the world with the margin.
    const convex::PlacedShape& GetPlaced() const { return m_placed; }
    /// With another margin on top, or without any.
    convex::PlacedShape GetGrown(const convex::DT_Margin& more) const;
    convex::PlacedShape GetBare() const;
    const convex::AxisBox& GetBox() const { return m_box; }
    /// Whether the boxes alone show that the two don't meet, even with one grown by an ellipsoid in the world.
    bool IsFarFrom(const DT_Object& other, const convex::Matrix& semiAxes) const;
    /// A margin that is the same in all directions stays so in the world and adds to the object's own.
    bool GrowsEvenly() const { return m_margin.IsUniform() && IsRigid(); }

    /// The box for a scene in which objects count as meeting within twice the safety margin: the boxes
    /// of two that do so overlap, however they are turned and scaled.
    convex::AxisBox GetBoxForScene(const convex::Vector& safetyMargin) const;

    /// The scenes' broad phases follow the object.
    void AddProxy(BP_Proxy& proxy) { m_proxies.push_back(&proxy); }
    void RemoveProxy(BP_Proxy& proxy);
    const std::vector<BP_Proxy*>& GetProxies() const { return m_proxies; }

    void OnRefit() override;

private:
    /// Neither scaled nor sheared.
    bool IsRigid() const { return std::abs(m_placed.scale - 1) <= convex::basisRounding; }
    /// After the margin or the mesh has changed.
    void Refresh();
    void Place(const convex::DT_Placement& placement);
    void MoveTo(const convex::Vector& origin);
    void RefreshProxies();

    void* m_client;
    std::uint64_t m_id;
    std::uint64_t m_revision = 0;
    convex::OwnedConvex m_convex;
    std::shared_ptr<convex::DT_Complex> m_complex;
    convex::DT_Margin m_margin;
    convex::DT_Convex m_grown; ///< by the margin, in its own frame
    convex::PlacedShape m_placed;
    convex::AxisBox m_boxAroundOrigin; ///< without the placement's translation
    convex::AxisBox m_box;
    std::vector<BP_Proxy*> m_proxies;
};

using DT_Objects = convex::HandleStore<DT_Object>;
