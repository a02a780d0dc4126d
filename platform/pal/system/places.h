// The user's folders as the desktop's conventions name them, in bytes of the file system.
#pragma once

#include <string>

namespace zr
{
std::string environment(const char* name, const std::string& otherwise = {});
std::string homeFolder();

// "XDG_CONFIG_HOME" and its like with "/zorv"; made when missing, for the user alone.
std::string userFolder(const char* variable, const char* otherwiseBelowHome);
std::string userSettingsFolder();
std::string temporaryFolder();
bool ownsTemporaryFiles(); // no other program of this user ran when this one began: what lies there was left
bool makeFolder(const std::string& path);
} // namespace zr
