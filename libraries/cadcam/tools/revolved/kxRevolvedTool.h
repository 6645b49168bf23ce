#pragma once

#include "cadcam/tools/kxMountedTool.h"

namespace cadcam
{

/// A tool that turns about its axis.
class kxRevolvedTool : public kxMountedTool
{
public:
    virtual double GetDiameter() const = 0;

    using kxMountedTool::AcceptVisitor;
    void AcceptVisitor(kxToolBranchVisitor& visitor) const override { visitor.Visit(*this); }

    /// Both check the profile of a revolved part; parts of other kinds pass.
    virtual void ValidateHolder(const Holder& holder) const;
    virtual void ValidateArbor(const Arbor& arbor) const;

protected:
    /// An invalid part throws cannotConstructRevolvedTool with its error as the cause.
    kxRevolvedTool(const Holder& holder, const Arbor& arbor, measures::Units units);
};

} // namespace cadcam
