#include "host/transcript.h"

#include "host/terminal_line.h"

#include "pal/crash.h"
#include "pal/workers.h"
#include "runtime/utf8.h"

#include <chrono>
#include <cstdio>

namespace
{
char waiting[1 << 16]; // the C library writes from it until the program has ended

// Only what may be done while another thread stands still for ever, perhaps within stdout.
void saveLastLines()
{
    if (ftrylockfile(stdout) == 0)
        fflush_unlocked(stdout);
}
} // namespace

Transcript::Transcript()
{
    std::setvbuf(stdout, waiting, _IOFBF, sizeof waiting);
    zr::beforeSuddenEnd(saveLastLines);
    m_follower = zr::startThread([this] { follow(); }).value_or(std::thread());
}

Transcript::~Transcript()
{
    {
        const std::lock_guard lock(m_mutex);
        m_hasEnded = true;
    }
    m_ends.notify_one();
    if (m_follower.joinable())
        m_follower.join();
    zr::beforeSuddenEnd(nullptr);
    catchUp();
}

void Transcript::print(std::wstring_view line)
{
    m_text.resize(line.size() + 1);
    char* to = m_text.data();
    for (const wchar_t each : line) {
        if (each < L' ' || each >= 0x7F) { // hardly any line has such
            m_text = zr::toUtf8(printable(std::wstring(line))) + '\n';
            break;
        }
        *to++ = static_cast<char>(each);
    }
    m_text.back() = '\n';
    std::fwrite(m_text.data(), 1, m_text.size(), stdout);
}

void Transcript::catchUp()
{
    std::fflush(stdout);
}

void Transcript::follow()
{
    constexpr std::chrono::milliseconds moment(50);
    std::unique_lock lock(m_mutex);
    while (!m_ends.wait_for(lock, moment, [this] { return m_hasEnded; }))
        catchUp();
}
