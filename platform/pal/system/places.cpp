#include "pal/system/places.h"

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <mutex>
#include <pwd.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace zr
{
std::string environment(const char* name, const std::string& otherwise)
{
    const char* value = std::getenv(name);
    return value && *value ? value : otherwise;
}

std::string homeFolder()
{
    const std::string home = environment("HOME");
    if (!home.empty())
        return home;
    const passwd* user = getpwuid(getuid());
    return user ? user->pw_dir : "/";
}

bool makeFolder(const std::string& path)
{
    struct stat status;
    if (stat(path.c_str(), &status) == 0)
        return S_ISDIR(status.st_mode);
    const std::size_t slash = path.rfind('/');
    if (slash != path.npos && slash > 0 && !makeFolder(path.substr(0, slash)))
        return false;
    return mkdir(path.c_str(), S_IRWXU) == 0 || errno == EEXIST;
}

std::string userFolder(const char* variable, const char* otherwiseBelowHome)
{
    std::string folder = environment(variable);
    if (!folder.starts_with('/')) // relative ones are to be ignored
        folder = homeFolder() + otherwiseBelowHome;
    folder += "/zorv";
    makeFolder(folder);
    return folder;
}

std::string userSettingsFolder()
{
    return userFolder("XDG_CONFIG_HOME", "/.config");
}

namespace
{
// A drawing that was being worked on may lie here, so what a crash left is kept for a day.
constexpr std::chrono::hours KeptAfterCrash{24};

bool isOnlyProgram = false;

// Every running program holds the folder's lock together with the others. Who can have it alone is the first
// one, so nobody needs what lies there.
void removeLeftovers(const std::string& folder)
{
    const int lock = open((folder + "/.running").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR);
    if (lock < 0)
        return;
    if (flock(lock, LOCK_EX | LOCK_NB) == 0) {
        isOnlyProgram = true;
        const auto now = std::filesystem::file_time_type::clock::now();
        std::error_code ignored;
        for (const auto& entry : std::filesystem::directory_iterator(folder, ignored)) {
            if (entry.is_regular_file(ignored) && entry.path().extension() != ".sv$" &&
                entry.path().filename() != ".running" &&
                entry.last_write_time(ignored) < now - KeptAfterCrash)
                std::filesystem::remove(entry.path(), ignored);
        }
    }
    flock(lock, LOCK_SH | LOCK_NB); // stays open until the program ends
}

// Somebody else may have made the expected folder first, to read or swap what is put there: then a new one.
std::string privateFolderInTmp()
{
    static const std::string folder = [] {
        const std::string wanted =
            std::filesystem::temp_directory_path() / ("zorv-" + std::to_string(getuid()));
        mkdir(wanted.c_str(), S_IRWXU);
        struct stat status;
        if (lstat(wanted.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == getuid() &&
            (status.st_mode & (S_IRWXG | S_IRWXO)) == 0)
            return wanted;
        std::string fresh = wanted + "-XXXXXX";
        return mkdtemp(fresh.data()) ? fresh : wanted;
    }();
    return folder;
}
} // namespace

// Not the system's: automatic saves lie here and have to outlive a logout, and nobody else can put a file
// under a name that we are about to use.
// Only a home that can't be written leaves the system's, with a folder that is the user's alone.
std::string temporaryFolder()
{
    std::string folder = userFolder("XDG_STATE_HOME", "/.local/state") + "/tmp";
    static std::once_flag first;
    if (!makeFolder(folder) || access(folder.c_str(), W_OK) != 0)
        folder = privateFolderInTmp();
    std::call_once(first, removeLeftovers, folder);
    return folder;
}

bool ownsTemporaryFiles()
{
    temporaryFolder();
    return isOnlyProgram;
}
} // namespace zr
