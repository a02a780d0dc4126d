/*
 * Keeps the linked list of viewports that starts at windlist, and with it which viewport is
 * current. Searches and counts follow next from the head; topwind1, freewind and putBehindSheet
 * relink the list and use unlink to take a viewport out first. The walk objects make each viewport
 * they visit current and restore the earlier one when they go. topwind wraps the relinking in what
 * has to be saved for the viewport left and applied for the one entered.
 */
#include "viewports/viewport_list.h"

#include "application/coordinate_notices.h"
#include "application/current_drawing.h"
#include "application/thread_viewport.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerTableRecord.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiContextImp.h"
#include "pal/Thread.h"
#include "undo/undo_records.h"
#include "viewports/annotation_scale.h"
#include "viewports/command_plane.h"
#include "viewports/generation_list.h"
#include "viewports/layout_viewports.h"
#include "viewports/private/added_tiles.h"
#include "viewports/shared_viewports.h"
#include "viewports/view_history.h"
#include "viewports/view_setup.h"
#include "viewports/viewport_lock.h"
#include "viewports/viewport_reactors.h"
#include "viewports/viewport_records.h"
#include "viewports/viewport_ucs.h"
#include "viewports/ZrViewport.h"

// The current viewport

void setCurrentViewport(ZrViewport* viewport)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    // Off the main thread the choice is kept for that thread, and the document's own viewport is
    // left alone. Choosing the one that the document already has clears the thread's entry instead
    // of storing a duplicate.
    const bool isDocuments = !globals || globals->currentViewport() == viewport;
    if (!Quenlark::Zorvexa::PAL::Thread::isMainThread())
        viewportOfThread = isDocuments ? nullptr : viewport;
    else if (!isDocuments)
        globals->SetCurrentViewportWorker(viewport);
}

OverrideCurrentVp::OverrideCurrentVp() : m_globals(GetDocGlobals()), m_before(GetCurVP()) {}

OverrideCurrentVp::OverrideCurrentVp(ZrViewport* viewport) : OverrideCurrentVp()
{
    setCurrentViewport(viewport);
}

OverrideCurrentVp::~OverrideCurrentVp()
{
    // If another document has become current meanwhile, the remembered viewport isn't part of it
    // and must not be made current there.
    if (m_globals && m_globals == GetDocGlobals())
        setCurrentViewport(m_before);
}

// Walks

ZrViewportsIterator::ZrViewportsIterator(ZrViewport* start, Step step) : m_step(step), m_done(!start)
{
    // m_before is built ahead of this body, so it has already remembered the earlier viewport.
    if (start)
        setCurrentViewport(start);
}

ZrViewport* ZrViewportsIterator::next()
{
    // The walk steps on from whatever is current, so the loop body must leave the visited viewport
    // current and linked. At the end the last one stays current until the walk object goes.
    const ZrViewport* const current = GetCurVP();
    ZrViewport* const following = current ? (current->*m_step)() : nullptr;
    if (following)
        setCurrentViewport(following);
    m_done = !following;
    return following;
}

ALLWNDSIterHelper::ALLWNDSIterHelper() : ZrViewportsIterator(windlist, &ZrViewport::next) {}
ALLVISWNDSIterHelper::ALLVISWNDSIterHelper() : ZrViewportsIterator(firstviswind(), &ZrViewport::nextVis) {}

// Looking for one

namespace
{
template <class Test> ZrViewport* findViewport(const Test& test)
{
    ZrViewport* each = windlist;
    while (each && !test(*each))
        each = each->next();
    return each;
}

// Leaves the viewport's own next pointer as it is, so the caller must set it. A viewport that
// isn't on the list changes nothing.
void unlink(ZrViewport* viewport)
{
    if (windlist == viewport) {
        windlist = viewport->next();
        return;
    }
    if (ZrViewport* const before =
            findViewport([&](const ZrViewport& each) { return each.next() == viewport; }))
        before->setNext(viewport->next());
}
} // namespace

ZrViewport* findvport(int number)
{
    return findViewport([&](const ZrViewport& each) { return each.windowNumber() == number; });
}

ZrViewport* firstviswind()
{
    return findViewport([](const ZrViewport& each) { return each.isOnScreen(); });
}

ZrViewport* whichwind(int x, int y)
{
    return findViewport([&](const ZrViewport& each) {
        return each.isOnScreen() && !each.isPaperspace() && each.PointInViewport(x, y);
    });
}

int zredNumberOfViewports()
{
    int count = 0;
    for (const ZrViewport* each = windlist; each; each = each->next())
        ++count;
    return count;
}

int nextwid()
{
    int number = 2;
    // Fills gaps: with 1, 2, 3 and 5 in use the answer is 4.
    while (findvport(number))
        ++number;
    return number;
}

// A tool that moves a view works on that one.
bool windlocked()
{
    return ViewportLockScope::isActive();
}

// Numbers

int CVPorts::getWinNum(int x, int y)
{
    constexpr int sheet = 1;
    if (workingInPaperSpace() && swinddata && swinddata->PointInViewport(x, y))
        return sheet;
    const ZrViewport* const viewport = whichwind(x, y);
    return viewport ? viewport->windowNumber() : 0;
}

int CVPorts::checkWinNum(int number)
{
    constexpr int sheet = 1;
    return number == sheet || findvport(number) || !windlist ? number : windlist->windowNumber();
}

bool CVPorts::validateWinNum(int number)
{
    constexpr int sheet = 1;
    // In paper space just 1 passes, elsewhere any number but 1; whether a viewport has that number
    // isn't looked at.
    return (number == sheet) == workingInPaperSpace();
}

ZrViewport* CVPorts::getWindData(int number)
{
    ZrViewport* found = number ? findvport(number) : windlist;
    // Runs when nothing was found, and leaves the last viewport of the list in found; null if the
    // list is empty.
    for (ZrViewport* each = found ? nullptr : windlist; each; each = each->next())
        found = each;
    return found;
}

// Changing

bool topwind1(ZrViewport* viewport)
{
    // The list is searched because a viewport may be on the screen and yet not be linked here;
    // putting it in front would then add it to the list.
    if (!viewport || viewport == windlist || !viewport->isOnScreen() ||
        !findViewport([&](const ZrViewport& each) { return &each == viewport; }))
        return false;
    // Must come before the relinking, while the old order can still be read.
    keepTileOrderForUndo(0);
    unlink(viewport);
    viewport->setNext(windlist);
    windlist = viewport;
    setCurrentViewport(viewport);
    setGenerationList();
    return true;
}

bool topwind(ZrViewport* viewport)
{
    // Remembered now, since topwind1 changes the current viewport and the floating one being left
    // is saved after that.
    const ZrViewport* const left = GetCurVP();
    if (left != viewport)
        resetDUCS(); // that of a face was lent to this one
    returnToTilePlane();
    // Works on the viewport being left, so it must come before topwind1. It has been done even
    // when topwind1 then refuses and the rest is skipped.
    keepViewportUcs();
    if (!topwind1(viewport))
        return false;
    if (left && left->isFloating())
        keepFloatingViewport(*left);
    applyViewportUcs();
    workAtScaleOfViewport();
    statusLineChanges(StatusLinePart::UsersLine);
    tellViewStatus();
    ZrViewportReactorMgr::instance().notify(&ZrViewportReactor::becameCurrent, viewport);
    zredUpdateMultiViewportsOrbitronTransparency();
    return true;
}

ZrViewport* freewind()
{
    ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return nullptr;
    clear_shared_viewports();
    // Read before the link is cleared below, or the return value would be lost.
    ZrViewport* const following = viewport->next();
    unlink(viewport);
    zrgiRemoveViewId(viewport);
    std::vector<ZrViewport*> drawn = generationViewports();
    std::erase(drawn, viewport);
    setGenerationList(drawn);
    viewport->setNext(nullptr);
    viewport->FreeFrozenLayerBitmap();
    setCurrentViewport(windlist);
    // Comes last because erasing the owner destroys an added tile; by now neither the list, the
    // generation list nor the current viewport refers to it.
    std::erase_if(GetDocGlobals()->part<AddedTiles>().tiles,
                  [&](const auto& tile) { return tile.get() == viewport; });
    return following;
}

void putBehindSheet(ZrViewport* viewport)
{
    if (!windlist || !windlist->isPaperspace() || viewport == windlist)
        return;
    unlink(viewport);
    // Order matters: from sheet, 3, 4, moving 4 first leaves sheet, 3, then links 4 to 3 and the
    // sheet to 4, giving sheet, 4, 3.
    viewport->setNext(windlist->next());
    windlist->setNext(viewport);
}

void mwterm()
{
    if (!GetCurVP())
        return;
    // The displays are closed while the list is still whole; the walk couldn't step on from a
    // viewport that freewind has unlinked.
    for (ALLWNDSIterHelper each; !each.done(); each.next())
        if (ZrDisplay* const display = GetCurVP()->display())
            display->winClose(true, false);
    // Ends because freewind takes the current viewport, here the head, off the list each time.
    while (windlist) {
        setCurrentViewport(windlist);
        freewind();
    }
}
