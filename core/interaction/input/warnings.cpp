#include "input/warnings.h"

#include <utility>

#include "application/ZrDocGlobals.h"
#include "base/listeners.h"
#include "database/classic_print.h"
#include "requests/DocumentInput.h"
#include "runtime/resbuf.h"

namespace
{
ListenerList<ZrUtWarningReactor*>& reactors()
{
    static auto* const list = new ListenerList<ZrUtWarningReactor*>; // modules may leave late
    return *list;
}

struct Collection {
    bool isOn = false;
    bool suppressesMessages = false;
    bool keepsRunning = false;
    bool hasLispErrors = false;
    ZrString text;
} collection;

void (*gotToken)() = nullptr;
} // namespace

void ZrUtWarningReactor::addReactor(ZrUtWarningReactor* reactor)
{
    reactors().add(reactor);
}

void ZrUtWarningReactor::removeReactor(ZrUtWarningReactor* reactor)
{
    reactors().remove(reactor);
}

int warn(const wchar_t* id, bool print, const ZrString& message)
{
    reactors().notify([&](ZrUtWarningReactor* reactor) { reactor->warning(id, message); });
    return print ? aprint(message) : ListStatus::Normal;
}

void zrutStartCollectingErrors(bool suppressMessages, bool keepRunning)
{
    collection = {true, suppressMessages, keepRunning, false, {}};
}

void zrutStopCollectingErrors()
{
    collection.isOn = collection.suppressesMessages = collection.keepsRunning = false;
}

const ZrString& collectedErrors()
{
    return collection.text;
}

bool zrutCollectedErrorsFromLisp()
{
    return collection.hasLispErrors;
}

void reportError(const ZrString& message)
{
    constexpr std::size_t enough = 1024;
    if (collection.isOn && collection.text.size() < enough) {
        collection.text += message;
        const ZrDocGlobals* const globals = GetDocGlobals();
        collection.hasLispErrors |= globals && globals->programInput() == ProgramInput::Supplies;
        if (DocumentInput* const input = collection.keepsRunning ? nullptr : documentInput())
            input->pendingCancel = true; // at the next read
    }
    if (!collection.suppressesMessages)
        aprint(message);
}

void TD_SetGotTokenCallback(void (*callback)())
{
    gotToken = callback;
}

void tellGotToken()
{
    const auto callback = std::exchange(gotToken, nullptr);
    if (!callback)
        return;
    try {
        callback();
        if (!gotToken)
            gotToken = callback;
    } catch (...) { // whatever it was, the read goes on
    }
}
