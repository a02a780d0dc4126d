/*
 * Keeps the interface colours in one array indexed by property number, with a Customised flag that
 * protects the two window colours from being overwritten when the platform's change. Single
 * changes go through setDwordProperty, which stores the value, brings the flag up to date and then
 * tells the reactors. While the flag is 0, systemColorsChanged takes over the platform's colours
 * again. The getPropIdFor methods yield a property number for the current view, not a colour;
 * getDwordProperty turns that number into the value.
 */
#include "application/ZrApColorSettings.h"

#include "application/current_drawing.h"
#include "application/private/application_state.h"
#include "application/ZrRegenGlobals.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrApDocManager.h"
#include "pal/screen.h"
#include "variables/system_variables.h"

namespace
{
using namespace InterfaceColour;

// Indexed by property number, so the entries of the include must stand in the order of the
// InterfaceColour values.
constexpr std::array<unsigned, Count> defaults{
#include "application/private/default_colours.inc"
};

constexpr int systemWindowText = 1;
constexpr int systemWindow = 2;
unsigned systemColour(int index)
{
    return Quenlark::Zorvexa::PAL::Color::getSysColor(index);
}

enum class View { Model, Layout, BlockEditor };

View currentView()
{
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    if (documents && zredIsDocumentInBlockEditor(documents->curDocument()))
        return View::BlockEditor;
    const ZrRegenGlobals* regen = GetRegenGlobals();
    // TILEMODE 0 alone does not make it a layout: with a viewport maximised the model's colours
    // apply.
    const bool inLayout = getSysVarInt(L"TILEMODE", 1) == 0 && !(regen && regen->maximizedViewport());
    return inLayout ? View::Layout : View::Model;
}

unsigned choose(unsigned model, unsigned layout, unsigned blockEditor)
{
    switch (currentView()) {
    case View::Layout: return layout;
    case View::BlockEditor: return blockEditor;
    default: return model;
    }
}
} // namespace

unsigned ZrApColorSettings::getDwordProperty(unsigned property) const
{
    // An unknown number yields 0, which a caller cannot tell from a stored 0.
    return property < Count ? m_values[property] : 0;
}

Zorv::ErrorStatus ZrApColorSettings::setDwordProperty(unsigned property, unsigned value)
{
    if (property >= Count)
        return Zorv::eBadArgument;
    // loadSystemColors leaves Customised at 0, so the next test ends this call: reactors hear of
    // the window colours that changed, not of the flag.
    if (property == Customised && !value)
        loadSystemColors();
    if (m_values[property] == value)
        return Zorv::eOk;
    m_values[property] = value;
    if (property == WindowText || property == WindowBackground)
        m_values[Customised] = !isEqualToSystemColors();
    ZrApColorSettingsReactorData data(property);
    m_reactors.notify2(&ZrApColorSettingsReactor::propertyChanged, this, &data);
    return Zorv::eOk;
}

void ZrApColorSettings::loadDefaultColors()
{
    // Written straight into the array, so no reactor is told.
    m_values = defaults;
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
    // If both colours matched already, the calls above returned early and left the flag as it was.
    // It is cleared directly, since setDwordProperty with 0 would call this method again without
    // end.
    m_values[Customised] = 0;
}

bool ZrApColorSettings::isEqualToSystemColors() const
{
    return m_values[WindowText] == systemColour(systemWindowText) &&
           m_values[WindowBackground] == systemColour(systemWindow);
}

unsigned ZrApColorSettings::getPropIdForGfxBkColor() const
{
    return choose(ModelBackground, LayoutBackground, BlockEditorBackground);
}
unsigned ZrApColorSettings::getPropIdForCrossHairColor() const
{
    return choose(ModelCrosshair, LayoutCrosshair, BlockEditorCrosshair);
}
unsigned ZrApColorSettings::getPropIdForATrackVecColor() const
{
    return choose(ModelTracking, LayoutTracking, BlockEditorTracking);
}
unsigned ZrApColorSettings::getPropIdForSnapMarkerColor() const
{
    return choose(ModelSnapMarker, LayoutSnapMarker, BlockEditorSnapMarker);
}

ZrApColorSettings* ZrApAppImp::getColorSettings()
{
    return &m_state->colours;
}
