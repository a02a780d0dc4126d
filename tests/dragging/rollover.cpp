// What stands out under the pointer before it is clicked.
#include "selection/shown_lines.h"

#include "database/open_objects.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLine.h"
#include "display/entity_segments.h"
#include "dragging/rollover_blocker.h"

namespace
{

struct Rollover : ShownLines {
    void SetUp() override
    {
        Drafting::SetUp();
        type("LINE 0,0 10,0 \nLINE 0,5 10,5 \nLINE 0,8 10,8 \n");
    }
    // Heights of the lines that stand out.
    std::string shown() const
    {
        std::string text;
        for (ZrDbStub* each = zrdbSpaceOf(database()->modelSpaceId())->first(); each;
             each = ZrDbSpace::next(each))
            if (ZrDisplay::curDisplay()->SegmentIsHighlighted(segmentOf(each)))
                text += std::to_string(std::lround(ZrDbObjectPointer<ZrDbLine>(each)->startPoint().y)) + ' ';
        return text;
    }
    std::string restAt(double x, double y)
    {
        move(at(x, y));
        wait(10);
        return shown();
    }
};

} // namespace

TEST_F(Rollover, MarksTheObjectUnderARestingPointer)
{
    move(at(5, 0));
    EXPECT_EQ(shown(), "") << "it has only come";
    wait(10);
    EXPECT_EQ(shown(), "0 ");
    EXPECT_EQ(restAt(5, 5), "0 ") << "the old one stays for a moment";
    EXPECT_EQ(restAt(4, 0), "0 ");
    wait(30);
    EXPECT_EQ(shown(), "0 ") << "the pointer came back";
    restAt(5, 5);
    wait(30);
    EXPECT_EQ(shown(), "5 ");
    restAt(5, 3);
    wait(30);
    EXPECT_EQ(shown(), "");
}
