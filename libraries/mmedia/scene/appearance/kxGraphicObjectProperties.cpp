/*
 * Compares, resets and equips the appearance of a graphic object, and sees to it that there is an
 * applier, which GetAppearanceApplier dereferences without a test.
 */
#include "mmedia/scene/appearance/kxGraphicObjectProperties.h"

#include "mmedia/scene/appearance/kxAppearanceDefaultApplier.h"

namespace mmedia
{

bool kxGraphicObjectProperties::operator==(const kxGraphicObjectProperties& other) const
{
    // Sizes and the stipple are compared exactly, the material by its own operator.
    return m_pointSize == other.m_pointSize && m_lineWidth == other.m_lineWidth &&
           m_lineStippleFactor == other.m_lineStippleFactor && m_lineStipplePattern == other.m_lineStipplePattern &&
           AreAlike(m_color, other.m_color) && m_axesVisible == other.m_axesVisible && m_material == other.m_material &&
           m_axisLabels == other.m_axisLabels && m_faceOrientationVisible == other.m_faceOrientationVisible;
}

void kxGraphicObjectProperties::SetDefaults()
{
    // The constructor gives defaults an applier of its own, which must be replaced before the
    // assignment copies it over this one's.
    kxGraphicObjectProperties defaults;
    defaults.m_applier = m_applier;
    *this = defaults;
}

void kxGraphicObjectProperties::SetAppearanceApplier(const kxAutoPointer<kxAppearanceApplierIntf>& applier)
{
    if (applier)
        m_applier = applier;
    else
        ResetAppearanceApplier();
}

void kxGraphicObjectProperties::ResetAppearanceApplier()
{
    m_applier = kxAutoPointer<kxAppearanceApplierIntf>(new kxAppearanceDefaultApplier);
}

} // namespace mmedia
