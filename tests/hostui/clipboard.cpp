#include "support/CurveDrafting.h"
#include "support/own_home.h"

#include <filesystem>

#include "blocks/insertion.h"
#include "clipboard/drop_and_clipboard.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbSpace.h"
#include "hostui/pasted_points.h"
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
    type("PLINE 1,1 5,1 5,3 1,3 C\n(setq h (cdr (assoc 5 (entget (entlast)))))\n"
         "(command \"_TEXT\" '(2 2) 0.3 0 (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" h \">%).Area>%\") "
         "\"\")\n"
         "COPYCLIP ALL \n");
    newDrawing();
    type("PASTEORIG\nSTRETCH C 4,0 6,4 \n0,0 1,0\nREGEN\n");
    said();
    type("(cdr (assoc 1 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("10.0000"));
}

// A parts list goes to another drawing without its parts: it is text there. In its own it goes on following.
TEST_F(Clipboard, PastedTextsKeepWhatTheyToldOfOthers)
{
    type("CIRCLE 5,5 2\n(setq c (entlast) f (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 "
         "(entget c))) \">%).Radius>%\"))\n(command \"_TEXT\" '(2 2) 0.3 0 f \"\")\n"
         "(entmake (list '(0 . \"TABLE\") '(10 0 -9) '(91 . 1) '(92 . 1) '(141 . 1.0) '(142 . 9.0) "
         "'(171 . 1) (cons 1 f)))\n"
         "(defun told (kind) (cdr (assoc 1 (reverse (entget (ssname (ssget \"X\" (list (cons 0 kind))) "
         "0))))))\n");
    const auto told = [&] {
        said();
        type("(strcat (told \"TEXT\") \" \" (told \"TABLE\"))\n");
        return said();
    };
    EXPECT_NE(told().find("2.0000 2.0000"), std::string::npos);
    const std::string copy =
        "(setq s (ssadd)) (ssadd (ssname (ssget \"X\" '((0 . \"TEXT\"))) 0) s) (ssadd (ssname "
        "(ssget \"X\" '((0 . \"TABLE\"))) 0) s)\nCOPYCLIP !s\n\n";
    type(copy + "ERASE !s\n\nPASTEORIG\nSCALE !c\n\n5,5 2\nREGEN\n");
    EXPECT_NE(told().find("4.0000 4.0000"), std::string::npos);
    type(copy);
    const std::string functions =
        "(defun told (kind) (cdr (assoc 1 (reverse (entget (ssname (ssget \"X\" (list "
        "(cons 0 kind))) 0))))))\n";
    newDrawing();
    type("CIRCLE 5,5 1\nPASTEORIG\nREGEN\n" + functions);
    EXPECT_NE(told().find("4.0000 4.0000"), std::string::npos);
}

TEST_F(Clipboard, CutObjectsComeBackWithAllThatNamesThem)
{
    type("CIRCLE 5,5 2\n(setq c (entlast))\n"
         "(command \"_TEXT\" '(0 0) 0.3 0 (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" "
         "(cdr (assoc 5 (entget c))) \">%).Center>%\") \"\")\n");
    const std::string cut = "CUTCLIP !c\n\n", tell =
                                                  "REGEN\n(cdr (assoc 1 (entget (ssname (ssget \"X\" '((0 . "
                                                  "\"TEXT\"))) 0))))\n";
    for (const auto& [paste, place] :
         {std::pair{"PASTEORIG\n", "5.0000,5.0000"}, {"PASTECLIP 1,2\n", "3.0000,4.0000"}}) {
        type(cut + tell);
        EXPECT_TRUE(hasSaid("####"));
        type(paste + tell);
        EXPECT_TRUE(hasSaid(place));
        type("(eq c (entlast))\n");
        EXPECT_TRUE(hasSaid("T\n")) << "it lies on top";
        type(std::string(paste) + "(eq c (entlast))\n"); // another one
        EXPECT_TRUE(hasSaid("nil"));
        type("ERASE L\n\n");
    }
}

TEST_F(Clipboard, TextsGoOnTellingOfSymbolsThatAreCutToAnotherSheet)
{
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
    type("(mapcar '(lambda (e) (cdr (assoc 1 (entget e)))) (list a b))\n");
    const std::string all = said();
    EXPECT_NE(all.find("(\"page\" \"second\")"), std::string::npos) << all;
}

TEST_F(Clipboard, TitlesNameTheSheetThatTheyArePastedOn)
{
    type("TEXT 1,1 1 0\n%<\\ZrVar CTAB>%\n\nCOPYCLIP ALL \n-LAYOUT _Set Layout1\nPASTEORIG\n");
    said();
    type("(cdr (assoc 1 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("\"Layout1\""));
}

TEST_F(Clipboard, ObjectsLieToTheUsersAxesAsBefore)
{
    type("UCS X 90\nLINE 1,0 3,2 \nCOPYBASE 1,0 all\n\n");
    type("PASTECLIP 1,0\nPASTEORIG\nUCS Y 90\nPASTEORIG\nUCS W\nPASTECLIP 1,5\n");
    EXPECT_EQ(drawn(), "line 1,0 3,0\nline 1,0 3,0\nline 1,0 3,0\nline 1,0 3,0\nline 1,5 3,7\n");
}

// Far from the origin, as surveyors count.
TEST_F(Clipboard, ObjectsKeepTheirPlaceInDrawingsOfAnotherUnit)
{
    type("INSUNITS 6\nUCS Z 90\nLINE 300,-200 301,-200 \nCOPYCLIP all\n\n");
    newDrawing();
    type("INSUNITS 4\nPASTEORIG\n");
    EXPECT_EQ(drawn(), "line 200000,300000 200000,301000\n");
}

TEST_F(Clipboard, TakesObjectsFromDrawingToDrawing)
{
    type("LINE 2,3 5,3 \nCIRCLE 4,4 1\n");
    type("COPYBASE 2,4 all\n\nPASTECLIP 6,6\n");
    EXPECT_EQ(drawn(), "line 2,3 5,3\ncircle 4,4 r1\nline 6,5 9,5\ncircle 8,6 r1\n");
    type("U\nCOPYCLIP all\n\n");
    newDrawing();
    type("PASTECLIP 1,1\n");
    EXPECT_EQ(drawn(), "line 1,1 4,1\ncircle 3,2 r1\n"); // by their lower left corner
    type("U\nPASTEORIG\n");
    EXPECT_EQ(drawn(), "line 2,3 5,3\ncircle 4,4 r1\n");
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
    type("LINE 0,0 10,0 \n-LAYER M Service\n\nLINE 5,-8 5,7 \n-LAYER S 0\n\n-BLOCK B\n0,0 ALL \n"
         "-INSERT B\n0,0 1 1 0\n-LAYER OFF Service\n\nCOPYCLIP 3,0 \n");
    newDrawing();
    type("PASTECLIP 2,3\nEXPLODE L\n\n");
    EXPECT_EQ(drawn(), "line 2,3 12,3\nline 7,-5 7,10\n");
}

TEST_F(Clipboard, LeavesNoBlockWhenPastingIsCancelled)
{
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
    click({4 * 89, 800 - 3 * 89});
    const Imvel::Image picked = picture();
    type("COPYCLIP\n");
    EXPECT_EQ(picture(), picked);
    type("ERASE\n");
    EXPECT_EQ(drawn(), "");
}

TEST_F(Clipboard, SaysWhichDrawingIsBeingPasted)
{
    struct Source : ZrEditorReactor {
        ZrString path;
        void endInsert(ZrDbDatabase*) override { path = zredGetInsertPasteSourceFilePath(); }
    } source;
    const std::string file = ownHome.folder + "/plan.dwg";
    type("LINE 2,3 5,3 \nSAVEAS\n\n" + file + "\nCOPYCLIP all\n\n");
    newDrawing();
    ZrEditorImp::zrEditorObj()->addReactor(&source);
    type("PASTECLIP 1,1\n");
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
    EmptyClipboard();
    const std::size_t before = files().size();
    type("LINE 2,3 5,3 \nCOPYCLIP all\n\nCOPYCLIP all\n\n");
    ASSERT_EQ(files().size(), before + 1);
    const std::string packed = CZrClipBoard::pack();
    EmptyClipboard();
    EXPECT_EQ(files().size(), before);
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
    const HGLOBAL block = GlobalAlloc(movable, sizeof text);
    std::copy(std::begin(text), std::end(text), static_cast<wchar_t*>(GlobalLock(block)));
    GlobalUnlock(block);
    OpenClipboard(nullptr);
    EmptyClipboard();
    SetClipboardData(ClipboardFormat::UnicodeText, block);
    CloseClipboard();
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
    EXPECT_NE(list.find("Text: two \\{1\\}\\PC:\\\\lines"), std::string::npos);
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    ZrDbExtents box;
    ASSERT_EQ(walk.impEntity()->getGeomExtents(box), Zorv::eOk);
    EXPECT_NEAR(box.minPoint().x, 1, 0.1);
    EXPECT_NEAR(box.minPoint().y, 5, 0.1);
    EXPECT_GT(box.maxPoint().y, 5.4); // two lines

    newDrawing();
    type("UCS Z 90\nPASTECLIP 1,5\n"); // along the user's axes
    walk.setSpace(database()->modelSpaceId());
    ASSERT_EQ(walk.impEntity()->getGeomExtents(box), Zorv::eOk);
    EXPECT_NEAR(box.maxPoint().x, -5, 0.1);
    EXPECT_NEAR(box.minPoint().y, 1, 0.1);
}

TEST(PastedRows, BecomePoints)
{
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {
        {L"12.5,3.2,101.4\n13,4\n", L"12.5,3.2,101.4\n13,4\n"},
        {L"12,50\t3,20\t101,4", L"12.50,3.20,101.4"},
        {L"Name;X;Y\nP1;12,5;-3,2;101\nP2;13;4;102\n", L"12.5,-3.2,101\n13,4,102\n"},
        {L" 1  12500  3200 0\n 2  13750  3200 0\n", L"12500,3200,0\n13750,3200,0\n"},
        {L"P1,12.5,3.2,101.4", L"12.5,3.2,101.4"},
        {L"1 1025.97 507.74 231 Oak 12\n2 1017 504 232 Elm 9.5\n", L"1025.97,507.74,231\n1017,504,232\n"},
        {L"Old oak\t1.025,97\t3'507'504,5\tfelled\n", L"1025.97,3507504.5\n"},
        {L"No X Y\n7 25.97 7.74\n8 17.05 4.99", L"25.97,7.74\n17.05,4.99"}, // counted
        {L"X Y Z\n1 0 231.5\n2 0 231.6", L"1,0,231.5\n2,0,231.6"},
        {L"1 25.97 7.74 Oak\n2 17 4 231", L"25.97,7.74\n17,4,231"},
        {L"Station Height\n0+000.00 1412\n1+021.78 1418.4", L"0.00,1412\n1021.78,1418.4"},
        {L"-0+010,5;7\n12+50;8", L"-10.5,7\n1250,8"}, // also in feet
        {L"1,12.5,3.2,101.4,oak", L"12.5,3.2,101.4"},
        {L"LINE 0,0,0\n1,1,1\n2,1,2\n", L"LINE 0,0,0\n1,1,1\n2,1,2\n"},
        {L"1,12500,3200,0\n2,13750,3200,0\n", L"12500,3200,0\n13750,3200,0\n"},
        {L"71 GR1 3.268 2.200 100.986\n72 GR1 3.118 2.464 100.990\n",
         L"3.268,2.200,100.986\n3.118,2.464,100.990\n"},
        {L"GR1;71;3,268;2,200;100,986\n;;;;\nGR1;75;3,118;2,464;\n", L"3.268,2.200,100.986\n3.118,2.464\n"},
        {L"Point,Northing,Easting,Elevation,Code\n71,2.200,3.268,100.986,GR1", L"3.268,2.200,100.986"},
        {L"No Easting Northing Depth\n1 10.5 20.5 -3.25", L"10.5,20.5,-3.25"},
        {L"Hochwert [m] Rechtswert [m]\n2.2 3.268\n2.464 3.118", L"3.268,2.2\n3.118,2.464"},
        {L"Station;Rechtswert;Hochwert;Gradiente;Querneigung\n0+000,000;3,2;2,2;512,1;2,5", L"3.2,2.2,512.1"},
        {L"Este;Norte;Gradiente;Cota\n3,2;2,2;1,5;512,1", L"3.2,2.2,512.1"}, // its slope
        {L"Punto,Norte,Este,Gradiente,Altitud\n1,2.2,3.2,1.5,512.1", L"3.2,2.2,512.1"},
        {L"Site 4\nPoint No Height X Y Code\n71 100.9 3.2 2.2 GR1\n72 100.8 3.1 2.4 GR1",
         L"3.2,2.2,100.9\n3.1,2.4,100.8"},
        {L"Easting m Northing m Level m\n1.5 3.2 7.4\n2.5 3.2 7.4", L"1.5,3.2,7.4\n2.5,3.2,7.4"},
        {L"Point No X Y Z\n1 12.5 3.2 7.4 oak\n2 13.5 4.2 7.4 elm", L"12.5,3.2,7.4\n13.5,4.2,7.4"},
        {L"X;Y;Z\nOak;12;3;4\nElm;15;3;4", L"12,3,4\n15,3,4"}, // a column without a name
        {L"X;Y;Z;Code\n1;12.5;3.2;7.4;oak\n2;13.5;4.2;7.4;elm", L"12.5,3.2,7.4\n13.5,4.2,7.4"},
        {L"Pile;Length;X;Y\nP1;9.5;12;3;\nP2;9.5;15;3;felled", L"12,3\n15,3"},
        {L"X;Y;Diameter;Z\n12;3;30;101;oak", L"12,3,101"},
        {L"X Y Code Z\n12.5 3.1 70 7.4\n12.5 3.1 71 7.4", L"12.5,3.1,7.4\n12.5,3.1,7.4"},
        {L"No X Y Code Z\n1 12.5 3.1 GR1 7.4\n2 12.5 3.1 GR2 7.4", L"12.5,3.1,7.4\n12.5,3.1,7.4"},
        {L"Oak -5 3.2 7.4\nOak 12 3.5 7.4", L"-5,3.2,7.4\n12,3.5,7.4"},
        {L"5,0.5,2.5\n7,5.5,2.5", L"5,0.5,2.5\n7,5.5,2.5"},             // as the program writes them
        {L"150000.5,120000.25,112350", L"150000.5,120000.25,112350"},   // or in millimeters
        {L"2683100123 1247800457 410137\n2683100125 1247800457 410140", // in millimeters
         L"2683100123,1247800457,410137\n2683100125,1247800457,410140"},
        {L"P1 10 5.2 7.1\nP2 20 5.3 7.2", L"10,5.2,7.1\n20,5.3,7.2"},
        {L"X Y Z I\n1.5 3.2 7.4 45.1\n2.5 3.2 7.4 46.1", L"1.5,3.2,7.4\n2.5,3.2,7.4"},
        {L"@5,0,3\n@0,5,3\n", L"@5,0,3\n@0,5,3\n"},
        {L"12.05.2026;3;4", L"12.05.2026;3;4"},
        {L"12,50,3,20", L"12,50,3,20"}, // with commas in two senses
        {L"2 3", L"2 3"},               // answers
        {L"LINE 0,0 5,5\n\nCIRCLE 1,1 2\n", L"LINE 0,0 5,5\n\nCIRCLE 1,1 2\n"},
        {L"CONE\n0,0\n5 10\n", L"CONE\n0,0\n5 10\n"},
        {L"0,0\n5\n10\n", L"0,0\n5\n10\n"},
        {L"bar\t12 kg", L"bar,12 kg"},
        {L"E 980.00 N 5003.50\nE 981.20 N 5004.10\n", L"980.00,5003.50\n981.20,5004.10\n"}, // each says it
        {L"P7 N5.003,50 E980,00 H101,4 oak\n8; N=5004,1; E=981,2;", L"980.00,5003.50,101.4\n981.2,5004.1"},
        {L"KB-A 7: x = 1, y = -2.5, z = 3", L"1,-2.5,3"},
        {L"X 1 Y 2.5 Z 7\nX 2 Y 2.5 Z 7", L"1,2.5,7\n2,2.5,7"},
        {L"No X1 Y1\n1 12.5 3.2\n2 13.5 4.2", L"12.5,3.2\n13.5,4.2"},
        {L"INSERT tree X 2 Y 3\n5,5\n0", L"INSERT tree X 2 Y 3\n5,5\n0"},
        {L"N45E 12.5\nS30d15'W 4", L"N45E 12.5\nS30d15'W 4"}, // a bearing, and how far
        {L"(setq x 2 y 3)", L"(setq x 2 y 3)"}};
    for (const auto& [pasted, answers] : cases)
        EXPECT_EQ(answersOf(pasted), answers);
    const std::wstring survey = L"1,5000.12,4000.45,100.30,IP\n2,5010.2,4000.4,100.1,EP\n";
    EXPECT_TRUE(mayBeginWithNorth(survey));
    EXPECT_EQ(withNorthFirst(*answersOf(survey)), L"4000.45,5000.12,100.30\n4000.4,5010.2,100.1\n");
    for (const wchar_t* const told :
         {L"12.5,3.2,101.4\n13,4\n", L"12,50\t3,20\t101,4", L"P7 N5003.50 E980.00 H101.4",
          L"Point,Northing,Easting,Elevation\n71,2.200,3.268,100.986", L"LINE 0,0 5,5\n", L""})
        EXPECT_FALSE(mayBeginWithNorth(told)) << zr::toUtf8(told);
    // Points, or lengths; decimals, or two points in a row; a number in front, or X
    using Readings = std::vector<std::wstring>;
    const std::pair<const wchar_t*, Readings> unsure[] = {
        {L"12,5 3,2\n13,5 4,2\n", {L"12.5,3.2\n13.5,4.2\n", L"12,5 3,2\n13,5 4,2\n"}},
        {L"0+000,5 3,2\n0+013,5 4,2", {L"0.5,3.2\n13.5,4.2", L"0+000,5 3,2\n0+013,5 4,2"}},
        {L"1,2\n3 4\n", {}},
        {L"1 2\n3,4\n5\t6\n", {}},
        {L"12,5 3,2\n14,1;5\n", {}},
        {L"No X Y\nP1 12,5 3,2\nP2 13,5 4,2", {L"12.5,3.2\n13.5,4.2", L"No X Y\nP1 12,5 3,2\nP2 13,5 4,2"}},
        {L"0,2.5,1412.3\n1,2.5,1412.4", {L"2.5,1412.3\n2.5,1412.4", L"0,2.5,1412.3\n1,2.5,1412.4"}},
        {L"101.4 691608.12 5334760\n101.4 691608.12 5334760", // an outline ends where it began
         {L"691608.12,5334760\n691608.12,5334760", L"101.4,691608.12,5334760\n101.4,691608.12,5334760"}},
        {L"1,50,3,20\n2,50,3,20", {L"50,3,20\n50,3,20", L"1.50,3.20\n2.50,3.20"}},
        {L"FST 71 3.2 2.2\nOAK 75 3.1 2.4", {L"3.2,2.2\n3.1,2.4", L"71,3.2,2.2\n75,3.1,2.4"}},
        {L"GR1 71 3.2 2.2\nGR1 75 3.1 2.4", {L"3.2,2.2\n3.1,2.4", L"71,3.2,2.2\n75,3.1,2.4"}},
        {L"Point No X Y\n1 3.2 2.2\n3 3.1 2.4", {L"3.2,2.2\n3.1,2.4", L"1,3.2,2.2\n3,3.1,2.4"}},
        {L"Survey from north to east\n2.2 3.2\n2.4 3.1", {L"3.2,2.2\n3.1,2.4", L"2.2,3.2\n2.4,3.1"}},
        {L"X1 Y1 X2 Y2\n0 0 5 5\n5 5 9 9", {}},
        {L"Y X\n2.2 3.2\n2.4 3.1", {L"3.2,2.2\n3.1,2.4", L"2.2,3.2\n2.4,3.1"}},
        {L"1.5 3.2 7.4 9.1\n2.5 3.2 8.4 6.1", {}},                 // two points in a row, or a color
        {L"71 GR1 3.2 2.2 7.4\n72 3.1 2.4 7.4\n73 GR1 3 4 5", {}}, // a code is missing
        {L"Y 3.2 X 2.2", {L"2.2,3.2", L"3.2,2.2"}},
        {L"E 980.00 N 5003.50 101.4 oak 12", {}},
        {L"E 980.00 N 5003.50\nE 981.20", {}},
        {L"R 4500.10 H 5300.20\nR 4501.10 H 5300.20", {}},
        {L"1 12500 3200 oak\n2 13750 3200", {L"12500,3200\n13750,3200", L"1,12500,3200\n2,13750,3200"}},
        {L"No Easting Northing Depth\n1 10.5 20.5 3.25\n2 11.5 20.5 0", // below the water, or above
         {L"10.5,20.5,-3.25\n11.5,20.5,0", L"10.5,20.5,3.25\n11.5,20.5,0"}},
        {L"Ost;Nord;Tiefe (m)\n10,5;20,5;3,25", {L"10.5,20.5,-3.25", L"10.5,20.5,3.25"}}};
    for (const auto& [pasted, readings] : unsure) {
        EXPECT_EQ(answersOf(pasted), std::nullopt);
        EXPECT_EQ(readingsOf(pasted), readings);
    }
}
