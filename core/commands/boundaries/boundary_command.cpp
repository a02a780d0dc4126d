/*
 * Asks for points, traces the area round each and finally draws the outlines as polylines, joined
 * curves or regions. BoundaryRun collects picks and shows them as an overlay; the drawing is
 * untouched until draw, so undo only has to drop the last pick. There, entitiesOf turns each loop
 * into one polyline if polylineOf can, or into single curves by way of entityOf. ccBOUNDARY puts
 * the dialog before this where it can be shown, and cchBOUNDARY goes straight to the questions.
 */
#include "boundaries/boundary_command.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <ranges>
#include <set>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "boundaries/message_names.h"
#include "boundaries/trace_options.h"
#include "database/classic_print.h"
#include "database/curve_joining.h"
#include "database/open_objects.h"
#include "database/wide_lines.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpline.h"
#include "drawing/new_curves.h"
#include "geometry/samples.h"
#include "hostui/command_dialogs.h"
#include "input/points_show_things.h"
#include "questions/questions.h"
#include "regeneration/seen_parts.h"
#include "requests/prompts.h"
#include "solids/areas.h"
#include "variables/system_variables.h"
#include "viewaids/OverlayPicture.h"
#include "viewports/ZrViewport.h"

// The tangent of a quarter of the arc's angle, negative when clockwise. A half circle gives
// tan(45°) = 1, a quarter circle about 0.414. A full circle would need tan(90°), which has no
// finite value, so polylineOf splits circles before it gets here.
static double bulgeOf(const ZrGeCircArc2d& arc)
{
    const double bulge = std::tan((arc.endAng() - arc.startAng()) / 4);
    return arc.isClockWise() ? -bulge : bulge;
}

std::unique_ptr<ZrDbPolyline> polylineOf(const TracedLoop& loop, double elevation)
{
    auto made = std::make_unique<ZrDbPolyline>(static_cast<unsigned>(loop.curves.size()));
    made->setNormal(planeNormal());
    made->setElevation(elevation);
    for (const auto& curve : loop.curves) {
        const auto* const arc = dynamic_cast<const ZrGeCircArc2d*>(curve.get());
        if (!arc && !dynamic_cast<const ZrGeLineSeg2d*>(curve.get()))
            return nullptr;
        // Each half has a bulge of 1 or -1. A circle of radius 5 round the origin that starts at
        // (5, 0) gets its second vertex at (-5, 0), the middle of its range.
        const bool isWhole = arc && arc->isClosed(); // two halves
        if (isWhole) {
            const ZrGeInterval range = arc->interval();
            const double bulge = arc->isClockWise() ? -1 : 1;
            made->addVertexAt(made->numVerts(), arc->startPoint(), bulge);
            made->addVertexAt(made->numVerts(), arc->evalPoint((range.lowerBound() + range.upperBound()) / 2),
                              bulge);
        } else {
            // Only the start is added: the end is the start of the next curve, and closing the
            // polyline leads from the last one back to the first. The curves must therefore follow
            // each other head to tail.
            made->addVertexAt(made->numVerts(), curve->startPoint(), arc ? bulgeOf(*arc) : 0);
        }
    }
    made->setClosed(true);
    return made;
}

std::unique_ptr<ZrDbEntity> entityOf(const ZrGeCurve2d& curve)
{
    const ZrGeVector3d up(0, 0, 1);
    const ZrGePoint3d from(curve.startPoint().x, curve.startPoint().y, 0),
        to(curve.endPoint().x, curve.endPoint().y, 0);
    if (const auto* const arc = dynamic_cast<const ZrGeCircArc2d*>(&curve)) {
        const ZrGePoint3d centre(arc->center().x, arc->center().y, 0);
        if (arc->isClosed())
            return std::make_unique<ZrDbCircle>(centre, up, arc->radius());
        // The arc is built to run counterclockwise, so a clockwise one swaps its ends: from 90°
        // down to 0° becomes from 0° up to 90°.
        const auto [start, end] = arc->isClockWise() ? std::pair(to, from) : std::pair(from, to);
        return std::make_unique<ZrDbArc>(centre, up, arc->radius(), angleOf(start - centre),
                                         angleOf(end - centre));
    }
    if (const auto* const ellipse = dynamic_cast<const ZrGeEllipArc2d*>(&curve)) {
        // The axis carries the length of the major radius, and the minor one goes in as a ratio:
        // radii of 8 and 2 give 0.25. A clockwise ellipse keeps its angles and gets the opposite
        // normal instead.
        const ZrGeVector2d axis = ellipse->majorAxis() * ellipse->majorRadius();
        return std::make_unique<ZrDbEllipse>(
            ZrGePoint3d(ellipse->center().x, ellipse->center().y, 0), ellipse->isClockWise() ? -up : up,
            ZrGeVector3d(axis.x, axis.y, 0), ellipse->minorRadius() / ellipse->majorRadius(),
            ellipse->startAng(), ellipse->endAng());
    }
    if (const auto* const spline = dynamic_cast<const ZrGeNurbCurve2d*>(&curve))
        return std::make_unique<ZrDbSpline>(spline->spline());
    // Whatever got past the branches above is drawn straight from start to end, so another kind of
    // curve would need a branch of its own.
    return std::make_unique<ZrDbLine>(from, to);
}

std::vector<std::unique_ptr<ZrDbEntity>> entitiesOf(const TracedLoop& loop, double elevation)
{
    std::vector<std::unique_ptr<ZrDbEntity>> entities;
    if (std::unique_ptr<ZrDbPolyline> polyline = polylineOf(loop, elevation)) {
        entities.push_back(std::move(polyline));
        return entities;
    }
    // The right-hand factor works first: the curves, made at height 0, are lifted within the
    // plane's coordinates and then taken into the world. The other way round they would move along
    // the world's Z axis.
    const ZrGeMatrix3d toWorld =
        ZrGeMatrix3d::planeToWorld(planeNormal()) * ZrGeMatrix3d::translation({0, 0, elevation});
    for (const auto& curve : loop.curves)
        if (auto entity = entityOf(*curve); entity->transformBy(toWorld) == Zorv::eOk)
            entities.push_back(std::move(entity));
    return entities;
}

void tellIfWide(const ZrDbObjectIdArray& boundary)
{
    // False as soon as a part is wide. The search over all objects ends in one message at most,
    // however many wide lines there are.
    const auto isNone = [](const SeenPart& part) { return !zrdbIsWide(part.entity); };
    const std::set<ZrDbObjectId> objects(boundary.begin(), boundary.end()); // a symbol may bound many islands
    if (!std::ranges::all_of(objects, [&](ZrDbObjectId id) { return forEachSeenPart(id, isNone); }))
        say(Message::AreaReachesMiddle);
}

void tellThatWidthIsLost()
{
    sayLoss(Message::SurfaceLosesWidth);
}

void tellIfWidthIsLost(const ZrDbObjectIdArray& lines)
{
    if (std::ranges::any_of(lines, [](ZrDbObjectId id) { return zrdbIsWide(id); }))
        tellThatWidthIsLost();
}

static void dropTexts(TracedArea& area)
{
    std::erase_if(area.loops, [](const TracedLoop& loop) { return loop.isText; });
}

namespace
{

// One run of the command. The picks stay in the order of the clicks, which undo and draw both rely
// on.
class BoundaryRun
{
public:
    void run()
    {
        for (;;) {
            LocalPoint point;
            const Answer answer = askPoint(Message::AskBoundaryPoint, point, {.layPlane = m_picks.empty()});
            // Only an empty answer draws. Undo and changed options lead back to the question;
            // options that aren't confirmed, or any other answer, end the run and drop all picks.
            // New options count for later points, since earlier areas are traced already.
            if (answer.isGiven())
                pick(point.numbers());
            else if (answer.isNothing())
                return draw();
            else if (answer.is(L"Undo"))
                undo();
            else if (!answer.is(L"Advanced") || !askTraceOptions(m_choice))
                return;
            showPicked();
        }
    }

private:
    // The elevation is the one at the time of the click, so a later change of the plane doesn't
    // move earlier picks.
    struct Pick {
        double elevation;
        TracedArea area;
    };

    void undo()
    {
        if (m_picks.empty())
            say(Message::NoPickToUndo);
        else
            m_picks.pop_back();
    }

    void pick(const ZrGePoint3d& point)
    {
        TracedArea area = traceAreaOrTell(point, m_choice);
        if (area.result != TraceResult::Found)
            return;
        // Texts must go before the test for emptiness. They are never stored, so a text in an area
        // that was outlined before would otherwise look like something new.
        dropTexts(area);
        // After a click into a room with a lamp, a click into the lamp finds an outline that is
        // there as an island. Nothing is left then, and the user is told instead of getting it
        // twice.
        std::erase_if(area.loops, [&](const TracedLoop& loop) { return isPicked(loop.mark()); });
        if (area.loops.empty()) {
            say(Message::OutlinedAlready);
            return;
        }
        m_picks.push_back({planeElevation(), std::move(area)});
    }

    // Also as an island in another area.
    bool isPicked(const AreaMark& outline) const
    {
        return std::ranges::any_of(m_picks, [&](const Pick& pick) {
            return std::ranges::any_of(pick.area.loops,
                                       [&](const TracedLoop& loop) { return loop.mark() == outline; });
        });
    }

    // What Enter would draw.
    void showPicked()
    {
        // A curve 200 long is sampled to within 0.2. The picture is built anew from all picks each
        // time, so an undone pick vanishes without further care.
        constexpr double tolerance = 1e-3; // of each curve
        constexpr int magenta = 6;
        std::vector<OverlayPicture::Area> outlines;
        for (const Pick& pick : m_picks)
            for (const TracedLoop& loop : pick.area.loops) {
                OverlayPicture::Area& outline = outlines.emplace_back(
                    OverlayPicture::Area{.corners = {}, .colour = ComplexColor::index(magenta)});
                outline.pixels = 2;
                for (const auto& curve : loop.curves) {
                    const double length = curve->inSpace().length();
                    for (const ZrGePoint2d& point : zr::samplesOf(*curve, tolerance * length)) {
                        const ZrGePoint3d seen = GetCurVP()->cvltd({point.x, point.y, pick.elevation});
                        outline.corners.emplace_back(seen.x, seen.y);
                    }
                }
            }
        m_shown.show(std::move(outlines));
    }

    void draw()
    {
        std::vector<std::vector<std::unique_ptr<ZrDbEntity>>> outlines;
        for (const auto& [elevation, area] : m_picks) // the newest object is a room, not a lamp in it
            for (const TracedLoop& loop : area.loops | std::views::reverse)
                outlines.push_back(entitiesOf(loop, elevation));
        // entitiesOf returns either one polyline or the single curves, so the first entity tells
        // which it was.
        const bool isInParts = std::ranges::any_of(
            outlines, [](const auto& outline) { return !ZrDbPolyline::cast(outline.front().get()); });
        // The question comes only if HPBOUND asks for polylines and at least one outline can't be
        // one. The answer then holds for all outlines, also for those that could.
        const bool areRegions = getSysVarInt(L"HPBOUND") == 0 ||
                                (isInParts && askYesNo(Message::AskRegionsInstead, true).is(L"Yes"));
        // Cancelling at the question still leaves the drawing as it was, as nothing has been added
        // yet.
        if (cancel())
            return;
        int count = 0;
        for (std::vector<std::unique_ptr<ZrDbEntity>>& outline : outlines) {
            // Both work in place. A region that fails leaves the outline empty and adds nothing;
            // sides that can't be joined stay as they are and are added, and counted, one by one.
            areRegions ? makeRegion(outline) : joinSides(outline);
            for (std::unique_ptr<ZrDbEntity>& object : outline)
                count += addToDrawing(std::move(object));
        }
        if (count && muttering()) {
            say(Message::BoundariesMade, count);
            say(areRegions   ? count == 1 ? Message::OneRegion : Message::SeveralRegions
                : isInParts  ? count == 1 ? Message::OneOutline : Message::SeveralOutlines
                : count == 1 ? Message::OnePolyline
                             : Message::SeveralPolylines);
        }
        if (count)
            tellIfWide(boundary());
    }

    // An object that bounds several loops is listed several times; tellIfWide sorts that out.
    ZrDbObjectIdArray boundary() const
    {
        ZrDbObjectIdArray objects;
        for (const Pick& pick : m_picks)
            for (const TracedLoop& loop : pick.area.loops)
                objects.append(loop.objects);
        return objects;
    }

    // Islands become regions of their own: the user may subtract them.
    static void makeRegion(std::vector<std::unique_ptr<ZrDbEntity>>& outline)
    {
        std::vector<const ZrDbEntity*> curves;
        for (const std::unique_ptr<ZrDbEntity>& each : outline)
            curves.push_back(each.get());
        // The list holds bare pointers into the outline, which must not be cleared before the
        // region is made.
        std::unique_ptr<ZrDbEntity> region = areaWithin(curves);
        outline.clear();
        if (region)
            outline.push_back(std::move(region));
    }

    // One closed spline, which can be offset and cut out.
    static void joinSides(std::vector<std::unique_ptr<ZrDbEntity>>& outline)
    {
        ZrDbEntity* made = nullptr;
        // A single object needs no joining. Up to the last check below, each early return leaves
        // the outline untouched, so the separate sides are still there to be drawn.
        if (outline.size() < 2 || zrdbConvertEntityToSpline(outline.front().get(), made) != Zorv::eOk)
            return;
        // The conversion hands over a new object; from here on it is freed on each way out.
        std::unique_ptr<ZrDbEntity> whole(made);
        ZrArray<ZrDbEntity*> others;
        for (std::size_t i = 1; i < outline.size(); ++i)
            others.append(outline[i].get());
        ZrArray<int> joined;
        ZrGeTol nearly;
        nearly.setEqualPoint(1e-6);
        const auto* const joins = ZrDbJoinEntityPE::cast(whole->queryX(ZrDbJoinEntityPE::desc()));
        // All other sides must have been taken in. With five sides there are four others; if three
        // were joined, the half-made spline is dropped and the five sides remain.
        if (!joins || joins->joinEntities(whole.get(), others, joined, nearly) != Zorv::eOk ||
            joined.length() < others.length())
            return;
        outline.clear();
        outline.push_back(std::move(whole));
    }

    TraceChoice m_choice;
    std::vector<Pick> m_picks;
    OverlayPicture m_shown;
};

} // namespace

void cchBOUNDARY()
{
    // Must live until the run is over, as it acts for as long as it exists.
    const PointsShowThings clicksStayWhereTheyAre;
    BoundaryRun().run();
}
// Points are clicked after the dialog.
void ccBOUNDARY()
{
    constexpr int asDialog = 1;
    ZrApBoundaryDialogParams question;
    question.setUseDialog(1);
    // The conditions are tested from left to right, so the dialog opens only if HPDLGMODE is 1 and
    // the command line isn't asked for. Without a dialog the questions follow at once; after one,
    // only if it was accepted.
    const bool isShown = getSysVarInt(L"HPDLGMODE") == asDialog && !Command::UseCommandLineUI() &&
                         ZrApHostDialogBoundary::instance()->showDialog(&question) == 0;
    if (!isShown || question.returnCode() == ZrApHostDialogParams::kAccepted)
        cchBOUNDARY();
}
void ccBPOLY()
{
    ccBOUNDARY();
}
