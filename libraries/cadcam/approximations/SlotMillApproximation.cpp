/*
 * Builds the disc and the neck of a slot mill from the outline that a pen draws with the profile
 * tolerance as its offset. The constructor cuts the general outline in two and completes both
 * halves. ApproximateToArbor can later replace them by a disc drawn from the tool's dimensions and
 * its arbor, for which the tool must still exist.
 */
#include "cadcam/approximations/TypedToolApproximations.h"

#include "cadcam/approximations/kxtoolapproximationException.h"
#include "cadcam/profiles/kxRevolvedProfileNormalization.h"
#include "cadcam/toolparts/solids/kxRevolvedSolidDefinition.h"

namespace cadcam
{

template <class T>
kxTypedToolApproximation<T, kxSlotMill>::kxTypedToolApproximation(const kxSlotMill* tool, T approximationTolerance,
                                                                  T profileTolerance)
    : kxRevolvedToolApproximation<T>(*tool, approximationTolerance, profileTolerance), m_tool(tool)
{
    namespace normalization = kxRevolvedProfileNormalization;
    OutlinePen pen(*tool, profileTolerance);
    DrawOutline(*tool, pen);
    kx2dContour<T>& disc = this->m_contours[CUTTING_PART];
    kx2dContour<T>& neck = this->m_contours[NON_CUTTING_PART];
    // The offset lowers the top of the disc: a cutting height of 10 and a tolerance of 0.5 put the
    // cut at 9.5.
    pen.Split(pen.GetCuttingHeight() - profileTolerance, disc, neck);
    normalization::CompleteOpenProfile(disc, normalization::profileTolerance<T>);
    normalization::CompleteOpenProfile(neck, normalization::profileTolerance<T>);
}

template <class T>
void kxTypedToolApproximation<T, kxSlotMill>::ApproximateToArbor()
{
    OutlinePen pen(*m_tool, this->GetProfileTolerance());
    const double radius = pen.GetToolRadius();
    const auto solid = m_tool->GetArbor().GetSolidIn(m_tool->GetUnits());
    const kx2dContour<double>& arbor = ExtractSolid<kxRevolvedSolidDefinition<double>>(*solid).GetProfile();
    if (arbor.GetElements().empty())
        throw kxtoolapproximationException(kxtoolapproximationException::invalidArborProfile);

    const double corner = pen.Reduce(m_tool->GetCornerRadius());
    const double top = pen.GetCuttingHeight();
    pen.Corner(radius - corner, corner, 90);
    // The centre keeps its height under the offset, hence the unreduced corner radius in it. For a
    // radius of 20, a corner of 3, an offset of 0.5 and a top of 10, the arc about (17,7) with
    // radius 2.5 ends at (17,9.5), and the next line leads up to (17,10).
    if (corner > OutlinePen::nothing)
        pen.Arc({radius - corner, top - m_tool->GetCornerRadius()}, corner, 0, 90);
    pen.LineTo({radius - corner, top});
    pen.LineTo({arbor.GetStartPoint().x, top});
    kx2dContour<T>& disc = this->m_contours[CUTTING_PART];
    kx2dContour<T>& neck = this->m_contours[NON_CUTTING_PART];
    // Split appends, so the old contours have to go first. Clearing them this late leaves them
    // intact if a step above throws.
    disc.Clear();
    neck.Clear();
    pen.Split(top, disc, neck);
}

template class kxTypedToolApproximation<double, kxSlotMill>;

} // namespace cadcam
