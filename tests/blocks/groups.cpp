/*
 * Types whole command sessions to show that grouped objects are picked, changed, renamed, undone
 * and dissolved together. The fixture draws three horizontal lines, so a pick at 5,1, 5,3 or 5,5
 * hits one of them, and heights() lists the lines still there. Many checks erase with one click
 * and read what is left: "5 " means that 1 and 3 went as a group. Steps in a test build on each
 * other, with OOPS or U bringing erased lines back.
 */
#include "support/Drafting.h"
#include "support/lines.h"

#include "database/group_lists.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbGroup.h"

// Lines at y = 1, 3 and 5.
class Groups : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        type("LINE 1,1 9,1\n\nLINE 1,3 9,3\n\nLINE 1,5 9,5\n\n");
    }
    std::string heights() { return heightsOf(database()); }

    // What is in no group, or without the data that a program keeps with it.
    std::string leftBehind()
    {
        std::string left;
        inCommand([&] {
            // The loop reads an entity before it steps on, so model space must hold at least one
            // object.
            ZrDbQuickSpaceIterator walk;
            ZrDbObjectIdArray groups;
            ASSERT_TRUE(walk.setSpace(database()->modelSpaceId()));
            do
                if (const ZrDbEntity* const each = walk.impEntity();
                    !entityToGroups(each, groups, false) || !ValueList(each->xData(L"WOOD")))
                    left += zr::toUtf8(each->isA()->name()) + " ";
            while (walk.nextStub());
        });
        return left;
    }
};

TEST_F(Groups, AreSelectedWithOneClick)
{
    type("GROUP\nN\nwalls\n5,1\n5,3\n\n");
    EXPECT_TRUE(hasSaid("group walls is made"));
    type("ERASE\n5,1\n\n");
    EXPECT_EQ(heights(), "5 ");
    type("OOPS\n-GROUP\nS\nwalls\nY\nERASE\n5,1\n\n");
    EXPECT_EQ(heights(), "3 5 ");
    type("U\n-GROUP\nS\nwalls\nY\nUNGROUP\n5,3\nERASE\n5,1\n\n");
    EXPECT_EQ(heights(), "3 5 ");
}

TEST_F(Groups, AreChangedAfterOneClick)
{
    type("GROUP\nN\nwalls\n5,1\n5,3\n\nGROUPEDIT\n5,5\n5,1\nN\nhouse\nGROUPEDIT\n5,1\nR\n5,3\n\n");
    EXPECT_TRUE(hasSaid("in no group")); // the third line
    EXPECT_EQ(prompt(), "Command: ");
    type("-GROUP\nE\nhouse\nERASE\n5,1\n\n");
    EXPECT_EQ(heights(), "3 5 ");
}

TEST_F(Groups, KeepWhatIsCutOffTheirMembersOrJoinsThem)
{
    type("GROUP\n5,1\n5,3\n\nPICKSTYLE 0\nBREAK 4,1 6,1\nFILLET R 1\nFILLET 2,1 2,3\nPICKSTYLE "
         "1\nERASE\n8,1\n\n");
    EXPECT_TRUE(hasSaid("4 found, 1 group")) << "with the other half and the arc";
    EXPECT_EQ(heights(), "5 ");
}

// So do the data that programs keep with it.
TEST_F(Groups, KeepWhatTakesThePlaceOfAMember)
{
    const struct {
        const char *draws, *changes;
    } cases[] = {
        {"BOX 0,0 10,10 10\n", "SLICE\nALL\n\nYZ\n4,0,0\nB\n"},
        {"BOX 0,0 10,10 10\n", "CONVTOSURFACE\nALL\n\nCONVTONURBS\nALL\n\n"},
        {"CIRCLE 0,0 5\n(oak)\n-BLOCK\nCHAIR\n0,0\nALL\n\n-INSERT\nCHAIR\n0,0\n1\n1\n0\n",
         "EXPLODE\nALL\n\n"},
        {"PLINE 0,0 9,0 9,9 C\n", "EXPLODE\nALL\n\nREGION\nALL\n\nEXTRUDE\nALL\n\n5\n"},
        {"LINE 0,0 9,0 0,9 \n", "FILLET\nR\n1\nFILLET\n5,0\n5,4\n"},
        {"LINE 0,0 9,0 \n", "OFFSET\nE\nY\n1\n5,0\n5,5\n\nOFFSET\nE\nN\n1\n\n"},
        {"ARC 1,0 0,1 -1,0\nARC -1,0 0,-1 1,0\n", "JOIN\nALL\n\nY\n"},
    };
    // Marks every object that ssget finds, counting down from the last index to 0. A circle inside
    // a block isn't among them, which is why the third case calls oak before -BLOCK, too.
    type("(regapp \"WOOD\")\n(defun oak (/ i s) (setq s (ssget \"_X\") i (sslength s))"
         " (while (<= 0 (setq i (1- i)))"
         " (entmod (append (entget (ssname s i)) '((-3 (\"WOOD\" (1000 . \"oak\"))))))))\n");
    for (const auto& [draws, changes] : cases) {
        // leftBehind() walks all of model space, so objects from the fixture or the case before
        // would be counted.
        type("ERASE\nALL\n\n");
        type(draws);
        type("(oak)\nGROUP\nALL\n\n");
        type(changes);
        EXPECT_EQ(leftBehind(), "") << changes;
    }
}

TEST_F(Groups, KeepTheSymbolThatAMemberHasBecome)
{
    type("GROUP\n5,1\n5,3\n\nPICKSTYLE 0\n-BLOCK\nSEAT\nMODE\nConvert\n0,0\n5,1\n\nPICKSTYLE 1\n"
         "BLOCKCREATEMODE 2\nERASE\n5,3\n\n");
    EXPECT_TRUE(hasSaid("2 found, 1 group"));
    EXPECT_EQ(heights(), "5 ");
    type("LINE 1,1 9,1\n\nGROUP\n5,1\n5,5\n\n-BLOCK\nBENCH\nMODE\nConvert\n0,0\n5,1\n\nBLOCKCREATEMODE 2\n"
         "EXPLODE L \nERASE\n5,1\n\n");
    EXPECT_FALSE(hasSaid("2 groups")) << "theirs went into the block with them";
}

TEST_F(Groups, ComeAndGoWithUndo)
{
    type("GROUP\nALL\n\nU\nERASE\n5,1\n\n");
    EXPECT_EQ(heights(), "3 5 ");
    type("U\nREDO\nU\nGROUP\nALL\n\nUNGROUP\n5,1\nU\nERASE\n5,1\n\n");
    EXPECT_EQ(heights(), "");
}

TEST_F(Groups, ChangeTheirNameMembersAndOrder)
{
    // Gives one digit for each member's height in the group's own order. An unknown name gives an
    // empty text, just as an empty group does.
    const auto members = [this](const wchar_t* name) {
        std::string text;
        inCommand([&] {
            const ZrDbObjectPointer<ZrDbDictionary> groups(database()->groupDictionaryId());
            ZrDbObjectId id;
            ZrDbObjectIdArray ids;
            if (groups->getAt(name, id) != Zorv::eOk)
                return;
            ZrDbObjectPointer<ZrDbGroup>(id)->allEntityIds(ids);
            for (const ZrDbObjectId each : ids)
                text += std::to_string(static_cast<int>(ZrDbObjectPointer<ZrDbLine>(each)->startPoint().y));
        });
        return text;
    };
    type("-GROUP\n\nwalls\nof the house\n5,1\n5,3\n\n");
    EXPECT_EQ(members(L"walls"), "13");
    // Positions count from 0: one object moves from 2 to 0, which turns 1, 3, 5 into 5, 1, 3.
    type("-GROUP\nA\nwalls\n5,5\n\n-GROUP\nO\nwalls\n2\n0\n1\n");
    EXPECT_EQ(members(L"walls"), "513");
    // Reversed it is 3, 1, 5, and without 1 it is 35. Without the reversal it would read 53.
    type("-GROUP\nO\nwalls\nR\n-GROUP\nR\nwalls\n5,1\n\n-GROUP\nREN\nwalls\nroof\n");
    EXPECT_EQ(members(L"walls"), "");
    EXPECT_EQ(members(L"roof"), "35");
    said();
    type("-GROUP\n?\n\n");
    EXPECT_TRUE(hasSaid("of the house"));
    type("GROUP\nN\nroof\n");
    EXPECT_TRUE(hasSaid("is a group roof already")); // it asks again
    cancel();
    type("-GROUP\nC\nroof\nY\n\n5,3\n5,5\n\n");
    EXPECT_EQ(members(L"roof"), "35");                             // another one
    type("-GROUP\nE\nroof\nGROUP\n5,1\n5,3\n\nGROUP\n5,1\n\nN\n"); // the same group again
    EXPECT_EQ(members(L"roof"), "");
    EXPECT_EQ(prompt(), "Command: ");
}

// Nobody sees one whose objects are erased, but they may come back.
TEST_F(Groups, GiveTheirNameAwayWhenTheyAreEmpty)
{
    const char* const again[] = {"GROUP N\nwalls\n5,5 \n", "-GROUP C\nwalls\n\n5,5 \n",
                                 "GROUP N\nroof\n5,5 \n-GROUP REN\nroof\nwalls\n"};
    for (const char* const makes : again) {
        type("GROUP N\nwalls\n5,1 5,3 \nERASE 5,1 \n");
        said();
        type(makes);
        EXPECT_EQ(prompt(), "Command: ") << makes;
        EXPECT_FALSE(hasSaid("already")) << makes;
        type("OOPS\nERASE 5,1 \n");
        EXPECT_EQ(heights(), "5 ") << "still together, after " << makes;
        type("OOPS\n-GROUP E\nwalls\nERASE 5,5 \n");
        EXPECT_EQ(heights(), "1 3 ") << makes;
        type("OOPS\nUNGROUP 5,1\n");
    }
    type("GROUP N\nwalls\n5,1 5,3 \nERASE 5,1 \nGROUP N\nwalls\n5,5 \nU\nU\n-GROUP E\nwalls\nERASE 5,1 \n");
    EXPECT_EQ(heights(), "3 5 ") << "the first one had its name again";
}

TEST_F(Groups, AreChosenAmongThoseOfOneObject)
{
    type("GROUP\nN\nlow\n5,1\n\nGROUP\nN\nall\n5,1\n5,3\n5,5\n\nPICKSTYLE\n0\n");
    // Three steps lead from all to low, to all and to low again, so A dissolves low.
    type("UNGROUP\n5,1\nNext\nNext\nN\n"); // the largest first, and round
    EXPECT_EQ(prompt(), "[Accept/Next] <Accept>: ");
    type("A\n-GROUP\n?\n\n");
    const std::string left = said();
    EXPECT_NE(left.find("  all "), std::string::npos) << left;
    EXPECT_EQ(left.find("  low "), std::string::npos) << left;
    EXPECT_EQ(variable<int>(L"PICKSTYLE"), 0);
    type("UNGROUP\nN\nall\nPICKSTYLE\n1\nERASE\n5,1\n\n");
    EXPECT_EQ(heights(), "3 5 ");
}
