// What is done with shapes.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "modeler/mesh_form.h"
#include "modeler/part_looks.h"
#include "runtime/status.h"

class ZrGeMatrix3d;
class ZrGePlane;

namespace zr
{

struct ShapeResult {
    Zorv::ErrorStatus status = Zorv::eOk;
    SharedShape shape; // null unless the status is eOk
};

enum class Combination { Unite, Intersect, Subtract };

struct Facets {
    struct Face {
        std::vector<ZrGePoint3d> points;
        std::vector<ZrGeVector3d> normals; // outward, one a point
        std::vector<int> triangles;        // three indices each, counter-clockwise from outside
    };
    std::vector<Face> faces; // in the order of the shape's tables
};

struct MassProperties {
    double volume = 0;
    double area = 0; // of all faces
    ZrGePoint3d centroid;
    double moments[3] = {};          // of inertia about the axes of the world, density 1
    double products[3] = {};         // XY, XZ, YZ
    double principalMoments[3] = {}; // about the centroid
    ZrGeVector3d principalAxes[3];
    double radii[3] = {}; // of gyration about the axes of the world
};

struct AreaProperties {
    double area = 0;
    double perimeter = 0; // holes, too
    ZrGePoint3d centroid;
    ZrGeVector3d normal;
    // Of inertia about lines through the centroid that run as X, Y and Z of the world do.
    double moments[3] = {};
    double products[3] = {}; // XY, XZ, YZ
};

struct RayHit {
    int face = 0;
    double distance = 0; // along the unit direction, never negative
    ZrGePoint3d point;
};

struct EdgeRadius {
    int edge;
    double radius;
};

struct EdgeOfShape {
    SharedShape shape;
    int edge = 0;
};

// How a surface goes on where it meets others.
enum class Smoothness { Touches, Tangent, Curved };

struct BlendEnd {
    std::vector<EdgeOfShape> edges; // that go on into each other without a corner
    Smoothness smoothness = Smoothness::Tangent;
    double bulge = 0.5; // how far it keeps the direction in which it leaves
};

// From the eye through a click.
struct Sight {
    ZrGePoint3d point;
    ZrGeVector3d direction; // 1 long, into the drawing
};

// What cutters part from the rest of a surface.
struct CutPart {
    enum Side : int { Unknown, Front = 1, Back = 2 }; // of a cutter's faces, or both
    Sight sight;                                      // through it
    std::vector<int> sides = {};                      // on which it begins, one a cutter
};

struct TrimmedSheet {
    ShapeResult left;
    CutPart part; // and where it was
};

struct SeenSheet {
    SharedShape shape;
    Sight sight;
    int side = CutPart::Unknown; // of the surface that it meets
};

struct FilletedSheets {
    SharedShape fillet;                // null: there is none
    SharedShape first, second;         // as far as it
    CutPart partOfFirst, partOfSecond; // that it joins
};

struct Extension {
    double length = 0;
    bool isStraight = false; // else it bends on as the surface does
    bool merges = false;     // into one surface
};

// How an area goes along a path, to whose beginning it was drawn or placed (seat.h).
struct SweepWishes {
    const ZrGePoint3d* stand = nullptr; // the place of it that lies on the path, anywhere; null: it is there
    bool aligns = true;                 // there it turns square to the path
    double scale = 1, twist = 0;        // at the path's end
    bool banks = false;                 // as the path bends in space
    double taper = 0;                   // its sides lean inwards
};

struct NetSize {
    int count, degree;
};

using Curves = std::vector<const ZrGeCurve3d*>; // the caller's

struct SweepPath {
    Curves curves;
};

// How a skin leads from section to section.
struct LoftWishes {
    enum Normals { Smooth, AtStart, AtEnd, AtEnds, AtAll, Draft }; // where it leaves them squarely
    static constexpr double squarely = 1.5707963267948966;

    bool isRuled = false;  // straight between them
    bool isClosed = false; // back to the first
    Normals normals = Smooth;
    // Of Draft: from the section's plane, where it spreads, towards the next one.
    double startAngle = squarely, endAngle = squarely;
    double startMagnitude = 1, endMagnitude = 1; // how far it keeps that direction
    Curves path = {};                            // that it goes along; none: the shortest way
    std::vector<Curves> guides = {};             // that it touches; each meets all sections
    // Beyond the first and the last section; smooth or ruled alone.
    std::optional<ZrGePoint3d> startTip = {}, endTip = {};
    // Where the first or the last section is an edge: how the skin goes on from the face there.
    BlendEnd start = {{}, Smoothness::Touches}, end = {{}, Smoothness::Touches};
};

struct ExchangedBody {
    SharedShape shape;
    DressedShape coloured{}; // copies of those of its parts that have a colour of their own
};

// What was read of a text that modelers exchange.
struct ExchangedBodies {
    enum Fault {
        None,
        OtherFormat, // it is no such text, or a later program wrote it
        Damaged,     // in `line`
        NoBody       // the one that begins in `line` can't exist, or nobody knows its faces
    };
    Fault fault = None;
    int line = 0;
    std::vector<ExchangedBody> bodies{}; // all, or after a fault none
    double unit = 1;                     // in millimetres; 1 is also written by those who don't know
};

using FaceCurves = std::vector<std::unique_ptr<ZrGeCurve3d>>;

class ShapeKernel
{
public:
    virtual ~ShapeKernel() = default;

    // Centred on the origin, along Z.
    virtual ShapeResult box(double length, double width, double height) = 0;
    virtual ShapeResult wedge(double length, double width, double height) = 0; // full height at -X, 0 at +X
    // A cylinder or cone, round or elliptic. The top's other radius is in proportion.
    virtual ShapeResult frustum(double height, double xRadius, double yRadius, double topXRadius) = 0;
    virtual ShapeResult sphere(double radius) = 0;
    virtual ShapeResult torus(double majorRadius, double minorRadius) = 0;
    virtual ShapeResult pyramid(double height, int sides, double radius, double topRadius) = 0;

    // A solid if the mesh is closed, else a surface.
    enum class MeshFaces { Flat, FlatAndJoined, Round };
    virtual ShapeResult ofMesh(const SharedMesh& mesh, MeshFaces faces) = 0;

    virtual ShapeResult transformed(const SharedShape& shape, const ZrGeMatrix3d& matrix) = 0;
    virtual ShapeResult stretched(const SharedShape& shape, const ZrGeMatrix3d& matrix) = 0; // by any matrix
    // Faces and edges within the gap of each other count as one.
    virtual ShapeResult combined(Combination how, const SharedShape& blank, const SharedShape& tool,
                                 double gap = 0) = 0;
    // Nothing may be left of the blank.
    virtual ShapeResult united(const std::vector<SharedShape>& shapes) = 0;
    virtual ShapeResult leftOf(const SharedShape& blank, const std::vector<SharedShape>& tools) = 0;

    // A flat area inside each closed loop of the curves, in any order; ends that meet within the gap, or the
    // tolerance of points, go together. Empty: nothing is closed. Whichever way round they run, they look to
    // the side of the front (facing).
    virtual std::vector<SharedShape> areas(const Curves& curves, double gap = 0,
                                           const ZrGeVector3d& front = ZrGeVector3d::kZAxis) = 0;
    virtual ShapeResult flatFace(const SharedShape& solid, int face) = 0; // as an area; bent ones are refused
    virtual ShapeResult faceOf(const SharedShape& shape, int face) = 0;   // as a surface, bent or not
    virtual Zorv::ErrorStatus areaProperties(const SharedShape& area, AreaProperties& properties) = 0;
    // Solids from areas, by a way that leads out of their plane, or about an axis that doesn't cross them.
    // Their sides lean inwards by the taper.
    virtual ShapeResult extruded(const SharedShape& area, const ZrGeVector3d& way, double taper = 0) = 0;
    virtual ShapeResult revolved(const SharedShape& area, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                                 double angle) = 0;
    virtual ShapeResult swept(const SharedShape& area, const SweepPath& path, const SweepWishes& wishes) = 0;
    virtual ShapeResult lofted(const std::vector<SharedShape>& areas, const LoftWishes& wishes) = 0;
    // Surfaces from lines that needn't be closed.
    virtual ShapeResult extrudedLine(const Curves& line, const ZrGeVector3d& way, double taper = 0) = 0;
    virtual ShapeResult revolvedLine(const Curves& line, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                                     double angle) = 0;
    virtual ShapeResult sweptLine(const Curves& line, const SweepPath& path, const SweepWishes& wishes) = 0;
    virtual ShapeResult loftedLines(const std::vector<Curves>& lines, const LoftWishes& wishes) = 0;
    // eStopped: it takes longer.
    virtual ShapeResult thickened(const SharedShape& sheet, double thickness, double mostSeconds = 1e9) = 0;
    virtual ShapeResult solidWithin(const std::vector<SharedShape>& sheets) = 0; // that meet all round
    virtual ShapeResult skin(const SharedShape& solid) = 0;
    virtual ShapeResult turnedOver(const SharedShape& sheet) = 0; // its front is its back then
    // Of each: from the side of the first one that it shares an edge with, also by way of others.
    virtual std::vector<bool> lookingAway(const std::vector<SharedShape>& sheets) = 0;
    virtual bool isBackOf(const SharedShape& sheet, const SharedShape& other) = 0; // that lies at its place
    // Surfaces that touch go together.
    virtual ShapeResult offset(const std::vector<SharedShape>& sheets, double distance,
                               double mostSeconds = 1e9) = 0;
    // The room that surfaces, areas and solids shut in, also where they reach beyond each other.
    virtual ShapeResult enclosed(const std::vector<SharedShape>& shapes) = 0;
    // Without the part on these sides of the cutters, or else in sight.
    virtual TrimmedSheet trimmed(const SharedShape& sheet, const std::vector<SharedShape>& cutters,
                                 const CutPart& part) = 0;
    // Closes the holes that have one of the edges, or all.
    virtual ShapeResult untrimmed(const SharedShape& sheet, const std::vector<int>& edges) = 0;
    // What is added beyond the edges, or one surface with all of it. Empty: it can't be done.
    virtual std::vector<SharedShape> extended(const SharedShape& sheet, const std::vector<int>& edges,
                                              const Extension& how) = 0;
    virtual FilletedSheets filleted(const SeenSheet& first, const SeenSheet& second, double radius) = 0;
    // Over a closed loop, and through the guides; edges with a loose end are left out. The bulge tells how
    // far it keeps the direction in which it leaves the faces beside.
    virtual ShapeResult patched(const std::vector<EdgeOfShape>& edges, Smoothness smoothness, double bulge,
                                const Curves& guides) = 0;
    virtual ShapeResult patchedLine(const Curves& line) = 0;
    virtual ShapeResult blended(const BlendEnd& from, const BlendEnd& to) = 0;
    // Each line of one direction meets all of the other.
    // Where it ends at one of the edges it goes on from the face there; their bulges don't matter.
    virtual ShapeResult net(const std::vector<Curves>& along, const std::vector<Curves>& across,
                            const std::vector<BlendEnd>& edges = {}) = 0;
    // eNoSuchShape: the curves part no face.
    virtual ShapeResult imprinted(const SharedShape& solid, const Curves& curves) = 0;
    // Of a flat area, which the curves part, the part round the place. Quicker, as nothing else is looked at.
    virtual ShapeResult partRound(const ZrGePoint3d& place, const SharedShape& area,
                                  const Curves& curves) = 0;
    // The part on the side to which the normal points. ePlaneMisses: all of it lies on one side.
    virtual ShapeResult cut(const SharedShape& shape, const ZrGePlane& plane) = 0;
    // The pieces between which the surface lies; one or none: it doesn't reach through.
    virtual std::vector<SharedShape> split(const SharedShape& shape, const SharedShape& sheet) = 0;
    // What the plane has in common with a solid, as an area.
    virtual ShapeResult section(const SharedShape& solid, const ZrGePlane& plane) = 0;

    // Edges and faces by their places in the tables. eNoSuchShape: there is no such result.
    virtual ShapeResult rounded(const SharedShape& solid, const std::vector<EdgeRadius>& edges) = 0;
    // These edges, then those that are rounded with them, as the faces beside them go on smoothly there.
    virtual std::vector<int> roundedWith(const SharedShape& solid, const std::vector<int>& edges) = 0;
    // From the middle of an edge into a face that it bounds; no direction: it doesn't.
    virtual Sight intoFace(const SharedShape& solid, int edge, int face) = 0;
    // Edges of the face: the first distance lies in it.
    virtual ShapeResult bevelled(const SharedShape& solid, const std::vector<int>& edges, int face,
                                 double inFace, double beside) = 0;
    virtual ShapeResult withFacesExtruded(const SharedShape& solid, const std::vector<int>& faces,
                                          double height,
                                          double taper) = 0; // flat ones, outwards
    virtual ShapeResult withFacesMoved(const SharedShape& solid, const std::vector<int>& faces,
                                       const ZrGeMatrix3d& matrix) = 0;
    // Straight ones: the flat faces beside them lean.
    virtual ShapeResult withEdgesMoved(const SharedShape& solid, const std::vector<int>& edges,
                                       const ZrGeMatrix3d& matrix) = 0;
    // With the straight edges there. Flat faces that can't stay so get a fold.
    virtual ShapeResult withCornersMoved(const SharedShape& solid, const std::vector<int>& corners,
                                         const ZrGeMatrix3d& matrix) = 0;
    virtual ShapeResult withFacesOffset(const SharedShape& solid, const std::vector<int>& faces,
                                        double distance) = 0;
    // About where the plane through the base, across the direction, cuts them.
    virtual ShapeResult withFacesLeaning(const SharedShape& solid, const std::vector<int>& faces,
                                         const ZrGePoint3d& base, const ZrGeVector3d& direction,
                                         double angle) = 0;
    virtual ShapeResult withoutFaces(const SharedShape& solid, const std::vector<int>& faces) = 0;
    virtual ShapeResult hollowed(const SharedShape& solid, const std::vector<int>& openFaces,
                                 double thickness) = 0;
    virtual ShapeResult cleaned(const SharedShape& solid) = 0; // without edges that part nothing
    virtual std::vector<SharedShape> pieces(const SharedShape& solid) = 0;

    // Curves on faces, by their places in the tables. Empty: there are none.
    // Along which one parameter of the surface stays as it is at the point, in the whole face. They go on
    // into the faces beside it that are named, where an edge crosses them squarely.
    virtual FaceCurves isolinesThrough(const SharedShape& shape, int face, const ZrGePoint3d& point,
                                       bool isUFixed, const std::vector<int>& onwards) = 0;
    virtual FaceCurves curveOnFace(const SharedShape& shape, int face,
                                   const std::vector<ZrGePoint3d>& points) = 0;
    // Where the plane meets a surface.
    virtual FaceCurves sectionLines(const SharedShape& sheet, const ZrGePlane& plane) = 0;
    virtual FaceCurves crossings(const SharedShape& sheet, const SharedShape& other) = 0; // where they meet
    // Where the curve meets the shape when it is moved along the direction, forwards and back.
    virtual FaceCurves projected(const SharedShape& shape, const Curves& curves,
                                 const ZrGeVector3d& direction) = 0;

    // Surfaces that a net of control points shapes, one for each face of the shape.
    virtual std::vector<SharedShape> splineFaces(const SharedShape& shape) = 0;
    virtual ShapeResult withNet(const SharedShape& face, const Form& net) = 0; // as far as its border
    // As near as it can be with so many control points. Its border stays, or the surface becomes whole.
    virtual ShapeResult rebuilt(const SharedShape& face, const NetSize& u, const NetSize& v,
                                bool keepsBorder) = 0;
    virtual std::optional<ZrGePoint2d> parametersAt(const SharedShape& face, const ZrGePoint3d& point) = 0;

    virtual Zorv::ErrorStatus massProperties(const SharedShape& shape, MassProperties& properties) = 0;
    // Nearest first.
    virtual std::vector<RayHit> rayHits(const SharedShape& shape, const ZrGePoint3d& start,
                                        const ZrGeVector3d& direction) = 0;
    virtual Facets facets(const SharedShape& shape,
                          double deviation) = 0; // empty: it can't be done. Any thread
    virtual std::vector<ShapeTables::Isoline> isolines(const SharedShape& shape, int perTurn) = 0;
    // Bodies as the text that other modelers read (.sat). Empty: it can't be done. Colours are written as in
    // the other text, which the program wrote that will read this one.
    virtual std::string asExchangeText(const std::vector<DressedShape>& bodies, double unit,
                                       std::string_view coloursAsIn) = 0;
    virtual ExchangedBodies ofExchangeText(std::string_view text) = 0;
    virtual bool isValid(const SharedShape& shape) = 0; // asks the kernel, which takes its time
};

// In a process of its own, which is started when somebody needs it. Null: it isn't installed.
ShapeKernel* shapeKernel();
void useShapeKernel(ShapeKernel& kernel); // by that process itself

} // namespace zr

// What the kernel's library exports, once.
extern "C" zr::ShapeKernel* zrNewShapeKernel();
