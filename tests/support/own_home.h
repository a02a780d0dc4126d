// A home of this test program's own, so that no test touches a person's settings. It goes when the program
// ends well.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

class OwnHome
{
public:
    OwnHome()
    {
        char name[] = "/tmp/zorv-test-XXXXXX";
        folder = mkdtemp(name);
        for (const char* variable : {"XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_STATE_HOME", "XDG_CACHE_HOME",
                                     "XDG_CONFIG_DIRS", "HOME"})
            setenv(variable, (folder + "/" + variable).c_str(), 1);
    }
    ~OwnHome()
    {
        std::error_code ignored;
        std::filesystem::remove_all(folder, ignored);
    }
    std::string write(const std::string& name, const std::string& text) const
    {
        const std::filesystem::path path = folder + "/" + name;
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path) << text;
        return path;
    }

    std::string read(const std::string& name) const
    {
        std::ifstream file(folder + "/" + name);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    std::string folder;
};

inline OwnHome ownHome;
