/*
 * Looks up visual styles in a drawing, by name or by id, and sorts them into kinds. Results leave
 * through the reference parameter, and the returned status tells whether they count; yes and no
 * are status codes of their own. isVS2dType asks typeOf and that asks getVSTypeById, so what is
 * flat is decided in one place.
 */
#include "viewports/ZrVSUtil.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbVisualStyle.h"
#include "regeneration/hidden_lines.h"
#include "viewports/graphics_view.h"

using Status = Zorv::ErrorStatus;

static Status answer(bool isSo)
{
    return isSo ? ZrVSUtil::Yes : ZrVSUtil::No;
}

Status ZrVSUtil::getVSIdByName(ZrDbObjectId& id, const wchar_t* name, const ZrDbDatabase* drawing)
{
    id = {};
    drawing = drawing ? drawing : curDwg;
    if (!drawing)
        return Zorv::eNullObject;
    id = visualStyleNamed(drawing, name);
    return id.isNull() ? NotThere : Zorv::eOk;
}

Status ZrVSUtil::getVSNameById(ZrString& name, ZrDbObjectId id)
{
    name.clear();
    const ZrDbObjectPointer<ZrDbDictionary> styles(
        isVisualStyle(id) ? id.database()->visualStyleDictionaryId() : ZrDbObjectId());
    return styles && styles->nameAt(id, name) == Zorv::eOk ? Zorv::eOk : NotThere;
}

Status ZrVSUtil::getVSTypeById(int& type, ZrDbObjectId id)
{
    if (!ZrDbObjectPointer<ZrDbVisualStyle>(id))
        return NotThere;
    const bool isFlat = id == visualStyleNamed(id.database(), flatVisualStyle);
    // The flat style gives FlatType whatever its shade mode; others add theirs, so a mode of 2
    // gives 4 + 2 = 6.
    type = FlatType + (isFlat ? 0 : static_cast<int>(shadeModeOf(id)));
    return Zorv::eOk;
}

int ZrVSUtil::typeOf(ZrDbObjectId id)
{
    int type = FlatType;
    return getVSTypeById(type, id) == Zorv::eOk ? type : FlatType;
}

Status ZrVSUtil::isVS2dType(ZrDbObjectId id)
{
    // The same value as VisualStyleStatus::NoStyle, which tells a null id from a style that
    // couldn't be opened.
    constexpr auto noId = static_cast<Status>(600);
    const ZrDbObjectPointer<ZrDbVisualStyle> style(id);
    if (!style)
        return id.isNull() ? noId : style.openStatus();
    return answer(typeOf(id) == FlatType);
}
