/*
 * Builds and compares descriptions of a surface: a picture with its placement, and a material of
 * colours, ranged values and two such pictures. The picture's constructor stores its values as
 * they come, while the material's hands the ranged ones to setters that check them. Both
 * comparisons allow for small differences between numbers.
 */
#include "mmedia/scene/appearance/kxMaterial.h"

namespace mmedia
{

kxTextureAppearance::kxTextureAppearance(float scaleS, float scaleT, float offsetS, float offsetT, float rotation,
                                         float intensity, const misc::kxFileName& fileName, const kxstring& name)
    : m_scaleS(scaleS), m_scaleT(scaleT), m_offsetS(offsetS), m_offsetT(offsetT),
      m_rotation(rotation), m_intensity{0, 1, intensity}, m_fileName(fileName), m_name(name)
{
}

bool kxTextureAppearance::operator==(const kxTextureAppearance& other) const
{
    // Equality within a tolerance isn't transitive: intensities 0 and 0.000008 match, and so do
    // 0.000008 and 0.000016, but 0 and 0.000016 don't.
    constexpr double intensityTolerance = 1e-5;
    return AreAlike(m_scaleS, other.m_scaleS) && AreAlike(m_scaleT, other.m_scaleT) &&
           AreAlike(m_offsetS, other.m_offsetS) && AreAlike(m_offsetT, other.m_offsetT) &&
           AreAlike(m_rotation, other.m_rotation) &&
           std::abs(GetIntensity() - other.GetIntensity()) <= intensityTolerance && m_fileName == other.m_fileName;
}

kxMaterial::kxMaterial(float ambientIntensity, const RgbColor& diffuse, const RgbColor& emissive, float shininess,
                       const RgbColor& specular, float transparency, float reflectionIntensity,
                       const misc::kxFileName& reflectionFile)
    : DiffuseColor(diffuse), EmissiveColor(emissive), SpecularColor(specular)
{
    // The setters work on the ranges that the default initialisers in the class have set up. A
    // value outside its range throws here, so no material comes into being.
    SetAmbientIntensity(ambientIntensity);
    SetShininess(shininess);
    SetTransparency(transparency);
    SetReflectionIntensity(reflectionIntensity);
    Reflection.SetFileName(reflectionFile);
}

bool kxMaterial::operator==(const kxMaterial& other) const
{
    return AreAlike(AmbientIntensity.Value, other.AmbientIntensity.Value) &&
           AreAlike(DiffuseColor, other.DiffuseColor) && AreAlike(EmissiveColor, other.EmissiveColor) &&
           AreAlike(Shininess.Value, other.Shininess.Value) && AreAlike(SpecularColor, other.SpecularColor) &&
           AreAlike(Transparency.Value, other.Transparency.Value) && Texture == other.Texture &&
           Reflection == other.Reflection && TwoSidedLighting == other.TwoSidedLighting;
}

} // namespace mmedia
