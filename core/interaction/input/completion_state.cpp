#include <algorithm>
#include <string_view>
#include <utility>

#include "application/alerts.h"
#include "commandline/command_line.h"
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

bool publish(ZrEdCompletable::State state)
{
    static ZrRxVariable* const known = ZrRxVariablesDictionary::get()->getVariable(variable);
    return ZrRxVariablesDictionary::getInt16(known, -1) == state ||
           ZrRxVariablesDictionary::setInt16(known, state);
}

// A state that comes and goes with a prompt.
class BoundPrompt : public ZrApCommandLineEditorReactor
{
public:
    static BoundPrompt& only()
    {
        static BoundPrompt only;
        return only;
    }
    static ZrString current()
    {
        const ZrApCommandLineEditor* const editor =
            ZrApCommandLineManager::current()->activeCommandLineEditor();
        return editor ? editor->promptAndInput()->prompt() : ZrString();
    }

    bool bind(ZrEdCompletable::State state, const ZrString& prompt)
    {
        release();
        const std::size_t lineEnd = prompt.rfind(L'\n');
        m_prompt = lineEnd == ZrString::npos ? prompt : prompt.substr(lineEnd + 1);
        m_state = state;
        m_editor = ZrApCommandLineManager::current()->activeCommandLineEditor();
        if (!m_editor || m_prompt.empty() || state == ZrEdCompletable::kNone) {
            m_editor = nullptr;
            return false;
        }
        m_editor->addReactor(this);
        return follow();
    }
    void release()
    {
        if (m_editor)
            std::exchange(m_editor, nullptr)->removeReactor(this);
    }
    void changed(ZrApCommandLineEditor*, const ZrApCommandLineEditor::CommandLineChange* change) override
    {
        const int flags = change->flags;
        if (flags & ZrApCommandLineEditor::kContentChanged &&
            !(flags & ZrApCommandLineEditor::kHistoryChanged))
            follow();
    }
    void goodbye(ZrApCommandLineEditor*) override { release(); }

private:
    bool follow() const { return publish(current() == m_prompt ? m_state : ZrEdCompletable::kNone); }

    ZrApCommandLineEditor* m_editor = nullptr;
    ZrString m_prompt;
    ZrEdCompletable::State m_state = ZrEdCompletable::kNone;
};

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
        if (!name || !hasCompletableSteps(name))
            return;
        BoundPrompt::only().release();
        publish(ZrEdCompletable::kNone);
    }

    bool m_follows = false;
};

// Whether the user has started a command that has such steps.
bool mayPublish()
{
    const CommandStackItem* const command = GetCurrentCommand();
    if (!command || !command->startedInteractively() || !muttering() ||
        !hasCompletableSteps(command->globalName().c_str()))
        return false;
    CommandEnds::follow();
    return true;
}

} // namespace

bool ZrEdCompletable::setState(State state)
{
    if (!mayPublish())
        return false;
    BoundPrompt::only().release();
    return publish(state);
}

bool ZrEdCompletable::bindStateWithPrompt(State state, const ZrString& prompt)
{
    return mayPublish() && BoundPrompt::only().bind(state, prompt);
}
bool ZrEdCompletable::bindStateWithCurrentPrompt(State state)
{
    return bindStateWithPrompt(state, BoundPrompt::current());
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
