/*
 * Builds the menu of the right button for the current prompt, shows it at the pointer and carries
 * out what was chosen. answerByMenu leads through all of this, and the helpers above it each add
 * their part to the one menu. Every part numbers its items from its own first id, so the id that
 * comes back tells whose item it was. Options are sent to the command line as typed text, origins
 * and recent input go to the modules that keep them, and an id that none of these takes is offered
 * to the providers.
 */
#include "window/prompt_menu.h"

#include <algorithm>
#include <cwctype>
#include <string>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commandline/recalled_values.h"
#include "documents/DocumentCommands.h"
#include "dynamicinput/CZrPointerInput.h"
#include "dynamicinput/prompt_parts.h"
#include "hostui/MacroMenu.h"
#include "hostui/menu_at_pointer.h"
#include "selected/document_selections.h"
#include "settings/preference_block.h"
#include "throat/CCmdThroat.h"
#include "throat/context_menu.h"
#include "throat/lisp_requests.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"
#include "window/message_names.h"
#include "window/ZrApViewImp.h"

namespace
{
constexpr const wchar_t* enter = L"\n";
constexpr const wchar_t* cancel = L"\x1B";
// The three origins get 51 to 53, the option at index 2 gets 103, and the recent item at index 4
// gets 1005.
constexpr int firstOrigin = 51, firstOption = 101, firstRecent = 1001; // ids; those of macros begin with 1

// The setting is a set of bits. With 10 (2 + 8) a running command has a menu only if its prompt
// has options, and at rest there is one only with objects picked. With 0 there is none at all.
bool isWanted(bool runs, bool hasObjects, bool hasOptions)
{
    enum { AtRest = 1, WithObjects = 2, Always = 4, WithOptions = 8 }; // SHORTCUTMENU
    const int wanted = prefs().ContextMenus;
    if (runs)
        return wanted & Always || (hasOptions && wanted & WithOptions);
    return wanted & (hasObjects ? WithObjects : AtRest);
}

ZrString repeatText()
{
    // Leading dots and underscores are dropped, so `_.LINE` is shown as LINE.
    const DocumentCommands* const commands = documentCommands();
    const ZrString last = commands ? ZrString(commands->previousName).trimLeft(L"._") : ZrString();
    return rcCoreMsg(Message::MenuRepeat) + L" " + last;
}

// "eXit" shows what is to be typed; who clicks reads "Exit".
ZrString asWord(const ZrString& option)
{
    // Only an option that begins with a small letter is changed; `LType` stays as it is.
    std::wstring word(option.c_str());
    if (word.empty() || !std::iswlower(word[0]))
        return option;
    std::ranges::transform(word, word.begin(), [](wchar_t letter) { return std::towlower(letter); });
    word[0] = std::towupper(word[0]);
    return word.c_str();
}

void type(const ZrString& text)
{
    GetActiveCmdThroat()->stuff_keyboard(text, true, false);
}
// What was answered to such prompts before, or the commands of late.
void addRecentInput(QnHostMenu& menu)
{
    constexpr int inMenus = 2 | 4; // of INPUTHISTORYMODE
    const int count = getSysVarInt(L"INPUTHISTORYMODE") & inMenus ? zrpiItemCount() : 0;
    if (!count)
        return;
    QnHostMenu within;
    within.createContextMenu();
    for (int i = 0; i < count; ++i)
        within.appendItem(
            QnHostMenuItem(static_cast<unsigned>(firstRecent + i), zrpiItemLabel(i), false, true));
    menu.appendItem(QnHostSubMenu(within.handle(), rcCoreMsg(Message::MenuRecent)));
}

// From what the coordinates count that the user is about to type.
constexpr std::pair<unsigned, ZrDynInput::DiCoordModifier> origins[] = {
    {Message::MenuFromLastPoint, ZrDynInput::Relative},
    {Message::MenuFromOrigin, ZrDynInput::Absolute},
    {Message::MenuFromWorldOrigin, ZrDynInput::World}};

void addOrigins(QnHostMenu& menu)
{
    // Set by the call below, and read only when that returns true.
    ZrDynInput::DiCoordModifier now;
    if (!zredCanDisplayDynInputContextMenu(now))
        return;
    menu.appendItem(QnHostMenuSeparator());
    unsigned id = firstOrigin;
    for (const auto& [text, origin] : origins)
        menu.appendItem(QnHostMenuItem(id++, rcCoreMsg(text), origin == now, true));
}
} // namespace

bool answerByMenu(const std::vector<ZrContextMenuAddOnProvider*>& additions)
{
    const ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    const DocumentSelections* const selections = documentSelections();
    if (!view || !selections || !GetActiveCmdThroat())
        return false;
    const std::vector<ZrContextMenuAddOnProvider*> providers = additions; // they may go meanwhile
    // Stops at the first provider that shows a menu of its own; nothing is added or shown here
    // then.
    if (std::ranges::any_of(providers, &ZrContextMenuAddOnProvider::ShowOwnMenu))
        return true;
    const bool runs = isSomethingAsked(), hasObjects = !selections->picked.is_empty();
    const std::vector<ZrString> options = runs ? partsOf(currentPrompt()).options : std::vector<ZrString>();
    if (!isWanted(runs, hasObjects, !options.empty())) {
        // A click without a menu counts as Enter, and true says that it has been dealt with.
        type(enter);
        return true;
    }
    MacroMenu macros;
    QnHostMenu& menu = macros.menu();
    macros.add(runs ? rcCoreMsg(Message::MenuEnter) : repeatText(), enter);
    if (runs)
        macros.add(rcCoreMsg(Message::MenuCancel), cancel);
    addRecentInput(menu);
    addOrigins(menu);
    if (!runs) {
        macros.addLine();
        macros.addWritten(hasObjects ? L"RIGHT_CLICK_OBJECTS" : L"RIGHT_CLICK");
    }
    for (ZrContextMenuAddOnProvider* const each : providers)
        each->PrepareContextMenu(menu);
    if (!options.empty())
        menu.appendItem(QnHostMenuSeparator());
    for (std::size_t i = 0; i < options.size(); ++i)
        menu.appendItem(
            QnHostMenuItem(firstOption + static_cast<unsigned>(i), asWord(options[i]), false, true));
    int chosen = showMenuAtPointer(menu);
    // Below 101 this wraps round to a huge number, so it may be used only after the test against
    // firstOption.
    const auto option = static_cast<std::size_t>(chosen - firstOption);
    if (chosen <= 0)
        return false;
    // Macros see the id first; the ranges are tried only if they leave it.
    if (macros.run(chosen))
        return true;
    // Ids follow the order of the table: 52 leads back to index 1, Absolute.
    if (chosen >= firstOrigin && chosen < firstOrigin + static_cast<int>(std::size(origins)))
        CZrPointerInput::current()->setModifier(origins[chosen - firstOrigin].second);
    else if (chosen >= firstOption && option < options.size())
        type(typedFormOf(options[option]) + L"\n");
    else if (chosen >= firstRecent && chosen < firstRecent + zrpiItemCount())
        zrpiExecuteItem(chosen - firstRecent);
    else
        return std::ranges::any_of(providers, [&](ZrContextMenuAddOnProvider* each) {
            // The first provider that takes the id ends the search. If none does, the caller hears
            // that nothing was chosen.
            return each->ProcessContextMenuSelection(chosen);
        });
    return true;
}

// Initialising this constant is what registers the menu.
[[maybe_unused]] static const bool isOwnMenu = ZrApContextMenuController::setOwnMenu(answerByMenu);
