#pragma once

#include "mmedia/debug/kxDebugGLView.h"

namespace debugTools::kxDebugGLView
{

/// For its life the colour of decorations is current. It uses the slot of SaveColor.
class DecorationColor
{
public:
    DecorationColor()
    {
        SaveColor();
        SetColorByFraction(GetDecorationOptions().colorFraction);
    }
    ~DecorationColor() { RestoreColor(); }
    DecorationColor(const DecorationColor&) = delete;
    DecorationColor& operator=(const DecorationColor&) = delete;
};

/// The running number of lines and arcs, from 1. Nothing resets it.
std::uint64_t TakeLabelNumber();

} // namespace debugTools::kxDebugGLView
