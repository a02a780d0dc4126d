// Logs of plot jobs: one a job, joined into that of the session and that of all plots.
#include <fstream>
#include <optional>
#include <unistd.h>

#include "application/host_hooks.h"
#include "application/messages.h"
#include "pal/FileSystem.h"
#include "plotting/message_names.h"
#include "plotting/ZorvPlotHostAppServices.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "settings/product_texts.h"
#include "ui/QnHostMessageBox.h"
#include "winemu/time.h"

using namespace Quenlark::Zorvexa::PAL;

namespace
{

// The first lines of a job's log that count as header; a shared log takes them from the job that
// creates it.
constexpr int headerLines = 2;

// A log that several jobs share. Its header is written once.
class SharedLog
{
public:
    SharedLog(const ZrString& file, unsigned complaint)
        : m_isNew(!FileSystem::exists(file)), m_file(zr::toUtf8(file), std::ios::app)
    {
        // The complaint is shown when opening fails; after that take drops its lines and
        // isComplete is false, which keeps the job's own log on the disk.
        if (!m_file)
            QnHostMessageBox::simple()->show(rcCoreMsg(complaint), MessageBoxStyle::Warning, thisProduct());
    }
    void take(const std::string& line, bool isHeader)
    {
        if (m_file && (!isHeader || m_isNew))
            m_file << line << '\n';
    }
    bool isComplete() // all that it took is on the disk
    {
        return m_file && m_file.flush();
    }

private:
    // Must stay declared before m_file: members are initialised in this order, and opening for
    // appending creates the file, after which it would no longer look new.
    bool m_isNew;
    std::ofstream m_file;
};

} // namespace

ZrString ZorvPlotHostAppServices::logFolder() const
{
    const ZrString& folder = prefs().PlotLogPath;
    return std::wstring_view(folder.c_str()).ends_with(L'/') ? folder : folder + L"/";
}

// Jobs may follow each other within a second.
ZrString ZorvPlotHostAppServices::generateLogFileName()
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    const ZrString stem = logFolder() + rcCoreMsg(Message::PlotLogName) +
                          ZrString::format(L"%02d%02d%02d%02d%02d%02d", now.wMonth, now.wDay, now.wYear % 100,
                                           now.wHour, now.wMinute, now.wSecond);
    ZrString name = stem + L".CSV";
    // The last name is compared too, since its file may not be written yet. A second job within
    // the same second gets "-2", the next "-3".
    for (int next = 2; FileSystem::exists(name) || name == m_lastLog; ++next)
        name = ZrString::format(L"%s-%d.CSV", stem, next);
    m_lastLog = name;
    // Remembered until the log is joined, so that the destructor can do it for a job whose log was
    // left over.
    if (prefs().ContinuousPlotLog)
        m_pendingLog = name;
    return name;
}

void ZorvPlotHostAppServices::postProcessLogFileName(const wchar_t* jobLog)
{
    if (isInChildProcessMode())
        return;
    std::ifstream job(zr::toUtf8(jobLog));
    if (!job)
        return;
    // The continuous log counts only if logs are saved at all.
    const bool isSaved = prefs().AutomaticPlotLog, isContinued = isSaved && prefs().ContinuousPlotLog;
    // Named at the first job and then kept, so that later jobs of the session add to the same
    // file.
    if (m_sessionLog.empty())
        m_sessionLog = logFolder() + ZrString::format(L"%s_%d.CSV", FileSystem::unique_path(L"%%%%%%%%"),
                                                      static_cast<int>(::getpid()));
    SharedLog session(m_sessionLog, Message::SessionLogNotOpened);
    std::optional<SharedLog> all;
    if (isContinued) {
        m_pendingLog = {};
        all.emplace(logFolder() + rcCoreMsg(Message::PlotLogName) + L".CSV", Message::ContinuousLogNotOpened);
    }
    std::string line;
    for (int number = 0; std::getline(job, line); ++number) {
        session.take(line, number < headerLines);
        if (all)
            all->take(line, number < headerLines);
    }
    const bool isKept = session.isComplete() && (!all || all->isComplete());
    // Goes through a copy, so a watcher may change the list while it is called. The job's log is
    // still there for them to read.
    for (const LogWatcher watcher : std::vector(m_watchers))
        watcher(jobLog);
    // Goes only when its lines are safely elsewhere, and only if they are in the log of all plots
    // or the user doesn't save logs.
    if (isKept && (isContinued || !isSaved))
        FileSystem::remove(jobLog);
}

ZorvPlotHostAppServices::~ZorvPlotHostAppServices()
{
    // Comes before the session's log is removed, because joining writes to that log and may even
    // create it.
    if (prefs().ContinuousPlotLog && !m_pendingLog.empty())
        postProcessLogFileName(m_pendingLog);
    if (!m_sessionLog.empty())
        FileSystem::remove(m_sessionLog);
    if (ZrPlGetHostAppServices() == this)
        ZrPlSetHostAppServices(nullptr);
}
