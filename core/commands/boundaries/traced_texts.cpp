/*
 * Finds the frames round the texts of drawing objects, as corners on a plane, and adds those that
 * reach into a traced outline to its loops. Each part of an object is visited and flattened onto
 * the plane; its frame is dropped if it lies at another height, is cut off by limits or is left
 * out by the caller's test. A text gives its own corners, while the symbol of a note is wrapped in
 * a hull of points sampled on it. The outline is the first loop, so it has to be there before
 * texts are added.
 */
#include "boundaries/private/traced_texts.h"

#include <algorithm>
#include <cmath>

#include "boundaries/private/traced_loops.h"
#include "database/drawing_faces.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbText.h"
#include "geometry/area.h"
#include "geometry/matrices.h"

namespace
{

// Of a symbol that a note shows in place of a text, as a number in its circle.
ZrArray<ZrGePoint3d> placesOn(const ZrDbBlockReference& symbol)
{
    // Both ends count, so an edge gives 49 points for 48 steps. On an evenly sampled full circle a
    // step is 7.5 degrees, and the hull falls short of it by about 0.2 percent of the radius.
    constexpr int fineness = 48; // of its circles
    ZrArray<ZrGePoint3d> places;
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    symbol.getEdges(edges);
    for (const auto& edge : edges) {
        ZrArray<ZrGePoint3d> some;
        edge->getSamplePoints(fineness + 1, some);
        places.append(some);
    }
    for (int i = 0; i < symbol.numAttributes(); ++i) {
        ZrArray<ZrGePoint3d> corners;
        // Attributes that don't show must not widen the frame; they add an empty list.
        if (!symbol.attributeAt(i)->isInvisible())
            symbol.attributeAt(i)->getBoundingPoints(corners);
        places.append(corners);
    }
    return places;
}

// The corners of a band that is drawn tight round them.
std::vector<ZrGePoint2d> hullOf(std::vector<ZrGePoint2d> places)
{
    // Sorted from left to right, the places are walked once for the lower side and once backwards
    // for the upper, so the corners run counterclockwise. Of (0,0), (2,0), (2,2), (0,2) and (1,1)
    // the first walk drops (0,2) and (1,1) and keeps (0,0), (2,0); the second adds (2,2), (0,2).
    std::vector<ZrGePoint2d> hull;
    const auto isAtCorner = [&](ZrGePoint2d next) {
        const ZrGePoint2d corner = hull.back(), before = hull[hull.size() - 2];
        const double turn = (corner - before).crossProduct(next - corner);
        // Compares the sine of the turn, so the limit holds at any scale. A repeated place has
        // length 0 and gives 0 > 0, which is false, so it never makes a corner.
        return turn > 1e-9 * (corner - before).length() * (next - corner).length();
    };
    std::ranges::sort(places,
                      [](ZrGePoint2d a, ZrGePoint2d b) { return a.x < b.x || (a.x == b.x && a.y < b.y); });
    for (int side = 0; side < 2 && places.size() > 2; ++side) {
        const std::size_t first = hull.size();
        for (const ZrGePoint2d place : places) {
            // Counted from first, so that the second walk can't take away corners which the first
            // has settled.
            while (hull.size() > first + 1 && !isAtCorner(place))
                hull.pop_back();
            hull.push_back(place);
        }
        hull.pop_back(); // the other side begins there
        std::ranges::reverse(places);
    }
    // Places on one line leave one corner for each walk, two in all, which enclose nothing.
    return hull.size() > 2 ? hull : std::vector<ZrGePoint2d>();
}

// None where they lie at another height, if one is given.
std::vector<ZrGePoint2d> inPlane(const ZrArray<ZrGePoint3d>& places, const ZrGeMatrix3d& toPlane,
                                 std::optional<double> height)
{
    std::vector<ZrGePoint2d> all;
    for (const ZrGePoint3d& place : places) {
        const ZrGePoint3d flat = toPlane * place;
        // One place off the height rejects the whole list, not just itself. The tolerance grows
        // with the height: 0.000001 at 0, about 0.001 at 1000.
        if (height && std::fabs(flat.z - *height) > 1e-6 * (1 + std::fabs(*height)))
            return {};
        all.emplace_back(flat.x, flat.y);
    }
    return all;
}

// The corners of what a text covers; none for anything else, and for those at another height if one is given.
std::vector<ZrGePoint2d> frameOf(const ZrDbEntity& part, const ZrGeMatrix3d& toPlane,
                                 std::optional<double> height)
{
    const auto* const note = ZrDbMLeader::cast(&part);
    // Only a note with a symbol has a block reference here; a note with a text goes on to the
    // corners of that text.
    if (const auto symbol = note ? note->blockReference() : nullptr)
        return hullOf(inPlane(placesOn(*symbol), toPlane, height));
    return inPlane(zr::cornersOfText(part), toPlane, height);
}

// Also where most of it lies beside.
bool reachesInto(const std::vector<ZrGePoint2d>& frame, const std::vector<ZrGePoint2d>& outline)
{
    // Corners alone would miss a frame that crosses a narrow outline with its sides. Each side is
    // tried from its start up to 19/20 of its length, as its end is the start of the next.
    constexpr int places = 20; // on each side
    for (std::size_t i = 0; i < frame.size(); ++i)
        for (int k = 0; k < places; ++k)
            if (zr::contains(outline, frame[i] + (frame[(i + 1) % frame.size()] - frame[i]) * k / places))
                return true;
    return false;
}

double levelOf(const SeenPart& flat, const ZrGeMatrix3d& toPlane)
{
    ZrDbExtents extents;
    const bool isKnown = flat.entity.getGeomExtents(extents) == Zorv::eOk;
    // One point is enough, as the part is taken to be flat and parallel to the plane. Without
    // extents the level is 0.
    return isKnown ? (toPlane * (flat.toWorld * extents.minPoint())).z : 0;
}

} // namespace

bool canHaveText(ZrDbObjectId id)
{
    // Judged by the class of the id, without opening the object. Block references count because
    // texts may be among their parts.
    const ZrRxClass* const families[] = {ZrDbText::desc(), ZrDbMText::desc(),          ZrDbDimension::desc(),
                                         ZrDbFcf::desc(),  ZrDbBlockReference::desc(), ZrDbMLeader::desc(),
                                         ZrDbTable::desc()};
    const ZrRxClass* const own = id.objectClass();
    return own &&
           std::ranges::any_of(families, [=](const auto* family) { return own->isDerivedFrom(family); });
}

std::vector<ZrGeLineSeg2d> sidesOf(const std::vector<ZrGePoint2d>& frame)
{
    std::vector<ZrGeLineSeg2d> sides;
    for (std::size_t i = 0; i < frame.size(); ++i)
        sides.emplace_back(frame[i], frame[(i + 1) % frame.size()]);
    return sides;
}

std::vector<ZrGeLineSeg2d> sidesWithin(const std::vector<ZrGePoint2d>& frame)
{
    constexpr double hair = 1e-6; // of its size
    // With four corners, 0 and 2 are opposite, so this is the centre. The frame must not be empty;
    // framesIn tests that before it calls.
    const ZrGePoint2d middle = frame[0] + (frame[frame.size() / 2] - frame[0]) / 2;
    std::vector<ZrGePoint2d> within;
    for (const ZrGePoint2d corner : frame)
        within.push_back(corner + (middle - corner) * hair);
    return sidesOf(within);
}

std::vector<std::vector<ZrGePoint2d>> framesIn(ZrDbObjectId object, const ZrGeVector3d& normal,
                                               std::optional<double> height, Depths depths,
                                               const LeftOut& isLeftOut)
{
    std::vector<std::vector<ZrGePoint2d>> frames;
    if (!canHaveText(object))
        return frames;
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal), toWorld = toPlane.inverse();
    visitParts(object, depths, isLeftOut, [&](const SeenPart& part) {
        std::vector<ZrGePoint2d> frame = frameOf(part.entity, toPlane * part.toWorld, height);
        // The frame has lost its height, which isSeen needs to get back to the world. Without
        // limits nobody asks for it.
        const double level = part.limits.empty() ? 0 : levelOf(part, toPlane);
        const auto isSeen = [&](ZrGePoint2d corner) {
            return part.isSeenAt(toWorld * ZrGePoint3d(corner.x, corner.y, level));
        };
        const auto isSideLeftOut = [&](const ZrGeLineSeg2d& side) {
            return isLeftOut({object, side, part.hiddenBy, &part});
        };
        const bool mayBeLeftOut = isLeftOut && (depths == Depths::Shown || !part.hiddenBy.isNull());
        // One visible corner is enough to keep a frame, and it goes only if the test leaves out
        // every one of its sides. The order matters: sidesWithin needs a corner, and the costlier
        // tests come last.
        if (!frame.empty() && (part.limits.empty() || std::ranges::any_of(frame, isSeen)) &&
            !(mayBeLeftOut && std::ranges::all_of(sidesWithin(frame), isSideLeftOut)))
            frames.push_back(std::move(frame));
        return true;
    });
    return frames;
}

void addTextsInside(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal,
                    std::vector<TracedLoop>& loops, std::optional<double> height, Depths depths,
                    const LeftOut& isLeftOut)
{
    // Taken before the first text is added: emplace_back may move the loops in memory.
    const std::vector<ZrGePoint2d> outline = outlineOf(loops.front());
    for (const ZrDbObjectId id : objects)
        for (const std::vector<ZrGePoint2d>& frame : framesIn(id, normal, height, depths, isLeftOut)) {
            if (!reachesInto(frame, outline))
                continue;
            TracedLoop& loop = loops.emplace_back();
            loop.isText = true;
            // The object that was asked about, also where the text lies deeper within it; one
            // object may thus give several loops.
            loop.objects.append(id);
            for (const ZrGeLineSeg2d& side : sidesOf(frame))
                loop.curves.push_back(std::make_unique<ZrGeLineSeg2d>(side));
        }
}
