// How a viewport shows faces, and the lines before and behind them.
#pragma once

#include <cstdint>
#include <optional>

#include "database/ZrDbVisualStyle.h"
#include "geometry/points.h"
#include "regeneration/hidden_lines.h"

enum class Edges { None, Own, OneColour };

struct FaceColours {
    std::uint32_t dark, bright; // 0xAARRGGBB
};

struct FaceLook {
    bool hidesLines = false;
    bool fills = false;
    Edges edges = Edges::Own;
    double light = 0;      // the share of a face's colour that depends on its direction
    bool isSmooth = false; // no facets are seen
    // Towards what lights them, world; nothing: the light comes along with the viewer.
    std::optional<ZrGeVector3d> sun = {};
    std::optional<std::uint32_t> faceColour = {}; // of all faces
    std::uint32_t opacity = 255;
    int edgeColour = 0;  // for Edges::OneColour; 0: that of the background, where it is dark
    int edgeWidth = 0;   // pixels; 0: as the object has it
    double overhang = 0; // pixels that straight edges go on beyond their ends
    int jitter = 0;      // 1 to 3: edges look drawn by hand, with more and more strokes

    // Where faces aren't filled
    int obscuredType = 0; // of lines behind them, as OBSCUREDLTYPE; 0: none are drawn
    int obscuredColour = ownColour;
    double gap = 0;                    // pixels that lines end before they go behind a face
    std::optional<int> crossings = {}; // the colour of lines where faces cut each other

    bool isWarmAndCool = false;
    bool isPale = false;             // with less colour
    bool fillsPicturesAlone = false; // other faces only hide them
    bool fillsNothing = false;       // pictures, too
    ZrGiVisualStyle style = {};      // that wants it so
    double ground = 0;               // the height where shadows fall

    static constexpr int ownColour = 257;

    bool showsLinesOnFaces() const { return !hidesLines || style.edges != 2; } // or edges alone
    bool showsBends() const { return !fills && showsLinesOnFaces(); }          // of walls, by a line for each

    FaceColours coloursOf(std::uint32_t own) const; // 0xAARRGGBB

    static FaceLook of(ShadeMode mode);
    static FaceLook ofPicturesAlone();
    static FaceLook ofShadedEdges();
};

FaceLook lookOf(const ZrViewport& viewport); // on paper: as it plots
double groundForShadows();
std::optional<ZrGeVector3d> sunlightIn(const ZrViewport& viewport); // nothing: its sun lights nothing
ZrGiVisualStyle styleOf(const ZrViewport& viewport);

// HIDE and SHADE: the look of all viewports that are drawn meanwhile, lit from the eye.
class LookForOnce
{
public:
    explicit LookForOnce(const FaceLook& look);
    ~LookForOnce();
    LookForOnce(const LookForOnce&) = delete;
    LookForOnce& operator=(const LookForOnce&) = delete;

    static bool isInForce();
};
