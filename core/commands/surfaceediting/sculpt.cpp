// SURFSCULPT: the solid that surfaces shut in.
#include "application/say.h"
#include "modeler/shape_kernel.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/selected_sheets.h"
#include "surfaces/bodies.h"

void ccSURFSCULPT();
void ccSURFSCULPT()
{
    const std::vector<Sheet> sheets = askSheets(Message::AskToSculpt, Bodies::SolidsToo);
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (sheets.empty() || !kernel)
        return;
    const bool isSolidAlready = sheets.size() == 1 && sheets.front().shape->isSolid();
    if (isSolidAlready || !addBody(kernel->enclosed(shapesOf(sheets)).shape))
        return say(Message::NothingShutIn);
    for (const Sheet& sheet : sheets)
        eraseSource(sheet.id);
}
