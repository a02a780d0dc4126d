/*
 * Checks wildcard matching, how a name that looks like a pattern is told from a real pattern, and
 * linked lists of coded values. The first two tests run tables of cases and print the index of a
 * case that fails. In the second, a pattern is first rewritten with the help of a lookup of
 * existing names and then given to the same matcher as in the first.
 */
#include <gtest/gtest.h>

#include "database/classic_lists.h"
#include "database/classic_print.h"
#include "database/meant_names.h"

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
    // Once escaped, a name full of special characters has to match itself.
    const wchar_t* const odd = L"a*b[c],~d`e#f@g.h?-";
    EXPECT_TRUE(wcmatch(odd, EscapeSpecialChars(odd), false));
}

TEST(Patterns, GiveWayToThingsOfThatVeryName)
{
    const auto isThere = [](const ZrString& name) { return name == L"C#" || name == L"Pos [1]"; };
    const struct {
        const wchar_t *text, *pattern;
        // As C# exists, it stands for itself and not for C1. Otherwise users get # and . as plain
        // characters, while programs keep them as wildcards: D# finds D1 just for them.
        bool isMeant, isMeantByPrograms;
    } cases[] = {
        {L"C#", L"C#", true, true},
        {L"C1", L"C#", false, false},
        {L"C1", L"~C#", true, true},
        {L"D1", L"C#,D#", false, true},
        {L"Pos 1", L"Pos [1]", false, false},
        {L"Pos 2", L"Pos [12]", true, true},
        {L"v1-5", L"v1.5", false, true},
        {L"C1", L"C*", true, true},
        {L"Unit 12 text", L"Unit #2*", false, true},
    };
    for (const auto& test : cases) {
        const auto isLike = [&](const ZrString& pattern) { return wcmatch(test.text, pattern, true); };
        EXPECT_EQ(isLike(meantNames(test.pattern, isThere)), test.isMeant) << &test - cases;
        EXPECT_EQ(isLike(meantPatterns(test.pattern, isThere)), test.isMeantByPrograms) << &test - cases;
    }
}

TEST(ValueLists, AreBuiltCopiedAndComparedByTheirCodes)
{
    const double point[] = {1, 2, 3};
    // The first 0 is a type, whose value is LINE. The last one stands where a type is expected,
    // and ends the list.
    resbuf* const list = zrutBuildList(0, L"LINE", 8, L"Walls", 10, point, 40, 2.5, 62, 3, 1070, 7, 0);
    ASSERT_TRUE(list);
    resbuf* const copy = zrutCopyRb(list);
    EXPECT_TRUE(zrutEqualRb(list, copy));
    EXPECT_STREQ(copy->next->value.stringValue, L"Walls");
    // The copy has strings of its own, so both lists are released.
    EXPECT_NE(copy->next->value.stringValue, list->next->value.stringValue);
    copy->next->next->value.pointValue[2] = 4;
    EXPECT_FALSE(zrutEqualRb(list, copy));
    zrutRelRb(list);
    zrutRelRb(copy);
    EXPECT_FALSE(zrutBuildList(RTSTR, L"x", 4999, 1, 0)); // no such type
}
