// AUDIT: looks for damage in a drawing, and mends it when asked. Its lines go to the command line and, with
// AUDITCTL, into a report beside the drawing.
#pragma once

#include <memory>

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

class AFILE;
class ZrDbAuditInfo;
struct A_Flags;

class ZrAuditReport
{
public:
    explicit ZrAuditReport(bool printToCommandLine) : m_printToCommandLine(printToCommandLine) {}
    ~ZrAuditReport() { closerpt(); }
    ZrAuditReport(const ZrAuditReport&) = delete;
    ZrAuditReport& operator=(const ZrAuditReport&) = delete;

    bool openrpt(const wchar_t* drawing); // true also when no file is wanted
    void printrp(A_Flags* flags, const wchar_t* line, bool toCommandLine);
    void printot(A_Flags* flags);  // the totals
    void auditbrk(A_Flags* flags); // the user stopped it
    void closerpt();

private:
    static constexpr int linesOfPage = 60, linesOfPageHead = 6;
    void printpg(); // the head of a new page

    bool m_printToCommandLine;
    ZrString m_path, m_drawing;
    AFILE* m_file = nullptr; // null: none is wanted
    int m_lines = 0, m_page = 0;
};

class ZrAudit
{
public:
    ZrAudit();
    ~ZrAudit();
    ZrAudit(const ZrAudit&) = delete;
    ZrAudit& operator=(const ZrAudit&) = delete;

    // False: the report can't be written where it belongs, and nothing is examined.
    bool setUpRecoverInfo(ZrDbDatabase* database, bool fixErrors, bool printToCommandLine);
    int audit(bool fixErrors); // 0: all is well; 1: all was mended; 2: errors remain
    ZrAuditReport* report() const { return m_report.get(); }

private:
    void examine(ZrDbDatabase& drawing, A_Flags& flags);

    std::unique_ptr<ZrDbAuditInfo> m_info;
    std::unique_ptr<ZrAuditReport> m_report;
};

// eFailed: errors remain, or nothing could be examined.
Zorv::ErrorStatus zredAudit(ZrDbDatabase* database, bool fixErrors, bool printToCommandLine);
void auditWhatCameIn(); // after an exchange file was read, if the user wants that
void auditCommand();
