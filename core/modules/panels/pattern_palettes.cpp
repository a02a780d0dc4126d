#include "modules/panels/pattern_palettes.h"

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
