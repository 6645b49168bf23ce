#pragma once

#include "mmedia/scene/SceneTypes.h"
#include "mmedia/scene/support/kxRangedFloat.h"

namespace mmedia
{

/// One light as OpenGL knows it. A plain value.
class kxOpenGLLight
{
public:
    kxOpenGLLight() = default;
    kxOpenGLLight(const RgbColor& ambient, const RgbColor& diffuse, const RgbColor& specular)
        : Ambient(ambient), Diffuse(diffuse), Specular(specular)
    {
    }
    /// Direction and cutoff count only for a spot.
    kxOpenGLLight(const RgbColor& ambient, const RgbColor& diffuse, const RgbColor& specular, const Point3d& position,
                  float w, const Point3d& spotDirection, float spotExponent, bool spotOn, float spotCutoff,
                  float constantAttenuation, float linearAttenuation, float quadraticAttenuation);

    /// Whether it is attached to the camera makes no difference.
    bool operator==(const kxOpenGLLight& other) const;
    void SetDefaults() { *this = {}; }

    void SetSpotOn(bool isOn) { SpotOn = isOn; }
    /// These four throw misc::kxException unless the light is a spot. The cutoff is in degrees, at most 90.
    void SetSpotDirection(const Point3d& direction);
    const Point3d& GetSpotDirection() const;
    void SetSpotCutoff(float cutoff);
    float GetSpotCutoff() const;

    RgbColor Ambient{0.5f, 0.5f, 0.5f};
    RgbColor Diffuse{};
    RgbColor Specular{1, 1, 1};
    /// With w = 0 a direction.
    std::array<float, 4> Position{0, 0, 1, 0};
    kxRangedFloat SpotExponent{0, 128, 0};
    bool SpotOn = false;
    float ConstantAttenuation = 1;
    float LinearAttenuation = 0;
    float QuadraticAttenuation = 0;
    /// Then an arena moves it along with the eye.
    bool AttachedToCamera = true;

private:
    void CheckSpotOn() const;

    Point3d m_spotDirection{0, 0, 1};
    kxRangedFloat m_spotCutoff{0, 90, 90};
};

} // namespace mmedia
