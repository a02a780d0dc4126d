#include "support/Drafting.h"
#include "support/lines.h"

#include "input/ZrEdJig.h"

namespace
{

// A level line, by its length.
class LengthJig : public ZrEdJig
{
public:
    DragStatus sampler() override
    {
        setUserInputControls(NotNegative | NotZero);
        setKeywordList(L"Short _ Short");
        return acquireDist(length, ZrGePoint3d(1, 1, 0));
    }
    bool update() override { return line->setEndPoint({1 + length, 1, 0}) == Zorv::eOk; }
    ZrDbEntity* entity() const override { return line; }

    ZrDbLine* line = new ZrDbLine({1, 1, 0}, {1, 1, 0});
    double length = 0;
};

class Jigs : public Drafting
{
};

} // namespace

TEST_F(Jigs, DragOneEntityUntilItIsRight)
{
    int status = 99;
    ZrDbObjectId id;
    double shown = 0;
    inCommand([&] {
        LengthJig jig;
        jig.setDispPrompt(L"Length: ");
        status = jig.drag();
        shown = jig.length;
        if (status == ZrEdJig::Normal)
            id = jig.append();
        else
            delete jig.line;
    });
    EXPECT_NE(prompt().find("Length: "), std::string::npos);
    move({500, 500});
    type("-2\n5\n");
    EXPECT_EQ(status, ZrEdJig::Normal);
    EXPECT_EQ(shown, 5);
    EXPECT_FALSE(id.isNull());
    EXPECT_EQ(linesOf(database()), (Lines{{{1, 1}, {6, 1}}}));

    inCommand([&] {
        LengthJig jig;
        status = jig.drag();
        delete jig.line;
    });
    type("s\n");
    EXPECT_EQ(status, ZrEdJig::FirstKeyword);
}
