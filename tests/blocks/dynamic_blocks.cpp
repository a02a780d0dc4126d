// A door that is shut when it is inserted, and can be open. Its hinge and its lock can go to the place where
// it is inserted; the lock wants to lie along a wall.
#include "support/CurveDrafting.h"
#include "support/own_home.h"

#include "blocks/insertion.h"
#include "database/classic_lists.h"
#include "database/dynamic_blocks.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbXrecord.h"
#include "regeneration/ZrScandr.h"

#include <algorithm>
#include <fstream>

namespace
{
constexpr int control = 17;

class DynamicBlocks : public CurveDrafting
{
protected:
    // Makes the block DOOR from two lines and an attribute, then gives it a second insertion point
    // and two states. Tests rely on Shut, the first state, being the one a new reference has.
    void SetUp() override
    {
        CurveDrafting::SetUp();
        newDrawing();
        type("LINE\n0,0\n2,0\n\nLINE\n0,0\n0,2\n\nATTDEF\n\nSWING\n\nleft\n1,1\n1\n0\n");
        type("-BLOCK\nDOOR\n0,0\nALL\n\n");
        inCommand([&] {
            ZrDbObjectIdArray parts;
            ZrDbQuickSpaceIterator walk;
            for (walk.setSpace(door()); walk.currentStub(); walk.nextStub())
                parts.append(walk.currentStub());
            // Stops here if a part is missing, as the indices below need all three.
            ASSERT_EQ(parts.length(), 3);
            auto* const graph = new ZrDbEvalGraph;
            graph->setInsertionPoints({{{2, 0, 0}, {1, 0, 0}}});
            // These lists name what a state hides. Shut hides two parts and leaves the line to
            // 2,0; Open hides that line and leaves the one to 0,2 and the attribute.
            const ZrDbObjectIdArray shut{parts[1], parts[2]}, open{parts[0]};
            // Names that differ only in case clash. The call is refused, and the good one after it
            // has to work on the same graph.
            EXPECT_EQ(graph->setVisibilityStates({{L"a", {}}, {L"A", {}}}), Zorv::eKeyExists);
            EXPECT_EQ(graph->setVisibilityStates({{L"Shut", shut}, {L"Open", open}}), Zorv::eOk);
            EXPECT_EQ(graph->postToBlock(door()), Zorv::eOk);
            // Once posted, the graph belongs to the database, so it is closed and not deleted.
            graph->close();
        });
    }

    // Looked up by name on each call, so it gives the DOOR of the drawing that is current at that
    // time.
    ZrDbObjectId door()
    {
        ZrDbObjectId id;
        ZrDbSymbolUtilities::getBlockId(id, L"DOOR", database());
        return id;
    }
    // Works on the newest entity, which must be a dynamic reference; the state is chosen by its
    // name.
    void openLast(const wchar_t* state = L"Open")
    {
        inCommand([&] {
            const ZrDbObjectPointer<ZrDbBlockReference> last(eidlast(), ZrDb::kForWrite);
            ASSERT_TRUE(last);
            EXPECT_EQ(ZrDbBlockRefContext(*last).setVisibilityState(state), Zorv::eOk);
        });
    }
    // Exploding gives only the parts that the state shows. All is erased afterwards, so a test can
    // insert and check again from an empty drawing.
    std::string placed()
    {
        type("EXPLODE\nALL\n\n");
        const std::string lines = drawn();
        type("ERASE\nALL\n\n");
        return lines;
    }
};
} // namespace

TEST_F(DynamicBlocks, AreInsertedAsTheyBegin)
{
    // The factor 2 makes the line of 2 run from 5,5 to 9,5. Being back at the command prompt
    // proves that the hidden attribute wasn't asked for.
    type("-INSERT\nDOOR\n5,5\n2\n0\n"); // one factor, and nobody asks for what is hidden
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(placed(), "line 5,5 9,5\n");
    // The corner 8,9 lies 3 and 4 from the insertion point. These are unequal factors, which bring
    // the warning, and the line becomes 2 * 3 = 6 long.
    type("-INSERT\nDOOR\n5,5\nC\n8,9\n0\n");
    EXPECT_TRUE(hasSaid("dynamic block may not work"));
    EXPECT_EQ(placed(), "line 5,5 11,5\n");
    type("-INSERT\n*DOOR\n5,5\n1\n0\n");
    EXPECT_EQ(drawn(), "line 5,5 7,5\n");
    type("ERASE\nALL\n\n-INSERT\nDOOR\n");
    // Pressed before the point is given, it goes on to the next insertion point, 2,0 in the block.
    // With that on 5,5 the line starts at 3,5.
    key(control);
    type("5,5\n\n\n");
    EXPECT_EQ(placed(), "line 3,5 5,5\n");
}

TEST_F(DynamicBlocks, StandInTheStateThatIsChosen)
{
    const std::string folder = ownHome.folder;
    type("-INSERT\nDOOR\n5,5\n\n\n");
    const Imvel::Image shut = picture();
    openLast();
    const Imvel::Image open = picture();
    EXPECT_NE(open, shut);
    type("U\n");
    EXPECT_EQ(picture(), shut);
    type("REDO\nLIST\nALL\n\n");
    EXPECT_TRUE(hasSaid("Block: DOOR"));
    // The pick at 5,6 hits the original only because it is open and has its line from 5,5 to 5,7.
    // What remains is the copy, one to the right, whose state then has to survive both file
    // formats.
    type("COPY\nL\n\n0,0\n1,0\n\nERASE\n5,6\n\nSAVEAS\n\n" + folder + "/doors\n");
    close();
    type("OPEN\n" + folder + "/doors.dwg\n");
    type("DXFOUT\n" + folder + "/doors\n\n");
    close();
    type("OPEN\n" + folder + "/doors.dxf\n");
    EXPECT_EQ(placed(), "line 6,5 6,7\n\n"); // and the pattern of its text
}

TEST_F(DynamicBlocks, FollowTheirDefinition)
{
    const std::string folder = ownHome.folder;
    type("-WBLOCK\n" + folder + "/gate\nDOOR\n-INSERT\nDOOR\n5,5\n\n\n");
    openLast();
    // From here on the last reference is a GATE, so openLast no longer touches the DOOR at 5,5.
    type("-INSERT\nGATE=" + folder + "/gate\n1,1\n\n\n"); // a file brings all that the block knows
    openLast();
    const Imvel::Image open = picture();
    type("LINE\n0,0\n4,0\n\n-BLOCK\nDOOR\nY\n0,0\nL\n\n"); // which is dynamic no more
    EXPECT_NE(picture(), open);
    // One U for the block and one for the line. The open state must come back with the definition.
    type("U\nU\n");
    EXPECT_EQ(picture(), open);
    openLast(L"Shut");
    openLast();
    // Only DOOR is replaced, by a line of 4; GATE has its own definition and stays open.
    type("LINE\n0,0\n4,0\n\n-BLOCK\nDOOR\nY\n0,0\nL\n\n");
    EXPECT_EQ(placed(), "line 5,5 9,5\nline 1,1 1,3\n\n");
    // One empty answer more than before, as the plain block asks for a second factor.
    type("-INSERT\nDOOR\n5,5\n\n\n\n");
    // The file redefines DOOR before a point is asked for, so cancelling leaves the new definition
    // in place. Done twice, the second time with an open reference that must stay open.
    type("-INSERT\nDOOR=" + folder + "/gate\nY\n");
    cancel();
    openLast();
    type("-INSERT\nDOOR=" + folder + "/gate\nY\n");
    cancel();
    EXPECT_EQ(placed(), "line 5,5 5,7\n\n");
}

TEST_F(DynamicBlocks, HaveTheirStatesOnceTheirFileIsBound)
{
    const std::string file = ownHome.folder + "/bound_door.dwg";
    // The states have to go from the file through the attached reference into the bound block,
    // where openLast can then choose one.
    type("-WBLOCK\n" + file + "\nDOOR\n-XREF\nA\n" + file + "\n5,5\n1\n1\n0\n-XREF\nB\nbound_door\n");
    const Imvel::Image shut = picture();
    openLast();
    EXPECT_NE(picture(), shut);
    EXPECT_EQ(placed(), "line 5,5 5,7\n\n");
}

TEST_F(DynamicBlocks, TakeTheirStateIntoOtherDrawings)
{
    type("-INSERT\nDOOR\n5,5\n\n\n");
    openLast();
    type("COPYCLIP\nALL\n\n");
    newDrawing();
    type("PASTECLIP\n1,1\nAUDIT\nY\nLIST\nALL\n\n");
    // The lookup now finds the DOOR that was pasted. purge() leaves in the array only what could
    // be removed, so an empty one means that DOOR is still in use.
    ZrDbObjectIdArray unused{door()};
    EXPECT_EQ(database()->purge(unused), Zorv::eOk);
    EXPECT_TRUE(unused.isEmpty()); // though only what represents it is shown
    EXPECT_TRUE(hasSaid("Block: DOOR"));
    openLast(L"Shut");
    EXPECT_EQ(placed(), "line 1,1 3,1\n");
}

TEST_F(DynamicBlocks, AreNotMixedUpWithBlocksThatHaveForeignNotes)
{
    type("-INSERT\nDOOR\n5,5\n\n\n");
    openLast();
    inCommand([&] {
        const ZrDbObjectPointer<ZrDbBlockReference> last(eidlast());
        const ZrDbObjectId shown = last->blockTableRecord();
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(shown);
        const ZrDbObjectPointer<ZrDbXrecord> note(zrdbAttached(block, L"ZORV_BLOCKREPRESENTATION"),
                                                  ZrDb::kForWrite);
        ASSERT_TRUE(note);
        // Two numbers replace what the note held, so it no longer points to a block. The shown
        // block must then count as its own original.
        resbuf* const numbers = zrutBuildList(70, 7, 70, 7, 0);
        note->setFromRbChain(numbers);
        zrutRelRb(numbers);
        EXPECT_EQ(ZrDbBlockRepresentation::originalBlockTableRecord(shown), shown);
    });
}

TEST_F(DynamicBlocks, CannotShowThemselvesInAnotherState)
{
    type("-INSERT\nDOOR\n5,5\n\n\n");
    openLast();
    // DOOR would be built from a reference to DOOR and so contain itself, which has to be refused.
    type("-BLOCK\nDOOR\nY\n5,5\nL\n\n");
    EXPECT_TRUE(hasSaid("can't show itself"));
}

// A partner's doors: one as it was drawn, two of another size that only his program can draw.
TEST_F(DynamicBlocks, OfOthersKeepTheirNameAndTheirSizes)
{
    // A DXF file in short form: a space parts code and value and a bar ends the pair, and both
    // become line breaks below. No value may therefore contain either. The 1005 entry ties *U1 to
    // the record with handle 20, which is GATE.
    std::string theirs =
        "0 SECTION|2 HEADER|9 $XXVER|1 XX1024|0 ENDSEC|0 SECTION|2 TABLES|0 TABLE|2 BLOCK_RECORD|5 1|"
        "0 BLOCK_RECORD|5 20|2 GATE|0 BLOCK_RECORD|5 21|2 *U1|"
        "1001 XxDbBlockRepBTag|1070 1|1005 20|0 ENDTAB|0 ENDSEC|"
        "0 SECTION|2 BLOCKS|0 BLOCK|2 GATE|0 LINE|8 0|11 9|21 0|0 ENDBLK|"
        "0 BLOCK|2 *U1|0 LINE|8 0|11 8|21 0|0 LINE|8 0|60 1|11 0|21 8|0 ENDBLK|0 ENDSEC|"
        "0 SECTION|2 ENTITIES|0 INSERT|2 GATE|10 0|20 0|0 INSERT|2 *U1|10 0|20 1|"
        "0 INSERT|2 *U1|10 0|20 2|0 ENDSEC|0 EOF|";
    std::ranges::replace(theirs, ' ', '\n');
    std::ranges::replace(theirs, '|', '\n');
    const std::string path = std::string(ownHome.folder) + "/theirs.dxf";
    std::ofstream(path) << theirs;
    type("OPEN\n" + path + "\nLIST\n0,1\n\n");
    EXPECT_TRUE(hasSaid("Block: GATE"));
    // Only the reference to GATE itself becomes the circle, now centred on 0,0 as the base point
    // is 5,5. The two that show *U1 keep their line of 8, and its invisible second line doesn't
    // appear.
    type("CIRCLE\n5,5\n1\n-BLOCK\nGATE\nY\n5,5\nL\n\n");
    EXPECT_TRUE(hasSaid("keep their old look: 2"));
    EXPECT_EQ(placed(), "circle 0,0 r1\nline 0,1 8,1\nline 0,2 8,2\n");
}
