#include <gtest/gtest.h>

#include "database/classic_lists.h"
#include "database/classic_print.h"

TEST(Patterns, MatchAsUsersWriteThem)
{
    const struct {
        const wchar_t *text, *pattern;
        bool matches;
    } cases[] = {
        {L"WALL-1", L"*", true},
        {L"WALL-1", L"wall*", false},
        {L"WALL-1", L"W*L-#", true},
        {L"WALL-1", L"@@@@.#", true},
        {L"WALL-1", L"DOOR,WALL-?", true},
        {L"WALL-1", L"~WALL*", false},
        {L"B", L"[A-C]", true},
        {L"B", L"[~A-C]", false},
        {L"A,B", L"A`,B", true},
        {L"A*B", L"A`*B", true},
        {L"AxB", L"A`*B", false},
        {L"", L"*", true},
        {L"", L"?", false},
        {L"aaaaaaaaaaaaaaaab", L"*a*a*a*a*a*c", false},
        {L"x[", L"x[", true},
        {L"A,", L"[A,],", false},
    };
    for (const auto& test : cases)
        EXPECT_EQ(wcmatch(test.text, test.pattern, false), test.matches) << &test - cases;
    EXPECT_TRUE(zrutWcMatchEx(L"\u00C4rger", L"\u00E4R*", true));
    const wchar_t* const odd = L"a*b[c],~d`e#f@g.h?-";
    EXPECT_TRUE(wcmatch(odd, EscapeSpecialChars(odd), false));
}

TEST(ValueLists, AreBuiltCopiedAndComparedByTheirCodes)
{
    const double point[] = {1, 2, 3};
    resbuf* const list = zrutBuildList(0, L"LINE", 8, L"Walls", 10, point, 40, 2.5, 62, 3, 1070, 7, 0);
    ASSERT_TRUE(list);
    resbuf* const copy = zrutCopyRb(list);
    EXPECT_TRUE(zrutEqualRb(list, copy));
    EXPECT_STREQ(copy->next->value.stringValue, L"Walls");
    EXPECT_NE(copy->next->value.stringValue, list->next->value.stringValue);
    copy->next->next->value.pointValue[2] = 4;
    EXPECT_FALSE(zrutEqualRb(list, copy));
    zrutRelRb(list);
    zrutRelRb(copy);
    EXPECT_FALSE(zrutBuildList(RTSTR, L"x", 4999, 1, 0)); // no such type
}
