/*
 * Types commands as a user or a program would, with picks, options and empty lines for Enter, and
 * then checks what the drawing holds. The main witness is drawn(), which gives the objects of the
 * drawing as lines of text; messages, the prompt, pixels, areas and reactors serve where that text
 * can't tell the difference. Reading what was said also takes it away, so tests call said() to
 * drop old output before they look for new. Tables of cases either get a new drawing each, closed
 * at the end, or share one that is emptied with ERASE ALL. Modules and reactors that a test plugs
 * in are its local objects and have to be unplugged before it returns.
 */
#include "support/CurveDrafting.h"
#include "support/own_home.h"
#include "support/pixels.h"
#include "support/seen_colours.h"
#include <algorithm>
#include <chrono>
#include <cmath>
#include <iomanip>
#include <sstream>

#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbObjectReactor.h"
#include "database/ZrDbSpace.h"
#include "host/application.h"
#include "pal/messages.h"
#include "runtime/utf8.h"
#include "throat/CommandSourceObject.h"
#include "trimming/ZrEdJoinHook.h"

using Trimming = CurveDrafting;

// Seen from above, while the user draws on an upright plane.
TEST_F(Trimming, OffsetsLinesToWhereNumbersSay)
{
    // In this coordinate system Y points up, so from above the line and its offset lie on top of
    // each other and only the typed point can tell the side. The line is named by !e rather than
    // picked.
    type("UCS X 90\nLINE 2,2 8,2 \n(setq e (entlast))\nOFFSET 1 !e 5,4 \n");
    said();
    type("LIST (entlast)\n\n");
    // LIST answers in the current system: from Y=2 one unit towards 5,4 is Y=3.
    EXPECT_TRUE(hasSaid("X=2.0000  Y=3.0000  Z=0.0000"));
}

TEST_F(Trimming, ChangesCurvesWhereTheyArePicked)
{
    // In the texts, arcs run counterclockwise between two angles in degrees, and an endless line
    // has a point and a direction. After a vertex, ~ gives the bulge of the side that starts
    // there, so ~-1 is a half circle and ~0.414 a quarter; = gives its widths at start and end.
    // Old polylines that grow from 0 to 0.8 between 1 and 9 are 0.4 wide where they are cut at 5.
    // Objects without a text of their own leave an empty line.
    const struct {
        const char* drawing;
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"LINE\n1,3\n9,3\n\nLINE\n4,1\n4,5\n\nLINE\n6,1\n6,5\n\n", "TRIM\n\n5,3\n\n",
         "line 1,3 4,3\nline 4,1 4,5\nline 6,1 6,5\nline 6,3 9,3\n"},
        // Clicked a hair beyond its end, where another edge ends it.
        {"LINE\n4,1\n4,5\n\nLINE\n9,1\n9,5\n\nLINE\n1,3\n9,3\n\n", "TRIM\n\n9.02,3\n\n",
         "line 4,1 4,5\nline 9,1 9,5\nline 1,3 4,3\n"},
        {"LINE\n1,3\n9,3\n\nLINE\n4,1\n4,5\n\n", "TRIM\n\n2,3\nU\n8,3\n\n", "line 1,3 4,3\nline 4,1 4,5\n"},
        {"CIRCLE\n4,4\n2\nLINE\n1,4\n9,4\n\n", "TRIM\n\n4,6\n\n", "arc 4,4 r2 180-0\nline 1,4 9,4\n"},
        {"CIRCLE\n4,4\n2\nLINE\n4,6\n4,4\n8,4\n\n", "TRIM\n\n2,4\n\n", // cut where it begins
         "arc 4,4 r2 0-90\nline 4,6 4,4\nline 4,4 8,4\n"},
        {"CIRCLE\n4,4\n2\nXLINE\nV\n4,0\n\n", "TRIM\n\n6,4\n\n", "arc 4,4 r2 90-270\nendless 4,0 0,1\n"},
        {"PLINE\n1,1\n9,1\n9,5\n1,5\nC\nLINE\n5,0\n5,6\n\n", "TRIM\n\n9,3\n\n",
         "open 5,5 1,5 1,1 5,1\nline 5,0 5,6\n"},
        // The tip that a fence crosses twice, and no more.
        {"PLINE\n1,1\n4,7\n7,1\nC\nLINE\n0,2\n9,2\n\nLINE\n0,4\n9,4\n\n", "TRIM\n\nF\n0,5\n9,5\n\n\n",
         "open 5.5,4 7,1 1,1 2.5,4\nline 0,2 9,2\nline 0,4 9,4\n"},
        {"PLINE\n1,1\n2,7\n3,1\n4,7\n5,1\n\nLINE\n0,4\n9,4\n\n", "TRIM\n\nF\n0,5\n9,5\n\n\n",
         "open 1,1 1.5,4\nline 0,4 9,4\nopen 2.5,4 3,1 3.5,4\nopen 4.5,4 5,1\n"},
        {"PLINE\n1,1\n9,1\n9,5\n1,5\nC\nLINE\n5,0\n5,6\n\n", "TRIM\n\n1,3\n\n", // over its start
         "open 5,1 9,1 9,5 5,5\nline 5,0 5,6\n"},
        {"LINE\n1,3\n4,3\n\nLINE\n8,1\n8,5\n\nLINE\n6,1\n6,5\n\n", "EXTEND\n\n3.5,3\n\n",
         "line 1,3 6,3\nline 8,1 8,5\nline 6,1 6,5\n"},
        {"RAY\n1,3\n2,3\n\nLINE\n5,1\n5,5\n\n", "TRIM\n\n7,3\n\n", "line 1,3 5,3\nline 5,1 5,5\n"},
        {"RAY\n5,3\n6,3\n\nLINE\n2,1\n2,5\n\n", "EXTEND\n\n7,3\n\n", "endless 2,3 1,0\nline 2,1 2,5\n"},
        {"XLINE\n1,3\n9,3\n\nLINE\n4,1\n4,5\n\nLINE\n6,1\n6,5\n\n", "TRIM\n\n5,3\n\n",
         "endless 4,3 -1,0\nline 4,1 4,5\nline 6,1 6,5\nendless 6,3 1,0\n"},
        {"LINE\n1,3\n9,3\n\nLINE\n4,1,5\n4,5,5\n\n", "TRIM\n\n2,3\n\n", // as seen from above
         "line 4,3 9,3\nline 4,1 4,5\n"},
        {"LINE\n1,3\n9,3\n\nLINE\n4,1,5\n4,5,5\n\n", "TRIM\n\nP\nN\n2,3\nP\nU\n\n",
         "line 1,3 9,3\nline 4,1 4,5\n"},
        {"LINE\n1,3\n9,3\n\nLINE\n4,5\n4,7\n\n", "TRIM\n\n2,3\nE\nE\n2,3\nE\nN\n\n",
         "line 4,3 9,3\nline 4,5 4,7\n"}, // an edge that would meet it
        {"LINE\n1,2\n9,2\n\nLINE\n3,1.8\n3,7\n\nLINE\n5,1.8\n5,7\n\nLINE\n7,1.8\n7,7\n\n",
         "TRIM\n\nF\n4,3\n4,1\n6,1\n6,3\n\n\n", // the second crossing finds what the first one left
         "line 1,2 3,2\nline 3,1.8 3,7\nline 5,1.8 5,7\nline 7,1.8 7,7\nline 7,2 9,2\n"},
        {"LINE\n1,2\n9,2\n\nLINE\n1,4\n9,4\n\nLINE\n3,1\n3,7\n\n", "TRIM\n\nC\n4,1.5\n5,6\n\n",
         "line 1,2 3,2\nline 1,4 3,4\nline 3,1 3,7\n"},
        {"LINE\n1,2\n9,2\n\nLINE\n1,4\n9,4\n\nLINE\n3,1\n3,7\n\n", "TRIM\n\n4,1.5\n5,6\n\n",
         "line 1,2 3,2\nline 1,4 3,4\nline 3,1 3,7\n"}, // a window begun by a click on nothing
        {"LINE\n3,2\n5,2\n\nLINE\n3,4\n5,4\n\nLINE\n1,1\n1,7\n\nLINE\n8,1\n8,7\n\n",
         "EXTEND\n\nF\n4.5,1\n4.5,7\n3.5,7\n3.5,1\n\n\n",
         "line 1,2 8,2\nline 1,4 8,4\nline 1,1 1,7\nline 8,1 8,7\n"},
        {"LINE\n1,3\n9,3\n\nLINE\n4,1\n4,5\n\nLINE\n6,1\n6,5\n\n", "TRIM\n4,2\n\n7,3\n3,3\n\n",
         "line 1,3 4,3\nline 4,1 4,5\nline 6,1 6,5\n"}, // only one is an edge
        {"LINE\n1,3\n9,3\n\nLINE\n4,1\n4,5\n\n", "TRIM\n\nR\n4,2\n\nU\nR\n7,3\n\n\n", "line 4,1 4,5\n"},
        {"SPLINE\n1,1\n7,5\n7,1\n1,5\n\n", "TRIM\n\n7.29,3\n\n",
         "spline 1,1 2.802,3\nspline 2.802,3 1,5\n"}, // cut by itself,
        {"PLINE\n1,1\n7,5\nA\n7,1\nL\n1,5\n\n", "TRIM\n\n6,1.667\n\n", "open 1,1 4,3\nopen 4,3 1,5\n"},
        {"PLINE\n1,3\nW\n0\n0.8\n9,3\nW\n0.8\n\n9,7\n\nCONVERTPOLY\nH\nL\n\nLINE\n5,1\n5,5\n\n",
         "TRIM\n\n9.4,5\n\n", "old 1,3=0>0.4 5,3=0.4>0.4\nline 5,1 5,5\n"}, // stays an old one
        {"PLINE\n1,3\nW\n0\n0.4\n5,3\n\nCONVERTPOLY\nH\nL\n\nLINE\n9,1\n9,5\n\n", "EXTEND\n\n5,3.2\n\n",
         "old 1,3=0>0.8 9,3=0.4>0.4\nline 9,1 9,5\n"}, // the taper goes on
        {"3DPOLY\n1,3\n5,3\n\nLINE\n9,1\n9,5\n\n", "EXTEND\n\n4.9,3\n\nBREAK\n7,3\n@\n",
         "polyline in space: 2\nline 9,1 9,5\npolyline in space: 2\n"},
        {"MLINE\n1,3\n5,3\n9,3\n\nLINE\n3,1\n3,5\n\nLINE\n7,1\n7,5\n\n", "TRIM\n\n5,3\n\n",
         "mline 1,3 3,3\nline 3,1 3,5\nline 7,1 7,5\nmline 7,3 9,3\n"},
        {"MLINE\n1,3\n5,3\n\nLINE\n7,1\n7,5\n\n", "EXTEND\n\n4.8,3\n\n", "mline 1,3 7,3\nline 7,1 7,5\n"},
        {"TEXT\n5,3\n1\n0\nHH\n\nLINE\n1,3.5\n4,3.5\n\n", "EXTEND\n\n3.5,3.5\n\n", "\nline 1,3.5 4.94,3.5\n"},
        {"LINE\n1,3\n9,3\n\n", "BREAK\n3,3\n5,3\n", "line 1,3 3,3\nline 5,3 9,3\n"},
        {"LINE\n1,3\n9,3\n\n", "BREAK\n6,6\n5,3\n@\n", "line 1,3 5,3\nline 5,3 9,3\n"},
        {"LINE\n1,3\n9,3\n\n", "BREAK\nL\n3,3\n5,3\n", "line 1,3 3,3\nline 5,3 9,3\n"},
        {"LINE\n1,3\n9,3\n\n", "BREAK\n5,3\nF\n0,3\n10,3\n", ""},
        {"LINE\n1,3\n9,3\n\n", "BREAKATPOINT\n5,3\n0,3\n4,3\n", // not at its end
         "line 1,3 4,3\nline 4,3 9,3\n"},
        {"PLINE\n1,1\n9,1\n9,5\n1,5\nC\n", "BREAK\n5,1\n@\n", "open 5,1 9,1 9,5 1,5 1,1 5,1\n"},
        {"CIRCLE\n4,4\n2\n", "BREAK\n6,4\n@\nBREAK\n6,4\n4,6\n", "arc 4,4 r2 90-0\n"},
        {"LINE\n1,3\n9,3\n\n", "BREAK\n3,3\nF\n4,3\n4,3\n", "line 1,3 4,3\nline 4,3 9,3\n"},
        {"CIRCLE\n6,4\n1\n", "OFFSET\n0.5\n7,4\n9,4\n5,4\n6,4\n\n",
         "circle 6,4 r1\ncircle 6,4 r1.5\ncircle 6,4 r0.5\n"},
        {"LINE\n1,3\n9,3\n\n", "OFFSET\nT\n5,3\n5,7\n\n", "line 1,3 9,3\nline 1,7 9,7\n"},
        {"SPLINE\n1,3\n9,3\n\n", "OFFSET\n2\n5,3\n5,7\n\n", "spline 1,3 9,3\nspline 1,5 9,5\n"},
        {"CIRCLE\n6,4\n1\n", "OFFSET\n0.5\n7,4\nM\n10,4\n10,4\n10,4\n\n\n",
         "circle 6,4 r1\ncircle 6,4 r1.5\ncircle 6,4 r2\ncircle 6,4 r2.5\n"},
        {"CIRCLE\n6,4\n1\n", "OFFSET\n0.5\n7,4\n9,4\n5,4\n6,4\nU\nU\nU\n\n", "circle 6,4 r1\n"},
        {"PLINE\n2,2\n8,2\n8,6\n2,6\nC\n", "OFFSET\n1\n5,2\n9,7.5\n5,2\n3,3\n\n",
         "closed 2,2 8,2 8,6 2,6\nclosed 1,1 9,1 9,7 1,7\nclosed 3,3 7,3 7,5 3,5\n"},
        {"UCS\nX\n90\nPLINE\n2,2\n8,2\n8,6\n2,6\nC\n(setq e (entlast))\n", "OFFSET\n1\n!e\n5,4\n\n",
         "closed 2,0 8,0 8,0 2,0\nclosed 3,0 7,0 7,0 3,0\n"}, // which is seen from the edge
        {"PLINE\n2,3\n5,3\n5,3.5\n9,3.5\n9,6\n2,6\nC\n", "OFFSET\n1\n3,3\n3,1\n\n", // its step is shorter
         "closed 2,3 5,3 5,3.5 9,3.5 9,6 2,6\nclosed 1,2 6,2 6,2.5 10,2.5 10,7 1,7\n"},
        {"PLINE\n2,2\n5,2\n5,3\n6,3\n6,2\n9,2\n9,6\n2,6\nC\n", "OFFSET\n1\n3,2\n3,0\n\n", // over its notch
         "closed 2,2 5,2 5,3 6,3 6,2 9,2 9,6 2,6\nclosed 1,1 10,1 10,7 1,7\n"},
        {"PLINE\n5,3\n5,6\n8,6\n8,3\n1,3\n\n", "OFFSET\n0.5\n2,3\n5,1\n\n", // below where it begins on itself
         "open 5,3 5,6 8,6 8,3 1,3\nopen 4.5,3.5 4.5,6.5 8.5,6.5 8.5,2.5 1,2.5\n"},
        {"PLINE\n6,0.999\n10,1\n10,7\n2,7\n2,1\nC\n", "OFFSET\n0.5\n6,7\n6,4\n\n", // hardly bent
         "closed 6,0.999 10,1 10,7 2,7 2,1\nclosed 6,1.499 9.5,1.5 9.5,6.5 2.5,6.5 2.5,1.5\n"},
        {"PLINE\n2,2\n10,7\n10,2\n2,7\nC\n(setq e (entlast))\n", // all that it surrounds is inside
         "OFFSET\n0.3\n!e\n6,7\n!e\n3,4.5\n\n",
         "closed 2,2 10,7 10,2 2,7\nclosed 1.7,1.459 1.7,7.541 6,4.854 10.3,7.541 10.3,1.459 6,4.146\n"
         "closed 6.566,4.5 9.7,6.459 9.7,2.541\nclosed 2.3,2.541 2.3,6.459 5.434,4.5\n"},
        {"PLINE\n2,1\n10,1\n10,8\n7,8\n5,5\n7,5\n5,8\n2,8\nC\n(setq e (entlast))\n", // with a curl inside
         "OFFSET\nT\n!e\n1,3\n!e\n6,5.3\n\n",
         "closed 2,1 10,1 10,8 7,8 5,5 7,5 5,8 2,8\nclosed 1,0 1,9 5.535,9 6,8.303 6.465,9 11,9 11,0\n"
         "closed 2.3,7.7 4.839,7.7 5.639,6.5 4.439,4.7 7.561,4.7 6.361,6.5 7.161,7.7 9.7,7.7 9.7,1.3 "
         "2.3,1.3\nclosed 6.439,5.3 5.561,5.3 6,5.959\n"},
        {"PLINE\n2,2\n8,2\n8,6\n\n", "OFFSET\nT\n5,2\n5,2\n5,2\n9,1\n\n", // first on it, then outside
         "open 2,2 8,2 8,6\nopen 2,0.586 9.414,0.586 9.414,6\n"},
        {"ARC\nC\n5,4\n7,4\n5,6\n", "OFFSET\nT\n7,4\n7.4,2.2\n\n", // it would go on through the place
         "arc 5,4 r2 0-90\narc 5,4 r3 0-90\n"},
        {"ELLIPSE\nA\nC\n5,5\n7,5\n1\n20\n200\n", "OFFSET\nT\n5,6\n6.45,1.86\n\n", // on its far side
         "ellipse 5,5 ratio 0.5 from 6.617,5.589 to 3.383,4.411\n"},
        {"ELLIPSE\nA\nC\n5,5\n7,5\n1\n0\n180\n", "OFFSET\nT\n5,6\n5,4.8\n\n", // its lower half is nearer
         "ellipse 5,5 ratio 0.5 from 7,5 to 3,5\nspline 5.854,4.645 4.146,4.645\n"},
        {"PLINE\n9,2\n3,2\nA\n1,4\nL\n@\n\n", "OFFSET\nT\n6,2\n3.5,8\n6,2\n0,5\n\n", // its arc would go on
         "open 9,2 3,2~-0.414 1,4 1,4\nopen 9,0.838 3,0.838~-0.414 -0.162,4\n"},
        {"PLINE\n1,1\nW\n0\n0.4\n9,1\n\nLINE\n5,0\n5,3\n\nTRIM\n\n8,1\n\n", // as wide as they were
         "OFFSET\n1\n3,1\n3,2\n\n", "open 1,1=0>0.2 5,1=0.2>0.2\nline 5,0 5,3\nopen 1,2=0>0.2 5,2=0.2>0.2\n"},
        {"PLINE\n1,1\n5,1\n5,4\nC\n", "EXPLODE\nALL\n\n", "line 1,1 5,1\nline 5,1 5,4\nline 5,4 1,1\n"},
        {"LINE\n2,1\n6,1\n\n", "LENGTHEN\nD\n2\n5,1\n\n", "line 2,1 8,1\n"},
        {"LINE\n2,1\n6,1\n\n", "LENGTHEN\nP\n50\n3,1\n\n", "line 4,1 6,1\n"},
        {"LINE\n2,1\n6,1\n\n", "LENGTHEN\nT\n5\n3,1\n\n", "line 1,1 6,1\n"},
        {"LINE\n2,1\n6,1\n\n", "LENGTHEN\nDY\n5,1\n8,3\nU\n3,1\n1,5\n\n", "line 1,1 6,1\n"},
        {"ARC\nC\n4,4\n6,4\n4,6\n", "LENGTHEN\nT\nA\n180\n4.1,6\nU\n6,4.1\n\n", "arc 4,4 r2 270-90\n"},
        {"ARC\nC\n4,4\n6,4\n4,6\n", "LENGTHEN\nDY\n4.1,6\n1,4\n\n", "arc 4,4 r2 0-180\n"},
        {"ELLIPSE\nA\nC\n5,4\n9,4\n2\n0\n180\n", "LENGTHEN\nP\n150\n9,4\n\n",
         "ellipse 5,4 ratio 0.5 from 5,2 to 1,4\n"}, // at its start
        {"PLINE\n1,1\n5,1\n5,4\n\n", "LENGTHEN\nT\n5\n5,3.9\n1.1,1\n\n", "open 1,1 5,1 5,2\n"},
        {"LINE\n1,1\n3,1\n\nLINE\n5,1\n9,1\n\n", "JOIN\nALL\n\n", "line 1,1 9,1\n"},
        {"LINE\n1,1\n5,1\n\nLINE\n5,4\n5,1\n\n", "JOIN\nALL\n\n", "open 1,1 5,1 5,4\n"},
        {"LINE\n3,3\n5,3\n\nLINE\n1,3\n3,3\n\nLINE\n3,5\n3,3\n3,1\n\nLINE\n5,5\n3,5\n\nLINE\n5,3\n5,5\n\n",
         "JOIN\nALL\n\n", "open 1,3 3,3 5,3 5,5 3,5 3,3 3,1\n"}, // it comes back to 3,3
        {"LINE\n1,1\n5,1\n5,5,3\n1,5,9\n\n", "JOIN\nALL\n\n", "polyline in space: 4\n"},
        {"LINE\n1,1\n5,1\n\nARC\nC\n5,3\n5,1\n7,3\nLINE\n7,3\n7,3,5\n\n", "JOIN\nALL\n\n", // a bent pipe
         "spline 1,1 7,3\n"},
        {"LINE\n3,0,4\n3,0,1\n9,0,1\n9,0,4\n\nUCS X 90\nARC 9,4 6,7 3,4\nUCS W\n", "JOIN\nALL\n\n", // upright
         "closed 3,0 9,0 9,0~1 3,0\n"},
        {"SPLINE\n1,3\n5,5\n9,3\n\nARC\nC\n8,3\n8,2\n9,3\nLINE\n8,2\n1,1\n1,3\n\nJOIN\nALL\n\n",
         "EXPLODE\nALL\n\n", // it comes apart as it was
         "spline 1,3 9,3\narc 8,3 r1 270-0\nline 8,2 1,1\nline 1,1 1,3\n"},
        {"SPLINE\n1,3\n5,5\n9,3\n\nLINE\n9,3\n9,1\n1,1\n1,3\n\nJOIN\nALL\n\n"
         "STRETCH\nC\n8.8,0.8\n9.2,1.2\n\n0,0\n-1,1\n",
         "EXPLODE\nALL\n\n", // its straight sides are still straight
         "spline 1,3 9,3\nline 9,3 8,2\nline 8,2 1,1\nline 1,1 1,3\n"},
        {"LINE\n1,1\n3,1\n3,5\n\nLINE\n6,1\n8,1\n8,5\n\n", "JOIN\nALL\n\n", // not over the gap
         "open 1,1 3,1 3,5\nopen 6,1 8,1 8,5\n"},
        {"LINE\n1,1\n5,1\n5,4\nC\nLINE\n1,1\n5,1\n5,4\nC\n", "JOIN\nALL\n\n", // each lies there twice
         "line 1,1 5,1\nline 5,1 5,4\nline 5,4 1,1\nclosed 1,1 5,1 5,4\n"},
        {"ARC\nC\n5,5\n7,5\n5,7\nARC\nC\n5,5\n3,5\n5,3\nLINE\n1,1\n5,1\n\n", "JOIN\n7,5\n\nALL\n\n",
         "arc 5,5 r2 0-270\nline 1,1 5,1\n"},
        {"ARC\nC\n5,5\n7,5\n5,7\nARC\nC\n5,5\n3,5\n5,3\n", "JOIN\nALL\n\n", "arc 5,5 r2 0-270\n"},
        {"ARC\nC\n5,5\n7,5\n3,5\nARC\nC\n5,5\n3,5\n7,5\n", "JOIN\nALL\n\nY\n", "circle 5,5 r2\n"},
        {"ARC\nC\n5,5\n7,5\n3,5\n", "JOIN\nL\n\nCL\n", "circle 5,5 r2\n"},
        {"ARC\nC\n5,5\n7,5\n3,5\nARC\nC\n5,5\n3,5\n7,5\n", "JOIN\nALL\n\nN\n",
         "arc 5,5 r2 0-180\narc 5,5 r2 180-0\n"},
        {"LINE\n1,1\n5,1\n\nPLINE\n5,1\n5,4\n2,4\n\nLINE\n9,1\n9,4\n\n", "JOIN\n3,1\n\n5,3\n9,2\n\n",
         "line 9,1 9,4\nopen 1,1 5,1 5,4 2,4\n"},
        {"LINE\n1,1\n5,1\n5,4\n\nLINE\n7,2\n9,2\n9,4\n\n", "JOIN\n3,1\n\nALL\n\n", // to that one alone
         "line 7,2 9,2\nline 9,2 9,4\nopen 1,1 5,1 5,4\n"},
        {"LINE\n1,1\n3,1\n\nPLINE\n0,0\n4,0\nA\n4,4\n\nCIRCLE\n6,6\n1\n", "REVERSE\nALL\n\n",
         "line 3,1 1,1\nopen 4,4~-1 4,0 0,0\ncircle 6,6 r1\n"},
        {"LINE\n1,1\n9,1\n\nLINE\n1,1\n1,7\n\n", "FILLET\nR\n2\n5,1\n1,5\n",
         "line 3,1 9,1\nline 1,3 1,7\narc 3,3 r2 180-270\n"},
        {"LINE\n1,1\n9,1\n\nLINE\n1,1\n1,7\n\n", "CHAMFER\nD\n1\n2\n5,1\n1,5\n",
         "line 2,1 9,1\nline 1,3 1,7\nline 2,1 1,3\n"},
        {"LINE\n3,1\n9,1\n\nLINE\n1,2\n1,7\n\n", "FILLET\nR\n0\n5,1\n1,5\n", "line 1,1 9,1\nline 1,1 1,7\n"},
    };
    // Runs each case twice, with DYNMODE 0 and 3, and expects the same text both times: boxes for
    // sizes beside the curve must not change what typed places mean.
    for (const int sizesShown : {0, 3})
        for (const auto& [drawing, typed, expected] : cases) {
            set(L"DYNMODE", sizesShown);
            set(L"DYNPICOORDS", 1); // what is typed isn't relative
            newDrawing();
            type(drawing);
            // Taken between the two scripts, so that the undo below is measured against the
            // drawing as it was before the command, not against an empty one.
            const std::string before = drawn();
            type(typed);
            EXPECT_EQ(drawn(), expected) << typed << sizesShown;
            // Shows that the script has ended the command. If it were still asking, the U below
            // would be taken as an answer to it instead of as the command that undoes.
            EXPECT_EQ(prompt(), "Command: ") << typed << sizesShown;
            // A single U has to bring back the earlier text, even where the command changed
            // several objects or had steps of its own taken back.
            type("U\n");
            EXPECT_EQ(drawn(), before) << typed << sizesShown;
            close();
        }
    set(L"DYNMODE", 0);
    set(L"DYNPICOORDS", 0);
}

TEST_F(Trimming, CutsOnlyAtEdgesThatFacesLeaveInTheView)
{
    // The first line runs at height 0 below the box, whose top is at height 2, and sticks out at
    // both ends. The second lies on the top, so they cross at 4,5 only as seen from above, and
    // with hidden lines left out the lower one isn't seen there.
    type("ERASE ALL \nBOX 0,0 9,8 2\nLINE 4,-1 4,9 \nLINE 0,5,2 9,5,2 \nZOOM C 5,4 12\nVSCURRENT H\nTRIM  "
         "2,5,2 \n");
    EXPECT_TRUE(hasSaid("Nothing cuts it"));
    // The same pick in a wireframe, where the lower line shows through and does cut.
    type("VSCURRENT 2\nTRIM  2,5,2 \n");
    // Works because the check above has already taken the first message away.
    EXPECT_FALSE(hasSaid("Nothing cuts it"));
}

// A pipe whose valves hide it would show in all that stand behind the cut.
TEST_F(Trimming, LeavesPiecesBelowWhatHidesTheirLine)
{
    // The patch covers the square from 6,2 to 8,4 and so hides the line from 6 to 8.
    const std::string patch = "(entmake '((0 . \"WIPEOUT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbWipeout\") "
                              "(10 6 2 0) (11 2 0 0) (12 0 2 0)))\n";
    // Three things hide the line in turn: the patch itself, the same patch inside a block, and a
    // filled circle around 7,3.
    for (const std::string& hiding :
         {patch, patch + "-BLOCK\nVALVE\n0,0 L \n-INSERT\nVALVE\n0,0 1 1 0\n",
          std::string("CIRCLE 7,3 1\nHPPICKMODE 0\nCOLOR 1\n-HATCH P S 7,3.5 \nCOLOR BYLAYER\n")}) {
        newDrawing(); // without an order of its own
        type("LINE 0,3 10,3 \n" + hiding);
        const Imvel::Image before = picture();
        // Splitting at 3,3 makes a new object of one piece. The piece from 3 to 10 passes below
        // the patch, and would cover it if it were simply drawn last.
        type("BREAKATPOINT 1,3 3,3\n");
        // Up to seven pixels may differ, which leaves room for the cut itself but not for a line
        // across the patch.
        EXPECT_LT(differentPixels(before, picture()), 8) << hiding << said();
        close();
    }
}

TEST_F(Trimming, BreaksThickLines)
{
    // The thick line goes from 1 to 9 and fills the height from 1 to 2. The break is picked on its
    // lower side, yet has to cut straight across, which gives new corners at both heights.
    type("(entmake '((0 . \"TRACE\") (10 1 1 0) (11 1 2 0) (12 9 1 0) (13 9 2 0)))\nBREAK 5,1 3,1\n");
    type("LIST ALL \n");
    // Kept in a variable because three corners are looked for in the same output.
    const std::string list = said();
    for (const char* const corner : {"X=3.0000  Y=1.0000", "X=3.0000  Y=2.0000", "X=5.0000  Y=2.0000"})
        EXPECT_NE(list.find(corner), list.npos) << corner;
    // Picks the piece from 1 to 3 and breaks it between places beyond both of its ends. Nothing of
    // it remains, so only the piece from 5 to 9 is found.
    type("BREAK 2,1 F 0,1 9,1\nLIST ALL \n");
    EXPECT_TRUE(hasSaid("1 found"));
}

// Nobody can say to which piece its note would belong.
TEST_F(Trimming, BreakLeavesLeadersWhole)
{
    // The break would run from the middle of the last segment past its end at 8,3. Refusing has to
    // leave that last point where it was, which the LIST below confirms.
    type("(entmake '((0 . \"LEADER\") (10 1 1 0) (10 4 3 0) (10 8 3 0)))\nBREAK 6,3 9,3\n");
    EXPECT_TRUE(hasSaid("It can't be broken there"));
    cancel();
    type("LIST ALL \n");
    EXPECT_TRUE(hasSaid("X=8.0000  Y=3.0000"));
}

TEST_F(Trimming,
       JoinClosesOutlinesThatWereTakenOutOfSolids) // whose edges meet within what they are computed to
{
    // The ends miss each other by 0.0000002 at 5,1 and at 1,1. The first curve is once a spline
    // and once straight lines, since the result is of another kind then, and both have to come out
    // as one closed object.
    for (const char* const first : {"SPLINE 1,1 3,0 5,1 \n", "LINE 1,1 3,0 5,1 \n"}) {
        type(first);
        type("LINE 5,1.0000002 5,5 1.0000002,1.0000002 \nJOIN ALL \n");
        EXPECT_FALSE(hasSaid("Not closed")) << first;
        type("LIST ALL \n");
        EXPECT_TRUE(hasSaid("1 found")) << first;
        type("ERASE ALL \n");
    }
}

// Short pieces hardly tell how a roof leans where coordinates are those of a country.
TEST_F(Trimming, JoinKeepsOutlinesFlatOnSlopesFarFromTheOrigin)
{
    // The piece to 0.01,0.003 is about 0.01 long. Near 5400000 neighbouring doubles are about 1e-9
    // apart, so the direction of such a piece is far less certain than that of the long ones,
    // whether it comes first or in the middle.
    for (const char* const outline : {"LINE 0,0 0.01,0.003 9,1 9,5 \n", // from the short piece on
                                      "LINE 9,5 0,0 0.01,0.003 9,1 \nARC 9,1 10,3 9,5\n"}) {
        // The three points put the origin far away and tilt the Y axis out of the ground, so the
        // outline lies on a slope.
        type(std::string("UCS 3 3512000.123,5401000.377,81.37 @1,2,0 @-2,1,1.3\n") + outline +
             "JOIN ALL \nLIST ALL \n");
        // A flat polyline is listed under this name; one in space would be a POLYLINE.
        EXPECT_TRUE(hasSaid("LWPOLYLINE")) << outline;
        type("ERASE ALL \nUCS W\n");
    }
    // Here the short piece is 0.1 long and the other reaches 45 along. An error of 1e-9 across the
    // short one grows to about 4e-7 at the far end, which must not keep the two from counting as
    // one line over the gap between 0.1 and 0.2.
    type("UCS O 3512000.123,5401000.377\nUCS Z 33\nLINE 0,0 0.1,0 \nLINE 0.2,0 45,0 \nJOIN ALL \nUCS W\n");
    EXPECT_TRUE(hasSaid("into lines: 1")) << "over a gap";
}

// A machine would cut along the fold.
TEST_F(Trimming, JoinGoesOnPastLinesOfOtherLayers)
{
    // The fold runs between 1,3 and 9,3, where the two halves of the carton meet, so at both
    // places the outline could turn into the fold instead of going on. The halves are on layer 0,
    // the fold is not.
    const std::string fold = "-LAYER\nM\nFOLD\n\nLINE 1,3 9,3 \nCLAYER\n0\n",
                      carton = "LINE 9,3 9,1 1,1 1,3 \nLINE 1,3 2,5 8,5 9,3 \n";
    for (const char* const way : {"JOIN ALL \n", "PEDIT M ALL  Y J 0 \n"}) {
        type(fold + carton + way);
        // Selects by layer, so the fold isn't counted. One closed object means that both halves
        // were joined past it.
        type("LIST (ssget \"_X\" '((8 . \"0\"))) \n");
        const std::string list = said();
        EXPECT_NE(list.find("1 found"), list.npos) << way;
        EXPECT_NE(list.find("Closed: Yes"), list.npos) << way;
        type("ERASE ALL \n");
    }
}

// Pupils draw sides twice, and halves of them again: the outline must not run back over itself.
TEST_F(Trimming, JoinLeavesOutWhatLiesOnOthers)
{
    // Eight lines in all: the four sides, the right side once more backwards, halves of the bottom
    // and top sides, and a part of the left side. Four make the outline and the other four stay.
    type("LINE 1,1 3,1 \nLINE 1,1 5,1 5,5 1,5 1,1 \nLINE 5,5 5,1 \nLINE 5,5 3,5 \nLINE 1,2 1,4 \n"
         "JOIN ALL \n");
    EXPECT_TRUE(hasSaid("Objects joined: 4, into polylines: 1\nObjects left as they were: 4\n"));
    EXPECT_NE(drawn().find("closed 1,1 5,1 5,5 1,5\n"), std::string::npos);
    // These two outlines touch along x=5 from 2 to 4, where the side of one lies on a part of the
    // other's. Neither is a copy, so both have to be closed with all of their sides.
    type("ERASE ALL \nLINE 1,1 5,1 5,6 1,6 1,1 \nLINE 5,2 7,2 7,4 5,4 5,2 \nJOIN ALL \n"); // neighbours
    EXPECT_EQ(drawn(), "closed 1,1 5,1 5,6 1,6\nclosed 5,2 7,2 7,4 5,4\n");
}

// Such as the lines of equal height on a map.
TEST_F(Trimming, JoinIsQuickWhereOutlinesLieWithinEachOther)
{
    // Draws 999 closed ellipses, for i from 1 to 999, reaching from -0.9i to 1.1i, so each lies
    // within the next. Their boxes all overlap, and comparing each with each other one would mean
    // about half a million pairs.
    type("(setq i 0)\n(while (< (setq i (1+ i)) 1000) (entmake (list '(0 . \"ELLIPSE\") "
         "(list 10 (* 0.1 i) 0 0) (list 11 i 0 0) '(40 . 0.5))))\n");
    const auto start = std::chrono::steady_clock::now();
    type("JOIN ALL \n");
    // The limit is wide so that a slow machine doesn't fail the test, while work that grows with
    // the square of the number still does.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)); // it takes less than one
    EXPECT_FALSE(hasSaid("share edges"));
}

// With snaps on, such a click would go to the nearest corner, which is on neither side.
TEST_F(Trimming, OffsetGoesToTheSideThatIsClickedCloseBesideTheCurve)
{
    type("PLINE 2,2 8,2 8,6 2,6 C OSMODE 1\n");
    // Places on the upper and the lower side of the outline, both away from its corners, as
    // pixels, so that the clicks can be a fixed distance on the screen from them.
    const Pixel upper = pixelAt(4, 6), lower = pixelAt(4, 2);
    // Pixels count downwards, so -8 is above. Above the upper side is outside the outline and
    // gives the larger copy, while above the lower side is inside and gives the line at 2.5. With
    // 8 it is the other way round.
    for (const int side : {-8, 8}) {
        type("OFFSET 0.5 4,6\n");
        click({upper.x, upper.y + side});
        type("\nXLINE Offset 0.5 4,2\n");
        click({lower.x, lower.y + side});
        type("\n");
    }
    EXPECT_EQ(drawn(), "closed 2,2 8,2 8,6 2,6\n"
                       "closed 1.5,1.5 8.5,1.5 8.5,6.5 1.5,6.5\nendless 4,2.5 1,0\n"
                       "closed 2.5,2.5 7.5,2.5 7.5,5.5 2.5,5.5\nendless 4,1.5 1,0\n");
}

// The pointer only tells the side.
TEST_F(Trimming, TypedNumbersSayHowFarOffCurvesRun)
{
    // The outline has its middle at 5, so the pointer is once left and once right of it, but
    // inside both times. The side picked at 1,3 has to move inwards by the typed 1 either way.
    for (const double x : {3.5, 5.2}) {
        type("PLINE 1,1 9,1 9,7 1,7 C\nLINE 1,0 9,0 \n");
        moveTo(x, 4);
        type("OFFSET Through 1,3 1 \n");
        // Moved again because the command before has ended; the number 3 then counts from the line
        // at 0 towards the pointer, up to 3.
        moveTo(x, 4);
        type("XLINE Offset Through 2,0 3 \n");
        EXPECT_EQ(drawn(), "closed 1,1 9,1 9,7 1,7\nline 1,0 9,0\nclosed 2,2 8,2 8,6 2,6\nendless 2,3 1,0\n");
        // The box goes down from height 0, so its top face has the same outline as before and an
        // offset of 1 gives the same rectangle. The box itself leaves the empty line in the text.
        type("ERASE ALL \nBOX 1,1 9,7 -1\n");
        moveTo(x, 4);
        type("OFFSETEDGE 3,3 1 \n");
        EXPECT_EQ(drawn(), "\nclosed 8,6 8,2 2,2 2,6\n"); // behind the box
        type("ERASE ALL \n");
    }
}

// Also where they are typed beside the curve, and the pointer is beyond its end.
TEST_F(Trimming, TypedSizesSayHowFarOffCurvesRun)
{
    // Enter finishes the size at once, while Tab only holds it and leaves the side to the click.
    for (const char* const typed : {"2\n", "2\t"}) {
        // The # makes 2,1 absolute, since sizes are shown here and the place would otherwise be
        // relative.
        type("ERASE ALL \nLINE 1,1 4,1 \nDYNMODE 3\nOFFSET\nThrough\n#2,1\n");
        moveTo(6, 4);
        type(typed);
        // The click is 4 above the line. The copy has to stay at 3, that is 1+2, so only the typed
        // size counts. After Enter the click no longer has a copy to place.
        clickAt(7, 5);
        cancel();
        type("DYNMODE 0\n");
        EXPECT_EQ(drawn(), "line 1,1 4,1\nline 1,3 4,3\n") << typed;
    }
}

// In a view from the side a click means what is seen there, but numbers don't follow the eye.
TEST_F(Trimming, TypedPlacesOfHighCurvesDoNotDependOnTheView)
{
    // From above and from a slant. The line is at height 5 and the typed places are at height 0,
    // so in the second view they don't cover the line on the screen.
    for (const char* const view : {"0,0,1", "1,-2,1"}) {
        type("LINE 1,1,5 9,1,5 \nVPOINT " + std::string(view) +
             "\nZOOM Extents\nBREAK (entlast) First 3,1 4,1\n");
        // The break makes the piece from 4 to 9 the last object. The first copy of it lies at 2,
        // and the second, made from that copy, at 4. Both keep the start at 4 because the piece is
        // only shortened afterwards.
        type("OFFSET 1 (entlast) 5,3 \nOFFSET Through (entlast) 5,4 \n");
        type("LENGTHEN DYnamic 4,1,5 5,1 \nXLINE Offset 1 (entlast) 5,9 \n");
        EXPECT_EQ(drawn(), "line 1,1 3,1\nline 5,1 9,1\nline 4,2 9,2\nline 4,4 9,4\nendless 4,5 1,0\n")
            << view;
        type("ERASE ALL \n");
    }
}

// Programs name the source first; a closed curve can't be one.
TEST_F(Trimming, JoinsToASourceForPrograms)
{
    // The place 5,6 is the top of the circle, so the circle becomes the source and is refused.
    type("CIRCLE 5,5 1\nLINE 1,1 3,1 \nLINE 5,1 9,1 \n(command \"_.JOIN\" '(5 6))\n");
    EXPECT_TRUE(hasSaid("Nothing can be joined to that."));
    // Escape first leaves the command that the refusal kept open. The second try names the line
    // from 1 to 3 and then the one from 5 to 9, and the gap between them is closed.
    type("\x1B(command \"_.JOIN\" '(2 1) '(7 1) \"\")\n");
    EXPECT_EQ(drawn(), "circle 5,5 r1\nline 1,1 9,1\n");
}

// Layers tell machines which tool to take. Programs go on with the object that they have named.
TEST_F(Trimming, JoinKeepsTheObjectThatOthersAreJoinedTo)
{
    // Pairs what the line from 3,1 to 5,2 is joined to with the kind of object that has to come
    // out. The line can't stay a line in these cases, so it is replaced by something that holds
    // all pieces.
    const std::pair<const char*, const char*> cases[] = {
        {"LINE 1,1 3,1 \nLINE 5,2 9,1 \n", "LWPOLYLINE"},
        {"PLINE 1,1 3,1 \nLINE 5,2 9,1 \n", "LWPOLYLINE"},
        {"SPLINE 1,1 2,2 3,1 \nSPLINE 5,2 7,3 9,1 \n", "SPLINE"},
        {"LINE 1,1,4 3,1 \n3DPOLY 5,2 9,1,5 \n", "POLYLINE"},
    };
    type("-LAYER N Knife \n");
    // The same has to happen for a user who types and for a program that calls the command.
    for (const char* const join : {"JOIN !a \n!others \n", "(command \"_JOIN\" a others \"\")\n"})
        for (const auto& [others, kind] : cases) {
            // The others are gathered before the line is drawn, so the set doesn't contain it.
            // Only the line is made on layer Knife; the layer is set back to 0 before joining, so
            // the result can't get Knife just by being new.
            type(std::string(others) + "(setq others (ssget \"_X\"))\nCLAYER Knife\nLINE 3,1 5,2 \n" +
                 "(setq a (entlast))\nCLAYER 0\n" + join + "LIST !a \n");
            // The variable was set before the join and still has to lead to the result, although
            // that is of another kind, with the layer of the line.
            const std::string listed = said();
            EXPECT_NE(listed.find(kind), listed.npos) << join << others << listed;
            EXPECT_NE(listed.find("Layer: Knife"), listed.npos) << join << others << listed;
            type("ERASE ALL \n");
            // Only one object may be erased: neither the others nor the replaced line are left
            // over.
            EXPECT_TRUE(hasSaid("1 found")) << join << others;
        }
}

// Slots of a finger joint, teeth on a rim, plates in a row: the gaps between their sides are none to close.
TEST_F(Trimming, JoinToASourceFollowsOutlinesPastTheirGaps)
{
    // Pieces such as 1,1 to 3,1 and 5,1 to 9,1 lie on one line and could be bridged. Where other
    // pieces lead from one end to the next, these are followed instead. In the last case the short
    // lines at 3 and 5 lead nowhere, so there the gap is closed and they stay.
    const std::pair<const char*, const char*> cases[] = {
        {"PLINE 1,1 3,1 3,2 5,2 5,1 9,1 9,5 1,5 C EXPLODE ALL \n",
         "closed 1,1 3,1 3,2 5,2 5,1 9,1 9,5 1,5\n"},
        {"LINE 1,1 3,1 3,2 5,2 5,1 9,1 \n", "open 1,1 3,1 3,2 5,2 5,1 9,1\n"},
        {"LINE 1,1 3,1 \nARC 3,1 4,2 5,1\nLINE 5,1 9,1 \n", "open 1,1 3,1~-1 5,1 9,1\n"},
        {"ARC C 5,5 7,5 5,7\nLINE 5,7 5,8 3,8 3,5 \nARC C 5,5 3,5 5,3\n",
         "open 7,5~0.414 5,7 5,8 3,8 3,5~0.414 5,3\n"},
        {"LINE 1,1 3,1 3,3 1,1 \nLINE 5,1 7,1 7,3 5,1 \n",
         "line 5,1 7,1\nline 7,1 7,3\nline 7,3 5,1\nclosed 1,1 3,1 3,3\n"},
        {"LINE 1,1 3,1 \nLINE 5,1 9,1 9,3 \nLINE 3,1 3,2 \nLINE 5,1 5,2 \n", // a wall beside a former door
         "line 1,1 9,1\nline 9,1 9,3\nline 3,1 3,2\nline 5,1 5,2\n"},
    };
    for (const auto& [drawing, joined] : cases) {
        type(drawing);
        // The source is the first of the set and is also among the objects to join, so it must not
        // be joined to itself.
        type("(setq all (ssget \"_X\"))\n(command \"_.JOIN\" (ssname all 0) all \"\")\n");
        EXPECT_EQ(drawn(), joined) << drawing;
        type("ERASE ALL \n");
    }
}

TEST_F(Trimming, LetsModulesJoinObjectsOfTheirOwn)
{
    struct Hook : ZrEdJoinHook {
        // Counts the calls and returns true, as the count is never zero, which tells JOIN that the
        // module has dealt with the object.
        bool joinWithSource(ZrDbObjectId) override { return ++alone; }
        bool joinSelection(ZrDbObjectId source, const ZrDbObjectIdArray& selected) override
        {
            several = selected.length();
            return source.objectClass() == ZrDbCircle::desc();
        }
        int alone = 0, several = 0;
    } hook;
    // The hook is attached to the class of circles, so it has a say where a circle is the source.
    ZrDbCircle::desc()->addX(ZrEdJoinHook::desc(), &hook);
    type("LINE 1,1 3,1 \nLINE 3,1 9,1 \nCIRCLE 5,5 1\n");
    const std::string before = drawn();
    type("JOIN L \nJOIN ALL \n");
    // The hook is a local object; left attached, the class would point to it after the test.
    ZrDbCircle::desc()->delX(ZrEdJoinHook::desc());
    EXPECT_EQ(hook.alone, 1);
    // Two lines and the circle: the source is counted in the selection.
    EXPECT_EQ(hook.several, 3);
    // The lines meet at 3,1 and JOIN could make one of them, but the module has claimed the whole
    // selection, so nothing may change.
    EXPECT_EQ(drawn(), before);
}

TEST_F(Trimming, TellsOfWhatNewObjectsAreMade)
{
    struct Watcher : ZrDbDatabaseReactor {
        // Notes the source at the moment an entity is added. Objects that aren't entities are
        // passed over, as their number isn't what the test is about.
        void objectAppended(const ZrDbDatabase*, const ZrDbObject* object) override
        {
            if (ZrDbEntity::cast(object))
                sources.push_back(CommandSourceObject::currentCommandSourceObjectId());
        }
        std::vector<ZrDbObjectId> sources;
    } watcher;
    type("LINE 1,1 9,1 \nPLINE 1,2 9,2 9,5 1,5 C\n");
    const ZrDbSpace* const space = zrdbSpaceOf(database()->modelSpaceId());
    const ZrDbObjectId line(space->first()), outline(ZrDbSpace::next(space->first()));
    // Attached only now, so that the two source curves aren't recorded themselves.
    database()->addReactor(&watcher);
    type("BREAK 2,1 3,1\nOFFSET .5 5,2 5,0 \nDIVIDE 1.5,1 2\nEXPLODE 5,2 \nPOINT 0,0\n");
    database()->removeReactor(&watcher);
    // In the order of the commands: the new piece of the broken line, the offset outline, the one
    // point that divides the rest of the line into two, the four sides of the exploded outline,
    // and a point that is made of nothing.
    const std::vector<ZrDbObjectId> expected{line, outline, line, outline, outline, outline, outline, {}};
    EXPECT_EQ(watcher.sources, expected) << drawn();
}

// A module that reads the drawing keeps it from taking new objects.
TEST_F(Trimming, KeepsWhatWouldBecomeSomethingElseThatCantBeAdded)
{
    // In each case a new object takes the place of old ones or completes them: a circle for two
    // arcs, an arc between shortened lines, sides for a polyline, and pieces for a broken one. If
    // the new one can't be added, the old ones must not be gone or changed.
    const struct {
        const char* drawing;
        const char* typed;
    } cases[] = {
        {"ARC\nC\n5,5\n7,5\n3,5\nARC\nC\n5,5\n3,5\n7,5\n", "JOIN\nALL\n\nY\n"},
        {"LINE\n1,1\n9,1\n\nLINE\n1,1\n1,7\n\n", "FILLET\nR\n2\n5,1\n1,5\n"},
        {"PLINE\n1,1\n5,1\n5,4\n9,4\n\n", "EXPLODE\nALL\n\n"},
        {"PLINE\n1,1\n5,1\n5,4\n9,4\n\n", "PEDIT\n3,1\nE\nN\nB\nN\nG\nX\n\n"},
    };
    for (const auto& [drawing, typed] : cases) {
        newDrawing();
        type(drawing);
        const std::string before = drawn();
        {
            // Keeps the space open for reading while the command runs, so it can't be opened for
            // writing. The inner block closes it again before the drawing is compared.
            const ZrDbObjectPointer<ZrDbBlockTableRecord> read(database()->modelSpaceId());
            type(typed);
            cancel();
        }
        EXPECT_EQ(drawn(), before) << typed << said();
        close();
    }
}

TEST_F(Trimming, IsQuickWithoutAskingForEdges)
{
    set(L"TRIMEXTENDMODE", 1);
    // In this mode the objects cut each other without being chosen first. After the pick at 7,3
    // the line ends at 4, so the piece picked at 2,3 has no cut in its way and is erased whole.
    // Choosing edges is still possible with T.
    const struct {
        const char* typed;
        const char* drawn;
    } cases[] = {
        {"LINE\n1,3\n9,3\n\nLINE\n4,1\n4,5\n\nTRIM\n\n7,3\n2,3\n\n", "line 4,1 4,5\n"}, // the rest goes whole
        {"LINE\n1,2\n9,2\n\nLINE\n1,4\n9,4\n\nLINE\n3,1\n3,7\n\nTRIM\n5,1\n5,5\n\n",    // a fence
         "line 1,2 3,2\nline 1,4 3,4\nline 3,1 3,7\n"},
        {"LINE\n1,3\n9,3\n\nLINE\n4,1\n4,5\n\nTRIM\nT\n4,2\n\n8,3\nU\n2,3\n\n",
         "line 4,3 9,3\nline 4,1 4,5\n"},
        {"LINE\n1,3\n3,3\n\nLINE\n6,1\n6,5\n\nEXTEND\n2.5,3\n\n", "line 1,3 6,3\nline 6,1 6,5\n"},
        {"LINE\n1,3\n3,3\n\nLINE\n6,1\n6,2\n\nEDGEMODE\n1\nEXTEND\n2.5,3\n\nEDGEMODE\n0\n",
         "line 1,3 3,3\nline 6,1 6,2\n"}, // edges are never prolonged
    };
    expectOfEach(cases, [this] { return drawn(); });

    // Programs name the edges first, whatever mode the user has left on.
    type("LINE\n1,3\n9,3\n\nLINE\n4,1\n4,5\n\nLINE\n6,1\n6,5\n\n"
         "(command \"TRIM\" (entlast) \"\" '(8 3) \"\")\n");
    EXPECT_EQ(drawn(), "line 1,3 6,3\nline 4,1 4,5\nline 6,1 6,5\n");
    set(L"TRIMEXTENDMODE", 0);
}

TEST_F(Trimming, MakesPolylinesLongerWhoseEndIsThereTwice)
{
    // One edit prolongs to an edge at 9 and the other by 4 from 5, so both have to end at 9,3. The
    // edge is erased again to make the texts equal.
    for (const char* const edit :
         {"LINE 9,0 9,9 \nEXTEND\n\n4.8,3\n\nERASE 9,8 \n", "LENGTHEN DE 4 4.8,3 \n"}) {
        // The last corner is there three times, and a side without length even has a bulge of 1.
        // The direction to go on in has to come from the last side that has a length, from 1,3 to
        // 5,3.
        type("ERASE ALL \n(entmake '((0 . \"LWPOLYLINE\") (100 . \"ZrDbEntity\") (100 . \"ZrDbPolyline\") "
             "(70 . 0) "
             "(10 1 1) (10 1 3) (10 5 3) (42 . 1.0) (10 5 3) (10 5 3)))\n" +
             std::string(edit));
        EXPECT_EQ(drawn(), "open 1,1 1,3 9,3\n") << edit << said();
    }
}

// Survey coordinates have fewer digits behind the point, and both are off by the last one.
TEST_F(Trimming, ExtendsToWhereALineOnlyTouchesFarAway)
{
    // The line would touch the circle at one place only, which rounding can turn into none. Moving
    // all by -4512345,-5398765 makes the result readable: its end is 1.736 left of and 9.848 above
    // the centre, a distance of 10, the radius.
    type("CIRCLE\n4512348.7,5398767.9\n10\nLINE\n4512322.343324398,5398773.406873088\n"
         "4512334.161017434,5398775.490651220\n\nZOOM\nE\nZOOM\n0.8x\n"
         "EXTEND\n\n4512333.17621,5398775.317\n\nMOVE\nALL\n\n4512345,5398765\n0,0\n");
    EXPECT_EQ(drawn(), "circle 3.7,2.9 r10\nline -22.657,8.407 1.964,12.748\n");
}

TEST_F(Trimming, JoinsArcsOfOneCircleWhereverItLiesAndHoweverItIsTurned)
{
    // The plain system, one that is far away and turned, and one that is only turned by an odd
    // angle.
    for (const char* system : {"W", "O 4512345.678,5398765.432,0\nUCS Z 33.7", "Z -77.3"}) {
        type(std::string("UCS ") + system + "\nPLAN\n\nZOOM W -150,-150 350,250\n");
        type("ARC C 200,0 250,0 200,50\nARC C 200,0 150,0 200,-50\n");
        // Both picks are at the middle of a quarter: 50 times 0.7071 is 35.355, added to and taken
        // from the centre at 200,0.
        type("JOIN 235.355,35.355 164.645,-35.355 \nLIST L \n");
        const std::string listed = said();
        // Angles are listed as in the current system, so the same 0 and 270 are due in all three.
        // The line break makes sure that no digits follow the number.
        EXPECT_NE(listed.find("Start angle: 0\n"), std::string::npos) << system << listed;
        EXPECT_NE(listed.find("End angle: 270\n"), std::string::npos) << system << listed;
        type("ERASE ALL \nUCS W\n");
    }
}

TEST_F(Trimming, JoinsLinesToTheEndsOfArcsFarAway)
{
    const ZrGePoint3d middle(4512348.7, 5398767.9, 0);
    // Turns the slot by 10, 50, 90, 130 and 170 degrees, so that the ends get differently rounded
    // coordinates.
    for (int degrees = 10; degrees < 180; degrees += 40) {
        const double turn = degrees * M_PI / 180;
        const ZrGeVector3d along(std::cos(turn), std::sin(turn), 0), side(-along.y, along.x, 0);
        std::ostringstream slot;
        // Seventeen digits carry a double through text unchanged. With fewer the ends would miss
        // each other by what the text lost, not by what computing them did.
        slot << std::setprecision(17);
        // Each turn makes one end arc and one long side. For 1 the arc is centred 20 along and
        // goes from -90 to 90 degrees around the direction; for -1 it is the opposite half. The
        // sides run 7 to the left and right, which is the radius, so they meet the arcs.
        for (const int end : {-1, 1}) {
            const ZrGePoint3d centre = middle + along * (20 * end),
                              from = middle + (side * (7 * end) - along * 20),
                              to = middle + (side * (7 * end) + along * 20);
            slot << "(entmake '((0 . \"ARC\") (10 " << centre.x << ' ' << centre.y << " 0) (40 . 7) (50 . "
                 << turn - M_PI / 2 * end << ") (51 . " << turn + M_PI / 2 * end
                 << ")))\n(entmake '((0 . \"LINE\") (10 " << from.x << ' ' << from.y << " 0) (11 " << to.x
                 << ' ' << to.y << " 0)))\n";
        }
        newDrawing();
        type(slot.str() + "JOIN\nALL\n\n");
        EXPECT_TRUE(drawn().starts_with("closed ")) << degrees << drawn();
        close();
    }
}

TEST_F(Trimming, TakesEnclosedAreasOutOfHatches)
{
    // A filled rectangle of 6 by 4, so the whole hatch has an area of 24, from which the expected
    // numbers below follow.
    const std::string hatched = "PLINE\n2,2\n8,2\n8,6\n2,6\nC\n-HATCH\nP\nS\n5.5,3\n\n";
    // Cutting at x=5 leaves 3 by 4, which is 12, and moving that edge by 1 makes it 16. An inner
    // square of 2 by 2 leaves 20, or 4 if the outside is picked. With the tip at 6,4 the hatch has
    // 8+4, and loses 1 beyond x=5. Three of six fields of 2 by 2 leave 12, and stretching the
    // right one by 1 adds 2.
    const struct {
        const char* typed;
        double area;
    } cases[] = {
        {"LINE\n5,1\n5,7\n\nTRIM\n5,1.5\n\n7,4\n\n", 12},
        {"LINE\n5,1\n5,7\n\nTRIM\n5,1.5\n\n7,4\n\nMOVE\n5,1.5\n\n0,0\n1,0\n", 16}, // follows its new edge
        {"LINE\n5,1\n5,7\n\nLINE\n1,4\n9,4\n\nTRIM\n\n7,5\n3,3\n\n", 12},
        {"PLINE\n4,3\n6,3\n6,5\n4,5\nC\nTRIM\n\n4.5,3.5\n\n", 20},
        {"PLINE\n4,3\n6,3\n6,5\n4,5\nC\nTRIM\n\n3,3\n\n", 4},
        {"TRIM\n\n3,3\n\n", 24},
        {"XLINE\nV\n5,0\n\nTRIM\nL\n\n7,4\n\n", 12}, // endless lines cut, too
        {"RAY\n5,7\n5,6.5\n\nTRIM\nL\n\n7,4\n\n", 12},
        // together with what bounds it, of which two pieces are left
        {"ERASE\nL\n\nPLINE\n4,2\n6,4\n4,6\n\n-HATCH\nP\nANGLE\n0.1\n0\n3,4\n\nLINE\n5,0\n5,7\n\n"
         "TRIM\n5,0.5\n\n5.4,4\n5.8,3.8\n\n",
         11},
        // a frame within which lies another outline that it doesn't fill
        {"ERASE\nL\n\nPLINE\n3,3\n7,3\n7,5\n3,5\nC\nPLINE\n4,3.5\n6,3.5\n6,4.5\n4,4.5\nC\n"
         "-HATCH\nP\nS\n2.5,4\n\nLINE\n5,1\n5,7\n\nTRIM\n\n2.5,4\n\n",
         8},
        // one of two areas that touch, above the edge and below it
        {"ERASE\nL\n\nLINE\n4,2\n4,6\n\n-HATCH\nP\nS\n3,3\n7,3\n\nLINE\n1,3\n9,3\n\nTRIM\nL\n\n3,5\n\n"
         "TRIM\n9,3\n\n7,2.5\n\n",
         14},
        // through a round hole
        {"ERASE\nL\n\nCIRCLE\n5,4\n1\n-HATCH\nP\nS\n2.5,4\n\nLINE\n5,1\n5,7\n\nTRIM\n\n7,4\n\n",
         12 - M_PI / 2},
        // below a text
        {"ERASE\nL\n\nTEXT\n6,3\n0.5\n0\nA\n\n-HATCH\nP\nS\n2.5,4\n\nLINE\n5,1\n5,7\n\nTRIM\n\n7,5\n\n", 12},
        // what is left of it touches at corners only, and goes on following all of its edges
        {"LINE\n4,2\n4,6\n\nLINE\n6,2\n6,6\n\nLINE\n2,4\n8,4\n\nTRIM\n\n3,3\n5,5\n7,3\n\n"
         "STRETCH\nC\n7,1\n9,7\n\n0,0\n1,0\n",
         14},
        // only a click into it means the hatch
        {"PLINE\n4,3\n6,3\n6,5\n4,5\nC\nTRIM\n\nF\n3,0\n3,3\n\n\n", 24},
    };
    for (const auto& [typed, area] : cases) {
        newDrawing();
        type(hatched + typed);
        // Stays 0 if no hatch is left, so a hatch that was erased whole fails the comparison.
        double left = 0;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            if (const auto* const hatch = ZrDbHatch::cast(walk.impEntity()))
                hatch->getArea(left);
        EXPECT_NEAR(left, area, 1e-6) << typed;
        EXPECT_EQ(prompt(), "Command: ") << typed;
        close();
    }
}

TEST_F(Trimming, MovesWhatDimensionsMeasureToTheEdge)
{
    // Draws a dimension from 1,1 to 8,1 whose line is at height 3, and edges at 5 and 10 that end
    // at height 2. The edges therefore cross what is measured, not the dimension line, which is
    // what the picks hit.
    const auto measured = [this](const char* typed) {
        newDrawing();
        type("(entmake '((0 . \"DIMENSION\") (70 . 1) (10 0 3 0) (13 1 1 0) (14 8 1 0)))\n"
             "LINE 5,0 5,2 \nLINE 10,0 10,2 \n" +
             std::string(typed));
        EXPECT_EQ(prompt(), "Command: ") << typed;
        // The dimension was drawn first, so the iterator starts on it. The value is read before
        // the drawing is closed, as the object goes with it.
        const auto length = [this] {
            ZrDbQuickSpaceIterator walk;
            walk.setSpace(database()->modelSpaceId());
            return ZrDbDimension::cast(walk.impEntity())->measurement();
        }();
        close();
        return length;
    };
    // The end at 8 goes back to the edge at 5, and 5-1 is 4. Prolonged, it goes to 10, which gives
    // 9.
    EXPECT_EQ(measured("TRIM\n\n7,3\n\n"), 4);
    EXPECT_EQ(measured("EXTEND\n\n7,3\n\n"), 9);
    EXPECT_EQ(measured("TRIM\n\nF\n7,2\n11,1.5\n\n\n"), 7) << "a fence means the lines that it crosses";
    // The pick is between the edges at 3 and 5. Cutting there would leave two pieces, and one
    // dimension can't measure both, so it keeps its 7 and says why.
    EXPECT_EQ(measured("LINE 3,0 3,2 \nTRIM\n\n3.8,3\n\n"), 7); // in its middle
    EXPECT_TRUE(hasSaid("can't be cut in its middle"));

    newDrawing();
    // An ordinate dimension has a leader instead of two measured ends. The leader goes from 1,3 to
    // 8,3 and is cut at 5, while the point it measures has to stay at 1,3.
    type("(entmake '((0 . \"DIMENSION\") (70 . 6) (10 0 0 0) (13 1 3 0) (14 8 3 0)))\nLINE 5,0 5,4 \n"
         "TRIM\n\n6,3\n\n");
    ZrDbQuickSpaceIterator walk;
    walk.setSpace(database()->modelSpaceId());
    const auto* const ordinate = ZrDbOrdinateDimension::cast(walk.impEntity());
    ASSERT_TRUE(ordinate);
    EXPECT_EQ(ordinate->definingPoint(), ZrGePoint3d(1, 3, 0));
    EXPECT_EQ(ordinate->leaderEndPoint(), ZrGePoint3d(5, 3, 0)) << said();
}

TEST_F(Trimming, KeepsTheSidesOfAnOutlineInTheirOrder)
{
    // The left and right sides are parallel, so the fillet is a half circle in place of the top
    // side, whatever the radius. The top was the first side, and anything that refers to sides by
    // number relies on the arc being first as well.
    type("ERASE ALL \nPLINE 1,5 5,5 5,1 1,1 C\nFILLET R 0 1,4.5 5,4.5\n");
    EXPECT_TRUE(drawn().starts_with("closed 1,5~")) << "the round top is the first one still: " << drawn();
}

TEST_F(Trimming, DoesTheOtherWithShift)
{
    newDrawing();
    type("LINE 1,3 5,3 \nLINE 7,1 7,5 \nLINE 3,1 3,5 \nTRIM\n\n");
    // With Shift held, TRIM extends: the line grows from 5 to the edge at 7.
    host().driver().hold(zr::Key::Shift);
    type("4.8,3\n");
    // Released before the next pick, which has to trim again. It takes away all between 3 and 7,
    // so the line ends at 3.
    host().driver().release(zr::Key::Shift);
    type("6,3\n\nEXTEND\n\n");
    // In EXTEND the same key trims: the upright line at 3 loses what is above the first line.
    host().driver().hold(zr::Key::Shift);
    type("3,4.5\n");
    host().driver().release(zr::Key::Shift);
    type("\n");
    EXPECT_EQ(drawn(), "line 1,3 3,3\nline 7,1 7,5\nline 3,1 3,3\n");
}

TEST_F(Trimming, TakesThickLinesAsLines)
{
    newDrawing();
    // With a thickness of 2 the lines are upright walls in space.
    type("LINE 1,3 5,3 \nLINE 3,1 3,5 \nLINE 7,1 7,5 \nCHPROP ALL \nT 2 \n");
    // The walls at 3 and 7 are parallel, so EXTEND finds nothing to reach and leaves the one at 3
    // as it is. The other two commands give what they would for thin lines.
    type("TRIM\n\n4.5,3\n\nEXTEND\n7,3 \n3,4.5\n\nOFFSET 1 7,2 8,2 \n");
    EXPECT_EQ(drawn(), "line 1,3 3,3\nline 3,1 3,5\nline 7,1 7,5\nline 8,1 8,5\n");
}

// What is left of a knob is a ring of a tenth, whose ends lay a hair apart: lasers take that for open.
TEST_F(Trimming, OffsetsOfClosedCurvesAreClosedHoweverSmall)
{
    // The curve is nearly a circle of radius 3.053 around 5,5, so an offset of 3 inwards leaves
    // one of about 0.053. At that size a gap that is tiny elsewhere is a visible part of the
    // whole.
    type("SPLINE 8.053050,5.000000 7.158832,7.156676 5.000000,8.050000 2.841168,7.156676 "
         "1.946950,5.000000 2.841168,2.843324 5.000000,1.950000 7.158832,2.843324 C \nOFFSET 3 "
         "8.053050,5.000000\n5,5\n\n");
    said();
    type("LIST L \n");
    // The area is what tells here that the last object is closed.
    EXPECT_TRUE(hasSaid("Area: "));
}

TEST_F(Trimming, TellsThatPartsOfAnOffsetAreLeftOut)
{
    // The inner side at x=-2 runs 2 beside the outer one at x=0. An offset of 1.5 to the outside
    // fits between them, one of 2.5 runs into the outer winding.
    type("PLINE 0,0 0,30 -10,30 -10,10 -2,10 -2,20 -6,20 \nZOOM E\nOFFSET 1.5 0,5 5,5 \n");
    EXPECT_FALSE(hasSaid("left out"));
    type("OFFSET 2.5 0,5 5,5 \n"); // beyond the next winding
    EXPECT_TRUE(hasSaid("left out"));
    type("ERASE ALL\n\nPLINE 0,0 30,0 32,15 30,40 0,40 0,0 \nZOOM E\nOFFSET 1.5 30,0 30,-10 \n");
    EXPECT_FALSE(hasSaid("left out")); // as most outlines of others: open, but back at its first corner
    // A flat spiral whose radius grows from 10 to 110 in 2.5 turns, so its windings are 40 apart.
    // Going inwards by 8 still fits into the radius of 10 at the inner end, and 30 doesn't.
    type("ERASE ALL\n\nHELIX 0,0 10 110 T 2.5 0\nZOOM E\n");
    for (const auto& [distance, isWhole] : {std::pair{"8", true}, {"30", false}}) {
        said();
        type(std::string("OFFSET ") + distance + " -110,0 0,0 \n"); // its inner end is bent more tightly
        EXPECT_EQ(hasSaid("left out"), !isWhole) << distance;
    }
}

TEST_F(Trimming, OffsetsAsTheUserHasChosen)
{
    type("-LAYER M A\n\nLINE 1,3 9,3 \n-LAYER M B\n\n");
    // Joins the layer names of all objects in drawing order, so that one text shows how many there
    // are and where each one is.
    const auto layers = [this] {
        std::string names;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub())
            names += zr::toUtf8(ZrDbSymbolUtilities::getSymbolName(walk.impEntity()->layerId()));
        return names;
    };
    // The line is on A while B is current. By default the copy goes to the layer of its source.
    type("OFFSET 1 5,3 5,5 \n");
    EXPECT_EQ(layers(), "AA");
    // Now the copy goes to the current layer and the source is erased, so the line at 3 is gone
    // and the new one at 2 is on B.
    type("OFFSET L C E Y 1 5,3 5,1 \n");
    EXPECT_EQ(drawn(), "line 1,4 9,4\nline 1,2 9,2\n");
    EXPECT_EQ(layers(), "AB");
    said();
    // The command opens with the settings left by the one before, which is the message checked
    // below, and the answers then set them back for later tests.
    type("OFFSET L S E N 1 \n");
    EXPECT_TRUE(hasSaid("The source is erased: Yes. Layer: Current."));

    newDrawing(); // no garbage inside, where there is no room
    // The square is 2 wide, so going inwards has room for less than 1.
    type("PLINE 1,1 3,1 3,3 1,3 C\nOFFSET 1e10 2,1 2,2 \n");
    EXPECT_EQ(drawn(), "closed 1,1 3,1 3,3 1,3\n");
    EXPECT_TRUE(hasSaid("no curve at that distance"));
    type("OFFSET 1 E\n");
    // Returns to the first drawing with its two lines, which the last check is about.
    close();

    type("UCS X 90\nOFFSET 1 5,0 5,2\n\nUCS W\n"); // a line also lies in planes seen from the edge
    EXPECT_EQ(drawn(), "line 1,4 9,4\nline 1,2 9,2\n");
}

TEST_F(Trimming, AsksOnceWhileThePointerMoves)
{
    type("LINE 1,3 9,3 \n");
    for (const char* const typed : {"BREAK\n3,3\n", "LENGTHEN\nDY\n8,3\n"}) {
        type(typed);
        // Drops the questions asked so far, so that anything said from here on comes from moving
        // the pointer.
        said();
        for (const int x : {500, 520, 540})
            move({x, 300});
        // The preview may follow the pointer, but the question must not be printed again for each
        // move.
        EXPECT_EQ(said(), "") << typed;
        cancel();
    }
}

// A wall that ends at another one opens it, if the user wants it so.
TEST_F(Trimming, MultilinesJoin)
{
    const std::string walls = "MLINE\n1,4\n11,4\n\n";
    // Cutting one wall at another leaves two lines for each, 4 in all. If the joint is opened, one
    // line of the long wall falls into two, which makes 5. With U the cut is taken back, and two
    // whole walls have 4 lines as well.
    const struct {
        std::string typed;
        int lines; // that they fall into
    } cases[] = {
        {walls + "MLINE\n6,1\n6,7\n\nTRIM\n\n6,6\nM\n\n", 5},
        {walls + "MLINE\n6,1\n6,7\n\nTRIM\n\n6,6\nN\n\n", 4},
        {walls + "MLINE\n6,1\n6,7\n\nTRIM\n\n6,6\nO\nU\n\n", 4},
        {walls + "MLINE\n6,1\n6,2\n\nEXTEND\n\n6,1.9\nO\n\n", 5},
    };
    for (const auto& each : cases) {
        newDrawing();
        type(each.typed + "EXPLODE\nALL\n\n");
        // Exploding turns the walls into single lines, so counting the rows of the text counts the
        // lines.
        EXPECT_EQ(std::ranges::count(drawn(), '\n'), each.lines) << each.typed << drawn();
        EXPECT_EQ(prompt(), "Command: ");
        close();
    }
}

// Braces that end at a lining. Openings stay where they are.
TEST_F(Trimming, MultilinesEndAlongTheEdge)
{
    // The brace is 6 wide around y=0, so its sides are at 3 and -3. The edge rises at 45 degrees
    // through 70,0 and therefore meets them at 73 and 67.
    const std::string brace = "MLINE S 6 J Z 0,0 100,0 \nLINE 50,-20 90,20 \n";
    // Each side ends where it meets the edge, not both at one place. The brace that ends at 71
    // doesn't reach 73 with its upper side, so that side keeps its end and only the lower one is
    // cut. The opening from 20 to 30 must not move with the new end.
    const struct {
        std::string typed;
        const char* lines; // but for the edge
    } cases[] = {
        {brace + "TRIM L  95,3 \n", "line 0,3 73,3\nline 0,-3 67,-3\n"},
        {brace + "TRIM L  10,3 \n", "line 73,3 100,3\nline 67,-3 100,-3\n"},
        {"MLINE S 6 J Z 0,0 40,0 \nLINE 50,-20 90,20 \nEXTEND L  39,3 \n",
         "line 0,3 73,3\nline 0,-3 67,-3\n"},
        {"MLINE S 6 J Z 0,0 71,0 \nLINE 50,-20 90,20 \nTRIM L  70.9,3 \n",
         "line 0,3 71,3\nline 0,-3 67,-3\n"},
        {brace + "MLEDIT CA 20,3 30,3 \nTRIM L  95,3 \n",
         "line 0,3 20,3\nline 30,3 73,3\nline 0,-3 20,-3\nline 30,-3 67,-3\n"},
    };
    for (const auto& each : cases) {
        newDrawing();
        // Erases the edge by its end, so that only the lines of the brace are left to compare.
        type("ZOOM W -10,-50 110,50\n" + each.typed + "ERASE 50,-20 \nEXPLODE ALL \n");
        EXPECT_EQ(drawn(), each.lines) << each.typed;
        close();
    }
}

// Who sees a line there wants to know why it is none.
TEST_F(Trimming, OnlyWhatHasADirectionIsReversed)
{
    type("LINE 0,0 9,0 \nCIRCLE 5,5 3\nREVERSE ALL \n");
    EXPECT_TRUE(hasSaid("One object has no direction"));
    // Only the circle is left and selected. REVERSE can't use it, but must not claim that nothing
    // was selected before.
    type("ERASE 0,0 \n(command \"SELECT\" (entlast) \"\")\nREVERSE P \n");
    EXPECT_FALSE(hasSaid("There is no earlier selection"));
    type("OOPS\n");
    type("SELECT ALL \nMOVE 0,0 1,0\n"); // other commands take the circle
    EXPECT_TRUE(hasSaid("2 found"));
}

TEST_F(Trimming, TellsWhatALineBelongsTo)
{
    // Clears old output, picks at 5,0 and looks for the kind of object in the answer. Cancelling
    // is needed since the commands go on asking after a wrong pick.
    const auto expectTold = [&](const char* const typed, const char* what) {
        said();
        type(std::string(typed) + "5,0\n");
        const std::string lines = said();
        EXPECT_NE(lines.find(what), std::string::npos) << lines;
        cancel();
    };
    // TRIM and EXTEND aren't in this list because they do work on multilines; they are tried on
    // the block further down.
    constexpr const char* commands[] = {"OFFSET 1\n", "LENGTHEN\n", "LENGTHEN DE 1\n", "BREAK\n", "FILLET\n",
                                        "BLEND\n",    "DIVIDE\n",   "PEDIT\n",         "AREA O\n"};
    newDrawing();
    type("MLINE J B 0,0 10,0 \n");
    for (const char* const typed : commands)
        expectTold(typed, "That is a multiline");
    type("ERASE ALL \nPLINE 0,0 10,0 10,5 0,5 C\nREGION ALL \n");
    for (const char* const typed : {"OFFSET 1\n", "BREAK\n", "PEDIT\n", "TRIM\n\n"})
        expectTold(typed, "That is a region");
    type("ERASE ALL \nLINE 0,0 10,0 \n-BLOCK wall\n0,0\nALL\n\n-INSERT wall\n0,0\n\n\n\n");
    for (const char* const typed : commands)
        expectTold(typed, "That is a block");
    for (const char* const typed : {"TRIM\n\n", "EXTEND\n\n"})
        expectTold(typed, "That is a block");
}

TEST_F(Trimming, AsksWhereOnObjectsThatAreOnlyNamed)
{
    newDrawing();
    type("LINE 0,0 10,0 \n(setq s (entlast))\nLINE 12,-1 12,1 \n");
    // The line is given by name, without a place, so the command can't know which of its ends is
    // meant and has to ask.
    for (const char* const typed : {"LENGTHEN DE 2 !s\n", "EXTEND\n\n!s\n"}) {
        type(typed);
        EXPECT_TRUE(hasSaid("isn't known where")) << typed;
        // The object together with a place near 10,0 answers the question. Both commands then end
        // at 12: one adds 2 to 10, the other reaches the edge.
        type("(list s '(9 0))\n\n");
        EXPECT_EQ(drawn(), "line 0,0 12,0\nline 12,-1 12,1\n") << typed;
        // Takes the line back to 10, from where the second command has to start.
        type("U\n");
    }
    // Here the place would choose a side, a line or an edge rather than an end, and without it any
    // choice would be a guess.
    constexpr std::pair<const char*, const char*> severalSides[] = {
        {"PLINE 5,0 9,0 9,5 5,5 \n", "FILLET !s"},
        {"PLINE 5,0 9,0 9,5 5,5 \n", "XLINE O 1 !s"},
        {"PLINE 5,0 9,0 9,5 5,5 \n", "MEASUREGEOM A !s"},
        {"MLINE 5,0 9,0 \n", "MLEDIT A !s"},
        {"BOX 5,5 9,9 2\n", "FILLETEDGE !s"},
    };
    for (const auto& [drawing, typed] : severalSides) {
        newDrawing();
        type(std::string(drawing) + "(setq s (entlast))\n" + typed + "\n");
        EXPECT_TRUE(hasSaid("isn't known where")) << typed;
        cancel();
    }
}

// What is round cuts at 4; at 8 nobody sees it.
TEST_F(Trimming, LeavesOutWhatBlocksDontShow)
{
    // The circle crosses y=4 at 4 and 8. The clip ends at 7, so only 4 shows. In the other blocks
    // the right half is an arc on a layer of its own, which is then frozen or turned off, and the
    // last one puts the clipped block into another.
    const std::string clipped = "CIRCLE 6,4 2\n-BLOCK K\n0,0 L\n\n-INSERT K\n0,0 1 1 0\n"
                                "XCLIP L\n\nNew Rectangular 3,1 7,7\n",
                      hidden = "-LAYER M Hid\n\nARC C 6,4 6,2 6,6\n-LAYER S 0\n\nARC C 6,4 6,6 6,2\n"
                               "-BLOCK K\n0,0 ALL\n\n-INSERT K\n0,0 1 1 0\n",
                      frozen = hidden + "-LAYER F Hid\n\n", off = hidden + "-LAYER OFF Hid\n\n",
                      within = clipped + "-BLOCK M\n0,0 L\n\n-INSERT M\n0,0 1 1 0\n";
    for (const std::string& block : {clipped, frozen, off, within})
        for (const auto& [typed, expected] : {
                 // TRIM at 5,4 removes all from 4 to 11; had the crossing at 8 counted, a piece
                 // from 8 on would be left. EXTEND goes past 8 for the same reason. The empty
                 // first line stands for the block.
                 std::pair{"LINE 0,4 11,4 \nTRIM\n\n5,4\n\n", "\nline 0,4 4,4\n"},
                 std::pair{"LINE 0,4 11,4 \nTRIM\n4,4.3\n\n5,4\n\n", "\nline 0,4 4,4\n"},
                 std::pair{"LINE 11,4 9,4 \nEXTEND\n\n9.2,4\n\n", "\nline 11,4 4,4\n"},
             }) {
            newDrawing();
            type(block + typed);
            EXPECT_EQ(drawn(), expected) << block << typed;
            close();
        }
}

class CoveredCurves : public DrawnObjects
{
};

TEST_F(CoveredCurves, StayBelowWhatWasDrawnLater)
{
    // Two thick bars of different colours cross at 0,0, once by lineweight and once as wide
    // polylines. The upright one is drawn later and covers the other there.
    const std::string lines =
                          "LINE -10,0 10,0 \nCHPROP L \nC 1 LW 2.11\n\nLINE 0,-10 0,10 \nCHPROP L \nC 5 LW "
                          "2.11\n\n",
                      wide = "PLINE -10,0 W 2 2 10,0 \nCHPROP L \nC 1\n\nPLINE 0,-10 0,10 \nCHPROP L \nC "
                             "5\n\nPLINEWID 0\n";
    for (const std::string& drawn : {lines, wide})
        for (const std::string changed :
             {"BREAK -8,0 -7,0\n", "BREAKATPOINT -8,0 -5,0\n", "OFFSET 4 -8,0 0,5 \nMOVE 9,4 \n0,4 0,0\n",
              "LINE -10,0 -10,5 \nJOIN -8,0 -10,3 \n"}) {
            newDrawing(); // none has an order of its own yet
            type("LWDISPLAY 1\nZOOM C 0,0 30\n" + drawn);
            const std::uint32_t before = colourAt(0, 0);
            type(changed);
            // The crossing still shows the upright bar, so the new object took over the place of
            // its source in the order and didn't go on top.
            EXPECT_EQ(colourAt(0, 0), before) << drawn << changed;
            type("LWDISPLAY 0\n");
            close();
        }
}

// Places that were worked out there are off by more than what counts elsewhere.
TEST_F(Trimming, MeansTheSameOnSurveyedPlans)
{
    // The trimmed line from 78 ends at 71, which leaves 7. The extended one already touches x=50
    // and has to go on to 68. In the third case 10 are added at the corner 35,0 against the
    // direction to 60,30, which leads to 28.5982,-7.6822. In the last one 0.95-0.875 is left, and
    // the break beyond the end leaves no second piece.
    const struct {
        const char *plan, *typed, *listed;
    } cases[] = {
        {"O 3500000,5800000 UCS Z 33",
         "LINE 51,36 71,36 71,46 \nLINE 78,36 62,36 \nZOOM E TRIM ALL \n64.1,36 \n",
         "Length: 7.0000"}, // over another
        {"O 3500000,5800000 UCS Z 71.3",
         "PLINE 50,0 68,0 68,50 50,50 C LINE 0,8 50,8 \nZOOM E EXTEND ALL \n47,8 \n", "Length: 68.0000"},
        {"O 350000,580000 UCS Z 71.3",
         "PLINE 0,0 35,0 60,30 0,30 C ZOOM E BREAK 17.5,0 F END 31.5,0 @ LENGTHEN DE 10 37.5,3 \n",
         "From: X=28.5982  Y=-7.6822"}, // at a corner
        {"O 3500000,5800000 UCS Z 33",
         "PLINE 4.5,0.45 8.09,0.45 8.09,0.95 4.5,0.95 C ZOOM E EXPLODE L \nBREAK 4.5,0.875 7.2643,0.45\n",
         "Length: 0.0750"}, // up to its end, where nothing is left
    };
    for (const auto& [plan, typed, listed] : cases) {
        // Goes back to the world first, as the origin and the turn that follow would otherwise add
        // to those of the case before.
        type(std::string("UCS W UCS ") + plan + "\n" + typed + "LIST L \n");
        EXPECT_TRUE(hasSaid(listed)) << typed;
        type("ERASE ALL \n");
    }
}

// Their frame goes on, and bends the whole end.
TEST_F(Trimming, MakesSmoothedPolylinesAsLongAsTyped)
{
    // The frame is about 111 long and the smoothed curve shorter than that, so a total of 130
    // means a longer curve. The length is that of the curve as it is drawn, not of its frame.
    type("PLINE 0,0 30,20 70,0 100,5 \nPEDIT 0,0 S \nZOOM E LENGTHEN T 130 0,0 \nLIST L \n");
    EXPECT_TRUE(hasSaid("Length: 130.0000"));
}
