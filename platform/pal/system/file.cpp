/*
 * Opens files by descriptor, asks for a lock on each, and turns the system's errors into status
 * codes. openFile() gives up what the object held, opens, locks without waiting, and only then
 * empties a file that is to be made anew. Closing the descriptor also gives up its lock, so the
 * lifetime of the object bounds both.
 */
#include "pal/FileIO.h"

#include "pal/system/descriptor.h"
#include "runtime/status.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>
#include <utility>

namespace Quenlark::Zorvexa::PAL::FileIO
{
namespace
{
int flagsFor(int mode, int creation)
{
    int flags = O_CLOEXEC | (mode == File::ReadWrite ? O_RDWR : O_RDONLY | O_NONBLOCK); // pipes let wait
    // O_EXCL makes CreateNew fail if the name exists. CreateAlways gets no O_TRUNC, because that
    // would empty the file before the lock is held.
    if (creation == File::CreateNew)
        flags |= O_CREAT | O_EXCL;
    else if (creation == File::CreateAlways)
        flags |= O_CREAT;
    return flags;
}

int statusOf(int error)
{
    switch (error) {
    case 0: return Zorv::eOk;
    case EACCES:
    case EPERM:
    case EROFS: return Zorv::eNoAccess;
    default: return Zorv::eNoFile;
    }
}
} // namespace

File::~File()
{
    close();
}

File::File(File&& other) noexcept : m_descriptor(std::exchange(other.m_descriptor, -1)) {}

File& File::operator=(File&& other) noexcept
{
    // The descriptor held so far moves to the other object, whose destructor closes it.
    std::swap(m_descriptor, other.m_descriptor);
    return *this;
}

int File::openFile(const wchar_t* path, int, int mode, int share, int creation)
{
    close();
    const int descriptor = open(zr::toUtf8(path).c_str(), flagsFor(mode, creation), 0666);
    if (descriptor < 0)
        return statusOf(errno);
    m_descriptor = descriptor;
    // Readers share it among each other, a writer has it alone. Where locks don't exist nobody holds one.
    const int lock = mode == ReadWrite || share == Alone ? LOCK_EX : LOCK_SH;
    if (flock(descriptor, lock | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
        close();
        return Zorv::eFileLocked;
    }
    // Only with the lock in hand: otherwise the contents would vanish under somebody who still
    // reads them.
    if (creation == CreateAlways && ftruncate(descriptor, 0) != 0) {
        close();
        return Zorv::eWriteFailed;
    }
    return Zorv::eOk;
}

void File::close()
{
    // The member is -1 before the call, so a repeated close() can't hit a number that the system
    // has given to another file.
    if (m_descriptor >= 0)
        ::close(std::exchange(m_descriptor, -1));
}

long long File::read(void* buffer, std::size_t size)
{
    return zr::readFully(m_descriptor, buffer, size);
}

bool File::write(const void* bytes, std::size_t size)
{
    return zr::writeAll(m_descriptor, {static_cast<const char*>(bytes), size});
}

long long File::seek(long long distance, Origin from)
{
    const int origin = from == Origin::Begin ? SEEK_SET : from == Origin::Current ? SEEK_CUR : SEEK_END;
    return lseek(m_descriptor, distance, origin);
}

long long File::size() const
{
    struct stat status;
    return fstat(m_descriptor, &status) == 0 ? status.st_size : -1;
}

bool File::setSize(unsigned long long size)
{
    return ftruncate(m_descriptor, static_cast<off_t>(size)) == 0;
}

// Raises the limit of open files but doesn't lower it. With a limit of 1024 that may grow to 1500,
// asking for 2048 sets and returns 1500; asking for 512 leaves 1024 and returns 512.
int setmaxstdio(int count)
{
    rlimit limit;
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0)
        return -1;
    const rlim_t wanted = std::min<rlim_t>(static_cast<rlim_t>(count), limit.rlim_max);
    if (wanted > limit.rlim_cur) {
        limit.rlim_cur = wanted;
        setrlimit(RLIMIT_NOFILE, &limit);
    }
    return static_cast<int>(std::min<rlim_t>(limit.rlim_cur, static_cast<rlim_t>(count)));
}
} // namespace Quenlark::Zorvexa::PAL::FileIO
