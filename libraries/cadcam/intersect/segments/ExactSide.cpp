#include "cadcam/intersect/segments/ExactSide.h"

#include <cmath>
#include <limits>

namespace cadcam
{

namespace
{

int GetSign(double value)
{
    return value > 0 ? 1 : value < 0 ? -1 : 0;
}

/// A sum of products without rounding: doubles of growing size whose digits don't overlap, so the
/// largest one has the sign of the sum.
class ExactSum
{
public:
    void AddProduct(double x, double y)
    {
        const double product = x * y;
        Add(std::fma(x, y, -product));
        Add(product);
    }

    int GetSign() const
    {
        for (int i = m_count - 1; i >= 0; --i)
            if (m_parts[i] != 0)
                return cadcam::GetSign(m_parts[i]);
        return 0;
    }

private:
    void Add(double value)
    {
        for (int i = 0; i < m_count; ++i)
        {
            // The rounded sum goes on, what the rounding lost stays.
            const double sum = value + m_parts[i];
            const double taken = sum - value;
            m_parts[i] = (value - (sum - taken)) + (m_parts[i] - taken);
            value = sum;
        }
        m_parts[m_count++] = value;
    }

    double m_parts[12];
    int m_count = 0;
};

} // namespace

int GetExactSide(const kxTPoint2d<double>& a, const kxTPoint2d<double>& b, const kxTPoint2d<double>& point)
{
    const double left = (b.x - a.x) * (point.y - a.y);
    const double right = (b.y - a.y) * (point.x - a.x);
    const double difference = left - right;
    // Three roundings lead to each product, one to their difference.
    if (std::abs(difference) > 2 * std::numeric_limits<double>::epsilon() * (std::abs(left) + std::abs(right)))
        return GetSign(difference);

    ExactSum sum;
    sum.AddProduct(b.x, point.y);
    sum.AddProduct(-b.x, a.y);
    sum.AddProduct(-a.x, point.y);
    sum.AddProduct(-b.y, point.x);
    sum.AddProduct(b.y, a.x);
    sum.AddProduct(a.y, point.x);
    return sum.GetSign();
}

} // namespace cadcam
