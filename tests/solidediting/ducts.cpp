// What sheet-metal workers bend.
#include <cmath>
#include <numbers>
#include <string>

#include "support/Drafting.h"
#include "support/solids.h"

// A square of 400 to a circle of 300, 350 higher, as it is bent: four triangles, and cones between them.
TEST_F(Drafting, DuctsFromASquareToARoundEndGetTheirWall)
{
    set(L"OSMODE", 0);
    type("ZOOM W -300,-300 300,300\nARC C 0,0,350 150,0,350 0,150,350\nLOFT L PO 200,200,0\n\n\n"
         "ARRAY L\n\nP 0,0 4\n\n\n");
    for (const char* const triangle :
         {"200,-200,0 200,200,0 150,0,350", "200,200,0 -200,200,0 0,150,350",
          "-200,200,0 -200,-200,0 -150,0,350", "-200,-200,0 200,-200,0 0,-150,350"})
        type("3DPOLY " + std::string(triangle) + " C\nPLANESURF O L\n\n");
    type("EXTRUDE MO SO\n\n"); // as other tests need it
    type("POLYGON 4 0,0 C 200\nPLANESURF O L\n\nCIRCLE 0,0,350 150\nPLANESURF O L\n\nSURFSCULPT ALL\n\n");
    constexpr double whole = 40913347.4, skin = 455361.2; // of the sides
    ASSERT_NEAR(onlyVolumeOf(database()), whole, 1);
    const auto hollow = [&](const std::string& openFaces, double thickness) {
        type("SOLIDEDIT B S 0,0,350\n" + openFaces + "\n" + std::to_string(thickness) + "\nX\nX\n");
        const double walls = onlyVolumeOf(database());
        type("U\n");
        return walls;
    };
    const char* const bothEnds =
        "0,0,350\nALL\nR\n175,0,175\n0,175,175\n-175,0,175\n0,-175,175\n150,150,180\n"
        "-150,150,180\n-150,-150,180\n150,-150,180\n";
    for (const double thickness : {1., -5.}) { // less inside, more outside
        const double usual = skin * std::abs(thickness);
        EXPECT_NEAR(hollow(bothEnds, thickness), usual * (1 - thickness * 0.0026), usual * 1e-3) << thickness;
    }
    const double lids = 400 * 400 + std::numbers::pi * 150 * 150;
    EXPECT_NEAR(hollow("", 1), skin + lids, 0.02 * lids);
    type("LOFT MO SO "); // others want solids
    cancel();
}

// Its wall has to reach farther where it leans, to meet the planes of both ends.
TEST_F(Drafting, HoodsWithTheirPipeAtOneSideGetTheirWall)
{
    type("PLINE -60,-40 60,-40 60,40 -60,40 C (setq foot (entlast))\nCIRCLE 30,20,50 15\nZOOM E\n"
         "LOFT MO SO !foot L\n\n\nSOLIDEDIT B S L\n0,0,0 30,20,50 \n1\nX\nX\n");
    constexpr double skin = 15947; // of the sides
    EXPECT_NEAR(onlyVolumeOf(database()), skin, 0.03 * skin);
}

// However close the coils lie, and however sharply the wire bends.
TEST_F(Drafting, SpringsOpenAtAnEndGetTheirWall)
{
    struct Spring {
        double radius, wire, turns, height, wall;
    };
    for (const auto& [radius, wire, turns, height, wall] :
         {Spring{50, 4, 2, 40, 0.4}, Spring{3, 1.87, 2, 15.08, 0.374}}) {
        const std::string start = std::to_string(radius) + ",0,0";
        type("ERASE ALL\n\nPLAN\n\nHELIX 0,0 " + std::to_string(radius) + "  T " + std::to_string(turns) +
             " " + std::to_string(height) + "\n(setq way (entlast))\nCIRCLE 0,0 " + std::to_string(wire) +
             "\nZOOM E\nSWEEP MO SO L\n\n!way\nZOOM E\nVPOINT 0,-1,-0.3\nSOLIDEDIT B S L\n" + start + "\n\n" +
             std::to_string(wall) + "\nX\nX\n");
        const double room = wire - wall, length = std::hypot(2 * std::numbers::pi * radius * turns, height);
        const double walls = std::numbers::pi * ((wire * wire - room * room) * length + room * room * wall);
        EXPECT_NEAR(onlyVolumeOf(database()), walls, 1e-3 * walls) << radius << said();
    }
}

// The room within is a cone, too: its tip lies below by the thickness and as much as the side leans.
TEST_F(Drafting, ConesKeepTheirTipWhenTheyAreHollowed)
{
    constexpr double third = std::numbers::pi / 3;
    for (const double thickness : {1., 4., 5.5}) {
        type("ERASE ALL\n\nCONE 0,0 10 20\nSOLIDEDIT B S L\n\n" + std::to_string(thickness) + "\nX\nX\n");
        const double room = 20 - thickness - thickness * std::sqrt(5);
        EXPECT_NEAR(onlyVolumeOf(database()), third * (2000 - room * room * room / 4), 1e-3) << thickness;
    }
}

// Beyond the middle the other side turns inside out: it would look like a room, or cross itself.
TEST_F(Drafting, WallsThickerThanThereIsRoomForAreRefused)
{
    struct Case {
        const char *body, *change;
    };
    for (const auto& [body, change] :
         {Case{"CYLINDER 0,0 50 200", "B S L\n\n60"}, // a room of radius 10
          Case{"CYLINDER 0,0 50 200", "B S L\n0,0,200\n\n52"},
          Case{"CONE 0,0 50 T 40 200", "B S L\n\n48"}, // one on each side of a tip
          Case{"TORUS 0,0 50 10", "B S L\n\n12"},
          Case{"TORUS 0,0 50 40", "B S L\n\n-15"}, // no hole would be left
          Case{"TORUS 0,0 50 40", "F O 50,0,40\n\n60"}}) {
        type("ERASE ALL\n\n" + std::string(body) + "\nZOOM E\n");
        const double before = onlyVolumeOf(database());
        type("SOLIDEDIT " + std::string(change) + "\nX\nX\n");
        EXPECT_DOUBLE_EQ(onlyVolumeOf(database()), before) << body << " " << change;
    }
    type("ERASE ALL\n\nCYLINDER 0,0,-60 20.4 120\nCYLINDER 0,2.9,0 16.32 A 90,2.9,0\nUNION ALL\n\n"
         "SOLIDEDIT B S L\n\n1.68\nS L\n\n1.68\nX\nX\n"); // the second finds walls only
    EXPECT_TRUE(hasSaid("can't have such a wall"));
    type("ERASE ALL\n\nCIRCLE 0,0 50\nEXTRUDE MO SU L\n\n200\nTHICKEN L\n\n51\n");
    EXPECT_TRUE(hasSaid("No wall of that thickness fits"));
    type("EXTRUDE MO SO "); // others want solids
    cancel();
}

// The ball belongs to the room inside, too: without it the wall there was 0.3 thick.
TEST_F(Drafting, FittingsOfPipesWithABallGetTheirWall)
{
    struct Case {
        const char *pipes, *open;
        double thickness, volume;
    };
    for (const auto& [pipes, open, thickness, volume] :
         {Case{"\"100,0,0\" \"0,100,0\" \"0,0,100\"", "", 2, 71468.7158},
          Case{"\"100,0,0\" \"0,100,0\" \"0,0,100\"", "0,0,100\n", -2, 77595.9},
          Case{"\"100,0,0\" \"0,100,0\"", "100,0,0\n0,100,0\n", 2, 47131.8660}}) {
        type("ERASE ALL\n\n(foreach end '(" + std::string(pipes) +
             ") (command \"CYLINDER\" \"0,0,0\" 20 \"A\" end))\nSPHERE 0,0,0 20\nUNION ALL\n\n"
             "VPOINT 1,1,1\nZOOM E\nSOLIDEDIT B S L\n" +
             std::string(open) + "\n" + std::to_string(thickness) + "\nX\nX\n");
        EXPECT_NEAR(onlyVolumeOf(database()), volume, 1e-5 * volume) << pipes << open;
    }
}
