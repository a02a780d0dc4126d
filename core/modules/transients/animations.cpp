/*
 * Runs animations over the drawing, each on its own timer in the window that was current at its
 * start. A shared map holds what runs, and each tick looks its animation up there, updates it and
 * refreshes its picture. An end, a change of the view and the closing of a drawing all lead to
 * stop(), which takes back the timer and the picture and then calls destroy(). A caller must
 * therefore not count on the animation after that.
 */
#include "modules/transients/animations.h"

#include <map>
#include <vector>

#include "application/current_drawing.h"
#include "documents/ZrApDocManager.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "requests/DrawingView.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "transients/ZrTransientManagerService.h"
#include "viewports/ZrViewport.h"
#include "winemu/messages.h"

namespace
{
// Kept from the start, since another document or viewport may be current when the animation stops.
struct Running {
    ZrApDocument* document;
    int viewport;
    unsigned long long timer;

    ZrGiTransientManager* transients() const
    {
        return ZrTransientManagerService::getTransientManagerService().getTransientManager(document);
    }
};

std::map<IZrGiAnimation*, Running>& running()
{
    static std::map<IZrGiAnimation*, Running> all;
    return all;
}

void stopThose(const ZrApDocument* document) // null: of all
{
    // Collected first, because stop() erases from the map, which would break a loop that is still
    // walking through it.
    std::vector<IZrGiAnimation*> ending;
    for (const auto& [animation, where] : running())
        if (!document || where.document == document)
            ending.push_back(animation);
    for (IZrGiAnimation* const animation : ending)
        ZrGiAnimationManager::stop(animation);
}

struct ViewChanges : ZrEditorReactor {
    void viewChanged() override { ZrGiAnimationManager::stopAll(); }
};
struct DrawingCloses : ZrApDocManagerReactor {
    void documentToBeDestroyed(ZrApDocument* document) override { stopThose(document); }
};

void follow()
{
    // Static, because the reactors stay registered after this function returns.
    static ViewChanges viewChanges;
    static DrawingCloses drawingCloses;
    ZrEditorImp::zrEditorObj()->addReactor(&viewChanges);
    zrDocManagerPtr()->addReactor(&drawingCloses);
}

bool isDue(void* context, unsigned long long)
{
    auto* const animation = static_cast<IZrGiAnimation*>(context);
    const auto found = running().find(animation);
    if (found == running().end())
        return false;
    // A copy, so that nothing below depends on the map's entry once update() has run.
    const Running where = found->second;
    if (animation->update(GetTickCount())) {
        where.transients()->updateTransient(animation->drawable(), {where.viewport});
        return true;
    }
    ZrGiAnimationManager::stop(animation);
    return false;
}
} // namespace

bool ZrGiAnimationManager::start(IZrGiAnimation* animation, unsigned interval)
{
    ZrApDocument* const document = zrDocManagerPtr()->curDocument();
    DrawingView* const view = currentWindow();
    const ZrViewport* const viewport = GetCurVP();
    if (!animation || !interval || !document || !view || !viewport || running().contains(animation))
        return false;
    follow();
    Running where{document, viewport->windowNumber(), 0};
    where.timer = view->addTimer(static_cast<int>(interval), isDue, animation, true);
    // Nothing is recorded or drawn yet, and destroy() isn't called, so the animation stays with
    // the caller.
    if (!where.timer)
        return false;
    running()[animation] = where;
    where.transients()->addTransient(animation->drawable(), kTransientTopmost, TransientOrder::Usual,
                                     {where.viewport});
    return true;
}

bool ZrGiAnimationManager::stop(IZrGiAnimation* animation)
{
    const auto found = running().find(animation);
    if (found == running().end())
        return false;
    const Running where = found->second;
    // Erased before the calls below, so that a stop() which they set off finds nothing and
    // destroy() runs once. `where` is a copy because this ends the entry.
    running().erase(found);
    if (DrawingView* const view = windowOf(where.document))
        view->removeTimer(where.timer);
    if (ZrGiTransientManager* const transients = where.transients())
        transients->eraseTransient(animation->drawable(), {where.viewport});
    // Last, as drawable() is still needed for taking the picture away.
    animation->destroy();
    return true;
}

bool ZrGiAnimationManager::stopAll()
{
    stopThose(nullptr);
    return true;
}
