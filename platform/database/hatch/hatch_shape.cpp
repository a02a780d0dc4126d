// Hatches as entities: how they are drawn, moved, gripped and taken apart.
#include <algorithm>
#include <cmath>
#include <numbers>
#include <span>

#include "database/curves/snap_points.h"
#include "database/editor_hooks.h"
#include "database/entity/common_answers.h"
#include "database/entity/setters.h"
#include "database/hatch/drawn_loops.h"
#include "database/hatch/filled_area.h"
#include "database/hatch/strips.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbText.h"
#include "geometry/plane.h"
#include "gi/ZrGiContext.h"
#include "gi/ZrGiWorldDraw.h"

using Status = Zorv::ErrorStatus;

// Hands out data that can be changed even for a const hatch, so const methods have to keep from
// writing through it themselves.
static ZrDbImpHatch& data(const ZrDbHatch* hatch)
{
    return static_cast<ZrDbImpHatch&>(*hatch->imp());
}

static ZrGePoint3d raised(ZrGePoint2d point)
{
    return {point.x, point.y, 0};
}

// Drawing, in the coordinates of the plane

namespace
{

// Hands its loops to a context that fills areas itself.
void fill(ZrGiWorldDraw& draw, const ZrDbImpHatch& hatch, const ZrGiFill& with)
{
    ZrGiSubEntityTraits& traits = draw.subEntityTraits();
    const unsigned before = traits.drawFlags();
    traits.setFill(&with);
    const zr::DrawnLoops loops(hatch);
    for (const ZrDbImpHatch::Shown& shown : loops.all()) {
        // The array for the context holds bare pointers. This vector keeps their curves alive
        // until edge has returned.
        std::vector<ZrDbHatchLoop::Curve> pieces;
        ZrArray<const ZrGeCurve2d*> edge;
        for (std::size_t i = 0; i < shown.loop->count(); ++i)
            if (ZrDbHatchLoop::Curve piece = shown.loop->piece(i)) {
                edge.append(piece.get());
                pieces.push_back(std::move(piece));
            }
        // Set anew for each loop from the flags found at the start, so the mark of a text doesn't
        // stay on for the loop after it.
        traits.setDrawFlags(shown.cuts ? before | ZrGiDrawFlag::TextBoundary : before);
        draw.geometry().edge(edge);
    }
    traits.setDrawFlags(before);
    // The traits hold a pointer to a fill that belongs to the caller, so it is taken back before
    // that one can end.
    traits.setFill(nullptr);
}

// For contexts that don't: the area as faces with holes.
void drawFaces(ZrGiWorldDraw& draw, const ZrDbImpHatch& hatch, ZrGiGradientFill* gradient = nullptr)
{
    std::vector<ZrGePoint3d> points;
    std::vector<int> faces;
    const auto add = [&](std::span<const ZrGePoint2d> outline, bool isHole) {
        const int count = static_cast<int>(outline.size());
        // The list holds the number of corners and then their places among the points, with a
        // negative number for a hole. A square with a triangle cut out gives 4, 0, 1, 2, 3, -3, 4,
        // 5, 6. A hole has to follow its outer face.
        faces.push_back(isHole ? -count : count);
        for (const ZrGePoint2d point : outline) {
            faces.push_back(static_cast<int>(points.size()));
            points.push_back(raised(point));
        }
    };
    const double allowed = draw.deviation(kDeviationOfBoundaries, hatch.toWorld() * ZrGePoint3d());
    const zr::DrawnLoops drawn(hatch);
    // Faces with holes can only tell of loops that lie apart or within each other. Where edges
    // meet, the area is split into strips without holes instead. The added loops of DrawnLoops
    // take part in that test, so overlapping texts lead here too.
    if (const auto& shown = drawn.all(); FilledArea(shown).findMeetings()) {
        std::vector<zr::CrossingLoop> loops;
        for (const auto& [loop, cuts] : shown)
            loops.push_back({loop->outline(allowed), cuts});
        for (const zr::Strip& strip : zr::stripsBetween(loops))
            add(strip, false);
    } else {
        for (const auto& [outer, holes] : hatch.regions()) {
            add(outer->outline(allowed), false);
            for (const ZrDbHatchLoop* const hole : holes)
                add(hole->outline(allowed), true);
        }
    }
    if (faces.empty())
        return;
    if (gradient) {
        // The gradient needs the corners of the whole area for its range, so it is set only once
        // the points are complete.
        for (const ZrGePoint3d& point : points)
            gradient->range.emplace_back(point.x, point.y);
        draw.subEntityTraits().setFill(gradient);
    }
    draw.subEntityTraits().setFillType(kFilled);
    draw.geometry().shell(static_cast<unsigned>(points.size()), points.data(),
                          static_cast<unsigned>(faces.size()), faces.data());
    // The gradient lives in the caller, so the traits must not keep its address.
    if (gradient)
        draw.subEntityTraits().setFill(nullptr);
}

void drawArea(ZrGiWorldDraw& draw, const ZrDbImpHatch& hatch)
{
    if (draw.context() && draw.context()->supportsFillTrait())
        fill(draw, hatch, ZrGiFill());
    else
        drawFaces(draw, hatch);
}

void drawGradient(ZrGiWorldDraw& draw, const ZrDbImpHatch& hatch)
{
    const ZrDbImpHatch::Gradient& gradient = hatch.gradient;
    ZrGiGradientFill colours;
    // Types count from 1: the third name gives 3. A name that isn't in the list leaves the type as
    // ZrGiGradientFill sets it up.
    for (int i = 0; i < static_cast<int>(std::size(zr::gradientNames)); ++i)
        if (gradient.name == zr::gradientNames[i])
            colours.type = i + 1;
    colours.angle = gradient.angle;
    colours.shift = gradient.shift;
    for (const ZrCmColor& color : gradient.colors)
        colours.colors.push_back(color.entityColor());
    if (draw.context() && draw.context()->supportsFillTrait()) {
        fill(draw, hatch, colours);
        return;
    }
    // Set before the faces, as the colour for a context that makes nothing of the gradient.
    draw.subEntityTraits().setTrueColor(gradient.colors[0].entityColor());
    drawFaces(draw, hatch, &colours);
}

// Dashes are those of the pattern, whatever linetype the hatch has.
void drawPattern(ZrGiWorldDraw& draw, const ZrDbImpHatch& hatch, const ZrDbDatabase* drawing)
{
    if (draw.context() && draw.context()->supportsFillTrait()) {
        ZrGiHatchPattern pattern;
        pattern.lines = hatch.lines;
        fill(draw, hatch, pattern);
        return;
    }
    constexpr double most = 2e6; // more than anybody could tell apart on paper
    // Asked before any line is worked out. Above the limit the pattern is left out altogether, not
    // thinned.
    if (hatch.estimateNumHatchLines() > most)
        return;
    if (drawing)
        draw.subEntityTraits().setLineType(drawing->continuousLinetype());
    const ZrGeVector3d up = ZrGeVector3d::kZAxis;
    hatch.forEachLine([&](ZrGePoint2d from, ZrGePoint2d to) {
        const ZrGePoint3d ends[] = {raised(from), raised(to)};
        // False ends the walk through the lines: when polyline returns true, or when the
        // regeneration is broken off.
        return !draw.geometry().polyline(2, ends, &up) && !draw.regenAbort();
    });
}

// The drawing that the entity lies in decides, or the working one while it lies in none. Without
// either, areas are filled.
bool fillsAreas(const ZrDbEntity* entity) // FILLMODE
{
    const ZrDbDatabase* const own = entity->database();
    const ZrDbDatabase* const drawing = own ? own : zrdbHostApplicationServices()->workingDatabase();
    return !drawing || drawing->fillmode();
}

} // namespace

ZrArray<ZrGePoint3d> zr::cornersOfText(const ZrDbEntity& entity)
{
    ZrArray<ZrGePoint3d> corners;
    // Holds the text made for a dimension or a leader until its corners are taken; paragraphs
    // below points into it.
    std::unique_ptr<ZrDbMText> part;
    if (const auto* const dimension = ZrDbDimension::cast(&entity);
        dimension && !dimension->isDynamicDimension())
        part = dimension->textObject();
    else if (const auto* const note = ZrDbMLeader::cast(&entity))
        part = note->mtext();
    if (const auto* const text = ZrDbText::cast(&entity))
        text->getBoundingPoints(corners);
    else if (const ZrDbMText* const paragraphs = part ? part.get() : ZrDbMText::cast(&entity))
        paragraphs->getBoundingPoints(corners);
    else if (const auto* const tolerance = ZrDbFcf::cast(&entity))
        tolerance->getBoundingPoints(corners);
    constexpr int ofFrame = 4;
    // Callers take the corners for a frame, so any other number counts as no text at all.
    return corners.length() == ofFrame ? corners : ZrArray<ZrGePoint3d>();
}

// Round the text of one of its annotations as the view shows that. None: it lies there.
static std::vector<ZrGePoint2d> frameSeen(const ZrDbHatchLoop& loop, const ZrDbImpHatch& hatch,
                                          const ZrGiContext& context)
{
    std::vector<ZrGePoint2d> corners;
    // The first source that the view shows in its own way decides; the rest aren't looked at.
    for (const ZrDbObjectId id : loop.sources) {
        const std::shared_ptr<const ZrDbEntity> seen = context.annotationSeen(id);
        if (!seen)
            continue;
        if (const auto* const symbol = ZrDbBlockReference::cast(seen.get())) { // its texts go along with it
            const ZrDbObjectPointer<ZrDbBlockReference> own(id);
            // Takes a corner from where the symbol lies back into its block, and from there to
            // where the view shows it. If the view shows it twice as large about its insertion
            // point, the frame grows about that point likewise.
            const ZrGeMatrix3d way = symbol->blockTransform() * own->blockTransform().inverse();
            for (const ZrGePoint2d corner : loop.points)
                corners.push_back(hatch.planePoint(way * (hatch.toWorld() * raised(corner))));
        } else {
            for (const ZrGePoint3d& corner : zr::cornersOfText(*seen))
                corners.push_back(hatch.planePoint(corner));
        }
        break;
    }
    // Empty for two reasons: no source was seen, which leaves no corners to begin with, or the
    // frame is the one that the loop has already.
    return corners == loop.points ? std::vector<ZrGePoint2d>() : corners;
}

// Gives the text loops that this view shows otherwise than they are stored. A room without corners
// means that none of its texts is seen there, so its loop is to go; one with corners takes the
// loop's place.
std::vector<ZrDbImpHatch::Room> ZrDbImpHatch::otherRooms(const ZrGiContext& context) const
{
    std::vector<Room> rooms;
    for (const ZrDbHatchLoop& loop : loops) {
        if (!loop.isRoundText() || loop.sources.isEmpty())
            continue;
        ZrGePoint2d min, max;
        loop.box().getMinMaxPoints(min, max);
        const ZrGePoint3d middle = toWorld() * raised(min + (max - min) / 2);
        // One text that shows is enough to keep the loop.
        if (std::ranges::none_of(loop.sources, [&](ZrDbObjectId id) {
                return context.showsText(middle, extruded.normal(), id);
            }))
            rooms.push_back({&loop, {}});
        else if (std::vector<ZrGePoint2d> frame = frameSeen(loop, *this, context); !frame.empty())
            rooms.push_back({&loop, std::move(frame)});
    }
    // If all loops were to go, nothing would be left to fill, so the hatch is then drawn as it is
    // stored.
    const bool areAllThatIsFilled =
        rooms.size() == loops.size() &&
        std::ranges::all_of(rooms, [](const Room& each) { return each.corners.empty(); });
    return areAllThatIsFilled ? std::vector<Room>() : rooms;
}

static std::unique_ptr<ZrDbHatch> copyWith(const std::vector<ZrDbImpHatch::Room>& rooms,
                                           const ZrDbHatch& hatch)
{
    std::unique_ptr<ZrDbHatch> copy(ZrDbHatch::cast(hatch.clone()));
    std::vector<ZrDbHatchLoop>& loops = data(copy.get()).loops;
    loops.clear();
    for (const ZrDbHatchLoop& loop : data(&hatch).loops) {
        // Rooms are found by the address of their loop, so they must come from this very hatch,
        // not from its copy.
        const auto room = std::ranges::find(rooms, &loop, &ZrDbImpHatch::Room::loop);
        if (room == rooms.end()) {
            loops.push_back(loop);
        } else if (!room->corners.empty()) {
            // Leaving the sources empty also ends the recursion in subWorldDraw: otherRooms passes
            // over such a loop, and the loops copied whole had no room the first time either.
            ZrDbHatchLoop& seen = loops.emplace_back(); // without its text: that asks for no other one
            seen.type = loop.type;
            seen.points = room->corners;
        }
    }
    return copy;
}

std::vector<std::unique_ptr<ZrDbPolyline>> zr::outlinesOf(const ZrDbHatch& hatch, double deviation)
{
    std::vector<std::unique_ptr<ZrDbPolyline>> outlines;
    for (const ZrDbHatchLoop& loop : hatch.impHatch()->loops) {
        const bool isPolyline = !loop.points.empty();
        // A loop of points keeps its corners and bulges as they are. The deviation matters only
        // for loops of curves, which become straight pieces with a bulge of 0.
        const std::vector<ZrGePoint2d> corners = isPolyline ? loop.points : loop.outline(deviation);
        ZrDbPolyline& outline = *outlines.emplace_back(std::make_unique<ZrDbPolyline>());
        for (std::size_t i = 0; i < corners.size(); ++i)
            outline.addVertexAt(static_cast<unsigned>(i), corners[i], isPolyline ? loop.bulge(i) : 0);
        outline.setClosed(true);
        outline.setNormal(hatch.normal());
        outline.setElevation(hatch.elevation());
    }
    return outlines;
}

static void drawBorder(ZrGiWorldDraw& draw, const ZrDbHatch& hatch)
{
    const double allowed =
        draw.deviation(kDeviationOfBoundaries, hatch.impHatch()->toWorld() * ZrGePoint3d());
    for (const auto& outline : zr::outlinesOf(hatch, allowed))
        draw.geometry().pline(*outline);
}

bool ZrDbHatch::subWorldDraw(ZrGiWorldDraw* draw)
{
    const ZrDbImpHatch& hatch = data(this);
    // With filling switched off the border is still drawn, if there is one.
    if (hatch.loops.empty() || !fillsAreas(this)) {
        if (hatch.hasBorder)
            drawBorder(*draw, *this);
        return true;
    }
    if (draw->context())
        if (const auto rooms = hatch.otherRooms(*draw->context()); !rooms.empty())
            return copyWith(rooms, *this)->subWorldDraw(draw);
    ZrGiSubEntityTraits& traits = draw->subEntityTraits();
    const ZrCmEntityColor own = traits.trueColor();
    // From here to the pop, coordinates are those of the plane. The border comes after the pop
    // because its polylines bring along their own normal and elevation.
    draw->geometry().pushModelTransform(hatch.toWorld());
    if (isGradient())
        drawGradient(*draw, hatch);
    else if (isSolidFill())
        drawArea(*draw, hatch);
    else {
        // The background goes first, and marked to lie behind. Flags and colour are then put back,
        // so that the lines get those of the hatch.
        if (!hatch.background.isNone()) {
            const unsigned flags = traits.drawFlags();
            traits.setTrueColor(hatch.background.entityColor());
            traits.setDrawFlags(flags | ZrGiDrawFlag::BehindOthers);
            drawArea(*draw, hatch);
            traits.setDrawFlags(flags);
            traits.setTrueColor(own);
        }
        drawPattern(*draw, hatch, database());
    }
    draw->geometry().popModelTransform();
    if (hatch.hasBorder) {
        // A gradient has left its first colour in the traits.
        traits.setTrueColor(own);
        drawBorder(*draw, *this);
    }
    return true;
}

// Where it is

Status ZrDbHatch::subGetGeomExtents(ZrDbExtents& extents) const
{
    const ZrGeMatrix3d toWorld = data(this).toWorld();
    extents = {};
    // With this normal the plane is only raised, so two corners of the flat box are enough.
    if (normal() == ZrGeVector3d::kZAxis) {
        ZrGePoint2d min, max;
        if (!data(this).getGeomExtents2d(min, max))
            return Zorv::eNoExtents;
        extents.grow(toWorld * raised(min));
        extents.grow(toWorld * raised(max));
        return Zorv::eOk;
    }
    for (const ZrDbHatchLoop& loop : data(this).loops)
        for (std::size_t i = 0; i < loop.count(); ++i)
            if (const ZrDbHatchLoop::Curve piece = loop.piece(i)) {
                // In a tilted plane the box of a flat box would come out too large, so the curves
                // are tilted one by one and measured there.
                const std::unique_ptr<ZrGeCurve3d> tilted(piece->inSpace().transformedCopy(toWorld));
                const ZrGeBoundBlock3d box = tilted->orthoBoundBlock();
                extents.grow(ZrDbExtents(box.minPoint(), box.maxPoint()));
            }
    return numLoops() ? Zorv::eOk : Zorv::eNoExtents;
}

void ZrDbHatch::subGetEcs(ZrGeMatrix3d& matrix) const
{
    matrix = ZrGeMatrix3d::planeToWorld(normal());
}

Status ZrDbHatch::subGetPlane(ZrGePlane& plane, ZrDb::Planarity& planarity) const
{
    // The elevation is measured along the normal: 5 with a normal of Z gives a plane through (0,
    // 0, 5).
    return zr::answerPlane(ZrGePlane(ZrGePoint3d() + normal() * elevation(), normal()), plane, planarity);
}

Status ZrDbHatch::subGetEdges(bool, std::vector<std::unique_ptr<ZrGeCurve3d>>& edges) const
{
    const ZrGeMatrix3d toWorld = data(this).toWorld();
    // Edges are added behind those already in the list, as new curves that the list owns.
    for (const ZrDbHatchLoop& loop : data(this).loops)
        for (std::size_t i = 0; i < loop.count(); ++i)
            if (const ZrDbHatchLoop::Curve piece = loop.piece(i))
                edges.emplace_back(piece->inSpace().transformedCopy(toWorld));
    return Zorv::eOk;
}

// Changes

namespace
{

double areaScale(const ZrGeMatrix3d& inPlane) // negative: it mirrors
{
    // Twice as large gives 4, a mirror image of the same size -1.
    return inPlane(0, 0) * inPlane(1, 1) - inPlane(0, 1) * inPlane(1, 0);
}

// Nothing but its angle says how a pattern lies when it is read again, for another scale or another hatch.
// Lines of one direction are their own mirror image across that direction, so the angle can tell of it.
void letAngleTellOfMirroring(ZrDbImpHatch& hatch)
{
    constexpr double tolerance = 1e-6;
    if (hatch.lines.empty())
        return;
    const ZrGiHatchPattern::Line& first = hatch.lines.front();
    // Goes on only if all lines have one direction and place their next line on the left. At angle
    // 0 an offset of (0, 1) gives 1 and passes; (0, -1) gives -1, and the pattern stays as it is.
    for (const ZrGiHatchPattern::Line& line : hatch.lines) {
        const bool isMirrored = // files place each next line on the left
            std::cos(line.angle) * line.offsetY - std::sin(line.angle) * line.offsetX <= 0;
        if (isMirrored || std::fabs(std::sin(line.angle - first.angle)) > tolerance)
            return;
    }
    const ZrGeVector2d fromOrigin = ZrGePoint2d(first.baseX, first.baseY) - hatch.origin;
    const double aside = std::cos(first.angle) * fromOrigin.y - std::sin(first.angle) * fromOrigin.x;
    // A single line through the origin, repeated to both sides, is the same after half a turn, so
    // the half turn is left out for it.
    const bool looksSameTurnedRound =
        hatch.lines.size() == 1 && std::fabs(aside) < tolerance * std::hypot(first.offsetX, first.offsetY);
    // Mirrors the angle of the pattern at the direction of its lines: lines at 30 degrees in a
    // pattern at 10 give 50, and 230 with the half turn.
    hatch.patternAngle = 2 * first.angle - hatch.patternAngle + (looksSameTurnedRound ? 0 : std::numbers::pi);
    for (ZrGiHatchPattern::Line& line : hatch.lines) {
        // The lines cover the same places, counted the other way. The mirroring that follows in
        // transformPattern then brings the next line back to the left.
        line.offsetX = -line.offsetX;
        line.offsetY = -line.offsetY;
    }
}

void transformPattern(ZrDbImpHatch& hatch, const ZrGeMatrix3d& matrix)
{
    // Has to come before the lines are moved, since it prepares them for the mirroring that they
    // are about to go through.
    if (areaScale(matrix) < 0)
        letAngleTellOfMirroring(hatch);
    const auto moved = [&](ZrGePoint2d point) {
        const ZrGePoint3d made = matrix * raised(point);
        return ZrGePoint2d(made.x, made.y);
    };
    const auto turned = [&](double x, double y) {
        // A vector, not a point, so a shift in the matrix leaves directions and offsets alone.
        const ZrGeVector3d made = matrix * ZrGeVector3d(x, y, 0);
        return ZrGeVector2d(made.x, made.y);
    };
    const auto angleOf = [](ZrGeVector2d v) { return std::atan2(v.y, v.x); };
    for (ZrGiHatchPattern::Line& line : hatch.lines) {
        const ZrGeVector2d along = turned(std::cos(line.angle), std::sin(line.angle)),
                           offset = turned(line.offsetX, line.offsetY);
        const ZrGePoint2d base = moved({line.baseX, line.baseY});
        line = {angleOf(along), base.x, base.y, offset.x, offset.y, std::move(line.dashes)};
        for (double& dash : line.dashes)
            dash *= along.length();
    }
    hatch.origin = moved(hatch.origin);
    for (ZrGePoint2d& seed : hatch.seedPoints)
        seed = moved(seed);
    // Angles go through the matrix as directions, so they turn and mirror with it, and come back
    // between -pi and pi.
    for (double* const angle : {&hatch.patternAngle, &hatch.gradient.angle})
        *angle = angleOf(turned(std::cos(*angle), std::sin(*angle)));
    // The root of the area scale: 3 in both directions gives 3, while 2 by 8 gives 4, the mean of
    // the two.
    hatch.patternScale *= std::sqrt(std::fabs(areaScale(matrix)));
}

// It may have left its boundary behind, or be back.
void tellThatItMoves(const ZrDbHatch& hatch)
{
    if (const auto tell = zrdbEditorHooks().hatchBoundaryChanged;
        tell && hatch.associative() && hatch.database())
        tell(hatch.objectId(), hatch.objectId());
}

} // namespace

Status ZrDbHatch::subTransformBy(const ZrGeMatrix3d& matrix)
{
    ZrDbImpHatch& hatch = data(this);
    // Taken while normal and elevation are still the old ones, as it leads out of the old plane.
    const ZrGeMatrix3d toNewPlace = matrix * hatch.toWorld();
    bool isMirrored = false;
    // Without a usable normal it stops here, before loops and pattern are touched. After this line
    // normal() is the new one.
    if (!hatch.extruded.transformBy(matrix, isMirrored))
        return Zorv::eSingular;
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal()) * toNewPlace;
    // The height at which the old origin arrives in the new plane. A move by (1, 2, 5) along a
    // normal of Z raises the elevation by 5, and inPlane keeps only the shift by (1, 2), so that
    // loops stay flat.
    hatch.elevation = (toPlane * ZrGePoint3d()).z;
    const ZrGeMatrix3d inPlane = ZrGeMatrix3d::translation({0, 0, -hatch.elevation}) * toPlane;
    for (ZrDbHatchLoop& loop : hatch.loops)
        loop.transformBy(inPlane);
    transformPattern(hatch, inPlane);
    tellThatItMoves(*this);
    return Zorv::eOk;
}

Status ZrDbHatch::subExplode(ZrArray<void*>& pieces) const
{
    const ZrDbImpHatch& hatch = data(this);
    // Refused before anything is made, so pieces stays as it was; the same goes for a pattern that
    // is too dense.
    if (hatch.isSolid || hatch.gradient.isUsed)
        return Zorv::eNotApplicable;
    if (hatch.isTooDense())
        return Zorv::eHatchTooDense;
    const ZrDbDatabase* const drawing = layerId().database(); // also of what isn't in one yet
    const ZrGeMatrix3d toWorld = hatch.toWorld();
    hatch.forEachLine([&](ZrGePoint2d from, ZrGePoint2d to) {
        ZrDbEntity* piece = nullptr;
        // Dots of the pattern come as lines without length and become points.
        if (from.isEqualTo(to))
            piece = new ZrDbPoint(toWorld * raised(from));
        else {
            auto* const line = new ZrDbLine(toWorld * raised(from), toWorld * raised(to));
            line->setNormal(normal());
            piece = line;
        }
        // Brings the linetype of the hatch along with the rest, so the continuous one has to be
        // set after it.
        piece->setPropertiesFrom(this);
        if (drawing)
            piece->setLinetype(
                drawing->continuousLinetype()); // dashes are those of the pattern, as they were drawn
        // Handed over as a bare pointer: whoever asked for the pieces owns them.
        pieces.append(piece);
        return true;
    });
    return Zorv::eOk;
}

// Grips: the middle, and the corners of loops that follow nothing.

Status ZrDbHatch::subGetGripPoints(ZrArray<ZrGePoint3d>& points, ZrArray<int>&, ZrArray<int>&) const
{
    const ZrDbImpHatch& hatch = data(this);
    if (hatch.loops.empty())
        return Zorv::eOk;
    const ZrGeMatrix3d toWorld = hatch.toWorld();
    // The middle comes first, so its index is 0; subMoveGripPointsAt relies on that.
    points.append(toWorld * raised(hatch.middle()));
    for (const ZrDbHatchLoop& loop : hatch.loops)
        for (const ZrGePoint2d corner : loop.points)
            if (!hatch.isAssociative)
                points.append(toWorld * raised(corner));
    return Zorv::eOk;
}

Status ZrDbHatch::subMoveGripPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    // The middle takes the whole hatch along, whatever other grips were chosen with it.
    if (indices.contains(0))
        return subTransformBy(ZrGeMatrix3d::translation(offset));
    // What the offset has along the normal is dropped below, so corners stay in the plane.
    const ZrGeVector3d inPlane = ZrGeMatrix3d::worldToPlane(normal()) * offset;
    // Counts as subGetGripPoints listed them, with corners from 1 on: in two loops of four, 6 is
    // the second corner of the second. The count has to go on for corners that weren't chosen,
    // too.
    int index = 1;
    for (ZrDbHatchLoop& loop : data(this).loops)
        for (ZrGePoint2d& corner : loop.points)
            if (indices.contains(index++))
                corner += ZrGeVector2d(inPlane.x, inPlane.y);
    return Zorv::eOk;
}

// Corners. A loop of curves goes along as a whole: circles and ellipses with their middle, others with all of
// their curves.
static std::vector<ZrGePoint2d> stretchPointsOf(const ZrDbHatchLoop& loop)
{
    // Three methods number these points on their own, so their order and count here must depend on
    // the loop alone.
    if (!loop.points.empty())
        return {loop.points.begin(), loop.points.end()};
    std::vector<ZrGePoint2d> points;
    for (std::size_t i = 0; i < loop.count(); ++i) {
        const ZrDbHatchLoop::Curve piece = loop.piece(i);
        if (!piece)
            continue;
        // A circle or an ellipse that closes is the whole loop, so its middle stands for
        // everything. Closed splines go on to the points below.
        if (piece->isClosed() && !dynamic_cast<const ZrGeNurbCurve2d*>(piece.get())) {
            ZrGePoint2d min, max;
            loop.box().getMinMaxPoints(min, max);
            return {min + (max - min) / 2};
        }
        const ZrGeInterval range = piece->interval();
        // The end is left out, as the next curve starts there. A range from 0 to 8 gives points at
        // 0, 2, 4 and 6.
        for (const double share : {0., 0.25, 0.5, 0.75})
            points.push_back(piece->evalPoint(range.lowerBound() + share * range.length()));
    }
    return points;
}

Status ZrDbHatch::subGetStretchPoints(ZrArray<ZrGePoint3d>& points) const
{
    const ZrGeMatrix3d toWorld = data(this).toWorld();
    for (const ZrDbHatchLoop& loop : data(this).loops)
        for (const ZrGePoint2d each : stretchPointsOf(loop))
            points.append(toWorld * raised(each));
    return Zorv::eOk;
}

// Islands of a hatch that follows its boundary come along or stay, as that does; so do texts across its
// edges.
static bool areOutlinesAmong(const ZrArray<int>& indices, const ZrDbImpHatch& hatch)
{
    int index = 0;
    for (const ZrDbHatchLoop& loop : hatch.loops) {
        const bool counts = !hatch.isAssociative || loop.isOutline();
        for (std::size_t i = 0, count = stretchPointsOf(loop).size(); i < count; ++i)
            if (!indices.contains(index++) && counts)
                return false;
    }
    return true;
}

Status ZrDbHatch::subMoveStretchPointsAt(const ZrArray<int>& indices, const ZrGeVector3d& offset)
{
    ZrDbImpHatch& hatch = data(this);
    // If all points that matter were chosen, pattern, origin and elevation go along, which moving
    // the loops alone wouldn't do.
    if (areOutlinesAmong(indices, hatch))
        return subTransformBy(ZrGeMatrix3d::translation(offset));
    if (hatch.isAssociative && database()) // it goes as its boundary does, or stays with it
        return Zorv::eOk;
    const ZrGeVector3d inPlane = ZrGeMatrix3d::worldToPlane(normal()) * offset;
    // The one count runs through corners and curve loops alike, in the order of
    // subGetStretchPoints.
    int index = 0;
    for (ZrDbHatchLoop& loop : hatch.loops) {
        for (ZrGePoint2d& corner : loop.points)
            if (indices.contains(index++))
                corner += ZrGeVector2d(inPlane.x, inPlane.y);
        // False for a loop of points, whose corners have been moved above. Its count is then 0, so
        // the index doesn't run over them twice.
        bool isWhole = loop.points.empty();
        // Joined by &=, not by &&, which would stop counting at the first point that wasn't chosen
        // and shift the numbers of the loops behind.
        for (std::size_t i = 0, count = isWhole ? stretchPointsOf(loop).size() : 0; i < count; ++i)
            isWhole &= indices.contains(index++);
        if (isWhole)
            loop.transformBy(ZrGeMatrix3d::translation({inPlane.x, inPlane.y, 0}));
    }
    return Zorv::eOk;
}

Status ZrDbHatch::subGetOsnapPoints(int mode, long long, const ZrGePoint3d& pick, const ZrGePoint3d& last,
                                    const ZrGeMatrix3d&, ZrArray<ZrGePoint3d>& points, ZrArray<int>&,
                                    const ZrGeMatrix3d&) const
{
    constexpr int most = 64; // lines near one place: of a denser pattern nobody can tell them apart
    const ZrDbImpHatch& hatch = data(this);
    if (hatch.hasBorder) {
        std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
        std::ignore = getEdges(edges);
        for (const auto& edge : edges)
            zr::snapPoints(*edge, mode, pick, last, points);
    }
    const ZrGePoint2d at = hatch.planePoint(pick);
    // The widest step from one line to the next. A box that reaches this far to all sides of the
    // pick is crossed by a line of each family, if the hatch has one there: an offset of (3, 4)
    // gives 5, so the box is 10 wide.
    double widest = 0;
    for (const ZrGiHatchPattern::Line& line : hatch.lines)
        widest = std::max(widest, std::hypot(line.offsetX, line.offsetY));
    const ZrGeVector2d reach(widest, widest);
    const ZrGeBoundBlock2d near(at - reach, at + reach);
    const ZrGeMatrix3d toWorld = hatch.toWorld();
    int count = 0;
    hatch.forEachLine(
        [&](ZrGePoint2d from, ZrGePoint2d to) {
            // Dots have no ends or middle to snap to and answer only where nodes are asked for.
            if (!from.isEqualTo(to))
                zr::snapPoints(ZrGeLineSeg3d(toWorld * raised(from), toWorld * raised(to)), mode, pick, last,
                               points);
            else if (mode == zr::SnapNode)
                points.append(toWorld * raised(from));
            // Stops after the 64th line. Dots count towards that too, even in modes that take
            // nothing from them.
            return ++count < most;
        },
        &near);
    return Zorv::eOk;
}
