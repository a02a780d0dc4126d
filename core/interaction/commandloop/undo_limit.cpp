#include "commandloop/private/undo_limit.h"

#include "application/messages.h"
#include "commandloop/message_names.h"
#include "database/classic_files.h"
#include "database/classic_print.h"
#include "input/short_questions.h"
#include "notices/editor_notices.h"
#include "settings/preferences.h"
#include "undo/ZrDocUndoController.h"

namespace
{

constexpr long long Megabyte = 1'000'000;

// In bytes; 0: no limit. The user is warned one megabyte before.
long long readLimit()
{
    constexpr const wchar_t* Name = L"UndoFileLimit";
    constexpr unsigned Least = 5, Missing = 0xFFFFFFFF;
    const unsigned megabytes = GetRegistryProfileInt(L"General", Name, Missing, false);
    if (megabytes == Missing || megabytes == 0)
        return 0;
    if (megabytes < Least) {
        aprintf(L"Ignoring unreasonably low %ls of %d\n", Name, megabytes);
        return 0;
    }
    return megabytes * Megabyte;
}

} // namespace

void checkUndoFileSize()
{
    static const long long limit = readLimit();
    static long long lastLength = 0;
    ZrDocUndoController* undo = curDocUndoController();
    const AFILE* file = undo ? undo->undoFile() : nullptr;
    const long long length = file ? file->size() : 0;
    if (limit == 0 || length == lastLength)
        return;

    const long long warning = limit - Megabyte;
    if (length >= limit) {
        constexpr int Disabled = 4;
        undo->disable();
        zredSendUndoSubcommandControl(Disabled, 0);
        prompt_wait(ZrString::format(rcCoreMsg(Message::UndoFileCleared), length), 1);
    } else if (lastLength < warning && length >= warning) {
        prompt_wait(ZrString::format(rcCoreMsg(Message::UndoFileGrows), length, limit), 1);
    }
    lastLength = length;
}
