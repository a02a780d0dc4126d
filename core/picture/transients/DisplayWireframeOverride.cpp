/*
 * Sets the visual style named Wireframe in the current viewport, at construction and after each
 * successful change of CVPORT, and notes the replaced style by window number. The destructor stops
 * listening first and then gives the styles back to those viewports that findvport still finds.
 */
#include "transients/DisplayWireframeOverride.h"

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "notices/ZrEditorImp.h"
#include "runtime/ZrString.h"
#include "viewports/graphics_view.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

DisplayWireframeOverride::DisplayWireframeOverride()
{
    ZrEditorImp::zrEditorObj()->addReactor(this);
    showWires();
}

DisplayWireframeOverride::~DisplayWireframeOverride()
{
    ZrEditorImp::zrEditorObj()->removeReactor(this);
    if (!GetDocGlobals())
        return; // the drawing was closed
    for (const auto& [window, style] : m_before)
        if (ZrViewport* const viewport = findvport(window))
            viewport->setVisualStyleId(style);
}

void DisplayWireframeOverride::sysVarChanged(const wchar_t* name, bool success)
{
    if (success && ZrString(name) == L"CVPORT")
        showWires();
}

void DisplayWireframeOverride::showWires()
{
    ZrViewport* const viewport = GetCurVP();
    const ZrDbObjectId wires = visualStyleNamed(curDwg, L"Wireframe");
    if (!viewport || viewport->is3dZrGsView() || wires.isNull())
        return;
    const ZrDbObjectId before = viewport->visualStyleId();
    // emplace leaves an existing entry alone, so a viewport visited twice gets back its first
    // style and not the wires.
    if (viewport->setVisualStyleId(wires) == Zorv::eOk)
        m_before.emplace(viewport->windowNumber(), before);
}
