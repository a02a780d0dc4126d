// CONVTONURBS: solids and surfaces become surfaces that are bent by their control points.
#include <algorithm>

#include "application/say.h"
#include "database/open_objects.h"
#include "modeler/spline_surface.h"
#include "pal/View.h"
#include "questions/questions.h"
#include "regeneration/append.h"
#include "solids/creation_geometry.h"
#include "surfaces/bodies.h"
#include "surfaces/message_names.h"
#include "surfaces/surface_commands.h"
#include "ui/QnHostTaskDialog.h"

namespace
{
using Surfaces = std::vector<std::unique_ptr<ZrDbNurbSurface>>;

bool mayHaveSoMany(const ZrDbNurbSurface& surface)
{
    constexpr std::size_t usual = 400;
    constexpr int leaveIt = 1002;
    const auto net = surface.net();
    // A surface without a net passes unasked, and so do up to 400 points: 20 x 20 pass, 21 x 20
    // bring up the dialog.
    if (!net || net->points.size() <= usual)
        return true;
    const ZrString most = ZrString::format(L"%d", static_cast<int>(usual));
    const QnHostTaskDialogKeyValue values[] = {{L"Most", most}};
    QnHostTaskDialog dialog;
    // A dialog that can't be loaded counts as consent; once shown, only the answer leaveIt
    // refuses.
    return !dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"Zorvexa.TooManyControlVertices",
                                values, 1) ||
           dialog.showDialog({}) != leaveIt;
}

Surfaces splineFormOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    // Spline surfaces are turned away as well; the empty result makes the command count them among
    // those left.
    const bool serves = entity && !ZrDbNurbSurface::cast(entity.object()) &&
                        (ZrDbSurface::cast(entity.object()) || ZrDb3dSolid::cast(entity.object()));
    return serves ? ZrDbNurbSurface::createFrom(static_cast<const ZrDbShapedEntity&>(*entity)) : Surfaces();
}
} // namespace

void ccCONVTONURBS()
{
    int left = 0;
    bool isSomethingDone = false;
    for (const ZrDbObjectId id : askObjects(Message::AskForSplineForm)) {
        // An object is converted whole or not at all: one refused surface leaves it as it is, and
        // all_of then asks no more about the others.
        Surfaces surfaces = splineFormOf(id);
        if (surfaces.empty() ||
            !std::ranges::all_of(surfaces, [](const auto& each) { return mayHaveSoMany(*each); })) {
            ++left;
            continue;
        }
        CreationGeometry used;
        for (auto& surface : surfaces) {
            // release() gives up ownership before the append is done, so the bare pointer is kept
            // to read the new id afterwards.
            const ZrDbNurbSurface* const added = surface.get();
            if (apndrZrDbEntity(surface.release()) == Zorv::eOk)
                used.profiles.push_back({id, added->objectId()});
        }
        // The source goes only when at least one surface has taken its place in the drawing.
        if (used.profiles.empty())
            continue;
        deleteCreationGeometry(std::move(used));
        isSomethingDone = true;
    }
    if (left > 0)
        sayOfRest(isSomethingDone, Message::LeftWithoutPoints, left);
}
