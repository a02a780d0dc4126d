/*
 * Passes on complaints about input. warn tells the reactors and then prints if asked to, while
 * reportError follows the switches in the one shared CollectedErrors: it may collect the text,
 * cancel the running command, print, or do several of these.
 */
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
    // Never deleted, so a reactor can still be removed while the program ends.
    static auto* const list = new ListenerList<ZrUtWarningReactor*>; // modules may leave late
    return *list;
}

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
    // Reactors hear the warning even when print is false.
    reactors().notify([&](ZrUtWarningReactor* reactor) { reactor->warning(id, message); });
    return print ? aprint(message) : ListStatus::Normal;
}

constinit Notice<> itemIsRead;

CollectedErrors& inputErrors()
{
    static CollectedErrors errors;
    return errors;
}

void reportError(const ZrString& message)
{
    constexpr std::size_t enough = 1024;
    CollectedErrors& errors = inputErrors();
    // The size is tested before the text is added: at 1000 characters a message of 300 still goes
    // in whole, and the next one is left out.
    if (errors.areCollected && errors.text.size() < enough) {
        errors.text += message;
        const ZrDocGlobals* const globals = GetDocGlobals();
        errors.areOfListPrograms |= globals && globals->programInput() == ProgramInput::Supplies;
        if (DocumentInput* const input = errors.keepRunning ? nullptr : documentInput())
            input->pendingCancel = true; // at the next read
    }
    if (!errors.areHidden)
        aprint(message);
}
