#include "hostui/picker_dialogs.h"

#include "settings/path_preferences.h"

const wchar_t* ZrApTrueColorDialogParams::colorBookListPath()
{
    static ZrString folders; // good until the next call
    folders = GetPrefDynamicColorBookPath();
    return folders;
}

bool zredSetColorDialog(int& colorIndex, bool allowMetaColor, int currentLayerColor)
{
    ZrApColorDialogParams question(colorIndex, allowMetaColor, currentLayerColor);
    return askInDialog<ZrApHostDialogColor>(question);
}

bool zredSetColorDialogTrueColor(ZrCmColor& color, bool allowMetaColor, const ZrCmColor& currentLayerColor,
                                 ZrCm::DialogTabs tabs)
{
    ZrApTrueColorDialogParams question(color, allowMetaColor, currentLayerColor, tabs);
    return askInDialog<ZrApHostDialogTrueColor>(question);
}
