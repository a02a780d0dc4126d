#include <algorithm>
#include <string_view>

#include "application/alerts.h"
#include "input/ZrEdCompletable.h"
#include "notices/ZrEditorImp.h"
#include "notices/ZrEditorReactor.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "throat/command_processors.h"
#include "throat/CommandStack.h"

namespace
{

constexpr const wchar_t* variable = L"CompletableState";
bool selectionsCount = false;

bool hasCompletableSteps(std::wstring_view command)
{
    static constexpr std::wstring_view commands[] = {
        L"-HATCH", L"AREA",  L"ARRAY",  L"COPY",      L"ERASE",  L"EXPLODE", L"EXTEND",
        L"GROUP",  L"JOIN",  L"LINE",   L"MATCHPROP", L"MIRROR", L"MOVE",    L"MEASUREGEOM",
        L"OFFSET", L"PLINE", L"ROTATE", L"REVCLOUD",  L"SCALE",  L"STRETCH", L"TRIM"};
    return std::find(std::begin(commands), std::end(commands), command) != std::end(commands);
}

// A command that runs inside another leaves the other's state alone.
class CommandEnds : public ZrEditorReactor
{
public:
    static void follow()
    {
        static CommandEnds listener;
        if (ZrEditorImp* const editor = listener.m_follows ? nullptr : ZrEditorImp::zrEditorObj()) {
            editor->addReactor(&listener);
            listener.m_follows = true;
        }
    }

    void commandEnded(const wchar_t* name) override { finish(name); }
    void commandCancelled(const wchar_t* name) override { finish(name); }
    void commandFailed(const wchar_t* name) override { finish(name); }
    void quitWillStart() override
    {
        if (ZrEditorImp* const editor = ZrEditorImp::zrEditorObj())
            editor->removeReactor(this);
        m_follows = false;
    }

private:
    static void finish(const wchar_t* name)
    {
        if (name && hasCompletableSteps(name))
            ZrRxVariablesDictionary::setInt16(variable, ZrEdCompletable::kNone);
    }

    bool m_follows = false;
};

} // namespace

bool ZrEdCompletable::setState(State state)
{
    const CommandStackItem* const command = GetCurrentCommand();
    if (!command || !command->startedInteractively() || !muttering() ||
        !hasCompletableSteps(command->globalName().c_str()))
        return false;
    CommandEnds::follow();
    return ZrRxVariablesDictionary::setInt16(variable, state);
}

ZrEdCompletable::CompletableSelectionScope::~CompletableSelectionScope()
{
    setState(kNone);
    setCompletableSelectionEnabled(false);
}

void ZrEdCompletable::CompletableSelectionScope::setCompletableSelectionEnabled(bool on)
{
    selectionsCount = on;
}

bool ZrEdCompletable::CompletableSelectionScope::isCompletableSelectionEnabled()
{
    return selectionsCount;
}
