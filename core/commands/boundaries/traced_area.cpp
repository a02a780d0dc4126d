#include "boundaries/traced_area.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <optional>
#include <ranges>
#include <set>
#include <unordered_map>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "boundaries/area_height.h"
#include "boundaries/body_sections.h"
#include "boundaries/dead_ends.h"
#include "boundaries/message_names.h"
#include "boundaries/seen_tops.h"
#include "boundaries/side_gaps.h"
#include "boundaries/straight_look.h"
#include "database/classic_print.h"
#include "database/drawing_faces.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbRay.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbText.h"
#include "drawing/new_curves.h"
#include "geometry/area.h"
#include "geometry/box_tree.h"
#include "geometry/corners.h"
#include "geometry/curve_net.h"
#include "geometry/intersect.h"
#include "geometry/matrices.h"
#include "geometry/rounding.h"
#include "geometry/samples.h"
#include "hostui/file_requests.h"
#include "modeler/solid.h"
#include "modeler/surface.h"
#include "pal/queue.h"
#include "pal/View.h"
#include "regeneration/depth_picture.h"
#include "regeneration/extents.h"
#include "regeneration/seen_parts.h"
#include "regeneration/seen_surfaces.h"
#include "regeneration/ZrOcttree.h"
#include "requests/drawing_face.h"
#include "requests/meant_places.h"
#include "spaceviews/ShadedCopies.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/view_transforms.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{

bool isOf(ZrDbObjectId object, const ZrRxClass* family) // without building it
{
    const ZrRxClass* const own = object.objectClass();
    return own && own->isDerivedFrom(family);
}

// It may take the kernel seconds to tell where it ends.
bool isBody(ZrDbObjectId object)
{
    return isOf(object, ZrDb3dSolid::desc()) || isOf(object, ZrDbSurface::desc());
}

// A curve that crosses itself surrounds something by itself: its parts meet there.
void addParted(std::unique_ptr<ZrGeCurve2d> curve, std::size_t tag, std::vector<zr::NetCurve>& curves,
               std::vector<double> places = {})
{
    if (dynamic_cast<const ZrGeNurbCurve2d*>(curve.get()))
        for (const SelfCrossing& crossing : selfCrossings(curve->inSpace()))
            places.insert(places.end(), {crossing.first, crossing.second});
    std::ranges::sort(places);
    const ZrGeInterval range = curve->interval();
    double from = range.lowerBound();
    for (const double to : places) {
        std::unique_ptr<ZrGeCurve2d> part(curve->copy());
        if (to > from && part->setInterval({from, to}))
            curves.emplace_back(std::move(part), tag);
        from = to;
    }
    if (places.empty() || curve->setInterval({from, range.upperBound()}))
        curves.emplace_back(std::move(curve), tag);
}

// Who picks an area means what the view shows. Later on that doesn't matter: only hidden layers and the like
// do.
enum class Depths { Shown, All };

void visitParts(ZrDbObjectId id, Depths depths, const LeftOut& isLeftOut,
                const std::function<bool(const SeenPart&)>& visit)
{
    if (depths == Depths::Shown)
        forEachSeenPart(id, visit);
    else
        forEachPart(
            id, [&](const SeenPart& part) { return (!isLeftOut && !part.hiddenBy.isNull()) || visit(part); });
}

struct TracedPlace : zr::PlaceInPlane {
    double level; // of what is traced, where bodies without edges end
    Depths depths = Depths::All;
    std::shared_ptr<const DepthPicture> faces = {}; // that hide what lies behind them; null: none do
    decltype(TraceAmong::cutAt) cutAt = {};
    ZrDbObjectIdArray atAnyHeight = {};
};

// Links of a chain that hangs have theirs on each other: where each of them meets all others would take long
// to tell.
void dropSameBends(std::vector<zr::NetCurve>& curves, std::ptrdiff_t first)
{
    constexpr double fineness = 1e-7; // of its size
    std::set<std::vector<double>> known;
    const auto isKnown = [&](const zr::NetCurve& each) {
        const double size = std::max(each.max.x - each.min.x, each.max.y - each.min.y);
        if (each.isStraight || !(size > 0))
            return false;
        const double unit = fineness * std::exp2(std::round(std::log2(size)));
        const ZrGeInterval range = each.curve->interval();
        std::vector<double> places;
        for (const double share : {0., 0.3, 0.6, 1.}) {
            const ZrGePoint2d place =
                each.curve->evalPoint(std::lerp(range.lowerBound(), range.upperBound(), share));
            places.insert(places.end(), {std::round(place.x / unit), std::round(place.y / unit)});
        }
        return !known.insert(std::move(places)).second;
    };
    curves.erase(std::remove_if(curves.begin() + first, curves.end(), isKnown), curves.end());
}

// Wide lines are traced along their middle, which bounds nothing on their lids.
bool isOnWideLid(const SeenPart& part, const ZrGeMatrix3d& toPlane, ZrGePoint2d place)
{
    const std::vector<ZrDbDynamicUCSPE::Face> floors =
        ZrDbPolyline::cast(&part.entity) || ZrDb2dPolyline::cast(&part.entity)
            ? zr::grownFaces(part.entity).floors
            : std::vector<ZrDbDynamicUCSPE::Face>();
    return std::ranges::any_of(floors, [&](const auto& floor) {
        std::vector<ZrGePoint2d> outline;
        for (const ZrGePoint3d& corner : floor.outline) {
            const ZrGePoint3d flat = toPlane * corner;
            outline.emplace_back(flat.x, flat.y);
        }
        return zr::contains(outline, place);
    });
}

// From above the tops of thick objects are seen, and their feet may be hidden, also by their own lids.
void liftToTop(const SeenPart& part, const TracedPlace& plane,
               std::vector<std::unique_ptr<ZrGeCurve3d>>& edges)
{
    const ZrGeVector3d rise = zr::riseOf(part.entity);
    const ZrGeMatrix3d toPlane = plane.toPlane * part.toWorld;
    if (rise.isZeroLength() || (part.toWorld * rise).dotProduct(GetCurVP()->settings().view.direction) <= 0 ||
        isOnWideLid(part, toPlane, plane.place))
        return;
    for (const auto& edge : edges)
        if (!plane.height || zr::areLevel((toPlane * (edge->startPoint() + rise)).z, *plane.height))
            edge->transformBy(ZrGeMatrix3d::translation(rise));
}

// As they are seen from above the plane: surveyed places have heights of their own.
void addCurvesOf(ZrDbObjectId id, std::size_t tag, const TracedPlace& plane, const zr::GivesUp& givesUp,
                 std::vector<zr::NetCurve>& curves, const LeftOut& isLeftOut = {})
{
    const std::ptrdiff_t first = std::ssize(curves);
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    visitParts(id, plane.depths, isLeftOut, [&](const SeenPart& part) {
        edges.clear();
        zr::PlaceInPlane here = plane;
        if (plane.atAnyHeight.contains(id))
            here.height.reset();
        if (ZrDbHatch::cast(&part.entity) || ZrDbDimension::cast(&part.entity))
            return true;
        if (!part.limits.empty())
            edges = part.edges();
        else if (part.entity.getEdges(edges) == Zorv::eOk) {
            here.toPlane = plane.toPlane * part.toWorld;
            if (auto section = sectionBeyondEdges(part.entity, edges, here.toPlane, plane.level);
                !section.empty())
                edges = std::move(section);
            if (plane.faces || (here.height && plane.depths == Depths::Shown))
                liftToTop(part, plane, edges);
        }
        if (plane.faces)
            edges = partsBefore(*plane.faces, std::move(edges),
                                part.limits.empty() ? part.toWorld : ZrGeMatrix3d());
        const auto others = static_cast<std::ptrdiff_t>(curves.size());
        for (const auto& edge : edges)
            for (auto& flat : zr::seenFromAbove(*edge, here)) {
                std::vector<double> cuts;
                if (plane.cutAt)
                    cuts = plane.cutAt({id, *flat, part.hiddenBy});
                addParted(std::move(flat), tag, curves, std::move(cuts));
            }
        if (isLeftOut)
            curves.erase(std::remove_if(curves.begin() + others, curves.end(),
                                        [&](const zr::NetCurve& each) {
                                            return isLeftOut({id, *each.curve, part.hiddenBy});
                                        }),
                         curves.end());
        return !givesUp();
    });
    dropSameBends(curves, first);
}

std::vector<ZrGePoint2d> outlineOf(const TracedLoop& loop, double tolerance = 1e-3) // of each curve
{
    std::vector<ZrGePoint2d> outline;
    for (const auto& curve : loop.curves) {
        const auto points = zr::samplesOf(*curve, tolerance * curve->inSpace().length());
        outline.insert(outline.end(), points.begin(), points.end());
    }
    return outline;
}

bool canHaveText(ZrDbObjectId id)
{
    const ZrRxClass* const families[] = {ZrDbText::desc(), ZrDbMText::desc(),          ZrDbDimension::desc(),
                                         ZrDbFcf::desc(),  ZrDbBlockReference::desc(), ZrDbMLeader::desc(),
                                         ZrDbTable::desc()};
    return std::ranges::any_of(families, [&](const ZrRxClass* family) { return isOf(id, family); });
}

// The corners of what a text covers; none for anything else, and for those at another height if one is given.
std::vector<ZrGePoint2d> frameOf(const ZrDbEntity& part, const ZrGeMatrix3d& toPlane,
                                 std::optional<double> height)
{
    ZrArray<ZrGePoint3d> corners;
    std::unique_ptr<ZrDbMText> ofNote;
    if (const auto* const dimension = ZrDbDimension::cast(&part);
        dimension && !dimension->isDynamicDimension())
        ofNote = dimension->textObject();
    else if (const auto* const note = ZrDbMLeader::cast(&part))
        ofNote = note->mtext();
    if (const auto* const text = ZrDbText::cast(&part))
        text->getBoundingPoints(corners);
    else if (const ZrDbMText* const paragraphs = ofNote ? ofNote.get() : ZrDbMText::cast(&part))
        paragraphs->getBoundingPoints(corners);
    else if (const auto* const tolerance = ZrDbFcf::cast(&part))
        tolerance->getBoundingPoints(corners);
    std::vector<ZrGePoint2d> frame;
    if (corners.length() == 4)
        for (const ZrGePoint3d& corner : corners) {
            const ZrGePoint3d flat = toPlane * corner;
            if (height && std::fabs(flat.z - *height) > 1e-6 * (1 + std::fabs(*height)))
                return {};
            frame.emplace_back(flat.x, flat.y);
        }
    return frame;
}

// Also where most of it lies beside.
bool reachesInto(const std::vector<ZrGePoint2d>& frame, const std::vector<ZrGePoint2d>& outline)
{
    constexpr int places = 20; // on each side
    for (std::size_t i = 0; i < frame.size(); ++i)
        for (int k = 0; k < places; ++k)
            if (zr::contains(outline, frame[i] + (frame[(i + 1) % frame.size()] - frame[i]) * k / places))
                return true;
    return false;
}

std::vector<ZrGeLineSeg2d> sidesOf(const std::vector<ZrGePoint2d>& frame)
{
    std::vector<ZrGeLineSeg2d> sides;
    for (std::size_t i = 0; i < frame.size(); ++i)
        sides.emplace_back(frame[i], frame[(i + 1) % frame.size()]);
    return sides;
}

double levelOf(const SeenPart& flat, const ZrGeMatrix3d& toPlane)
{
    ZrDbExtents extents;
    const bool isKnown = flat.entity.getGeomExtents(extents) == Zorv::eOk;
    return isKnown ? (toPlane * (flat.toWorld * extents.minPoint())).z : 0;
}

// All of a text, which lies at that level of the plane.
bool areHidden(const std::vector<ZrGeLineSeg2d>& sides, double level, const ZrGeMatrix3d& toWorld,
               const DepthPicture& faces)
{
    SpaceCurves edges;
    for (const ZrGeLineSeg2d& side : sides) {
        const ZrGePoint2d from = side.startPoint(), to = side.endPoint();
        edges.push_back(std::make_unique<ZrGeLineSeg3d>(toWorld * ZrGePoint3d(from.x, from.y, level),
                                                        toWorld * ZrGePoint3d(to.x, to.y, level)));
    }
    return partsBefore(faces, std::move(edges)).empty();
}

std::vector<std::vector<ZrGePoint2d>> framesIn(ZrDbObjectId object, const ZrGeVector3d& normal,
                                               std::optional<double> height, Depths depths,
                                               const LeftOut& isLeftOut = {},
                                               const DepthPicture* faces = nullptr)
{
    std::vector<std::vector<ZrGePoint2d>> frames;
    if (!canHaveText(object))
        return frames;
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal), toWorld = toPlane.inverse();
    visitParts(object, depths, isLeftOut, [&](const SeenPart& part) {
        std::vector<ZrGePoint2d> frame = frameOf(part.entity, toPlane * part.toWorld, height);
        const double level = part.limits.empty() && !faces ? 0 : levelOf(part, toPlane);
        const auto isSeen = [&](ZrGePoint2d corner) {
            return part.isSeenAt(toWorld * ZrGePoint3d(corner.x, corner.y, level));
        };
        const auto isSideLeftOut = [&](const ZrGeLineSeg2d& side) {
            return isLeftOut({object, side, part.hiddenBy});
        };
        if (!frame.empty() && !(faces && areHidden(sidesOf(frame), level, toWorld, *faces)) &&
            (part.limits.empty() || std::ranges::any_of(frame, isSeen)) &&
            !(!part.hiddenBy.isNull() && std::ranges::all_of(sidesOf(frame), isSideLeftOut)))
            frames.push_back(std::move(frame));
        return true;
    });
    return frames;
}

// Hatches leave room for them.
void addTextsInside(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal,
                    std::vector<TracedLoop>& loops, std::optional<double> height, Depths depths,
                    const LeftOut& isLeftOut = {}, const DepthPicture* faces = nullptr)
{
    const std::vector<ZrGePoint2d> outline = outlineOf(loops.front());
    for (const ZrDbObjectId id : objects)
        for (const std::vector<ZrGePoint2d>& frame : framesIn(id, normal, height, depths, isLeftOut, faces)) {
            if (!reachesInto(frame, outline))
                continue;
            TracedLoop& loop = loops.emplace_back();
            loop.isText = true;
            loop.objects.append(id);
            for (const ZrGeLineSeg2d& side : sidesOf(frame))
                loop.curves.push_back(std::make_unique<ZrGeLineSeg2d>(side));
        }
}

eregion regionOf(const DisplayRect& box)
{
    eregion region;
    indexRegionOf(box.xMin, box.yMin, box.xMax, box.yMax, region);
    return region;
}

DisplayRect shownBox(ZrGePoint2d min, ZrGePoint2d max, double elevation)
{
    std::optional<DisplayRect> box;
    for (const double x : {min.x, max.x})
        for (const double y : {min.y, max.y}) {
            ZrGePoint3d corner(x, y, elevation);
            cvltd(corner.data());
            const DisplayRect here{corner.x, corner.y, corner.x, corner.y};
            box = box ? box->united(here) : here;
        }
    return *box;
}

std::pair<ZrGePoint2d, ZrGePoint2d> boxOf(const TracedLoop& loop)
{
    ZrGeBoundBlock2d all;
    for (const auto& curve : loop.curves) {
        ZrGePoint2d min, max;
        curve->boundBlock().getMinMaxPoints(min, max);
        all.extend(min);
        all.extend(max);
    }
    std::pair<ZrGePoint2d, ZrGePoint2d> box;
    all.getMinMaxPoints(box.first, box.second);
    return box;
}

double lengthOf(const TracedLoop& loop)
{
    double length = 0;
    for (const auto& curve : loop.curves)
        length += curve->inSpace().length();
    return length;
}

// Of what the loop encloses, but for the chords of bent curves.
ZrGePoint2d middleOf(const TracedLoop& loop)
{
    constexpr double tolerance = 1e-5;
    const std::vector<ZrGePoint2d> outline = outlineOf(loop, tolerance);
    ZrGeVector2d moment;
    double area = 0; // twice
    for (std::size_t i = 1; i + 1 < outline.size(); ++i) {
        const ZrGeVector2d a = outline[i] - outline[0], b = outline[i + 1] - outline[0];
        moment += (a + b) * (a.crossProduct(b) / 3);
        area += a.crossProduct(b);
    }
    return area == 0 ? outline[0] : outline[0] + moment / area;
}

// What rounding leaves between two places where curves meet at nearly the same one.
bool isSliver(const std::unique_ptr<ZrGeCurve2d>& curve)
{
    const ZrGePoint2d start = curve->startPoint();
    const double rounding = 4 * zr::roundingAt({start.x, start.y, 0});
    return start.distanceTo(curve->endPoint()) <= rounding && curve->inSpace().length() <= rounding;
}

// Of edges that lie on each other the oldest was followed, at whatever height. What lies at one height all
// the way round bounds the area without the others: nearest to the user's plane, if several do.
void keepToOneHeight(ZrDbObjectIdArray& boundary, const zr::CurveNet::Loop& loop,
                     const ZrDbObjectIdArray& objects, const TracedPlace& plane)
{
    const auto& up = plane.toPlane.entry[2];
    const ZrGeVector3d normal(up[0], up[1], up[2]);
    if (loop.shared.empty() || boundary.isEmpty() || zr::heightAbove(normal, boundary))
        return;
    using Heights = std::vector<std::pair<double, ZrDbObjectId>>;
    std::vector<Heights> sides;
    const auto isObject = [&](std::size_t tag) { return tag < static_cast<std::size_t>(objects.length()); };
    for (const std::vector<std::size_t>& tags : loop.shared) {
        if (!isObject(tags.front())) // it closes a gap
            continue;
        Heights& side = sides.emplace_back();
        for (const std::size_t tag : tags | std::views::filter(isObject)) {
            const ZrDbObjectId id = objects[static_cast<int>(tag)];
            if (const auto height = zr::heightAbove(normal, ZrDbObjectIdArray{id}))
                side.emplace_back(*height, id);
        }
    }
    const auto at = [](const Heights& side, double height) {
        return std::ranges::find_if(side, [&](const auto& each) { return zr::areLevel(each.first, height); });
    };
    std::optional<double> common;
    for (const auto& [height, id] : sides.front())
        if (std::ranges::all_of(sides, [&](const Heights& side) { return at(side, height) != side.end(); }) &&
            (!common || std::fabs(height - plane.level) < std::fabs(*common - plane.level)))
            common = height;
    if (!common)
        return;
    boundary.clear();
    for (const Heights& side : sides)
        if (const ZrDbObjectId id = at(side, *common)->second; !boundary.contains(id))
            boundary.append(id);
}

TracedArea areaOf(zr::FoundArea found, const ZrDbObjectIdArray& objects, const TracedPlace& plane)
{
    TracedArea area;
    area.result = found.isOnCurve       ? TraceResult::OnObject
                  : found.isBeside      ? TraceResult::Beside
                  : found.loops.empty() ? TraceResult::Open
                                        : TraceResult::Found;
    area.openEnds = std::move(found.openEnds);
    for (zr::CurveNet::Loop& each : found.loops) {
        TracedLoop& loop = area.loops.emplace_back();
        loop.curves = std::move(each.curves);
        if (loop.curves.size() > 1)
            std::erase_if(loop.curves, isSliver);
        loop.hasGap = each.hasGap;
        for (const std::size_t tag : each.tags)
            if (static_cast<int>(tag) < objects.length())
                loop.objects.append(objects[static_cast<int>(tag)]);
            else // a line that closes it
                loop.hasGap = true;
        keepToOneHeight(loop.objects, each, objects, plane);
    }
    return area;
}

bool userGoesOn()
{
    using namespace zr::WindowMessage;
    MSG message;
    return zr::peekMessage(message, nullptr, MouseMove, Wheel, zr::Take::Look) ||
           zr::peekMessage(message, nullptr, KeyDown, LastKey, zr::Take::Look);
}

// Asks now and then whether the user wants to wait any longer.
class Patience
{
public:
    explicit Patience(bool isForPointer) : m_isForPointer(isForPointer) {}

    bool isOver()
    {
        constexpr int between = 256;
        if (++m_looks % between == 0 && !wasOver())
            m_end = look();
        return wasOver();
    }
    bool wasOver() const { return m_end != TraceResult::Found; }
    TraceResult end() const { return m_end; }

private:
    TraceResult look() const
    {
        constexpr std::chrono::milliseconds unnoticed(60); // a pointer that comes later seems to stick
        if (!m_isForPointer)
            return zrdbHostApplicationServices()->userBreak() ? TraceResult::GivenUp : TraceResult::Found;
        const auto passed = Clock::now() - m_start;
        if (passed > std::chrono::seconds(getSysVarInt(L"HPQUICKPREVTIMEOUT")))
            return TraceResult::TooSlow;
        return passed > unnoticed && userGoesOn() ? TraceResult::GivenUp : TraceResult::Found;
    }

    using Clock = std::chrono::steady_clock;
    const bool m_isForPointer;
    const Clock::time_point m_start = Clock::now();
    int m_looks = 0;
    TraceResult m_end = TraceResult::Found;
};

using FindObjects = std::function<zr::PlaceOfCurves::Objects(ZrGePoint2d min, ZrGePoint2d max,
                                                             const zr::PlaceOfCurves::Objects& some)>;

TracedPlace placeIn(const ZrGeVector3d& normal, const ZrGePoint3d& point, double size,
                    std::optional<double> height = {}, Depths depths = Depths::All,
                    std::shared_ptr<const DepthPicture> faces = {})
{
    constexpr double longest = 1e6; // sizes
    return {{ZrGeMatrix3d::worldToPlane(normal), {point.x, point.y}, longest * size, height},
            point.z,
            depths,
            std::move(faces)};
}

TracedArea trace(const TracedPlace& plane, double size, double farthest,
                 const std::vector<ZrDbStub*>& objects, const FindObjects& find, const zr::GivesUp& givesUp,
                 const ZrGeVector2d* ray = nullptr, const LeftOut& isLeftOut = {})
{
    ZrDbObjectIdArray opened;
    const zr::PlaceOfCurves place{
        {objects.begin(), objects.end()},
        find,
        [&](zr::PlaceOfCurves::Object object, std::vector<zr::NetCurve>& curves) {
            const ZrDbObjectId id(static_cast<ZrDbStub*>(const_cast<void*>(object)));
            addCurvesOf(id, static_cast<std::size_t>(opened.length()), plane, givesUp, curves, isLeftOut);
            opened.append(id);
        },
        [](zr::PlaceOfCurves::Object object) {
            return isBody(static_cast<ZrDbStub*>(const_cast<void*>(object)));
        }};
    return areaOf(ray ? zr::areaAlong(*ray, plane.place, size, farthest, place, givesUp)
                      : zr::areaAround(plane.place, size, farthest, place, givesUp),
                  opened, plane);
}

std::vector<zr::NetCurve> curvesOf(const ZrDbObjectIdArray& objects, const TracedPlace& plane,
                                   const zr::GivesUp& givesUp, const LeftOut& isLeftOut)
{
    std::vector<zr::NetCurve> curves;
    for (int i = 0; i < objects.length() && !givesUp(); ++i)
        addCurvesOf(objects[i], static_cast<std::size_t>(i), plane, givesUp, curves, isLeftOut);
    return curves;
}

enum class Joined { Ends, Sides }; // to what an end goes on
TracedArea traceAcrossGaps(const ZrDbObjectIdArray& objects, const TracedPlace& plane, double gap,
                           Joined joins, const zr::GivesUp& givesUp, const LeftOut& isLeftOut = {})
{
    std::vector<zr::NetCurve> curves = curvesOf(objects, plane, givesUp, isLeftOut);
    if (joins == Joined::Sides)
        std::ranges::move(linesToSides(curves, gap, static_cast<std::size_t>(objects.length()), givesUp),
                          std::back_inserter(curves));
    auto loops = zr::CurveNet(std::move(curves), gap, givesUp).around(plane.place);
    return areaOf(loops ? zr::FoundArea{std::move(*loops), false, false, {}}
                        : zr::FoundArea{{}, true, false, {}},
                  objects, plane);
}

} // namespace

std::vector<std::vector<ZrGePoint2d>> framesOfTexts(ZrDbObjectId object, const ZrGeVector3d& normal,
                                                    std::optional<double> height)
{
    return framesIn(object, normal, height, Depths::All);
}

std::set<ZrDbObjectId>
hidersOf(ZrDbObjectId object, const ZrDbObjectIdArray& edges, const ZrGeVector3d& normal,
         const ZrGePoint3d& point, double size, double closeness,
         const std::function<std::vector<ZrGePoint2d>(const ZrGeCurve2d& edge)>& endsOn)
{
    ZrGeTol near;
    near.setEqualPoint(closeness);
    std::map<ZrDbObjectId, std::vector<ZrGePoint2d>> ends; // by what hides them
    std::vector<zr::NetCurve> none;
    const auto visitEdges = [&](ZrDbObjectId id, const LeftOut& visit) {
        addCurvesOf(
            id, 0, placeIn(normal, point, size), [] { return false; }, none, visit);
    };
    const LeftOut keepEnds = [&](const TracedEdge& edge) {
        if (!edge.hiddenBy.isNull())
            std::ranges::copy(endsOn(edge.curve), std::back_inserter(ends[edge.hiddenBy]));
        return true;
    };
    visitEdges(object, keepEnds);
    framesIn(object, normal, {}, Depths::All, keepEnds);
    const LeftOut dropThoseOnSeen =
        [&](const TracedEdge& edge) { // the wall behind furniture that stands at it
            for (auto& [hider, places] : ends)
                if (edge.hiddenBy.isNull())
                    std::erase_if(places, [&](ZrGePoint2d place) { return edge.curve.isOn(place, near); });
            return true;
        };
    for (const ZrDbObjectId edge : ends.empty() ? ZrDbObjectIdArray() : edges) {
        visitEdges(edge, dropThoseOnSeen);
        for (const std::vector<ZrGePoint2d>& frame : framesOfTexts(edge, normal, {}))
            for (const ZrGeLineSeg2d& side : sidesOf(frame)) // of a text across a hidden line
                dropThoseOnSeen({edge, side, {}});
    }
    std::set<ZrDbObjectId> hiders;
    for (const auto& [hider, places] : ends)
        if (!places.empty())
            hiders.insert(hider);
    return hiders;
}

bool stopShort(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal, const ZrGePoint3d& point,
               double size, double gap)
{
    const zr::GivesUp never = [] { return false; };
    return !linesToSides(curvesOf(objects, placeIn(normal, point, size), never, {}), gap, 0, never).empty();
}

TracedArea traceAmong(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal, const ZrGePoint3d& point,
                      double size, const TraceAmong& choice)
{
    constexpr double farthest = 1e6; // sizes
    std::vector<ZrDbStub*> stubs;
    for (const ZrDbObjectId id : objects)
        stubs.push_back(id);
    TracedPlace plane = placeIn(normal, point, size, choice.height);
    plane.cutAt = choice.cutAt;
    plane.atAnyHeight = choice.atAnyHeight;
    const zr::GivesUp never = [] { return false; };
    TracedArea area =
        choice.gap > 0
            ? traceAcrossGaps(objects, plane, choice.gap, Joined::Sides, never, choice.isLeftOut)
            : trace(
                  plane, size, farthest * size, stubs,
                  [](ZrGePoint2d, ZrGePoint2d, const zr::PlaceOfCurves::Objects& some) { return some; },
                  never, nullptr, choice.isLeftOut);
    if (area.result == TraceResult::Found)
        addTextsInside(objects, normal, area.loops, choice.height, Depths::All, choice.isLeftOut);
    return area;
}

namespace
{

// The index knows no place of what was drawn far beside the rest, until all is drawn anew.
class FarObjects
{
public:
    static bool has(const ZrDbStub* object) { return object->graphics->extents == invalid_ixt; }

    const zr::FlatBox& boxOf(ZrDbStub* object) // in the plane
    {
        const auto [known, isNew] = m_boxes.try_emplace(object);
        if (isNew) {
            const ZrDbObjectPointer<ZrDbEntity> entity{ZrDbObjectId(object)};
            ZrDbExtents extents;
            known->second = {{-HUGE_VAL, -HUGE_VAL}, {HUGE_VAL, HUGE_VAL}};
            if (entity && entity->getGeomExtents(extents) == Zorv::eOk && extents.isValid()) {
                extents.transformBy(m_toPlane);
                const ZrGePoint3d &min = extents.minPoint(), &max = extents.maxPoint();
                known->second = {{min.x, min.y}, {max.x, max.y}};
            }
        }
        return known->second;
    }

private:
    ZrGeMatrix3d m_toPlane = ZrGeMatrix3d::worldToPlane(planeNormal());
    std::unordered_map<const ZrDbStub*, zr::FlatBox> m_boxes;
};

// What is looked at: twice as far as the view reaches, from everywhere in it.
class SearchedPlace
{
public:
    SearchedPlace(const ZrGePoint3d& localPoint, const TraceChoice& choice)
        : m_point(localPoint), m_choice(choice)
    {
        ZrGePoint3d shown = localPoint;
        cvltd(shown.data());
        m_shown = {shown.x, shown.y};
        m_heights = otherHeights();
    }

    TracedArea trace()
    {
        Patience patience(m_choice.followsPointer);
        const zr::GivesUp givesUp = [&] { return patience.isOver(); };
        const double gap = getSysVarReal(L"HPGAPTOL");
        TracedArea area = traceBeforeFaces(givesUp);
        const bool mayHaveGap = area.result == TraceResult::Open || area.result == TraceResult::Found;
        for (const Joined joins : {Joined::Ends, Joined::Sides})
            if (mayHaveGap && !area.hasGap() && gap > 0 && !patience.wasOver())
                if (TracedArea joined = traceByAndBy(gap, joins, area, givesUp);
                    joined.result == TraceResult::Found &&
                    (area.result == TraceResult::Open || joined.hasGap()))
                    area = std::move(joined);
        if (patience.wasOver())
            return {patience.end(), {}, {}, {}};
        if (area.result == TraceResult::Found && wantsIslands())
            addTextsInside(objectsIn(shownColumn(boxOf(area.loops.front()))), planeNormal(), area.loops,
                           height(), Depths::Shown, {}, hidesTexts(*GetCurVP()) ? m_faces.get() : nullptr);
        return area;
    }

    // What surrounds the point in the picture, at whatever height.
    ZrDbObjectIdArray seenAround(const LocalVector& sight) const
    {
        const ZrViewport& viewport = *GetCurVP();
        const pview& view = viewport.settings().view;
        const double size = view.height;
        TracedPlace picture = placeIn(planeNormal(), m_point, size, {}, Depths::Shown,
                                      hidingFaces(viewport, view, viewport.scale().window));
        ZrGeMatrix3d alongSight;
        for (int i = 0; i < 2; ++i) {
            alongSight.entry[i][2] = -sight.numbers()[i] / sight.z;
            alongSight.entry[i][3] = sight.numbers()[i] / sight.z * m_point.z;
        }
        picture.toPlane = alongSight * picture.toPlane;
        std::vector<ZrDbStub*> objects;
        octtree()->find(regionOf(around(all)), workingInPaperSpace(), objects);
        const auto find = [&](ZrGePoint2d min, ZrGePoint2d max, zr::PlaceOfCurves::Objects some) {
            const eregion region = regionOf(shownBox(min, max, m_point.z));
            std::erase_if(some, [&](zr::PlaceOfCurves::Object each) {
                return ZrOcttree::entityDisjoint(region, static_cast<ZrDbStub*>(const_cast<void*>(each)));
            });
            return some;
        };
        Patience patience(m_choice.followsPointer);
        TracedArea seen =
            ::trace(picture, size, farthest(), objects, find, [&] { return patience.isOver(); });
        return seen.result == TraceResult::Found ? seen.loops.front().objects : ZrDbObjectIdArray();
    }

private:
    static bool wantsIslands() { return getSysVarInt(L"HPISLANDDETECTIONMODE") != 0; }

    std::optional<double> height() const
    {
        return m_choice.inPlaneOnly ? std::optional(m_point.z) : std::nullopt;
    }

    // Where all is seen that lies over such a place of the plane, or below it: from aside that is elsewhere.
    DisplayRect shownColumn(std::pair<ZrGePoint2d, ZrGePoint2d> box) const
    {
        DisplayRect shown = shownBox(box.first, box.second, m_point.z);
        for (const double height : m_heights)
            shown = shown.united(shownBox(box.first, box.second, height));
        return shown;
    }

    // Who stands in a room has a part of it behind his eye.
    static bool isRoundEye()
    {
        return GetCurVP()->projection().isPerspective() && planeNormal().isParallelTo(ZrGeVector3d::kZAxis);
    }

    eregion columnOf(ZrGePoint2d min, ZrGePoint2d max) const
    {
        if (!isRoundEye())
            return regionOf(shownColumn({min, max}));
        xtstruc box;
        box.add(inWorld(LocalPoint::ofNumbers({min.x, min.y, m_point.z})));
        box.add(inWorld(LocalPoint::ofNumbers({max.x, max.y, m_point.z})));
        return indexColumnOf(box, workingInPaperSpace());
    }

    std::vector<double> otherHeights() const // the lowest and the highest one, as far as they are looked at
    {
        const xtstruc extents = spaceExtents(workingInPaperSpace());
        if (m_choice.inPlaneOnly || isSeenStraight() || extents.isEmpty() ||
            GetCurVP()->projection().isPerspective())
            return {};
        std::vector<double> heights;
        for (const ZrGePoint3d& corner : zr::cornersOf(extents.min, extents.max))
            heights.push_back(LocalPoint::fromWorld(corner).numbers().z);
        const auto [lowest, highest] = std::ranges::minmax(heights);
        return {lowest, highest};
    }

    DisplayRect around(double share) const // of the view
    {
        const ViewportSettings& settings = GetCurVP()->settings();
        const double height = share * settings.view.height;
        return DisplayRect::around(m_shown, 2 * height * settings.aspectRatio, 2 * height);
    }

    // Ends that are to be joined can lie anywhere. Most areas are small, so what lies near is tried first: an
    // outline that lies in the searched box is the right one. It lies within what closes without that.
    TracedArea traceByAndBy(double gap, Joined joins, const TracedArea& closed,
                            const zr::GivesUp& givesUp) const
    {
        TracedArea area;
        const DisplayRect nearby = around(all), everywhere = closed.loops.empty()
                                                                 ? withAllDrawn(nearby)
                                                                 : shownColumn(boxOf(closed.loops.front()));
        for (DisplayRect searched : {around(0.03), around(0.125), around(0.5), nearby, everywhere}) {
            if (searched.contains(everywhere))
                searched = everywhere;
            const TracedPlace plane{{ZrGeMatrix3d::worldToPlane(planeNormal()),
                                     {m_point.x, m_point.y},
                                     2 * std::max(searched.width(), searched.height()),
                                     height()},
                                    m_point.z,
                                    Depths::Shown,
                                    m_faces};
            const ZrDbObjectIdArray objects = m_choice.among.isEmpty() ? objectsIn(searched) : m_choice.among;
            constexpr int most = 100'000; // beyond the view: more would take seconds
            if (!nearby.contains(searched) && objects.length() > most)
                break;
            area = traceAcrossGaps(objects, plane, gap, joins, givesUp);
            if (givesUp() || searched == everywhere ||
                (area.result == TraceResult::Found &&
                 searched.contains(shownColumn(boxOf(area.loops.front())))))
                break;
        }
        return area;
    }

    TracedArea traceBeforeFaces(const zr::GivesUp& givesUp)
    {
        constexpr int mostLooks = 4; // each time beyond what was found, which may go on there
        if (m_choice.inPlaneOnly)    // whatever stands over it
            return traceAtOnce(givesUp);
        StraightLook look(m_point);
        m_faces = look.faces();
        TracedArea area = traceAtOnce(givesUp);
        for (int i = 0; i < mostLooks && m_faces && !m_choice.followsPointer && !area.loops.empty(); ++i) {
            const auto [min, max] = boxOf(area.loops.front());
            if (!look.reachOver(min, max))
                break;
            m_faces = look.faces();
            area = traceAtOnce(givesUp);
        }
        return area;
    }

    // Most areas end near the view. Where they don't, islands and parts of the outline may lie farther off.
    TracedArea traceAtOnce(const zr::GivesUp& givesUp) const
    {
        const DisplayRect nearby = around(all);
        TracedArea area = traceIn(nearby, givesUp);
        if (!m_choice.among.isEmpty() || area.result == TraceResult::OnObject)
            return area;
        if (area.result != TraceResult::Found) {
            const DisplayRect everywhere = withAllDrawn(nearby);
            return m_choice.followsPointer || everywhere == nearby ? std::move(area)
                                                                   : traceIn(everywhere, givesUp);
        }
        const DisplayRect outline = shownColumn(boxOf(area.loops.front()));
        return nearby.contains(outline) ? std::move(area) : traceIn(outline, givesUp);
    }

    TracedArea traceIn(const DisplayRect& searched, const zr::GivesUp& givesUp) const
    {
        std::vector<ZrDbStub*> objects;
        if (m_choice.among.isEmpty())
            octtree()->find(isRoundEye()
                                ? indexColumnOf(spaceExtents(workingInPaperSpace()), workingInPaperSpace())
                                : regionOf(searched),
                            workingInPaperSpace(), objects);
        for (const ZrDbObjectId each : m_choice.among)
            objects.push_back(each);
        // Of edges that lie on each other the oldest bounds the area, however the index has them, but what
        // was traced from a picture comes before that.
        constexpr std::size_t most = 100'000; // more would take the pointer too long
        if (objects.size() <= most)
            std::ranges::sort(objects, {}, &ZrDbStub::handle);
        std::ranges::stable_partition(objects,
                                      [](ZrDbStub* each) { return !isOf(each, ZrDbRasterImage::desc()); });
        FarObjects far;
        const auto find = [&](ZrGePoint2d min, ZrGePoint2d max, const zr::PlaceOfCurves::Objects& some) {
            const eregion region = columnOf(min, max);
            zr::PlaceOfCurves::Objects found;
            for (const zr::PlaceOfCurves::Object each : some) {
                auto* const object = static_cast<ZrDbStub*>(const_cast<void*>(each));
                if (far.has(object) ? far.boxOf(object).meets({min, max})
                                    : !ZrOcttree::entityDisjoint(region, object))
                    found.push_back(each);
            }
            return found;
        };
        const double size = GetCurVP()->settings().view.height;
        return ::trace(placeIn(planeNormal(), m_point, size, height(), Depths::Shown, m_faces), size,
                       farthest(), objects, find, givesUp, wantsIslands() ? nullptr : &m_choice.ray);
    }

    static DisplayRect withAllDrawn(DisplayRect box)
    {
        const xtstruc extents = spaceExtents(workingInPaperSpace());
        if (!extents.isEmpty())
            for (const ZrGePoint3d& corner : zr::cornersOf(extents.min, extents.max)) {
                ZrGePoint3d shown = LocalPoint::fromWorld(corner).numbers();
                cvltd(shown.data());
                box = box.united({shown.x, shown.y, shown.x, shown.y});
            }
        return box;
    }

    double farthest() const // to the farthest corner of the drawing
    {
        const xtstruc extents = spaceExtents(workingInPaperSpace());
        double farthest = all * GetCurVP()->settings().view.height;
        if (!extents.isEmpty())
            for (const ZrGePoint3d& corner : zr::cornersOf(extents.min, extents.max))
                farthest = std::max(farthest, LocalPoint::fromWorld(corner).numbers().distanceTo(m_point));
        return farthest;
    }

    static constexpr double all = 2;
    const ZrGePoint3d m_point;
    const TraceChoice& m_choice;
    ZrGePoint2d m_shown;
    std::vector<double> m_heights;
    std::shared_ptr<const DepthPicture> m_faces;
};

} // namespace

static TracedArea traceBelowOrAbove(const ZrGePoint3d& localPoint, const TraceChoice& choice)
{
    if (!choice.inPlaneOnly && isOnWallSeenAslant()) {
        TraceChoice inPlane = choice;
        inPlane.inPlaneOnly = true;
        if (TracedArea area = SearchedPlace(localPoint, inPlane).trace(); area.result == TraceResult::Found)
            return area;
    }
    return SearchedPlace(localPoint, choice).trace();
}

static bool liesAt(double height, const TracedArea& area)
{
    const auto own = area.result == TraceResult::Found ? heightOfArea(area.loops.front()) : std::nullopt;
    return own && std::fabs(*own - height) <= 1e-6 * (1 + std::fabs(height));
}

// Who clicks in a slanted view means the outline that he sees round the pointer. The user's plane comes
// first, then what lies nearer to the eye. None: it isn't level, or nothing was clicked.
static std::optional<TracedArea> traceAsSeen(const ZrGePoint3d& localPoint, const TraceChoice& choice)
{
    if (choice.inPlaneOnly || !choice.among.isEmpty() || !isClickedFreely() || isSeenStraight() ||
        GetCurVP()->projection().isPerspective())
        return {};
    const LocalVector sight = LocalVector::fromWorld(wayToWhatIsMeant());
    constexpr double edgeOn = 1e-3;
    if (std::fabs(sight.z) < edgeOn)
        return {};
    std::set<double> heights;
    for (const ZrDbObjectId id : SearchedPlace(localPoint, choice).seenAround(sight)) {
        ZrDbObjectIdArray one;
        one.append(id);
        if (const auto height = zr::heightAbove(planeNormal(), one))
            heights.insert(sight.z > 0 ? -*height : *height);
    }
    for (const double each : heights) {
        const double height = sight.z > 0 ? -each : each;
        const ZrGePoint3d place = localPoint + sight.numbers() * ((height - localPoint.z) / sight.z);
        TracedArea area = traceBelowOrAbove(place, choice);
        area.place = place;
        if (liesAt(height, area))
            return area;
    }
    return {};
}

// Thick objects and filled symbols hide the ground below their top. None: nothing of them was clicked, or one
// works on the ground.
static std::optional<TracedArea> traceOnTop(const ZrGePoint3d& localPoint, const TraceChoice& choice)
{
    const ZrViewport& viewport = *GetCurVP();
    const bool isPlan = isSeenStraight();
    if (choice.inPlaneOnly || !choice.among.isEmpty() || !isClickedFreely() ||
        getSysVarInt(L"UCSDETECT") != 1 || (isPlan && !hidesLines(viewport)))
        return {};
    const std::optional<SeenTop> top = topUnder(localPoint);
    if (!top)
        return {};
    const ZrGePoint3d place = LocalPoint::fromWorld(top->place).numbers();
    TraceChoice onTop = choice;
    onTop.inPlaneOnly = !isPlan; // from aside the ground is seen elsewhere
    TracedArea area = SearchedPlace(place, onTop).trace();
    area.place = place;
    if (area.result != TraceResult::Found)
        return {};
    const ZrDbObjectIdArray& outline = area.loops.front().objects;
    if (!outline.contains(top->object) && !zr::meetAt(planeNormal(), outline, place.z))
        return {};
    if (choice.before && !zr::areLevel(choice.before->height, place.z))
        return TracedArea{TraceResult::OnOtherFace, place, {}, {}};
    area.isOnTop = top->isThick;
    area.height = place.z;
    return area;
}

// Its area would be that of its shadow, or of something behind it. In a plan floors lie at many heights, and
// outlines have their own.
static bool isOnOtherFace(const ZrGePoint3d& localPoint, const TracedArea& area)
{
    const ZrViewport& viewport = *GetCurVP();
    const bool isPlan = isSeenStraight(), isFound = area.result == TraceResult::Found;
    if (!isClickedFreely() || getSysVarInt(L"UCSDETECT") != 1 || (isPlan && !hidesLines(viewport)) ||
        (isFound && zr::heightAbove(planeNormal(), area.loops.front().objects)))
        return false;
    const std::optional<DrawingFace> face = faceUnder(localPoint);
    const double near = 1e-6 * viewport.settings().view.height;
    return face && face->place.distanceTo(inWorld(LocalPoint::ofNumbers(localPoint))) > near &&
           !(isPlan && isFound && !area.loops.front().objects.contains(face->entity));
}

// Solids and symbols reach from one height to another.
static std::optional<double> heightOfNumbers(const ZrGePoint3d& localPoint, const TracedArea& area)
{
    if (area.result != TraceResult::Found || !documentInput()->tentativeIsTyped || heightOfArea(area))
        return {};
    const ZrDbObjectIdArray& outline = area.loops.front().objects;
    if (!isLevelTyped())
        return topOverNumbers(localPoint, outline);
    return std::any_of(outline.begin(), outline.end(), isBody) ? std::optional(localPoint.z) : std::nullopt;
}

TracedArea traceArea(const ZrGePoint3d& localPoint, const TraceChoice& choice)
{
    ZrGePoint3d shown = localPoint;
    if (!octtree() || !cvltd(shown.data()))
        return {};
    if (auto onTop = traceOnTop(localPoint, choice))
        return *std::move(onTop);
    TracedArea area = traceBelowOrAbove(localPoint, choice);
    area.place = localPoint;
    if (!liesAt(localPoint.z, area))
        if (auto seen = traceAsSeen(localPoint, choice))
            return *std::move(seen);
    const bool isOver = area.result == TraceResult::GivenUp || area.result == TraceResult::TooSlow;
    const bool isBelowTop = choice.before && choice.before->isOnTop && area.result == TraceResult::Found &&
                            !zr::meetAt(planeNormal(), area.loops.front().objects, choice.before->height);
    if (choice.keepsPlane && !isOver && (isBelowTop || isOnOtherFace(localPoint, area)))
        return {TraceResult::OnOtherFace, localPoint, {}, {}};
    area.height = heightOfNumbers(localPoint, area);
    if (choice.before && area.height && !zr::areLevel(choice.before->height, *area.height))
        return {TraceResult::OnOtherFace, localPoint, {}, {}};
    return area;
}

// What the user can do about it, until he wants to hear it no more.
static void advise(const wchar_t* dialog)
{
    const CommandStackItem* const running = GetCurrentCommand();
    const QnHostTaskDialogKeyValue values[] = {
        {L"FeatureName", running ? running->shownName().c_str() : L""}};
    QnHostTaskDialog advice;
    if (mayShowFileDialog(0) &&
        advice.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), dialog, values, 1))
        advice.showDialog({});
}

// Of the only plane in which they may all lie. Null: of none.
static ZrGeVector3d commonNormal(const ZrDbObjectIdArray& objects)
{
    ZrGeVector3d first;
    for (const ZrDbObjectId id : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        ZrGePlane plane;
        ZrDb::Planarity planarity = ZrDb::kNotPlanar;
        if (!entity || entity->getPlane(plane, planarity) != Zorv::eOk || planarity == ZrDb::kNotPlanar)
            return {};
        if (planarity == ZrDb::kPlanar)
            return plane.normal();
        ZrGePoint3d start, end;
        if (const auto* const line = ZrDbCurve::cast(entity);
            !line || line->getStartPoint(start) != Zorv::eOk || line->getEndPoint(end) != Zorv::eOk)
            return {};
        if (!first.isZeroLength() && !first.isParallelTo(end - start))
            return first.crossProduct(end - start).normal();
        first = end - start;
    }
    return {};
}

// As a roof does. Surveyed places lie at heights of their own, and mean the plan.
static bool slopes(const ZrDbObjectIdArray& outline)
{
    const ZrGeVector3d normal = commonNormal(outline);
    return !normal.isZeroLength() && !normal.isParallelTo(planeNormal()) && zr::heightAbove(normal, outline);
}

// A ball or a roof in a plan hides what lies at its foot.
static bool liesBelowSlope(const TracedArea& area)
{
    const ZrDbObjectIdArray& outline = area.loops.front().objects;
    const double height = heightOfArea(area).value_or(planeElevation());
    return std::any_of(outline.begin(), outline.end(), isBody) &&
           isBelowSlope({area.place.x, area.place.y, height}, outline);
}

TracedArea traceAreaOrTell(const ZrGePoint3d& localPoint, const TraceChoice& choice)
{
    DeadEnds& marks = GetDocGlobals()->part<DeadEnds>();
    marks.erase();
    TracedArea area = traceArea(localPoint, choice);
    if (area.result == TraceResult::OnObject) {
        say(Message::PointOnObject);
        advise(L"ZrCore.PointInBoundary");
    } else if (area.result == TraceResult::Beside) {
        say(Message::PointBeside);
    } else if (area.result == TraceResult::OnOtherFace) {
        say(Message::PointOnOtherFace);
    } else if (area.result == TraceResult::Open) {
        for (const ZrGePoint2d end : area.openEnds)
            marks.add({end.x, end.y, localPoint.z});
        const bool isMarked = marks.show();
        say(isMarked ? Message::AreaIsOpenThere : Message::AreaIsOpen);
        advise(isMarked ? L"Hatch.BoundaryDefinitionErrorRC" : L"Hatch.BoundaryDefinitionErrorNRC");
    } else if (area.hasGap()) {
        sayLoss(Message::GapsAreJoined);
    }
    if (area.result == TraceResult::Found && (slopes(area.loops.front().objects) || liesBelowSlope(area)))
        sayLoss(Message::AreaSlopes);
    else if (area.result == TraceResult::Found && isHeightDoubtful(area.loops.front()))
        sayLoss(Message::AreaHasSeveralHeights);
    return area;
}

bool TracedArea::hasGap() const
{
    return !loops.empty() && loops.front().hasGap;
}

AreaMark TracedLoop::mark() const
{
    const auto [min, max] = boxOf(*this);
    return {min, max, middleOf(*this), lengthOf(*this)};
}

AreaMark TracedArea::mark() const
{
    return loops.empty() ? AreaMark() : loops.front().mark();
}

bool AreaMark::operator==(const AreaMark& other) const
{
    const double near = 1e-7 * length; // a corner may lie that far off when the view is large
    const double side = 1e-4 * length; // both parts of a rectangle that a diagonal divides differ in it alone
    return min.distanceTo(other.min) <= near && max.distanceTo(other.max) <= near &&
           std::fabs(length - other.length) <= near && middle.distanceTo(other.middle) <= side;
}
