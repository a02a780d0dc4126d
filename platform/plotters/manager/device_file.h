// Text files in which devices and the papers that users made are kept: one line "\path\name = value" each.
#pragma once

#include <map>
#include <optional>
#include <string>

class MR_Media_Capabilities;

class DeviceFile
{
public:
    static std::optional<DeviceFile> read(const std::wstring& path); // none: it can't be read, or isn't one
    bool write(const std::wstring& path) const;

    const std::wstring* find(const std::wstring& name) const; // null: it isn't there
    std::wstring text(const std::wstring& name) const;
    double number(const std::wstring& name, double otherwise) const;
    void set(const std::wstring& name, const std::wstring& value) { m_values[name] = value; }
    void set(const std::wstring& name, double value);
    // Names below that folder of names, without it.
    std::map<std::wstring, std::wstring> below(const std::wstring& folder) const;

private:
    std::map<std::wstring, std::wstring> m_values;
};

// Papers that users made.
void readPapers(const std::wstring& path, MR_Media_Capabilities& media);
bool writePapers(const std::wstring& path, const MR_Media_Capabilities& media);
