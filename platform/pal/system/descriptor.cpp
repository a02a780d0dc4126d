/*
 * Repeats the system's calls until all bytes are moved, as one call may do a part or be
 * interrupted by a signal.
 */
#include "pal/system/descriptor.h"

#include <cerrno>
#include <unistd.h>

namespace zr
{
bool writeAll(int file, std::string_view bytes)
{
    while (!bytes.empty()) {
        const ssize_t count = write(file, bytes.data(), bytes.size());
        // After 3 of 10 bytes the view begins at the fourth; after EINTR it is unchanged and the
        // same bytes are tried again.
        if (count >= 0)
            bytes.remove_prefix(static_cast<std::size_t>(count));
        else if (errno != EINTR)
            return false;
    }
    return true;
}

long long readFully(int file, void* buffer, std::size_t size)
{
    std::size_t done = 0;
    while (done < size) {
        const ssize_t count = read(file, static_cast<char*>(buffer) + done, size - done);
        if (count == 0)
            break;
        if (count > 0)
            done += static_cast<std::size_t>(count);
        else if (errno != EINTR)
            return -1;
    }
    return static_cast<long long>(done);
}
} // namespace zr
