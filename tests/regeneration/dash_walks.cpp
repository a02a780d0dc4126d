// Where dashes lie, and what one sees and picks of them.
#include "modules/graphics/linetype_elaboration.h"
#include "regeneration/ZrLineTypeHandler.h"

#include <chrono>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbXrecord.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiStylizer.h"
#include "gi/ZrGiWorldDraw.h"
#include "regeneration/screen_requests.h"
#include "regeneration/ZrEdLinetypeElaborationCallback.h"
#include "runtime/ZrPoint.h"
#include "settings/preference_block.h"
#include "support/seen_colours.h"
#include "viewports/ZrViewport.h"

namespace
{
using Dashes = std::vector<std::pair<double, double>>;

// Walks the whole length and gathers the spans that are drawn. Positive elements are dashes,
// negative ones gaps and zeros dots, which come back with equal ends. A walk without a pattern
// stands for one dash over the full length.
Dashes dashesOf(std::initializer_list<double> elements, double length, ZrLineTypeHandler::Fit fit)
{
    DashPattern pattern;
    for (const double element : elements)
        pattern.add(element);
    ZrLineTypeHandler walk(pattern, length, fit);
    Dashes dashes;
    if (!walk.hasPattern())
        return {{0, length}};
    for (; !walk.atEnd(); walk.next())
        if (walk.element().isDrawn)
            dashes.emplace_back(walk.element().from, walk.element().to);
    return dashes;
}
} // namespace

TEST(DashWalks, BeginAndEndAlike)
{
    using enum ZrLineTypeHandler::Fit;
    // With Ends, a line starts and finishes with a dash. Over a length of 4 the pattern of 1 and
    // -1 keeps its gaps and halves the outer dashes: 0.5 + 1 + 1 + 1 + 0.5. Over 5.5 the outer
    // dashes grow to 1.25 each, around two gaps and a middle dash.
    const struct {
        std::initializer_list<double> pattern;
        double length;
        // Whole stretches or shrinks the pattern until it fits a whole number of times. A length
        // of 4.5 takes two patterns of 2, each stretched to 2.25, so that a dash measures 1.125. A
        // length of 2.2 would hold about one, but gets two of 1.1.
        ZrLineTypeHandler::Fit fit;
        // Dots have no length that could be adapted, so there the gaps change: 2.5 is split into
        // two gaps of 1.25, and 0.5 holds a single gap of 0.5 between two dots.
        Dashes dashes;
    } cases[] = {
        {{0.5, -0.25}, 0.7, Ends, {{0, 0.7}}}, // shorter than the pattern
        {{0.5, 0.25}, 5, Ends, {{0, 5}}},      // no gaps
        {{1, -1}, 5, Ends, {{0, 1}, {2, 3}, {4, 5}}},
        {{1, -1}, 4, Ends, {{0, 0.5}, {1.5, 2.5}, {3.5, 4}}},
        {{1, -1}, 5.5, Ends, {{0, 1.25}, {2.25, 3.25}, {4.25, 5.5}}},
        {{1, -1}, 4.5, Whole, {{0, 1.125}, {2.25, 3.375}}},
        {{1, -1}, 2.2, Whole, {{0, 0.55}, {1.1, 1.65}}}, // at least twice
        {{0, -1}, 2.5, Ends, {{0, 0}, {1.25, 1.25}, {2.5, 2.5}}},
        {{0, -1}, 0.5, Ends, {{0, 0}, {0.5, 0.5}}},
        {{1, -0.5, 0, -0.5}, 4, Ends, {{0, 0.5}, {1, 1}, {1.5, 2.5}, {3, 3}, {3.5, 4}}},
    };
    for (const auto& test : cases) {
        const Dashes dashes = dashesOf(test.pattern, test.length, test.fit);
        // Stops the test on a wrong count, as the loop below reads both lists by the same index.
        ASSERT_EQ(dashes.size(), test.dashes.size()) << test.length;
        for (std::size_t i = 0; i < dashes.size(); ++i) {
            EXPECT_NEAR(dashes[i].first, test.dashes[i].first, 1e-9) << test.length;
            EXPECT_NEAR(dashes[i].second, test.dashes[i].second, 1e-9) << test.length;
        }
    }
}

TEST(DashWalks, ComeToTheSamePlaceByAnyWay)
{
    DashPattern pattern;
    for (const double element : {1.0, -0.5, 0.0, -0.5})
        pattern.add(element);
    // The copy is taken before the first step, so both walks share pattern, length and fit and
    // differ only in how they move.
    ZrLineTypeHandler steps(pattern, 1000.3, ZrLineTypeHandler::Fit::Ends), leap = steps;
    for (; !steps.atEnd(); steps.next()) {
        const ZrLineTypeHandler::Element& element = steps.element();
        // The middle is as far from both neighbours as can be, so rounding can't choose the wrong
        // element. A dot is its own middle, and the gap before it ends at the same place;
        // comparing the far ends therefore holds for either of them.
        leap.moveTo((element.from + element.to) / 2);
        EXPECT_NEAR(leap.element().to, element.to, 1e-6);
    }
}

// Draws with a simple linetype and reads the dashes back from the window as a string, so that an
// expected pattern can be seen in the test itself.
class PatternedLines : public DrawnObjects
{
protected:
    // Dashes and gaps of 1.
    void defineDashes()
    {
        inCommand([] {
            // The table is open for writing only within this function. It is closed again when the
            // command below looks the linetype up.
            const ZrDbObjectPointer<ZrDbLinetypeTable> table(curDwg->tableId(SymbolKind::Linetype),
                                                             ZrDb::kForWrite);
            auto* const record = new ZrDbLinetypeTableRecord;
            record->setName(L"ONES");
            ZrArray<double> dashes;
            dashes.append(1);
            dashes.append(-1);
            record->setDashes(dashes);
            ZrDbObjectId id;
            table->add(id, record);
            record->close();
        });
        // Makes ONES the current linetype. Lines that are typed from now on get it, and
        // curDwg->celtype() refers to it.
        type("-LINETYPE\nS\nONES\n\n");
    }
    // Every half unit, at a height: # drawn, . not.
    std::string along(double y, int count, double from = 1.25)
    {
        std::string seen;
        // Starting at 1.25, the samples lie a quarter of a unit inside dashes and gaps that begin
        // at whole numbers. A line from 1 to 6 gives "##..##..##": dashes from 1 to 2, 3 to 4 and
        // 5 to 6.
        for (int i = 0; i < count; ++i)
            seen += colourAt(from + i * 0.5, y) ? '#' : '.';
        return seen;
    }
};

// A continuous line has dashes where a style wants that, and a dashed one has none.
TEST_F(PatternedLines, FollowTheStylesOfTheirViewport)
{
    class Swap : public ZrGiStyleEngine
    {
    public:
        // Must be set before the engine is put in force, since entities that come without a
        // linetype receive this one.
        ZrDbObjectId dashes;

        bool activate(ZrGiContext*) override { return true; }
        Zorv::ErrorStatus updateViewportStyles(const ZrArray<int>&, const ZrArray<ZrDbObjectId>&,
                                               const wchar_t*) override
        {
            return Zorv::eOk;
        }
        Zorv::ErrorStatus setupStylesForEntity(int, ZrGiStyleAttributes& attributes,
                                               const ZrGiDrawableTraits&, const ZrDbObjectId&) override
        {
            // Exchanges the two cases: no linetype becomes dashes, and a given one becomes
            // continuous.
            attributes.linetype = attributes.linetype.isNull() ? dashes : curDwg->continuousLinetype();
            return Zorv::eOk;
        }
    } swap;
    type("LINE 1,1 6,1 \n");
    defineDashes();
    type("LINE 1,2 6,2 \n");
    // The engine is handed over as a bare pointer. This is declared after it and so is destroyed
    // first, even if the test ends early.
    std::unique_ptr<ZrGiSEngineStackNotifier> inForce;
    inCommand([&] {
        swap.dashes = curDwg->celtype();
        auto stylizer = std::make_unique<ZrGiStylizer>();
        stylizer->pushEngine(&swap);
        inForce = std::make_unique<ZrGiSEngineStackNotifier>(regenContext(), std::move(stylizer));
    });
    // A style is asked for when an entity is drawn, so the lines that are already there need a
    // regeneration, both now and after the style is gone.
    type("REGENALL\n");
    EXPECT_EQ(along(1, 10), "##..##..##");
    EXPECT_EQ(along(2, 10), "##########");
    inApplication([&] { inForce.reset(); });
    type("REGENALL\n");
    EXPECT_EQ(along(1, 10), "##########");
}

TEST_F(PatternedLines, ShowGapsThatCanBePicked)
{
    defineDashes();
    type("LINE 1,1 6,1 \n");
    EXPECT_EQ(along(1, 10), "##..##..##");
    // At half the scale dashes and gaps are 0.5 long, and the length of 4.5 is four patterns and a
    // closing dash. Now the samples hit a dash and a gap by turns.
    type("LTSCALE 0.5\nLINE 1,2 5.5,2 \n");
    EXPECT_EQ(along(2, 9), "#.#.#.#.#");
    // Back at scale 1, the point 2.5,1 that is picked below lies in the middle of the gap from 2
    // to 3.
    type("LTSCALE 1\n");

    set(L"LTGAPSELECTION", 0);
    type("ERASE 2.5,1 \n");
    // The pick found nothing, so the command is still asking for objects and has to be ended.
    cancel();
    EXPECT_TRUE(colourAt(1.5, 1));
    set(L"LTGAPSELECTION", 1);
    type("ERASE 2.5,1 \n");
    EXPECT_FALSE(colourAt(1.5, 1));
}

TEST_F(PatternedLines, GoRoundCornersWherePolylinesAskForIt)
{
    defineDashes();
    const char* const line = "PLINE 1,1 2.4,1 6,1 \n";
    type(line);
    // The first piece is 1.4 long and stays whole. The second is 3.6 long and gets one gap between
    // two dashes of 1.3, from 3.7 to 4.7, which the samples at 3.75 and 4.25 hit.
    EXPECT_EQ(along(1, 10), "#####..###"); // the first piece is too short for gaps
    type("ERASE ALL \n");
    set(L"PLINEGEN", 1);
    // Now the pattern runs through the corner at 2.4 as if the 5 units were a single line.
    type(line);
    EXPECT_EQ(along(1, 10), "##..##..##");

    type("ERASE ALL \nPLINE 1,1 W 0.5 0.5 6,1 \n");
    // The polyline is 0.5 wide, so a height of 1.15 is off its middle but within its width: the
    // filled band has the gaps, not just a centre line.
    EXPECT_EQ(along(1.15, 10), "##..##..##");
}

TEST_F(PatternedLines, TakeOtherDashesFromStyles)
{
    // Its two values are changed while the style is in force, and the next REGEN takes them up.
    struct Dashing : ZrGiStyleEngine {
        bool activate(ZrGiContext*) override { return true; }
        Zorv::ErrorStatus updateViewportStyles(const ZrArray<int>&, const ZrArray<ZrDbObjectId>&,
                                               const wchar_t*) override
        {
            return Zorv::eOk;
        }
        Zorv::ErrorStatus setupStylesForEntity(int, ZrGiStyleAttributes& attributes,
                                               const ZrGiDrawableTraits&, const ZrDbObjectId&) override
        {
            attributes.linePattern = pattern;
            return Zorv::eOk;
        }
        float getLinetypeScaleForViewport(int) override { return scale; }
        int pattern = 0;
        float scale = 1;
    } dashing;
    defineDashes();
    type("LINE 1,1 6,1 \nPLINE 1,2 W 0.5 0.5 6,2 \n");
    std::unique_ptr<ZrGiSEngineStackNotifier> style;
    inApplication([&] {
        auto stylizer = std::make_unique<ZrGiStylizer>();
        stylizer->pushEngine(&dashing);
        style = std::make_unique<ZrGiSEngineStackNotifier>(regenContext(), std::move(stylizer));
    });
    type("REGEN\n");
    // A line pattern of 0 from the style overrides the linetype of the entity: both lines are
    // whole although they have ONES.
    EXPECT_EQ(along(1, 10), "##########");
    EXPECT_EQ(along(2.15, 10), "##########");

    const auto dashEnds = [&] { // between 2 and 5
        const Imvel::Image seen = picture();
        ZrPoint<int> from{}, to{};
        inApplication([&] {
            from = GetCurVP()->displayToPixel({2, 1});
            // The end points go through the viewport's own projection, so the count covers the
            // same piece of the line whatever size the window has.
            to = GetCurVP()->displayToPixel({5, 1});
        });
        int changes = 0;
        // Each change of colour between neighbouring pixels is one end of a dash.
        for (int x = from.x; x < to.x; ++x)
            changes += seen.row(from.y)[x] != seen.row(from.y)[x + 1];
        return changes;
    };
    dashing.pattern = 5; // pixels on and off
    type("REGEN\n");
    const int usual = dashEnds();
    dashing.scale = 4;
    type("REGEN\n");
    // Dashes four times as long have a quarter of the ends. A tolerance of 2 allows for dashes
    // that are cut at the borders of the range.
    EXPECT_NEAR(dashEnds(), usual / 4.0, 2);
    // Without enough ends to start with, the comparison above would hold for nearly anything.
    EXPECT_GT(usual, 12);
    inApplication([&] { style.reset(); });
    type("REGEN\n");
    EXPECT_EQ(along(1, 10), "##..##..##");
}

TEST_F(PatternedLines, KeepTheirDashesWhereTheyHaveNoEnd)
{
    defineDashes();
    // An endless line has the middle of a dash at its base point: 3.5 lies in the dash from 3 to
    // 4. A ray begins with half a dash, from 0.5 to 1, and its first gap runs from 1 to 2.
    type("XLINE 3.5,1 9,1 \nRAY 0.5,2 9,2 \n");
    // Each view shows another part of the lines. The dashes must stay where they are in the
    // drawing and not start at the edge of the window.
    for (const char* view : {"", "ZOOM C 4,3 30\n", "ZOOM C 4.7,2.1 7\n"}) {
        type(view + std::string("REGEN\n"));
        EXPECT_EQ(along(1, 10), "##..##..##") << view;
        EXPECT_EQ(along(2, 10), "..##..##..") << view;
    }
}

// As many as nobody would wait for are drawn where one looks.
TEST_F(PatternedLines, HaveDashesHoweverLongTheyAre)
{
    defineDashes();
    // The length of 400005 is an odd whole number, so dashes of 1 fit without stretching and begin
    // at odd places, however far along.
    type("LINE 1,1 400006,1 \nRAY 0.5,2 9,2 \nZOOM C 4,3 10\n");
    EXPECT_EQ(along(1, 10), "##..##..##");
    // Goes so far out that single dashes can't be told apart, and returns to the former view,
    // where they have to be back.
    type("ZOOM 0.0001x\nZOOM P\n");
    EXPECT_EQ(along(1, 10), "##..##..##");
    EXPECT_EQ(along(2, 10), "..##..##..");
    type("-PAN 200000,0 0,0\n");
    // 200000 is a whole number of patterns, so the same strings are expected there as near the
    // start.
    EXPECT_EQ(along(1, 10, 200001.25), "##..##..##");
    EXPECT_EQ(along(2, 10, 200001.25), "..##..##..");
}

// Millions of dashes lie in one pixel then.
TEST_F(PatternedLines, TakeNoTimeWhereTheyRunIntoTheDepth)
{
    defineDashes();
    const auto start = std::chrono::steady_clock::now();
    // Seen from above, the line is a point, and some 200 million dashes fall on it. The limit is
    // far above the usual time, so that only a walk through all of them would fail.
    type("LINE 3,1,0 3,1,400000000 \nREGEN\n");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)); // it takes less than one
}

// Tracks have no gaps, but their sleepers: none stands at the end, where a sleeper's dash is cut short.
TEST_F(PatternedLines, HaveFiguresAlsoWithoutGaps)
{
    defineDashes();
    inCommand([] {
        const ZrDbObjectPointer<ZrDbLinetypeTableRecord> record(curDwg->celtype(), ZrDb::kForWrite);
        ZrArray<double> dashes;
        // Both elements are positive, so one dash follows the other and the line looks whole,
        // while the pattern still repeats once in each unit.
        dashes.append(0.5);
        dashes.append(0.5);
        record->setDashes(dashes);
        record->setFigureAt(0, {L"I", 0, curDwg->textstyle(), 1, 0, {0, 0.2}, {}});
    });
    type("LINE 1,1 6,1 \n");
    EXPECT_EQ(along(1, 10), "##########");
    const auto hasSleeperAfter = [&](double x) {
        // Searches a stretch of 0.9, a little less than one repeat, in steps small enough not to
        // pass over a thin letter.
        for (double right = 0; right < 0.9; right += 0.02)
            if (isDrawnNear(x + right, 1.7))
                return true;
        return false;
    };
    EXPECT_TRUE(hasSleeperAfter(1.2));
    EXPECT_TRUE(hasSleeperAfter(5.2));
    // The stretch from 0.3 ends before the first sleeper, the one from 5.9 reaches past the end of
    // the line at 6.
    EXPECT_FALSE(hasSleeperAfter(0.3));
    EXPECT_FALSE(hasSleeperAfter(5.9));
}

TEST_F(PatternedLines, AreNotTheEdgesOfAreas)
{
    defineDashes();
    // Without filling, a solid shows only its outline. Its edges stay whole although ONES is
    // current, and at y = 2 nothing is seen between them.
    type("FILL OFF\nSOLID 1,1 6,1 1,3 6,3 \n");
    EXPECT_EQ(along(1, 10), "##########");
    EXPECT_EQ(along(2, 9), ".........");
}

// Rungs beside whole lines.
TEST_F(PatternedLines, CanBeDrawnByAProgram)
{
    // The answers decide what follows. True from drawLine means the line is done. False goes on to
    // drawPiece for its parts, and false from there brings the usual dashes.
    struct Rungs : ZrEdLinetypeElaborationCallback {
        bool drawLine(const Line& line, ZrGiViewportDraw& draw) override
        {
            EXPECT_TRUE(ZrDbLine::cast(line.entity));
            EXPECT_EQ(line.length, 5);
            const ZrGePoint3d rung[] = {{1.25, 2, 0}, {6, 2, 0}};
            // This colour is set even when the function then returns false, which lets the end of
            // the test see whether it leaks into what is drawn next.
            draw.subEntityTraits().setColor(1);
            draw.geometry().polyline(2, rung);
            return drawsAll;
        }
        bool drawPiece(const Line&, const glineseg& piece, double position, ZrGiViewportDraw& draw) override
        {
            EXPECT_EQ(position, 0);
            // The line starts at 1,1, so the circle has its centre at 3,4 and passes through 4,4,
            // where the test looks for it.
            draw.geometry().circle(piece.from + ZrGeVector3d(2, 3, 0), 1, ZrGeVector3d::kZAxis);
            return drawsPieces;
        }
        bool drawsAll = true, drawsPieces = true;
    } rungs;
    defineDashes();
    inCommand([] {
        const ZrDbObjectPointer<ZrDbLinetypeTable> table(curDwg->tableId(SymbolKind::Linetype));
        ZrDbObjectId linetype, entry;
        ASSERT_EQ(table->getAt(L"ONES", linetype), Zorv::eOk);
        const ZrDbObjectPointer<ZrDbLinetypeTableRecord> record(linetype, ZrDb::kForWrite);
        record->createExtensionDictionary();
        const ZrDbObjectPointer<ZrDbDictionary> notes(record->extensionDictionary(), ZrDb::kForWrite);
        auto* const note = new ZrDbXrecord;
        // An entry of this name in the linetype's extension dictionary makes its lines go to the
        // callbacks. Without a registered callback they keep their dashes, as the first check
        // shows.
        notes->setAt(L"DGNLSDEF", note, entry);
        note->close();
    });
    type("LINE 1,1 6,1 \n");
    EXPECT_EQ(along(1, 10), "##..##..##");
    ASSERT_EQ(zredAddLinetypeElaborationCallback(&rungs), Zorv::eOk);
    type("REGEN\n");
    EXPECT_EQ(along(1, 10), "..........");
    EXPECT_EQ(colourAt(3, 2), Seen::red);
    EXPECT_FALSE(isDrawnNear(4, 4));
    rungs.drawsAll = false;
    type("REGEN\n");
    EXPECT_EQ(along(1, 10), "..........");
    EXPECT_TRUE(isDrawnNear(4, 4));
    rungs.drawsPieces = false;
    type("REGEN\n");
    EXPECT_EQ(along(1, 10), "##..##..##");
    EXPECT_EQ(colourAt(1.5, 1), Seen::white); // the colours of the program end with it
    // The callback lives on the stack and is registered by address, so it has to be taken out
    // before the test ends.
    EXPECT_EQ(zredRemoveLinetypeElaborationCallback(&rungs), Zorv::eOk);
}

TEST_F(PatternedLines, AppearWhenTheUserComesNearer)
{
    newDrawing();
    // The preferences are shared, so they are saved here and put back at the end. Borders and
    // paper would otherwise be taken for drawn lines.
    const PreferenceBlock before = prefs();
    prefs().ShowPrintBorder = prefs().ShowPaperMargins = prefs().ShowPaperBackground = false;
    type("SPLINE 2,3 4,5 6,1 8,3\n\n-LINETYPE L DASHED\n\nS DASHED\n\nLINE 1,1 9,1 \n");
    // The viewport is 10 by 8 and shows a height of 8 around 5,4. A unit of the model is thus a
    // unit on the sheet, and the checks can use the same coordinates in both.
    const std::string sheetInTrueSize =
        "TILEMODE 0\nPSPACE\nERASE ALL \nMVIEW 0,0 10,8\nMSPACE\nZOOM C 5,4 8\nPSPACE\n";
    const struct {
        std::string space, thereAndBack;
    } cases[] = {
        {"", ""}, {"", "TILEMODE 0\nTILEMODE 1\n"}, {sheetInTrueSize, ""}, {"", "TILEMODE 1\nTILEMODE 0\n"}};
    // The cases build on each other: the third leaves the sheet current, which the fourth then
    // leaves and comes back to.
    for (const auto& [space, thereAndBack] : cases) {
        // From a height of 1000 the dashes and the bends of the curve are too small to be seen, so
        // the regeneration happens at the worst moment for the close view.
        type(space + "ZOOM C 5,3 1000\nREGENALL\n");
        painted();
        // Comes near without any REGEN, so the finer graphics have to be made by the zoom itself.
        type(thereAndBack + "ZOOM C 5,3 8\n");
        const std::string where = space + thereAndBack;
        EXPECT_TRUE(isDrawnNear(1.2, 1)) << where;
        EXPECT_FALSE(isDrawnNear(1.63, 1)) << where;
        // The curve passes through this point. A straight line between its ends would stay at y =
        // 3.
        EXPECT_TRUE(isDrawnNear(4, 5)) << where; // and curves are bent
        EXPECT_FALSE(isDrawnNear(5, 3.4)) << where;
    }
    prefs() = before;
}
