// What modules use while they drag something of their own.
#include "support/CurveDrafting.h"

#include "database/ZrDbBlockReference.h"
#include "dragging/SelectedDataInDragger.h"
#include "dragging/ZrDimUcsFaceMonitor.h"

#include <optional>

using Modules = CurveDrafting;

TEST_F(Modules, FollowTheFacesOfSolids)
{
    type("BOX 0,0 4,4 2\nZOOM C 2,2 8\n");
    std::optional<ZrDimUcsFaceMonitor> monitor;
    inApplication([&] {
        monitor.emplace();
        monitor->setEnableMonitor(true);
    });
    type("LINE\n");
    ZrGeMatrix3d plane;
    const auto originAt = [&](double x, double y) {
        moveTo(x, y);
        return monitor->getUcsPlaneCoordinate(plane) ? (plane * ZrGePoint3d()).z : -1;
    };
    EXPECT_EQ(originAt(2, 2.5), 2) << "on top of it";
    EXPECT_EQ(originAt(5, 5), -1);
    EXPECT_TRUE(monitor->face().objectIds().isEmpty());
    cancel();
    inApplication([&] { monitor.reset(); });
}

TEST_F(Modules, PickObjectsWhileTheyDrag)
{
    type("LINE 1,1 5,1 \n-BLOCK\nB\n0,0\nL\n\n-INSERT\nB\n0,2\n1\n1\n0\n");
    struct Jig : ZrEdJig {
        DragStatus sampler() override
        {
            object.selectEntity(*this);
            return object.drag_stat();
        }
        bool update() override { return true; }
        ZrDbEntity* entity() const override { return line.get(); }
        std::unique_ptr<ZrDbLine> line = std::make_unique<ZrDbLine>(ZrGePoint3d(), ZrGePoint3d(0, 1, 0));
        SelectedDataInDragger object;
    } jig;
    inCommand([&] { jig.drag(); });
    moveTo(2, 6);
    EXPECT_TRUE(jig.object.getSelectedId().isNull());
    moveTo(3, 3);
    clickAt(3, 3);
    EXPECT_EQ(jig.object.getSelectedId().objectClass(), ZrDbLine::desc());
    EXPECT_EQ(jig.object.getSelectedParentId().objectClass(), ZrDbBlockReference::desc());
    EXPECT_EQ(jig.object.getBlockTransform() * ZrGePoint3d(), ZrGePoint3d(0, 2, 0));
}
