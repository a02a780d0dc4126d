// Surfaces that follow what they are made of.
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbMultiModesGripPE.h"
#include "documents/ZrAxDocLock.h"
#include "runtime/utf8.h"
#include "support/Surfaces.h"
#include "support/temporary_folder.h"

namespace
{
// Types drawing commands and LISP lines as a user would, so that surfaces are made from curves,
// edges or other surfaces, then changes those sources and compares the areas, volumes or boxes
// with numbers worked out by hand. The helpers draw, change, compare and wipe, or put a named
// parameter into model space and set it later. LISP variables such as a, b and s carry entities
// from one typed line to the next, so the order of the typed lines matters. Several tests save,
// close and reopen the drawing before the change, which shows that the ties are kept in the file.
class FollowingSurfaces : public Surfaces
{
protected:
    // Both texts are typed in one go, so the areas compared are those after the change; the ones
    // before it aren't looked at. Erasing everything at the end lets one test call this several
    // times, as leftover surfaces would add entries to the next list.
    void check(const char* made, const char* changed, const Areas& expected)
    {
        type(std::string(made) + changed);
        EXPECT_EQ(areas(), expected) << made << changed;
        type("(command \"ERASE\" \"ALL\" \"\")\n");
    }
    // The flag true has the network made if model space has none yet; setParameter passes false
    // and so needs this to have run first. The database is locked here because this runs outside a
    // command.
    void addParameter(const wchar_t* name, const wchar_t* text)
    {
        const ZrAxDocLock lock(database());
        const ZrDbObjectPointer<ZrDbAssocNetwork> network(
            ZrDbAssocNetwork::getInstanceFromObject(database()->modelSpaceId(), true), ZrDb::kForWrite);
        ZrDbObjectId id;
        network->addAction(new ZrDbAssocVariable(name, text), id);
    }
    // The text may be a value, a new name or both: "r=1" renames the parameter and sets it to 1,
    // "r=" only renames it, and after that it has to be looked up as r. Running inside a command
    // makes the change one step that a typed U takes back together with the surfaces that
    // followed.
    void setParameter(const wchar_t* name, const wchar_t* text)
    {
        inCommand([=, this] {
            EXPECT_EQ(
                zrdbSetAssocVariableNameAndExpression(
                    ZrDbAssocVariable::find(
                        ZrDbAssocNetwork::getInstanceFromObject(database()->modelSpaceId(), false), name),
                    text),
                Zorv::eOk);
        });
    }
};
} // namespace

// Most changes double a line of 10 about the origin. Extruded by 5 that gives 20 * 5 = 100. The
// half turn keeps its axis at a distance of 5, as that was given by points, so it gives pi * 5 *
// 20 = 314.1593.
TEST_F(FollowingSurfaces, ChangeWithTheirCurves)
{
    const char* const line = "(setq a (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")))\n";
    const char* const twice = "(command \"SCALE\" a \"\" \"0,0\" 2)\n";
    const auto of = [&](const char* made) { return std::string(line) + made; };
    check(of("(command \"EXTRUDE\" a \"\" 5)\n").c_str(), twice, {100});
    check(of("(command \"REVOLVE\" a \"\" \"0,5\" \"5,5\" 180)\n").c_str(), twice, {314.1593});
    // Here the path grows and not the profile: 4 * 3 = 12 long and 10 wide gives 120.
    check(of("(setq b (draw '(\"LINE\" \"0,0\" \"0,0,4\" \"\")))\n(command \"SWEEP\" a \"\" b)\n").c_str(),
          "(command \"SCALE\" b \"\" \"0,0\" 3)\n", {120});
    // The upper line goes from 4 to 8 in height, so the ruled surface is 10 * 8 = 80.
    check(of("(setq b (draw '(\"LINE\" \"0,0,4\" \"10,0,4\" \"\")))\n(command \"LOFT\" a b \"\" \"Ruled\")\n")
              .c_str(),
          "(command \"MOVE\" b \"\" \"0,0,0\" \"0,0,4\")\n", {80});
    check("(setq a (draw '(\"CIRCLE\" \"0,0\" 1)))\n(command \"PLANESURF\" \"Object\" a \"\")\n", twice,
          {12.5664});
    // The slice keeps the part from 0 to 4. The doubled line would give 20 * 5, but the cut is
    // still at 4, so 4 * 5 = 20 remains.
    check(
        of("(command \"EXTRUDE\" a \"\" 5)\n(command \"SLICE\" (entlast) \"\" \"YZ\" \"4,0,0\" \"0,0,0\")\n")
            .c_str(),
        twice, {20}); // the cut stays where it was made
}

// They had stayed behind without a word, and bent or blew up the surface.
TEST_F(FollowingSurfaces, TakeTheirAxisAndTheirTipsAlong)
{
    // In both bodies m is the source that isn't a profile: the axis of the revolved surface or the
    // point at the tip of the loft. The profiles are in the selection set o, so the cases below
    // fit either body.
    const char* const bodies[] = {
        "LINE 10,0,0 10,0,5 \n(setq m (entlast))\nLINE 13,0,0 12,0,5 \n(setq o (ssadd (entlast)))\n"
        "REVOLVE !o  O !m 90\n",
        "POINT 10,0\n(setq m (entlast))\nSPLINE 20,-3,0 20,0,1 20,3,0   \n(setq o (ssadd (entlast)))\n"
        "SPLINE 30,-3,0 30,0,1 30,3,0   \n(ssadd (entlast) o)\nLOFT !m !o  \n",
    };
    // Moving or turning m and o together must leave the area alone, as must moving the surface
    // with its profiles once m is erased, or undoing a move. Only m moved by itself may change it:
    // the axis goes from 10 to 5 while the profile stays near 13, so the radius grows.
    const struct {
        const char* typed;
        bool changes = false;
    } cases[] = {
        {"MOVE !m !o  0,0 5,5\n"},  {"ROTATE !m !o  0,0 180\n"},   {"ERASE !m \nMOVE !s !o  0,0 5,5\n"},
        {"MOVE !m  0,0 -5,0\nU\n"}, {"MOVE !m  0,0 -5,0\n", true},
    };
    for (const std::string body : bodies)
        for (const auto& [typed, changes] : cases) {
            newDrawing();
            type("ZOOM -50,-50 50,50\n" + body + "(setq s (entlast))\n");
            const Areas made = areas();
            ASSERT_EQ(made.size(), 1U) << body << said();
            type(typed);
            // The area has to grow by more than 1, so that rounding can't pass for a change.
            if (changes)
                EXPECT_GT(areas()[0], made[0] + 1) << body << typed;
            else
                EXPECT_EQ(areas(), made) << body << typed << said();
            EXPECT_FALSE(hasSaid("no longer follows")) << body << typed;
        }
}

TEST_F(FollowingSurfaces, GoAlongWithAllThatTheyWereMadeOf)
{
    // Returns the box of the last entity in model space, which is the surface, as it is drawn
    // after its sources. The new drawing keeps entities of an earlier run out of the selections
    // ALL and L.
    const auto boxAfter = [&](const std::string& typed) {
        newDrawing();
        type("ZOOM -50,-50 50,50\n" + typed);
        ZrDbExtents box;
        const ZrDbObjectPointer<ZrDbEntity> surface{
            ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->last(true))};
        EXPECT_EQ(surface->getGeomExtents(box), Zorv::eOk) << typed << said();
        return box;
    };
    // The bodies differ in what has to be carried along besides the curves: an axis, a twist of 70
    // degrees along the path, and a base point beside the path.
    for (const std::string made :
         {"LINE 10,0 10,20 \n(setq m (entlast))\nLINE 5,2 5,8 \n(setq o (entlast))\nREVOLVE !o  O !m 90\n",
          "LINE 10,0 10,0,20 \n(setq m (entlast))\nLINE 8,-1 12,3 \n(setq o (entlast))\nSWEEP !o  T 70 !m\n",
          "PLINE 10,0 10,20 20,30 \n(setq m (entlast))\nPLINE -8,0 -12,0 -12,1 \n(setq o (entlast))\n"
          "SWEEP !o  B -8,0 !m\n"})
        for (const std::string way : {"MOVE ", "MIRROR ", "ROTATE "}) {
            const std::string where = way == "MOVE "     ? "0,0 5,5\n"
                                      : way == "MIRROR " ? "0,0 0,10 Y\n"
                                                         : "0,0 70\n",
                              next = "MOVE !m !o  0,0 3,0\nMOVE !m !o  0,0 -3,0\n"; // it is made anew there
            // The expected box comes from moving the surface alone, which nothing makes anew
            // afterwards. The other run moves the sources too and then shifts them by 3 and back,
            // so the surface is computed again from what it has stored. Equal boxes mean that the
            // stored data were moved, mirrored or turned correctly.
            const ZrDbExtents expected = boxAfter(made + way + "L \n" + where),
                              box = boxAfter(made + way + "ALL \n" + where + next);
            EXPECT_LT(box.minPoint().distanceTo(expected.minPoint()), 1e-3) << made << way;
            EXPECT_LT(box.maxPoint().distanceTo(expected.maxPoint()), 1e-3) << made << way;
            EXPECT_FALSE(hasSaid("no longer follows")) << made << way;
        }
}

// With the path erased the sweep can't be made anew, so it keeps its 10 * 4 = 40 even as the
// profile is doubled. The message belongs to the erasing and must not come again with the later
// change.
TEST_F(FollowingSurfaces, StayAndLetGoWhereASourceIsGone)
{
    type(
        "LINE 0,0 10,0 \n(setq a (entlast))\nLINE 0,0 0,0,4 \n(setq b (entlast))\nSWEEP !a  !b\nERASE !b \n");
    EXPECT_TRUE(hasSaid("stays as it is"));
    type("SCALE !a  0,0 2\n");
    EXPECT_EQ(areas(), Areas{40});
    EXPECT_FALSE(hasSaid("stays as it is")) << "once is enough";
}

// Moving both had ended the program.
TEST_F(FollowingSurfaces, GoAlongWithALineWhoseFirstCornerIsThereTwice)
{
    // The vertices are 0,0 twice, then 10,0 and 10,5, so the profile is 0 + 10 + 5 = 15 long and
    // the sweep along 4 has 60. The first segment has no length and hence no direction, which the
    // rebuild after the move has to cope with.
    check("LINE 0,0 0,0,4 \n(setq b (entlast))\n(setq a (entmakex '((0 . \"LWPOLYLINE\") (100 . "
          "\"ZrDbEntity\") "
          "(100 . \"ZrDbPolyline\") (70 . 0) (10 0 0) (10 0 0) (10 10 0) (10 10 5))))\nSWEEP !a  !b\n",
          "MOVE ALL  0,0 5,5\n", {60});
}

// The polyline is 10 + 3 = 13 long, so the wall has 13 * 5 = 65. Where the curve falls into two
// pieces the wall keeps that area, says so and no longer reacts to the scaling. A curve that is
// merely shortened goes on being followed.
TEST_F(FollowingSurfaces, StayWholeWhenTheirCurveIsParted)
{
    const struct {
        const char* typed;
        double area;
        bool isTold = true;
    } cases[] = {
        {"(command \"BREAK\" a \"F\" \"5,0\" \"5,0\")\n", 65},
        {"BREAK !a F 3,0 6,0\n", 65},
        {"PEDIT !a E N B G E \n", 65},
        {"LINE 3,-1 3,1 \nLINE 6,-1 6,1 \nTRIM  F 5,-.5 5,.5  \n", 65},
        {"LINE 6,-1 6,1 \nTRIM  F 5,-.5 5,.5  \n", 35, false}, // it goes on following what is left
    };
    for (const auto& [typed, area, isTold] : cases) {
        newDrawing();
        type("ZOOM C 5,0 30\nPLINE 0,0 10,0 10,3 \n(setq a (entlast))\nEXTRUDE !a \n5\n" +
             std::string(typed));
        EXPECT_EQ(areas(), Areas{area}) << typed;
        EXPECT_EQ(hasSaid("stays whole"), isTold) << typed << said();
        type("SCALE !a \n0,0 2\n");
        EXPECT_EQ(areas(), Areas{isTold ? area : 2 * area}) << typed;
    }
}

// The sail is 10 wide and 10 high, and b is its upper line. A plane cut or a projected hole is
// applied again after the sail is made anew; an intersection with a solid isn't, so that case is
// told and its area stays.
TEST_F(FollowingSurfaces, GoOnFollowingWithoutWhatWasCutOff)
{
    const char* const sail = "ZOOM C 5,7 30\nLINE 0,0 10,0 \n(setq a (entlast))\nLINE 0,10 10,10 \n"
                             "(setq b (entlast))\nLOFT !a !b  \n(setq s (entlast))\n";
    // The square of 2 by 2 is projected onto the sail and cuts it, as SURFACEAUTOTRIM is on during
    // the projection. It is switched off again so that later commands don't trim.
    const char* const hole =
        "PLINE 4,4 6,4 6,6 4,6 C\nSURFACEAUTOTRIM 1\nPROJECTGEOMETRY L  !s U\nSURFACEAUTOTRIM 0\n";
    // Raising b by 5 makes the sail 15 high. Cut at 4, it gives 4 * 15 = 60 and, with both sides
    // kept, also 6 * 15 = 90. Lowering b by 7 leaves a height of 3, all below the cut at 4, hence
    // 10 * 3 = 30.
    const struct {
        std::string cut;
        const char* changed;
        Areas expected;
        bool isTold = false;
    } cases[] = {
        {"SLICE !s  YZ 4,0,0 0,0,0\n", "MOVE !b  0,0 0,5\n", {60}},
        {"SLICE !s  YZ 4,0,0 B\n", "MOVE !b  0,0 0,5\n", {90, 60}},
        {"SLICE !s  ZX 0,4,0 0,0,0\n", "MOVE !b  0,0 0,-7\n", {30}}, // all of it lies on that side then
        {"SLICE !s  YZ 4,0,0 0,0,0\n", "MIRROR ALL  0,0 0,1 Y\nMOVE !b  0,0 0,5\n", {60}},
        {"SLICE !s  YZ 4,0,0 0,0,0\nSURFUNTRIM SU !s \n", "MOVE !b  0,0 0,5\n", {150}},
        {hole, "SCALE ALL  0,0 2\nMOVE !b  0,0 0,10\n", {584}},
        {"BOX 0,0,-1 4,20 2\nINTERSECT !s L \n", "MOVE !b  0,0 0,5\n", {40}, true},
    };
    for (const auto& [cut, changed, expected, isTold] : cases) {
        newDrawing();
        type(sail + cut);
        EXPECT_EQ(hasSaid("no longer follows"), isTold) << cut << said();
        type(changed);
        EXPECT_EQ(areas(), expected) << cut << said();
    }
    // Two cuts together must survive saving. The slice keeps 0 to 5, and half of the square from 4
    // to 6 lies in it. With the upper line raised to 15 that is 5 * 15 - 1 * 2 = 73. The line is
    // found by its start point, as LISP variables aren't relied on after opening.
    const TemporaryFolder folder;
    const std::string stored = (folder / "a.dwg").string();
    newDrawing();
    type(sail + std::string("SLICE !s  YZ 5,0,0 0,0,0\n") + hole + "(command \"SAVEAS\" \"\" \"" + stored +
         "\")\n");
    close();
    type("OPEN\n" + stored +
         "\n(command \"MOVE\" (ssget \"X\" '((0 . \"LINE\") (10 0.0 10.0 0.0))) \"\" \"0,0\" \"0,5\")\n");
    EXPECT_EQ(areas(), Areas{73}) << said();
}

// Walls along all sides would each go round the room. A skirting goes on along a longer wall.
TEST_F(FollowingSurfaces, StayBesideTheirPartOfALongerLine)
{
    // Two walls of 10 * 3 = 30 stand on separate lines. Joining makes one polyline of both, and
    // following all of it would give each wall the other's side as well. They stay at 30 even when
    // the polyline is doubled, whichever line the join starts from.
    const char* const sides = "ZOOM C 5,5 30\nLINE 0,0 10,0 \n(setq a (entlast))\nLINE 10,0 10,10 \n"
                              "(setq b (entlast))\nEXTRUDE MO SU !a  3\nEXTRUDE !b  3\n";
    const char* const larger = "SCALE (ssget \"_X\" '((0 . \"LWPOLYLINE\"))) \n0,0 2\n";
    for (const char* const joined : {"JOIN !a !b \n", "JOIN !b \n!a \n", "PEDIT !a Y J !b  \n"}) {
        newDrawing();
        type(sides + std::string(joined));
        EXPECT_TRUE(hasSaid("stay as they are")) << joined << said();
        type(larger);
        EXPECT_EQ(areas(), (Areas{30, 30})) << joined;
    }
    newDrawing(); // made of all of them it is still made of the whole
    // The patch uses the four sides together, so the joined polyline is the same outline and can
    // be followed: 20 * 20 = 400.
    type("ZOOM C 5,5 30\nLINE 0,0 10,0 10,10 0,10 C\nSURFPATCH CU ALL \nJOIN (ssget \"_X\" '((0 . "
         "\"LINE\"))) \n" +
         std::string(larger));
    EXPECT_EQ(areas(), Areas{400}) << said();
}

// The strip is 2 wide. Joining c to b makes c the curve that remains, so the sweep has to go over
// to it. The new path is 10 + 14.1421 = 24.1421 long, which gives 48.2843, and both directions of
// c are tried because the old path may end up at either end.
TEST_F(FollowingSurfaces, GoOnAlongTheCurveThatTakesThePlaceOfTheirPath)
{
    const std::string swept =
        "(setq a (draw '(\"LINE\" \"-1,0\" \"1,0\" \"\")))\n"
        "(setq b (draw '(\"PLINE\" \"0,0\" \"0,10\" \"\")))\n(command \"SWEEP\" a \"\" b)\n";
    for (const char* const next : {"\"0,10\" \"10,20\"", "\"10,20\" \"0,10\""})
        check(swept.c_str(),
              ("(setq c (draw '(\"PLINE\" " + std::string(next) + " \"\")))\n(command \"JOIN\" c b \"\")\n")
                  .c_str(),
              {48.2843});
    // Exploding the polyline leaves a line in its place. Doubled it is 20 long, so 2 * 20 = 40
    // shows that the sweep follows the line.
    check(swept.c_str(), "(command \"EXPLODE\" b)\n(command \"SCALE\" (entlast) \"\" \"0,0\" 2)\n", {40});
}

TEST_F(FollowingSurfaces, FollowInTheMirrorAndKeepTheirFront)
{
    const int deletes = variable<int>(L"DELOBJ");
    const std::string mirrored = "MIRROR ALL \n20,0 20,1 Y\n";
    for (const char* const made :
         {"LINE 2,2 6,2 \nREVOLVE L \n0,8 10,8 90\n", "ARC 2,2 4,4 6,2\nREVOLVE L \n0,8 10,8 90\n",
          "CIRCLE 4,4 2\nPLANESURF O L \n"}) {
        const auto thickAfter = [&](const std::string& changes) {
            type("DELOBJ 0\nZOOM 0,0 40,20\n" + std::string(made) + changes + "THICKEN !s \n0.5\n");
            const Volumes volumes = volumesOf(database());
            type("ERASE ALL \n");
            return volumes;
        };
        // Moving everything but the surface by 1 has it made anew from its curve, in the mirror as
        // well as without it. The set s keeps the surface for THICKEN.
        const std::string moved = "(setq s (ssget \"_X\" '((0 . \"SURFACE\"))) c (ssget \"_X\" '((0 . "
                                  "\"~SURFACE\"))))\nMOVE !c \n0,0 0,1\n";
        const Volumes first = thickAfter(moved), inMirror = thickAfter(mirrored + moved);
        ASSERT_EQ(inMirror.size(), 1U) << made << said();
        EXPECT_NEAR(inMirror[0], first[0], 1e-3) << made;
        EXPECT_FALSE(hasSaid("no longer follows")) << made;
    }
    set(L"DELOBJ", deletes);
}

// The offset has the extruded surface as its source and that one has the line, so one scaling must
// pass through both: 10 * 5 = 50 becomes 100 twice. A single U has to take back the line and both
// surfaces.
TEST_F(FollowingSurfaces, FollowEachOtherAndStayInDrawings)
{
    const TemporaryFolder folder;
    type("(setq a (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")) s (draw '(\"EXTRUDE\" \"L\" \"\" 5)))\n"
         "(command \"SURFOFFSET\" s \"\" 2)\n(command \"SAVEAS\" \"\" \"" +
         (folder / "a.dwg").string() + "\")\n");
    close();
    type("OPEN\n" + (folder / "a.dwg").string() +
         "\n(command \"SCALE\" (ssget \"X\" '((0 . \"LINE\"))) \"\" \"0,0\" 2)\n");
    EXPECT_EQ(areas(), (Areas{100, 100}));
    type("U\n");
    EXPECT_EQ(areas(), (Areas{50, 50}));
}

// The blend runs from the extension at 13 to the one at -3, and both hang on the square. Doubled,
// the square ends at 20 and the extensions keep their length of 3, so the blend spans 23 + 3 = 26
// by 20, which is 520. Made before either extension was ready, it would use an old edge.
TEST_F(FollowingSurfaces, WaitForAllThatTheyWereMadeOf)
{
    type("ZOOM\nW\n-10,-10\n40,40\n(setq a (draw '(\"PLINE\" \"0,0\" \"10,0\" \"10,10\" \"0,10\" \"C\")))\n"
         "(command \"PLANESURF\" \"Object\" a \"\")\nSURFEXTEND\n10,5\n\nModes\n\nAppend\n3\n"
         "SURFEXTEND\n0,5\n\nModes\n\nAppend\n3\nSURFBLEND\n13,5\n\n-3,5\n\nCONtinuity\nG0\nG0\n\n");
    EXPECT_EQ(areas(), (Areas{100, 30, 30, 160}));
    type("(command \"SCALE\" a \"\" \"0,0\" 2)\n");
    EXPECT_EQ(areas(), (Areas{400, 60, 60, 520}));
}

// Copied together, the new surface must be tied to the new line and not to the old one. Doubling
// the line at 20 changes just the second area, and tripling the first line changes just the first.
TEST_F(FollowingSurfaces, CopiesFollowTheirCopies)
{
    type("(setq a (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")) s (draw '(\"EXTRUDE\" \"L\" \"\" 5)))\n"
         "(command \"COPY\" s a \"\" \"0,0\" \"0,20\" \"\")\n");
    EXPECT_EQ(areas(), (Areas{50, 50}));
    type("(setq b (ssname (ssget \"X\" '((0 . \"LINE\") (10 0.0 20.0 0.0))) 0))\n(command \"SCALE\" b \"\" "
         "\"0,20\" 2)\n");
    EXPECT_EQ(areas(), (Areas{50, 100}));
    type("(command \"SCALE\" a \"\" \"0,0\" 3)\n");
    EXPECT_EQ(areas(), (Areas{150, 100}));
}

// The circle floats at a height of 3 and cuts by its projection. With a radius of 1 the square
// loses pi, with 3 it loses 9 * pi: 100 - 28.2743 = 71.7257. Untrimming brings back the full 100,
// so the surface still knows its uncut shape.
TEST_F(FollowingSurfaces, StayTrimmedAsTheirCuttersChange)
{
    const TemporaryFolder folder;
    type("PLANESURF\n0,0\n10,10\n(setq s (entlast) c (draw '(\"CIRCLE\" \"5,5,3\" 2)))\n"
         "(command \"SURFTRIM\" s \"\" c \"\" \"5,5\" \"\")\n(command \"SCALE\" c \"\" \"5,5\" 0.5)\n");
    EXPECT_EQ(areas(), Areas{96.8584});
    type("(command \"SAVEAS\" \"\" \"" + (folder / "a.dwg").string() + "\")\n");
    close();
    type("OPEN\n" + (folder / "a.dwg").string() +
         "\n(command \"SCALE\" (ssget \"X\" '((0 . \"CIRCLE\"))) \"\" \"5,5\" 3)\n");
    EXPECT_EQ(areas(), Areas{71.7257});
    type("SURFUNTRIM\nSUR\nALL\n\n");
    EXPECT_EQ(areas(), Areas{100});
}

// The square cuts 9 out of 200. After these moves the clicked place 2,2 lies outside it, so the
// part to lose can't be found again from that place alone. Reversing and mirroring also swap the
// left and right side of the cutter.
TEST_F(FollowingSurfaces, LoseTheSamePartWhereverTheirCuttersGo)
{
    const TemporaryFolder folder;
    type("PLANESURF\n0,0\n20,10\n(setq s (entlast) c (draw '(\"PLINE\" \"1,1\" \"1,4\" \"4,4\" \"4,1\" "
         "\"C\")))\n"
         "(command \"SURFTRIM\" s \"\" c \"\" \"2,2\" \"\")\n");
    const Areas holed{191};
    EXPECT_EQ(areas(), holed);
    for (const char* const change :
         {"MOVE c \"\" \"0,0\" \"9,4\"", "REVERSE c \"\"", "MIRROR c \"\" \"10,0\" \"10,1\" \"Yes\"",
          "ROTATE c \"\" \"10,5\" 180", "MOVE c \"\" \"0,0\" \"-5,0\""}) {
        // Splits at the first blank: the command's name is put in quotes, and the rest goes in as
        // the LISP arguments it already is.
        const std::string text = change;
        const std::size_t blank = text.find(' ');
        type("(command \"" + text.substr(0, blank) + "\"" + text.substr(blank) + ")\n");
        EXPECT_EQ(areas(), holed) << change;
    }
    // A line that cuts the end off passes that place, too, and changes its direction.
    type("ERASE\nALL\n\nPLANESURF\n0,0\n20,10\n(setq s (entlast) l (draw '(\"LINE\" \"8,-5\" \"8,15\" "
         "\"\")))\n"
         "(command \"SURFTRIM\" s \"\" l \"\" \"5,5\" \"\")\n(command \"SAVEAS\" \"\" \"" +
         (folder / "a.dwg").string() + "\")\n");
    close();
    type("OPEN\n" + (folder / "a.dwg").string() +
         "\n(setq l (ssget \"X\" '((0 . \"LINE\"))))\n(command \"MOVE\" l \"\" \"0,0\" \"-6,0\")\n");
    EXPECT_EQ(areas(), Areas{180});
    type("(command \"REVERSE\" l \"\")\n");
    EXPECT_EQ(areas(), Areas{180});
    type("(command \"MOVE\" l \"\" \"0,0\" \"10,0\")\n");
    EXPECT_EQ(areas(), Areas{80});
}

// The extensions hang on the left and right edges by 3 and 1, so they have 30 and 10. The hole
// takes 9 while inside, but only 3 where it sticks out over a border. Cutting new pieces into the
// outline must not make an extension take a different edge for its own.
TEST_F(FollowingSurfaces, StayAtTheirEdgesAsHolesReachTheBorder)
{
    type("PLANESURF\n0,0\n20,10\n(setq s (entlast))\nSURFEXTEND\n0,5\n\nModes\n\nAppend\n3\n"
         "SURFEXTEND\n20,5\n\nModes\n\nAppend\n1\n"
         "(setq c (draw '(\"PLINE\" \"2,2\" \"5,2\" \"5,5\" \"2,5\" \"C\")))\n"
         "(command \"SURFTRIM\" s \"\" c \"\" \"3,3\" \"\")\n");
    EXPECT_EQ(areas(), (Areas{191, 30, 10}));
    type("(command \"MOVE\" c \"\" \"0,0\" \"7,7\")\n"); // out at the top
    EXPECT_EQ(areas(), (Areas{197, 30, 10}));
    // Drops what was said so far, so that the message looked for below comes from the next move.
    said();
    // The hole now spans 19 to 22 and interrupts the right edge between 5 and 8. The extension
    // there has no single edge to follow, so it keeps its 10 until the hole is moved back inside.
    type("(command \"MOVE\" c \"\" \"0,0\" \"10,-4\")\n"); // out at the right: one edge is parted
    EXPECT_EQ(areas(), (Areas{197, 30, 10}));
    EXPECT_NE(said().find("stays as it is"), std::string::npos);
    type("(command \"MOVE\" c \"\" \"0,0\" \"-10,-4\")\n");
    EXPECT_EQ(areas(), (Areas{191, 30, 10}));
}

// Merged, the extension is part of the surface itself: 200 + 30 - 9 = 221. With the hole partly
// outside, 3 is lost instead of 9, which gives 227. A mix-up of the edges would extend the surface
// elsewhere or by another length.
TEST_F(FollowingSurfaces, GoOnBeyondTheSameEdgeAsHolesReachTheBorder)
{
    type("PLANESURF\n0,0\n20,10\n(setq s (entlast) c (draw '(\"PLINE\" \"2,2\" \"5,2\" \"5,5\" \"2,5\" "
         "\"C\")))\n"
         "(command \"SURFTRIM\" s \"\" c \"\" \"3,3\" \"\")\nSURFEXTEND\n0,5\n\nModes\n\nMerge\n3\n"
         "SURFEXTEND\nModes\n\nAppend\n\n"); // as other tests need it
    EXPECT_EQ(areas(), Areas{221});
    type("(command \"MOVE\" c \"\" \"0,0\" \"7,7\")\n");
    EXPECT_EQ(areas(), Areas{227});
    type("(command \"MOVE\" c \"\" \"0,0\" \"10,-4\")\n");
    EXPECT_EQ(areas(), Areas{227});
}

// The cutter stands at 4 and removes the left part, so 6 * 5 = 30 of the wall is left. Doubling
// its line gives 20 * 5 - 4 * 5 = 80, while the cutter keeps 2 * 9 = 18. The view is from the
// front, and trans turns the place to remove into the coordinates the prompt takes.
TEST_F(FollowingSurfaces, StayCutAsTheyFollowTheirCurves)
{
    type("(setq a (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")) s (draw '(\"EXTRUDE\" \"L\" \"\" 5))"
         " w (draw (list \"EXTRUDE\" (draw '(\"LINE\" \"4,-1\" \"4,1\" \"\")) \"\" 9)))\nVPOINT\n0,-1,0\n"
         "(command \"SURFTRIM\" s \"\" w \"\" (trans '(1 0 1) 0 1) \"\")\n");
    EXPECT_EQ(areas(), (Areas{30, 18}));
    type("(command \"SCALE\" a \"\" \"0,0\" 2)\n");
    EXPECT_EQ(areas(), (Areas{80, 18}));
}

// The wall stands at 4 and is 8 high. With a radius of 1 the floor is left from 5 to 10, the wall
// has 7 * 10, and the quarter round has pi / 2 * 10 = 15.708. Moved by 2, the floor begins at 7
// and has 30.
TEST_F(FollowingSurfaces, StayRoundedAsTheyMove)
{
    type("PLANESURF\n0,0\n10,10\n(setq l (draw '(\"LINE\" \"4,0\" \"4,10\" \"\")))\n"
         "(command \"EXTRUDE\" l \"\" 8)\nSURFFILLET\nRadius\n1\n10,5\n4,5\n\n");
    EXPECT_EQ(areas(), (Areas{50, 70, 15.708}));
    type("(command \"MOVE\" l \"\" \"0,0\" \"2,0\")\n");
    EXPECT_EQ(areas(), (Areas{30, 70, 15.708}));
    inCommand([this] { // the user pulls at the radius
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        const ZrDbObjectPointer<ZrDbEntity> fillet(ZrDbObjectId(space->last(true)), ZrDb::kForWrite);
        // Pulling grip 1 by 1 makes the radius 2: the floor then begins at 8, the wall has 6 * 10,
        // and the rounding doubles to 31.4159.
        EXPECT_EQ(fillet->moveGripPointsAt({1}, {1, 0, 0}), Zorv::eOk);
    });
    EXPECT_EQ(areas(), (Areas{20, 60, 31.4159}));
}

// The floor was clicked at 6, to the right of the wall. Moved to 7, the wall has that place on its
// left, but the right part must be kept: from 8 to 10 it has 20. On the wrong side it would have
// 60.
TEST_F(FollowingSurfaces, StayOnTheirSideOfARoundedCorner)
{
    type("PLANESURF\n0,0\n10,10\n(setq l (draw '(\"LINE\" \"4,0\" \"4,10\" \"\")))\n"
         "(command \"EXTRUDE\" l \"\" 8)\nSURFFILLET\nRadius\n1\n6,0\n4,5\n\n");
    EXPECT_EQ(areas(), (Areas{50, 70, 15.708}));
    type("(command \"MOVE\" l \"\" \"0,0\" \"3,0\")\n"); // past the place that was clicked
    EXPECT_EQ(areas(), (Areas{20, 70, 15.708}));
}

// The radius is d1 * 2, so 0.5 gives 1 and 1 gives 2. The expression has to survive the renaming
// of d1 to r, since the later changes are made under the new name. The same is then tried for an
// angle, a height and an offset.
TEST_F(FollowingSurfaces, AreAsRoundAsAParameterSays)
{
    addParameter(L"d1", L"0.5");
    type("PLANESURF\n0,0\n10,10\n(setq l (draw '(\"LINE\" \"4,0\" \"4,10\" \"\")))\n"
         "(command \"EXTRUDE\" l \"\" 8)\nSURFFILLET\nRadius\nExpression\nheight\nd1*2\n10,5\n4,5\n\n");
    const Areas atOne{50, 70, 15.708}, atTwo{40, 60, 31.4159};
    EXPECT_EQ(areas(), atOne);
    setParameter(L"d1", L"r=1");
    EXPECT_EQ(areas(), atTwo);
    type("U\n");
    EXPECT_EQ(areas(), atOne);
    // On a locked layer a user can't edit the surfaces, yet they must still be updated by the
    // parameter.
    type("-LAYER LO 0\n\n");
    setParameter(L"d1", L"r=");
    setParameter(L"r", L"1");
    EXPECT_EQ(areas(), atTwo) << "locking keeps out nobody but users";
    type("-LAYER U 0\n\n");
    // With r at 1 the turn is 90 degrees at a radius of 2, which gives pi / 2 * 2 * 5 = 15.708,
    // and the wall has 5 * 2 = 10. At 2 both double, and the offset takes the wall's size whatever
    // its distance.
    type("ERASE\nALL\n\nLINE\n2,0\n2,5\n\nREVOLVE\nL\n\n0,0\n0,1\nExpression\nr*90\n"
         "LINE\n9,0\n9,5\n\nEXTRUDE\nL\n\nExpression\nr*2\nSURFOFFSET\nL\n\nFlip\nExpression\nr\n");
    EXPECT_EQ(areas(), (Areas{15.708, 10, 10}));
    setParameter(L"r", L"2");
    EXPECT_EQ(areas(), (Areas{31.4159, 20, 20}));
}

// The unrounded wall has 20 * 5 = 100. A radius of 1 takes 1 from both sides and adds an arc of pi
// / 2, so 100 - 10 + 7.854 = 97.854. Doubling the polyline later must leave the radius at 2: 200 -
// 20 + 15.708 = 195.708.
TEST_F(FollowingSurfaces, StayRoundedAtTheirEdges)
{
    const TemporaryFolder folder;
    addParameter(L"r", L"1");
    type("(setq a (draw '(\"PLINE\" \"0,0\" \"10,0\" \"10,10\" \"\")))\n(command \"EXTRUDE\" a \"\" 5)\n"
         "ZOOM\nE\nFILLETEDGE\nRadius\nExpression\nr\n10,0\n\n\n");
    EXPECT_EQ(areas(), Areas{97.854});
    setParameter(L"r", L"2");
    EXPECT_EQ(areas(), Areas{95.708});
    type("(command \"SAVEAS\" \"\" \"" + (folder / "a.dwg").string() + "\")\n");
    close();
    type("OPEN\n" + (folder / "a.dwg").string() +
         "\n(command \"SCALE\" (ssget \"X\" '((0 . \"LWPOLYLINE\"))) \"\" \"0,0\" 2)\n");
    EXPECT_EQ(areas(), Areas{195.708});
    inCommand([this] { // the user pulls at the radius
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        const ZrDbObjectPointer<ZrDbEntity> surface(ZrDbObjectId(space->last(true)), ZrDb::kForWrite);
        // The grip moves by 1 along both sides, so the radius goes from 2 to 3: 200 - 30 + 23.5619
        // = 193.5619.
        EXPECT_EQ(surface->moveGripPointsAt({1}, {-1, 1, 0}), Zorv::eOk);
    });
    EXPECT_EQ(areas(), Areas{193.5619});
}

// The chamfer takes 3 and 4 from the sides and puts in a slope of 5, so the wall loses (3 + 4 - 5)
// * 5 = 10 whether its line is 20 or 40 long. This holds only if the distances don't grow with the
// polyline.
TEST_F(FollowingSurfaces, KeepTheirChamfers)
{
    const TemporaryFolder folder;
    type("(setq a (draw '(\"PLINE\" \"0,0\" \"10,0\" \"10,10\" \"\")))\n(command \"EXTRUDE\" a \"\" 5)\n"
         "ZOOM\nE\nCHAMFEREDGE\nD\n3\n4\n10,0\n\n\n");
    EXPECT_EQ(areas(), Areas{90});
    type("(command \"SAVEAS\" \"\" \"" + (folder / "a.dwg").string() + "\")\n");
    close();
    type("OPEN\n" + (folder / "a.dwg").string() +
         "\n(command \"SCALE\" (ssget \"X\" '((0 . \"LWPOLYLINE\"))) \"\" \"0,0\" 2)\n");
    EXPECT_EQ(areas(), Areas{190});
    inCommand([this] { // the user pulls at both distances
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        const ZrDbObjectPointer<ZrDbEntity> surface(ZrDbObjectId(space->last(true)), ZrDb::kForWrite);
        // The two grips add 3 and 4, which makes the distances 6 and 8 and the slope 10. The loss
        // is then (6 + 8 - 10) * 5 = 20, and 180 of 200 is left.
        EXPECT_EQ(surface->moveGripPointsAt({1}, {-3, 3, 0}), Zorv::eOk);
        EXPECT_EQ(surface->moveGripPointsAt({2}, {-4, 4, 0}), Zorv::eOk);
    });
    EXPECT_EQ(areas(), Areas{180});
}

// Between floors at different heights, each end by itself.
TEST_F(FollowingSurfaces, BlendsLeaveTheirEndsAsGripsSay)
{
    type("PLANESURF\n0,0\n4,8\nPLANESURF\n9,0,3\n13,8,3\nZOOM\nE\nSURFBLEND\n4,4\n\n9,4,3\n\n\n");
    const double made = areas().back();
    // Opens the last entity for writing inside a command and applies the given change. The pointer
    // closes before the command ends, and the area is read after that.
    const auto change = [this](const std::function<Zorv::ErrorStatus(ZrDbEntity&)>& how) {
        inCommand([&] {
            const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
            const ZrDbObjectPointer<ZrDbEntity> blend(ZrDbObjectId(space->last(true)), ZrDb::kForWrite);
            EXPECT_EQ(how(*blend), Zorv::eOk);
        });
        return areas().back();
    };
    const double pulled = change([](ZrDbEntity& blend) { return blend.moveGripPointsAt({1}, {1, 0, 0}); });
    EXPECT_GT(pulled, made + 0.1) << "it keeps its direction for longer";
    // Puts one end into mode 1, in which it merely meets the floor there without keeping its
    // direction. The offset handed over is zero, so the mode alone makes the difference.
    const auto leaveCornerAt = [&](int grip) {
        return change([grip](ZrDbEntity& blend) {
            const auto* const modes =
                ZrDbMultiModesGripPE::cast(blend.isA()->queryX(ZrDbMultiModesGripPE::desc()));
            ZrDbGripData data;
            data.index = grip;
            return modes->moveGrip(blend, data, 1, {});
        });
    };
    // With one end released the blend gets shorter, and with both it is flat: 8 wide and hypot(5,
    // 3) long.
    const double one = leaveCornerAt(1), both = leaveCornerAt(2);
    EXPECT_GT(pulled, one);
    EXPECT_GT(one, both);
    EXPECT_NEAR(both, 8 * std::hypot(5, 3), 1e-3) << "straight from edge to edge";
}

// However many numbers a surface needs for that.
TEST_F(FollowingSurfaces, KnowAfterAnUndoHowTheyLeaveTheirEdges)
{
    // A tube of radius 5 gets a patch below and a loft above, both leaving its edges in the tube's
    // direction. The picked places have 3.5355 twice because 5 / sqrt(2) puts them on the circle.
    type("(setq a (draw '(\"CIRCLE\" \"0,0\" 5)) b (draw '(\"CIRCLE\" \"0,0,14\" 3)))\n"
         "(command \"EXTRUDE\" \"MOde\" \"SUrface\" a \"\" 6)\n-VIEW\n_SWISO\nZOOM\nE\n");
    type("SURFPATCH\n3.5355,-3.5355,0\n\nCONtinuity\nG1\n\n"
         "LOFT\n3.5355,-3.5355,6\n!b\n\nCONtinuity\nG1\nBulge\n1\n\n");
    const Areas made = areas();
    ASSERT_EQ(made.size(), 3u);
    // A flat disc would have 25 * pi = 78.54, so anything above 78.75 is bulged.
    EXPECT_GT(made[1], 25 * 3.15) << "a dome";
    EXPECT_GT(made[2], 208) << "straight it would have 206.2";
    // Scaling by 1 changes no size but has the surfaces made anew after the undo. Equal areas mean
    // that the directions at the edges and the bulge came back with it.
    type("MOVE\nALL\n\n5,0\n\nU\n(command \"SCALE\" a \"\" \"0,0\" 1)\n");
    EXPECT_EQ(areas(), made);
    // EXTRUDE keeps its mode from one test to the next, so it is set back to solids and the
    // command is then given up.
    type("EXTRUDE\nMOde\nSOlid\n");
    cancel();
}

TEST_F(FollowingSurfaces, OfLoftsLeaveTheirEdgesAsTheGripsThereSay)
{
    type("(setq a (draw '(\"CIRCLE\" \"0,0\" 5)) b (draw '(\"CIRCLE\" \"0,0,14\" 3)))\n"
         "(command \"EXTRUDE\" \"MOde\" \"SUrface\" a \"\" 6)\n-VIEW\n_SWISO\nZOOM\nE\n"
         "LOFT\n3.5355,-3.5355,6\n!b\n\nCONtinuity\nG1\nBulge\n0.5\n\n");
    ZrDbGripData atEdge;
    atEdge.index = 1;
    // Hands the loft to the given function along with the grip modes found for its class, and
    // returns the area after the command has ended.
    const auto change = [&](const auto& change) {
        inCommand([&] {
            const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
            const ZrDbObjectPointer<ZrDbSurface> loft(ZrDbObjectId(space->last(true)), ZrDb::kForWrite);
            const auto* const ways =
                ZrDbMultiModesGripPE::cast(loft->isA()->queryX(ZrDbMultiModesGripPE::desc()));
            change(*loft, *ways);
        });
        return areas().back();
    };
    // These are places in the list from gripModes and also the mode numbers that moveGrip takes.
    constexpr unsigned touches = 1, tangent = 2;
    const double made = areas().back();
    // Letting the edge go straight takes area away. Setting it tangent again must bring back the
    // same area, so the bulge has to be kept meanwhile. Pulling the grip by 2 then strengthens it
    // beyond the start.
    const double straight = change([&](ZrDbSurface& loft, const ZrDbMultiModesGripPE& ways) {
        const std::vector<GripMode> now = ways.gripModes(loft, atEdge);
        ASSERT_EQ(now.size(), 4u);
        EXPECT_TRUE(now[tangent].isInForce && !now[touches].isInForce);
        EXPECT_EQ(ways.moveGrip(loft, atEdge, touches, {}), Zorv::eOk);
    });
    EXPECT_LT(straight, made);
    EXPECT_NEAR(change([&](ZrDbSurface& loft, const ZrDbMultiModesGripPE& ways) {
                    EXPECT_EQ(ways.moveGrip(loft, atEdge, tangent, {}), Zorv::eOk);
                }),
                made, 1e-6);
    EXPECT_GT(change([](ZrDbSurface& loft, const ZrDbMultiModesGripPE&) {
                  EXPECT_EQ(loft.moveGripPointsAt({1}, {0, 0, 2}), Zorv::eOk);
              }),
              made);
    type("EXTRUDE\nMOde\nSOlid\n"); // others count on it
    cancel();
}

// Between two slopes, level at first.
TEST_F(FollowingSurfaces, OfNetsGoOnFromTheFacesBesideThem)
{
    // The two slopes rise towards 0 and fall from 10 at 45 degrees, and the net between them
    // begins flat with 10 * 10 = 100.
    type("(setq a (draw '(\"LINE\" \"-5,0,-5\" \"0,0,0\" \"\")) b (draw '(\"LINE\" \"10,0,0\" \"15,0,-5\" "
         "\"\")))\n(command \"EXTRUDE\" a b \"\" \"Direction\" \"0,0\" \"0,10\")\n"
         "(setq c (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")) d (draw '(\"LINE\" \"0,10\" \"10,10\" \"\")))\n"
         "ZOOM\nE\nSURFNETWORK\n0,5\n10,5\n\n5,0\n5,10\n\n");
    EXPECT_NEAR(areas().back(), 100, 1e-6);
    // Reads the highest point from the shape while the net is still open, as the area alone
    // wouldn't tell whether it bends up or down.
    const auto changeAt = [&](int grip, unsigned way) {
        ZrGePoint3d highest;
        inCommand([&] {
            const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
            const ZrDbObjectPointer<ZrDbSurface> net(ZrDbObjectId(space->last(true)), ZrDb::kForWrite);
            const auto* const ways =
                ZrDbMultiModesGripPE::cast(net->isA()->queryX(ZrDbMultiModesGripPE::desc()));
            ZrDbGripData data;
            data.index = grip;
            EXPECT_EQ(ways->moveGrip(*net, data, way, {}), Zorv::eOk);
            highest = net->shape()->box().maxPoint();
        });
        return highest.z;
    };
    constexpr unsigned touches = 1, tangent = 2;
    // Grips 1 and 2 belong to one edge each, so the net rises further as the second goes along
    // with its slope. Grip 0 sets them together, and touching alone makes the net level again.
    const double one = changeAt(1, tangent), both = changeAt(2, tangent);
    EXPECT_GT(one, 0.5) << "it rises as the slope does";
    EXPECT_GT(both, one);
    EXPECT_NEAR(changeAt(0, touches), 0, 0.01) << "all of them";
}

// With r at 1 the scale is 1, and twist and taper are 0, so the strips have 2 * 5 = 10. At 2 the
// first widens from 2 to 4, which gives 3 * 5 = 15. The taper of 45 degrees narrows the radius
// from 3 to 1 over a height of 2: pi * (3 + 1) * 2.8284 = 35.5431, and half of that for the arc.
TEST_F(FollowingSurfaces, AreAsTaperedScaledAndTwistedAsAParameterSays)
{
    addParameter(L"r", L"1");
    type("(setq a (draw '(\"LINE\" \"0,0\" \"2,0\" \"\")) b (draw '(\"LINE\" \"1,0,0\" \"1,0,5\" \"\")) "
         "c (draw '(\"ARC\" \"13,0\" \"10,3\" \"7,0\")))\n"
         "(command \"SWEEP\" a \"\" \"Scale\" \"Expression\" \"r\" b)\n"
         "(command \"SWEEP\" a \"\" \"Twist\" \"Expression\" \"r*90-90\" b)\n"
         "(command \"EXTRUDE\" c \"\" \"Taper\" \"Expression\" \"r*45-45\" 2)\n"
         "(setq c (draw '(\"CIRCLE\" \"20,0\" 3)) b (draw '(\"LINE\" \"20,0,0\" \"20,0,2\" \"\")))\n"
         "(command \"EXTRUDE\" \"MOde\" \"SUrface\" c \"\" \"Taper\" \"Expression\" \"r*45-45\" \"P\" b)\n");
    EXPECT_EQ(areas(), (Areas{10, 10, 18.8496, 37.6991}));
    setParameter(L"r", L"2");
    EXPECT_EQ(areas(), (Areas{15, 10.1621, 17.7715, 35.5431}));
    const TemporaryFolder folder;
    type("(command \"SAVEAS\" \"\" \"" + (folder / "a.dwg").string() + "\")\n");
    close();
    type("OPEN\n" + (folder / "a.dwg").string() + "\n");
    setParameter(L"r", L"1");
    EXPECT_EQ(areas(), (Areas{10, 10, 18.8496, 37.6991}));
}

// A strip along a tank, drawn in the middle of one of its sides. It had jumped to the other side of the
// glass.
TEST_F(FollowingSurfaces, StayOnTheirSideOfAPathThatMoves)
{
    const int deletes = variable<int>(L"DELOBJ");
    set(L"DELOBJ", 0);
    // An open angle and a plain slanted line are tried, both 6 deep and 3 high, once drawn in the
    // middle of the right side and once at the corner where the path begins.
    for (const std::string section :
         {"\"PLINE\" \"0,0\" \"6,0\" \"6,3\" \"\"", "\"LINE\" \"0,0\" \"6,3\" \"\""})
        for (const std::string place : {"UCS 3 90,20 89,20 90,20,1\n", "UCS 3 0,0 0,1 0,0,1\n"}) {
            type("(setq p (draw '(\"PLINE\" \"0,0\" \"90,0\" \"90,50\" \"0,50\" \"C\")))\n" + place +
                 "(setq q (draw '(" + section +
                 ")))\nUCS W\n(command \"SWEEP\" q \"\" p)\n(setq s (entlast))\n");
            double height = 0;
            for (const char* const moved : {"p", "q", "p q"}) {
                // The strip sits on the path, so moving the section by itself doesn't lift it. The
                // heights after the three moves are 5, 5 and 10.
                height += moved == std::string("q") ? 0 : 5;
                type("(command \"MOVE\" " + std::string(moved) + " \"\" \"0,0\" \"0,0,5\")\n");
                ZrDbExtents box;
                inCommand([&] {
                    const ZrDbObjectPointer<ZrDbEntity> body{
                        ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->last(true))};
                    body->getGeomExtents(box);
                });
                // The box must have the path's own outline from 0,0 to 90,50. A strip that had
                // changed sides would stick out by 6.
                EXPECT_NEAR(box.minPoint().distanceTo({0, 0, height}), 0, 1e-4) << section << place << moved;
                EXPECT_NEAR(box.maxPoint().distanceTo({90, 50, height + 3}), 0, 1e-4)
                    << section << place << moved;
            }
            type("ERASE ALL\n\n");
        }
    set(L"DELOBJ", deletes);
}

// One extension is appended as a surface of its own, 3 * r long, and the other is merged into the
// square with length r. So r = 1 gives 110 and 30, and r = 2 gives 120 and 60. The last SURFEXTEND
// sets the mode back to Append.
TEST_F(FollowingSurfaces, GoOnAsFarAsAParameterSays)
{
    addParameter(L"r", L"1");
    type("PLANESURF\n0,0\n10,10\nSURFEXTEND\n10,5\n\nModes\n\nAppend\nExpression\nr*3\n"
         "SURFEXTEND\n0,5\n\nModes\n\nMerge\nExpression\nr\nSURFEXTEND\nModes\n\nAppend\n\n");
    EXPECT_EQ(areas(), (Areas{110, 30}));
    setParameter(L"r", L"2");
    EXPECT_EQ(areas(), (Areas{120, 60}));
    const TemporaryFolder folder;
    type("(command \"SAVEAS\" \"\" \"" + (folder / "a.dwg").string() + "\")\n");
    close();
    type("OPEN\n" + (folder / "a.dwg").string() + "\n");
    setParameter(L"r", L"1");
    EXPECT_EQ(areas(), (Areas{110, 30}));
}

// Turned together with its line, the surface stays tied and grows to 100. Moved alone it is let
// go, so the next doubling leaves it at 100. BREP lets go as well, which keeps the second one at
// 50.
TEST_F(FollowingSurfaces, MoveAlongButNotAlone)
{
    type("(setq a (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")) s (draw '(\"EXTRUDE\" \"L\" \"\" 5)))\n"
         "(command \"ROTATE\" a s \"\" \"0,0\" 90)\n(command \"SCALE\" a \"\" \"0,0\" 2)\n");
    EXPECT_EQ(areas(), Areas{100});
    type("(command \"MOVE\" s \"\" \"0,0\" \"3,3\")\n(command \"SCALE\" a \"\" \"0,0\" 2)\n");
    EXPECT_EQ(areas(), Areas{100}) << "it has left its line";
    type("(command \"ERASE\" \"ALL\" \"\")\n(setq a (draw '(\"LINE\" \"0,0\" \"10,0\" \"\")) s (draw "
         "'(\"EXTRUDE\" "
         "\"L\" \"\" 5)))\n(command \"BREP\" s \"\")\n(command \"SCALE\" a \"\" \"0,0\" 2)\n");
    EXPECT_EQ(areas(), Areas{50});
    addParameter(L"d1", L"5");
    // Here L is the extruded surface, so the move takes it away from its line and must also end
    // its tie to d1. A height of 8 would give 80.
    type("ERASE\nALL\n\nLINE\n0,0\n10,0\n\nEXTRUDE\nL\n\nExpression\nd1\nMOVE\nL\n\n0,0\n3,3\n");
    setParameter(L"d1", L"height=");
    setParameter(L"height", L"8");
    EXPECT_EQ(areas(), Areas{50}) << "a new name doesn't fetch it back";
    // The arc has a radius of 2, so the offset's area shows its side: a radius of 2.5 gives 23.56
    // and 1.5 gives 14.14. The arc, first in the drawing, is erased, so the offset has only the
    // surface to go by.
    type("(command \"ERASE\" \"ALL\" \"\")\nARC 2,2 4,4 6,2\nEXTRUDE L \n3\n(command \"ERASE\" (entnext) "
         "\"\")\nSURFOFFSET L \n0.5\n");
    const Areas before = areas();
    ASSERT_EQ(before.size(), 2U);
    type("MIRROR ALL \n0,0 0,1 Y\n");
    EXPECT_EQ(areas(), before) << "an offset stays on its side in the mirror";
}

TEST_F(FollowingSurfaces, KeepTheirCurvesAsDelobjSays)
{
    // Sweeps a circle along a line and returns the class names of what is left, in drawing order.
    // Erased objects still turn up in the walk through the space and are skipped.
    const auto left = [&](int setting, const char* answers) {
        set(L"DELOBJ", setting);
        type("CIRCLE\n5,4\n1\nLINE\n1,1\n1,5\n\nSWEEP\n6,4\n\n1,3\n" + std::string(answers));
        std::string kinds;
        const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
        for (ZrDbStub* stub = space->first(); stub; stub = ZrDbSpace::next(stub))
            if (const ZrDbObjectId id(stub); !id.isErased())
                kinds += zr::toUtf8(id.objectClass()->name()) + " ";
        type("ERASE\nALL\n\n");
        return kinds;
    };
    // At 0 everything stays, at 1 the profile goes and at 3 the path goes too. With -2 the user is
    // asked: an empty answer erases both, and No keeps them.
    const std::string all = "ZrDbCircle ZrDbLine ZrDb3dSolid ", solid = "ZrDb3dSolid ";
    EXPECT_EQ(left(0, ""), all);
    EXPECT_EQ(left(1, ""), "ZrDbLine " + solid);
    EXPECT_FALSE(hasSaid("path or axis is erased"));
    EXPECT_EQ(left(3, ""), solid);
    EXPECT_TRUE(hasSaid("path or axis is erased")) << "the solid covers it";
    EXPECT_EQ(left(-2, "\n"), solid);
    EXPECT_EQ(left(-2, "No\n"), all);
    set(L"DELOBJ", 1);
    type("PLINE\n0,0\n4,0\n4,3\nC\nPLANESURF\nO\nL\n\n");
    EXPECT_FALSE(hasSaid("can't follow")) << "the user wants its outline gone";
}
