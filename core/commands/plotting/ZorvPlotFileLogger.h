// Writes the log of a job of plots: a file of rows with 19 fields each, between quotes. A row for the job's
// start, one for each sheet with what was said meanwhile, and one for its end.
#pragma once

#include <array>

#include "plotting/ZrPlPlotLogger.h"
#include "runtime/ZrString.h"
#include "winemu/time.h"

class ZorvPlotFileLogger : public ZrPlPlotLogger
{
public:
    ZorvPlotFileLogger();

    // Each job needs a file: it is made, or emptied, and begins with two rows that name the fields.
    Status setLogFileName(const wchar_t* path);
    Status startJob(const wchar_t* jobName, unsigned number, const wchar_t* user, const wchar_t* profile,
                    const wchar_t* note, const CTime& start);
    bool isActivelyLoggingJob() const { return m_isActive; }

    Status startSheet() override;
    Status setSheetCategoryName(const wchar_t* text) { return setField(Category, text); }
    Status setSheetSheetName(const wchar_t* text) { return setField(SheetName, text); }
    Status setSheetDrawingName(const wchar_t* text) { return setField(Drawing, text); }
    Status setSheetLayoutName(const wchar_t* text) { return setField(Layout, text); }
    Status setSheetPageSetupName(const wchar_t* text) { return setField(PageSetup, text); }
    Status setSheetPageSetupPath(const wchar_t* text) { return setField(PageSetupPath, text); }
    Status setSheetDeviceName(const wchar_t* text) { return setField(Device, text); }
    Status setSheetPaperSize(const wchar_t* text) { return setField(PaperSize, text); }
    Status setSheetPlotToFileLocation(const wchar_t* text) { return setField(PlotFile, text); }
    void SetHas3dDwfSheet(bool has) { m_has3dSheet = has; }
    Status endSheet() override;
    Status endSheetCanceled();
    Status endSheetOnError();

    // What is said between sheets goes to the next row.
    Status logTerminalError(const wchar_t* text) override;
    Status logARIError(const wchar_t* text) override;
    Status logSevereError(const wchar_t* text) override;
    Status logError(const wchar_t* text) override;
    Status logWarning(const wchar_t* text) override;
    Status logMessage(const wchar_t* text) override;
    Status logMessage(const wchar_t* title, const wchar_t* text); // for the file alone
    Status logInformation(const wchar_t* text) override;

    // The file is forgotten.
    Status endJob(const CTime& end);
    Status endJobCanceled(const CTime& end);
    Status endJobOnError(const CTime& end);

    bool errorHasHappenedInSheet() const override { return m_sheet.error; }
    bool warningHasHappenedInSheet() const override { return m_sheet.warning; }
    bool errorHasHappenedInJob() const override { return m_sheets.error || m_outside.error; }
    bool warningHasHappenedInJob() const override { return m_sheets.warning || m_outside.warning; }
    bool sheetCanceledDuringJob() const { return m_wasCancelled; }

    // Hears all messages, too. eKeyExists: there is one already. Null: nobody any more.
    Status setExtraLogger(ZrPlPlotLogger* logger);

    // Rows of jobs that tell nothing themselves.
    Status startJob() override { return Zorv::eOk; }
    Status endJob() override;

private:
    enum Column {
        Kind,
        JobNumber,
        JobText,
        Note,
        Category,
        Start,
        End,
        User,
        Profile,
        SheetName,
        Drawing,
        Layout,
        PageSetup,
        PageSetupPath,
        Device,
        PlotFile,
        PaperSize,
        Has3dSheet,
        Result,
        ColumnCount
    };
    using Row = std::array<ZrString, ColumnCount>;
    struct Happened {
        bool error = false, warning = false;
    };
    using Hear = Status (ZrPlPlotLogger::*)(const wchar_t*);

    Status setField(Column column, const wchar_t* text);
    Row newRow(const wchar_t* kind) const;
    Status write(const Row& row, const ZrString& messages = {});
    Status finishSheet(unsigned result);
    Status finishJob(const CTime& end, unsigned result);
    unsigned resultOfSheet() const;
    unsigned resultOfJob() const;
    Status note(unsigned prefix, const ZrString& text);
    Status tell(const wchar_t* text, unsigned prefix, Hear hear);
    Status tellError(const wchar_t* text, unsigned prefix, Hear hear);
    Happened& place() { return m_isInSheet ? m_sheet : m_outside; }

    ZrString m_path, m_separator, m_jobNumber;
    Row m_fields; // of the sheet
    CTime m_sheetStart;
    ZrString m_messages;                   // that wait for a row
    Happened m_sheet, m_sheets, m_outside; // in this sheet, in those before, between them
    bool m_isActive = false, m_isInSheet = false, m_has3dSheet = false;
    bool m_wasCancelled = false, m_hasSucceeded = false;
    ZrPlPlotLogger* m_extra = nullptr;
};
