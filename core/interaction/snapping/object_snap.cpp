/*
 * Answers a request for an object snap and publishes what was found. The pointer is turned into
 * display coordinates and searched in the current viewport and, when that is a sheet, in the
 * floating viewports under it too. Pointer and bases go behind the sheet for such a search, and
 * its results are lifted back onto it, so that all candidates compete by distance. A choice made
 * with Tab overrides the nearest one. Only then are the caller's point, osnpoint, the input point
 * event and the expression filled; snapUnder stops at the search and leaves these records alone.
 */
#include "snapping/object_snap.h"

#include <algorithm>
#include <iterator>
#include <optional>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/snap_records.h"
#include "database/classic_print.h"
#include "database/local_points.h"
#include "database/ZrDbImpEntity.h"
#include "geometry/curves3d.h"
#include "regeneration/LinesBehindFaces.h"
#include "regeneration/ReachingSheet.h"
#include "regeneration/seen_surfaces.h"
#include "requests/DocumentInput.h"
#include "requests/last_point.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/ZrPoint.h"
#include "snapping/DizuDive.h"
#include "snapping/message_names.h"
#include "snapping/PacqNode.h"
#include "snapping/private/ObjectSnapSearch.h"
#include "snapping/private/tracking_ways.h"
#include "snapping/SnapCycle.h"
#include "snapping/TrackingPoints.h"
#include "snapping/ZrEdOsnapHelper.h"
#include "variables/system_variables.h"
#include "viewports/sheet_places.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

std::vector<ZrDbCustomOsnapMode*> workingOsmodes;

namespace
{
// Bits that may be combined: 3 sets both. The second one counts only when the caller of osnap also
// passes negZ.
constexpr int ignoresHatches = 0x1, ignoresBelowUser = 0x2; // of OSOPTIONS

ZrGePoint2d displayOf(const ZrViewport& viewport, const ZrGePoint3d& world)
{
    const ZrGePoint3d seen = viewport.cvwtd(world);
    return {seen.x, seen.y};
}

// Ways may begin on the sheet where a viewport shows ends and edges.
void addStartsBehind(const ObjectSnapSearch& search, const ZrViewport& floating, const ZrViewport& sheet)
{
    PathStarts behind;
    search.addPathStarts(behind);
    PathStarts& starts = currentTrackingPoints()->starts();
    // An end is dropped when its curve has no counterpart on the sheet, so each one that is added
    // has a curve to go on along.
    const auto lift = [&](const std::vector<PathStarts::End>& from, std::vector<PathStarts::End>& to) {
        for (const PathStarts::End& end : from)
            if (auto curve = edgeOnSheet(*end.curve, floating, sheet))
                to.push_back({onSheet(floating, sheet, end.place), std::move(curve), end.entity});
    };
    // Ends are taken only while there are none yet, from the sheet or a viewport visited before;
    // parallels and edges add up over all viewports.
    if (starts.ends.empty())
        lift(behind.ends, starts.ends);
    lift(behind.parallel, starts.parallel);
    for (const auto& edge : behind.edges)
        if (auto curve = edgeOnSheet(*edge, floating, sheet))
            starts.edges.push_back(std::move(curve));
}

// A sheet is also snapped to what its viewports show; the nearest place counts.
void lookThroughViewports(const ZrViewport& sheet, const ZrGePoint2d& pointer, const SnapQuestion& question,
                          FoundSnap& best, std::vector<FoundSnap>& all)
{
    const ZrPoint<int> pixel = sheet.displayToPixel(pointer);
    for (ALLVISWNDSIterHelper each; !each.done(); each.next()) {
        const ZrViewport& floating = *GetCurVP();
        if (floating.isPaperspace() || !floating.PointInViewport(pixel.x, pixel.y))
            continue;
        // A fresh copy for each viewport: the bases are changed below, and the next viewport must
        // start from those of the sheet.
        SnapQuestion behind = question;
        behind.typed.reset(); // it lies on the sheet
        behind.isThroughSheet = true;
        for (ZrGePoint3d& base : behind.bases) {
            // From the world of the sheet to its display, through the viewport to the display
            // behind, and from there to the model at display depth 0.
            const ZrGePoint2d place = behindSheet(floating, displayOf(sheet, base));
            base = floating.cvdtw({place.x, place.y, 0});
        }
        ObjectSnapSearch search(floating, behindSheet(floating, pointer), behind);
        FoundSnap found = search.run();
        if (dragret) {
            addStartsBehind(search, floating, sheet);
            search.rememberCentres(GetDocGlobals()->part<DizuDive>(), &sheet);
        }
        // The model point must be saved before the sheet point replaces it. Only open snaps keep
        // an edge; without one, record has no edge to save for a closed snap.
        const auto lift = [&](FoundSnap& snap) {
            snap.inModel = snap.point;
            snap.point = onSheet(floating, sheet, snap.point);
            snap.base = onSheet(floating, sheet, snap.base);
            snap.edge = snap.isOpen ? edgeOnSheet(*snap.edge, floating, sheet) : nullptr;
            snap.viewport = floating.vportEntityId();
        };
        // An open snap needs its curve to be decided later, so it is of no use when the curve
        // can't be brought onto the sheet.
        const auto isLost = [](const FoundSnap& snap) { return snap.isOpen && !snap.edge; };
        std::ranges::for_each(search.all(), lift);
        std::ranges::remove_copy_if(search.all(), std::back_inserter(all), isLost);
        // Lifting leaves the distance as it is, so it can be compared first. On a tie the earlier
        // one stays: with a best of 3, another 3 is passed over and a 2 replaces it.
        if (!found.mode || (best.mode && found.distance >= best.distance))
            continue;
        lift(found);
        if (!isLost(found))
            best = found;
    }
}

// Stepped through with the Tab key; null: the nearest one counts.
const FoundSnap* chosenByTab(const ZrGePoint2d& pointer, bool isTab, const std::vector<FoundSnap>& all)
{
    SnapCycle& cycle = *currentSnapCycle();
    const FoundSnap* const chosen = cycle.current(pointer);
    if (!isTab)
        return chosen;
    // The first Tab at a place starts the cycle with the candidates, later ones step on. The
    // current one is asked for again below, since both calls change it.
    if (chosen)
        cycle.step();
    else
        cycle.begin(pointer, all);
    return cycle.current(pointer);
}

// The last point; of a dragged grip what stays next to it.
std::vector<ZrGePoint3d> basesFor(int modes)
{
    ZrArray<ZrGePoint3d> own;
    const ZrEdOsnapHelper* const helper = ZrEdOsnapHelper::current();
    // The helper's points count only if it reports success; otherwise the last point serves as the
    // single base.
    if (helper && helper->getLogicalOsnapBasePoints(modes, own) == Zorv::eOk)
        return {own.begin(), own.end()};
    return {inWorld(lastPoint())};
}

// Who asks for a kind of place means it wherever he touches the object.
ZrArray<ZrDbObjectId> pulledObjects(int modes)
{
    const ZrEdOsnapHelper* const helper = ZrEdOsnapHelper::current();
    // Modes that equal the running ones in OSMODE count as not asked for, and only then are the
    // pulled objects passed on.
    const bool isAsked = modes != (getSysVarInt(L"OSMODE") & SnapMode::All);
    return helper && !isAsked ? helper->pulled : ZrArray<ZrDbObjectId>();
}

PacqExpression expressionOf(const FoundSnap& found, const double* local)
{
    std::vector<PacqArgsOsnapRec> entities{
        {found.entity, found.marker, found.mode, found.viewport, found.inModel}};
    // Only an intersection has a second object. It shares mode, viewport and model point with the
    // first, but gets marker 0.
    if (!found.other.isNull())
        entities.push_back({found.other, 0, found.mode, found.viewport, found.inModel});
    return pacqOpOsnap(found.mode, std::move(entities), local);
}

void tellWatchers(const FoundSnap& found)
{
    InputPointEvent& shown = currentInputPointManager()->pointInfo();
    shown.history |= PointHistory::ObjectSnapped;
    shown.osnappedPoint = found.point;
    // The three arrays grow together, so that the same index means the same object in each: one
    // entry for an ordinary snap, two for an intersection.
    for (const ZrDbObjectId id : {found.entity, found.other}) {
        if (id.isNull())
            continue;
        InputPointEvent::Entities path;
        path.append(id);
        shown.keyPointEntities.append(id);
        shown.nestedKeyPointEntities.append(path);
        shown.keyPointGsSelectionMark.append(id == found.entity ? found.marker : 0);
    }
    if (found.custom)
        shown.customOsnapModes.append(const_cast<ZrDbCustomOsnapMode*>(found.custom));
}

// What commands go on from: a straight edge's ends; an arc's centre, radius and angles.
void recordEdge(const ZrGeCurve3d& edge)
{
    // Stays 0 for curves that are neither straight segments nor circular arcs.
    osnpoint.savedKind = 0;
    if (edge.type() == ZrGe::kLineSeg3d) {
        osnpoint.savedKind = 1;
        cvwtl(edge.startPoint().data(), osnpoint.savedStart.data());
        cvwtl(edge.endPoint().data(), osnpoint.savedEnd.data());
    } else if (const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(&edge)) {
        // Relies on record having set entityKind before. The end then holds no point but numbers:
        // a quarter arc of radius 5 that starts at angle 0 gives 5, 0 and about 1.57.
        osnpoint.savedKind = osnpoint.entityKind;
        cvwtl(arc->center().data(), osnpoint.savedStart.data());
        osnpoint.savedEnd.set(arc->radius(), arc->startAng(), arc->endAng());
    }
}

void record(const FoundSnap& found, const double* local)
{
    osnpoint.type = SnapMode::BasePointKnown | static_cast<unsigned>(found.mode);
    osnpoint.point.numbers().set(local[0], local[1], local[2]);
    osnpoint.entity = osnpoint.innermost = found.entity;
    osnpoint.marker = found.marker;
    osnpoint.deferred = found.isOpen;
    DizuDive& snaps = GetDocGlobals()->part<DizuDive>();
    snaps.setCustomOsnapMode(found.custom);
    // Null takes away the curve that an earlier open snap left here.
    snaps.setOpenCurve(found.isOpen ? found.edge : nullptr);
    // Cleared before the entity is opened, so that nothing of the previous snap remains when there
    // is no entity or it can't be opened.
    osnpoint.entityKind = osnpoint.savedKind = 0;
    osnpoint.hasThickness = false;
    const ZrDbObjectPointer<ZrDbEntity> entity(found.entity);
    if (!entity)
        return;
    osnpoint.entityKind = static_cast<short>(entity->impEntity()->tcode());
    const ZrDbExtrusion* const extrusion = entity->impEntity()->extrusion();
    osnpoint.hasThickness = extrusion && extrusion->thickness() != 0;
    // The thickness as a vector along the normal: 2.5 along (0, 0, 1) is (0, 0, 2.5) in the world,
    // then turned into local directions.
    osnpoint.thickness = osnpoint.hasThickness
                             ? LocalVector::fromWorld(extrusion->normal() * extrusion->thickness()).numbers()
                             : ZrGeVector3d();
    if (found.edge)
        recordEdge(*found.edge);
}
} // namespace

// Whatever covers a typed place, it is meant.
static FoundSnap alsoBehindFaces(const FoundSnap& seen, const ZrViewport& viewport,
                                 const ZrGePoint2d& pointer, const SnapQuestion& question)
{
    constexpr double allowed = 1e-6;
    // A second search is worth its cost only for a typed place, in a view that hides what is
    // behind faces, when the first search didn't hit that place itself.
    if (!question.typed || !showsNothingBehindFaces(viewport) ||
        (seen.mode && seen.point.distanceTo(*question.typed) <= allowed))
        return seen;
    // Must live until the search below has run.
    const LinesBehindFaces all;
    return ObjectSnapSearch(viewport, pointer, question).run();
}

FoundSnap snapUnder(const ZrGePoint3d& local, int modes)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !curDwg || !modes)
        return {};
    const ZrGePoint3d seen = viewport->cvltd(local);
    return ObjectSnapSearch(*viewport, {seen.x, seen.y}, {.modes = modes, .bases = basesFor(modes)}).run();
}

ZrGePoint3d asHighAsWanted(const ZrGePoint3d& place)
{
    if (!getSysVarInt(L"OSNAPZ"))
        return place;
    ZrGePoint3d there;
    // The height is replaced in the user's coordinates, as his plane may be tilted. Where it is
    // the world's, with elevation 0, (3, 4, 7) becomes (3, 4, 0).
    cvwtu(place.data(), there.data());
    there.z = currentElevation();
    cvutw(there.data(), there.data());
    return there;
}

// The point is both input and result, in local coordinates; it stays untouched when 0 is returned.
// With seedFromItem set, the item must be given.
int osnap(PacqExpression* expression, int mode, double* point, int, wchar_t**, ie_item* item,
          int seedFromItem, short*, bool negZ, bool)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !curDwg)
        return 0;
    const ZrGePoint3d seen = viewport->cvltd({point[0], point[1], point[2]});
    const ZrGePoint2d pointer(seen.x, seen.y);
    const bool isTab = documentInput()->end == InputEnd::Tab;
    const int options = getSysVarInt(L"OSOPTIONS");
    // With OSOPTIONS at 3 and negZ, both hatches and what lies below are ignored; without negZ
    // only hatches are. All candidates are collected just for Tab, which needs them to begin a
    // cycle.
    const SnapQuestion question{
        .modes = mode,
        .ignoresBelow = negZ && (options & ignoresBelowUser),
        .ignoresHatches = (options & ignoresHatches) != 0,
        .wantsAll = isTab,
        .custom = workingOsmodes,
        .bases = basesFor(mode),
        .typed = documentInput()->tentativeIsTyped
                     ? std::optional(inWorld(LocalPoint::ofNumbers({point[0], point[1], point[2]})))
                     : std::nullopt,
        .pulled = pulledObjects(mode)};

    // Declared out here so that it lasts through all searches below, not just to the end of the
    // condition.
    std::optional<ReachingSheet> sheetThere;
    const double size = 2 * Aperture(*viewport, pointer).half();
    if (!viewport->scale().window.contains(DisplayRect::around(pointer, 0, 0))) // it was typed
        sheetThere.emplace(DisplayRect::around(pointer, size, size));
    ObjectSnapSearch search(*viewport, pointer, question);
    FoundSnap found = seedFromItem ? search.crossingWith(item->entity)
                                   : alsoBehindFaces(search.run(), *viewport, pointer, question);
    if (search.hasTooMany() && !dragret)
        aprintf(L"%s", rcCoreMsg(Message::TooManyToSnapTo));
    if (dragret) {
        // The assignment empties the starts of the previous search before new ones are added. It
        // must come before the viewports are looked through, as they append theirs.
        search.addPathStarts(currentTrackingPoints()->starts() = {});
        search.rememberCentres(GetDocGlobals()->part<DizuDive>());
    }
    if (viewport->isPaperspace() && !seedFromItem)
        lookThroughViewports(*viewport, pointer, question, found, search.all());
    // The list by now also holds what the viewports have added, so Tab steps through places on the
    // sheet and behind it alike.
    if (const FoundSnap* const chosen = chosenByTab(pointer, isTab, search.all()))
        found = *chosen;
    if (!found.mode) {
        // Prepares a crossing picked in two steps: the item takes the single object under the
        // aperture, or null for none or several, and can seed the next call.
        if (item && !seedFromItem && (mode & SnapMode::Crossings))
            item->entity = search.onlyObject();
        return 0;
    }
    if (found.mode & (SnapMode::Perpendicular | SnapMode::Tangent))
        ZrEdOsnapHelper::current()->setOsnapPointForBasePoint(found.point, found.base);
    // Only the caller's point, and with it osnpoint and the expression, is laid into the user's
    // plane; found.point keeps its height, and watchers are told that one.
    cvwtl(asHighAsWanted(found.point).data(), point);
    record(found, point);
    tellWatchers(found);
    if (expression)
        *expression = expressionOf(found, point);
    return 1;
}
