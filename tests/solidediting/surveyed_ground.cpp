// What surveyors and those who build on their ground make, with the program that the handbook has for them.
#include <string>

#include "support/Drafting.h"

// Near the origin, and where a country has its coordinates.
TEST_F(Drafting, SurveyedGroundGivesWholeContoursFencesAndPitsWhereverItLies)
{
    set(L"OSMODE", 0);
    // Reads the program out of the handbook itself, from the line that begins its definition to
    // the closing fence, and evaluates it, so the printed text is what gets tested. The points
    // made by the helper stand 10 apart, moved by up to 2 each way, with heights between -2.5 and
    // 1.5.
    type("(progn (setq f (open \"" ZR_HANDBOOK "\" \"r\") s \"\")"
         " (while (not (wcmatch (setq l (read-line f)) \"(defun c:land*\")))"
         " (while (/= l \"```\") (setq s (strcat s l \"\\n\") l (read-line f))) (close f) (eval (read s)))\n"
         "(defun point (i j k) (entmake (list '(0 . \"POINT\") (cons 10 (mapcar '+ place (list"
         " (+ (* 10 i) (* 2 (sin (* 7 k)))) (+ (* 10 j) (* 2 (cos (* 5 k))))"
         " (+ -1.5 (* 0.25 i) (sin (+ i (* 0.5 j))))))))))\n"
         "(defun count (kind / s) (setq s (ssget \"_X\" (list (cons 0 kind)))) (if s (sslength s) 0))\n");
    const auto answer = [&] {
        const std::string lines = said();
        // Skips the echo of what was typed. Without a list in the text find() gives npos, which
        // plus 1 is 0, and the whole text is compared.
        return lines.substr(lines.find("\n(") + 1);
    };
    for (const std::string place : {"0 0", "100000 200000", "563200 5283400"}) {
        type("(setq place '(" + place +
             " 0) j 0)\n"
             "(repeat 8 (setq i 0) (repeat 9 (point i j (+ i (* 9 j))) (setq i (1+ i))) (setq j (1+ j)))\n"
             "ZOOM E\nCOPY ALL\n\n0,0,0 -0.00000001,0,-0.5\n\n" // the foot of walls, but for rounding
             "UCS O !place\nUCS Z 20\nZOOM E\nLAND ALL\n\n1\n");
        said();
        type("(list (count \"LINE\") (count \"*POLYLINE\") (getvar \"WORLDUCS\"))\n");
        // No loose lines, four contours, and a 0 for the coordinate system: the program has to
        // leave the user's turned one in place.
        EXPECT_EQ(answer(), "(0 4 0)\n\n") << place; // at -2, -1, 0 and 1
        // Back to the system that isn't turned, where 40,35 is well within the ground. The pit
        // reaches from -8 to 12 and thus through it, so the cut gives two solids, and the
        // projected circle has to be one spline.
        type("UCS P\n(setq ground (ssname (ssget \"_X\" '((0 . \"SURFACE\"))) 0))\n"
             "CIRCLE 40,35 21.5\n(setq fence (entlast))\nPROJECTGEOMETRY !fence\n\n!ground\nU\n"
             "CYLINDER 40,35,-8 18 20\n(setq pit (entlast))\nSLICE !pit\n\nS\n!ground\nB\n");
        said();
        type("(list (count \"SPLINE\") (count \"3DSOLID\"))\n");
        EXPECT_EQ(answer(), "(1 2)\n\n") << place;
        type("UCS W\nERASE ALL\n\n");
    }
}

// Behind the leaning wall two pieces of the terrace touch in a corner alone.
TEST_F(Drafting, GroundWithATerraceAndAWallCanBeCopied)
{
    set(L"OSMODE", 0);
    type("DELOBJ 0\nPFACE 6,4.9,-1 10.5,4.3,-0.7 12.9,5.2,-0.3 3.8,9.4,-0.1 6.8,10.2,0.5 9.8,10.1,0.8 "
         "12.6,9.2,0.5 0,14.5,0.8 3.4,15,1.4 \n2 3 7 \n2 6 7 \n1 4 5 \n4 8 9 \n4 5 9 \n1 5 6 \n1 2 6 \n\n"
         "CONVTOSURFACE L \nTHICKEN L  -2\n(setq land (entlast))\n"
         "PLINE 2,12 10,9 13,9 13,5 2,5 C\nEXTRUDE L  6\n(command \"_SUBTRACT\" land \"\" (entlast) \"\")\n"
         "PLINE 2,12 10,9 13,9 \n\n(setq foot (entlast))\nPLINE 40,0 39.75,1.5 40.02,1.5 40.02,0 C\n"
         "(command \"_SWEEP\" (entlast) \"\" \"_B\" '(40 0) (list foot '(2 12 0)))\n"
         "(command \"_SUBTRACT\" land \"\" (entlast) \"\")\nCOPY !land  0,0 20,0 \n");
    said();
    // L is the copy, made last, so the volume shows that it came out whole.
    type("ZOOM E\nMASSPROP L  N\n");
    EXPECT_NE(said().find("118.3185"), std::string::npos);
}
