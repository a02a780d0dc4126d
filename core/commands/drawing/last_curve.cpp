/*
 * Keeps one record per document of where the last curve ended and in which direction. Drawing
 * commands write it through setLastCurve, and curveToGoOnFrom hands it to a command that wants to
 * continue, or refuses the answer. LASTANGLE reads the same record, and undo is told where it
 * lies.
 */
#include "drawing/last_curve.h"

#include <cmath>

#include "application/ZrDocGlobals.h"
#include "database/local_points.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocImpDocument.h"
#include "drawing/message_names.h"
#include "input/refusals.h"
#include "undo/undo_records.h"
#include "variables/asymb.h"

namespace
{

const UndoMemory memory([](ZrApDocument* document) -> UndoMemory::Block {
    ZrDocGlobals* globals = static_cast<ZrApDocImpDocument*>(document)->globals();
    return {&globals->part<LastCurve>(), sizeof(LastCurve)};
});

} // namespace

LastCurve* lastCurve()
{
    ZrDocGlobals* globals = GetDocGlobals();
    return globals ? &globals->part<LastCurve>() : nullptr;
}

const LastCurve* curveToGoOnFrom()
{
    const LastCurve* const last = lastCurve();
    if (last && last->kind != LastCurveKind::None)
        return last;
    refuseAnswer(Message::NothingToGoOnFrom);
    return nullptr;
}

void setLastCurve(LastCurveKind kind, const ZrGePoint3d& end, const ZrGeVector3d& direction)
{
    LastCurve* curve = lastCurve();
    if (!curve)
        return;
    // Must come before the first assignment, so that undo gets the old values and not the new
    // ones.
    umode(*curve);
    curve->kind = kind;
    curve->end = end;
    curve->direction = direction;
}

namespace
{
// Of the last segment, in the user's plane.
bool b_lastangle(bool, const asymb&, SysvarValue& value)
{
    value.real = 0;
    const LastCurve* last = lastCurve();
    if (!last || last->kind == LastCurveKind::None)
        return true;
    const UserVector direction = UserVector::fromWorld(last->direction);
    // A direction that rises out of the user's plane has no angle in it, so the variable stays 0.
    if (std::abs(direction.z) < 1e-6)
        value.real = std::atan2(direction.y, direction.x);
    return true;
}
} // namespace

// Nothing reads the constant: setting it up registers the variable when the program starts.
[[maybe_unused]] static const bool areHandled = handleVariables({{L"LASTANGLE", b_lastangle}});
