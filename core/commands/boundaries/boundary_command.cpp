#include "boundaries/boundary_command.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "boundaries/message_names.h"
#include "database/classic_print.h"
#include "database/ZrDbPolyline.h"
#include "drawing/new_curves.h"
#include "hostui/command_dialogs.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "variables/system_variables.h"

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
        const bool isWhole = arc && arc->isClosed(); // two halves
        if (isWhole) {
            const ZrGeInterval range = arc->interval();
            const double bulge = arc->isClockWise() ? -1 : 1;
            made->addVertexAt(made->numVerts(), arc->startPoint(), bulge);
            made->addVertexAt(made->numVerts(), arc->evalPoint((range.lowerBound() + range.upperBound()) / 2),
                              bulge);
        } else {
            made->addVertexAt(made->numVerts(), curve->startPoint(), arc ? bulgeOf(*arc) : 0);
        }
    }
    made->setClosed(true);
    return made;
}

static void dropTexts(TracedArea& area)
{
    std::erase_if(area.loops, [](const TracedLoop& loop) { return loop.isText; });
}

Zorv::ErrorStatus zredTraceBoundary(const ZrGePoint3d& localPoint, bool detectIslands, ZrArray<void*>& curves)
{
    if (!curDwg)
        return Zorv::eNoDocument;
    TracedArea area = traceArea(localPoint);
    if (area.result != TraceResult::Found)
        return Zorv::eBadArgument;
    dropTexts(area);
    if (!detectIslands)
        area.loops.resize(1);
    const int before = curves.length();
    for (const TracedLoop& loop : area.loops)
        if (auto polyline = polylineOf(loop, localPoint.z)) {
            polyline->setDatabaseDefaults(curDwg);
            curves.append(polyline.release());
        }
    return curves.length() > before ? Zorv::eOk : Zorv::eBadArgument;
}

static void draw(const std::vector<std::pair<double, TracedArea>>& picks)
{
    int count = 0;
    bool isLeftOut = false;
    for (const auto& [elevation, area] : picks)
        for (const TracedLoop& loop : area.loops) {
            std::unique_ptr<ZrDbPolyline> polyline = polylineOf(loop, elevation);
            isLeftOut |= !polyline;
            count += polyline && addToDrawing(std::move(polyline));
        }
    if (isLeftOut)
        aprintf(rcCoreMsg(Message::NoPolylinePossible));
    if (count && muttering()) {
        aprintf(rcCoreMsg(Message::BoundariesMade), count);
        aprintf(rcCoreMsg(count == 1 ? Message::OnePolyline : Message::SeveralPolylines));
    }
}

void cchBOUNDARY()
{
    constexpr int undo = 6;
    std::vector<std::pair<double, TracedArea>> picks;
    for (;;) {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                              rcCoreMsg(Message::BoundaryKeywords));
        input.prompt(rcCoreMsg(Message::AskBoundaryPoint));
        ZrGePoint3d point;
        const int status = input.GetPoint(point.data());
        if (status == undo) {
            if (picks.empty())
                aprintf(rcCoreMsg(Message::NoPickToUndo));
            else
                picks.pop_back();
            continue;
        }
        if (status != UDStatus::Value) {
            if (status == UDStatus::Null)
                draw(picks);
            return;
        }
        TracedArea area = traceAreaOrTell(point);
        if (area.result != TraceResult::Found)
            continue;
        if (std::ranges::any_of(picks, [&](const auto& pick) { return pick.second.mark() == area.mark(); })) {
            aprintf(rcCoreMsg(Message::OutlinedAlready));
            continue;
        }
        dropTexts(area);
        if (!getSysVarInt(L"HPISLANDDETECTIONMODE", 1))
            area.loops.resize(1);
        picks.emplace_back(point.z, std::move(area));
    }
}
void ccBOUNDARY()
{
    ZrApBoundaryDialogParams question;
    question.setUseDialog(1);
    if (Command::UseCommandLineUI() || ZrApHostDialogBoundary::instance()->showDialog(&question) != 0)
        cchBOUNDARY();
}
void ccBPOLY()
{
    ccBOUNDARY();
}
