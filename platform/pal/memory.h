// Memory that large drawings are about to need, or have needed.
#pragma once

#include <cstddef>
#include <span>

namespace zr
{
// The system clears memory that nobody had before, and may have to move that of others first: whoever needs
// it waits as long as all his own work takes. Who knows how much comes soon says so, and workers wait for it
// meanwhile.
void expectMemory(std::size_t bytes);

// For good, in large pages. The heaps of workers have only small ones, and to wait for each of these takes
// longer than to fill it.
std::span<std::byte> takeLargePages();

// What work has freed stays with the program, so that the next one finds it. Where that is more than a
// gigabyte, others on the machine get it back.
void returnUnusedMemory();

std::size_t bytesOfMachine();
} // namespace zr
