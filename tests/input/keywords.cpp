/*
 * Checks how typed text is matched with lists of keywords, by their capitals or as a beginning
 * that several may share. Where a list has an underscore, local names stand before it and global
 * ones after it, in the same order.
 */
#include "input/CZrGetUserInput.h"
#include "requests/keyword_text.h"

namespace
{

// The position counts from 1, and 0 means that nothing matches. Typing a leading underscore asks
// for the global name, so "_end" finds Zu.
struct Match {
    const wchar_t* list;
    const wchar_t* typed;
    int position;
};

TEST(Keywords, AreMatchedByTheirCapitals)
{
    const Match matches[] = {
        {L"Close Undo", L"c", 1},
        {L"Close Undo", L"UND", 2},
        {L"Close Undo", L"undoes", 0},
        {L"LAyer LType", L"la", 1},
        {L"ALL Add", L"al", 0},             // in full or not at all
        {L"eXit Edit", L"x", 1},            // from the capital on …
        {L"eXit Edit", L"ex", 1},           // … or with what stands before it
        {L"Width,W dummy Height", L"h", 3}, // a placeholder counts and is never meant
        {L"Fin _ End", L"fin", 1},
        {L"Fin Zu _ Open End", L"_end", 2},
        {L"Fin _ End", L"end", 0},
        {L"Fin _ End", L"_", 0},
    };
    CZrGetUserInput input;
    for (const Match& match : matches) {
        short count = 0;
        ZrString candidates;
        EXPECT_EQ(matchKeyword(match.typed, match.list, false, count, candidates), match.position)
            << "list " << ZrString(match.list).size() << " typed " << match.position;
    }
}

TEST(Keywords, ThatTheInputBeginsAreOffered)
{
    CZrGetUserInput input;
    short count = 0;
    ZrString candidates;
    // Two keywords begin with the letter; the result is the place of the first, LAyer, and both
    // are offered.
    EXPECT_EQ(matchKeyword(L"l", L"Arc LAyer LType Zoom", true, count, candidates), 2);
    EXPECT_EQ(count, 2);
    EXPECT_NE(candidates.find(L"LAyer"), ZrString::npos);
    EXPECT_NE(candidates.find(L"LType"), ZrString::npos);
    // The short form after the comma is left out.
    EXPECT_EQ(nthGlobalKeyword(L"Eins Zwei _ One,O Two", 1), L"One");
}

} // namespace
