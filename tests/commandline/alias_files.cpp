/*
 * Checks how alias files are read and what is left in them after a change. readAliasLine sorts a
 * single line into alias, program, fault or nothing; ZrPgpDoc does so for a whole file and writes
 * it again when its aliases are set; ZrSplitPgpDoc lays the file of a user over a main one. A
 * document is loaded before it is asked or changed. Changes are checked on disk too, by a second
 * document on the same file or by its bare text.
 */
#include "support/own_home.h"

#include "registry/private/alias_line.h"
#include "registry/ZrSplitPgpDoc.h"
#include "runtime/utf8.h"

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

namespace
{
// An alias that doesn't exist gives an empty string, so a test can compare with L"" to see that it
// is gone.
ZrString target(const IZrPgpDoc& document, const wchar_t* name)
{
    const ZrPgpCommandAlias* const alias = document.findCommandAlias(name);
    return alias ? alias->command : ZrString();
}

ZrString file(const char* name, const std::string& text)
{
    return zr::fromUtf8(ownHome.write(name, text));
}

// Gives an empty text for an empty file, and also for one that can't be opened.
std::string contents(const ZrString& path)
{
    std::stringstream text;
    text << std::ifstream(zr::toUtf8(path)).rdbuf();
    return text.str();
}
} // namespace

TEST(AliasLines, SayWhatIsWrongWithThem)
{
    // None of these is above zero, so they can't be mistaken for the codes of faults in the same
    // column.
    constexpr int alias = 0, program = -1, nothing = -2;
    // A star before the second part makes an alias, a number in the third a program. The last
    // number of a program depends on the part before it: 2 is fault 5 with an empty prompt, but
    // passes after "Name: ".
    const struct {
        const wchar_t* line;
        int outcome; // or the code of the fault
    } cases[] = {
        {L"l,*line", alias},
        {L" MY NAME ,*LINE", alias},
        {L"  ; L,*LINE", nothing},
        {L"", nothing},
        {L",*LINE", 1},
        {L"L", 1},
        {L"L,*", 2},
        {L"L , * LINE", 2},
        {L"L,*LI;NE", 2},
        {L"L,*LINE,X", 3},
        {L"EDIT,open,1", program},
        {L"EDIT,open", 3},
        {L"EDIT,open,x", 3},
        {L"RUN,prog,0,,2", 5},
        {L"RUN,prog,0,Name: ,2", program},
        {L"RUN,prog,0,,1,", 5},
        {L"RUN,prog,0,,,x", 5},
        {L"RUN,prog,0,,", program},
    };
    for (const auto& [text, outcome] : cases) {
        const AliasLine line = readAliasLine(text);
        const auto* const fault = std::get_if<AliasLineFault>(&line);
        const int found = fault                                             ? fault->code
                          : std::holds_alternative<ZrPgpCommandAlias>(line) ? alias
                          : std::holds_alternative<ZrPgpShellCommand>(line) ? program
                                                                            : nothing;
        EXPECT_EQ(found, outcome) << zr::toUtf8(text);
    }
}

TEST(AliasFiles, KeepTheirProgramsWhenAliasesChange)
{
    // The mark at the start, spaces around names, both kinds of line ends and a last line without
    // any are all to be read. C stands there twice, and the later one counts.
    ZrPgpDoc document(file("a.pgp", "\xEF\xBB\xBF"
                                    "C,*CIRCLE\r\nedit , open it ,9,*File: ,1\nC,*COPY\nL,*LINE"));
    ASSERT_TRUE(document.load(true));
    EXPECT_EQ(target(document, L"c"), L"COPY");
    // The list replaces all aliases and is written at once, while the line of the program has to
    // survive with its prompt, including star and last space.
    EXPECT_TRUE(document.setCommandsAliases({{L"C", L"CHAMFER"}, {L"L", L"LINE"}}));

    ZrPgpDoc again(document.fileName());
    ASSERT_TRUE(again.load(true));
    EXPECT_EQ(target(again, L"C"), L"CHAMFER");
    PgpAliases aliases;
    again.getCommandsAliases(aliases);
    EXPECT_EQ(aliases.length(), 2);
    const ZrPgpShellCommand* const edit = again.findShellCommand(L"EDIT");
    ASSERT_TRUE(edit);
    EXPECT_EQ(edit->command, L"open it");
    EXPECT_EQ(edit->prompt, L"*File: ");
    EXPECT_EQ(edit->runMode, 9);
    EXPECT_EQ(edit->commandFlags, 1);
    // Loaded with false, the document leaves out the programs.
    ASSERT_TRUE(again.load(false));
    EXPECT_FALSE(again.findShellCommand(L"EDIT"));
}

// A list may name an alias twice: what the file had before the change is no news.
TEST(AliasFiles, CompareListsWithWhatTheyHadBefore)
{
    ZrPgpDoc document(file("twice.pgp", "C,*COPY\nL,*LINE\n"));
    ASSERT_TRUE(document.load(true));
    // The file has COPY for C, so the second entry, equal but for its case, is skipped and CHAMFER
    // wins although it comes first. Neither entry for L is what the file had, so the later one,
    // LAYER, wins.
    document.setCommandsAliases({{L"C", L"CHAMFER"}, {L"c", L"copy"}, {L"L", L"LIST"}, {L"L", L"LAYER"}});
    EXPECT_EQ(target(document, L"C"), L"CHAMFER");
    EXPECT_EQ(target(document, L"L"), L"LAYER");
    EXPECT_EQ(contents(document.fileName()), "C, *CHAMFER\nL, *LAYER\n");
}

TEST(AliasFiles, OfTheUserHoldOnlyWhatDiffers)
{
    const std::string product = "C,*CIRCLE\nD,*DIST\nL,*LINE\n";
    const ZrString main = file("main.pgp", product);
    const ZrString user = file("user.pgp", "");
    ZrSplitPgpDoc document(user, main);
    ASSERT_TRUE(document.load(true));
    // D is missing from the list, which deletes it. The main file keeps its line, so the file of
    // the user has to record the loss, or D would be back after loading.
    ASSERT_TRUE(document.setCommandsAliases({{L"C", L"COPY"}, {L"L", L"LINE"}, {L"M", L"MOVE"}}));

    ZrSplitPgpDoc again(user, main);
    ASSERT_TRUE(again.load(true));
    EXPECT_EQ(target(again, L"C"), L"COPY");
    EXPECT_EQ(target(again, L"D"), L"");
    EXPECT_EQ(target(again, L"L"), L"LINE");
    EXPECT_EQ(target(again, L"M"), L"MOVE");
    PgpAliases aliases;
    again.getCommandsAliases(aliases);
    EXPECT_EQ(aliases.length(), 3);
    // L is the same as in the main file and therefore isn't repeated here.
    EXPECT_EQ(contents(user).find("LINE"), std::string::npos);
    EXPECT_EQ(contents(main), product);

    // Empties the file of the user, and with it goes the record that had hidden D.
    EXPECT_TRUE(again.resetToDefault());
    EXPECT_EQ(target(again, L"D"), L"DIST");
    EXPECT_EQ(contents(user), "");
}
