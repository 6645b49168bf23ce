#pragma once

#include "mmedia/scene/SceneTypes.h"

namespace mmedia
{

/// What a scene's owner draws beside the objects, and how its view behaves. Changing a setting
/// draws nothing.
class kxSceneSettings
{
public:
    /// Of the scale bar and the grid. Any other value means millimetres.
    static constexpr std::uint32_t unknown = 0; ///< then they write numbers alone
    static constexpr std::uint32_t millimetres = 1;
    static constexpr std::uint32_t inches = 2;

    /// In degrees, for the meshes that are compiled from now on.
    double GetSmoothAngle() const { return m_smoothAngle; }
    void SetSmoothAngle(double angle) { m_smoothAngle = angle; }
    std::uint32_t GetMeasurementUnit() const { return m_measurementUnit; }
    void SetMeasurementUnit(std::uint32_t unit) { m_measurementUnit = unit; }
    /// Of grid, scale bar, view cube and selection frame.
    const RgbColor& GetOverlayColor() const { return m_overlayColor; }
    void SetOverlayColor(const RgbColor& color) { m_overlayColor = color; }

    bool IsCoordinateCrossShown() const { return m_isCoordinateCrossShown; }
    void ShowCoordinateCross(bool isShown) { m_isCoordinateCrossShown = isShown; }
    CrossPosition GetCoordinateCrossPosition() const { return m_coordinateCrossPosition; }
    void SetCoordinateCrossPosition(CrossPosition position) { m_coordinateCrossPosition = position; }
    /// It is a part of the coordinate cross.
    bool IsViewCubeShown() const { return m_isViewCubeShown; }
    void ShowViewCube(bool isShown) { m_isViewCubeShown = isShown; }
    bool AreOriginMarkersShown() const { return m_areOriginMarkersShown; }
    void ShowOriginMarkers(bool areShown) { m_areOriginMarkersShown = areShown; }

    /// The grid takes the place of the scale bar.
    bool IsScaleBarShown() const { return m_isScaleBarShown; }
    void ShowScaleBar(bool isShown) { m_isScaleBarShown = isShown; }
    CrossPosition GetScaleBarPosition() const { return m_scaleBarPosition; }
    void SetScaleBarPosition(CrossPosition position) { m_scaleBarPosition = position; }
    bool IsMeasurementGridShown() const { return m_isMeasurementGridShown; }
    void ShowMeasurementGrid(bool isShown) { m_isMeasurementGridShown = isShown; }
    /// Otherwise the lines are a fraction of the viewport's shorter side apart.
    bool IsGridAutoSpacing() const { return m_isGridAutoSpacing; }
    void SetGridAutoSpacing(bool isAutomatic) { m_isGridAutoSpacing = isAutomatic; }
    double GetGridSpacingFraction() const { return m_gridSpacingFraction; }
    void SetGridSpacingFraction(double fraction) { m_gridSpacingFraction = fraction; }

    /// Messages are shown either way.
    bool AreOverlayPanelsShown() const { return m_areOverlayPanelsShown; }
    void ShowOverlayPanels(bool areShown) { m_areOverlayPanelsShown = areShown; }
    /// A widget of the client's, which the panels keep clear of.
    bool IsExtraCornerShown() const { return m_isExtraCornerShown; }
    void ShowExtraCorner(bool isShown) { m_isExtraCornerShown = isShown; }
    CrossPosition GetExtraCornerPosition() const { return m_extraCornerPosition; }
    void SetExtraCornerPosition(CrossPosition position) { m_extraCornerPosition = position; }

    bool IsHorizonLocked() const { return m_isHorizonLocked; }
    void SetHorizonLocked(bool isLocked) { m_isHorizonLocked = isLocked; }
    /// Then every rotation is one step, in degrees, about the up axis.
    bool IsContinuousRotation() const { return m_isContinuousRotation; }
    void SetContinuousRotation(bool isOn) { m_isContinuousRotation = isOn; }
    double GetRotationStep() const { return m_rotationStep; }
    void SetRotationStep(double step) { m_rotationStep = step; }

    /// Both are free for clients.
    CrossPosition GetSparePosition() const { return m_sparePosition; }
    void SetSparePosition(CrossPosition position) { m_sparePosition = position; }
    const std::uint32_t& GetSpareSetting() const { return m_spareSetting; }
    void SetSpareSetting(std::uint32_t value) { m_spareSetting = value; }

private:
    double m_smoothAngle = 20;
    std::uint32_t m_measurementUnit = millimetres;
    RgbColor m_overlayColor{};
    bool m_isCoordinateCrossShown = true;
    CrossPosition m_coordinateCrossPosition = CrossPosition::BottomLeft;
    bool m_isViewCubeShown = true;
    bool m_areOriginMarkersShown = true;
    bool m_isScaleBarShown = true;
    CrossPosition m_scaleBarPosition = CrossPosition::BottomLeft;
    bool m_isMeasurementGridShown = false;
    bool m_isGridAutoSpacing = true;
    double m_gridSpacingFraction = 0.06;
    bool m_areOverlayPanelsShown = true;
    bool m_isExtraCornerShown = false;
    CrossPosition m_extraCornerPosition = CrossPosition::TopRight;
    bool m_isHorizonLocked = false;
    bool m_isContinuousRotation = false;
    double m_rotationStep = 0;
    CrossPosition m_sparePosition = CrossPosition::TopRight;
    std::uint32_t m_spareSetting = 0;
};

} // namespace mmedia
