// What the next steps of UNDO and REDO are called, in the words that a user reads.
#include <algorithm>
#include <cwchar>
#include <optional>

#include "application/alerts.h"
#include "application/messages.h"
#include "application/say.h"
#include "base/command_prefix.h"
#include "database/classic_print.h"
#include "undo/message_names.h"
#include "undo/private/control_records.h"
#include "undo/private/undo_state.h"

namespace
{

// Menu items may hold expressions "$(…)", which only the menu can evaluate.
ZrString withoutExpressions(ZrString name)
{
    for (ZrString::size_type start = 0; (start = name.find(L"$(", start)) != ZrString::npos;) {
        int depth = 1;
        ZrString::size_type end = start + 2;
        for (; end < name.size() && depth; ++end)
            depth += name[end] == L'(' ? 1 : name[end] == L')' ? -1 : 0;
        if (depth)
            break; // never closed: not an expression
        name.erase(start, end - start);
    }
    return name;
}

ZrString readable(const ZrString& name)
{
    ZrString text = withoutExpressions(wordOfGesture(name));
    if (const ZrString::size_type tab = text.find(L'\t'); tab != ZrString::npos)
        text = tab ? text.substr(0, tab) : ZrString(L"?");

    ZrString shown;
    for (const wchar_t each : text) {
        if (each == L'_')
            shown += L' ';
        else if (!shown.empty() || !std::wcschr(L"+.~^*-'", each)) // prefixes mean nothing to readers
            shown += each;
    }
    shown.trim(L" ").makeLower();
    return shown.substr(0, 1).makeUpper() + shown.substr(1);
}

// Runs of zooms and pans, and of a 3D mouse, have names of their own, one of changes of layers that of its
// newest step.
struct Run {
    StepRun kind = StepRun::None;
    int zooms = 0;
    int pans = 0;

    void count(const ZrString& name)
    {
        zooms += name.ends_with(StepTag::Zoom);
        pans += name.ends_with(StepTag::Pan);
    }
    ZrString title(const ZrString& single) const
    {
        if (kind == StepRun::SpaceMouse)
            return rcCoreMsg(Message::SpaceMouseSteps);
        if (zooms + pans < 2)
            return single;
        return rcCoreMsg(zooms && pans ? Message::ZoomsAndPans : zooms ? Message::Zooms : Message::Pans);
    }
};

// The steps of a group, from the border that is met first to the other one. What a script did bears the
// script's name.
ZrString groupTitle(ControlRecords& records, bool isRedo)
{
    ZrString oldest;
    int count = 0;
    while (records.previous() && !records.has(UndoControl::GroupBegin | UndoControl::GroupEnd)) {
        if (!records.has(UndoControl::CommandName))
            continue;
        if (count == 0 || !isRedo) // what was undone stands the other way round
            oldest = records.name();
        ++count;
    }
    takeTag(oldest);
    const bool isScript = oldest.equalsNoCase(L"SCRIPT");
    return count == 1 || isScript ? readable(oldest) : rcCoreMsg(Message::CommandGroup);
}

// The steps of one of the two files, the newest first.
class Steps
{
public:
    Steps(AFILE* file, bool isRedo, bool withVariables) : m_records(file, withVariables), m_isRedo(isRedo) {}

    bool next(ZrString& title); // false: there is none before
    bool isBeforeOpenGroup() const { return m_isBeforeOpenGroup; }

private:
    bool step() { return std::exchange(m_isMet, false) || m_records.previous(); }

    ControlRecords m_records;
    const bool m_isRedo;
    bool m_isMet = false; // the record has begun the next step
    bool m_isBeforeOpenGroup = false;
};

bool Steps::next(ZrString& title)
{
    Run run;
    title.clear();
    while (step()) {
        if (m_records.has(UndoControl::CommandName)) {
            const ZrString whole = m_records.name();
            ZrString name = whole;
            const StepRun kind = takeTag(name);
            const bool belongsToRun = isGrouped(kind) && (title.empty() || kind == run.kind);
            m_isMet = !title.empty() && !belongsToRun;
            if (m_isMet)
                break;
            if (title.empty())
                title = readable(name);
            if (!belongsToRun)
                return true;
            run.kind = kind;
            run.count(whole);
        } else if (m_records.has(UndoControl::GroupBegin | UndoControl::GroupEnd | UndoControl::Mark) ||
                   m_records.isVariable()) {
            m_isMet = !title.empty();
            if (m_isMet)
                break;
            const bool isOpen = m_records.has(UndoControl::GroupBegin) && !m_isRedo;
            m_isBeforeOpenGroup |= isOpen;
            title = m_records.isVariable()             ? L"$SYSVAR$" + m_records.variable()
                    : m_records.has(UndoControl::Mark) ? rcCoreMsg(Message::MarkStep)
                    : isOpen                           ? rcCoreMsg(Message::OpenGroup)
                                                       : groupTitle(m_records, m_isRedo);
            return true;
        }
    }
    title = run.title(title);
    return !title.empty();
}

ZrString topStep(AFILE* file, bool isRedo)
{
    ZrString title;
    Steps(file, isRedo, false).next(title);
    return title;
}

} // namespace

bool ZrDocUndoController::isNextStepEmpty() const
{
    if (!m->unwritten.empty())
        return true;
    ControlRecords records(m_undoFile);
    ZrString name = records.previous() && records.has(UndoControl::CommandName) ? records.name() : ZrString();
    if (name.empty() || takeTag(name) != StepRun::None) // zooms go together
        return false;
    bool isEmpty = !records.hasPassedChanges();
    while (isEmpty && records.previousAny() && !records.has(UndoControl::CommandBoundary))
        isEmpty = records.isControl(); // the first change tells: there may be a million
    return isEmpty;
}

std::vector<ZrString> ZrDocUndoController::exchangeUnwritten(std::vector<ZrString> steps)
{
    return std::exchange(m->unwritten, std::move(steps));
}

int ZrDocUndoController::takeUnwritten(int steps)
{
    for (; steps > 0 && !m->unwritten.empty(); --steps) {
        commandNamePassed(m->unwritten.back().c_str(), false);
        m->unwritten.pop_back();
    }
    return steps;
}

ZrString ZrDocUndoController::getTopUndoItemName() const
{
    return topStep(m_undoFile, false);
}

ZrString ZrDocUndoController::getTopRedoItemName() const
{
    return topStep(m_redoFile, true);
}

bool ZrDocUndoController::recentSteps(UndoRedoSkinnyListItemDataArray& steps, int most, bool redo,
                                      bool withVariables) const
{
    if (undoOrRedoInProgress()) {
        steps.append({L"(undo in progress)", false});
        return false;
    }
    AFILE* const file = redo ? m_redoFile : m_undoFile;
    ZrString name;
    for (Steps each(file, redo, withVariables); most > 0 && each.next(name); --most)
        steps.append({name, each.isBeforeOpenGroup()});
    return file != nullptr;
}

// --- On the way back ---

void ZrDocUndoController::commandNamePassed(const wchar_t* name, bool)
{
    if (!m_echo || !muttering())
        return;
    if (m->isInGroup) { // the first one, which is passed last, may tell what it was
        m->groupName = name;
        return;
    }
    ZrString shown(name);
    takeTag(shown);
    shown = wordOfGesture(shown);
    bool global, transparent, builtIn;
    zrutPrintf(L"%s ", ZrString(eat_prefix(global, transparent, builtIn, shown.c_str())));
}

void ZrDocUndoController::controlPassed(unsigned short flags)
{
    if (!m_echo || !muttering() || !readsUndoFile())
        return;
    if (flags & UndoControl::Mark)
        say(Message::MarkMet);
    else if (flags & UndoControl::GroupEnd)
        m->isInGroup = true;
    else if (flags & UndoControl::GroupBegin && std::exchange(m->isInGroup, false))
        m->groupName.equalsNoCase(L"SCRIPT") ? commandNamePassed(L"SCRIPT", true) : say(Message::GroupMet);
}
