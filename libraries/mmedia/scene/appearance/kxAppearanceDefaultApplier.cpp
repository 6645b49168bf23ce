/*
 * Translates an object's properties into fixed-function OpenGL state around its drawing.
 * PrepareTextures reads the texture files into a map of the calling thread, Apply sets blending,
 * material, sizes and texture units, and Restore takes the texture state back after the drawing.
 * Apply and Restore must see the same properties, because both decide from them whether a texture
 * matrix is pushed or popped. A file that hasn't been prepared is passed over.
 */
#include "mmedia/scene/appearance/kxAppearanceDefaultApplier.h"

#include "misc/files/kxFileSystem.h"
#include "misc/memory/ThreadData.h"
#include "mmedia/scene/OpenGL.h"

namespace mmedia
{

namespace
{

constexpr float shininess = 128;
constexpr RgbaColor white{1, 1, 1, 1};

bool IsOn(const kxTextureAppearance& texture)
{
    return texture.GetIntensity() > 0 && !texture.GetFileName().GetFullPath().empty();
}

// Leaves the unit active even when it finds nothing, and callers rely on that for the calls that
// follow.
kxGLReflectionTexture* SelectUnitAndFind(int unit, const kxTextureAppearance& texture)
{
    if (kxAppearanceDefaultApplier::LoadActiveTexture())
        glActiveTexture(GL_TEXTURE0 + unit);
    const auto& textures = kxAppearanceDefaultApplier::GetTextureMap();
    const auto found = textures.find(texture.GetFileName().GetFullPath());
    return found != textures.end() ? &*found->second : nullptr;
}

/// Without asking for the matrix mode, which a list that is being compiled can't do.
void PushTextureMatrix(const kxTextureAppearance& texture)
{
    const SavedAttributes mode(GL_TRANSFORM_BIT);
    glMatrixMode(GL_TEXTURE);
    glPushMatrix();
    glLoadIdentity();
    // OpenGL applies the last call first: a coordinate is scaled, then shifted, then rotated. With
    // scale 2 and offset 0.5, s = 0.25 becomes 1 before the rotation.
    glRotatef(texture.GetRotation(), 0, 0, 1);
    glTranslatef(texture.GetOffsetS(), texture.GetOffsetT(), 0);
    if (texture.GetScaleS() != 1 || texture.GetScaleT() != 1)
        glScalef(texture.GetScaleS(), texture.GetScaleT(), 0);
}

void PopTextureMatrix()
{
    const SavedAttributes mode(GL_TRANSFORM_BIT);
    glMatrixMode(GL_TEXTURE);
    glPopMatrix();
}

} // namespace

void kxAppearanceDefaultApplier::PrepareTextures(const kxGraphicObjectProperties& properties)
{
    CacheTexture(properties.GetMaterial().Reflection);
    CacheTexture(properties.GetMaterial().Texture);
}

void kxAppearanceDefaultApplier::Apply(const kxGraphicObjectProperties& properties)
{
    const kxMaterial& material = properties.GetMaterial();
    ApplyMaterial(material);
    glPointSize(static_cast<float>(properties.GetPointSize()));
    glLineWidth(static_cast<float>(properties.GetLineWidth()));
    glLineStipple(properties.GetLineStippleFactor(), static_cast<GLushort>(properties.GetLineStipplePattern()));

    if (HasTexture(properties))
    {
        EnableTextureUnit(GetTextureUnit(), material.Texture, false);
        // Goes to the texture unit that EnableTextureUnit has just made active; each unit has a
        // matrix stack of its own.
        PushTextureMatrix(material.Texture);
        // The texture supplies the diffuse colour.
        const RgbaColor diffuse{1, 1, 1, 1 - material.Transparency.Value};
        glMaterialfv(GL_FRONT_AND_BACK, GL_DIFFUSE, diffuse.data());
    }
    if (HasReflection(properties))
        EnableTextureUnit(GetReflectionUnit(), material.Reflection, true);
    else if (!HasTexture(properties))
        DisableTextureUnit(GetReflectionUnit(), material.Reflection, true);
    else if (LoadActiveTexture())
    {
        // Not by DisableTextureUnit, which would first switch off the texture just enabled.
        glActiveTexture(GL_TEXTURE0 + GetReflectionUnit());
        kxGLReflectionTexture::Disable(true);
    }
}

void kxAppearanceDefaultApplier::Restore(const kxGraphicObjectProperties& properties)
{
    if (HasTexture(properties))
    {
        // Selects the texture unit as well, so the pop after it reaches the stack that Apply
        // pushed on.
        DisableTextureUnit(GetTextureUnit(), properties.GetMaterial().Texture, false);
        PopTextureMatrix();
    }
    DisableTextureUnit(GetReflectionUnit(), properties.GetMaterial().Reflection, true);
}

bool kxAppearanceDefaultApplier::HasTexture(const kxGraphicObjectProperties& properties) const
{
    return IsOn(properties.GetMaterial().Texture);
}

bool kxAppearanceDefaultApplier::HasReflection(const kxGraphicObjectProperties& properties) const
{
    return IsOn(properties.GetMaterial().Reflection) && (!HasTexture(properties) || LoadActiveTexture());
}

void kxAppearanceDefaultApplier::ApplyMaterial(const kxMaterial& material)
{
    // Transparency 0.25 gives alpha 0.75. An opaque material leaves the blend state as it is.
    const auto alpha = static_cast<float>(1.0 - material.Transparency.Value);
    if (alpha < 1)
    {
        BlendBySourceAlpha();
        // The constant factor makes the transparency independent of a texture's alpha. Without it,
        // modulation lets the material's alpha reach the blending.
        if (SetBlendColor(1, 1, 1, alpha))
            glBlendFunc(GL_CONSTANT_ALPHA, GL_ONE_MINUS_CONSTANT_ALPHA);
        else
            glTexEnvi(GL_TEXTURE_ENV, GL_TEXTURE_ENV_MODE, GL_MODULATE);
    }
    if (HasGLVersion(1, 2))
    {
        glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, material.TwoSidedLighting);
        // Keeps highlights out of the texturing: the specular part is added after it instead of
        // being multiplied by the texture.
        glLightModeli(GL_LIGHT_MODEL_COLOR_CONTROL, GL_SEPARATE_SPECULAR_COLOR);
    }
    glMaterialf(GL_FRONT_AND_BACK, GL_SHININESS, shininess);
    glMaterialfv(GL_FRONT_AND_BACK, GL_SPECULAR, white.data());

    const auto [red, green, blue] = material.DiffuseColor;
    // While colour material is on, glColor4f writes the ambient and diffuse material. The mode is
    // chosen before enabling, and switched off afterwards so that later colours don't change the
    // material.
    glColorMaterial(GL_FRONT_AND_BACK, GL_AMBIENT_AND_DIFFUSE);
    glEnable(GL_COLOR_MATERIAL);
    glColor4f(red, green, blue, alpha);
    glDisable(GL_COLOR_MATERIAL);
}

bool kxAppearanceDefaultApplier::SetBlendColor(float red, float green, float blue, float alpha)
{
    if (!HasGLVersion(1, 4))
        return false;
    glBlendColor(red, green, blue, alpha);
    return true;
}

void kxAppearanceDefaultApplier::EnableTextureUnit(int unit, const kxTextureAppearance& texture, bool isReflection)
{
    if (kxGLReflectionTexture* cube = SelectUnitAndFind(unit, texture))
        cube->Enable(texture.GetIntensity(), isReflection);
}

// Disables on the unit that is active at the call first, and then on the given one if its file is
// cached. With several units the given one is active on return.
void kxAppearanceDefaultApplier::DisableTextureUnit(int unit, const kxTextureAppearance& texture, bool isReflection)
{
    kxGLReflectionTexture::Disable(isReflection);
    if (SelectUnitAndFind(unit, texture))
        kxGLReflectionTexture::Disable(isReflection);
}

void kxAppearanceDefaultApplier::CacheTexture(const kxTextureAppearance& texture)
{
    if (!IsOn(texture))
        return;
    const kxstring path = texture.GetFileName().GetFullPath();
    TextureMapStaticData& textures = GetTextureMap();
    // A cached file that still exists isn't read again, even if its content has changed. If it has
    // vanished, the entry is built anew at each call.
    if (!textures.contains(path) || !misc::kxFileSystem::FileExists(path))
        textures.insert_or_assign(path, kxAutoPointer(new kxGLReflectionTexture(path, true)));
}

kxAppearanceDefaultApplier::TextureMapStaticData& kxAppearanceDefaultApplier::GetTextureMap()
{
    return misc::GetThreadData<TextureMapStaticData>();
}

bool kxAppearanceDefaultApplier::LoadActiveTexture()
{
    return HasGLVersion(1, 3);
}

} // namespace mmedia
