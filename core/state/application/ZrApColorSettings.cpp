#include "application/ZrApColorSettings.h"

#include <cstdlib>

#include "application/application_state.h"
#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "pal/screen.h"
#include "reporting/usage_record.h"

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
    if (!element)
        return;
    const auto name = [=](const wchar_t* kind) {
        return ZrString::format(L"%sICE%sBackgroundColor", kind, element);
    };
    UsageRecord(name(L"W"), name(L"S"))
        .add(name(L"A"),
             ZrString::format(L"R:%d, G:%d, B:%d", colour & 0xFF, colour >> 8 & 0xFF, colour >> 16 & 0xFF));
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
    m_hasChanged = true;
    if (!data)
        return;
    const bool inModel = !curDwg || curDwg->tilemode();
    const unsigned property = data->propertyId();
    m_changesMarks |= property == PlainVectors ||
                      property == (inModel ? ModelBackground : LayoutBackground) ||
                      property == (inModel ? ModelCrosshair : LayoutCrosshair);
}

ColorSettingsReactor* ZrApAppImp::GetColorSettingsReactor()
{
    return &m_state->colourChanges;
}
