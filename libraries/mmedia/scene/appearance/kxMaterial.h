#pragma once

#include "misc/files/kxFileName.h"
#include "mmedia/scene/SceneTypes.h"
#include "mmedia/scene/support/kxRangedFloat.h"

namespace mmedia
{

/// A picture on a surface and how it lies there.
class kxTextureAppearance
{
public:
    kxTextureAppearance() = default;
    /// The intensity isn't checked here.
    kxTextureAppearance(float scaleS, float scaleT, float offsetS, float offsetT, float rotation, float intensity,
                        const misc::kxFileName& fileName, const kxstring& name);

    /// Within tolerances, and without the name.
    bool operator==(const kxTextureAppearance& other) const;

    float GetScaleS() const { return m_scaleS; }
    float GetScaleT() const { return m_scaleT; }
    float GetOffsetS() const { return m_offsetS; }
    float GetOffsetT() const { return m_offsetT; }
    /// In degrees.
    float GetRotation() const { return m_rotation; }
    /// From 0, which switches the picture off, to 1.
    float GetIntensity() const { return m_intensity.Value; }
    /// A bitmap, or any file in a folder with the six faces of a cube.
    const misc::kxFileName& GetFileName() const { return m_fileName; }
    const kxstring& GetName() const { return m_name; }

    void SetScaleS(float scale) { m_scaleS = scale; }
    void SetScaleT(float scale) { m_scaleT = scale; }
    void SetOffsetS(float offset) { m_offsetS = offset; }
    void SetOffsetT(float offset) { m_offsetT = offset; }
    void SetRotation(float rotation) { m_rotation = rotation; }
    void SetIntensity(float intensity) { m_intensity.Set(intensity); }
    void SetFileName(const misc::kxFileName& fileName) { m_fileName = fileName; }
    void SetName(const kxstring& name) { m_name = name; }

private:
    float m_scaleS = 1;
    float m_scaleT = 1;
    float m_offsetS = 0;
    float m_offsetT = 0;
    float m_rotation = 0;
    kxRangedFloat m_intensity;
    misc::kxFileName m_fileName;
    kxstring m_name;
};

/// What a surface looks like. The ranged values lie in [0, 1], else misc::kxRangeException. The
/// default applier shows the diffuse colour, the transparency, both pictures and the lighting flag.
struct kxMaterial
{
    kxRangedFloat AmbientIntensity{0, 1, 0.2f};
    RgbColor DiffuseColor{0.8f, 0.8f, 0.8f};
    RgbColor EmissiveColor{};
    kxRangedFloat Shininess{0, 1, 0.2f};
    RgbColor SpecularColor{1, 1, 1};
    kxRangedFloat Transparency;
    kxTextureAppearance Texture;
    kxTextureAppearance Reflection;
    bool TwoSidedLighting = false;

    kxMaterial() = default;
    kxMaterial(float ambientIntensity, const RgbColor& diffuse, const RgbColor& emissive, float shininess,
               const RgbColor& specular, float transparency, float reflectionIntensity,
               const misc::kxFileName& reflectionFile);

    /// Within 1e-6.
    bool operator==(const kxMaterial& other) const;

    void SetAmbientIntensity(float intensity) { AmbientIntensity.Set(intensity); }
    void SetDiffuseColor(const RgbColor& color) { DiffuseColor = color; }
    void SetEmissiveColor(const RgbColor& color) { EmissiveColor = color; }
    void SetShininess(float shininess) { Shininess.Set(shininess); }
    void SetSpecularColor(const RgbColor& color) { SpecularColor = color; }
    void SetTransparency(float transparency) { Transparency.Set(transparency); }

    const kxTextureAppearance& GetTexture() const { return Texture; }
    kxTextureAppearance& GetTexture() { return Texture; }
    const kxTextureAppearance& GetReflection() const { return Reflection; }
    kxTextureAppearance& GetReflection() { return Reflection; }
    void SetTextureFileName(const misc::kxFileName& fileName) { Texture.SetFileName(fileName); }
    void SetReflectionIntensity(float intensity) { Reflection.SetIntensity(intensity); }

    bool IsTwoSidedLighting() const { return TwoSidedLighting; }
    void SetTwoSidedLighting(bool isTwoSided) { TwoSidedLighting = isTwoSided; }
};

} // namespace mmedia
