#include "properties/layer_deletion.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/script_host.h"
#include "database/classic_names.h"
#include "database/classic_print.h"
#include "database/known_by_name.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbSymbolTable.h"
#include "files/open_questions.h"
#include "hostui/picker_dialogs.h"
#include "pal/View.h"
#include "properties/layer_names.h"
#include "properties/message_names.h"
#include "questions/questions.h"
#include "scripting/selection_request.h"
#include "scripting/selection_sets.h"
#include "selection/pick_first.h"
#include "throat/exported_lookup.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"

namespace
{
using Layer = ZrDbLayerTableRecord;

bool isCurrent(ZrDbObjectId layer)
{
    return activeHeader()->clayer() == layer;
}

// In all layouts.
ZrDbObjectIdArray objectsOn(ZrDbObjectId layer)
{
    ZrDbObjectIdArray found;
    zds_name all{}, name{};
    int count = 0;
    if (zredSSGet(L"_X", nullptr, nullptr, nullptr, &all) != ListStatus::Normal)
        return found;
    zredSSLength(&all, &count);
    for (int i = 0; i < count; ++i) {
        ZrDbObjectId id;
        zredSSName(&all, i, &name);
        if (zrdbGetObjectId(id, name) != Zorv::eOk)
            continue;
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entity && entity->layerId() == layer)
            found.append(id);
    }
    zredSSFree(&all);
    return found;
}

void eraseAll(const ZrDbObjectIdArray& objects)
{
    for (ZrDbObjectId id : objects) {
        pickedFirst().forget(id);
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity)
            entity->erase();
    }
}

// The user picks it among those that stay. Null: he picks none.
ZrDbObjectId pickOtherLayer(const ZrDbObjectIdArray& going)
{
    std::vector<ZrString> names;
    const ZrDbObjectPointer<ZrDbSymbolTable> layers(curDwg->tableId(SymbolKind::Layer));
    for (ZrDbSymbolTableIterator at(&*layers, true); !at.done(); at.step())
        if (const ZrDbObjectPointer<Layer> layer(at.getRecordId());
            layer && !layer->isDependent() && std::ranges::find(going, at.getRecordId()) == going.end())
            names.push_back(layer->getName());
    ZrArray<const wchar_t*> offered;
    for (const ZrString& name : names)
        offered.append(name.c_str());
    ZrApLayerPickerDialogParams question(offered);
    const bool isPicked = askInDialog<ZrApHostDialogLayerPicker>(question);
    return isPicked ? layerNamed(question.getSelectedLayerName()) : ZrDbObjectId();
}

void moveAll(const ZrDbObjectIdArray& objects, ZrDbObjectId layer)
{
    for (const ZrDbObjectId id : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity)
            entity->setLayer(layer);
}

// Asks what becomes of them. False: they stay, and so does the layer.
bool clear(ZrDbObjectId id, const ZrDbObjectIdArray& objects, const ZrDbObjectIdArray& going)
{
    constexpr int erases = 1001, moves = 1002;
    ZrString name;
    if (const ZrDbObjectPointer<Layer> layer(id); layer)
        name = layer->getName();
    const ZrString count = ZrString::format(L"%d", objects.length());
    const QnHostTaskDialogKeyValue values[] = {{L"Layer Name", name}, {L"Number of objects", count}};
    QnHostTaskDialog dialog;
    if (!dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"LayerManager.LayerDeleteMac", values,
                             2))
        return false;
    const int answer = dialog.showDialog({});
    const ZrDbObjectId other = answer == moves ? pickOtherLayer(going) : ZrDbObjectId();
    if (answer != erases && other.isNull())
        return false;
    if (const ZrDbObjectPointer<Layer> layer(id, ZrDb::kForWrite); layer) {
        layer->setIsLocked(false);
        layer->setIsFrozen(false);
    }
    answer == moves ? moveAll(objects, other) : eraseAll(objects);
    return true;
}

bool eraseUnused(ZrDbObjectId id)
{
    ZrDbObjectIdArray unused{id};
    curDwg->purge(unused);
    const ZrDbObjectPointer<Layer> layer(unused.isEmpty() ? ZrDbObjectId() : id, ZrDb::kForWrite);
    return layer && layer->erase() == Zorv::eOk;
}

// Settings that put new hatches or texts on it would make another one of that name.
bool erase(ZrDbObjectId id)
{
    if (isCurrent(id))
        setSysVarString(L"CLAYER", L"0");
    const ZrString name = ZrDbSymbolUtilities::getSymbolName(id);
    std::vector<zr::NamedBySetting> settings = zr::namedBySettings(*curDwg);
    std::erase_if(settings, [=](const zr::NamedBySetting& each) { return each.record != id; });
    for (const zr::NamedBySetting& each : settings)
        setSysVarString(each.setting->undo.name, L".");
    const bool isErased = eraseUnused(id);
    for (const zr::NamedBySetting& each : settings)
        if (isErased)
            say(Message::SettingUsesCurrent, each.setting->undo.name, name);
        else
            setSysVarString(each.setting->undo.name, name);
    return isErased;
}
} // namespace

// Users can't see these objects where they are defined, so nobody is asked about them.
bool isUsedInBlocks(ZrDbObjectId layer)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> blocks(
        layer.isNull() ? ZrDbObjectId() : layer.database()->tableId(SymbolKind::Block));
    if (!blocks)
        return false;
    for (ZrDbSymbolTableIterator at(&*blocks, true); !at.done(); at.step()) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(at.getRecordId());
        if (!block || block->isLayout() || block->isFromExternalReference() || block->isDependent())
            continue;
        ZrDbQuickSpaceIterator objects;
        for (objects.setSpace(at.getRecordId()); objects.currentStub(); objects.nextStub())
            if (objects.impEntity()->layerId() == layer)
                return true;
    }
    return false;
}

FailureText reasonToStay(ZrDbObjectId id, bool mayBeCurrent)
{
    const ZrDbObjectPointer<Layer> layer(id);
    if (layer && layer->isDependent())
        return Message::LayerIsOfReference;
    if (id == layerNamed(L"0", id.database()) || id == layerNamed(L"Defpoints", id.database()))
        return Message::LayerIsNeeded;
    if (!mayBeCurrent && isCurrent(id))
        return Message::LayerStaysCurrent;
    return isUsedInBlocks(id) ? Message::LayerIsInBlocks : FailureText();
}

void eraseObjectsOn(ZrDbObjectId layer)
{
    eraseAll(objectsOn(layer));
}

// Asked once for all. Older scripts don't expect the question.
static void deleteWithObjects(const ZrDbObjectIdArray& layers)
{
    constexpr int firstThatAsks = 3;
    const bool mayGo = zredGetCommandVersion() >= firstThatAsks &&
                       askYesNo({Message::AskDeleteWithObjects, layers.length()}, false).is(L"Yes");
    for (const ZrDbObjectId id : layers) {
        if (mayGo)
            eraseObjectsOn(id);
        if (const ZrString name = ZrDbSymbolUtilities::getSymbolName(id); !mayGo || !erase(id))
            say(Message::LayerHoldsObjects, name);
    }
}

void deleteLayers(const ZrDbObjectIdArray& layers)
{
    const bool mayBeCurrent = getSysVarInt(L"CURRENTLAYERDELETEENABLE") == 1;
    const bool asks = mayBeCurrent && EdInit::somebodyAnswers() && !scriptHost(); // others can't in a dialog
    ZrDbObjectIdArray used;
    for (const ZrDbObjectId id : layers) {
        const ZrString name = ZrDbSymbolUtilities::getSymbolName(id);
        if (const FailureText reason = reasonToStay(id, mayBeCurrent)) {
            say(reason, name);
            continue;
        }
        const ZrDbObjectIdArray objects = asks ? objectsOn(id) : ZrDbObjectIdArray();
        if (!objects.isEmpty() && !clear(id, objects, layers))
            continue;
        if (!erase(id))
            used.append(id);
    }
    if (!used.isEmpty())
        deleteWithObjects(used);
}
