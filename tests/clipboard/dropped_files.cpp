/*
 * Drops files and loose text on the drawing and checks what becomes of them: scripts run, texts
 * become objects, linetypes and patterns are loaded, drawings are referred to, and unknown or
 * vanished files bring a message. The fixture's drop() hands one path to dropFiles inside the
 * application, always at the same pixel. Whatever the drop then asks is answered by type(), and
 * the outcome is read from the database or from what commands such as LIST say. Where a message is
 * due, expect() has to come before the drop.
 */
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/own_home.h"

#include "clipboard/dropped_files.h"
#include "database/ZrDbMText.h"
#include "runtime/utf8.h"

class DroppedFiles : public Drafting
{
protected:
    void drop(const std::string& file, DropMeans means = DropMeans::Insert)
    {
        inApplication([&] { dropFiles({zr::fromUtf8(file)}, {600, 400}, means); });
    }
};

TEST_F(DroppedFiles, AreUsedAsTheirKindWants)
{
    drop(ownHome.write("two lines.scr", "LINE 0,0 1,1 \nLINE 0,1 1,2 \n"));
    EXPECT_EQ(linesOf(database()).size(), 2u) << said() << prompt();

    drop(ownHome.write("note.TXT", "Rooms"));
    type("LIST\n"); // it is picked
    EXPECT_TRUE(hasSaid("Rooms"));

    using namespace std::string_literals;
    // The same word in three encodings: plain with an escape, four bytes for each character, and
    // UTF-8 with its mark. The suffix s keeps the zero bytes, at which a plain C string would end.
    // The last literal is split because "caf" consists of hex digits and would be read into \xBF.
    for (const std::string& bytes : {"caf\\U+00e9"s, "\xFF\xFE\0\0c\0\0\0a\0\0\0f\0\0\0\xE9\0\0\0"s,
                                     "\xEF\xBB\xBF"
                                     "caf\xC3\xA9"s}) {
        drop(ownHome.write("old.txt", bytes));
        type("LIST\n");
        EXPECT_TRUE(hasSaid("caf\xC3\xA9"));
    }

    type("ID 0,0\n");
    inApplication([] { dropText(L"Loose words", {200, 300}); });
    type("LIST\n(getvar \"LASTPOINT\")\n");
    const std::string told = said();
    EXPECT_NE(told.find("Loose words"), told.npos) << told;
    EXPECT_EQ(told.find("(0.0 0.0 0.0)"), told.npos) << "the next point may lie beside it";

    // EE is the second entry, so finding it shows that the whole file was loaded, without a
    // question left open and in spite of the space in the name.
    drop(ownHome.write("my lines.lin", "*DD,test\nA,1,-1\n*EE,test\nA,2,-1\n"));
    EXPECT_EQ(prompt(), "Command: ") << said();
    type("-LINETYPE ? * ");
    EXPECT_TRUE(hasSaid("EE"));
    cancel();
    drop(ownHome.write("hut.lsp", "(princ (+ 40 2))"));
    EXPECT_TRUE(hasSaid("hut.lsp")) << "it isn't from here: loading it is a question";

    expect(L"message", 1);
    drop(ownHome.write("song.mp3", "la"));
    EXPECT_TRUE(hasSaid("song.mp3"));
}

TEST_F(DroppedFiles, MayBeReferences)
{
    const std::string site = ownHome.folder + "/my site.dwg";
    type("LINE 0,0 9,5 \nSAVEAS\n\n" + site + "\n");
    newDrawing();
    drop(site, DropMeans::Refer);
    type("1,1\n\n\n\n-XREF ?\n\n");
    EXPECT_TRUE(hasSaid(site)) << prompt();
}

TEST_F(DroppedFiles, AreShownInViewportsOnSheets)
{
    const std::string site = ownHome.folder + "/site.dwg";
    type("LINE 0,0 300,150 \nSAVEAS\n\n" + site + "\n");
    newDrawing();
    // The sheet is emptied first, so that a viewport in the list can only come from the drop.
    type("-LAYOUT Set Layout1\nERASE ALL \n");
    said();
    drop(site, DropMeans::Refer);
    const std::string scale = said();
    EXPECT_NE(scale.find("site.dwg is shown at 1:"), scale.npos) << scale << prompt();
    type("-XREF ?\n\nLIST ALL \n");
    const std::string told = said();
    EXPECT_NE(told.find(site), told.npos);
    EXPECT_NE(told.find("VIEWPORT"), told.npos) << told;
    type("UNDO 3\nLIST ALL \n"); // LIST, -XREF and the drop
    EXPECT_FALSE(hasSaid("VIEWPORT"));
}

TEST_F(DroppedFiles, AreStepsOfTheirOwn)
{
    type("ZOOM .7x\nZOOM .7x\n");
    drop(ownHome.write("note.txt", "Rooms"));
    drop(ownHome.write("note.txt", "Doors"));
    said();
    type("U\n");
    // U takes back the second drop alone and names it; the text of the first is still listed
    // afterwards.
    EXPECT_TRUE(hasSaid("Dropped text"));
    type("LIST ALL \n");
    EXPECT_TRUE(hasSaid("Rooms"));
}

TEST_F(DroppedFiles, OfPatternsFillTheAreaBelowThem)
{
    // The view is centered on the circle, so that the fixed pixel of drop() falls inside it and
    // there is an area to fill.
    type("HPSCALE 1\nZOOM C 5,4 8\nCIRCLE 5,4 3\n");
    drop(ownHome.write("my bricks.pat", "; walls\n*ROWS, on each other\n0, 0,0, 0,0.5\n"));
    type("LIST L \n");
    EXPECT_TRUE(hasSaid("Pattern: ROWS")) << said();
    type("HPNAME\n\nU\nU\n");
    EXPECT_TRUE(hasSaid("ANSI31")) << "later ones get what they did before";
}

TEST_F(DroppedFiles, ThatAreGoneStartNothing)
{
    // One kind would be placed and the other run. For both the file is missed before any command
    // starts, so CMDACTIVE stays 0.
    for (const char* name : {"/nowhere/door.dwg", "/nowhere/door.scr"}) {
        expect(L"message", 1);
        drop(name);
        EXPECT_TRUE(hasSaid("isn't there any more: " + std::string(name)));
        EXPECT_EQ(variable<int>(L"CMDACTIVE"), 0) << prompt();
    }
}

// A name is outside input: it can't end the quotes and type commands of its own.
TEST_F(DroppedFiles, CantTypeByTheirNames)
{
    for (const char* name : {"a\" LINE 0,0 9,9 .scr", "a\nLINE 0,0 9,9 \n.scr"}) {
        expect(L"message", 1);
        drop("/nowhere/" + std::string(name));
    }
    EXPECT_TRUE(linesOf(database()).empty());
}
