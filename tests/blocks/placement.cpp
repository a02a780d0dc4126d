// Where blocks go by themselves: other points than their base, along other objects, and where an engine
// proposes.
#include "support/CurveDrafting.h"

#include "blocks/ZrDragPlaceService.h"
#include "blocks/ZrPlaceService.h"
#include "database/block_insertion_points.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "geometry/matrices.h"
#include "runtime/registry.h"
#include "runtime/ZrRxDictionary.h"

namespace
{
constexpr int control = 17;

class Placing : public CurveDrafting
{
protected:
    // Block A is a line from 0,0 to 2,0 with its base at the start, so the first point of a drawn
    // line tells where the base went.
    void SetUp() override
    {
        CurveDrafting::SetUp();
        newDrawing();
        type("LINE\n0,0\n2,0\n\n-BLOCK\nA\n0,0\nL\n\n");
    }
    // Exploding turns references into plain lines, so the answer holds their real ends. Erasing
    // afterwards empties the space for the next case, while the definition of A stays for further
    // insertions.
    std::string placed()
    {
        type("EXPLODE\nALL\n\n");
        const std::string lines = drawn();
        type("ERASE\nALL\n\n");
        return lines;
    }
};

// The end of the line, and its middle, which turns the block.
struct EndAndMiddle : ZrDbBlockInsertionPoints {
    // The two arrays run side by side: each point needs a direction at the same index. The end
    // gets a zero vector and leaves the block unturned, the middle gets the x axis as the
    // direction to lay along an object.
    Zorv::ErrorStatus getInsertionPoints(const ZrDbBlockTableRecord&, ZrArray<ZrGePoint3d>& points,
                                         ZrArray<ZrGeVector3d>& directions) override
    {
        points.append({2, 0, 0});
        directions.append({});
        points.append({1, 0, 0});
        directions.append({1, 0, 0});
        return Zorv::eOk;
    }
};

// Always the same place, two units above the pointer.
struct Engine : ZrPlaceService {
    struct Answer : ZrPlacePrediction {
        bool hasProposal() const override { return true; }
        bool applyToEntity(ZrDbEntity& entity) override
        {
            return entity.transformBy(ZrGeMatrix3d::translation({0, 2, 0})) == Zorv::eOk;
        }
        // Kept instead of called, so that the test itself chooses when the answer is ready.
        void registerReadyCallback(Callback callback) override { ready = std::move(callback); }
        void scheduleCallback(int, Callback) override {}
        void setApplied(bool) override {}
        Callback ready;
    };

    void beginPlace(const wchar_t* name) override { log += std::wstring(name) + L" "; }
    // Each request replaces the last answer. The test shares ownership with the caller, so it can
    // still reach the newest one.
    std::shared_ptr<ZrPlacePrediction> requestPrediction(const ZrGePoint3d&, const ZrDbEntity&) override
    {
        return answer = std::make_shared<Answer>();
    }
    void endPlace() override { log += L"end"; }

    std::wstring log;
    std::shared_ptr<Answer> answer;
};
} // namespace

TEST_F(Placing, ControlTakesTheNextPointOfTheBlock)
{
    EndAndMiddle points;
    ZrDbBlockInsertionPoints::add(&points);
    // With one press the end at 2,0 lands on 5,5, so the line starts at 3,5. Two presses put the
    // middle there, and the third comes round to the base again.
    const struct {
        int presses;
        const char* drawn;
    } cases[] = {{0, "line 5,5 7,5\n"}, {1, "line 3,5 5,5\n"}, {2, "line 4,5 6,5\n"}, {3, "line 5,5 7,5\n"}};
    for (const auto& [presses, drawn] : cases) {
        type("-INSERT\nA\n");
        for (int i = 0; i < presses; ++i)
            key(control);
        type("5,5\n\n\n\n");
        EXPECT_EQ(placed(), drawn) << presses;
    }

    type("LINE\n8,0\n8,6\n\n-INSERT\nA\n");
    moveTo(5, 5);
    const Imvel::Image atBase = picture();
    key(control);
    EXPECT_NE(picture(), atBase); // at once
    key(control);
    clickAt(8, 0);
    type("\n\n\n");
    // The middle lies on 8,0 and its direction follows the upright line, so the block reaches one
    // unit to either side, from 8,-1 to 8,1.
    EXPECT_EQ(placed(), "line 8,0 8,6\nline 8,-1 8,1\n"); // along what it was put on
}

TEST_F(Placing, StandsWhereTheEngineProposes)
{
    Engine engine;
    auto& services = *zr::registered<ZrRxDictionary>(L"ServiceDictionary");
    services.atPut(L"PLACESERVICE", &engine);
    set(L"PLACEMENTMODE", 1);
    set(L"RIBBONINSERT", 1);
    const int snaps = variable<int>(L"OSMODE");

    type("SNAP\n1\n-INSERT\nA\n");
    moveTo(5, 3);
    ASSERT_TRUE(engine.answer);
    EXPECT_FALSE(engine.answer->ready(*engine.answer)); // it would flicker
    wait(110);
    EXPECT_TRUE(engine.answer->ready(*engine.answer));
    moveTo(5, 3);
    EXPECT_NE(variable<int>(L"OSMODE"), snaps); // the proposal counts
    clickAt(5, 3);
    type("\n\n\n");
    // The click was at 5,3, and the proposal lifts it by two to 5,5.
    EXPECT_EQ(placed(), "line 5,5 7,5\n");
    EXPECT_EQ(variable<int>(L"OSMODE"), snaps);
    EXPECT_EQ(engine.log, L"A end");

    set(L"PLACEMENTMODE", 0);
    // Emptied first, so that a request made while PLACEMENTMODE is 0 would show as a new answer.
    engine.answer.reset();
    type("-INSERT\nA\n5,3\n\n\n\n");
    EXPECT_EQ(placed(), "line 5,3 7,3\n");
    EXPECT_FALSE(engine.answer);
    // The entry points at the engine on this stack, so it has to leave the dictionary before the
    // test returns.
    services.remove(L"PLACESERVICE");
}

// A plan in millimeters, turned on a site in meters.
TEST_F(Placing, DimensionsInTurnedBlocksAreAsLargeAsTheseShowThem)
{
    type("DIMSCALE 50\n(entmake '((0 . \"DIMENSION\") (70 . 0) (13 0 0 0) (14 2400 0 0) (10 0 400 0) (50 . "
         "0.0)))\n-BLOCK\nPLAN\n0,0 L \nINSUNITS 0\n-INSERT\nPLAN\n0,0 0.001 0.001 15\nZOOM E\n");
    // The plan is 2400 long and comes in at 0.001, thus 2.4 units. A view lower than 3 holds only
    // if text and arrows, enlarged 50 times by DIMSCALE, shrink by the same factor.
    EXPECT_LT(variable<double>(L"VIEWSIZE"), 3);
}
