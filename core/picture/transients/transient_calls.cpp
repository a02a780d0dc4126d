/*
 * Passes calls on to the transient manager of the current document and keeps one drawable in step
 * with the current viewport. The manager is looked up anew at each call, so a call acts on the
 * document that is current then. ZrTransientReplacer sits on top of the free functions:
 * updateEmployee chooses between a new drawable, a changed viewport and a mere update, and reset
 * takes off what was there.
 */
#include "transients/transient_calls.h"

#include <utility>

#include "application/current_drawing.h"
#include "display/display_services.h"
#include "display/ZrDisplay.h"
#include "transients/transient_modes.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

bool AddTransient(ZrGiDrawable* drawable, ZrGiTransientDrawingMode mode, int order)
{
    ZrGiTransientManager* const manager = currentTransients();
    return manager && manager->addTransient(drawable, mode, order, {ZrTransientReplacer::getCurVpInt()});
}

bool addTransientOfSpace(ZrGiDrawable* drawable, ZrGiTransientDrawingMode mode)
{
    ZrGiTransientManager* const manager = currentTransients();
    const ZrViewport* const current = GetCurVP();
    if (!manager || !current)
        return false;
    std::vector<int> numbers;
    for (const ZrViewport* each = firstviswind(); each; each = each->nextVis())
        if (each->isPaperspace() == current->isPaperspace())
            numbers.push_back(each->windowNumber());
    // An empty list must not go on to the manager: when it draws, no numbers stand for all
    // viewports.
    return !numbers.empty() && manager->addTransient(drawable, mode, TransientOrder::Usual, numbers);
}

static bool isExclusive = false;

void zredSetTransientExclusiveToCvp(bool on)
{
    // std::exchange gives the old value, so only a real switch costs a redraw, and that one
    // already finds the new value.
    if (std::exchange(isExclusive, on) != on)
        if (ZrDisplay* const display = ZrDisplay::curDisplay())
            display->UpdateDisplay();
}

bool zredIsTransientExclusiveToCvp()
{
    return isExclusive;
}

bool UpdateTransient(ZrGiDrawable* drawable)
{
    ZrGiTransientManager* const manager = currentTransients();
    if (manager)
        manager->updateTransient(drawable, {ZrTransientReplacer::getCurVpInt()});
    // Tells only that there was something to pass on, not whether the manager knew the drawable.
    return drawable && manager;
}

bool EraseTransient(ZrGiDrawable* drawable)
{
    ZrGiTransientManager* const manager = currentTransients();
    return manager && manager->eraseTransient(drawable, {});
}

bool addPolylineTransient(TransientPoints points, ZrCmEntityColor colour, int linePattern,
                          std::unique_ptr<ZrPolylineTransient>& line)
{
    line = std::make_unique<ZrPolylineTransient>(std::move(points), colour, linePattern);
    return AddTransient(line.get(), kTransientTopmost);
}

bool erasePolylineTransient(std::unique_ptr<ZrPolylineTransient> line)
{
    // The parameter owns the line until the return, so it is erased before it is deleted.
    return EraseTransient(line.get());
}

void ZrTransientReplacer::setPlace(ZrGiTransientDrawingMode mode, int order)
{
    m_mode = mode;
    m_order = order;
}

int ZrTransientReplacer::getCurVpInt()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? viewport->windowNumber() : -1;
}

void ZrTransientReplacer::updateEmployee(ZrGiDrawable* drawable, bool refresh)
{
    if (!drawable)
        return;
    const int viewport = getCurVpInt();
    if (drawable != m_employee) {
        // First of all, since reset() clears both fields set next. The hook comes before
        // AddTransient, so that a derived class can still prepare the drawable.
        reset();
        m_employee = drawable;
        m_viewport = viewport;
        beforeFirstUpdate(viewport, drawable);
        AddTransient(drawable, m_mode, m_order);
    } else if (viewport != m_viewport) {
        follow(viewport);
    } else {
        UpdateTransient(drawable);
    }
    if (refresh && GetCurVP() && GetCurVP()->isCoveredByView())
        zredUpdateDisplay();
}

void ZrTransientReplacer::follow(int viewport)
{
    // Kept in a local because reset() forgets it. With kStaysToo nothing is erased and vpSwitched
    // isn't called: the new viewport is merely added.
    ZrGiDrawable* const employee = m_employee;
    if (m_type == kFollows) {
        reset();
        m_employee = employee;
        vpSwitched(viewport, employee);
    }
    m_viewport = viewport;
    AddTransient(employee, m_mode, m_order);
}

void ZrTransientReplacer::reset()
{
    // What the manager owns would end here, while the user still shows it.
    if (m_employee && !isAnonymousSubDrawingMode(m_mode, m_order))
        EraseTransient(m_employee);
    m_employee = nullptr;
    m_viewport = -1;
}
