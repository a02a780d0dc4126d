/*
 * Reads multiline styles from mln files. openMlStyles finds and opens a file, forEachMlStyle walks
 * through its records, and readMlStyles gathers them from two files into one list without double
 * names. readMlStyleNamed picks one style from that list. Records are read against the current
 * drawing, so curDwg must be set.
 */
#include "polylines/private/mline_styles.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMlineStyle.h"
#include "runtime/install.h"
#include "settings/search_path.h"

MlStyleFile openMlStyles(const wchar_t* name)
{
    ZrString path;
    const bool isThere = MainSearchPath::FindAlternateExtension(name, L"mln", path, 0);
    // A file that isn't on the search path gives an empty handle, which callers test.
    return MlStyleFile(isThere ? AFILE::open(path, L"r") : nullptr);
}

void forEachMlStyle(
    AFILE& file, const std::function<void(std::unique_ptr<ZrDbMlineStyle> style, long long position)>& visit)
{
    for (;;) {
        // Taken before the record is read, so visit learns where the style begins, not where it
        // ends.
        const long long position = file.tell();
        auto style = std::make_unique<ZrDbMlineStyle>();
        const MlStyleRecord record = readMlStyle(file, *style, *curDwg);
        if (record == MlStyleRecord::AtEnd)
            return;
        // A record that is neither read nor the end is passed over, and the next one is tried.
        if (record == MlStyleRecord::Read)
            visit(std::move(style), position);
    }
}

bool readMlStyleNamed(const ZrString& path, const ZrString& name, ZrDbMlineStyle& style)
{
    for (const std::unique_ptr<ZrDbMlineStyle>& each : readMlStyles(path))
        if (each->name().equalsNoCase(name) && !each->look().elements.empty())
            return style.set(*each, true) == Zorv::eOk;
    return false;
}

std::vector<std::unique_ptr<ZrDbMlineStyle>> readMlStyles(const ZrString& path)
{
    std::vector<std::unique_ptr<ZrDbMlineStyle>> styles;
    const auto isNew = [&](const ZrDbMlineStyle& style) {
        return std::ranges::none_of(
            styles, [&](const auto& other) { return other->name().equalsNoCase(style.name()); });
    };
    ZrString found;
    MainSearchPath::FindAlternateExtension(path, L"mln", found, 0);
    // The order decides: the file found comes first, so its style hides one of the same name in
    // the program's file.
    for (const ZrString& each : {found, zr::shippedFile(found)}) // those of the program lie beneath
        if (const MlStyleFile file = openMlStyles(each))
            forEachMlStyle(*file, [&](std::unique_ptr<ZrDbMlineStyle> style, long long) {
                if (isNew(*style))
                    styles.push_back(std::move(style));
            });
    return styles;
}
