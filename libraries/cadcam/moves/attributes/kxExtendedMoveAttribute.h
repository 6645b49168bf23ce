#pragma once

class kxAdditionalInfoAttribute;
class kxArcAttribute;
class kxChuckJawsStateChangeAttribute;
class kxCustomerMoveAttribute;
class kxExtendedMoveAttribute;
class kxKeepPartsAttribute;
class kxShortestPathRotationAttribute;
class kxThreadAttribute;

class kxExtendedMoveAttributeVisitor
{
public:
    virtual ~kxExtendedMoveAttributeVisitor() = default;

    virtual void Visit(const kxShortestPathRotationAttribute& attribute) = 0;
    virtual void Visit(const kxCustomerMoveAttribute& attribute) = 0;
    virtual void Visit(const kxChuckJawsStateChangeAttribute& attribute) = 0;
    virtual void Visit(const kxArcAttribute& attribute) = 0;
    virtual void Visit(const kxThreadAttribute& attribute) = 0;
    virtual void Visit(const kxAdditionalInfoAttribute& attribute) = 0;
    virtual void Visit(const kxKeepPartsAttribute& attribute) = 0;
    /// For an attribute of a class of its own.
    virtual void Visit(const kxExtendedMoveAttribute& attribute) = 0;
};

/// A further fact about a machine's move. The library stores, compares and writes it; what its
/// fields mean is up to the host. Records share their attributes. The classes are in
/// ExtendedMoveAttributes.h.
class kxExtendedMoveAttribute
{
public:
    virtual ~kxExtendedMoveAttribute() = default;

    virtual void AcceptVisitor(kxExtendedMoveAttributeVisitor& visitor) const = 0;
};
