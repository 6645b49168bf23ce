/*
 * Keeps the parameters of one light and guards those that only a spot has. Direction and cutoff
 * are private and pass through CheckSpotOn on every access from outside, so SpotOn has to be set
 * before them. Switching the spot off only hides the two values; they are there again once it is
 * switched on.
 */
#include "mmedia/scene/view/kxOpenGLLight.h"

#include <algorithm>

namespace mmedia
{

kxOpenGLLight::kxOpenGLLight(const RgbColor& ambient, const RgbColor& diffuse, const RgbColor& specular,
                             const Point3d& position, float w, const Point3d& spotDirection, float spotExponent,
                             bool spotOn, float spotCutoff, float constantAttenuation, float linearAttenuation,
                             float quadraticAttenuation)
    : Ambient(ambient), Diffuse(diffuse), Specular(specular), Position{position.x, position.y, position.z, w},
      SpotOn(spotOn), ConstantAttenuation(constantAttenuation), LinearAttenuation(linearAttenuation),
      QuadraticAttenuation(quadraticAttenuation)
{
    // SpotOn already has its value from the initialiser list, without which both setters would
    // throw. A light that is no spot keeps the default direction and cutoff and ignores the
    // arguments.
    if (spotOn)
    {
        SetSpotDirection(spotDirection);
        SetSpotCutoff(spotCutoff);
    }
    // The exponent is public and not guarded, so it is taken over for every light.
    SpotExponent.Set(spotExponent);
}

bool kxOpenGLLight::operator==(const kxOpenGLLight& other) const
{
    // The first three position values must match exactly, while w and the other numbers go through
    // AreAlike. Direction and cutoff are skipped when neither light is a spot, so leftovers from
    // an earlier spot don't make two lights differ.
    return AreAlike(Ambient, other.Ambient) && AreAlike(Diffuse, other.Diffuse) && AreAlike(Specular, other.Specular) &&
           std::equal(Position.begin(), Position.begin() + 3, other.Position.begin()) && SpotOn == other.SpotOn &&
           (!SpotOn ||
            (m_spotDirection == other.m_spotDirection && AreAlike(m_spotCutoff.Value, other.m_spotCutoff.Value))) &&
           AreAlike(Position[3], other.Position[3]) && AreAlike(SpotExponent.Value, other.SpotExponent.Value) &&
           AreAlike(ConstantAttenuation, other.ConstantAttenuation) &&
           AreAlike(LinearAttenuation, other.LinearAttenuation) &&
           AreAlike(QuadraticAttenuation, other.QuadraticAttenuation);
}

void kxOpenGLLight::CheckSpotOn() const
{
    if (!SpotOn)
        ThrowViewError(L"Spot mode is not turned on by SetSpotOn");
}

void kxOpenGLLight::SetSpotDirection(const Point3d& direction)
{
    CheckSpotOn();
    m_spotDirection = direction;
}

const Point3d& kxOpenGLLight::GetSpotDirection() const
{
    CheckSpotOn();
    return m_spotDirection;
}

void kxOpenGLLight::SetSpotCutoff(float cutoff)
{
    CheckSpotOn();
    m_spotCutoff.Set(cutoff);
}

float kxOpenGLLight::GetSpotCutoff() const
{
    CheckSpotOn();
    return m_spotCutoff.Value;
}

} // namespace mmedia
