// Lists of plots as older programs wrote them: lines such as  ITEM#1 FILENAME "/plans/house.dwg"  for each
// drawing, with LAYOUT and PLOTSETUP in others.
#include <algorithm>
#include <array>
#include <sstream>

#include "application/messages.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "files/exchange_files.h"
#include "pal/FileSystem.h"
#include "plotting/message_names.h"
#include "plotting/ZrPlDSDData.h"
#include "runtime/CQnUiPathname.h"
#include "runtime/encoded_text.h"

namespace
{
// Unscoped, so that the names serve directly as indexes of Plot. The order must match that of the
// key words in readLine().
enum Field : std::size_t { File, Layout, Setup, FieldCount };
using Plot = std::array<ZrString, FieldCount>;

void readLine(std::string_view line, std::vector<Plot>& plots)
{
    constexpr std::array<std::string_view, FieldCount> names{"FILENAME", "LAYOUT", "PLOTSETUP"};
    constexpr std::size_t most = 100000;
    // The value lies between the last two quotes of the line. A line with fewer than two is
    // ignored; the test for 0 is needed because end - 1 would wrap around and search the whole
    // line again.
    const std::size_t end = line.rfind('"');
    const std::size_t begin = end == line.npos || end == 0 ? line.npos : line.rfind('"', end - 1);
    if (begin == line.npos)
        return;
    const std::string_view before = line.substr(0, begin);
    for (std::size_t field = 0; field < FieldCount; ++field) {
        // Only the text before the value is searched, so a path that contains "LAYOUT" doesn't
        // count as that field. The "#" must come before the key word; a missing one is npos,
        // greater than any position, and fails the same test.
        const std::size_t name = before.find(names[field]), mark = before.find('#');
        if (name == before.npos || mark > name)
            continue;
        // strtoul stops at the first character that isn't a digit: "1 FILENAME " gives 1. Without
        // digits it gives 0, which is skipped, and the upper limit keeps a damaged number from
        // making the list huge.
        const std::size_t number = std::strtoul(std::string(before.substr(mark + 1)).c_str(), nullptr, 10);
        if (number == 0 || number > most)
            continue;
        // Lines may come in any order. If ITEM#3 is first, the list grows to three and the first
        // two stay empty until their lines follow; it never shrinks.
        plots.resize(std::max(plots.size(), number));
        plots[number - 1][field] = zr::decodedText(line.substr(begin + 1, end - begin - 1));
    }
}

std::vector<Plot> readPlots(const wchar_t* path)
{
    std::string text;
    zr::readFile(path, text);
    std::istringstream file(zr::withoutEncodingMark(std::move(text)));
    std::vector<Plot> plots;
    for (std::string line; std::getline(file, line);)
        readLine(line, plots);
    return plots;
}

// The names come in the order of the dictionary; layouts that can't be opened are passed over.
std::vector<ZrString> layoutsOf(const ZrDbDatabase& drawing, bool onlyModel)
{
    std::vector<ZrString> names;
    const ZrDbObjectPointer<ZrDbDictionary> layouts(drawing.layoutDictionaryId());
    for (ZrDbDictionaryIterator each(layouts); layouts && !each.done(); each.next())
        if (const ZrDbObjectPointer<ZrDbLayout> layout(each.objectId());
            layout && (!onlyModel || layout->modelType()))
            names.push_back(layout->getLayoutName());
    return names;
}

std::vector<ZrString> wantedLayouts(const ZrDbDatabase& drawing, const ZrString& wanted)
{
    const auto active = [&](bool allowsModel) {
        return std::vector{zrdbLayoutManager()->getActiveLayoutName(allowsModel, &drawing)};
    };
    // The special words are compared first, as texts of the program's messages. An empty text
    // yields no layout and so no sheet. Any other name is taken as it stands, without a check that
    // the drawing has it.
    return wanted == rcCoreMsg(Message::BatchActiveTab)      ? active(true)
           : wanted == rcCoreMsg(Message::BatchActiveLayout) ? active(false)
           : wanted == rcCoreMsg(Message::BatchModel)        ? layoutsOf(drawing, true)
           : wanted == rcCoreMsg(Message::BatchAllTabs)      ? layoutsOf(drawing, false)
           : wanted.empty()                                  ? std::vector<ZrString>()
                                                             : std::vector{wanted};
}

// "Name", or "Drawing|Name" for a page setup of another drawing.
void chooseSetup(ZrPlDSDEntry& sheet, const ZrString& text)
{
    if (text.empty() || text == rcCoreMsg(Message::BatchNoSetup))
        return;
    // The first bar divides: "/plans/a.dwg|A3" has it at 12, which gives the setup "A3" from the
    // drawing "/plans/a.dwg".
    const std::size_t bar = text.find(L'|');
    const bool isOfOther = bar != ZrString::npos;
    sheet.setSetupType(isOfOther ? ZrPlDSDEntry::kNPSSourceDWG : ZrPlDSDEntry::kNPS);
    sheet.setNPS(isOfOther ? text.substr(static_cast<int>(bar) + 1) : text);
    sheet.setNPSSourceDWG(isOfOther ? text.substr(0, static_cast<int>(bar)) : ZrString());
}
} // namespace

// Drawings that can't be read are left out.
bool ZrPlDSDData::readBP3(const wchar_t* path)
{
    const std::vector<Plot> plots = readPlots(path);
    std::vector<ZrPlDSDEntry> sheets;
    for (const Plot& plot : plots) {
        CQnUiPathname file;
        // The tests run from left to right: the path is parsed before it is searched for, and only
        // a file that exists is read. The drawing is released at the end of each round, so no two
        // of them are held at once.
        const std::unique_ptr<ZrDbDatabase> drawing =
            !plot[File].empty() && file.Parse(plot[File]) == 0 && file.Find().Exists()
                ? readDrawing(file.GetFullPath())
                : nullptr;
        if (!drawing)
            continue;
        // Comes after reading, which needs the full path with its extension. From here on the name
        // serves the titles: "house.dwg" with "Layout1" becomes "house-Layout1".
        file.RemoveExtensionAlways();
        for (const ZrString& layout : wantedLayouts(*drawing, plot[Layout])) {
            ZrPlDSDEntry& sheet = sheets.emplace_back();
            sheet.setTitle(file.GetFilename() + L"-" + layout);
            sheet.setDwgName(plot[File]);
            sheet.setLayout(layout);
            chooseSetup(sheet, plot[Setup]);
        }
    }
    // Without a single sheet the former list stays. The result tells whether the file held any
    // plots, so it can be true although no sheet was replaced.
    if (!sheets.empty())
        m.sheets = std::move(sheets);
    return !plots.empty();
}
