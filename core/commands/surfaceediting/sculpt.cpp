// SURFSCULPT: the solid that surfaces shut in.
#include "application/say.h"
#include "modeler/shape_kernel.h"
#include "solids/creation_geometry.h"
#include "surfaceediting/message_names.h"
#include "surfaceediting/private/selected_sheets.h"
#include "surfaces/bodies.h"
#include "surfaces/mesh_conversion.h"

void ccSURFSCULPT();
void ccSURFSCULPT()
{
    printSmoothMeshConvertInfo();
    // SolidsToo lets solids and meshes help to shut the space in.
    const std::vector<SelectedSheet> sheets = askSheets(Message::AskToSculpt, Bodies::SolidsToo);
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (sheets.empty() || !kernel)
        return;
    // One solid chosen alone has nothing to add to, so it ends with the same message as surfaces
    // that enclose nothing.
    const bool isSolidAlready = sheets.size() == 1 && sheets.front().shape->isSolid();
    const ZrDbObjectId made =
        isSolidAlready ? ZrDbObjectId() : addBody(kernel->enclosed(shapesOf(sheets)).shape);
    if (made.isNull())
        return say(Message::NothingShutIn);
    // Reached only once the solid is in the drawing; until then the chosen bodies are left alone.
    // Each is paired with that solid.
    CreationGeometry used;
    for (const SelectedSheet& sheet : sheets)
        used.profiles.push_back({sheet.id, made});
    deleteCreationGeometry(std::move(used));
}
