/*
 * Cuts, prolongs and breaks curves that the user picks. Trimming and extending share one loop: the
 * edges are asked for once, then each pick gives a curve, the id of its entity and a point, and
 * the change follows from where the edges meet that curve. Cuts and picks are compared as curve
 * parameters, after picked points have been turned into world coordinates. What is left of a cut
 * curve is built as new parts, which replaceBy gets together with the id; extending changes the
 * entity itself. Breaking needs no edges, only two points.
 */
#include "trimming/trim_commands.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/coordinates.h"
#include "input/CZrGetUserInput.h"
#include "regeneration/append.h"
#include "selection/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "selection/ZrQueryEntity.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_edits.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr double kSamePlace = 1e-9;

// What cuts or stops: the selected objects, or everything when there are none.
class Edges
{
public:
    // False: cancelled.
    bool ask(unsigned question)
    {
        ZrEntitySelectorPrompts prompts;
        prompts.firstPrompt = rcCoreMsg(question);
        ZrEntitySelector selector;
        selector.MakeSelectionSet(m_chosen, SelectionFlag::InSpace, 0, prompts);
        // Only a cancel gives false. An empty answer leaves m_chosen empty, and crossings then
        // looks for edges by itself through around.
        return selector.promptStatus() != Zorv::eCancel;
    }

    // Where the curve meets them; prolonged also beyond its ends.
    ZrArray<ZrGePoint3d> crossings(const ZrDbCurve& curve, ZrDbObjectId entity, bool prolonged) const
    {
        ZrArray<ZrGePoint3d> points;
        const SSet found = m_chosen.begin() != m_chosen.end() ? m_chosen : around(curve, entity, prolonged);
        // The entity itself is left out, as it can be among the edges and would meet itself all
        // along.
        for (const ent_id& each : found)
            if (const ZrDbObjectPointer<ZrDbEntity> edge(each.entity); edge && each.entity != entity)
                curve.intersectWith(edge, prolonged ? ZrDb::kExtendFirst : ZrDb::kExtendNone, points);
        return points;
    }

private:
    // A prolonged curve may meet whatever is seen.
    static SSet around(const ZrDbCurve& curve, ZrDbObjectId entity, bool prolonged)
    {
        if (!prolonged)
            return neighboursOf(curve, entity);
        const DisplayRect seen = GetCurVP()->scale().window;
        ZrQueryEntity query;
        return query.DoCrossing({seen.xMin, seen.yMin}, {seen.xMax, seen.yMax}, QueryFlag::TopLevel, 0);
    }

    SSet m_chosen;
};

std::vector<double> paramsOf(const ZrDbCurve& curve, const ZrArray<ZrGePoint3d>& points)
{
    std::vector<double> params;
    for (const ZrGePoint3d& point : points)
        params.push_back(paramNear(curve, point));
    // Sorting has to come first: unique drops equal neighbours only, and trim searches the result
    // with upper_bound. From 5, 2 and 5 + 1e-12 come 2 and 5, so two edges that meet the curve at
    // one place count as one cut.
    std::ranges::sort(params);
    const auto same = [](double a, double b) { return std::abs(a - b) < kSamePlace; };
    params.erase(std::unique(params.begin(), params.end(), same), params.end());
    return params;
}

// Of a closed curve, also over its start.
ZrDbCurve* partAround(const ZrDbCurve& curve, double from, double to)
{
    double start = 0, end = 0;
    curve.paramRange(start, end);
    // An end that isn't beyond the start is moved on by a whole turn. On a range of 0 to 10, from
    // 8 to 3 becomes 8 to 13, and equal values give the full turn.
    return curve.part(from, to > from ? to : to + end - start);
}

// Without the part between the crossings on both sides of the pick. False: nothing crosses it.
bool trim(const ZrDbCurve& curve, ZrDbObjectId entity, const ZrGePoint3d& pick, const Edges& edges)
{
    const std::vector<double> cuts = paramsOf(curve, edges.crossings(curve, entity, false));
    const double place = paramNear(curve, pick);
    const auto after = std::ranges::upper_bound(cuts, place);
    Pieces pieces;
    if (curve.isClosed()) {
        if (cuts.size() < 2)
            return false;
        // Past the last cut the next one is the first, and ahead of the first the one before is
        // the last. With cuts 2, 5 and 8 on 0 to 10, a pick at 9 gives next 2 and before 8: 2 to 8
        // stays, the part over the start goes.
        const double next = after == cuts.end() ? cuts.front() : *after;
        const double before = after == cuts.begin() ? cuts.back() : *std::prev(after);
        pieces.emplace_back(partAround(curve, next, before));
    } else {
        double start = 0, end = 0;
        curve.paramRange(start, end);
        // A cut at the very end would leave a piece without length, so such a rest is dropped.
        // With cuts 3 and 7 on 0 to 10, a pick at 5 leaves 0 to 3 and 7 to 10, a pick at 8 only 0
        // to 7.
        if (after != cuts.begin() && *std::prev(after) - start > kSamePlace)
            pieces.emplace_back(curve.part(start, *std::prev(after)));
        if (after != cuts.end() && end - *after > kSamePlace)
            pieces.emplace_back(curve.part(*after, end));
    }
    return replaceBy(entity, std::move(pieces));
}

// The end nearer to the pick goes on to what it meets first.
bool extend(const ZrDbCurve& curve, ZrDbObjectId entity, const ZrGePoint3d& pick, const Edges& edges)
{
    ZrGePoint3d start, end;
    if (curve.getStartPoint(start) != Zorv::eOk || curve.getEndPoint(end) != Zorv::eOk)
        return false;
    const bool atStart = pick.distanceTo(start) < pick.distanceTo(end);
    const double length = lengthOf(curve);
    double least = INFINITY;
    ZrGePoint3d goal;
    for (const ZrGePoint3d& point : edges.crossings(curve, entity, true)) {
        // Each point is tried on a clone, so the entity stays as it is until the nearest goal is
        // known. The gain in length decides, not the straight distance, which would mislead on an
        // arc. A failed try counts as 0 and drops out.
        const std::unique_ptr<ZrDbCurve> longer(ZrDbCurve::cast(curve.clone()));
        const double more = longer->extend(atStart, point) == Zorv::eOk ? lengthOf(*longer) - length : 0;
        if (more > kSamePlace && more < least) {
            least = more;
            goal = point;
        }
    }
    const ZrDbObjectPointer<ZrDbCurve> changed(entity, ZrDb::kForWrite);
    return std::isfinite(least) && changed && changed->extend(atStart, goal) == Zorv::eOk;
}

template <class Change>
void changeOneByOne(unsigned askEdges, unsigned askObject, unsigned refusal, const Change& change)
{
    constexpr int undo = 1;
    Edges edges;
    if (!edges.ask(askEdges))
        return;
    EntityPick pick;
    std::unique_ptr<ZrDbCurve> curve;
    for (int keyword = 0, steps = 0;
         pickCurve(askObject, pick, curve, &keyword, rcCoreMsg(Message::UndoKeyword));) {
        if (keyword == undo) {
            // steps counts the changes that succeeded. At 0 nothing is undone, which keeps the
            // option from reaching behind the start of the command.
            if (steps > 0 && undoSubCommand() == 0)
                --steps;
            continue;
        }
        if (!curve) {
            say(Message::NoCurveThere);
            continue;
        }
        curDocUndoController()->writeBoundary(UndoBoundary::SubCommand, nullptr);
        if (change(*curve, pick.entry.entity, inWorld(pick.point), edges))
            ++steps;
        else
            say(refusal);
    }
}
} // namespace

void trimCmd()
{
    changeOneByOne(Message::AskCuttingEdges, Message::AskToTrim, Message::NothingCutsIt, trim);
}

void extendCmd()
{
    changeOneByOne(Message::AskBoundaryEdges, Message::AskToExtend, Message::MeetsNothing, extend);
}

// Without the part between two places; cut in two when they are one.
void breakCmd()
{
    constexpr int firstPoint = 1;
    EntityPick pick;
    std::unique_ptr<ZrDbCurve> curve;
    if (!pickCurve(Message::AskToBreak, pick, curve))
        return;
    if (!curve)
        return say(Message::NoCurveThere);
    ZrGePoint3d first = pick.point, second;
    const auto ask = [](unsigned question, ZrGePoint3d& point, const wchar_t* keywords) {
        CZrGetUserInput input(keywords ? InputControl::MatchKeywords : 0, keywords);
        input.prompt(rcCoreMsg(question));
        return input.GetPoint(point.data());
    };
    int status = ask(Message::AskSecondBreak, second, rcCoreMsg(Message::FirstKeyword));
    if (status == firstPoint) {
        if (ask(Message::AskFirstBreak, first, nullptr) != UDStatus::Value)
            return;
        status = ask(Message::AskSecondBreakAgain, second, nullptr);
    }
    if (status != UDStatus::Value)
        return;
    double from = paramNear(*curve, inWorld(first)), to = paramNear(*curve, inWorld(second));
    Pieces pieces;
    if (curve->isClosed()) {
        // For equal places partAround would give the full turn, so nothing would be taken out of
        // the curve.
        if (std::abs(from - to) < kSamePlace)
            return say(Message::ClosedNeedsTwo);
        pieces.emplace_back(
            partAround(*curve, to, from)); // counter-clockwise from the first place it is gone
    } else {
        // On an open curve the points may come in either order. Places 7 and 4 on 0 to 10 leave 0
        // to 4 and 7 to 10; 4 given twice leaves 0 to 4 and 4 to 10.
        if (from > to)
            std::swap(from, to);
        double start = 0, end = 0;
        curve->paramRange(start, end);
        if (from - start > kSamePlace)
            pieces.emplace_back(curve->part(start, from));
        if (end - to > kSamePlace)
            pieces.emplace_back(curve->part(to, end));
    }
    if (!replaceBy(pick.entry.entity, std::move(pieces)))
        say(Message::CantBeBroken);
}
