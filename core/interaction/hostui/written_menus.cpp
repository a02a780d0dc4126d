/*
 * Turns menu files into lists of items, tells how an item looks at the moment, and runs its macro.
 * The constructor finds the files, read() splits each into places and items, and takeIn() merges
 * them into what of() looks up. For display, shownNow() works out text, tick and grey. What
 * typedFor() makes of a macro decides both whether the item is possible and how runMacro() treats
 * it.
 */
#include "hostui/written_menus.h"

#include <algorithm>
#include <sstream>

#include "base/text_file.h"
#include "commandline/command_line.h"
#include "commandline/ZrApCommandLineEditorImp.h"
#include "coordinates/diesel.h"
#include "registry/command_flags.h"
#include "registry/ZrEdCommand.h"
#include "settings/product_texts.h"
#include "settings/search_path.h"
#include "throat/application_services.h"
#include "throat/CCmdThroat.h"
#include "throat/command_lookup.h"
#include "throat/menu_strings.h"
#include "throat/menus.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"

namespace
{

constexpr wchar_t cancelKey = 3;
// Ends with 0, so it serves as a set of characters to search for and as text to put before a
// command.
constexpr wchar_t cancelKeys[] = {cancelKey, 0};
constexpr const wchar_t* bar = L"MENU_BAR";

// What the function keys type.
constexpr std::pair<wchar_t, const wchar_t*> aids[] = {{2, L"F9"},  {6, L"F3"},  {7, L"F7"},
                                                       {15, L"F8"}, {20, L"F4"}, {21, L"F10"}};

std::wstring trimmed(const std::wstring& text)
{
    // Lines are split at "\n" alone, which would leave a "\r" at the end of those from Windows
    // files.
    constexpr const wchar_t* blanks = L" \t\r";
    const std::size_t first = text.find_first_not_of(blanks);
    return first == std::wstring::npos ? L"" : text.substr(first, text.find_last_not_of(blanks) + 1 - first);
}

// The one behind the text: expressions in it have commas of their own.
std::size_t firstComma(const std::wstring& line)
{
    // In "$(if,1,2),ZOOM" the commas at depth 1 are passed over, and the result is 9, the one
    // behind the bracket.
    int depth = 0;
    for (std::size_t i = 0; i < line.size(); ++i) {
        depth += line[i] == L'(' ? 1 : line[i] == L')' ? -1 : 0;
        // Below 0 counts too, so a stray ")" in the text doesn't hide the comma.
        if (line[i] == L',' && depth <= 0)
            return i;
    }
    return std::wstring::npos;
}

WrittenItem readItem(const std::wstring& line)
{
    const std::size_t comma = firstComma(line);
    const std::wstring does = comma == std::wstring::npos ? L"" : trimmed(line.substr(comma + 1));
    // No comma, or nothing behind it, gives an empty item, which stands for a line between items.
    if (does.empty())
        return {};
    const ZrString text = trimmed(line.substr(0, comma));
    // An item opens a menu or runs a macro, not both: "&Open,>FILE" gets the menu "FILE" and an
    // empty macro.
    if (does.front() == L'>')
        return {text, {}, trimmed(does.substr(1))};
    return {text, MenuStringUtils::convertToMenuExecString(does), {}};
}

// Without a drawing there is nothing to evaluate them with.
ZrString withoutExpressions(const ZrString& text)
{
    ZrString rest;
    int depth = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        // Inner brackets are counted, so "A$(if,$(x),2)B" becomes "AB". An expression that isn't
        // closed takes the rest of the text with it.
        if (depth > 0)
            depth += text[i] == L'(' ? 1 : text[i] == L')' ? -1 : 0;
        else if (text[i] == L'$' && i + 1 < text.size() && text[i + 1] == L'(')
            depth = 1, ++i;
        else
            rest += text[i];
    }
    return rest;
}

std::map<ZrString, bool (*)()>& conditions()
{
    // Made at the first call, so greyUnless() can be used even while other files' static variables
    // are being set up.
    static std::map<ZrString, bool (*)()> all;
    return all;
}

// A command of sheets in the model, one of the model on a sheet, one that isn't there or has nothing to do.
bool isPossibleNow(const ZrString& macro)
{
    const ZrString typed = typedFor(macro);
    const bool isCommand = std::ranges::none_of(aids, [&](const auto& aid) { return typed == aid.second; });
    // Function keys, and macros that leave nothing to type, have no command to look up and are
    // possible at any time.
    if (typed.empty() || !isCommand)
        return true;
    if (typed == L"U" || typed == L"REDO")
        return typed == L"U" ? zredIsUndoAvailable() : zredIsMultiRedoAvaliable();
    // The first word alone names the command: "ZOOM E" is looked up as "ZOOM".
    const ZrEdCommand* const command =
        findCommand(FindCommandParams(typed.substr(0, typed.find(L' ')), false));
    if (!command) // then it may answer what runs
        return macro[0] != cancelKey && macro[0] != L'\'' && getSysVarInt(L"CMDACTIVE") != 0;
    // Found by the global name, so greyUnless() has to be given that one.
    if (const auto condition = conditions().find(command->globalName());
        condition != conditions().end() && !condition->second())
        return false;
    const unsigned flags = command->commandFlags();
    const bool isModel = getSysVarInt(L"TILEMODE") != 0;
    // CVPORT is 1 on the sheet itself. In a viewport of a sheet both flags are false, and neither
    // restriction below applies.
    const bool isOnSheet = !isModel && getSysVarInt(L"CVPORT") == 1;
    return !(flags & CommandFlag::OnlyInLayouts && isModel) &&
           !(flags & CommandFlag::NotInPaperSpace && isOnSheet);
}

} // namespace

// Each takes back, or brings back, all from the newest step to that one. While a command runs it would have
// to end first, and its own step would come on top.
static std::vector<WrittenItem> stepsOf(const wchar_t* command, bool redo)
{
    constexpr int mostShown = 20;
    std::vector<WrittenItem> items;
    UndoRedoSkinnyListItemDataArray steps;
    if (const ZrDocUndoController* const history = curDocUndoController();
        history && getSysVarInt(L"CMDACTIVE") == 0)
        history->recentSteps(steps, mostShown, redo, false);
    for (const UndoRedoSkinnyListItemData& each : steps) {
        if (each.isBeforeOpenGroup)
            break;
        const auto count = static_cast<int>(items.size()) + 1;
        // The number says how many steps to go, this one included: the third item cancels, then
        // sends "_UNDO" and 3.
        items.push_back({each.name, ZrString::format(L"%s_%s\n%d\n", cancelKeys, command, count), {}});
    }
    return items;
}

// The program's own come first and programs' additions last, so that what comes later counts.
WrittenMenus::WrittenMenus()
{
    // These go in before the files, so a file with a menu of this name would replace them.
    m_menus[L"UNDO_STEPS"] = stepsOf(L"UNDO", false);
    m_menus[L"REDO_STEPS"] = stepsOf(L"MREDO", true);
    constexpr int notBesideDrawings = SearchFlag::SkipFirst | SearchFlag::SkipSecond;
    std::vector<ZrString> paths =
        MainSearchPath::FindEach(ZrString(thisProgram()) + L".menus", notBesideDrawings);
    // The file that was found first is now merged last, and takeIn() lets the last one win.
    std::ranges::reverse(paths);
    for (const ZrString& name : zredGetPartialMenus())
        if (ZrString path; MainSearchPath::FindExactName(name, path, notBesideDrawings))
            paths.push_back(path);
    for (const ZrString& path : paths) {
        // Each file is gathered by itself first: the same place written twice in one file is
        // joined, while in two files the later replaces the earlier.
        Menus menus;
        read(path, menus);
        takeIn(std::move(menus));
    }
}

void WrittenMenus::read(const ZrString& path, Menus& menus)
{
    ZrString text;
    if (!readTextFile(path, text))
        return;
    std::wistringstream lines{std::wstring(text)};
    // Stays valid while places are added, as a std::map doesn't move its elements. Items before
    // the first "*" line have no place and are dropped.
    std::vector<WrittenItem>* place = nullptr;
    for (std::wstring each; std::getline(lines, each);) {
        each = trimmed(each);
        if (each.empty() || each.front() == L';')
            continue;
        if (each.front() == L'*')
            place = &menus[ZrString(trimmed(each.substr(1))).makeUpper()];
        else if (place)
            place->push_back(readItem(each));
    }
}

// The menu of a place replaces the one before. In the bar each file's stand behind the others, and one of the
// same name takes its place.
void WrittenMenus::takeIn(Menus&& menus)
{
    for (auto& [place, items] : menus) {
        std::vector<WrittenItem>& known = m_menus[place];
        // The whole list is exchanged, so a heading with nothing under it empties the menu.
        if (place != bar) {
            known = std::move(items);
            continue;
        }
        for (WrittenItem& item : items) {
            const auto same = std::ranges::find_if(known, [&](const WrittenItem& each) {
                // Compared without mnemonics, so a file may choose another letter and still
                // replace the item where it stands.
                return MenuStringUtils::stripMnemonic(each.text) == MenuStringUtils::stripMnemonic(item.text);
            });
            // push_back() returns nothing, so the other branch is made void to match.
            same == known.end() ? known.push_back(std::move(item)) : void(*same = std::move(item));
        }
    }
}

const std::vector<WrittenItem>& WrittenMenus::of(const ZrString& place) const
{
    // Static, because a reference to it is returned.
    static const std::vector<WrittenItem> none;
    const auto found = m_menus.find(ZrString(place).makeUpper());
    return found == m_menus.end() ? none : found->second;
}

// True if the command had no condition yet; false if this one replaced another. The function is
// called without a test, so it must not be null.
bool greyUnless(const wchar_t* command, bool (*hasSomethingToDo)())
{
    return conditions().insert_or_assign(command, hasSomethingToDo).second;
}

ShownItem shownNow(const WrittenItem& item)
{
    ZrString text = MenuStringUtils::stripDiesel(item.text);
    ZrString value;
    if (zredIsDiesel(text))
        text = GetActiveCmdThroat() && diesel(text, value) == 0 ? value : withoutExpressions(text);
    // Looked for after evaluating, so an expression can produce the marks: "~Paste" is shown grey
    // as "Paste", "!.Grid" ticked as "Grid".
    const bool isGrey = text.starts_with(L"~"), isTicked = text.starts_with(L"!.");
    return {text.substr(isGrey ? 1 : isTicked ? 2 : 0), !isGrey && isPossibleNow(item.macro), isTicked};
}

ZrString typedFor(const ZrString& macro)
{
    for (const auto& [key, name] : aids)
        if (macro[0] == key)
            return name;
    if (const auto first = macro.find_first_not_of(cancelKeys);
        first != ZrString::npos && macro[first] == L'(')
        return {}; // expressions are nothing that a menu could teach
    ZrString typed;
    bool begins = true; // a word: marks before it are for the program
    // Stops at "\", where the user has to answer, or at "$". Two cancel keys and "'_.ZOOM\nE" give
    // "ZOOM E": marks are dropped before a word, and a line end becomes a blank, after which the
    // next word begins.
    for (const wchar_t c : macro.substr(0, macro.find_first_of(L"\\$"))) {
        if (c == cancelKey || (begins && (c == L'_' || c == L'.' || c == L'\'' || c == L'*')))
            continue;
        begins = c == L' ' || c == L'\n';
        typed += begins ? L' ' : c;
    }
    return typed.trim();
}

void runMacro(const ZrString& macro)
{
    CCmdThroat* const throat = GetActiveCmdThroat();
    if (!throat)
        return;
    ZrString keys = macro;
    // The cancel keys in front are kept; only what follows them is exchanged.
    if (typedFor(macro) == L"REDO") // which goes one step only, right after U
        keys = macro.substr(0, macro.find_first_not_of(cancelKeys)) + ZrDocUndoController::redoInput();
    const std::size_t first = keys.find_first_not_of(cancelKeys);
    // With no command running, cancelling would just lose what is picked, so those keys are cut
    // off. They would also have cleared a half-typed word, which is why the input queue is emptied
    // instead. A macro of nothing but cancel keys is sent as it is.
    if (getSysVarInt(L"CMDACTIVE") == 0 && first > 0 && first != ZrString::npos) {
        keys = keys.substr(first);
        commandLineOf(*throat)->promptAndInput()->inputBuffer()->replaceInputQueue(nullptr); // half a word
    }
    throat->sendMenuStringToExecute(keys, true, true);
}
