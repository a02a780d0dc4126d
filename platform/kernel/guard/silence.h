// The kernel prints what its makers once wanted to know to std::cout, between the program's own lines.
#pragma once

namespace zr::kernel
{
void silenceKernel(); // from now on, for ever

// While the calling thread is in the kernel.
class Silence
{
public:
    Silence() : m_before(depth++) {}
    ~Silence() { depth = m_before; } // those within may be lost in a crash
    Silence(const Silence&) = delete;
    Silence& operator=(const Silence&) = delete;
    static bool isInForce() { return depth > 0; }

private:
    static inline thread_local int depth = 0;
    const int m_before;
};
} // namespace zr::kernel
