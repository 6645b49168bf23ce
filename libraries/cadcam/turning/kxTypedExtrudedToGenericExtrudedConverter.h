#pragma once

#include "cadcam/tools/generic/kxGenericExtrudedTool.h"
#include "cadcam/tools/turning/kxTypedExtrudedTool.h"

namespace cadcam
{

/// Draws the insert and the holder of a typed turning tool and makes a prism of each. The shank runs up the tool axis,
/// and the side of the tip follows from the hand. The insert reaches down from the level of its face, the holder from
/// 0.005 mm below that.
class kxTypedExtrudedToGenericExtrudedConverter
{
public:
    /// The tolerance is that for gaps in the outlines; kxException when it isn't positive.
    static misc::kxAutoPointer<kxGenericExtrudedTool> Convert(const kxTypedExtrudedTool& tool, double profileTolerance);
};

/// The same for a tool that is known by its base. A generic extruded tool is copied, any other throws kxException.
class TypedToGenericExtrudedConverter : public kxToolVisitor
{
public:
    explicit TypedToGenericExtrudedConverter(double profileTolerance) : m_profileTolerance(profileTolerance) {}

    static misc::kxAutoPointer<kxGenericExtrudedTool> Convert(const kxTool& tool, double profileTolerance);

    using kxToolVisitor::Visit;
    void Visit(const kxGenericExtrudedTool& tool) override;
    void Default(const kxTool& tool) override;

    const misc::kxAutoPointer<kxGenericExtrudedTool>& GetResult() const { return m_result; }

private:
    misc::kxAutoPointer<kxGenericExtrudedTool> m_result;
    double m_profileTolerance;
};

} // namespace cadcam
