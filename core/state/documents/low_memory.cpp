/*
 * Deals with a shortage of memory in two stages, both reported by ZrDbLowMemReserve. While memory
 * is low, the user is asked whether to cancel, and the answer is kept with the document until the
 * outermost command ends. Once the reserve has run out, lmcForUsrbrk cancels without a question
 * and sets wasStopped, from which runWithinMemory learns that its work is incomplete.
 */
#include "documents/low_memory.h"

#include <algorithm>
#include <new>
#include <utility>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/ZrDbLowMemReserve.h"
#include "documents/message_names.h"
#include "documents/ZrApDocImpManager.h"
#include "pal/Settings.h"
#include "settings/product_texts.h"
#include "ui/QnHostMessageBox.h"

namespace
{
struct MemoryAnswer { // of one document
    enum { None, GoesOn, Cancels } given = None;
    bool isCommandWatched = false;
};

MemoryAnswer* answerOfDocument()
{
    ZrDocGlobals* const document = GetDocGlobals();
    return document ? &document->part<MemoryAnswer>() : nullptr;
}

void ask(MemoryAnswer& answer, unsigned question)
{
    if (answer.given != MemoryAnswer::None)
        return;
    const int button = QnHostMessageBox::simple()->show(ZrString::format(rcCoreMsg(question), thisProduct()),
                                                        MessageBoxStyle::YesNo | MessageBoxStyle::Warning,
                                                        rcCoreMsg(Message::LittleMemory), UiButton::No);
    // Yes means cancel; any other button lets the work go on.
    answer.given = button == UiButton::Yes ? MemoryAnswer::Cancels : MemoryAnswer::GoesOn;
}
} // namespace

int getReservedMemSize()
{
    // A setting of 800 gives 500, and no setting gives 60. The limit also keeps the value within
    // an int.
    constexpr unsigned usual = 60, most = 500;
    return static_cast<int>(std::min(Quenlark::Zorvexa::PAL::Settings::getProductSettingsUInt32(
                                         L"", L"StrategicMemoryReserveInMbytes", usual),
                                     most));
}

static bool wasStopped = false; // what runs, when it asked whether to go on

void tellMemoryEndedIt()
{
    ZrDbLowMemReserve::restoreReserve();
    say(Message::MemoryEndedIt);
}

bool runWithinMemory(const std::function<void()>& work)
{
    // Calls may be nested: the flag of the outer work is put aside here and put back below, so
    // that inner work that was stopped doesn't make the outer one look incomplete.
    const bool around = std::exchange(wasStopped, false);
    bool isComplete = false;
    try {
        work();
        isComplete = !wasStopped;
    } catch (const std::bad_alloc&) { // told below
    }
    wasStopped = around;
    // Work that finished after using up the reserve is complete all the same; the reserve is then
    // refilled without a message.
    if (!isComplete)
        tellMemoryEndedIt();
    else if (ZrDbLowMemReserve::hasRunOut())
        ZrDbLowMemReserve::restoreReserve();
    return isComplete;
}

bool ZrLowMemCheckHelper::isCmdCancelled()
{
    lmcBeginCmd();
    return m_isCancelled;
}

void ZrLowMemCheckHelper::lmcBeginCmd()
{
    MemoryAnswer* const answer = answerOfDocument();
    if (!answer)
        return;
    m_watcher.setDocToWatch(ZrApDocImpManager::zrDocMgrObj()->curDocument(), true);
    // A command inside a watched one isn't the outermost: it keeps the answer already given, and
    // its end doesn't clear it.
    m_isOutermost = !answer->isCommandWatched;
    if (m_isOutermost)
        *answer = {};
    if (ZrDbLowMemReserve::isLowMemDetected())
        ask(*answer, Message::CancelBeforeItBegins);
    m_isCancelled = answer->given == MemoryAnswer::Cancels;
    // A cancelled outermost command never begins, and lmcEndCmd skips it, so its answer is cleared
    // here.
    if (m_isOutermost && m_isCancelled)
        *answer = {}; // the next command is another question
    else
        answer->isCommandWatched = true;
}

void ZrLowMemCheckHelper::lmcEndCmd()
{
    // Once the watched document is destroyed, answerOfDocument could reach the answer of another
    // one.
    if (!m_isOutermost || m_isCancelled || m_watcher.isDestroyed())
        return;
    MemoryAnswer* const answer = answerOfDocument();
    if (!answer)
        return;
    if (answer->given != MemoryAnswer::None)
        ZrDbLowMemReserve::restoreReserve();
    *answer = {};
}

void ZrLowMemCheckHelper::lmcForUsrbrk(bool& cancel)
{
    cancel = ZrDbLowMemReserve::hasRunOut();
    // Only ever added to: a later call that finds memory again must not hide that the work was
    // told to stop.
    wasStopped |= cancel;
    if (cancel || !ZrDbLowMemReserve::isLowMemDetected()) // asked for each object
        return;
    MemoryAnswer* const answer = answerOfDocument();
    if (!answer)
        return;
    ask(*answer, Message::CancelForMemory);
    cancel = answer->given == MemoryAnswer::Cancels;
    if (!answer->isCommandWatched) // no command's end will do it
        ZrDbLowMemReserve::restoreReserve();
}
