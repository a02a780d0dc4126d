#include "settings/folder_list.h"

ZrArray<ZrString> splitFolders(const ZrString& folders)
{
    ZrArray<ZrString> list;
    for (int place = 0; place >= 0;) {
        const ZrString folder = folders.tokenize(L";", place);
        if (!folder.empty())
            list.append(folder);
    }
    return list;
}

ZrString joinFolders(const ZrString& folders, const ZrString& more)
{
    return folders.empty() || folders.back() == L';' ? folders + more : folders + L";" + more;
}

ZrString withoutDoubles(const ZrString& folders)
{
    ZrArray<ZrString> seen;
    ZrString result;
    for (const ZrString& folder : splitFolders(folders)) {
        if (seen.contains(folder))
            continue;
        seen.append(folder);
        result = joinFolders(result, folder);
    }
    return result;
}
