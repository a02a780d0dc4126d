/*
 * Tests the dragging of new and existing entities and the questions asked meanwhile. A jig's
 * sampler requests a value and update puts it into the entity, again and again until an answer
 * ends drag. Most tests start the drag inside a command, which waits while the test moves the
 * pointer and types, and look at the results afterwards. The jigs here don't delete their line:
 * append hands it to the drawing, otherwise the test deletes it.
 */
#include "support/Drafting.h"
#include "support/lines.h"

#include "database/ZrDbDimData.h"
#include "dragging/ZrDynamicDimManager.h"
#include "input/ZrEdDynamicDimensionUpdateQuery.h"
#include "input/ZrEdJigInputHelper.h"
#include "input/ZrEdOsnapDisabler.h"
#include "input/ZrEdSelectionSetJig.h"
#include "modules/prompts/ZrEdJigPrompts.h"
#include "requests/request_bits.h"
#include "requests/upacket.h"

namespace
{

// A level line, by its length.
class LengthJig : public ZrEdJig
{
public:
    DragStatus sampler() override
    {
        // Controls and keywords hold for one request and are cleared by it, so they are set anew
        // at every sample and before the value is acquired.
        setUserInputControls(NotNegative | NotZero);
        setKeywordList(L"Short _ Short");
        // Measured from the line's own start, so that 5 puts its end at 6,1.
        return acquireDist(length, ZrGePoint3d(1, 1, 0));
    }
    bool update() override { return line->setEndPoint({1 + length, 1, 0}) == Zorv::eOk; }
    ZrDbEntity* entity() const override { return line; }

    ZrDbLine* line = new ZrDbLine({1, 1, 0}, {1, 1, 0});
    double length = 0;
};

// Shows its length from the second move on.
class SizedJig : public LengthJig
{
public:
    DragStatus sampler() override
    {
        // There may be no manager, and then the last count stays.
        if (const ZrDynamicDimManager* const manager = curDynDimMgr())
            shown = manager->dimData().length();
        return LengthJig::sampler();
    }
    // The array points to a member, so it is valid as long as the jig lives.
    ZrArray<ZrDbDimData*>* dimData(double) override { return &sizes; }

    ZrDbDimData size;
    ZrArray<ZrDbDimData*> sizes;
    int shown = 0;
};

// Adds a size to a jig that is already being dragged.
class SizesCome : public ZrEdDynamicDimensionUpdateQuery
{
    bool dimDataUpdated(ZrEdJig*& jig) override
    {
        // Holds just for a SizedJig, though the extension is registered for ZrEdJig itself. No
        // other jig may be dragged while it is there.
        auto& sized = static_cast<SizedJig&>(*jig);
        // True tells that the sizes have changed, so it is given once, when the size is added.
        if (!sized.sizes.isEmpty())
            return false;
        sized.sizes.append(&sized.size);
        return true;
    }
};

class Jigs : public Drafting
{
};

} // namespace

TEST_F(Jigs, DragOneEntityUntilItIsRight)
{
    int status = 99;
    ZrDbObjectId id;
    double shown = 0;
    inCommand([&] {
        LengthJig jig;
        jig.setDispPrompt(L"Length: ");
        status = jig.drag();
        shown = jig.length;
        if (status == ZrEdJig::Normal)
            id = jig.append();
        else
            delete jig.line;
    });
    EXPECT_NE(prompt().find("Length: "), std::string::npos);
    move({500, 500});
    // The negative length is refused and asked for again; 5 is the answer that ends the drag.
    type("-2\n5\n");
    EXPECT_EQ(status, ZrEdJig::Normal);
    EXPECT_EQ(shown, 5);
    EXPECT_FALSE(id.isNull());
    EXPECT_EQ(linesOf(database()), (Lines{{{1, 1}, {6, 1}}}));

    inCommand([&] {
        LengthJig jig;
        status = jig.drag();
        delete jig.line;
    });
    // The capital of Short is enough to choose it, and it is the first in the list.
    type("s\n");
    EXPECT_EQ(status, ZrEdJig::FirstKeyword);
}

TEST_F(Jigs, RememberWhatTheNextRequestAccepts)
{
    inCommand([] {
        ZrEdJig jig;
        EXPECT_EQ(jig.keywordList(), nullptr);
        EXPECT_EQ(jig.dispPrompt(), nullptr);
        jig.setKeywordList(L"Yes No");
        // Any bits come back as they were set, even those that mean nothing together, and 0 clears
        // them.
        for (const int controls : {0x802, 0x8000, 0x1001ffff, 0}) {
            jig.setUserInputControls(controls);
            EXPECT_EQ(jig.userInputControls(), static_cast<unsigned>(controls));
        }
        upacket& packet = *zredGetJigInputData(jig).packet;
        // The controls were set to 0 last, yet the keyword list still has its own bit in the
        // packet.
        EXPECT_TRUE(packet.controlBits & InputControl::MatchKeywords);
        jig.setSpecialCursorType(5);
        EXPECT_EQ(jig.specialCursorType(), 5);
        // The packet counts cursors one higher than the jig does. Numbers outside the range, such
        // as 6 and -1, come back as no special cursor.
        EXPECT_EQ(packet.dragKind, 6);
        for (const int none : {6, -1}) {
            jig.setSpecialCursorType(none);
            EXPECT_EQ(jig.specialCursorType(), ZrEdJig::NoSpecialCursor);
        }
        ZrString text;
        // Nothing is typed in this test: outside a drag the request returns at once.
        EXPECT_EQ(jig.acquireString(text), ZrEdJig::Normal);
        EXPECT_EQ(packet.controlBits, 0U) << "each request starts afresh";
    });
}

TEST_F(Jigs, KeepTheLookThatTheirEntityHas)
{
    set(L"DYNMODE", 3);
    type("CECOLOR 3\n");
    const auto colourAfterDrag = [&](short colour) {
        short after = 0;
        inCommand([&] {
            SizedJig jig;
            jig.line->setColorIndex(colour);
            jig.drag();
            // Read before the line is deleted, and after the drag, which may have given it the
            // current colour.
            after = jig.line->colorIndex();
            delete jig.line;
        });
        type("5\n");
        return after;
    };
    constexpr short byLayer = 256, none = 257;
    // A colour of its own stays. By layer and none are no choice of the entity, so the current
    // colour 3 takes their place.
    EXPECT_EQ(colourAfterDrag(1), 1);
    EXPECT_EQ(colourAfterDrag(byLayer), 3);
    EXPECT_EQ(colourAfterDrag(none), 3);
    set(L"DYNMODE", 0);
}

TEST_F(Jigs, MayShowOtherSizesThanAtFirst)
{
    set(L"DYNMODE", 3);
    SizesCome extension;
    // The description keeps a pointer to a local, so it has to be taken off again before the test
    // ends.
    ZrEdJig::desc()->addX(ZrEdDynamicDimensionUpdateQuery::desc(), &extension);
    int shown = -1;
    inCommand([&] {
        SizedJig jig;
        jig.drag();
        shown = jig.shown;
        delete jig.line;
    });
    move({500, 500});
    // The size is added after a sample was taken, so the manager can count it at a later one; one
    // move wouldn't do.
    move({600, 500});
    type("5\n");
    EXPECT_EQ(shown, 1);
    ZrEdJig::desc()->delX(ZrEdDynamicDimensionUpdateQuery::desc());
    set(L"DYNMODE", 0);
}

// Asks for the start of its line, then for its length, then for a text.
TEST_F(Jigs, AskSeveralQuestionsOneAfterTheOther)
{
    class Asking : public LengthJig
    {
    public:
        DragStatus sampler() override
        {
            // Made anew for every sample. Just one question is asked in each, chosen by asked, and
            // its result stays in the jig after the drag.
            ZrEdJigPrompts prompts(this);
            if (asked == 0)
                prompts.acquirePoint({L"Start [Origin]", L"O"}, start);
            else if (asked == 1)
                prompts.acquireDistance(size, far);
            else
                prompts.acquireString({L"Name"}, name);
            return prompts.dragStatus();
        }
        int asked = 0;
        ZrEdPromptPointResult start;
        ZrEdJigPromptDistanceOptions size{L"Length"};
        ZrEdPromptDoubleResult far;
        ZrEdPromptResult name;
    } jig;
    jig.size.setDefaultValue(7);
    jig.size.setUseDefaultValue(true);
    const auto ask = [&](const char* answer) {
        inCommand([&] { jig.drag(); });
        type(answer);
    };
    ask("3,4\n");
    EXPECT_EQ(jig.start.value(), ZrGePoint3d(3, 4, 0));
    // A keyword is an answer too: the status tells so, and the text is the keyword's short name.
    ask("o\n");
    EXPECT_EQ(jig.start.status(), Zorv::eKeyword);
    EXPECT_EQ(jig.start.resultString(), L"O");
    jig.asked = 1;
    // The default of 7 is taken on Enter, which has to be let through first.
    jig.size.setUserInputControls(ZrEdJig::AcceptsEnter);
    ask("\n");
    EXPECT_EQ(jig.far.value(), 7);
    ask("2.5\n");
    EXPECT_EQ(jig.far.value(), 2.5);
    inCommand([&] { jig.drag(); });
    cancel();
    EXPECT_EQ(jig.far.status(), Zorv::eCancel);
    delete jig.line;
}

TEST_F(Jigs, DragObjectsThatExist)
{
    type("LINE 1,1 3,1 \nLINE 1,2 3,2 \n");
    ZrDbObjectIdArray lines;
    for (ZrDbStub* each = zrdbSpaceOf(database()->modelSpaceId())->first(true); each;
         each = ZrDbSpace::next(each, true))
        lines.append(each);
    struct Mover : ZrEdSelectionSetJig {
        DragStatus sampler(ZrGePoint3d& sample) override
        {
            const DragStatus status = acquirePoint(point);
            sample = point;
            return status;
        }
        DragStatus updateEntity(ZrDbEntity* copy, int index) override
        {
            // The indices of two lines are 0 and 1, so the sum is above zero just when the second
            // copy was updated too.
            moved += index;
            copy->transformBy(ZrGeMatrix3d::translation(point.asVector()));
            // Just the copies are moved, so the lines in the drawing are found in their old places
            // at the end.
            return ZrEdJig::Unchanged;
        }
        ZrGePoint3d point;
        int moved = 0;
    };
    int status = 99, none = 99, moved = 0;
    ZrGePoint3d end;
    inCommand([&] {
        // Object snap is off as long as this lives and comes back when the command ends.
        const ZrEdOsnapDisabler freely;
        Mover jig;
        EXPECT_EQ(variable<int>(L"OSMODE"), 0);
        // Without objects there is nothing to drag, so this returns before any input is asked for.
        none = jig.drag({});
        status = jig.drag(lines);
        moved = jig.moved;
        end = jig.point;
        EXPECT_EQ(jig.dragSet(), lines);
    });
    move({300, 300});
    move({400, 200});
    type("5,6\n");
    EXPECT_EQ(none, ZrEdJig::Cancelled);
    EXPECT_EQ(status, ZrEdJig::Normal);
    EXPECT_EQ(end, ZrGePoint3d(5, 6, 0));
    EXPECT_GT(moved, 0);
    EXPECT_EQ(linesOf(database()), (Lines{{{1, 1}, {3, 1}}, {{1, 2}, {3, 2}}}));
    EXPECT_NE(variable<int>(L"OSMODE"), 0);
}
