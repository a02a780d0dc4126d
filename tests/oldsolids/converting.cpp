/*
 * Types old solids into the drawing as list expressions, converts them with LGSCONVERT and checks
 * what comes of it. root() makes the insert for the whole solid, part() makes points, and both()
 * joins two of them by their handles. volumeOf() runs one such solid through the command, and its
 * result is compared with a volume worked out by hand. Further tests look at place, layer,
 * extended data and messages.
 */
#include <numbers>
#include <sstream>

#include "database/open_objects.h"
#include "modeler/region.h"
#include "support/Drafting.h"
#include "support/solids.h"

namespace
{
using std::numbers::pi;

// Old solids, made as list programs make them: each node stands on an object of its own.
class OldSolids : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        // root() reads at and size when it is called, so a test moves or mirrors a solid by
        // setting them first; only the x scale keeps its sign. part() adds a place, made of a
        // point, the z direction and a turn, where root() passes nil. It returns the handle of the
        // point it has just made.
        type("(regapp \"LGS_SOL\") (regapp \"SITE\")\n"
             "(entmake '((0 . \"BLOCK\") (2 . \"OLD\") (70 . 0) (10 0 0 0)))\n"
             "(entmake '((0 . \"POINT\") (10 0 0 0)))\n(entmake '((0 . \"ENDBLK\")))\n"
             "(setq trailer '((1005 . \"0\") (1005 . \"0\") (1005 . \"0\") (1040 . 1.0)))\n"
             "(defun data (body scale place) (list -3 (append '(\"LGS_SOL\") (list '(1070 . 0)) body trailer "
             "(list (cons 1040 scale) '(1000 . \"\") '(1000 . \"\")) place)))\n"
             // Of a solid that nothing else uses, and of a part of one, which remembers its handle.
             "(defun root (body) (entmake (list '(0 . \"INSERT\") '(2 . \"OLD\") '(8 . \"MODEL\") at "
             "(cons 41 size) (cons 42 (abs size)) (cons 43 (abs size)) (data body 1.0 nil))))\n"
             "(defun part (body x y z turn) (entmake (list '(0 . \"POINT\") '(10 0 0 0) (data body 1.0 (list "
             "(list 1010 x y z) '(1010 0.0 0.0 1.0) (cons 1040 turn))))) (cdr (assoc 5 (entget "
             "(entlast)))))\n"
             "(defun both (how a b) (list '(1070 . 7) (cons 1070 how) (cons 1005 a) (cons 1005 b)))\n"
             "(setq at '(10 0.0 0.0 0.0) size 1.0)\n");
    }

    // The body, as a list program writes it, without its kind.
    double volumeOf(int kind, const std::string& body)
    {
        return volumeOf("(append '((1070 . " + std::to_string(kind) + ")) '(" + body + "))");
    }
    // The parts are arguments of root() and so exist before its insert, which is why L picks the
    // insert. The drawing is emptied afterwards, because the next call counts all solids in it.
    // Any count but one gives NaN, which EXPECT_NEAR doesn't accept.
    double volumeOf(const std::string& body)
    {
        type("(root " + body + ")\nLGSCONVERT\nL\n\n");
        const Volumes volumes = volumesOf(database());
        type("ERASE\nALL\n\n");
        return volumes.size() == 1 ? volumes.front() : NAN;
    }
};

// Three high, with corners of radius 1.
std::string roundedRectangle(double width, double height, double turn)
{
    std::ostringstream text;
    text.precision(17);
    text << std::fixed << "(1070 . 12) (1040 . 3.0) (1040 . 0.0)";
    const double x[] = {width - 1, 1, 1, width - 1}, y[] = {height - 1, height - 1, 1, 1};
    for (int corner = 0; corner < 4; ++corner)
        for (int point = 0; point < 3; ++point) {
            const double angle = pi / 2 * corner + pi / 4 * point, px = x[corner] + std::cos(angle),
                         py = y[corner] + std::sin(angle);
            // Each corner is an arc given by start, middle and end, with 1.0 in place of z at the
            // end. For 6 by 4 the first has its centre at (5, 3) and runs through (6, 3), (5.71,
            // 3.71) and (5, 4) before the turn.
            text << " (1010 " << px * std::cos(turn) - py * std::sin(turn) << ' '
                 << px * std::sin(turn) + py * std::cos(turn) << (point == 2 ? " 1.0)" : " 0.0)");
        }
    return text.str();
}
} // namespace

TEST_F(OldSolids, BecomeSolidsOfToday)
{
    const std::string rounded = roundedRectangle(6, 4, pi / 6);
    // Kind 1 gives pi * 1 * 2 * 3 / 3. The half circle adds pi / 2 to an area of 4, at a height of
    // 5 whose sign doesn't change the volume. At 45 degrees a side of 4 shrinks to 2 over a height
    // of 1, so the volume is (16 + 4 + sqrt(16 * 4)) / 3. The hole takes 1.5 from 16. Rounding
    // puts a circle of radius 1 in place of four unit squares.
    const struct {
        int kind;
        const char* body;
        double volume;
    } cases[] = {
        {0, "(1010 -2.0 3.0 4.0)", 24},
        {256, "(1010 2.0 3.0 4.0)", 24}, // only its low byte counts
        {1, "(1010 1.0 2.0 3.0)", 2 * pi},
        {2, "(1010 1.0 1.0 3.0)", 3 * pi},
        {2, "(1010 2.0 1.0 3.0)", 6 * pi},
        {3, "(1010 3.0 0.0 0.0)", 36 * pi},
        {4, "(1010 3.0 1.0 0.0)", 6 * pi * pi},
        {10, "(1010 2.0 3.0 4.0)", 12},
        // Outlines: a square, one with a half circle on a side, and one that leans inwards.
        {8,
         "(1070 . 4) (1040 . 5.0) (1040 . 0.0) (1010 0.0 0.0 0.0) (1010 2.0 0.0 0.0) (1010 2.0 2.0 0.0) "
         "(1010 0.0 2.0 0.0)",
         20},
        {8,
         "(1070 . 5) (1040 . -5.0) (1040 . 0.0) (1010 0.0 0.0 0.0) (1010 2.0 0.0 0.0) (1010 3.0 1.0 0.0) "
         "(1010 2.0 2.0 1.0) (1010 0.0 2.0 0.0)",
         20 + 2.5 * pi},
        {8,
         "(1070 . 4) (1040 . 1.0) (1040 . 45.0) (1010 0.0 0.0 0.0) (1010 4.0 0.0 0.0) (1010 4.0 4.0 0.0) "
         "(1010 0.0 4.0 0.0)",
         (16 + 4 + 8) / 3.},
        // Back to a corner: two triangles that touch there, and a square with a hole.
        {8,
         "(1070 . 6) (1040 . 1.0) (1040 . 0.0) (1010 -1.0 1.0 0.0) (1010 0.0 0.0 0.0) (1010 1.0 1.0 0.0) "
         "(1010 1.0 -1.0 0.0) (1010 0.0 0.0 0.0) (1010 -1.0 -1.0 0.0)",
         2},
        {8,
         "(1070 . 7) (1040 . 1.0) (1040 . 0.0) (1010 0.0 0.0 0.0) (1010 4.0 0.0 0.0) (1010 4.0 4.0 0.0) "
         "(1010 0.0 4.0 0.0) (1010 0.0 0.0 0.0) (1010 1.0 2.0 0.0) (1010 2.0 1.0 0.0)",
         14.5},
        // Rounded corners, turned by 30 degrees.
        {8, rounded.c_str(), 3 * (24 - 4 + pi)},
        // A square of 1 about an axis at a distance of 1, and a quarter of that.
        {9,
         "(1070 . 4) (1040 . 360.0) (1010 1.0 0.0 0.0) (1010 2.0 0.0 0.0) (1010 2.0 1.0 0.0) (1010 1.0 1.0 "
         "0.0)",
         3 * pi},
        {9,
         "(1070 . 4) (1040 . 90.0) (1010 1.0 0.0 0.0) (1010 2.0 0.0 0.0) (1010 2.0 1.0 0.0) (1010 1.0 1.0 "
         "0.0)",
         3 * pi / 4},
    };
    for (const auto& [kind, body, volume] : cases)
        EXPECT_NEAR(volumeOf(kind, body), volume, 1e-4) << kind << body << said();
}

TEST_F(OldSolids, AreCombinedFromTheirParts)
{
    // A plate with a hole.
    EXPECT_NEAR(volumeOf("(both 0 (part '((1070 . 0) (1010 4.0 4.0 1.0)) 0.0 0.0 0.0 0.0) "
                         "(part '((1070 . 2) (1010 1.0 1.0 1.0)) 2.0 2.0 0.0 0.0))"),
                16 - pi, 1e-4)
        << said();
    EXPECT_TRUE(hasSaid("1 of 1"));
    // A rounded edge: what the fillet fills is taken away, in a part that is turned.
    const std::string fillet = "'((1070 . 5) (1070 . 0) (1010 1.0 1.5707963267949 5.0) (1010 0.0 0.0 0.0) "
                               "(1010 0.0 0.0 -1.0) (1010 0.0 0.0 1.0))";
    // Between a square corner of 1 and its quarter circle lies 1 - pi / 4, about 0.215, over a
    // length of 5.
    const double gap = 5 * (1 - pi / 4);
    EXPECT_NEAR(volumeOf("(both 0 (part '((1070 . 0) (1010 4.0 4.0 5.0)) 0.0 0.0 0.0 0.0) (part " + fillet +
                         " 0.0 0.0 0.0 0.0))"),
                80 - gap, 1e-4)
        << said();
    // The same fillet at the corner where x is 4, a quarter turn round. It stands 1e-9 off the
    // box, which must not show in the volume.
    EXPECT_NEAR(volumeOf("(both 0 (part '((1070 . 0) (1010 4.0 4.0 5.0)) 0.0 0.0 0.0 0.0) (part " + fillet +
                         " 4.000000001 0.0 0.0 1.5707963267949))"),
                80 - gap, 1e-4)
        << said();
}

TEST_F(OldSolids, KeepTheirBlends)
{
    const std::string plate = "(part '((1070 . 2) (1010 3.0 3.0 2.0)) 0.0 0.0 -2.0 0.0)";
    const struct {
        const char* blend;
        // Area times the way of its centre. The triangle has the area 1/2 and its centre at 3 -
        // 1/3, which gives 2 * pi * 8/3 * 1/2. The fillet's section has the area 1 - pi / 4 and,
        // about the outer edge, the moment 1/2 - (pi / 4 - 1/3).
        double taken;
    } cases[] = {
        // A straight chamfer of 1 by 2.
        {"(1070 . 6) (1070 . 0) (1010 1.0 2.0 0.0) (1010 1.5707963267949 2.0 0.0) (1010 0.0 0.0 -1.0) (1010 "
         "0.0 0.0 1.0)",
         2},
        // Round the plate's edge: inwards, then down. The centre of a triangle lies at a third.
        {"(1070 . 6) (1070 . 1) (1010 1.0 1.0 3.1415926535898) (1010 4.7123889803847 360.0 3.0) (1010 0.0 "
         "-1.0 0.0) (1010 0.0 1.0 0.0)",
         pi * (3 - 1 / 3.)},
        {"(1070 . 6) (1070 . 1) (1010 1.0 1.0 3.1415926535898) (1010 4.7123889803847 90.0 3.0) (1010 0.0 "
         "-1.0 0.0) (1010 -1.0 0.0 0.0)",
         pi * (3 - 1 / 3.) / 4},
        {"(1070 . 6) (1070 . 1) (1010 1.0 1.0 3.1415926535898) (1010 4.7123889803847 270.0 3.0) (1010 0.0 "
         "-1.0 0.0) (1010 1.0 0.0 0.0)",
         pi * (3 - 1 / 3.) * 3 / 4},
        {"(1070 . 5) (1070 . 1) (1010 1.0 1.5707963267949 360.0) (1010 3.0 3.1415926535898 0.0) (1010 0.0 "
         "-1.0 0.0) (1010 0.0 1.0 0.0)",
         2 * pi * (3 * (1 - pi / 4) - (5 / 6. - pi / 4))},
    };
    for (const auto& [blend, taken] : cases) {
        const std::string part = "(part '(" + std::string(blend) + ") 0.0 0.0 0.0 0.0)";
        // Combined with itself a part keeps its volume, so a blend can be measured without a body
        // that it cuts.
        const double volume = volumeOf("(both 2 " + part + " " + part + ")");
        EXPECT_NEAR(volume, taken, 1e-4) << blend << said();
    }
    // The index relies on the order of the table: the fillet has to stay the fifth case.
    EXPECT_NEAR(volumeOf("(both 0 " + plate + " (part '(" + cases[4].blend + ") 0.0 0.0 0.0 0.0))"),
                18 * pi - cases[4].taken, 1e-4)
        << said();
}

TEST_F(OldSolids, StandWhereTheirReferencesDo)
{
    // With size -2 a solid of 1 by 2 by 3 becomes 2 by 4 by 6 and reaches from x = 10 back to 8.
    // entget without names leaves extended data out, so the list for entmod brings SITE alone.
    type("(setq at '(10 10.0 0.0 0.0) size -2.0)\n(root '((1070 . 10) (1010 1.0 2.0 3.0)))\n"
         "(setq e (entget (entlast)) e (append e '((-3 (\"SITE\" (1000 . \"kept\"))))))\n(entmod e)\n"
         "LGSCONVERT\nL\n\n");
    const auto boxes =
        measuredSolids(database(), [](const ZrDb3dSolid& solid) { return solid.shape()->box(); });
    ASSERT_EQ(boxes.size(), 1u) << said();
    EXPECT_LT(boxes[0].minPoint().distanceTo({8, 0, 0}), 1e-6);
    EXPECT_LT(boxes[0].maxPoint().distanceTo({10, 4, 6}), 1e-6);
    type("(setq e (entget (entlast) '(\"*\")))\n(list (assoc 8 e) (assoc -3 e))\n");
    EXPECT_TRUE(hasSaid("((8 . \"MODEL\") (-3 (\"SITE\" (1000 . \"kept\"))))"));
    type("(sslength (ssget \"X\" '((0 . \"INSERT\"))))\n"); // the old one stays
    EXPECT_TRUE(hasSaid("\n1\n")) << said();
}

TEST_F(OldSolids, BecomeAreasWhenTheyAreFlat)
{
    // A radius of 2 gives 4 * pi = 12.5664, and the triangle takes 0.5 away. AREA finds the result
    // with L because it was made last.
    type(
        "(root (both 0 (part '((1070 . 2) (1010 2.0 2.0 0.0)) 0.0 0.0 0.0 0.0) "
        "(part '((1070 . 8) (1070 . 3) (1040 . 0.0) (1040 . 0.0) (1010 0.0 0.0 0.0) (1010 1.0 0.0 0.0) (1010 "
        "0.0 1.0 0.0)) 0.0 0.0 0.0 0.0)))\nLGSCONVERT\nL\n\nAREA\nO\nL\n");
    EXPECT_TRUE(hasSaid("12.0664")) << said();
}

TEST_F(OldSolids, TellWhyTheyStayAsTheyAre)
{
    const struct {
        const char* outline;
        const char* reason;
    } outlines[] = {
        {"(1010 0.0 0.0 0.0) (1010 2.0 2.0 0.0) (1010 2.0 0.0 0.0) (1010 0.0 2.0 0.0)",
         "sides of an outline"},
        {"(1010 0.0 0.0 0.0) (1010 1.0 0.0 0.0) (1010 1.0 0.0 0.0) (1010 0.0 0.0 0.0)", "fewer than three"},
        {"(1010 -1.0 0.0 0.0) (1010 1.0 0.0 0.0) (1010 1.0 1.0 0.0) (1010 -1.0 1.0 0.0)", "both sides"},
        {"(1010 0.0 0.0 0.0) (1010 4.0 0.0 0.0) (1010 2.0 1.0 0.0) (1010 4.0 2.0 0.0)", ""},
    };
    // The first outline crosses itself at (1, 1), the second has only two different points, and
    // the third reaches across the axis from x = -1 to 1.
    for (const auto& [outline, reason] : outlines) {
        const double volume = volumeOf(9, "(1070 . 4) (1040 . 360.0) " + std::string(outline));
        // A reason without characters stands for an outline that has to convert; otherwise
        // volumeOf() must find no solid and give NaN.
        EXPECT_EQ(std::isnan(volume), *reason != 0) << outline;
        EXPECT_TRUE(hasSaid(reason)) << outline << said();
    }
    volumeOf(3, "(1010 0.0 0.0 0.0)");
    EXPECT_TRUE(hasSaid("with its radius.\n\nOne object could not be converted."));
    volumeOf(11, "(1010 1.0 1.0 1.0)");
    EXPECT_TRUE(hasSaid("One object is no solid of the old kind")) << said();
    // The insert is made after the part, so L still finds it, but the handle it holds twice names
    // an erased object.
    type("(setq h (part '((1070 . 0) (1010 1.0 1.0 1.0)) 0.0 0.0 0.0 0.0))\n(root (both 2 h h))\n"
         "(entdel (handent h))\nLGSCONVERT\nL\n\n"); // a part is gone
    EXPECT_TRUE(hasSaid("One object is no solid of the old kind")) << said();
    // Nodes that lead back to themselves.
    type(
        "(setq h (part '((1070 . 0) (1010 1.0 1.0 1.0)) 0.0 0.0 0.0 0.0))\n(entmod (list (cons -1 (entlast)) "
        "(data (both 2 h h) 1.0 '((1010 0.0 0.0 0.0) (1010 0.0 0.0 1.0) (1040 . 0.0)))))\n");
    // h still names the point whose own data now names h twice, so going down from the root would
    // never reach an end. The command has to stop by itself and say so.
    volumeOf("(both 2 h h)");
    EXPECT_TRUE(hasSaid("could not be converted")) << said();
}
