// Windows follow the colours of the interface: all of them after a change, else only the one that shows
// something else than before.
#include "application/application_state.h"
#include "application/current_drawing.h"
#include "commandline/command_line.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "window/ZrApViewImp.h"

namespace
{
// Null while there is no manager or no current document. dirty() compares the result like any
// other, so going from a drawing to none counts as a change of context too.
const ZrDbDatabase* currentDrawing()
{
    const ZrApDocImpManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    const ZrApDocument* const document = documents ? documents->curDocument() : nullptr;
    return document ? document->database() : nullptr;
}
} // namespace

// The settings are used again in the destructor, so they must outlive this reactor.
ColorSettingsReactor::ColorSettingsReactor(ZrApColorSettings* settings) : m_settings(settings)
{
    m_settings->addReactor(this);
}

ColorSettingsReactor::~ColorSettingsReactor()
{
    m_settings->removeReactor(this);
}

void ColorSettingsReactor::propertyChanged(ZrApColorSettings*, ZrApColorSettingsReactorData* data)
{
    using namespace InterfaceColour;
    // Noted before data is looked at: a notice without data still brings all windows up to date,
    // it just leaves m_changesMarks alone.
    m_change = Property;
    if (!data)
        return;
    // Without a drawing the model colours count.
    const bool inModel = !curDwg || curDwg->tilemode();
    const unsigned property = data->propertyId();
    // Collected with |= because several properties may change before the next reset(); a later
    // unrelated one must not wipe out an earlier hit.
    m_changesMarks |= property == PlainVectors ||
                      property == (inModel ? ModelBackground : LayoutBackground) ||
                      property == (inModel ? ModelCrosshair : LayoutCrosshair);
}

ColorSettingsReactor::Change ColorSettingsReactor::dirty()
{
    // A pending Property change already covers every window, so the context is compared only when
    // nothing else is noted.
    if (m_change == Nothing && (m_drawing != currentDrawing() || m_mode != ZrApColorSettings::viewMode()))
        m_change = Context;
    return m_change;
}

void ColorSettingsReactor::reset()
{
    m_change = Nothing;
    m_changesMarks = false;
    m_mode = ZrApColorSettings::viewMode();
    m_drawing = currentDrawing();
}

ColorSettingsReactor* ZrApAppImp::GetColorSettingsReactor()
{
    return &m_state->colourChanges;
}

bool ZrApAppImp::UpdateColors()
{
    const ColorSettingsReactor::Change change = m_state->colourChanges.dirty();
    // Read first, since reset() sets the change back to Nothing. Reset comes before the windows
    // are updated, so a change that arrives during the updates is kept for the next call.
    m_state->colourChanges.reset();
    if (change == ColorSettingsReactor::Context) {
        if (ZrApViewImp* const view = ZrApViewImp::getImp(curView()))
            view->UpdateColors();
    }
    if (change != ColorSettingsReactor::Property)
        return true;

    const auto documents = ZrApDocImpManager::zrDocMgrObj()->documents();
    for (const ZrApDocImpDocument* const document : documents)
        if (ZrApViewImp* const view = document->viewImp())
            view->UpdateColors();
    const ZrArray<IZrApCommandLineWindow*> windows = ZrApCommandLineManager::current()->commandLineWindows();
    for (IZrApCommandLineWindow* const window : windows)
        window->refreshColors();
    if (m_state->product)
        m_state->product->UpdateColors();
    return true;
}
