#include "modules/panels/pattern_palettes.h"

#include <filesystem>

#include "database/hatch_patterns.h"
#include "hatch/pattern_lists.h"
#include "hostui/picker_dialogs.h"

int pattern_palette(const ZrString& now, ZrString& picked, bool showsCustom, bool toggles)
{
    ZrApHatchPatternDialogParams question;
    question.setPatternIn(now);
    question.setShowCustomPattern(showsCustom);
    question.setToggleMode(toggles);
    if (ZrApHostDialogHatchPattern::instance()->showDialog(&question) != 0)
        return -1;
    picked = question.patternOut() ? question.patternOut() : L"";
    return 0;
}

int toggle_pattern_palette(const ZrString& now, ZrString& picked)
{
    return pattern_palette(now, picked, false, true);
}

void pattern_palette_show(int& type, ZrString& name)
{
    ZrApHatchPatternStyleDialogParams question(type, name);
    if (!askInDialog<ZrApHostDialogHatchPatternStyle>(question))
        return;
    type = question.patternType();
    name = question.patternName();
}

bool OPMGetPatName(int index, ZrString& name)
{
    const bool isThere = index >= 0 && zredHatchUtilStartPat(index) && zredHatchUtilNextPat(name);
    zredHatchUtilEndPat();
    return isThere;
}

bool OPMFillPatternList(const std::function<void(const ZrString& name)>& add)
{
    constexpr std::wstring_view own = L"ZORV_";
    const bool isThere = zredHatchUtilStartPat(0);
    for (ZrString name; zredHatchUtilNextPat(name);)
        add(name.starts_with(L"ZORV_ISO") ? ZrString(name.substr(own.size())) : name);
    zredHatchUtilEndPat();
    return isThere;
}
