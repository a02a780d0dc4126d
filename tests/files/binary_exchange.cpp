// Files that other programs hand over: small records of figures.
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/own_home.h"

#include <cmath>
#include <filesystem>
#include <map>

#include "database/symbol_search.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbTrace.h"
#include "registry/ZrPgpManager.h"

namespace
{
using namespace std::string_literals;
using Byte = unsigned char;
using Word = std::int16_t;
using Long = std::int32_t;

// Appends each value as it lies in memory, so its type decides how many bytes it takes: 1 for
// Byte, 2 for Word, 4 for Long, 8 for double. A plain 10 would go in as an int.
template <class... Values> std::string bytes(Values... values)
{
    std::string text;
    (text.append(reinterpret_cast<const char*>(&values), sizeof values), ...);
    return text;
}

// The suffix s keeps the zero byte at the end, which makes 19 bytes. The offsets told for damaged
// files include them.
const std::string header = "Zorvexa DXB 1.0\r\n\x1A\0"s;

// One byte for the kind, then each number narrowed to 16 bits. Larger values such as 90'000'000,
// and reals, have to go through bytes() instead.
template <class... Numbers> std::string record(int code, Numbers... numbers)
{
    return bytes(static_cast<Byte>(code), static_cast<Word>(numbers)...);
}
} // namespace

class BinaryExchange : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        newDrawing();
    }

    // Puts the header in front but adds no closing zero, so that a test can leave it out.
    void read(const std::string& records)
    {
        type("DXBIN\n" + ownHome.write("figures.dxb", header + records) + "\n");
    }

    // A null id means model space. The walk stands on its first entity once setSpace has
    // succeeded, hence the do loop; cast drops entities of other classes.
    template <class Entity> std::vector<const Entity*> all(ZrDbObjectId space = {})
    {
        std::vector<const Entity*> found;
        ZrDbQuickSpaceIterator walk;
        if (walk.setSpace(space.isNull() ? database()->modelSpaceId() : space))
            do {
                if (const auto* const entity = Entity::cast(walk.impEntity()))
                    found.push_back(entity);
            } while (walk.nextStub());
        return found;
    }
};

TEST_F(BinaryExchange, BringsFiguresOnTheUsersPlane)
{
    type("UCS O 100,0,5\nUCS Z 90\n");                                               // his 1,2 is 98,1,5
    // Kinds 130, 137 and 131 hold just the far end and go on from the figure before. Layer and
    // color stay in force for what follows them. After the zero that ends the figures comes text
    // that must be ignored.
    read(record(1, 0, 0, 3, 0) + record(130, 3, 4) + record(137, 0, 0, 7) +          // lines
         bytes(Byte(129)) + "Other walls\0"s + record(136, 3) + record(3, 1, 2, 4) + // a circle
         record(8, 0, 0, 2) + bytes(Long(0), Long(90'000'000)) +                     // an arc
         record(9, 0, 0, 0, 1, 5, 0, 5, 1) + record(131, 9, 0, 9, 1) +               // traces
         record(136, -1) + record(135, 1) + bytes(Byte(128), 10.0) +               // reals, ten times as long
         bytes(Byte(11), 0.0, 0.0, 1.0, 0.0, 0.0, 1.0, 1.0, 1.0) +                 // a solid
         record(135, 0) + bytes(Byte(128), 1.0) +                                  // integers again
         record(19, 1) + record(134, 2, 2) + record(20, 0, 0) + record(20, 6, 0) + // a closed polyline
         bytes(Byte(133), Long(65'536)) + record(20, 6, 6) + record(17) + "\0gone"s);

    // His x,y,z is 100-y,x,5+z in the world: 3,4 becomes 96,3,5, and 0,0,7 becomes 100,0,12.
    EXPECT_EQ(linesOf(database()),
              (Lines{{{100, 0, 5}, {100, 3, 5}}, {{100, 3, 5}, {96, 3, 5}}, {{96, 3, 5}, {100, 0, 12}}}));
    ASSERT_EQ(all<ZrDbCircle>().size(), 1u);
    const ZrDbCircle& circle = *all<ZrDbCircle>()[0];
    EXPECT_TRUE(circle.center().isEqualTo({98, 1, 5}));
    EXPECT_EQ(circle.layer(), L"Other walls");
    EXPECT_EQ(circle.colorIndex(), 3);
    ASSERT_EQ(all<ZrDbArc>().size(), 1u);
    ZrGePoint3d start;
    all<ZrDbArc>()[0]->getStartPoint(start);
    EXPECT_TRUE(start.isEqualTo({100, 2, 5}));

    ASSERT_EQ(all<ZrDbTrace>().size(), 2u);
    ZrGePoint3d corner;
    all<ZrDbTrace>()[1]->getVertexAt(1, corner);
    EXPECT_TRUE(corner.isEqualTo({99, 5, 5})) << "it begins where the one before ended";
    ASSERT_EQ(all<ZrDbSolid>().size(), 1u);
    // The corner 1,1 is 10,10 by the scale of ten, and so 90,10,5 in the world.
    all<ZrDbSolid>()[0]->getVertexAt(3, corner);
    EXPECT_TRUE(corner.isEqualTo({90, 10, 5}));
    // The -1 of record 136 has ended color 3; 256 is the color of the layer.
    EXPECT_EQ(all<ZrDbSolid>()[0]->colorIndex(), 256);

    ASSERT_EQ(all<ZrDb2dPolyline>().size(), 1u);
    const auto drawn = all<ZrDb2dPolyline>()[0]->drawnPolyline();
    ASSERT_EQ(drawn->numVerts(), 3u);
    EXPECT_TRUE(drawn->isClosed());
    EXPECT_EQ(drawn->elevation(), 5);
    double bulge = 0, from = 0, to = 0;
    // The 65'536 of record 133 is a bulge of 1 and belongs to the vertex before it, the second.
    drawn->getBulgeAt(1, bulge);
    drawn->getWidthsAt(2, from, to);
    EXPECT_EQ(bulge, 1);
    EXPECT_EQ(to, 2);
    // Record 129 chose a layer for the figures, not for the user.
    EXPECT_EQ(variable<std::string>(L"CLAYER"), "0");
}

TEST_F(BinaryExchange, LeavesTheDrawingAsItWasWhenTheFileIsDamaged)
{
    // These are 9 bytes, so with the header the next record begins at byte 28, where the first
    // case has nothing more. A kind and three words bring the second case to 35.
    const std::string line = record(1, 0, 0, 3, 0);
    const struct {
        std::string records;
        const char* says;
    } cases[] = {
        {line, "damaged at byte 28"},
        {line + record(1, 0, 0, 3), "damaged at byte 35"},
        {line + record(77), "records of kind 77"},
        {line + bytes(Byte(128), std::nan("")) + "\0"s, "damaged at byte 37"},
        {record(19, 0) + record(20, 0, 0) + record(17) + "\0"s, "fewer than two vertices"},
        {record(19, 0) + record(20, 0, 0) + record(20, 1, 1) + "\0\0"s, "damaged at byte 33"},
        {record(19, 0) + record(1), "Polylines have no records of kind 1."},
        {line + bytes(Byte(129)) + std::string(249, 'x') + "\0\0"s, "too long"},
        {line + bytes(Byte(129)) + "a*b\0\0"s, "No layer can have the name \"a*b\""},
    };
    for (const auto& [records, says] : cases) {
        read(records);
        EXPECT_TRUE(hasSaid(says)) << says;
        // The drawing isn't renewed between the cases, so a good line in front of the damage would
        // be found here.
        EXPECT_EQ(linesOf(database()), Lines{}) << says;
    }
    type("DXBIN\n" + ownHome.write("text.dxb", "no figures") + "\n");
    EXPECT_TRUE(hasSaid("isn't a binary exchange file"));
    EXPECT_EQ(prompt(), "Command: ");
}

// A program of the alias file leaves what it has drawn in a file beside it.
TEST_F(BinaryExchange, TakesInWhatProgramsDraw)
{
    namespace fs = std::filesystem;
    // The working folder belongs to the whole process, so it is put back at the end.
    const fs::path before = fs::current_path();
    ownHome.write("made/figures", header + record(132, 1, 1) + record(1, 1, 1, 3, 0) + "\0"s);
    fs::current_path(ownHome.folder + "/made");
    const fs::path aliases = fs::path(std::getenv("XDG_DATA_HOME")) / "zorv/zorvUser.pgp";
    const auto readAliases = [&] { inApplication([] { ZrPgpManager::instance()->loadPgpDocuments(); }); };
    // The last field decides what becomes of the figures: 1 puts them into the drawing, 2 makes a
    // block with the name that was asked for.
    std::ofstream(aliases) << "DRAWS,cp figures '$cmd.dxb',0,,1\n"
                              "PART,cp figures '$cmd.dxb'; echo made,0,*Name: ,2\n"
                              "BREAKS,rm figures; false,0,,1\n";
    readAliases();
    type("DRAWS\n");
    EXPECT_EQ(linesOf(database()), (Lines{{{1, 1, 0}, {3, 0, 0}}}));
    type("U\n");
    EXPECT_EQ(linesOf(database()), Lines{});

    type("PART\nbad*name\n");
    EXPECT_TRUE(hasSaid("can't be the name of a block"));
    type("PART\nLeg\n");
    ZrDbObjectId block;
    ASSERT_EQ(ZrDbSymbolUtilities::getBlockId(block, L"Leg", database()), Zorv::eOk);
    EXPECT_EQ(all<ZrDbLine>(block).size(), 1u);
    // Record 132 gives the origin of the block; DRAWS above left the line where it was.
    EXPECT_TRUE(ZrDbObjectPointer<ZrDbBlockTableRecord>(block)->origin().isEqualTo({1, 1, 0}));
    EXPECT_EQ(linesOf(database()), Lines{});
    type("PART\nleg\n");
    EXPECT_TRUE(hasSaid("There is a block with the name \"leg\" already."));

    type("BREAKS\n"); // what an earlier one has left stays where it is
    EXPECT_TRUE(hasSaid("The program ended with an error."));
    EXPECT_EQ(linesOf(database()), Lines{});
    // Without the file, reading the aliases again takes these commands away from later tests.
    fs::remove(aliases);
    readAliases();
    fs::current_path(before);
}
