#pragma once

#include "cadcam/moves/annotations/kxMoveReport.h"
#include "misc/math/kxTVector2.h"

#include <array>

/// What the reader and the writer of the machining model's values both name.

class kxExtendedMoveAttribute;

namespace cadcam
{

class kx3axMove;
class kx5axMove;
class kx6axMove;
class kxCNCMove;
class kxCoordinateFrame3d;
class kxKnotVectorsUV;
class kxTPAttributeDeclarations;
class kxTPHelixFit;
class kxTPLink;
class kxTPPass;
class kxTPPolyLineFit;
class kxTPSection;
class kxTPSectionFit;
class kxTPSlice;
class kxTool;
class kxToolPath;
class kxToolRecord;
template <class Declarations>
class kxTPGenericAttributes;
template <class T>
class kxValueMatrix;

/// A point with a weight, for example.
using FourDoubles = std::array<double, 4>;

struct FourFlags
{
    bool first = false;
    bool second = false;
    bool third = false;
    bool fourth = false;
};

} // namespace cadcam
