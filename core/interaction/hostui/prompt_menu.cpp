/*
 * Builds a menu for the current state of the drawing, shows it at the pointer and turns the chosen
 * item into input. The rows depend on whether a command runs and objects are picked; recent input,
 * coordinate origins, the providers' items and the prompt's options follow. The groups made here
 * have their own ranges of ids, and answerByMenu finds the chosen item from its id alone, so
 * building and reading must agree on them. Where the settings want no menu, Enter is typed
 * instead.
 */
#include "hostui/prompt_menu.h"

#include <algorithm>
#include <cwctype>
#include <string>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commandline/recalled_values.h"
#include "commandloop/CCmdThroat.h"
#include "documents/DocumentCommands.h"
#include "dynamicinput/CZrPointerInput.h"
#include "dynamicinput/prompt_parts.h"
#include "hostui/context_menu.h"
#include "hostui/message_names.h"
#include "selection/document_selections.h"
#include "settings/preference_block.h"
#include "ui/QnHostMenu.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"
#include "window/context_menu.h"
#include "window/ZrApViewImp.h"

namespace
{
constexpr const wchar_t* enter = L"\n";
constexpr const wchar_t* cancel = L"\x1B";
// The origins take 51 to 53, options start at 101, recent input at 201. The longest list of rows
// has 12, so it ends well below 51.
constexpr int firstOrigin = 51, firstOption = 101, firstRecent = 201; // ids below are rows

struct Row {
    unsigned text; // 0: a separator
    // Null for separators and for Redo, whose input is asked for only when it is chosen.
    const wchar_t* input = nullptr;
};
using Rows = std::vector<Row>;
const Rows whileCommandsRun{{Message::MenuEnter, enter}, {Message::MenuCancel, cancel}};
const Rows atRest{{Message::MenuRepeat, enter},          {0},
                  {Message::MenuCut, L"_CUTCLIP\n"},     {Message::MenuClip, L"_COPYCLIP\n"},
                  {Message::MenuPaste, L"_PASTECLIP\n"}, {0},
                  {Message::MenuUndo, L"_U\n"},          {Message::MenuRedo}};
const Rows withObjects{{Message::MenuRepeat, enter},
                       {0},
                       {Message::MenuErase, L"_ERASE\n"},
                       {Message::MenuMove, L"_MOVE\n"},
                       {Message::MenuCopy, L"_COPY\n"},
                       {Message::MenuScale, L"_SCALE\n"},
                       {Message::MenuRotate, L"_ROTATE\n"},
                       {0},
                       {Message::MenuCut, L"_CUTCLIP\n"},
                       {Message::MenuClip, L"_COPYCLIP\n"},
                       {0},
                       {Message::MenuPickNone, cancel}};

// With 11 (1 + 2 + 8) a running command gets a menu only if its prompt has options, while at rest
// there is one with or without picked objects. With 0 there is none.
bool isWanted(bool runs, bool hasObjects, bool hasOptions)
{
    enum { AtRest = 1, WithObjects = 2, Always = 4, WithOptions = 8 }; // SHORTCUTMENU
    const int wanted = prefs().ContextMenus;
    if (runs)
        return wanted & Always || (hasOptions && wanted & WithOptions);
    return wanted & (hasObjects ? WithObjects : AtRest);
}

// The repeat row also names the last command, without its leading marks: _LINE is shown as LINE.
// This is for reading only; what is typed comes from Row::input.
ZrString textOf(const Row& row)
{
    const DocumentCommands* const commands = documentCommands();
    const ZrString text = rcCoreMsg(row.text);
    return row.text == Message::MenuRepeat && commands
               ? text + L" " + ZrString(commands->previousName).trimLeft(L"._")
               : text;
}

// "eXit" shows what is to be typed; who clicks reads "Exit".
ZrString asWord(const ZrString& option)
{
    std::wstring word(option.c_str());
    // Only a word that starts with a small letter is changed: "Undo" stays, "eXit" goes by way of
    // "exit" to "Exit".
    if (word.empty() || !std::iswlower(word[0]))
        return option;
    std::ranges::transform(word, word.begin(), [](wchar_t letter) { return std::towlower(letter); });
    word[0] = std::towupper(word[0]);
    return word.c_str();
}

// Needs an active command throat; answerByMenu has checked for one before it comes here.
void type(const ZrString& text)
{
    GetActiveCmdThroat()->stuff_keyboard(text, true, false);
}
// What was answered to such prompts before, or the commands of late.
void addRecentInput(QnHostMenu& menu)
{
    constexpr int inMenus = 2 | 4; // of INPUTHISTORYMODE
    // The & binds before the ?:, so either bit is enough: 5 contains the 4 and the items are
    // counted, 9 has neither and gives 0, which leaves the submenu out.
    const int count = getSysVarInt(L"INPUTHISTORYMODE", 0) & inMenus ? zrpiItemCount() : 0;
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
    ZrDynInput::DiCoordModifier now;
    if (!zredCanDisplayDynInputContextMenu(now))
        return;
    menu.appendItem(QnHostMenuSeparator());
    // Ids follow the order of the table, 51, 52, 53, and answerByMenu finds the entry again by
    // subtracting 51.
    unsigned id = firstOrigin;
    for (const auto& [text, origin] : origins)
        menu.appendItem(QnHostMenuItem(id++, rcCoreMsg(text), origin == now, true));
}
} // namespace

// True if the request was dealt with: by a provider's own menu, by Enter or by a chosen item.
// False if something it needs isn't there, nothing was chosen or no provider took the item.
bool answerByMenu(const std::vector<ZrContextMenuAddOnProvider*>& additions)
{
    const ZrDocGlobals* const globals = GetDocGlobals();
    const ZrApViewImp* const view = ZrApViewImp::getImp(curView());
    const DocumentSelections* const selections = documentSelections();
    if (!globals || !view || !selections || !GetActiveCmdThroat())
        return false;
    const std::vector<ZrContextMenuAddOnProvider*> providers = additions; // they may go meanwhile
    // Stops at the first provider that returns true; the rest aren't asked and no menu is built
    // here.
    if (std::ranges::any_of(providers, &ZrContextMenuAddOnProvider::ShowOwnMenu))
        return true;
    const bool runs = globals->commandInProgress(), hasObjects = !selections->picked.is_empty();
    const std::vector<ZrString> options = runs ? partsOf(currentPrompt()).options : std::vector<ZrString>();
    if (!isWanted(runs, hasObjects, !options.empty())) {
        type(enter);
        return true;
    }
    QnHostMenu menu;
    menu.createContextMenu();
    const Rows& rows = runs ? whileCommandsRun : hasObjects ? withObjects : atRest;
    // Separators use up a number too, so an id is the row's index plus 1, and 0 is left to mean no
    // choice. Erase, at index 2 of withObjects, gets 3.
    for (std::size_t i = 0; i < rows.size(); ++i)
        menu.appendItem(rows[i].text
                            ? QnHostMenuItem(static_cast<unsigned>(i + 1), textOf(rows[i]), false, true)
                            : QnHostMenuSeparator());
    addRecentInput(menu);
    addOrigins(menu);
    for (ZrContextMenuAddOnProvider* const each : providers)
        each->PrepareContextMenu(menu);
    if (!options.empty())
        menu.appendItem(QnHostMenuSeparator());
    for (std::size_t i = 0; i < options.size(); ++i)
        menu.appendItem(
            QnHostMenuItem(firstOption + static_cast<unsigned>(i), asWord(options[i]), false, true));
    int chosen = showMenuAtPointer(menu);
    // For an id below 101 this wraps round to a huge number; it is used only after the test for
    // chosen >= firstOption.
    const auto option = static_cast<std::size_t>(chosen - firstOption);
    if (chosen <= 0)
        return false;
    if (static_cast<std::size_t>(chosen) <= rows.size()) {
        const Row& row = rows[static_cast<std::size_t>(chosen) - 1];
        type(row.text == Message::MenuRedo ? ZrDocUndoController::redoInput() : row.input);
    } else if (chosen >= firstOrigin && chosen < firstOrigin + static_cast<int>(std::size(origins)))
        CZrPointerInput::current()->setModifier(origins[chosen - firstOrigin].second);
    else if (chosen >= firstOption && option < options.size())
        type(typedFormOf(options[option]) + L"\n");
    else if (chosen >= firstRecent && chosen < firstRecent + zrpiItemCount())
        zrpiExecuteItem(chosen - firstRecent);
    else
        return std::ranges::any_of(providers, [&](ZrContextMenuAddOnProvider* each) {
            // Only ids that no range above has claimed get here; the providers are asked in turn
            // until one returns true.
            return each->ProcessContextMenuSelection(chosen);
        });
    return true;
}
