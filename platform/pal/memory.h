// Memory that large drawings are about to need.
#pragma once

#include <cstddef>

namespace zr
{
// The system clears memory that nobody had before, and may have to move that of others first: whoever needs
// it waits as long as all his own work takes. Who knows how much comes soon says so, and workers wait for it
// meanwhile.
void expectMemory(std::size_t bytes);
} // namespace zr
