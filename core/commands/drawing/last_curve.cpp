#include "drawing/last_curve.h"

#include "application/ZrDocGlobals.h"
#include "documents/ZrApDocImpDocument.h"
#include "undo/undo_records.h"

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

void setLastCurve(LastCurveKind kind, const ZrGePoint3d& end, const ZrGeVector3d& direction)
{
    LastCurve* curve = lastCurve();
    if (!curve)
        return;
    umode(*curve);
    curve->kind = kind;
    std::copy_n(end.data(), 3, curve->end);
    std::copy_n(direction.data(), 3, curve->direction);
}
