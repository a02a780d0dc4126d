/*
 * Runs the kernel's program as a child, connected by a pair of sockets, and asks it one request
 * after another. A question is sent, then waited for with a look at the clock and at Escape every
 * 20 ms, then its answer is received. Whatever goes wrong on the way kills the process, and
 * m_isGone makes later questions fail at once. Numbers of shapes that nobody needs gather under a
 * mutex until they are taken.
 */
#include "modeler/process/solid_process.h"

#include <cerrno>
#include <csignal>
#include <ctime>
#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

#include "database/ZrDbHostApplicationServices.h"
#include "modeler/process/connection.h"
#include "runtime/install.h"
#include "runtime/utf8.h"

namespace zr::process
{
using namespace std::chrono_literals;

namespace
{
std::string program()
{
    return zr::toUtf8(zr::installFolder()) + "/libexec/zorv-solids";
}
} // namespace

bool SolidProcess::isInstalled()
{
    return access(program().c_str(), X_OK) == 0;
}

Limit Limit::ofSeconds(double seconds)
{
    const std::chrono::duration<double> most(seconds);
    const Limit usual;
    // Can shorten the usual hour but not lengthen it: 2.5 gives 2500 ms, 7200 an hour. Compared
    // before the cast, so a huge number can't overflow the milliseconds; one that is no number
    // gives the hour as well.
    return most < usual.most ? Limit{std::chrono::duration_cast<std::chrono::milliseconds>(most)} : usual;
}

std::shared_ptr<SolidProcess> SolidProcess::start()
{
    int ends[2];
    // Close-on-exec keeps both ends out of other programs started meanwhile. One that held the
    // child's end would hide that the child has gone. The copy made by dup2 stays open in the
    // child.
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0)
        return nullptr;
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], askedOn);
    // The kernel tells there what its makers once wanted to know, and the system what it died of.
    for (const int output : {STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&actions, output, "/dev/null", O_WRONLY, 0);
    const std::string path = program();
    char* const arguments[] = {const_cast<char*>(path.c_str()), nullptr};
    pid_t id = 0;
    const int fault = posix_spawn(&id, path.c_str(), &actions, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&actions);
    // The child has its own copy. With this one open, its death wouldn't show on the connection.
    close(ends[1]);
    if (fault == 0)
        return std::shared_ptr<SolidProcess>(new SolidProcess(id, ends[0]));
    close(ends[0]);
    return nullptr;
}

SolidProcess::~SolidProcess()
{
    end();
    close(m_connection);
}

bool SolidProcess::isGone() const
{
    // Asks for no events, so poll tells just of a closed or broken connection; an answer that
    // waits there doesn't count.
    pollfd other = {m_connection, 0, 0};
    return m_isGone || poll(&other, 1, 0) > 0;
}

void SolidProcess::end()
{
    // Once waited for, the id may belong to another process, so a second kill must not happen.
    if (std::exchange(m_isGone, true))
        return;
    kill(m_id, SIGKILL);
    while (waitpid(m_id, nullptr, 0) < 0 && errno == EINTR)
        ;
}

std::chrono::nanoseconds SolidProcess::worked() const
{
    // Processor time of the whole process; zero where the system gives no clock for it.
    clockid_t clock = 0;
    timespec time = {};
    if (clock_getcpuclockid(m_id, &clock) == 0)
        clock_gettime(clock, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

Zorv::ErrorStatus SolidProcess::wait(const Limit& limit)
{
    constexpr int interval = 20; // ms
    constexpr std::chrono::nanoseconds meant =
        500ms;                    // who types Escape right after an answer means what comes next
    constexpr int busy = 7;       // times as long on a machine with much else to do
    constexpr auto hanging = 15s; // even there it gets some time to work
    // The process lives through many requests, so what it worked before this one is taken off.
    const std::chrono::nanoseconds before = worked();
    const auto start = std::chrono::steady_clock::now();
    auto last = std::pair(before, start); // when it was seen to work
    ZrDbHostApplicationServices* const host = zrdbHostApplicationServices();
    pollfd answer = {m_connection, POLLIN, 0};
    // Above 0 means an answer or a closed connection; ask finds out which. A timeout or a signal
    // leads to the checks.
    while (poll(&answer, 1, interval) <= 0) {
        const auto now = std::chrono::steady_clock::now();
        if (const std::chrono::nanoseconds all = worked(); all != last.first)
            last = {all, now};
        // With a limit of 40 s it stops after 40 s of work, after 280 s by the clock, or after 15
        // s without any work, as when it waits for itself.
        if (last.first - before > limit.most || now - start > busy * limit.most ||
            now - last.second > hanging)
            return Zorv::eStopped;
        if (now - start > meant && host && host->userBreak(false))
            return Zorv::eCancelled;
    }
    return Zorv::eOk;
}

Zorv::ErrorStatus SolidProcess::ask(const std::string& request, std::string& answer, const Limit& limit)
{
    const bool isAsked = !m_isGone && sendMessage(m_connection, request);
    const Zorv::ErrorStatus status = isAsked ? wait(limit) : Zorv::eNoSuchShape;
    std::optional<std::string> received = status == Zorv::eOk ? receiveMessage(m_connection) : std::nullopt;
    if (received) {
        answer = *std::move(received);
        return Zorv::eOk;
    }
    // A late answer to a question given up would be taken for that to the next one, so the process
    // can't be used again.
    end();
    return status == Zorv::eOk ? Zorv::eNoSuchShape : status;
}

void SolidProcess::forget(std::uint64_t shape)
{
    const std::lock_guard lock(m_mutex);
    m_forgotten.push_back(shape);
}

std::vector<std::uint64_t> SolidProcess::takeForgotten()
{
    const std::lock_guard lock(m_mutex);
    // Leaves the list empty, so a number is handed out once.
    return std::exchange(m_forgotten, {});
}

} // namespace zr::process
