/*
 * Ends the program after a fatal error and answers whether an abort or a signal is under way. The
 * first call of erabtv takes open transactions back, shows the message, cleans up, ends the
 * devices and writes the log. Later calls skip all that, and what remains is the crash handler,
 * unless a signal is being handled.
 */
#include "reporting/fatal_error.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <cwchar>
#include <cwctype>
#include <utility>

#include "application/alerts.h"
#include "application/clean_up.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "database/ZrDbTransactionManager.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/folders.h"
#include "pal/Process.h"
#include "reporting/crash_handler.h"
#include "reporting/message_names.h"
#include "runtime/utf8.h"
#include "settings/configuration_start.h"
#include "settings/product_texts.h"
#include "undo/ZrDocUndoController.h"

namespace
{
bool abortHasBegun = false;
bool signalIsHandled = false;
// Counts the calls of erabtv, so that an error raised during the abort doesn't start the same
// steps again.
int entries = 0;
void (*endDevices)() = nullptr;

ZrString compose(const wchar_t* message, FormatArguments values)
{
    const bool isInternal = *message == L'!';
    const ZrString prefix = isInternal ? rcCoreMsg(Message::InternalError, L"INTERNAL ERROR: ")
                                       : rcCoreMsg(Message::FatalError, L"FATAL ERROR: ");
    // isInternal counts as 0 or 1 here: "!unit 12" is formatted from its second character on,
    // since the prefix already says what the mark means.
    return L"\n\n" + prefix + ZrString::formatV(message + isInternal, values) + L"\n\n";
}

ZrString timeStamp()
{
    std::timespec now{};
    std::timespec_get(&now, TIME_UTC);
    std::tm time{};
    localtime_r(&now.tv_sec, &time);
    // tm counts months from 0 and years from 1900, hence the additions. Nanoseconds divided by a
    // million give milliseconds: 45,000,000 ends as .045.
    return ZrString::format(L"%02d/%02d/%4d at %02d:%02d:%02d.%03d ", time.tm_mon + 1, time.tm_mday,
                            time.tm_year + 1900, time.tm_hour, time.tm_min, time.tm_sec,
                            now.tv_nsec / 1'000'000);
}

// A name may hold line ends, and what follows would look like the log's own.
ZrString onOneLine(const wchar_t* name)
{
    std::wstring text = name;
    std::ranges::replace_if(
        text, [](wchar_t one) { return std::iswcntrl(static_cast<wint_t>(one)); }, L'?');
    return text.c_str();
}

// One record more at the end of the file.
void writeLog(const ZrString& message)
{
    ZrString record = message;
    if (const ZrString module = moduleAtFault(); !module.empty()) {
        const ZrString told = ZrString::format(rcCoreMsg(Message::ModuleAtFault), module) + L"\n";
        std::fputs(zr::toUtf8(told).c_str(), stderr);
        record += told;
    }
    record += timeStamp();
    // An error may come before there is a manager; the record then has no line about a drawing.
    // With a manager but no document, the name stays empty.
    if (const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj()) {
        const ZrApDocImpDocument* const document = manager->curDocumentImp();
        record += ZrString::format(rcCoreMsg(Message::DrawingOfError, L"drawing: %ls"),
                                   document ? onOneLine(document->fileName()) : ZrString());
    }
    record += L"\n-------------\n";
    // A file that can't be opened costs just this record, and the abort goes on.
    if (std::FILE* const file = std::fopen(zr::toUtf8(errorFile()).c_str(), "a")) {
        const std::string bytes = zr::toUtf8(record);
        std::fwrite(bytes.data(), 1, bytes.size(), file);
        std::fclose(file);
    }
}

// What happens from now on is no part of any drawing's history.
void stopUndo()
{
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    ZrApDocImpDocument* const document = manager ? manager->curDocumentImp() : nullptr;
    if (ZrDocUndoController* const undo = document ? document->documentUndoController() : nullptr)
        undo->disable();
}

// What the open documents had begun is taken back: nobody will end it.
void abortTransactions()
{
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    if (!manager)
        return;
    for (ZrApDocImpDocument* const document : manager->documents()) {
        ZrDbTransactionManager* const transactions =
            document->database() ? document->transactionManager() : nullptr;
        int active = transactions ? transactions->numActiveTransactions() : 0;
        // Goes on only while the count falls. With 3 active, a call that leaves 2 leads to another
        // round; one that still leaves 3 sets active to 0, as the loop would otherwise never end.
        while (active > 0) {
            transactions->abortTransaction();
            const int left = transactions->numActiveTransactions();
            active = left < active ? left : 0; // one that can't be aborted stays
        }
    }
}
} // namespace

ZrString errorFile()
{
    return zrudGetSpecialFolder(zr::Folder::Local) + L"/" + thisProgram() + L".err";
}

void erabtv(bool, const wchar_t* message, FormatArguments values)
{
    abortHasBegun = true;
    // Comes before the transactions are aborted, so that undo is already off when their changes
    // are taken back.
    stopUndo();
    // Counted before the steps below, as they may fail and lead back here.
    const bool isFirst = entries++ == 0;
    if (isFirst)
        abortTransactions();
    if (isFirst) {
        const ZrString text = compose(message, values);
        // An empty message and a bare "!" have nothing to tell the user, so no box appears for
        // them.
        if (*message && std::wcscmp(message, L"!") != 0)
            safeMsgBox(0, 2, text);
        // When the guarded clean-up reports failure, the devices are left as they are and no
        // record is written.
        if (Quenlark::Zorvexa::PAL::SEH::callWithSEH(cleanup)) {
            systerm(0);
            writeLog(text);
        }
    }
    if (!isHandlingSignal())
        handleCrash(nullptr);
}

bool erabting()
{
    return abortHasBegun;
}

bool isHandlingSignal()
{
    return signalIsHandled;
}

void setHandlingSignal(bool handling)
{
    signalIsHandled = handling;
}

void systerm(unsigned)
{
    static bool hasEnded = false;
    // The mark is set before the work starts, so a call that comes from within envterm or
    // endDevices returns at once instead of ending things twice.
    if (std::exchange(hasEnded, true))
        return;
    envterm();
    if (endDevices)
        endDevices();
}

bool onSystemEnd(void (*end)())
{
    // There is room for one function: a later registration replaces the earlier one.
    endDevices = end;
    return true;
}

void killProcess()
{
    // Skips static destructors and atexit functions, which might stumble over the state that the
    // error left.
    std::_Exit(1);
}

int safeMsgBox(int flags, int kind, const wchar_t* text)
{
    constexpr int no = 7;
    // A box that throws counts as answered with no, so telling of an error can't raise another one
    // in the caller.
    try {
        return msg_box(flags, kind, text);
    } catch (...) {
        return no;
    }
}
