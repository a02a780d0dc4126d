// Options of modules that may explain a crash. They stand in a file of their own, which only a crash leaves
// behind.
#pragma once

#include <fstream>

#include "runtime/ZrString.h"

class QnlkQVDOptionLogger
{
public:
    QnlkQVDOptionLogger() = default;
    ~QnlkQVDOptionLogger(); // with the file
    QnlkQVDOptionLogger(const QnlkQVDOptionLogger&) = delete;
    QnlkQVDOptionLogger& operator=(const QnlkQVDOptionLogger&) = delete;

    // All answer whether it worked.
    bool openLogfile(); // begins anew
    bool closeLogfile();
    bool appendToLogfile(const ZrString& text);
    bool logOption(const wchar_t* name, const wchar_t* value); // a line

    const ZrString& logFilename() const { return m_file; } // empty until it was opened

private:
    ZrString m_file;
    std::ofstream m_stream;
};

QnlkQVDOptionLogger* GetQVDOptionsLogger(); // the one that reports of crashes tell of
