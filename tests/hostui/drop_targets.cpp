// Modules that take what is dragged over the drawing.
#include "hostui/drop_targets.h"
#include "support/Drafting.h"

#include <stdexcept>

namespace
{
// Its answer to a drag can be changed while it is registered, so one target can first decline and
// later take the same thing. left counts how often it was told that the drag went away.
struct Target : COleDropTarget {
    DWORD answer = DropTargets::notTaken;
    int left = 0;

    DWORD OnDragEnter(CWnd*, COleDataObject*, DWORD, CPoint) override { return answer; }
    void OnDragLeave(CWnd*) override { ++left; }
    BOOL OnDrop(CWnd*, COleDataObject*, DWORD, CPoint) override { return answer == 1; } // an older one
};
struct FailingTarget : COleDropTarget {
    DWORD OnDragEnter(CWnd*, COleDataObject*, DWORD, CPoint) override { throw std::runtime_error("no way"); }
};
} // namespace

TEST_F(Drafting, AsksDropTargetsInTurnUntilOneTakesWhatIsDragged)
{
    FailingTarget failing;
    Target first, second, only;
    COleDataObject data;
    // The failing target is registered along with the others. Its exception may not keep them from
    // being asked; line by line below, second still gets its turn.
    for (COleDropTarget* const each : std::initializer_list<COleDropTarget*>{&failing, &first, &second})
        EXPECT_TRUE(AddZRXDropTarget(each));
    // A target that is registered already is refused, so it can't be asked twice.
    EXPECT_FALSE(AddZRXDropTarget(&first));
    inApplication([&] {
        EXPECT_EQ(DropTargets::drag(data, 0, {1, 1}, true), DropTargets::notTaken);
        EXPECT_EQ(DropTargets::drop(data, 1, {1, 1}), DropTargets::notTaken);
        second.answer = 1;
        EXPECT_EQ(DropTargets::drag(data, 0, {1, 1}, true), 1U);
        EXPECT_EQ(DropTargets::drop(data, 1, {1, 1}), 1U);
        // second would still answer 1, but while an override is set its answer alone counts, and
        // that is notTaken.
        EXPECT_TRUE(SetOverrideDropTarget(&only));
        EXPECT_FALSE(SetOverrideDropTarget(&first));
        EXPECT_EQ(DropTargets::drag(data, 0, {1, 1}, true), DropTargets::notTaken);
        EXPECT_TRUE(RemoveOverrideDropTarget(&only));
        DropTargets::leave();
    });
    EXPECT_EQ(first.left + second.left + only.left, 2);
    EXPECT_TRUE(hasSaid("no way"));
    // The targets live on this stack, so they are taken out before the test ends.
    for (COleDropTarget* const each : std::initializer_list<COleDropTarget*>{&failing, &first, &second})
        EXPECT_TRUE(RemoveZRXDropTarget(each));
}
