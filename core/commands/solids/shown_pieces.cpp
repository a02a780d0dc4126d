// SHOWHIST shows the pieces that solids were made of, at once.
#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "display/display_queue.h"
#include "modeler/solid.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"

namespace
{
class PieceDisplay : public ZrEditorReactor
{
    void sysVarChanged(const wchar_t* name, bool success) override
    {
        // Any other variable, a failed change or no current drawing leaves the space null, and the
        // loop does nothing.
        const ZrDbSpace* const space = success && curDwg && ZrString(name) == L"SHOWHIST"
                                           ? zrdbSpaceOf(curDwg->modelSpaceId())
                                           : nullptr;
        for (ZrDbStub* stub = space ? space->first() : nullptr; stub; stub = ZrDbSpace::next(stub, true)) {
            const ZrDbObjectId id(stub);
            // The pointer is null for entities of other kinds. Solids without a history aren't
            // queued, which spares their redrawing.
            if (const ZrDbObjectPointer<ZrDb3dSolid> solid(id); solid && solid->history())
                queueGraphicsUpdate(&id, 1);
        }
    }
};

PieceDisplay& display()
{
    // Made at the first call and kept until the program ends, so that starting and stopping hand
    // over the same address.
    static PieceDisplay one;
    return one;
}
} // namespace

void startShowingPieces();
void startShowingPieces()
{
    hearEditor(&display());
}

void stopShowingPieces();
void stopShowingPieces()
{
    hearEditorNoMore(&display());
}
