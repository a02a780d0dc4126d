/*
 * Starts LINE with a handler that lives for one call, prints the notice for a command that is
 * gone, and adds single lines for callers that hold bare arrays of coordinates.
 */
#include "drawing/lines.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLine.h"
#include "drawing/message_names.h"
#include "drawing/new_curves.h"
#include "drawing/private/CLineCmdHandler.h"
#include "geometry/classic_vectors.h"
#include "regeneration/append.h"

void drawLines()
{
    CLineCmdHandler().DoLineCmd();
}

void goneCommand()
{
    aprint(rcCoreMsg(Message::CommandIsGone));
}

Zorv::ErrorStatus enterLine(const double* from, const double* to)
{
    ZrGePoint3d start, end;
    cvltw(from, start.data());
    cvltw(to, end.data());
    // Only a message: the line is made all the same, and the caller gets the status of adding it.
    if (fuzzeqpt(start, end))
        aprintf(rcCoreMsg(Message::LineHasNoLength), start.x, start.y, start.z);

    auto line = std::make_unique<ZrDbLine>(start, end);
    setEntityDefaultProps(line.get());
    line->setNormal(planeNormal());
    line->setThickness(activeHeader()->thickness());
    return apndrZrDbEntity(line.release());
}
