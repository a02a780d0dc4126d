// How a surface was made of curves, edges and other surfaces, so that it can follow them.
#pragma once

#include "modeler/history.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbDwgFiler;

namespace zr
{

// Of an edge when it was used last: where its shape gets other edges, these have other numbers. Of a section
// three places that move as it does.
struct KnownEdge {
    ZrGePoint3d start = {}, middle = {}, end = {};
    double length = 0;      // 0: unknown
    std::uint32_t form = 0; // how its shape was put together
};
// False: it is parted or gone.
bool findEdge(int& edge, KnownEdge& place, const Shape& shape);

struct SurfaceSource {
    // A mark only shows where the axis runs or a tip lies: once it is gone these stay as they are. One that
    // the surface was moved away from counts again when it lies there.
    enum Role : std::uint8_t { Section, Path, Guide, Mark, LeftMark };
    static constexpr int whole = -1;

    ZrDbObjectId object;
    Role role = Section;
    int edge = whole; // of a solid or surface, in the tables of its shape
    // Which one it belongs to, where several make one. Of marks: 1 at the second tip, or where it runs
    // against the axis.
    int line = 0;
    KnownEdge place = {};

    bool isMark() const { return role == Mark || role == LeftMark; }
};

// What took a part of a surface away after it was made, or let it go on beyond its edges.
struct SurfaceTrim {
    struct Cutter {
        ZrDbObjectId object;
        ZrGeVector3d way; // along which a curve cuts, to both sides as far as this; zero: a surface
        int sides = CutPart::Unknown; // on which the part in sight lies
    };
    Sight sight;         // through the part that went, or that a fillet joins
    double longerBy = 0; // the cutters, wherever they end
    double radius = 0;   // of a fillet to the only cutter, which ends there, too; or at the edges below
    std::vector<Cutter> cutters = {};
    ZrString expression = {}; // of the radius, or of how far it goes on, if it has one
    std::vector<int> ends =
        {}; // not empty: it goes on beyond these edges, by `longerBy`, or is blended there
    std::vector<KnownEdge> places = {}; // of these, or none
    bool isStraight = false;            // beyond them
    double beside = 0; // above 0: a chamfer, as far as `radius` into that face, and so far beside it
    int face = 0;
    // What cut it doesn't stay in the drawing, and its cut goes with the surface: a plane through the sight's
    // point, where the part stays to which that looks, or a solid, where nothing stays.
    enum Tool : std::uint8_t { Objects, Plane, Solid };
    Tool tool = Objects;
    SharedShape solid = {};

    bool isBlend() const { return !ends.empty() && radius > 0; }
    bool isChamfer() const { return isBlend() && beside > 0; }
};

struct SurfaceRecipe {
    enum Kind : std::uint8_t { // with the numbers of each
        None,
        Extruded, // the way, the taper
        Revolved, // a point and the direction of the axis, the angle, where it starts
        // 1 when the path leads backwards; where the section lies, then SweepWishes: aligns, banks, scale,
        // twist, 1 when there is a base, the base, the taper, right and up of the user's plane. It goes to
        // the
        // path's start (0), or stands on the path (3); or it stays, and the path comes to it (1) or leads
        // through it (2)
        Swept,
        Lofted,     // 1 when the path leads backwards, then as wishesOf reads them, then from loftEnds on the
                    // smoothness and the bulge at the first section, and at the last, then 1 and the tip
                    // before the first one, or 0 and no matter what, and that behind the last; guides
        Flat,       //
        Offset,     // the distance
        OverCurves, //
        OverEdges,  // the smoothness, how far it keeps its direction; guides
        Blend,      // the smoothness and the bulge at line 0, then at line 1
        Net,        // the smoothness at each source, or none; lines 0 and 1 are its directions
        Filleted,   // on both sources the point and the direction of a click, then the radius
        Kept,       // none: it follows only what trims it
        Extended    // beyond the edges of a surface: 1 when straight on, which piece of that, how far
    };
    Kind kind = None;
    std::vector<double> numbers;
    std::vector<SurfaceSource> sources;
    SharedShape kept = {}; // before it was trimmed
    std::vector<SurfaceTrim> trims = {};
    ZrString expression = {};      // of its measure, if it has one
    ZrString angleExpression = {}; // of its taper or twist
    bool isTurnedOver = false;     // its front is the back of what comes of the sources
    bool isMirrored = false;       // what was swept, together with all that it was made of
};

// What has the edges of a source: a solid, a surface, a region, or the flat faces of a mesh. Null: none of
// these.
SharedShape shapeOfSource(ZrDbObjectId source);

// Of edges whose shapes were put together anew since, and of sections that hang on a path and have moved.
// False: an edge is parted or gone.
bool findPlaces(SurfaceRecipe& recipe);
// The axis and the tips go where their marks lie now, unless the surface was moved away from these.
void followMarks(SurfaceRecipe& recipe, bool isMoved);

// Another curve takes the place of its path: it goes on from the same end. The old one may be erased.
void putPathInPlace(SurfaceRecipe& recipe, ZrDbObjectId before, ZrDbObjectId now);

// From the sources as they are now. Surfaces that a fillet trims know each other: one says who it is.
ShapeResult shapeOf(const SurfaceRecipe& recipe, ZrDbObjectId self = {});
// The recipe learns where its cutters cut now.
ShapeResult followedShape(SurfaceRecipe& recipe, ZrDbObjectId self);

constexpr std::size_t loftEnds = 8;

// Of a loft, without its lines. One that leads to tips has more numbers.
LoftWishes wishesOf(const std::vector<double>& numbers, std::size_t from);
std::vector<double> numbersOf(const LoftWishes& wishes);
// How a loft leaves its ends, where the user can turn and stretch that; the sizes of the last blend, the
// radius of a fillet, or how far a blend or a loft keeps the direction in which it leaves an edge.
std::vector<SizeHandle> sizeHandles(const SurfaceRecipe& recipe);
// Which of its numbers say how it goes on there from the faces beside it. Handle -1: at all edges.
std::vector<std::size_t> smoothnessAt(const SurfaceRecipe& recipe, int handle);
std::vector<std::size_t> smoothnessAt(const Piece& loft, int handle); // at its tips
SurfaceRecipe withHandleMoved(SurfaceRecipe recipe, int handle, const ZrGeVector3d& way);
SurfaceRecipe movedRecipe(SurfaceRecipe recipe, const ZrGeMatrix3d& matrix);

// How far it is extruded, turned (in degrees) or offset, the scale of a sweep, or the radius. The side stays.
void setMeasure(SurfaceRecipe& recipe, double measure);
// The taper, or the twist of a sweep.
void setAngle(SurfaceRecipe& recipe, double degrees);

void writeRecipe(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe);
SurfaceRecipe readRecipe(ZrDbDwgFiler& filer, bool hasCount); // of its numbers: older drawings lack it
void writeTrims(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe);
void readTrims(ZrDbDwgFiler& filer, SurfaceRecipe& recipe);
void writeEnds(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe); // of its trims
void readEnds(ZrDbDwgFiler& filer, SurfaceRecipe& recipe);
void writeChamfers(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe); // of its trims
void readChamfers(ZrDbDwgFiler& filer, SurfaceRecipe& recipe);
void writeTools(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe); // of its trims
void readTools(ZrDbDwgFiler& filer, SurfaceRecipe& recipe);
void writeEdgePlaces(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe); // of its sources
void readEdgePlaces(ZrDbDwgFiler& filer, SurfaceRecipe& recipe);
void writeEndPlaces(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe); // of its trims
void readEndPlaces(ZrDbDwgFiler& filer, SurfaceRecipe& recipe);
void writeSides(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe); // of its cutters
void readSides(ZrDbDwgFiler& filer, SurfaceRecipe& recipe);
// Of its sources, since the surface was made: programs of a time that kept them expect them. None has moved.
void writeMoves(ZrDbDwgFiler& filer, const SurfaceRecipe& recipe);
void readMoves(ZrDbDwgFiler& filer, SurfaceRecipe& recipe);

} // namespace zr
