/*
 * Runs the prompt loop that edits one picked polyline. peditCmd takes the pick, has anything that
 * isn't a polyline converted if the user agrees, and hands the resulting id to PolylineEdit. The
 * options there open the object anew by that id, and only for the change itself, so it isn't held
 * open while the user is asked. Light and heavy polylines are different classes, so several
 * options try one and then the other.
 */
#include "polylines/polyline_edit.h"

#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/curve_joining.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbPolyline.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "polylines/message_names.h"
#include "regeneration/append.h"
#include "selection/ZrEntitySelector.h"
#include "transform/ZrEidSelHandler.h"
#include "trimming/joining.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"

namespace
{
class PolylineEdit
{
public:
    explicit PolylineEdit(ZrDbObjectId polyline) : m_id(polyline) {}

    void run()
    {
        // GetKeyword answers with the place of the keyword in PolylineEditKeywords, counted from
        // 1, so the order here has to match that message.
        enum Option { Close = 1, Open, Join, Width, Fit, Spline, Decurve, LinetypeRunsOn, Reverse, Undo };
        // changes counts the boundaries that can still be undone, so that Undo can't go back past
        // the start of this run. Close, Width and Undo take it to 1, 2 and back to 1; a second
        // Undo gives 0, and a third only prints the message.
        for (int changes = 0;;) {
            CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                                  rcCoreMsg(Message::PolylineEditKeywords));
            input.prompt(rcCoreMsg(Message::AskPolylineEdit));
            const int option = input.GetKeyword();
            if (option < 1)
                return;
            if (option == Undo) {
                if (changes > 0 && undoSubCommand() == 0)
                    --changes;
                else
                    aprint(rcCoreMsg(Message::NothingToTakeBack));
                continue;
            }
            // The boundary comes before the change, so that one Undo takes back the whole option.
            // It is written and counted even if the option then changes nothing.
            curDocUndoController()->writeBoundary(UndoBoundary::SubCommand, nullptr);
            ++changes;
            switch (option) {
            case Close: close(true); break;
            case Open: close(false); break;
            case Join: join(); break;
            case Width: setWidth(); break;
            case Fit: bend(&ZrDb2dPolyline::curveFit); break;
            case Spline: bend(&ZrDb2dPolyline::splineFit); break;
            case Decurve: straighten(); break;
            case LinetypeRunsOn: toggleLinetype(); break;
            case Reverse: reverse(); break;
            default: break;
            }
        }
    }

private:
    template <class Kind> using Opened = ZrDbObjectPointer<Kind>;

    void close(bool closes) const
    {
        if (const Opened<ZrDbPolyline> light(m_id, ZrDb::kForWrite); light)
            light->setClosed(closes);
        else if (const Opened<ZrDb2dPolyline> heavy(m_id, ZrDb::kForWrite); heavy)
            closes ? heavy->makeClosed() : heavy->makeOpen();
    }

    void reverse() const
    {
        if (const Opened<ZrDbCurve> curve(m_id, ZrDb::kForWrite); curve)
            curve->reverseCurve();
    }

    void setWidth() const
    {
        CZrGetUserInput input(InputControl::AllowNull | InputControl::NotNegative, nullptr);
        input.prompt(rcCoreMsg(Message::AskPolylineWidth));
        double width = 0;
        // Without a value, as after Enter, the width stays as it was.
        if (input.GetDistance(&width) != UDStatus::Value)
            return;
        if (const Opened<ZrDbPolyline> light(m_id, ZrDb::kForWrite); light)
            light->setConstantWidth(width);
    }

    void toggleLinetype() const
    {
        if (const Opened<ZrDbPolyline> light(m_id, ZrDb::kForWrite); light)
            light->setPlinegen(!light->hasPlinegen());
    }

    void join() const
    {
        if (ZrEidSelHandler().MakeEntitySelection() < 1)
            return;
        // The edited polyline goes first, because the others are joined to it. The loop leaves it
        // out in case the user selected it too.
        ZrDbObjectIdArray ids;
        ids.append(m_id);
        for (const ent_id& each : *GetDocGlobals()->GetEntitySelectionSetPtr())
            if (each.entity != m_id)
                ids.append(each.entity);
        aprintf(rcCoreMsg(Message::SegmentsAdded), joinToFirst(ids));
    }

    // Only the form with vertices of its own can be fitted. It takes the light one's place.
    void bend(Zorv::ErrorStatus (ZrDb2dPolyline::*fit)())
    {
        ZrDbPolyline* light = nullptr;
        // This open fails for a polyline that is heavy already, and the conversion is skipped.
        if (zrdbOpenObject(light, m_id, ZrDb::kForWrite) == Zorv::eOk) {
            ZrDb2dPolyline* heavy = nullptr;
            if (light->convertTo(heavy) != Zorv::eOk) {
                light->close();
                return;
            }
            // Closed here because the same id is opened for writing again below.
            heavy->close();
        }
        if (const Opened<ZrDb2dPolyline> polyline(m_id, ZrDb::kForWrite); polyline)
            (polyline->*fit)();
    }

    void straighten() const
    {
        // A light polyline has no fitted form, so its arcs go instead: a bulge of 0 makes the
        // segment after a vertex straight.
        if (const Opened<ZrDb2dPolyline> heavy(m_id, ZrDb::kForWrite); heavy)
            heavy->straighten();
        else if (const Opened<ZrDbPolyline> light(m_id, ZrDb::kForWrite); light)
            for (unsigned i = 0; i < light->numVerts(); ++i)
                light->setBulgeAt(i, 0);
    }

    // Stays the same through bend, where the heavy polyline takes over the id of the light one.
    const ZrDbObjectId m_id;
};

// Of a line or an arc, which it replaces. Null: the user doesn't want it, or it can't be.
ZrDbObjectId convert(ZrDbObjectId id)
{
    ZrDbEntity* made = nullptr;
    if (!yorn(rcCoreMsg(Message::AskToConvert), 1))
        return {};
    if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity) {
        if (zrdbConvertEntityToPolyline(entity, made) != Zorv::eOk) {
            CZrCoreInput().badinput(rcCoreMsg(Message::CantBePolyline), false);
            return {};
        }
        entity->erase();
    }
    return apndrZrDbEntity(made) == Zorv::eOk ? made->objectId() : ZrDbObjectId();
}
} // namespace

void peditCmd()
{
    EntityPick pick;
    if (ZrEntitySelector().pickEntity(pick, rcCoreMsg(Message::AskPolyline)) != UDStatus::Value ||
        pick.entry.entity.isNull())
        return;
    ZrDbObjectId id = pick.entry.entity;
    bool isPolyline = false;
    // The scope closes the entity again before convert opens it for writing.
    if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity)
        isPolyline = ZrDbPolyline::cast(entity) || ZrDb2dPolyline::cast(entity);
    if (!isPolyline)
        id = convert(id);
    if (!id.isNull())
        PolylineEdit(id).run();
}
