/*
 * Turns registry export text into keys and values of the machine's settings tree. The list of
 * files comes first, and the tree's constructor then reads them one by one in that order, because
 * a value read later replaces an earlier one of the same folded name. Within a file a line in
 * brackets picks the key, and the lines after it store their values there until the next such
 * line.
 */
#include "pal/settings/machine_text.h"

#include "pal/system/places.h"
#include "runtime/install.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace zr
{
namespace
{
constexpr std::wstring_view MachineRootName = L"HKEY_LOCAL_MACHINE\\";

std::string withoutBlanks(const std::string& text)
{
    const std::size_t first = text.find_first_not_of(" \t\r");
    return first == text.npos ? "" : text.substr(first, text.find_last_not_of(" \t\r") + 1 - first);
}

// A backslash at the end joins the next line.
bool readLine(std::istream& file, std::string& line)
{
    if (!std::getline(file, line))
        return false;
    line = withoutBlanks(line);
    for (std::string more; !line.empty() && line.back() == '\\' && std::getline(file, more);)
        line.replace(line.size() - 1, 1, withoutBlanks(more));
    return true;
}

// Quotes inside may stand bare, so callers say where the last one is.
std::wstring unescaped(std::string_view escaped)
{
    std::string text;
    for (std::size_t i = 0; i < escaped.size(); ++i) {
        // Steps over a backslash and takes what follows as it is. One at the very end has nothing
        // after it and stays.
        i += escaped[i] == '\\' && i + 1 < escaped.size();
        text += escaped[i];
    }
    return std::wstring(fromUtf8(text));
}

std::string hexBytes(const std::string& text)
{
    std::string bytes;
    std::istringstream pairs(text);
    for (std::string pair; std::getline(pairs, pair, ',');)
        bytes += static_cast<char>(std::strtoul(pair.c_str(), nullptr, 16));
    return bytes;
}

// "text", dword:…, hex:… or hex(kind):…
bool parseValue(const std::string& text, SettingsValue& value)
{
    if (text.starts_with('"')) {
        // Without a closing quote rfind stops at the opening one, at 0; the 1 keeps end - 1 from
        // wrapping round, and the text is empty.
        const std::size_t end = std::max<std::size_t>(text.rfind('"'), 1);
        value =
            SettingsValue::ofText(value.name.c_str(), unescaped(std::string_view(text).substr(1, end - 1)));
        return true;
    }
    const std::size_t colon = text.find(':');
    if (colon == text.npos)
        return false;
    const std::string kind = text.substr(0, colon);
    const std::string rest = text.substr(colon + 1);
    if (kind == "dword") {
        value = SettingsValue::ofNumber(value.name.c_str(),
                                        static_cast<std::uint32_t>(std::strtoul(rest.c_str(), nullptr, 16)));
        return true;
    }
    // The kind in brackets is hexadecimal, so hex(2) gives type 2. An unknown kind fills value
    // too, but the false below makes readValue drop it.
    value.type = kind.starts_with("hex(") ? std::strtoul(kind.c_str() + 4, nullptr, 16) : Registry::Bytes;
    value.data = hexBytes(rest);
    return kind.starts_with("hex");
}

// "name"=value, or @=value for the key's own.
void readValue(const std::string& line, SettingsKey& key)
{
    const bool isNamed = line.starts_with('"');
    // For a name the search takes in its closing quote: in "Size"=dword:10 it stops at 5, the name
    // is the 4 characters from 1, and the value starts at 7.
    const std::size_t equals = line.find(isNamed ? "\"=" : "@=");
    if (equals == line.npos)
        return;
    SettingsValue value;
    if (isNamed)
        value.name = unescaped(std::string_view(line).substr(1, equals - 1));
    if (parseValue(line.substr(equals + 2), value))
        key.values[foldedName(value.name)] = value;
}

SettingsKey* makeKey(std::wstring_view path, SettingsKey& machine)
{
    SettingsKey* key = &machine;
    for (auto part = takePart(path); !part.empty(); part = takePart(path))
        key = &key->makeChild(part);
    return key;
}
} // namespace

std::vector<std::string> machineSettingsFiles()
{
    std::vector<std::string> files{toUtf8(installFolder()) + "/share/zorv/machine.reg"};
    std::istringstream folders(environment("XDG_CONFIG_DIRS", "/etc/xdg"));
    for (std::string folder; std::getline(folders, folder, ':');) {
        std::vector<std::string> found;
        std::error_code ignored;
        for (const auto& entry : std::filesystem::directory_iterator(folder + "/zorv", ignored)) {
            if (entry.path().extension() == ".reg")
                found.push_back(entry.path().string());
        }
        // Directories are listed in no fixed order; sorted, 10-a.reg is read before 20-b.reg on
        // every run.
        std::sort(found.begin(), found.end());
        files.insert(files.end(), found.begin(), found.end());
    }
    return files;
}

void readMachineText(const std::string& path, SettingsKey& machine)
{
    std::ifstream file(path);
    SettingsKey* key = nullptr;
    for (std::string line; readLine(file, line);) {
        if (line.starts_with('[')) {
            const std::wstring name(fromUtf8(std::string_view(line).substr(1, line.find(']') - 1)));
            // Another root sets key to null, so its values are passed over like lines before the
            // first key.
            key = name.starts_with(MachineRootName) ? makeKey(name.substr(MachineRootName.size()), machine)
                                                    : nullptr;
        } else if (key) {
            readValue(line, *key);
        }
    }
}
} // namespace zr
