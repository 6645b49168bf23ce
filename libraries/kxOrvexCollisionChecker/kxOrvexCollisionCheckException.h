#pragma once

#include "misc/errors/kxException.h"

/// An error of the checker whose message follows from its id.
class kxOrvexCollisionCheckException : public misc::kxTypedException<kxOrvexCollisionCheckException>
{
public:
    enum errorIDD : std::uint32_t
    {
        unknownException = 1,
        invalidCollisionPair = 52,
        objectNotAvailable = 138,
        visitingAbstractClass = 177,
        cannotCreateCollisionObject = 189,
        objectDoesNotExist = 190,
        toleranceLargerThanTool = 191,
        interpolationNotSupported = 192,
        noCollisionPair = 193,
        inactivePair = 194
    };

    explicit kxOrvexCollisionCheckException(errorIDD id, const misc::kxException* previous = nullptr);
    /// The first bit gives code and message, the others stand before the causes.
    explicit kxOrvexCollisionCheckException(const std::vector<MessageBit>& bits,
                                            const misc::kxException* previous = nullptr);

protected:
    /// An unknown id leaves the message as it is.
    static void GetCodeMessage(errorIDD id, misc::kxstring& message);
    void SetMessageBits(const std::vector<MessageBit>& bits);
};

/// The same with a detail, usually the ids of the objects, as its first message bit.
class kxCollisionCheckFormatException
    : public misc::kxTypedException<kxCollisionCheckFormatException, kxOrvexCollisionCheckException>
{
public:
    kxCollisionCheckFormatException(errorIDD id, const misc::kxstring& detail,
                                    const misc::kxException* previous = nullptr);
};
