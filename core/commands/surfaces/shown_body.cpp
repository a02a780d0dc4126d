/*
 * Keeps at most one body on the screen as a transient, replaces it with each new shape, and on
 * acceptance takes it away and passes its shape and recipe to addSurface.
 */
#include "surfaces/shown_body.h"

#include "application/current_drawing.h"
#include "spaceviews/ShadedCopies.h"
#include "surfaces/bodies.h"
#include "transients/transient_calls.h"
#include "variables/system_variables.h"

// What lies behind its faces is seen, too.
static void letThrough(ZrDbEntity& body)
{
    ZrCmTransparency look;
    look.setAlphaPercent(1 - 0.01 * getSysVarInt(L"PREVIEWCREATIONTRANSPARENCY"));
    if (const ZrViewport* const viewport = GetCurVP(); viewport && fillsFaces(*viewport))
        body.setTransparency(look);
}

bool ShownBody::show(const zr::SharedShape& shape)
{
    std::unique_ptr<ZrDbShapedEntity> body = bodyOf(shape);
    if (!body)
        return false;
    hide();
    // The overload for recipes comes through here too, so it may set its own only after this call.
    m_recipe = {};
    m_body = std::move(body);
    letThrough(*m_body);
    AddTransient(m_body.get(), kTransientFeedback);
    return true;
}

bool ShownBody::show(const zr::SurfaceRecipe& recipe)
{
    const bool isShown = show(zr::shapeOf(recipe).shape);
    if (isShown)
        m_recipe = recipe;
    return isShown;
}

void ShownBody::hide()
{
    // The transients were given a bare pointer, so the erasing comes before the body is freed.
    if (m_body)
        EraseTransient(m_body.get());
    m_body.reset();
}

std::vector<ZrDbObjectId> ShownBody::accept()
{
    // Taken first, since hide() destroys the body.
    const zr::SharedShape shape = m_body ? m_body->shape() : nullptr;
    hide();
    return addSurface(shape, m_recipe);
}
