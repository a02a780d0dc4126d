/*
 * Audits one drawing, writes what it finds to the command line and into a paged report file, and
 * sums up the outcome as a number. zredAudit makes a ZrAudit for the one run; setUpRecoverInfo has
 * to succeed first, because it creates the audit info and the report that audit uses. audit then
 * runs the checks in examine, prints the totals, closes the report and sends a notice. The counts
 * of errors found, fixed and erased live in the A_Flags inside the audit info, from which the
 * totals and the result are read.
 */
#include "files/audit.h"

#include <algorithm>
#include <ctime>
#include <cwchar>
#include <utility>

#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/say.h"
#include "database/classic_files.h"
#include "database/classic_print.h"
#include "database/ZrDbAuditInfo.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/message_names.h"
#include "files/private/audit_blocks.h"
#include "files/private/audit_header.h"
#include "pal/Process.h"
#include "questions/questions.h"
#include "reporting/activity_notices.h"
#include "requests/prompts.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "settings/product_texts.h"
#include "throat/machine.h"
#include "variables/system_variables.h"

using namespace Quenlark::Zorvexa::PAL;

bool ZrAuditReport::openrpt(const wchar_t* drawing)
{
    // With AUDITCTL at 0 m_file stays null, and printrp then skips the paging and the file.
    if (!getSysVarInt(L"AUDITCTL"))
        return true;
    CZrUiPathname path(drawing);
    path.ReplaceExtensionAlways(L"adt");
    m_path = path.GetFullPath();
    AFILE* const file = AFILE::openUnlinked(m_path, L"w");
    if (!file)
        return false;
    m_file = file;
    m_drawing = drawing;
    printpg();
    return true;
}

void ZrAuditReport::printpg()
{
    m_lines = linesOfPageHead;
    const std::time_t now = std::time(nullptr);
    char when[32] = "";
    std::strftime(when, sizeof when, "%m/%d/%y %H:%M:%S", std::localtime(&now));
    afputs(ZrString::format(rcCoreMsg(Message::AuditReportOf).c_str(), m_drawing.c_str(),
                            GetProductName().c_str(), ++m_page) +
               L"\n" +
               ZrString::format(rcCoreMsg(Message::AuditReportMadeBy).c_str(),
                                ZorvVersionInfo::versionString(),
                                zr::fromUtf8(Platform::machineName()).c_str(), zr::fromUtf8(when).c_str()) +
               L"\n\n",
           m_file);
}

void ZrAuditReport::printrp(A_Flags* flags, const wchar_t* line, bool toCommandLine)
{
    flags->printed = true;
    if (m_file) {
        m_lines += 1 + static_cast<int>(std::count(line, line + std::wcslen(line), L'\n'));
        // The head counts as 6 lines, so 54 single lines fill the first page up to 60; the next
        // makes 61 and gets a new head before it is written.
        if (m_lines > linesOfPage)
            printpg();
        afputs(ZrString(line) + L"\n", m_file);
    }
    if (toCommandLine && m_printToCommandLine)
        aprintf(L"\n%s", line);
}

void ZrAuditReport::printot(A_Flags* flags)
{
    printrp(flags, ZrString::format(rcCoreMsg(Message::AuditTotals).c_str(), flags->found, flags->fixed),
            true);
    printrp(flags, ZrString::format(rcCoreMsg(Message::AuditErased).c_str(), flags->erased), true);
}

void ZrAuditReport::auditbrk(A_Flags* flags)
{
    printrp(flags, rcCoreMsg(Message::AuditStopped), true);
}

void ZrAuditReport::closerpt()
{
    // m_file is null after the first close, so the destructor can call this again after audit has
    // closed the report.
    if (m_file)
        cfclose(std::exchange(m_file, nullptr));
}

// Defined here and not in the header, where ZrDbAuditInfo is incomplete and unique_ptr could not
// delete it.
ZrAudit::ZrAudit() = default;
ZrAudit::~ZrAudit() = default;

bool ZrAudit::setUpRecoverInfo(ZrDbDatabase* database, bool fixErrors, bool printToCommandLine)
{
    const ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    const bool isCurrent = !database || database == curDwg;
    m_info =
        std::make_unique<ZrDbAuditInfo>(isCurrent ? static_cast<ZrDbDatabase*>(curDwg) : database, fixErrors);
    m_report = std::make_unique<ZrAuditReport>(printToCommandLine);
    ZrDbImpAuditInfo::getImp(m_info.get())->driver = this;
    if (m_report->openrpt(isCurrent && document ? document->fileName() : database->getFilename().c_str()))
        return true;
    if (isCurrent)
        say(Message::NoAuditReport);
    // Without the info, a call of audit returns 2 and examines nothing.
    m_info.reset();
    return false;
}

// What this program checks itself stands around the checks of the drawing's objects.
void ZrAudit::examine(ZrDbDatabase& drawing, A_Flags& flags)
{
    if (cancel() || usrbrk())
        return;
    const auto beginPart = [&](unsigned title) { m_report->printrp(&flags, rcCoreMsg(title), false); };
    beginPart(Message::AuditVariables);
    // A stop here is kept until the end: the object check still runs, the block check is skipped,
    // and the report gets its line about the stop.
    const bool isStopped = auditVariables(drawing, *m_info);
    beginPart(Message::AuditObjects);
    zrdbAuditDrawing(&drawing, *m_info);
    beginPart(Message::AuditBlocks);
    if (isStopped || auditBlocks(drawing, *m_info))
        m_report->auditbrk(&flags);
}

// The argument goes unused: whether errors are mended was settled when setUpRecoverInfo made the
// audit info.
int ZrAudit::audit(bool)
{
    constexpr int good = 0, allMended = 1, errorsRemain = 2;
    if (!m_info || !m_info->database())
        return errorsRemain;
    A_Flags& flags = *ZrDbImpAuditInfo::getImp(m_info.get())->coreInfo();
    examine(*m_info->database(), flags);
    m_report->printot(&flags);
    m_report->closerpt();
    zredTrailwiseAuditRecoverNotification(false, m_info->database(), flags.found, flags.fixed, flags.erased);
    // 3 found and 3 fixed give 1, 3 found and 2 fixed give 2; none found but 2 erased gives 1 as
    // long as nothing was counted as fixed, since 0 equals 0.
    return !flags.found && !flags.erased ? good : flags.found == flags.fixed ? allMended : errorsRemain;
}

Zorv::ErrorStatus zredAudit(ZrDbDatabase* database, bool fixErrors, bool printToCommandLine)
{
    constexpr int errorsRemain = 2;
    ZrAudit audit;
    return audit.setUpRecoverInfo(database, fixErrors, printToCommandLine) &&
                   audit.audit(fixErrors) != errorsRemain
               ? Zorv::eOk
               : Zorv::eFailed;
}

void auditWhatCameIn()
{
    constexpr int audits = 2;
    if (prefs().ModeBits & audits)
        zredAudit(curDwg, false, true);
}

void auditCommand()
{
    const Answer answer = askYesNo(Message::AskFixErrors, false);
    if (!answer.isCancelled() && !usrbrk())
        zredAudit(curDwg, answer.is(L"Yes"), true);
}
