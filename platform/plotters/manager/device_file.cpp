/*
 * Reads and writes device files as a map from full names to text, sorted by name. Numbers are kept
 * as text too and are turned back when somebody asks for them, with allowance for how people write
 * them. Papers are stored on top of this as numbered groups of names, counted from 0, and
 * readPapers and writePapers have to agree on that numbering.
 */
#include "plotters/manager/device_file.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <filesystem>
#include <utility>

#include "pal/FileSystem.h"
#include "plotters/config/media.h"
#include "runtime/encoded_text.h"
#include "runtime/trimmed.h"
#include "runtime/utf8.h"

namespace
{

constexpr std::string_view heading = "# Plot device\n";

std::wstring decoded(std::string_view text)
{
    return std::wstring(zr::fromUtf8(text).c_str());
}

// People write 914,4 and 1 200, and 1,200 as well.
std::string withPoint(std::string number)
{
    // In "1,200" the last comma and what follows are 4 characters, so it separates thousands and
    // the number is 1200. In "914,4" they are 2, which makes it 914.4. A point elsewhere, as in
    // "1,200.5", also marks commas as separators.
    constexpr std::size_t groupOfDigits = 4; // with its comma
    std::erase(number, ' ');
    const std::size_t comma = number.rfind(',');
    if (comma == number.npos)
        return number;
    if (number.find('.') != number.npos || number.size() - comma == groupOfDigits)
        std::erase(number, ',');
    else
        number[comma] = '.';
    return number;
}

} // namespace

std::optional<DeviceFile> DeviceFile::read(const std::wstring& path)
{
    std::string bytes;
    if (!zr::readFile(path.c_str(), bytes))
        return {};
    bytes = zr::withoutEncodingMark(std::move(bytes));
    DeviceFile file;
    // A view into the bytes, which therefore must not change while lines are taken from it.
    std::string_view rest = bytes;
    while (!rest.empty()) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        // The last line may have no line break behind it, so the step is held to what is left.
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        // Splits at the first "=", so a value may contain others. Lines that don't start with a
        // backslash, such as the heading, are passed over, and of two lines with the same name the
        // later one counts.
        const auto middle = line.find('=');
        if (line.starts_with('\\') && middle != line.npos)
            file.m_values[decoded(zr::trimmed(line.substr(0, middle)))] =
                decoded(zr::trimmed(line.substr(middle + 1)));
    }
    // Who writes one by hand may leave the heading out. Files of other programs have no such lines.
    return file.m_values.empty() && !bytes.starts_with(heading) ? std::nullopt : std::optional(file);
}

bool DeviceFile::write(const std::wstring& path) const
{
    std::string bytes(heading);
    for (const auto& [name, value] : m_values) {
        std::string line = zr::toUtf8(name) + " = " + zr::toUtf8(value);
        // A line break within a value would cut it in two when read, and the rest could pass for a
        // line of its own. Blanks take its place.
        std::replace_if(
            line.begin(), line.end(), [](char c) { return c == '\n' || c == '\r'; }, ' ');
        bytes += line + '\n';
    }
    // The user's own folder comes with his first device.
    std::error_code isThere;
    // A failure here isn't reported by itself: the result is that of writing the file.
    std::filesystem::create_directories(std::filesystem::path(zr::toUtf8(path)).parent_path(), isThere);
    return zr::replaceFile(path.c_str(), bytes);
}

const std::wstring* DeviceFile::find(const std::wstring& name) const
{
    const auto found = m_values.find(name);
    return found == m_values.end() ? nullptr : &found->second;
}

// A missing value and an empty one look the same here; find tells them apart.
std::wstring DeviceFile::text(const std::wstring& name) const
{
    const std::wstring* const value = find(name);
    return value ? *value : std::wstring();
}

double DeviceFile::number(const std::wstring& name, double otherwise) const
{
    const std::string digits = withPoint(zr::toUtf8(text(name)));
    double value = 0;
    // Reads as far as the number goes, so "600 dpi" gives 600. An empty text or one out of range
    // gives the other value, and so do "inf" and "nan", which the parser itself would accept.
    const auto end = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return end.ec == std::errc() && std::isfinite(value) ? value : otherwise;
}

void DeviceFile::set(const std::wstring& name, double value)
{
    char digits[40];
    // Writes the shortest digits that read back as the same value, with a point whatever the
    // locale; 40 characters are more than a double needs.
    const auto end = std::to_chars(digits, digits + sizeof digits, value).ptr;
    m_values[name] = std::wstring(digits, end);
}

std::map<std::wstring, std::wstring> DeviceFile::below(const std::wstring& folder) const
{
    std::map<std::wstring, std::wstring> found;
    // Names are sorted, so those with this beginning stand together, and the walk can stop at the
    // first one without it.
    for (auto at = m_values.lower_bound(folder); at != m_values.end() && at->first.starts_with(folder); ++at)
        found[at->first.substr(folder.size())] = at->second;
    return found;
}

void readPapers(const std::wstring& path, MR_Media_Capabilities& media)
{
    const auto file = DeviceFile::read(path);
    for (int number = 0; file; ++number) {
        const std::wstring paper = L"\\papers\\" + std::to_wstring(number) + L"\\";
        const std::wstring name = file->text(paper + L"name");
        // The first number without a name ends the list, so a gap hides whatever comes after it.
        if (name.empty())
            return;
        const auto value = [&](const wchar_t* field, float otherwise = 0) {
            return static_cast<float>(file->number(paper + field, otherwise));
        };
        const auto group =
            static_cast<MR_Media_Group::Enum>(file->number(paper + L"group", MR_Media_Group::Millimetres));
        const MR_Float_XY size{value(L"width"), value(L"height")};
        const std::wstring shown = file->text(paper + L"shown");
        // A paper without a positive size is left out, but counting goes on. Without bounds of its
        // own, a paper is printable over its whole size.
        if (size.x > 0 && size.y > 0)
            media.add({name,
                       shown.empty() ? name : shown,
                       group,
                       size,
                       {value(L"left"), value(L"right", size.x), value(L"low"), value(L"high", size.y)},
                       MR_Media_Size::UserDefined});
    }
}

bool writePapers(const std::wstring& path, const MR_Media_Capabilities& media)
{
    DeviceFile file;
    int number = 0;
    for (const auto& size : media.sizes) {
        const auto description = media.get_media_description(size->description);
        if (size->kind != MR_Media_Size::UserDefined || !description)
            continue;
        // The number rises only for papers that are written: if the second of three is a standard
        // one, the others become 0 and 1, without the gap at which readPapers would stop.
        const std::wstring paper = L"\\papers\\" + std::to_wstring(number++) + L"\\";
        file.set(paper + L"name", size->canonical);
        file.set(paper + L"shown", size->local);
        file.set(paper + L"group", size->group);
        file.set(paper + L"width", description->size.x);
        file.set(paper + L"height", description->size.y);
        file.set(paper + L"left", description->printable.xmin);
        file.set(paper + L"right", description->printable.xmax);
        file.set(paper + L"low", description->printable.ymin);
        file.set(paper + L"high", description->printable.ymax);
    }
    return file.write(path);
}
