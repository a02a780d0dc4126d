/*
 * Replaces entities by simpler ones that older releases know. oldFormsOf gets the parts of an
 * entity from piecesOf, gives those of hatches and curves its properties, and sends each part
 * whose class isOld refuses through the same steps again. Curves become chords, endless lines
 * finite ones, and filled areas solids with four corners. Attributes go another way: oldLinesOf
 * makes one of each piece of text in their paragraphs. Pieces travel as bare pointers in arrays of
 * void* and belong to whoever receives the array, until a unique_ptr takes them.
 */
#include "database/exchange/old/old_forms.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <numbers>
#include <tuple>

#include "database/curve_conversion.h"
#include "database/curve_joining.h"
#include "database/curves/curve_pieces.h"
#include "database/drawing_units.h"
#include "database/entity/parts.h"
#include "database/hatch/drawn_loops.h"
#include "database/hatch/filled_area.h"
#include "database/hatch/strips.h"
#include "database/text/text_data.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbRay.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbXline.h"
#include "geometry/curves3d.h"
#include "geometry/nurbs.h"
#include "geometry/samples.h"
#include "runtime/ZrRxClass.h"

namespace zr
{

namespace
{

// How near chords stay to curves, as a share of their size. Machines cut along lines to a tenth of a
// millimeter, also round the small corners of large parts; filled areas are only looked at.
constexpr double lineTolerance = 1e-5, fillTolerance = 1e-4, mostBesideLine = 0.01;
constexpr double holeTolerance = 1e-5; // of the whole area: a ground area has thousands of small round ones

double sizeOf(const ZrGeCurve3d& curve)
{
    const ZrGeBoundBlock3d box = curve.orthoBoundBlock();
    return box.minPoint().distanceTo(box.maxPoint());
}

// No machine follows two thousandths of a millimeter: small parts would have thousands of chords.
ZrArray<ZrGePoint3d> pointsOn(const ZrGeCurve3d& curve, const ZrDbDatabase* drawing)
{
    constexpr double leastBesideLine = 2e-6, mostOfSmall = 5e-5; // meters, and of the size
    // In a drawing in millimeters the floor is 0.002 units. A curve of size 100 gets just that, as
    // its share would be 0.001. One of size 10 gets 0.0005, for the floor is at most 5e-5 of the
    // size, and one of size 2000 would get 0.02 but is held at 0.01. Without a known unit there is
    // no floor.
    const double size = sizeOf(curve), unit = drawing ? metresOfUnit(drawing->insunits()) : 0,
                 least = unit > 0 ? std::min(leastBesideLine / unit, size * mostOfSmall) : 0;
    return zr::samplesOf(curve, std::min(std::max(size * lineTolerance, least), mostBesideLine));
}

ZrDbEntity* polylineAlong(const ZrDbCurve& curve)
{
    const std::unique_ptr<ZrGeCurve3d> shape(curve.toGeCurve());
    if (!shape)
        return nullptr;
    ZrArray<ZrGePoint3d> points = pointsOn(*shape, curve.database());
    // Machines that cut flat sheets read no polylines in space.
    const ZrGePolyline3d chords(std::vector<ZrGePoint3d>(points.begin(), points.end()));
    if (ZrDbPolyline* const flat = polylineFrom(chords, nullptr, ZrGeContext::gTol)) {
        flat->setPlinegen(true); // dashes are longer than its chords
        return flat;
    }
    // The last sample of a closed curve repeats the first, and the flag closes the polyline
    // instead. With more than two points, at least two are left after the removal.
    const bool isClosed = curve.isClosed() && points.length() > 2;
    if (isClosed)
        points.removeLast();
    return points.length() < 2 ? nullptr : new ZrDb3dPolyline(ZrDb3dPolyline::kNoFit, points, isClosed);
}

// convertTo works on a copy, because the polyline given must not change. The copy is freed here,
// and the result belongs to the caller; null means that the conversion failed.
ZrDbEntity* withVertices(const ZrDbPolyline& polyline)
{
    const std::unique_ptr<ZrRxObject> copy(polyline.clone());
    ZrDb2dPolyline* made = nullptr;
    return ZrDbPolyline::cast(copy.get())->convertTo(made, false) == Zorv::eOk ? made : nullptr;
}

// As long as it takes to leave the drawing.
ZrDbEntity* lineAlong(const ZrDbEndlessLine& endless, bool hasStart)
{
    const ZrDbDatabase* const drawing = endless.database();
    const ZrGePoint3d base = endless.basePoint();
    double length = 1;
    // An empty drawing has its extents inside out, and the length stays 1. Otherwise the two
    // distances together reach at least as far as any point of the box: from 0,0 with extents from
    // 0,0 to 30,40 they make 0 + 50 = 50.
    if (drawing && drawing->extmin().x <= drawing->extmax().x)
        length = base.distanceTo(drawing->extmin()) + base.distanceTo(drawing->extmax());
    const ZrGeVector3d way = endless.direction().normal() * std::max(length, 1.0);
    return new ZrDbLine(hasStart ? base : base - way, base + way);
}

// Filled areas are cut into pieces with two level sides, as far up as their other sides reach.

using Piece = std::array<ZrGePoint2d, 4>; // corners in the order of solids: the last two are exchanged

// An edge that isn't level, with its lower end first. at() divides by its height, so level edges
// must not get in; sidesOf drops them.
struct Side {
    ZrGePoint2d low, high;

    double at(double y) const { return low.x + (high.x - low.x) * (y - low.y) / (high.y - low.y); }
};

double sizeOf(const ZrDbHatchLoop& loop)
{
    ZrGePoint2d min, max;
    loop.box().getMinMaxPoints(min, max);
    return min.distanceTo(max);
}

std::vector<std::vector<ZrGePoint2d>> cornersOf(const std::vector<const ZrDbHatchLoop*>& loops)
{
    double whole = 0;
    for (const ZrDbHatchLoop* const loop : loops)
        whole = std::max(whole, sizeOf(*loop));
    std::vector<std::vector<ZrGePoint2d>> outlines;
    // Small loops may be coarser for their size: in an area 100 across, a hole of size 1 may
    // deviate by 0.001 instead of 0.0001.
    for (const ZrDbHatchLoop* const loop : loops)
        outlines.push_back(loop->outline(std::max(sizeOf(*loop) * fillTolerance, whole * holeTolerance)));
    return outlines;
}

std::vector<Side> sidesOf(const std::vector<const ZrDbHatchLoop*>& loops)
{
    std::vector<Side> sides;
    for (const std::vector<ZrGePoint2d>& corners : cornersOf(loops)) {
        for (std::size_t i = 0; i < corners.size(); ++i) {
            const ZrGePoint2d &a = corners[i], &b = corners[(i + 1) % corners.size()];
            // Level edges bound no piece from the side, and the sweep ends pieces at their height
            // anyway. A closing point that repeats the first falls out here too.
            if (a.y != b.y)
                sides.push_back(a.y < b.y ? Side{a, b} : Side{b, a});
        }
    }
    // levelPieces takes up the sides in a single pass and relies on this order.
    std::ranges::sort(sides, {}, [](const Side& side) { return side.low.y; });
    return sides;
}

// Between which two sides a piece has begun, and where.
struct Begun {
    const Side *left, *right;
    double low;

    Piece upTo(double high) const
    {
        return {ZrGePoint2d(left->at(low), low), ZrGePoint2d(right->at(low), low),
                ZrGePoint2d(left->at(high), high), ZrGePoint2d(right->at(high), high)};
    }
};

// Sweeps upwards through all heights where a side begins or ends. Between two heights the crossed
// sides pair up from left to right, first with second, third with fourth, which leaves holes out.
// For an L with corners 0,0 4,0 4,2 2,2 2,4 0,4 the heights are 0, 2 and 4. At 2 another side
// takes over on the right, which ends the piece from 0 to 2 and begins the one from 2 to 4.
std::vector<Piece> levelPieces(const std::vector<Side>& sides)
{
    std::vector<double> corners;
    for (const Side& side : sides)
        corners.insert(corners.end(), {side.low.y, side.high.y});
    std::ranges::sort(corners);
    corners.erase(std::unique(corners.begin(), corners.end()), corners.end());

    std::vector<Piece> pieces;
    std::vector<const Side*> crossed;
    std::vector<Begun> before, now;
    auto next = sides.begin();
    for (std::size_t i = 0; i < corners.size(); ++i) {
        // At the last height all sides have ended, so nothing is crossed any more and the closing
        // loop below writes what is still in before.
        const double low = corners[i], high = i + 1 < corners.size() ? corners[i + 1] : low;
        // Ended sides must go before new ones come: two that follow each other at a corner would
        // both count and upset the pairs.
        std::erase_if(crossed, [=](const Side* side) { return side->high.y <= low; });
        for (; next != sides.end() && next->low.y <= low; ++next)
            crossed.push_back(&*next);
        // Compared halfway up, because sides that share a corner have the same x at low.
        std::ranges::sort(crossed, {}, [=](const Side* side) { return side->at((low + high) / 2); });
        now.clear();
        auto other = before.begin(); // both run from left to right
        for (std::size_t side = 1; side < crossed.size(); side += 2) {
            const Begun begun{crossed[side - 1], crossed[side], low};
            // A pair that was there below goes on from its first low, so that corners elsewhere
            // don't cut it. Those passed over on the way to it have ended and are written up to
            // here.
            const auto same = std::find_if(other, before.end(), [&](const Begun& each) {
                return each.left == begun.left && each.right == begun.right;
            });
            now.push_back(same == before.end() ? begun : *same);
            if (same != before.end())
                for (; other != same + 1; ++other)
                    if (other != same)
                        pieces.push_back(other->upTo(low));
        }
        for (; other != before.end(); ++other)
            pieces.push_back(other->upTo(low));
        std::swap(before, now);
    }
    return pieces;
}

// One with three or four corners, and no dent, is a solid as it is.
std::vector<Piece> piecesIn(const std::vector<const ZrDbHatchLoop*>& loops)
{
    const std::vector<ZrGePoint2d>& corners = loops[0]->points;
    const std::size_t count = corners.size();
    // Positive for a turn to the left, negative to the right, zero for three corners in line. Zero
    // fails the test below, and such an outline goes to the sweep.
    const auto turn = [&](std::size_t i) {
        const ZrGePoint2d &a = corners[i], &b = corners[(i + 1) % count], &c = corners[(i + 2) % count];
        return (b - a).crossProduct(c - b);
    };
    bool isWhole = loops.size() == 1 && loops[0]->bulges.empty() && (count == 3 || count == 4);
    for (std::size_t i = 1; isWhole && i < count; ++i)
        isWhole = turn(0) * turn(i) > 0;
    // With three corners the last one is doubled: 0, 1, 2, 2. With four the order is 0, 1, 3, 2.
    if (isWhole)
        return {{corners[0], corners[1], corners[count - 1], corners[2]}};
    return levelPieces(sidesOf(loops));
}

std::vector<Piece> crossedPieces(const zr::DrawnLoops& drawn)
{
    std::vector<const ZrDbHatchLoop*> all;
    for (const ZrDbImpHatch::Shown& each : drawn.all())
        all.push_back(each.loop);
    std::vector<zr::CrossingLoop> loops;
    // When it is read, loops.size() is still the index of this outline, as cornersOf keeps the
    // order of the loops.
    for (std::vector<ZrGePoint2d>& outline : cornersOf(all))
        loops.push_back({std::move(outline), drawn.all()[loops.size()].cuts});
    std::vector<Piece> pieces;
    for (const zr::Strip& strip : zr::stripsBetween(loops))
        pieces.push_back({strip[0], strip[1], strip[3], strip[2]});
    return pieces;
}

// Each outline with what lies in it is on its own, unless some cross each other or texts are left out.
std::vector<Piece> piecesOf(const ZrDbImpHatch& hatch)
{
    const zr::DrawnLoops drawn(hatch);
    if (std::ranges::any_of(drawn.all(), &ZrDbImpHatch::Shown::cuts) ||
        FilledArea(drawn.all()).findMeetings())
        return crossedPieces(drawn);
    std::vector<Piece> pieces;
    for (const auto& [outer, holes] : hatch.regions()) {
        // The outer loop has to come first, for piecesIn looks at loops[0].
        std::vector<const ZrDbHatchLoop*> loops{outer};
        loops.insert(loops.end(), holes.begin(), holes.end());
        std::ranges::move(piecesIn(loops), std::back_inserter(pieces));
    }
    return pieces;
}

bool looksFilled(const ZrDbHatch& hatch)
{
    return hatch.isSolidFill() || hatch.impHatch()->isTooDense();
}

void fill(const ZrDbHatch& hatch, ZrArray<void*>& pieces)
{
    const ZrGeMatrix3d toWorld = hatch.impHatch()->toWorld();
    for (const Piece& corners : piecesOf(*hatch.impHatch())) {
        auto* const solid = new ZrDbSolid;
        solid->setNormal(hatch.normal());
        solid->setElevation(hatch.elevation());
        for (int i = 0; i < 4; ++i)
            solid->setVertexAt(i, toWorld * ZrGePoint3d(corners[i].x, corners[i].y, 0));
        // Cast to the base class before it becomes void*, since the pointers are cast back to
        // ZrDbEntity* later. Each append here needs the same.
        pieces.append(static_cast<ZrDbEntity*>(solid));
    }
}

bool addEdges(const ZrDbEntity& solid, ZrArray<void*>& pieces) // false: a sphere has none
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    std::ignore = solid.getEdges(edges);
    for (const auto& edge : edges) {
        ZrDbCurve* made = nullptr;
        if (zrdbConvertGelibCurveToZrDbCurve(*edge, made) != Zorv::eOk)
            continue;
        // Done here, because oldFormsOf hands on properties only from hatches and curves, and a
        // solid is neither.
        made->setPropertiesFrom(&solid);
        pieces.append(static_cast<ZrDbEntity*>(made));
    }
    return !pieces.isEmpty();
}

// Dots are lines without length: signs of points, as PDMODE has them, would cover the pattern.
void drawPattern(const ZrDbHatch& hatch, ZrArray<void*>& pieces)
{
    // The background goes in first, so that the lines of the pattern come after it.
    if (!hatch.backgroundColor().isNone())
        fill(hatch, pieces);
    ZrArray<void*> lines;
    std::ignore = hatch.explode(lines);
    // A reference, so that the line takes the place of the dot in the array. It is made before the
    // dot is deleted, as it needs the position.
    for (void*& piece : lines) {
        auto* const entity = static_cast<ZrDbEntity*>(piece);
        const auto* const dot = ZrDbPoint::cast(entity);
        if (!dot)
            continue;
        piece = static_cast<ZrDbEntity*>(new ZrDbLine(dot->position(), dot->position()));
        delete entity;
    }
    pieces.append(lines);
}

void drawHatch(const ZrDbHatch& hatch, ZrArray<void*>& pieces)
{
    looksFilled(hatch) ? fill(hatch, pieces) : drawPattern(hatch, pieces);
    constexpr double deviation = 1e-3;
    if (hatch.impHatch()->hasBorder)
        for (auto& outline : outlinesOf(hatch, deviation))
            pieces.append(static_cast<ZrDbEntity*>(outline.release()));
}

void fillBehind(const ZrDbMText& text, ZrArray<void*>& pieces)
{
    const ZrArray<ZrGePoint3d> corners = text.cornersOfMask();
    if (text.mask().kind != TextMask::Coloured || corners.isEmpty())
        return;
    auto* const area = new ZrDbSolid;
    area->setPropertiesFrom(&text);
    // Has to follow setPropertiesFrom, which brings the color of the text.
    area->setColor(text.mask().colour);
    area->setNormal(text.normal());
    // How far the plane of the text lies from the origin along its normal.
    area->setElevation(corners[0].asVector().dotProduct(text.normal()));
    constexpr int order[] = {0, 1, 3, 2};
    for (int i = 0; i < 4; ++i)
        area->setVertexAt(i, corners[order[i]]);
    pieces.append(static_cast<ZrDbEntity*>(area));
}

bool isOfType(const ZrDbEntity& entity, const wchar_t* type) // of a class that another layer knows
{
    const wchar_t* const name = entity.isA()->dxfName();
    return name && ZrString(name) == type;
}

// Chords are only the second choice, for curves that the general conversion refuses. Null when the
// edge is no curve either.
ZrDbEntity* polylineOf(const ZrDbEntity& edge)
{
    ZrDbEntity* made = nullptr;
    const auto* const curve = ZrDbCurve::cast(&edge);
    if (zrdbConvertEntityToPolyline(&edge, made) != Zorv::eOk && curve)
        made = polylineAlong(*curve);
    if (made)
        made->setPropertiesFrom(&edge);
    return made;
}

// Whoever cuts or fills what a region surrounds needs its outlines, each as one, not their edges.
void drawOutlines(const ZrDbEntity& region, ZrArray<void*>& outlines)
{
    ZrArray<void*> edges;
    std::ignore = region.explode(edges);
    ZrArray<ZrDbEntity*> open;
    for (void* const piece : edges) {
        std::unique_ptr<ZrDbEntity> edge(static_cast<ZrDbEntity*>(piece));
        const auto* const curve = ZrDbCurve::cast(edge.get());
        if (curve && curve->isClosed()) // a circle stays one
            outlines.append(edge.release());
        else if (ZrDbEntity* const polyline = polylineOf(*edge))
            open.append(polyline);
    }
    ZrGeTol nearly;
    nearly.setEqualPoint(1e-6);
    // Each pass takes one polyline out of the list and joins to it what it can, so the loop ends
    // with an empty list. It leaves the list before the join, or it would be offered to itself.
    while (!open.isEmpty()) {
        ZrDbEntity* const outline = open[0];
        open.removeAt(0);
        outlines.append(outline);
        ZrArray<int> joined;
        if (const auto* const joins = ZrDbJoinEntityPE::cast(outline->queryX(ZrDbJoinEntityPE::desc())))
            joins->joinEntities(outline, open, joined, nearly);
        // From the highest index down, as each removal shifts what lies behind it: with 1 and 3,
        // removing 1 first would make 3 name what had been at 4.
        std::ranges::sort(joined, std::greater());
        for (const int each : joined) {
            delete open[each];
            open.removeAt(each);
        }
    }
}

// The special cases come before explode, which would take polylines and splines apart. Curves that
// can't be exploded become chords at the end. An empty array means that nothing simpler was found;
// otherwise the caller owns the pieces.
ZrArray<void*> piecesOf(const ZrDbEntity& entity)
{
    ZrArray<void*> pieces;
    if (const auto* const text = ZrDbMText::cast(&entity))
        fillBehind(*text, pieces);
    ZrDbEntity* whole = nullptr;
    if (const auto* const polyline = ZrDbPolyline::cast(&entity))
        whole = withVertices(*polyline);
    else if (const auto* const ray = ZrDbRay::cast(&entity))
        whole = lineAlong(*ray, true);
    else if (const auto* const line = ZrDbXline::cast(&entity))
        whole = lineAlong(*line, false);
    else if (const auto* const spline = ZrDbSpline::cast(&entity))
        whole = polylineAlong(*spline); // also round corners: taken apart there, an outline would be open
    else if (const auto* const hatch = ZrDbHatch::cast(&entity))
        drawHatch(*hatch, pieces);
    else if (isOfType(entity, L"REGION"))
        drawOutlines(entity, pieces);
    else if (becomesEdges(entity) && addEdges(entity, pieces))
        return pieces;
    else if (entity.explode(pieces) != Zorv::eOk)
        if (const auto* const curve = ZrDbCurve::cast(&entity))
            whole = polylineAlong(*curve);
    if (whole)
        pieces.append(whole);
    return pieces;
}

// One colour stands for those that run into each other.
void takeGradientColor(ZrDbEntity& form, const ZrDbHatch& hatch)
{
    unsigned count = 2;
    ZrCmColor colors[2];
    float values[2] = {};
    hatch.getGradientColors(count, colors, values);
    form.setColor(colors[0]);
}

void takeProperties(ZrDbEntity& form, const ZrDbEntity& from)
{
    // Has to come first, since the colors and the linetype below replace what it sets.
    form.setPropertiesFrom(&from);
    if (const auto* const hatch = ZrDbHatch::cast(&from)) {
        if (hatch->isGradient() && ZrDbSolid::cast(&form))
            takeGradientColor(form, *hatch);
        // Solids of a hatch that is drawn as a pattern come from its background, which drawPattern
        // fills.
        if (!looksFilled(*hatch) && ZrDbSolid::cast(&form))
            form.setColor(hatch->backgroundColor());
        if (const ZrDbDatabase* const drawing = hatch->layerId().database(); drawing && !looksFilled(*hatch))
            form.setLinetype(drawing->continuousLinetype()); // its pattern has the dashes
    }
    // Vertices are entities with a layer of their own, which has to follow that of the whole.
    // Forms without parts give null and skip the loop.
    const Parts* const vertices = form.impEntity()->parts();
    for (std::size_t i = 0; vertices && i < vertices->count(); ++i)
        vertices->at(i)->impEntity()->layer = from.impEntity()->layer;
}

} // namespace

// Solids are known to another layer. Their faces would bring each edge twice, and machines cut both.
bool becomesEdges(const ZrDbEntity& entity)
{
    return isOfType(entity, L"3DSOLID");
}

OldForms oldFormsOf(const ZrDbEntity& entity, bool (*isOld)(const ZrRxClass* aClass))
{
    OldForms forms;
    for (void* const piece : piecesOf(entity)) {
        std::unique_ptr<ZrDbEntity> owned(static_cast<ZrDbEntity*>(piece));
        const bool hasOwnLook = ZrDbLeader::cast(&entity); // its pieces have the colors of its style
        if (ZrDbHatch::cast(&entity) || (ZrDbCurve::cast(&entity) && !hasOwnLook))
            takeProperties(*owned, entity);
        if (isOld(owned->isA())) {
            forms.push_back(std::move(owned));
            continue;
        }
        // A piece of a newer class is only a step, freed once its own pieces are made. A flat
        // spline first gives a ZrDbPolyline; if isOld refuses that, the next round makes a
        // ZrDb2dPolyline of it. This ends at old classes, or where no pieces come out.
        OldForms inner = oldFormsOf(*owned, isOld);
        std::ranges::move(inner, std::back_inserter(forms));
    }
    if (forms.size() == 1) // several would each count as the part that the data tell of
        forms[0]->copyXData(&entity);
    return forms;
}

bool isOneLine(const ZrDbMText& text)
{
    // With letters 10 high, paragraphs less than 15 high count as one line.
    constexpr double linesApart = 1.5;
    return text.actualHeight() < linesApart * text.textHeight();
}

bool isSeenInLines(const ZrDbTaggedText& text)
{
    const bool showsText = ZrDbAttribute::cast(&text) || text.isConstant(); // other patterns show their tag
    const std::unique_ptr<ZrDbMText> paragraphs = text.getMTextAttribute();
    return paragraphs && showsText && !text.isInvisible() && !isOneLine(*paragraphs);
}

// Loose paragraphs begin with the letters of their style, not with those that were stretched with a symbol.
static std::unique_ptr<ZrDbMText> paragraphsAsSeen(const ZrDbTaggedText& text)
{
    // Needs an attribute with paragraphs, which isSeenInLines has made sure of. A width factor of
    // 0.8 without slant puts \W0.8;\Q0; in front; the angle is turned from radians into degrees.
    std::unique_ptr<ZrDbMText> paragraphs = text.getMTextAttribute();
    paragraphs->setContents(ZrString::format(L"\\W%.15g;\\Q%.15g;", text.widthFactor(),
                                             text.obliquing() * 180 / std::numbers::pi) +
                            paragraphs->contents());
    return paragraphs;
}

static void takeLine(ZrDbTaggedText& attribute, const ZrDbText& line)
{
    auto& to = static_cast<TextData&>(*attribute.imp());
    const auto& from = static_cast<const TextData&>(*line.imp());
    to.place.copy(from.place);
    to.text = from.text;
    to.ownFonts = from.ownFonts;
    // Zero stands for left and baseline, so that the line stays at the place just copied instead
    // of being justified anew by the attribute's alignment.
    to.horizontal = to.vertical = 0;
    attribute.setColor(line.color());
}

// Each line is a clone of the attribute without its paragraphs, so that it keeps whatever takeLine
// doesn't replace. The result has at least one: where nothing is seen in several lines, or no text
// comes out of them, a single clone stands for the whole.
std::vector<std::unique_ptr<ZrDbTaggedText>> oldLinesOf(const ZrDbTaggedText& text)
{
    std::vector<std::unique_ptr<ZrDbTaggedText>> lines;
    const auto add = [&]() -> ZrDbTaggedText& {
        ZrDbTaggedText& line = *lines.emplace_back(ZrDbTaggedText::cast(text.clone()));
        line.setMTextAttribute(nullptr);
        return line;
    };
    ZrArray<void*> pieces;
    if (isSeenInLines(text))
        std::ignore = paragraphsAsSeen(text)->explode(pieces);
    for (void* const piece : pieces) {
        const std::unique_ptr<ZrDbEntity> owned(static_cast<ZrDbEntity*>(piece));
        const auto* const line = ZrDbText::cast(owned.get());
        if (!line)
            continue;
        takeLine(add(), *line);
        // The size already counts the new line, so the second of NOTE becomes NOTE_2 while the
        // first keeps the plain tag.
        if (lines.size() > 1)
            lines.back()->setTag(text.tag() + ZrString::format(L"_%d", static_cast<int>(lines.size())));
    }
    if (lines.empty())
        add();
    lines.front()->copyXData(&text);
    return lines;
}

} // namespace zr
