#include "pal/system/places.h"

#include <cerrno>
#include <cstdlib>
#include <pwd.h>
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

// Not the system's: automatic saves lie here and have to outlive a logout, and nobody else can put a file
// under a name that we are about to use.
std::string temporaryFolder()
{
    const std::string folder = userFolder("XDG_STATE_HOME", "/.local/state") + "/tmp";
    makeFolder(folder);
    return folder;
}
} // namespace zr
