/*
 * Types commands that make meshes out of curves and compares a short text about the mesh in model
 * space with what is expected. The first test checks sizes, closed directions and single vertices,
 * and that curves which don't fit together give no mesh. The second clicks on leaning lines in a
 * slanted view and checks which end counts as the beginning, for RULESURF as for MEASURE and UCS.
 */
#include "support/CurveDrafting.h"

class CurveMeshes : public CurveDrafting
{
protected:
    // Its size, where it is closed, and a vertex.
    std::string mesh(int row, int column)
    {
        std::ostringstream text;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const mesh = ZrDbPolygonMesh::cast(walk.impEntity())) {
                // An "o" marks a closed direction: "6o x 7" is a ring of 6 rows with 7 vertices
                // each. Without a mesh the text stays empty, which is what refused curves are
                // expected to give.
                text << mesh->mSize() << (mesh->isMClosed() ? "o x " : " x ") << mesh->nSize()
                     << (mesh->isNClosed() ? "o" : "");
                // Vertices follow each other row by row: row 1, column 2 of a 2 x 7 mesh is number
                // 1 * 7 + 2 = 9. Both have to lie within the mesh, as nothing here checks them.
                const ZrGePoint3d p = partsOf<ZrDbPolygonMeshVertex>(
                                          *mesh)[static_cast<std::size_t>(row * mesh->nSize() + column)]
                                          ->position();
                text << ": " << rounded(p.x) << ',' << rounded(p.y) << ',' << rounded(p.z);
            }
        return text.str();
    }
};

TEST_F(CurveMeshes, LieBetweenCurves)
{
    // A rectangle from 1,1 to 11,6 for EDGESURF. Divided by 4 and 2 it gives 5 x 3 vertices, and
    // vertex 1,1 lies at 1 + 10 / 4 = 3.5 and 1 + 5 / 2 = 3.5.
    const std::string sides = "LINE\n1,1\n11,1\n\nLINE\n11,6\n11,1\n\nLINE\n1,6\n11,6\n\nLINE\n1,6\n1,1\n\n"
                              "SURFTAB1\n4\nSURFTAB2\n2\n";
    const struct {
        std::string typed;
        int row, column;
        const char* expected;
    } cases[] = {
        {"LINE\n0,0\n6,0\n\nLINE\n0,4\n6,4\n\nRULESURF\n1,0\n1,4\n", 1, 2, "2 x 7: 2,4,0"},
        {"LINE\n0,0\n6,0\n\nLINE\n0,4\n6,4\n\nRULESURF\n1,0\n5,4\n", 1, 2, "2 x 7: 4,4,0"}, // crosswise
        {"LINE\n-6,0\n-1,0\n\n(setq e (entlast))\nLINE\n0,4\n6,4\n\nRULESURF\n!e\n(entlast)\n", 0, 0,
         "2 x 7: -6,0,0"}, // as they were drawn
        {"CIRCLE\n5,5\n2\nPOINT\n5,5,4\nRULESURF\n7,5\n5,5\n", 1, 3, "2 x 6o: 5,5,4"},
        {"CIRCLE\n5,5\n2\nLINE\n0,0\n6,0\n\nRULESURF\n7,5\n1,0\n", 0, 0, ""},
        {"LINE\n0,0\n6,0\n\nLINE\n7,0\n9,0\n\nRULESURF\n1,0\n8,0\n", 0, 0, ""}, // all in one line
        {"PLINE\n0,0\n4,0\n4,4\n0,4\n\nLINE\n9,0\n9,2,3\n\nTABSURF\n1,0\n9,0.2\n", 1, 2, "2 x 4: 4,6,3"},
        {"LINE\n3,1\n3,5\n\nLINE\n1,1\n1,5\n\nREVSURF\n3,2\n1,2\n\n\n", 3, 0, "6o x 7: -1,1,0"},
        {"LINE\n3,1\n3,5\n\nLINE\n1,1\n1,5\n\nREVSURF\n3,2\n1,2\n0\n90\n", 6, 6, "7 x 7: 1,5,-2"},
        {sides + "EDGESURF\n2,1\n11,3\n5,6\n1,3\n", 1, 1, "5 x 3: 3.5,3.5,0"},
        {sides + "EDGESURF\n2,1\n5,6\n11,3\n1,3\n", 4, 2, "5 x 3: 11,6,0"},
        {sides + "MOVE\n1,3\n\n0,0\n-1,0\nEDGESURF\n2,1\n5,6\n11,3\n0,3\n", 0, 0, ""},
    };
    for (const auto& each : cases) {
        newDrawing();
        type("MESHTYPE\n0\n" + each.typed);
        EXPECT_EQ(mesh(each.row, each.column), each.expected) << each.typed;
        EXPECT_EQ(prompt(), "Command: ") << each.typed;
        close();
    }
}

// The clicks lie in the plane of the coordinate system, far from the leaning lines that are seen there.
TEST_F(CurveMeshes, AndAllElseBeginAtTheEndThatIsSeenNearerToTheClick)
{
    const ZrGePoint3d low{0, -18, 4}, high{0, -7, 11}, other{5, 0, 0};
    const auto clickOn = [&](const ZrGePoint3d& place) {
        const ZrGePoint3d seen = GetCurVP()->cvwtd(place);
        clickAt(seen.x, seen.y);
    };
    for (const ZrGePoint3d& end : {low, high}) {
        // A fifth of the line's length away from the end in question, so the other end is four
        // times as far.
        const ZrGePoint3d place = low + (high - low) * (end == low ? 0.2 : 0.8);
        newDrawing();
        type("OSMODE 0\nLINE 0,-18,4 0,-7,11 \nLINE 5,-18,4 5,-7,11 \nVPOINT 0,-2,1\nZOOM E\nMESHTYPE "
             "0\nRULESURF\n");
        clickOn(place);
        clickOn(place + other.asVector());
        const std::string height = end == low ? "4" : "11", along = end == low ? "-18" : "-7";
        EXPECT_EQ(mesh(0, 0), "2 x 7: 0," + along + "," + height);
        EXPECT_EQ(mesh(1, 0), "2 x 7: 5," + along + "," + height);
        // U takes the mesh back. The line is about 13.04 long, so MEASURE sets a single point, 9
        // from the end it starts at. Started at the wrong end, that point would be only 4.04 away.
        type("U\nMEASURE\n");
        clickOn(place);
        type("9\n(if (equal (distance (cdr (assoc 10 (entget (entlast)))) '(0 " + along + " " + height +
             ")) 9 1e-6) \"from that end\")\n");
        EXPECT_TRUE(hasSaid("from that end"));
        type("UCS OB\n");
        clickOn(place);
        type("(if (equal (getvar \"UCSORG\") '(0 " + along + " " + height + ") 1e-6) \"at that end\")\n");
        EXPECT_TRUE(hasSaid("at that end"));
        type("UCS W\nCIRCLE 0,-12,30 3\nZOOM E\nUCS OB\n");
        clickOn({3, -12, 30});
        type("(if (equal (getvar \"UCSXDIR\") '(1 0 0) 0.05) \"through the click\")\n");
        EXPECT_TRUE(hasSaid("through the click"));
        close();
    }
}
