/*
 * Holds an exclusive lock on the folder of a file from construction to destruction, so that
 * holders for files of one folder take turns.
 */
#include "pal/FileTurn.h"

#include "runtime/utf8.h"

#include <fcntl.h>
#include <filesystem>
#include <sys/file.h>
#include <unistd.h>

namespace zr
{
FileTurn::FileTurn(const wchar_t* path)
    : m_folder(
          open(std::filesystem::path(toUtf8(path)).parent_path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
{
    if (m_folder >= 0)
        flock(m_folder, LOCK_EX);
}

FileTurn::~FileTurn()
{
    if (m_folder >= 0)
        close(m_folder); // and its lock goes
}
} // namespace zr
