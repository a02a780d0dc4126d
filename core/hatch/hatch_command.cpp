/*
 * Runs the hatch commands, from the settings to the finished objects. The settings come from
 * system variables and then pass through the pattern prompts; after that the user selects a
 * boundary or draws one. makeHatch evaluates the hatch before anything joins the drawing, so a
 * failure there leaves no objects behind. At the end the result is given its place in the draw
 * order by its boundary.
 */
#include "hatch/hatch_command.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "drawing/eacq.h"
#include "drawing/new_curves.h"
#include "hatch/message_names.h"
#include "hatch/ZrHatchPatternAcquisition.h"
#include "input/prompts.h"
#include "regeneration/append.h"
#include "regeneration/draw_order.h"
#include "transform/ZrEidSelHandler.h"
#include "variables/system_variables.h"

namespace
{

// Selected, or drawn for it: then the user may want to keep the outline.
class Boundary
{
public:
    ~Boundary()
    {
        // Outlines go when the Boundary ends, also if no hatch came about, unless the user chose
        // to keep them.
        for (const ZrDbObjectId outline : m_drawn)
            if (!m_keeps)
                delent(outline);
    }

    bool ask()
    {
        prompt(rcCoreMsg(Message::AskBoundary));
        // Selecting nothing isn't the end: unless the user cancelled, drawing an outline comes
        // next.
        if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace) > 0) {
            m_objects = GetDocGlobals()->GetEntitySelectionSetPtr()->ids();
            return true;
        }
        return !cancel() && draw();
    }
    const ZrDbObjectIdArray& objects() const { return m_objects; }

private:
    bool draw()
    {
        m_keeps = yorn1(rcCoreMsg(Message::AskKeepOutline), 0);
        while (!cancel()) {
            const ZrDbSpace* const space =
                zrdbSpaceOf(workingInPaperSpace() ? curDwg->paperSpaceId() : curDwg->modelSpaceId());
            // drawPolyline gives nothing back, so a new outline shows only in the last entity of
            // the space having changed. If it is the same as before, the user has finished.
            const ZrDbStub* const before = space->last(true);
            drawPolyline();
            ZrDbStub* const outline = space->last(true);
            if (outline == before)
                break;
            m_drawn.append(outline);
        }
        // Outlines finished before a cancel still serve as the boundary.
        m_objects = m_drawn;
        return !m_drawn.isEmpty();
    }

    ZrDbObjectIdArray m_objects, m_drawn;
    bool m_keeps = false;
};

std::unique_ptr<ZrDbHatch> hatchOf(const ZrDbObjectIdArray& boundary)
{
    auto hatch = std::make_unique<ZrDbHatch>();
    setEntityDefaultProps(hatch.get());
    hatch->setNormal(planeNormal());
    hatch->setElevation(csps->localElevation());
    // The bare pointers in parts are used after the loop, so each entity has to stay open until
    // the last appendLoop2.
    std::vector<ZrDbObjectPointer<ZrDbEntity>> open;
    ZrArray<const ZrDbEntity*> parts; // of loops
    for (const ZrDbObjectId id : boundary) {
        open.emplace_back(id);
        const ZrDbEntity* const entity = open.back().object();
        const auto* const curve = ZrDbCurve::cast(entity);
        // A circle, a text and three open lines make three loops: one each for the circle and the
        // text, and one for the lines together. What is neither curve nor text is skipped.
        if (ZrDbText::cast(entity) || (curve && curve->isClosed()))
            hatch->impHatch()->appendLoop2({entity}, ZrDbHatch::kDefault);
        else if (curve)
            parts.append(entity);
    }
    if (!parts.isEmpty())
        hatch->impHatch()->appendLoop2(parts, ZrDbHatch::kDefault);
    return hatch;
}

bool isFrozen(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(id);
    if (layer && layer->isFrozen())
        aprintf(rcCoreMsg(Message::LayerIsFrozen), layer->getName());
    // A layer that can't be opened counts as frozen too, but without a message.
    return !layer || layer->isFrozen();
}

ZrDbObjectIdArray addLinesOf(const ZrDbHatch& hatch)
{
    ZrDbObjectIdArray lines;
    ZrArray<void*> made;
    hatch.explode(made);
    // The pieces from explode are new objects outside the drawing; only those that could be
    // appended are returned.
    for (void* const each : made) {
        auto* const line = static_cast<ZrDbEntity*>(each);
        if (apndrZrDbEntity(line) == Zorv::eOk)
            lines.append(line->objectId());
    }
    return lines;
}

void placeInOrder(const ZrDbObjectIdArray& made, ZrDbObjectIdArray boundary, int wanted)
{
    const auto place = static_cast<DrawOrderPlace>(wanted);
    const bool isAbove = place == DrawOrderPlace::Above;
    zredDrawOrderInherit(ZrDrawOrderSortIdArray(boundary, isAbove), made, place);
}

} // namespace

ZrDbObjectId makeHatch(const ZrDbObjectIdArray& boundary, const fb0data& settings, bool asLines)
{
    if (isFrozen(settings.getLayerId()))
        return {};
    std::unique_ptr<ZrDbHatch> hatch = hatchOf(boundary);
    ZrBoundaryHatchCmd::setHatchProperties(*hatch, settings);
    // Comes after setHatchProperties so that it has the last word. The hatch can't depend on
    // outlines that Boundary may delete right afterwards.
    hatch->setAssociative(false);
    const Zorv::ErrorStatus status = hatch->evaluateHatch();
    const bool isSolid = hatch->isSolidFill() || hatch->isGradient();
    if (status != Zorv::eOk) {
        aprintf(rcCoreMsg(status == Zorv::eHatchTooDense ? Message::HatchTooDense
                          : isSolid                      ? Message::CannotFill
                                                         : Message::CannotHatch));
        return {};
    }
    ZrDbObjectIdArray made;
    // A solid fill or gradient stays a hatch even if lines were asked for. When lines are made,
    // the hatch itself never joins the drawing and ends with its pointer.
    if (asLines && !isSolid)
        made = addLinesOf(*hatch);
    else if (ZrDbHatch* const added = hatch.release(); apndrZrDbEntity(added) == Zorv::eOk)
        made.append(added->objectId());
    if (made.isEmpty())
        return {};
    placeInOrder(made, boundary, settings.drawOrder);
    // Of several lines, the first one's id stands for them all.
    return made[0];
}

void hatchCommand()
{
    fb0data settings;
    ZrBoundaryHatchCmd::getHatchInfoFromSysvar(settings);
    ZrHatchPatternAcquisition pattern;
    if (pattern.hatch1(settings) != ZrHatchPatternAcquisition::Answer::Taken)
        return;
    // Has to live until makeHatch is done, since its destructor may delete the very objects the
    // hatch is made from.
    Boundary boundary;
    if (boundary.ask())
        makeHatch(boundary.objects(), settings, !pattern.keepsHatch());
}

void ccHATCH()
{
    hatchCommand();
}
void cchHATCH()
{
    hatchCommand();
}
void ccBHATCH()
{
    hatchCommand();
}
void cchBHATCH()
{
    hatchCommand();
}
void ccGRADIENT()
{
    // Must come before hatchCommand, which starts by reading the system variables.
    setSysVarInt(L"HATCHTYPE", 1); // what is offered first
    hatchCommand();
}
