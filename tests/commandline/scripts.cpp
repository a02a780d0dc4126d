/*
 * Reads script files character by character and by token through a stack on which one script can
 * call another. When the inner one ends, reading goes on in the outer one behind the last thing
 * taken from it. The second test stops, marks, blocks and moves a script, then changes its file.
 */
#include "support/own_home.h"

#include "runtime/utf8.h"
#include "throat/script_stack.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace
{
ZrString file(const char* name, const std::string& text)
{
    return zr::fromUtf8(ownHome.write(name, text));
}

std::wstring rest(CZrScriptControlStack& scripts, std::size_t most = 100)
{
    std::wstring text;
    // The size is checked first, so no character beyond the wanted number is taken from the
    // script.
    for (int c; text.size() < most && scripts.getCharacter(&c) == 0;)
        text += static_cast<wchar_t>(c);
    return text;
}
} // namespace

TEST(Scripts, CallOthersAndGoOnAfterThem)
{
    CZrScriptControlStack scripts;
    // A semicolon begins a comment at the start of a line, while the one in "1,1;2" is text.
    ASSERT_TRUE(scripts.open(file("outer.scr", "; comment\nLINE 1,1;2\n;another\n;\nU"), false));
    // Looking ahead takes nothing: the token read next still has its L.
    EXPECT_EQ(scripts.prescript(), L'L');
    ZrString token;
    EXPECT_TRUE(scripts.getNextToken(token));
    EXPECT_EQ(token, L"LINE");
    // UTF-16 with a byte order mark. The s suffix keeps the zero bytes, at which a plain literal
    // would end.
    ASSERT_TRUE(scripts.open(file("inner.scr", "\xFF\xFE"
                                               "Z\0\r\0\n\0"s),
                             true));
    EXPECT_EQ(rest(scripts), L"Z\n1,1;2\nU");
    EXPECT_TRUE(scripts.atEndOfScript());
    // Having read everything doesn't end the script yet. That happens when prescript finds nothing
    // more.
    EXPECT_TRUE(scripts.isScriptActive());
    EXPECT_EQ(scripts.prescript(), -1);
    EXPECT_FALSE(scripts.isScriptActive());
    EXPECT_TRUE(scripts.rewind());
    EXPECT_EQ(rest(scripts, 4), L"LINE");
    EXPECT_FALSE(scripts.open(L"nowhere.scr", true));
    EXPECT_FALSE(scripts.open(file("text.txt", "LINE"), true));
    // The two failed calls have left the outer script where it was, behind "LINE".
    EXPECT_EQ(rest(scripts, 4), L" 1,1");
}

TEST(Scripts, ResumeWhereTheyStoppedUnlessTheFileHasChanged)
{
    CZrScriptControlStack scripts, other;
    const ZrString path = file("waits.scr", "ABCDE");
    ASSERT_TRUE(scripts.open(path, false));
    EXPECT_EQ(rest(scripts, 2), L"AB");
    EXPECT_TRUE(scripts.suspend());
    EXPECT_FALSE(scripts.isScriptActive());
    EXPECT_TRUE(scripts.resume());
    scripts.markPosition();
    EXPECT_EQ(rest(scripts, 2), L"CD");
    scripts.rewindToMark();

    scripts.blockScript(true);
    EXPECT_FALSE(scripts.isScriptActive());
    // The position moves along: C comes next, because the mark was set behind "AB".
    scripts.moveScripts(&other);
    other.blockScript(false);
    EXPECT_FALSE(scripts.filename());
    EXPECT_EQ(rest(other, 1), L"C");

    other.suspend();
    // Another file time is enough to make resume refuse, and the script is then dropped.
    std::filesystem::last_write_time(zr::toUtf8(path), {});
    EXPECT_FALSE(other.resume());
    EXPECT_TRUE(other.noScript());
}
