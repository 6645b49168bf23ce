/*
 * Looks up the message for an error id in one table and builds the exceptions from it. Every
 * constructor with a list of bits ends in SetMessageBits, which makes the first bit the error
 * itself and stores the rest as further bits.
 */
#include "kxOrvexCollisionChecker/kxOrvexCollisionCheckException.h"

namespace
{

using enum kxOrvexCollisionCheckException::errorIDD;

constexpr misc::kxCodedMessage messages[] = {
    {unknownException, L"Unknown exception "},
    {invalidCollisionPair, L"Invalid collision pair"},
    {objectNotAvailable, L"Object not available to the collision checking engine"},
    {visitingAbstractClass, L"Visiting abstract class not allowed"},
    {cannotCreateCollisionObject, L"Could not create collision object from"},
    {objectDoesNotExist, L"Specified object does not exist"},
    {toleranceLargerThanTool, L"Profile tolerance larger than toolRadius"},
    {interpolationNotSupported, L"Interpolation not supported for the given checker"},
    {noCollisionPair, L"No collision pair defined for the given objects"},
    {inactivePair, L"Can not retrieve distance for inactive object pair"}};

} // namespace

kxOrvexCollisionCheckException::kxOrvexCollisionCheckException(errorIDD id, const misc::kxException* previous)
    : kxTypedException(id, misc::FindCodedMessage(messages, id, {}), previous)
{
}

kxOrvexCollisionCheckException::kxOrvexCollisionCheckException(const std::vector<MessageBit>& bits,
                                                               const misc::kxException* previous)
    : kxTypedException(0, misc::kxstring(), previous)
{
    // Replaces the code 0 and the empty text given to the base, which stay when the list is empty.
    SetMessageBits(bits);
}

void kxOrvexCollisionCheckException::GetCodeMessage(errorIDD id, misc::kxstring& message)
{
    // The current text is also the fallback for an id that the table lacks.
    message = misc::FindCodedMessage(messages, id, message);
}

void kxOrvexCollisionCheckException::SetMessageBits(const std::vector<MessageBit>& bits)
{
    // Without this, front() and begin() + 1 would be undefined for an empty list.
    if (bits.empty())
        return;
    SetErrorCode(bits.front().first);
    SetMessage(bits.front().second);
    // Inserted at the front, in their given order, ahead of bits that are already there.
    GetMessageBits().insert(GetMessageBits().begin(), bits.begin() + 1, bits.end());
}

kxCollisionCheckFormatException::kxCollisionCheckFormatException(errorIDD id, const misc::kxstring& detail,
                                                                 const misc::kxException* previous)
    : kxTypedException(unknownException, previous)
{
    misc::kxstring message;
    GetCodeMessage(id, message);
    // The unknownException handed to the base is a placeholder that the first bit overwrites; the
    // detail follows with code 0.
    SetMessageBits({{id, message}, {0, detail}});
}
