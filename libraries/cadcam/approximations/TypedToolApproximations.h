#pragma once

#include "cadcam/approximations/ToolOutlines.h"
#include "cadcam/approximations/kxRevolvedToolApproximation.h"
#include "cadcam/tools/revolved/BarrelMills.h"
#include "cadcam/tools/revolved/DrillingTools.h"
#include "cadcam/tools/revolved/MillingTools.h"

namespace cadcam
{

/// The profiles of a typed revolved tool: its outline (ToolOutlines.h), cut at the top of the cutting part.
template <class T, class Tool>
class kxTypedToolApproximation : public kxRevolvedToolApproximation<T>
{
public:
    kxTypedToolApproximation(const Tool* tool, T approximationTolerance, T profileTolerance)
        : kxRevolvedToolApproximation<T>(*tool, approximationTolerance, profileTolerance), m_tool(tool)
    {
        OutlinePen pen(*tool, profileTolerance);
        DrawOutline(*tool, pen);
        pen.Split(pen.GetCuttingHeight(), this->m_contours[CUTTING_PART], this->m_contours[NON_CUTTING_PART]);
    }

    const Tool* GetTool() const override { return m_tool; }

private:
    const Tool* m_tool;
};

/// The profiles of a slot mill. Its disc and its neck both run from axis to axis, and meet where the offset has put the
/// top of the disc.
template <class T>
class kxTypedToolApproximation<T, kxSlotMill> : public kxRevolvedToolApproximation<T>
{
public:
    kxTypedToolApproximation(const kxSlotMill* tool, T approximationTolerance, T profileTolerance);

    const kxSlotMill* GetTool() const override { return m_tool; }

    /// Replaces the two contours by a disc of full height whose top runs in to the first point of the arbor.
    /// kxcadcamException for an arbor that isn't revolved, kxtoolapproximationException for an empty one.
    void ApproximateToArbor();

private:
    const kxSlotMill* m_tool;
};

extern template class kxTypedToolApproximation<double, kxSlotMill>;

template <class T>
using kxBarrelAdvancedMillApproximation = kxTypedToolApproximation<T, kxBarrelAdvancedMill>;
template <class T>
using kxBarrelLensMillApproximation = kxTypedToolApproximation<T, kxBarrelLensMill>;
template <class T>
using kxBarrelMillApproximation = kxTypedToolApproximation<T, kxBarrelMill>;
template <class T>
using kxBarrelTangentMillApproximation = kxTypedToolApproximation<T, kxBarrelTangentMill>;
template <class T>
using kxBarrelTaperMillApproximation = kxTypedToolApproximation<T, kxBarrelTaperMill>;
template <class T>
using kxBoreBarApproximation = kxTypedToolApproximation<T, kxBoreBar>;
template <class T>
using kxBullMillApproximation = kxTypedToolApproximation<T, kxBullMill>;
template <class T>
using kxChamferMillApproximation = kxTypedToolApproximation<T, kxChamferMill>;
template <class T>
using kxCntrBoreApproximation = kxTypedToolApproximation<T, kxCntrBore>;
template <class T>
using kxConvexTipMillApproximation = kxTypedToolApproximation<T, kxConvexTipMill>;
template <class T>
using kxCSinkApproximation = kxTypedToolApproximation<T, kxCSink>;
template <class T>
using kxCtrDrillApproximation = kxTypedToolApproximation<T, kxCtrDrill>;
template <class T>
using kxDoveMillApproximation = kxTypedToolApproximation<T, kxDoveMill>;
template <class T>
using kxDrillApproximation = kxTypedToolApproximation<T, kxDrill>;
template <class T>
using kxEndMillApproximation = kxTypedToolApproximation<T, kxEndMill>;
template <class T>
using kxFaceMillApproximation = kxTypedToolApproximation<T, kxFaceMill>;
template <class T>
using kxLolMillApproximation = kxTypedToolApproximation<T, kxLolMill>;
template <class T>
using kxRadMillApproximation = kxTypedToolApproximation<T, kxRadMill>;
template <class T>
using kxReamerApproximation = kxTypedToolApproximation<T, kxReamer>;
template <class T>
using kxSlotMillApproximation = kxTypedToolApproximation<T, kxSlotMill>;
template <class T>
using kxSpherMillApproximation = kxTypedToolApproximation<T, kxSpherMill>;
template <class T>
using kxSpotDrillApproximation = kxTypedToolApproximation<T, kxSpotDrill>;
template <class T>
using kxTaperMillApproximation = kxTypedToolApproximation<T, kxTaperMill>;
template <class T>
using kxTapLHApproximation = kxTypedToolApproximation<T, kxTapLH>;
template <class T>
using kxTapRHApproximation = kxTypedToolApproximation<T, kxTapRH>;

} // namespace cadcam
