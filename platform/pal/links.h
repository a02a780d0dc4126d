// Ways for another program of the same user to reach this one by a name.
#pragma once

#include <string>

namespace zr
{
// Others signal it, this program looks. Its name goes with it.
class NamedSemaphore
{
public:
    explicit NamedSemaphore(const wchar_t* name);
    ~NamedSemaphore();
    NamedSemaphore(const NamedSemaphore&) = delete;
    NamedSemaphore& operator=(const NamedSemaphore&) = delete;

    bool isOpen() const { return m_semaphore; }
    bool tryWait(); // whether it was signalled; takes one signal
    void wait();    // until it is signalled; takes one signal
    void signal();

private:
    std::string m_name;
    void* m_semaphore = nullptr;
};

// Leaves a message in a queue that the other program made; false when there is none or it is full.
bool sendToQueue(const wchar_t* name, const std::string& message);
} // namespace zr
