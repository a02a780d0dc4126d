#include "viewports/ZrVSUtil.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbVisualStyle.h"
#include "regeneration/hidden_lines.h"
#include "viewports/graphics_view.h"

using Status = Zorv::ErrorStatus;

namespace
{
const ZrDbDatabase* orCurrent(const ZrDbDatabase* drawing)
{
    return drawing ? drawing : curDwg;
}

Status answer(bool isSo)
{
    return isSo ? ZrVSUtil::Yes : ZrVSUtil::No;
}
} // namespace

Status ZrVSUtil::getVSIdByName(ZrDbObjectId& id, const wchar_t* name, const ZrDbDatabase* drawing)
{
    id = {};
    if (!orCurrent(drawing))
        return Zorv::eNullObject;
    id = visualStyleNamed(orCurrent(drawing), name);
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
    type = FlatType + (isFlat ? 0 : static_cast<int>(shadeModeOf(id)));
    return Zorv::eOk;
}

int ZrVSUtil::typeOf(ZrDbObjectId id)
{
    int type = FlatType;
    return getVSTypeById(type, id) == Zorv::eOk ? type : FlatType;
}

Status ZrVSUtil::getVSIdByType(ZrDbObjectId& id, int type, const ZrDbDatabase* drawing)
{
    id = {};
    if (!orCurrent(drawing))
        return Zorv::eNullObject;
    const ZrDbObjectPointer<ZrDbDictionary> styles(orCurrent(drawing)->visualStyleDictionaryId());
    if (styles)
        for (ZrDbDictionaryIterator each(styles); !each.done(); each.next())
            if (int its = 0; getVSTypeById(its, each.objectId()) == Zorv::eOk && its == type) {
                id = each.objectId();
                return Zorv::eOk;
            }
    return NotThere;
}

Status ZrVSUtil::isVSAnonymous(ZrDbObjectId id)
{
    ZrString name;
    const Status status = getVSNameById(name, id);
    return status == Zorv::eOk ? answer(name.starts_with(L"*")) : status;
}

Status ZrVSUtil::isVS2dType(ZrDbObjectId id)
{
    constexpr auto noId = static_cast<Status>(600);
    const ZrDbObjectPointer<ZrDbVisualStyle> style(id);
    if (!style)
        return id.isNull() ? noId : style.openStatus();
    return answer(typeOf(id) == FlatType);
}

Status ZrVSUtil::isVS3dType(ZrDbObjectId id)
{
    const Status isFlat = isVS2dType(id);
    return isFlat == Yes ? No : isFlat == No ? Yes : isFlat;
}

Status ZrVSUtil::isVSExisting(const wchar_t* name, const ZrDbDatabase* drawing)
{
    ZrDbObjectId id;
    const Status status = getVSIdByName(id, name, drawing);
    return status == Zorv::eOk || status == NotThere ? answer(status == Zorv::eOk) : status;
}
