#include "database/xref_layer_overrides.h"

#include "database/plot_styles.h"
#include "database/symbol_tables.h"
#include "database/xref/loader.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLayerTableRecord.h"

namespace
{
using Override = ZrXRefLayerPropertyOverride;
using Layer = ZrDbLayerTableRecord;

// What the drawing calls that reference of the host. Empty: it doesn't show it.
ZrString nameWithin(const ZrDbDatabase& drawing, const ZrDbBlockTableRecord& reference)
{
    for (ZrDbStub* const id : zr::referenceBlocks(drawing)) {
        const auto* const named = ZrDbBlockTableRecord::cast(id->objectInMemory());
        // A block that forwards is compared by the host's block it leads to. Others can be told
        // just by their path, and only if both sides name it alike.
        const bool isDirect = id->flags & ZrDbStubFlag::Forwards;
        if (named && (isDirect ? reference.objectId() == ZrDbObjectId(id->owner)
                               : named->isNestedReference() && named->pathName() == reference.pathName()))
            return named->getName();
    }
    return {};
}

// The layer "walls" of the reference as the outermost drawing tells it that keeps how layers of others look.
// Null: none does.
const Layer* toldByOuter(const ZrDbBlockTableRecord& reference, const ZrString& layer,
                         const ZrDbObjectIdArray& outer)
{
    // Goes from the outside inwards. If the host shows A and A shows B, the layer "walls" of B is
    // looked up in A as "B|walls". A drawing that doesn't retain looks or lacks the layer passes
    // the question to its inner references; one that doesn't name the reference is skipped with
    // all within it.
    for (const ZrDbObjectId each : outer) {
        const ZrDbDatabase* const drawing = zr::referenceOf(each).drawing.get();
        const ZrString name = drawing ? nameWithin(*drawing, reference) : ZrString();
        if (name.empty())
            continue;
        const ZrDbObjectPointer<ZrDbLayerTable> layers(drawing->tableId(SymbolKind::Layer));
        ZrDbObjectId found;
        if (drawing->visretain() && layers && layers->getAt(name + L"|" + layer, found) == Zorv::eOk)
            return Layer::cast(static_cast<ZrDbStub*>(found)->slowObject());
        if (const Layer* const within = toldByOuter(reference, layer, zr::innerReferences(each)))
            return within;
    }
    return nullptr;
}

// How the layer of the reference looks as long as nobody changes it here.
const Layer& asShown(ZrDbObjectId reference, const Layer& original)
{
    // A reference that the host names itself has no drawing in between, so the original decides.
    // The result is no copy but a layer of a loaded drawing.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference);
    if (!block || !block->isNestedReference())
        return original;
    ZrDbObjectIdArray outermost;
    for (const ZrDbObjectId id : zr::referenceBlocks(*reference.database()))
        if (!ZrDbObjectPointer<ZrDbBlockTableRecord>(id)->isNestedReference())
            outermost.append(id);
    const Layer* const told = toldByOuter(*block, original.getName(), outermost);
    return told ? *told : original;
}

// Linetypes of a reference within the one that tells the look have their own names here.
ZrDbObjectId linetypeHere(const Layer& layer, ZrDbStub* theirs)
{
    if (theirs->flags & ZrDbStubFlag::Forwards || theirs->database() == layer.database()->imp())
        return theirs->actual();
    const auto* const linetype = ZrDbSymbolTableRecord::cast(theirs->slowObject());
    const ZrDbObjectPointer<ZrDbSymbolTable> linetypes(layer.database()->tableId(SymbolKind::Linetype));
    ZrDbObjectId here;
    if (linetype && linetype->isDependent() && linetypes) {
        const ZrString name = linetype->getName(), layerHere = layer.getName();
        // Puts the host's name of the reference before the linetype: for the layer "B|walls" and
        // the linetype "X|dashed" it looks for "B" + "|dashed". If there is none, the id stays
        // null.
        linetypes->getAt(layerHere.substr(0, layerHere.find(L'|')) + name.substr(name.find(L'|')), here);
    }
    return here;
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
        // Without a matching linetype the layer keeps the one it has.
        if (ZrDbStub* const theirs = original.linetypeObjectId())
            if (const ZrDbObjectId linetype = linetypeHere(layer, theirs); !linetype.isNull())
                layer.setLinetypeObjectId(linetype);
        break;
    case Override::kLineweight: layer.setLineWeight(original.lineWeight()); break;
    case Override::kTransparency: layer.setTransparency(original.transparency()); break;
    case Override::kPlotStyle:
        // Styles are matched by their key, since the id of the original belongs to another
        // drawing. If the host has no such style, nothing changes.
        if (const ZrDbObjectId style =
                zrdbPlotStyleNamed(*layer.database(), zrdbKeyOf(original.plotStyleNameId()));
            !style.isNull())
            layer.setPlotStyleName(style);
        break;
    case Override::kNewViewportFreeze: layer.setVPDFLT(original.VPDFLT()); break;
    case Override::kDescription: layer.setDescription(original.description()); break;
    }
}

// Has to differ from the value of each Override::Type, or that property couldn't be reset alone.
constexpr int all = -1;

void takeAll(Layer& layer, const Layer& original, int type)
{
    // Relies on the types being numbered without gaps from kOn to kDescription; a new one outside
    // that range would be left out.
    for (int each = Override::kOn; each <= Override::kDescription; ++each)
        if (type == all || type == each)
            take(layer, original, Override::Type(each));
}

// Null: all layers. False: it hasn't got that one.
bool resetLayersOf(ZrDbObjectId reference, ZrDbObjectId only, int type)
{
    bool isFound = only.isNull();
    const auto& drawing = zr::referenceOf(reference).drawing;
    // Nothing can be copied from a drawing that isn't loaded. If a certain layer is wanted, the
    // other references may still have it.
    if (!drawing)
        return isFound;
    zr::forEachStandIn(*drawing, [&](ZrDbStub& original, ZrDbStub& standIn) {
        const auto* const theirs = Layer::cast(original.objectInMemory());
        if (!theirs || (!only.isNull() && only != ZrDbObjectId(&standIn)))
            return;
        const ZrDbObjectPointer<Layer> layer(ZrDbObjectId(&standIn), ZrDb::kForWrite);
        if (!layer || !layer->isDependent()) // one that every drawing has
            return;
        isFound = true;
        takeAll(*layer, asShown(reference, *theirs), type);
    });
    return isFound;
}

// The id doesn't tell which reference a layer is of, so all are asked and one that has it is
// enough. Without a certain layer the answer is eOk even if the host has no references.
Zorv::ErrorStatus reset(ZrDbDatabase* host, ZrDbObjectId only, int type)
{
    if (!host)
        return Zorv::eNoDatabase;
    bool isFound = only.isNull();
    for (const ZrDbObjectId block : zr::referenceBlocks(*host))
        isFound |= resetLayersOf(block, only, type);
    return isFound ? Zorv::eOk : Zorv::eKeyNotFound;
}
} // namespace

// If the host retains layer looks, what the user has changed stays. Otherwise every property is
// taken anew.
void zr::lookAsAfterLoading(ZrDbObjectId reference)
{
    if (!reference.database()->visretain())
        resetLayersOf(reference, {}, all);
}

void zr::lookAsInOuterDrawings(ZrDbObjectId reference, const ZrDbIdMapping& loaded)
{
    const bool keepsLooks = reference.database()->visretain();
    for (const ZrDbIdPair& pair : loaded.pairs()) {
        const auto* const theirs = Layer::cast(static_cast<ZrDbStub*>(pair.key)->objectInMemory());
        // Freshly copied layers take the outer look in any case, ones that were there before just
        // if the host doesn't retain looks. If no outer drawing tells another look, both pointers
        // are the same and the layer is left alone.
        const Layer* const told =
            theirs && (pair.isCloned || !keepsLooks) ? &asShown(reference, *theirs) : theirs;
        if (told == theirs)
            continue;
        if (const ZrDbObjectPointer<Layer> layer(pair.value, ZrDb::kForWrite); layer && layer->isDependent())
            takeAll(*layer, *told, all);
    }
}

Zorv::ErrorStatus Override::removeXRefLayerOverride(ZrDbObjectId layer, Type type)
{
    return layer.isNull() ? Zorv::eNull : reset(layer.database(), layer, type);
}

Zorv::ErrorStatus Override::removeXRefLayerOverrides(ZrDbObjectId layer)
{
    return layer.isNull() ? Zorv::eNull : reset(layer.database(), layer, all);
}

// The null layer stands for all layers of all loaded references; a null host gives eNoDatabase.
Zorv::ErrorStatus Override::removeXRefLayerOverride(ZrDbDatabase* host, Type type)
{
    return reset(host, {}, type);
}

Zorv::ErrorStatus Override::removeXRefLayerOverrides(ZrDbDatabase* host)
{
    return reset(host, {}, all);
}
