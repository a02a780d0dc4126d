#include "settings/configuration_file.h"

#include <algorithm>

#include "pal/FileSystem.h"
#include "runtime/utf8.h"
#include "settings/value_text.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{

constexpr std::size_t longestLine = 1000000;

bool isSpace(wchar_t c)
{
    return std::iswspace(static_cast<wint_t>(c)) != 0;
}

bool isQuoted(const ZrString& text)
{
    return text.size() > 1 && text.front() == text.back() && (text.front() == L'"' || text.front() == L'\'');
}

// What would be lost when the line is trimmed, or its quotes taken off.
bool needsQuotes(const ZrString& text)
{
    return !text.empty() && (isSpace(text.front()) || isSpace(text.back()) || isQuoted(text));
}

// A line end would begin a value of its own, or a key.
ZrString inOneLine(const ZrString& text)
{
    std::wstring line(text.c_str(), text.size());
    std::ranges::replace_if(
        line, [](wchar_t c) { return c == L'\n' || c == L'\r'; }, L' ');
    return line.c_str();
}

ZrString lineOf(const ConfigurationValue& value)
{
    const ZrString text = inOneLine(textOfValue(value.data));
    if (value.isComment())
        return text + L"\n";
    const bool isNumber = std::holds_alternative<double>(value.data);
    return value.name + L"=" + (!isNumber && needsQuotes(text) ? L"\"" + text + L"\"" : text) + L"\n";
}

void write(const ConfigurationKey& key, const ZrString& path, ZrString& text)
{
    const bool hasHeader = !path.empty() && (!key.values().empty() || key.keys().empty());
    if (hasHeader)
        text += (text.empty() ? L"[" : L"\n[") + path + L"]\n";
    for (const ConfigurationValue& value : key.values())
        text += lineOf(value);
    for (const auto& below : key.keys())
        write(*below, path.empty() ? below->name() : path + L"/" + below->name(), text);
}

ZrString withoutQuotes(const ZrString& text)
{
    return isQuoted(text) ? text.substr(1, text.size() - 2) : text;
}

// "a / b//c" is "a/b/c".
ZrString cleanPath(const ZrString& path)
{
    ZrString clean;
    for (std::size_t start = 0; start < path.size();) {
        const auto end = std::min(path.find(L'/', start), path.size());
        const ZrString name = path.substr(start, end - start).trim();
        if (!name.empty())
            clean += (clean.empty() ? L"" : L"/") + name;
        start = end + 1;
    }
    return clean;
}

class Reader
{
public:
    explicit Reader(ConfigurationKey& root) : m_root(root), m_key(&root) {}

    void line(const ZrString& line)
    {
        if (line.empty())
            return;
        if (line.front() == L'[')
            return header(line.substr(1, std::min(line.find(L']'), line.size()) - 1));
        const auto equals = line.find(L'=');
        if (equals == ZrString::npos)
            return m_key->see(ZrString::format(L"[%d", ++m_comments), line);
        const ZrString text = withoutQuotes(line.substr(equals + 1).trim());
        m_key->see(line.substr(0, equals).trim(), text.empty() ? ConfigurationData() : text);
    }

private:
    void header(const ZrString& path)
    {
        const ZrString clean = cleanPath(path);
        if (clean.empty())
            return;
        m_key = &m_root.make(clean);
        m_key->see(nullptr, {});
    }

    ConfigurationKey& m_root;
    ConfigurationKey* m_key;
    int m_comments = 0;
};

} // namespace

ZrString textOfConfiguration(const ConfigurationKey& root)
{
    ZrString text;
    write(root, L"", text);
    return text;
}

bool readConfiguration(const ZrString& text, ConfigurationKey& root)
{
    root.beginReading();
    Reader reader(root);
    for (std::size_t start = 0; start < text.size() && text[start];) {
        const auto end = std::min(text.find(L'\n', start), text.size());
        if (end - start > longestLine)
            return false;
        reader.line(text.substr(start, end - start).trim());
        start = end + 1;
    }
    root.endReading();
    return true;
}

bool readConfigurationFile(const ZrString& path, ConfigurationKey& root)
{
    std::string bytes;
    return zr::readFile(path, bytes) && readConfiguration(zr::fromUtf8(bytes).c_str(), root);
}

bool writeConfigurationFile(const ZrString& path, const ConfigurationKey& root)
{
    return zr::replaceFile(path, zr::toUtf8(textOfConfiguration(root)));
}

bool backUpConfigurationFile(const ZrString& path)
{
    const auto dot = path.rfind(L'.');
    const bool hasExtension = dot != ZrString::npos && path.find(L'/', dot) == ZrString::npos;
    const ZrString backup = (hasExtension ? path.substr(0, dot) : path) + L".bak";
    if (backup.equalsNoCase(path))
        return false;
    return !FileSystem::exists(path) || FileSystem::copy_file(path, backup, true);
}
