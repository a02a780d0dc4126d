#include "properties/layer_names.h"

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "drawcontext/viewport_styles.h"
#include "input/symbol_request.h"
#include "properties/message_names.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "regeneration/layer_colours.h"
#include "requests/keyword_text.h"
#include "selection/ZrEidSelHandler.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

static ZrDbDatabase* orCurrent(ZrDbDatabase* drawing)
{
    return drawing ? drawing : static_cast<ZrDbDatabase*>(curDwg);
}

ZrDbObjectId layerNamed(const wchar_t* name, ZrDbDatabase* drawing)
{
    ZrDbObjectId id;
    SymUtil::getSymbolId(SymUtil::kLayer, name, id, orCurrent(drawing));
    return id;
}

ZrDbObjectId makeLayer(const ZrString& name, ZrDbDatabase* drawing)
{
    drawing = orCurrent(drawing);
    ZrDbObjectId id;
    ZrDbLayerTable* table = nullptr;
    if (!mayBeNewName(name)) {
        refuseAnswer(Message::NameIsInvalid, name);
        return id;
    }
    if (drawing->getSymbolTable(table, ZrDb::kForWrite) != Zorv::eOk)
        return id;
    auto* const layer = new ZrDbLayerTableRecord;
    layer->setName(name);
    layer->setLinetypeObjectId(drawing->continuousLinetype());
    if (table->add(id, layer) == Zorv::eOk)
        layer->close();
    else
        delete layer;
    table->close();
    return id;
}

static ZrDbObjectIdArray layersNamed(const ZrString& names)
{
    ZrDbObjectIdArray layers;
    ZrArray<ZrString> missing;
    if (names.front() == L'=') {
        for (const ZrString& name : typedNames(names.substr(names.find_first_not_of(L"="))))
            if (const ZrDbObjectId id = layerNamed(name); !id.isNull() && !layers.contains(id))
                layers.append(id);
        return layers;
    }
    const ZrString whole = ZrString(names).trim(L"\" "); // commas belong to some names
    for (const ZrString& pattern : layerNamed(whole).isNull() ? typedNames(names) : std::vector{whole}) {
        bool isThere = false;
        for (SymUtil::Iterator each(SymUtil::kLayer, curDwg,
                                    SymUtil::Iterator::kPattern | SymUtil::Iterator::kDependentsToo, pattern);
             !each.done(); each.step()) {
            isThere = true;
            if (!layers.contains(each.getRecordId()))
                layers.append(each.getRecordId());
        }
        if (!isThere)
            missing.append(pattern);
    }
    if (!layers.isEmpty()) // else the user is asked again
        for (const ZrString& each : missing)
            sayShortfall(Message::NoLayerLike, each);
    return layers;
}

static ZrString typedLayers;

ZrString takeTypedLayers()
{
    return std::exchange(typedLayers, {});
}

static void listNames()
{
    constexpr int options = SymUtil::Iterator::kPattern | SymUtil::Iterator::kDependentsToo;
    aprint(L"\n");
    for (SymUtil::Iterator each(SymUtil::kLayer, curDwg, options, L"*"); !each.done(); each.step())
        aprintf(L"%s\n", each.recordName());
}

ZrDbObjectIdArray askLayers(unsigned question, const ZrString& byDefault)
{
    const TextWishes wishes{.byDefault = byDefault.empty() ? std::nullopt : std::optional(byDefault),
                            .list = listNames};
    ZrString names;
    ZrDbObjectIdArray layers;
    do {
        if (!askForName(question, names, wishes).isGiven())
            return layers;
        typedLayers = names;
        layers = layersNamed(names);
    } while (layers.isEmpty() && refuseAndAskAgain(Message::NoSuchLayer));
    return layers;
}

static ZrDbObjectIdArray layersOfObjects()
{
    ZrDbObjectIdArray layers;
    EditedObjects objects;
    objects.select();
    for (const ent_id& each : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity);
            entity && !layers.contains(entity->layerId()))
            layers.append(entity->layerId());
    return layers;
}

ZrDbObjectIdArray askLayersOrObjects(unsigned question)
{
    ZrString names;
    ZrDbObjectIdArray layers;
    do {
        const Answer answer = askForName(question, names);
        if (answer.isNothing())
            return layersOfObjects();
        if (!answer.isGiven())
            return layers;
        typedLayers = names;
        layers = layersNamed(names);
    } while (layers.isEmpty() && refuseAndAskAgain(Message::NoSuchLayer));
    return layers;
}

void tellIfNameHoldsOptions(const ZrString& name)
{
    const ZrString::size_type blank = name.find(L' ');
    if (blank == ZrString::npos)
        return;
    const ZrString next = name.substr(blank + 1, name.find(L' ', blank + 1) - blank - 1);
    if (keywordMeant(next, rcCoreOptions(Message::AskLayerOption)) > 0)
        say(Message::NameHoldsOptions, name);
}

ZrDbObjectIdArray askNewLayers()
{
    ZrDbObjectIdArray made;
    ZrString names;
    if (!askForName(Message::AskNewLayers, names).isGiven())
        return made;
    for (const ZrString& name : typedNames(names)) {
        if (!layerNamed(name).isNull())
            refuseAnswer(Message::LayerExists, name);
        else if (const ZrDbObjectId layer = makeLayer(name); !layer.isNull()) {
            made.append(layer);
            tellIfNameHoldsOptions(name);
        }
    }
    return made;
}

LayerSight sightOf(ZrDbObjectId layer)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> record(layer);
    if (!record)
        return LayerSight::Seen;
    if (record->isFrozen())
        return LayerSight::Frozen;
    if (record->isOff())
        return LayerSight::Off;
    const ZrViewport* const viewport = GetCurVP();
    return viewport && viewport->isLayerFrozen(layerCache().indexOf(layer)) ? LayerSight::FrozenInViewport
                                                                            : LayerSight::Seen;
}

ZrCmColor colourSeenOf(const ZrDbLayerTableRecord& layer)
{
    bool isOverride = false;
    return getVPStyleProvider()->isEnabled() ? layer.color(zredGetCurViewportObjectId(), isOverride)
                                             : layer.color();
}

void tellIfHidden(ZrDbObjectId layer)
{
    const LayerSight sight = sightOf(layer);
    if (sight != LayerSight::Seen)
        say(sight == LayerSight::Off ? Message::ObjectsAreOff : Message::ObjectsAreFrozen,
            ZrDbSymbolUtilities::getSymbolName(layer));
}
