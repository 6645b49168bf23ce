#pragma once

#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/toolparts/kxToolPartDefinition.h"
#include "cadcam/tools/ToolClasses.h"

#include <vector>

namespace cadcam
{

/// A revolved tool as four profiles, one for each part where it stands in the tool: x is the radius, y the height above
/// the tip. They are complete when it is built, and only read afterwards. The tool must outlive it.
///
/// The profile tolerance is an offset INWARDS; a part that it leaves nothing of is empty, as is an arbor or holder that
/// isn't revolved. The approximation tolerance is how far chords may be from the arcs of a part that is offset.
template <class T>
class kxRevolvedToolApproximation
{
public:
    using Contour = kx2dContour<T>;

    kxRevolvedToolApproximation(const kxRevolvedToolApproximation&) = delete;
    kxRevolvedToolApproximation& operator=(const kxRevolvedToolApproximation&) = delete;
    virtual ~kxRevolvedToolApproximation() = default;

    virtual const kxRevolvedTool* GetTool() const = 0;

    /// These two need not reach the axis at their ends.
    const Contour& GetCuttingContour() const { return m_contours[CUTTING_PART]; }
    const Contour& GetNonCuttingContour() const { return m_contours[NON_CUTTING_PART]; }
    const Contour& GetArborContour() const { return m_contours[ARBOR_PART]; }
    const Contour& GetHolderContour() const { return m_contours[HOLDER_PART]; }

    /// By how much these parts are lifted, of whatever kind they are.
    T GetArborBase() const { return m_arborBase; }
    T GetHolderBase() const { return m_holderBase; }

    /// The selected parts as one normed profile. kxcadcamException 2179 when they can't be joined.
    /// With perPart each is first lowered by the top of those below it.
    Contour& GetProfileContour(Contour& result, const ToolPartSelection& parts, bool perPart) const;
    kx2dPolyLine<T>& GetProfilePolyline(kx2dPolyLine<T>& result, const ToolPartSelection& parts, T tolerance) const;
    /// The selected parts as bodies with a normed profile each: one, unless some can't be joined, such as a sleeve
    /// round a shank.
    virtual std::vector<Contour> GetBodies(const ToolPartSelection& parts) const;
    /// Joins the selected parts to the target.
    void AddContours(Contour& target, const ToolPartSelection& parts) const;

protected:
    /// Makes the profiles of the arbor and the holder. A derived class makes the other two.
    kxRevolvedToolApproximation(const kxRevolvedTool& tool, T approximationTolerance, T profileTolerance);

    /// Offset, in the tool's units, and lifted by the height.
    Contour GetPartProfile(const kxToolPartDefinition<double>& part, T height) const;
    static void JoinContour(Contour& target, const Contour& source);
    /// Joins it to the last body, or makes it the next one. Does nothing for an empty contour.
    static void AddBody(std::vector<Contour>& bodies, const Contour& contour);
    T GetProfileTolerance() const { return m_profileTolerance; }

    ToolParts<Contour> m_contours;

private:
    /// False where they can't be joined, and nothing changes.
    static bool TryJoin(Contour& target, const Contour& source);

    measures::Units m_units;
    T m_approximationTolerance;
    T m_profileTolerance;
    T m_arborBase;
    T m_holderBase;
};

extern template class kxRevolvedToolApproximation<double>;

} // namespace cadcam
