// Programs change how objects look and snap without classes of their own.
#include "application/current_drawing.h"
#include "database/curves/snap_points.h"
#include "database/entity_overrules.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "display/partial_regeneration.h"
#include "gi/ZrGiDrawableOverrule.h"
#include "gi/ZrGiGeometry.h"
#include "gi/ZrGiWorldDraw.h"
#include "support/lines.h"
#include "support/seen_colours.h"

using Overrules = DrawnObjects;

namespace
{
// Registration lasts as long as the object does: the constructor enters this object for ZrDbLine
// and the destructor takes it out. A test therefore switches an overrule on by declaring a local
// and off by leaving its block.
template <class Overrule> struct Registered : Overrule {
    Registered() { ZrRxOverrule::addOverrule(ZrDbLine::desc(), this); }
    ~Registered() override { ZrRxOverrule::removeOverrule(ZrDbLine::desc(), this); }
    bool isApplicable(const ZrRxObject*) const override { return true; }
};

struct Counted : Registered<ZrGiDrawableOverrule> {
    bool worldDraw(ZrGiDrawable* drawable, ZrGiWorldDraw* draw) override
    {
        ++times;
        return ZrGiDrawableOverrule::worldDraw(drawable, draw);
    }
    int times = 0;
};

// A second line above the own one.
struct Doubled : Registered<ZrGiDrawableOverrule> {
    // The transform moves the first drawing up by 2, so a line at y = 1 also appears at y = 3. It
    // has to be popped before the second call, or the line's own picture would move as well.
    bool worldDraw(ZrGiDrawable* drawable, ZrGiWorldDraw* draw) override
    {
        draw->geometry().pushModelTransform(ZrGeMatrix3d::translation({0, 2, 0}));
        ZrGiDrawableOverrule::worldDraw(drawable, draw);
        draw->geometry().popModelTransform();
        return ZrGiDrawableOverrule::worldDraw(drawable, draw);
    }
};

struct Hidden : Registered<ZrDbVisibilityOverrule> {
    ZrDb::Visibility visibility(const ZrDbEntity*) override { return ZrDb::kInvisible; }
};

// The end is where a quarter of the line is.
struct Shifted : Registered<ZrDbOsnapOverrule> {
    Zorv::ErrorStatus getOsnapPoints(const ZrDbEntity* entity, int mode, long long marker,
                                     const ZrGePoint3d& pick, const ZrGePoint3d& last,
                                     const ZrGeMatrix3d& view, ZrArray<ZrGePoint3d>& points,
                                     ZrArray<int>& ids, const ZrGeMatrix3d& insertion) override
    {
        // Other modes go to the base class, so MID still finds the true middle.
        if (mode != zr::SnapEnd)
            return ZrDbOsnapOverrule::getOsnapPoints(entity, mode, marker, pick, last, view, points, ids,
                                                     insertion);
        // Worked out by hand for the line from (1, 1) to (9, 1): 1 + 8 / 4 = 3. The entity is not
        // looked at, so another line would get this same point.
        points.append(ZrGePoint3d(3, 1, 0));
        return Zorv::eOk;
    }
};
} // namespace

TEST_F(Overrules, ChangeWhatIsDrawnAndWhereItSnaps)
{
    type("LINE\n1,1\n9,1\n\n");
    {
        Doubled doubled;
        type("REGEN\n");
        EXPECT_TRUE(colourAt(5, 1));
        EXPECT_TRUE(colourAt(5, 3));
        Hidden hidden;
        type("REGEN\n");
        EXPECT_FALSE(colourAt(5, 1));
    }
    // Both overrules went out of force at the brace above; regenerating shows the line at y = 1
    // again and drops the copy at y = 3.
    type("REGEN\n");
    EXPECT_TRUE(colourAt(5, 1));
    EXPECT_FALSE(colourAt(5, 3));

    Shifted shifted;
    type("LINE\nEND\n");
    // The click is next to the real end at x = 9. A start at x = 3 can therefore come from Shifted
    // alone.
    click(pixelOf(8.95, 1));
    type("9,5\n\nLINE\nMID\n");
    click(pixelOf(5.05, 1));
    type("9,5\n\n");
    const auto drawn = linesOf(database());
    EXPECT_NEAR(drawn[1].from.x, 3, 1e-9);
    EXPECT_NEAR(drawn[2].from.x, 5, 1e-9);
}

TEST_F(Overrules, MayDependOnRecordsThatNoPropertyNames)
{
    type("LINE\n1,1\n9,1\n\n");
    picture();
    Counted counted;
    // Leans the current text style a little further, has the picture brought up to date, and
    // returns how often lines were drawn meanwhile. The count goes back to 0, so each call counts
    // for itself.
    const auto changeStyle = [&] {
        inCommand([&] {
            ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(curDwg->textstyle(), ZrDb::kForWrite);
            style->setObliquingAngle(style->obliquingAngle() + 0.1);
        });
        picture();
        return std::exchange(counted.times, 0);
    };
    EXPECT_EQ(changeStyle(), 0);
    // Once the class is said to depend on text styles, the same change that drew nothing before
    // has to draw the line again.
    EXPECT_EQ(zredPutPropChangeFlags(ZrDbLine::desc(), 0, PropertyKind::TextStyles), Zorv::eOk);
    EXPECT_GT(changeStyle(), 0);
    // The flags belong to the class and do not end with a local, so they are set back by hand.
    zredPutPropChangeFlags(ZrDbLine::desc(), 0, 0);
    EXPECT_EQ(zredPutPropChangeFlags(nullptr, 0, 0), Zorv::eNullObject);
}
