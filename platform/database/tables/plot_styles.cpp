#include "database/plot_styles.h"

#include <memory>

#include "database/host/texts.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "database/reserved_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"

int zrdbPlotStylesIn(const ZrDbDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbDictionary> names(
        drawing.plotStyleMode() ? ZrDbObjectId() : drawing.plotStyleNameDictionaryId());
    return names ? names->numEntries() - names->has(L"Normal") : 0;
}

bool zrdbIsPlotStyleOfOthers(const ZrString& name)
{
    return zrdbIsReservedString(name, ZrDb::kByLayerName) || zrdbIsReservedString(name, ZrDb::kByBlockName);
}

ZrDbObjectId zrdbPlotStyleNamed(const ZrDbDatabase& drawing, const ZrString& name)
{
    ZrDbObjectId id;
    ZrDbObjectPointer<ZrDbDictionary> names(drawing.plotStyleNameDictionaryId());
    if (name.empty() || zrdbIsPlotStyleOfOthers(name) || !names ||
        names->ZrDbDictionary::getAt(name, id) == Zorv::eOk)
        return id;
    names.close();
    const ZrDbObjectPointer<ZrDbDictionary> learning(drawing.plotStyleNameDictionaryId(), ZrDb::kForWrite);
    auto made = std::make_unique<ZrDbPlaceHolder>();
    if (learning && learning->setAt(name, made.get(), id) == Zorv::eOk)
        made.release()->close();
    return id;
}
