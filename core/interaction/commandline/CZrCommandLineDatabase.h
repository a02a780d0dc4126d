// The lines shown on a command line, folded to its width, and their log file.
#pragma once

#include <memory>

#include "commandline/CLineDatabase.h"

class CZrCommandLineDatabase : public CLineDatabase
{
public:
    CZrCommandLineDatabase();
    ~CZrCommandLineDatabase() override;

    void AddLine(const ZrString& line) override;

    int wrapWidth() const { return m_wrapWidth; }
    void setWrapWidth(int width) { m_wrapWidth = width; } // 0: as long as they are

    // Each opening appends a line with the date; a name in use already stays open.
    bool LogFileOpen(const ZrString& name);
    void LogFileClose();
    bool logFileIsOpen() const { return m_log != nullptr; }
    bool LogFilePutChar(wchar_t character);
    void logFilePutLine(const ZrString& line);
    // Leaves out what stood on the line before the log began.
    void skipLoggingNextNChars(int count) { m_skipCount = std::max(count, 0); }

private:
    class Log;

    bool writeCollected();

    int m_wrapWidth = 0;
    std::unique_ptr<Log> m_log;
    ZrString m_logFileName;
    std::wstring m_collected; // of the log's current line
    int m_skipCount = 0;
};
