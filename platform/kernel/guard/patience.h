// Some of the kernel's searches have no end. Who has another way gives them a while.
#pragma once

#include <chrono>
#include <functional>

namespace zr::kernel
{
// False: it takes more of the processor's time, and is left alone with what it holds. It must share that with
// nobody.
bool isDoneWithin(std::chrono::milliseconds most, std::function<void()> work);

bool isWornOut(); // something was left alone: this process has to go, after its answer
} // namespace zr::kernel
