// Dimensions, leaders and tolerances as users meet them: from list programs and files, measured, moved, seen.
#include "support/Drafting.h"
#include "support/temporary_folder.h"

#include <fstream>

#include "database/clone/cloner.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "modules/documents/document_state.h"
#include "modules/documents/waiting_followers.h"
#include "runtime/utf8.h"

namespace
{

struct Dimensions : Drafting {
    void make(const std::string& groups) { type("(entmake '((0 . \"DIMENSION\") " + groups + "))\n"); }
    // The newest one, at both ends to such places of these.
    void tie(int place, const std::string& first, const std::string& second)
    {
        const std::string point = " '(1 . \"ZrDbPointRef\") '(72 . " + std::to_string(place) + ") (cons 331 ";
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)" +
             point + first + ")" + point + second + ")))\n");
    }
    const ZrDbStub* at(int index)
    {
        const ZrDbStub* stub = zrdbSpaceOf(database()->modelSpaceId())->first(true);
        for (; stub && index > 0; --index)
            stub = ZrDbSpace::next(stub, true);
        return stub;
    }
    template <class Entity> const Entity* get(int index)
    {
        const ZrDbStub* const stub = at(index);
        return stub ? Entity::cast(const_cast<ZrDbStub*>(stub)->slowObject()) : nullptr;
    }
    std::string textOf(int index)
    {
        const auto* const dimension = get<ZrDbDimension>(index);
        return dimension ? zr::toUtf8(dimension->shownText()) : "none";
    }
};

std::string groupsOf(std::string text) // "0 LINE|10 0|": code and value of each
{
    for (std::size_t at = 0; (at = text.find('|', at)) != text.npos;)
        text[at] = '\n';
    std::string file;
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t end = text.find('\n', at), blank = text.find(' ', at);
        file += text.substr(at, blank - at) + "\n" + text.substr(blank + 1, end - blank - 1) + "\n";
        at = end + 1;
    }
    return file;
}

} // namespace

TEST_F(Dimensions, HideWhatLiesBehindTheirText)
{
    type("ZOOM 0,0 12,8\nLINE 5,0 5,8 \n");
    const auto seenBelowText = [&] {
        const Imvel::Image seen = picture();
        return seen.row(seen.height() - 1 - 320)[500]; // the line
    };
    const auto line = seenBelowText();
    std::vector<Imvel::ImagePixel> colours;
    for (const char* fill : {"0", "1", "2"}) { // nothing, as the background, coloured
        make("(70 . 0) (10 0 5 0) (13 1 2 0) (14 9 2 0) (-3 (\"ZORV\" (1000 . \"DSTYLE\") (1002 . \"{\") "
             "(1070 . 69) (1070 . " +
             std::string(fill) + ") (1070 . 63) (1070 . 3) (1002 . \"}\")))");
        colours.push_back(seenBelowText());
    }
    const Imvel::Image seen = picture();
    EXPECT_EQ(colours[0], line);
    EXPECT_EQ(colours[1], seen.row(100)[100]);
    EXPECT_EQ(colours[2], 0xFF00FF00);
}

TEST_F(Dimensions, SayWhatIsMeasuredAsTheirValuesWant)
{
    const std::string own = "(-3 (\"ZORV\" (1000 . \"DSTYLE\") (1002 . \"{\") ", end = " (1002 . \"}\")))";
    const std::string length = "(70 . 0) (10 0 3 0) (13 0 0 0) (14 7.5 4 0) ";
    const struct {
        std::string groups;
        const char* text;
    } cases[] = {
        {length, "7.5000"},
        {"(70 . 1) (10 0 3 0) (13 0 0 0) (14 3 4 0)", "5.0000"},
        {"(70 . 4) (10 1 1 0) (15 1 3 0)", "R2.0000"},
        {"(70 . 3) (10 0 0 0) (15 3 0 0)", "\u2205"
                                           "3.0000"},
        {"(70 . 5) (15 0 0 0) (13 1 0 0) (14 0 1 0) (10 2 2 0)", "90\u00B0"},
        {"(70 . 2) (13 1 0 0) (14 2 0 0) (15 0 1 0) (10 0 2 0) (16 -1 1 0)", "90\u00B0"},
        {"(70 . 5) (15 0 0 0) (13 1 0 0) (14 0 1 0) (10 2 2 0)" + own +
             "(1070 . 275) (1070 . 1) (1070 . 179) (1070 . 2)" + end,
         "90\u00B0"
         "0'"},
        {"(70 . 5) (15 0 0 0) (13 1 0 0) (14 0 1 0) (10 2 2 0)" + own + "(1070 . 45) (1040 . 5.0)" + end,
         "90\u00B0"}, // lengths are rounded to 5
        {"(70 . 5) (15 0 0 0) (13 1 0 0) (14 3 1 0) (10 2 0.3 0)" + own +
             "(1070 . 179) (1070 . -1) (1070 . 271) (1070 . 2)" + end,
         "18.43\u00B0"}, // as many decimals as lengths
        {"(70 . 70) (10 1 0 0) (13 4 9 0) (14 4 12 0)", "3.0000"},
        {"(70 . 6) (10 1 0 0) (13 4 9 0) (14 8 9 0)", "9.0000"},
        {length + "(1 . \"about <> %%p1\")", "about 7.5000 \u00B1"
                                             "1"},
        {length + own + "(1070 . 271) (1070 . 1) (1070 . 3) (1000 . \"<> mm\")" + end, "7.5 mm"},
        {length + own + "(1070 . 144) (1040 . 2.0) (1070 . 78) (1070 . 8)" + end, "15"},
        {length + own + "(1070 . 277) (1070 . 5)" + end, "7{\\A1;\\H1x;\\S1/2;}"}, // in its middle
        {length + own + "(1070 . 277) (1070 . 5) (1070 . 72) (1070 . 1) (1070 . 47) (1040 . 0.25)" + end,
         "{\\H1x;\\S7 3\\/4^7 1\\/2;}"},
        {length + own + "(1070 . 71) (1070 . 1) (1070 . 47) (1040 . 0.5) (1070 . 48) (1040 . 0.5)" + end,
         "7.5000\u00B1"
         "0.5000"},
        {length + own + "(1070 . 71) (1070 . 1) (1070 . 47) (1040 . 0.5) (1070 . 48) (1040 . 0.25)" + end,
         "\\A1;7.5000{\\H1x;\\S+0.5000^-0.2500;}"},
        {length + own + "(1070 . 72) (1070 . 1) (1070 . 47) (1040 . 0.5) (1070 . 48) (1040 . 0.25)" + end,
         "{\\H1x;\\S8.0000^7.2500;}"},
        {length + own + // a size that is rounded to halves has limits as fine as they are
             "(1070 . 45) (1040 . 0.5) (1070 . 72) (1070 . 1) (1070 . 47) (1040 . 0.02) (1070 . 48) (1040 . "
             "0.01)" +
             end,
         "{\\H1x;\\S7.5200^7.4900;}"},
        {length + own + "(1070 . 170) (1070 . 1) (1070 . 143) (1040 . 10.0)" + end, "7.5000 [75.00]"},
        {length + own +
             "(1070 . 272) (1070 . 2) (1070 . 71) (1070 . 1) (1070 . 47) (1040 . 0.005) (1070 . 48) (1040 . "
             "0.005)" +
             end,
         "7.5000\u00B1"
         "0.005"},
        {length + own + // sixteenths in a style of quarters
             "(1070 . 277) (1070 . 5) (1070 . 272) (1070 . 2) (1070 . 71) (1070 . 1) (1070 . 47) (1040 . "
             "0.0625) (1070 . 48) (1040 . 0.03125)" +
             end,
         "\\A1;7{\\A1;\\H1x;\\S1/2;}{\\H1x;\\S+1\\/16^-1\\/32;}"},
    };
    type("(regapp \"ZORV\")\n");
    int index = 0;
    for (const auto& each : cases) {
        make(each.groups);
        EXPECT_EQ(textOf(index++), each.text) << each.groups;
    }
}

TEST_F(Dimensions, LookAsTheStyleForTheirKindSaysWhereverTheyGo)
{
    const std::string usual = "\u2205"
                              "3.0000",
                      ofKind = "\u2205"
                               "3.0";
    const auto makeStyle = [&](const std::string& name, const std::string& decimals) {
        type("(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n(entmake (subst '(2 . \"" + name +
             "\") (assoc 2 s) (subst '(271 . " + decimals + ") (assoc 271 s) s)))\n");
    };
    const TemporaryFolder folder;
    const std::string file = (folder / "part.dwg").string();
    makeStyle("SHOP", "4");
    makeStyle("SHOP$3", "1");
    make("(3 . \"SHOP\") (70 . 3) (10 0 0 0) (15 3 0 0)");
    type("-WBLOCK " + file + "\n*\nCOPYCLIP ALL\n\nPURGE D *\nRENAME D SHOP WORK\n");
    EXPECT_EQ(textOf(0), ofKind);

    const std::string bind = "BINDTYPE 1\n-XREF A " + file + "\n0,0 1 1 0\n-XREF B part\nEXPLODE ALL \n";
    const struct {
        bool hasStyle;
        std::string comes;
    } ways[] = {{false, "PASTECLIP 0,0\n"},
                {false, "-INSERT *" + file + "\n0,0 1 0\n"},
                {false, bind},
                {true, "PASTECLIP 0,0\n"},
                {true, bind}};
    for (const auto& way : ways) {
        newDrawing();
        if (way.hasStyle)
            makeStyle("SHOP", "4");
        said();
        type(way.comes);
        const std::string told = said();
        EXPECT_EQ(told.find("not as where it comes from: dimension style SHOP") != told.npos, way.hasStyle)
            << told;
        EXPECT_EQ(textOf(0), way.hasStyle ? usual : ofKind) << way.comes;
    }
}

TEST_F(Dimensions, LeaveWhatTheStyleForTheirKindSaysToIt)
{
    type("(setq s (entget (tblobjname \"DIMSTYLE\" (getvar \"DIMSTYLE\"))))\n"
         "(entmake (subst (cons 2 (strcat (getvar \"DIMSTYLE\") \"$3\")) (assoc 2 s) (subst '(271 . 1) "
         "(assoc 271 s) s)))\nDIMPOST D<>\n");
    make("(70 . 3) (10 0 0 0) (15 3 0 0)");
    EXPECT_EQ(textOf(0), "D3.0") << "the decimals of its kind, and what was set since";
}

TEST_F(Dimensions, OfAnglesAreNotRoundedToWholeDegrees)
{
    make("(70 . 5) (13 100 0 0) (14 28.401534 95.881973 0) (15 0 0 0) (10 50 40 0)");
    make("(70 . 5) (13 100 0 0) (14 0 100 0) (15 0 0 0) (10 50 40 0)");
    EXPECT_EQ(textOf(0), "73.5\u00B0");
    EXPECT_EQ(textOf(1), "90\u00B0");
}

TEST_F(Dimensions, AreFramedWhereTheyAreInspected)
{
    make("(70 . 0) (10 0 5 0) (13 1 2 0) (14 9 2 0)");
    inCommand([this] {
        const ZrDbObjectPointer<ZrDbDimension> dimension(get<ZrDbDimension>(0)->objectId(), ZrDb::kForWrite);
        dimension->setInspectionLabel(L"A");
        dimension->setInspectionRate(L"100%");
        dimension->setInspectionFrame(ZrDbDimension::kInspectionLabel | ZrDbDimension::kInspectionRate);
        dimension->setInspection(true);
        EXPECT_EQ(dimension->shownText(), L"8.0000");
    });
    const auto hasPieces = [&](const char* kind, const char* count) {
        type("(sslength (ssget \"X\" '((0 . \"" + std::string(kind) + "\"))))\n");
        return hasSaid(std::string(")\n") + count + "\n");
    };
    const TemporaryFolder folder;
    type("DXFOUT " + (folder / "part.dxf").string() + "\n16\nERASE ALL \nDXFIN " +
         (folder / "part.dxf").string() + "\nEXPLODE ALL \n");
    EXPECT_TRUE(hasPieces("ARC", "2")) << "its round ends";
    EXPECT_TRUE(hasPieces("MTEXT", "3"));
}

TEST_F(Dimensions, KeepAToleranceOfZeroApartFromTheirValue) // 60 would read 600
{
    int index = 0;
    const auto widthOf = [&](const std::string& text) {
        type("(setq e (entmakex '((0 . \"MTEXT\") (10 0 0 0) (40 . 1.0) (1 . \"" + text + "\"))))\n");
        return get<ZrDbMText>(index++)->actualWidth();
    };
    const double joined = widthOf("60\\\\S+1^000;");
    EXPECT_GT(widthOf("60\\\\S+1^ 000;"), joined + 0.2);
}

TEST_F(Dimensions, FollowStretchingAndComeBack)
{
    make("(70 . 0) (10 0 3 0) (13 0 0 0) (14 8 0 0)");
    type("STRETCH C 7,-1 9,1\n\n0,0 2,0\n");
    EXPECT_EQ(textOf(0), "10.0000");
    type("U\n");
    EXPECT_EQ(textOf(0), "8.0000");
    type("MOVE ALL\n\n0,0 1,1\nSCALE ALL\n\n0,0 2\n");
    EXPECT_EQ(textOf(0), "16.0000");
    type("EXPLODE ALL\n\n");
    int texts = 0, all = 0;
    for (; at(all); ++all)
        texts += get<ZrDbMText>(all) != nullptr;
    EXPECT_EQ(texts, 1);
    EXPECT_EQ(all, 1 + 2 + 2 + 2) << "text, extension lines, dimension line round the text, arrowheads";
}

// The window ends in the gap between the corner and the extension line.
TEST_F(Dimensions, GoWithACornerThatIsStretched)
{
    const struct {
        const char *before, *typed;
        double length;
    } cases[] = {
        {"", "STRETCH C 130,2900 -10,3100 \n0,0 0,200\n", 3200},
        {"", "STRETCH CP -10,2900 130,2900 130,3100 -10,3100 \n\n0,0 0,200\n", 3200},
        {"(sssetfirst nil (ssget \"C\" '(130 2900) '(-10 3100)))\n", "STRETCH 0,0 0,200\n", 3200},
        {"", "MOVE C 130,2900 -10,3100 \n0,0 0,200\n", 3000},
        {"-LAYER OFF dims\n\n", "STRETCH C 130,2900 -10,3100 \n0,0 0,200\n", 3000}, // nobody sees it
    };
    type("DIMSCALE 20\nDIMEXO 0.625\nZOOM -500,-500 2000,3500\n-LAYER N dims\n\n");
    for (const auto& [before, typed, length] : cases) {
        type("ERASE ALL \nPLINE 0,0 120,0 120,3000 0,3000 C\n");
        make("(8 . \"dims\") (70 . 0) (13 120 0 0) (14 120 3000 0) (10 900 0 0) (50 . 1.5707963267949)");
        type(before + std::string(typed));
        EXPECT_NEAR(get<ZrDbDimension>(1)->measurement(), length, 1e-6) << before << typed;
    }
    type("-LAYER ON dims\n\nERASE ALL \nPLINE 0,0 120,0 120,3000 0,3000 C\n-BLOCK Post\n0,0 L\n\n-INSERT "
         "Post\n0,0 1 1 0\n"
         "(setq a (entlast))\n");
    make("(8 . \"dims\") (70 . 0) (13 120 0 0) (14 120 3000 0) (10 900 0 0) (50 . 1.5707963267949)");
    type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 a) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 a)))\n"
         "STRETCH C 130,2900 -10,3100 \n0,0 0,200\n");
    EXPECT_EQ(get<ZrDbDimension>(1)->measurement(), 3000) << "blocks keep their length";
    type("STRETCH C 1000,-100 -10,100 \n0,0 0,200\n");
    EXPECT_EQ(get<ZrDbDimension>(1)->measurement(), 3000) << "and go as a whole with their base point";
    EXPECT_EQ(get<ZrDbDimension>(1)->feet().back(), ZrGePoint3d(120, 3200, 0));
}

TEST_F(Dimensions, TurnWithTheSlopeOnWhichTheyLie)
{
    type("UCS 3 0,0,0 1,0,0 0,4,3\nPLINE 0,0 8,0 8,5 0,5 C\n(setq a (entlast))\nUCS W\n");
    make("(70 . 1) (13 8 0 0) (14 8 4 3) (10 9 0 0) (210 0 -0.6 0.8)");
    type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 a) '(91 . 2) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons "
         "331 a)"
         " '(91 . 2)))\nUCS 3 0,0,0 1,0,0 0,0,1\nPLAN C\nZOOM C 4,3 20\nSTRETCH C 10,2 -1,4 \n0,0 0,3\n");
    EXPECT_NEAR(get<ZrDbDimension>(1)->measurement(), std::hypot(4, 6), 1e-9) << said();
    type("UCS W\nPLAN W\n");
}

TEST_F(Dimensions, OfSurfacesFollowTheCurvesOfThese)
{
    const std::string wall = "LINE 0,0 10,0 \n(setq b (entlast))\nEXTRUDE MO SU L  5\n",
                      floor = "PLINE 0,0 10,0 10,6 0,6 C\n(setq b (entlast))\nPLANESURF O L \n",
                      lining = "LINE 0,-1 10,-1 \n(setq b (entlast))\nEXTRUDE MO SU L  5\nSURFOFFSET L  1\n";
    const struct {
        const std::string &surface, changed;
        double length;
        ZrGePoint3d start;
    } cases[] = {
        {wall, "LENGTHEN T 15 9,0 \n", 15, {0, 0, 0}},
        {wall, "SCALE !b !d  0,0 2\n", 20, {0, 0, 0}},
        {wall, "-LAYER N shut\n\nCHPROP !a  LA shut\n\n-LAYER LO shut\n\nSCALE ALL  0,0 2\n", 20, {0, 0, 0}},
        {lining, "MOVE !b  0,0 10,3\n", 10, {10, 3, 0}},
        {floor, "ROTATE !a !b  5,3 180\n", 10, {10, 6, 0}},
    };
    type("ZOOM -20,-20 40,40\n");
    for (const auto& [surface, changed, length, start] : cases) {
        type(surface + "(setq a (entlast))\n");
        make("(70 . 1) (13 0 0 0) (14 10 0 0) (10 0 -2 0)");
        type("(setq d (entlast))\n");
        tie(1, "a", "a");
        type(changed);
        const int last = surface == lining ? 3 : 2;
        ASSERT_TRUE(get<ZrDbDimension>(last)) << said();
        EXPECT_NEAR(get<ZrDbDimension>(last)->measurement(), length, 1e-9) << surface << changed;
        EXPECT_LT(get<ZrDbDimension>(last)->feet().front().distanceTo(start), 1e-9) << surface << changed;
        type("U\n");
        EXPECT_EQ(get<ZrDbDimension>(last)->measurement(), 10) << "one step takes all back: " << changed;
        type("-LAYER U *\n\nERASE ALL \n");
    }
    type("EXTRUDE MO SO\n\n"); // as other tests need it
}

// Where nothing is drawn, the zero point of the whole site stays.
TEST_F(Dimensions, OfARowGoWithTheCornerThatTheyCountFrom)
{
    const struct {
        const char* drawn;
        double moved;
    } cases[] = {{"PLINE 0,0 1000,0 1000,400 0,400 C\n", 80},
                 {"CIRCLE 0,0 20\n", 80},
                 {"PLINE 0,0 9,0 9,9 0,9 C\n-BLOCK post\n5,5 L \n-INSERT post\n5,5 1 1 0\n", 80},
                 {"LINE 10,10 1000,10 \n", 0}};
    type("ZOOM -200,-200 1200,800\n");
    for (const auto& [drawn, moved] : cases) {
        type("ERASE ALL \n" + std::string(drawn));
        for (const char* const place : {"300", "500"})
            make("(70 . 70) (10 0 0 0) (13 " + std::string(place) + " 200 0) (14 " + place + " 500 0)");
        type("STRETCH C 50,450 -50,-50 \n0,0 -80,0\n");
        EXPECT_NEAR(get<ZrDbDimension>(1)->measurement(), 300 + moved, 1e-6) << drawn;
        EXPECT_NEAR(get<ZrDbDimension>(2)->measurement(), 500 + moved, 1e-6) << drawn;
    }
}

// A detail tells the places that it shows. For a hole that is moved in its plate that is wrong.
TEST_F(Dimensions, TellWhenTheirZeroPointGoesAlong)
{
    const struct {
        const char *change, *told;
        bool isNoted;
    } cases[] = {{"MOVE !hole !x !y  0,0 100,30\n", "(50 60)", true},
                 {"ARRAY !hole !x !y  R 1 3 60\n", "(50 60)", true},
                 {"STRETCH C 60,70 40,50  0,0 100,30\n", "(150 90)", false},
                 {"MOVE !plate !hole !x !y  0,0 100,30\n", "(50 60)", false},
                 {"MOVE ALL  0,0 100,30\n", "(50 60)", false}};
    for (const auto& [change, told, isNoted] : cases) {
        type("ERASE ALL \nLINE 0,400 9,400 \nPLINE 0,9 0,200 300,200 300,0 9,0 C\n(setq plate (entlast))\n"
             "CIRCLE 50,60 5\n(setq hole (entlast))\n");
        make("(70 . 70) (10 0 0 0) (13 50 60 0) (14 50 -20 0)");
        type("(setq x (entlast))\n");
        make("(70 . 6) (10 0 0 0) (13 50 60 0) (14 -20 60 0)");
        type("(setq y (entlast))\n" + std::string(change));
        type("(mapcar '(lambda (flags) (setq s (ssget \"_X\" (list '(0 . \"DIMENSION\") (cons 70 flags)))) "
             "(fix (+ 0.5 (cdr (assoc 42 (entget (ssname s (1- (sslength s))))))))) '(102 38))\n");
        const std::string said = this->said();
        EXPECT_NE(said.find("\n" + std::string(told)), said.npos) << change << said;
        EXPECT_EQ(said.find("zero point went along") != said.npos, isNoted) << change << said;
    }
}

TEST_F(Dimensions, TellWhatTheyMeasureBesideTypedTexts)
{
    type("LINE 0,0 8,0 \n");
    for (const char* const text : {"80 cm", "<> wide", ""})
        make("(70 . 0) (10 0 3 0) (13 0 0 0) (14 8 0 0) (1 . \"" + std::string(text) + "\")");
    said();
    type("MOVE ALL\n\n0,0 1,0\n");
    EXPECT_FALSE(hasSaid("something else"));
    type("STRETCH C 8,-1 10,1\n\n0,0 2,0\n");
    EXPECT_TRUE(hasSaid("texts were typed and stay: 1."));
    type("LIST ALL\n\n");
    const std::string list = said();
    EXPECT_NE(list.find("Text: 80 cm\n"), std::string::npos);
    EXPECT_EQ(list.find("Measured: 10.0000\n"), list.rfind("Measured: ")) << "the others show it themselves";
    type("U\nCOPYBASE 0,0 ALL\n\n");
    newDrawing();
    type("INSUNITS 4\nPASTECLIP 0,0\n");
    EXPECT_FALSE(hasSaid("something else"));
}

TEST_F(Dimensions, LieWhereTheyMeasureWhicheverEndIsTheFirst)
{
    const std::string ends[] = {"(13 1 1 0) (14 9 4 0)", "(13 9 4 0) (14 1 1 0)"};
    int index = 0;
    for (const char* kind : {"(70 . 0) (10 0 7 0) ", "(70 . 0) (50 . 1.5707963) (10 12 0 0) ",
                             "(70 . 0) (50 . 0.5) (10 0 7 0) ", "(70 . 1) (10 0 7 0) "}) {
        ZrDbExtents boxes[2];
        for (const int first : {0, 1}) {
            make(kind + ends[first]);
            ASSERT_EQ(get<ZrDbDimension>(index++)->getGeomExtents(boxes[first]), Zorv::eOk);
        }
        EXPECT_EQ(boxes[0].minPoint(), boxes[1].minPoint()) << kind;
        EXPECT_EQ(boxes[0].maxPoint(), boxes[1].maxPoint()) << kind;
    }
}

TEST_F(Dimensions, OfLeaningWallsAreReadFromOneSide)
{
    type("DIMTIH 0\nDIMTOH 0\n");
    for (const char* const top : {"0.4", "0", "-0.4"}) {
        make(std::string("(70 . 1) (10 -1 0 0) (13 0 0 0) (14 ") + top + " 9 0)");
        type(
            "EXPLODE ALL \n(if (> (caddr (assoc 11 (entget (ssname (ssget \"_X\" '((0 . \"MTEXT\"))) 0)))) 0)"
            " \"upwards\")\nERASE ALL \n");
        const std::string lines = said();
        EXPECT_NE(lines.find("\n\"upwards\""), lines.npos) << top << lines;
    }
}

// Text and arrowheads that find no room stand outside; ticks need none.
TEST_F(Dimensions, LeaveNoLineThroughTheirText)
{
    type("ZOOM W 0,0 12,8\n");
    make("(70 . 0) (10 0 3 0) (13 2 1 0) (14 10 1 0)");
    ZrDbExtents wide, narrow;
    ASSERT_EQ(get<ZrDbDimension>(0)->getGeomExtents(wide), Zorv::eOk);
    EXPECT_LT(wide.maxPoint().x, 10.1);
    make("(70 . 0) (10 0 5 0) (13 2 1 0) (14 2.3 1 0)");
    ASSERT_EQ(get<ZrDbDimension>(1)->getGeomExtents(narrow), Zorv::eOk);
    EXPECT_GT(narrow.maxPoint().x, 2.9) << "its text is outside";
    EXPECT_GT(get<ZrDbDimension>(1)->textPosition().x, 2.3);
    type("LINE END 10.05,3.15 NOD 2.02,1.08\n\n");
    ASSERT_TRUE(get<ZrDbLine>(2)) << "lines of dimensions have ends, and their points are nodes";
    EXPECT_EQ(get<ZrDbLine>(2)->startPoint(), ZrGePoint3d(10, 3.18, 0));
    EXPECT_EQ(get<ZrDbLine>(2)->endPoint(), ZrGePoint3d(2, 1, 0));
}

TEST_F(Dimensions, AndLeadersFollowWhatTheyBelongTo)
{
    const TemporaryFolder folder;
    const std::string path = (folder / "theirs.dxf").string();
    std::ofstream(path) << groupsOf(
        "0 SECTION|2 HEADER|9 $HANDSEED|5 200|0 ENDSEC|0 SECTION|2 ENTITIES|"
        "0 LINE|5 50|102 {X_REACTORS|330 60|102 }|8 0|10 0|20 0|11 10|21 0|"
        "0 DIMENSION|5 51|102 {X_REACTORS|330 60|102 }|8 0|70 1|10 0|20 3|13 0|23 0|14 10|24 0|"
        "0 MTEXT|5 53|102 {X_REACTORS|330 54|102 }|8 0|10 5|20 8|40 0.5|71 4|1 note|"
        "0 LEADER|5 54|8 0|71 1|72 0|73 0|76 2|10 0|20 5|10 4|20 8|340 53|213 -1|223 0|233 0|"
        "0 ENDSEC|0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|"
        "0 DIMASSOC|5 60|330 C|100 XxDimAssoc|330 51|90 3|1 XxPointRef|72 13|331 50|1 XxPointRef|72 1|331 50|"
        "0 ENDSEC|0 EOF|");
    type("OPEN " + path + "\n");
    ASSERT_TRUE(get<ZrDbLinearDimension>(1) && get<ZrDbLeader>(3));
    type("(command \"_MOVE\" (handent \"50\") \"\" \"0,0\" \"2,5\")\n");
    EXPECT_EQ(get<ZrDbLinearDimension>(1)->xLine2Point(), ZrGePoint3d(12, 5, 0));
    EXPECT_NEAR(get<ZrDbLinearDimension>(1)->lineDistance(), 3, 1e-9);
    type("(command \"_MOVE\" (handent \"51\") \"\" \"0,0\" \"0,1\")\n");
    EXPECT_EQ(get<ZrDbLinearDimension>(1)->xLine2Point(), ZrGePoint3d(12, 5, 0)) << "only its line moves";
    EXPECT_NEAR(get<ZrDbLinearDimension>(1)->lineDistance(), 4, 1e-9);
    type("(command \"_MOVE\" (handent \"53\") \"\" \"0,0\" \"2,1\")\n");
    EXPECT_EQ(get<ZrDbLeader>(3)->vertexAt(1), ZrGePoint3d(6, 9, 0));
    type("MOVE ALL\n\n0,0 10,0\n");
    EXPECT_EQ(get<ZrDbLeader>(3)->vertexAt(1), ZrGePoint3d(16, 9, 0));
    EXPECT_EQ(get<ZrDbLinearDimension>(1)->xLine2Point(), ZrGePoint3d(22, 5, 0));

    type("BREAK 15,5 17,5\n"); // of the line from 12,5 to 22,5: both ends stay measured
    EXPECT_EQ(get<ZrDbLinearDimension>(1)->xLine2Point(), ZrGePoint3d(22, 5, 0));

    // A program finds what it measures now, and U takes back both.
    type("U\n(progn (setq l (entget (handent \"50\"))) (entmod (subst '(11 52 5 0) (assoc 11 l) l))"
         " (rtos (cdr (assoc 42 (entget (handent \"51\"))))))\n");
    EXPECT_TRUE(hasSaid("\"40.0000\""));
    type("U\n");
    EXPECT_EQ(get<ZrDbLinearDimension>(1)->xLine2Point(), ZrGePoint3d(22, 5, 0));
}

TEST_F(Dimensions, OfOthersFindWhichSideTheyMeasureOrSayThatTheyDont)
{
    const TemporaryFolder folder;
    const std::string path = (folder / "theirs.dxf").string();
    const std::string dimension = "|8 0|70 1|10 0|20 -3|13 0|23 0|14 10|24 0|",
                      ends[] = {"72 13|331 ", "72 1|331 "};
    const auto tie = [&](const char* number, const char* tied, const std::string& first,
                         const std::string& second) {
        return std::string("0 DIMASSOC|5 ") + number + "|330 C|100 XxDimAssoc|330 " + tied +
               "|90 3|1 XxPointRef|" + ends[0] + first + "|1 XxPointRef|" + ends[1] + second + "|";
    };
    std::ofstream(path) << groupsOf(
        "0 SECTION|2 HEADER|9 $HANDSEED|5 200|0 ENDSEC|0 SECTION|2 ENTITIES|"
        "0 LWPOLYLINE|5 50|8 0|90 4|70 1|10 0|20 0|10 10|20 0|10 10|20 4|10 0|20 4|0 DIMENSION|5 51" +
        dimension + "0 DIMENSION|5 52" + dimension + "0 DIMENSION|5 53" + dimension +
        "0 ENDSEC|0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|" + tie("60", "51", "50", "50") +
        tie("61", "52", "50|91 99", "50|91 -1") + tie("62", "53", "150", "150") + "0 ENDSEC|0 EOF|");
    type("OPEN " + path + "\n");
    EXPECT_TRUE(
        hasSaid("Dimensions that don't follow all that they measure, as the file names no such points: 1."))
        << said();
    type("(command \"_SCALE\" (handent \"50\") \"\" \"0,0\" \"1.5\")\n");
    EXPECT_NEAR(get<ZrDbDimension>(1)->measurement(), 15, 1e-9) << "both ends had gone to one corner";
    EXPECT_NEAR(get<ZrDbDimension>(2)->measurement(), 15, 1e-9);
    EXPECT_NEAR(get<ZrDbDimension>(3)->measurement(), 10, 1e-9);
}

// Programs tie both ends as those of a line, though these objects have no first corner, or several sides.
TEST_F(Dimensions, FollowCornersOfWhatIsNoLine)
{
    const char* const drawn[] = {"BOX 0,0 9,4 2\n",
                                 "PLINE 0,0 9,0 9,4 0,4 C\nREGION L \n",
                                 "3DFACE 0,0 9,0 9,4 0,4 \n",
                                 "3DMESH 2 2 0,0 9,0 0,4 9,4\n",
                                 "PLANESURF 0,0 9,4\n",
                                 "CYLINDER 4.5,0 4.5 2\n",
                                 "CIRCLE 4.5,0 4.5\n",
                                 "PLINE 0,0 9,0 9,4 0,4 C\n",
                                 "LINE 0,0 9,0 \n"};
    for (const char* const each : drawn) {
        type("ERASE ALL \n" + std::string(each) + "(setq e (entlast))\n");
        make("(70 . 0) (13 0 0 0) (14 9 0 0) (10 0 -2 0)");
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 e) '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 "
             "e)))\n"
             "SCALE !e \n0,0 2\n");
        EXPECT_EQ(get<ZrDbDimension>(1)->measurement(), 18) << each << said();
    }
}

// On the plan, though the outline lies above it; and programs may not say which sides they mean.
TEST_F(Dimensions, FollowCornersOfOutlinesAtOtherHeights)
{
    const struct {
        const char *outline, *points;
        double size;
    } cases[] = {{"PLINE 0,0 9,0 9,4 0,4 C\n", "(13 9 0 0) (14 9 4 0)", 5},
                 {"3DPOLY 0,0,1 9,0,2 9,4,3 0,4,4 C\n", "(13 9 0 0) (14 9 4 0)", 5},
                 {"PLINE 0,0 9,0 9,4 0,4 C\n", "(13 7 0 0) (14 7 4 0)", 4}}; // there is no corner: untied
    for (const auto& [outline, points, size] : cases) {
        type("ERASE ALL \nELEVATION 2\n" + std::string(outline) + "ELEVATION 0\n(setq e (entlast))\n");
        make("(70 . 0) (10 12 0 0) (50 . 1.5707963267949) " + std::string(points));
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 e) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
             "e)))\n");
        EXPECT_EQ(hasSaid("has no such point"), size == 4) << said();
        type("SCALE !e \n0,0 1.25\n");
        EXPECT_NEAR(get<ZrDbDimension>(1)->measurement(), size, 1e-9) << outline << points << said();
    }
}

// A radius needs no more than the curve, whatever kind of object has the arc.
TEST_F(Dimensions, TellTheRadiusOfAnArchThatIsPartOfAnOutline)
{
    const std::string outline = "PLINE 0,1000 A S 450,1150 900,1000 L 900,0 0,0 C\n(setq o (entlast))\n",
                      joined = "ARC 0,1000 450,1150 900,1000\n(setq o (entlast))\n",
                      halves = "ARC C 450,400 1200,400 450,1150\n(setq a (entlast))\nARC C 450,400 450,1150 "
                               "-300,400\n(setq o (entlast))\n",
                      join = "PLINE 900,1000 900,0 0,0 0,1000 \nJOIN !o L\n\n(setq o (entlast))\n",
                      narrow = "STRETCH C 800,-100 1000,1050\n\n0,0 -18,0\n",
                      rounded = "PLINE 0,0 900,0 900,600 0,600 C\n(setq o (entlast))\nFILLET R 90 P !o\n",
                      radius = "(70 . 4) (10 450 400 0) (15 450 1150 0)",
                      diameter = "(70 . 3) (10 450 -350 0) (15 450 1150 0)",
                      length = "(70 . 8) (10 450 1300 0) (13 0 1000 0) (14 900 1000 0) (15 450 400 0)";
    const auto ref = [](int place, int segment) {
        return " '(1 . \"ZrDbPointRef\") '(72 . " + std::to_string(place) + ") (cons 331 o)" +
               (segment ? " '(91 . " + std::to_string(segment) + ")" : "");
    };
    const struct {
        std::string drawn, dimension, ties, change, value;
    } cases[] = {
        {outline, radius, "'(90 . 2)" + ref(2, 1), narrow, "735.00"},
        {outline, radius, "'(90 . 1)" + ref(2, 1), "MOVE ALL\n\n0,0 100,0\n", "750.00"},
        {outline, radius, "'(90 . 2)" + ref(2, 0), "SCALE !o \n0,0 2\n", "1500.00"},
        {outline, radius, "'(90 . 3)" + ref(3, 0) + ref(2, 1), "ROTATE !o \n0,0 180\n", "750.00"},
        {outline, diameter, "'(90 . 2)" + ref(2, 1), narrow, "1470.00"},
        {outline, diameter, "'(90 . 3)" + ref(10, 1) + ref(10, 1), "MOVE !o \n0,0 100,50\n", "1500.00"},
        {joined, radius, "'(90 . 2)" + ref(2, 0), join + narrow, "735.00"},
        {joined, radius, "'(90 . 2)" + ref(10, 0), join + narrow, "735.00"},
        {halves, radius, "'(90 . 2)" + ref(10, 0), "JOIN !a !o \nSCALE !a \n450,400 2\n", "1500.00"},
        {rounded, "(70 . 4) (10 810 90 0) (15 900 90 0)", "'(90 . 2)" + ref(2, 0), "FILLET R 50 P !o\n",
         "50.00"},
        {outline, length, "'(90 . 3)" + ref(13, 1) + ref(1, 1), "SCALE !o \n0,0 2\n", "1930.50"},
        {"CYLINDER 450,400 750 90\n(setq o (entlast))\n", radius, "'(90 . 2)" + ref(3, 0),
         "MOVE !o \n0,0 100,50\nSCALE !o \n0,0 2\n", "1500.00"},
    };
    for (const auto& [drawn, dimension, ties, change, value] : cases) {
        type("ERASE ALL\n\n" + drawn + "(setq d (entmakex '((0 . \"DIMENSION\") " + dimension + ")))\n" +
             "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) " + ties + "))\n" +
             change + "(strcat \"it is \" (rtos (cdr (assoc 42 (entget d))) 2 2))\n");
        EXPECT_TRUE(hasSaid("\"it is " + value + "\"")) << ties << change << said();
    }
    type("ERASE ALL\n\n" + outline + "(setq d (entmakex '((0 . \"DIMENSION\") " + radius + ")))\n" +
         "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 2)" + ref(2, 1) +
         "))\nPEDIT !o D \n");
    EXPECT_TRUE(hasSaid("what it measured is gone")) << said();
}

TEST_F(Dimensions, TellWhatAnObjectMeasuresThatHasChangedBeforeTheyAreTied)
{
    type("(defun tie (d e place) (entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d)"
         " '(90 . 2) '(1 . \"ZrDbPointRef\") (cons 72 place) (cons 331 e))))\n"
         "(progn (setq e (entmakex '((0 . \"CIRCLE\") (10 0 0 0) (40 . 5.0)))"
         " d (entmakex '((0 . \"DIMENSION\") (70 . 4) (10 0 0 0) (15 5 0 0))))"
         " (command \"SCALE\" e \"\" \"0,0\" 2) (tie d e 3))\n");
    EXPECT_EQ(get<ZrDbDimension>(1)->measurement(), 10);
    type("ERASE ALL \nLINE 0,0 9,0 \n(setq e (entlast))\n");
    make("(70 . 0) (13 0 -1 0) (14 9 -1 0) (10 0 -2 0)");
    type("(tie (entlast) e 1)\n");
    EXPECT_EQ(get<ZrDbLinearDimension>(1)->xLine2Point(), ZrGePoint3d(9, -1, 0)) << "beside the end";
    type("SPHERE 0,0 5\n(setq d (entlast))\n(if (tie (ssname (ssget \"X\" '((0 . \"DIMENSION\"))) 0) d 1) "
         "\"tied\")\n");
    EXPECT_TRUE(hasSaid("no such point where the dimension measures")) << said();
}

TEST_F(Dimensions, RiseWithTheOutlineThatTheyMeasure)
{
    type("(setvar \"ELEVATION\" 1500)\nPLINE 0,0 2000,0 2000,1000 0,1000 C\n(setq o (entlast))\n");
    make("(70 . 1) (13 0 0 1500) (14 2000 0 1500) (10 0 -300 1500)");
    make("(70 . 1) (13 0 0 0) (14 2000 0 0) (10 0 -300 0)"); // in the plan
    for (const char* const dimension : {"(ssname (ssget \"X\" '((0 . \"DIMENSION\"))) 0)",
                                        "(ssname (ssget \"X\" '((0 . \"DIMENSION\"))) 1)"})
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 " +
             std::string(dimension) +
             ") '(90 . 3) '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 o) '(91 . 1)"
             " '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 o) '(91 . 1)))\n");
    const auto* const up = get<ZrDbDimension>(1);
    const auto* const inPlan = get<ZrDbDimension>(2);
    ASSERT_TRUE(up && inPlan) << said();
    const auto heights = [&] { return std::pair(up->elevation(), inPlan->elevation()); };
    type("STRETCH C 1900,-100 2100,1100\n\n0,0 100,0\n");
    EXPECT_EQ(heights(), std::pair(1500., 0.)) << "nothing has risen";
    type("MOVE !o \n0,0,0 0,0,300\n");
    EXPECT_EQ(heights(), std::pair(1800., 300.));
    type("CHPROP !o \nElevation 1600\n\n");
    EXPECT_EQ(heights(), std::pair(1600., 100.));
    type("U\nU\n");
    EXPECT_EQ(heights(), std::pair(1500., 0.));
    type("(progn (setq d (ssname (ssget \"X\" '((0 . \"DIMENSION\"))) 1))"
         " (command \"MOVE\" d \"\" '(0 0 0) '(0 0 90)))\n(entmod (entget d))\n");
    EXPECT_EQ(heights(), std::pair(1500., 0.)) << "they stay with it, also in lists and files";
}

// Their symbol isn't in it: they go on measuring that.
TEST_F(Dimensions, ComeOutOfABlockWhereTheyWere)
{
    type("PLINE 10,2 15,2 15,5 10,5 C\n-BLOCK PLATE\n10,2 L \n-INSERT PLATE\n10,2 1 1 0\n(setq p "
         "(entlast))\n");
    make("(70 . 0) (10 10 1 0) (13 10 2 0) (14 15 2 0)");
    tie(1, "p", "p");
    type("-BLOCK SIZES\n3,1 L \n-INSERT SIZES\n3,1 1 1 0\nEXPLODE L \n");
    const auto* const size = get<ZrDbLinearDimension>(1);
    ASSERT_TRUE(size) << said();
    EXPECT_EQ(size->xLine1Point(), ZrGePoint3d(10, 2, 0));
    type("MOVE !p \n0,0 1,0\n");
    EXPECT_EQ(size->xLine1Point(), ZrGePoint3d(11, 2, 0));
}

// Locking keeps users from changing them; whoever moves a wall still gets its size.
TEST_F(Dimensions, LeadersAndSurfacesFollowOnLockedLayers)
{
    type("(setq l (entmakex '((0 . \"LINE\") (10 0 0 0) (11 10 0 0)))"
         " n (entmakex '((0 . \"MTEXT\") (10 5 5 0) (40 . 1.0) (1 . \"note\"))))\n"
         "-LAYER M kept\n\n(command \"EXTRUDE\" l \"\" 3)\n(setq s (entlast))\n");
    make("(70 . 0) (10 0 3 0) (13 0 0 0) (14 10 0 0)");
    type("(setq d (entlast))\n"
         "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
         "l)))\n"
         "(entmake (list '(0 . \"LEADER\") '(10 0 0 0) '(10 4 4 0) (cons 340 n)))\n"
         "-LAYER S 0\nLO kept\n\n(command \"SCALE\" l \"\" \"0,0\" 2 \"MOVE\" n \"\" \"0,0\" \"3,1\")\n");
    const auto* const dimension = get<ZrDbLinearDimension>(3);
    const auto* const leader = get<ZrDbLeader>(4);
    ASSERT_TRUE(dimension && leader) << said();
    EXPECT_EQ(dimension->xLine2Point(), ZrGePoint3d(20, 0, 0));
    EXPECT_EQ(leader->vertexAt(1), ZrGePoint3d(7, 5, 0));
    type("(command \"AREA\" \"Object\" s)\n");
    EXPECT_TRUE(hasSaid("Area = 60.0000"));
    type("U\nU\n");
    EXPECT_EQ(dimension->xLine2Point(), ZrGePoint3d(10, 0, 0)) << "with what it measures";
}

TEST_F(Dimensions, AreTiedToLinesByPrograms)
{
    type("LINE 0,0 10,0 \n(setq l (entlast))\n-LAYER M free\nLO 0\n\n"); // what is measured stays as it is
    make("(70 . 0) (10 0 3 0) (13 0 0 0) (14 10 0 0)");
    type("LIST L \n");
    EXPECT_TRUE(hasSaid("Associative: No"));
    type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
         "l)))\n");
    type("-LAYER U 0\n\nLIST L \nLENGTHEN T 25 9,0 \n");
    EXPECT_TRUE(hasSaid("Associative: Yes"));
    EXPECT_EQ(get<ZrDbLinearDimension>(1)->xLine2Point(), ZrGePoint3d(25, 0, 0));
    type("REVERSE !l \nLENGTHEN T 30 24,0 \n"); // the other end is its start now
    EXPECT_EQ(get<ZrDbLinearDimension>(1)->xLine2Point(), ZrGePoint3d(30, 0, 0));
}

TEST_F(Dimensions, GoWithTheBoltsOfARowThatIsSpacedAnew)
{
    const struct {
        const char *changed, *text;
        bool isTied;
    } cases[] = {{"(44 . 75.0)", "225", true}, // columns
                 {"(45 . 90.0)", "210", true},
                 {"(41 . 2.0)", "210", true}, // the bolts are wider, and as far apart
                 {"(70 . 5)", "210", true},
                 {"(70 . 3)", "210", false}};
    for (const auto& [changed, text, isTied] : cases) {
        newDrawing();
        type("DIMZIN 8\nCIRCLE 0,0 9\n-BLOCK\nBOLT\n0,0 L \nMINSERT\nBOLT\n0,0 1 1 0 2 4 80 70\n(setq m "
             "(entlast))\n");
        make("(70 . 0) (10 0 150 0) (13 0 80 0) (14 210 80 0)");
        tie(3, "m", "m");
        type("(setq g '" + std::string(changed) +
             " e (entget m))\n(entmod (subst g (assoc (car g) e) e))\nLIST ALL\n\n");
        EXPECT_EQ(textOf(1), text) << changed;
        EXPECT_EQ(hasSaid("Associative: Yes"), isTied) << changed << said();
    }
}

TEST_F(Dimensions, StayInTheirRowUnlessBothEndsLeaveIt)
{
    const struct {
        const char *kind, *moved;
        double farther; // from the middle between the ends
    } cases[] = {
        {"(70 . 0) (50 . 1.5707963267949)", "!c \n0,0 14,0\n", 7},
        {"(70 . 0) (50 . 1.5707963267949)", "!c \n0,0 14,99\n", 7},
        {"(70 . 0) (50 . 1.5707963267949)", "!c !l \n0,0 14,0\n", 0},
        {"(70 . 1)", "!c \n0,0 14,0\n", 0}, // it turns with them
    };
    for (const auto& [kind, moved, farther] : cases) {
        type("ERASE ALL \nLINE 0,0 500,0 \n(setq l (entlast))\nCIRCLE 150,800 35\n(setq c (entlast))\n");
        make(std::string(kind) + " (10 -25 400 0) (13 0 0 0) (14 150 800 0)");
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 3)"
             " (cons 331 c)))\n");
        const auto distance = [&] { return get<ZrDbLinearDimension>(2)->lineDistance(); };
        const double before = distance();
        type("MOVE " + std::string(moved));
        EXPECT_NEAR(distance() - before, farther, 1e-9) << kind << moved;
    }
}

// Its ends change places then, as arcs run counterclockwise.
TEST_F(Dimensions, StayOnTheirSideOfAMirroredArc)
{
    type("ARC C 0,0 10,0 -10,0\n(setq a (entlast))\n");
    make("(70 . 1) (10 10 -2 0) (13 10 0 0) (14 -10 0 0)");
    type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 a) '(1 . \"ZrDbPointRef\") '(72 . 1)"
         " (cons 331 a)))\nMIRROR !a \n30,0 30,1 Y\n");
    EXPECT_NEAR(get<ZrDbAlignedDimension>(1)->dimLinePoint().y, -2, 1e-9);
}

TEST_F(Dimensions, GoWithTheirLineAndAPlacedText)
{
    const std::string line = " (10 10 2 0) (13 0 0 0) (14 10 0 0) (11 7 4 0)", aligned = "(70 . 129)" + line,
                      level = "(70 . 128)" + line,
                      angle = "(70 . 133) (10 4 4 0) (13 10 0 0) (14 0 10 0) (15 0 0 0) (11 7 4 0)",
                      beside = "(70 . 128) (10 10 2 0) (13 0 0 0) (14 10 0 0) (11 50 4 0)";
    const struct {
        std::string kind, typed;
        ZrGePoint3d text;
    } cases[] = {
        {aligned, "MOVE !l \n0,0 0,-20\n", {7, -16, 0}},
        {aligned, "ROTATE !l \n0,0 90\n", {-4, 7, 0}},
        {aligned, "ROTATE !l \n0,0 180\n", {-7, -4, 0}},
        {aligned, "SCALE !l \n-90,0 2\n", {97, 4, 0}},
        {aligned, "LENGTHEN T 20 9,0 \n", {7, 4, 0}},
        {aligned, "STRETCH C 9,-1 11,1 \n0,0 -10,10\n", {-4, 7, 0}}, // their feet, but not their line
        {aligned, "STRETCH C 9,-1 11,1 R !d \n0,0 -10,10\n", {-4, 7, 0}},
        {level, "MIRROR !l \n0,0 0,1 Y\n", {-7, 4, 0}},
        {aligned, "MIRROR !l \n0,0 0,1 Y\n", {-7, 4, 0}},
        {beside, "STRETCH C 9,-1 11,1 R !d \n0,0 -30,0\n", {-60, 4, 0}}, // as far from its ends
        {angle, "ROTATE !l !m \n0,0 180\n", {-7, -4, 0}},
        {angle, "MIRROR !l !m \n0,0 0,1 Y\n", {-7, 4, 0}}};
    for (const auto& [kind, typed, text] : cases) {
        type("ERASE ALL \nLINE 0,0 10,0 \n(setq l (entlast))\nLINE 0,0 0,10 \n(setq m (entlast))\n");
        make(kind);
        const std::string corner = " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l)",
                          ends = " '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 l)",
                          ofBoth = ends + " '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 m)" + corner;
        type(
            "(setq d (entlast))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d)" +
            (kind == angle ? " '(90 . 7)" + ofBoth : " '(90 . 3)" + corner + ends) + "))\n" + typed);
        const auto* const dimension = get<ZrDbDimension>(2);
        EXPECT_LT(dimension->textPosition().distanceTo(text), 1e-9) << kind << typed;
        const auto* const length = ZrDbAlignedDimension::cast(dimension);
        EXPECT_NEAR(length ? std::abs(length->lineDistance()) : 2, 2, 1e-9) << typed;
    }
}

// 20,3 is another corner, and 15,0 none.
TEST_F(Dimensions, MeasureTheCornerToWhichTheirFootIsMoved)
{
    const struct {
        const char* typed;
        ZrGePoint3d foot, later; // after both objects went up by 5
        bool isFree = false;
    } cases[] = {
        {"STRETCH C 9,-1 11,1 R !l !p \n0,0 10,3\n", {20, 3, 0}, {20, 8, 0}},
        {"STRETCH C 9,-1 11,1 R !l !p \n0,0 5,0\n", {15, 0, 0}, {15, 0, 0}, true},
        {"STRETCH C 9,-1 13,1 R !l \n0,0 10,0\n", {10, 0, 0}, {10, 5, 0}}, // with a part of the plan
        {"CIRCLE 10,2 2\nSTRETCH C 9,-1 11,1 R !l \n0,0 10,0\n", {10, 0, 0}, {10, 5, 0}}, // which can't
        {"(entmod (subst '(8 . \"F\") (assoc 8 (entget l)) (entget l)))\n-LAYER\nLO\nF\n\n"
         "STRETCH C 9,-1 11,1 \n0,0 10,0\n-LAYER\nU\nF\n\n",
         {10, 0, 0},
         {10, 5, 0}},
        {"MOVE !d \n0,0 9,3\n", {10, 0, 0}, {10, 5, 0}},
        {"(setq e (entget d))\n(entmod (subst '(14 20 3 0) (assoc 14 e) e))\n", {20, 3, 0}, {20, 8, 0}},
    };
    for (const auto& [typed, foot, later, isFree] : cases) {
        type("ERASE ALL \nLINE 0,0 10,0 \n(setq l (entlast))\nPLINE 12,0 20,3 20,9 \n(setq p (entlast))\n");
        make("(70 . 0) (10 0 -3 0) (13 0 0 0) (14 10 0 0)");
        type("(setq d (entlast))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d)"
             " '(90 . 3) '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1)"
             " (cons 331 l)))\nMOVE !d \n0,0 0,1\n");
        said();
        type(typed);
        EXPECT_EQ(hasSaid("follows nothing now"), isFree) << typed;
        EXPECT_EQ(get<ZrDbLinearDimension>(2)->xLine2Point(), foot) << typed;
        type("MOVE !l !p \n0,0 0,5\n");
        EXPECT_EQ(get<ZrDbLinearDimension>(2)->xLine2Point(), later) << typed;
        EXPECT_EQ(get<ZrDbLinearDimension>(2)->xLine1Point(), ZrGePoint3d(0, 5, 0)) << typed;
    }
}

TEST_F(Dimensions, StayOnTheirSegmentsWhenOthersGetNewNumbers)
{
    const struct {
        const char* typed;
        const char* measured;
        bool isFlat = false; // works in the plane only
    } cases[] = {
        {"FILLET R 1\nFILLET 3,0 6,3\n", "14.0000", true}, // another corner
        {"FILLET R 1\nFILLET 6,2 9,7\n", "14.0000", true}, // its own: the sides beside lie as far apart
        {"FILLET R 1.4\nFILLET P !p\n", "14.0000", true},
        {"CHAMFER D 1 1 P !p\n", "14.0000", true},
        {"REVERSE !p \n", "14.0000"},
        {"BREAK 9,7 11,7\n", "14.0000"},
        {"BREAK 6,0 6,2\n", "14.0000"},                        // as many as before, but they begin elsewhere
        {"PEDIT !p E N N I 12,6 E \n", "14.0000"},             // a corner in its middle
        {"PEDIT !p E I 3,-2 N N N N S N N G E \n", "14.0000"}, // one more before it, one less behind
    };
    for (const char* const drawn : {"PLINETYPE 1\nPLINE", "PLINETYPE 0\nPLINE", "3DPOLY"}) {
        type("ERASE ALL \n" + std::string(drawn) + " 0,0 6,0 6,7 20,7 20,10 0,10 C\n(setq p (entlast))\n");
        make("(70 . 0) (10 0 5 0) (13 6 7 0) (14 20 7 0)");
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 p) '(91 . 3) '(1 . \"ZrDbPointRef\") '(72 . 1)"
             " (cons 331 p) '(91 . 3)))\n");
        for (const auto& [typed, measured, isFlat] : cases) {
            if (isFlat && drawn == std::string_view("3DPOLY"))
                continue;
            const std::string what = std::string(drawn) + ": " + typed;
            type("UNDO M\n" + std::string(typed));
            EXPECT_EQ(textOf(1), measured) << what;
            type("MOVE !p \n0,0\n0,5\nSTRETCH C 17,0 21,99\n\n0,0\n2,0\n"); // it still follows
            const double wanted = std::stod(measured) + 2;
            EXPECT_NEAR(get<ZrDbDimension>(1)->measurement(), wanted, 1e-9) << what;
            type("UNDO B\n");
            EXPECT_EQ(textOf(1), "14.0000") << what;
        }
    }
    type("(setq v (entnext (entnext (entnext (entnext p)))) v (entget v))\n"
         "(entmod (subst '(10 25 7 0) (assoc 10 v) v))\n");
    EXPECT_EQ(textOf(1), "19.0000") << "a program has moved a vertex";
    type("PEDIT !p S \n");
    EXPECT_TRUE(hasSaid("what it measured is gone")) << "its corners don't lie on the curve";
}

// Programs may leave out which side is meant. Its end needn't be that of the whole outline for ever.
TEST_F(Dimensions, OfTheLastSideStayOnIt)
{
    const char *const open = "PLINE 0,0 60,0 60,40 90,40 \n", *const lastSide = "(13 60 40 0) (14 90 40 0)";
    const struct {
        const char *drawn, *groups, *typed;
        double length;
    } cases[] = {
        {open, lastSide, "REVERSE !p \n", 30},
        {open, lastSide, "LINE 120,0 120,20 \nFILLET R 0\nFILLET 120,10 80,40\n", 60},
        {"PLINE 0,0 80,0 80,60 0,60 C\n", "(13 0 60 0) (14 0 0 0)", "FILLET R 5\nFILLET 0,30 10,0\n", 55},
        {"PLINE 0,0 80,0 80,60 0,60 C\n", "(13 0 0 0) (14 80 0 0)",
         "LINE -20,80 220,80 \nCHAMFER D 5 8\nCHAMFER 100,80 80,30\n", 80}, // which opens it
    };
    type("ZOOM -50,-50 200,100\n");
    for (const auto& [drawn, groups, typed, length] : cases) {
        type("ERASE ALL \n" + std::string(drawn) + "(setq p (entlast))\n");
        make("(70 . 1) (10 0 -9 0) " + std::string(groups));
        tie(1, "p", "p");
        type(typed);
        EXPECT_NEAR(get<ZrDbDimension>(1)->measurement(), length, 1e-9) << typed << said();
    }
}

// Directions are known less well there.
TEST_F(Dimensions, InSurveyedPlansFollowAsNearTheOrigin)
{
    type("UCS 3500000,5800000\n\nUCS Z 33\nPLAN \nZOOM -1,-1 2,2\n");
    for (const char* const typed :
         {"BREAK 0.3,0 0.4,0\n", "FILLET R 0.05\nFILLET P 0.3,0\n", "EXPLODE !p \n"}) {
        type("PLINE 0,0 0.6,0 0.6,0.4 0,0.4 C\n(setq p (entlast))\n"
             "(setq d (entmakex (list '(0 . \"DIMENSION\") '(70 . 1) (cons 13 (trans '(0 0 0) 1 0))"
             " (cons 14 (trans '(0.6 0 0) 1 0)) (cons 10 (trans '(0 -0.08 0) 1 0)))))\n");
        tie(1, "p", "p");
        said();
        type(std::string(typed) + "LIST !d \n");
        EXPECT_TRUE(hasSaid("Text: 0.6000\n")) << typed << said();
        type("ERASE ALL \n");
    }
    type("UCS W\nPLAN W\n");
}

// Between lines as in an outline.
TEST_F(Dimensions, TellTheWholeWidthBetweenRoundedCorners)
{
    const struct {
        const char *groups, *typed, *measured;
        bool isTold = false;
    } cases[] = {
        {"(70 . 0)", "FILLET R 1 11,0 12,1\nFILLET 1,0 0,1\n", "12.0000"},
        {"(70 . 0)", "CHAMFER D 1 2 11,0 12,1\n", "12.0000"},
        {"(70 . 0)", "FILLET R 1 11,0 12,1\nERASE L \nFILLET R 2 9,0 12,3\nMOVE ALL \n0,0 5,0\n", "12.0000"},
        {"(70 . 0)", "FILLET R 1 M 11,0 12,1 (list l '(2 0)) 0,1 \n", "12.0000"},
        {"(70 . 1)", "FILLET R 1 11,0 12,1\n", "11.0000", true}, // it would lean
    };
    for (const auto& [groups, typed, measured, isTold] : cases) {
        type("ERASE ALL \nLINE 0,0 12,0 \n(setq l (entlast))\nLINE 12,0 12,6 0,6 0,0 \n");
        make(groups + std::string(" (10 0 -2 0) (13 0 0 0) (14 12 0 0)"));
        type("(setq d (entlast))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) "
             "'(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
             "l)))\n" +
             std::string(typed));
        EXPECT_EQ(textOf(4), measured) << typed;
        EXPECT_EQ(hasSaid("and tell another size: 1"), isTold) << typed;
        type("(caddr (assoc 10 (entget d)))\n");
        EXPECT_TRUE(hasSaid("\n-2.0")) << "its line stays in its row: " << said();
    }
}

// However often they are rounded, and whatever is stretched elsewhere.
TEST_F(Dimensions, FollowTheSidesOfRoundedCorners)
{
    const std::string width = "(70 . 0) (10 0 -2 0) (13 0 0 0) (14 12 0 0)",
                      height = "(70 . 6) (10 0 0 0) (13 12 6 0) (14 14 6 0)",
                      stretch = "STRETCH C -1,5 1,7 \n0,0 2,0\n";
    const struct {
        std::string dimension;
        const char* side;
        std::string typed;
        const char* measured;
    } cases[] = {
        {width, "1", "FILLET R 1 11,0 12,1\n" + stretch, "12.0000"},
        {width, "1", "FILLET R 1 P !p\nFILLET R 2 P !p\nCHAMFER D 1 1 P !p\nSCALE !p \n0,0 2\n", "24.0000"},
        {width, "1", "FILLET R 1 P !p\nFILLET R 0 P !p\nSCALE !p \n0,0 2\n", "24.0000"},
        {height, "2", "FILLET R 1 P !p\nFILLET R 2 P !p\nSCALE !p \n0,0 2\n", "12.0000"},
    };
    for (const auto& [dimension, side, typed, measured] : cases) {
        type("ERASE ALL \nPLINE 0,0 12,0 12,6 0,6 C\n(setq p (entlast))\n");
        make(dimension);
        const std::string segment = "(cons 331 p) '(91 . " + std::string(side) + ")";
        const bool isWidth = dimension == width;
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . " +
             std::string(isWidth ? "3) '(1 . \"ZrDbPointRef\") '(72 . 13) " + segment : "1)") +
             " '(1 . \"ZrDbPointRef\") '(72 . 1) " + segment + "))\n" + typed);
        EXPECT_EQ(textOf(1), measured) << typed << said();
    }
}

// Where its ends lie behind the edge of the outline, too.
TEST_F(Dimensions, KeepTheirLineAsFarBesideAnOutlineThatIsScaled)
{
    const struct {
        const char *drawn, *feet, *sides[2], *rounded;
    } cases[] = {
        {"PLINE 0,0 12,0 12,6 0,6 C", "(13 0 0 0) (14 12 0 0)", {"1", "1"}, "FILLET R 1 P !p\n"},
        {"LINE 0,0 12,0 ", "(13 0 0 0) (14 12 0 0)", {"0", "0"}, "FILLET R 1 11,0 12,1\nFILLET 1,0 0,1\n"},
        {"PLINE 3,0 9,0 12,3 9,6 3,6 0,3 C", "(13 0 3 0) (14 12 3 0)", {"6", "2"}, ""},
    };
    for (const auto& [drawn, feet, sides, rounded] : cases) {
        type("ERASE ALL \n" + std::string(drawn) + "\n(setq p (entlast))\n");
        if (*sides[0] == '0')
            type("LINE 12,0 12,6 0,6 0,0 \n");
        make("(70 . 0) (10 0 -2 0) " + std::string(feet));
        type("(setq d (entlast))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) "
             "'(90 . 3) '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 p) '(91 . " +
             std::string(sides[0]) + ") '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 p) '(91 . " + sides[1] +
             ")))\n" + rounded + "SCALE ALL R !d \n0,0 2\n" +
             "(strcat (rtos (cdr (assoc 42 (entget d)))) \" at \" (rtos (caddr (assoc 10 (entget d)))))\n");
        EXPECT_TRUE(hasSaid("\"24.0000 at -2.0000\"")) << drawn << said();
    }
}

// Also on a sheet that shows it, and where no other dimension follows the plate.
TEST_F(Dimensions, StayInARowBesideAPlateWithHolesThatIsScaled)
{
    for (const auto& [isOnSheet, followsPlate] :
         {std::pair(false, true), {true, true}, {false, false}, {true, false}}) {
        newDrawing();
        type("PLINE 0,0 12,0 12,6 0,6 C\n(setq p (entlast))\nCIRCLE 3,3 1\n(setq a (entlast))\n"
             "CIRCLE 9,3 1\n(setq b (entlast))\nLINE 3,-1 3,7 \n" // an axis, which reaches out of it
             "(defun tie (from to) (entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 "
             "(entlast)) "
             "'(90 . 3) '(1 . \"ZrDbPointRef\") (cons 72 (car from)) (cons 331 (cadr from)) '(91 . 1) "
             "'(1 . \"ZrDbPointRef\") (cons 72 (car to)) (cons 331 (cadr to)) '(91 . 1))))\n");
        if (isOnSheet)
            type("-LAYOUT S Layout1\nERASE ALL\n\nMVIEW -20,-10 40,30\nMSPACE\nZOOM C 10,10 40\nPSPACE\n");
        const std::string space = isOnSheet ? "(67 . 1) " : "";
        make(space + "(70 . 0) (10 0 -2 0) (13 0 0 0) (14 3 3 0)");
        type("(setq edge (entlast))\n" + std::string(followsPlate ? "(tie (list 13 p) (list 3 a))\n" : ""));
        make(space + "(70 . 0) (10 0 -2 0) (13 3 3 0) (14 9 3 0)");
        type("(setq holes (entlast))\n(tie (list 3 a) (list 3 b))\n" +
             std::string(isOnSheet ? "MODEL\nSCALE ALL \n0,0 2\n" : "SCALE ALL R !edge !holes \n0,0 2\n") +
             "(mapcar '(lambda (d) (list (cdr (assoc 42 (entget d))) (caddr (assoc 10 (entget d))))) "
             "(list edge holes))\n");
        EXPECT_TRUE(hasSaid(followsPlate ? "((6.0 -2.0) (12.0 -2.0))" : "((3.0 -2.0) (12.0 -2.0))"))
            << said();
    }
}

// Far away coordinates are rounded more.
TEST_F(Dimensions, StayOnTheQuadrantOfAFlangeThatIsScaledWhereverItLies)
{
    for (const bool isAround : {true, false})
        for (const double away : {0.0, 4512345.25}) {
            type("PLINE 1,1 6,1 6,5 1,5 C\n(setq o (entlast))\nCIRCLE 4," +
                 std::string(isAround ? "3" : "4") + " 3\n");
            make("(70 . 0) (50 . 1.5707963268) (10 7 1 0) (13 6 1 0) (14 6 5 0)");
            type("(setq d (entlast))\n"
                 "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3) "
                 "'(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 o) '(91 . 2) "
                 "'(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 o) '(91 . 2)))\n");
            const std::string place = std::to_string(away);
            type("MOVE ALL  0,0 " + place + ",0\nSCALE ALL R !d \n" + std::to_string(away + 3) +
                 ",3 1.2\n(strcat \"at \" (rtos (- (cadr (assoc 10 (entget d))) " + place + ") 2 4))\n");
            EXPECT_TRUE(hasSaid(isAround ? "at 7.8" : "at 7.6")) << isAround << place;
            type("ERASE ALL \n");
        }
}

// As many sides as before, but another one has the number of theirs.
TEST_F(Dimensions, GoOnToNoOtherSideThatACutPutsInPlaceOfTheirs)
{
    const char *const outline = "PLINE 16,0 16,4 0,4 0,0 C\n", *const open = "PLINE 0,0 0,4 16,4 16,0 \n",
                      *const round = "(entmake '((0 . \"LWPOLYLINE\") (100 . \"ZrDbEntity\") (100 . "
                                     "\"ZrDbPolyline\") (90 . 2) (70 . 1) (10 0 0) (10 16 0) (42 . 1.0)))\n";
    const struct {
        const char *drawn, *side, *feet, *typed, *measured;
        bool isTold = true;
    } cases[] = {
        {outline, "4", "(13 0 0 0) (14 16 0 0)", "LINE -2,-8 -7,-13 \nFILLET 0,1 -4,-10\n", "16.0000"},
        {outline, "4", "(13 0 0 0) (14 16 0 0)", "LINE -2,-8 -7,-13 \nCHAMFER 0,1 -4,-10\n", "16.0000"},
        {open, "3", "(13 16 4 0) (14 16 0 0)", "LINE 20,8 27,15 \nFILLET 1,4 25,13\n", "4.0000"},
        {round, "1", "(13 0 0 0) (14 16 0 0)", "BREAK 8,0 F 14,0 8,8\n", "14.0000", false},
    };
    for (const auto& [drawn, side, feet, typed, measured, isTold] : cases) {
        newDrawing();
        type("ZOOM C 10,0 60\n" + std::string(drawn) + "(setq p (entlast))\n");
        make("(70 . 1) (10 0 -2 0) " + std::string(feet));
        const std::string segment = "(cons 331 p) '(91 . " + std::string(side) + ")";
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) " +
             segment + " '(1 . \"ZrDbPointRef\") '(72 . 1) " + segment + "))\n" + typed);
        EXPECT_EQ(textOf(1), measured) << drawn << typed;
        EXPECT_EQ(hasSaid("is gone"), isTold) << drawn << typed << said();
    }
}

// An angle whose arc stays behind at one of them tells another number there.
TEST_F(Dimensions, FollowAtEachOfTheirScales)
{
    const std::string begin =
                          "(defun at (place e) (list '(1 . \"ZrDbPointRef\") (cons 72 place) (cons 331 e)))\n"
                          "ERASE ALL \nCANNOSCALE 1:2\nLINE 3,0 5,0 \n(setq l (entlast))\n"
                          "LINE 3,0 4.5,1.5 \n(setq k (entlast))\n",
                      tie = "(entmakex (append (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") "
                            "(cons 330 (setq d (entlast)))",
                      scales = "CHPROP !d \nAN\nYes\n\nANNOAUTOSCALE 4\nCANNOSCALE 1:1\nCANNOSCALE 1:2\n";
    const auto isSameAtBoth = [&](const std::string& change) {
        type(change);
        const double size = get<ZrDbDimension>(2)->measurement();
        const ZrGePoint3d text = get<ZrDbDimension>(2)->textPosition();
        type("CANNOSCALE 1:1\n");
        EXPECT_NEAR(get<ZrDbDimension>(2)->measurement(), size, 1e-9) << change;
        EXPECT_LT(get<ZrDbDimension>(2)->textPosition().distanceTo(text), 1) << change; // of other letters
    };
    for (const char* const change : {"MOVE !l !k \n0,0 0,1\n", "STRETCH C 2.9,-0.1 5.1,0.1 \n0,0 0,1\n"}) {
        type(begin);
        make("(70 . 5) (13 5 0 0) (14 4.5 1.5 0) (15 3 0 0) (10 4 0.4 0)");
        type(tie + " '(90 . 7)) (at 1 l) (at 1 k) (at 13 l)))\n" + scales);
        isSameAtBoth(change);
    }
    type(begin);
    make("(70 . 1) (10 3 -0.5 0) (13 3 0 0) (14 5 0 0)");
    type(tie + " '(90 . 3)) (at 13 l) (at 1 l)))\n" + scales);
    isSameAtBoth("MOVE !l \n0,0 0,-5\n");
}

// The line that was the measured edge, wherever its neighbours go.
TEST_F(Dimensions, MeasureTheLinesOfAnExplodedPolyline)
{
    const struct {
        const char *first, *second; // where the second edge begins and ends
    } ties[] = {{"(72 . 13) (cons 331 p) '(91 . 2)", "(72 . 1) (cons 331 p) '(91 . 2)"},
                {"(72 . 1) (cons 331 p) '(91 . 1)", "(72 . 13) (cons 331 p) '(91 . 3)"}};
    for (const char* const drawn : {"PLINETYPE 1\nPLINE", "PLINETYPE 0\nPLINE", "3DPOLY"})
        for (const auto& [first, second] : ties) {
            const std::string what = drawn + std::string(" ") + first;
            type("ERASE ALL \n" + std::string(drawn) + " 0,6 0,0 10,0 10,6 C\n(setq p (entlast))\n");
            make("(70 . 0) (10 0 5 0) (13 0 0 0) (14 10 0 0)");
            type(
                "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
                " '(1 . \"ZrDbPointRef\") '" +
                std::string(first) + " '(1 . \"ZrDbPointRef\") '" + second + "))\n");
            const auto feet = [this] {
                const auto* const dimension = get<ZrDbLinearDimension>(0);
                return std::vector{dimension->xLine1Point(), dimension->xLine2Point()};
            };
            type("EXPLODE !p \nMOVE 0,3 10,3 \n0,0\n2,0\n");
            EXPECT_EQ(feet(), (std::vector{ZrGePoint3d(0, 0, 0), ZrGePoint3d(10, 0, 0)})) << what;
            type("MOVE 5,0 \n0,0\n0,-2\n");
            EXPECT_EQ(feet(), (std::vector{ZrGePoint3d(0, -2, 0), ZrGePoint3d(10, -2, 0)})) << what;
        }
}

// Whether they were tied to the reference or to an object in its block.
TEST_F(Dimensions, MeasureWhatComesOutOfAnExplodedBlock)
{
    const std::string outline = "PLINE 0,0 8,0 8,2 0,2 C\n",
                      larger = "MOVE 6,0 \n0,0\n0,3\nSCALE 6,3 \n2,3\n2\n";
    const struct {
        std::string drawn, first, second, typed, text;
    } cases[] = {
        {outline, "(72 . 1) (cons 331 a)", "(72 . 1) (cons 331 a)", larger, "16.0000"},
        {outline + "-BLOCK Within\n0,0 L \n-INSERT Within\n0,0 1 1 0\n", "(72 . 1) (cons 331 a)",
         "(72 . 1) (cons 331 a)", larger, "16.0000"},
        {outline, "(72 . 13) (cons 331 p) '(91 . 1)", "(72 . 1) (cons 331 p) '(91 . 1)", larger, "16.0000"},
        {"CIRCLE 8,0 1\nCIRCLE 0,0 4\n", "(72 . 3) (cons 331 a)", "(72 . 3) (cons 331 a)",
         "MOVE 6,0 \n0,0\n3,0\n", "5.0000"},
    };
    for (const auto& [drawn, first, second, typed, text] : cases) {
        newDrawing();
        type("ZOOM C 10,0 60\n" + drawn +
             "-BLOCK Leaf\n0,0 ALL\n\n-INSERT Leaf\n2,0 1 1 0\n(setq a (entlast) p (cdr (assoc -2 (tblsearch "
             "\"BLOCK\" \"Leaf\"))))\n");
        make("(70 . 0) (10 0 -3 0) (13 2 0 0) (14 10 0 0)");
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '" +
             first + " '(1 . \"ZrDbPointRef\") '" + second + "))\nEXPLODE !a \n" + typed);
        EXPECT_EQ(textOf(0), text) << drawn << first << said();
    }
}

// They had stayed as soon as there was another one, and gone over to that when theirs was erased.
TEST_F(Dimensions, StayWithTheirReferenceAmongSeveral)
{
    type("ZOOM C 10,0 60\nPLINE 0,0 8,0 8,2 0,2 C\n-BLOCK Leaf\n0,0 L\n\n-INSERT Leaf\n0,0 1 1 0\n"
         "(setq a (entlast) p (cdr (assoc -2 (tblsearch \"BLOCK\" \"Leaf\"))))\n");
    make("(70 . 0) (10 0 -3 0) (13 0 0 0) (14 8 0 0)");
    type("(setq d (entlast))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d)"
         " '(90 . 3) '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 p) '(91 . 1) '(1 . \"ZrDbPointRef\")"
         " '(72 . 1) (cons 331 p) '(91 . 1)))\nCOPY !a !d \n0,0 0,10\n\n");
    const auto footOf = [this](int index) { return get<ZrDbLinearDimension>(index)->xLine1Point(); };
    type("MOVE !a \n0,0 1,0\nMOVE 4,10 \n0,0 2,0\n");
    EXPECT_EQ(footOf(1), ZrGePoint3d(1, 0, 0));
    EXPECT_EQ(footOf(3), ZrGePoint3d(2, 10, 0));
    type("ERASE !a \n");
    EXPECT_TRUE(hasSaid("what it measured is gone (8.0000)")) << "which of the two";
    EXPECT_EQ(footOf(0), ZrGePoint3d(1, 0, 0));
}

TEST_F(Dimensions, GoWithWhatJoinsOthers)
{
    for (const char* const joins : {"JOIN !l !p \n", "PEDIT !l Y J !p \n\n"}) {
        type("ERASE ALL \nPLINE 14,6 14,0 10,0 \n(setq p (entlast))\nLINE 0,0 10,0 \n(setq l (entlast))\n");
        make("(70 . 0) (10 12 -2 0) (13 14 0 0) (14 10 0 0)");
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 p) '(91 . 2) '(1 . \"ZrDbPointRef\") '(72 . 1)"
             " (cons 331 p) '(91 . 2)))\n");
        type(std::string(joins) + "MOVE 5,0 \n0,0\n0,5\n");
        type("(setq d (entget (ssname (ssget \"_X\" '((0 . \"DIMENSION\"))) 0)))\n"
             "(list (assoc 13 d) (assoc 14 d))\n");
        EXPECT_TRUE(hasSaid("((13 14.0 5.0 0.0) (14 10.0 5.0 0.0))")) << joins;
    }
}

// One is the corner of the other then.
TEST_F(Dimensions, KeepBothFeetWhenTheirLinesAreJoined)
{
    for (const char* const joins : {"JOIN !a !b \n", "JOIN !b !a \n", "PEDIT !b Y J !a \n\n"}) {
        type("ERASE ALL \nLINE 0,0 2,1 \n(setq a (entlast))\nLINE 2,1 4,0 \n(setq b (entlast))\n");
        make("(70 . 0) (10 0 -2 0) (13 0 0 0) (14 4 0 0)");
        type("(setq d (entlast))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d)"
             " '(90 . 3) '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 a) '(1 . \"ZrDbPointRef\") '(72 . 1)"
             " (cons 331 b)))\n" +
             std::string(joins) + "(list (assoc 13 (entget d)) (assoc 14 (entget d)))\n");
        EXPECT_TRUE(hasSaid("((13 0.0 0.0 0.0) (14 4.0 0.0 0.0))")) << joins;
    }
}

// Also where a program has tied them to the ends of the whole.
TEST_F(Dimensions, StayAtTheEndsOfWhatIsClosed)
{
    for (const char* const closes : {"JOIN !a !b \n", "JOIN !b !a \n", "PEDIT !a C \n"}) {
        type("ERASE ALL \nPLINE 0,0 4,0 4,3 0,3 \n(setq a (entlast))\nPLINE 0,0 -4,0 -4,3 0,3 \n(setq b "
             "(entlast))\n");
        make("(70 . 0) (10 2 1 0) (13 0 0 0) (14 0 3 0) (50 . 1.570796)");
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 a) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
             "a)))\n");
        type(std::string(closes) + "MOVE 4,1 \n0,0\n0,5\n");
        type("(setq d (entget (ssname (ssget \"_X\" '((0 . \"DIMENSION\"))) 0)))\n"
             "(list (assoc 13 d) (assoc 14 d))\n");
        EXPECT_TRUE(hasSaid("((13 0.0 5.0 0.0) (14 0.0 8.0 0.0))")) << closes;
    }
}

// Programs that tie them to any place on a side count each in their own way where that is.
TEST_F(Dimensions, KeepTheirPlaceBetweenTheEndsOfASide)
{
    const struct {
        const char *typed, *sizes; // of a polyline, a line and an arc
    } cases[] = {
        {"", "3.0000 3.0000 4.0000 "},
        {"MOVE !p !l !a  0,0 0,1\n", "3.0000 3.0000 4.0000 "},
        {"REVERSE !p !l \nMOVE !p !l  0,0 0,1\n", "3.0000 3.0000 4.0000 "},
        {"SCALE !p !l !a  0,0 2\n", "6.0000 6.0000 8.0000 "},
        {"EXPLODE !p \nMOVE 5,0  0,0 0,1\n", "3.0000 3.0000 4.0000 "},
        {"BREAK !p F 7,0 8,0\nBREAK !l F 7,9 8,9\nBREAK !a F 0,25 -3,24\n", "3.0000 3.0000 4.0000 "},
        {"LENGTHEN T 15 9,9 \nFILLET R 1 5,0 10,3\n", "3.0000 3.0000 4.0000 "},
        {"LINE 10,9 14,9 \nJOIN !l L \n", "3.0000 3.0000 4.0000 "},
    };
    type("ZOOM C 5,10 60\nPLINE 0,0 10,0 10,5 \n(setq p (entlast))\nLINE 0,9 10,9 \n(setq l "
         "(entlast))\nARC C 0,20 5,20 -5,20\n(setq a (entlast))\n");
    for (const auto& [points, object] : {std::pair("(13 0 0 0) (14 3 0 0)", "p"),
                                         {"(13 0 9 0) (14 3 9 0)", "l"},
                                         {"(13 0 20 0) (14 4 23 0)", "a"}}) {
        make(std::string("(70 . 0) (10 5 15 0) ") + points);
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 2)"
             " '(1 . \"ZrDbPointRef\") '(72 . 10) (cons 331 " +
             std::string(object) + ") '(91 . 0) '(40 . 0.9)))\n");
    }
    for (const auto& [typed, sizes] : cases) {
        type("UNDO M\n" + std::string(typed));
        std::string told;
        for (int i = 0; at(i); ++i)
            told += get<ZrDbDimension>(i) ? textOf(i) + " " : "";
        EXPECT_EQ(told, sizes) << typed;
        type("UNDO B\n");
    }
    type("BREAK !l F 2,9 4,9\n");
    EXPECT_TRUE(hasSaid("is gone (3.0000)"));
}

TEST_F(Dimensions, AtCrossingsFollowTheLineAcrossThem)
{
    type("ZOOM C 5,5 40\nLINE 0,0 10,0 \n(setq p (entlast))\nLINE 3,-2 3,2 \n(setq q (entlast))\n");
    make("(70 . 0) (10 0 5 0) (13 0 0 0) (14 3 0 0)");
    type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 p) '(1 . \"ZrDbPointRef\") '(72 . 6) (cons 331 p)"
         " (cons 332 q)))\n");
    for (const auto& [typed, size] : {std::pair("MOVE !q  0,0 1,0\n", "4.0000"),
                                      {"MOVE !p !q  0,0 1,1\n", "3.0000"},
                                      {"MOVE !p  0,0 0,1\n", "3.0000"}}) {
        type("UNDO M\n" + std::string(typed));
        EXPECT_EQ(textOf(2), size) << typed;
        type("UNDO B\n");
    }

    // Along a wall that another one meets at its end.
    type("ERASE ALL \nLINE 0,0 10,0 \n(setq p (entlast))\nLINE 10,0 10,8 \n(setq q (entlast))\n");
    make("(70 . 1) (10 0 5 0) (13 0 0 0) (14 10 0 0)");
    type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 p) '(1 . \"ZrDbPointRef\") '(72 . 6) (cons 331 p)"
         " (cons 332 q)))\nMOVE !p  0,0 0,3\n");
    EXPECT_EQ(textOf(2), "10.0000");
}

TEST_F(Dimensions, StayAtTheirLineWhenOthersJoinIt)
{
    // What JOIN makes is the newest object.
    for (const auto& [joins, place] :
         {std::pair{"PEDIT !l Y J ALL\n\n\n", 1}, {"JOIN !l ALL\n\n", 0}, {"JOIN ALL\n\n", 0}}) {
        type("ERASE ALL \nLINE 0,0 10,0 \n(setq l (entlast))\nLINE 10,0 14,6 \n");
        make("(70 . 0) (10 0 5 0) (13 0 0 0) (14 10 0 0)");
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
             "l)))\n");
        type(joins);
        EXPECT_EQ(textOf(place), "10.0000") << joins;
        type("STRETCH C 9,-1 11,1\n\n0,0\n3,0\n");
        EXPECT_EQ(textOf(place), "13.0000") << joins;
    }
}

TEST_F(Dimensions, GoOnMeasuringTheLegThatBecomesOneWithItsTop)
{
    for (const char* const typed : {"UNION !top !leg \n", "UNION !leg !top \n"}) {
        type("ERASE ALL \nBOX 0,0,7 9,6,8\n(setq top (entlast))\nBOX 1,1,0 2,2,7\n(setq leg (entlast))\n"
             "(setq d (entmakex '((0 . \"DIMENSION\") (70 . 0) (10 0 -1 0) (13 1 1 0) (14 2 1 0))))\n"
             "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 leg) '(1 . \"ZrDbPointRef\") '(72 . 13)"
             " (cons 331 leg)))\n");
        said();
        type(typed);
        EXPECT_EQ(said().find("stays where it is"), std::string::npos) << typed;
        type("SCALE 0,0,7 \n0,0\n3\n(cdr (assoc 42 (entget d)))\n");
        EXPECT_TRUE(hasSaid("\n3.0")) << typed;
    }
}

// What ended between two sides that are one by now doesn't jump to where both end.
TEST_F(Dimensions, StayWhereTheirCornerHasMeltedAway)
{
    const struct {
        const char *drawn, *first, *second; // what is measured there, and which end of it
        const char* typed;
    } cases[] = {
        {"LINE 0,0 4,0 \n(setq a (entlast))\nLINE 4,0 6,0 \n", "13 a", "1 a", "JOIN !a !b \n"},
        {"LINE 0,0 4,0 \n(setq a (entlast))\nLINE 6,0 4,0 \n", "13 a", "1 a", "JOIN !b !a \n"},
        {"ARC 4,0 2,2 0,0\n(setq a (entlast))\nARC C 2,0 0,0 2,-2\n", "1 a", "13 a", "JOIN !a !b\n\n"},
        {"BOX 0,0 4,4 3\n(setq a (entlast))\nBOX 4,0 6,4 3\n", "1 a", "1 a", "UNION !a !b \n"},
        {"PLINE 0,0 4,0 6,0 6,3 \n(setq a (entlast))\n", "13 a", "1 a", "PEDIT !a E S N N G E \n"},
        {"PLINE 0,0 4,0 6,0 6,3 \n(setq a (entlast))\n", "13 a", "1 a",
         "(entmod (list (cons -1 a) '(90 . 3) '(10 0 0) '(10 6 0) '(10 6 3)))\n"},
    };
    const auto end = [](const std::string& which) {
        const std::size_t blank = which.find(' ');
        return " '(1 . \"ZrDbPointRef\") '(72 . " + which.substr(0, blank) + ") (cons 331 " +
               which.substr(blank + 1) + ")";
    };
    for (const auto& [drawn, first, second, typed] : cases) {
        type("ERASE ALL \nZOOM C 3,0 20\n" + std::string(drawn) + "(setq b (entlast))\n");
        type("(setq d (entmakex '((0 . \"DIMENSION\") (70 . 0) (10 0 9 0) (13 0 0 0) (14 4 0 0))))\n"
             "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)" +
             end(first) + end(second) + "))\n");
        said();
        type(typed);
        EXPECT_TRUE(hasSaid("stays where it is at one end")) << typed;
        type("(cdr (assoc 42 (entget d)))\n");
        EXPECT_TRUE(hasSaid("\n4.0")) << typed;
        type("MOVE !d \n0,0 3,-2\n(cdr (assoc 42 (entget d)))\n"); // to make room
        EXPECT_TRUE(hasSaid("\n4.0")) << typed;
    }
}

TEST_F(Dimensions, GoAfterWhatTheyMeasureAtTheirFreeEnd)
{
    type("LINE 0,0 0,1 \n(setq a (entlast))\nLINE 10,0 10,6 \n(setq b (entlast))\n");
    make("(70 . 1) (10 0 -3 0) (13 0 0 0) (14 10 0 0)");
    type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (setq d (entlast))) "
         "'(90 . 1) '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 a)))\n");
    type("MOVE !b \n0,0 3,0\nMOVE !d \n0,0 3,0\n");
    EXPECT_NEAR(get<ZrDbDimension>(2)->measurement(), 13, 1e-9);
    type("MOVE !d \n0,0 2,-2\n");
    EXPECT_NEAR(get<ZrDbDimension>(2)->measurement(), 13, 1e-9) << "to make room";
}

TEST_F(Dimensions, GoWithTheCopyOfABlockThatTheyMeasure)
{
    type("CIRCLE 0,0 1\n-BLOCK Column\n0,0 L\n\n-INSERT Column\n0,0 1 1 0\n-INSERT Column\n10,0 1 1 0\n"
         "ZOOM C 5,0 20\n(setq b (entlast))\n");
    for (const char* const picks : {"(ssname (ssget '(1 0)) 0)", "(car (nentselp '(1 0 0)))"}) {
        type("(setq a " + std::string(picks) + " b2 (if (= a (car (nentselp '(1 0 0)))) a b))\n");
        make("(70 . 0) (10 0 3 0) (13 0 0 0) (14 10 0 0)");
        type("(setq d (entlast))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d)"
             " '(90 . 3) '(1 . \"ZrDbPointRef\") '(72 . 3) (cons 331 a) '(1 . \"ZrDbPointRef\") '(72 . 3)"
             " (cons 331 b2)))\nMOVE !b \n0,0\n5,0\n(cdr (assoc 42 (entget d)))\n");
        EXPECT_TRUE(hasSaid("\n15.0")) << picks << said();
        type("U\nU\n");
    }
}

// With another base point, so that each bay lies where its neighbour was.
TEST_F(Dimensions, FollowABlockFromAFileThatWasDrawnElsewhere)
{
    const TemporaryFolder folder;
    const std::string narrow = (folder / "narrow.dwg").string(), wide = (folder / "wide.dwg").string();
    const auto bay = [](int from, int to) {
        const std::string left = std::to_string(from), right = std::to_string(to);
        return "PLINE " + left + ",0 " + right + ",0 " + right + ",2 " + left + ",2 C\n";
    };
    type("ZOOM C 20,0 90\n" + bay(0, 8) + bay(8, 16) + bay(16, 24) + "-WBLOCK " + narrow + "\n\n0,0 ALL \n" +
         bay(8, 19) + bay(19, 30) + bay(30, 41) + "-WBLOCK " + wide + "\n\n8,0 ALL \n");
    const struct {
        std::string placed, changed;
    } ways[] = {
        {"-INSERT\nShelf=" + narrow + "\n0,0 1 1 0\n", "-INSERT\nShelf=" + wide + "\nY\n90,0 1 1 0\n"},
        {"-XREF A " + narrow + "\n0,0 1 1 0\n", "-XREF P narrow\n" + wide + "\n"},
    };
    for (const auto& [placed, changed] : ways) {
        type("ERASE ALL \n" + placed + "(setq a (entlast))\n");
        make("(70 . 0) (10 0 4 0) (13 8 2 0) (14 16 2 0)");
        tie(1, "a", "a");
        type(changed);
        EXPECT_EQ(get<ZrDbDimension>(1)->feet(), (std::vector<ZrGePoint3d>{{11, 2, 0}, {22, 2, 0}}))
            << changed << said();
    }
}

TEST_F(Dimensions, TellWhenABlockLosesTheCornerThatTheyMeasure)
{
    type("ZOOM C 10,0 60\nPLINE 0,0 8,0 8,2 0,2 C\n-BLOCK Leaf\n0,0 L\n\n-INSERT Leaf\n0,0 1 1 0\n"
         "-BLOCK Door\n-3,0 L\n\n-INSERT Door\n-3,0 1 1 0\n(setq a (entlast))\n");
    make("(70 . 0) (10 0 -3 0) (13 0 0 0) (14 8 0 0)");
    type("(setq d (entlast))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d)"
         " '(90 . 3) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 a) '(1 . \"ZrDbPointRef\") '(72 . 1)"
         " (cons 331 a)))\n");
    make("(70 . 0) (10 0 -5 0) (13 -3 0 0) (14 40 0 0)"); // of where the door stands, whatever it shows
    type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 1)"
         " '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 a)))\n"); // though nothing ends there
    const struct {
        const char* change;
        bool isThere;
    } cases[] = {
        {"LINE 20,0 28,0 \n-BLOCK Leaf\nY\n20,0 L\n\n", true},
        {"CIRCLE 24,1 4\n-BLOCK Leaf\nY\n20,0 L\n\n", false},
    };
    for (const auto& [change, isThere] : cases) {
        said();
        type(change);
        EXPECT_EQ(hasSaid("The dimension stays where it is"), !isThere) << change;
        type("MOVE !a \n0,0\n0,5\n(cdr (assoc 13 (entget d)))\n");
        EXPECT_TRUE(hasSaid(isThere ? "\n(0.0 5.0 0.0)" : "\n(0.0 0.0 0.0)")) << change;
        type("U\n");
        if (!isThere)
            type("U\n");
    }
}

TEST_F(Dimensions, GoWithTheSymbolThatAProgramPutsElsewhereInPlaceOfAnother)
{
    type("ZOOM C 10,0 60\nPLINE 0,0 8,0 8,2 0,2 C\n-BLOCK Door\n0,0 L\n\nPLINE 0,0 8,0 8,2 0,2 C\n"
         "LINE 0,0 8,2 \n-BLOCK Gate\n0,0 W -1,-1 9,3 \n-INSERT Door\n0,0 1 1 0\n(setq a (entlast))\n");
    make("(70 . 0) (10 0 -3 0) (13 0 0 0) (14 8 0 0)");
    type("(setq d (entlast))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d)"
         " '(90 . 3) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 a) '(1 . \"ZrDbPointRef\") '(72 . 1)"
         " (cons 331 a)))\n(setq l (subst '(2 . \"Gate\") '(2 . \"Door\") (entget a)))\n"
         "(entmod (subst '(10 5 1 0) (assoc 10 l) l))\n(cdr (assoc 14 (entget d)))\n");
    EXPECT_TRUE(hasSaid("\n(13.0 1.0 0.0)"));
}

// One that has taken the place of the only one of its kind is known by that, and so are the sides of a frame.
TEST_F(Dimensions, FollowTheCornersOfABlockThatIsMadeAnew)
{
    const auto drawAgain = [](const std::string& pieces) {
        return pieces + "-BLOCK Truss\nY\n0,20 W -9,19 30,30\n\n";
    };
    const std::string outline = "PLINE 0,20 8,24 16,20 C\n",
                      frame = "LINE 0,20 16,20 16,24 0,24 0,20 \nCIRCLE 8,22 1\n",
                      board = "PLINE 0,20 16,20 16,30 0,30 C\n",
                      hatch = "-HATCH P ANSI31\n(sqrt 2)\n0 8,21 \n"; // its lines end at the old corners
    const struct {
        std::string pieces, change;
        const char* sizes; // the span, the gap to the next one
    } cases[] = {
        {outline, drawAgain("PLINE 0,20 9,24 18,20 C\n"), "18.0000 2.0000"},
        {outline, drawAgain("PLINE 17,20 8,25 -1,20 C\nLINE 16,20 16,22 \n"), "18.0000 2.0000"},
        {outline,
         "(setq l (entget (cdr (assoc -2 (tblsearch \"BLOCK\" \"Truss\")))))\n"
         "(entmod (subst '(10 17 0) '(10 16.0 0.0) l))\n",
         "17.0000 3.0000"},
        {outline, drawAgain("PLINE 0,21 1,20 17,20 18,21 9,24 C\n"), "18.0000 2.0000"},   // other corners
        {outline, drawAgain("PLINE 1,20 17,20 A 17,24 L 1,24 A CL\n"), "16.0000 4.0000"}, // nobody knows
        {frame, drawAgain("LINE -1,20 17,20 17,24 -1,24 -1,20 \nCIRCLE 8,22 2\n"), "18.0000 2.0000"},
        {board + hatch, drawAgain("PLINE -1,20 16,20 16,30 -1,30 C\n" + hatch), "17.0000 3.0000"},
        {outline + hatch, drawAgain("PLINE -1,20 17,20 18,21 9,24 C\n" + hatch), "19.0000 1.0000"},
    };
    const std::string tie =
        "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast))"
        " '(90 . 3) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 a) '(1 . \"ZrDbPointRef\")"
        " '(72 . 1) (cons 331 ";
    for (const auto& [pieces, change, sizes] : cases) {
        type("NEW\n\nZOOM C 20,10 60\n" + pieces +
             "-BLOCK Truss\n0,20 ALL\n\n-INSERT Truss\n2,0 1 1 0\n(setq a (entlast))\n"
             "-BLOCK House\n0,0 L\n\n-INSERT House\n0,0 1 1 0\n(setq a (entlast))\n" // blocks in blocks, too
             "-INSERT Truss\n22,0 1 1 0\n(setq b (entlast))\n");
        make("(70 . 0) (10 0 -3 0) (13 2 0 0) (14 18 0 0)");
        type(tie + "a)))\n");
        make("(70 . 0) (10 0 -3 0) (13 18 0 0) (14 22 0 0)");
        type(tie + "b)))\n" + change);
        EXPECT_EQ(textOf(2) + " " + textOf(3), sizes) << change << said();
    }
    type("ERASE !a \nU\nLINE 0,20 9,24 \n-BLOCK Truss\nY\n0,20 L\n\n");
    EXPECT_TRUE(hasSaid("\n2 dimensions stay where they are: what"));
    EXPECT_FALSE(hasSaid("at one end")) << "it has lost both";
}

// Where another desk, or another corner of it, has come to the place of the one that was measured.
TEST_F(Dimensions, StayWithTheirDeskWhenAllOfABlockHasMovedByOne)
{
    const std::string desk = "-BLOCK Desk\n0,50 W -39,49 59,69 \n", hall = "-BLOCK Hall\n",
                      again = "-BLOCK Hall\nY\n", all = "0,50 W -39,49 59,69 \n",
                      one = "PLINE 0,50 4,50 4,51 0,51 C\n", next = "PLINE 10,50 14,50 14,51 10,51 C\n",
                      before = "PLINE -10,50 -6,50 -6,51 -10,51 C\n";
    const struct {
        std::string drawn, drawnAnew;
        const char* corner; // that was at 4,0
    } cases[] = {
        {one + next, before + one, "-6 0"},
        {one + next, before + one + next, "4 0"}, // it got another one in front
        {one + desk + "-INSERT Desk\n0,50 1 1 0\n-INSERT Desk\n10,50 1 1 0\n",
         "-INSERT Desk\n-10,50 1 1 0\n-INSERT Desk\n0,50 1 1 0\n", "-6 0"},
        {one + desk + "-INSERT Desk\n0,50 1 1 0\n", "-INSERT Desk\n4,50 1 1 90\n", "4 4"},
    };
    for (const auto& [drawn, drawnAnew, corner] : cases) {
        newDrawing();
        type("ZOOM C 5,0 160\n" + drawn + hall + all + "-INSERT Hall\n0,0 1 1 0\n(setq a (entlast))\n" +
             "LINE -50,0 -50,9 \n(setq w (entlast))\n");
        make("(70 . 0) (10 0 -3 0) (13 -50 0 0) (14 4 0 0)");
        type("(setq d (entlast))\n");
        tie(1, "w", "a");
        type(drawnAnew + again + all);
        said();
        type("(apply 'strcat (mapcar '(lambda (x) (strcat (rtos x 2 0) \" \")) (cdr (assoc 14 (entget "
             "d)))))\n");
        const std::string told = said();
        EXPECT_NE(told.find("\n\"" + std::string(corner) + " "), told.npos) << drawn << drawnAnew << told;
    }
}

TEST_F(Dimensions, FollowABlockInRowsAndColumns)
{
    type("ZOOM C 20,40 120\nPLINE 0,0 16,0 16,10 0,10 C\n-BLOCK Box\n0,0 L\n\n"
         "MINSERT Box\n0,0 1 1 0 3 2 10 20\n(setq a (entlast))\n");
    const struct {
        const char *points, *size;                                  // once a box is 18 wide and 12 high
    } cases[] = {{"(10 0 -3 0) (13 0 0 0) (14 36 0 0)", "38.0000"}, // across both
                 {"(10 0 -3 0) (13 16 0 0) (14 20 0 0)", "2.0000"}, // the gap
                 {"(10 -3 0 0) (13 0 0 0) (14 0 30 0) (50 . 1.570796)", "32.0000"}};
    for (const auto& [points, size] : cases) {
        make("(70 . 0) " + std::string(points));
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 a) '(1 . \"ZrDbPointRef\") '(72 . 1)"
             " (cons 331 a)))\n");
    }
    type("PLINE 0,60 18,60 18,72 0,72 C\n-BLOCK Box\nY\n0,60 L\n\n");
    for (int i = 0; i < std::ssize(cases); ++i)
        EXPECT_EQ(textOf(1 + i), cases[i].size) << said();
}

TEST_F(Dimensions, OfCirclesGoWithTheBlockThatHasThem)
{
    type(
        "ZOOM C 20,10 60\nCIRCLE 0,0 2\n-BLOCK Post\n0,0 L\n\n-INSERT Post\n5,0 1 1 0\n(setq a (entlast))\n");
    make("(70 . 4) (10 5 0 0) (15 7 0 0)");
    type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 2)"
         " '(1 . \"ZrDbPointRef\") '(72 . 10) (cons 331 a)))\nMOVE !a \n0,0 0,5\n");
    EXPECT_EQ(textOf(1), "R2.0000");
    type("CIRCLE 0,20 3\n-BLOCK Post\nY\n0,20 L\n\n");
    EXPECT_EQ(textOf(1), "R3.0000") << said();
}

TEST_F(Dimensions, OfACircleGoOnWithTheEllipseThatASymbolMadeOfIt)
{
    const struct {
        const char *kind, *place, *factors, *text;
    } cases[] = {
        {"(70 . 4) (10 5 5 0) (15 7 5 0)", "3", "1 2 30", "R2.0000"},
        {"(70 . 4) (10 5 5 0) (15 7 5 0)", "1", "2 1 0", "R4.0000"},
        {"(70 . 3) (10 5 3 0) (15 5 7 0)", "3", "1 2 0", "\u22058.0000"},
    };
    for (const auto& [kind, place, factors, text] : cases) {
        SCOPED_TRACE(std::string(kind) + place);
        newDrawing();
        type("CIRCLE 5,5 2\n(setq c (entlast))\n");
        make(kind);
        type(std::string("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast))"
                         " '(90 . 2) '(1 . \"ZrDbPointRef\") '(72 . ") +
             place + ") (cons 331 c)))\n-BLOCK B\n5,5 ALL \n-INSERT B\n5,5 " + factors +
             "\nEXPLODE ALL \n(setq e (ssget \"_X\" '((0 . \"ELLIPSE\"))))\n");
        for (const char* const typed : {"", "MOVE !e \n0,0\n10,0\n"}) {
            type(typed);
            EXPECT_EQ(textOf(1), text) << typed;
        }
    }
}

TEST_F(Dimensions, TellTheWidthOfWhatIsRoundHoweverItIsTurned)
{
    const struct {
        const char *typed, *sizes; // of a circle, a slot, the side of that
    } cases[] = {
        {"ROTATE ALL  0,0 30\nMOVE !c !s  0,0 1,0\n", "6.0000 10.0000 8.0000"},
        {"ROTATE !c  0,0 45\n", "6.0000 10.0000 8.0000"},
        {"(entmod (subst '(10 40 0 0) (assoc 10 (entget c)) (entget c)))\n", "6.0000 10.0000 8.0000"},
        {"MIRROR ALL  0,0 3,1 Y\nSCALE !c !s  0,0 2\n", "12.0000 20.0000 16.0000"},
        {"ROTATE !s  0,0 90\n", "6.0000 10.0000 8.0000"}, // they stay, for 0 tells nobody anything
    };
    type("ZOOM C 5,5 60\nCIRCLE 5,9 3\n(setq c (entlast))\nPLINE 1,0 9,0 A 9,2 L 1,2 A CL\n(setq s "
         "(entlast))\n");
    for (const auto& [points, place, object] : {std::tuple("(13 2 9 0) (14 8 9 0)", 5, "c"),
                                                {"(13 0 1 0) (14 10 1 0)", 5, "s"},
                                                {"(13 1 0 0) (14 9 0 0)", 1, "s"}}) {
        make(std::string("(70 . 0) (10 5 15 0) ") + points);
        tie(place, object, object);
    }
    for (const auto& [typed, sizes] : cases) {
        said();
        type("UNDO M\n" + std::string(typed));
        EXPECT_EQ(textOf(2) + " " + textOf(3) + " " + textOf(4), sizes) << typed;
        EXPECT_EQ(hasSaid("stay where they are"), std::string(typed) == "ROTATE !s  0,0 90\n") << typed;
        type("UNDO B\n");
    }
}

TEST_F(Dimensions, StayAndSaySoWhereTheRoundSideThatTheyMeasureIsCutOff)
{
    type("ZOOM C 5,5 60\nCIRCLE 5,5 5\n(setq c (entlast))\nPLINE 20,0 30,0 A 30,10 L 20,10 A CL\n"
         "(setq s (entlast))\n");
    make("(70 . 0) (10 5 15 0) (13 0 5 0) (14 10 5 0)");
    tie(5, "c", "c");
    make("(70 . 0) (10 5 15 0) (13 15 5 0) (14 35 5 0)");
    tie(5, "s", "s");
    make("(70 . 0) (10 5 15 0) (13 5 5 0) (14 30 5 0)");
    tie(3, "c", "s");
    for (const auto& [cut, isGone] : {std::pair("BREAK !c F 9,2 9,8\n", true),
                                      {"BREAK !c F 9,8 1,8\n", false},
                                      {"BREAK !s F 30,0 30,10\n", true},
                                      {"BREAK !s F 22,0 24,0\n", false}}) {
        said();
        type("UNDO M\n" + std::string(cut));
        EXPECT_EQ(textOf(2) + " " + textOf(3) + " " + textOf(4), "10.0000 20.0000 25.0000") << cut;
        EXPECT_EQ(hasSaid("is gone"), isGone) << cut;
        type("UNDO B\n");
    }

    // Others draw them a little beside the centre, and a circle that was turned has no quadrant there.
    type("ERASE ALL \nCIRCLE 5,5 5\n(setq c (entlast))\nLINE 20,0 20,10 \n(setq l (entlast))\n");
    make("(70 . 0) (10 0 -9 0) (13 5 5.001 0) (14 20 10 0)");
    type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 3) (cons 331 c) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
         "l)))\n");
    make("(70 . 1) (10 5 15 0) (13 0 5 0) (14 10 5 0)");
    tie(5, "c", "c");
    said();
    type("BREAK !l F 20,8 20,12\nROTATE ALL \n5,5 30\nBREAK !c F 9,2 9,1.9\n");
    EXPECT_FALSE(hasSaid("is gone")) << "what is cut elsewhere";
}

TEST_F(Dimensions, TellTheWidthOfRoundPartsHoweverTheirBodyOrSymbolIsTurned)
{
    constexpr int quadrant = 5;
    type("ZOOM C 5,5 60\n");
    for (const auto& [made, dimension] :
         {std::pair("CYLINDER 5,5 3 4\n", 1),
          {"BOX 0,0 12,10 4\n(setq o (entlast))\nCYLINDER 5,5 3 4\nSUBTRACT !o \nL \n", 1},
          {"CIRCLE 5,5 3\nEXTRUDE MO SU L  4\n", 2},
          {"DONUT 6 6 5,5 \n", 1},
          {"CIRCLE 5,5 3\n-BLOCK pit\n0,0 L \n-INSERT pit\n0,0 1 1 0\n", 1}}) {
        type("ERASE ALL \n" + std::string(made) + "(setq o (entlast))\n");
        make("(70 . 0) (10 0 -9 0) (13 2 5 0) (14 8 5 0)");
        tie(quadrant, "o", "o");
        for (const char* const typed : {"ROTATE !o  5,5 45\n", "ROTATE !o  0,0 90\n",
                                        "MIRROR !o  0,0 3,1 Y\n", "ROTATE ALL  5,5 30\n"}) {
            type(typed);
            EXPECT_EQ(textOf(dimension), "6.0000") << made << typed;
        }
    }

    type("EXTRUDE MO SO\n\n"); // as other tests need it
    type("ERASE ALL \nCYLINDER 5,5 3 4\n(setq o (entlast))\nCIRCLE 15,5 3\n(setq c (entlast))\n");
    make("(70 . 0) (10 0 -9 0) (13 2 5 0) (14 8 5 0)");
    tie(quadrant, "o", "o");
    make("(70 . 0) (10 0 -9 0) (13 8 5 0) (14 12 5 0)");
    tie(quadrant, "o", "c");
    const struct {
        const char *typed, *sizes; // of the cylinder, and of the gap
    } cases[] = {
        {"ROTATE !o  5,5 45\nVPOINT -1,-1.5,1\nSOLIDEDIT F O 5,2,2  1\n\n\n", "8.0000 3.0000"},
        {"ROTATE !o  5,5 180\n", "6.0000 4.0000"},
        {"MIRROR !o !c  10,0 10,1 Y\n", "6.0000 4.0000"}, // they change places
        {"ROTATE !o !c  10,5 90\n", "6.0000 4.0000"},     // the gap stays, for 0 tells nobody anything
    };
    for (const auto& [typed, sizes] : cases) {
        said();
        type("UNDO M\n" + std::string(typed));
        EXPECT_EQ(textOf(2) + " " + textOf(3), sizes) << typed;
        EXPECT_EQ(hasSaid("stays where it is"), std::string(typed) == "ROTATE !o !c  10,5 90\n") << typed;
        type("UNDO B\n");
    }
}

TEST_F(Dimensions, StayAtTheirCornersOfSolidsAndRegions)
{
    const auto measure = [this](const std::string& from, const std::string& to, const std::string& others) {
        type("(setq d (entmakex '((0 . \"DIMENSION\") (70 . 0) (13 " + from + ") (14 " + to + ") (10 " +
             from + ")" + others +
             ")))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3) "
             "'(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 o) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
             "o)))\n");
    };
    const auto sizes = [this] { return textOf(2) + " " + textOf(3) + " " + textOf(4); };
    type("VPOINT -1,-1.5,1\nBOX 1,1 5,4 2\nPLINE 1,6 5,6 5,8 1,8 _c\nREGION L \n(setq o (entlast))\n");
    measure("1 6 0", "5 6 0", "");
    type("(setq o (entnext))\n");
    measure("1 1 0", "5 1 0", "");
    measure("1 1 0", "1 1 2", "(50 . 1.5707963) (210 0 -1 0)");
    EXPECT_EQ(sizes(), "4.0000 4.0000 2.0000");
    type("(progn (command \"MOVE\" o (ssget \"_X\" '((0 . \"REGION\"))) \"\" '(0 0) '(-30 0)) (princ))\n");
    EXPECT_EQ(sizes(), "4.0000 4.0000 2.0000");
    type("PRESSPULL -28,2,2 5 \n");
    EXPECT_EQ(sizes(), "4.0000 4.0000 7.0000");
    type("SCALE ALL  0,0 3\n"); // the dimensions as well
    EXPECT_EQ(sizes(), "12.0000 12.0000 21.0000");

    for (const auto& [way, size] : {std::pair("1", "8.0000"), {"3", "6.0000"}, {"-2", "11.0000"}}) {
        type("PLAN W\nZOOM C 10,4 30\nERASE ALL \nBOX 0,0 21,9 3\n(setq o (entlast))\nBOX 1,1 10,8 "
             "3\nSUBTRACT !o \nL \n"
             "BOX 11,1 20,8 3\nSUBTRACT !o \nL \n");
        measure("11 1 0", "20 1 0", "");
        type("SOLIDEDIT F M 10,4,1 11,4,1  0,0 " + std::string(way) + ",0\n\n\n");
        EXPECT_EQ(textOf(1), size) << "the wall between two rooms has moved by " << way;
    }
    type("ERASE ALL \nBOX 0,0 20,9 3\n(setq o (entlast))\nBOX 12,2 16,6 3\nSUBTRACT !o \nL \n");
    measure("12 2 0", "12 6 0", "(50 . 1.5707963)");
    type("SLICE !o\n\n10,0 10,9 0,0\n");
    EXPECT_EQ(textOf(1), "4.0000") << "the window was cut off";
    for (const auto& [way, sizes] : {std::pair("0,-3", "12.0000 7.0000"), {"4,-3", "16.0000 7.0000"}}) {
        type("ERASE ALL \nBOX 0,0 30,10 3\n(setq o (entlast))\nBOX 12,3 16,6 3\nSUBTRACT !o \nL \n");
        measure("0 0 0", "12 3 0", "");
        measure("12 6 0", "0 10 0", "(50 . 1.5707963)");
        type("SOLIDEDIT F M 12,4,1 16,4,1 14,3,1 14,6,1  0,0 " + std::string(way) + "\n\n\n");
        EXPECT_EQ(textOf(1) + " " + textOf(2), sizes) << "a window became a door, by " << way;
    }
    type("ERASE ALL \nPLINE 0,0 10,0 10,4 4,4 4,10 0,10 C\nEXTRUDE L  3\n(setq o (entlast))\n");
    measure("4 4 0", "10 4 0", "");
    measure("0 0 0", "0 10 0", "(50 . 1.5707963)");
    type("SLICE !o\n\n0,3 10,3 0,0\n");
    EXPECT_EQ(textOf(1) + " " + textOf(2), "6.0000 3.0000") << "the inner corner was cut off";
    type("ERASE ALL \nBOX 0,0 20,9 3\n(setq o (entlast))\nPLINE 3,2 5,2 A 5,4 L 3,4 A CL\nEXTRUDE L  3\n"
         "SUBTRACT !o \nL \n");
    type("(setq d (entmakex '((0 . \"DIMENSION\") (70 . 0) (13 0 0 0) (14 5 3 0) (10 0 -1 0))))\n(entmakex "
         "(list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3) '(1 . \"ZrDbPointRef\") "
         "'(72 . 1) (cons 331 o) '(1 . \"ZrDbPointRef\") '(72 . 3) (cons 331 o)))\n");
    type("SOLIDEDIT F M 4,2,1 4,4,1 2,3,1 6,3,1  0,0 2,0\n\n\n");
    EXPECT_EQ(textOf(1), "7.0000") << "to the far end of a slot that moves by its length";

    type("PLAN W\nZOOM C 4,4 20\nERASE ALL \nSOLID 1,1 5,1 1,3 5,3 \n(setq o (entlast))\n");
    measure("1 1 0", "5 1 0", "");
    type("(progn (command \"STRETCH\" \"C\" '(4 0) '(9 9) \"R\" d \"\" '(0 0) '(10 0)) (princ))\n");
    EXPECT_EQ(textOf(1), "14.0000");
}

TEST_F(Dimensions, GoWithSidesOfBodiesThatAreTaperedOrTurned)
{
    type("VPOINT -1,-1.5,1\nBOX 0,0 10,5 4\n(setq o (entlast))\n");
    for (const char* const feet : {"(13 0 0 0) (14 10 0 0)", "(13 0 0 0) (14 0 5 0) (50 . 1.5707963)"}) {
        make(std::string("(70 . 0) (10 -3 -3 0) ") + feet);
        tie(1, "o", "o");
    }
    const struct {
        const char *typed, *sizes;
    } cases[] = {
        {"SOLIDEDIT F T 0,2,2  0,0,4 0,0,0 45\n\n\n", "6.0000 5.0000"},
        {"SOLIDEDIT F T 0,2,2 5,0,2 10,2,2 5,5,2  0,0,1 0,0,0 45\n\n\n", "8.0000 3.0000"},
        {"SOLIDEDIT F R 0,2,2  0,5,0 0,5,1 45\n\n\n", "5.0000 5.0000"},
        {"ROTATE SU 0,2,2  0,5 45\n", "5.0000 5.0000"},
        {"SLICE !o\n\n0,5 5,0 10,5\n", "10.0000 5.0000"}, // what is left has the same shape
    };
    for (const auto& [typed, sizes] : cases) {
        said();
        type("UNDO M\n" + std::string(typed));
        EXPECT_EQ(textOf(1) + " " + textOf(2), sizes) << typed;
        EXPECT_EQ(hasSaid("is gone"), std::string(typed).starts_with("SLICE")) << typed;
        type("UNDO B\n");
    }
}

TEST_F(Dimensions, OfBodiesMeasureUpToWhatWasCutOff)
{
    const auto measure = [this](int kind, const std::string& from, const std::string& to,
                                const char* places) {
        type(
            "(setq d (entmakex '((0 . \"DIMENSION\") (70 . " + std::to_string(kind) + ") (10 " + from +
            ") (" + (kind == 4 ? "15 " + to : "13 " + from + ") (14 " + to) + "))))\n" +
            "(entmakex (append (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)) "
            "(apply 'append (mapcar '(lambda (place) (list '(1 . \"ZrDbPointRef\") (cons 72 place) (cons 331 "
            "o))) '(" +
            places + ")))))\n");
    };
    const auto sizes = [this] { return textOf(1) + " " + textOf(2) + " " + textOf(3) + " " + textOf(4); };
    type("BOX 0,0 10,5 2\n(setq o (entlast))\nCYLINDER 3,3 1 2\nSUBTRACT !o\n\nL\n\n");
    measure(1, "0 0 0", "10 0 0", "1 1");
    measure(1, "10 0 0", "10 5 0", "1 1");
    measure(1, "5 0 0", "5 5 0", "2 2");
    measure(4, "3 3 0", "4 3 0", "3 10");
    const struct {
        const char *typed, *sizes, *said;
    } cases[] = {
        {"CHAMFEREDGE\nD 1 2\n10,0,1\n\n\nCHAMFEREDGE\nD 0.2 0.2\n4,3,0\n\n\n",
         "10.0000 5.0000 5.0000 R1.0000", ""},
        {"FILLETEDGE\nR 1\n10,0,1\n\n\nMOVE !o\n\n0,0 2,2\nPRESSPULL 12,5,1 4\n\n",
         "14.0000 5.0000 5.0000 R1.0000", ""},
        {"SLICE !o\n\n8,0 10,2 0,5\n", "10.0000 5.0000 5.0000 R1.0000", ""},
        {"SLICE !o\n\n8,0 8,2 0,5\n", "8.0000 5.0000 5.0000 R1.0000", ""},
        {"SLICE !o\n\n8,0 8,2 B\n", "10.0000 5.0000 5.0000 R1.0000", ""}, // the hole is in the new half
        {"SLICE !o\n\n8,0 9,5 0,5\n", "8.0000 5.0000 5.0000 R1.0000", "is gone (5.0000, 5.0000)"},
        {"FILLETEDGE\nR 2.5\n10,0,1\n10,5,1\n\n\n", "10.0000 5.0000 5.0000 R1.0000", "is gone (10.0000)"},
        {"CYLINDER 4,3 2.5 2\nSUBTRACT !o\n\nL\n\n", "10.0000 5.0000 5.0000 R1.0000", "is gone (R1.0000)"},
    };
    for (const auto& [typed, told, loss] : cases) {
        said();
        type("UNDO M\n" + std::string(typed));
        EXPECT_EQ(sizes(), told) << typed;
        EXPECT_EQ(hasSaid(*loss ? loss : "is gone"), *loss != 0) << typed;
        type("UNDO B\n");
        EXPECT_EQ(sizes(), "10.0000 5.0000 5.0000 R1.0000") << typed;
    }

    type("ERASE ALL \nCYLINDER 0,0 2 A 10,0\n(setq o (entlast))\n");
    measure(1, "0 0 0", "10 0 0", "3 3"); // centres
    measure(1, "0 2 0", "10 2 0", "5 5"); // quadrants
    for (const auto& [kept, told] : {std::pair("B", "10.0000 10.0000"), {"9,0", "6.0000 6.0000"}}) {
        said();
        type("UNDO M\nSLICE !o\n\n4,0 4,2 " + std::string(kept) + "\n");
        EXPECT_EQ(textOf(1) + " " + textOf(2), told) << "of a pipe, kept: " << kept;
        EXPECT_FALSE(hasSaid("is gone")) << kept;
        type("UNDO B\n");
    }
}

TEST_F(Dimensions, OfBodiesGoWithBothHalves)
{
    type("BOX 0,0 20,6 2\n(setq o (entlast))\nCYLINDER 3,3 1 2\nSUBTRACT !o \nL \nZOOM C 10,3 60\n");
    make("(70 . 0) (10 0 -9 0) (13 0 3 0) (14 20 3 0)");
    tie(2, "o", "o"); // between the middles of its ends
    make("(70 . 0) (10 0 -9 0) (13 2 3 0) (14 4 3 0)");
    tie(5, "o", "o");
    said();
    type("SLICE !o \n8,0 8,2 B\n");
    EXPECT_EQ(textOf(1) + " " + textOf(2), "20.0000 2.0000");
    EXPECT_FALSE(hasSaid("is gone"));
    type("SCALE ALL  0,0 2\n");
    type("SOLIDEDIT F O 4,6,2  1\nX X\n"); // makes the hole smaller
    EXPECT_EQ(textOf(1) + " " + textOf(2), "40.0000 2.0000");
}

TEST_F(Dimensions, OfShaftsTellTheirDiameterBesideKeyways)
{
    const std::string shaft = "CYLINDER 0,0 5 9\n",
                      pipe = "CYLINDER 0,0 3 9\n(setq c (entlast))\n" + shaft + "SUBTRACT L \n!c \n";
    const struct {
        std::string body, cut;
        const char *size, *thicker;
    } cases[] = {
        {shaft, "BOX 4,-1,-1 6,1,10\n", "10.0000", "12.0000"}, // over the seam of the rim
        {shaft, "BOX -4,-0.5,-1 -6,2,10\n", "10.0000", "12.0000"},
        {shaft, "BOX 4,-6,-1 6,6,10\n", "9.0000", "10.0000"}, // a flat
        {shaft + "CHAMFEREDGE D 0.3 0.3 0,5,9\n\n\n", "BOX 4,-6,-1 6,6,10\n", "9.0000", nullptr},
        {shaft,
         "BOX 4,-6,-1 6,6,10\n(setq c (entlast))\nBOX -1,4,-1 1,6,10\nUNION !c L \nBOX -1,-4,-1 "
         "1,-6,10\nUNION !c L \n",
         "9.0000", nullptr}, // between keyways
        {pipe, "BOX 0,-6,-1 6,6,10\n", "5.0000", "6.0000"},
        {"CIRCLE 0,0 5\nREGION L \n", "PLINE 4,-1 6,-1 6,1 4,1 C\nREGION L \n", "10.0000", nullptr},
    };
    for (const auto& [body, cut, size, thicker] : cases) {
        SCOPED_TRACE(body + cut);
        newDrawing();
        type("ZOOM C 0,0 60\n" + body + "(setq o (entlast))\n");
        make("(70 . 0) (10 0 -9 0) (13 -5 0 0) (14 5 0 0)");
        tie(5, "o", "o");
        type(cut + "SUBTRACT !o \nL \n");
        EXPECT_EQ(textOf(1), size);
        if (std::string(size) == "10.0000") {
            type("UNDO M\nROTATE !o \n0,0 45\n");
            EXPECT_EQ(textOf(1), size) << "turned alone";
            type("UNDO B\n");
        }
        if (thicker) {
            type("SOLIDEDIT F O -3,-4,5  1\nX X\n");
            EXPECT_EQ(textOf(1), thicker);
        }
    }
}

// They had gone to the outside of what filled the hole, or to another circle about it.
TEST_F(Dimensions, OfHolesStayAndSaySoWhereTheseAreFilled)
{
    const std::string ring = "CYLINDER 0,0 9 4\n", plate = "BOX -20,-20 20,20 4\n";
    const struct {
        std::string body, added;
        bool isGone;
    } cases[] = {{ring, "CYLINDER 0,0 3 4\n", true},     {ring, "CYLINDER 0,0,-1 4 9\n", true},
                 {ring, "CYLINDER 0,0,-1 12 6\n", true}, {plate, "CYLINDER 0,0 8 6\n", true},
                 {ring, "CYLINDER 0,0,4 9 1\n", false}, // a lid
                 {plate, "BOX 9,-9 30,9 6\n", false}};
    for (const auto& [body, added, isGone] : cases) {
        SCOPED_TRACE(body + added);
        newDrawing();
        type("ZOOM C 0,0 60\n" + body + "(setq o (entlast))\nCYLINDER 0,0 3 4\nSUBTRACT !o \nL \n");
        make("(70 . 0) (10 0 -9 0) (13 -3 0 0) (14 3 0 0)");
        tie(5, "o", "o");
        make("(70 . 3) (10 -3 0 0) (15 3 0 0)");
        tie(10, "o", "o");
        make("(70 . 4) (10 0 0 0) (15 0 3 0)");
        tie(10, "o", "o");
        said();
        type(added + "UNION !o L \n");
        EXPECT_EQ(textOf(1) + " " + textOf(2) + " " + textOf(3), "6.0000 \u22056.0000 R3.0000");
        EXPECT_EQ(hasSaid("3 dimensions stay where they are: what they measured is gone"), isGone);
        type("MOVE !o \n0,0 1,0\n");
        const auto* const diameter = get<ZrDbDiametricDimension>(2);
        ASSERT_TRUE(diameter);
        EXPECT_NEAR(diameter->chordPoint().x, isGone ? 3 : 4, 1e-9) << "it follows what is there";
    }
}

TEST_F(Dimensions, InAPlanMeasureBodiesOfUpperFloorsAsThoseOnTheGround)
{
    const struct {
        const char *typed, *told; // of the upper one
    } cases[] = {
        {"SLICE !o\n\n8,0 10,2 0,5\n", "10.0000"},
        {"CHAMFEREDGE\nD 1 2\n10,0,4\n\n\n", "10.0000"},
        {"SLICE !o\n\n8,0 8,2 0,5\n", "8.0000"},
        {"SLICE !o\n\n8,0 8,2 B\n", "10.0000"},
        {"BOX 9,-1,3 12,1,5\nSUBTRACT !o\n\nL\n\n", "10.0000"},
    };
    const std::string size =
        "(setq d (entmakex '((0 . \"DIMENSION\") (70 . 1) (13 0 0 0) (14 10 0 0) (10 0 -2 0))))\n(entmakex "
        "(list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3) '(1 . "
        "\"ZrDbPointRef\") '(72 . 1) (cons 331 o) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 o)))\n";
    type("BOX 0,0,3 10,5,5\n(setq o (entlast))\n" + size);
    for (const auto& [typed, told] : cases) {
        type("UNDO M\n" + std::string(typed));
        EXPECT_EQ(textOf(1), told) << typed;
        type("UNDO B\n");
    }
    type("ERASE ALL \nLINE 0,0,3 10,0,3 \n(setq o (entlast))\n" + size + "BREAK 4,0,3 6,0,3\n");
    EXPECT_EQ(textOf(1), "10.0000") << "of a wall's line with a door in it";
}

TEST_F(Dimensions, OfAnglesStayBetweenTheirSides)
{
    const struct {
        const char *typed, *angle;
    } cases[] = {
        {"MOVE !a !b  0,0 -70,5\n", "90\u00b0"},
        {"MIRROR !a !b  0,0 0,1 Y\n", "90\u00b0"},
        {"SCALE !a !b  0,0 3\n", "90\u00b0"},
        {"ROTATE !b  20,0 -60\n", "30\u00b0"},
        {"ROTATE !b  20,0 60\n", "150\u00b0"},
        {"FILLET R 1 24,0 20,4\n", "90\u00b0"},
        {"FILLET R 1 24,0 20,4\nMOVE !a !b  0,0 -70,5\nROTATE !b  -50,5 -60\n", "30\u00b0"},
        {"LENGTHEN DE -1 20.1,0 \n", "90\u00b0"},
        {"STRETCH C 19,4 21,6 \n0,0 5,-4\n", "11.31\u00b0"}, // below the arc
    };
    const auto tie = [this](const std::string& places) {
        type("(entmakex (append (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) "
             "'(90 . 15)) "
             "(apply 'append (mapcar '(lambda (x) (list '(1 . \"ZrDbPointRef\") (cons 72 (car x)) (cons 331 "
             "(cadr "
             "x)))) (list " +
             places + ")))))\n");
    };
    type("LINE 20,0 25,0 \n(setq a (entlast))\nLINE 20,0 20,5 \n(setq b (entlast))\n");
    make("(70 . 5) (13 25 0 0) (14 20 5 0) (15 20 0 0) (10 22 2 0)");
    tie("(list 1 a) (list 1 b) (list 13 a)");
    make("(70 . 2) (13 20 0 0) (14 25 0 0) (15 20 5 0) (10 20 0 0) (16 22 2 0)");
    tie("(list 13 a) (list 1 a) (list 1 b) (list 13 b)");
    for (const auto& [typed, angle] : cases) {
        type("UNDO M\n" + std::string(typed));
        EXPECT_EQ(textOf(2), angle) << "three points: " << typed;
        EXPECT_EQ(textOf(3), angle) << "two lines: " << typed;
        type("UNDO B\n");
    }
    make("(70 . 5) (13 25 0 0) (14 20 5 0) (15 20 0 0) (10 20 2 0)"); // its arc is told on a side itself
    tie("(list 1 a) (list 1 b) (list 13 a)");
    type("ROTATE !b  20,0 -60\n");
    EXPECT_EQ(textOf(4), "30\u00b0");
}

// Only their sides were tied. A place beside what they measure, as where an instrument stands, stays.
TEST_F(Dimensions, OfAnglesTakeTheirTipAlongWithItsObject)
{
    const struct {
        const char *drawn, *second, *angle;
    } cases[] = {
        {"ARC C 10,10 15,10 10,15\n", "a", "90\u00b0"},
        {"PLINE 15,10 10,10 10,15 \n", "a", "90\u00b0"},
        {"BOX 10,10,0 15,15,2\n", "a", "90\u00b0"},
        {"LINE 10,10 10,15 \n(setq b (entlast))\nLINE 10,10 15,10 \n", "b", "90\u00b0"},
        {"LINE 15,10 10,15 \n", "a", "36.87\u00b0"},
    };
    for (const auto& [drawn, second, angle] : cases) {
        newDrawing();
        type(drawn);
        type("(setq a (entlast))\n");
        make("(70 . 5) (13 15 10 0) (14 10 15 0) (15 10 10 0) (10 16 16 0)");
        tie(1, "a", second);
        const std::string leftAndBack = "(setq e (entget (entlast)))\n"
                                        "(entmod (subst '(15 11 12 0) (assoc 15 e) e))\n(entmod e)\n";
        for (const std::string& typed : {std::string(), leftAndBack}) {
            type("UNDO M\n" + typed + "SCALE ALL R (entlast) \n0,0 2\n");
            EXPECT_EQ(textOf(*second == 'b' ? 2 : 1), angle) << drawn << typed;
            type("UNDO B\n");
        }
    }
}

TEST_F(Dimensions, OfAnglesStayWhereTheirTipIsRoundedAwayAndOneLegLeadsElsewhere)
{
    type("PLINE 0,0 60,0 60,40 0,40 C\n(setq o (entlast))\nLINE 30,15 50,30 \n(setq l (entlast))\n");
    make("(70 . 5) (15 0 0 0) (13 30 15 0) (14 60 0 0) (10 20 3 0)");
    type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 7)"
         " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l)"
         " '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 o) '(91 . 1)"
         " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 o) '(91 . 1)))\nFILLET R 5 P !o\n");
    EXPECT_EQ(textOf(2), "26.57\u00b0");
    EXPECT_TRUE(hasSaid("stays where it is"));
}

// Through viewports of any scale, and in blocks.
TEST_F(Dimensions, MeasureWhatSheetsAndBlocksShow)
{
    const auto tie = [this] {
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
             "l)))\n");
    };
    const auto lastIn = [](ZrDbObjectId space) {
        const ZrDbLinearDimension* found = nullptr;
        for (const ZrDbStub* stub = zrdbSpaceOf(space)->first(true); stub; stub = ZrDbSpace::next(stub, true))
            if (const auto* const each = ZrDbLinearDimension::cast(const_cast<ZrDbStub*>(stub)->slowObject()))
                found = each;
        return found;
    };
    type("LINE 0,0 8,0 \n(setq l (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 10,8\n"
         "(setq v (entlast))\nVPEDIT !v \nS 1:2\n");
    type("(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 0 5 0) (13 1 4 0) (14 5 4 0))))\n");
    tie();
    type("(entmod (subst '(11 12 0 0) (assoc 11 (entget l)) (entget l)))\n");
    const ZrDbLinearDimension* const onSheet = lastIn(database()->paperSpaceId());
    ASSERT_TRUE(onSheet);
    EXPECT_EQ(zr::toUtf8(onSheet->shownText()), "12.0000");
    EXPECT_NEAR(onSheet->measurement(), 6, 1e-9);
    type("VPEDIT !v \nS 1:4\n");
    EXPECT_EQ(zr::toUtf8(onSheet->shownText()), "12.0000");
    EXPECT_NEAR(onSheet->measurement(), 3, 1e-9);
    type("-LAYOUT C\nLayout1\nTwo\n-LAYOUT S\nTwo\nVPEDIT ALL \nS 1:8\n");
    const ZrDbLinearDimension* const onCopy = lastIn(database()->currentSpaceId());
    ASSERT_TRUE(onCopy && onCopy != onSheet);
    EXPECT_EQ(zr::toUtf8(onCopy->shownText()), "12.0000");
    EXPECT_NEAR(onCopy->measurement(), 1.5, 1e-9);
    type("(setq c (entmakex '((0 . \"CIRCLE\") (410 . \"Model\") (10 8 0 0) (40 . 8.0)))"
         " r (entmakex '((0 . \"DIMENSION\") (410 . \"Two\") (70 . 3) (10 4 4 0) (15 6 4 0))))\n"
         "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 r) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 10) (cons 331 c) '(1 . \"ZrDbPointRef\") '(72 . 10) (cons 331 "
         "c)))\n");
    type("COPYCLIP ALL\n\n-LAYOUT N Three\nCTAB Three\nERASE ALL\n\nPASTEORIG\n"
         "(entmod (subst '(11 16 0 0) (assoc 11 (entget l)) (entget l)))\n");
    const ZrDbLinearDimension* const onThird = lastIn(database()->currentSpaceId());
    EXPECT_FALSE(hasSaid("Dimensions that stay as they are")) << "round ones touch no end";
    ASSERT_TRUE(onThird && onThird != onCopy);
    EXPECT_EQ(zr::toUtf8(onThird->shownText()), "16.0000");
    type("(entmod (subst '(11 12 0 0) (assoc 11 (entget l)) (entget l)))\n");

    type("MODEL\n-BLOCK\nBEAM\n0,0\n!l \n-INSERT\nBEAM\n5,5 1 1 90\n"
         "(setq i (entlast) l (cdr (assoc -2 (tblsearch \"BLOCK\" \"BEAM\"))))\n"
         "(setq d (entmakex '((0 . \"DIMENSION\") (70 . 1) (10 4 5 0) (13 5 5 0) (14 5 17 0))))\n");
    tie();
    type("MOVE !i \n0,0\n3,0\n");
    const ZrDbLinearDimension* const inModel = lastIn(database()->modelSpaceId());
    ASSERT_TRUE(inModel);
    EXPECT_EQ(inModel->xLine2Point(), ZrGePoint3d(8, 17, 0));

    type("NEW\n\nCTAB Layout1\nPASTEORIG\n");
    EXPECT_TRUE(hasSaid("Dimensions that stay as they are")) << "their model isn't there";
}

// Programs and other people's files may tie them to what no view shows there, or to no corner.
TEST_F(Dimensions, OnSheetsTellLengthsOfTheModelOrAreNotTied)
{
    const struct {
        const char *drawn, *points, *style, *text, *said;
        int scale = 2;
    } cases[] = {
        {"LINE 0,0 8,0 \n", "(13 1 4 0) (14 5 4 0)", "", "8.0000", ""},
        {"LINE 0,0 8,0 \n", "(13 0 -9 0) (14 90 -9 0)", "", "90.0000", "isn't seen where the dimension"},
        {"PLINE 0,0 8,0 8,2 0,2 C\n", "(13 2 4 0) (14 6 4 0)", "", "4.0000", "no such point"},
        {"LINE 0,0 8,0 \n", "(13 1 4 0) (14 5 4 0)", "(144 . 2.0)", "8.0000", ""}, // made for sheets 1:2
        {"LINE 0,0 8,0 \n", "(13 1 4 0) (14 5 4 0)", "(144 . 0.1)", "0.8000", ""}, // for all
    };
    for (const auto& [drawn, points, style, text, told, scale] : cases) {
        SCOPED_TRACE(std::string(drawn) + points + style);
        newDrawing();
        type(std::string(drawn) +
             "(setq l (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 10,8\n"
             "(setq v (entlast))\nVPEDIT !v \nS 1:" +
             std::to_string(scale) + "\nMSPACE\nZOOM C 4,0 " + std::to_string(8 * scale) +
             "\nPSPACE\n"
             "(entmake '((0 . \"DIMSTYLE\") (2 . \"OURS\") (70 . 0) " +
             style +
             "))\n(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (3 . \"OURS\") (10 0 5 0) " +
             points +
             ")))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
             "l)))\n");
        EXPECT_TRUE(hasSaid(told)) << said();
        type("LIST !d \n");
        const std::string listed = said();
        EXPECT_NE(listed.find("Text: " + std::string(text) + "\n"), listed.npos) << listed;
        EXPECT_NE(listed.find(*told ? "Associative: No" : "Associative: Yes"), listed.npos) << listed;
    }

    const TemporaryFolder folder;
    const std::string path = (folder / "theirs.dxf").string();
    std::ofstream(path) << groupsOf(
        "0 SECTION|2 HEADER|9 $HANDSEED|5 200|0 ENDSEC|0 SECTION|2 ENTITIES|"
        "0 LINE|5 50|8 0|10 0|20 0|11 8|21 0|"
        "0 VIEWPORT|5 52|67 1|8 0|10 5|20 4|40 10|41 8|68 2|69 2|12 4|22 0|45 16|"
        "0 DIMENSION|5 51|67 1|8 0|70 1|10 0|20 5|13 3|23 4|14 7|24 4|0 ENDSEC|0 SECTION|2 OBJECTS|"
        "0 DICTIONARY|5 C|100 XxDictionary|"
        "0 DIMASSOC|5 60|330 C|100 XxDimAssoc|330 51|90 3|1 XxPointRef|72 13|331 50|1 XxPointRef|72 1|331 50|"
        "0 ENDSEC|0 EOF|");
    type("OPEN " + path + "\n-LAYOUT S Layout1\nVPEDIT ALL \nS 1:4\nLIST (handent \"51\") \n");
    EXPECT_TRUE(hasSaid("Text: 8.0000\n")) << said();
}

TEST_F(Dimensions, OnSheetsTellWhereATurnedViewOrPlanShortensThem)
{
    for (const auto& [turn, isTold] : {std::pair("MSPACE\nDVIEW\n\nTW 2\n\nPSPACE\n", true),
                                       {"ROTATE !v \n0,0\n30\n", true},
                                       {"MODEL\nROTATE !l \n0,0\n20\n", true},
                                       {"MODEL\nMOVE !l \n0,0\n1,0\n", false},
                                       {"MSPACE\nZOOM C 4,0 20\nPSPACE\n", false}}) {
        newDrawing();
        type("LINE 0,0 8,3 \n(setq l (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 10,8\n"
             "(setq v (entlast))\nMSPACE\nZOOM C 4,0 16\nPSPACE\n"
             "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 5 2 0) (13 3 4 0) (14 7 5.5 "
             "0))))\n"
             "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
             "l)))\n");
        type(turn);
        EXPECT_EQ(hasSaid("what they measure is turned on the sheet now: 1"), isTold) << turn << said();
    }
}

TEST_F(Dimensions, OnSheetsTellThatIsometricViewsShortenThem)
{
    for (const auto& [view, factor, isTold] : {std::tuple("-1,-1,1", "1", true),
                                               {"-1,-1,1", "2.449489743", false}, // made for it, at 1:2
                                               {"0,0,1", "1", false},
                                               {"1,-1,0", "1", false}}) {
        newDrawing();
        type("LINE 0,0,0 8,0,2 \n(setq l (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 10,8\nVPEDIT "
             "ALL \n"
             "S 1:2\nMSPACE\nVPOINT " +
             std::string(view) +
             "\n(setq a (trans (trans '(0 0 0) 0 2) 2 3) b (trans (trans '(8 0 2) 0 2) 2 "
             "3))\nPSPACE\nDIMLFAC " +
             factor +
             "\n(setq d (entmakex (list '(0 . \"DIMENSION\") '(67 . 1) '(70 . 1) (cons 10 a) (cons 13 a) "
             "(cons 14 "
             "b))))\n"
             "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
             "l)))\n");
        EXPECT_EQ(hasSaid("The view is slanted"), isTold) << view << factor << said();
        type("LIST !d \n");
        EXPECT_TRUE(hasSaid("Associative: Yes")) << view << said();
    }
}

TEST_F(Dimensions, OnSheetsFollowNothingOnceTheirViewIsGone)
{
    const struct {
        const char *typed, *text;
        bool isTold;
    } cases[] = {
        {"ERASE !v \n", "8.0000", true},
        {"ERASE !v !d \n", "", false},
        {"ERASE !other \n", "12.0000", false},
        {"ERASE !v \nU\n", "12.0000", true},
    };
    for (const auto& [typed, text, isTold] : cases) {
        SCOPED_TRACE(typed);
        newDrawing();
        type("LINE 0,0 8,0 \n(setq l (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 20,0 30,8\n"
             "(setq other (entlast))\nMVIEW 0,0 10,8\n(setq v (entlast))\nVPEDIT !v \nS 1:2\n"
             "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 0 5 0) (13 1 4 0) (14 5 4 0))))\n"
             "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
             "l)))\n");
        said();
        type(typed);
        EXPECT_EQ(hasSaid("view of what they measure is gone: 1"), isTold) << said();
        type("(entmod (subst '(11 12 0 0) (assoc 11 (entget l)) (entget l)))\nLIST !d \n");
        EXPECT_TRUE(hasSaid(text)) << said();
    }
    type("ERASE !v \nCOPYCLIP ALL\n\nNEW\n\nCTAB Layout1\nPASTEORIG\n");
    EXPECT_TRUE(hasSaid("Dimensions that stay as they are from now on")) << "no view can bring them back";
}

// 8 is made 12 in the end, where nothing else is said.
TEST_F(Dimensions, OnSheetsTellTheSameThroughAnotherView)
{
    const TemporaryFolder folder;
    const std::string path = (folder / "kept.dwg").string(),
                      longer = "(entmod (subst '(11 12 0 0) (assoc 11 (entget l)) (entget l)))\n",
                      another = "MVIEW 0,0 10,8\n(setq w (entlast))\nVPEDIT !w \nS 1:4\n",
                      openAgain = "SAVEAS\n\n" + path + "\nCLOSE\nOPEN " + path +
                                  "\n(setq d (ssname (ssget \"_X\" '((0 . \"DIMENSION\"))) 0))\n";
    // Where the line is seen half as long, the copy is fitted to it.
    const std::string copyThere = "MVIEW 20,0 30,8\n(setq w (entlast))\nVPEDIT !w \nS 1:4\n"
                                  "COPY !d \n0,0\n20,0\n\n(setq d (entlast))\n";
    const struct {
        std::string typed;
        const char* text;
    } cases[] = {
        {another + "ERASE !v \n", "8.0000"},
        {another + "ERASE !v \n" + longer, "12.0000"},
        {"ERASE !v \n" + another + longer, "12.0000"},
        {"ERASE !v \n" + longer + another, "12.0000"},
        {"ERASE !v \n" + longer + openAgain + another, "12.0000"},
        {another + "ERASE !v \nOOPS\nVPEDIT !v \nS 1:8\n" + longer, "12.0000"},
        {copyThere + "STRETCH C 24,3 26,5 \n25,4\n23,4\n", "8.0000"},
        {copyThere + "SCALE !d \n21,4\n0.5\n", "8.0000"},
    };
    for (const auto& [typed, text] : cases) {
        SCOPED_TRACE(typed);
        newDrawing();
        type("LINE 0,0 8,0 \n(setq l (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 10,8\n"
             "(setq v (entlast))\nVPEDIT !v \nS 1:2\n"
             "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 0 5 0) (13 1 4 0) (14 5 4 0))))\n"
             "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
             "l)))\n");
        type(typed);
        said();
        type("LIST !d \n");
        const std::string told = said();
        EXPECT_NE(told.find("Text: " + std::string(text) + "\n"), told.npos) << told;
    }
}

// Only their place tells which points are measured there, so it has to be known where the view had shown
// them.
TEST_F(Dimensions, OnSheetsKeepHoldOfSymbolsAndRoundPartsWhenTheirViewChanges)
{
    const std::string drawn[] = {"CIRCLE 4,0 4\n", "CYLINDER 4,0 4 3\n",
                                 "LINE 0,0 8,0 \n-BLOCK DOOR\n0,0 ALL \n-INSERT DOOR\n0,0 1 1 0\n"};
    const std::string changes[] = {"VPEDIT !v \nS 1:5\n", "MOVE !v !d \n0,0 0,3\n",
                                   "MSPACE\n-PAN 0,0 3,0\nPSPACE\n",
                                   "ERASE !v \nMVIEW 1,0 21,10\n(setq v (entlast))\n",
                                   "MSPACE\n-PAN 0,0 -7,0\nPSPACE\nERASE !v \nMVIEW 1,0 21,10\n"
                                   "(setq v (entlast))\n"};
    for (const std::string& object : drawn)
        for (const std::string& change : changes) {
            SCOPED_TRACE(object + change);
            newDrawing();
            type(
                object +
                "(setq o (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 20,10\n(setq v (entlast))\n"
                "MSPACE\nZOOM C 4,0 20\nPSPACE\n"
                "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 8 2 0) (13 8 5 0) (14 12 5 "
                "0))))\n"
                "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
                " '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 o) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
                "o)))\n");
            type(change + "MSPACE\n(setq p (trans (trans '(8 0 0) 0 2) 2 3) e (entget d))\nPSPACE\n");
            said();
            type("(rtos (distance (list (car p) (cadr p)) (list (cadr (assoc 14 e)) (caddr (assoc 14 e)))) 2 "
                 "6)\n");
            EXPECT_TRUE(hasSaid("\"0.000000\"")) << "it lies beside what it measures";
            type("LIST !d \n");
            const std::string told = said();
            EXPECT_NE(told.find("Text: 8.0000\n"), told.npos) << told;
        }
    const TemporaryFolder folder;
    const std::string path = (folder / "kept.dwg").string();
    type("ERASE !v \nSAVEAS\n\n" + path + "\nCLOSE\nOPEN " + path +
         "\nMVIEW 1,0 15,10\nLIST (ssname (ssget \"_X\" '((0 . \"DIMENSION\"))) 0) \n");
    EXPECT_TRUE(hasSaid("Text: 8.0000\n")) << "nobody knows its ends any more";
}

TEST_F(Dimensions, OnSheetsAreSeenThroughOneOfTwoNewViewsAlone)
{
    type("BOX 0,0 8,5 2\n(setq o (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 20,10\n(setq v "
         "(entlast))\n"
         "MSPACE\nZOOM C 4,0 20\nPSPACE\n"
         "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 8 2 0) (13 8 5 0) (14 12 5 0))))\n"
         "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 o) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 o)))\n"
         "ERASE !v \n-VPORTS 2 V 0,0 20,10\nLIST !d \n");
    EXPECT_TRUE(hasSaid("Text: 8.0000\n"));
    said();
    type("(setq e (entget d))\n(rtos (- (caddr (assoc 13 e)) (caddr (assoc 14 e))) 2 6)\n");
    EXPECT_TRUE(hasSaid("\"0.000000\"")) << "both ends lie on the same side of the box";
}

// The edge of the chamfer or rounding had lain nearer to where the rim was, and was told in its place.
TEST_F(Dimensions, OnSheetsFollowRoundSidesWithChamfersAtBothEnds)
{
    const std::string plate = "CYLINDER 0,0 8 4\n(setq o (entlast))\n",
                      pipe = plate + "CYLINDER 0,0 3 4\nSUBTRACT !o \nL \n";
    const struct {
        std::string drawn, edge;
        double radius, farther; // outwards there is more material
        const char* size;
    } cases[] = {{plate, "CHAMFEREDGE D 0.5 0.5 ", 8, 1, "18.0000"},
                 {plate, "FILLETEDGE R 0.5 ", 8, 1, "18.0000"},
                 {pipe, "CHAMFEREDGE D 0.5 0.5 ", 3, 1, "4.0000"},
                 {pipe, "CHAMFEREDGE D 0.5 0.5 ", 3, -1, "8.0000"}};
    for (const auto& [drawn, edge, radius, farther, size] : cases) {
        newDrawing();
        const std::string side = "0," + std::to_string(radius) + ",";
        type(drawn + edge + side + "4\n\n\n" + edge + side + "0\n\n\n" +
             "-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 20,20\nMSPACE\nZOOM C 0,0 20\nPSPACE\n" + "(setq r " +
             std::to_string(radius) +
             " d (entmakex (list '(0 . \"DIMENSION\") '(67 . 1) '(70 . 3) (list 10 (- 10 r) 10 0) "
             "(list 15 (+ 10 r) 10 0))))\n" +
             "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 2)"
             " '(1 . \"ZrDbPointRef\") '(72 . 3) (cons 331 o)))\n" +
             "MODEL\nSOLIDEDIT F O " + side + "2\n\n" + std::to_string(farther) +
             "\nX X\n-LAYOUT S Layout1\n");
        said();
        type("LIST !d \n");
        const std::string told = said();
        EXPECT_NE(told.find(size), told.npos) << drawn << edge << told;
    }
}

// Seen from the side, the bore had been told in its place.
TEST_F(Dimensions, OnSheetsFollowARimThatIsTurnedOff)
{
    type("CYLINDER 0,0 8 2\n(setq o (entlast))\nCYLINDER 0,0 2 2\nSUBTRACT !o \nL \n");
    for (const char* const edge : {"0,2,2", "0,2,0", "0,8,2", "0,8,0"})
        type("CHAMFEREDGE D 0.2 0.2 " + std::string(edge) + "\n\n\n");
    type("-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 20,20\nMSPACE\n-VIEW _FRONT\nZOOM C 0,0,0 20\nPSPACE\n"
         "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 2 6 0) (13 2.2 10 0) (14 17.8 10 "
         "0))))\n"
         "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 5) (cons 331 o) '(1 . \"ZrDbPointRef\") '(72 . 5) (cons 331 o)))\n"
         "MODEL\nCYLINDER 0,0 9 2\n(setq r (entlast))\nCYLINDER 0,0 7 2\nSUBTRACT !r \nL \n"
         "SUBTRACT !o \n!r \n-LAYOUT S Layout1\nLIST !d \n");
    const std::string told = said();
    EXPECT_NE(told.find("Text: 14.0000\n"), told.npos) << told;
    type("MODEL\nBOX 6,-1,-1 9,1,3\nSUBTRACT !o \nL \n-LAYOUT S Layout1\nLIST !d \n");
    EXPECT_TRUE(hasSaid("Text: 14.0000\n")) << "a keyway is seen from the side";
}

// They had gone to the corners of the slots.
TEST_F(Dimensions, OnSheetsStayAcrossSlottedFlangesThatAreChamfered)
{
    type("CYLINDER 0,0 8 2\n(setq o (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 20,20\nMSPACE\n"
         "-VIEW _FRONT\nZOOM C 0,0,0 20\nPSPACE\n"
         "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 2 18 0) (13 2 12 0) (14 18 12 0))))\n"
         "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 5) (cons 331 o) '(1 . \"ZrDbPointRef\") '(72 . 5) (cons 331 o)))\n"
         "MODEL\nBOX 6,-1,-1 9,1,3\nSUBTRACT !o \nL \n"
         "CHAMFEREDGE D 0.2 0.2 0,8,2\n\n\n-LAYOUT S Layout1\nLIST !d \n");
    EXPECT_TRUE(hasSaid("Text: 16.0000\n"));
}

// They had told the size of the next step.
TEST_F(Dimensions, OnSheetsStayWithTheirStepOfAShaft)
{
    const struct {
        const char *feet, *changed, *size;
        bool isGone;
    } cases[] = {{"(13 8 16 0) (14 12 16 0)", "SLICE !o  XY 0,0,3 0,0,0\n", "4.0000", true},
                 {"(13 7 14 0) (14 13 14 0)",
                  "CYLINDER 0,0,2 5 2\n(setq r (entlast))\nCYLINDER 0,0,2 2 2\nSUBTRACT !r \nL \n"
                  "SUBTRACT !o \n!r \n",
                  "4.0000", false},
                 // A flat: it had gone on to the axis.
                 {"(13 6 12 0) (14 14 12 0)", "BOX 1,-5,-1 5,5,7\nSUBTRACT !o \nL \n", "8.0000", true},
                 // Its length is still there.
                 {"(50 . 1.5707963267949) (13 14 10 0) (14 12 16 0)", "BOX 1,-5,-1 5,5,7\nSUBTRACT !o \nL \n",
                  "6.0000", false}};
    for (const auto& [feet, changed, size, isGone] : cases) {
        newDrawing();
        type("CYLINDER 0,0 4 2\n(setq o (entlast))\nCYLINDER 0,0,2 3 2\nUNION !o L \nCYLINDER 0,0,4 2 2\n"
             "UNION !o L \n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 20,20\nMSPACE\n-VIEW _FRONT\n"
             "ZOOM C 0,0,0 20\nPSPACE\n(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 2 18 "
             "0) " +
             std::string(feet) +
             ")))\n(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 5) (cons 331 o) '(1 . \"ZrDbPointRef\") '(72 . 5) (cons 331 "
             "o)))\n"
             "MODEL\n");
        said();
        type(changed + std::string("-LAYOUT S Layout1\nLIST !d \n"));
        const std::string told = said();
        EXPECT_NE(told.find(std::string("Text: ") + size), told.npos) << told;
        EXPECT_EQ(told.find("is gone") != told.npos, isGone) << told;
    }
}

// Only their view leaves its place where the mirror line goes through their ends.
TEST_F(Dimensions, OnSheetsGoWithTheirViewWhereTheirEndsStay)
{
    for (const auto& [line, end] :
         {std::pair("8,0 8,9", "X=4.0000  Y=4.0000"), {"0,4 9,4", "X=8.0000  Y=2.0000"}}) {
        newDrawing();
        type(
            "BOX 0,0 8,5 2\n(setq o (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 20,10\n"
            "(setq v (entlast))\nMSPACE\nZOOM C 4,2 20\nPSPACE\n"
            "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 8 2 0) (13 8 4 0) (14 12 4 0))))\n"
            "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
            " '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 o) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
            "o)))\nMIRROR !v !d \n" +
            std::string(line) + " Y\n");
        said();
        type("LIST !d \n");
        const std::string told = said();
        EXPECT_NE(told.find("Text: 8.0000\n"), told.npos) << told;
        EXPECT_NE(told.find(end), told.npos) << told;
    }
}

// Seen from the front its far corners lie behind the near ones.
TEST_F(Dimensions, OnSheetsKnowWhichOfTwoCornersBehindEachOtherIsMeant)
{
    const std::string back = "MSPACE\n-VIEW _TOP\nPSPACE\n", front = "MSPACE\n-VIEW _FRONT\nPSPACE\n",
                      aslant = "MSPACE\n-VIEW _SWISO\nPSPACE\n",
                      turned = "MODEL\nROTATE !o \n0,0 90\n-LAYOUT S Layout1\n";
    const struct {
        std::string typed;
        const char* length;
    } cases[] = {
        {front + back, "10.0000"},
        {front + "MOVE !d \n0,0 1,2\n" + back, "10.0000"},
        {front + turned, "6.0000"},
        {front + "MSPACE\nZOOM 0.5X\nPSPACE\n" + turned + back, "10.0000"},
        {aslant + turned, "9.9331"}, // the root of 98 2/3
        {front + "MODEL\nSCALE !o \n1,1 2\n-LAYOUT S Layout1\n" + back, "20.0000"},
    };
    for (const char* const drawn :
         {"PLINE 0,0 8,0 8,6 0,6 C\n-BLOCK DESK\n0,0 L \n-INSERT DESK\n0,0 1 1 0\n", "BOX 0,0 8,6 2\n"}) {
        newDrawing();
        type(drawn + std::string("(setq o (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 20,10\n"
                                 "MSPACE\nZOOM C 4,3 20\nPSPACE\n"
                                 "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 1) (10 8 5 0) "
                                 "(13 8 3.5 0) (14 12 6.5 0))))\n"));
        tie(1, "o", "o");
        for (const auto& [typed, length] : cases) {
            type("UNDO M\n" + typed);
            said();
            type("LIST !d \n");
            EXPECT_TRUE(hasSaid("Text: " + std::string(length) + "\n")) << drawn << typed << said();
            type("UNDO B\n");
        }
    }
}

// Of an outline, a solid or a symbol that is seen from the front, and changes at its front or at its back.
TEST_F(Dimensions, InSideViewsStayAtTheCornerThatTheyWereMadeFor)
{
    const std::string atFront = "STRETCH C -1,4 1,6 \n0,0\n-2,0\n", desk = "-BLOCK DESK\n";
    const struct {
        std::string drawn, changed;
        const char *front, *back, *unknown;
    } cases[] = {
        {"PLINE 0,5 10,5 10,13 0,13 C\n", atFront, "12.0000", "10.0000", "12.0000"},
        {"PLINE 10,13 0,13 0,5 10,5 C\n", atFront, "12.0000", "10.0000", "12.0000"},
        {"PLINE 10,5 10,13 0,13 0,5 C\n", "EXPLODE !o \n" + atFront, "12.0000", "10.0000", "12.0000"},
        {"BOX 0,5,0 10,13,5\n", "SOLIDEDIT F T\n10,9,2\n\n10,13,0\n10,5,0\n10\n\n\n", "8.5894", "10.0000",
         "10.0000"},
        {"PLINE 0,5 10,5 10,13 0,13 C\n" + desk + "0,0\nL\n\n-INSERT DESK\n0,0 1 1 0\n",
         "PLINE 0,5 12,5 10,13 0,13 C\n" + desk + "Y\n0,0\nL\n\n", "12.0000", "10.0000", "10.0000"},
    };
    const std::string front = "MVIEW 0,0 40,20\nMSPACE\n-VIEW _FRONT\nZOOM C 5,0 20\nPSPACE\n",
                      make = "(setq d (entmakex '((0 . \"DIMENSION\") (70 . 0) ";
    const auto onSheet = [&](const std::string& depth) {
        return make + "(67 . 1) (10 20 5 0) (13 15 10 " + depth + ") (14 25 10 " + depth + "))))\n";
    };
    const auto inModel = [&](const std::string& depth) {
        return make + "(210 0 -1 0) (10 0 -20 -5) (13 0 " + depth + " 0) (14 10 " + depth + " 0))))\n";
    };
    for (const auto& [drawn, changed, atFrontNow, atBackNow, unknown] : cases) {
        newDrawing();
        type(drawn + "(setq o (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\n" + front);
        const std::pair<std::string, const char*> made[] = {
            {onSheet("-5"), atFrontNow}, {onSheet("-13"), atBackNow}, {onSheet("0"), unknown},
            {inModel("5"), atFrontNow},  {inModel("13"), atBackNow},
        };
        for (const auto& [dimension, size] : made) {
            const bool isInModel = dimension.find("67") == dimension.npos;
            type("UNDO M\n" + std::string(isInModel ? "MODEL\n" : "") + dimension);
            tie(1, "o", "o");
            type("MODEL\n" + changed);
            said();
            type("(princ (strcat \"size \" (rtos (cdr (assoc 42 (entget d))) 2 4)))\n");
            EXPECT_TRUE(hasSaid("size " + std::string(size))) << drawn << dimension << said();
            type("UNDO B\n");
        }
    }
}

// Three beams end behind each other at 12. The one in the middle lies as deep as the post at the other end.
TEST_F(Dimensions, InSideViewsMeasureTheCornerToWhichTheirFootIsMoved)
{
    type("LINE 0,7 10,7 \n(setq o (entlast))\nLINE 20,9 12,9 \nLINE 20,7 12,7 \n"
         "-LAYER M NEAR\n\nLINE 20,5 12,5 \n-LAYER S 0\n\n"
         "-LAYOUT S Layout1\nERASE ALL\n\n"
         "MVIEW 0,0 40,20\nMSPACE\n-VIEW _FRONT\nZOOM C 5,0 20\nPSPACE\n");
    const struct {
        const char *depth, *moved, *later, *hidden = "";
    } cases[] = {{"-7", "7", "13.0000"},
                 {"-7", "5", "12.0000"},
                 {"0", "5", "13.0000"},
                 {"0", "7", "12.0000"},
                 {"0", "7", "13.0000", "VPLAYER F NEAR\nALL\n\n"}};
    for (const auto& [depth, moved, later, hidden] : cases) {
        type("UNDO M\n" + std::string(hidden) +
             "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 20 5 0) (13 15 10 " +
             std::string(depth) + ") (14 25 10 " + depth + "))))\n");
        tie(1, "o", "o");
        type("STRETCH C 24,9 26,11 \n0,0\n2,0\nMODEL\nMOVE C 18," + std::string(moved) + ".5 19," + moved +
             " \n0,0\n1,0\n");
        said();
        type("(princ (strcat \"size \" (rtos (cdr (assoc 42 (entget d))) 2 4)))\nUNDO B\n");
        EXPECT_TRUE(hasSaid("size " + std::string(later))) << depth << " " << moved << said();
    }
}

// From the side nobody sees how deep its ends lie.
TEST_F(Dimensions, OnSheetsStayWithACircleThatWasSeenFromTheSide)
{
    for (const std::string block : {"", "-BLOCK RING\n4,2 ALL \n-INSERT RING\n4,2 1 1 0\n"}) {
        newDrawing();
        type(
            "CIRCLE 4,2 4\n" + block +
            "(setq o (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 20,10\n"
            "MSPACE\nZOOM C 4,0 20\nPSPACE\n"
            "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 8 2 0) (13 8 6 0) (14 12 6 0))))\n"
            "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
            " '(1 . \"ZrDbPointRef\") '(72 . 5) (cons 331 o) '(1 . \"ZrDbPointRef\") '(72 . 5) (cons 331 "
            "o)))\n"
            "MSPACE\n-VIEW _SWISO\n-VIEW _TOP\nPSPACE\nMODEL\nSCALE !o \n4,2\n2\n-LAYOUT S Layout1\n");
        said();
        type("LIST !d \n");
        EXPECT_TRUE(hasSaid("Text: 16.0000\n")) << block << said();
    }
}

// No line lies under that end.
TEST_F(Dimensions, GoWithAWallToWhoseMiddleTheyReach)
{
    type("LINE 0,0 0,4 \n(setq a (entlast))\nLINE 19,-1 19,1 \nLINE 21,-1 21,1 \nZOOM C 10,0 40\n"
         "(setq d (entmakex '((0 . \"DIMENSION\") (70 . 0) (10 0 -3 0) (13 0 0 0) (14 20 0 0))))\n"
         "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 1)"
         " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 a)))\n"
         "MOVE C 16,-6 26,6 \n0,0 1,0\n(cdr (assoc 42 (entget d)))\n");
    EXPECT_TRUE(hasSaid("\n21.0")) << said();
}

// Nothing holds their centre.
TEST_F(Dimensions, OnSheetsTellTheSameOfAnArcWhenTheirViewMoves)
{
    const struct {
        const char *groups, *text;
    } cases[] = {
        {"(0 . \"ARC_DIMENSION\") (70 . 8)", "12.5664"},
        {"(0 . \"DIMENSION\") (70 . 5)", "90\u00B0"},
    };
    for (const auto& [groups, text] : cases) {
        newDrawing();
        type("ARC C 0,0 8,0 0,8\n(setq a (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 12,12\n"
             "(setq v (entlast))\nMSPACE\nZOOM C 4,4 24\nPSPACE\n(setq d (entmakex '(" +
             std::string(groups) + " (67 . 1) (13 8 4 0) (14 4 8 0) (15 4 4 0) (10 6 6 0))))\n");
        tie(1, "a", "a");
        for (const char* const change : {"MOVE !v \n0,0 2,1\n", "MSPACE\nZOOM 0.5X\nPSPACE\n",
                                         "MSPACE\n-VIEW _BOTTOM\nPSPACE\n", "MOVE !v !d \n0,0 1,1\n"}) {
            type(change);
            said();
            type("LIST !d \n");
            EXPECT_TRUE(hasSaid("Text: " + std::string(text) + "\n")) << change << said();
        }
    }
}

TEST_F(Dimensions, OnSheetsTellTheSameWhereOneEndIsFree)
{
    type(
        "CIRCLE 0,0 1\n(setq a (entlast))\nCIRCLE 8,0 1\n(setq b (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\n"
        "MVIEW 0,0 10,8\n(setq v (entlast))\nVPEDIT !v \nS 1:2\nMSPACE\nZOOM C 4,0 16\nPSPACE\n"
        "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 1) (10 0 5 0) (13 3 4 0) (14 7 4 0))))\n"
        "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
        " '(1 . \"ZrDbPointRef\") '(72 . 3) (cons 331 a) '(1 . \"ZrDbPointRef\") '(72 . 3) (cons 331 b)))\n"
        "MODEL\nERASE !b \n-LAYOUT S Layout1\n");
    for (const char* const change : {"MOVE !v \n0,0 2,1\n", "VPEDIT !v \nS 1:4\n", "MOVE !d \n0,0 1,-1\n"}) {
        type(change);
        said();
        type("LIST !d \n");
        EXPECT_TRUE(hasSaid("Text: 8.0000\n")) << change << said();
    }
}

// Each kind lies beside the ends of an arc. Its text tells where its line, its arc or its leader is.
TEST_F(Dimensions, OnSheetsComeBackWithTheirView)
{
    const char* const kinds[] = {
        "(0 . \"DIMENSION\") (70 . 0) (13 8 4 0) (14 4 8 0) (10 0 3 0)",
        "(0 . \"DIMENSION\") (70 . 0) (50 . 1.5707963267949) (13 8 4 0) (14 4 8 0) (10 7 0 0)",
        "(0 . \"DIMENSION\") (70 . 129) (13 8 4 0) (14 4 8 0) (10 9 8 0) (11 9 7 0)",
        "(0 . \"DIMENSION\") (70 . 133) (13 8 4 0) (14 4 8 0) (15 4 4 0) (10 8 8 0) (11 8 9 0)",
        "(0 . \"DIMENSION\") (70 . 70) (13 8 4 0) (10 4 8 0) (14 8 2 0)",
        "(0 . \"ARC_DIMENSION\") (70 . 8) (13 8 4 0) (14 4 8 0) (15 4 4 0) (10 8 8 0)",
    };
    const std::string back = "ZOOM C 4,4 24\nPSPACE\n";
    for (const char* const groups : kinds) {
        newDrawing();
        type("INSUNITS 4\nARC C 0,0 8,0 0,8\n(setq a (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\n"
             "MVIEW 0,0 12,12\nMSPACE\n" +
             back + "(setq d (entmakex '((67 . 1) " + groups + ")))\n");
        tie(1, "a", "a");
        const auto textPosition = [this] {
            for (const ZrDbObjectId id : zr::entitiesOf(database()->paperSpaceId()))
                if (const ZrDbObjectPointer<ZrDbDimension> dimension(id); dimension)
                    return dimension->textPosition();
            return ZrGePoint3d();
        };
        const ZrGePoint3d before = textPosition();
        for (const std::string& change :
             {"MSPACE\nZOOM C 0,8 1\n" + back, "MSPACE\nZOOM C 8,0 1\n-VIEW _SWISO\n-VIEW _TOP\n" + back,
              std::string("MODEL\nSCALE ALL \n0,0\n0.001\nINSUNITS 6\n-LAYOUT S Layout1\n")}) {
            type(change);
            EXPECT_LT(textPosition().distanceTo(before), 1e-6) << groups << change;
        }
        const TemporaryFolder folder; // or on another day
        const std::string path = folder.path() + "/sheet.dwg";
        type("MSPACE\n-VIEW _LEFT\nPSPACE\nSAVEAS\n\n" + path + "\nCLOSE\nOPEN " + path +
             "\nMSPACE\n-VIEW _TOP\n" + back);
        EXPECT_LT(textPosition().distanceTo(before), 1e-6) << groups << "opened again";
    }
}

TEST_F(Dimensions, OnSheetsKeepTheirDistanceInViewsOfOtherScales)
{
    const struct {
        const char* line;
        double fromLowerEnd; // which lies 3 lower than the other one, and then 12
    } cases[] = {{"3", -1}, {"8", 13}, {"5", 4}};
    for (const auto& [line, fromLowerEnd] : cases) {
        newDrawing();
        type("LINE 0,0 8,6 \n(setq l (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 8,8\n"
             "(setq v (entlast))\nMSPACE\nZOOM C 0,0 16\nPSPACE\n(setq d (entmakex '((0 . \"DIMENSION\") "
             "(67 . 1) (70 . 0) (13 4 4 0) (14 8 7 0) (10 0 " +
             std::string(line) + " 0))))\n");
        tie(1, "l", "l");
        type("VPEDIT !v \nS 2:1\n(defun at (k) (caddr (assoc k (entget d))))\n");
        said();
        type("(princ (strcat \"at \" (rtos (- (at 10) (at 13)) 2 3)))\n");
        EXPECT_TRUE(hasSaid("at " + std::to_string(fromLowerEnd).substr(0, 4))) << line << said();
    }
}

TEST_F(Dimensions, OnSheetsMeasureALineAlsoWhenItIsCut)
{
    type("LINE 0,0 8,0 \n(setq l (entlast))\n-LAYOUT S Layout1\nERASE ALL\n\nMVIEW 0,0 10,8\n"
         "(setq v (entlast))\nVPEDIT !v \nS 1:2\n"
         "(setq d (entmakex '((0 . \"DIMENSION\") (67 . 1) (70 . 0) (10 0 5 0) (13 1 4 0) (14 5 4 0))))\n"
         "(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 l)))\n"
         "MODEL\nMOVE !l \n0,0 0,1\nBREAK 4,1 5,1\n(cdr (assoc 42 (entget d)))\n");
    EXPECT_TRUE(hasSaid("\n4.0")) << said();
}

// There is no command for them, so the variables have nobody else to tell.
TEST_F(Dimensions, LookAsTheVariablesSayUnlessAProgramNamesAStyle)
{
    const std::string length = "(70 . 0) (10 0 3 0) (13 0 0 0) (14 7.5 0 0)";
    const auto scaleOf = [this](int index) {
        return std::get<double>(get<ZrDbDimension>(index)->variable(L"DIMSCALE"));
    };
    type("DIMSCALE 50\nDIMDEC 1\n");
    make(length);
    type("(setq s (cdr (assoc 3 (entget (entlast)))))\n");
    type(
        "(entmake (list '(0 . \"DIMENSION\") '(70 . 0) (cons 3 s) '(10 0 3 0) '(13 0 0 0) '(14 7.5 0 0)))\n");
    ASSERT_TRUE(get<ZrDbDimension>(1));
    EXPECT_EQ(scaleOf(0), 50);
    EXPECT_EQ(textOf(0), "7.5");
    EXPECT_EQ(scaleOf(1), 1);
    type("DIMSCALE 20\n");
    EXPECT_EQ(scaleOf(0), 50) << "only new ones ask";
}

TEST_F(Dimensions, AndLeadersOfProgramsFollowTheirNotes)
{
    type("(setq n (entmakex '((0 . \"MTEXT\") (10 5 5 0) (40 . 1.0) (1 . \"note\"))))\n"
         "-LAYER M free\nLO 0\n\n"); // the note stays as it is
    type("(entmake (list '(0 . \"LEADER\") '(10 0 0 0) '(10 4 4 0) (cons 340 n)))\n"
         "-LAYER U 0\n\nMOVE !n \n0,0\n3,1\n");
    EXPECT_EQ(get<ZrDbLeader>(1)->vertexAt(1), ZrGePoint3d(7, 5, 0));
    type("(entmakex '((0 . \"MULTILEADER\") (10 0 0 0) (10 9 9 0)))\n"); // nobody would see it
    EXPECT_TRUE(hasSaid("ERRNO 47"));
    EXPECT_FALSE(at(2));
    type("MOVE 0,0 \n0,0\n9,1\n"); // without its note
    EXPECT_EQ(get<ZrDbLeader>(1)->vertexAt(1), ZrGePoint3d(7, 5, 0)) << "not only when all is moved later";
}

// The notes stay readable, and are placed by their other end then.
TEST_F(Dimensions, AndLeadersAreMirroredTogetherWithTheirNotes)
{
    const std::string note = "(setq n (entmakex '((0 . \"MTEXT\") (10 5 5 0) (40 . 1.0) (1 . \"note\"))))\n",
                      frame = "(setq n (entmakex '((0 . \"TOLERANCE\") (10 5 5 0) (1 . \"note\"))))\n",
                      leader = "(entmake (list '(0 . \"LEADER\") '(10 0 0 0) '(10 4 4 0) (cons 340 n)))\n",
                      scales = "CHPROP ALL \nAN\nYes\n\nANNOAUTOSCALE 4\nCANNOSCALE 1:2\n",
                      exploded = "-BLOCK both\n0,0 ALL \n-INSERT both\n0,0 -1 1 0\nEXPLODE ALL \n";
    const struct {
        std::string typed;
        ZrGePoint3d end;
    } cases[] = {
        {note + leader + "MIRROR ALL \n0,0\n0,1\nY\n", {-4, 4, 0}},
        {note + leader + "MIRROR ALL \n0,0\n1,0\nY\n", {4, -4, 0}},
        {note + leader + "(setq s (ssadd (entlast)))(ssadd n s)\nMIRROR !s \n0,0\n0,1\nY\n", {-4, 4, 0}},
        {note + leader + "MIRROR ALL \n0,0\n1,-1\nN\nERASE 2,2 \n", {-4, -4, 0}},
        {frame + leader + "MIRROR ALL \n0,0\n0,1\nY\n", {-4, 4, 0}},
        {note + leader + exploded, {-4, 4, 0}},
        {note + leader + scales + "MIRROR ALL \n0,0\n0,1\nY\nCANNOSCALE 1:1\n", {-4, 4, 0}}};
    const auto found = [&]() -> const ZrDbLeader* {
        for (int i = 0; at(i); ++i)
            if (const auto* const each = get<ZrDbLeader>(i); each && !each->isErased())
                return each;
        return nullptr;
    };
    for (const auto& [typed, end] : cases) {
        type("ERASE ALL \n" + typed);
        ASSERT_TRUE(found()) << typed << said();
        EXPECT_TRUE(found()->vertexAt(1).isEqualTo(end)) << typed;
        type("(setq l (ssname (ssget \"_X\" '((0 . \"LEADER\"))) 0))\n"
             "MOVE (cdr (assoc 340 (entget l))) \n0,0\n1,2\n");
        EXPECT_TRUE(found()->vertexAt(1).isEqualTo(end + ZrGeVector3d(1, 2, 0))) << typed;
    }
}

// A note that STRETCH takes with the end of its line, and a dimension line with one of its corners.
TEST_F(Dimensions, AndNotesAreStretchedAtEachOfTheirScales)
{
    const std::string bent = "(entmake '((0 . \"LEADER\") (10 0 0 0) (10 6 6 0) (10 8 6 0)))\n",
                      note =
                          "(entmake '((0 . \"MULTILEADER\") (300 . \"CONTEXT_DATA{\") (41 . 1.0) (140 . 1.0) "
                          "(290 . 1) (304 . \"Door\") (12 8 6 0) (302 . \"LEADER{\") (290 . 1) (291 . 1) "
                          "(10 8 6 0) (11 1 0 0) (304 . \"LEADER_LINE{\") (10 0 0 0) (305 . \"}\") "
                          "(303 . \"}\") (301 . \"}\")))\n",
                      size = "(entmake '((0 . \"DIMENSION\") (70 . 1) (10 8 6 0) (13 0 0 0) (14 8 5 0)))\n",
                      scales = "CHPROP ALL \nAN\nYes\n\nANNOAUTOSCALE 4\nCANNOSCALE 1:2\nCANNOSCALE 1:1\n";
    const auto place = [&] {
        if (const auto* const leader = get<ZrDbLeader>(0))
            return leader->vertexAt(1);
        const auto* const multileader = get<ZrDbMLeader>(0);
        return multileader ? multileader->leaders()[0].end : get<ZrDbAlignedDimension>(0)->dimLinePoint();
    };
    for (const std::string& drawn : {bent, note, size}) {
        type("ERASE ALL \n" + drawn + scales + "CANNOSCALE 1:2\n");
        const ZrGePoint3d before = place();
        type("CANNOSCALE 1:1\nSTRETCH C 5,4 20,9 \n0,0 1,3\nCANNOSCALE 1:2\n");
        EXPECT_TRUE(place().isEqualTo(before + ZrGeVector3d(1, 3, 0))) << drawn << said();
        type("U\nU\nCANNOSCALE 1:2\n");
        EXPECT_TRUE(place().isEqualTo(before)) << drawn;
    }
}

// A wall is mirrored from left to right in its front view: on the sheet's side view nothing has changed.
TEST_F(Dimensions, AndNotesOfASideViewStayAsTheyAreWhenTheFrontViewIsMirrored)
{
    type("UCS ZA 0,0,0 1,0,0\nTEXT 0,0 1 0 Rung\n\nATTDEF\n\nTAG\n\n\n0,2\n1\n0\n-BLOCK sign\n0,0 ALL \n"
         "-INSERT sign\n0,0 1 1 20\nstep\nTEXT 0,0 1 30 Rung\n\n"
         "(defun make (kind groups) (entmake (append (list (cons 0 kind) '(210 1 0 0)) groups)))\n"
         "(make \"MTEXT\" '((10 0 5 5) (11 0 1 1) (40 . 1.0) (1 . \"note\")))\n"
         "(make \"DIMENSION\" '((70 . 0) (10 0 0 3) (13 0 0 0) (14 0 9 0)))\n"
         "(make \"TOLERANCE\" '((10 0 5 5) (11 0 1 0) (1 . \"note\")))\n"
         "(make \"TABLE\" '((10 0 1 7) (11 0 1 0) (91 . 1) (92 . 1) (141 . 1.0) (142 . 3.0) (171 . 1)))\n"
         // The height of a symbol has become a depth.
         "(defun told (e) (subst '(43 . 1.0) '(43 . -1.0) (entget e)))\n"
         "(defun all (/ e l) (while (setq e (if e (entnext e) (entnext))) (setq l (cons (told e) l))) l)\n"
         "(setq before (all))\nUCS W\nUCS X 90\n");
    for (const std::string shown : {"1", "0", "0"}) {
        type("MIRRTEXT " + shown +
             "\nMIRROR ALL  0,0 0,1 Y\n(setq turned nil)\n"
             "(mapcar '(lambda (a b) (if (not (equal a b 1e-9)) (setq turned (cons (assoc 0 a) turned)))) "
             "before (all))\n"
             "(list (length before) \"with\" turned)\n");
        EXPECT_TRUE(hasSaid("(8 \"with\" nil)")) << shown;
    }
    type("(setq sign (ssget \"_X\" '((0 . \"INSERT\"))))\nEXPLODE !sign \n(setq rung (cadr (all)))\n"
         "(list (equal (assoc 210 rung) '(210 1 0 0) 1e-9) (angtos (cdr (assoc 50 rung)) 0 1))\n");
    EXPECT_TRUE(hasSaid("(T \"20.0\")"));
}

TEST_F(Dimensions, WaitWhileAModuleWorks)
{
    type("LINE 0,0 10,0 \n(setq l (entlast))\n");
    make("(70 . 0) (10 0 3 0) (13 0 0 0) (14 10 0 0)");
    type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)"
         " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
         "l)))\n");
    const auto end = [this] { return get<ZrDbLinearDimension>(1)->xLine2Point().x; };
    EXPECT_TRUE(zredDimEnableUpdate(false));
    type("LENGTHEN T 20 9,0 \n");
    EXPECT_EQ(end(), 10);
    EXPECT_FALSE(zredDimEnableUpdate(true));
    type("LINE 0,5 1,5 \n");
    EXPECT_EQ(end(), 20);

    const ZrDbObjectId measured(const_cast<ZrDbStub*>(at(0)));
    ZrDbObjectId ties;
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbLine> line(measured, ZrDb::kForWrite);
        for (const ZrDbObjectId each : line->reactors())
            if (each.objectClass() == ZrDbDimAssoc::desc())
                ties = each;
        line->setEndPoint({30, 0, 0});
    });
    EXPECT_EQ(end(), 30);
    inCommand([&] {
        EXPECT_EQ(zredDimCmdWatcherGetFromId(ties), nullptr);
        const auto lengthen = [&](double x) {
            ZrDbObjectPointer<ZrDbLine>(measured, ZrDb::kForWrite)->setEndPoint({x, 0, 0});
            return zredDimCmdWatcherGetFromId(ties);
        };
        const void* const watcher = lengthen(40);
        EXPECT_EQ(zredDimCmdWatcherGetDimAssocId(watcher), ties);
        EXPECT_TRUE(zredDimCmdWatcherCommandEnded(watcher, L"LENGTHEN"));
        EXPECT_EQ(end(), 40);
        EXPECT_FALSE(zredDimCmdWatcherUpRootIt(watcher));
        EXPECT_TRUE(zredDimCmdWatcherUpRootIt(lengthen(50)));
    });
    EXPECT_EQ(end(), 40);
}

TEST_F(Dimensions, LeaveGapsWhereOthersCrossThem)
{
    const TemporaryFolder folder;
    const std::string path = (folder / "broken.dxf").string();
    std::ofstream(path) << groupsOf(
        "0 SECTION|2 HEADER|9 $HANDSEED|5 200|0 ENDSEC|0 SECTION|2 ENTITIES|"
        "0 LINE|5 50|102 {X_REACTORS|330 71|102 }|8 0|10 3|20 0|11 3|21 8|"
        "0 DIMENSION|5 51|102 {X_XDICTIONARY|360 70|102 }|8 0|70 0|10 0|20 5|13 1|23 2|14 11|24 2|"
        "0 ENDSEC|0 SECTION|2 OBJECTS|0 DICTIONARY|5 C|100 XxDictionary|"
        "0 DICTIONARY|5 70|330 51|100 XxDictionary|3 ZORV_BREAKDATA|360 71|"
        "0 BREAKDATA|5 71|330 70|100 XxBreakData|330 51|40 1|90 1|331 50|0 ENDSEC|0 EOF|");
    type("OPEN " + path + "\nZOOM 0,0 12,8\n");
    ASSERT_TRUE(get<ZrDbDimension>(1));
    const auto isDrawnAt = [&](int x) { // on its line
        const Imvel::Image seen = picture();
        const auto* const empty = seen.row(seen.height() - 1 - 350);
        return seen.row(seen.height() - 1 - 300)[x] != empty[x] ||
               seen.row(seen.height() - 300)[x] != empty[x]; // it lies between the two
    };
    EXPECT_TRUE(isDrawnAt(230));
    EXPECT_FALSE(isDrawnAt(270));
    EXPECT_FALSE(isDrawnAt(330));
    type("(command \"_MOVE\" (handent \"50\") \"\" \"0,0\" \"6,0\")\n");
    EXPECT_TRUE(isDrawnAt(270));
    EXPECT_FALSE(isDrawnAt(870));
    type("BREAK 9,3 9,4\n"); // the piece above crosses it, too
    EXPECT_FALSE(isDrawnAt(870));
    const std::string copy = (folder / "copy.dxf").string();
    type("DXFOUT " + copy + "\nV\n2018\n16\n");
    type("OPEN " + copy + "\n");
    const auto countPieces = [&] {
        ZrArray<void*> pieces;
        for (int i = 0; i < 3; ++i)
            if (const auto* const dimension = get<ZrDbDimension>(i))
                dimension->explode(pieces);
        for (void* const piece : pieces)
            delete static_cast<ZrDbEntity*>(piece);
        return pieces.length();
    };
    const int broken = countPieces();
    type("ERASE 9,1 9,7\n\n");
    EXPECT_EQ(countPieces(), broken - 1);
}

TEST_F(Dimensions, TakeTheirLookIntoOtherDrawings)
{
    type("(regapp \"ZORV\")\nDIMBLK _Oblique\n");
    type("(setq h (cdr (assoc 5 (entget (tblobjname \"BLOCK\" \"_Oblique\")))))\n");
    type("(entmake (list '(0 . \"DIMENSION\") '(70 . 0) '(10 0 3 0) '(13 0 0 0) '(14 8 0 0) (list -3 (list "
         "\"ZORV\" '(1000 . \"DSTYLE\") '(1002 . \"{\") '(1070 . 342) (cons 1005 h) '(1002 . \"}\")))))\n");
    type("COPYCLIP ALL\n\n");
    newDrawing();
    type("LINE 0,0 1,0\n\nPASTECLIP 0,0\n");
    const auto* const pasted = get<ZrDbDimension>(1);
    ASSERT_TRUE(pasted);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> arrowhead(
        std::get<ZrDbObjectId>(pasted->variable(L"DIMBLK")));
    ASSERT_TRUE(arrowhead) << "the other drawing has it now";
    EXPECT_EQ(arrowhead->getName(), L"_Oblique");
}

TEST_F(Dimensions, ShowTheirBlockUntilTheyAreChanged)
{
    type("(entmake '((0 . \"BLOCK\") (2 . \"*D1\") (70 . 1) (10 0 0 0)))\n");
    type("(entmake '((0 . \"LINE\") (10 0 0 0) (11 1 9 0)))\n(entmake '((0 . \"ENDBLK\")))\n");
    make("(2 . \"*D1\") (70 . 0) (10 0 3 0) (13 0 0 0) (14 8 0 0)");
    ZrDbExtents box;
    ASSERT_TRUE(get<ZrDbDimension>(0));
    get<ZrDbDimension>(0)->getGeomExtents(box);
    EXPECT_EQ(box.maxPoint(), ZrGePoint3d(1, 9, 0));
    type("(entmod (list (cons -1 (entlast)) '(1 . \"new\")))\n");
    EXPECT_EQ(textOf(0), "new");
    get<ZrDbDimension>(0)->getGeomExtents(box);
    EXPECT_NEAR(box.maxPoint().x, 8, 0.01);
}

// Parts that come from a drawing in millimeters into one in meters had letters of 2.5 meters.
TEST_F(Dimensions, KeepTheirLettersAsSeenWhenAScaledBlockIsTakenApart)
{
    make("(70 . 0) (13 0 0 0) (14 8 0 0) (10 0 2 0)");
    type("-BLOCK\nB\n0,0\nALL\n\n-INSERT\nB\n0,0\n0.5\n0.5\n0\nEXPLODE ALL \n");
    const auto* const dimension = get<ZrDbDimension>(0);
    ASSERT_TRUE(dimension);
    EXPECT_NEAR(std::get<double>(dimension->variable(L"DIMTXT")), 0.09, 1e-9);
    EXPECT_EQ(textOf(0), "4.0000");
}
