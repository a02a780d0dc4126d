// What modules use while they drag something of their own.
#include "support/CurveDrafting.h"

#include "database/classic_lists.h"
#include "database/ZrDbBlockReference.h"
#include "documents/DocumentActivity.h"
#include "modeler/solid.h"
#include "modules/dragging/SelectedDataInDragger.h"
#include "modules/dragging/ZrDimUcsFaceMonitor.h"
#include "scripting/application_input.h"
#include "scripting/entity_picks.h"
#include "scripting/selection_request.h"
#include "scripting/selection_sets.h"

#include <optional>

using Modules = CurveDrafting;

namespace
{
// A jig whose entity stays as it is, for tests in which only the sampler matters. It keeps the
// line and lends out a bare pointer, so it has to outlive the drag.
struct StandingLineJig : ZrEdJig {
    bool update() override { return true; }
    ZrDbEntity* entity() const override { return line.get(); }
    std::unique_ptr<ZrDbLine> line = std::make_unique<ZrDbLine>(ZrGePoint3d(), ZrGePoint3d(0, 1, 0));
};
} // namespace

TEST_F(Modules, FollowTheFacesOfSolids)
{
    type("BOX 0,0 4,4 2\nZOOM C 2,2 8\n");
    // Optional, so that the monitor can be made and destroyed inside inApplication while the test
    // holds it in between.
    std::optional<ZrDimUcsFaceMonitor> monitor;
    inApplication([&] {
        monitor.emplace();
        monitor->setEnableMonitor(true);
    });
    type("LINE\n");
    ZrGeMatrix3d plane;
    const auto originAt = [&](double x, double y) {
        moveTo(x, y);
        // Gives the height of the plane's origin, or -1 where there is no face. No face in this
        // test lies at -1, so the two can't be confused.
        return monitor->getUcsPlaneCoordinate(plane) ? (plane * ZrGePoint3d()).z : -1;
    };
    EXPECT_EQ(originAt(2, 2.5), 2) << "on top of it";
    EXPECT_EQ(originAt(5, 5), -1);
    EXPECT_TRUE(monitor->face().objectIds().isEmpty());
    cancel();
    // The box becomes a block that is inserted one up, and that insert becomes a block that is
    // inserted one up again. Its top goes from 2 to 3 to 4.
    type("-BLOCK\nBOX\n0,0\nL\n\n-INSERT\nBOX\n0,0,1\n1\n1\n0\n-BLOCK\nTABLE\n0,0\nL\n\n-INSERT\nTABLE\n0,0,"
         "1\n1\n1\n0\nLINE\n");
    EXPECT_EQ(originAt(2, 2.5), 4) << "in a block";
    // The two block references and the solid, with the solid last.
    EXPECT_EQ(monitor->face().objectIds().length(), 3);
    EXPECT_EQ(monitor->face().objectIds().last().objectClass(), ZrDb3dSolid::desc());
    cancel();
    inApplication([&] { monitor.reset(); });
}

TEST_F(Modules, PickObjectsWhileTheyDrag)
{
    // The insert at 0,2 lifts the block's line from height 1 to 3. The original is gone from the
    // drawing, so 3,3 is on the line and 2,6 on nothing.
    type("LINE 1,1 5,1 \n-BLOCK\nB\n0,0\nL\n\n-INSERT\nB\n0,2\n1\n1\n0\n");
    struct Jig : StandingLineJig {
        DragStatus sampler() override
        {
            object.selectEntity(*this);
            return object.drag_stat();
        }
        SelectedDataInDragger object;
    } jig;
    inCommand([&] { jig.drag(); });
    moveTo(2, 6);
    EXPECT_TRUE(jig.object.getSelectedId().isNull());
    moveTo(3, 3);
    clickAt(3, 3);
    // The pick reaches the line inside the block; the reference around it is told apart as the
    // parent, and its transform takes 0,0 to 0,2.
    EXPECT_EQ(jig.object.getSelectedId().objectClass(), ZrDbLine::desc());
    EXPECT_EQ(jig.object.getSelectedParentId().objectClass(), ZrDbBlockReference::desc());
    EXPECT_EQ(jig.object.getBlockTransform() * ZrGePoint3d(), ZrGePoint3d(0, 2, 0));
}

TEST_F(Modules, AskForObjectsWhileTheyDrag)
{
    type("LINE 1,1 5,1 \n-BLOCK\nB\n0,0\nL\n\n-INSERT\nB\n0,2\n1\n1\n0\n");
    struct Jig : StandingLineJig {
        DragStatus sampler() override
        {
            const NestedPickAnswer answer{&part, matrix, &containers};
            // Keywords hold for one request, so they are set again for each sample.
            zredInitGet(0, L"Next Last");
            status = zredNEntSelPExInDragger(L"Part? ", point, 0, answer, 0, input);
            // The list is the caller's to free, once for each sample. Setting the pointer to null
            // with the same step keeps the next round from freeing it twice.
            zrutRelRb(std::exchange(containers, nullptr));
            ++samples;
            if (isDragged()) {
                zds_name set{};
                // Ordinary requests are refused while the jig is dragged, even those that would
                // need no pointer.
                EXPECT_EQ(zredSSGet(L"_X", nullptr, nullptr, nullptr, &set), ListStatus::Rejected);
                EXPECT_EQ(zredEntSel(nullptr, &set, point), ListStatus::Rejected);
                // With the point given there is nothing to ask the user, so this request works
                // during the drag and finds what the sampler has found.
                atPoint = zredSSGet(L"_:e:n:t", point, nullptr, nullptr, &set);
                zredSSFree(&set);
            }
            return static_cast<DragStatus>(input);
        }
        zds_name part{};
        double point[3] = {}, matrix[4][4] = {};
        resbuf* containers = nullptr;
        int status = 0, input = 0, atPoint = 0, samples = 0;
    } jig;
    inCommand([&] { jig.drag(); });
    EXPECT_EQ(prompt(), "Part? ");
    moveTo(2, 6);
    EXPECT_EQ(jig.status, ListStatus::Error) << "nothing lies there";
    EXPECT_EQ(jig.atPoint, ListStatus::Error);
    moveTo(3, 3);
    EXPECT_EQ(jig.status, ListStatus::Normal);
    EXPECT_EQ(jig.atPoint, ListStatus::Normal);
    // The shift stands in the last column, and row 1 is y: the 2 from the insert at 0,2.
    EXPECT_EQ(jig.matrix[1][3], 2);
    EXPECT_EQ(said().find("Part? "), std::string::npos) << "asked once";
    type("last\n");
    EXPECT_EQ(jig.status, ListStatus::Keyword);
    // Last is the second of the two keywords, hence 2. It also ends the jig, as the prompt for
    // commands shows.
    EXPECT_EQ(jig.input, 2);
    EXPECT_EQ(prompt(), "Command: ");
}
