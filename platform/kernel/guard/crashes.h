// Some bodies make the kernel read where nothing is, or call itself without end. The work is given up there,
// and the program goes on; what the work held is lost.
#pragma once

namespace zr::kernel
{
bool survivesCall(void (*work)(const void* context), const void* context);

// False: it has crashed. What it throws comes through.
template <class Work> bool survives(const Work& work)
{
    return survivesCall([](const void* context) { (*static_cast<const Work*>(context))(); }, &work);
}
} // namespace zr::kernel
