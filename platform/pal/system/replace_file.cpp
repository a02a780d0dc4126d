#include "pal/FileSystem.h"
#include "pal/system/descriptor.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace zr
{
namespace
{
constexpr std::size_t BufferSize = 65536;
constexpr uid_t keepsOwner = -1;

// What belongs to the old file more than to its bytes.
void takeOverStanding(int file, const std::string& name, const std::string& target)
{
    struct stat old;
    if (stat(target.c_str(), &old) != 0)
        return;
    // Somebody else's file becomes ours, as with any editor, but stays that of the group who works on it.
    if (fchown(file, old.st_uid, old.st_gid) != 0 && fchown(file, keepsOwner, old.st_gid) != 0)
        errno = 0;
    fchmod(file, old.st_mode & 07777);
    setLabels(fromUtf8(name), labelsOf(fromUtf8(target)));
}

// Who marked a file as one to be read only wants to keep it, though its folder would let it go.
bool isKept(const std::string& target)
{
    return access(target.c_str(), F_OK) == 0 && access(target.c_str(), W_OK) != 0;
}

// Without the sync of the folder a power cut could bring back the old name.
bool renameForGood(const std::string& name, const std::string& target)
{
    if (rename(name.c_str(), target.c_str()) != 0)
        return false;
    const std::string folder = target.substr(0, target.rfind('/') + 1);
    const int file = open(folder.empty() ? "." : folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (file >= 0) {
        fsync(file);
        close(file);
    }
    return true;
}

// The new file beside the old one. It takes the old one's place only when it is whole.
class Replacement
{
public:
    explicit Replacement(const std::string& target) : m_target(target)
    {
        if (isKept(target))
            return;
        m_name = toUtf8(Quenlark::Zorvexa::PAL::FileSystem::unique_path(fromUtf8(target + ".new-%%%%%%%%")));
        m_file = open(m_name.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
        if (m_file >= 0)
            takeOverStanding(m_file, m_name, target);
    }

    ~Replacement()
    {
        if (m_file < 0)
            return;
        close(m_file);
        if (!m_isDone)
            unlink(m_name.c_str());
    }
    Replacement(const Replacement&) = delete;
    Replacement& operator=(const Replacement&) = delete;

    bool isOpen() const { return m_file >= 0; }

    bool add(std::string_view bytes)
    {
        m_buffer += bytes;
        return m_buffer.size() < BufferSize || writeOut();
    }

    bool takePlace()
    {
        m_isDone = writeOut() && fsync(m_file) == 0 && renameForGood(m_name, m_target);
        return m_isDone;
    }

private:
    bool writeOut()
    {
        const bool isWritten = writeAll(m_file, m_buffer);
        m_buffer.clear();
        return isWritten;
    }

    std::string m_target;
    std::string m_name;
    std::string m_buffer;
    int m_file = -1;
    bool m_isDone = false;
};
} // namespace

void takeRightsOf(const wchar_t* original, const wchar_t* copy)
{
    struct stat status;
    const bool isThere = stat(toUtf8(original).c_str(), &status) == 0;
    chmod(toUtf8(copy).c_str(), isThere ? status.st_mode & 0777 : S_IRUSR | S_IWUSR);
}

PrivateFiles::PrivateFiles() : m_before(umask(S_IRWXG | S_IRWXO)) {}
PrivateFiles::~PrivateFiles()
{
    umask(m_before);
}

bool replaceFile(const wchar_t* path, const FileWriter& writer)
{
    if (!path || !*path)
        return false;
    // A link stays a link: the file that it names is replaced.
    Replacement replacement(toUtf8(Quenlark::Zorvexa::PAL::FileSystem::getRealPath(path)));
    return replacement.isOpen() && writer([&](std::string_view bytes) { return replacement.add(bytes); }) &&
           replacement.takePlace();
}

bool replaceFile(const wchar_t* path, std::string_view bytes)
{
    return replaceFile(path, [=](const auto& write) { return write(bytes); });
}

bool putInPlace(const wchar_t* file, const wchar_t* target)
{
    const std::string name = toUtf8(file);
    const std::string realTarget = toUtf8(Quenlark::Zorvexa::PAL::FileSystem::getRealPath(target));
    const int descriptor = isKept(realTarget) ? -1 : open(name.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0)
        return false;
    takeOverStanding(descriptor, name, realTarget);
    const bool isOnDisk = fsync(descriptor) == 0;
    close(descriptor);
    return isOnDisk && renameForGood(name, realTarget);
}

bool readFile(const wchar_t* path, std::string& bytes)
{
    const int file = open(toUtf8(path).c_str(), O_RDONLY | O_CLOEXEC | O_NONBLOCK);
    if (file < 0)
        return false;
    struct stat status {
    };
    if (fstat(file, &status) != 0 || !S_ISREG(status.st_mode)) { // pipes and devices may never end
        close(file);
        return false;
    }
    std::size_t done = 0;
    long long count = 0;
    do {
        bytes.resize(std::max(static_cast<std::size_t>(status.st_size) + 1, done + BufferSize));
        count = readFully(file, bytes.data() + done, bytes.size() - done);
        done += static_cast<std::size_t>(std::max(count, 0LL));
    } while (count > 0 && done == bytes.size());
    bytes.resize(done);
    close(file);
    return count >= 0;
}
} // namespace zr
