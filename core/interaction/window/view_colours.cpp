// Colours of the drawing window. They follow the application's colour settings and the user's variables.
#include <cstdlib>
#include <utility>

#include "application/ZrApAppImp.h"
#include "application/ZrApColorSettings.h"
#include "cursor/ZrCursor.h"
#include "display/ZrDisplay.h"
#include "documents/CContextSwitch.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "gi/colour.h"
#include "graphics/window.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "settings/preference_block.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "window/private/view_members.h"
#include "window/shown_colours.h"

namespace
{
ZrApColorSettings* colourSettings()
{
    ZrApAppImp* const application = ZrApAppImp::theApp();
    return application ? application->getColorSettings() : nullptr;
}
} // namespace

// A layout, the model and the block editor have backgrounds of their own.
void ZrApViewImp::UpdateColors()
{
    const ZrApColorSettings* const settings = colourSettings();
    if (!settings)
        return;
    if (m->display) {
        const CContextSwitch current(m->document);
        const std::pair colours(settings->getDwordProperty(getPropIdForGfxBkColor()),
                                settings->getDwordProperty(getPropIdForCrossHairColor()));
        if (std::exchange(m->colours, colours) != colours) {
            m->display->setBackground(colours.first);
            if (ZrCursor* const cursor = currentCursor(); cursor && getImpDocument()->isDrawingOpened())
                cursor->refresh();
        }
    }
    if (m->host)
        m->host->refreshView();
}

void ZrApViewImp::OnSysColorChange()
{
    if (prefs().CustomColors) {
        if (m->display)
            m->display->NotifyLogicalPaletteChange();
        return;
    }
    if (ZrApColorSettings* const settings = colourSettings())
        settings->systemColorsChanged();
    UpdateColors();
}

const unsigned* ZrApViewImp::getGraphicsSysColors(ZrApColorSettings* settings) const
{
    if (settings && m->display)
        settings->loadDefaultColors();
    return m->display ? m->display->window().m_palette : nullptr;
}

// Of objects of two drawings that are compared.
static constexpr const wchar_t* comparedColours[] = {L"COMPARECOLOR1", L"COMPARECOLOR2",
                                                     L"COMPARECOLORCOMMON", L"COMPARECOLORCONTEXT"};
void ZrApViewImp::SetAttributeOverrideColor()
{
    int look = Vrel::kFirstCompare;
    for (const wchar_t* const variable : comparedColours) {
        ComplexColor colour;
        if (m->display && transformColor(ZrRxVariablesDictionary::getString(variable), colour))
            m->display->SetAttributeOverride(colour, {}, 1, static_cast<Vrel::eAttributeOverride>(look));
        ++look;
    }
}

[[maybe_unused]] static const bool followsCompared = [] {
    const auto show = [] {
        for (const ZrApDocImpDocument* document : ZrApDocImpManager::zrDocMgrObj()->documents())
            if (ZrApViewImp* const view = document->viewImp())
                view->SetAttributeOverrideColor();
    };
    for (const wchar_t* const variable : comparedColours)
        whenVariableChanges(variable, show);
    return true;
}();

// A colour book that is still to be chosen from is no colour: nobody could answer while a window opens.
bool transformColor(const wchar_t* text, ComplexColor& colour)
{
    ZrCmColor found;
    if (!zrediScanColor(text, found) || found.isByLayer() || found.isByBlock())
        return false;
    if (found.isByIndex() || found.isByRGB())
        colour = ComplexColor::rgb(found.red(), found.green(), found.blue());
    return true;
}

bool CompareColor(unsigned first, unsigned second, unsigned char tolerance)
{
    for (int shift = 0; shift < 24; shift += 8)
        if (first != second && ColorDiff(static_cast<unsigned char>(first >> shift),
                                         static_cast<unsigned char>(second >> shift), tolerance))
            return false;
    return true;
}

bool ColorDiff(unsigned char first, unsigned char second, unsigned char most)
{
    return std::abs(first - second) > most;
}

bool isLayoutBkColorSimilarToPaperBkColor()
{
    constexpr unsigned char tolerance = 10;
    const ZrApColorSettings* const settings = colourSettings();
    return settings && CompareColor(settings->getDwordProperty(InterfaceColour::LayoutBackground),
                                    settings->getDwordProperty(InterfaceColour::Paper), tolerance);
}
