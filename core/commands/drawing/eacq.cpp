/*
 * Runs a drawing command by its number through a table of routines, and prints a message for a
 * number without a row. Apart from that, it turns two points of the current plane into a line in
 * the world and appends it with the drawing's properties, normal and thickness. The two ways share
 * no state.
 */
#include "drawing/eacq.h"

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
#include "text/text_command.h"

namespace
{

// Both 1 and 21 lead here.
void drawLines()
{
    CLineCmdHandler().DoLineCmd();
}

// REPEAT and ENDREP of old scripts.
void goneCommand()
{
    aprint(rcCoreMsg(Message::CommandIsGone));
}

// By kind. Who builds a command puts its routine here.
constexpr struct {
    short kind;
    void (*routine)();
} routines[] = {{1, drawLines},   {2, drawPoints},    {3, drawCircle}, {4, drawShape},   {5, goneCommand},
                {6, goneCommand}, {7, textCmd},       {8, drawArc},    {10, loadShapes}, {11, drawSolids},
                {15, ccATTDEF},   {19, drawPolyline}, {21, drawLines}, {22, draw3dFaces}};

} // namespace

void eacq(short kind)
{
    for (const auto& row : routines)
        if (row.kind == kind)
            return row.routine();
    aprintf(rcCoreMsg(Message::CannotDrawThat), kind);
}

Zorv::ErrorStatus enterLine(const double* from, const double* to)
{
    ZrGePoint3d start, end;
    cvltw(from, start.data());
    cvltw(to, end.data());
    // Coinciding ends bring a message only; the line is made all the same.
    if (fuzzeqpt(start, end))
        aprintf(rcCoreMsg(Message::LineHasNoLength), start.x, start.y, start.z);

    auto line = std::make_unique<ZrDbLine>(start, end);
    setEntityDefaultProps(line.get());
    line->setNormal(planeNormal());
    line->setThickness(activeHeader()->thickness());
    // The pointer is given up here, so `line` is empty from now on.
    return apndrZrDbEntity(line.release());
}
