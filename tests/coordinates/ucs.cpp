#include "support/CurveDrafting.h"
#include "support/lines.h"

using UserSystems = CurveDrafting;

TEST_F(UserSystems, PlaceWhatIsTyped)
{
    newDrawing();
    const struct {
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"UCS\n2,3\n\n", "line 2,3 3,3\n"}, {"UCS\nZ\n90\n", "line 2,3 2,4\n"}, // from the one before
        {"UCS\nP\n", "line 2,3 3,3\n"},     {"UCS\n1,0\n1,1\n\n", "line 3,3 3,4\n"},
        {"U\nU\n", "line 2,3 3,3\n"}, // the line, and the system
        {"UCS\n\n", "line 0,0 1,0\n"},      {"UCS\nX\n90\n", "line 0,0 1,0\n"},
        {"UCS\nW\n", "line 0,0 1,0\n"},
    };
    for (const auto& [typed, expected] : cases) {
        type(typed);
        type("LINE\n0,0\n1,0\n\n");
        const std::string all = drawn();
        const std::size_t last = all.rfind('\n', all.size() - 2);
        EXPECT_EQ(last == std::string::npos ? all : all.substr(last + 1), expected) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
    }
}

TEST_F(UserSystems, BelongToTheirDrawing)
{
    newDrawing();
    type("UCS\n2,3\n\n");
    newDrawing();
    type("LINE\n0,0\n1,0\n\n");
    EXPECT_EQ(drawn(), "line 0,0 1,0\n");
    close();
    type("LINE\n0,0\n1,0\n\n");
    EXPECT_EQ(drawn(), "line 2,3 3,3\n");
}

TEST_F(UserSystems, HoldThePointerAndKeepTheLastPoint)
{
    newDrawing();
    type("UCS\n0,0,5\n\nLINE\n1,1\n");
    click({300, 300});
    type("\nUCS\nW\n");
    const Lines lines = linesOf(database());
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_NEAR(lines[0].to.z, 5, 1e-9);

    type("LINE\n1,2,3\n4,5,6\n\nUCS\nX\n90\nLINE\n@\n@1,0\n\nUCS\nW\n");
    EXPECT_EQ(linesOf(database()).back(), (PlainLine{{4, 5, 6}, {5, 5, 6}}));
}
