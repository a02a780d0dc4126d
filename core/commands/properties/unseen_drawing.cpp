/*
 * Tells the user when the newest object lies on a layer that is frozen in his viewport. One static
 * watcher looks after each ended or cancelled command, and each document keeps the pairs it has
 * told of. Starting and stopping hand the editor that same watcher.
 */
#include "properties/unseen_drawing.h"

#include <set>
#include <utility>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbSpace.h"
#include "documents/DocumentCommands.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "properties/layer_names.h"
#include "properties/message_names.h"
#include "viewports/ZrViewport.h"

namespace
{
// In a document.
struct ToldLayers {
    // Pairs of viewport and layer, so the same layer is told of again in another viewport.
    std::set<std::pair<ZrDbObjectId, ZrDbObjectId>> ofViewports;
};

class DrawingWatcher final : public ZrEditorReactor
{
public:
    void commandEnded(const wchar_t*) override { look(); }
    void commandCancelled(const wchar_t*) override { look(); } // lines that were drawn stay

private:
    static void look()
    {
        // The handle seed grows with new objects; one not above firstNew means there is nothing to
        // look at. Each later step runs only if the one before held.
        const bool isAnyNew = curDwg && GetDocGlobals() && curDwg->handseed() > documentCommands()->firstNew;
        const ZrViewport* const viewport = isAnyNew ? GetCurVP() : nullptr;
        const bool mayBeHidden = viewport && viewport->areLayersFrozen();
        const ZrDbSpace* const space = mayBeHidden ? zrdbSpaceOf(workedSpaceId()) : nullptr;
        const ZrDbObjectId newest(space ? space->last(true) : nullptr);
        // The last object here can be older, if what is new lies elsewhere.
        if (newest.isNull() || newest.handle() < documentCommands()->firstNew)
            return;
        const ZrDbObjectPointer<ZrDbEntity> entity(newest);
        const ZrDbObjectId layer = entity ? entity->layerId() : ZrDbObjectId();
        // emplace reports true only for a pair not yet in the set.
        if (sightOf(layer) == LayerSight::FrozenInViewport &&
            GetDocGlobals()->part<ToldLayers>().ofViewports.emplace(viewport->recordId(), layer).second)
            say(Message::LayerIsHiddenHere, ZrDbSymbolUtilities::getSymbolName(layer));
    }
};

DrawingWatcher& watcher()
{
    static DrawingWatcher only;
    return only;
}
} // namespace

void startTellingOfUnseenDrawing()
{
    if (ZrEditorImp* const editor = ZrEditorImp::zrEditorObj())
        editor->addReactor(&watcher());
}

void stopTellingOfUnseenDrawing()
{
    if (ZrEditorImp* const editor = ZrEditorImp::zrEditorObj())
        editor->removeReactor(&watcher());
}
