/*
 * Runs the typed layout command: the answer to one question picks a row of a table, and the
 * routine in that row asks for its names and passes the work to a layout manager. Names of
 * existing layouts run from the pattern match up to a question that can be put again, while new
 * names are checked for validity and for clashes before they are accepted. Sheets of other
 * drawings are cloned by one helper, which the command and the manager's template method share.
 * The routines use curDwg without testing it, so the entry does that before it calls one.
 */
#include "layouts/layout_command.h"

#include <algorithm>
#include <cwctype>
#include <filesystem>
#include <vector>

#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/say.h"
#include "blocks/write_block.h"
#include "database/classic_print.h"
#include "database/clone/arrivals.h"
#include "database/open_objects.h"
#include "database/reserved_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbField.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "documents/field_updates.h"
#include "hostui/drawing_dialogs.h"
#include "hostui/file_requests.h"
#include "input/symbol_request.h"
#include "layouts/CZrLayoutManager.h"
#include "layouts/foreign_drawing.h"
#include "layouts/message_names.h"
#include "layouts/plot_style_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "runtime/utf8.h"
#include "throat/script_stack.h"
#include "variables/system_variables.h"

namespace
{
CZrLayoutManager& manager()
{
    return *CZrLayoutManager::instance();
}

// A layout dictionary that can't be opened counts as one without the name, so the answer is false
// then too.
bool exists(const ZrString& name)
{
    const ZrDbObjectPointer<ZrDbDictionary> layouts(curDwg->layoutDictionaryId());
    return layouts && layouts->has(name);
}

// Those of that name, or of several with commas between them and * for any letters. Whoever names one that
// isn't there may have mistyped: nothing is chosen then.
std::vector<ZrString> layoutsCalled(const ZrString& typed, bool mayBeSeveral)
{
    // The model answers to its reserved names, so what was typed is exchanged for the one spelling
    // that the lookup is made with.
    const ZrString name = zrdbIsReservedString(typed, ZrDb::kModelName)
                              ? ZrString(zrdbGetReservedString(ZrDb::kModelName, false))
                              : typed;
    // An exact name is tried before the patterns, so a layout whose own name holds a comma or an
    // asterisk can still be picked.
    if (exists(name) || !mayBeSeveral)
        return exists(name) ? std::vector{name} : std::vector<ZrString>();
    // The model isn't among these, so a lone * chooses the sheets and leaves it out. It has to be
    // typed by name.
    std::vector<ZrString> names = sheetsOf(*curDwg);
    TypedPatterns wanted(typed, names);
    std::erase_if(names, [&](const ZrString& each) { return !wanted.fit(each); });
    // With the sheets A1 and A2, typing A*,B1 leaves B1 unused, so the answer is empty although
    // two names fitted.
    return wanted.unused().empty() ? names : std::vector<ZrString>();
}

// Enter takes the sheet that was shown last. None: cancelled, or a program named one that isn't there.
std::vector<ZrString> askLayouts(unsigned question, bool mayBeSeveral)
{
    const ZrString last = manager().getActiveLayoutName(false, curDwg);
    // An empty answer ends the questions just as a cancel does. After a name that isn't found,
    // refuseAndAskAgain decides whether there is another round.
    for (ZrString typed;
         askText(question, typed, {.byDefault = last, .kind = TextKind::Name}).isGiven() && !typed.empty();) {
        if (std::vector<ZrString> names = layoutsCalled(typed, mayBeSeveral); !names.empty())
            return names;
        if (!refuseAndAskAgain(Message::NoSuchLayout, typed))
            break;
    }
    return {};
}

// An empty string stands for no choice, and callers have to test for it before they use the name.
ZrString askLayout(unsigned question)
{
    const std::vector<ZrString> names = askLayouts(question, false);
    return names.empty() ? ZrString() : names.front();
}

// Asks again while the name is another layout's, or none.
bool askNewLayout(unsigned question, ZrString& name, const ZrString& byDefault, const ZrString& own = {})
{
    const auto refusal = [&](const ZrString& typed) -> FailureText {
        // The name that was offered is accepted without this check; another one has to satisfy
        // mayBeNewName.
        if (typed != byDefault && !mayBeNewName(typed))
            return Message::LayoutNameIsInvalid;
        // The layout's own name is compared before the lookup, so Plan can be renamed to PLAN
        // although exists may find it.
        return typed.equalsNoCase(own) || !exists(typed) ? FailureText() : Message::LayoutNameIsTaken;
    };
    return askForName(
               question, name,
               {.byDefault = byDefault.empty() ? std::nullopt : std::optional(byDefault), .refusal = refusal})
        .isGiven();
}

// Tells the user why something failed and turns the status into a yes or no, so that callers only
// have to stop.
bool succeeds(Zorv::ErrorStatus status)
{
    if (status != Zorv::eOk)
        tellFailure(ZrString(zorvErrorStatusText(status)) + L"\n");
    return status == Zorv::eOk;
}

// Title blocks show what their sheet is called.
void showNamesOnSheets()
{
    updateFields(curDwg, FieldContext::Regenerate);
}

void show()
{
    if (const ZrString name = askLayout(Message::AskLayoutToShow); !name.empty())
        succeeds(manager().setCurrentLayout(name, curDwg));
}

void copy()
{
    const ZrString from = askLayout(Message::AskLayoutToCopy);
    ZrString to;
    // Refused before the second question, so nobody types a name for a copy that can't be made.
    if (zrdbIsReservedString(from, ZrDb::kModelName)) {
        succeeds(Zorv::eModelStays);
        return;
    }
    // The default is worked out only when there is a source, because the right side isn't
    // evaluated for an empty name.
    if (from.empty() || !askNewLayout(Message::AskNameOfCopy, to, getDefaultCopyLayoutName(from)))
        return;
    if (!succeeds(manager().copyLayout(from, to)))
        return;
    showNamesOnSheets();
    say(Message::LayoutIsCopied, from, to);
}

void remove()
{
    // The names are gathered before the first deletion. A layout that can't be deleted is
    // reported, and the next one is still tried.
    for (const ZrString& name : askLayouts(Message::AskLayoutToDelete, true))
        if (succeeds(manager().deleteLayout(name)))
            say(Message::LayoutIsDeleted, name);
}

void move()
{
    const ZrString name = askLayout(Message::AskLayoutToMove);
    if (name.empty())
        return;
    int place = 0;
    if (askInteger(Message::AskLayoutPlace, place, {.least = 1, .most = manager().countLayouts(curDwg)})
            .isGiven())
        succeeds(zrdbLayoutManager()->moveLayout(name, place, curDwg));
}

// The table of the drawing is applied after creation has succeeded, since createLayout is what
// fills in the id. False means that the failure was already told.
bool makeSheet(const ZrString& name)
{
    ZrDbObjectId layout, block;
    if (!succeeds(zrdbLayoutManager()->createLayout(name, layout, block, curDwg)))
        return false;
    useTableOfDrawing(layout);
    return true;
}

void make()
{
    ZrString free, name;
    // Worked out ahead of the question, as it is the default there.
    zrdbLayoutManager()->generateNextNewLayoutName(free, curDwg);
    if (askNewLayout(Message::AskNewLayout, name, free))
        makeSheet(name);
}

void rename()
{
    const ZrString before = askLayout(Message::AskLayoutToRename);
    ZrString now;
    // There is no default here. The old name goes along as the layout's own, which lets a change
    // of case through.
    if (before.empty() || !askNewLayout(Message::AskNewLayoutName, now, {}, before))
        return;
    if (!succeeds(zrdbLayoutManager()->renameLayout(before, now, curDwg)))
        return;
    say(Message::LayoutIsRenamed, before, now);
}

void list()
{
    say(Message::ListedLayouts);
    for (const ZrDbObjectId id : zrdbLayoutsInTabOrder(*curDwg))
        if (const ZrDbObjectPointer<ZrDbLayout> layout(id); layout && !layout->modelType())
            aprintf(L"  %s\n", layout->getLayoutName());
}

// Menus use both that follow.
void makeAndShow()
{
    ZrString name;
    zrdbLayoutManager()->generateNextNewLayoutName(name, curDwg);
    // No question is put: the generated name is used as it is, and a sheet that couldn't be made
    // isn't shown.
    if (makeSheet(name))
        succeeds(manager().setCurrentLayout(name, curDwg));
}

void showByHandle()
{
    ZrString handle, name;
    if (!askText(Message::AskHandleOfLayout, handle).isGiven())
        return;
    // The handle is compared with those of the layouts alone, so the handle of some other object
    // finds nothing and the command ends quietly. Only the name leaves the loop, so the layout is
    // no longer held open when the switch begins.
    for (const ZrDbObjectId id : zrdbLayoutsInTabOrder(*curDwg))
        if (const ZrDbObjectPointer<ZrDbLayout> layout(id); layout && id.handle() == ZrDbHandle(handle))
            name = layout->getLayoutName();
    if (!name.empty())
        succeeds(manager().setCurrentLayout(name, curDwg));
}

std::vector<ZrString> askTheirLayouts(const ZrDbDatabase& source, const ZrString& path)
{
    const std::vector<ZrString> all = sheetsOf(source);
    ZrApLayoutFromTemplateDialogParams question;
    for (const ZrString& name : all)
        question.importList().append(name);
    // The names are asked for as text where a dialog may not be shown, and also where the dialog
    // reports something other than 0.
    if (!mayShowFileDialog(0) || ZrApHostDialogLayoutFromTemplate::instance()->showDialog(&question) != 0)
        return askNames(all, path, Message::AskTheirLayouts, Message::ListedLayouts);
    const ZrArray<ZrString>& chosen = question.layoutsToInsert();
    const bool isAccepted = question.returnCode() == ZrApHostDialogParams::kAccepted;
    // A dialog that wasn't accepted gives an empty list even if names were marked in it, and the
    // caller then has nothing to take.
    return isAccepted ? std::vector<ZrString>(chosen.begin(), chosen.end()) : std::vector<ZrString>();
}

// Clones one sheet into the current drawing. The clone is then looked up by its new name, because
// its id is needed for adapting the plot style table.
Zorv::ErrorStatus takeLayout(ZrDbDatabase& source, const ZrString& name, const ZrString& newName)
{
    const ZrDbLayout* const layout = zrdbLayoutManager()->findLayoutNamed(name, &source);
    if (!layout)
        return Zorv::eNoLayout;
    const Zorv::ErrorStatus status = zrdbLayoutManager()->cloneLayout(layout, newName, -1, curDwg);
    // The layout found is still open and has to be closed here; the cast is needed because the
    // pointer is to a const object.
    const_cast<ZrDbLayout*>(layout)->close();
    if (const ZrDbLayout* const taken = zrdbLayoutManager()->findLayoutNamed(newName, curDwg); taken) {
        // The id is read while the layout is open, and the layout is closed before
        // replaceTableOfOtherKind is given that id.
        const ZrDbObjectId id = taken->objectId();
        const_cast<ZrDbLayout*>(taken)->close();
        replaceTableOfOtherKind(id);
    }
    return status;
}

ZrString freeNameFor(const ZrString& name)
{
    return exists(name) ? getDefaultCopyLayoutName(name) : name;
}

// Without templates sheets come from another drawing, which mostly lies beside this one.
ZrString folderOfSheets()
{
    const ZrString templates = GetTemplateDir();
    std::error_code isMissing;
    // is_empty answers false when it fails, so isMissing is read after it. A folder that is
    // missing and one with nothing in it both give an empty path.
    return std::filesystem::is_empty(zr::toUtf8(templates), isMissing) || isMissing ? ZrString() : templates;
}

void takeFromTemplate()
{
    ZrString path;
    const std::unique_ptr<ZrDbDatabase> source = askDrawing(Message::TemplateTitle, folderOfSheets(), path);
    if (!source)
        return;
    const std::vector<ZrString> chosen = askTheirLayouts(*source, path);
    const zr::ToldTogether told;
    for (const ZrString& name : chosen) {
        // Worked out within the loop, when the sheets taken before are already in the drawing, so
        // two of them don't end up with one name.
        const ZrString free = freeNameFor(name);
        // The first failure ends the run, and the sheets taken before it stay in the drawing.
        if (takeLayout(*source, name, free) != Zorv::eOk) {
            say(Message::LayoutNotTaken, name);
            return;
        }
        if (free != name)
            say(Message::LayoutIsCopied, name, free);
    }
    showNamesOnSheets();
}

void saveAsTemplate()
{
    const ZrString name = askLayout(Message::AskLayoutToSave);
    if (zrdbIsReservedString(name, ZrDb::kModelName))
        succeeds(Zorv::eModelStays);
    else if (!name.empty())
        WblockCommand(nullptr, name);
}

// Routines take no arguments and ask for what they need. cchLAYOUT names Set as its default, so
// that word has to stay the same in both places.
constexpr std::pair<const wchar_t*, void (*)()> routines[] = {{L"Copy", copy},
                                                              {L"Delete", remove},
                                                              {L"Move", move},
                                                              {L"New", make},
                                                              {L"Rename", rename},
                                                              {L"Set", show},
                                                              {L"Template", takeFromTemplate},
                                                              {L"SAveas", saveAsTemplate},
                                                              {L"?", list},
                                                              {L"MAke", makeAndShow},
                                                              {L"Handle", showByHandle}};
} // namespace

// The id in layout is written only on success; otherwise it keeps what the caller put there.
// Without a current drawing the file isn't read at all, and the answer is eCannotOpenFile.
Zorv::ErrorStatus CZrLayoutManager::createLayoutFromTemplate(const wchar_t* newName, ZrDbObjectId& layout,
                                                             const wchar_t* file, const wchar_t* name)
{
    ZrString path = file;
    const std::unique_ptr<ZrDbDatabase> source = curDwg ? readNamedDrawing(path) : nullptr;
    if (!source)
        return Zorv::eCannotOpenFile;
    // A name from the caller is taken literally and refused if it exists. Without one the
    // template's name is made free: if Plan exists, the new sheet becomes Plan (2).
    const ZrString own = newName && *newName ? ZrString(newName) : freeNameFor(name);
    const Status status = exists(own) ? Zorv::eAlreadyInDb : takeLayout(*source, name, own);
    if (ZrDbLayout* const made =
            status == Zorv::eOk ? zrdbLayoutManager()->findLayoutNamed(own, curDwg) : nullptr) {
        layout = made->objectId();
        made->close();
    }
    return status;
}

void cchLAYOUT()
{
    if (!curDwg)
        return;
    // An answer that belongs to no row gives null, and nothing happens.
    if (const auto* const routine = askWord(Message::AskLayoutOption, {.byDefault = L"Set"}).rowIn(routines))
        routine->second();
}

void ccLAYOUT()
{
    cchLAYOUT();
}

// The names come in the order of the tabs. A layout that can't be opened is left out.
std::vector<ZrString> sheetsOf(const ZrDbDatabase& drawing)
{
    std::vector<ZrString> names;
    for (const ZrDbObjectId id : zrdbLayoutsInTabOrder(drawing))
        if (const ZrDbObjectPointer<ZrDbLayout> layout(id); layout && !layout->modelType())
            names.push_back(layout->getLayoutName());
    return names;
}

// Splits a number in parentheses off the end and counts on from it, or starts at 2 where there is
// none. For "Plan (2)" the parenthesis is at 5 and the digits end at 7, so counting starts at 3
// with the base "Plan " and gives "Plan (3)".
ZrString getDefaultCopyLayoutName(const ZrString& source)
{
    constexpr std::size_t mostCharacters = 255;
    ZrString base = source, gap(L" ");
    int number = 2;
    const std::size_t open = source.find(L'(');
    // Without a parenthesis end stays npos, which is not below the length, so no character is read
    // past the end.
    std::size_t end = open == ZrString::npos ? open : open + 1;
    while (end < source.length() && source[end] >= L'0' && source[end] <= L'9')
        ++end;
    constexpr std::size_t mostDigits = 4;
    // The number has to close the name and follow the first parenthesis: "Plan (2) old" becomes
    // "Plan (2) old (2)". At most four digits are taken for a number, which keeps std::stoi within
    // its range.
    const bool isNumbered = open != ZrString::npos && end > open + 1 && end - open <= mostDigits + 1 &&
                            end + 1 == source.length() && source[end] == L')';
    if (isNumbered) {
        number = std::stoi(std::wstring(source.c_str() + open + 1, end - open - 1)) + 1;
        base = source.substr(0, open);
        // The base still ends with the blank that stood before the parenthesis, so another one
        // would double it.
        gap = ZrString();
    }
    for (;; ++number) {
        const ZrString suffix = ZrString::format(L"%s(%d)", gap, number);
        // The base is shortened, not the suffix: of 255 characters 251 remain beside " (2)". This
        // is done anew for each number, since the suffix grows with it.
        ZrString name = base.substr(0, mostCharacters - suffix.length());
        name += suffix;
        if (!exists(name))
            return name;
    }
}
