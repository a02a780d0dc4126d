// REVERSE: curves keep their shape and run from their end to their start.
#include "application/say.h"
#include "database/classic_print.h"
#include "selection/ZrEidSelHandler.h"
#include "trimming/message_names.h"
#include "trimming/private/curve_edits.h"
#include "trimming/trim_commands.h"

void reverseCommand()
{
    say(Message::SelectToReverse);
    EditedObjects objects;
    if (!objects.select(L"", 0, L"LINE,LWPOLYLINE,POLYLINE,SPLINE,HELIX"))
        return;
    int count = 0;
    for (const ent_id& each : objects)
        if (const ZrDbObjectPointer<ZrDbCurve> curve(each.entity, ZrDb::kForWrite); curve)
            count += curve->reverseCurve() == Zorv::eOk;
    if (count > 0)
        say(Message::Reversed);
}
