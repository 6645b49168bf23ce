#pragma once

#include "cadcam/moves/attributes/kxTPGenericAttributes.h"
#include "cadcam/moves/toolpath/kxTPSectionFit.h"

namespace cadcam
{

class kxTPContour;
class kxTPLink;
class kxTPSection;

class kxTPSVisitor
{
public:
    virtual ~kxTPSVisitor() = default;

    virtual void Visit(const kxTPLink& link) = 0;
    virtual void Visit(const kxTPContour& contour) = 0;
    /// For a section of a class of its own.
    virtual void Visit(const kxTPSection&) { throw kxcadcamException(kxcadcamException::unknownSectionType); }
};

/// One stretch of a toolpath, a cut or the way between two cuts: fits of moves, and attributes.
class kxTPSection : public MoveCollection<kxTPSectionFit>, public kxExtendedAttributeSet
{
public:
    class kxSectionFitInfoGetter;
    class kxTpSectionFitDeepCopy;

    explicit kxTPSection(const AttributeMap& attributes = {}) : kxExtendedAttributeSet(attributes) {}

    virtual void AcceptVisitor(kxTPSVisitor& visitor) const = 0;

    /// Lets the section end with a polyline fit, so that a move at its end never joins a helix.
    void EnsureContainerForInsert() override;

    /// Replaces fits and attributes by copies that share nothing with the source's.
    void DeepCopy(const kxTPSection& source);

    /// Same class, link kind, attributes and fits.
    bool operator==(const kxTPSection& other) const;
};

/// A section that cuts.
class kxTPContour : public kxTPSection
{
public:
    using kxTPSection::kxTPSection;

    void AcceptVisitor(kxTPSVisitor& visitor) const override { visitor.Visit(*this); }
};

/// A section that leads to a cut or away from it. What its kind means is up to the host.
class kxTPLink : public kxTPSection
{
public:
    static constexpr std::uint32_t defaultKind = 2;

    using kxTPSection::kxTPSection;

    void AcceptVisitor(kxTPSVisitor& visitor) const override { visitor.Visit(*this); }

    std::uint32_t GetLinkKind() const { return m_kind; }
    void SetLinkKind(std::uint32_t kind) { m_kind = kind; }

private:
    std::uint32_t m_kind = defaultKind;
};

struct SectionInfo
{
    bool isLink = true;
    std::uint32_t linkKind = 0; ///< 0 for a contour

    bool operator==(const SectionInfo&) const = default;
};

class kxSectionInfoGetter : public kxTPSVisitor
{
public:
    using kxTPSVisitor::Visit;
    void Visit(const kxTPLink& link) override { info = {true, link.GetLinkKind()}; }
    void Visit(const kxTPContour&) override { info.isLink = false; }

    SectionInfo info;
};

SectionInfo GetSectionInfo(const kxTPSection& section);

} // namespace cadcam
