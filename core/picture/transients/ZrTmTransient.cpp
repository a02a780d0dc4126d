/*
 * Splits what a command overrides from what the display holds. The outer object forwards show,
 * hide and redraw to the inner one it owns, and the inner one goes back through m_owner for the
 * drawing mode, the viewport numbers and the picture itself. The inner one keeps the state:
 * m_isShown and the viewport list are set by show, and hide, redraw, addToViewport and
 * eraseFromViewport do nothing until show has set them.
 */
#include "transients/ZrTmTransient.h"

#include <algorithm>

#include "base/old_globals.h"
#include "base/ZrScopeGuard.h"
#include "database/ZrDbEntity.h"
#include "display/display_services.h"
#include "documents/ZrApDocManager.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "transients/ZrTransientManagerService.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrTmTransient, L"ZrRxObject", zrrxInstantiateClass<ZrTmTransient>)
ZR_RX_QUEUED_CLASS(ZrTmTransientImp, L"ZrTransient", nullptr)

namespace
{
constexpr int kSheet = 1, kNowhere = -1; // window numbers

bool contains(const std::vector<int>& numbers, int number)
{
    return std::ranges::find(numbers, number) != numbers.end();
}

std::vector<int> allButSheet()
{
    std::vector<int> numbers;
    for (const ZrViewport* each = windlist; each; each = each->next())
        if (each->windowNumber() != kSheet)
            numbers.push_back(each->windowNumber());
    return numbers;
}

// Null stands for the current document. The result is null if the document isn't among the open
// ones, so callers test it first.
ZrGiTransientManagerImp* managerOf(const ZrApDocument* document)
{
    return ZrTransientManagerService::getTransientManagerService().getTransientManager(
        document ? document : zrDocManagerPtr()->curDocument());
}
} // namespace

// For its user

ZrTmTransient::ZrTmTransient() : ZrTmTransient(std::make_unique<ZrTmTransientImp>()) {}

ZrTmTransient::ZrTmTransient(std::unique_ptr<ZrTmTransientImp> imp) : m_imp(std::move(imp))
{
    // A plain pointer back to the object that owns the inner one. Drawing and show go through it,
    // so it must be set before either is called.
    m_imp->m_owner = this;
}

ZrTmTransient::~ZrTmTransient() = default;

bool ZrTmTransient::show()
{
    return m_imp->show(nullptr);
}

bool ZrTmTransient::hide()
{
    return m_imp->hide(nullptr);
}

bool ZrTmTransient::redraw(bool updateDisplay)
{
    return m_imp->redraw(updateDisplay, -1);
}

void ZrTmTransient::enable(bool on)
{
    if (isEnabled() == on)
        return;
    // The flag goes first, because the draw functions read it when the picture is made again. This
    // calls the inner redraw, so an overridden redraw isn't run. If nothing is shown, the new
    // state just waits for the next show.
    m_imp->enable(on);
    m_imp->redraw(false, -1);
}

bool ZrTmTransient::isEnabled() const
{
    return m_imp->isEnabled();
}

bool showTransient(ZrTmTransient* transient, ZrApDocument* document)
{
    return transient->drawable()->show(document);
}

bool hideTransient(ZrTmTransient* transient, ZrApDocument* document)
{
    return transient->drawable()->hide(document);
}

// For the display

bool ZrTmTransientImp::show(const ZrApDocument* document)
{
    ZrGiTransientManagerImp* const manager = managerOf(document);
    if (!manager)
        return false;
    // Asked anew on each show and kept, so that hide takes it from the same viewports even if the
    // owner would answer differently by then.
    m_viewports = m_owner->viewportNumbers();
    // A single -1 is enough to refuse: {2, -1} shows it nowhere, not even in 2.
    m_isShown = !contains(m_viewports, kNowhere);
    if (!m_isShown)
        return false;
    // An empty list would take in the sheet as well. If the sheet is refused, the others are named
    // one by one: windows 1, 2 and 3 give {2, 3}.
    if (m_viewports.empty() && !showInPaperspace())
        m_viewports = allButSheet();
    return manager->addTransient(this, m_owner->drawingMode(), m_owner->subDrawingMode(), m_viewports);
}

bool ZrTmTransientImp::hide(const ZrApDocument* document)
{
    ZrGiTransientManagerImp* const manager = managerOf(document);
    // The order matters: without a manager the flag stays as it was. With one, the test also
    // clears it, so a second hide returns false and doesn't reach the manager.
    if (!manager || !std::exchange(m_isShown, false))
        return false;
    return manager->eraseTransient(this, m_viewports);
}

bool ZrTmTransientImp::redraw(bool updateDisplay, int viewport)
{
    ZrGiTransientManagerImp* const manager = managerOf(nullptr);
    // A negative number means all viewports kept from show. With {2, 3} kept, 3 redraws just that
    // one, and 4 returns false.
    if (!manager || !m_isShown || (viewport >= 0 && !mayBeIn(viewport)))
        return false;
    manager->updateTransient(this, viewport < 0 ? m_viewports : std::vector{viewport});
    if (updateDisplay)
        zredUpdateDisplay();
    return true;
}

bool ZrTmTransientImp::mayBeIn(int viewport) const
{
    return m_viewports.empty() || contains(m_viewports, viewport);
}

bool ZrTmTransientImp::addToViewport(int viewport)
{
    ZrGiTransientManagerImp* const manager = managerOf(nullptr);
    // The number must already be covered by the list that show kept, which isn't changed here. The
    // sheet has a test of its own, since an owner's list may name it.
    const bool isForIt = m_isShown && mayBeIn(viewport) && (viewport != kSheet || showInPaperspace());
    return manager && isForIt &&
           manager->addTransient(this, m_owner->drawingMode(), m_owner->subDrawingMode(), {viewport});
}

bool ZrTmTransientImp::eraseFromViewport(int viewport)
{
    ZrGiTransientManagerImp* const manager = managerOf(nullptr);
    const bool isForIt = m_isShown && mayBeIn(viewport) && (viewport != kSheet || showInPaperspace());
    return manager && isForIt && manager->eraseTransient(this, {viewport});
}

unsigned ZrTmTransientImp::subSetAttributes(ZrGiDrawableTraits* traits)
{
    return m_owner->setAttributes(traits);
}

bool ZrTmTransientImp::subWorldDraw(ZrGiWorldDraw* draw)
{
    // True says that the picture is complete, so a disabled one asks for no drawing per viewport.
    return !isEnabled() || m_owner->worldDraw(draw);
}

void ZrTmTransientImp::subViewportDraw(ZrGiViewportDraw* draw)
{
    if (isEnabled())
        m_owner->viewportDraw(draw);
}

// Drags
