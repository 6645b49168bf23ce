/*
 * Lists geometry types for the preprocessor, so that a source file can write an explicit
 * instantiation once, as a macro of one type, and have it repeated for each type in a list.
 */
#pragma once

#include "cadcam/geometry/plane/kx2dArc.h"
#include "cadcam/geometry/plane/kx2dContour.h"
#include "cadcam/geometry/plane/kx2dPoint.h"
#include "cadcam/geometry/plane/kx2dPolyLine.h"
#include "cadcam/geometry/space/kx3dArc.h"
#include "cadcam/geometry/space/kx3dContour.h"
#include "cadcam/geometry/space/kx3dPoint.h"
#include "cadcam/geometry/space/kx3dPolyLine.h"

/// Runs a macro for the geometries that an operation on any geometry is instantiated for.
#define KX_FOR_EACH_CHAIN_OF(macro, T)                                                                                 \
    macro(kx2dPolyLine<T>) macro(kx2dContour<T>) macro(kx3dPolyLine<T>) macro(kx3dContour<T>)
#define KX_FOR_EACH_CURVE_OF(macro, T) macro(kx2dLine<T>) macro(kx2dArc<T>) macro(kx3dLine<T>) macro(kx3dArc<T>)
#define KX_FOR_EACH_CHAIN(macro) KX_FOR_EACH_CHAIN_OF(macro, float) KX_FOR_EACH_CHAIN_OF(macro, double)
#define KX_FOR_EACH_CURVE(macro) KX_FOR_EACH_CURVE_OF(macro, float) KX_FOR_EACH_CURVE_OF(macro, double)
// Expands the macro 20 times: for 8 chains, 8 curves and the 4 base types, for calls where only
// the base is known. Nothing is put between the expansions, so the macro has to bring its own
// semicolon.
#define KX_FOR_EACH_KIND(macro)                                                                                        \
    KX_FOR_EACH_CHAIN(macro)                                                                                           \
    KX_FOR_EACH_CURVE(macro)                                                                                           \
    macro(kx2dGeometry<float>) macro(kx2dGeometry<double>) macro(kx3dGeometry<float>) macro(kx3dGeometry<double>)
