// What constrained objects do when some of them are changed.
#include "cursor/ZrSupplementalCursorBadge.h"
#include "database/ZrDbEntity.h"
#include "geometry/matrices.h"
#include "input/ZrEdSelectionSetJig.h"
#include "modules/dragging/cursor.h"
#include "modules/geometry/ZrConstrUtil.h"
#include "runtime/utf8.h"
#include "support/Constrained.h"
#include "support/pixels.h"
#include "support/temporary_folder.h"

namespace
{
// Tests that geometric and dimensional rules survive editing. A test draws objects, defines
// variables for lengths, ties both together with constrain, and then edits by typed commands or
// through the programming interface. It compares the resulting lines, the number of rules left and
// the expressions of the variables. The order matters: objects and variables must exist before a
// rule can refer to them, and part and drawn count objects in the order they were drawn.
class ConstrainedObjects : public Constrained
{
protected:
    // A line that is 10 long, and another one that begins where it ends.
    void drawCorner()
    {
        type("LINE 0,0 10,0 \nLINE 10,0 10,5 \n");
        const ZrDbObjectId length = define(L"d1", L"10");
        // The end of the first line is tied to the start of the second, and the first line's
        // length to d1. The second line's far end is left free.
        m_group = constrain({{Rule::Coincident, part(0, Part::End), part(1, Part::Start)},
                             {.kind = Rule::Distance, .first = part(0), .variable = length}});
        type("REGEN\n");
    }

    // Filled by drawCorner. Tests that set up rules of their own use the id that constrain
    // returns.
    ZrDbObjectId m_group;
};
} // namespace

TEST_F(ConstrainedObjects, FollowWhatTheUserHasChanged)
{
    drawCorner();
    const Lines before = lines();
    EXPECT_EQ(before, (Lines{{{0, 0}, {10, 0}}, {{10, 0}, {10, 5}}}));
    // What the user did wins, and the rest gives way. Scaling by 2 about 10,0 makes the line run
    // from -10 to 10; its start stays there and the end comes back to 0 to keep the length of 10.
    // In the stretch the caught corner moves by 3, so the uncaught start has to move by 3 too.
    const struct {
        const char* typed;
        Lines expected;
    } cases[] = {
        {"MOVE 5,0 \n0,0 0,4\n", {{{0, 4}, {10, 4}}, {{10, 4}, {10, 5}}}},
        {"STRETCH C 9,-1 11,1 \n0,0 3,0\n", {{{3, 0}, {13, 0}}, {{13, 0}, {10, 5}}}}, // towed along
        {"ERASE 10,3 \n", {{{0, 0}, {10, 0}}}},
        {"SCALE 5,0 \n10,0 2\n", {{{-10, 0}, {0, 0}}, {{0, 0}, {10, 5}}}},
        {"BREAK 5,0 F 8,0 12,0\n", {{{0, 0}, {8, 0}}, {{10, 0}, {10, 5}}}}, // cut where the user wants
        {"REVERSE 5,0 \n", {{{10, 0}, {0, 0}}, {{10, 0}, {10, 5}}}},
        {"REVERSE ALL \n", {{{10, 0}, {0, 0}}, {{10, 5}, {10, 0}}}},
        {"(entmod (list (cons -1 (entnext)) '(0 . \"LINE\") '(10 0 4 0) '(11 10 4 0)))\n",
         {{{0, 4}, {10, 4}}, {{10, 4}, {10, 5}}}},
        {"(progn (entmod (list (cons -1 (entnext)) '(0 . \"LINE\") '(10 0 4 0) '(11 10 4 0)))"
         " (command \"_MOVE\" \"10,4.5\" \"\" '(0 0) '(0 0)) (princ))\n", // where the other one is by then
         {{{0, 4}, {10, 4}}, {{10, 4}, {10, 5}}}},
    };
    // Undoing after each command makes the cases independent, and checks that the objects that
    // followed go back in the same single step.
    for (const auto& [typed, expected] : cases) {
        type(typed);
        EXPECT_EQ(lines(), expected) << typed;
        type("U\n");
        EXPECT_EQ(lines(), before) << typed;
    }
    // With the second line goes the coincidence; the length rule of the first one remains.
    type("ERASE 10,3 \n");
    EXPECT_EQ(ruleCount(m_group), 1U);
    // The cut removes the end that was tied, so the coincidence is dropped. The length rule stays
    // and d1 takes the new length, 8, instead of pulling the line back to 10.
    type("U\nBREAK 5,0 F 8,0 12,0\n");
    EXPECT_EQ(ruleCount(m_group), 1U);
    EXPECT_EQ(expression(L"d1"), "8");
}

TEST_F(ConstrainedObjects, KeepTheirEdgesWhenOthersGetNewNumbers)
{
    type("PLINE 0,0 10,0 10,6 0,6 C\n");
    Part top = part(0);
    // Edges count from 1: the third runs from 10,6 to 0,6.
    top.edge = 3;
    constrain({{.kind = Rule::Horizontal, .first = top},
               {.kind = Rule::Distance, .first = top, .variable = define(L"d1", L"10")}});
    type("REGEN\n");
    // The fillet inserts an edge ahead of the top one, reversing turns the order round, and the
    // break opens the left side. In each case the rule has to find the top edge again.
    for (const char* typed : {"FILLET R 1\nFILLET 5,0 10,3\n", "REVERSE 5,6 \n", "BREAK 0,2 0,4\n"}) {
        // The stretch catches the right side and would make the top 11 long if its rule had been
        // lost. Exploding turns the edges into lines that can be compared.
        type("UNDO M\n" + std::string(typed) + "STRETCH C 8,-1 12,8 \n0,0 1,0\nEXPLODE 5,6 \n");
        const Lines all = lines();
        // Accepts either direction, because one of the edits reverses the polyline.
        const auto isTop = [](const PlainLine& line) {
            return line.from.y == 6 && line.to.y == 6 &&
                   std::abs(std::abs(line.to.x - line.from.x) - 10) < 1e-9;
        };
        EXPECT_TRUE(std::ranges::any_of(all, isTop)) << typed;
        type("UNDO B\n");
    }
}

TEST_F(ConstrainedObjects, HaveABadgeBesideThePointer)
{
    drawCorner();
    // A line without rules, for comparison: the badge must stay away over it and appear over the
    // first line of the corner.
    type("LINE 0,3 8,3 \n");
    moveTo(5, 3);
    wait(50);
    EXPECT_FALSE(zredHasSupplementalCursorImage());
    moveTo(4, 0);
    wait(50);
    EXPECT_TRUE(zredHasSupplementalCursorImage());
}

TEST_F(ConstrainedObjects, StayWhereTheyAreMovedWhenOthersFollowAsAChain)
{
    constexpr int count = 40;
    // Forty lengths share one variable, and 39 coincidences join the neighbours, 79 rules in all.
    std::vector<Rule> rules;
    const ZrDbObjectId length = define(L"d1", L"1");
    for (int i = 0; i < count; ++i) {
        type("LINE " + std::to_string(i) + ",0 " + std::to_string(i + 1) + ",0 \n");
        rules.push_back({.kind = Rule::Distance, .first = part(i), .variable = length});
        if (i > 0)
            rules.push_back({Rule::Coincident, part(i - 1, Part::End), part(i, Part::Start)});
    }
    constrain(rules);
    type("ZOOM E MOVE 0.5,0 \n0,0 0,2\n");
    const Lines moved = lines();
    // The moved line must lie exactly where it was put. For the others no position is prescribed,
    // just that they still join and are 1 long, so the solver may choose how the chain bends.
    EXPECT_EQ(moved[0], (PlainLine{{0, 2}, {1, 2}}));
    for (int i = 1; i < count; ++i) {
        const PlainLine& line = moved[static_cast<std::size_t>(i)];
        EXPECT_EQ(line.from, moved[static_cast<std::size_t>(i - 1)].to);
        EXPECT_NEAR(std::hypot(line.to.x - line.from.x, line.to.y - line.from.y), 1, 1e-8);
    }
}

TEST_F(ConstrainedObjects, FollowWhileOthersAreDragged)
{
    drawCorner();
    const Lines before = lines();
    // The command is left waiting for its second point, so the picture shows the drag in progress.
    type("ZOOM -20,-20 30,30 MOVE 10,3 \n0,0\n");
    move({200, 200});
    const Imvel::Image unmoved = picture();
    // The first move ends without a displacement. The second drag has the same view and pointer
    // position, so a difference between the pictures comes from the first line, which has been
    // erased.
    type("0,0\nERASE 5,0 \nMOVE 10,3 \n0,0\n"); // nobody follows any more
    move({200, 200});
    EXPECT_GT(differentPixels(unmoved, picture()), 100);
    cancel();
    type("U\nU\n");
    EXPECT_EQ(lines(), before);
}

TEST_F(ConstrainedObjects, AreShownScaledWhileTheyAreDragged)
{
    drawCorner();
    // Cancelling leaves the drawing as it was, so the same drag can be pictured again after the
    // rules are gone.
    const auto dragged = [this] {
        type("ZOOM -20,-20 30,30 SCALE ALL \n0,0\n");
        move({200, 200});
        const Imvel::Image seen = picture();
        cancel();
        return seen;
    };
    const Imvel::Image constrained = dragged();
    // Emptying the group gives the plain scaled preview. No pixel may differ, which means that the
    // length rule doesn't hold the lines at 10 while everything is being scaled.
    inCommand(
        [&] { ZrDbObjectPointer<ZrDbAssoc2dConstraintGroup>(m_group, ZrDb::kForWrite)->setConstraints({}); });
    EXPECT_EQ(differentPixels(constrained, dragged()), 0);
}

TEST_F(ConstrainedObjects, FollowWhatAnApplicationHasDragged)
{
    // Asks for points but reports the objects as unchanged, so the drag itself moves nothing. The
    // application moves the line afterwards.
    struct Mover : ZrEdSelectionSetJig {
        DragStatus sampler(ZrGePoint3d& point) override { return acquirePoint(point); }
        DragStatus updateEntity(ZrDbEntity*, int) override { return ZrEdJig::Unchanged; }
    };
    drawCorner();
    Lines after;
    inCommand([&] {
        Mover().drag({drawn(0)});
        // The temporary pointer ends with this statement, so the line is released before the
        // update below works on it.
        ZrDbObjectPointer<ZrDbEntity>(drawn(0), ZrDb::kForWrite)
            ->transformBy(ZrGeMatrix3d::translation({0, 4, 0}));
        // Makes the dependent objects follow at once. The lines are read inside the command, so
        // the result can't come from work done at its end.
        zredLastSampleAssocUpdateForSset(document(), {drawn(0)});
        after = lines(); // the command hasn't ended yet
    });
    // Gives the drag the point it waits for. The rest of the command, which fills the lines
    // compared below, runs after that.
    type("3,3\n");
    EXPECT_EQ(after, (Lines{{{0, 4}, {10, 4}}, {{10, 4}, {10, 5}}}));
}

TEST_F(ConstrainedObjects, TurnOnlyWhereConstraintsLetThem)
{
    drawCorner();
    // This rule is counted separately from those of the corner, so its loss can be seen while the
    // length of 10 still holds.
    const ZrDbObjectId level = constrain({{.kind = Rule::Horizontal, .first = part(0)}});
    type("REGEN\n");
    const Lines before = lines();
    // The answer must be set before the rotation is typed, since the question comes up during the
    // command.
    const auto turn = [this](int answer) {
        expect(L"Zorvexa.CannotRotate", answer);
        type("ROTATE 5,0 \n0,0\n");
        type("90\n");
    };
    move({200, 200});
    // The answers to the question: giving up and keeping the rules both leave the lines alone,
    // relaxing drops the rule that is in the way.
    constexpr int cancelled = 2, relax = 1001, keep = 1002;
    turn(cancelled);
    EXPECT_EQ(lines(), before);
    turn(keep);
    EXPECT_TRUE(hasSaid("Constraints don't let the objects turn."));
    EXPECT_EQ(lines(), before);
    // A quarter turn about the origin takes 10,0 to 0,10. A horizontal rule can't hold there, so
    // its count falls to 0.
    turn(relax);
    EXPECT_EQ(lines()[0], (PlainLine{{0, 0}, {0, 10}}));
    EXPECT_EQ(ruleCount(level), 0U);
    // Mirroring about the diagonal swaps x and y, which gives the same upright line. Here the rule
    // is dropped without a question being prepared.
    type("U\nMIRROR 5,0 \n0,0 1,1 Y\n"); // never asks
    EXPECT_EQ(lines()[0], (PlainLine{{0, 0}, {0, 10}}));
    EXPECT_EQ(ruleCount(level), 0U);
}

TEST_F(ConstrainedObjects, KeepToEachKindOfRule)
{
    using enum ZrDbAssocConstraint::Kind;
    // The parts are left empty because the objects don't exist yet; the loop fills them in, which
    // is why the table isn't const. Rules that need one object still get a second, so that b names
    // something.
    struct {
        const char* drawn;
        Rule rule;
        const char* expected; // a list program's question that it answers with T
    } cases[] = {
        {"LINE 0,0 10,1 \nLINE 0,5 10,9 \n", {Parallel, {}, {}}, "(same (way a) (way b))"},
        {"LINE 0,0 10,1 \nLINE 0,5 1,9 \n", {Perpendicular, {}, {}}, "(same (+ (way a) (/ pi 2)) (way b))"},
        {"LINE 0,0 10,1 \nPOINT 1,1\n", {Horizontal, {}}, "(same (way a) 0)"},
        {"LINE 0,0 1,10 \nPOINT 1,1\n", {Vertical, {}}, "(same (way a) (/ pi 2))"},
        {"LINE 0,0 10,1 \nCIRCLE 5,5 3\n",
         {Tangent, {}, {}},
         "(same (is 40 b) (abs (* (distance (is 10 a) (is 10 b)) (sin (- (angle (is 10 a) (is 10 b)) (way "
         "a))))))"},
        {"CIRCLE 1,1 3\nCIRCLE 7,2 1\n",
         {Tangent, {}, {}},
         "(same (distance (is 10 a) (is 10 b)) (+ (is 40 a) (is 40 b)))"},
        {"CIRCLE 1,1 3\nCIRCLE 5,2 1\n", {Concentric, {}, {}}, "(same (distance (is 10 a) (is 10 b)) 0)"},
        {"CIRCLE 1,1 3\nCIRCLE 5,2 1\n", {Equal, {}, {}}, "(same (is 40 a) (is 40 b))"},
        {"LINE 0,0 10,1 \nPOINT 3,3\n", {Coincident, {}, {}}, "(same (angle (is 10 a) (is 10 b)) (way a))"},
        {"CIRCLE 1,1 3\nPOINT 9,3\n",
         {Coincident, {}, {}},
         "(same (distance (is 10 a) (is 10 b)) (is 40 a))"},
        {"LINE 0,0 10,1 \nLINE 0,5 10,9 \n", {.kind = Angle}, "(same (abs (sin (- (way b) (way a)))) 0.5)"},
        {"CIRCLE 1,1 3\nPOINT 9,3\n", {.kind = Radius}, "(same (is 40 a) 30)"},
        {"ARC 4,0 2,2 0,0\nPOINT 9,3\n", {.kind = Radius}, "(same (is 40 a) 30)"},
        {"ARC 4,0 2,2 0,0\nCIRCLE 5,2 1\n", {Concentric, {}, {}}, "(same (distance (is 10 a) (is 10 b)) 0)"},
        {"POINT 1,1\nPOINT 9,3\n", {.kind = Distance}, "(same (distance (is 10 a) (is 10 b)) 30)"},
        {"POINT 1,1\nLINE 9,3 11,40 \n",
         {.kind = Distance},
         "(same 30 (abs (* (distance (is 10 a) (is 10 b)) (sin (- (angle (is 10 a) (is 10 b)) (way b))))))"},
    };
    // "is" reads one group code of an object, "way" gives a line's direction in radians, and
    // "same" allows 1e-6 of difference, since solved positions aren't exact.
    type("(defun is (code name) (cdr (assoc code (entget name))))\n"
         "(defun way (name) (angle (is 10 name) (is 11 name)))\n(defun same (p q) (equal p q 1e-6))\n");
    for (auto& [objects, rule, expected] : cases) {
        type(objects);
        rule.first = part(0);
        // These three kinds act on a single object; the others need a partner.
        if (rule.kind != Horizontal && rule.kind != Vertical && rule.kind != Radius)
            rule.second = part(1);
        // Each valued rule gets a fresh name with the value 30. For the angle this means degrees:
        // its check expects a sine of 0.5.
        if (rule.hasValue())
            rule.variable = define(ZrDbAssocVariable::freeName(network(), L"v").c_str(), L"30");
        constrain({rule});
        type("REGEN\n(setq a (entnext) b (entnext a))\n");
        // Takes what has been printed so far, so that the T looked for below is the answer to the
        // question.
        said();
        type(std::string(expected) + "\n");
        EXPECT_TRUE(hasSaid("\nT\n")) << objects << expected;
        // Clears the drawing, so that the next pair is again what part and entnext find first.
        type("ERASE ALL \n");
    }
}

TEST_F(ConstrainedObjects, StayInDrawingsAndExchangeFiles)
{
    const TemporaryFolder folder;
    const std::string drawing = (folder / "a.dwg").string(), exchange = (folder / "a.dxf").string();
    drawCorner();
    // Both files are written from the same state before either is opened, so the second doesn't
    // depend on how the first was read.
    type("SAVEAS\n\n" + drawing + "\nDXFOUT\n" + exchange + "\n\n");
    for (const std::string& file : {drawing, exchange}) {
        close();
        // Moving the first line after opening shows that the rules were read back and still work,
        // not merely that the lines are in place.
        type("OPEN\n" + file + "\nMOVE 5,0 \n0,0 0,4\n");
        EXPECT_EQ(lines(), (Lines{{{0, 4}, {10, 4}}, {{10, 4}, {10, 5}}})) << file;
        EXPECT_EQ(expression(L"d1"), "10");
    }
}

TEST_F(ConstrainedObjects, HaveCopiesThatKeepToTheSame)
{
    drawCorner();
    // The copied line goes from 20 to 24 and takes the copy of its neighbour along. The originals
    // stay, so the copied rules must refer to the copies.
    type("COPY ALL \n0,0 0,20\n\nZOOM E MOVE 5,20 \n0,0 0,4\n");
    const Lines copied{{{0, 0}, {10, 0}}, {{10, 0}, {10, 5}}, {{0, 24}, {10, 24}}, {{10, 24}, {10, 25}}};
    EXPECT_EQ(lines(), copied);
    type("COPYBASE 0,0 W -1,-1 11,6 \n");
    newDrawing();
    type("PASTECLIP 0,0\nZOOM E MOVE 5,0 \n0,0 0,4\n");
    EXPECT_EQ(lines(), (Lines{{{0, 4}, {10, 4}}, {{10, 4}, {10, 5}}}));
    // Takes the rules through a block definition, an insertion and exploding. The line is at
    // height 4 by then, hence the pick at 5,4 and the result at 2.
    type("-BLOCK corner\n0,0 ALL \n-INSERT corner\n0,0 1 1 0\nEXPLODE L \nMOVE 5,4 \n0,0 0,-2\n");
    EXPECT_EQ(lines(), (Lines{{{0, 2}, {10, 2}}, {{10, 2}, {10, 5}}}));
}

TEST_F(ConstrainedObjects, AreCopiedWithoutRulesOfErasedOnes)
{
    const TemporaryFolder folder;
    const std::string drawing = (folder / "a.dwg").string();
    type("LINE 0,0 10,0 \nLINE 10,0 10,5 \nLINE 0,9 5,9 \n");
    // No line is that long, so that nothing tidies the group up.
    constrain({{Rule::Coincident, part(0, Part::End), part(1, Part::Start)},
               {.kind = Rule::Distance, .first = part(2), .variable = define(L"d1", L"-3")}});
    // The coincidence still names the erased line when the drawing is saved. Copying its partner
    // after opening must give one more line and not fail over the missing one.
    type("REGEN\nERASE 5,0 \nSAVEAS\n\n" + drawing + "\n");
    close();
    type("OPEN\n" + drawing + "\nCOPY 10,3 \n0,0 5,0\n\n");
    EXPECT_EQ(lines(), (Lines{{{10, 0}, {10, 5}}, {{0, 9}, {5, 9}}, {{15, 0}, {15, 5}}}));
}

TEST_F(ConstrainedObjects, AreScaledAsAWholeWithTheirLengths)
{
    type("LINE 0,0 10,0 \nLINE 10,0 10,5 \nLINE 0,-5 20,-5 \n");
    // The second variable is computed from the first. Its rule is also listed first below, ahead
    // of the length it depends on.
    const ZrDbObjectId length = define(L"d1", L"10"), twice = define(L"twice", L"2*d1");
    constrain({{.kind = Rule::Distance, .first = part(2), .variable = twice},
               {Rule::Coincident, part(0, Part::End), part(1, Part::Start)},
               {.kind = Rule::Distance, .first = part(0), .variable = length}});
    type("REGEN\n");
    const Lines before = lines();
    // With the option C the originals stay and scaled copies are added. The originals' d1 must
    // remain 10 although the copies are twice as long.
    type("SCALE ALL \n0,0 C 2\n");
    Lines after = before;
    after.insert(after.end(), {{{0, 0}, {20, 0}}, {{20, 0}, {20, 10}}, {{0, -10}, {40, -10}}});
    EXPECT_EQ(lines(), after);
    EXPECT_EQ(expression(L"d1"), "10");
    // Without copies the value itself is scaled, 10 to 5. The formula 2*d1 stays as written, since
    // it then gives 10, half of 20, by itself.
    type("U\nSCALE ALL \n0,0 0.5\n");
    EXPECT_EQ(lines(), (Lines{{{0, 0}, {5, 0}}, {{5, 0}, {5, 2.5}}, {{0, -2.5}, {10, -2.5}}}));
    EXPECT_EQ(expression(L"d1"), "5");
    EXPECT_EQ(expression(L"twice"), "2*d1");
    // One step must restore the value along with the lines; otherwise the next evaluation would
    // shrink them again.
    type("U\n");
    EXPECT_EQ(lines(), before);
    EXPECT_EQ(expression(L"d1"), "10");
    // Copies have lengths of their own.
    type("COPY 5,0 \n0,0 0,20\n\nZOOM E BREAK 5,20 F 8,20 12,20\n");
    after = before;
    // Breaking the copy at 8 changes the copy's length. The original is still 10 long, so the two
    // can't share a variable.
    after.push_back({{0, 20}, {8, 20}});
    EXPECT_EQ(lines(), after);
}

TEST_F(ConstrainedObjects, TakeTheirRulesWithThem)
{
    drawCorner();
    type("(entmake '((0 . \"DIMENSION\") (100 . \"ZrDbEntity\") (100 . \"ZrDbDimension\") (10 0 2 0) (70 . 1)"
         " (100 . \"ZrDbAlignedDimension\") (13 0 0 0) (14 10 0 0)))\n");
    // Has the same value as d1, which already governs this line; another value would contradict
    // it.
    const ZrDbObjectId shown = define(L"d2", L"10");
    const ZrDbObjectId group =
        constrain({{.kind = Rule::Distance, .first = part(0), .variable = shown, .dimension = drawn(2)}});
    type("REGEN\n");
    // Erasing either object removes the rule and its variable, which then reads "none". One undo
    // must bring back all of it, including the dimension that went with the line.
    for (const char* erased : {"L", "5,0"}) { // the dimension alone, and the line, which takes it along
        type("ERASE " + std::string(erased) + " \n");
        EXPECT_EQ(ruleCount(group), 0U) << erased;
        EXPECT_EQ(expression(L"d2"), "none") << erased;
        type("U\n");
        EXPECT_EQ(ruleCount(group), 1U) << erased;
        EXPECT_EQ(expression(L"d2"), "10") << erased;
        EXPECT_FALSE(drawn(2).isErased()) << erased;
    }
}

TEST_F(ConstrainedObjects, AreMadeByListPrograms)
{
    // Builds the whole structure by hand. The order is needed because each step uses the name
    // returned by an earlier one: variable, group, network, then the dictionary attached to the
    // lines' owner. The final move works only if all are linked: the first line follows by 2.
    type("LINE 0,0 10,0 \nLINE 10,0 10,5 \n(setq a (entnext) b (entnext a))\n"
         "(setq v (entmakex '((0 . \"ASSOCVARIABLE\") (100 . \"ZrDbAssocVariable\") (1 . \"d1\") (3 . "
         "\"10\"))))\n"
         "(setq g (entmakex (list '(0 . \"ASSOC2DCONSTRAINTGROUP\") '(100 . \"ZrDbAssoc2dConstraintGroup\") "
         "'(70 . 1)"
         " (cons 331 a) '(71 . 2) (cons 332 b) '(72 . 1) '(70 . 10) (cons 331 a) (cons 333 v))))\n"
         "(setq n (entmakex (list '(0 . \"ASSOCNETWORK\") '(100 . \"ZrDbAssocNetwork\") (cons 330 v) (cons "
         "330 g))))\n"
         "(setq d (entmakex '((0 . \"DICTIONARY\") (100 . \"ZrDbDictionary\"))))\n"
         "(setq s (entget (cdr (assoc 330 (entget a)))))\n"
         "(entmod (append (list (car s) (cadr s) '(102 . \"{ZORV_XDICTIONARY\") (cons 360 d) '(102 . \"}\")) "
         "(cddr s)))\n"
         "(dictadd d \"ZORV_ASSOCNETWORK\" n)\nMOVE 10,3 \n0,0 2,0\n");
    EXPECT_EQ(lines(), (Lines{{{2, 0}, {12, 0}}, {{12, 0}, {12, 5}}}));
    type("(entmod (subst '(3 . \"20\") '(3 . \"10\") (entget v)))\n");
    // Changing the variable's entry is enough to resize the line. Just the length is compared, as
    // the solver may move either end, and rounding absorbs its small errors.
    EXPECT_EQ(std::round(lines()[0].to.x - lines()[0].from.x), 20);
    type("U\n");
    EXPECT_EQ(lines()[0], (PlainLine{{2, 0}, {12, 0}}));
}

TEST_F(ConstrainedObjects, HaveValuesThatDependOnOthers)
{
    drawCorner();
    type("LINE 0,9 5,9 \n");
    const ZrDbObjectId twice = define(L"twice", L"2*d1");
    constrain({{.kind = Rule::Distance, .first = part(2), .variable = twice}});
    // Returns the status, so that refusals can be compared. The drawing is locked because this
    // runs outside a command.
    const auto set = [&](const wchar_t* name, const wchar_t* text) {
        const ZrAxDocLock lock(database());
        return zrdbSetAssocVariableNameAndExpression(variable(name), text);
    };
    const auto length = [&](std::size_t index) {
        const PlainLine line = lines()[index];
        return std::round(std::hypot(line.to.x - line.from.x, line.to.y - line.from.y) * 1e6) / 1e6;
    };
    // One text both renames d1 and sets its value. The formula that used the old name is rewritten
    // to 2*width and now gives 24.
    EXPECT_EQ(set(L"d1", L"width = 12"), Zorv::eOk);
    EXPECT_EQ(expression(L"twice"), "2*width");
    EXPECT_EQ(length(0), 12);
    EXPECT_EQ(length(2), 24);
    // In order: a circle through twice, a division by zero, an unknown name, a length that can't
    // be drawn, a name already taken, and a name that begins with a digit.
    const struct {
        const wchar_t* text;
        Zorv::ErrorStatus status;
    } refused[] = {
        {L"twice/2", Zorv::eDependsOnItself}, {L"1/0", Zorv::eBadExpression},
        {L"height+1", Zorv::eBadExpression},  {L"-3", Zorv::eConstraintsConflict}, // no line is that long
        {L"twice=3", Zorv::eKeyExists},       {L"2x=3", Zorv::eBadArgument}};
    for (const auto& [text, status] : refused) {
        EXPECT_EQ(set(L"width", text), status) << zr::toUtf8(text);
        // A refused text must leave no trace, neither in the expression nor in the line that
        // depends on it.
        EXPECT_EQ(expression(L"width"), "12") << zr::toUtf8(text);
        EXPECT_EQ(length(2), 24);
    }
}

TEST_F(ConstrainedObjects, KeepTheirFormulasInOtherDrawings)
{
    const auto lengths = [this] {
        std::vector<double> all;
        for (const PlainLine& line : lines())
            all.push_back(std::round(std::hypot(line.to.x - line.from.x, line.to.y - line.from.y) * 1e6) /
                          1e6);
        return all;
    };
    const auto draw = [this](const wchar_t* width) {
        type("LINE 0,0 10,0 \nLINE 0,9 25,9 \n");
        // The three are defined from left to right, each formula naming the one before. With a
        // width of 10 the lengths are 10 and 2*10+5 = 25.
        const ZrDbObjectId named = define(L"width", width), first = define(L"d1", L"width"),
                           second = define(L"d2", L"2*d1+5");
        // No rule uses the width directly; it reaches the lines through d1, so copying has to
        // bring it along too.
        EXPECT_FALSE(named.isNull());
        constrain({{.kind = Rule::Distance, .first = part(0), .variable = first},
                   {.kind = Rule::Distance, .first = part(1), .variable = second}});
        type("REGEN\n");
    };
    const auto set = [&](const wchar_t* name, const wchar_t* text) {
        const ZrAxDocLock lock(database());
        EXPECT_EQ(zrdbSetAssocVariableNameAndExpression(variable(name), text), Zorv::eOk);
    };
    draw(L"10");
    type("COPYBASE 0,0 ALL \n");
    newDrawing();
    type("PASTECLIP 0,0\nREGEN\n");
    EXPECT_EQ(expression(L"d2"), "2*d1+5");
    set(L"width", L"20");
    EXPECT_EQ(lengths(), (std::vector<double>{20, 45}));
    type("PASTECLIP 0,50\nREGEN\n"); // where the same names mean something else
    // The pasted width of 10 must not merge with the 20 that has the same name here. The new pair
    // keeps 10 and 25 and has a width of its own, width1.
    EXPECT_EQ(lengths(), (std::vector<double>{20, 45, 10, 25}));
    set(L"width", L"30");
    EXPECT_EQ(lengths(), (std::vector<double>{30, 65, 10, 25}));
    set(L"width1", L"12");
    // Changes the second pair alone: 12 and 2*12+5 = 29.
    EXPECT_EQ(lengths(), (std::vector<double>{30, 65, 12, 29}));
    newDrawing();
    // INSUNITS 6 means metres, so 10 and 25 inches become 0.254 and 0.635. The formula can't be
    // kept, since its fixed 5 would then count metres.
    type("INSUNITS 6\nPASTECLIP 0,0\nREGEN\n"); // from inches
    EXPECT_EQ(expression(L"d1"), "0.254") << "the width counts inches";
    EXPECT_EQ(expression(L"d2"), "0.635") << "so does the 5 in it";
    EXPECT_EQ(lengths(), (std::vector<double>{0.254, 0.635}));

    const TemporaryFolder folder;
    const std::string part = (folder / "part.dwg").string();
    newDrawing();
    type("LINE 0,0 10,0 \nLINE 0,9 20,9 \n");
    const ZrDbObjectId first = define(L"d1", L"10"), twice = define(L"d2", L"2*d1");
    // The local string named part hides the fixture's method of that name, so the objects are
    // named through drawn here.
    constrain({{.kind = Rule::Distance, .first = {drawn(0)}, .variable = first},
               {.kind = Rule::Distance, .first = {drawn(1)}, .variable = twice}});
    type("REGEN\nCOPYBASE 0,0 ALL \n-WBLOCK\n" + part + "\n\n0,0 ALL \n");
    newDrawing();
    type("INSUNITS 6\nPASTECLIP 0,0\nREGEN\n");
    set(L"d1", L"0.3");
    EXPECT_EQ(lengths(), (std::vector<double>{0.3, 0.6})) << "of another unit";
    type("OPEN\n" + part + "\n");
    set(L"d1", L"12");
    EXPECT_EQ(lengths(), (std::vector<double>{12, 24})) << "of a part in a file of its own";
}

TEST_F(ConstrainedObjects, HaveCopiesWhoseFormulasNameTheirOwnLengths)
{
    // Runs once with a dimension tied to the rule and a plain copy, and once without one and a
    // scaled copy. In both the copied length is expected to become d3, as d1 and d2 are taken.
    for (const auto& [isShown, copies, expected] :
         {std::tuple(true, "COPY ALL \n0,0 0,20\n\n", Lines{{{0, 20}, {12, 20}}, {{0, 29}, {24, 29}}}),
          {false, "SCALE ALL \n0,0 C 3\n", Lines{{{0, 0}, {12, 0}}, {{0, 27}, {24, 27}}}}}) {
        newDrawing();
        type("LINE 0,0 10,0 \nLINE 0,9 20,9 \n"
             "(entmake '((0 . \"DIMENSION\") (70 . 0) (10 0 -3 0) (13 0 0 0) (14 10 0 0)))\n");
        const ZrDbObjectId first = define(L"d1", L"10"), twice = define(L"d2", L"2*d1");
        constrain({{.kind = Rule::Distance,
                    .first = part(0),
                    .variable = first,
                    .dimension = isShown ? drawn(2) : ZrDbObjectId()},
                   {.kind = Rule::Distance, .first = part(1), .variable = twice}});
        type("REGEN\n" + std::string(copies));
        {
            // The block ends the lock before the lines are compared.
            const ZrAxDocLock lock(database());
            EXPECT_EQ(zrdbSetAssocVariableNameAndExpression(variable(L"d3"), L"12"), Zorv::eOk);
        }
        // The originals keep 10 and 20. If the copied formula still named d1, the second copy
        // wouldn't become 24 when d3 is set to 12.
        Lines all{{{0, 0}, {10, 0}}, {{0, 9}, {20, 9}}};
        all.insert(all.end(), expected.begin(), expected.end());
        EXPECT_EQ(lines(), all) << copies;
    }
}

TEST_F(ConstrainedObjects, LieInThePlaneOfTheUser)
{
    // The flag decides whether a missing group is created; without it the result is null.
    const auto groupOf = [this](bool creates) {
        ZrDbObjectId group;
        inCommand([&] { group = ZrConstrUtil::getConstraintGroup(database(), creates); });
        return group;
    };
    EXPECT_TRUE(groupOf(false).isNull());
    const ZrDbObjectId low = groupOf(true);
    EXPECT_FALSE(low.isNull());
    EXPECT_EQ(groupOf(true), low);
    // Another elevation is another plane, which has no group until one is asked for, and then gets
    // a different one.
    type("ELEVATION 10\n");
    EXPECT_TRUE(groupOf(false).isNull());
    EXPECT_NE(groupOf(true), low);
    // Moving the origin within the plane doesn't change the plane, so the first group is found
    // again.
    type("ELEVATION 0\nUCS 3,3 \n");
    EXPECT_EQ(groupOf(false), low);
}
