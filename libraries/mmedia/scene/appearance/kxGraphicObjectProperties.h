#pragma once

#include "mmedia/scene/appearance/kxAppearanceApplierIntf.h"
#include "mmedia/scene/appearance/kxMaterial.h"

namespace mmedia
{

/// How a graphic object is to look. Copies share the applier.
class kxGraphicObjectProperties
{
public:
    kxGraphicObjectProperties() { ResetAppearanceApplier(); }
    kxGraphicObjectProperties(const kxGraphicObjectProperties&) = default;
    kxGraphicObjectProperties& operator=(const kxGraphicObjectProperties&) = default;

    /// Colours within 1e-6, and without the applier.
    bool operator==(const kxGraphicObjectProperties& other) const;
    /// Keeps the applier.
    void SetDefaults();

    /// Of surfaces.
    const kxMaterial& GetMaterial() const { return m_material; }
    kxMaterial& GetMaterial() { return m_material; }
    void SetMaterial(const kxMaterial& material) { m_material = material; }

    /// Of curves and points, which aren't lit.
    const RgbColor& GetColor() const { return m_color; }
    void SetColor(const RgbColor& color) { m_color = color; }
    double GetPointSize() const { return m_pointSize; }
    void SetPointSize(double size) { m_pointSize = size; }
    double GetLineWidth() const { return m_lineWidth; }
    void SetLineWidth(double width) { m_lineWidth = width; }
    std::int32_t GetLineStippleFactor() const { return m_lineStippleFactor; }
    void SetLineStippleFactor(std::int32_t factor) { m_lineStippleFactor = factor; }
    std::int32_t GetLineStipplePattern() const { return m_lineStipplePattern; }
    void SetLineStipplePattern(std::uint16_t pattern) { m_lineStipplePattern = pattern; }

    /// A tripod at the object's frame, with three letters other than "XYZ" if they are given.
    bool IsAxesVisible() const { return m_axesVisible; }
    void SetAxesVisible(bool isVisible) { m_axesVisible = isVisible; }
    kxstring GetAxisLabels() const { return m_axisLabels; }
    void SetAxisLabels(const kxstring& labels) { m_axisLabels = labels; }

    /// The front of a mesh's triangles in green, their back in red.
    bool IsFaceOrientationVisible() const { return m_faceOrientationVisible; }
    void SetFaceOrientationVisible(bool isVisible) { m_faceOrientationVisible = isVisible; }

    kxAppearanceApplierIntf& GetAppearanceApplier() const { return *m_applier; }
    /// An empty pointer means a new default applier.
    void SetAppearanceApplier(const kxAutoPointer<kxAppearanceApplierIntf>& applier);
    void ResetAppearanceApplier();

private:
    kxMaterial m_material;
    double m_pointSize = 1;
    double m_lineWidth = 1;
    std::int32_t m_lineStippleFactor = 1;
    std::uint16_t m_lineStipplePattern = 0xFFFF;
    RgbColor m_color{1, 1, 1};
    bool m_axesVisible = false;
    bool m_faceOrientationVisible = false;
    kxstring m_axisLabels;
    kxAutoPointer<kxAppearanceApplierIntf> m_applier;
};

} // namespace mmedia
