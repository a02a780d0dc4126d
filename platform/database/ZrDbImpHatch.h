// The data of a hatch, and what its makers do with its loops. The hatch must be open for writing.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "database/hatch_patterns.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/boxes.h"
#include "geometry/curves2d.h"

// A closed edge in the plane of its hatch: corners with bulges, or a chain of curves.
class ZrDbHatchLoop
{
public:
    using Curve = std::shared_ptr<const ZrGeCurve2d>; // never changed, so copies share it

    int type = 0; // bits of ZrDbHatch::HatchLoopType
    std::vector<ZrGePoint2d> points;
    std::vector<double> bulges; // none: all straight
    std::vector<Curve> curves;  // only without points
    ZrDbObjectIdArray sources;

    static ZrDbHatchLoop
    ofCurves(std::vector<std::unique_ptr<ZrGeCurve2d>> curves); // a polyline if it can be

    std::size_t count() const { return points.empty() ? curves.size() : points.size(); }
    double bulge(std::size_t i) const { return bulges.empty() ? 0 : bulges[i]; }
    Curve piece(std::size_t i) const; // null: it has no length
    ZrGePoint2d start() const { return points.empty() ? curves.front()->startPoint() : points.front(); }
    ZrGeBoundBlock2d box() const;
    double area() const; // never negative
    double length() const;
    std::vector<ZrGePoint2d> outline(double tolerance) const;
    bool isClosed() const;    // chains: each curve begins where the one before ends
    bool isOutline() const;   // of an area: no hole, and no text
    bool isRoundText() const; // a label leaves no hole in what it names, but is legible
    void transformBy(const ZrGeMatrix3d& inPlane);
};

class ZrDbImpHatch : public ZrDbImpEntity
{
public:
    using Status = Zorv::ErrorStatus;

    const ZrDbExtrusion* extrusion() const override { return &extruded; }
    void fields(zr::Fields& f) override;

    ZrGeMatrix3d toWorld() const; // from the plane
    ZrGePoint2d planePoint(const ZrGePoint3d& world) const;

    // Which loops are drawn, in turn; those of texts are cut out.
    struct Shown {
        const ZrDbHatchLoop* loop;
        bool cuts;
    };
    std::vector<Shown> shownLoops() const;
    // What a view needs in place of the room that is left for a text: another frame, or none where nobody
    // sees it.
    struct Room {
        const ZrDbHatchLoop* loop;
        std::vector<ZrGePoint2d> corners;

        bool operator==(const Room&) const = default;
    };
    std::vector<Room> otherRooms(const ZrGiContext& context) const;
    struct Region {
        const ZrDbHatchLoop* outer;
        std::vector<const ZrDbHatchLoop*> holes;
    };
    std::vector<Region> regions() const; // what is filled, when no loops cross each other
    struct Part {
        std::vector<ZrDbHatchLoop> loops;
        std::vector<ZrGePoint2d> seedPoints;
    };
    std::vector<Part> parts() const; // each picked area with all that lies in it
    void markLoopRoles();            // external, outermost and text islands, by what lies in what
    bool findLoopBoxAt(int index, ZrGePoint2d& min, ZrGePoint2d& max) const;
    bool getGeomExtents2d(ZrGePoint2d& min, ZrGePoint2d& max) const; // false: it has no loops
    Status checkLoopsGeometry() const;                               // eNotApplicable: one is open
    struct Size {
        double area, perimeter; // round holes, too
    };
    Size filledSize() const; // also below texts
    // Of the same area: what an odd number of them surrounds. Chords leave each by that share of its size.
    std::vector<std::vector<ZrGePoint2d>> filledOutlines(double share) const;
    double area() const { return filledSize().area; }
    bool hasArea() const; // which is told sooner than how large it is

    Status insertLoopAt(int index, ZrDbHatchLoop loop);
    // The curves of several entities, which may be in no drawing, joined into loops across gaps up to that
    // width.
    Status appendLoop2(const ZrArray<const ZrDbEntity*>& entities, int type, bool associative = false,
                       double gap = 0);
    // From the objects that it follows; eKeyNotFound: they are gone. Annotations among them count as they are
    // at the scale, if one is given.
    Status updateHatchBoundary(ZrDbObjectId scale = {});
    bool hasAnnotativeBoundary() const;

    // Lines, dots and dashes.
    void setHatchPattern(const pd_pat& pattern, double orientation);
    double estimateNumHatchLines() const;
    bool isTooDense() const; // to be drawn line by line: HPMAXLINES
    // take(from, to) until it answers false; within the box alone, if one is given.
    void forEachLine(const std::function<bool(ZrGePoint2d, ZrGePoint2d)>& take,
                     const ZrGeBoundBlock2d* within = nullptr) const;
    ZrGePoint2d middle() const; // of what it fills, and inside of it

    std::vector<ZrDbHatchLoop> loops;
    std::vector<ZrGePoint2d> seedPoints;
    ZrDbExtrusion extruded;
    double elevation = 0;

    int patternType = 1;
    ZrString patternName{L"SOLID"};
    double patternScale = 1, patternAngle = 0;
    bool isDouble = false, isSolid = true, isAssociative = false;
    int style = 0;
    ZrGePoint2d origin;
    ZrDbHatchLines lines;
    ZrCmColor background{ZrCmEntityColor(ZrCm::kNone)};
    bool hasBorder = false; // in its own color, as polygons of maps have one round a fill in another

    struct Gradient {
        bool isUsed = false;
        ZrString name{L"LINEAR"};
        double angle = 0;
        float shift = 0, tint = 1;
        bool isOneColor = false;
        ZrCmColor colors[2]{ZrCmEntityColor(0, 0, 255), ZrCmEntityColor(255, 255, 153)};
    } gradient;
};

class ZrDbHatch;
class ZrDbPolyline;

namespace zr
{
// Where it ends, also round its holes. Curves that no polyline has are nearly so, by the deviation.
std::vector<std::unique_ptr<ZrDbPolyline>> outlinesOf(const ZrDbHatch& hatch, double deviation);

// Round what is written there, four; none for anything else.
ZrArray<ZrGePoint3d> cornersOfText(const ZrDbEntity& entity);

inline constexpr const wchar_t* gradientNames[] = {L"LINEAR",       L"CYLINDER",         L"INVCYLINDER",
                                                   L"SPHERICAL",    L"HEMISPHERICAL",    L"CURVED",
                                                   L"INVSPHERICAL", L"INVHEMISPHERICAL", L"INVCURVED"};

// Closed loops out of curves in any order. eNotApplicable: some stay open, or they aren't parallel to the
// plane.
Zorv::ErrorStatus joinIntoLoops(const ZrArray<const ZrDbEntity*>& entities, const ZrGeVector3d& normal,
                                std::vector<ZrDbHatchLoop>& loops, double gap = 0);
} // namespace zr
