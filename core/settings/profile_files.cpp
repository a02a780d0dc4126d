/*
 * Finds which profile an exported registry file holds. ExtractProfileName goes through the lines
 * as UTF-8, looks only at headers that start with "[" and has ValidZORVRegistryPath check each of
 * them; the first header that names a profile ends the search.
 */
#include "settings/profile_files.h"

#include <sstream>

#include "pal/FileSystem.h"
#include "runtime/utf8.h"
#include "settings/product_texts.h"

bool ValidZORVRegistryPath(const ZrString& line, const ZrString& prefix)
{
    constexpr auto none = ZrString::npos;
    return line.find(prefix) != none && line.find(L"]") != none &&
           (line.find(L"Profiles") != none || line.find(L"FixedProfile") != none);
}

bool ExtractProfileName(const wchar_t* file, ZrString& name)
{
    const ZrString prefix = ZrString::format(L"HKEY_CURRENT_USER\\Software\\%ls\\%.*s\\", getCompanyName(),
                                             kLongestProductName, thisProduct());
    std::string bytes;
    if (!zr::readFile(file, bytes))
        return false;
    std::istringstream lines(bytes);
    for (std::string text; std::getline(lines, text);) {
        if (!text.starts_with("["))
            continue;
        ZrString line = zr::fromUtf8(text);
        line.replaceAll(L"/", L"\\");
        // One header that doesn't fit rejects the file, even if a profile of ours would follow.
        if (!ValidZORVRegistryPath(line, prefix))
            return false;
        const auto profiles = line.find(L"Profiles");
        if (profiles == ZrString::npos)
            continue; // what all profiles share
        const auto start = line.find(L'\\', profiles);
        // The name is appended, so callers should pass an empty string. A header ending in
        // \Profiles\Work\General] gives "Work": the part up to the next backslash or bracket.
        if (start != ZrString::npos)
            name += line.substr(start + 1, line.find_first_of(L"\\]", start + 1) - start - 1);
        return true;
    }
    return false;
}
