/*
 * Types drawing commands and LISP into the running program and checks what meshes turn into:
 * solids, surfaces, sections, edges and changed faces. A ring mesh is drawn before each test and
 * kept in the LISP variable m, so later input can name it. Results are read from the database as
 * volumes and areas, or from the text that was said. U steps back between checks, so the order of
 * the typed lines matters.
 */
#include "host/application.h"
#include "support/Surfaces.h"

class SmoothMeshes : public Surfaces
{
protected:
    void SetUp() override
    {
        Surfaces::SetUp();
        // A ring of 4 sides round an axis, square itself: closed all round.
        type("MESHTYPE\n1\nSURFTAB1\n4\nSURFTAB2\n4\nLINE\n0,0\n0,9\n\nPLINE\n2,0\n4,0\n4,2\n2,2\nC\n");
        // The click at 3,0 takes the outline and the one at 0,1 the axis. LISP sets m at once,
        // while the ring is still the last entity.
        type("REVSURF\n3,0\n0,1\n\n\n(setq m (entlast))\n");
    }
    // The outer square has half diagonals of 4 and an area of 2 * 4 * 4 = 32, the hole has 2 * 2 *
    // 2 = 8, so (32 - 8) * 2 = 48.
    static constexpr double flatVolume = 48; // a block 8 x 8 x 2 across its corners, and its hole
};

TEST_F(SmoothMeshes, BecomeSolidsWhereTheseAreWanted)
{
    type("BOX\n20,0\n21,1\n1\n(setq b (entlast))\n");
    // With the answer 1001 the mesh stays out of the union; with 1003 below it is converted first
    // and adds its 48.
    expect(L"ZrSubD.ConvertToKRN", 1001);
    type("(command \"UNION\" m b \"\")\n"); // the box alone is too little
    EXPECT_EQ(volumesOf(database()), Volumes{1});
    expect(L"ZrSubD.ConvertToKRN", 1003);
    type("(command \"UNION\" m b \"\")\n");
    EXPECT_EQ(volumesOf(database()), Volumes{flatVolume + 1});
    // U brings back the mesh and the box under their names m and b. The converted ring is listed
    // after the box, though the mesh was drawn earlier.
    type("U\nSMOOTHMESHCONVERT\n2\n(command \"CONVTOSOLID\" m \"\")\n");
    EXPECT_EQ(volumesOf(database()), (Volumes{1, flatVolume}));
    type("U\n(command \"CONVTOSURFACE\" m \"\")\n");
    EXPECT_EQ(areas().size(), 1u);
}

TEST_F(SmoothMeshes, OfTheOldKindBecomeSolidsAndSurfacesToo)
{
    type("ERASE\nALL\n\n3DFACE\n0,0\n4,0\n4,3\n0,3\n\n(command \"CONVTOSURFACE\" (entlast) \"\")\n");
    EXPECT_EQ(areas(), Areas{12});
    // A tetrahedron of four faces.
    type("PFACE\n0,0\n3,0\n0,3\n0,0,4\n\n1\n3\n2\n\n1\n2\n4\n\n2\n3\n4\n\n3\n1\n4\n\n\n"
         "(command \"CONVTOSOLID\" (entlast) \"\")\n");
    // The base is 3 * 3 / 2 = 4.5 and the height 4, so 4.5 * 4 / 3 = 6.
    EXPECT_EQ(volumesOf(database()), Volumes{6});
}

TEST_F(SmoothMeshes, OfHeightsBecomeLandThatHasAThickness)
{
    // The heights are 0.02 times the remainder of i * i by 7: point 10 lies at 1,2 and 100 leaves
    // 2, so 0.04. Layer 0 is current again before the conversion, so only the mesh can have given
    // the surface its layer Land.
    type("ERASE\nALL\n\n-LAYER\nM\nLand\n\n(setq i 0)\n(progn (command \"3DMESH\" 8 8) (repeat 64 "
         "(command (list (/ i 8) (rem i 8) (* 0.02 (rem (* i i) 7)))) (setq i (1+ i))))\n"
         "-LAYER\nS\n0\n\n(command \"CONVTOSURFACE\" (entlast) \"\")\n");
    const double area = areas().at(0);
    type("(setq s (ssget \"_X\" '((8 . \"Land\"))))\n(command \"THICKEN\" s \"\" -0.5)\n");
    EXPECT_TRUE(areas().empty()) << "the surface took the place of the mesh, on its layer";
    EXPECT_NEAR(onlyVolumeOf(database()), area * 0.5, 0.02 * area);
}

TEST_F(SmoothMeshes, BecomeSolidsWithAllTheirPieces)
{
    const char* const points = "(10 0 0 0) (10 4 0 0) (10 0 4 0) (10 0 0 4)";
    // A face is the number of its corners and then their indices, so four triangles take 4 * 4 =
    // 16 numbers.
    const char* const faces = "(90 . 3) (90 . 0) (90 . 2) (90 . 1) (90 . 3) (90 . 0) (90 . 1) (90 . 3) "
                              "(90 . 3) (90 . 1) (90 . 2) (90 . 3) (90 . 3) (90 . 0) (90 . 3) (90 . 2)";
    const auto volumeOf = [&](int count, const std::string& corners, int numbers, const std::string& all) {
        type("ERASE ALL \n(entmake '((0 . \"MESH\") (100 . \"ZrDbEntity\") (100 . \"ZrDbSubDMesh\") (71 . 2) "
             "(72 . 1) "
             "(91 . 0) (92 . " +
             std::to_string(count) + ") " + corners + " (93 . " + std::to_string(numbers) + ") " + all +
             " (94 . 0) (95 . 0) (90 . 0)))\nCONVTOSOLID ALL \n");
        return onlyVolumeOf(database());
    };
    const double one = volumeOf(4, points, 16, faces);
    const std::string beside = " (10 10 0 0) (10 14 0 0) (10 10 4 0) (10 10 0 4)",
                      others = " (90 . 3) (90 . 4) (90 . 6) (90 . 5) (90 . 3) (90 . 4) (90 . 5) (90 . 7) "
                               "(90 . 3) (90 . 5) (90 . 6) (90 . 7) (90 . 3) (90 . 4) (90 . 7) (90 . 6)";
    // The second body lies 10 further along y with indices 4 to 7. It shares no corner with the
    // first, so twice the volume means that both pieces arrived.
    EXPECT_NEAR(volumeOf(8, points + beside, 32, faces + others), 2 * one, 1e-4);
}

TEST_F(SmoothMeshes, BecomeSolidsUnderAClick)
{
    expect(L"ZrSubD.ConvertToKRN", 1003);
    type("SOLIDEDIT\nBody\nCheck\n3,1\nX\nX\n");
    EXPECT_EQ(volumesOf(database()), Volumes{flatVolume});
    // Undoing the check must also undo the conversion that the click had caused, or a solid would
    // be left.
    type("U\n");
    EXPECT_EQ(volumesOf(database()), Volumes{});
    expect(L"ZrSubD.ConvertToKRN", 1003);
    type("FILLET\n4,1\n0.5\n\n");
    EXPECT_LT(onlyVolumeOf(database()), flatVolume);
}

TEST_F(SmoothMeshes, AreChangedByListsWithinTheirLimits)
{
    type("(entmod (subst '(91 . 2) '(91 . 0) (entget m)))\n(cdr (assoc 91 (entget m)))\n");
    EXPECT_TRUE(hasSaid("\n2\n"));
    // The ring has 4 * 4 = 16 faces and each level makes four of one: level 2 gives 256, level 4
    // would give 4096, beyond 1000.
    type("SMOOTHMESHMAXFACE\n1000\n(entmod (subst '(91 . 4) '(91 . 2) (entget m)))\n");
    EXPECT_TRUE(hasSaid("SMOOTHMESHMAXFACE and SMOOTHMESHMAXLEV"));
    type("LIST\nL\n\n");
    EXPECT_TRUE(hasSaid("Smoothness: 2"));
}

// Ctrl takes the face under the pointer.
TEST_F(SmoothMeshes, LetTheirFacesBePulledMovedAndErased)
{
    // Two divisions make two faces, from x = 1 to 3 and from 3 to 5, so the clicks at 2,3 and 4,3
    // each hit one.
    type("ERASE\nALL\n\nSURFTAB1\n2\nLINE\n1,1\n5,1\n\nLINE\n1,5\n5,5\n\nRULESURF\n2,1\n2,5\n");
    const auto clickFace = [&](double x, double y) {
        // Pixels count downwards from the top: 2,3 becomes 177,532.
        constexpr double pixels = 88.89; // of a unit
        host().driver().hold(zr::Key::Control);
        click({static_cast<int>(x * pixels), static_cast<int>(799.5 - y * pixels)});
        host().driver().release(zr::Key::Control);
    };
    const auto list = [&] {
        said();
        type("LIST\nL\n\n");
        return said();
    };
    clickFace(2, 3);
    // The raised face leaves a top and four sides; with the untouched neighbour that makes 6.
    type("EXTRUDE\n2\n");
    EXPECT_NE(list().find("Faces: 6"), std::string::npos);
    clickFace(4, 3);
    said();
    type("MOVE\n0,0\n0,0,3\n(car (member '(10 3.0 1.0 3.0) (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("(10 3.0 1.0 3.0)"));
    clickFace(4, 3);
    type("ERASE\n");
    EXPECT_NE(list().find("Faces: 5"), std::string::npos);
}

TEST_F(SmoothMeshes, AreCutAndGiveTheirEdges)
{
    // The plane holds the axis of the ring, so it cuts the ring on both sides, 2 * 2 each time.
    type("(command \"SECTION\" m \"\" \"XY\" \"0,0,0\")\n");
    type("(command \"AREA\" \"Object\" (entlast))\n");
    EXPECT_TRUE(hasSaid("Area = 8.0000")); // two squares
    // On a closed ring of 4 by 4 faces each of the 16 corners begins two edges, hence 32.
    type("(command \"XEDGES\" m \"\")\n");
    EXPECT_TRUE(hasSaid("32"));
}

TEST_F(SmoothMeshes, LimitTheDivisionsOfSolidForms)
{
    type("SMOOTHMESHMAXFACE\n1000\nDIVMESHSPHEREAXIS\n400\n\x1b");
    EXPECT_TRUE(hasSaid("more faces than SMOOTHMESHMAXFACE allows"));
    // The limit works both ways: 100 divisions fit into 1000 faces but not into 500, so the second
    // change is refused and both old values stay. Escape leaves the prompt that still waits.
    type("DIVMESHSPHEREAXIS\n100\nSMOOTHMESHMAXFACE\n500\n\x1b");
    type("(list (getvar \"DIVMESHSPHEREAXIS\") (getvar \"SMOOTHMESHMAXFACE\"))\n");
    EXPECT_TRUE(hasSaid("(100 1000)"));
}
