/*
 * Checks what TEXT and its relatives make of typed answers, and how fields in texts keep up with
 * the objects and variables they name. The tests type scripts through the fixture and then read
 * the texts from the model space, ask Lisp for their groups, or compare pictures. Where output is
 * searched, it is often emptied first so that older lines can't match. Several tests count on what
 * the text before left behind, such as its place, layer, height or justification.
 */
#include "documents/field_updates.h"
#include "modules/documents/document_state.h"
#include "support/Drafting.h"
#include "support/pixels.h"

#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "runtime/utf8.h"
#include "throat/application_services.h"

#include <cmath>
#include <sstream>

TEST_F(Drafting, TextStandsLineBelowLine)
{
    newDrawing();
    const Imvel::Image empty = picture();
    // The second TEXT answers the question for its point with Enter and so goes on below "more",
    // without being asked for height and angle. The third is aligned at its right end and turned.
    type("TEXT\n1,5\n0.6\n0\nTwo words\nmore\n\nTEXT\n\nand more\n\nTEXT\nJ\nR\n9,1\n0.6\n90\nup\n\n");
    std::ostringstream texts;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
        if (const auto* const text = ZrDbText::cast(walk.impEntity())) {
            // For a justified text the point that was typed is the alignment point; position tells
            // where its letters begin.
            const ZrGePoint3d place = text->isJustified() ? text->alignmentPoint() : text->position();
            texts << zr::toUtf8(text->textString()) << ' ' << place.x << ',' << place.y << ' '
                  << std::lround(text->rotation() * 180 / 3.14159265) << '\n';
        }
    // The lines are 1 apart, which is 5/3 of the height of 0.6: 5, 4 and then 3 for the text that
    // goes on.
    EXPECT_EQ(texts.str(), "Two words 1,5 0\nmore 1,4 0\nand more 1,3 0\nup 9,1 90\n");
    EXPECT_NE(picture(), empty);
    EXPECT_EQ(prompt(), "Command: ");
    type("TEXT\n");
    EXPECT_TRUE(prompt().starts_with("Point where the text is aligned"))
        << "it doesn't start at its right end";
    cancel();
    // The right alignment above was kept as the default, so it is set back.
    type("TEXTJUSTIFY\nLeft\n");
}

TEST_F(Drafting, VerticalTextsStandBesideOneAnother)
{
    newDrawing();
    type("-STYLE\nDOWN\ntxt\n0\n1\n0\nN\nN\nY\nTEXT\nJ\nL\n2,8\n0.6\n\nfirst\nnext\n\n");
    // Carries the right edge of the text before, so that each text has to begin beyond it.
    double right = 0;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
        if (const auto* const text = ZrDbText::cast(walk.impEntity())) {
            ZrDbExtents extents;
            text->getGeomExtents(extents);
            EXPECT_GT(extents.minPoint().x, right);
            // Lying letters would be about 0.6 high; more than 2 means that they stand one below
            // the other.
            EXPECT_GT(extents.maxPoint().y - extents.minPoint().y, 2);
            right = extents.maxPoint().x;
        }
    // The typed angle is that of the row of letters. Such a row runs downwards at a rotation of 0,
    // so a row along the X axis is stored as a quarter turn, 1.5707963.
    type("CHANGE L\n\n\n\n\n\n0\n\n"); // along the X axis
    type("(cdr (assoc 50 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("1.5707963"));
}

TEST_F(Drafting, OneTextIsAskedForAlone)
{
    newDrawing();
    const auto count = [&] {
        int texts = 0, others = 0;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            ++(ZrDbText::cast(walk.impEntity()) ? texts : others);
        return std::pair(texts, others);
    };
    // The command ends after its one text, so LINE is taken as a command and not as a second line
    // of text.
    type("-TEXT 0,0\n0.6\n0\nsingle\nLINE\n0,0\n1,1\n\n");
    EXPECT_EQ(count(), std::pair(1, 1));
    // An empty line ends TEXT, but one of blanks doesn't. It makes no object: with "single" from
    // before, "above" and "below" give three.
    type("TEXT\n0,5\n0.6\n0\nabove\n   \nbelow\n\n");
    EXPECT_EQ(count(), std::pair(3, 1)) << "blanks are no text, but leave room";
}

TEST_F(Drafting, TextsLookAsTheirStyleAndTheLineAboveSay)
{
    newDrawing();
    // Layer 0 is current again when "second" is typed, but a text that goes on below another takes
    // over that one's layer, NOTES.
    type("-STYLE\nWIDE\ntxt\n0\n2\n30\n\n\n\n-LAYER\nM\nNOTES\n\nTEXT\n1,8\n1\n0\nfirst\n\n-"
         "LAYER\nS\n0\n\nTEXT\n\nsecond\n\n");
    // TEXTLAYER now decides the layer, whatever is current. The point 1,1 typed twice gives no
    // direction, so the end is taken from 5,1. A aligns by changing the height and keeps the
    // factor 2; F keeps the height of 0.5 and stretches the letters to reach x = 9.
    type("TEXTLAYER\nOTHER\nTEXT\nA\n1,1\n1,1\n5,1\nas long\nfollows\n\nTEXT\nF\n6,1\n9,1\n0.5\nfits\n\n");
    type("TEXTJUSTIFY\nLeft\nTEXTLAYER\n.\n");
    std::ostringstream texts;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
        if (const auto* const text = ZrDbText::cast(walk.impEntity())) {
            ZrArray<ZrGePoint3d> corners;
            text->getBoundingPoints(corners);
            texts << zr::toUtf8(text->textString()) << ' '
                  << zr::toUtf8(ZrDbSymbolUtilities::getSymbolName(text->layerId())) << " x"
                  << std::round(text->widthFactor() * 100) / 100 << ' '
                  << std::lround(text->obliquing() * 180 / 3.14159265) << " to "
                  << std::round(corners[1].x * 10) / 10 << '\n';
        }
    EXPECT_EQ(texts.str(),
              "first NOTES x2 30 to 6.7\nsecond NOTES x2 30 to 11.1\nas long OTHER x2 30 to 4.9\n"
              "follows OTHER x2 30 to 4.6\nfits OTHER x2.74 30 to 9\n");
    // Any answer taken by the wrong question would shift the rest of the script and leave another
    // prompt here.
    EXPECT_EQ(prompt(), "Command: ");
}

TEST_F(Drafting, FieldsInTextsAreNewAfterRegenerating)
{
    newDrawing();
    type("CIRCLE\n5,5\n2\n");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    // Fields name their object by its handle, which differs from drawing to drawing and so has to
    // be asked for.
    const std::string circle = zr::toUtf8(ZrDbObjectId(walk.currentStub()).handle().toString());
    const auto text = [&] {
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const found = ZrDbText::cast(walk.impEntity()))
                return zr::toUtf8(found->textString());
        return std::string();
    };
    type("TEXT\n1,1\n0.5\n0\n%<\\ZrVar TEXTSIZE>% r%<\\ZrObjProp Object(%<\\_ObjId " + circle +
         ">%).Radius \\f \"%lu2%pr1\">%\n\n");
    EXPECT_EQ(text(), "0.5 r2.0");
    // Picks the circle at 7,5, on its edge while the radius is 2, and scales it by 3 about its
    // centre. It can only be used again after the circle has been brought back to that size.
    const std::string grow = "SCALE\n7,5\n\n5,5\n3\n";
    type(grow);
    // Changing the object alone doesn't renew the field; that takes a REGEN.
    EXPECT_EQ(text(), "0.5 r2.0");
    type("REGEN\n");
    EXPECT_EQ(text(), "0.5 r6.0");
    // One U for REGEN and one for SCALE.
    type("U\nU\n");
    EXPECT_EQ(text(), "0.5 r2.0");
    zredSetFieldUpdateEnabled(document(), false);
    type(grow + "REGEN\n");
    // The radius is 6 by now, but the document's switch holds the field back in spite of the
    // REGEN.
    EXPECT_EQ(text(), "0.5 r2.0");
    zredSetFieldUpdateEnabled(document(), true);
    type("REGEN\n");
    EXPECT_EQ(text(), "0.5 r6.0");
    // Takes back two REGEN and one SCALE, so the circle can be picked at 7,5 again.
    type("U\nU\nU\n");
    set(L"FIELDEVAL", 0);
    const Imvel::Image marked = picture();
    type("FIELDDISPLAY 0\n");
    EXPECT_NE(picture(), marked);
    type("FIELDDISPLAY 1\n" + grow + "REGEN\n");
    // With FIELDEVAL at 0, REGEN leaves the field alone although the circle has grown.
    EXPECT_EQ(text(), "0.5 r2.0");
}

// BOUNDARY makes regions of all rooms with curved walls.
TEST_F(Drafting, FieldsTellTheSizeOfRegionsSurfacesAndSolids)
{
    const struct {
        const char *drawn, *property, *shown;
    } cases[] = {
        {"PLINE 0,0 4,0 4,3 0,3 C\nREGION L \n", "Area", "24.0"},
        {"PLANESURF 0,0 4,3\n", "Area", "24.0"},
        {"BOX 0,0 4,3 2\n", "Volume", "48.0"},
    };
    for (const auto& [drawn, property, shown] : cases) {
        newDrawing();
        type(drawn);
        // The format doubles the value and shows one decimal place: an area of 4 by 3 becomes
        // 24.0, and the box of 24 becomes 48.0.
        type("(setq h (cdr (assoc 5 (entget (entlast)))))\n(command \"_TEXT\" '(9 9) 0.5 0 (strcat "
             "\"%<\\\\ZrObjProp "
             "Object(%<\\\\_ObjId \" h \">%)." +
             std::string(property) + " \\\\f \\\"%lu2%pr1%ct8[2]\\\">%\"))\n");
        type("(cdr (assoc 1 (entget (entlast))))\n");
        EXPECT_TRUE(hasSaid(shown)) << drawn;
        close();
    }
}

TEST_F(Drafting, TextsGoOnWithWhatTakesThePlaceOfTheirObject)
{
    // Each row names what is drawn, the property that the field shows, the commands that replace
    // or change the object, and the text expected then. The second OFFSET sets erasing back to no.
    // Widths, areas and lengths add up: a radius of 2 and an offset of 1 give 3, two areas of 12
    // give 24, and 4 and 2 give 6.
    const struct {
        const char *drawn, *property, *changed, *shown;
    } cases[] = {
        {"CIRCLE 5,5 2\n", "Radius", "OFFSET _E _Y 1 !o 9,5 \nOFFSET _E _N 1 \n", "r3.0"},
        {"PLINE 0,0 4,0 4,3 0,3 C\n", "Area", "REGION !o \n", "r12.0"},
        {"PLINE 0,0 4,0 4,3 0,3 C\nREGION L \n", "Area",
         "PLINE 4,0 8,0 8,3 4,3 C\nREGION L \n(command \"UNION\" (entlast) o \"\")\n", "r24.0"},
        {"LINE 0,0 4,0 \n", "Length", "LINE 4,0 6,0 \n(command \"JOIN\" (entlast) o \"\")\n", "r6.0"},
        {"PLINE 0,0 4,0 4,3 0,3 C\n", "Area", "EXTRUDE !o  2\n", "r####"}, // a body has another area
        {"PLINE 0,0 4,0 4,3 0,3 C\n", "Area", "EXPLODE !o \n", "r####"},   // lines have none
        {"-LAYER\nM\nwalls\n\nLINE 0,0 4,0 \n", "Layer", "-RENAME\nLA\nwalls\nbricks\n", "rbricks"},
        {"-LAYER\nM\nwalls\n\nLINE 0,0 4,0 \n", "Layer",
         "(entmod (subst '(2 . \"bricks\") '(2 . \"walls\") (entget (tblobjname \"LAYER\" \"walls\"))))\n",
         "rbricks"},
    };
    for (const auto& [drawn, property, changed, shown] : cases) {
        newDrawing();
        type(drawn);
        // The object is remembered before the text is made, since entlast gives the text
        // afterwards.
        type("(setq o (entlast))\n(command \"_TEXT\" '(9 9) 0.5 0 (strcat \"r%<\\\\ZrObjProp "
             "Object(%<\\\\_ObjId "
             "\" (cdr (assoc 5 (entget o))) \">%)." +
             std::string(property) + " \\\\f \\\"%lu2%pr1\\\">%\"))\n(setq text (entlast))\n");
        // A table cell shows the same field, and the zoom brings it into view, so that the
        // pictures cover it as well as the text.
        type("(entmake (list '(0 . \"TABLE\") '(10 9 7 0) '(91 . 1) '(92 . 1) '(141 . 1.0) '(142 . 6.0) "
             "'(171 . 1) (cons 1 (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId \" (cdr (assoc 5 (entget o))) "
             "\">%)." +
             std::string(property) + ">%\"))))\nZOOM C 6,5 14\n");
        type(std::string(changed) + "REGEN\n");
        said();
        type("(cdr (assoc 1 (entget text)))\n");
        EXPECT_TRUE(hasSaid(shown)) << changed << said();
        constexpr int mostAtEdges =
            300; // of letters, by rounding; the ground that marks fields has thousands
        const Imvel::Image seen = picture();
        // REGEN must already have drawn everything anew, so a full regeneration may change hardly
        // a pixel.
        type("REGENALL\n");
        EXPECT_LT(differentPixels(picture(), seen), mostAtEdges) << changed;
        close();
    }
}

TEST_F(Drafting, FieldsWithoutAFormatFollowTheDrawingsUnits)
{
    type("LINE 0,0 3.14159,0 \n(command \"_TEXT\" '(1 1) 0.5 0 (strcat \"%<\\\\ZrObjProp Object(%<\\\\_ObjId "
         "\" (cdr (assoc 5 (entget (entlast)))) \">%).Length>%\"))\n(setq text (entlast))\n");
    // The second step builds on the first: LUPREC 2 gives two decimals at first, but quarters of
    // an inch in architectural units, and 3.14159 is nearest to 3 1/4. The inch mark has a
    // backslash because Lisp prints it so within a string.
    const struct {
        const char *typed, *shown;
    } steps[] = {{"LUPREC 2\n", "3.14"}, {"(setvar \"LUNITS\" 4)\n", "3 1/4\\\""}};
    for (const auto& [typed, shown] : steps) {
        type(typed + std::string("REGEN\n"));
        said();
        type("(cdr (assoc 1 (entget text)))\n");
        EXPECT_TRUE(hasSaid("\"" + std::string(shown) + "\"")) << typed << said();
    }
}

TEST_F(Drafting, TextAnglesCountFromTheUsersAxis)
{
    const auto angle = [&] {
        const ZrDbObjectPointer<ZrDbText> text(
            ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
        // The stored rotation counts from the world's X axis, so the turn of 30 is added to what
        // was typed: 45 gives 75, and 90 gives 120.
        return std::round(text->rotation() * 180 / M_PI);
    };
    type("UCS Z 30\nTEXT 4,1 .5 45\nturned\n\n");
    EXPECT_EQ(angle(), 75);
    type("(command \"CHANGE\" (entlast) \"\" \"\" \"\" \"\" \"\" 90 \"\")\n");
    EXPECT_EQ(angle(), 120);
}

TEST_F(Drafting, TextsThatFallIntoLinesKeepTheirFonts)
{
    newDrawing();
    type("-STYLE\nDOWN\ntxt\n0\n1\n0\nN\nN\nY\n" // paragraphs lie there, too
         "(entmake '((0 . \"MTEXT\") (10 1 6 0) (40 . 1.0) (7 . \"DOWN\") (1 . \"{\\\\fDejaVu Serif;a} = "
         "{\\\\fLiberation Sans|b1;30}\")))\n");
    // Walks through the style table from its start, which the T asks for, and returns the reply
    // with the count. The replies are only compared with one another, so nothing has to be read
    // out of them.
    const auto countStyles = [&] {
        said();
        type(
            "(progn (setq n 0 s (tblnext \"STYLE\" T)) (while s (setq n (1+ n) s (tblnext \"STYLE\"))) n)\n");
        return said();
    };
    const Imvel::Image whole = picture();
    const std::string before = countStyles();
    type("EXPLODE ALL \n");
    EXPECT_EQ(picture(), whole);
    // A single text takes its font from its style, so the pieces in two fonts need styles that
    // weren't there before. One U has to remove these together with the pieces.
    EXPECT_NE(countStyles(), before);
    type("U\n");
    EXPECT_EQ(countStyles(), before);
}

TEST_F(Drafting, LettersOfTheSignFontAreSigns)
{
    newDrawing();
    said();
    type("(entmake '((0 . \"MTEXT\") (10 1 6 0) (40 . 1.0) (1 . \"{\\\\Fgdt;n}\")))\n"); // a diameter
    // Drawing comes before the check because a font that can't be found would be reported by then.
    picture();
    EXPECT_FALSE(hasSaid("is missing"));
    ZrDbExtents extents;
    ZrDbObjectPointer<ZrDbEntity>(ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()))
        ->getGeomExtents(extents);
    EXPECT_NEAR(extents.maxPoint().y - extents.minPoint().y, 1, 0.01) << "as high as capitals";
}

TEST_F(Drafting, ListsStylesAndGoesBackToTheStartOfTheText)
{
    // The question mark asks for a list of styles and the star for all of them; afterwards the
    // command must ask for the start again and not end.
    type("TEXT S ?\n*\n");
    EXPECT_TRUE(prompt().starts_with("Start of the text")) << prompt();
}
