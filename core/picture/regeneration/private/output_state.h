// How far the object that is being drawn has come on its way to the display list.
#pragma once

#include <algorithm>
#include <vector>

#include "graphics/words.h"
#include "regeneration/extents.h"
#include "viewports/GenerationList.h"

class JoinedLines;
class Output;

// Where the wall over a piece of a curve meets the next one. Each bend may have a line that shows how it
// runs; all of them together would make it black on paper.
enum class WallEdge : char { Sharp, Bend, PlainBend };
inline bool hasLine(WallEdge edge, bool showsBends)
{
    return edge == WallEdge::Sharp || (showsBends && edge == WallEdge::Bend);
}

struct ZrRfSubsData {
    ZrDbStub* entity = nullptr; // whose segment is open
    ZrDbStub* previous = nullptr;
    int depth = 0; // of segments that are open inside each other
    int vectorCount = 0;
    int topLayer = 0;
    bool hasSeveralLayers = false;
    xtstruc extents;        // of the object so far
    bool isEndless = false; // it goes on beyond them

    GenerationList viewports;              // that it goes to
    std::vector<const ZrViewport*> unseen; // of these: a layer around it is frozen there
    bool isSeenIn(const ZrViewport& viewport) const
    {
        return unseen.empty() || !std::ranges::count(unseen, &viewport);
    }
    bool isExtruded = false; // strokes grow along the thickness, which counts in the world
    ZrGeVector3d thickness;

    DrawingMode mode = kMainMode;
    int layer = 0;             // of what is drawn now
    unsigned objectsBegun = 0; // also inside of blocks
    ComplexColor colour;
    bool isUnseen = false; // its layer is frozen
    bool isOnSheet = false;
    unsigned dimState = 0;
    bool isOutsideOfEdit = false;  // while others are edited in place
    bool isUndashedPath = false;   // of a patterned line: found where it has gaps, never seen
    bool isDash = false;           // of a patterned line
    LineEnd ends = LineEnd::Round; // flat beside gaps
    WallEdge edgeBefore = WallEdge::Sharp, edgeAfter = WallEdge::Sharp; // of the piece of a curve
    bool isOutline = false; // of a round face: no object draws it itself
    int borderWidth = 0;    // pixels, of a face's border; 0: as the object has it
    struct {
        ZrGePoint3d end;
        double length = 0;
    } obscured; // the line behind faces that was drawn last: its dashes go on with the curve
    bool isInColourOfStyle = false; // the one that the visual style has for all edges
    bool isPlainBorder = false;     // of a face, where these have no lines: seen while it stands out

    bool recomputesExtents = false; // those of the space begin anew
    bool joinsKept = false;         // meanwhile: some objects stand there for other layouts or viewports
    xtstruc spaceExtents[2];        // of model space and of the sheet, while they do

    // See DrawingPlace.
    bool isLoose = false;
    Output* output = nullptr; // null: the viewports
    bool asLines = false;
    void (*whenPartBegins)() = nullptr;

    JoinedLines* joined = nullptr;   // null: pieces are drawn one by one
    bool showsTextWhole = false;     // see TextShownWhole
    bool drawsLettersOfLine = false; // see LettersOfLine
    int referencedDepth = 0;         // see InReferencedDrawing
};

ZrRfSubsData& outputState(); // of the context that draws now
