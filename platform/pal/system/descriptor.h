// Reads and writes that go on when the system did only a part.
#pragma once

#include <string_view>

namespace zr
{
bool writeAll(int file, std::string_view bytes);
// Fewer only at the end of the file; -1 on an error.
long long readFully(int file, void* buffer, std::size_t size);
} // namespace zr
