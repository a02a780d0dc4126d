// How objects look that are more than a line.
#include <cmath>
#include <future>

#include "application/current_drawing.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyline.h"
#include "drawcontext/ZrGiContextImp.h"
#include "gi/ZrGiDrawable.h"
#include "gi/ZrGiWorldDraw.h"
#include "regeneration/Output.h"
#include "regeneration/segment_output.h"
#include "support/seen_colours.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// Puts objects into model space or into blocks, by typed commands or directly, and checks the
// colour of single spots in the picture. This helper sets defaults first and the colour after
// them, appends the entity to the opened block and closes it, so later changes have to open it
// again by its id. Blocks get their contents before a reference to them is drawn. Two tests look
// past the picture: one asks the context what a block hands down, the other collects the lines in
// an Output of its own and compares two threads.
void append(ZrDbObjectId block, ZrDbEntity* entity, short colour)
{
    entity->setDatabaseDefaults(curDwg);
    entity->setColorIndex(colour);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(block, ZrDb::kForWrite);
    space->appendZrDbEntity(entity);
    entity->close();
}

// The entity is closed when this returns. What the defaults would overwrite, such as layer or
// lineweight, is therefore set afterwards through its id.
void draw(ZrDbEntity* entity, short colour = 7)
{
    append(curDwg->modelSpaceId(), entity, colour);
}

// The name is set before the record enters the table, and the record is closed before its id is
// handed out, so callers can open it for writing at once.
template <class Table, class Record> ZrDbObjectId newRecord(const wchar_t* name)
{
    const ZrDbObjectPointer<Table> table(curDwg->tableId(Table::kind), ZrDb::kForWrite);
    auto* const record = new Record;
    record->setName(name);
    ZrDbObjectId id;
    table->add(id, record);
    record->close();
    return id;
}

// 0 and 256 are no colours in themselves: the first takes that of the reference, the second that
// of the layer.
constexpr short byBlock = 0, byLayer = 256, redIndex = 1, greenIndex = 3, blueIndex = 5;
} // namespace

TEST_F(DrawnObjects, StayAsTransparentWhenAProgramDrawsThemAnew)
{
    type("DONUT 0 4 0,0\n\nCHPROP L \nTR 50\n\nZOOM C 0,0 10\n");
    // The spot lies within the disc of radius 2 and shows its colour half mixed with the
    // background. Painted a second time over the first, it would come out denser.
    const std::uint32_t seen = colourAt(0.5, 0.5);
    EXPECT_NE(seen, Seen::nothing);
    type("(entupd (entlast))\n");
    EXPECT_EQ(colourAt(0.5, 0.5), seen);
}

TEST_F(DrawnObjects, InABlockTakeTheirLookFromTheReference)
{
    inCommand([] {
        const ZrDbObjectId layer = newRecord<ZrDbLayerTable, ZrDbLayerTableRecord>(L"Green");
        ZrDbObjectPointer<ZrDbLayerTableRecord>(layer, ZrDb::kForWrite)
            ->setColor(ZrCmColor::fromIndex(greenIndex));
        const ZrDbObjectId block = newRecord<ZrDbBlockTable, ZrDbBlockTableRecord>(L"THREE");
        append(block, new ZrDbLine({0, 0, 0}, {4, 0, 0}), redIndex);
        append(block, new ZrDbLine({0, 1, 0}, {4, 1, 0}), byBlock);
        append(block, new ZrDbLine({0, 2, 0}, {4, 2, 0}), byLayer);
        auto* const reference = new ZrDbBlockReference({1, 1, 0}, block);
        draw(reference, blueIndex);
        // This comes after draw(), whose defaults would put the reference back on the current
        // layer.
        ZrDbObjectPointer<ZrDbEntity>(reference->objectId(), ZrDb::kForWrite)->setLayer(layer);
    });
    // The reference stands at (1,1), so the lines at y = 0, 1 and 2 appear at 1, 2 and 3: own
    // colour, colour of the reference, colour of the reference's layer.
    EXPECT_EQ(colourAt(3, 1), Seen::red);
    EXPECT_EQ(colourAt(3, 2), Seen::blue);
    EXPECT_EQ(colourAt(3, 3), Seen::green);
    EXPECT_EQ(colourAt(0.5, 1), Seen::nothing); // the block itself isn't part of the drawing
    // The pick hits the line at y = 2, yet the one at y = 1 must go too, as both belong to one
    // reference.
    type("ERASE 3,2 \n");
    EXPECT_EQ(colourAt(3, 1), Seen::nothing);
}

// Also of one within another, which lies on the layer of the line.
TEST_F(DrawnObjects, InABlockFollowTheLineweightOfItsLayerNotOfTheirOwn)
{
    // The line lies on BARK, and both references to TREE lie on RODS. The one at height 3 goes
    // into GROVE, which is inserted on BARK, so y = 1 shows a plain reference and y = 4 a nested
    // one.
    type("LWDISPLAY 1\n-LAYER M\nBARK\n\nLINE 1,1 9,1 \nCHPROP L \nLW BYBLOCK\n\n-BLOCK\nTREE\n0,0 L \n"
         "-LAYER M\nRODS\n\n-INSERT\nTREE\n0,3 1 1 0\n-BLOCK\nGROVE\n0,0 L \n-INSERT\nTREE\n0,0 1 1 0\n"
         "CLAYER BARK\n-INSERT\nGROVE\n0,0 1 1 0\n");
    // 0.03 above its middle a wide line still covers the spot, and a thin one doesn't.
    const auto areWide = [this] { return std::pair(colourAt(5, 1.03) != 0, colourAt(5, 4.03) != 0); };
    // The changes add up: RODS is still at 0 when BARK becomes wide, so the last case shows that
    // the layer of the line itself has no say.
    for (const auto& [change, wide] :
         {std::pair("LW 2 RODS", true), {"LW 0 RODS", false}, {"LW 2 BARK", false}}) {
        type(std::string("-LAYER ") + change + "\n\n");
        EXPECT_EQ(areWide(), std::pair(wide, wide)) << change;
        // Without this a line that had vanished would pass for a thin one.
        EXPECT_TRUE(isDrawnNear(5, 1) && isDrawnNear(5, 4)) << said();
    }
}

// A drawable that stands for a block reference: what is inside it learns what "by block" means.
TEST_F(DrawnObjects, TellWhatTheirBlockGivesThem)
{
    class Inside : public ZrGiDrawable
    {
    public:
        // The starting values differ from what is expected below, so a drawable that is never
        // reached fails the test.
        ZrDb::LineWeight weight = ZrDb::kWidth000;
        ZrDbObjectId material;
        short colour = 0;

    protected:
        unsigned subSetAttributes(ZrGiDrawableTraits* traits) override
        {
            traits->setColor(byBlock);
            return 0;
        }
        bool subWorldDraw(ZrGiWorldDraw* draw) override
        {
            weight = draw->context()->byBlockLineWeight();
            material = draw->context()->byBlockMaterialId();
            colour = draw->context()->effectiveColor().colorIndex();
            return true;
        }
    } inside;
    class Reference : public ZrGiDrawable
    {
    public:
        explicit Reference(ZrGiDrawable& inside) : m_inside(inside) {}

    protected:
        unsigned subSetAttributes(ZrGiDrawableTraits* traits) override
        {
            traits->setColor(greenIndex);
            traits->setLineWeight(ZrDb::kWidth050);
            // This flag makes the traits set above count as those of a block for what is drawn
            // inside. No material is set here, so that one has to come from the current layer.
            return ZrGiAttribute::Compound;
        }
        bool subWorldDraw(ZrGiWorldDraw* draw) override
        {
            draw->geometry().draw(&m_inside);
            return true;
        }

    private:
        ZrGiDrawable& m_inside;
    } reference(inside);
    ZrDbObjectId material;
    inCommand([&] {
        material = curDwg->materialDictionaryId(); // any object will do
        ZrDbObjectPointer<ZrDbLayerTableRecord>(curDwg->clayer(), ZrDb::kForWrite)->setMaterialId(material);
    });
    inCommand([&] { regenContext().draw(&reference); });
    EXPECT_EQ(inside.weight, ZrDb::kWidth050);
    EXPECT_EQ(inside.colour, greenIndex);
    EXPECT_EQ(inside.material, material);
}

// A copy that follows the pointer, for one: it stands in no drawing.
TEST_F(DrawnObjects, InALooseBlockTakeTheirLookFromTheReferenceToo)
{
    inCommand([] {
        const ZrDbObjectId block = newRecord<ZrDbBlockTable, ZrDbBlockTableRecord>(L"ONE");
        append(block, new ZrDbLine({0, 0, 0}, {4, 0, 0}), byBlock);
        // It is a local that never gets an id or an owner, so its look can be had from the object
        // itself and not by looking it up in the drawing.
        ZrDbBlockReference loose({1, 1, 0}, block);
        loose.setColorIndex(blueIndex);
        ZrGiContextImp({.mode = kFeedbackMode}).draw(&loose);
    });
    EXPECT_EQ(colourAt(3, 1), Seen::blue);
}

TEST_F(DrawnObjects, ArePointsThatDimensionsLeaveWhateverTheirLayerIs)
{
    inCommand([] {
        const ZrDbObjectId layer = newRecord<ZrDbLayerTable, ZrDbLayerTableRecord>(L"Defpoints");
        // The point and the line go onto the same layer, which is frozen afterwards. What differs
        // in the picture then comes from their kind alone.
        for (ZrDbEntity* const each : {static_cast<ZrDbEntity*>(new ZrDbPoint({3, 1, 0})),
                                       static_cast<ZrDbEntity*>(new ZrDbLine({5, 1, 0}, {9, 1, 0}))}) {
            draw(each);
            ZrDbObjectPointer<ZrDbEntity>(each->objectId(), ZrDb::kForWrite)->setLayer(layer);
        }
        ZrDbObjectPointer<ZrDbLayerTableRecord>(layer, ZrDb::kForWrite)->setIsFrozen(true);
    });
    type("REGEN\n");
    EXPECT_TRUE(isDrawnNear(3, 1));
    EXPECT_FALSE(isDrawnNear(7, 1));
}

TEST_F(DrawnObjects, AreHiddenWithTheLayerOfTheirReference)
{
    inCommand([] {
        const ZrDbObjectId layer = newRecord<ZrDbLayerTable, ZrDbLayerTableRecord>(L"Frozen");
        const ZrDbObjectId block = newRecord<ZrDbBlockTable, ZrDbBlockTableRecord>(L"ONE");
        // The line isn't on the layer that gets frozen, and has a colour of its own. It can vanish
        // only because its reference does.
        append(block, new ZrDbLine({0, 0, 0}, {4, 0, 0}), redIndex);
        auto* const reference = new ZrDbBlockReference({1, 1, 0}, block);
        draw(reference);
        ZrDbObjectPointer<ZrDbEntity>(reference->objectId(), ZrDb::kForWrite)->setLayer(layer);
    });
    EXPECT_EQ(colourAt(3, 1), Seen::red);
    inCommand([] { GetCurVP()->AddFrozenLayertoBitmap(1); }); // in this viewport alone
    type("REGEN\n");
    EXPECT_EQ(colourAt(3, 1), Seen::nothing);
    // The bitmap was added to this viewport by hand, so it is freed by hand too.
    inCommand([] { GetCurVP()->FreeFrozenLayerBitmap(); });
}

TEST_F(DrawnObjects, AreRoundWhereTheyAreBent)
{
    inCommand([] { draw(new ZrDbCircle({5, 4, 0}, ZrGeVector3d::kZAxis, 3)); });
    for (const double angle : {0.3, 1.9, 4.0}) {
        const double x = std::cos(angle), y = std::sin(angle);
        EXPECT_TRUE(colourAt(5 + 3 * x, 4 + 3 * y)) << angle;
        // A circle of 12 chords would come as near as 3 * cos(15°) = 2.898 to the centre, so this
        // spot would tell.
        EXPECT_FALSE(colourAt(5 + 2.9 * x, 4 + 2.9 * y)) << angle;
    }
}

// Two segments of width 1 that meet in a corner, the second one bent back by half a turn.
TEST_F(DrawnObjects, HaveWidth)
{
    inCommand([] {
        auto* const path = new ZrDbPolyline;
        path->addVertexAt(0, {1, 2});
        // A bulge of 1 makes a half circle about (6,4) with radius 2. Half the width to either
        // side covers 1.5 to 2.5 from that centre, which is x = 7.5 to 8.5 at y = 4.
        path->addVertexAt(1, {6, 2}, 1);
        path->addVertexAt(2, {6, 6});
        path->setConstantWidth(1);
        draw(path);
    });
    EXPECT_TRUE(colourAt(3, 2.4));
    EXPECT_FALSE(colourAt(3, 2.6));
    EXPECT_TRUE(colourAt(8.4, 4));
    EXPECT_TRUE(colourAt(7.6, 4));
    EXPECT_FALSE(colourAt(7.4, 4));
    set(L"FILLMODE", 0);
    type("REGEN\n");
    // Without fill the inside is empty and the edge at y = 2.5 remains.
    EXPECT_FALSE(colourAt(3, 2.2));
    EXPECT_TRUE(colourAt(3, 2.5));
    int crossings = 0; // of the pieces that the bend is made of
    // The 1000 or so probes follow the middle of the bend. More than 10 hits mean that borders
    // between pieces are drawn; 500 would mean that the bend is filled.
    for (double angle = -1; angle < 1; angle += 0.002)
        crossings += colourAt(6 + 2 * std::cos(angle), 4 + 2 * std::sin(angle)) != Seen::nothing;
    EXPECT_GT(crossings, 10);
    EXPECT_LT(crossings, 500);
}

TEST_F(DrawnObjects, AreThinWithoutAWidth)
{
    type("PLINE\n1,1\n5,1\n5,4\nC\n");
    EXPECT_TRUE(colourAt(3, 1));
    EXPECT_FALSE(colourAt(3, 1.1));
    // The width grows from 0 at x = 1 to 2 at x = 5. At 4.5 half of it is 0.875 and covers y =
    // 6.5; at 1.5 it is 0.125 and doesn't.
    type("PLINE\n1,6\nW\n0\n2\n5,6\n\n");
    EXPECT_TRUE(colourAt(4.5, 6.5));
    EXPECT_FALSE(colourAt(1.5, 6.5));
    EXPECT_TRUE(isDrawnNear(1.02, 6)) << "up to its tip";
    // The first segment ends with width 0, and the arc goes on with that. It leaves (1,4) upwards,
    // so it is a half circle about (3,4) with its top at (3,6).
    type("ERASE ALL \nPLINE 1,1 W 1 0 1,4 A 5,4 \n"); // the arc has none
    EXPECT_TRUE(isDrawnNear(3, 6));
    EXPECT_FALSE(colourAt(3, 5.8));
}

// The line runs upwards at 45 degrees: a dash ends as far along on either side of it.
TEST_F(DrawnObjects, HaveDashesWithRightAngles)
{
    type("LINETYPE Load DASHED\n\n\nCELTYPE DASHED\nPLINE 0,4 W 1 1 4,0 8,4 12,0 \n");
    const double along = std::sqrt(0.5);
    int unlike = 0;
    // Starts 0.6 along and stops before the end at about 5.66, because the corners are cut
    // slantwise there and both sides differ anyway.
    for (double way = 0.6; way < 5; way += 0.05) {
        const auto isDrawn = [&](double side) {
            // A spot 0.4 to one side of the middle line, just inside the half width of 0.5.
            return colourAt(4 + (way - side) * along, (way + side) * along) != Seen::nothing;
        };
        unlike += isDrawn(0.4) != isDrawn(-0.4);
    }
    // Some of the 88 or so probes may fall right on the end of a dash, where a single pixel
    // decides.
    EXPECT_LT(unlike, 5);
}

TEST_F(DrawnObjects, RunFromColourToColourWhateverTextsReachOutOfThem)
{
    std::uint32_t before = 0;
    // The text starts at x = 2, one unit left of the square. If it stretched the range of the
    // gradient, the colour in the far corner would shift between the two rounds.
    for (const char* const text : {"", "TEXT 2,4 0.8 0\nreaching out\n\n"}) {
        type("ERASE ALL \nPLINE 3,2 8,2 8,7 3,7 C\n" + std::string(text) + "-HATCH P G\n\n30\nY\n6,6 \n");
        const std::uint32_t now = colourAt(7.9, 6.9);
        EXPECT_TRUE(now);
        // In the first round there is nothing to compare with, and before is still 0.
        EXPECT_TRUE(!before || now == before) << std::hex << before << ' ' << now;
        before = now;
    }
}

TEST_F(DrawnObjects, ShowTheTextsOfAGridInEachPlace)
{
    // Two rows 4 apart and three columns 3 apart from (1,1): the last place is (7,5), and (10,5)
    // would be a fourth column.
    type("ATTDEF\n\nT\n\nI\n0,0\n1\n0\n-BLOCK\nB\n0,0\nALL\n\nMINSERT\nB\n1,1\n1\n1\n0\n2\n3\n4\n3\nI\n");
    const auto isLetterAt = [&](double x, double y) { // its stroke stands somewhere in it
        for (double along = 0; along < 1; along += 0.02)
            if (isDrawnNear(x + along, y + 0.5))
                return true;
        return false;
    };
    EXPECT_TRUE(isLetterAt(1, 1));
    EXPECT_TRUE(isLetterAt(7, 5));
    EXPECT_FALSE(isLetterAt(10, 5));
}

TEST_F(DrawnObjects, WithThicknessHaveFewLinesWhereTheyBend)
{
    // The circle stands upright, and its thickness of -3 runs along the world's y from 0 to 3.
    // From above it is a box from x = 2 to 6, with lines where the bend is divided.
    type("UCS X 90\nCIRCLE 4,0 2\nCHPROP L \nT -3\n\nUCS W\n"); // seen from the side
    int lines = 0;
    bool isOnLine = false;
    for (double x = 1.5; x < 6.5; x += 0.01) {
        // Counts the steps from empty onto a line, so neighbouring probes that hit the same line
        // count once.
        const bool wasOnLine = std::exchange(isOnLine, isDrawnNear(x, 1.5));
        lines += isOnLine && !wasOnLine;
    }
    EXPECT_GE(lines, 5);
    EXPECT_LE(lines, 16);
}

// Each thread draws into a viewport of its own, and gets what it would get alone.
TEST_F(DrawnObjects, OfNestedBlocksAreDrawnByTwoThreadsAtOnce)
{
    struct Taken : Output {
        std::vector<ZrGePoint3d> ends;
        void line(const glineseg& piece) override
        {
            // The end raised by the thickness is kept as well, so a thickness that leaks from one
            // object or thread to another changes the result.
            ends.insert(ends.end(), {piece.from, piece.to, piece.to + thicknessInForce()});
        }
        void face(const std::vector<ZrGePoint3d>&) override {}
    };
    type("-VPORTS 2 V\nZOOM 2,2 3,3\n"); // there circles need more pieces
    inCommand([] {
        const ZrDbObjectId inner = newRecord<ZrDbBlockTable, ZrDbBlockTableRecord>(L"INNER");
        auto* const wall = new ZrDbLine({0, 0, 0}, {1, 0, 0});
        wall->setThickness(2);
        append(inner, wall, byBlock);
        append(inner, new ZrDbCircle({0, 1, 0}, ZrGeVector3d::kZAxis, 1), byLayer);
        const ZrDbObjectId outer = newRecord<ZrDbBlockTable, ZrDbBlockTableRecord>(L"OUTER");
        for (const double x : {0., 4., 8.})
            append(outer, new ZrDbBlockReference({x, 0, 0}, inner), byBlock);
        const auto drawnIn = [&](ZrViewport* viewport) {
            Taken taken;
            // Two threads do this at once, so the override must hold for its own thread and end
            // with this scope.
            const OverrideCurrentVp current(viewport);
            ZrDbBlockReference house({1, 1, 0}, outer);
            house.setRotation(1);
            ZrGiContextImp({.output = &taken, .viewport = viewport}).draw(&house);
            return taken.ends;
        };
        const std::vector<ZrViewport*> viewports = allViewports();
        // Both are drawn before the second thread starts and serve as the measure for what
        // follows.
        const std::vector<ZrGePoint3d> alone[] = {drawnIn(viewports[0]), drawnIn(viewports[1])};
        // If both viewports gave the same pieces, a thread that drew for the wrong one would go
        // unnoticed.
        EXPECT_NE(alone[0].size(), alone[1].size());
        const auto countStrange = [&](std::size_t i) {
            int strange = 0;
            // Points are compared exactly: the same drawing for the same viewport has no reason to
            // differ even in the last digit.
            for (int drawings = 0; drawings < 200; ++drawings)
                strange += drawnIn(viewports[i]) != alone[i];
            return strange;
        };
        // The other thread just counts. The results are checked on this one, and get() waits for
        // it before the viewports go out of use here.
        std::future<int> beside = std::async(std::launch::async, countStrange, 1);
        EXPECT_EQ(countStrange(0), 0);
        EXPECT_EQ(beside.get(), 0);
    });
}

// Polygons of maps: the border is the object's own color, whatever fills it.
TEST_F(DrawnObjects, HaveABorderOverTheirFillIfTheyCameWithOne)
{
    inCommand([] {
        auto* const area = new ZrDbHatch;
        ZrDbHatchLoop outline;
        outline.points = {{2, 2}, {8, 2}, {8, 6}, {2, 6}};
        area->impHatch()->loops.push_back(outline);
        // With both ends blue the gradient is one flat colour, so red can come from nothing but
        // the border.
        const ZrCmColor both[] = {ZrCmColor::fromIndex(blueIndex), ZrCmColor::fromIndex(blueIndex)};
        const float values[] = {0, 1};
        area->setHatchObjectType(ZrDbHatch::kGradientObject);
        area->setGradientColors(2, both, values);
        area->impHatch()->hasBorder = true;
        draw(area, redIndex);
        // Set after draw(), whose defaults would replace it.
        ZrDbObjectPointer<ZrDbEntity>(area->objectId(), ZrDb::kForWrite)->setLineWeight(ZrDb::kWidth200);
    });
    // Moving by nothing draws the hatch anew through another command, and the border must still
    // lie on top.
    for (const char* const change : {"LWDISPLAY 1\n", "MOVE ALL  0,0 0,0\n"}) {
        type(change);
        EXPECT_EQ(colourAt(5, 4), Seen::blue);
        // The border is centred on y = 2, so it covers 0.02 inside the fill and 0.02 outside.
        EXPECT_EQ(colourAt(5, 2.02), Seen::red) << "over the fill, too";
        EXPECT_EQ(colourAt(5, 1.98), Seen::red);
    }
    // The border is a line and not part of the fill, so it stays when fills are off.
    type("FILLMODE 0\nREGEN\n");
    EXPECT_EQ(colourAt(5, 4), Seen::nothing);
    EXPECT_EQ(colourAt(5, 2), Seen::red);
}
