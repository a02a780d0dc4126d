#include "files/private/drawing_setup.h"

#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "database/drawing_files.h"
#include "database/external_references.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "layouts/CZrLayoutManager.h"
#include "pal/memory.h"
#include "regeneration/regenerate.h"
#include "text/font_loading.h"
#include "variables/asymb.h"

void showDrawing(ZrDbDatabase* database)
{
    constexpr bool graphical = true;
    constexpr std::size_t bytesOfLine = 150; // on the display
    zr::expectMemory(bytesOfLine * database->imp()->objectCount());
    const ZrDbImpDatabase::PassingThrough passing(database->imp());
    zrdbSetCurDwgGraphicalSpaces(graphical);
    CZrLayoutManager::instance()->setupModelOrPaperBackgroundColor();
    drawingHasOtherVariables();
    smextrac(true);
    noteRegenIsNeeded();
    regenerate(What::All);
    statusLineChanges(StatusLinePart::UsersLineAlsoUnchanged);
}

// What was made of a template is a drawing of its own.
void markAsNew(ZrDbDatabase* database)
{
    const ZrDbImpDatabase::Quiet quiet(database->imp());
    database->setFingerprintGuid(zrdbNewGuid());
    database->setTdcreate(ZrDbDate(ZrDbDate::kLocalNow));
    database->setTdupdate(database->tdcreate());
    database->setTducreate(ZrDbDate(ZrDbDate::kUniversalNow));
    database->setTduupdate(database->tducreate());
    database->setTdindwg(ZrDbDate());
    database->setTddUsrTimer(ZrDbDate());
    zrdbNameReferencesInFull(database); // it will lie elsewhere
}
