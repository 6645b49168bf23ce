#pragma once

#include "cadcam/tools/kxTool.h"

namespace cadcam
{

/// A tool with one holder and one arbor, of which it owns copies.
class kxMountedTool : public kxTool
{
public:
    const Holder& GetHolder() const override { return m_holder; }
    const Arbor& GetArbor() const override { return m_arbor; }

    using kxTool::AcceptVisitor;
    void AcceptVisitor(kxToolVisitor& visitor) const override { visitor.Visit(*this); }

    bool operator==(const kxMountedTool& other) const;

protected:
    kxMountedTool(const Holder& holder, const Arbor& arbor, measures::Units units);
    /// With empty parts.
    explicit kxMountedTool(measures::Units units);

    /// Takes the holder and the arbor of the other, unchecked.
    void AssignParts(const kxMountedTool& other);
    void Scale(measures::Units units, const double& factor) override;

private:
    Holder m_holder;
    Arbor m_arbor;
};

} // namespace cadcam
