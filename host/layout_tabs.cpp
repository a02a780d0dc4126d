#include "host/layout_tabs.h"

#include <map>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayout.h"
#include "documents/ZrApDocManager.h"
#include "variables/system_variables.h"

namespace
{
std::map<int, ZrString> layoutsByPlace(const ZrDbDatabase& drawing)
{
    std::map<int, ZrString> names;
    if (const ZrDbObjectPointer<ZrDbDictionary> all(drawing.layoutDictionaryId()); all)
        for (ZrDbDictionaryIterator each(all.object()); !each.done(); each.next())
            if (const ZrDbObjectPointer<ZrDbLayout> layout(each.objectId()); layout)
                names[layout->getTabOrder()] = layout->getLayoutName();
    return names;
}
} // namespace

// Typed like everything else here, so that it can be undone. A command that runs keeps its layout.
bool LayoutTabs::switchToPreviousOrNextTab(bool next)
{
    ZrApDocument* const document = zrDocManagerPtr()->curDocument();
    if (!m_isEnabled || !document || !curDwg || getSysVarInt(L"CMDACTIVE", 0) != 0)
        return false;
    const std::map<int, ZrString> names = layoutsByPlace(*curDwg);
    const ZrString shown = getSysVarString(L"CTAB");
    auto place = names.begin();
    while (place != names.end() && !place->second.equalsNoCase(shown))
        ++place;
    if (place == names.end() || (next ? std::next(place) == names.end() : place == names.begin()))
        return false;
    const ZrString& wanted = next ? std::next(place)->second : std::prev(place)->second;
    return zrDocManagerPtr()->sendStringToExecute(document, L"_.-LAYOUT\n_Set\n" + wanted + L"\n") ==
           Zorv::eOk;
}
