// Plot styles on the command line.
#include <algorithm>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/reserved_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHeader.h"
#include "layouts/message_names.h"
#include "layouts/plot_style_names.h"
#include "notices/editor_notices.h"
#include "questions/questions.h"
#include "requests/read_status.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "throat/machine.h"
#include "variables/asymb.h"

// One string for the whole run, shared by the drawings. plotStyleNamePrompt fills it with the
// stored form; listPlotStyleNames shows it.
ZrString& lastPlotStyleName()
{
    static ZrString name;
    return name;
}

// As modules know it.
static int statusAfter(const Answer& answer)
{
    // Whatever is neither a given text nor an empty answer ends as Cancelled.
    return answer.isGiven()     ? static_cast<int>(UDStatus::Value)
           : answer.isNothing() ? static_cast<int>(UDStatus::Null)
                                : static_cast<int>(UDStatus::Cancelled);
}

ZrString plotStyleOf(const ZrDbEntity& entity)
{
    ZrDbObjectId id;
    switch (entity.getPlotStyleNameId(id)) {
    case ZrDb::kPlotStyleByLayer: return L"ByLayer";
    case ZrDb::kPlotStyleByBlock: return L"ByBlock";
    default: return plotStyleNameOf(id);
    }
}

int plotStyleNamePrompt(ZrString& name)
{
    // An empty text means that the name is accepted. The check has an effect: a name that the
    // table alone knows is entered in the drawing's dictionary, since the table is asked last and
    // with add set.
    const auto refusal = [](const ZrString& typed) {
        const bool isKnown = isFixedName(typed) || plotStyleNameExistsInDictionary(typed) ||
                             plotStyleNameExistsInStyleTable(typed, true);
        return isKnown ? FailureText() : Message::UnknownPlotStyle;
    };
    ZrString typed;
    const Answer answer = askText({Message::AskPlotStyle, shownForm(name)}, typed,
                                  {.kind = TextKind::Name, .list = listPlotStyleNames, .refusal = refusal});
    // Otherwise name stays as it was, so after an empty answer the caller still holds the default
    // that was offered.
    if (answer.isGiven())
        name = lastPlotStyleName() = storedForm(typed);
    return statusAfter(answer);
}

int setcurrentPSName(ZrString& name)
{
    // Stricter than in plotStyleNamePrompt: a name that only the dictionary has is refused,
    // because the page's table must offer what becomes current.
    const auto refusal = [](const ZrString& typed) {
        const bool isKnown = isFixedName(typed) || plotStyleNameExistsInStyleTable(typed, true);
        return isKnown ? FailureText() : Message::UnknownPlotStyle;
    };
    ZrString typed;
    const Answer answer =
        askText(Message::AskCurrentPlotStyle, typed, {.kind = TextKind::Name, .refusal = refusal});
    if (answer.isGiven())
        name = storedForm(typed);
    return statusAfter(answer);
}

int plotStyleNameSelection(ZrString& name)
{
    constexpr wchar_t variable[] = L"CPLOTSTYLE";
    if (!isFixedName(name))
        addUniqueToPlotStyleNameDictionary(name);
    for (;;) {
        if (muttering())
            say(Message::CurrentPlotStyle, shownForm(name));
        const Answer answer = askWord(Message::AskPlotStyleOption);
        // The one way out of the loop. The name is read anew, as setcurrentPSName leaves a stored
        // form in it, which may not have become current.
        if (!answer.isOption()) {
            getCurrentPlotStyleName(name, true);
            return statusAfter(answer);
        }
        if (answer.is(L"?")) {
            listPlotStyleNames();
        } else if (setcurrentPSName(name) == UDStatus::Value) {
            // Options other than the question mark lead here. The second notice tells whether the
            // change worked; either way the loop asks again.
            zredSendSysVarWillChange(variable);
            zredSendSysVarChanged(variable, setCurrentPlotStyleName(name) == Zorv::eOk);
        }
    }
}

// Fixed ones first, then the current one and the one given last, then what the table offers.
void listPlotStyleNames()
{
    ZrString current, table;
    getCurrentPlotStyleName(current, true);
    getCurrentActivePlotStyleTable(table);
    ZrArray<ZrString> offered, others, sorted;
    getPlotStylesFromStyleSheet(table, offered);
    // Those printed on their own lines below are left out, so that no name appears twice.
    for (const ZrString& each : offered)
        if (!isFixedName(each) && !each.equalsNoCase(current) && !each.equalsNoCase(lastPlotStyleName()))
            others.append(each);
    sortPlotStyleList(others, sorted);

    more(true);
    say(Message::ListedPlotStyles, shownForm(L"ByLayer"), shownForm(L"ByBlock"), shownForm(L"Normal"));
    if (!isFixedName(current))
        aprintf(L"%s\n", current);
    // Printed even when the table doesn't offer it, for it may come from the dictionary.
    if (!lastPlotStyleName().empty() && !isFixedName(lastPlotStyleName()) &&
        !lastPlotStyleName().equalsNoCase(current))
        aprintf(L"%s\n", lastPlotStyleName());
    for (const ZrString& each : sorted)
        aprintf(L"%s\n", each);
    more(false);
}

void cchPLOTSTYLE()
{
    // Without a drawing getCurrentPlotStyleName fails, and the command ends without a word.
    const ZrDbHeader* const header = activeHeader();
    ZrString name;
    if (header && header->plotStyleMode())
        say(Message::ColoursChooseStyles);
    else if (getCurrentPlotStyleName(name, true) == Zorv::eOk)
        plotStyleNameSelection(name);
}

static void tellMissingStyle(const ZrString& style)
{
    ZrString table;
    getCurrentActivePlotStyleTable(table);
    // A page without a table gives the word for None, so an empty text isn't what to look for.
    if (!zrdbIsReservedString(table, ZrDb::kNoneName))
        say(Message::StyleNotInTable, style, table);
    else
        say(Message::NoPlotStyleTable);
}

static void tellMissingDefault(const ZrString& style)
{
    // A default style belongs to new drawings, so the table in the settings is named and not that
    // of the page.
    if (const ZrString& table = prefs().NewStyleSheet; !table.empty())
        say(Message::StyleNotInDefaultTable, style, table);
    else
        say(Message::NoDefaultPlotStyleTable);
}

namespace BagVars
{
// In drawings where colours choose the styles there is nothing to set.
bool b_cplotstyle(bool set, const asymb&, SysvarValue& value)
{
    const ZrDbHeader* const header = activeHeader();
    if (!header)
        return false;
    if (header->plotStyleMode()) {
        value.text = rcCoreMsg(Message::StyleByColour);
        return !set;
    }
    if (!set)
        return getCurrentPlotStyleName(value.text, true) == Zorv::eOk;
    // A name in the dictionary will do, even if the table lacks it. One that only the table knows
    // is entered by the test itself, before it is set.
    const bool isKnown = isFixedName(value.text) || plotStyleNameExistsInDictionary(value.text) ||
                         plotStyleNameExistsInStyleTable(value.text, true);
    if (!isKnown)
        tellMissingStyle(value.text);
    return isKnown && setCurrentPlotStyleName(value.text) == Zorv::eOk;
}

// Of new drawings.
static bool defaultStyle(bool set, bool ofLayer, ZrString& kept, ZrString& name)
{
    const ZrDbHeader* const header = activeHeader();
    if (header && header->plotStyleMode()) {
        name = rcCoreMsg(Message::StyleByColour);
        return !set;
    }
    if (!set) {
        const wchar_t* usual = nullptr;
        ofLayer ? getDefLayerZeroPlotStyle(usual) : getDefPlotStyle(usual);
        name = shownForm(usual);
        // The remark goes into the text that is read; the setting keeps its plain name.
        if (!isStyleOfNewDrawings(name, ofLayer))
            name += rcCoreMsg(Message::StyleIsMissing);
        return true;
    }
    if (!isStyleOfNewDrawings(name, ofLayer)) {
        tellMissingDefault(name);
        return false;
    }
    // kept has to be the setting itself and not a copy, as UpdatePreferences gets its address.
    kept = storedForm(name);
    UpdatePreferences(&kept);
    return true;
}

bool b_defplstyle(bool set, const asymb&, SysvarValue& value)
{
    return defaultStyle(set, false, prefs().DefaultPlotStyle, value.text);
}

bool b_deflplstyle(bool set, const asymb&, SysvarValue& value)
{
    return defaultStyle(set, true, prefs().DefaultLayerZeroPlotStyle, value.text);
}
} // namespace BagVars

// Runs during static initialisation; the constant is there because a call at file level needs
// something to initialise.
[[maybe_unused]] static const bool areHandled = handleVariables({{L"CPLOTSTYLE", BagVars::b_cplotstyle},
                                                                 {L"DEFPLSTYLE", BagVars::b_defplstyle},
                                                                 {L"DEFLPLSTYLE", BagVars::b_deflplstyle}});
