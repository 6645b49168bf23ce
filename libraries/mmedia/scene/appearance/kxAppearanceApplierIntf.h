#pragma once

namespace mmedia
{

class kxGraphicObjectProperties;

/// Turns the properties of an object into the state of OpenGL around its drawing.
class kxAppearanceApplierIntf
{
public:
    virtual ~kxAppearanceApplierIntf() = default;

    /// Before the object is compiled or drawn directly.
    virtual void PrepareTextures(const kxGraphicObjectProperties& properties) = 0;
    /// Before and after each drawing, with the same properties.
    virtual void Apply(const kxGraphicObjectProperties& properties) = 0;
    virtual void Restore(const kxGraphicObjectProperties& properties) = 0;

    virtual int GetTextureUnit() const = 0;
    virtual int GetReflectionUnit() const = 0;
    virtual bool HasTexture(const kxGraphicObjectProperties& properties) const = 0;
    virtual bool HasReflection(const kxGraphicObjectProperties& properties) const = 0;
};

} // namespace mmedia
