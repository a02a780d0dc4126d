#include "database/exchange/others/usual_entries.h"

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSymbolTable.h"

namespace zr
{

ZrDbObjectId usualEntry(const ZrDbDictionaryWithDefault& dictionary)
{
    if (!dictionary.defaultId().isErased())
        return dictionary.defaultId();
    ZrDbObjectId normal; // others begin with it
    if (dictionary.ZrDbDictionary::getAt(L"Normal", normal) == Zorv::eOk)
        return normal;
    const ZrDbDictionaryIterator first(&dictionary);
    return first.done() ? ZrDbObjectId() : first.objectId();
}

ZrDbObjectId usualPlotStyle(const ZrDbDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbDictionaryWithDefault> styles(drawing.plotStyleNameDictionaryId());
    return styles ? usualEntry(*styles) : ZrDbObjectId();
}

ZrDbObjectId usualMaterial(const ZrDbDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbDictionary> materials(drawing.materialDictionaryId());
    ZrDbObjectId global;
    if (materials)
        materials->getAt(L"Global", global);
    return global;
}

void forgetUsualEntries(ZrDbDatabase& drawing)
{
    const ZrDbObjectId style = usualPlotStyle(drawing), material = usualMaterial(drawing);
    const ZrDbObjectPointer<ZrDbSymbolTable> layers(drawing.tableId(SymbolKind::Layer));
    for (int i = 0; layers && i < layers->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers->idAt(i), ZrDb::kForWrite);
        if (layer && layer->plotStyleNameId() == style)
            layer->setPlotStyleName(ZrDbObjectId());
        if (layer && layer->materialId() == material)
            layer->setMaterialId({});
    }
}

} // namespace zr
