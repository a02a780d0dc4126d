// Texts of references that have several paragraphs.
#include "support/Drafting.h"

#include "database/open_objects.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "runtime/utf8.h"

class ParagraphAttributes : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        newDrawing();
        set(L"AFLAGS", 0);
        // The empty line after M and V ends the choice of modes, and the one after "second" ends
        // the text itself. Block B takes the definition with 1,1 as its base.
        type("ATTDEF\nM\nV\n\nNOTE\nWhat to say\nfirst\nsecond\n\n1,1\n0.5\n0\n-BLOCK\nB\n1,1\nALL\n\n");
    }

    // Counts down only on references that have attributes, because number-- is reached once the
    // other conditions hold: note(1) is the second such reference. With too few of them the answer
    // is "none", and an attribute of one line gets words of its own, so neither passes for a text.
    std::string note(int number = 0)
    {
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const reference = ZrDbBlockReference::cast(walk.impEntity());
                reference && reference->numAttributes() && number-- == 0)
                return reference->attributeAt(0)->isMTextAttribute()
                           ? zr::toUtf8(reference->attributeAt(0)->textString())
                           : "a single line";
        return "none";
    }
};

TEST_F(ParagraphAttributes, AreAskedForLineByLine)
{
    said();
    type("-INSERT\nB\n5,5\n\n\n\n");
    const std::string shown = said();
    EXPECT_NE(shown.find("    first\n    second\n"), std::string::npos);
    EXPECT_EQ(prompt(), "What to say <this text>: ");
    type("one\ntwo words\n\n");
    EXPECT_TRUE(hasSaid("    one\n    two words\n")); // it is verified
    type("\n");
    EXPECT_EQ(prompt(), "Command: ");
    EXPECT_EQ(note(), "one\\Ptwo words");
    type("-INSERT\nB\n5,1\n\n\n\n\n\n"); // Enter keeps what the block has
    EXPECT_EQ(note(1), "first\\Psecond");
    EXPECT_EQ(variable<int>(L"AFLAGS") & 32, 0); // the next definition is a line again
}

TEST_F(ParagraphAttributes, KeepTheirCodesWhenWordsAreReplaced)
{
    type("-INSERT\nB\n5,5\n\n\n\nPeter {\\Lpays}\nPaul\n\n\n");
    ASSERT_EQ(note(), "Peter {\\Lpays}\\PPaul");
    type("-ATTEDIT\nN\nN\n\n\n\nP\n{\n");
    // Both capitals of the words became a brace, stored as \{ so that it opens no group. The P in
    // the code \P and the group around "pays" stayed as they were.
    EXPECT_EQ(note(), "\\{eter {\\Lpays}\\P\\{aul");
    type("-ATTEDIT\n\n\n\n{eter pays*\nALL\n\nV\nR\nnew\nlines\n\n\n"); // found by what is seen
    EXPECT_EQ(note(), "new\\Plines");
}

// Exchange files tell no more of them, and had brought them back in other words.
TEST_F(ParagraphAttributes, HaveTheirFrontBehindWhenTheyAreMirrored)
{
    set(L"MIRRTEXT", 1);
    // Y drops the source, so entlast is the mirrored reference and entnext steps to its attribute.
    type("-INSERT\nB\n5,5\n\n\n\none\ntwo\n\n\nMIRROR ALL  0,0 3,1 Y\n(setq a (entget (entnext "
         "(entlast))))\n");
    said();
    type("(list (last (assoc 210 a)) (cdr (assoc 71 a)))\n");
    // The mirroring sits in the normal, whose z is -1, while the flags in group 71 stay 0.
    EXPECT_TRUE(hasSaid("(-1.0 0)"));
}
