#include <fstream>
#include <iterator>

#include "database/open_objects.h"
#include "modeler/surface.h"
#include "support/Drafting.h"
#include "support/solids.h"
#include "support/temporary_folder.h"

namespace
{
class ShapeFiles : public Drafting
{
protected:
    std::string file(const char* name) const { return m_folder / name; }
    std::string written() const
    {
        std::ifstream in(file("a.sat"));
        return {std::istreambuf_iterator<char>(in), {}};
    }
    void read(const std::string& text)
    {
        std::ofstream(file("b.sat")) << text;
        type("ACISIN " + file("b.sat") + "\n");
    }

private:
    TemporaryFolder m_folder;
};
} // namespace

TEST_F(ShapeFiles, AllKindsComeBack)
{
    type("CYLINDER 0,0\n2\n5\nLINE 20,0 24,0\n\nTORUS 50,0\n4\n1\nCIRCLE 30,0\n3\nZOOM E\nREGION L\n\n");
    type("PLANESURF 40,0 42,3\nSPHERE 1,0,4\n1.5\nSUBTRACT -2,0\n\nL\n\n");
    const Volumes before = volumesOf(database());
    type("ACISOUT ALL\n\n" + file("a.sat") + "\n");
    EXPECT_TRUE(hasSaid("One object is no solid"));

    newDrawing();
    type("ACISIN " + file("a.sat") + "\n");
    EXPECT_TRUE(hasSaid("Objects read: 4"));
    EXPECT_EQ(volumesOf(database()), before);
    type("U\n");
    EXPECT_TRUE(volumesOf(database()).empty());
}

TEST_F(ShapeFiles, DamagedFilesAddNothing)
{
    type("BOX 0,0 1,1 1\nCYLINDER 5,0\n1\n1\nACISOUT ALL\n\n" + file("a.sat") + "\n");
    const std::string good = written();
    newDrawing();
    const std::size_t second = good.find("\nsolid", good.find("solid") + 1);
    const auto with = [&](std::size_t place, std::size_t size, const char* other) {
        return std::string(good).replace(place, size, other);
    };
    const std::pair<std::string, const char*> cases[] = {
        {"", "isn't a file"},
        {"400 0 1 0\n", "isn't a file"},
        {good.substr(0, good.size() / 2), "damaged"},
        {good.substr(0, second + 1), "damaged"},
        {good + "more", "damaged"},
        {with(second + 7, 0, "2000000000 "), "damaged"},
        {with(second + 7, 0, "-1 "), "damaged"},
        {with(good.find("solid"), 5, "cloud"), "damaged"},
        {with(good.find("1e-07"), 5, "1e300"), "damaged"},
        {with(good.find("\n6 0 1 2 3 4 5"), 14, "\n5 0 1 2 3 4"), "can exist"}, // a box without its lid
        {with(good.find("solid"), 5, "region"), "can exist"},
    };
    for (const auto& [text, reason] : cases) {
        read(text);
        const std::string answer = said();
        EXPECT_NE(answer.find("Nothing was added"), std::string::npos) << reason;
        EXPECT_NE(answer.find(reason), std::string::npos) << answer;
        EXPECT_TRUE(volumesOf(database()).empty());
    }
    type("ACISIN " + file("none.sat") + "\n");
    cancel();
    read(good);
    EXPECT_EQ(volumesOf(database()).size(), 2u);
}
