// Files of sheet lists: sections in square brackets, lines of key=value.
#include <algorithm>
#include <array>
#include <iterator>
#include <optional>
#include <sstream>

#include "application/CZrUiPathname.h"
#include "database/ZrDbHostApplicationServices.h"
#include "pal/FileSystem.h"
#include "plotting/ZrPlDSDData.h"
#include "runtime/encoded_text.h"
#include "runtime/file_names.h"
#include "runtime/named_files.h"
#include "runtime/QnCharFormatter.h"
#include "runtime/utf8.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

ZR_RX_QUEUED_CLASS(ZrPlDSDEntry, L"ZrPlObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrPlDSDData, L"ZrPlObject", nullptr)
ZR_RX_QUEUED_CLASS(ZrPlPrecisionEntry, L"ZrPlObject", nullptr)

namespace
{
// Sheets and precisions have their title in the section name, after one of these prefixes:
// [DWF6Sheet:Plan] is the sheet "Plan". Keep them arrays, since their length is taken with
// std::size.
constexpr wchar_t ofSheet[] = L"DWF6Sheet:", ofPrecision[] = L"Precision:", version[] = L"DWF6Version",
                  minorVersion[] = L"DWF6MinorVersion";

// The \r is what std::getline leaves of lines that end in CR LF.
ZrString trimmed(const ZrString& text)
{
    return ZrString(text).trim(L" \t\r");
}

// Lines stay text and are parted only when asked for, so those that nobody here understands, and
// their order, survive reading and writing. Keys are compared without regard to case.
struct Section {
    ZrString name;
    std::vector<ZrString> lines;

    static std::pair<ZrString, ZrString> parted(const ZrString& line)
    {
        // Parts at the first equals sign, so a value may contain more of them: "a=b=c" gives "a"
        // and "b=c". Without one the whole line is the key.
        const std::size_t at = line.find(L'=');
        if (at == ZrString::npos)
            return {trimmed(line), {}};
        const auto middle = static_cast<int>(at);
        return {trimmed(line.substr(0, middle)), trimmed(line.substr(middle + 1))};
    }
    // The first line with the key counts, and its value is decoded on the way out. A key with an
    // empty value can't be told from a missing one.
    ZrString operator[](const wchar_t* key) const // empty: it isn't there
    {
        for (const ZrString& line : lines)
            if (const auto [name, value] = parted(line); name.equalsNoCase(key))
                return QnCharFormatter::fromCIFMIF(value);
        return {};
    }
    void set(const wchar_t* key, const ZrString& value)
    {
        const ZrString now = ZrString::format(L"%s=%s", key, value);
        // Replaces the first line with this key, the one that operator[] reads, in its old place.
        // A new key goes to the end.
        const auto old = std::ranges::find_if(
            lines, [&](const ZrString& line) { return parted(line).first.equalsNoCase(key); });
        if (old == lines.end())
            lines.push_back(now);
        else
            *old = now;
    }
};
using Sections = std::vector<Section>;

// Empty text gives no sections: readDSD then finds no list, while writeDSD starts a new one from
// there.
Sections readSections(const wchar_t* path)
{
    std::string text;
    zr::readFile(path, text);
    std::istringstream file(zr::withoutEncodingMark(std::move(text)));
    Sections sections;
    for (std::string bytes; std::getline(file, bytes);) {
        const ZrString line = trimmed(zr::decodedText(bytes));
        // "[Ver]" has five characters, of which the middle three are the name. "[]" is too short
        // for a header and counts as an ordinary line. Empty lines, and those before the first
        // header, are dropped.
        if (line.length() > 2 && line[0] == L'[' && line[line.length() - 1] == L']')
            sections.push_back({line.substr(1, static_cast<int>(line.length()) - 2), {}});
        else if (!line.empty() && !sections.empty())
            sections.back().lines.push_back(line);
    }
    return sections;
}

// The reference holds only until another section is added, which may move them all, so use it at
// once. Unlike keys, names must match in case.
Section& sectionNamed(Sections& all, const ZrString& name)
{
    const auto found = std::ranges::find_if(all, [&](const Section& each) { return each.name == name; });
    return found == all.end() ? all.emplace_back(Section{name, {}}) : *found;
}

// Values

void read(const ZrString& text, ZrString& value)
{
    value = text;
}
// Only capital TRUE and 1 mean true; "true" or "yes" is false.
void read(const ZrString& text, bool& value)
{
    value = text == L"TRUE" || text == L"1";
}
// Takes the digits at the front: "300 dpi" gives 300, and text without a number gives 0.
void read(const ZrString& text, int& value)
{
    value = static_cast<int>(std::wcstol(text, nullptr, 10));
}
void read(const ZrString& text, double& value)
{
    value = std::wcstod(text, nullptr);
}
// Changes nothing, as readSheet works out the type from the Setup and Has3DDWF keys. It is an
// overload for fields of this type in the field tables.
void read(const ZrString&, ZrPlDSDEntry::SetupType&) {}

ZrString written(const ZrString& value)
{
    return value;
}
// A getter that returned a plain const wchar_t* would end up here, since a pointer converts to
// bool before it converts to ZrString.
ZrString written(bool value)
{
    return value ? L"TRUE" : L"FALSE";
}
ZrString written(int value)
{
    return ZrString::format(L"%d", value);
}
// Always seven decimals: 0.5 is written as 0.5000000.
ZrString written(double value)
{
    return ZrString::format(L"%.7f", value);
}
ZrString written(ZrPlDSDEntry::SetupType)
{
    return {};
}

// Sheets

bool isName(const ZrString& text)
{
    // The bar is among the forbidden characters because readSetup parts a name from its drawing
    // there.
    return !text.empty() &&
           std::wstring_view(text.c_str()).find_first_of(L"<>/\\\":?*|") == std::wstring_view::npos;
}

ZrString besideList(const ZrString& path, const ZrString& list)
{
    // Empty paths, those from the root and URLs stay as they are; others are taken from the folder
    // of the list, not from the working folder.
    const bool isWhole = path.empty() || path[0] == L'/' || zrdbHostApplicationServices()->isURL(path);
    return isWhole ? path : zr::fileToRead(FileSystem::concatPathToBasePath(path, zr::folderOf(list)));
}

// And back, so that a folder can be copied together with its list: also one whose lists and drawings have
// folders of their own. What shares nothing but the root with these goes another way.
ZrString fromList(const ZrString& path, const ZrString& list)
{
    const ZrString folder = zr::folderOf(list);
    if (!folder.empty() && path.starts_with(folder))
        return path.substr(folder.size());
    // Finds the topmost folder: for "/home/x/1.dwg" that is "/home/", and a list anywhere below it
    // gets a relative path. "/1.dwg" has no such folder and is kept whole.
    const std::size_t top = path.starts_with(L"/") ? path.find(L'/', 1) : path.npos;
    return top != path.npos && folder.starts_with(path.substr(0, top + 1))
               ? FileSystem::pathRelativePathTo(list, path)
               : path;
}

struct Setup {
    ZrPlDSDEntry::SetupType type = ZrPlDSDEntry::kOriginal;
    ZrString name, drawing;
};

// "Name", or "Name|Drawing" for a page setup of another drawing. Alone the bar means no name, which logs
// know.
std::optional<Setup> readSetup(const ZrString& text, bool isOfLog)
{
    // No setup named is a valid answer, kOriginal, whereas nullopt means text that can't be
    // understood. For Setup, readSheet then refuses the sheet; for LogSetup it merely goes
    // without.
    if (text.empty())
        return Setup();
    if (text == L"|")
        return isOfLog ? std::optional(Setup{ZrPlDSDEntry::kNPS, {}, {}}) : std::nullopt;
    const std::size_t bar = text.find(L'|');
    if (bar == ZrString::npos)
        return isName(text) ? std::optional(Setup{ZrPlDSDEntry::kNPS, text, {}}) : std::nullopt;
    const Setup setup{ZrPlDSDEntry::kNPSSourceDWG, text.substr(0, static_cast<int>(bar)),
                      text.substr(static_cast<int>(bar) + 1)};
    const ZrString folder = zr::folderOf(setup.drawing);
    const bool isThere = zrdbHostApplicationServices()->isURL(setup.drawing) || folder.empty() ||
                         FileSystem::is_directory(folder);
    return isName(setup.name) && !setup.drawing.empty() && isThere ? std::optional(setup) : std::nullopt;
}

std::optional<ZrPlDSDEntry> readSheet(const Section& section, const ZrString& list)
{
    ZrPlDSDEntry sheet;
// Turns each row of the field table into a block that reads its key. Rows without a key, and keys
// without a value in the section, leave what the new entry started with. The calls after the
// include come later and so win over a row with the same setter.
#define ZR_FIELD(type, getter, setter, initial, key)                                                         \
    if (*key && !section[key].empty()) {                                                                     \
        type value = initial;                                                                                \
        read(section[key], value);                                                                           \
        sheet.setter(value);                                                                                 \
    }
#include "plotting/dsd_entry_fields.inc"
#undef ZR_FIELD
    // std::size counts the closing null, hence the minus one: "DWF6Sheet:" is 10 characters in an
    // array of 11.
    constexpr int prefix = static_cast<int>(std::size(ofSheet)) - 1;
    sheet.setTitle(QnCharFormatter::fromCIFMIF(section.name.substr(prefix)));
    sheet.setLayout(section[L"Layout"]);
    sheet.setDwgName(besideList(section[L"DWG"], list));
    const ZrString original = besideList(section[L"OriginalSheetPath"], list);
    // Lists that don't name the original sheet get the drawing itself.
    sheet.setOrgSheetPath(original.empty() ? sheet.dwgName() : original);
    sheet.setHas3dDwfSetup(section[L"Has3DDWF"] == L"1");
    const std::optional<Setup> setup = readSetup(section[L"Setup"], false),
                               log = readSetup(section[L"LogSetup"], true);
    if (!isName(sheet.title()) || !isName(sheet.layout()) || sheet.dwgName().empty() || !setup)
        return {};
    // Has3DDWF overrules the type found in Setup, though the name and drawing of the setup are
    // still kept below.
    sheet.setSetupType(sheet.has3dDwfSetup() ? ZrPlDSDEntry::k3dDwf : setup->type);
    sheet.setNPS(setup->name);
    sheet.setNPSSourceDWG(besideList(setup->drawing, list));
    // kOriginal means here that LogSetup is missing or empty.
    if (log && log->type != ZrPlDSDEntry::kOriginal) {
        sheet.setUseLogNPS(true);
        sheet.setLogNPS(log->name);
        // Taken as it stands, and sectionOf writes it back likewise, whereas the drawing of Setup
        // is converted from and to the folder of the list.
        sheet.setLogNPSSourceDWG(log->drawing);
    }
    return sheet;
}

// The reverse of readSetup: "A3" alone, or "A3|1.dwg" with a drawing.
ZrString withDrawing(const ZrString& name, const ZrString& drawing)
{
    return drawing.empty() ? name : ZrString::format(L"%s|%s", name, drawing);
}

ZrString sectionName(const wchar_t* kind, const ZrString& title)
{
    // Square brackets mark headers, so a title "Plan [1]" is written, and later read back, as
    // "Plan (1)".
    return ZrString(kind) + ZrString(title).replaceAll(L"[", L"(").replaceAll(L"]", L")");
}

Section sectionOf(const ZrPlDSDEntry& sheet, const ZrString& list)
{
    Section section{sectionName(ofSheet, sheet.title()), {}};
    section.set(L"DWG", fromList(sheet.dwgName(), list));
    section.set(L"Layout", sheet.layout());
    section.set(L"Setup", withDrawing(sheet.NPS(), fromList(sheet.NPSSourceDWG(), list)));
    // A lone bar keeps "logged without a name" apart from "no log setup", which leaves no line at
    // all.
    if (sheet.useLogNPS())
        section.set(L"LogSetup", sheet.logNPS().empty()
                                     ? ZrString(L"|")
                                     : withDrawing(sheet.logNPS(), sheet.logNPSSourceDWG()));
    section.set(L"OriginalSheetPath", fromList(sheet.orgSheetPath(), list));
    section.set(L"Has Plot Port", L"0");
    section.set(L"Has3DDWF", sheet.has3dDwfSetup() ? L"1" : L"0");
// Empty texts make no line, which also passes over the setup type, whose written form is empty.
#define ZR_FIELD(type, getter, setter, initial, key)                                                         \
    if (const ZrString text = written(sheet.getter()); *key && !text.empty())                                \
        section.set(key, text);
#include "plotting/dsd_entry_fields.inc"
#undef ZR_FIELD
    return section;
}

// Precisions

std::optional<ZrPlPrecisionEntry> readPrecision(const Section& section)
{
    ZrPlPrecisionEntry entry;
    constexpr int prefix = static_cast<int>(std::size(ofPrecision)) - 1;
    entry.setTitle(QnCharFormatter::fromCIFMIF(section.name.substr(prefix)));
#define ZR_FIELD(type, getter, setter, initial, key)                                                         \
    if (*key && !section[key].empty()) {                                                                     \
        type value = initial;                                                                                \
        read(section[key], value);                                                                           \
        entry.setter(value);                                                                                 \
    }
#include "plotting/precision_fields.inc"
#undef ZR_FIELD
    // An entry refused here isn't lost: readDSD keeps its lines among the unknown ones.
    return isName(entry.title()) && entry.isValidPrecisionEntry() ? std::optional(entry) : std::nullopt;
}

Section sectionOf(const ZrPlPrecisionEntry& entry)
{
    Section section{sectionName(ofPrecision, entry.title()), {}};
// Unlike for sheets, empty values are written, too.
#define ZR_FIELD(type, getter, setter, initial, key)                                                         \
    if (*key)                                                                                                \
        section.set(key, written(entry.getter()));
#include "plotting/precision_fields.inc"
#undef ZR_FIELD
    return section;
}
} // namespace

bool ZrPlPrecisionEntry::isValidPrecisionEntry() const
{
    constexpr int coarsest = 150, finest = 40000;
    // The unit has to suit its system: Metric with "mm" passes, Metric with "inch" doesn't. Both
    // limits belong to the range, so a resolution of 150 is valid and 149 isn't.
    const auto isOneOf = [&](std::initializer_list<const wchar_t*> units) {
        return std::ranges::any_of(units,
                                   [&](const wchar_t* each) { return m.unitScale.equalsNoCase(each); });
    };
    const bool hasUnit = (m.unitType.equalsNoCase(L"Metric") && isOneOf({L"mm", L"cm", L"m"})) ||
                         (m.unitType.equalsNoCase(L"Imperial") && isOneOf({L"inch", L"foot"}));
    return !m.title.empty() && hasUnit && m.desiredPrecision <= 1 &&
           std::ranges::all_of(std::array{m.gradientResolution, m.colorResolution, m.monoResolution},
                               [](int each) { return each >= coarsest && each <= finest; });
}

bool ZrPlDSDData::isValidCurrentPrecision() const
{
    // Three names are always known; others must be the title of an entry in m.precisions, so those
    // have to be in place before this is asked.
    const ZrString& name = m.currentPrecision;
    return name.equalsNoCase(L"For Manufacturing") || name.equalsNoCase(L"For Architecture") ||
           name.equalsNoCase(L"For Civil Engineering") ||
           std::ranges::any_of(m.precisions,
                               [&](const auto& each) { return each.title().equalsNoCase(name); });
}

bool ZrPlDSDData::readDSD(const wchar_t* named)
{
    const ZrString path = zr::fileToRead(named);
    if (CZrUiPathname(path).VerifyExtension(L"bp3"))
        return readBP3(path);
    const Sections sections = readSections(path);
    // Everything is gathered here first and moved into m only at the end, so that a file refused
    // on the way leaves the present data untouched.
    Data found;
    bool isList = false;
    for (const Section& section : sections) {
        bool isKnown = section.name == minorVersion;
        if (section.name == version) {
            // A version section must say 1, but a list without such a section is accepted.
            if (section[L"Ver"] != L"1")
                return false;
            isKnown = true;
        }
        if (section.name.starts_with(ofSheet)) {
            isKnown = true;
            if (const std::optional<ZrPlDSDEntry> sheet = readSheet(section, path))
                found.sheets.push_back(*sheet);
            else
                found.leftOut.push_back(section.name.substr(std::size(ofSheet) - 1));
        }
        if (section.name.starts_with(ofPrecision))
            if (const std::optional<ZrPlPrecisionEntry> entry = readPrecision(section)) {
                isKnown = true;
                found.precisions.push_back(*entry);
            }
// Each row names a section and a key. The section counts as known even if the key has no value,
// and the field then keeps its default.
#define ZR_FIELD(type, getter, setter, initial, in, key)                                                     \
    if (section.name == in) {                                                                                \
        isKnown = true;                                                                                      \
        if (!section[key].empty())                                                                           \
            read(section[key], found.getter);                                                                \
    }
#include "plotting/dsd_data_fields.inc"
#undef ZR_FIELD
        isList |= isKnown;
        // Kept line by line with their section, so that writeDSD can put them back.
        if (!isKnown)
            for (const ZrString& line : section.lines)
                found.unknown.push_back({section.name, line});
    }
    if (!isList)
        return false;
    m = std::move(found);
    // Must follow the move, since the check looks at the precisions in m. A name that none of them
    // bears is cleared, and the list is still read.
    if (!isValidCurrentPrecision())
        m.currentPrecision = {};
    return true;
}

// The sheets and precisions that the file had before are replaced.
bool ZrPlDSDData::writeDSD(const wchar_t* path) const
{
    const ZrString list = CZrUiPathname(path).GetFullPath();
    // Starts from what the file holds now, so sections and keys that aren't set below stay in it.
    Sections sections = readSections(path);
    std::erase_if(sections, [](const Section& each) {
        return each.name.starts_with(ofSheet) || each.name.starts_with(ofPrecision);
    });
    sectionNamed(sections, version).set(L"Ver", L"1");
    sectionNamed(sections, minorVersion).set(L"MinorVer", L"1");
    for (const ZrPlDSDEntry& sheet : m.sheets)
        sections.push_back(sectionOf(sheet, list));
    for (const ZrPlPrecisionEntry& entry : m.precisions)
        if (entry.isValidPrecisionEntry())
            sections.push_back(sectionOf(entry));
#define ZR_FIELD(type, getter, setter, initial, in, key)                                                     \
    sectionNamed(sections, in).set(key, written(m.getter));
#include "plotting/dsd_data_fields.inc"
#undef ZR_FIELD
    // Set by key instead of appended, so that lines which the file still has aren't doubled.
    // Refused precision sections, erased above, come back this way.
    for (const Line& line : m.unknown) {
        const auto [key, value] = Section::parted(line.text);
        sectionNamed(sections, line.section).set(key, value);
    }
    ZrString text;
    for (const Section& section : sections) {
        text += ZrString::format(L"[%s]\n", section.name);
        for (const ZrString& line : section.lines)
            text += ZrString(line) + L"\n";
    }
    // The whole text is complete before the file is touched, and the result of replacing it is the
    // answer.
    return zr::replaceFile(path, zr::toUtf8(text));
}
