/*
 * Writes solids, regions and surfaces to text files with ACISOUT, reads them back with ACISIN and
 * holds the volumes against those measured before. The fixture keeps the files in a folder of its
 * own and turns short names into paths there. Damaged texts are made mostly by altering one that
 * the program has just written, and go through read() into an empty drawing, where a reason must
 * be given and nothing may appear. Two tests take DXF files instead, one to read a solid without a
 * part of its record and one to count the lines drawn for its edges.
 */
#include <algorithm>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <span>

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
    std::string written(const char* name) const
    {
        std::ifstream in(file(name));
        return {std::istreambuf_iterator<char>(in), {}};
    }
    // Texts, and why they are refused.
    void expectNothingFrom(std::span<const std::pair<std::string, const char*>> cases)
    {
        // The cases share one drawing, so something added by one of them would also fail those
        // after it.
        for (const auto& [text, reason] : cases) {
            read(text);
            const std::string answer = said();
            EXPECT_NE(answer.find("Nothing was added"), std::string::npos) << reason;
            EXPECT_NE(answer.find(reason), std::string::npos) << answer;
            EXPECT_TRUE(volumesOf(database()).empty());
        }
    }
    void read(const std::string& text)
    {
        // The stream is a temporary that closes at the end of this statement, so the text is whole
        // on disk before the command opens it.
        std::ofstream(file("b.sat")) << text;
        type("ACISIN " + file("b.sat") + "\n");
    }

private:
    TemporaryFolder m_folder;
};
} // namespace

// In the text of other modelers, and in the program's own.
TEST_F(ShapeFiles, AllKindsComeBack)
{
    // Five objects come of this and the next line: a cylinder with a ball taken out of its rim, a
    // line, a torus, a region and a flat surface. Neither format takes the line, hence one left
    // out and four read.
    type("CYLINDER 0,0\n2\n5\nLINE 20,0 24,0\n\nTORUS 50,0\n4\n1\nCIRCLE 30,0\n3\nZOOM E\nREGION L\n\n");
    type("PLANESURF 40,0 42,3\nSPHERE 1,0,4\n1.5\nSUBTRACT -2,0\n\nL\n\n");
    const Volumes before = volumesOf(database());
    for (const char* const name : {"a.sat", "a.shapes"}) {
        type("ACISOUT ALL\n\n" + file(name) + "\n");
        EXPECT_TRUE(hasSaid("Left out: 1"));
    }
    EXPECT_TRUE(written("a.sat").starts_with("700 0 4 0\n"));
    for (const char* const name : {"a.sat", "a.shapes"}) {
        newDrawing();
        type("ACISIN " + file(name) + "\n");
        EXPECT_TRUE(hasSaid("Objects read: 4"));
        EXPECT_EQ(volumesOf(database()), before);
        // One step back has to take away what the whole file brought.
        type("U\n");
        EXPECT_TRUE(volumesOf(database()).empty());
    }
    // The circles of radius 1 lie 5 apart, so their union is one region in two pieces, and it has
    // to return as a region.
    newDrawing();
    type("CIRCLE 0,0 1\nCIRCLE 5,0 1\nREGION ALL \nUNION ALL \nACISOUT ALL \n" + file("p.sat") +
         "\nERASE ALL \n");
    type("ACISIN " + file("p.sat") + "\n(cdr (assoc 0 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("\"REGION\"")) << "in two pieces";
}

// Both rims of the bore pass there, and seams may run through the same place.
TEST_F(ShapeFiles, BallsWithABoreThatTouchesThemFromInsideComeBack)
{
    for (const auto& [bore, name] : {std::pair("1,0,-4", "x.sat"), std::pair("0,1,-4", "y.sat")}) {
        // The ball has radius 2 and the bore, of radius 1, stands 1 beside the middle, so it
        // reaches just 1 + 1 = 2. The ball is kept in a because the cylinder becomes the last
        // object.
        type("ERASE ALL\n\nSPHERE 0,0,0 2\n(setq a (entlast))\nCYLINDER " + std::string(bore) +
             " 1 8\nSUBTRACT !a\n\nL\n\nACISOUT ALL\n\n" + file(name) + "\n");
        const double before = onlyVolumeOf(database());
        type("ERASE ALL\n\nACISIN " + file(name) + "\n");
        EXPECT_NEAR(onlyVolumeOf(database()), before, 1e-4) << bore << said();
    }
}

TEST_F(ShapeFiles, KeepTheirSizeAmongDrawingsOfOtherUnits)
{
    type("INSUNITS 6\nBOX 0,0 2,1 1\nACISOUT ALL\n\n" + file("a.sat") + "\n");
    // Written under unit 6 the box is 2 wide; a drawing in unit 4 has to show 2000. As the box
    // starts at x = 0, its right end is its width.
    for (const auto& [unit, width] : {std::pair("6", 2), {"4", 2000}}) {
        newDrawing();
        type(std::string("INSUNITS ") + unit + "\nACISIN " + file("a.sat") + "\n");
        EXPECT_NEAR(database()->extmax().x, width, 1e-6) << unit;
    }
}

// Bores, rooms inside, tips, poles, cut spheres, roundings, splines, several pieces; and what goes through
// the seams of round faces, which other modelers don't have.
TEST_F(ShapeFiles, OtherModelersGetEveryKindOfFace)
{
    // Each text is typed into a new drawing and has to leave a single solid behind, since one
    // volume is compared.
    const char* const solids[] = {
        "CONE 0,0\n5\n10\n",
        "CONE 0,0\n5\nTop 2 10\n",
        "BOX 0,0 10,10 10\nCYLINDER 5,5\n2\n10\nSUBTRACT 0,0\n\nL\n\n",
        "BOX 0,0 10,10 10\nSPHERE 5,5,5\n2\nSUBTRACT 0,0\n\nL\n\n",
        "BOX 0,0 10,10 10\nSPHERE 10,10,10\n4\nSUBTRACT 0,0\n\nL\n\n",
        "BOX 0,0 10,10 10\nFILLETEDGE 5,0\nRadius 2\n\n\n",
        "CYLINDER Elliptical 0,0 5,0 0,3 10\n",
        "BOX 0,0 1,1 1\nBOX 5,0 6,1 1\nUNION ALL\n\n",
        "BOX 1,1 9,7 2\nCYLINDER 3,4,3 1 A 8,4,3\nUNION ALL\n\n", // they touch along a line
        "HELIX 5,5\n2\n2\nTurns 2 4\nCIRCLE 10,10 0.3\nSWEEP 10.3,10\n\n7,5\n",
        "CYLINDER 0,0,-8\n10\n16\nUCS Y 90\nELLIPSE C 0,0,5 @7<20 1.5\nLINE 0,0,5 0,0,50\n\nUCS W\nZOOM E\n"
        "SWEEP 5,1.5\n\n30,0\nUNION ALL\n\n",
        "CONE 0,0\n5\n10\nCYLINDER 0,0,3\n1\nAxis 9,0,3\nSUBTRACT 0,-5\n\nL\n\n",
        "SPHERE 0,0\n5\nCYLINDER 0,0,0\n1\nAxis 9,0,0\nUNION ALL\n\n",
        "TORUS 0,0\n5\n2\nSPHERE 7,0\n1\nSUBTRACT 0,7\n\nL\n\n",
        "TORUS 0,0\n5\n2\nBOX -3,-3,-9 20,3 18\nSUBTRACT 0,7\n\nL\n\n",
        "ELLIPSE C 0,0\n1,0 0.6\n(command \"REVOLVE\" (entlast) \"\" \"4,0\" \"4,1\" 360)\n", // a ring of
                                                                                              // splines
        // a part of one, turned
        "ELLIPSE C 4610,0 6790,0 1308\n(command \"REVOLVE\" (entlast) \"\" \"0,0\" \"0,1\" 90)\n"
        "ZOOM E\nROTATE ALL \n1,2 37\n",
        // parts of an ellipse that is turned round its own axis: a dished end, and a flat ball
        "ELLIPSE A C 0,0\n4,0 2 0 90\nLINE 0,2 0,0 4,0\n\nREGION ALL\n\n"
        "(command \"REVOLVE\" (entlast) \"\" \"0,0\" \"0,1\" 360)\nMOVE L\n\n0,0 0,6\n",
        "ELLIPSE A C 0,0\n4,0 2 270 90\nLINE 0,2 0,-2\n\nREGION ALL\n\n"
        "(command \"REVOLVE\" (entlast) \"\" \"0,0\" \"0,1\" 360)\nMOVE L\n\n0,0 0,6\n",
        "BOX 0,0 10,6 4\nVPOINT 1,-2,1.5\nZOOM E\nFILLETEDGE R 0.8 10,6,2\n\n\nFILLETEDGE R 0.5 5,6,0\n\n\n",
        // a hole that touches the wall beside it
        "ZOOM -60,-60 60,60\nUCS X 90\nPLINE -50,0 50,0 50,12 25,12 25,45 -25,45 -25,12 -50,12 C\n"
        "EXTRUDE L\n\n40\nUCS W\nMOVE L\n\n0,20\n\nPLINE -30,-20 30,-20 A 30,20 L -30,20 A CL\n"
        "EXTRUDE L\n\n80\nINTERSECT ALL\n\nCYLINDER 30,0\n5\n12\nSUBTRACT 0,-20\n\nL\n\n",
    };
    for (const char* const solid : solids) {
        newDrawing();
        type(std::string("ZOOM 0,0 12,12\n") + solid);
        const double before = onlyVolumeOf(database());
        type("ACISOUT ALL\n\n" + file("a.sat") + "\n");
        newDrawing();
        type("ACISIN " + file("a.sat") + "\n");
        // Were the next export to fail, the import would otherwise read this file and measure the
        // solid before.
        std::filesystem::remove(file("a.sat"));
        // Above a volume of a million the tolerance grows with it: the quarter ring from the
        // ellipse round 4610,0 has about 6.5e10, so about 65 is allowed.
        EXPECT_NEAR(onlyVolumeOf(database()), before, std::max(1e-3, 1e-9 * before)) << solid;
    }
}

// As others write them: without this program's own bytes.
TEST_F(ShapeFiles, SolidsOfOthersExchangeFilesAreRead)
{
    type("CYLINDER 0,0\n2\n5\nDXFOUT\n" + file("a.dxf") + "\n16\n");
    const double volume = onlyVolumeOf(database());
    std::string text = written("a.dxf");
    // The cut goes from the class mark up to the line that begins the next object. Were the mark
    // absent, own would be npos, the greatest value there is, and the assertion would stop the
    // test before the erasing.
    const std::size_t own = text.find("100\nZrDb3dSolid\n"), next = text.find("\n  0\n", own);
    ASSERT_LT(own, next);
    text.erase(own, next + 1 - own);
    std::ofstream(file("b.dxf")) << text;
    newDrawing();
    type("DXFIN\n" + file("b.dxf") + "\n");
    EXPECT_EQ(onlyVolumeOf(database()), volume);
}

TEST_F(ShapeFiles, OldExchangeFilesHaveEachEdgeOnce)
{
    type("BOX 0,0\n2,3\n5\nDXFOUT\n" + file("a.dxf") + "\nV R12\n16\n");
    const std::string text = written("a.dxf");
    int lines = 0;
    for (std::size_t at = text.find("\nLINE\n"); at != text.npos; at = text.find("\nLINE\n", at + 1))
        ++lines;
    EXPECT_EQ(lines, 12);
    type("SPHERE 0,0 1\nDXFOUT\n" + file("b.dxf") + "\nV R12\n16\n");
    EXPECT_TRUE(hasSaid("Left out: 1 3DSOLID")) << "it has no edges";
}

TEST_F(ShapeFiles, DamagedTextsOfOtherModelersAddNothing)
{
    type("BOX 0,0 1,1 1\nACISOUT ALL\n\n" + file("a.sat") + "\n");
    const std::string good = written("a.sat");
    newDrawing();
    // Alters the first place where the words stand, in a copy. They have to occur in the text:
    // else find() gives npos and replace() throws.
    const auto with = [&](const char* what, const char* other) {
        return std::string(good).replace(good.find(what), std::strlen(what), other);
    };
    const std::pair<std::string, const char*> cases[] = {
        {"", "no text of solids"},
        {with("700 0", "21800 0"), "no text of solids"},
        {good.substr(0, good.size() / 2), "damaged"},
        {with("body $-1 -1 $-1 $1", "body $-1 -1 $-1 $99999"), "damaged"},
        {with("body $-1 -1 $-1 $1", "body $-1 -1 $-1 $3"), "damaged"},  // of another kind
        {with("lump $-1 -1 $-1 $-1", "lump $-1 -1 $-1 $1"), "damaged"}, // its own successor
        {with("forward single", "reversed single"), "can exist"},
    };
    expectNothingFrom(cases);
}

TEST_F(ShapeFiles, DamagedFilesAddNothing)
{
    type("BOX 0,0 1,1 1\nCYLINDER 5,0\n1\n1\nACISOUT ALL\n\n" + file("a.shapes") + "\n");
    const std::string good = written("a.shapes");
    newDrawing();
    // The line end in front of the second solid. One past it the text ends cleanly after the first
    // solid, and seven past it comes what follows the word and a space.
    const std::size_t second = good.find("\nsolid", good.find("solid") + 1);
    const auto with = [&](std::size_t place, std::size_t size, const char* other) {
        return std::string(good).replace(place, size, other);
    };
    const std::pair<std::string, const char*> cases[] = {
        {"zorv-shapes 99\n", "no text of solids"},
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
    expectNothingFrom(cases);
    // After a file that isn't there and the refused texts, the sound one must still bring its box
    // and its cylinder.
    type("ACISIN " + file("none.sat") + "\n");
    cancel();
    read(good);
    EXPECT_EQ(volumesOf(database()).size(), 2u);
}
