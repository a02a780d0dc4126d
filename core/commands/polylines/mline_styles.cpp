#include "polylines/private/mline_styles.h"

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMlineStyle.h"
#include "settings/search_path.h"

MlStyleFile openMlStyles(const wchar_t* name)
{
    ZrString path;
    const bool isThere = MainSearchPath::FindAlternateExtension(name, L"mln", path, 0);
    return MlStyleFile(isThere ? AFILE::open(path, L"r") : nullptr);
}

void forEachMlStyle(
    AFILE& file, const std::function<void(std::unique_ptr<ZrDbMlineStyle> style, long long position)>& visit)
{
    for (;;) {
        const long long position = file.tell();
        auto style = std::make_unique<ZrDbMlineStyle>();
        const MlStyleRecord record = readMlStyle(file, *style, *curDwg);
        if (record == MlStyleRecord::AtEnd)
            return;
        if (record == MlStyleRecord::Read)
            visit(std::move(style), position);
    }
}

bool readMlStyleNamed(const ZrString& path, const ZrString& name, ZrDbMlineStyle& style)
{
    bool isFound = false;
    if (const MlStyleFile file = openMlStyles(path))
        forEachMlStyle(*file, [&](std::unique_ptr<ZrDbMlineStyle> each, long long) {
            if (each->name().equalsNoCase(name) && !each->look().elements.empty())
                isFound = style.set(*each, true) == Zorv::eOk;
        });
    return isFound;
}

std::vector<std::unique_ptr<ZrDbMlineStyle>> readMlStyles(const ZrString& path)
{
    std::vector<std::unique_ptr<ZrDbMlineStyle>> styles;
    if (const MlStyleFile file = openMlStyles(path))
        forEachMlStyle(*file, [&](std::unique_ptr<ZrDbMlineStyle> each, long long) {
            styles.push_back(std::move(each));
        });
    return styles;
}
