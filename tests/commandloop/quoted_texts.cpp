/*
 * Checks that scanstr turns typed text into what it means, writing over the same buffer and
 * returning the new length, or -1 if the text is malformed.
 */
#include <gtest/gtest.h>

#include <string>

#include "throat/Command.h"

TEST(QuotedTexts, ResolveTheirEscapesInPlace)
{
    const struct {
        std::wstring typed, meant;
    } cases[] = {
        {LR"("a\nb")", L"a\nb"},
        {LR"(\x41\101\t)", L"AA\t"},
        {LR"("")", L""},
        {LR"(say \"hi\")", L"say \"hi\""},
    };
    // Taken by value, because scanstr changes the text it is given.
    for (auto [typed, meant] : cases) {
        const int length = Command::scanstr(typed.data(), static_cast<int>(typed.size()));
        ASSERT_GE(length, 0);
        EXPECT_EQ(typed.substr(0, length), meant);
    }
    // In turn: no digits after x, octal 777 (511, beyond 255), an unknown escape, a backslash at
    // the end and a bare quote in the middle.
    for (std::wstring bad : {LR"(\x)", LR"(\777)", LR"(\q)", LR"(a\)", LR"(a"b)"})
        EXPECT_EQ(Command::scanstr(bad.data(), static_cast<int>(bad.size())), -1);
}
