// A folder of one test's own: tests of several work trees may run at once.
#pragma once

#include <cstdlib>
#include <filesystem>
#include <string>

class TemporaryFolder
{
public:
    TemporaryFolder() : m_path((std::filesystem::temp_directory_path() / "zorv-test-XXXXXX").string())
    {
        m_path = mkdtemp(m_path.data());
    }
    ~TemporaryFolder()
    {
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::string& path() const { return m_path; }
    std::filesystem::path operator/(const std::string& name) const
    {
        return std::filesystem::path(m_path) / name;
    }

private:
    std::string m_path;
};
