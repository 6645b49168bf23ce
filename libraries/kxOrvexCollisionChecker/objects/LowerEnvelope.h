#pragma once

#include "cadcam/geometry/space/kx3dPolyLine.h"

/// Of two profiles in the xz plane that run upwards: at each height of the first the point nearer to the axis. Beyond
/// its ends the second goes on straight. misc::kxException for one that turns down.
cadcam::kx3dPolyLine<double> GetLowerEnvelope(const cadcam::kx3dPolyLine<double>& first,
                                              const cadcam::kx3dPolyLine<double>& second);
