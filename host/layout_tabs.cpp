/*
 * Lists the layouts of the current drawing and switches between them by sending a command as text.
 * The step to a neighbouring tab looks up the current layout in names() and hands the next or
 * previous name to switchTo(), which decides whether switching is allowed now. No list is kept
 * between calls, so each one reads the drawing afresh.
 */
#include "host/layout_tabs.h"

#include "host/command_lines.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "documents/DocumentCommands.h"
#include "documents/ZrApDocManager.h"
#include "variables/system_variables.h"

std::vector<ZrString> LayoutTabs::names() const
{
    std::vector<ZrString> names;
    if (curDwg)
        for (const ZrDbObjectId id : zrdbLayoutsInTabOrder(*curDwg))
            if (const ZrDbObjectPointer<ZrDbLayout> layout(id); layout)
                names.push_back(layout->getLayoutName());
    return names;
}

std::string LayoutTabs::pictureOf(const ZrString& name) const
{
    // Without a drawing, a dictionary or a layout of that name, this ends in the empty answer
    // below.
    const ZrDbObjectPointer<ZrDbDictionary> all(curDwg ? curDwg->layoutDictionaryId() : ZrDbObjectId());
    ZrDbObjectId id;
    if (all)
        all->getAt(name, id);
    const ZrDbObjectPointer<ZrDbLayout> layout(id);
    if (!layout)
        return {};
    const ZrArray<unsigned char>& kept = layout->getThumbnail();
    // Copied by range, so that zero bytes within the picture don't cut it short.
    return {kept.data(), kept.data() + kept.length()};
}

bool LayoutTabs::canBeTyped(const ZrString& name)
{
    return std::ranges::none_of(name, [](wchar_t each) { return each < L' ' || each == 0x7F; });
}

// Typed like everything else here, so that it can be undone. A command that runs keeps its layout.
bool LayoutTabs::switchTo(const ZrString& name)
{
    ZrApDocument* const document = zrDocManagerPtr()->curDocument();
    // All refusals come before the input is cleared, so a refused switch leaves alone what is
    // being typed.
    if (!m_isEnabled || !document || !canBeTyped(name) || getSysVarInt(L"CMDACTIVE") != 0)
        return false;
    CommandLines::clearInput();
    documentCommands()->keepPreviousName = true; // Enter goes on with what was done before
    // True means that the text was accepted, not that the layout has changed.
    return zrDocManagerPtr()->sendStringToExecute(document, L"_.-LAYOUT\n_Set\n" + name + L"\n") == Zorv::eOk;
}

bool LayoutTabs::switchToPreviousOrNextTab(bool next)
{
    const std::vector<ZrString> all = names();
    const ZrString shown = getSysVarString(L"CTAB");
    const auto place =
        std::find_if(all.begin(), all.end(), [&](const ZrString& name) { return name.equalsNoCase(shown); });
    // There is no going round: the last tab has no next and the first no previous. This also keeps
    // the iterator below within the list.
    if (place == all.end() || (next ? place + 1 == all.end() : place == all.begin()))
        return false;
    return switchTo(*(next ? place + 1 : place - 1));
}
