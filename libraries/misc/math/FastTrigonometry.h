#pragma once

#include <emmintrin.h>

#include <bit>
#include <cstdint>

/// Sine, cosine and tangent without tables or branches: a reduction of the angle by multiples of
/// pi, subtracted in parts that keep the product exact, then a polynomial. Double results are
/// right to about 4 units in the last place, float results to about 1e-7. Angles in radians.
namespace mathdef
{

namespace fast
{

/// Adding this moves the units of a double of less than 2^51 to its lowest bit.
inline constexpr double unitsShift = 0x1.8p52;

/// Quicker than std::floor, which is a call on processors without a rounding instruction.
inline double Floor(double x)
{
    const double nearest = (x + unitsShift) - unitsShift;
    return nearest - (nearest > x ? 1.0 : 0.0);
}

/// Changes the sign of x when the lowest bit of the flag is set.
inline double FlipSign(double x, std::uint64_t flag)
{
    return std::bit_cast<double>(std::bit_cast<std::uint64_t>(x) ^ (flag << 63));
}

/// The low bits of a whole number.
inline std::uint64_t Bits(double whole)
{
    return std::bit_cast<std::uint64_t>(whole + unitsShift);
}

inline double SubtractPis(double x, double count)
{
    return x - count * 3.141592651605606 - count * 1.9841871548575973e-09 - count * 4.5034835412693156e-18 -
           count * 7.0431197303664e-27;
}

inline double SubtractHalfPis(double x, double count)
{
    return x - count * 1.570796325802803 - count * 9.920935774287987e-10 - count * 2.2517417706346578e-18 -
           count * 3.5215598651832e-27;
}

/// coefficients[0] + s * (coefficients[1] + s * (...))
template <int count>
double Polynomial(double s, const double (&coefficients)[count])
{
    double sum = coefficients[count - 1];
    for (int i = count - 2; i >= 0; --i)
        sum = coefficients[i] + s * sum;
    return sum;
}

/// For an angle within a quarter turn of 0.
inline double ReducedSin(double d)
{
    constexpr double coefficients[] = {-0.16666666666666666,   0.00833333333333333,     -0.00019841269841269616,
                                       2.7557319223919875e-06, -2.5052108376350205e-08, 1.605904306056645e-10,
                                       -7.647122191181588e-13, 2.810099727108632e-15,   -7.972559550090379e-18};
    const double s = d * d;
    return Polynomial(s, coefficients) * s * d + d;
}

/// For an angle within an eighth of a turn of 0.
inline double ReducedTan(double d)
{
    constexpr double coefficients[] = {0.333333333333335,      0.13333333333312594,    0.05396825397812984,
                                       0.02186948828538464,    0.008863239443624016,   0.003592087438369066,
                                       0.0014561278892281243,  0.0005885051687435872,  0.00024488493187933185,
                                       8.096745182801592e-05,  7.147075040842427e-05,  -3.050330144339465e-05,
                                       5.2338808191589986e-05, -2.595197915859247e-05, 1.0141971851108337e-05};
    const double s = d * d;
    return Polynomial(s, coefficients) * s * d + d;
}

} // namespace fast

inline double FastSin(double x)
{
    const double halfTurns = fast::Floor(x * 0.3183098861837907 + 0.5);
    return fast::ReducedSin(fast::FlipSign(fast::SubtractPis(x, halfTurns), fast::Bits(halfTurns)));
}

inline double FastCos(double x)
{
    const double quarterTurns = 2 * fast::Floor(x * 0.3183098861837907) + 1;
    return fast::ReducedSin(fast::FlipSign(fast::SubtractHalfPis(x, quarterTurns), ~fast::Bits(quarterTurns) >> 1));
}

inline double FastTan(double x)
{
    const double quarterTurns = fast::Floor(x * 0.6366197723675814 + 0.5);
    const std::uint64_t odd = fast::Bits(quarterTurns) & 1;
    const double tangent = fast::ReducedTan(fast::FlipSign(fast::SubtractHalfPis(x, quarterTurns), odd));
    return odd ? 1 / tangent : tangent;
}

inline void FastSinCos(double x, double& sine, double& cosine)
{
    sine = FastSin(x);
    cosine = FastCos(x);
}

/// Sines and cosines of four angles.
inline void FastSinCos4(__m128 x, __m128& sines, __m128& cosines)
{
    const __m128 signBit = _mm_set1_ps(-0.0f);
    const __m128i two = _mm_set1_epi32(2);
    const __m128i four = _mm_set1_epi32(4);
    const __m128 inputSign = _mm_and_ps(x, signBit);
    x = _mm_andnot_ps(signBit, x);

    // The octant, rounded up to an even one.
    __m128i octant = _mm_cvttps_epi32(_mm_mul_ps(x, _mm_set1_ps(1.27323954473516f)));
    octant = _mm_and_si128(_mm_add_epi32(octant, _mm_set1_epi32(1)), _mm_set1_epi32(~1));
    const __m128 y = _mm_cvtepi32_ps(octant);
    const __m128 sineSign = _mm_xor_ps(inputSign, _mm_castsi128_ps(_mm_slli_epi32(_mm_and_si128(octant, four), 29)));
    const __m128 cosineSign = _mm_castsi128_ps(_mm_slli_epi32(_mm_andnot_si128(_mm_sub_epi32(octant, two), four), 29));
    const __m128 straight = _mm_castsi128_ps(_mm_cmpeq_epi32(_mm_and_si128(octant, two), _mm_setzero_si128()));

    x = _mm_add_ps(x, _mm_mul_ps(y, _mm_set1_ps(-0.78515625f)));
    x = _mm_add_ps(x, _mm_mul_ps(y, _mm_set1_ps(-2.4187564849853515625e-4f)));
    x = _mm_add_ps(x, _mm_mul_ps(y, _mm_set1_ps(-3.77489497744594108e-8f)));
    const __m128 z = _mm_mul_ps(x, x);

    __m128 even = _mm_mul_ps(_mm_set1_ps(2.443315711809948e-5f), z);
    even = _mm_mul_ps(_mm_add_ps(even, _mm_set1_ps(-1.388731625493765e-3f)), z);
    even = _mm_mul_ps(_mm_mul_ps(_mm_add_ps(even, _mm_set1_ps(4.166664568298827e-2f)), z), z);
    even = _mm_add_ps(_mm_sub_ps(even, _mm_mul_ps(z, _mm_set1_ps(0.5f))), _mm_set1_ps(1));

    __m128 odd = _mm_mul_ps(_mm_set1_ps(-1.9515295891e-4f), z);
    odd = _mm_mul_ps(_mm_add_ps(odd, _mm_set1_ps(8.3321608736e-3f)), z);
    odd = _mm_mul_ps(_mm_mul_ps(_mm_add_ps(odd, _mm_set1_ps(-1.6666654611e-1f)), z), x);
    odd = _mm_add_ps(odd, x);

    const auto select = [&](const __m128& whenStraight, const __m128& otherwise)
    { return _mm_or_ps(_mm_and_ps(straight, whenStraight), _mm_andnot_ps(straight, otherwise)); };
    sines = _mm_xor_ps(select(odd, even), sineSign);
    cosines = _mm_xor_ps(select(even, odd), cosineSign);
}

inline __m128 FastSin4(__m128 x)
{
    __m128 sines, cosines;
    FastSinCos4(x, sines, cosines);
    return sines;
}

inline __m128 FastCos4(__m128 x)
{
    __m128 sines, cosines;
    FastSinCos4(x, sines, cosines);
    return cosines;
}

inline void FastSinCos(float x, float& sine, float& cosine)
{
    __m128 sines, cosines;
    FastSinCos4(_mm_set_ss(x), sines, cosines);
    sine = _mm_cvtss_f32(sines);
    cosine = _mm_cvtss_f32(cosines);
}

inline float FastSin(float x)
{
    return _mm_cvtss_f32(FastSin4(_mm_set_ss(x)));
}

inline float FastCos(float x)
{
    return _mm_cvtss_f32(FastCos4(_mm_set_ss(x)));
}

inline float FastTan(float x)
{
    float sine, cosine;
    FastSinCos(x, sine, cosine);
    return sine / cosine;
}

/// Exactly 0 at half and full turns of up to 360 degrees.
template <class T>
T SinDeg(T angle)
{
    if (angle == 180 || angle == -180 || angle == 360 || angle == -360)
        return 0;
    return static_cast<T>(FastSin(static_cast<double>(angle) * 0.017453292519943295));
}

/// Exactly 0 at the right angles of up to 270 degrees.
template <class T>
T CosDeg(T angle)
{
    if (angle == 90 || angle == -90 || angle == 270 || angle == -270)
        return 0;
    return static_cast<T>(FastCos(static_cast<double>(angle) * 0.017453292519943295));
}

} // namespace mathdef
