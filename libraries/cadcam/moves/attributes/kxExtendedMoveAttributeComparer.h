#pragma once

#include "cadcam/moves/attributes/kxExtendedMoveAttribute.h"
#include "misc/memory/kxAutoPointer.h"

namespace cadcam
{

/// Whether two attributes are of one class and equal: build it from the second and let the first
/// accept it. It serves one comparison. An attribute of an unknown class throws misc::kxException.
class kxExtendedMoveAttributeComparer : public kxExtendedMoveAttributeVisitor
{
public:
    explicit kxExtendedMoveAttributeComparer(const misc::kxAutoPointer<kxExtendedMoveAttribute>& second)
        : m_second(second)
    {
    }

    void Visit(const kxShortestPathRotationAttribute& attribute) override;
    void Visit(const kxCustomerMoveAttribute& attribute) override;
    void Visit(const kxChuckJawsStateChangeAttribute& attribute) override;
    void Visit(const kxArcAttribute& attribute) override;
    void Visit(const kxThreadAttribute& attribute) override;
    void Visit(const kxAdditionalInfoAttribute& attribute) override;
    void Visit(const kxKeepPartsAttribute& attribute) override;
    void Visit(const kxExtendedMoveAttribute& attribute) override;

    const bool& GetResult() const { return m_result; }

private:
    template <class Attribute>
    void Take(const Attribute& attribute);

    bool m_result = false;
    misc::kxAutoPointer<kxExtendedMoveAttribute> m_second;
    const kxExtendedMoveAttribute* m_first = nullptr; ///< from the first visit on
};

} // namespace cadcam
