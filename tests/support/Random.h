#pragma once

#include "cadcam/geometry/algebra/kxTPoint2d.h"
#include "cadcam/geometry/algebra/kxTPoint3d.h"

#include <algorithm>
#include <cstdlib>
#include <random>
#include <string>

/// As many cases as usual, or KX_RANDOM_CASES times that, and at least one.
inline int GetCaseCount(int usual)
{
    static const double factor = []
    {
        const char* const text = std::getenv("KX_RANDOM_CASES");
        return text ? std::stod(text) : 1.0;
    }();
    return std::max(1, static_cast<int>(usual * factor));
}

/// Random input with a fixed seed, so that a failure comes again.
class Random
{
public:
    explicit Random(unsigned seed) : m_engine(seed) {}

    double Number(double from, double to) { return std::uniform_real_distribution<double>(from, to)(m_engine); }
    int Integer(int from, int to) { return std::uniform_int_distribution<int>(from, to)(m_engine); }
    bool Flip() { return Integer(0, 1) == 1; }

    template <class T>
    cadcam::kxTPoint2d<T> Point2d(double size)
    {
        return {T(Number(-size, size)), T(Number(-size, size))};
    }
    template <class T>
    cadcam::kxTPoint3d<T> Point3d(double size)
    {
        return {T(Number(-size, size)), T(Number(-size, size)), T(Number(-size, size))};
    }
    /// Evenly spread over all directions.
    template <class T>
    cadcam::kxTPoint3d<T> Direction3d()
    {
        std::normal_distribution<double> normal;
        const cadcam::kxTPoint3d<double> vector(normal(m_engine), normal(m_engine), normal(m_engine));
        return cadcam::kxTPoint3d<T>(vector.GetNormalized());
    }

private:
    std::mt19937 m_engine;
};
