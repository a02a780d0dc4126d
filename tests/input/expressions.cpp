// What the user types in parentheses is evaluated by whoever a module brings for that.
#include "support/Drafting.h"
#include "support/lines.h"

#include <algorithm>

#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "input/CZrGetUserInput.h"
#include "pal/messages.h"
#include "throat/list_evaluator.h"

namespace
{

// Knows some texts by heart, once their parentheses are closed.
struct Evaluator : IZrListEvaluator {
    // Takes the place of the evaluator that was set before and gives it back at the end, so that
    // none points to a test that is over.
    Evaluator() : before(setListEvaluator(this)) {}
    ~Evaluator() { setListEvaluator(before); }

    Answer evaluate(const wchar_t* text, bool continues) override
    {
        // Lines of one expression are joined by a bar, which is why the list typed on two lines is
        // known as "(list 3|4)".
        heard = (continues ? heard + L"|" : ZrString()) + text;
        const auto count = [&](wchar_t c) { return std::count(heard.begin(), heard.end(), c); };
        // The number of parentheses still open goes back with the answer; the prompt shows it as
        // "1> ".
        if (count(L'(') > count(L')'))
            return {State::NeedsMore, nullptr, static_cast<int>(count(L'(') - count(L')'))};
        const double point[] = {3, 4, 5};
        if (heard == L"(list 3|4)" || heard == L"p")
            return {State::Done, zrutBuildList(RT3DPOINT, point, 0)};
        if (heard == L"(* 1.5 2)")
            return {State::Done, zrutBuildList(RTREAL, 3.0, 0), 0, false, L"3"};
        if (heard == L"(strcat)")
            return {State::Done, zrutBuildList(RTSTR, L"two words", 0)};
        // The apostrophe lets the command run inside the one that is waiting.
        if (heard == L"(quick)")
            return {State::Done, zrutBuildList(RTSTR, L"'ORTHO", 0)};
        if (heard == L"nil")
            return {State::Done, zrutBuildList(ItemType::Nil, 0)};
        if (heard == L"(entlast)")
            return {State::Done, zrutBuildList(RTENAME, &last, 0)};
        return {State::Failed};
    }
    void abandon() override { heard = L"abandoned"; }

    IZrListEvaluator* const before;
    ZrString heard;
    zds_name last{};
};

} // namespace

using Typed = Drafting;

TEST_F(Typed, ExpressionsAnswerPrompts)
{
    Evaluator evaluator;
    type("LINE !p (list 3\n");
    EXPECT_EQ(prompt(), "1> ");
    // The closed list is the second point and equals the first, hence a line without length. The
    // wrong expression is passed over and the same question stays open. Nil counts as an empty
    // answer and ends the command.
    type("4)\n(wrong) 0,0 !nil\n");
    EXPECT_EQ(linesOf(database()), (Lines{{{3, 4, 5}, {3, 4, 5}}, {{3, 4, 5}, {0, 0}}}));

    type("LINE 1,1 (list 3\n");
    key(zr::Key::Escape); // gives up the expression only
    EXPECT_EQ(evaluator.heard, L"abandoned");
    // LINE still waits for its second point after Escape, so this draws the third line.
    type("2,2 \n");
    EXPECT_EQ(linesOf(database()).size(), 3u);

    set(L"ORTHOMODE", 0);
    type("LINE 5,5 (quick)\nON\n"); // a command that runs inside this one
    EXPECT_EQ(variable<int>(L"ORTHOMODE"), 1);
    EXPECT_EQ(prompt(), "Next point or [Undo]: ");
    cancel();
    set(L"ORTHOMODE", 0);

    ZrString text;
    double number = 0;
    // The field and the number take the values of their expressions. The last request reads into
    // the same text again and gets what was typed, unevaluated.
    inCommand([&] {
        CZrCoreInput().gfield(text);
        CZrGetUserInput(0, nullptr).GetReal(&number);
        CZrCoreInput().gline(text);
    });
    type("(strcat)\n(* 1.5 2)\n(strcat)\n");
    EXPECT_EQ(number, 3);
    EXPECT_EQ(text, L"(strcat)"); // a whole line is text
}

TEST_F(Typed, ExpressionsAreAnsweredAtThePromptAndNameObjects)
{
    Evaluator evaluator;
    type("(* 1.5 2)\n!p\n");
    EXPECT_TRUE(hasSaid("3\n"));
    EXPECT_EQ(prompt(), "Command: ");

    type("LINE 0,0 1,0 \nLINE 2,0 3,0 \n");
    // The first object of the model space is the line from 0,0, so the one from 2,0 has to be
    // left.
    zrdbGetZdsName(evaluator.last, ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
    type("ERASE\n(entlast)\n\n");
    EXPECT_EQ(linesOf(database()), (Lines{{{2, 0}, {3, 0}}}));
    // No object at all, and a layer, which exists but can't be picked.
    for (const ZrDbObjectId nothingToPick : {ZrDbObjectId(), database()->clayer()}) {
        // Emptied first, so that the name from the round before can't answer for this one.
        evaluator.last = {};
        zrdbGetZdsName(evaluator.last, nothingToPick);
        type("ERASE\n(entlast)\n");
        EXPECT_TRUE(hasSaid("no object"));
        cancel();
    }
}
