/*
 * Keeps one surface on the screen as a transient while its options are still being chosen. A new
 * shape is tried on a fresh object first, so a failure leaves the shown one alone; accept() then
 * puts shape and recipe into the drawing as a new object.
 */
#include "surfaceediting/private/shown_surface.h"

#include "application/messages.h"
#include "input/keyword_question.h"
#include "surfaceediting/message_names.h"
#include "surfaces/bodies.h"
#include "transients/transient_calls.h"

bool ShownSurface::show(const zr::SharedShape& shape)
{
    auto surface = std::make_unique<ZrDbSurface>();
    if (!shape || surface->setShape(shape) != Zorv::eOk)
        return false;
    // The old transient has to be erased while its object still exists, as the next line destroys
    // it.
    hide();
    m_surface = std::move(surface);
    AddTransient(m_surface.get(), kTransientFeedback);
    return true;
}

bool ShownSurface::show(const zr::SurfaceRecipe& recipe)
{
    const bool isShown = show(zr::shapeOf(recipe).shape);
    if (isShown)
        m_recipe = recipe;
    return isShown;
}

void ShownSurface::hide()
{
    if (m_surface)
        EraseTransient(m_surface.get());
}

// Call it only after a show() that succeeded, as it needs m_surface.
void ShownSurface::accept()
{
    hide();
    addSurface(m_surface->shape(), m_recipe);
    m_surface.reset();
}

bool askSmoothness(unsigned question, zr::Smoothness& smoothness)
{
    static const wchar_t* const names[] = {L"G0", L"G1", L"G2"};
    const int answer = askKeyword(ZrString::format(rcCoreMsg(question), names[static_cast<int>(smoothness)]),
                                  Message::SmoothnessKeywords);
    if (answer > 0)
        smoothness = static_cast<zr::Smoothness>(answer - 1);
    return answer > 0 || answer == UDStatus::Null;
}
