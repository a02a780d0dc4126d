// Some bodies make the kernel read where nothing is, and this process ends. Then the program asks again, and
// what has crashed is left out: mostly there is another way behind it. So each attempt of a call has a
// number.
#pragma once

#include <vector>

namespace zr::kernel
{
class Attempt
{
public:
    Attempt();
    ~Attempt();
    Attempt(const Attempt&) = delete;
    Attempt& operator=(const Attempt&) = delete;
    bool hasCrashed() const; // the last time

    static void beginCall(std::vector<int> crashed);
    static int innermost(); // also for signal handlers

private:
    const int m_outer, m_number;
};
} // namespace zr::kernel
