// Files that are dropped into a drawing to be attached.
#include <optional>

#include "application/ZrDocGlobals.h"
#include "blocks/insertion.h"
#include "blocks/waiting_drops.h"
#include "drawing/new_curves.h"
#include "references/private/attach.h"
#include "references/reference_command.h"

namespace
{
// The document's globals hold one of these, so there is room for a single dropped file.
// xref_drgpreset fills it and xref_drginsrt takes it out.
struct PendingAttach {
    struct File {
        ZrString path;
        ZrDragInsert drop;
    };
    std::optional<File> file;
};
} // namespace

void xref_drgpreset(const wchar_t* name, const wchar_t* file, const ZrGePoint3d* point,
                    const ZrGeScale3d* scale, double rotation, unsigned prompts)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || !name || !*name || !file || !*file)
        return;
    ZrDragInsert drop(name);
    // Without a point or a scale the drop keeps what its constructor gave it.
    if (point)
        drop.point = *point;
    if (scale)
        drop.scale = *scale;
    drop.rotation = rotation;
    drop.prompts = prompts;
    // Replaces a file that still waits here.
    globals->part<PendingAttach>().file = {file, drop};
}

void xref_drginsrt()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals || !globals->part<PendingAttach>().file)
        return;
    PendingAttach::File pending = *globals->part<PendingAttach>().file; // another may be dropped meanwhile
    // Only the copy is turned. The stored rotation stays as it came, so an entry that is kept
    // below isn't converted twice.
    pending.drop.rotation = angleFromBase(pending.drop.rotation);
    if (waitingDrops().references < 2) // no other drop waits for its command
        globals->part<PendingAttach>().file.reset();
    attachReference(AttachKind::Attachment, pending.path.c_str(), &pending.drop);
}
