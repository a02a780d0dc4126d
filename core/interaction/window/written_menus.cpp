/*
 * Reads the named menu from the users' menu file line by line: a line with * switches the wanted
 * section on or off, and readItem turns the lines in it into items. A file that is missing or
 * can't be read gives an empty list.
 */
#include "window/written_menus.h"

#include <sstream>

#include "base/text_file.h"
#include "commandline/menu_strings.h"
#include "settings/product_texts.h"
#include "settings/search_path.h"

static std::wstring trimmed(const std::wstring& text)
{
    // The carriage return is among them, so files with Windows line ends work too.
    constexpr const wchar_t* blanks = L" \t\r";
    const std::size_t first = text.find_first_not_of(blanks);
    return first == std::wstring::npos ? L"" : text.substr(first, text.find_last_not_of(blanks) + 1 - first);
}

static WrittenItem readItem(const std::wstring& line)
{
    // Only the first comma divides, so a macro may contain more of them.
    const std::size_t comma = line.find(L',');
    const std::wstring does = comma == std::wstring::npos ? L"" : trimmed(line.substr(comma + 1));
    // A line without anything after the comma becomes a separator, as "--" does.
    if (line == L"--" || does.empty())
        return {};
    const ZrString text = trimmed(line.substr(0, comma));
    if (does.front() == L'>')
        return {text, {}, trimmed(does.substr(1))};
    return {text, MenuStringUtils::convertToMenuExecString(does), {}};
}

// Read each time: who writes at it sees at once what has become of it.
std::vector<WrittenItem> writtenMenu(const ZrString& name)
{
    std::vector<WrittenItem> items;
    ZrString path, text;
    if (!MainSearchPath::FindExactName(ZrString(thisProgram()) + L".menus", path, 0) ||
        !readTextFile(path, text))
        return items;
    std::wistringstream lines{std::wstring(text)};
    bool isWanted = false;
    for (std::wstring each; std::getline(lines, each);) {
        each = trimmed(each);
        // Sections of the same name add up, and lines before the first * are dropped.
        if (each.starts_with(L'*'))
            isWanted = name.equalsNoCase(trimmed(each.substr(1)).c_str());
        else if (isWanted && !each.empty())
            items.push_back(readItem(each));
    }
    return items;
}
