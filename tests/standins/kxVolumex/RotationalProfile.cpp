#include "cadcam/polylines/PolyLineConversion.h"
#include "cadcam/volumex/kxVolumex.h"
#include "standins/kxVolumex/StandIn.h"

#include <algorithm>

using namespace cadcam;

namespace
{

/// Its profile is a rectangle for every triangle that has some height within the box.
class Volumex final : public kxVolumex
{
public:
    void SetModelOption(std::int32_t) override {}
    void SetFirstProfileOption(std::int32_t) override {}
    void SetSecondProfileOption(std::int32_t) override {}
    void SetStartOption(std::int32_t) override {}
    void SetTolerance(float tolerance) override { GetStandInState()->tolerance = tolerance; }
    void SetMesh(misc::kxAutoPointer<kxTMesh<float>> mesh, float, const Point&, const Point&) override
    {
        m_mesh = mesh;
    }
    void SetBox(bool, const Point& lower, const Point& upper) override
    {
        m_bottom = lower.z;
        m_top = upper.z;
    }

    misc::kxAutoPointer<Pieces> GetRotationalProfile(float) override
    {
        misc::kxAutoPointer<Pieces> pieces(new Pieces);
        for (const kxMeshTriangle<float>& triangle : m_mesh->GetTriangles())
        {
            float low = m_top, high = m_bottom, radius = 0;
            for (const std::uint32_t corner : triangle.points)
            {
                const Point& point = m_mesh->GetPoint(corner);
                low = std::min(low, std::max(point.z, m_bottom));
                high = std::max(high, std::min(point.z, m_top));
                radius = std::max(radius, std::hypot(point.x, point.y));
            }
            if (low < high)
                pieces->push_back(PolyLineToContour(
                    kx2dPolyLine<float>({{low, 0}, {high, 0}, {high, radius}, {low, radius}, {low, 0}})));
        }
        return pieces;
    }

private:
    misc::kxAutoPointer<kxTMesh<float>> m_mesh;
    float m_bottom = 0;
    float m_top = 0;
};

} // namespace

#pragma GCC visibility push(default)
extern "C"
{

    StandInState* GetStandInState()
    {
        static StandInState state;
        return &state;
    }

    std::uint32_t GetVolumexVersion()
    {
        return GetStandInState()->version;
    }

    kxVolumex* CreateVolumex()
    {
        ++GetStandInState()->objectCount;
        return new Volumex;
    }

    /// Always fails.
    kxVolumex* CreateVolumexDebug(void*)
    {
        return nullptr;
    }

    void FreeVolumex(kxVolumex* object)
    {
        --GetStandInState()->objectCount;
        delete static_cast<Volumex*>(object);
    }
}
#pragma GCC visibility pop
