// What drawables and the contexts they draw into say to each other in numbers.
#pragma once

enum ZrGiRegenType : int {
    kRegenNotSet = 0,
    kRegenDisplay = 2,
    kRegenHide = 3,
    kRegenShade = 4,
    kRegenRender = 5, // draws no vectors
    kRegenPieces = 6
};

enum ZrGiFillType : int { kFilled = 1, kNotFilled = 2 };
enum ZrGiArcType : int { kArcAlone = 0, kArcSector = 1, kArcChord = 2 };

// Asked for how far a curve may be from its chords. Isolines don't follow the zoom percentage.
enum ZrGiDeviationType : int {
    kDeviationOfCircles = 0,
    kDeviationOfCurves = 1,
    kDeviationOfBoundaries = 2,
    kDeviationOfIsolines = 4,
    kDeviationExact = 5
};

// What a position, a size or a direction is measured in.
enum ZrGiPositionTransformBehavior : int {
    kPositionInWorld = 0,
    kPositionInViewport = 1,       // shares of the viewport, from its lower left corner
    kPositionOnScreen = 2,         // pixels
    kPositionOnScreenAtTarget = 3, // pixels, as far away as what the view looks at
    kPositionBesideOrigin = 4      // pixels from where the model's origin is seen
};
enum ZrGiScaleTransformBehavior : int {
    kScaleInWorld = 0,
    kScaleOfViewport = 1, // shares of its size in pixels
    kScaleInPixels = 2,
    kScaleOfViewportInPixels = 3
};
enum ZrGiOrientationTransformBehavior : int {
    kOrientationOfModel = 0,
    kOrientationToScreen = 1,
    kOrientationUpright = 2 // to the screen, but z stays the world's
};

// Draw flags of the traits that show here.
namespace ZrGiDrawFlag
{
inline constexpr unsigned Hairline = 0x20; // always as thin as can be
inline constexpr unsigned TextBoundary = 0x100,
                          TextBoundaryEnd = 0x200;   // edges in between are those of texts
inline constexpr unsigned AlwaysTransparent = 0x400; // whatever TRANSPARENCYDISPLAY says of the drawing
inline constexpr unsigned KeepsOwnLook = 0x800;      // whatever XREFOVERRIDE says of references
// 0xFF000 tell how faces and edges of bodies meet (creaseFlag, smoothPartFlag).
inline constexpr unsigned BehindOthers = 0x100000;  // an area: a single ink leaves its lightness
inline constexpr unsigned NeverPicked = 0x200000;   // only shown on the screen
inline constexpr unsigned LineOnFace = 0x20000000;  // no edge: visual styles may leave it out
inline constexpr unsigned AlwaysFills = 0x40000000; // whatever FILLMODE says of the drawing
} // namespace ZrGiDrawFlag

// How something is shown to stand out.
enum ZrGiHighlightStyle : int {
    kHighlightNone = 0,
    kHighlightSelected = 1,
    kHighlightUnderPointer = 2,
    kHighlightOverride = 3,
    kHighlightToDelete = 4,
    kHighlightGlow = 5
};

// Answers of ZrGiDrawable::setAttributes.
namespace ZrGiAttribute
{
inline constexpr unsigned Entity = 1;
inline constexpr unsigned Nests = 2;    // draws other drawables
inline constexpr unsigned Compound = 4; // a block reference
inline constexpr unsigned Invisible = 16;
inline constexpr unsigned HasAttributes = 32;
inline constexpr unsigned Dimension = 128;
inline constexpr unsigned ViewDependent = 2048;
inline constexpr unsigned DependsOnBlock = 4096; // its viewport draw does
inline constexpr unsigned NoPlotMerge = 65536;
} // namespace ZrGiAttribute

namespace ZrDb
{

enum PlotStyleNameType : int {
    kPlotStyleByLayer = 0,
    kPlotStyleByBlock = 1,
    kPlotStyleDefault = 2,
    kPlotStyleById = 3
};

} // namespace ZrDb
