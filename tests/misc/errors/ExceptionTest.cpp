/*
 * Checks exceptions that carry a numeric code, a message and, where given, a pointer to the
 * exception that caused them. The plain type is tested as a chain of causes, the derived types by
 * the text they compose from a code, a detail or the offending values. Texts are compared whole,
 * so wording, indentation and number format are all fixed here.
 */
#include "misc/errors/kxMathException.h"
#include "misc/errors/kxMemoryException.h"
#include "misc/errors/kxRangeException.h"
#include "misc/errors/kxcadcamException.h"
#include "misc/errors/kxmiscException.h"

#include <gtest/gtest.h>

#include <cmath>

using misc::kxException;

TEST(Exception, TellsItsCausesTheDirectOneFirst)
{
    const kxException root(3, L"disk full");
    // A cause is handed over by address, so the chain is built from its innermost link outwards.
    const kxException cause(2, L"file not written", &root);
    const kxException top(1, L"job lost", &cause);

    // Each level adds a colon, a line break and one more space of indentation: one before the
    // second message, two before the third.
    EXPECT_EQ(top.GetFullMessage(), L"job lost:\n file not written:\n  disk full");
    // The search goes down the whole chain: code 3 belongs to root, two links below top.
    EXPECT_TRUE(top.HasErrorCode(3));
    EXPECT_FALSE(top.HasErrorCode(4));
    EXPECT_EQ(root.GetFullMessage(), L"disk full");
}

TEST(Exception, CodesFindTheirMessages)
{
    EXPECT_EQ(kxmiscException(2018).GetMessage(), L"Unexpected end of binary log stream!");
    EXPECT_EQ(kxmiscException(8006).GetMessage(), L"Value is out of range");
    EXPECT_EQ(kxmiscException(10013).GetMessage(), L"Conversion to ascii failed");
    EXPECT_EQ(kxmiscException(7102).GetMessage(), L"Unknown error.");
    EXPECT_EQ(kxcadcamException(2189).GetMessage(), L"Can't normalize null vector.");
    EXPECT_EQ(kxcadcamException(9999).GetMessage(), L"Memory requirements exceeded available memory.");
    // The fallback text contains the code itself, so the number isn't lost.
    EXPECT_EQ(kxcadcamException(2025).GetMessage(), L"cadcam error 2025.");

    // The type selects both the code and the leading text; the detail follows after a colon.
    const misc::kxMathException singular(L"no inverse", misc::kxMathException::Type::ZeroDeterminant);
    EXPECT_EQ(singular.GetErrorCode(), 7113u);
    EXPECT_EQ(singular.GetMessage(), L"Determinant is zero, cannot find matrix inverse: no inverse");
    EXPECT_EQ(misc::kxMemoryException(std::size_t(12)).GetMessage(), L"Allocation of 12 bytes failed.");
}

TEST(Exception, KeepsItsTypeWhenClonedAndRethrown)
{
    // The order is minimum, maximum, value, then a setting for the decimals: 1 prints "12.0" here,
    // while the doubles with 0 further down show six decimals.
    const misc::kxRangeException<float> original(0, 10, 12, 1);
    const auto clone = original.Clone();
    try
    {
        // The clone must throw its own derived type. A copy cut down to the base would miss the
        // handler below and leave the test as an unexpected exception.
        clone->Rethrow();
    }
    catch (const misc::kxRangeException<float>& caught)
    {
        EXPECT_EQ(caught.GetMessage(), L"Given value (12.0) is greater than allowed max value (10.0)");
        EXPECT_EQ(caught.GetValue(), 12.0f);
    }
    const kxException cause(2, L"file not written"), plain(1, L"job lost", &cause);
    EXPECT_EQ(*plain.Clone(), plain);
    EXPECT_EQ(plain.Clone()->GetFullMessage(), plain.GetFullMessage());
}

TEST(RangeException, NamesTheViolatedSide)
{
    using Range = misc::kxRangeException<double>;
    EXPECT_EQ(Range(0, 10, -1, 0).GetMessage(), L"Given value (-1.000000) is less than allowed min value (0.000000)");
    // Comparisons with NaN are false, so neither limit counts as violated and only the neutral
    // kind is left. The 5 below lies within the limits and gets that same wording.
    EXPECT_EQ(Range(0, 10, NAN, 0).GetViolation(), Range::Violation::OutOfRange);
    EXPECT_EQ(Range(0, 10, 5, 0).GetMessage(), L"Given value (5.000000) is out of range (0.000000 , 10.000000)");
    EXPECT_EQ(misc::kxIdxRangeException<std::uint64_t>(9, 12).GetMessage(),
              L"Index out of bounds. Max index accepted: 9, index given: 12.");
}
