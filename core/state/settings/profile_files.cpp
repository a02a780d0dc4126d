#include "settings/profile_files.h"

#include <algorithm>
#include <charconv>
#include <cwchar>
#include <sstream>
#include <string_view>
#include <utility>

#include "application/path_variables.h"
#include "pal/FileSystem.h"
#include "pal/Settings.h"
#include "runtime/utf8.h"
#include "settings/preference_table.h"
#include "settings/product_texts.h"

namespace Settings = Quenlark::Zorvexa::PAL::Settings;

static ZrString ownPrefix()
{
    return ZrString::format(L"HKEY_CURRENT_USER\\Software\\%ls\\%.*s\\", getCompanyName(),
                            kLongestProductName, thisProduct());
}

bool ValidZORVRegistryPath(const ZrString& line, const ZrString& prefix)
{
    constexpr auto none = ZrString::npos;
    return line.find(prefix) != none && line.find(L"]") != none &&
           (line.find(L"Profiles") != none || line.find(L"FixedProfile") != none);
}

bool ExtractProfileName(const wchar_t* file, ZrString& name)
{
    const ZrString prefix = ownPrefix();
    std::string bytes;
    if (!zr::readFile(file, bytes))
        return false;
    std::istringstream lines(bytes);
    for (std::string text; std::getline(lines, text);) {
        if (!text.starts_with("["))
            continue;
        ZrString line = zr::fromUtf8(text);
        line.replaceAll(L"/", L"\\");
        if (!ValidZORVRegistryPath(line, prefix))
            return false;
        const auto profiles = line.find(L"Profiles");
        if (profiles == ZrString::npos)
            continue; // what all profiles share
        const auto start = line.find(L'\\', profiles);
        if (start != ZrString::npos)
            name += line.substr(start + 1, line.find_first_of(L"\\]", start + 1) - start - 1);
        return true;
    }
    return false;
}

ZrString keyInProfileFiles(const ZrString& path)
{
    return L"HKEY_CURRENT_USER\\" + Settings::Roots::roamingRootName() + L"\\" + path;
}

bool isTextSetting(const Settings::Container& key, const ZrString& value)
{
    return key.getUInt32(value, 0) != key.getUInt32(value, 1); // the answers for what is no number
}

// Writing

namespace
{
constexpr std::string_view firstLine = "REGEDIT4";

ZrString quoted(ZrString text)
{
    text.replaceAll(L"\\", L"\\\\");
    text.replaceAll(L"\"", L"\\\"");
    text.replaceAll(L"\n", L"\\n");
    return L"\"" + text + L"\"";
}

ZrString withVariables(ZrString text)
{
    SubstitutePathVariables(text);
    return text;
}

void writeKey(const Settings::Container& key, const ZrString& name, ZrString& lines)
{
    lines += L"\n[" + name + L"]\n";
    key.enumerateValues([&](const ZrString& value) {
        lines += quoted(value) + L"=";
        lines += isTextSetting(key, value) ? quoted(withVariables(key.getString(value, L"")))
                                           : ZrString::format(L"dword:%08X", key.getUInt32(value, 0));
        lines += L"\n";
        return true;
    });
    key.enumerate([&](const Settings::Container& child) {
        writeKey(child, name + L"\\" + child.name(), lines);
        return true;
    });
}
} // namespace

bool writeProfileFile(const wchar_t* file, const ZrString& path)
{
    ZrString lines;
    for (const ZrString& each : {path, ZrString(L"FixedProfile")}) // what all profiles share comes along
        if (const Settings::Container key = Settings::read().roaming(each); key.good())
            writeKey(key, keyInProfileFiles(each), lines);
    return zr::replaceFile(file, std::string(firstLine) + "\n" + zr::toUtf8(lines));
}

// Reading

namespace
{
bool isPathPreference(const ZrString& name)
{
    return std::ranges::any_of(regtbl(), [&](const RegTblStruct& row) {
        return row.flags & PreferenceFlag::Path && name == row.key;
    });
}

class ProfileReader
{
public:
    ProfileReader(const ZrString& path, bool keepsPaths) : m_path(path), m_keepsPaths(keepsPaths) {}

    bool read(const std::string& bytes)
    {
        std::istringstream lines(bytes);
        for (std::string text; std::getline(lines, text);) {
            if (text.ends_with('\r'))
                text.pop_back();
            if (!m_hasBegun && text != firstLine)
                return false;
            if (text.starts_with('_'))
                break; // what follows is no setting
            if (std::exchange(m_hasBegun, true) && !readLine(zr::fromUtf8(text)))
                return false;
        }
        return true;
    }

private:
    bool readLine(const ZrString& line)
    {
        m_line = line;
        m_at = 0;
        switch (line.empty() ? L'\0' : line[0]) {
        case L'[': return readHeader();
        case L'@': ++m_at; return readValue({});
        case L'"': {
            ZrString name;
            return takeQuoted(name) && readValue(name);
        }
        default: return true;
        }
    }

    // What all profiles share isn't taken over.
    bool readHeader()
    {
        m_line.replaceAll(L"/", L"\\");
        if (!ValidZORVRegistryPath(m_line, ownPrefix()))
            return false;
        m_key = {};
        constexpr std::wstring_view parent = L"\\Profiles\\";
        const std::size_t profiles = m_line.find(parent.data());
        if (profiles == ZrString::npos)
            return true;
        const std::size_t end = m_line.rfind(L']');
        const std::size_t section = std::min(m_line.find(L'\\', profiles + parent.size()), end);
        m_key = Settings::write().roaming(m_path + m_line.substr(section, end - section));
        return true;
    }

    bool take(const wchar_t* text)
    {
        const std::size_t size = std::wcslen(text);
        const bool isThere = m_line.substr(m_at, size) == text;
        m_at += isThere ? size : 0;
        return isThere;
    }

    bool takeQuoted(ZrString& text)
    {
        for (++m_at; m_at < m_line.size() && m_line[m_at] != L'"'; ++m_at) {
            const bool isEscaped = m_line[m_at] == L'\\' && m_at + 1 < m_line.size();
            m_at += isEscaped;
            text += isEscaped && m_line[m_at] == L'n' ? L'\n' : m_line[m_at];
        }
        return take(L"\"");
    }

    bool readValue(const ZrString& name)
    {
        if (!take(L"="))
            return false;
        if (m_at < m_line.size() && m_line[m_at] == L'"')
            return readText(name);
        if (!take(L"dword:"))
            return true; // a kind that these settings don't have
        const std::string digits = zr::toUtf8(m_line.substr(m_at, 8));
        unsigned number = 0;
        const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number, 16);
        if (digits.size() < 8 || end != digits.data() + digits.size() || error != std::errc())
            return false;
        return !m_key.good() || m_key.setUInt32(name, number);
    }

    bool readText(const ZrString& name)
    {
        ZrString text;
        if (!takeQuoted(text))
            return false;
        if (!m_key.good() || (!m_keepsPaths && isPathPreference(name)))
            return true;
        ExpandPathVariables(text);
        return m_key.setString(name, text, true);
    }

    const ZrString m_path;
    const bool m_keepsPaths;
    bool m_hasBegun = false;
    ZrString m_line;
    std::size_t m_at = 0; // what is read next
    Settings::Container m_key;
};
} // namespace

Zorv::ErrorStatus readProfileFile(const wchar_t* file, const ZrString& path, bool keepsPaths)
{
    std::string bytes;
    if (!zr::readFile(file, bytes))
        return Zorv::eCannotOpenFile;
    return ProfileReader(path, keepsPaths).read(bytes) ? Zorv::eOk : Zorv::eUnreadable;
}
