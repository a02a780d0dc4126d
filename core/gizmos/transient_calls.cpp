/*
 * Passes calls on to the transient manager of the current document, and fails without one. Adding
 * and updating name the window of the current viewport, or -1 without a viewport, while erasing
 * names none. On top of this, ZrTransientReplacer keeps track of one drawable and of the window it
 * was last added in.
 */
#include "gizmos/transient_calls.h"

#include "application/current_drawing.h"
#include "gizmos/transient_modes.h"
#include "gizmos/ZrGiTransientManagerImp.h"
#include "viewports/ZrViewport.h"

namespace
{
int currentWindow()
{
    const ZrViewport* const viewport = GetCurVP();
    return viewport ? viewport->windowNumber() : -1;
}
} // namespace

bool AddTransient(ZrGiDrawable* drawable, ZrGiTransientDrawingMode mode, int order)
{
    ZrGiTransientManager* const manager = currentTransients();
    return manager && manager->addTransient(drawable, mode, order, {currentWindow()});
}

bool UpdateTransient(ZrGiDrawable* drawable)
{
    ZrGiTransientManager* const manager = currentTransients();
    if (manager)
        manager->updateTransient(drawable, {currentWindow()});
    // Tells whether there was something to update and a manager to ask, not whether the manager
    // showed the drawable.
    return drawable && manager;
}

bool EraseTransient(ZrGiDrawable* drawable)
{
    ZrGiTransientManager* const manager = currentTransients();
    return manager && manager->eraseTransient(drawable, {});
}

bool AddChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent)
{
    ZrGiTransientManager* const manager = currentTransients();
    return manager && manager->addChildTransient(child, parent);
}

bool UpdateChildTransient(ZrGiDrawable* child, ZrGiDrawable* parent)
{
    ZrGiTransientManager* const manager = currentTransients();
    if (manager)
        manager->updateChildTransient(child, parent);
    return child && parent && manager;
}

bool addPolylineTransient(TransientPoints points, ZrCmEntityColor colour, int linePattern,
                          std::unique_ptr<ZrPolylineTransient>& line)
{
    // Ends any line the caller still held. The new one stays with the caller even if adding it
    // fails.
    line = std::make_unique<ZrPolylineTransient>(std::move(points), colour, linePattern);
    return AddTransient(line.get(), kTransientTopmost);
}

bool erasePolylineTransient(std::unique_ptr<ZrPolylineTransient> line)
{
    // The line comes in by value, so it ends only after the manager has let go of it.
    return EraseTransient(line.get());
}

void ZrTransientReplacer::setPlace(ZrGiTransientDrawingMode mode, int order)
{
    // Only later calls to AddTransient use this; a drawable already on show isn't moved.
    m_mode = mode;
    m_order = order;
}

void ZrTransientReplacer::updateEmployee(ZrGiDrawable* drawable)
{
    if (!drawable)
        return;
    const int viewport = currentWindow();
    const bool isNew = drawable != m_employee;
    if (!isNew && viewport == m_viewport) {
        UpdateTransient(drawable);
        return;
    }
    // The same drawable going from window 2 to 3 is erased first if the type is kFollows;
    // otherwise it is just added in 3 as well. A new drawable always drops the old one. The
    // members are set afterwards because reset clears them.
    if (isNew || m_type == kFollows)
        reset();
    m_employee = drawable;
    m_viewport = viewport;
    isNew ? beforeFirstUpdate(viewport, drawable) : vpSwitched(viewport, drawable);
    AddTransient(drawable, m_mode, m_order);
}

void ZrTransientReplacer::reset()
{
    // What the manager owns would end here, while the user still shows it.
    if (m_employee && !isAnonymousSubDrawingMode(m_mode, m_order))
        EraseTransient(m_employee);
    m_employee = nullptr;
    m_viewport = -1;
}
