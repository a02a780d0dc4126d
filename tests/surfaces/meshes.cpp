#include "modeler/mesh.h"
#include "support/Surfaces.h"

class SmoothMeshes : public Surfaces
{
protected:
    void SetUp() override
    {
        Surfaces::SetUp();
        // A ring of 4 sides round an axis, square itself: closed all round.
        type("MESHTYPE\n1\nSURFTAB1\n4\nSURFTAB2\n4\nLINE\n0,0\n0,9\n\nPLINE\n2,0\n4,0\n4,2\n2,2\nC\n");
        type("REVSURF\n3,0\n0,1\n\n\n(setq m (entlast))\n");
    }
    static constexpr double flatVolume = 48; // a block 8 x 8 x 2 across its corners, and its hole
};

TEST_F(SmoothMeshes, BecomeSolidsWhereTheseAreWanted)
{
    type("BOX\n20,0\n21,1\n1\n(setq b (entlast))\n");
    expect(L"ZrSubD.ConvertToKRN", 1001);
    type("(command \"UNION\" m b \"\")\n"); // the box alone is too little
    EXPECT_EQ(volumesOf(database()), Volumes{1});
    expect(L"ZrSubD.ConvertToKRN", 1003);
    type("(command \"UNION\" m b \"\")\n");
    EXPECT_EQ(volumesOf(database()), Volumes{flatVolume + 1});
    type("U\nSMOOTHMESHCONVERT\n2\n(command \"CONVTOSOLID\" m \"\")\n");
    EXPECT_EQ(volumesOf(database()), (Volumes{1, flatVolume}));
    type("U\n(command \"CONVTOSURFACE\" m \"\")\n");
    EXPECT_EQ(areas().size(), 1u);
}

TEST_F(SmoothMeshes, AreChangedByListsWithinTheirLimits)
{
    type("(entmod (subst '(91 . 2) '(91 . 0) (entget m)))\n(cdr (assoc 91 (entget m)))\n");
    EXPECT_TRUE(hasSaid("\n2\n"));
    type("SMOOTHMESHMAXFACE\n1000\n(entmod (subst '(91 . 4) '(91 . 2) (entget m)))\n");
    EXPECT_TRUE(hasSaid("SMOOTHMESHMAXFACE and SMOOTHMESHMAXLEV"));
    type("LIST\nL\n\n");
    EXPECT_TRUE(hasSaid("Smoothness: 2"));
}
