// Programs let the user pick one object, and draw beside the objects.
#include "application/current_drawing.h"
#include "database/classic_lists.h"
#include "geometry/matrices.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/utf8.h"
#include "scripting/application_input.h"
#include "scripting/entity_picks.h"
#include "scripting/object_lists.h"
#include "scripting/program_drawing.h"
#include "scripting/selection_sets.h"
#include "support/lines.h"
#include "support/seen_colours.h"
#include "variables/asymb.h"

namespace
{
// Adds to the drawing fixture a way to tell by its type what a pick has returned, because the
// picks answer with entity names.
class PicksAndDrawing : public DrawnObjects
{
protected:
    // The type is taken from the second item of the entity list, as the first one holds the name
    // of the entity. An entity that can't be read gives an empty text, so a failed pick shows up
    // as a plain mismatch.
    static std::string typeOf(const zds_name& name)
    {
        resbuf* const list = zrdbEntGet(&name);
        // The text has to be converted before the list is released, for the string belongs to the
        // list.
        const std::string type = list ? zr::toUtf8(list->next->value.stringValue) : "";
        zrutRelRb(list);
        return type;
    }
};
} // namespace

TEST_F(PicksAndDrawing, OneObjectAndOneInsideOfBlocks)
{
    // The block holds a line of length 4 and is inserted at 3,2 with scale 1 and no rotation, so
    // its line is seen from 3,2 to 7,2.
    type("LINE 0,0 4,0 \n-BLOCK bar\n0,0 L \n-INSERT bar\n3,2 1 1 0\n");
    zds_name outer, inner;
    double point[3] = {}, matrix[4][4] = {};
    resbuf* containers = nullptr;
    int status = 0, word = 0;
    ZrString typed;
    // The request is still waiting when inCommand returns, and the answers come from type() below.
    // All that the lambda fills must therefore live outside of it.
    inCommand([&] {
        status = zredEntSel(L"Which? ", &outer, point);
        // The keywords count for the next request alone, so this call must stand directly before
        // it.
        zredInitGet(0, L"Name");
        // The user answers this one with a word, so the first row of the matrix merely lends its
        // room for a point.
        word = zredEntSel(nullptr, &inner, matrix[0]);
        zredGetInput(typed);
    });
    EXPECT_EQ(prompt(), "Which? ");
    type("5,2\nN\n");
    EXPECT_EQ(status, ListStatus::Normal);
    EXPECT_EQ(point[0], 5);
    EXPECT_EQ(typeOf(outer), "INSERT");
    EXPECT_EQ(word, ListStatus::Keyword);
    // The user typed N, the capital letter of the keyword, but the program reads the whole word.
    EXPECT_EQ(typed, L"Name");

    inCommand([&] { status = zredNEntSelP(L"Part? ", &inner, point, 0, matrix, &containers); });
    type("6,2\n");
    EXPECT_EQ(status, ListStatus::Normal);
    EXPECT_EQ(typeOf(inner), "LINE");
    // The shift stands in the last column of the matrix. It is the insertion point 3,2, since the
    // block is neither scaled nor rotated.
    EXPECT_EQ(matrix[0][3], 3);
    EXPECT_EQ(matrix[1][3], 2);
    ASSERT_TRUE(containers);
    // The list names what encloses the part that was hit: here the insertion alone, the same
    // object that the plain pick found. The caller has to release it.
    EXPECT_EQ(containers->value.nameValue, outer);
    EXPECT_EQ(containers->next, nullptr);
    zrutRelRb(containers);

    inCommand([&] {
        const double nowhere[] = {5, 8, 0};
        // This call takes its point from the program and doesn't wait for the user. It answers 0
        // where nothing is hit.
        EXPECT_EQ(zredGetNEntAtPoint(nowhere, &inner, matrix, &containers), 0);
        status = zredEntSel(nullptr, &inner, point);
    });
    type("5,8\n");
    EXPECT_EQ(status, ListStatus::Error) << "nothing lies there";
    // A miss and an empty answer both return Error, and ERRNO alone tells them apart: 7 here, 52
    // after Enter below.
    EXPECT_EQ(ol_errno, 7);
    inCommand([&] { status = zredNEntSelP(nullptr, &inner, point, 0, matrix, &containers); });
    type("\n");
    EXPECT_EQ(status, ListStatus::Error);
    EXPECT_EQ(ol_errno, 52) << "Enter";
}

TEST_F(PicksAndDrawing, NestedPicksThroughAViewportOfTheLayout)
{
    // Keeps what a reactor is told at the end of a nested pick, to be compared with what the
    // program itself receives.
    struct Listener : ZrEdInputContextReactor {
        void endNentsel(Status, ZrDbObjectId, const ZrGePoint3d&, const ZrGeMatrix3d& place,
                        const resbuf* containers, const Text&) override
        {
            shift = place(0, 3);
            isNested = containers;
        }
        double shift = 0;
        bool isNested = false;
    } listener;
    // The viewport is 8 by 6 on the paper with its middle at 4,3. It shows the model around 5,2 at
    // a height of 6, so the scale is 1 and a model point lies at x - 1, y + 1 on the paper.
    type("LINE 0,0 4,0 \n-BLOCK bar\n0,0 L \n-INSERT bar\n3,2 1 1 0\nTILEMODE 0\nMVIEW 0,0 8,6\n"
         "MSPACE ZOOM C 5,2 6\nPSPACE\n");
    zds_name inner;
    double point[3] = {}, matrix[4][4] = {};
    resbuf* containers = nullptr;
    long long marker = -1;
    // Bundles the places for the results, so that the pick by the user and the one by a point
    // further down can share them.
    const NestedPickAnswer answer{&inner, matrix, &containers, &marker};
    int status = 0;
    currentInputPointManager()->addInputContextReactor(&listener);
    inCommand(
        [&] { status = zredNEntSelPEx(L"Part? ", point, 0, answer, NestedPickOption::ThroughViewports); });
    // Paper point 4,3 is model point 5,2, the middle of the line within the block.
    type("4,3\n");
    // The listener lives on the stack, so it is taken out before a failing ASSERT could leave the
    // test.
    currentInputPointManager()->removeInputContextReactor(&listener);
    EXPECT_EQ(status, ListStatus::Normal);
    EXPECT_EQ(typeOf(inner), "LINE");
    // This is the shift of the block within the model. With the shift of the viewport it would
    // have been 2.
    EXPECT_EQ(matrix[0][3], 3);
    EXPECT_EQ(listener.shift, 3);
    EXPECT_TRUE(listener.isNested);
    // The containers run from the inside outwards: first the insertion, then the viewport through
    // which it was seen.
    ASSERT_TRUE(containers && containers->next);
    EXPECT_EQ(typeOf(containers->next->value.nameValue), "VIEWPORT");
    EXPECT_EQ(containers->next->next, nullptr);
    zrutRelRb(containers);

    // Within the viewport too, but it shows the model at 8,4, where there is no object.
    const double nowhere[] = {7, 5, 0};
    EXPECT_EQ(zredGetNEntAtPoint(nowhere, answer, NestedPickOption::ThroughViewports), 0);
}

TEST_F(PicksAndDrawing, LinesOfProgramsGoWithTheNextRedraw)
{
    const double from[] = {1, 1, 0}, to[] = {9, 1, 0}, up[] = {1, 5, 0}, upTo[] = {9, 5, 0};
    inCommand([&] {
        EXPECT_EQ(zredGrDraw(from, to, 1, 0), ListStatus::Normal);
        // A colour number comes first and holds for the pairs of end points after it. Here colour
        // 3 makes the line at the height 5 green.
        resbuf* const vectors = zrutBuildList(RTSHORT, 3, RT3DPOINT, up, RT3DPOINT, upTo, 0);
        EXPECT_EQ(zredGrVecs(vectors, nullptr), ListStatus::Normal);
        zrutRelRb(vectors);
    });
    EXPECT_TRUE(isDrawnNear(5, 1));
    EXPECT_EQ(colourAt(5, 5), Seen::green);
    type("REDRAW\n");
    // The vectors are no objects of the drawing, so nothing brings them back after a redraw.
    EXPECT_EQ(colourAt(5, 1), Seen::nothing);
    EXPECT_EQ(colourAt(5, 5), Seen::nothing);

    type("LINE 1,1 9,1 \n");
    zds_name line;
    inCommand([&] {
        zrdbEntLast(&line);
        // Mode 2 hides the object on the screen and mode 1 below shows it again. The drawing
        // itself isn't changed.
        EXPECT_EQ(zredRedraw(&line, 2), ListStatus::Normal);
    });
    EXPECT_EQ(colourAt(5, 1), Seen::nothing);
    inCommand([&] { EXPECT_EQ(zredRedraw(&line, 1), ListStatus::Normal); });
    EXPECT_EQ(colourAt(5, 1), Seen::white);
}

TEST_F(PicksAndDrawing, ProgramsMeasure)
{
    inCommand([] {
        // The lines a-b and c-d cross at 0.5,0.5. The line from c to far runs in the direction of
        // d but ends at 0.1,0.9, short of the crossing.
        const double a[] = {0, 0, 0}, b[] = {1, 1, 0}, c[] = {0, 1, 0}, d[] = {1, 0, 0},
                     far[] = {0.1, 0.9, 0};
        double low[3], high[3];
        ASSERT_EQ(zrdbInters(a, b, c, d, 1, low), ListStatus::Normal);
        EXPECT_DOUBLE_EQ(low[0], 0.5);
        // With 1 the point must lie on both pieces. With 0 in the next call they count as endless
        // lines, and the crossing is found.
        EXPECT_EQ(zrdbInters(a, b, c, far, 1, low), ListStatus::Error);
        EXPECT_EQ(zrdbInters(a, b, c, far, 0, low), ListStatus::Normal);

        // Code 1 carries the text and 40 its height, so the box should be about 2 high. Without
        // the text, as below, there is nothing to measure and the call fails.
        resbuf* text = zrutBuildList(1, L"Wide", 40, 2.0, 0);
        ASSERT_EQ(zredTextBox(text, low, high), ListStatus::Normal);
        EXPECT_NEAR(high[1], 2, 0.2);
        EXPECT_GT(high[0], 4);
        zrutRelRb(text);
        text = zrutBuildList(40, 2.0, 0);
        EXPECT_EQ(zredTextBox(text, low, high), ListStatus::Error);
        zrutRelRb(text);

        resbuf* viewports = nullptr;
        ASSERT_EQ(zredVports(&viewports), ListStatus::Normal);
        EXPECT_EQ(viewports->restype, ItemType::ListBegin);
        // After the opening bracket come the number of the viewport, its lower left and its upper
        // right corner. A single viewport fills the screen, so the last one is at 1.
        EXPECT_DOUBLE_EQ(viewports->next->next->next->value.pointValue[0], 1);
        zrutRelRb(viewports);
    });
}

namespace
{
// Counts the calls of moves(), which is passed as a plain function and can't capture a variable of
// the test.
int samples = 0;

// Called during the drag with the place of the pointer. It writes the shift and leaves the other
// entries of the matrix as they were handed in.
int moves(const double* point, double (*matrix)[4])
{
    ++samples;
    matrix[0][3] = point[0];
    matrix[1][3] = point[1];
    return ListStatus::Normal;
}
} // namespace

TEST_F(PicksAndDrawing, ProgramsFollowThePointer)
{
    type("LINE 0,0 2,0 \n");
    zds_name line, set;
    double point[3] = {};
    int status = 0, codes[4] = {}, statuses[4] = {};
    resbuf values[4] = {};
    inCommand([&] {
        zrdbEntLast(&line);
        zredSSAdd(&line, nullptr, &set);
        status = zredDragGen(&set, L"Where? ", 0, moves, point);
    });
    EXPECT_EQ(prompt(), "Where? ");
    type("5,3\n");
    EXPECT_EQ(status, ListStatus::Normal);
    EXPECT_GE(samples, 1);
    EXPECT_EQ(point[1], 3);
    // Dragging leaves the stored line where it was. A program that wants it moved has to apply the
    // shift itself.
    EXPECT_EQ(linesOf(database()), (Lines{{{0, 0}, {2, 0}}})) << "only shown there";
    zredSSFree(&set);

    // The status is stored when the event arrives, after read() has returned, so i and wants are
    // captured by value.
    const auto read = [&](int i, int wants) {
        inCommand([&, i, wants] { statuses[i] = zredGrRead(wants, &codes[i], &values[i]); });
    };
    read(0, ReadEvents::Movements);
    move({420, 310});
    EXPECT_EQ(codes[0], 5);
    EXPECT_EQ(values[0].restype, RT3DPOINT);
    // Without the flag for movements the pointer may wander, and the request waits on until the
    // click.
    read(1, 0);
    move({300, 200}); // not asked for
    click({400, 300});
    EXPECT_EQ(codes[1], 3);
    read(2, 0);
    type("q");
    EXPECT_EQ(codes[2], 2);
    EXPECT_EQ(values[2].value.shortValue, L'q');
    read(3, ReadEvents::Quiet);
    cancel();
    EXPECT_EQ(statuses[3], ListStatus::Error);
}
