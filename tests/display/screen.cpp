// What a user sees of the drawing.
#include "application/current_drawing.h"
#include "cursor/cursor_services.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbMlineStyle.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbSpace.h"
#include "display/display_services.h"
#include "display/pixel_conversions.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpManager.h"
#include "grips/grips.h"
#include "host/application.h"
#include "modules/dragging/cursor.h"
#include "modules/graphics/display_services.h"
#include "pal/messages.h"
#include "regeneration/direct_vectors.h"
#include "runtime/ZrPoint.h"
#include "support/Drafting.h"
#include "viewaids/window_border.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

// Tests here either compare whole pictures or read the colour at a point of the drawing. Whole
// pictures are the stricter check, as they also catch leftovers elsewhere on the screen.
class Screen : public Drafting
{
protected:
    // Sets the colour for what is drawn next; existing objects keep theirs. It runs as a command
    // of its own and so takes up one step of UNDO.
    void drawIn(short colour)
    {
        inCommand([&] { database()->setCecolor(ZrCmColor::fromIndex(colour)); });
    }

    // 0x00RRGGBB
    std::uint32_t colourAt(double x, double y)
    {
        // A fresh picture is taken for each call, so a colour reflects every change made before
        // it.
        const Imvel::Image seen = picture();
        ZrPoint<int> place;
        EXPECT_TRUE(CCvPixel::worldToPixel(0, {x, y, 0}, place));
        const std::uint32_t pixel = seen.row(place.y)[place.x];
        // The picture has red in the lowest byte, so the outer bytes change places: 0x0000FF there
        // becomes 0xFF0000 here. The highest byte is dropped, which lets the result be compared
        // with the constants below.
        return (pixel & 0xFF) << 16 | (pixel & 0xFF00) | (pixel >> 16 & 0xFF);
    }
};

constexpr std::uint32_t red = 0xFF0000, yellow = 0xFFFF00, green = 0x00FF00, white = 0xFFFFFF;

TEST_F(Screen, KeepsWhatLiesBelowBelow)
{
    // The two lines cross at (5,4), where the later, white one covers the red one.
    drawIn(1);
    type("LINE 1,4 9,4 \n");
    drawIn(7);
    type("LINE 5,1 5,7 \n");
    EXPECT_EQ(colourAt(2, 4), red);
    EXPECT_EQ(colourAt(5, 4), white);

    inCommand([&] {
        // The first object of model space is the horizontal line. Changing its colour has it drawn
        // again, which must not bring it to the top: the crossing stays white while (2,4) turns
        // yellow.
        const ZrDbObjectId lower = zrdbSpaceOf(database()->modelSpaceId())->first();
        const ZrDbObjectPointer<ZrDbEntity> line(lower, ZrDb::kForWrite);
        line->setColorIndex(2);
    });
    EXPECT_EQ(colourAt(2, 4), yellow);
    EXPECT_EQ(colourAt(5, 4), white);
}

TEST_F(Screen, CutsLinesAtItsEdgeAndShowsTheRestLater)
{
    drawIn(1);
    type("LINE 1,4 100,4 \n");
    const Imvel::Image seen = picture();
    ZrPoint<int> start;
    ASSERT_TRUE(CCvPixel::worldToPixel(0, {1, 4, 0}, start));
    const auto* const row = seen.row(start.y);
    // Two pixels before the start there is background, two pixels after it the line. The last
    // pixel of the row must have the line's colour too, since the line runs on past the edge.
    EXPECT_NE(row[start.x - 2], row[start.x + 2]);
    EXPECT_EQ(row[seen.width() - 1], row[start.x + 2]);

    // Ten times as much comes into view, and with it x = 50, which the first picture had cut off.
    // Going back must give the very same pixels.
    type("ZOOM 0.1x\n");
    EXPECT_EQ(colourAt(50, 4), red);
    type("ZOOM P\n");
    EXPECT_EQ(picture(), seen);
}

TEST_F(Screen, KeepsTheOrderThatUsersChose)
{
    drawIn(1);
    type("LINE 1,4 9,4 \n");
    drawIn(7);
    type("LINE 5,1 5,7 \n");
    const ZrDbObjectId first = zrdbSpaceOf(database()->modelSpaceId())->first();
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(database()->modelSpaceId(), ZrDb::kForWrite);
        ZrDbSortentsTable* table = nullptr;
        // A failed ASSERT leaves only this lambda; the test itself would go on. The table comes as
        // a plain pointer, so it has to be closed by hand before the command ends.
        ASSERT_EQ(block->openSortentsTable(table, ZrDb::kForWrite, true), Zorv::eOk);
        table->moveToTop({first});
        table->close();
    });
    EXPECT_EQ(colourAt(5, 4), red);
    const auto colour = [&](ZrDbObjectId line, short index) { // it is drawn anew then
        inCommand([&] { ZrDbObjectPointer<ZrDbEntity>(line, ZrDb::kForWrite)->setColorIndex(index); });
    };
    // The vertical line is drawn anew, but the order set above still puts the red one over it at
    // the crossing.
    colour(zrdbSpaceOf(database()->modelSpaceId())->last(), 2);
    EXPECT_EQ(colourAt(5, 2), yellow);
    EXPECT_EQ(colourAt(5, 4), red);

    drawIn(3);
    // Both green lines pass through (5,4) and are newer than the chosen order, so they lie above
    // the red line that was moved to the top.
    type("LINE 5,3 5,5 \nLINE 4,4 6,4 \n");
    const Imvel::Image withNewer = picture();
    EXPECT_EQ(colourAt(5, 4), green);
    // The colour ends up as it was, but the line has been drawn anew twice. An equal picture
    // proves that it went back below the newer lines each time.
    colour(first, 2);
    colour(first, 1);
    EXPECT_EQ(picture(), withNewer);
    // The red line is picked at its start, erased and brought back; it has to return to its old
    // place in the order, not to the top.
    type("ERASE 1,4 \nU\n");
    EXPECT_EQ(picture(), withNewer);
    type("REGEN\n");
    EXPECT_EQ(picture(), withNewer);
    // The eight steps are REGEN, the two recolourings of the first line, the two green LINEs, the
    // choice of green, the recolouring of the last line and the reordering. ERASE and its U cancel
    // out. What is left is white over red, as first drawn.
    type("UNDO 8\n");
    EXPECT_EQ(colourAt(5, 4), white);
}

TEST_F(Screen, KeepsTheOrderOfWhatComesIntoView)
{
    drawIn(1);
    type("LINE 1,4 9,4 \n");
    drawIn(2);
    // These two start far outside the view. In drawing order they lie between the red line and the
    // green one.
    type("LINE 1000,4 1008,4 \nLINE 2000,4 2008,4 \n");
    drawIn(3);
    type("LINE 5,1 5,7 \n");
    const ZrDbSpace& space = *zrdbSpaceOf(database()->modelSpaceId());
    const ZrDbObjectId lines[] = {space.first(), space.first()->next, space.first()->next->next,
                                  space.last()};
    // Puts a line at y = 4, eight units long from the given x. With x = 1 it covers exactly the
    // place of the red line.
    const auto move = [&](int line, double x) {
        inCommand([&] {
            const ZrDbObjectPointer<ZrDbLine> moved(lines[line], ZrDb::kForWrite);
            moved->setStartPoint({x, 4, 0});
            moved->setEndPoint({x + 8, 4, 0});
        });
    };
    // The line comes into view late, yet must be drawn over the red one and under the green one,
    // as its place in the order demands.
    move(2, 1);
    EXPECT_EQ(colourAt(3, 4), yellow);
    EXPECT_EQ(colourAt(5, 4), green);
    // The red line gets the ends it already has. It is still drawn again, and must not cover the
    // yellow one.
    move(0, 1); // drawn anew
    EXPECT_EQ(colourAt(3, 4), yellow);
    // One yellow line leaves and the other takes its place, so the same has to hold for an object
    // that had not been visible before.
    move(2, 3000);
    move(1, 1);
    EXPECT_EQ(colourAt(3, 4), yellow);
    EXPECT_EQ(colourAt(5, 4), green);
}

TEST_F(Screen, FollowsChangedLinetypes)
{
    ZrDbObjectId dashes;
    // One dash and one gap of the same length; a negative length stands for a gap.
    const auto spaced = [](double length) {
        ZrArray<double> lengths;
        lengths.append(length);
        lengths.append(-length);
        return lengths;
    };
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbSymbolTable> table(database()->tableId(SymbolKind::Linetype),
                                                       ZrDb::kForWrite);
        auto* const record = new ZrDbLinetypeTableRecord;
        record->setName(L"DASHES");
        record->setDashes(spaced(1));
        table->add(dashes, record);
        // The table hands back the id through its first argument. The record is closed before that
        // id is put to use.
        record->close();
        database()->setCeltype(dashes);
    });
    // The current linetype goes back to CONTINUOUS, so the multiline drawn later can get its
    // dashes only from its style.
    type("LINE 1,4 9,4 \nCELTYPE CONTINUOUS\n");
    inCommand([&] {
        auto style = std::make_unique<ZrDbMlineStyle>();
        style->setName(L"DASHED");
        ZrDbMlineStyle::Look look;
        // Only the first element names the linetype; the second keeps its defaults.
        look.elements.resize(2);
        look.elements[0].offset = 1;
        look.elements[0].linetype = dashes;
        style->setLook(look);
        ASSERT_FALSE(postMlStyleToDb(*database(), std::move(style)).isNull());
    });
    type("CMLSTYLE DASHED\nMLINE 1,6 9,6 \n");
    const Imvel::Image before = picture();
    // Neither the line nor the multiline is opened here. Both refer to the record, one directly
    // and one through its style, and have to be drawn anew because of it.
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbLinetypeTableRecord> record(dashes, ZrDb::kForWrite);
        record->setDashes(spaced(0.5));
    });
    const Imvel::Image after = picture();
    EXPECT_NE(after, before);
    // REGEN builds everything from the drawing. If it changed the picture, the change of the
    // record would have left something stale on the screen.
    type("REGEN\n");
    EXPECT_EQ(picture(), after);
}

TEST_F(Screen, ShowsATakenBackTextStyleAlsoWhereOtherStylesNameIt)
{
    // None of the three lists names a text style, yet the look of their text depends on Standard.
    for (const char* const made :
         {"(entmake '((0 . \"TABLE\") (100 . \"ZrDbEntity\") (100 . \"ZrDbTable\") (10 1 7 0) (91 . 1) (92 . "
          "1)"
          " (141 . 1.0) (142 . 3.0) (171 . 1) (175 . 1) (1 . \"Title\")))\n",
          "(entmake '((0 . \"TOLERANCE\") (1 . \"0.2%%vA\") (10 1 2 0) (11 1 0 0)))\n",
          "(entmake '((0 . \"MULTILEADER\") (300 . \"CONTEXT_DATA{\") (41 . 0.4) (140 . 0.3) (290 . 1)"
          " (304 . \"a note\") (12 5 5 0) (171 . 1) (301 . \"}\") (170 . 1) (291 . 1)))\n"}) {
        type("ERASE ALL\n\n" + std::string(made) + "REGENALL\n");
        const Imvel::Image before = picture();
        // Only the width factor of 1.5 is meant to alter the look. The cancel afterwards ends
        // whatever the command may still ask, so that the U below meets a free prompt.
        type("-STYLE Standard\ntxt\n0\n1.5\n0\nN\nN\nN\n");
        cancel();
        EXPECT_NE(picture(), before) << made;
        type("U\n");
        EXPECT_EQ(picture(), before) << made;
    }
}

TEST_F(Screen, HasABorderWhileAProgramWantsOne)
{
    const Imvel::Image plain = picture();
    inApplication([] { EXPECT_TRUE(zredDisplayBorder(true)); });
    const Imvel::Image framed = picture();
    const int middle = plain.height() / 2;
    // The border covers the pixels at 3 from the left and from the top, but has ended by 8.
    EXPECT_NE(framed.row(middle)[3], plain.row(middle)[3]);
    EXPECT_NE(framed.row(3)[300], plain.row(3)[300]);
    EXPECT_EQ(framed.row(middle)[8], plain.row(middle)[8]);
    // Drawing everything anew must keep the border, and taking it away must leave no trace.
    type("REGENALL\n");
    EXPECT_EQ(picture(), framed);
    inApplication([] { EXPECT_TRUE(zrediDisableBorder()); });
    EXPECT_EQ(picture(), plain);
}

TEST_F(Screen, HidesLayersForPrograms)
{
    drawIn(1);
    type("LINE 1,4 9,4 \n");
    const Imvel::Image before = picture();
    const ZrDbObjectId layer = database()->layerZero();
    // No command and no REGEN runs between hiding and looking, so the call itself has to bring the
    // screen up to date.
    inApplication([&] { zredLayerDisplayVisibility(layer, false); });
    EXPECT_NE(colourAt(5, 4), red);
    inApplication([&] { zredLayerDisplayVisibility(layer, true); });
    EXPECT_EQ(picture(), before);
}

TEST_F(Screen, MarksPickedObjectsAlsoWhenTheyChange)
{
    drawIn(1);
    type("LINE 1,4 9,4 \n");
    const ZrDbObjectId line = zrdbSpaceOf(database()->modelSpaceId())->first();
    // No command holds a lock here, so the document is locked by hand. The temporary pointer
    // closes the line at the end of its statement, before the unlocking.
    const auto recolour = [&](short colour) {
        inApplication([&] {
            ZrApDocImpManager& documents = *ZrApDocImpManager::zrDocMgrObj();
            documents.lockDocument(document(), ZrAp::kWrite, L"", L"", false);
            ZrDbObjectPointer<ZrDbEntity>(line, ZrDb::kForWrite)->setColorIndex(colour);
            documents.unlockDocument(document());
        });
    };
    // Waits until the picture equals the given one, or differs from it, as the first argument
    // says. It looks up to 50 times with 100 ms between, so it gives up after about five seconds.
    const auto becomes = [&](bool isAsWhenPicked, const Imvel::Image& picked) {
        for (int tries = 0; tries < 50; ++tries, wait(100)) // no command runs that would show it at once
            if ((picture() == picked) == isAsWhenPicked)
                return true;
        return false;
    };
    ZrPoint<int> place;
    // Pointer positions come from worldToGdi, whereas places in a picture come from worldToPixel.
    ASSERT_TRUE(CCvPixel::worldToGdi({5, 4, 0}, place));
    click({place.x, place.y});
    move({place.x + 90, place.y + 60}); // over a grip its colour would change after a while
    const Imvel::Image picked = picture();
    recolour(2);
    EXPECT_TRUE(becomes(false, picked));
    // With the old colour back, the picture must match the one taken after the click, so the
    // marking has survived both changes.
    recolour(1);
    EXPECT_TRUE(becomes(true, picked));
    inApplication([&] {
        ZrApDocImpManager& documents = *ZrApDocImpManager::zrDocMgrObj();
        documents.lockDocument(document(), ZrAp::kWrite, L"", L"", false);
        ZrDbObjectPointer<ZrDbLine>(line, ZrDb::kForWrite)->setEndPoint({9, 5, 0});
        documents.unlockDocument(document());
        // The grips are brought up to date explicitly; one of them must then sit at the new end,
        // (9,5), instead of (9,4).
        zrediUpdateSelectedEntityGrips();
        EXPECT_TRUE(std::ranges::any_of(allGrips(),
                                        [](const grip* each) { return each->pt == ZrGePoint3d(9, 5, 0); }));
    });
    key(zr::Key::Escape);
    EXPECT_NE(picture(), picked);
}

TEST_F(Screen, LetsUsersChooseHowPickedObjectsLook)
{
    type("LINE 1,4 9,4 \n");
    ZrPoint<int> place;
    ASSERT_TRUE(CCvPixel::worldToGdi({5, 4, 0}, place));
    click({place.x, place.y});
    const Imvel::Image glowing = picture();
    // The line is clicked again after each change, so the pictures compare the same selection
    // under both values. The first picture was taken under the value 1.
    type("SETVAR SELECTIONEFFECT 0 ");
    click({place.x, place.y});
    EXPECT_NE(picture(), glowing);
    type("SETVAR SELECTIONEFFECT 1 ");
    click({place.x, place.y});
    EXPECT_EQ(picture(), glowing);
}

TEST_F(Screen, PutsTheSheetOverItsViewports)
{
    drawIn(1);
    // The corners of a SOLID go in zigzag, third above first, to give a full rectangle. This one
    // fills the model behind the viewport.
    type("SOLID 0,0 12,0 0,9 12,9\n\n-LAYOUT S Layout1\n");
    drawIn(2);
    type("SOLID 3,3 5,3 3,5 5,5\n\n");
    // At (4,4) both solids overlap and the sheet's must win; at (6,4) there is only the one seen
    // through the viewport.
    EXPECT_EQ(colourAt(4, 4), yellow);
    EXPECT_EQ(colourAt(6, 4), red);
}

TEST_F(Screen, TellsWhereThePointerIs)
{
    ZrPoint<int> place;
    ASSERT_TRUE(CCvPixel::worldToGdi({5, 4, 0}, place));
    move({place.x, place.y});
    // z starts at 1, so the 0 expected below can only come from the text that was read.
    double x = 0, y = 0, z = 1;
    ASSERT_EQ(std::swscanf(host().coordinates().c_str(), L"%lf , %lf , %lf", &x, &y, &z), 3);
    EXPECT_NEAR(x, 5, 0.02);
    EXPECT_NEAR(y, 4, 0.02);
    EXPECT_EQ(z, 0);
    // The origin moves to (5,5), so a pointer near x = 5 has to read about 0. One pixel of
    // movement makes the coordinates refresh.
    type("UCS 5,5  \n");
    move({place.x, place.y + 1});
    double inUcs = 0;
    std::swscanf(host().coordinates().c_str(), L"%lf", &inUcs);
    EXPECT_NEAR(inUcs, x - 5, 0.1) << "as the user types them";
    type("UCS W ");
    move({place.x, place.y});
    const std::wstring before = host().coordinates();
    set(L"COORDS", 0);
    move({place.x + 50, place.y});
    EXPECT_EQ(host().coordinates(), before);
    set(L"COORDS", 2);
    type("LINE 5,1 ");
    // Pixel rows count downwards, so this is straight above the line's start at (5,1): the
    // direction from there is 90 degrees.
    move({place.x, place.y - 50});
    EXPECT_NE(host().coordinates().find(L"< 90"), std::wstring::npos);
    cancel();
    set(L"COORDS", 1);
}

TEST_F(Screen, ShowsStrokesOfProgramsInAnyColour)
{
    constexpr ZrCmEntityColor teal(12, 134, 156);
    inApplication([&] {
        ZrCmEntityColor before, now;
        // The current colour belongs to the program, not to this test, so it is kept and put back
        // after the stroke.
        ASSERT_TRUE(zredGetCurrentEntityColor(before));
        ASSERT_TRUE(zredSetCurrentEntityColor(teal));
        zredGetCurrentEntityColor(now);
        EXPECT_EQ(now, teal);
        EXPECT_TRUE(
            vclip2(StrokeInk::Current, {{1, 4, 0}, {9, 4, 0}}, kRenderMode, nullptr, StrokeKind::Plain));
        zredSetCurrentEntityColor(before);
    });
    // Rounding may put the stroke one pixel above or below y = 4, so the rows next to it count as
    // well.
    const double pixel = GetCurVP()->scale().displayPerPixel;
    EXPECT_TRUE(colourAt(5, 4) == teal.getRGB() || colourAt(5, 4 + pixel) == teal.getRGB() ||
                colourAt(5, 4 - pixel) == teal.getRGB());
    type("REDRAW\n");
}

TEST_F(Screen, ForgetsStrokesOfProgramsWhenItIsCleared)
{
    const Imvel::Image empty = picture();
    inApplication([] {
        ZrDisplay& display = *ZrDisplay::curDisplay();
        // The rectangle goes straight to the device and belongs to no object of the drawing, so a
        // REDRAW has nothing to bring it back from.
        display.VectorWindowXor(100, 100, 300, 200, kStrokeMode);
        display.UpdateDisplay();
    });
    EXPECT_NE(picture(), empty);
    type("REDRAW\n");
    EXPECT_EQ(picture(), empty);
}
