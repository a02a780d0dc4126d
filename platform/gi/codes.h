// What drawables and the contexts they draw into say to each other in numbers.
#pragma once

enum ZrGiRegenType : int {
    kZrGiRegenTypeInvalid = 0,
    kZrGiStandardDisplay = 2,
    kZrGiHideCommand = 3,
    kZrGiShadeCommand = 4,
    kZrGiRenderCommand = 5, // draws no vectors
    kZrGiForExplode = 6
};

enum ZrGiFillType : int { kZrGiFillAlways = 1, kZrGiFillNever = 2 };
enum ZrGiArcType : int { kZrGiArcSimple = 0, kZrGiArcSector = 1, kZrGiArcChord = 2 };

// Asked for how far a curve may be from its chords. Isolines don't follow the zoom percentage.
enum ZrGiDeviationType : int {
    kZrGiMaxDevForCircle = 0,
    kZrGiMaxDevForCurve = 1,
    kZrGiMaxDevForBoundary = 2,
    kZrGiMaxDevForIsoline = 4,
    kZrGiMaxDevForFacet = 5
};

enum ZrGiPositionTransformBehavior : int;
enum ZrGiScaleTransformBehavior : int;
enum ZrGiOrientationTransformBehavior : int;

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
    kPlotStyleNameByLayer = 0,
    kPlotStyleNameByBlock = 1,
    kPlotStyleNameIsDictDefault = 2,
    kPlotStyleNameById = 3
};

} // namespace ZrDb
