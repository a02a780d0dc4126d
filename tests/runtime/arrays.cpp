/*
 * Gives ZrArray arguments that lie within the array itself, which growing or shifting could pull
 * away, and has wrong indexes end the program.
 */
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

TEST(Arrays, TakeTheirOwnItemsWhileGrowing)
{
    ZrArray<ZrString> texts{L"first", L"second"};
    for (int i = 0; i < 20; ++i)
        texts.append(texts[0]);
    texts.append(texts);
    // 2 items and 20 copies make 22, doubled by appending the array to itself.
    EXPECT_EQ(texts.length(), 44);
    EXPECT_EQ(texts.last(), L"first");
    texts.insertAt(1, texts[1]);
    texts.removeAt(0);
    // The second argument is a count.
    texts.removeRange(2, texts.length() - 2);
    EXPECT_EQ(texts, (ZrArray<ZrString>{L"second", L"second"}));
    EXPECT_TRUE(texts.removeFirst(L"second") && !texts.removeFirst(L"first"));
    texts.resize(3);
    EXPECT_EQ(texts, (ZrArray<ZrString>{L"second", L"", L""}));
}

TEST(Arrays, EndTheProgramOnAWrongIndex)
{
    const ZrArray<int> numbers{1, 2, 3};
    EXPECT_EQ(numbers.indexOf(3), 2);
    EXPECT_DEATH(numbers[3], "Index 3 in an array of 3");
    EXPECT_DEATH(numbers[-1], "Index -1");
}
