#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/toolparts/solids/kxSolidExtractor.h"

#include <vector>

namespace cadcam
{

/// A prism: closed profiles in a local XY plane, swept along a local vector.
template <class T>
class kxExtrudedSolidDefinition : public kxSolidKind<kxExtrudedSolidDefinition<T>, T>
{
public:
    static constexpr SolidKind kind = SolidKind::Extruded;

    template <class Geometry>
    struct ProfileData
    {
        std::vector<Geometry> profiles;
        T planeOffset = 0; ///< local Z of the profiles
        /// The tool axis that local Z becomes. Local (x, y, z) is the tool's (z, x, y) for X, (x, z, y) for Y and
        /// (x, y, z) for Z. With any other direction the solid has no box.
        kx3dPoint<T> direction{0, 1, 0};
    };
    using ContourData = ProfileData<kx2dContour<T>>;
    using PolyLineData = ProfileData<kx2dPolyLine<T>>;
    using Contours = std::vector<kx2dContour<T>>;

    explicit kxExtrudedSolidDefinition(measures::Units units);
    kxExtrudedSolidDefinition(const ContourData& contours, const kx3dPoint<T>& extrusion, measures::Units units);
    kxExtrudedSolidDefinition(const PolyLineData& polyLines, const kx3dPoint<T>& extrusion, measures::Units units);
    kxExtrudedSolidDefinition(const kxExtrudedSolidDefinition&) = default;
    kxExtrudedSolidDefinition& operator=(const kxExtrudedSolidDefinition& other);

    /// Mends gaps up to the tolerance and closes open contours by a line. kxException when one stays open.
    static kxExtrudedSolidDefinition CreateFromContours(const Contours& contours, T gapTolerance,
                                                        const kx3dPoint<T>& extrusion, T planeOffset,
                                                        const kx3dPoint<T>& direction, measures::Units units);
    static kxExtrudedSolidDefinition CreateFromContours(const Contours& contours, T gapTolerance,
                                                        const kx3dPoint<T>& extrusion, T planeOffset,
                                                        measures::Units units);
    static kxExtrudedSolidDefinition CreateFromContours(const Contours& contours, T gapTolerance, T depth,
                                                        T planeOffset, measures::Units units);

    /// Units, contours and extrusion vector, exactly; neither plane offset nor direction.
    bool operator==(const kxExtrudedSolidDefinition& other) const;

    /// Derives the polylines, leaving out those that enclose nothing.
    void SetContourData(const ContourData& contours);
    /// Derives the contours; checks nothing.
    void SetPolyLineData(const PolyLineData& polyLines);
    const ContourData& GetProfileData() const { return m_contours; }
    const PolyLineData& GetPolyLineProfileData() const { return m_polyLines; }

    /// The extrusion vector.
    const kx3dPoint<T>& Get3dPointMember() const { return m_extrusion; }
    void Set3dPointMember(const kx3dPoint<T>& extrusion) { m_extrusion = extrusion; }

    /// Of all contours, in their plane.
    kx2dBoundingBox<T> GetProfilesBoundingBox() const;
    kx3dBoundingBox<T>& GetBoundingBox(kx3dBoundingBox<T>& box) const override;

private:
    void Scale(measures::Units units, const double& factor) override;

    ContourData m_contours;
    PolyLineData m_polyLines;
    kx3dPoint<T> m_extrusion;
};

template <class T>
using kxExtrudedSolidExtractor = kxSolidExtractor<kxExtrudedSolidDefinition, T>;

extern template class kxExtrudedSolidDefinition<float>;
extern template class kxExtrudedSolidDefinition<double>;

} // namespace cadcam
