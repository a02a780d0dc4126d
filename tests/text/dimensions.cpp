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

// Makes dimensions from group codes as a list program would and finds them again by their place in
// model space. Indices count from 0, so a test has to know which objects its commands leave
// behind.
struct Dimensions : Drafting {
    void make(const std::string& groups) { type("(entmake '((0 . \"DIMENSION\") " + groups + "))\n"); }
    // The newest one, at both ends to such places of `o`.
    void tie(int place)
    {
        // The list program must have set `o`, and the dimension must be the newest object, as
        // entlast finds it. The same reference is written twice, and which place of `o` is meant
        // follows from where the points of the dimension lie. 90 is 3 = 1 + 2, one bit for each of
        // the two points.
        const std::string point =
            " '(1 . \"ZrDbPointRef\") '(72 . " + std::to_string(place) + ") (cons 331 o)";
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 (entlast)) '(90 . 3)" +
             point + point + "))\n");
    }
    const ZrDbStub* at(int index)
    {
        const ZrDbStub* stub = zrdbSpaceOf(database()->modelSpaceId())->first(true);
        // Ends at null if the index lies past the last object, which is what stops the loops that
        // count pieces.
        for (; stub && index > 0; --index)
            stub = ZrDbSpace::next(stub, true);
        return stub;
    }
    template <class Entity> const Entity* get(int index)
    {
        const ZrDbStub* const stub = at(index);
        // Null stands both for a missing object and for one of another class, so a class can be
        // counted by trying the indices in turn.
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
    // The dimensions stay in the drawing and lie over each other, so the one without a fill has to
    // come first: after a filled one the line would be covered already. Their text is in the
    // middle between 1 and 9, on the line at x = 5. Group 69 chooses the fill, and 63 its colour,
    // 3 for green, which counts for the last one alone.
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
    // Overrides of the style are pairs in extended data: 1070 with the group code of a dimension
    // variable, then its value, as 1070 for integers, 1040 for reals or 1000 for text. `own` opens
    // two lists that `end` closes.
    const std::string own = "(-3 (\"ZORV\" (1000 . \"DSTYLE\") (1002 . \"{\") ", end = " (1002 . \"}\")))";
    const std::string length = "(70 . 0) (10 0 3 0) (13 0 0 0) (14 7.5 4 0) ";
    // Group 70 picks what is measured. Kind 0 takes the x distance, 7.5, and ignores the 4 in y;
    // kind 1 goes straight from 0,0 to 3,4 and reads 5. An ordinate starts at the origin in 10:
    // with 64 added to the 6 it is the x of point 13, 4 - 1 = 3, without it the y, 9 - 0 = 9. The
    // slanted angle is atan(1 / 3) = 18.43 degrees.
    const struct {
        // Limits add group 47 to the size and take 48 from it: 7.5 + 0.5 = 8 and 7.5 - 0.25 =
        // 7.25. Without a 48 nothing is taken off, so 7 3/4 stands above 7 1/2. Equal tolerances
        // are joined behind one sign, others are stacked. Group 144 multiplies the size, 7.5 * 2 =
        // 15, and 143 gives the second one in brackets, 7.5 * 10 = 75.
        std::string groups;
        // A tolerance may be finer than its decimals say: 0.005 is written out although group 272
        // asks for two. Rounding to halves applies to the size, 7.5, and not to its limits, 7.5 +
        // 0.02 = 7.52 and 7.5 - 0.01 = 7.49.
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
        // One dimension is added per case and none is erased, so the index runs along with them.
        // If one couldn't be made, the later cases would fail as well.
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
    // Copies the entry of Standard with another name in group 2 and other decimals in 271. A name
    // that ends in $3 makes the style for diameters that belongs to the one named before the $, as
    // 3 is their kind in group 70.
    const auto makeStyle = [&](const std::string& name, const std::string& decimals) {
        type("(setq s (entget (tblobjname \"DIMSTYLE\" \"Standard\")))\n(entmake (subst '(2 . \"" + name +
             "\") (assoc 2 s) (subst '(271 . " + decimals + ") (assoc 271 s) s)))\n");
    };
    const TemporaryFolder folder;
    const std::string file = (folder / "part.dwg").string();
    makeStyle("SHOP", "4");
    makeStyle("SHOP$3", "1");
    make("(3 . \"SHOP\") (70 . 3) (10 0 0 0) (15 3 0 0)");
    // File and clipboard are filled before the styles are purged and renamed here, so they still
    // hold SHOP. The text read afterwards shows that the style for diameters outlasts PURGE and
    // goes along with the new name.
    type("-WBLOCK " + file + "\n*\nCOPYCLIP ALL\n\nPURGE D *\nRENAME D SHOP WORK\n");
    EXPECT_EQ(textOf(0), ofKind);

    // BINDTYPE 1 binds the way an insert does, so the style comes under its own name and can meet
    // a SHOP of the drawing. EXPLODE then brings the dimension itself into model space.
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
        // A SHOP that is here already wins over the one that comes. It has no style for diameters
        // beside it, so its own four decimals are seen: 3.0000 instead of 3.0.
        if (way.hasStyle)
            makeStyle("SHOP", "4");
        said();
        type(way.comes);
        const std::string told = said();
        EXPECT_EQ(told.find("already: 1 (SHOP)") != told.npos, way.hasStyle) << told;
        EXPECT_EQ(textOf(0), way.hasStyle ? usual : ofKind) << way.comes;
    }
}

TEST_F(Dimensions, LeaveWhatTheStyleForTheirKindSaysToIt)
{
    // The current style gets a companion for diameters with one decimal. DIMPOST is set
    // afterwards, where <> stands for the size and the D takes the place of the usual sign.
    type("(setq s (entget (tblobjname \"DIMSTYLE\" (getvar \"DIMSTYLE\"))))\n"
         "(entmake (subst (cons 2 (strcat (getvar \"DIMSTYLE\") \"$3\")) (assoc 2 s) (subst '(271 . 1) "
         "(assoc 271 s) s)))\nDIMPOST D<>\n");
    make("(70 . 3) (10 0 0 0) (15 3 0 0)");
    EXPECT_EQ(textOf(0), "D3.0") << "the decimals of its kind, and what was set since";
}

TEST_F(Dimensions, OfAnglesAreNotRoundedToWholeDegrees)
{
    // The second side points to atan(95.881973 / 28.401534) = 73.5 degrees. The other dimension
    // has a right angle, and its 90 shows that no empty decimal is added.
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
        // The count is looked for behind the closing bracket of the typed line, so a number within
        // that line isn't taken for the answer.
        return hasSaid(std::string(")\n") + count + "\n");
    };
    const TemporaryFolder folder;
    // The dimension is erased and read back before it is taken apart, so the pieces tell what the
    // file kept of the frame.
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
    // The two texts differ by the blank before the lower 000. It sets the zero apart from the 60,
    // and with letters of height 1 it has to widen the text by more than 0.2.
    const double joined = widthOf("60\\\\S+1^000;");
    EXPECT_GT(widthOf("60\\\\S+1^ 000;"), joined + 0.2);
}

TEST_F(Dimensions, FollowStretchingAndComeBack)
{
    make("(70 . 0) (10 0 3 0) (13 0 0 0) (14 8 0 0)");
    // The window holds the end at 8,0 and not the one at 0,0, so the size grows by 2. Later,
    // moving leaves the 8 alone and scaling by 2 makes it 16.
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

TEST_F(Dimensions, LieWhereTheyMeasureWhicheverEndIsTheFirst)
{
    const std::string ends[] = {"(13 1 1 0) (14 9 4 0)", "(13 9 4 0) (14 1 1 0)"};
    int index = 0;
    for (const char* kind : {"(70 . 0) (10 0 7 0) ", "(70 . 0) (50 . 1.5707963) (10 12 0 0) ",
                             "(70 . 0) (50 . 0.5) (10 0 7 0) ", "(70 . 1) (10 0 7 0) "}) {
        ZrDbExtents boxes[2];
        // Points 13 and 14 change places between the two, so a kind is drawn twice over the same
        // ends and both boxes have to agree.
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
    // Both at 0 let the text lie along its line, inside and outside. Otherwise it would be level,
    // and there would be no direction to test.
    type("DIMTIH 0\nDIMTOH 0\n");
    for (const char* const top : {"0.4", "0", "-0.4"}) {
        make(std::string("(70 . 1) (10 -1 0 0) (13 0 0 0) (14 ") + top + " 9 0)");
        // Group 11 of the exploded paragraph is its direction, and caddr takes the y of it, as the
        // list begins with the group code. ERASE at the end leaves one paragraph for the next
        // search to find.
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
    // 8 units leave room for text and arrowheads between the extension lines, so the dimension
    // ends about where they stand, at 10. The next one spans 2.3 - 2 = 0.3 and puts its text
    // beyond 2.3.
    make("(70 . 0) (10 0 3 0) (13 2 1 0) (14 10 1 0)");
    ZrDbExtents wide, narrow;
    ASSERT_EQ(get<ZrDbDimension>(0)->getGeomExtents(wide), Zorv::eOk);
    EXPECT_LT(wide.maxPoint().x, 10.1);
    make("(70 . 0) (10 0 5 0) (13 2 1 0) (14 2.3 1 0)");
    ASSERT_EQ(get<ZrDbDimension>(1)->getGeomExtents(narrow), Zorv::eOk);
    EXPECT_GT(narrow.maxPoint().x, 2.9) << "its text is outside";
    EXPECT_GT(get<ZrDbDimension>(1)->textPosition().x, 2.3);
    // END finds the tip of the extension line, which goes 0.18 past the dimension line at y = 3.
    // NOD finds the measured point 2,1 itself.
    type("LINE END 10.05,3.15 NOD 2.02,1.08\n\n");
    ASSERT_TRUE(get<ZrDbLine>(2)) << "lines of dimensions have ends, and their points are nodes";
    EXPECT_EQ(get<ZrDbLine>(2)->startPoint(), ZrGePoint3d(10, 3.18, 0));
    EXPECT_EQ(get<ZrDbLine>(2)->endPoint(), ZrGePoint3d(2, 1, 0));
}

// By the points that they were tied to, whatever else lies where these were.
TEST_F(Dimensions, MeasureTheirPointsAnew)
{
    const std::string outline = "PLINE 0,0 8,0 8,4 0,4 C\n";
    constexpr int end = 1, quadrant = 5;
    // The polyline is moved by 8 and its side at 16 then pulled by 2, so 8 becomes 10. In the
    // block the corner goes from 8 to 10, and turned by 60 degrees this side spans 10 * cos(60) =
    // 5 along x. The third column of the row comes to 2 * 12 instead of 2 * 10, so the corner at
    // 28 goes to 24 + 8 = 32.
    const struct {
        std::string drawn, typed;
        const char* size;
        double to = 8;
        int place = end;
    } cases[] = {
        {"LINE 0,0 8,0 \n", "LENGTHEN T 9 7,0 \n", "9.0000"},
        {outline, "MOVE !o \n0,0 8,0\nSTRETCH C 15,-1 17,5 \n0,0 2,0\n", "10.0000"},
        {"CIRCLE 4,0 4\n", "SCALE !o \n0,0 2\n", "16.0000", 8, quadrant},
        {"BOX 0,0 8,4 2\n", "MOVE !o \n0,0 8,0\nSCALE !o \n0,0 2\n", "16.0000"},
        {outline + "-BLOCK Desk\n0,0 L \n-INSERT Desk\n0,0 1 1 0\n",
         "ROTATE !o \n0,0 60\n(setq e (entget (cdr (assoc -2 (tblsearch \"BLOCK\" \"Desk\")))))\n"
         "(entmod (subst '(10 10.0 0.0) '(10 8.0 0.0) e))\n",
         "5.0000"},
        {outline + "-BLOCK Row\n0,0 L \nMINSERT Row\n0,0 1 1 0 1 3 10\n",
         "(entmod (subst '(44 . 12.0) (assoc 44 (entget o)) (entget o)))\n", "32.0000", 28},
    };
    for (const auto& [drawn, typed, size, to, place] : cases) {
        newDrawing();
        // `o` is set before the dimension is made, as entlast would give the dimension afterwards.
        // The two are objects 0 and 1 of model space.
        type(drawn + "(setq o (entlast))\n");
        make("(70 . 0) (10 0 -3 0) (13 0 0 0) (14 " + std::to_string(to) + " 0 0)");
        tie(place);
        type(typed);
        EXPECT_EQ(textOf(1), size) << typed << said();
    }
}

// A rounded edge doesn't cost the sizes of the others, and pulled sides take theirs along.
TEST_F(Dimensions, FollowTheCornersOfSolids)
{
    // The measured side runs from 0,0 to 8,0. Rounding the edge at 8,4 leaves both its corners,
    // rounding the one at 8,0 takes one away; then the loss is told and the size stays 8. A side
    // moved with MOVE carries its corner from 8 to 10.
    const struct {
        const char* typed;
        const char* size;
        bool isLost = false;
    } cases[] = {
        {"FILLETEDGE R 1 8,4,1  \n", "8.0000"},
        {"MOVE SU 8,2,1  0,0 2,0\n", "10.0000"},
        {"FILLETEDGE R 1 8,4,1  \nMOVE SU 8,1,1  0,0 2,0\n", "10.0000"},
        {"FILLETEDGE R 1 8,0,1  \n", "8.0000", true},
        {"SOLIDEDIT F M 8,2,1 \n0,0 2,0\nX X\n", "8.0000", true},
        {"BOX 8,0 9,1 1\nUNION ALL \n", "8.0000", true},
    };
    for (const auto& [typed, size, isLost] : cases) {
        newDrawing();
        type("BOX 0,0 8,4 2\n(setq o (entlast))\n");
        make("(70 . 0) (10 0 -3 0) (13 0 0 0) (14 8 0 0)");
        tie(1);
        // From above, upright edges and sides are seen as points and lines. The slanted view lets
        // the commands pick them at 8,4,1 or 8,2,1.
        type(std::string("VPOINT 1,-2,1.5\nZOOM E\n") + typed);
        EXPECT_EQ(hasSaid("as what they measured there is gone"), isLost) << typed << said();
        EXPECT_EQ(textOf(1), size) << typed;
    }
}

// Commands that cut give the sides of a polyline other numbers, or make other objects of them.
TEST_F(Dimensions, FindTheirSideWhereItWas)
{
    const char* const changes[] = {"FILLET R 1\nFILLET 3,0 6,3\n",
                                   "CHAMFER D 1 1\nCHAMFER 0,5 3,0\n",
                                   "REVERSE !o \n",
                                   "BREAK 9,10 11,10\n",
                                   "BREAK 6,0 6,2\n",
                                   "PEDIT !o E I 3,-2 N N N N S N N G E \n",
                                   "EXPLODE !o \n"};
    for (const char* const typed : changes) {
        newDrawing();
        type("PLINE 0,0 6,0 6,7 20,7 20,10 0,10 C\n(setq o (entlast))\n");
        make("(70 . 0) (10 0 5 0) (13 6 7 0) (14 20 7 0)");
        type("(setq d (entlast))\n");
        tie(1);
        type(typed);
        // Pulling the right end by 2 makes 20 - 6 = 14 into 16. R !d takes the dimension out of
        // the selection, so it can get there through its tie alone. It is read with LIST, as its
        // index depends on how many objects the change has made.
        type("STRETCH C 17,0 21,99 R !d \n0,0 2,0\nLIST !d \n");
        EXPECT_TRUE(hasSaid("Text: 16.0000")) << typed << said();
    }
}

TEST_F(Dimensions, StayAndSaySoWhereNothingIsLeftToMeasure)
{
    const std::string outline = "PLINE 0,0 8,0 8,4 0,4 C\n", lines = "LINE 8,0 8,4 \nLINE 0,0 8,0 \n",
                      box = "BOX 5,1 12,3 2\n(setq b (entlast))\nBOX 0,0 8,4 2\n";
    const struct {
        std::string drawn, typed;
    } cases[] = {
        {outline, "FILLET R 1\nFILLET 4,0 8,2\n"},
        {lines, "FILLET R 1\nFILLET 4,0 8,2\n"},
        {box, "UNION !o !b \n"},
        {outline + "-BLOCK Desk\n0,0 L \n-INSERT Desk\n0,0 1 1 0\n", outline + "-BLOCK Desk\nY\n1,0 L \n"},
        {"LINE 0,0 8,0 \n", "ERASE !o \n"},
    };
    for (const auto& [drawn, typed] : cases) {
        newDrawing();
        type(drawn + "(setq o (entlast))\n");
        make("(70 . 0) (10 0 -3 0) (13 0 0 0) (14 8 0 0)");
        type("(setq d (entlast))\n");
        tie(1);
        said();
        type(typed);
        EXPECT_TRUE(hasSaid("as what they measured there is gone: 1")) << typed << said();
        type("LIST !d \n");
        const std::string listed = said();
        EXPECT_NE(listed.find("Text: 8.0000"), listed.npos) << typed << listed;
        EXPECT_NE(listed.find("Associative: No"), listed.npos) << typed << listed;
    }
    // The drawing of the last case is still open: OOPS brings its line back, and with it the tie,
    // so scaling by 2 gives 16. The case with ERASE has to stay the last one for this.
    type("OOPS\nSCALE !o \n0,0 2\nLIST !d \n");
    EXPECT_TRUE(hasSaid("Text: 16.0000")) << "it is tied again";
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
    // What is moved itself mustn't follow what it is tied to as well: the leader ends at 6 + 10 =
    // 16, not at 26.
    type("MOVE ALL\n\n0,0 10,0\n");
    EXPECT_EQ(get<ZrDbLeader>(3)->vertexAt(1), ZrGePoint3d(16, 9, 0));
    EXPECT_EQ(get<ZrDbLinearDimension>(1)->xLine2Point(), ZrGePoint3d(22, 5, 0));

    type("BREAK 15,5 17,5\n"); // of the line from 12,5 to 22,5: both ends stay measured
    EXPECT_EQ(get<ZrDbLinearDimension>(1)->xLine2Point(), ZrGePoint3d(22, 5, 0));

    // A program finds what it measures now, and U takes back both.
    type("U\n(progn (setq l (entget (handent \"50\"))) (entmod (subst '(11 52 5 0) (assoc 11 l) l))"
         " (rtos (cdr (assoc 42 (entget (handent \"51\"))))))\n");
    // After both moves the line starts at 12, so its new end at 52 gives 40. The size is read in
    // the same expression that changes the line.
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
    // The polyline has four sides. Tie 60 names none of them and tie 61 names 99 and -1, which
    // don't exist, yet both dimensions find their side and grow to 10 * 1.5 = 15. Tie 62 names
    // object 150, which isn't in the file, so its dimension is the one that is told of and stays
    // at 10.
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

// Locking keeps users from changing them; whoever moves a wall still gets its size.
TEST_F(Dimensions, LeadersAndSurfacesFollowOnLockedLayers)
{
    // Line and note are made before `kept` becomes the current layer. The surface, the dimension
    // and the leader land on `kept`, which is locked just before the line and the note are
    // changed.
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
    // Scaling by 2 takes the end from 10 to 20, and the note takes the leader's end from 4,4 to
    // 7,5. The surface was extruded by 3, so its area becomes 20 * 3 = 60.
    EXPECT_EQ(dimension->xLine2Point(), ZrGePoint3d(20, 0, 0));
    EXPECT_EQ(leader->vertexAt(1), ZrGePoint3d(7, 5, 0));
    type("(command \"AREA\" \"Object\" s)\n");
    EXPECT_TRUE(hasSaid("Area = 60.0000"));
    type("U\nU\n");
    EXPECT_EQ(dimension->xLine2Point(), ZrGePoint3d(10, 0, 0)) << "with what it measures";
}

TEST_F(Dimensions, StayInTheirRowUnlessBothEndsLeaveIt)
{
    const struct {
        const char *kind, *moved;
        // The measured points lie at x = 0 and 150 and the upright dimension line at -25, so it is
        // 75 + 25 = 100 from their middle. If the circle alone goes 14 to the right, the middle
        // goes 7 and the line stays: 107. How far the circle goes up makes no difference. If both
        // go, the line goes along.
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

// An angle whose arc stays behind at one of them tells another number there.
TEST_F(Dimensions, FollowAtEachOfTheirScales)
{
    // `tie` ends in the middle of a list: the test adds the flags of 90, 7 for three points or 3
    // for two, then the places, and closes it. `scales` gives the dimension 1:1 beside 1:2, as
    // ANNOAUTOSCALE 4 adds a scale when it becomes current, and goes back to 1:2.
    const std::string begin =
                          "(defun at (place e) (list '(1 . \"ZrDbPointRef\") (cons 72 place) (cons 331 e)))\n"
                          "ERASE ALL \nCANNOSCALE 1:2\nLINE 3,0 5,0 \n(setq l (entlast))\n"
                          "LINE 3,0 4.5,1.5 \n(setq k (entlast))\n",
                      tie = "(entmakex (append (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") "
                            "(cons 330 (setq d (entlast)))",
                      scales = "CHPROP !d \nAN\nYes\n\nANNOAUTOSCALE 4\nCANNOSCALE 1:1\nCANNOSCALE 1:2\n";
    // The change is made at 1:2 and read again at 1:1. As 1:1 stays current, `begin` has to set
    // 1:2 anew.
    const auto isSameAtBoth = [&](const std::string& change) {
        type(change);
        const double size = get<ZrDbDimension>(2)->measurement();
        const ZrGePoint3d text = get<ZrDbDimension>(2)->textPosition();
        type("CANNOSCALE 1:1\n");
        EXPECT_NEAR(get<ZrDbDimension>(2)->measurement(), size, 1e-9) << change;
        EXPECT_LT(get<ZrDbDimension>(2)->textPosition().distanceTo(text), 1) << change; // of other letters
    };
    // MOVE keeps the 45 degrees. The window of STRETCH holds the line `l` and the start of `k`,
    // whose end stays at 4.5,1.5: from the new corner 3,1 the angle becomes atan(0.5 / 1.5) =
    // 18.43 degrees, at both scales.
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

// Through viewports of any scale, and in blocks.
TEST_F(Dimensions, MeasureWhatSheetsAndBlocksShow)
{
    const auto tie = [this] {
        type("(entmakex (list '(0 . \"DIMASSOC\") '(100 . \"ZrDbDimAssoc\") (cons 330 d) '(90 . 3)"
             " '(1 . \"ZrDbPointRef\") '(72 . 13) (cons 331 l) '(1 . \"ZrDbPointRef\") '(72 . 1) (cons 331 "
             "l)))\n");
    };
    // A sheet holds its viewports, too, so the last linear dimension is looked for instead of
    // counting objects.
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
    // The text tells the length in the model, 12, and measurement() the one on the sheet, 12 / 2 =
    // 6. At 1:4 this becomes 12 / 4 = 3 while the text stays.
    type("(entmod (subst '(11 12 0 0) (assoc 11 (entget l)) (entget l)))\n");
    const ZrDbLinearDimension* const onSheet = lastIn(database()->paperSpaceId());
    ASSERT_TRUE(onSheet);
    EXPECT_EQ(zr::toUtf8(onSheet->shownText()), "12.0000");
    EXPECT_NEAR(onSheet->measurement(), 6, 1e-9);
    type("VPEDIT !v \nS 1:4\n");
    EXPECT_EQ(zr::toUtf8(onSheet->shownText()), "12.0000");
    EXPECT_NEAR(onSheet->measurement(), 3, 1e-9);
    type("ERASE !v \nLIST !d \n");
    EXPECT_TRUE(hasSaid("Associative: No")) << "it has no view";
    type("OOPS\n");
    // The copied layout has a viewport and a dimension of its own. Its 1:8 gives 12 / 8 = 1.5,
    // which shows that the copied tie looks through the copied viewport and not through the first.
    type("-LAYOUT C\nLayout1\nTwo\n-LAYOUT S\nTwo\nVPEDIT ALL \nS 1:8\n");
    const ZrDbLinearDimension* const onCopy = lastIn(database()->currentSpaceId());
    ASSERT_TRUE(onCopy && onCopy != onSheet);
    EXPECT_EQ(zr::toUtf8(onCopy->shownText()), "12.0000");
    EXPECT_NEAR(onCopy->measurement(), 1.5, 1e-9);
    // The insert at 5,5 is turned by 90 degrees, so the end of the beam at 12,0 is seen at 5,17.
    // The tie names the line within the block, and moving the insert by 3 takes that end to 8,17.
    type("MODEL\n-BLOCK\nBEAM\n0,0\n!l \n-INSERT\nBEAM\n5,5 1 1 90\n"
         "(setq i (entlast) l (cdr (assoc -2 (tblsearch \"BLOCK\" \"BEAM\"))))\n"
         "(setq d (entmakex '((0 . \"DIMENSION\") (70 . 1) (10 4 5 0) (13 5 5 0) (14 5 17 0))))\n");
    tie();
    type("MOVE !i \n0,0\n3,0\n");
    const ZrDbLinearDimension* const inModel = lastIn(database()->modelSpaceId());
    ASSERT_TRUE(inModel);
    EXPECT_EQ(inModel->xLine2Point(), ZrGePoint3d(8, 17, 0));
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
    // Group 3 of the first dimension gives the name of its style. The second one names this style
    // itself and so gets its scale of 1, while the first took 50 from the variables.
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
    // `free` becomes current, and layer 0, where the note lies, is locked. The leader has to be
    // tied to the note all the same: once 0 is unlocked it goes along from 4,4 to 7,5.
    type("(setq n (entmakex '((0 . \"MTEXT\") (10 5 5 0) (40 . 1.0) (1 . \"note\"))))\n"
         "-LAYER M free\nLO 0\n\n"); // the note stays as it is
    type("(entmake (list '(0 . \"LEADER\") '(10 0 0 0) '(10 4 4 0) (cons 340 n)))\n"
         "-LAYER U 0\n\nMOVE !n \n0,0\n3,1\n");
    EXPECT_EQ(get<ZrDbLeader>(1)->vertexAt(1), ZrGePoint3d(7, 5, 0));
    type("(entmakex '((0 . \"MULTILEADER\") (10 0 0 0) (10 9 9 0)))\n"); // nobody would see it
    EXPECT_TRUE(hasSaid("ERRNO 47"));
    EXPECT_FALSE(at(2));
    // The leader is picked at its start and moved alone, so its end stays with the note at 7,5
    // instead of going to 16,6.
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
    // The end 4,4 is mirrored to -4,4 at the y axis, to 4,-4 at the x axis and to -4,-4 at the
    // line through 1,-1. In that last case the originals are kept, and ERASE at 2,2 takes the
    // first leader away so that the mirrored one is looked at. A block inserted with -1 along x
    // and exploded has to give the same as MIRROR.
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
        // The note is found through group 340 of the leader that is left, so moving it tests that
        // the tie outlasts mirroring, copying and exploding.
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
    // Reads the place that STRETCH has to take along, by the class of the first object: the bend
    // of the leader at 6,6, the end of the multileader's line or the corner of the dimension line.
    const auto place = [&] {
        if (const auto* const leader = get<ZrDbLeader>(0))
            return leader->vertexAt(1);
        const auto* const multileader = get<ZrDbMLeader>(0);
        return multileader ? multileader->leaders()[0].end : get<ZrDbAlignedDimension>(0)->dimLinePoint();
    };
    for (const std::string& drawn : {bent, note, size}) {
        type("ERASE ALL \n" + drawn + scales + "CANNOSCALE 1:2\n");
        const ZrGePoint3d before = place();
        // The change is made at 1:1 and looked at in 1:2, where the place has to go the same 1,3.
        // Undoing both steps leaves 1:1 current, so 1:2 is set once more below.
        type("CANNOSCALE 1:1\nSTRETCH C 5,4 20,9 \n0,0 1,3\nCANNOSCALE 1:2\n");
        EXPECT_TRUE(place().isEqualTo(before + ZrGeVector3d(1, 3, 0))) << drawn << said();
        type("U\nU\nCANNOSCALE 1:2\n");
        EXPECT_TRUE(place().isEqualTo(before)) << drawn;
    }
}

// A wall is mirrored from left to right in its front view: on the sheet's side view nothing has changed.
TEST_F(Dimensions, AndNotesOfASideViewStayAsTheyAreWhenTheFrontViewIsMirrored)
{
    // The z axis of the UCS points along x, so what is drawn lies in the plane x = 0 and faces
    // 1,0,0. MIRROR in the front view turns x into -x, which leaves that plane where it is. `all`
    // lists the objects with the newest first, and `before` holds their state.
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
        // Kinds of objects that differ from `before` by more than 1e-9 would be listed in place of
        // nil. The 8 are the sign, its attribute and the marker that ends these, text, paragraph,
        // dimension, tolerance and table.
        EXPECT_TRUE(hasSaid("(8 \"with\" nil)")) << shown;
    }
    // EXPLODE leaves the text and the attribute definition of the block as the newest objects, and
    // cadr takes the one before the last. The text keeps the 20 degrees of the insert though the
    // sign has been mirrored three times.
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
    // The 20 isn't lost while updates are off: once this next command is through, which has
    // nothing to do with the line measured, the dimension has it.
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
            // The pointer is a temporary that closes the line at the end of this statement, so the
            // change is through before the watcher is asked for.
            ZrDbObjectPointer<ZrDbLine>(measured, ZrDb::kForWrite)->setEndPoint({x, 0, 0});
            return zredDimCmdWatcherGetFromId(ties);
        };
        const void* const watcher = lengthen(40);
        EXPECT_EQ(zredDimCmdWatcherGetDimAssocId(watcher), ties);
        EXPECT_TRUE(zredDimCmdWatcherCommandEnded(watcher, L"LENGTHEN"));
        EXPECT_EQ(end(), 40);
        // The watcher has done its work when the command was reported as ended, so there is
        // nothing left to remove. The one for 50 is removed before it updates, so the line ends at
        // 50 and the dimension stays at 40.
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
        // A row away from the dimension line serves as the empty picture to compare with. The
        // crossing line at x = 3 is at column 300, so 270 and 330 lie in its gap and 230 beside
        // it. Moved by 6, it opens the gap at 870 instead.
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
        // explode() makes new objects that belong to the caller, so they are deleted once they are
        // no longer needed.
        for (void* const piece : pieces)
            delete static_cast<ZrDbEntity*>(piece);
        return pieces.length();
    };
    const int broken = countPieces();
    // Both pieces of the line are erased. With the crossing one gone the gap closes, and the two
    // parts of the dimension line beside it become one.
    type("ERASE 9,1 9,7\n\n");
    EXPECT_EQ(countPieces(), broken - 1);
}

TEST_F(Dimensions, TakeTheirLookIntoOtherDrawings)
{
    type("(regapp \"ZORV\")\nDIMBLK _Oblique\n");
    type("(setq h (cdr (assoc 5 (entget (tblobjname \"BLOCK\" \"_Oblique\")))))\n");
    // Group 1005 holds the handle of the arrowhead's block, which has its meaning in this drawing
    // alone, so pasting has to put the block of the other drawing in its place. DIMBLK is set
    // first so that the block is there to be found.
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
    // The block holds a line to 1,9 and nothing that reaches 8,0, so this box comes from the
    // block. Once its text is changed, the dimension is drawn from its own points and reaches x =
    // 8.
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
    // The letters were 0.18 high, and half of it is 0.09, as high as they were seen in the insert.
    // The size is measured anew, 8 * 0.5 = 4.
    EXPECT_NEAR(std::get<double>(dimension->variable(L"DIMTXT")), 0.09, 1e-9);
    EXPECT_EQ(textOf(0), "4.0000");
}
