// Texts that programs search and change in the editor, as modules do it.
#include "support/Drafting.h"

#include "database/open_objects.h"
#include "database/text_editing.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "input/text_editing.h"
#include "texteditor/IPEControl.h"

namespace
{
// Drives the text editor through one IPEControl, as a program would, and checks what comes back in
// it. The control outlives the single call and keeps the entity, the search text and the last
// match, so a search can go on from the match before and Replace acts on it. Editing lasts from
// the first search until End.
class ControlledTexts : public Drafting
{
protected:
    bool run(IPEControl::Command command)
    {
        control.command = command;
        return IPEInvoke(&control);
    }
    // With start at -1 the search goes on behind the last match; 0 begins again at the first
    // letter.
    int find(const wchar_t* text, int flags = 0, int start = -1) // the place; below 0: nowhere
    {
        control.findText = text;
        control.findFlags = flags;
        control.start = start;
        return run(IPEControl::Find) && control.result == 1 ? control.matchAbsolute.from : -1;
    }

    ZrDbMText text;
    IPEControl control;
};
} // namespace

TEST_F(ControlledTexts, AreSearchedReplacedAndLeft)
{
    using Find = TextEditor::Find;
    inCommand([&] {
        // Places count letters without codes, and a paragraph break counts as one: one is 0 to 2,
        // two 4 to 6, the break 7, Two 8 to 10.
        text.setContents(L"one {\\Ltwo}\\PTwo bil\u00E9 aaa");
        control.entity = &text;
        control.graphics = false;
        EXPECT_FALSE(run(IPEControl::End)); // nothing is open
        EXPECT_EQ(find(L"TWO"), 4);
        EXPECT_TRUE(IPEIsActive());
        EXPECT_FALSE(TextEditingScope::isActive()); // keys are for the command
        EXPECT_FALSE(run(IPEControl::Start));
        EXPECT_EQ(find(L"two"), 8); // the next one
        EXPECT_EQ(control.paragraphText, L"Two bil\u00E9 aaa");
        EXPECT_EQ(control.matchInParagraph.to, 3);
        EXPECT_EQ(find(L"two"), -1);
        EXPECT_EQ(find(L"two", Find::MatchesCase, 0), 4);
        EXPECT_EQ(find(L"bile", 0, 0), 12);
        EXPECT_EQ(find(L"bile", Find::MatchesAccents, 0), -1);
        EXPECT_EQ(find(L"a", Find::WholeWords, 0), -1);
        EXPECT_EQ(find(L"t?o*l", Find::Wildcards, 0), 8); // in one paragraph
        EXPECT_EQ(control.matchAbsolute.to, 15);
        control.newText = L"ten";
        EXPECT_TRUE(run(IPEControl::Replace));
        control.findText = L"a";
        control.newText = L"aa";
        // Each a becomes aa and isn't searched again, so three become six.
        EXPECT_TRUE(run(IPEControl::ReplaceAll));
        EXPECT_EQ(control.replaceCount, 3);
        EXPECT_TRUE(run(IPEControl::End));
        EXPECT_EQ(text.contents(), L"one {\\Ltwo}\\Pten\u00E9 aaaaaa");
        // The match begins in underlined letters and ends in the next paragraph. What replaces it
        // looks like its first letter, and the break goes.
        EXPECT_TRUE(replaceStringInMText(&text, L"two\nten", L"4")); // through codes
        EXPECT_EQ(text.contents(), L"one {\\L4}\u00E9 aaaaaa");
        EXPECT_FALSE(replaceStringInMText(&text, L"ONE", L"1"));
        EXPECT_FALSE(IPEIsActive());
    });
}

TEST_F(ControlledTexts, ShowUnknownWordsWhereTheyStand)
{
    type("ZOOM 0,0 12,8\n");
    const double before = variable<double>(L"VIEWSIZE");
    inCommand([&] {
        text.setContents(L"a teh cat");
        // The text lies far outside the view, so Spell has to move the view: 24 text heights of
        // 0.5 make a VIEWSIZE of 12.
        text.setLocation({100, 100, 0});
        text.setTextHeight(0.5);
        control.entity = &text;
        ASSERT_TRUE(run(IPEControl::Spell));
        EXPECT_EQ(control.word, L"teh");
        EXPECT_FALSE(control.suggestions.empty());
    });
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 12, 0.01);
    const auto [left, top, right, bottom] = control.matchRect;
    EXPECT_LT(left, right);
    EXPECT_LT(top, bottom);
    EXPECT_NEAR((left + right) / 2, 600, 30);
    inCommand([&] {
        // The search goes on behind teh and finds nothing more: the call succeeds, with result 0.
        EXPECT_TRUE(run(IPEControl::Spell));
        EXPECT_EQ(control.result, 0);
        EXPECT_TRUE(run(IPEControl::End));
    });
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), before, 0.01);
    inCommand([&] { EXPECT_TRUE(run(IPEControl::Spell)); });
    close(); // and nobody has ended it
    EXPECT_FALSE(IPEIsActive());
}
