// A process in which the kernel makes and cuts shapes: what crashes, hangs or fills the memory there ends
// alone.
#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include <sys/types.h>

#include "runtime/status.h"

namespace zr::process
{

// Of the process's own time, so that the same edit succeeds on a slow or busy machine.
struct Limit {
    static Limit ofSeconds(double seconds);

    std::chrono::milliseconds most = std::chrono::hours(1);
};

class SolidProcess
{
public:
    static bool isInstalled();
    static std::shared_ptr<SolidProcess> start(); // null: the system has no room for it
    ~SolidProcess();
    SolidProcess(const SolidProcess&) = delete;
    SolidProcess& operator=(const SolidProcess&) = delete;

    // eCancelled: Escape; eStopped: the limit; eNoSuchShape: it has crashed. After these it is gone.
    Zorv::ErrorStatus ask(const std::string& request, std::string& answer, const Limit& limit);
    void end();
    bool isGone() const; // ended here, or by somebody else

    void forget(std::uint64_t shape); // nobody needs it any more. Any thread
    std::vector<std::uint64_t> takeForgotten();

private:
    SolidProcess(pid_t id, int connection) : m_id(id), m_connection(connection) {}
    Zorv::ErrorStatus wait(const Limit& limit);
    std::chrono::nanoseconds worked() const;

    const pid_t m_id;
    const int m_connection;
    bool m_isGone = false;
    std::mutex m_mutex;
    std::vector<std::uint64_t> m_forgotten;
};

} // namespace zr::process
