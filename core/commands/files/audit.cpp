#include "files/audit.h"

#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/messages.h"
#include "commandloop/machine.h"
#include "database/classic_files.h"
#include "database/classic_print.h"
#include "database/ZrDbAuditInfo.h"
#include "database/ZrDbDatabase.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/message_names.h"
#include "input/prompts.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"

bool ZrAuditReport::openrpt(const wchar_t* drawing)
{
    if (!getSysVarInt(L"AUDITCTL", 0))
        return true;
    CZrUiPathname path(drawing);
    path.ReplaceExtensionAlways(L"adt");
    m_path = path.GetFullPath();
    AFILE* const file = AFILE::open(m_path, L"w");
    if (!file)
        return false;
    cfclose(file);
    m_text = ZrString::format(rcCoreMsg(Message::AuditReportOf).c_str(), drawing) + L"\n\n";
    return true;
}

void ZrAuditReport::printrp(A_Flags* flags, const wchar_t* line, bool toCommandLine)
{
    flags->printed = true;
    if (!m_path.empty())
        m_text += ZrString(line) + L"\n";
    if (toCommandLine && m_printToCommandLine)
        aprintf(L"\n%s", line);
}

void ZrAuditReport::printot(A_Flags* flags)
{
    printrp(flags, ZrString::format(rcCoreMsg(Message::AuditTotals).c_str(), flags->found, flags->fixed),
            true);
    printrp(flags, ZrString::format(rcCoreMsg(Message::AuditErased).c_str(), flags->erased), true);
}

void ZrAuditReport::closerpt()
{
    if (m_path.empty())
        return;
    if (AFILE* const file = AFILE::open(m_path, L"w")) {
        afputs(m_text, file);
        cfclose(file);
    }
    m_path.clear();
}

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
        aprintf(rcCoreMsg(Message::NoAuditReport));
    m_info.reset();
    return false;
}

int ZrAudit::audit(bool)
{
    constexpr int good = 0, allMended = 1, errorsRemain = 2;
    if (!m_info || !m_info->database())
        return errorsRemain;
    A_Flags& flags = *ZrDbImpAuditInfo::getImp(m_info.get())->coreInfo();
    zrdbAuditDrawing(m_info->database(), *m_info);
    m_report->printot(&flags);
    m_report->closerpt();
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
    const bool fixes = yorn1(rcCoreMsg(Message::AskFixErrors), 0);
    if (!cancel() && !usrbrk())
        zredAudit(curDwg, fixes, true);
}
