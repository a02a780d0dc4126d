// What is typed is seen in the window, and stays as it is when everything is drawn anew.
#include <cmath>
#include <fstream>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "modules/graphics/display_services.h"
#include "modules/graphics/old_strokes.h"
#include "modules/views/viewport_services.h"
#include "regeneration/direct_vectors.h"
#include "regeneration/draw_order.h"
#include "regeneration/extents.h"
#include "regeneration/fading.h"
#include "regeneration/plot_queries.h"
#include "regeneration/regenerate.h"
#include "regeneration/seen_parts.h"
#include "regeneration/ZrOcttree.h"
#include "regeneration/ZrScandr.h"
#include "settings/preference_block.h"
#include "support/pixels.h"
#include "support/seen_colours.h"
#include "support/temporary_folder.h"
#include "viewports/current_viewport.h"
#include "viewports/view_scale.h"
#include "viewports/view_transforms.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

// Adds changes that are made through the database and not by typing. These must reach the window
// too, without a regeneration being asked for.
class DrawnLines : public DrawnObjects
{
protected:
    void changeLayerZero(const std::function<void(ZrDbLayerTableRecord&)>& change)
    {
        inCommand([&] {
            // The layer is closed when the lambda ends, still within the command, so the change is
            // complete before the window is looked at.
            const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(database()->layerZero(), ZrDb::kForWrite);
            change(*layer);
        });
    }
    void addCrossingLines(int count) { addCrossingLines(count, 0, count); } // so that their order is seen
    void addCrossingLines(int count, int from, int to)                      // these of them
    {
        inCommand([=] {
            const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId(), ZrDb::kForWrite);
            for (int i = from; i < to; ++i) {
                // Turns each line by 0.7 radians against the one before, about the point 6,4. One
                // in 2000 reaches out to 1e9, far beyond the window.
                const double way = i * 0.7, size = i % 2000 ? 3 : 1e9;
                const ZrGeVector3d half(size * std::cos(way), size * std::sin(way), 0);
                auto* const line = new ZrDbLine(ZrGePoint3d(6, 4, 0) - half, ZrGePoint3d(6, 4, 0) + half);
                line->setDatabaseDefaults(curDwg);
                // Up to the last thousand, 900 lines in a row share a colour; after that it
                // changes with each line. This depends on count and not on the range, so adding
                // 9000 lines in three portions gives the same lines as adding them at once.
                line->setColorIndex(static_cast<short>(i < count - 1000 ? 1 + i / 900 : 1 + i % 7));
                line->setThickness(i % 1500 ? 0 : 1);
                space->appendZrDbEntity(line);
                line->close();
            }
        });
    }
};

TEST_F(DrawnLines, AreSeenUntilTheyAreErased)
{
    type("LINE 1,1 9,1 9,7 \n");
    EXPECT_TRUE(colourAt(5, 1));
    EXPECT_TRUE(colourAt(9, 5));
    EXPECT_FALSE(colourAt(5, 5));

    const Imvel::Image before = picture();
    type("REGEN\n");
    EXPECT_EQ(picture(), before);
    type("REGENALL\n");
    EXPECT_EQ(picture(), before);

    // The pick at 5,1 hits only the lower line. The other one comes from the same command but is
    // an entity of its own and has to stay.
    type("ERASE 5,1 \n");
    EXPECT_FALSE(colourAt(5, 1));
    EXPECT_TRUE(colourAt(9, 5));
    type("U\n");
    EXPECT_EQ(picture(), before);
    type("UNDO 3\n"); // the two regenerations, and the lines
    EXPECT_FALSE(colourAt(9, 5));
}

TEST_F(DrawnLines, LookTheSameTogetherAsOneByOne)
{
    // Among the ordinary lines are one that reaches far beyond the window and one without any
    // length.
    const std::string ways[] = {"1,1 9,7", "1,7 9,1", "5,1 5,7", "-1e9,4 1e9,4.5", "1,2 1,2", "2,1 8,7"};
    const std::string looks[] = {"CECOLOR 1\n",         "CECOLOR BYLAYER\n",
                                 "CELWEIGHT 50\n",      "CELWEIGHT -1\n",
                                 "CETRANSPARENCY 50\n", "CETRANSPARENCY ByLayer\nTHICKNESS 2\n"};
    set(L"LWDISPLAY", 1);
    // Each look is drawn over the ones before, and every second entry sets back what the one
    // before it changed. The picture thus depends on the order as well as on colour, width,
    // transparency and thickness.
    for (const std::string& look : looks) {
        type(look);
        for (const std::string& way : ways)
            type("LINE " + way + " \n");
    }
    // Sends one line to the back, so that the order of drawing is no longer the order in which the
    // lines were made.
    type("DRAWORDER 2,1 \nB\n");
    const Imvel::Image oneByOne = picture();
    type("REGENALL\n");
    EXPECT_EQ(picture(), oneByOne);
    // The lines now return together in one step and have to find their places among each other
    // again.
    type("ERASE ALL \nU\n");
    EXPECT_EQ(picture(), oneByOne);
}

// Thousands of lines are drawn side by side, also those that still lie in the file.
TEST_F(DrawnLines, LookTheSameByTheThousand)
{
    constexpr int count = 9000, few = 3000;
    type("CIRCLE 6,4 2\n");
    for (int from = 0; from < count; from += few)
        addCrossingLines(count, from, from + few);
    const Imvel::Image oneByOne = picture();
    // The three portions were three commands, so three steps take them back and leave the circle.
    // All the lines then come in a single command.
    type("U\nU\nU\n");
    addCrossingLines(count);
    EXPECT_EQ(picture(), oneByOne);
    type("LINE 0,4 12,4 \n");
    const Imvel::Image covered = picture();
    // Erases everything except the last line, which stays in the window alone. The undo has to
    // bring the thousands back below it.
    type("ERASE ALL R L \nREGENALL\nUNDO 2\n");
    EXPECT_EQ(picture(), covered);
    type("U\n");
    const auto found = [] {
        std::vector<ZrDbStub*> objects;
        // An empty region stands for no limit here, so this counts whatever the index holds.
        octtree()->find({}, false, objects);
        return objects.size();
    };
    type("REGENALL\n");
    EXPECT_EQ(picture(), oneByOne);
    // The circle is the one more.
    EXPECT_EQ(found(), count + 1);
    const xtstruc extents = spaceExtents(false);

    const TemporaryFolder folder;
    const std::string path = folder / "lines.dwg";
    type("SAVEAS\n\n" + path + "\n");
    // Closing the drawing and opening it again means that the lines come from the file and not
    // from memory.
    close();
    type("OPEN " + path + "\n");
    EXPECT_EQ(picture(), oneByOne);
    EXPECT_EQ(found(), count + 1);
    // Each containing the other means that the two extents are equal.
    EXPECT_TRUE(extents.contains(spaceExtents(false)) && spaceExtents(false).contains(extents));
    type("ERASE ALL \nU\nREGENALL\n");
    EXPECT_EQ(picture(), oneByOne);
}

// Those that have changed together get new ends where they are shown.
TEST_F(DrawnLines, LookTheSameAfterTheyWentTogether)
{
    addCrossingLines(4500);
    type("COPY ALL  0,0 0.2,0 \n");
    const Imvel::Image copied = picture();
    type("REGENALL\n");
    EXPECT_EQ(picture(), copied);
    // Takes back the regeneration and the copy, so the 4500 lines are at their first places again.
    type("UNDO 2\n");
    inCommand([] { // they lie in another order, too
        const std::vector<ZrDbStub*> lines = entitiesInDrawOrder(curDwg->modelSpaceId());
        ZrDbSortentsTable* order = nullptr;
        ZrDbObjectPointer<ZrDbBlockTableRecord>(curDwg->modelSpaceId(), ZrDb::kForWrite)
            ->openSortentsTable(order, ZrDb::kForWrite, true);
        // Lifts 400 lines out of the middle to the top, so the order by which they are drawn is no
        // longer the one in which they lie in the block.
        order->moveToTop(ZrDbObjectIdArray(lines.begin() + 500, lines.begin() + 900));
        order->close();
        for (ZrDbStub* const each : lines)
            ZrDbObjectPointer<ZrDbEntity>(each, ZrDb::kForWrite)
                ->transformBy(ZrGeMatrix3d::translation(ZrGeVector3d(-0.5, 0.2, 0)));
    });
    // Each edit starts from what the one before has left. The empty one checks the move that was
    // made above through the database. The others mix whole and partial selections, changes of
    // order, undo and redo.
    for (const char* const edit :
         {"", "MOVE ALL  0,0 1,0.5\n", "UNDO 2\n", "CHPROP W 2,2 10,6  C 3 \nMOVE ALL  0,0 1,0.5\n",
          "DRAWORDER 5,4  B\nSCALE ALL  6,4 0.8\n", "ERASE 6,5 \nROTATE ALL  6,4 10\n",
          "SELECT ALL \nUNDO 4\nREDO\n", "-LAYER N A S A \nCHPROP P  LA A \nMOVE ALL  0,0 -1,0\n"}) {
        type(edit);
        const Imvel::Image together = picture();
        type("REGENALL\n");
        EXPECT_EQ(picture(), together) << edit;
    }
}

TEST_F(DrawnLines, FollowTheirLayer)
{
    type("LINE 1,1 9,1 \n");
    changeLayerZero([](ZrDbLayerTableRecord& layer) { layer.setColor(ZrCmColor::fromIndex(1)); });
    EXPECT_EQ(colourAt(5, 1), Seen::red);

    changeLayerZero([](ZrDbLayerTableRecord& layer) { layer.setIsOff(true); });
    // Switching a layer off and on works at once, without a regeneration.
    EXPECT_EQ(colourAt(5, 1), Seen::nothing);
    changeLayerZero([](ZrDbLayerTableRecord& layer) { layer.setIsOff(false); });
    EXPECT_EQ(colourAt(5, 1), Seen::red);

    changeLayerZero([](ZrDbLayerTableRecord& layer) { layer.setIsLocked(true); });
    set(L"LAYLOCKFADECTL", 50);
    const std::uint32_t faded = colourAt(5, 1);
    EXPECT_TRUE(faded != Seen::red && faded != Seen::nothing) << std::hex << faded;
    changeLayerZero([](ZrDbLayerTableRecord& layer) { layer.setColor(ZrCmColor::fromIndex(2)); });
    // A faded line still shows a shade of its layer's colour, so another colour must look
    // different.
    EXPECT_NE(colourAt(5, 1), faded);
    changeLayerZero([](ZrDbLayerTableRecord& layer) { layer.setColor(ZrCmColor::fromIndex(1)); });
    changeLayerZero([](ZrDbLayerTableRecord& layer) { layer.setIsLocked(false); });
    EXPECT_EQ(colourAt(5, 1), Seen::red);

    changeLayerZero([](ZrDbLayerTableRecord& layer) { layer.setIsPlottable(false); });
    const auto colourIn = [&](short generation) {
        inCommand([&] {
            // The variable is global. The guard is made before it is set, so it returns to 0 even
            // if the regeneration throws.
            const ZrScopeGuard putBack([] { drawsForPlotter = 0; });
            drawsForPlotter = generation;
            regenerate(What::Viewport);
        });
        return colourAt(5, 1);
    };
    EXPECT_EQ(colourIn(1), Seen::nothing); // as a plotter shows it
    // On the screen a layer that isn't plotted looks as usual.
    EXPECT_EQ(colourIn(0), Seen::red);

    changeLayerZero([](ZrDbLayerTableRecord& layer) { layer.setIsFrozen(true); });
    // The second line is drawn while its layer is frozen, and the regeneration drops the graphics
    // of the first. After the thaw both have to appear, in the new colour.
    type("REGENALL\nLINE 1,2 9,2 \n");
    EXPECT_EQ(colourAt(5, 1), Seen::nothing);
    changeLayerZero([](ZrDbLayerTableRecord& layer) {
        layer.setIsFrozen(false);
        layer.setColor(ZrCmColor::fromIndex(2));
    });
    EXPECT_EQ(colourAt(5, 1), Seen::yellow);
    EXPECT_EQ(colourAt(5, 2), Seen::yellow);
}

TEST_F(DrawnLines, OnLayersThatAreOffStayUnseenWhenOneOfSeveralTilesIsDrawnAnew)
{
    type("-VPORTS\n2\n\n");
    changeLayerZero([](ZrDbLayerTableRecord& layer) { layer.setIsOff(true); });
    const Imvel::Image empty = picture();
    // REGEN draws only the current one of the two tiles anew, and that must not bring back what
    // the layer hides.
    type("LINE 1,1 9,7 \nREGEN\n");
    EXPECT_EQ(picture(), empty);
    changeLayerZero([](ZrDbLayerTableRecord& layer) { layer.setIsOff(false); });
    EXPECT_NE(picture(), empty);
}

TEST_F(DrawnLines, ArePalerForSeveralReasons)
{
    constexpr unsigned outside = 1;
    // The bit that marks objects as lying outside the edited reference.
    struct {
        unsigned state;
        int outsideOfEdit, onLockedLayer; // percent
        // The share of the line's contrast that remains. The stronger fading wins and the two are
        // not multiplied: 50 and 70 percent leave 0.3, not 0.15, and twice 90 leaves 0.1. Without
        // the bit, the first percentage has no effect.
        double left;
    } const cases[] = {{0, 50, 0, 1}, {outside, 50, 0, 0.5}, {outside, 50, 70, 0.3}, {outside, 90, 90, 0.1}};
    type("LINE 1,1 9,1 \n");
    const double background = picture().row(0)[0] & 255;
    changeLayerZero([](ZrDbLayerTableRecord& layer) { layer.setIsLocked(true); });
    for (const auto& each : cases) {
        set(L"XFADECTL", each.outsideOfEdit);
        set(L"LAYLOCKFADECTL", each.onLockedLayer);
        inCommand([&] {
            zrediSetDimState(each.state);
            regenerate(What::Viewport);
            // The state is global and goes back to 0 before the command ends, so what is drawn
            // later isn't faded by it.
            zrediSetDimState(0);
        });
        // Compares one colour channel. With a background of 55, for example, a share of 0.3 gives
        // 55 + 200 * 0.3 = 115.
        EXPECT_NEAR(colourAt(5, 1) & 255, background + (255 - background) * each.left, 1) << each.left;
    }
}

// Distant hatches and letters are a tint and a line there.
TEST_F(DrawnLines, LookTheSameWhateverOtherViewportsShow)
{
    type("ZOOM C 22,15 40\nLINE 0,0 45,30 \nPLINE 3,13 9,13 9,18 3,18 C\n-HATCH P ANSI31\n1 0 4,14 \n");
    type("(repeat 9 (command \"TEXT\" \"20,2\" 0.1 0 \"distant letters\") (command \"MOVE\" \"L\" \"\" '(0 "
         "0) '(0 0.3)))\n");
    type("-LAYER N RED\n\n-LAYOUT S Layout1\n");
    for (const char* const typed :
         {"MVIEW 5,1 9,4\nMSPACE\nDVIEW ALL \nCL F 0\n\nPSPACE\n", "MSPACE\nVPLAYER C 6 RED C \nPSPACE\n"}) {
        type(typed);
        // Keeps the picture as the edits in the viewport have left it, to compare it with one that
        // is drawn entirely anew.
        const Imvel::Image before = painted();
        type("REGENALL\n");
        EXPECT_LT(differentPixels(painted(), before), 60) << typed;
    }
}

TEST_F(DrawnLines, SetTheExtentsOfTheDrawing)
{
    type("LINE 1,1 9,1 9,7 \n");
    EXPECT_EQ(database()->extmin(), ZrGePoint3d(1, 1, 0));
    EXPECT_EQ(database()->extmax(), ZrGePoint3d(9, 7, 0));
    // The corner at 9,7 must be forgotten: the extents shrink with what is left and don't only
    // grow.
    type("U\nLINE 2,2 3,3 \nREGENALL\n");
    EXPECT_EQ(database()->extmin(), ZrGePoint3d(2, 2, 0));
    EXPECT_EQ(database()->extmax(), ZrGePoint3d(3, 3, 0));
}

TEST_F(DrawnLines, CountOnASheetTogetherWithItsViewports)
{
    set(L"TILEMODE", 0); // an empty sheet gets a viewport
    ZrDbObjectId viewport;
    inCommand([&] {
        // Taken at once, while the viewport is still the last entity. The line that is typed below
        // takes its place.
        viewport = eidlast();
        const ZrDbObjectPointer<ZrDbLayerTable> layers(curDwg->tableId(SymbolKind::Layer), ZrDb::kForWrite);
        auto* const layer = new ZrDbLayerTableRecord;
        layer->setName(L"WINDOWS");
        layers->add(layer);
        const ZrDbObjectId windows = layer->objectId();
        layer->close();
        ZrDbObjectPointer<ZrDbEntity>(viewport, ZrDb::kForWrite)->setLayer(windows);
        // The viewport is put on the layer before the layer is frozen. The extents of the sheet
        // then leave it out, so 3,3 is their far corner.
        ZrDbObjectPointer<ZrDbLayerTableRecord>(windows, ZrDb::kForWrite)->setIsFrozen(true);
    });
    type("PSPACE\nLINE 2,2 3,3 \nREGENALL\n");
    EXPECT_EQ(database()->pextmax(), ZrGePoint3d(3, 3, 0));
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbViewport> entity(viewport);
        ASSERT_TRUE(entity);
        s_wnd window;
        // The window of everything does take the viewport in, although its layer is frozen, and
        // comes out at exactly its size.
        EXPECT_TRUE(windowOfAll(window, 0, *swinddata));
        EXPECT_NEAR(window.width, entity->width(), 1e-9);
        EXPECT_NEAR(window.height, entity->height(), 1e-9);
    });
}

TEST_F(DrawnLines, AreFoundWhereTheyLie)
{
    inCommand([] {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId(), ZrDb::kForWrite);
        // A grid of 40 by 25 makes 1000 lines, each half a unit long, with free space between
        // them, so the number in a window can be worked out.
        for (int i = 0; i < 40; ++i)
            for (int j = 0; j < 25; ++j) {
                auto* const line = new ZrDbLine(ZrGePoint3d(i, j, 0), ZrGePoint3d(i + 0.5, j, 0));
                line->setDatabaseDefaults(curDwg);
                space->appendZrDbEntity(line);
                line->close();
            }
    });
    const auto count = [&](double x1, double y1, double x2, double y2) {
        std::vector<ZrDbStub*> found;
        inCommand([&] {
            eregion region;
            // The index has a region of its own form, so the rectangle on the display is converted
            // first.
            indexRegionOf(x1, y1, x2, y2, region);
            octtree()->find(region, false, found);
        });
        return found.size();
    };
    // Columns 0 to 4 and rows 0 to 4 reach into this window, which makes 5 * 5 lines.
    EXPECT_EQ(count(-0.1, -0.1, 4.7, 4.1), 25u);
    EXPECT_EQ(count(100, 100, 101, 101), Seen::nothing);
    type("COPY ALL  0,0 0,0.05 \n"); // many at once, where others lie already
    // The copies in row 4 lie at 4.05, still within 4.1, so the number is exactly doubled.
    EXPECT_EQ(count(-0.1, -0.1, 4.7, 4.1), 50u);
    EXPECT_EQ(count(-1, -1, 41, 26), 2000u);
    // The copy and the two searches, each of which ran as a command of its own.
    type("UNDO 3\n");
    inCommand([] { // an index that may not grow finds all the same
        prefs().TREEMAX = 10;
        regenerate(What::All);
        EXPECT_EQ(octtree()->nodeCount(), 9);
        // Put back to the default before the command ends, while the index stays as small as it
        // was built until the next regeneration.
        prefs().TREEMAX = PreferenceBlock().TREEMAX;
    });
    EXPECT_TRUE(hasSaid("The index of objects may not grow any more (TREEMAX)"));
    EXPECT_EQ(count(-0.1, -0.1, 4.7, 4.1), 25u);
    set(L"TREEDEPTH", 0);
    type("REGENALL\n");
    EXPECT_EQ(count(-0.1, -0.1, 4.7, 4.1), 25u);
    EXPECT_EQ(count(-1, -1, 41, 26), 1000u);
    // The perspective is added to the slanting view, so the second round has both.
    for (const char* const slanting : {"VPOINT 1,-2,1\n", "PERSPECTIVE 1\n"}) {
        type(slanting);
        const DisplayRect window{0, 0, 5, 4};
        std::size_t seen = 0;
        inCommand([&] {
            // The expected number is found without the index: each line is projected and the box
            // around its two ends is compared with the window.
            const ViewProjection& projection = GetCurVP()->projection();
            for (int i = 0; i < 1000; ++i) {
                // i / 25 is a division of whole numbers, so the 1000 turns go through columns 0 to
                // 39 with 25 rows each.
                const double x = i / 25, y = i % 25;
                const ZrGePoint3d from = projection.toDisplay(ZrGePoint3d(x, y, 0)),
                                  to = projection.toDisplay(ZrGePoint3d(x + 0.5, y, 0));
                // Starting from one point and uniting it with the other gives a proper rectangle
                // whichever way the line runs.
                seen += DisplayRect{from.x, from.y, from.x, from.y}
                            .united({to.x, to.y, to.x, to.y})
                            .meets(window);
            }
        });
        // Makes sure that the window isn't almost empty, where even a broken search would agree.
        EXPECT_GT(seen, 10u);
        EXPECT_EQ(count(window.xMin, window.yMin, window.xMax, window.yMax), seen);
    }
}

// Each search went through all of them there until the next regeneration.
TEST_F(DrawnLines, AreFoundFarBesideTheDrawingTheyWereCopiedFrom)
{
    type("LINE 0,0 1,0 \n-ARRAY L  R 30 30 10 10\nCOPY ALL  0,0 0,1000000 0,-5000 \nZOOM E\n");
    for (const double y : {0., 1e6, -5000.}) {
        int found = 0;
        // The lines are 10 apart and 1 long. Those that begin at 100 and 110 reach into the
        // rectangle, in two rows, which makes 4 in the first grid and in both copies.
        inCommand([&] { found = objectsIn(DisplayRect{95, y + 95, 115, y + 115}).length(); });
        EXPECT_EQ(found, 4) << y;
    }
    newDrawing();
    type("LINE 0,0 1,0 \n-ARRAY L  R 70 70 2 2\n"); // workers draw these
    inCommand([] {
        constexpr int mostOutside = 200; // the index doesn't grow for fewer
        // Only a few of the 4900 lines touch this small rectangle. The search may return others
        // with them, but not more than the index tolerates outside its cells.
        EXPECT_LE(objectsIn(DisplayRect{95, 95, 99, 99}).length(), mostOutside);
    });
}

TEST_F(DrawnLines, LieOverEachOtherAsTheUserHasOrderedThem)
{
    type("LINE 1,1 9,1 \nLINE 2,1 8,1 \n");
    inCommand([] {
        const ZrDbSpace& space = *zrdbSpaceOf(curDwg->modelSpaceId());
        // The first entity of the space lies lowest and the last one on top, as long as no table
        // says otherwise.
        const ZrDbObjectId below = space.first(), above = space.last();
        ZrDbObjectPointer<ZrDbLine>(below, ZrDb::kForWrite)->setColorIndex(1);
        ZrDbObjectPointer<ZrDbLine>(above, ZrDb::kForWrite)->setColorIndex(2);
    });
    EXPECT_EQ(colourAt(5, 1), Seen::yellow);
    inCommand([] {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(curDwg->modelSpaceId(), ZrDb::kForWrite);
        ZrDbSortentsTable* table = nullptr;
        ASSERT_EQ(block->openSortentsTable(table, ZrDb::kForWrite, true), Zorv::eOk);
        // Lifts the red line over the yellow one. The order in the space doesn't change, so
        // first() still returns the red line in the steps below.
        table->moveToTop({block->space()->first()});
        table->close();
    });
    type("REGEN\n");
    EXPECT_EQ(colourAt(5, 1), Seen::red);
    const auto recolour = [](ZrDbObjectId line, short index) {
        ZrDbObjectPointer<ZrDbLine>(line, ZrDb::kForWrite)->setColorIndex(index);
    };
    inCommand([&] { recolour(zrdbSpaceOf(curDwg->modelSpaceId())->last(), 3); });
    EXPECT_EQ(colourAt(5, 1), Seen::red); // one that is drawn anew stays where it was
    inCommand([&] { recolour(zrdbSpaceOf(curDwg->modelSpaceId())->first(), 3); });
    EXPECT_EQ(colourAt(5, 1), Seen::green);
    // A new line comes to lie on top even of one that was moved there.
    type("LINE 1,1 9,1 \n");
    EXPECT_EQ(colourAt(5, 1), Seen::white);
}

// The drawing needs no order of its own for that.
TEST_F(DrawnLines, LieWhereThoseDidOfWhichCommandsHaveMadeThem)
{
    // The point is made after the source objects and far away from them. Whether it is still on
    // top shows where the results of a command were put.
    const std::string later = "POINT 50,50\n", line = "LINE 0,0 10,0 \n";
    const std::string cases[] = {line + later + "OFFSET 1 5,0 5,5 \n",
                                 line + "LINE 0,0 0,10 \n" + later + "FILLET R 2 5,0 0,5\n",
                                 line + "LINE 3,-1 3,1 \nLINE 6,-1 6,1 \n" + later + "TRIM  5,0 \n",
                                 line + later + "BREAK 5,0 F 4,0 6,0\n",
                                 line + "LINE 10,0 10,5 \n" + later + "JOIN ALL \n",
                                 "PLINE 0,0 5,0 5,5 \n" + later + "EXPLODE 2,0 \n"};
    const auto isLaterOneOnTop = [&] {
        // The list runs from the bottom to the top, so the last entry is the one that covers the
        // others.
        const ZrDbObjectId top = entitiesInDrawOrder(database()->modelSpaceId()).back();
        return top.objectClass() == ZrDbPoint::desc();
    };
    type("ZOOM C 5,0 30\n");
    for (const std::string& typed : cases)
        for (const int wanted : {3, 0}) {
            set(L"DRAWORDERCTL", wanted);
            type("ERASE ALL \n" + typed);
            const bool isTheSame = typed.ends_with("JOIN ALL \n"); // the first line, longer now
            // With 3 the results take the place of their sources, below the point. With 0 they are
            // new objects above it. JOIN only lengthens a line that is there, so the point stays
            // on top either way.
            EXPECT_EQ(isLaterOneOnTop(), wanted == 3 || isTheSame) << typed << said();
        }
    set(L"DRAWORDERCTL", 3);
}

TEST_F(DrawnLines, StayBelowOthersWhenFrozenOnesLieBelowThem)
{
    // The pick at 1.5,1 reaches only the red line, as the green one begins at 2. A move by nothing
    // has it drawn anew, and it must go back below the green one although the frozen line below it
    // has no graphics.
    type("-LAYER\nM\nICE\nS\n0\n\nLINE 1,5 9,5 \nCHPROP L \nLA\nICE\n\n-LAYER\nF\nICE\n\n"
         "COLOR 1 LINE 1,1 9,1 \nCOLOR 3 LINE 2,1 8,1 \nREGEN\nMOVE 1.5,1 \n0,0 0,0\n");
    EXPECT_EQ(colourAt(5, 1), Seen::green);
}

// Pixels would miss them, or hit them here and there.
TEST_F(DrawnLines, AreSeenHoweverThinTheyAreFilled)
{
    type("PLINE 1,1.003 W 0.002 0.002 9,1.003 9,7 \n");
    for (const double along : {2.0, 3.31, 5.017, 6.5}) {
        EXPECT_TRUE(isDrawnNear(along, 1.003)) << along;
        EXPECT_TRUE(isDrawnNear(9, along)) << along;
    }
    type("PLINE 1,3 W 0.5 0.5 5,3 \n");
    // Half the width of 0.5 reaches from 3 up to 3.25, so 3.2 is inside and 3.3 is outside.
    EXPECT_TRUE(colourAt(3, 3.2));
    EXPECT_FALSE(colourAt(3, 3.3));
}

TEST_F(DrawnLines, ArePalerOrInAnotherColourWhenTheyAskForIt)
{
    type("LINE 1,1 9,1 \n");
    const auto colourAs = [&](ZrGiHighlightStyle style) {
        inApplication([&] {
            const ZrDbObjectPointer<ZrDbLine> line(zrdbSpaceOf(curDwg->modelSpaceId())->first());
            // A style of zero ends the highlighting and any other begins one. After the two
            // styles, a single call with zero is enough to bring back the usual colour.
            style ? line->pushHighlight({}, style) : line->popHighlight({});
        });
        return colourAt(5, 1);
    };
    const std::uint32_t faded = colourAs(kHighlightOverride);
    EXPECT_TRUE(faded != Seen::white && faded != Seen::nothing) << std::hex << faded;
    EXPECT_NE(colourAs(kHighlightToDelete), faded);
    EXPECT_EQ(colourAs(kHighlightNone), Seen::white);
}

// What programs draw beside the objects.
TEST_F(DrawnLines, ComeWithStrokesThatBelongToNone)
{
    const auto draw = [](double y, bool again) {
        // The ends lie far beyond the window on both sides, so the stroke has to be clipped before
        // it can be drawn.
        const glineseg stroke{{-1e6, y, 0}, {1e6, y, 0}};
        return again ? vclip2(StrokeInk::Strokes, stroke, kStrokeMode, nullptr, StrokeKind::Twin)
                     : vclip(StrokeInk::Strokes, stroke, kStrokeMode);
    };
    inApplication([&] {
        EXPECT_TRUE(draw(2, false));
        // False says that nothing of the stroke was in view.
        EXPECT_FALSE(draw(1e7, false));
        EXPECT_TRUE(draw(3, true));
        int x = 0, y = 0;
        EXPECT_EQ(cvdtscf(5, 2, &x, &y), 0);
        EXPECT_EQ(cvdtscf(5, 1e300, &x, &y), -1);
        // A place that no pixel coordinate can express is reported as a failure, but y is still
        // set, to a value near the limit of int and not to a wrapped one.
        EXPECT_GT(y, 2e9);
    });
    EXPECT_TRUE(isDrawnNear(5, 2));
    EXPECT_TRUE(isDrawnNear(5, 3));
    inApplication([&] {
        // The same stroke for a second time takes the first one away again, as the last check
        // shows.
        EXPECT_TRUE(draw(3, true));
        const glineseg stroke{{1, 4, 0}, {9, 4, 0}};
        // These two modes draw nothing, though the stroke lies in the middle of the view.
        EXPECT_FALSE(vclip2(StrokeInk::Strokes, stroke, kNoMode, nullptr, StrokeKind::Plain));
        EXPECT_FALSE(vclip2(StrokeInk::Strokes, stroke, kFeedbackMode, nullptr, StrokeKind::Plain));
    });
    EXPECT_FALSE(isDrawnNear(5, 3));
}

TEST_F(DrawnLines, CrossesOfProgramsGoWhenTheyAreDrawnAgain)
{
    const double place[] = {5, 3};
    const Imvel::Image before = picture();
    inApplication([&] { EXPECT_TRUE(drawx(false, place)); });
    // Two strokes of about 16 pixels each make the cross. The tolerance covers the pixel they
    // share and the rounding at the ends.
    EXPECT_NEAR(differentPixels(picture(), before), 2 * 16, 4);
    inApplication([&] { drawx(false, place); });
    EXPECT_EQ(picture(), before);
}

// They are drawn anew by themselves, also when a change is taken back.
TEST_F(DrawnLines, HaveDashesAsLongAsTheirVariablesSay)
{
    type("ZOOM C 10,0 14\n-LINETYPE L DASHED\n\n\nLINE 0,3 20,3 \nCHPROP L  LT DASHED\n\n");
    const auto gaps = [this] {
        const Imvel::Image seen = picture();
        // The view is 14 high around y = 0 and rows count upwards, so the line at y = 3 lies 3/14
        // of the height above the middle row.
        const int middle = seen.height() / 2 + 3 * seen.height() / 14;
        int most = 0;
        // Rounding may put the line a row higher or lower, so the best of five rows counts.
        for (int y = middle - 2; y <= middle + 2; ++y) {
            // Counts the places where background turns into line. The first pixel of a row serves
            // as the background, so the line must not reach the left edge.
            int count = 0;
            for (int x = 1; x < seen.width(); ++x)
                count += seen.row(y)[x] != seen.row(y)[0] && seen.row(y)[x - 1] == seen.row(y)[0];
            most = std::max(most, count);
        }
        return most;
    };

    const int usual = gaps();
    ASSERT_GT(usual, 20);
    for (const char* const change : {"LTSCALE 4\n", "CANNOSCALE 1:4\n", "SETVAR LTSCALE 4\n"}) {
        type(change);
        // Dashes four times as long leave a quarter of the gaps, whether the linetype scale or the
        // annotation scale has lengthened them.
        EXPECT_NEAR(gaps(), usual / 4, 1) << change;
        type("U\n");
        EXPECT_EQ(gaps(), usual) << change;
    }
    // With MSLTSCALE at 0 the annotation scale no longer affects linetypes, so the number is the
    // usual one even at 1:4.
    type("CANNOSCALE 1:4\nMSLTSCALE 0\n");
    EXPECT_EQ(gaps(), usual);
}

// Round ends of the dashes would fill them.
TEST_F(DrawnLines, HaveGapsThatAreShorterThanTheyAreWide)
{
    const TemporaryFolder folder;
    const std::string file = folder.path() + "/paths.lin";
    // One pattern is 1.08 long. The line of 5.32 is four of them and a closing dash of 1, so
    // nothing is stretched and the gaps lie at 3 to 3.08, 4.08 to 4.16 and so on.
    std::ofstream(file) << "*PATH,\nA,1,-0.08\n";
    set(L"LWDISPLAY", 1);
    type("-LINETYPE L PATH\n" + file +
         "\nS PATH\n\nCELWEIGHT 200\nLINE 2,2 7.32,2 \nPLINE 2,5 4.62,5 4.62,7.7 \n");
    // The middle of the second gap. The next line looks just outside its two ends, where the
    // dashes must be.
    EXPECT_FALSE(colourAt(4.12, 2));
    EXPECT_TRUE(colourAt(4, 2) && colourAt(4.24, 2));
    const double outside = 0.02;
    // This point lies diagonally outside the corner of the polyline, where two blunt ends would
    // leave a notch.
    EXPECT_TRUE(colourAt(4.62 + outside, 5 - outside)) << "corners have no notch";
    EXPECT_FALSE(colourAt(3.04, 2)) << "beside the first dash";

    type("CELWEIGHT 0\nPLINE 2,1.45 7,1.45 7,1.55 2,1.55 C\n"); // one row of a pattern
    type("CELWEIGHT 200\n-HATCH\nP\nZORV_ISO_DASHED\n.762\n0\n4,1.47\n\n");
    const double inGap = 4.005, inDash = 3.94;
    EXPECT_FALSE(colourAt(inGap, 1.5));
    EXPECT_TRUE(colourAt(inDash, 1.5));
}

// Its frame reaches far beyond what the extents of the drawing tell.
TEST_F(DrawnLines, OfAFrameAreWholeFromFartherAway)
{
    type("UCSICON OFF CIRCLE 2,2 1 -BLOCK Part\n0,0 L \n-INSERT Part\n0,0 1 1 0\nXCLIP L \nN\nR 0,0 90,5\n"
         "ZOOM E\nREGENALL\nZOOM C 40,0 80\n");
    // These points lie on the right and the upper edge of the clipping frame, far from the circle
    // with its radius of 1.
    EXPECT_TRUE(isDrawnNear(90, 2.5));
    EXPECT_TRUE(isDrawnNear(60, 5));
}

// Also in blocks, and when they come into view later, or back.
TEST_F(DrawnLines, OfPointsKeepTheirShareOfTheView)
{
    // The point sits in Mark, Mark in Ring and Ring in Both, so its size has to follow the view
    // through three levels of blocks. One more point stands directly in the drawing at 5,4.
    type("UCSICON OFF\nPDMODE 2\nZOOM C 5,4 8\nPOINT 5,4\nPOINT 0,0\n-BLOCK Mark\n0,0 L \nCIRCLE 0,0 0.1\n"
         "-BLOCK Ring\n0,0 L \n-INSERT Mark\n0,0 1 1 0\n-INSERT Ring\n0,0 1 1 0\n-BLOCK Both\n0,0 L 0,0.2 \n"
         "-INSERT Both\n5.3,4 1 1 0\n-INSERT Both\n7,4 1 1 0\nREGENALL\n");
    const auto expectMarks = [this](const std::string& typed, double height, std::vector<double> places) {
        type(typed);
        for (const double x : places) {
            // An arm of the mark ends between 4.5 and 6 percent of the view's height. At a height
            // of 8 it is seen at 4.36 and no longer at 4.48.
            EXPECT_TRUE(isDrawnNear(x, 4 + 0.045 * height)) << typed << x;
            EXPECT_FALSE(isDrawnNear(x, 4 + 0.06 * height)) << typed << x;
        }
    };
    expectMarks("", 8, {5, 7});
    // From here on only the view changes and no regeneration is typed, so marks made for a height
    // of 8 must shrink by themselves.
    expectMarks("ZOOM C 5,4 1\n", 1, {5, 5.3});
    expectMarks("-PAN 7,4 5,4\n", 1, {7});
    // The point is away while the view changes, so OOPS can't simply show its old graphics: they
    // have the size for another height.
    expectMarks("ZOOM P\nERASE 5,4 \nZOOM C 5,4 3\nOOPS\n", 3, {5, 5.3});
    expectMarks("U\nU\nU\n", 1, {5, 5.3});
    type("PDMODE 0\n");
}

// The graphics of erased objects wait for an undo, unless something else comes first.
TEST_F(DrawnLines, ComeBackAsTheyWouldBeDrawnNow)
{
    set(L"LWDISPLAY", 1);
    type("CELWEIGHT 200\nCECOLOR 1\nLINE 1,1 9,7 \nCECOLOR 3\nLINE 1,7 9,1 \nCECOLOR BYLAYER\nLINE 5,1 5,7 "
         "\n");
    // The three lines cross at 5,4, where the last one covers the others, so a wrong order shows
    // as well as a missing line.
    const Imvel::Image before = picture();
    // Each of these takes back all that it did, so the first picture must return exactly, although
    // other edits come between erasing and undoing.
    for (const std::string changes :
         {"ERASE L \nU\n", "ERASE ALL \nU\nREDO\nU\n", "ERASE 2,1.75 \nERASE L \nU\nU\n",
          "ERASE L \nERASE 2,1.75 \nUNDO 2\n", "MOVE L \n0,0 1,0 ERASE L \nUNDO 2\n",
          "ERASE ALL \nREGENALL\nUNDO 2\n", "ERASE 2,1.75 \nLINE 1,4 9,4 \nUNDO 2\n",
          "ERASE L \n-LAYER C 1 0\n\nU\nU\n"}) {
        type(changes);
        EXPECT_EQ(picture(), before) << changes;
    }
    // Here the layer, the view or other objects have changed while the lines were away. The former
    // picture is no measure for that, so the result is compared with a regeneration.
    for (const std::string changes :
         {"ERASE L \n-LAYER C 1 0\n\nOOPS\n", "ERASE 2,1.75 \nLINE 1,4 9,4 \nOOPS\n",
          "(command \"_MOVE\" (entlast) \"\" \"0,0\" \"1,0\" \"_ERASE\" \"_L\" \"\")\nOOPS\n",
          "ERASE ALL \nZOOM 0.01X\nU\nOOPS\n", "ERASE L \nCTAB Layout1\nCTAB Model\nOOPS\n",
          "ERASE L \nCTAB Layout1\nU\nU\n", "ERASE L \n-VPORTS 2 \nOOPS\n"}) {
        type(changes);
        const Imvel::Image now = picture();
        type("REGENALL\n");
        EXPECT_EQ(picture(), now) << changes;
    }
}

TEST_F(DrawnLines, ThatAreHalfTransparentAreNoDarkerAtTheirCorners)
{
    set(L"LWDISPLAY", 1);
    type("CELWEIGHT 200\nCETRANSPARENCY 50\n");
    // The same outline as a polyline and as a multiline, since their corners are made in different
    // ways.
    for (const char* const drawn : {"PLINE 2,2 8,2 8,6 2,6 _c\n", "MLINE _S 1 _J _T 2,2 8,2 8,6 2,6 _c\n"}) {
        type(drawn);
        EXPECT_TRUE(colourAt(5, 2));
        // Where the pieces overlap at a corner, painting them one by one would lay the half
        // transparent colour on twice.
        for (const ZrGePoint2d corner : {ZrGePoint2d(2, 2), ZrGePoint2d(8, 2), ZrGePoint2d(8, 6)})
            EXPECT_EQ(colourAt(corner.x, corner.y), colourAt(5, 2)) << drawn;
        type("ERASE ALL \n");
    }
}

TEST_F(DrawnLines, RoundEdgesHaveTheDashesOfCircles)
{
    type("CIRCLE 5,4 2\nREGION L \n-LINETYPE L DASHED \nCHPROP L  LT DASHED \n");
    // The curved edge of a region has to be divided into dashes just as the circle is that EXPLODE
    // makes of it.
    const Imvel::Image region = picture();
    type("EXPLODE L \n");
    EXPECT_EQ(picture(), region);
}

TEST_F(DrawnLines, AreSeenInBlocksThatWereEmptyBefore)
{
    const std::string begin = "(entmake '((0 . \"BLOCK\") (2 . \"SIGN\") (70 . 0) (10 0 0 0)))\n",
                      end = "(entmake '((0 . \"ENDBLK\")))\n",
                      line = "(entmake '((0 . \"LINE\") (10 0 0 0) (11 4 0 0)))\n";
    // Fills the block once by defining it anew from a program and once with the command, which
    // asks whether to replace it.
    for (const std::string& fill :
         {begin + line + end, std::string("LINE 0,0 4,0 \n-BLOCK SIGN\nY 0,0 L \n")}) {
        // The insert is made while the block is empty, so it has no graphics that a change of the
        // block could simply renew.
        type(begin + end + "-INSERT SIGN\n2,2 1 1 0\n");
        EXPECT_FALSE(isDrawnNear(4, 2)) << fill;
        type(fill);
        // The line from 0 to 4 in the block runs from 2 to 6 at the insert, so this is its middle.
        EXPECT_TRUE(isDrawnNear(4, 2)) << fill;
        type("ERASE ALL \n");
    }
}

TEST_F(DrawnLines, StayBelowWhatLiesOverTheirBlocksHoweverDeepTheseAre)
{
    type("UCSICON OFF\nCECOLOR 1\nSOLID 1,1 9,1 1,7 9,7 \n-BLOCK In\n0,0 ALL \n-INSERT In\n0,0 1 1 0\n-BLOCK "
         "Out\n0,0 ALL \n-INSERT Out\n0,0 1 1 0\nCECOLOR 5\nSOLID 3,3 7,3 3,5 7,5 \n");
    const Imvel::Image before = picture();
    // The outer block comes apart first, the inner one then. Each time the red area must stay
    // under the blue one that was drawn last, so the parts go where their block lay.
    for (const char* const inner : {"Out", "In"}) {
        type("EXPLODE 1.5,1\n\n");
        EXPECT_EQ(picture(), before) << inner;
    }
}

// The inner block has something over it in the outer one, and comes apart by itself where that is stretched.
TEST_F(DrawnLines, KeepTheirOrderWhenBlocksAreTakenApartOneAfterTheOther)
{
    for (const char* const placed : {"1 1 0", "1.5 1 0"}) {
        type("ERASE all \nUCSICON OFF\nCECOLOR 1\nSOLID 1,1 5,1 1,5 5,5 \nCECOLOR 3\nLINE 1,1 5,5 \n-BLOCK "
             "In\n0,0 "
             "ALL \n-INSERT In\n0,0 1 1 10\nCECOLOR 5\nSOLID 2,2 4,2 2,4 4,4 \n-BLOCK Out\n0,0 ALL \n-INSERT "
             "Out\n0,0 " +
             std::string(placed) + "\nLINE 8,0 8,5 \n");
        const Imvel::Image before = picture();
        // The first round leaves the inner insert for the second, unless the uneven scale has
        // already taken that apart too. The picture has to survive both.
        for (const char* const round : {"first", "second"}) {
            type("EXPLODE (ssget \"_X\" '((0 . \"INSERT\")))\n\n");
            EXPECT_EQ(picture(), before) << placed << ' ' << round;
        }
        said();
        type("(list 'left (ssget \"_X\" '((0 . \"INSERT\"))))\n");
        // No insert may be left, or equal pictures would only mean that nothing was taken apart.
        EXPECT_TRUE(hasSaid("(LEFT nil)"));
        // Removes both definitions, so that the next scale can define blocks of the same names
        // without being asked about them.
        type("ERASE all \n-PURGE\nB\n*\nN\n");
    }
}

TEST_F(DrawnLines, OfAClipFrameLieOverWhatItHolds)
{
    type("UCSICON OFF\nXCLIPFRAME 1\nCECOLOR 3\nSOLID 0,0 9,0 0,7 9,7 \nCECOLOR 1\n-BLOCK Full\n0,0 ALL \n"
         "-INSERT Full\n0,0 1 1 0\nXCLIP ALL \nN\nR 2,2 7,6\n");
    // The left side of the frame serves as the measure. It must differ from the green fill inside,
    // and the other three sides must equal it.
    const auto red = colourAt(2, 4);
    EXPECT_NE(red, colourAt(4, 4)) << said();
    for (const ZrGePoint2d place : {ZrGePoint2d(7, 4), ZrGePoint2d(4, 2), ZrGePoint2d(4, 6)})
        EXPECT_EQ(colourAt(place.x, place.y), red) << place.x << ',' << place.y;
}

TEST_F(DrawnLines, AndFacesArePalerOnLockedLayers)
{
    set(L"LAYLOCKFADECTL", 50);
    type("UCSICON OFF\nBOX 1,1 5,5 2\n");
    // The wireframe is examined on an edge at y = 1, the shaded view in the middle of the top face
    // at y = 3.
    for (const auto& [mode, y] : {std::pair("2", 1), std::pair("F", 3)}) {
        type(std::string("SHADEMODE _") + mode + "\n");
        const auto usual = colourAt(3, y);
        type("-LAYER LO 0\n\n");
        EXPECT_NE(colourAt(3, y), usual) << mode;
        type("-LAYER U 0\n\n");
        EXPECT_EQ(colourAt(3, y), usual) << mode;
    }
    // The block's contents lie on layer 0, its insert on Kits. Objects on layer 0 take the layer
    // of their insert, so locking 0 must not fade them, while locking Kits does.
    type("-BLOCK Kit\n1,1 L \n-LAYER M Kits\n\n-INSERT Kit\n1,1 1 1 0\n");
    const auto usual = colourAt(3, 3);
    type("-LAYER LO 0\n\n");
    EXPECT_EQ(colourAt(3, 3), usual) << "its block lies on another one";
    type("-LAYER U 0\nLO Kits\n\n");
    EXPECT_NE(colourAt(3, 3), usual);
}

// The cut goes through three teeth of a comb.
TEST_F(DrawnLines, ClippedHatchesFillNoGapsBetweenTheirParts)
{
    type("UCSICON OFF\nHPNAME SOLID\nPLINE 5,5 7.728468,2.075027 10.65344,4.803495 10.107747,5.38849 "
         "8.060266,3.478562 7.514572,4.063557 9.562053,5.973484 9.01636,6.558479 6.968879,4.648551 "
         "6.423185,5.233546 8.470666,7.143473 7.924973,7.728468 C\nHATCH 6.8,3.95\n\n-BLOCK Comb\n0,0 ALL \n"
         "-INSERT Comb\n0,0 1 1 0\nXCLIP ALL \nN P 5.350814,6.421273 9.423198,2.561875 10.595633,4.202558 "
         "6.9368,7.353696 \nZOOM C 5,5 12\n");
    for (const char* const mode : {"2", "F"}) {
        type(std::string("SHADEMODE _") + mode + "\n");
        // A point in the gap between two teeth, which a fill that joins the clipped parts would
        // cover. The next one lies inside a tooth.
        EXPECT_FALSE(colourAt(7.24, 5.56)) << mode;
        EXPECT_TRUE(colourAt(7.9, 5)) << mode;
    }
}

TEST_F(DrawnLines, HolesOfClippedHatchesStayHoles)
{
    type("UCSICON OFF\nHPNAME SOLID\nPLINE 0,0 10,0 10,8 0,8 _c\nTEXT 5.5,6 0.8 0 I  I\n\nHATCH "
         "0.5,0.5\n\n-BLOCK "
         "Part\n0,0 ALL \n-INSERT Part\n0,0 1 1 0\nXCLIP ALL \nN P -1,-1 9,-1 22,3 21,9 4,9 -1,6 \nZOOM C "
         "5,4 40\n");
    for (const char* const mode : {"2", "F"}) {
        type(std::string("SHADEMODE _") + mode + "\n");
        // Places near the outline on several sides of the text, which show that the clip has not
        // cut away or left out parts of the fill.
        for (const ZrGePoint2d filled :
             {ZrGePoint2d(1, 1), ZrGePoint2d(9.5, 1), ZrGePoint2d(9.5, 7.5), ZrGePoint2d(3, 7)})
            EXPECT_TRUE(colourAt(filled.x, filled.y)) << mode << ' ' << filled.x << ',' << filled.y;
        EXPECT_FALSE(colourAt(6.5, 6.4)) << mode << ", between the letters";
    }
}

TEST_F(DrawnLines, FillsLeaveRoomOnlyForTextsThatAreSeen)
{
    // The hatch is made after the text and inside the same outline, so it leaves a hole around it.
    // Whether that hole is there is what the tests ask.
    const std::string fill = "HPNAME SOLID\nPLINE 0,0 10,0 10,8 0,8 _c\nHATCH 0.5,0.5\n\nZOOM C 5,4 20\n";
    const std::string drawn[] = {
        "-LAYER M NAMES\n\nTEXT 4,3 1 0 I  I\n\n-LAYER S 0\n\n" + fill,
        // a stamp with another text, which stays
        "-LAYER M NAMES\n\nATTDEF  NAME\n\nI  I\n4,3 1 0\n-LAYER S 0\n\nATTDEF  SIZE\n\n40\n4,6 1 0\n"
        "-BLOCK Stamp\n0,0\nALL\n\nATTREQ 0\n-INSERT Stamp\n0,0 1 1 0\n" +
            fill,
        "-LAYER M NAMES\n\nTEXT 4,3 1 0 I  I\n\n-LAYER S 0\n\n" + fill +
            "-BLOCK Room\n0,0\nALL\n\n-INSERT Room\n0,0 1 1 0\n",
        // a note with its leader in a referenced plan
        "-LAYER M NAMES\n\n(entmake '((0 . \"MULTILEADER\") (300 . \"CONTEXT_DATA{\") (41 . 1.0) (290 . 1) "
        "(304 . \"I  I\") (12 4 4 0) (302 . \"LEADER{\") (10 3.9 4 0) (11 1 0 0) (304 . \"LEADER_LINE{\") "
        "(10 2 7 0) (305 . \"}\") (303 . \"}\") (301 . \"}\")))\n-LAYER S 0\n\n"
        "-BLOCK Plan\n0,0\nALL\n\n-INSERT Plan\n0,0 1 1 0\n" +
            fill,
    };
    // Compares a place between the two letters, where no ink of the text lies, with one in the
    // filled corner.
    const auto hasHole = [this] { return colourAt(5, 3.5) != colourAt(1, 1); };
    for (const std::string& each : drawn) {
        newDrawing();
        type("UCSICON OFF\n" + each);
        EXPECT_TRUE(hasHole()) << each;
        // Switching off and freezing go different ways through the drawing, but both have to close
        // the hole, and the reverse has to open it again.
        for (const auto& [hide, show] : {std::pair("OFF", "ON"), std::pair("F", "T")}) {
            type(std::string("-LAYER ") + hide + " NAMES\n\n");
            EXPECT_FALSE(hasHole()) << each << hide;
            type(std::string("-LAYER ") + show + " NAMES\n\n");
            EXPECT_TRUE(hasHole()) << each << show;
        }
        // Two viewports stand side by side and show the same view. NAMES is frozen in the first
        // one only, so the same hatch needs a hole in one and none in the other.
        type("TILEMODE 0\nERASE ALL\n\nMVIEW 0,0 100,150\nMVIEW 100,0 200,150\nMSPACE\nZOOM C 5,4 20\n"
             "CVPORT 2\nZOOM C 5,4 20\nVPLAYER F NAMES\nC\n\n");
        EXPECT_FALSE(hasHole()) << each;
        type("CVPORT 3\n");
        EXPECT_TRUE(hasHole()) << each;
        type("CVPORT 2\nVPLAYER T NAMES\nC\n\n");
        EXPECT_TRUE(hasHole()) << each;
        close();
    }
    newDrawing(); // a note that is there at one scale alone
    // Makes the text annotative while 1:1 is current, so this is the only scale it has.
    type("UCSICON OFF\nTEXT 4,3 1 0 I  I\n\nCHPROP L  A Y\n\n" + fill);
    EXPECT_TRUE(hasHole());
    type("ANNOALLVISIBLE 0\nCANNOSCALE 1:50\n");
    // At 1:50 the text has no representation and isn't shown, so the fill closes over its place.
    // With ANNOALLVISIBLE at 1 it is shown regardless, and the hole returns.
    EXPECT_FALSE(hasHole());
    type("ANNOALLVISIBLE 1\n");
    EXPECT_TRUE(hasHole());
    type("ANNOALLVISIBLE 0\nU\n");
    EXPECT_TRUE(hasHole());
    // Here the undo takes back the change of scale and not that of the variable, and the hole must
    // follow this too.
    type("CANNOSCALE 1:1\nANNOALLVISIBLE 0\nCANNOSCALE 1:50\nU\n");
    EXPECT_TRUE(hasHole());
}

// Who plots a plan at two scales, or turned, would find labels run over, and empty boxes beside them.
TEST_F(DrawnLines, FillsLeaveRoomForTextsAsEachViewportShowsThem)
{
    type("UCSICON OFF\nANNOAUTOSCALE 4\nZOOM C 5,4 20\nCANNOSCALE 1:1\nTEXT 4,3 1 0 I  I\n\nCHPROP L\n\nA "
         "Y\n\n"
         "CANNOSCALE 1:2\nCANNOSCALE 1:1\nHPNAME SOLID\nPLINE 0,0 10,0 10,8 0,8 _c\nHATCH 0.5,0.5\n\n"
         "TILEMODE 0\nERASE ALL\n\nMVIEW 0,0 100,150\nMVIEW 100,0 200,150\nMSPACE\nZOOM C 5,4 20\nCANNOSCALE "
         "1:2\n"
         "CVPORT 2\nZOOM C 5,4 20\nCANNOSCALE 1:1\n");
    const auto hasHole = [this](double x, double y) { return colourAt(x, y) != colourAt(1, 1); };
    for (int i = 0; i < 2; ++i) { // whichever was changed last
        type("CVPORT 2\n");
        // At 1:1 the text of height 1 reaches from 3 to 4. At 1:2 it is twice as tall and reaches
        // to 5, so y = 4.5 lies in the hole of the second viewport alone.
        EXPECT_TRUE(hasHole(4.8, 3.5));
        EXPECT_FALSE(hasHole(4.8, 4.5));
        // Making the other viewport current must not lend its hole to the first, which the second
        // round of the loop checks.
        type("CVPORT 3\n");
        EXPECT_TRUE(hasHole(4.8, 4.5));
    }
}
