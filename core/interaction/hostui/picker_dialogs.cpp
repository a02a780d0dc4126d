/*
 * Puts the true colour question to the host's dialog and lists the colour book folders for it. The
 * answer arrives through the reference that the question holds, so nothing is copied back.
 */
#include "hostui/picker_dialogs.h"

#include "settings/path_preferences.h"

const wchar_t* ZrApTrueColorDialogParams::colorBookListPath()
{
    static ZrString folders; // good until the next call
    folders = GetPrefDynamicColorBookPath();
    return folders;
}

bool zredSetColorDialogTrueColor(ZrCmColor& color, bool allowMetaColor, const ZrCmColor& currentLayerColor,
                                 ZrCm::DialogTabs tabs)
{
    ZrApTrueColorDialogParams question(color, allowMetaColor, currentLayerColor, tabs);
    return askInDialog<ZrApHostDialogTrueColor>(question);
}
