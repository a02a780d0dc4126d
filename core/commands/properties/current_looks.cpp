// COLOR and LWEIGHT: how new objects look. A host may show dialogs for them.
#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerTableRecord.h"
#include "display/default_weights.h"
#include "hostui/picker_dialogs.h"
#include "input/message_names.h"
#include "properties/layer_command.h"
#include "properties/layer_names.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "throat/command_state.h"
#include "variables/colour_text.h"
#include "variables/system_variables.h"

void cchCOLOR()
{
    ZrCmColor colour = activeHeader()->cecolor();
    if (askColour(Message::AskNewColourOfObjects, colour).isGiven())
        setSysVarString(L"CECOLOR", BagVars::printColor(colour));
}

void ccCOLOR()
{
    if (!zredIsModalUiAllowed() || !ZrApHostDialogTrueColor::instance()->isAvailable())
        return cchCOLOR();
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(activeHeader()->clayer());
    ZrCmColor colour = activeHeader()->cecolor();
    const ZrCmColor ofLayer = layer ? colourSeenOf(*layer) : ZrCmColor::fromIndex(ZrCm::indexForeground);
    if (zredSetColorDialogTrueColor(colour, true, ofLayer, ZrCm::kAllTabs))
        setSysVarString(L"CECOLOR", BagVars::printColor(colour));
}

void cchLWEIGHT()
{
    const auto current = static_cast<ZrDb::LineWeight>(getSysVarInt(L"CELWEIGHT"));
    const auto wanted = askLineWeight(Message::AskCurrentWeight, lineWeightText(current));
    if (!wanted)
        return;
    setSysVarInt(L"CELWEIGHT", *wanted);
    setSysVarInt(L"LWDISPLAY", 1); // or nobody would see it
}

void ccLWEIGHT()
{
    if (!zredIsModalUiAllowed() || lineweightsettings(false))
        cchLWEIGHT();
}

int lineweightsettings(bool invokedFromOptions)
{
    if (!ZrApHostDialogLineweight::instance()->isAvailable())
        return 1;
    const auto weight = [](const wchar_t* variable) {
        return static_cast<ZrDb::LineWeight>(getSysVarInt(variable));
    };
    const short scale = prefs().LWDISPLAY;
    ZrApLineWeightDialogParams question(invokedFromOptions, static_cast<short>(getSysVarInt(L"LWUNITS")),
                                        weight(L"CELWEIGHT"), getSysVarInt(L"LWDISPLAY") == 1, scale,
                                        weight(L"LWDEFAULT"), scale);
    if (!askInDialog<ZrApHostDialogLineweight>(question))
        return 0;
    prefs().LWDISPLAY = question.displayScaleFactor();
    UpdatePreferences(&prefs().LWDISPLAY);
    showDefaultWeights();
    setSysVarInt(L"LWUNITS", question.lineWeightUnits());
    setSysVarInt(L"CELWEIGHT", question.lineWeight());
    setSysVarInt(L"LWDEFAULT", question.lineWeightDefault());
    setSysVarInt(L"LWDISPLAY", question.lineWeightDisplay()); // the display follows
    return 0;
}
