#include "database/xref_layer_overrides.h"

#include "database/xref/references.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"

namespace
{
using Override = ZrXRefLayerPropertyOverride;
using Layer = ZrDbLayerTableRecord;

// Under its name here. Null: the host has none of that name.
ZrDbObjectId plotStyleHere(const ZrDbDatabase& host, ZrDbObjectId theirs)
{
    ZrString name;
    ZrDbObjectId style;
    const ZrDbDatabase* const drawing = theirs.isNull() ? nullptr : theirs.database();
    const ZrDbObjectPointer<ZrDbDictionary> names(drawing ? drawing->plotStyleNameDictionaryId()
                                                          : ZrDbObjectId()),
        mine(host.plotStyleNameDictionaryId());
    if (names && mine && names->nameAt(theirs, name) == Zorv::eOk)
        mine->getAt(name, style);
    return style;
}

void take(Layer& layer, const Layer& original, Override::Type type)
{
    switch (type) {
    case Override::kOn: layer.setIsOff(original.isOff()); break;
    case Override::kFreeze: layer.setIsFrozen(original.isFrozen()); break;
    case Override::kLock: layer.setIsLocked(original.isLocked()); break;
    case Override::kPlot: layer.setIsPlottable(original.isPlottable()); break;
    case Override::kColor: layer.setColor(original.color()); break;
    case Override::kLinetype:
        if (ZrDbStub* const linetype = original.linetypeObjectId())
            layer.setLinetypeObjectId(linetype->actual());
        break;
    case Override::kLineweight: layer.setLineWeight(original.lineWeight()); break;
    case Override::kTransparency: layer.setTransparency(original.transparency()); break;
    case Override::kPlotStyle:
        if (const ZrDbObjectId style = plotStyleHere(*layer.database(), original.plotStyleNameId());
            !style.isNull())
            layer.setPlotStyleName(style);
        break;
    case Override::kNewViewportFreeze: layer.setVPDFLT(original.VPDFLT()); break;
    case Override::kDescription: layer.setDescription(original.description()); break;
    }
}

constexpr int all = -1;

// Null: all layers.
Zorv::ErrorStatus reset(ZrDbDatabase* host, ZrDbObjectId only, int type)
{
    if (!host)
        return Zorv::eNoDatabase;
    bool isFound = only.isNull();
    for (const auto& [block, reference] : host->imp()->references().all())
        if (reference.drawing)
            zr::forEachStandIn(*reference.drawing, [&](ZrDbStub& original, ZrDbStub& standIn) {
                const auto* const theirs = Layer::cast(original.objectInMemory());
                if (!theirs || (!only.isNull() && only != ZrDbObjectId(&standIn)))
                    return;
                const ZrDbObjectPointer<Layer> layer(ZrDbObjectId(&standIn), ZrDb::kForWrite);
                if (!layer || !layer->isDependent()) // one that every drawing has
                    return;
                isFound = true;
                for (int each = Override::kOn; each <= Override::kDescription; ++each)
                    if (type == all || type == each)
                        take(*layer, *theirs, Override::Type(each));
            });
    return isFound ? Zorv::eOk : Zorv::eKeyNotFound;
}
} // namespace

Zorv::ErrorStatus Override::removeXRefLayerOverride(ZrDbObjectId layer, Type type)
{
    return layer.isNull() ? Zorv::eNull : reset(layer.database(), layer, type);
}

Zorv::ErrorStatus Override::removeXRefLayerOverrides(ZrDbObjectId layer)
{
    return layer.isNull() ? Zorv::eNull : reset(layer.database(), layer, all);
}

Zorv::ErrorStatus Override::removeXRefLayerOverride(ZrDbDatabase* host, Type type)
{
    return reset(host, {}, type);
}

Zorv::ErrorStatus Override::removeXRefLayerOverrides(ZrDbDatabase* host)
{
    return reset(host, {}, all);
}
