/*
 * Keeps a text file of options in the temporary folder while the process lives; a normal exit
 * removes it through the destructor of the static logger.
 */
#include "reporting/crash_options.h"

#include <unistd.h>

#include "pal/FileSystem.h"
#include "runtime/utf8.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

QnlkQVDOptionLogger::~QnlkQVDOptionLogger()
{
    if (!m_file.empty())
        FileSystem::remove(m_file);
}

bool QnlkQVDOptionLogger::openLogfile()
{
    closeLogfile();
    // The process number keeps programs that run side by side from sharing a file.
    m_file = ZrString::format(L"%s/QnlkQVDOptions%d.txt", FileSystem::temp_directory_path(), getpid());
    m_stream.open(zr::toUtf8(m_file), std::ios::trunc);
    m_stream << std::unitbuf; // a crash writes nothing any more
    return m_stream.good();
}

bool QnlkQVDOptionLogger::closeLogfile()
{
    m_stream.close();
    const bool isClosed = m_stream.good();
    // Closing a stream that isn't open marks it as failed; that answers false, but mustn't linger.
    m_stream.clear();
    return isClosed;
}

bool QnlkQVDOptionLogger::appendToLogfile(const ZrString& text)
{
    m_stream << zr::toUtf8(text);
    return m_stream.good();
}

bool QnlkQVDOptionLogger::logOption(const wchar_t* name, const wchar_t* value)
{
    const ZrString line = ZrString(name) + L" " + value;
    return appendToLogfile(line.find(L'\n') == ZrString::npos ? line + L"\n" : line);
}

QnlkQVDOptionLogger* GetQVDOptionsLogger()
{
    static QnlkQVDOptionLogger logger;
    return &logger;
}
