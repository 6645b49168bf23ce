#pragma once

namespace cadcam
{

/// What differs between the two precisions of the geometry.
template <class T>
struct GeometryConstants;

template <>
struct GeometryConstants<float>
{
    static constexpr float relativeTolerance = 1e-6f;
    static constexpr float squaredCoincidence = 1e-12f; ///< two points this close or closer are one
    static constexpr float emptyBox = 3e38f;            ///< every minimum of an empty box, negated every maximum
    static constexpr float largestRadius = 3e38f;
    static constexpr float noDistance = 3e38f; ///< what a search for the nearest among nothing finds
};

template <>
struct GeometryConstants<double>
{
    static constexpr double relativeTolerance = 1e-12;
    static constexpr double squaredCoincidence = 1e-24;
    static constexpr double emptyBox = 1e308;
    static constexpr double largestRadius = 1e308;
    static constexpr double noDistance = 1e308;
};

} // namespace cadcam
