#pragma once

#include <cstddef>
#include <vector>

namespace cadcam
{

/// The knots of a surface in its two directions; some in each. A count of 0 throws kxcadcamException
/// 2252 and changes nothing, an index outside 2052.
class kxKnotVectorsUV
{
public:
    kxKnotVectorsUV(std::size_t uCount, std::size_t vCount) { Resize(uCount, vCount); }

    /// New knots are 0.
    void Resize(std::size_t uCount, std::size_t vCount);

    std::size_t GetUCount() const { return m_u.size(); }
    std::size_t GetVCount() const { return m_v.size(); }
    double GetU(std::size_t index) const { return m_u[Checked(index, m_u)]; }
    double GetV(std::size_t index) const { return m_v[Checked(index, m_v)]; }
    void SetU(std::size_t index, double knot) { m_u[Checked(index, m_u)] = knot; }
    void SetV(std::size_t index, double knot) { m_v[Checked(index, m_v)] = knot; }
    std::vector<double> GetUKnots() const { return m_u; }
    std::vector<double> GetVKnots() const { return m_v; }

private:
    static std::size_t Checked(std::size_t index, const std::vector<double>& knots);

    std::vector<double> m_u;
    std::vector<double> m_v;
};

} // namespace cadcam
