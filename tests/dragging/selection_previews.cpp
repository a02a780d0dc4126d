/*
 * Checks the previews that show what a command would do to the objects under the pointer, in a
 * window or on a fence. Two hooks hand the previewed entities to note(), which writes them into
 * the shared list seen; shown() takes that list and leaves it empty. So a check sees what has come
 * since the last call, and a call whose result is dropped clears the list for the next step.
 */
#include "selection/ZrSelectionPreview.h"
#include "support/CurveDrafting.h"

#include "application/current_drawing.h"
#include "database/classic_names.h"
#include "database/open_objects.h"
#include "host/application.h"
#include "pal/messages.h"
#include "scripting/entity_picks.h"
#include "scripting/selection_request.h"
#include "scripting/selection_sets.h"
#include "selection/ZrEntitySelector.h"
#include "window/ZrApViewImp.h"

#include <cmath>
#include <set>

namespace
{
using Automation = ZrCommandPreviewTestAutomation;
std::vector<std::string> seen;

void note(ZrDbEntity* entity, int)
{
    // A line becomes its two x values times ten, rounded: from x 1 to x 5 gives "10-50". An entity
    // that is no line leaves an empty text, which still counts as an entry.
    std::ostringstream text;
    if (const auto* line = ZrDbLine::cast(entity))
        text << std::lround(line->startPoint().x * 10) << '-' << std::lround(line->endPoint().x * 10);
    seen.push_back(text.str());
}

class SelectionPreviews : public CurveDrafting
{
protected:
    void SetUp() override
    {
        CurveDrafting::SetUp();
        newDrawing();
        type("ZOOM C 5,5 12\nLINE 1,3 9,3 \nLINE 1,6 9,6 \n");
        Automation::HookDumpSelectionEntityFunc(note);
        Automation::HookDumpPreviewEntityFunc(note);
        // Drops what the hooks may have heard since they were set, so that the tests start with an
        // empty list.
        shown();
    }
    void TearDown() override
    {
        // The hooks go before the base tears down, so that they don't outlast the test that wants
        // them.
        Automation::HookDumpSelectionEntityFunc(nullptr);
        Automation::HookDumpPreviewEntityFunc(nullptr);
        CurveDrafting::TearDown();
    }
    static std::multiset<std::string> shown()
    {
        // The multiset forgets the order in which entities came but keeps duplicates, so two equal
        // halves count as two.
        const std::vector<std::string> all = std::exchange(seen, {});
        return {all.begin(), all.end()};
    }
};
using Shown = std::multiset<std::string>;

// A command of a module that would halve lines.
class Halves : public ZrCommandSelectionPreview
{
public:
    int started = 0, ended = 0;

private:
    void startPreview() override
    {
        ++started;
        // Read first and then written back, so that the options not touched here stay as they
        // were.
        ZrSelectionPreviewOptions options;
        EXPECT_EQ(getPreviewOptions(options), Zorv::eOk);
        options.setPreviewStyle({ZrEdDragStyle::Deleted, ZrEdDragStyle::Normal});
        setPreviewOptions(options);
    }
    void endPreview() override { ++ended; }
    bool processSelection(const zds_name& set) override
    {
        int count = 0;
        zredSSLength(&set, &count);
        for (int i = 0; i < count; ++i) {
            zds_name name;
            zredSSName(&set, i, &name);
            ZrDbObjectId id;
            zrdbGetObjectId(id, name);
            ZrDbEntity* entity = nullptr;
            // Opened through the preview's own openEntity, not straight from the database: the
            // change below shows in the preview, while the drawing keeps its lines. Each one
            // opened is closed again in the same round.
            EXPECT_EQ(openEntity(entity, id, ZrDb::kForWrite), Zorv::eOk);
            EXPECT_EQ(originalEntityId(entity), id);
            auto* const line = ZrDbLine::cast(entity);
            // The start stays and the end comes to the middle: from 1 to 9 gives 1 + 8 / 2 = 5.
            line->setEndPoint(line->startPoint() + (line->endPoint() - line->startPoint()) / 2);
            closeEntity(entity);
        }
        return true;
    }
};
} // namespace

TEST_F(SelectionPreviews, ShowWhatACommandOfAModuleWouldDo)
{
    Halves preview;
    ZrDbEntity* none = nullptr;
    // Outside a selection there is nothing to update, and a null id opens nothing.
    EXPECT_EQ(preview.updatePreview(), Zorv::eNotApplicable);
    EXPECT_EQ(preview.openEntity(none, {}), Zorv::eNullId);
    const auto select = [&] {
        // inCommand comes back while the selection still waits for input. The preview therefore
        // lives outside, and its counts are read after cancel().
        inCommand([&] {
            SSet set;
            ZrEntitySelector().MakeSelectionSet(set, 0, RejectBit::ForEditing, {}, &preview);
        });
    };
    select();
    moveTo(5, 4);
    const Imvel::Image before = picture();
    EXPECT_EQ(shown(), Shown{});
    moveTo(4, 3);
    EXPECT_EQ(shown(), Shown{"10-50"});
    EXPECT_NE(picture(), before);
    moveTo(4.2, 3);
    EXPECT_EQ(shown(), Shown{}) << "the same object";
    moveTo(5, 4);
    EXPECT_EQ(picture(), before);
    // The click hits nothing and so starts a window; its other corner at 9.5,2 encloses both
    // lines, and both are halved.
    clickAt(0.5, 7);
    moveTo(9.5, 2);
    wait(150);
    EXPECT_EQ(shown(), (Shown{"10-50", "10-50"}));
    cancel();
    EXPECT_GT(preview.started, 1);
    EXPECT_EQ(preview.started, preview.ended);
    // The previews opened lines for writing, yet the drawing still has them whole.
    EXPECT_EQ(drawn(), "line 1,3 9,3\nline 1,6 9,6\n");

    set(L"COMMANDPREVIEW", 0);
    select();
    moveTo(4, 3);
    EXPECT_EQ(shown(), Shown{});
    cancel();
    set(L"COMMANDPREVIEW", 1);
    {
        // Holds for this block alone.
        const WithoutSelectionPreviews quiet;
        select();
        moveTo(4, 6);
        EXPECT_EQ(shown(), Shown{});
        cancel();
    }
}

TEST_F(SelectionPreviews, ComeWithTheRequestsOfPrograms)
{
    Halves preview;
    zds_name name{};
    double point[3] = {};
    const std::function<int()> requests[] = {
        [&] { return zredSSGet(nullptr, nullptr, nullptr, nullptr, &name, &preview); },
        [&] { return zredEntSel(nullptr, &name, point, &preview); }};
    for (const auto& request : requests) {
        int status = 0;
        // The request ends with the cancel() below, so its status can be checked only after that.
        inCommand([&] { status = request(); });
        moveTo(4, 3);
        EXPECT_EQ(shown(), Shown{"10-50"});
        cancel();
        EXPECT_EQ(status, ListStatus::Cancelled);
    }
}

TEST_F(SelectionPreviews, EndWhereThePointerLeavesTheDrawing)
{
    const auto leave = [this] {
        inApplication([] { ZrApViewImp::getImp(curView())->OnMouseLeave(); });
        return picture();
    };
    type("LINE 4,1 4,8 \nLINE 6,1 6,8 \nTRIM\n\n");
    moveTo(5, 3);
    // The order counts: the picture with the preview is taken before the pointer leaves.
    const Imvel::Image preview = picture(), without = leave();
    EXPECT_NE(without, preview);
    moveTo(5, 3);
    EXPECT_EQ(picture(), preview);
    cancel();
    EXPECT_EQ(leave(), without);
}

TEST_F(SelectionPreviews, OfCommandsFollowPointerAndFence)
{
    // The lines at x 4 and 6 cut the one from 1 to 9. Picked between them, it loses that part and
    // leaves 1 to 4 and 6 to 9.
    type("LINE 4,1 4,8 \nLINE 6,1 6,8 \nTRIM\n\n");
    // Kept as a pixel, so that the pointer stays put while the wheel changes the view below it.
    const Pixel beside = pixelAt(5, 3.1);
    move(beside);
    EXPECT_EQ(shown(), Shown{}) << "beside the line";
    wheel(beside, -1);
    wheel(beside, -1);
    wait(10);
    EXPECT_EQ(shown(), (Shown{"10-40", "60-90"})) << "which the wheel has brought near";
    type("'ZOOM P\n");
    moveTo(5, 3);
    EXPECT_EQ(shown(), (Shown{"10-40", "60-90"}));
    host().driver().hold(zr::Key::Shift); // now it would be extended, and there is nothing to extend to
    wait(10);
    const Imvel::Image withShift = picture();
    host().driver().release(zr::Key::Shift);
    wait(10);
    EXPECT_NE(picture(), withShift);
    shown();
    // The fence runs up at x 3, left of the cut at 4, so both lines lose their part from 1 to 4
    // and keep 4 to 9.
    type("F\n3,2\n");
    moveTo(3, 7); // over both
    wait(150);
    EXPECT_EQ(shown(), (Shown{"40-90", "40-90"}));
    cancel();
    type("PLINE 1,8 9,8 9,9 \nFILLET R 0.5 \nFILLET P ");
    moveTo(8.9, 8.6);
    EXPECT_EQ(shown(), Shown{}) << "beside it";
    moveTo(5, 8);
    EXPECT_EQ(shown(), Shown{""}) << "the whole of it";
    cancel();
    type("BREAK\n3,3\n");
    shown();
    // The pointer is half a unit off the line; the second break point is taken at x 5 on it, which
    // leaves 1 to 3 and 5 to 9.
    moveTo(5, 3.5);
    EXPECT_EQ(shown(), (Shown{"10-30", "50-90"}));
    cancel();
}
