// What the next steps of UNDO and REDO are called, in the words that a user reads.
#include <cwchar>

#include "application/messages.h"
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
    ZrString text = withoutExpressions(name);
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

// A run of zooms and pans has a name of its own.
struct Run {
    int zooms = 0;
    int pans = 0;

    void count(const ZrString& name) { ++(name.ends_with(StepTag::Zoom) ? zooms : pans); }
    ZrString title(const ZrString& single) const
    {
        if (zooms + pans < 2)
            return single;
        return rcCoreMsg(zooms && pans ? Message::ZoomsAndPans : zooms ? Message::Zooms : Message::Pans);
    }
};

// The steps of a group, from the border that is met first to the other one.
ZrString groupTitle(ControlRecords& records)
{
    ZrString first;
    int count = 0;
    while (records.previous() && !records.has(UndoControl::GroupBegin | UndoControl::GroupEnd)) {
        if (!records.has(UndoControl::CommandName))
            continue;
        first = records.name();
        ++count;
    }
    takeTag(first);
    return count == 1 ? readable(first) : rcCoreMsg(Message::CommandGroup);
}

ZrString topStep(AFILE* file)
{
    Run run;
    ZrString title;
    ControlRecords records(file);
    while (records.previous()) {
        if (records.has(UndoControl::CommandName)) {
            const ZrString whole = records.name();
            ZrString name = whole;
            const StepRun kind = takeTag(name);
            const bool belongsToRun = kind == StepRun::View && isGrouped(kind);
            if (!title.empty() && !belongsToRun)
                break;
            if (title.empty())
                title = readable(name);
            if (!belongsToRun)
                break;
            run.count(whole);
        } else if (records.has(UndoControl::GroupBegin | UndoControl::GroupEnd)) {
            if (title.empty())
                title = groupTitle(records);
            break;
        } else if (records.has(UndoControl::Mark)) {
            if (title.empty())
                title = rcCoreMsg(Message::MarkStep);
            break;
        }
    }
    return run.title(title);
}

} // namespace

ZrString ZrDocUndoController::getTopUndoItemName() const
{
    return topStep(m_undoFile);
}

ZrString ZrDocUndoController::getTopRedoItemName() const
{
    return topStep(m_redoFile);
}

void zredGetUndoTopItemNames(ZrString& undoName, ZrString& redoName)
{
    if (const ZrDocUndoController* undo = curDocUndoController()) {
        undoName = undo->getTopUndoItemName();
        redoName = undo->getTopRedoItemName();
    }
}
