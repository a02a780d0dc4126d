/*
 * Collects what is said during a plot job and appends it to a text file row by row. setLogFileName
 * comes first, then startJob, then the sheets, then one of the endJob calls that take a time.
 * Messages gather in m_messages, already formatted as fields, until a sheet's or the job's last
 * row carries them out. Errors and warnings also set flags, for the current sheet or for the time
 * outside sheets, and the result texts are chosen from these.
 */
#include "plotting/ZorvPlotFileLogger.h"

#include <algorithm>
#include <cstdio>
#include <memory>

#include "application/messages.h"
#include "plotting/message_names.h"
#include "runtime/utf8.h"
#include "winemu/system.h"

namespace
{

// Indexed by Column, so the order must match that enum: titles[5] is LogStart because Start is 5.
// The compiler doesn't notice when the two drift apart.
constexpr unsigned titles[] = {0, // the kind of the row has none
                               Message::LogJobNumber,
                               Message::LogJobText,
                               Message::LogNote,
                               Message::LogCategory,
                               Message::LogStart,
                               Message::LogEnd,
                               Message::LogUser,
                               Message::LogProfile,
                               Message::LogSheetName,
                               Message::LogDrawing,
                               Message::LogLayout,
                               Message::LogPageSetup,
                               Message::LogPageSetupPath,
                               Message::LogDevice,
                               Message::LogPlotFile,
                               Message::LogPaperSize,
                               Message::LogHas3dSheet,
                               Message::LogResult};

// As the user's desktop writes dates and lists.
ZrString momentText(const CTime& moment)
{
    constexpr DWORD userDefault = 0x400, shortDate = 1, noUserOverride = 0x80000000;
    constexpr int longest = 100;
    wchar_t date[longest] = L"", time[longest] = L"";
    SYSTEMTIME parts;
    // A moment that can't be converted leaves the field empty instead of stopping the row.
    if (!moment.GetAsSystemTime(parts))
        return {};
    GetDateFormat(userDefault, shortDate, &parts, nullptr, date, longest);
    GetTimeFormat(userDefault, noUserOverride, &parts, nullptr, time, longest);
    return ZrString(date) + L" " + time;
}

ZrString listSeparator()
{
    constexpr DWORD userDefault = 0x400, listItems = 12;
    constexpr int longest = 10;
    wchar_t text[longest] = L"";
    // A failed call or an empty setting falls back to a comma, since fields without a separator
    // would run together.
    return GetLocaleInfo(userDefault, listItems, text, longest) > 0 && *text ? text : L",";
}

// A line break within a message would split its row in two. Each character is replaced by itself,
// so "\r\n" turns into two spaces.
ZrString onOneLine(const ZrString& text)
{
    std::wstring line = text.c_str();
    std::ranges::replace_if(
        line, [](wchar_t c) { return c == L'\r' || c == L'\n'; }, L' ');
    return line.c_str();
}

// unique_ptr calls its deleter only for a pointer that isn't null, so a failed fopen never reaches
// fclose.
struct CloseFile {
    void operator()(std::FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<std::FILE, CloseFile>;

} // namespace

using Status = Zorv::ErrorStatus;

// The separator is read once, so all rows of this logger use the same one even if the user changes
// the setting meanwhile.
ZorvPlotFileLogger::ZorvPlotFileLogger() : m_separator(listSeparator()) {}

// Rows

ZorvPlotFileLogger::Row ZorvPlotFileLogger::newRow(const wchar_t* kind) const
{
    // Fields that nobody sets stay empty but are still written as "", which keeps later columns in
    // place.
    Row row;
    row[Kind] = kind;
    row[JobNumber] = m_jobNumber;
    return row;
}

// Quotes in fields stay as they are: those who read these logs know no others.
Status ZorvPlotFileLogger::write(const Row& row, const ZrString& messages)
{
    // The file is opened for appending and closed again for each row, so nothing holds it between
    // rows. Without a path there is nothing to open, and the caller gets eNoAccess.
    const File log(m_path.empty() ? nullptr : std::fopen(zr::toUtf8(m_path).c_str(), "a"));
    if (!log)
        return Zorv::eNoAccess;
    ZrString line;
    // The address tells the first field from the others, as equal texts may occur twice. With a
    // comma as separator, JS and 7 become "JS","7".
    for (const ZrString& field : row) {
        if (&field != &row.front())
            line += m_separator;
        line += L"\"" + field + L"\"";
    }
    // The messages bring their own separators and quotes from note(), so they simply follow as
    // extra fields after the last column.
    line += messages + L"\n";
    // fputs may only fill a buffer; the flush brings a full disk to light while the result can
    // still be reported.
    const bool isWritten =
        std::fputs(zr::toUtf8(line).c_str(), log.get()) >= 0 && std::fflush(log.get()) == 0;
    return isWritten ? Zorv::eOk : Zorv::eNoAccess;
}

Status ZorvPlotFileLogger::setLogFileName(const wchar_t* path)
{
    if (!path || !*path)
        return Zorv::eOk;
    // Creates or empties the file, and the temporary closes it at once, before write() opens it
    // again for appending. If that fails, the former path stays in use.
    if (!File(std::fopen(zr::toUtf8(path).c_str(), "w")))
        return Zorv::eBadArgument;
    // Must precede the rows below, because write() opens m_path. Messages still waiting from
    // earlier are dropped, so they don't turn up in the new file.
    m_path = path;
    m_messages = {};
    Row version, header;
    version[Kind] = L"VR";
    version[JobNumber] = L"Version 2.0";
    header[Kind] = L"HD";
    for (std::size_t column = JobNumber; column < ColumnCount; ++column)
        header[column] = rcCoreMsg(titles[column]);
    if (write(version) == Zorv::eOk)
        write(header);
    return Zorv::eOk;
}

// Jobs

Status ZorvPlotFileLogger::startJob(const wchar_t*, unsigned number, const wchar_t* user,
                                    const wchar_t* profile, const wchar_t* note, const CTime& start)
{
    // Wipes what the previous job left: sheet fields, flags and result. m_messages stays, so what
    // was said since setLogFileName still reaches the first sheet's row.
    m_fields = {};
    m_sheet = m_sheets = m_outside = {};
    m_isActive = m_isInSheet = m_has3dSheet = m_wasCancelled = m_hasSucceeded = false;
    // newRow copies m_jobNumber, so the number has to be set before the row is made.
    m_jobNumber = std::to_wstring(number).c_str();
    Row row = newRow(L"JS");
    row[Note] = note;
    row[Start] = momentText(start);
    row[User] = user;
    row[Profile] = profile;
    const Status status = write(row);
    // The job counts as active only if its first row reached the file; without a path it doesn't.
    m_isActive = status == Zorv::eOk;
    return status;
}

Status ZorvPlotFileLogger::endJob()
{
    // Writes no row and keeps the path, unlike the overload that takes a time.
    m_isActive = false;
    return Zorv::eOk;
}

Status ZorvPlotFileLogger::endJob(const CTime& end)
{
    return finishJob(end, resultOfJob());
}
Status ZorvPlotFileLogger::endJobCanceled(const CTime& end)
{
    return finishJob(end, Message::JobCancelled);
}
Status ZorvPlotFileLogger::endJobOnError(const CTime& end)
{
    return finishJob(end, m_hasSucceeded ? Message::JobHadErrors : Message::JobFailed);
}

Status ZorvPlotFileLogger::finishJob(const CTime& end, unsigned result)
{
    m_isActive = false;
    Row row = newRow(L"JF");
    row[End] = momentText(end);
    row[Result] = rcCoreMsg(result);
    // Waiting messages are written only if an error or warning occurred outside a sheet during the
    // job; otherwise they are discarded with the path below.
    const Status status = write(row, m_outside.error || m_outside.warning ? m_messages : ZrString());
    // Once the path is gone, write() refuses further rows until setLogFileName is called again.
    // After a failed write, path and messages stay, so the job can be ended once more.
    if (status == Zorv::eOk)
        m_path = m_messages = {};
    return status;
}

// m_sheet still describes the last sheet here, and m_sheets sums up all that were finished.
// Example: sheet 1 has an error and sheet 2 is clean, without warnings. Then error is false but
// m_sheets.error is true, and as sheet 2 set m_hasSucceeded, the result is JobHadErrors. With
// sheet 1 alone it is JobFailed.
unsigned ZorvPlotFileLogger::resultOfJob() const
{
    const bool error = m_sheet.error || m_outside.error, warning = m_sheet.warning || m_outside.warning;
    if (m_wasCancelled) {
        if (m_sheet.warning && m_sheet.error)
            return Message::JobCancelledWithBoth;
        return warning ? Message::JobCancelledWithWarnings
               : error ? Message::JobCancelledWithErrors
                       : Message::JobPartlyCancelled;
    }
    if (error && warning)
        return Message::JobHadBoth;
    if ((!error && m_sheet.warning) || m_sheets.warning || m_outside.warning)
        return Message::JobHadWarnings;
    if (!error && !m_sheets.error)
        return Message::JobSucceeded;
    return m_hasSucceeded ? Message::JobHadErrors : Message::JobFailed;
}

// Sheets

Status ZorvPlotFileLogger::setField(Column column, const wchar_t* text)
{
    m_fields[column] = text;
    return Zorv::eOk;
}

Status ZorvPlotFileLogger::startSheet()
{
    // Only the sheet's flags start afresh. m_fields keeps its values, so a field not set again
    // carries over from the sheet before.
    m_sheet = {};
    m_isInSheet = true;
    m_sheetStart = CTime::GetCurrentTime();
    return Zorv::eOk;
}

Status ZorvPlotFileLogger::endSheet()
{
    return finishSheet(resultOfSheet());
}
Status ZorvPlotFileLogger::endSheetCanceled()
{
    m_wasCancelled = true;
    return finishSheet(Message::SheetCancelled);
}
Status ZorvPlotFileLogger::endSheetOnError()
{
    // Set before finishSheet, which then leaves out the times and doesn't count the sheet as a
    // success.
    m_sheet.error = true;
    return finishSheet(Message::SheetBrokeOff);
}

unsigned ZorvPlotFileLogger::resultOfSheet() const
{
    if (m_sheet.warning)
        return m_sheet.error ? Message::SheetHadBoth : Message::SheetHadWarnings;
    return m_sheet.error  ? Message::SheetHadErrors
           : m_has3dSheet ? Message::Sheet3dSucceeded
                          : Message::SheetSucceeded;
}

// A sheet that failed has no times.
Status ZorvPlotFileLogger::finishSheet(unsigned result)
{
    // From here on place() leads to m_outside. m_sheet itself is left alone, as resultOfJob and
    // the queries for the sheet still read it.
    m_isInSheet = false;
    m_sheets.warning = m_sheets.warning || m_sheet.warning;
    m_sheets.error = m_sheets.error || m_sheet.error || m_outside.error;
    m_hasSucceeded = m_hasSucceeded || !m_sheet.error;
    Row row = m_fields;
    row[Kind] = L"SH";
    row[JobNumber] = m_jobNumber;
    row[Start] = m_sheet.error ? ZrString() : momentText(m_sheetStart);
    row[End] = m_sheet.error ? ZrString() : momentText(CTime::GetCurrentTime());
    row[Has3dSheet] = m_has3dSheet ? L"1" : L"0";
    row[Result] = rcCoreMsg(result);
    const Status status = write(row, m_messages);
    // If the row couldn't be written, the messages wait for the next one.
    if (status == Zorv::eOk)
        m_messages = {};
    return status;
}

// Messages

Status ZorvPlotFileLogger::setExtraLogger(ZrPlPlotLogger* logger)
{
    // Another logger can be set only after null has removed the present one. Nothing here deletes
    // it, so its owner has to pass null before destroying it.
    if (logger && m_extra)
        return Zorv::eAlreadyDone;
    m_extra = logger;
    return Zorv::eOk;
}

Status ZorvPlotFileLogger::note(unsigned prefix, const ZrString& text)
{
    // Without a file the text is dropped, yet the call succeeds. Otherwise it becomes one more
    // quoted field with the separator in front, ready to follow a finished row.
    if (!m_path.empty())
        m_messages += m_separator + L"\"" + rcCoreMsg(prefix) + onOneLine(text) + L"\"";
    return Zorv::eOk;
}

Status ZorvPlotFileLogger::tell(const wchar_t* text, unsigned prefix, Hear hear)
{
    // The call through the member pointer is virtual, so it reaches the extra logger's own
    // override. This happens before and regardless of the file.
    if (m_extra)
        (m_extra->*hear)(text);
    return note(prefix, ZrString(text) + L" ");
}

Status ZorvPlotFileLogger::tellError(const wchar_t* text, unsigned prefix, Hear hear)
{
    // The flag is set even without a file, so errorHasHappenedInSheet and its like work when
    // nothing is logged.
    place().error = true;
    return tell(text, prefix, hear);
}

Status ZorvPlotFileLogger::logTerminalError(const wchar_t* text)
{
    return tellError(text, Message::TerminalErrorPrefix, &ZrPlPlotLogger::logTerminalError);
}
Status ZorvPlotFileLogger::logARIError(const wchar_t* text)
{
    return tellError(text, Message::AriErrorPrefix, &ZrPlPlotLogger::logARIError);
}
Status ZorvPlotFileLogger::logSevereError(const wchar_t* text)
{
    return tellError(text, Message::SevereErrorPrefix, &ZrPlPlotLogger::logSevereError);
}
Status ZorvPlotFileLogger::logError(const wchar_t* text)
{
    return tellError(text, Message::ErrorPrefix, &ZrPlPlotLogger::logError);
}
Status ZorvPlotFileLogger::logWarning(const wchar_t* text)
{
    place().warning = true;
    return tell(text, Message::WarningPrefix, &ZrPlPlotLogger::logWarning);
}
Status ZorvPlotFileLogger::logMessage(const wchar_t* text)
{
    return tell(text, Message::MessagePrefix, &ZrPlPlotLogger::logMessage);
}
Status ZorvPlotFileLogger::logInformation(const wchar_t* text)
{
    return tell(text, Message::InformationPrefix, &ZrPlPlotLogger::logInformation);
}
Status ZorvPlotFileLogger::logMessage(const wchar_t* title, const wchar_t* text)
{
    return note(Message::MessagePrefix, ZrString(title) + L" " + text);
}
