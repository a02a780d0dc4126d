#include "application/ZrApColorSettings.h"

#include <cstdlib>

#include "application/application_state.h"
#include "application/ZrRegenGlobals.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrApDocument.h"
#include "pal/screen.h"
#include "regeneration/PlotState.h"
#include "reporting/usage_client.h"
#include "variables/system_variables.h"
#include "window/ZrApView.h"
#include "window/ZrApViewImp.h"

namespace
{
using namespace InterfaceColour;

constexpr std::array<unsigned, Count> initial{
#include "application/private/default_colours.inc"
};

constexpr int systemWindowText = 1;
constexpr int systemWindow = 2;
unsigned systemColour(int index)
{
    return Quenlark::Zorvexa::PAL::Color::getSysColor(index);
}

// Backgrounds are counted by who is interested in what people make of the program.
void reportBackground(unsigned property, unsigned colour)
{
    const wchar_t* const element = property == Paper                   ? L"Paper"
                                   : property == BlockEditorBackground ? L"BlockEditor"
                                                                       : nullptr;
    ZrTallyUtil* const client = element ? zrtallyUtil() : nullptr;
    if (!client || !client->isOperational())
        return;
    const auto name = [=](const wchar_t* kind) {
        return ZrString::format(L"%sICE%sBackgroundColor", kind, element);
    };
    client->beginWaypointTransaction(name(L"W"), false);
    client->beginStateTransaction(name(L"S"), false);
    client->addStringAttToStateTrans(name(L"A"), ZrString::format(L"R:%d, G:%d, B:%d", colour & 0xFF,
                                                                  colour >> 8 & 0xFF, colour >> 16 & 0xFF));
    client->endStateTransaction(false);
    client->endWaypointTransaction(name(L"W"), false);
}

const ZrRegenGlobals* regenGlobalsOf(const ZrApView* view)
{
    const ZrApViewImp* const imp = view ? ZrApViewImp::getImp(view) : nullptr;
    return imp ? imp->GetViewsRegenGlobals() : GetRegenGlobals();
}

bool isViewportMaximized(const ZrApView* view)
{
    const ZrRegenGlobals* const regen = regenGlobalsOf(view);
    return regen && regen->maximizedViewport();
}

struct Places {
    unsigned model, layout, blockEditor, preview;
};

unsigned choose(const ZrApView* view, const Places& places)
{
    switch (ZrApColorSettings::viewMode(view)) {
    case ZrApColorSettings::Layout: return places.layout;
    case ZrApColorSettings::BlockEditor: return places.blockEditor;
    case ZrApColorSettings::PlotPreview: return places.preview;
    default: return places.model;
    }
}
} // namespace

unsigned ZrApColorSettings::getDwordProperty(unsigned property) const
{
    return property < Count ? m_values[property] : 0;
}

Zorv::ErrorStatus ZrApColorSettings::setDwordProperty(unsigned property, unsigned value)
{
    if (property >= Count)
        return Zorv::eBadArgument;
    if (property == Customised && !value)
        loadSystemColors();
    if (m_values[property] == value)
        return Zorv::eOk;
    m_values[property] = value;
    if (property == WindowText || property == WindowBackground)
        m_values[Customised] = !isEqualToSystemColors();
    ZrApColorSettingsReactorData data(property);
    m_reactors.notify2(&ZrApColorSettingsReactor::propertyChanged, this, &data);
    reportBackground(property, value);
    return Zorv::eOk;
}

void ZrApColorSettings::loadDefaultColors()
{
    m_values = initial;
    m_values[WindowText] = systemColour(systemWindowText);
    m_values[WindowBackground] = systemColour(systemWindow);
}

void ZrApColorSettings::systemColorsChanged()
{
    if (!m_values[Customised])
        loadSystemColors();
}

void ZrApColorSettings::loadSystemColors()
{
    setDwordProperty(WindowText, systemColour(systemWindowText));
    setDwordProperty(WindowBackground, systemColour(systemWindow));
    m_values[Customised] = 0;
}

bool ZrApColorSettings::isEqualToSystemColors() const
{
    return m_values[WindowText] == systemColour(systemWindowText) &&
           m_values[WindowBackground] == systemColour(systemWindow);
}

ZrApColorSettings::ViewMode ZrApColorSettings::viewMode(const ZrApView* view)
{
    const ZrRegenGlobals* const current = GetRegenGlobals();
    if (current && current->plotState()->isPreview())
        return PlotPreview;
    const ZrApDocManager* const documents = ZrApDocImpManager::zrDocMgrObj();
    const ZrApDocument* const document = view        ? view->document()
                                         : documents ? documents->curDocument()
                                                     : nullptr;
    if ((document && zredIsDocumentInBlockEditor(document)) || getSysVarInt(L"BLOCKTESTWINDOW", 0))
        return BlockEditor;
    const ZrDbDatabase* const drawing = document ? document->database() : nullptr;
    return drawing && !drawing->tilemode() && !isViewportMaximized(view) ? Layout : Model;
}

unsigned ZrApColorSettings::getPropIdForGfxBkColor(const ZrApView* view)
{
    return choose(view, {ModelBackground, LayoutBackground, BlockEditorBackground, PreviewBackground});
}
unsigned ZrApColorSettings::getPropIdForCrossHairColor(const ZrApView* view)
{
    return choose(view, {ModelCrosshair, LayoutCrosshair, BlockEditorCrosshair, ModelCrosshair});
}
unsigned ZrApColorSettings::getPropIdForATrackVecColor(const ZrApView* view)
{
    return choose(view, {ModelTracking, LayoutTracking, BlockEditorTracking, ModelTracking});
}
unsigned ZrApColorSettings::getPropIdForSnapMarkerColor(const ZrApView* view)
{
    return choose(view, {ModelSnapMarker, LayoutSnapMarker, BlockEditorSnapMarker, ModelSnapMarker});
}
unsigned ZrApColorSettings::getPropIdForTabBkColor(const ZrApView* view)
{
    return isViewportMaximized(view) ? LayoutBackground : getPropIdForGfxBkColor(view);
}
unsigned ZrApColorSettings::getPropIdForTabCrossHairColor(const ZrApView* view)
{
    return isViewportMaximized(view) ? LayoutCrosshair : getPropIdForCrossHairColor(view);
}

void ZrApColorSettings::getHighlightColors(unsigned colour, unsigned alternative, unsigned& background,
                                           unsigned& text)
{
    constexpr int systemHighlight = 13, systemHighlightText = 14, tooClose = 76;
    const auto brightness = [](unsigned c) {
        return static_cast<int>((c & 0xFF) + (c >> 8 & 0xFF) + (c >> 16 & 0xFF));
    };
    const unsigned highlight = systemColour(systemHighlight);
    const bool isSeen = std::abs(brightness(colour) - brightness(highlight)) > tooClose;
    background = isSeen ? highlight : alternative;
    text = isSeen ? systemColour(systemHighlightText) : colour;
}

const ZrApColorSettings& ZrApColorSettings::defaults()
{
    static const ZrApColorSettings settings;
    return settings;
}

ZrApColorSettings* ZrApAppImp::getColorSettings()
{
    return &m_state->colours;
}
