#pragma once

#include "mmedia/scene/appearance/kxGLReflectionTexture.h"
#include "mmedia/scene/appearance/kxGraphicObjectProperties.h"

#include <map>

namespace mmedia
{

/// Sets material, blending, point size and line style, and puts the material's texture and its
/// reflection on a texture unit each. Restore undoes only the textures.
class kxAppearanceDefaultApplier : public kxAppearanceApplierIntf
{
public:
    /// By the paths of their files.
    using TextureMapStaticData = std::map<kxstring, kxAutoPointer<kxGLReflectionTexture>>;

    void PrepareTextures(const kxGraphicObjectProperties& properties) override;
    void Apply(const kxGraphicObjectProperties& properties) override;
    void Restore(const kxGraphicObjectProperties& properties) override;

    int GetTextureUnit() const override { return 0; }
    int GetReflectionUnit() const override { return 1; }
    bool HasTexture(const kxGraphicObjectProperties& properties) const override;
    /// With a single texture unit the texture takes precedence.
    bool HasReflection(const kxGraphicObjectProperties& properties) const override;

    static void ApplyMaterial(const kxMaterial& material);
    /// False when the context has no constant blend colour.
    static bool SetBlendColor(float red, float green, float blue, float alpha);
    static void EnableTextureUnit(int unit, const kxTextureAppearance& texture, bool isReflection);
    static void DisableTextureUnit(int unit, const kxTextureAppearance& texture, bool isReflection);
    /// Reads the files, unless they have been read and are still there.
    static void CacheTexture(const kxTextureAppearance& texture);
    /// The calling thread's.
    static TextureMapStaticData& GetTextureMap();
    /// Whether the current context has several texture units.
    static bool LoadActiveTexture();
};

} // namespace mmedia
