/*
 * Checks how a text is cut into tokens, with the delimiters and quotes taken either as sets of
 * characters or as whole strings, depending on the last constructor argument. Runs of delimiters
 * give no empty tokens, and a quote left open lasts to the end of the text.
 */
#include "misc/text/kxStringTokenizer.h"

#include <gmock/gmock.h>

using misc::kxstring;
using misc::kxStringTokenizer;
using testing::ElementsAre;
using testing::IsEmpty;

TEST(StringTokenizer, SplitsAtCharacters)
{
    kxStringTokenizer tokenizer(L" ;", L"\"'", true);
    tokenizer.Tokenize(L"a;; b;\"c;d\";e ");
    EXPECT_THAT(tokenizer.GetTokens(), ElementsAre(L"a", L"b", L"c;d", L"e"));
    tokenizer.Tokenize(L"say \"hello world' again");
    EXPECT_THAT(tokenizer.GetTokens(), ElementsAre(L"say", L"hello world", L"again")) << "any quote closes a passage";
    tokenizer.Tokenize(L"a \"b c");
    EXPECT_THAT(tokenizer.GetTokens(), ElementsAre(L"a", L"b c"));
    tokenizer.Tokenize(tokenizer.GetToken(1));
    EXPECT_THAT(tokenizer.GetTokens(), ElementsAre(L"b", L"c"));
    tokenizer.Tokenize(L"; ;");
    EXPECT_THAT(tokenizer.GetTokens(), IsEmpty());
}

TEST(StringTokenizer, SplitsAtAString)
{
    kxStringTokenizer tokenizer(L"::", L"**", false);
    tokenizer.Tokenize(L"a::b:c::::d");
    EXPECT_THAT(tokenizer.GetTokens(), ElementsAre(L"a", L"b:c", L"d"));
    // Quotes may open and close inside a token: b, the quoted c::d and e join to "bc::de".
    tokenizer.Tokenize(L"a::b**c::d**e::f**g::h");
    EXPECT_THAT(tokenizer.GetTokens(), ElementsAre(L"a", L"bc::de", L"fg::h"));

    // With an empty delimiter nothing is split.
    tokenizer.SetDelimiterString(L"");
    tokenizer.SetQuotes(L"");
    tokenizer.Tokenize(L"a::b");
    EXPECT_THAT(tokenizer.GetTokens(), ElementsAre(L"a::b"));
}
