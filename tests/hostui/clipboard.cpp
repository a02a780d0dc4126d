/*
 * Types drawing commands and checks what copying, cutting and pasting carry along, within a
 * drawing and into another. A test usually draws, copies or cuts, often calls newDrawing(),
 * pastes, and then compares drawn() or asks in Lisp and looks for the answer with hasSaid(). What
 * was copied outlives the change of drawing, as it lies on the clipboard, which some tests also
 * empty or fill directly. Many texts contain fields that name another object by its handle, and
 * most tests of them type REGEN before reading their values. A said() whose result goes unused
 * keeps earlier output apart from the answer that follows.
 */
#include "support/CurveDrafting.h"
#include "support/own_home.h"

#include <filesystem>

#include "blocks/insertion.h"
#include "clipboard/drop_and_clipboard.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbSpace.h"
#include "hostui/written_menus.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "runtime/utf8.h"
#include "settings/program_folders.h"
#include "winemu/clipboard.h"
#include "winemu/memory.h"

using Clipboard = CurveDrafting;

TEST_F(Clipboard, PastedTextsTellOfWhatWasPastedWithThem)
{
    // The rectangle is 4 by 2, so its area is 8. The field in the text names it by the handle that
    // group 5 gives, and both objects are copied together.
    type("PLINE 1,1 5,1 5,3 1,3 C\n(setq h (cdr (assoc 5 (entget (entlast)))))\n"
         "(command \"_TEXT\" '(2 2) 0.3 0 (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" h \">%).Area>%\") "
         "\"\")\n"
         "COPYCLIP ALL \n");
    newDrawing();
    // The stretch takes hold of the right side alone and moves it by 1, which makes 5 by 2. The
    // text reads 10 only if its field names the pasted outline; a value merely kept from the copy
    // would still be 8.
    type("PASTEORIG\nSTRETCH C 4,0 6,4 \n0,0 1,0\nREGEN\n");
    said();
    type("(cdr (assoc 1 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("10.0000"));
}

// A parts list comes without its parts: also where another part has their place.
TEST_F(Clipboard, PastedTextsKeepWhatTheyToldOfOthers)
{
    // The circle itself stays out of the set s, which holds just the text and the table that tell
    // its radius.
    type("CIRCLE 5,5 2\n(setq f (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget "
         "(entlast)))) \">%).Radius>%\"))\n(command \"_TEXT\" '(2 2) 0.3 0 f \"\")\n(setq s (ssadd "
         "(entlast)))\n"
         "(entmake (list '(0 . \"TABLE\") '(10 0 -9) '(91 . 1) '(92 . 1) '(141 . 1.0) '(142 . 9.0) "
         "'(171 . 1) (cons 1 f)))\n(ssadd (entlast) s)\nCOPYCLIP !s\n\n");
    newDrawing();
    // The new drawing gets a circle of radius 1 first, which the pasted fields must not take for
    // theirs: 2.0000 has to stay. The list is reversed so that assoc finds the last group 1 of the
    // object.
    type("CIRCLE 5,5 1\nPASTEORIG\nREGEN\n"
         "(defun told (kind) (cdr (assoc 1 (reverse (entget (ssname (ssget \"X\" (list (cons 0 kind))) "
         "0))))))\n(strcat (told \"TEXT\") \" \" (told \"TABLE\"))\n");
    EXPECT_TRUE(hasSaid("2.0000 2.0000"));
}

// Also where the parts list shows them rounded.
TEST_F(Clipboard, PastedTablesCountAsExactlyAsTheirOriginals)
{
    // The area is 4.0115, shown as 4.0; ten times that is 40.115, shown as 40; the radius becomes
    // 1130 mm. The sum is 4.0115 + 1130 + 40.115 + 0 = 1174.1265, while the shown values would
    // only make 1174.
    type(
        "CIRCLE 5,5 1.13\n(defun of (what) (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 "
        "(entget c))) \">%).\" what \">%\"))\n(setq c (entlast) a (of \"Area \\\\f \\\"%lu2%pr1\\\"\"))\n"
        "(entmake (list '(0 . \"TABLE\") '(10 0 -9) '(91 . 5) '(92 . 1) '(141 . 1.0) '(142 . 9.0) '(171 . 1) "
        "(cons 1 a) '(171 . 1) (cons 1 (of \"Radius \\\\f \\\"%pr0%ct8[1000]%ps[, mm]\\\"\")) '(171 . 1) "
        "(cons 1 (strcat \"%<\\\\ZrExpr \" a \"*10 \\\\f \\\"%pr0\\\">%\")) '(171 . 1) (cons 1 (of "
        "\"Layer\")) '(171 . 1) (cons 1 \"=SUM(A1:A4)\")))\n(setq s (ssadd (entlast)))\n");
    // Strings the texts of all cells together, each with a slash behind it, so that one comparison
    // covers the whole table.
    const std::string cells = "(apply 'strcat (mapcar '(lambda (x) (if (= (car x) 1) (strcat (cdr x) \"/\") "
                              "\"\")) (entget (entlast))))\n";
    type("COPYCLIP !s\n\nPASTECLIP 20,20\nREGEN\n");
    said();
    type(cells);
    EXPECT_TRUE(hasSaid("4.0/1130 mm/40/0/1174.1265"));
    // The circle is not in s and so is missing here; the cells must keep their values without it.
    newDrawing();
    type("PASTECLIP 20,20\nREGEN\n");
    said();
    type(cells);
    EXPECT_TRUE(hasSaid("4.0/1130 mm/40/0/1174.1265"));
}

TEST_F(Clipboard, CutObjectsComeBackWithAllThatNamesThem)
{
    type("CIRCLE 5,5 2\n(setq c (entlast))\n"
         "(command \"_TEXT\" '(0 0) 0.3 0 (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" "
         "(cdr (assoc 5 (entget c))) \">%).Center>%\") \"\")\n");
    // With the circle cut, the text has nothing to tell of and shows "####" after the REGEN.
    const std::string cut = "CUTCLIP !c\n\n", tell =
                                                  "REGEN\n(cdr (assoc 1 (entget (ssname (ssget \"X\" '((0 . "
                                                  "\"TEXT\"))) 0))))\n";
    // The box of the circle begins at 3,3, which PASTECLIP puts at 1,2; the centre therefore goes
    // from 5,5 to 3,4.
    for (const auto& [paste, place] :
         {std::pair{"PASTEORIG\n", "5.0000,5.0000"}, {"PASTECLIP 1,2\n", "3.0000,4.0000"}}) {
        type(cut + tell);
        EXPECT_TRUE(hasSaid("####"));
        type(paste + tell);
        EXPECT_TRUE(hasSaid(place));
        // The first paste gives the circle back under the entity name it had, and this is how the
        // text finds it again.
        type("(eq c (entlast))\n");
        EXPECT_TRUE(hasSaid("T\n")) << "it lies on top";
        // That name is in use by now, so a second paste makes an object with a name of its own. It
        // is erased below, so that the next round again begins with one circle.
        type(std::string(paste) + "(eq c (entlast))\n"); // another one
        EXPECT_TRUE(hasSaid("nil"));
        type("ERASE L\n\n");
    }
}

TEST_F(Clipboard, TextsGoOnTellingOfSymbolsThatAreCutToAnotherSheet)
{
    // Two references with different attribute values are cut together, and the texts a and b stay
    // behind on Layout1. They name the second reference and its attribute, so a mix-up of the two
    // would show "first".
    type(
        "CIRCLE 0,0 1\n(entmake '((0 . \"ATTDEF\") (10 0 0 0) (40 . 0.3) (1 . \"v\") (2 . \"TAG\") (3 . "
        "\"Tag\") "
        "(70 . 0)))\n-BLOCK sym\n0,0 ALL \n-LAYOUT _Set Layout1\n-INSERT sym\n3,3 1 1 0\nfirst\n-INSERT sym\n"
        "3,8 1 1 0\nsecond\n(setq s (entlast))\n"
        "(defun tell (e what) (entmakex (list '(0 . \"TEXT\") '(10 1 1 0) '(40 . 0.2) (cons 1 (strcat "
        "\"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget e))) \">%).\" what \">%\")))))\n"
        "(setq a (tell s \"Layout\") b (tell (entnext s) \"TextString\"))\n"
        "CUTCLIP (ssget \"_X\" '((0 . \"INSERT\")))\n\n-LAYOUT _New page\n-LAYOUT _Set page\nPASTECLIP "
        "7,7\n");
    type("REGEN\n(mapcar '(lambda (e) (cdr (assoc 1 (entget e)))) (list a b))\n");
    const std::string all = said();
    EXPECT_NE(all.find("(\"page\" \"second\")"), std::string::npos) << all;
}

TEST_F(Clipboard, TitlesNameTheSheetThatTheyArePastedOn)
{
    // The field is copied on one tab and pasted on another, and must show the name of the second.
    type("TEXT 1,1 1 0\n%<\\ZrVar CTAB>%\n\nCOPYCLIP ALL \n-LAYOUT _Set Layout1\nPASTEORIG\n");
    said();
    type("(cdr (assoc 1 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("\"Layout1\""));
}

TEST_F(Clipboard, ObjectsLieToTheUsersAxesAsBefore)
{
    // Seen from above, the line runs from 1,0 to 3,0, since its second direction stands upright.
    // PASTEORIG puts it there whatever the axes are. In the world system the same line lies flat:
    // from 1,5 it goes 2 along and 2 up, to 3,7.
    type("UCS X 90\nLINE 1,0 3,2 \nCOPYBASE 1,0 all\n\n");
    type("PASTECLIP 1,0\nPASTEORIG\nUCS Y 90\nPASTEORIG\nUCS W\nPASTECLIP 1,5\n");
    EXPECT_EQ(drawn(), "line 1,0 3,0\nline 1,0 3,0\nline 1,0 3,0\nline 1,0 3,0\nline 1,5 3,7\n");
}

// Far from the origin, as surveyors count.
TEST_F(Clipboard, ObjectsKeepTheirPlaceInDrawingsOfAnotherUnit)
{
    // Turned by 90 degrees, the user's 300,-200 is 200,300 in the world. Between the two units
    // lies a factor of 1000, which must act on the place as well as on the length.
    type("INSUNITS 6\nUCS Z 90\nLINE 300,-200 301,-200 \nCOPYCLIP all\n\n");
    newDrawing();
    type("INSUNITS 4\nPASTEORIG\n");
    EXPECT_EQ(drawn(), "line 200000,300000 200000,301000\n");
}

TEST_F(Clipboard, TakesObjectsFromDrawingToDrawing)
{
    type("LINE 2,3 5,3 \nCIRCLE 4,4 1\n");
    // The base 2,4 goes to 6,6, so everything moves by 4,2.
    type("COPYBASE 2,4 all\n\nPASTECLIP 6,6\n");
    EXPECT_EQ(drawn(), "line 2,3 5,3\ncircle 4,4 r1\nline 6,5 9,5\ncircle 8,6 r1\n");
    type("U\nCOPYCLIP all\n\n");
    newDrawing();
    // Line and circle together begin at 2,3. That corner goes to 1,1, so everything moves by
    // -1,-2.
    type("PASTECLIP 1,1\n");
    EXPECT_EQ(drawn(), "line 1,1 4,1\ncircle 3,2 r1\n"); // by their lower left corner
    type("U\nPASTEORIG\n");
    EXPECT_EQ(drawn(), "line 2,3 5,3\ncircle 4,4 r1\n");
    // L takes the last object, the circle, whose centre is the base. When the block is exploded at
    // the end, the circle therefore lies at 0,0.
    type("CUTBASE 4,4 L\n\n");
    EXPECT_EQ(drawn(), "line 2,3 5,3\n");
    type("PASTEBLOCK 0,0\n");
    EXPECT_EQ(drawn(), "line 2,3 5,3\n\n"); // a reference
    type("PASTECLIP 7,7\nERASE L\n\n");     // the reference keeps its block
    type("EXPLODE L\n\n");
    EXPECT_EQ(drawn(), "line 2,3 5,3\ncircle 0,0 r1\n");
}

// A reference that hides a line below the other one.
TEST_F(Clipboard, TakesObjectsByTheCornerThatIsSeen)
{
    // The upright line reaches down to -8 but its layer is off. The seen corner is 0,0 and goes to
    // 2,3; with the hidden line counted, everything would land 8 higher.
    type("LINE 0,0 10,0 \n-LAYER M Service\n\nLINE 5,-8 5,7 \n-LAYER S 0\n\n-BLOCK B\n0,0 ALL \n"
         "-INSERT B\n0,0 1 1 0\n-LAYER OFF Service\n\nCOPYCLIP 3,0 \n");
    newDrawing();
    type("PASTECLIP 2,3\nEXPLODE L\n\n");
    EXPECT_EQ(drawn(), "line 2,3 12,3\nline 7,-5 7,10\n");
}

// A lamp, alone and with a mark on the floor.
TEST_F(Clipboard, LeavesHeightsUnlessABaseIsGivenAtOne)
{
    // A plain copy keeps the height of 6000, also with a mark at height 0 or another current
    // elevation. A base at 2000 that is put at height 0 takes 2000 off and leaves 4000.
    const struct {
        const char *drawn, *copy, *height;
    } cases[] = {{"", "COPYCLIP ALL \n", "6000.0"},
                 {"CIRCLE 1,1 1\n", "COPYCLIP ALL \n", "6000.0"},
                 {"ELEVATION 100\n", "COPYCLIP ALL \n", "6000.0"},
                 {"", "COPYBASE 1,1,2000 ALL \n", "4000.0"}};
    for (const auto& [drawn, copy, height] : cases) {
        newDrawing();
        type(std::string(drawn) + "CIRCLE 1,1,6000 1\n" + copy + "ERASE ALL \nPASTECLIP 30,1\n");
        said();
        // The fourth item of group 10 is the height. The larger one of up to two objects is that
        // of the lamp, in whatever order they come.
        type("(apply 'max (mapcar '(lambda (i) (cadddr (assoc 10 (entget (ssname (ssget \"_X\") i))))) "
             "(if (> (sslength (ssget \"_X\")) 1) '(0 1) '(0))))\n");
        EXPECT_TRUE(hasSaid("\n" + std::string(height) + "\n")) << drawn << copy;
    }
}

TEST_F(Clipboard, LeavesNoBlockWhenPastingIsCancelled)
{
    // Both commands are left while they ask for the point. The list of blocks must be empty then,
    // so nothing made for the paste may stay in the drawing.
    type("LINE 2,3 5,3 \nCUTCLIP all\n\nPASTECLIP\n");
    cancel();
    type("PASTEBLOCK\n");
    cancel();
    said();
    type("-INSERT\n?\n*\n");
    EXPECT_TRUE(hasSaid("\n0 blocks"));
}

TEST_F(Clipboard, LeavesPickedObjectsPicked)
{
    type("LINE 2,3 5,3 \n");
    // The point 4,3 on the line: 89 pixels to a unit, and rows counted downwards from 800.
    click({4 * 89, 800 - 3 * 89});
    const Imvel::Image picked = picture();
    type("COPYCLIP\n");
    EXPECT_EQ(picture(), picked);
    // Erases without asking for objects, because the line is still picked after the copy.
    type("ERASE\n");
    EXPECT_EQ(drawn(), "");
}

TEST_F(Clipboard, SaysWhichDrawingIsBeingPasted)
{
    // The path is there only while the paste goes on, so it is taken in the notice of its end;
    // afterwards it is empty again.
    struct Source : ZrEditorReactor {
        ZrString path;
        void endInsert(ZrDbDatabase*) override { path = zredGetInsertPasteSourceFilePath(); }
    } source;
    const std::string file = ownHome.folder + "/plan.dwg";
    type("LINE 2,3 5,3 \nSAVEAS\n\n" + file + "\nCOPYCLIP all\n\n");
    newDrawing();
    ZrEditorImp::zrEditorObj()->addReactor(&source);
    type("PASTECLIP 1,1\n");
    // The reactor lives on the stack and must be off the list before the test ends.
    ZrEditorImp::zrEditorObj()->removeReactor(&source);
    EXPECT_EQ(source.path, zr::fromUtf8(file));
    EXPECT_TRUE(zredGetInsertPasteSourceFilePath().empty());
}

// They may come from a protected drawing.
TEST_F(Clipboard, KeepsItsFilesPrivateAndRemovesThem)
{
    namespace fs = std::filesystem;
    const auto files = [] {
        std::vector<fs::path> found;
        for (const auto& each : fs::directory_iterator(zr::toUtf8(cGetTempFilesPrefixStr())))
            if (each.path().extension() == ".dwg")
                found.push_back(each.path());
        return found;
    };
    // A file left from an earlier copy would otherwise be counted in "before" and vanish with the
    // first COPYCLIP.
    EmptyClipboard();
    const std::size_t before = files().size();
    // The second copy replaces the first together with its file, so only one is added.
    type("LINE 2,3 5,3 \nCOPYCLIP all\n\nCOPYCLIP all\n\n");
    ASSERT_EQ(files().size(), before + 1);
    const std::string packed = CZrClipBoard::pack();
    EmptyClipboard();
    EXPECT_EQ(files().size(), before);
    // Unpacking writes a file anew, whose rights must be as narrow as those of the first; pasting
    // then works from it.
    ASSERT_TRUE(CZrClipBoard::unpack(packed)); // as another program does
    ASSERT_EQ(files().size(), before + 1);
    for (const fs::path& file : files())
        EXPECT_EQ(fs::status(file).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    type("PASTECLIP 1,1\n");
    EXPECT_EQ(drawn(), "line 2,3 5,3\nline 1,1 4,1\n");
    EmptyClipboard();
    EXPECT_EQ(files().size(), before);
}

TEST_F(Clipboard, GivesTextsInParagraphs)
{
    constexpr wchar_t text[] = L"two {1}\r\nC:\\lines";
    constexpr unsigned movable = 2;
    // The size is in bytes and includes the closing zero. A movable block has an address only
    // while it is locked.
    const HGLOBAL block = GlobalAlloc(movable, sizeof text);
    std::copy(std::begin(text), std::end(text), static_cast<wchar_t*>(GlobalLock(block)));
    GlobalUnlock(block);
    OpenClipboard(nullptr);
    EmptyClipboard();
    // The block belongs to the clipboard from here on, so the test does not free it.
    SetClipboardData(ClipboardFormat::UnicodeText, block);
    CloseClipboard();
    // Asks whether a menu item with this macro would be enabled at the moment.
    const auto isOffered = [](const wchar_t* command) {
        return shownNow({L"Paste", command, {}}).isPossible;
    };
    EXPECT_TRUE(isOffered(L"\x3\x3_PASTECLIP\n"));
    EXPECT_FALSE(isOffered(L"\x3\x3_PASTEBLOCK\n"));
    type("PASTEBLOCK\n"); // only drawings
    EXPECT_NE(said().find("There is nothing to paste."), std::string::npos);
    EXPECT_EQ(prompt(), "Command: ");
    type("PASTECLIP 1,5\nLIST all\n\n");
    const std::string list = said();
    EXPECT_NE(list.find("MTEXT"), std::string::npos);
    // Braces and backslashes mean formatting in such a text, so each gets a backslash before it,
    // and the line break becomes \P.
    EXPECT_NE(list.find("Text: two \\{1\\}\\PC:\\\\lines"), std::string::npos);
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    ZrDbExtents box;
    ASSERT_EQ(walk.impEntity()->getGeomExtents(box), Zorv::eOk);
    EXPECT_NEAR(box.minPoint().x, 1, 0.1);
    EXPECT_NEAR(box.minPoint().y, 5, 0.1);
    EXPECT_GT(box.maxPoint().y, 5.4); // two lines

    newDrawing();
    // The user's 1,5 is -5,1 in the world. The lines run upwards there and their tops point to the
    // left, so the lower left corner of the text is at the greatest x and the least y.
    type("UCS Z 90\nPASTECLIP 1,5\n"); // along the user's axes
    walk.setSpace(database()->modelSpaceId());
    ASSERT_EQ(walk.impEntity()->getGeomExtents(box), Zorv::eOk);
    EXPECT_NEAR(box.maxPoint().x, -5, 0.1);
    EXPECT_NEAR(box.minPoint().y, 1, 0.1);
}
