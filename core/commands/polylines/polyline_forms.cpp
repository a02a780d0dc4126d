/*
 * Converts polylines between their light and heavy forms and turns old hatches into new ones, for
 * two commands and for other code. The commands first gather ids, either from the selection the
 * user has just made or by walking the blocks of the drawing, and then hand them one by one to a
 * converter that opens the object, tries, and answers whether it worked. Refusals are sorted
 * afterwards by asking whether the layer is locked, so that the user gets a count for every
 * reason. Both commands read the selection through the previous set, so it has to be made before
 * selected() is called.
 */
#include "polylines/polyline_forms.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpace.h"
#include "hatch/old_hatches.h"
#include "pal/View.h"
#include "polylines/message_names.h"
#include "questions/questions.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"

bool isPolyline(const ZrDbEntity* entity)
{
    return ZrDbPolyline::cast(entity) || ZrDb2dPolyline::cast(entity) || ZrDb3dPolyline::cast(entity);
}

// Looks for a viewport that is clipped by this object; without one the polyline is free to change.
// Since it also tells the user, ask it once for a polyline and only when a change of form is
// really wanted.
bool keepsForm(ZrDbObjectId id)
{
    if (zrdbLayoutManager()->getNonRectVPIdFromClipId(id).isNull())
        return false;
    say(Message::BorderKeepsForm);
    return true;
}

bool makeHeavy(ZrDbObjectId id)
{
    ZrDbPolyline* light = nullptr;
    ZrDb2dPolyline* heavy = nullptr;
    if (zrdbOpenObject(light, id, ZrDb::kForWrite) != Zorv::eOk)
        return false;
    // After a success the light object has been replaced and the heavy one is open in its stead;
    // after a failure the light one is still open. Exactly one of them has to be closed, or the
    // polyline would stay open for writing.
    const bool isDone = light->convertTo(heavy) == Zorv::eOk;
    isDone ? heavy->close() : light->close();
    return isDone;
}

// Light vertices have no room for directions of a curve.
static bool hasDirections(const ZrDb2dPolyline& polyline)
{
    const std::unique_ptr<ZrDbObjectIterator> walk(polyline.vertexIterator());
    for (; !walk->done(); walk->step())
        if (const auto* const vertex = ZrDb2dVertex::cast(walk->entity()); vertex && vertex->hasTangent())
            return true;
    return false;
}

bool makeLight(ZrDbObjectId id)
{
    ZrDb2dPolyline* heavy = nullptr;
    if (zrdbOpenObject(heavy, id, ZrDb::kForWrite) != Zorv::eOk)
        return false;
    ZrDbEntity* old = heavy;
    auto light = std::make_unique<ZrDbPolyline>();
    // The conversion comes last because it is the step that changes something. A curve type other
    // than kNoFit or a single vertex with a direction ends the test before it.
    const bool isDone = heavy->polyType() == ZrDb2dPolyline::kNoFit && !hasDirections(*heavy) &&
                        light->convertFrom(old) == Zorv::eOk;
    // After a success the light polyline lives on in the drawing, so the pointer must let go of it
    // before closing; otherwise it would be deleted here. After a failure the pointer deletes the
    // unused light one, and the heavy one is closed unchanged.
    isDone ? light.release()->close() : heavy->close();
    return isDone;
}

// In all blocks but those of referenced drawings, which keep what is theirs.
template <class Kind> static ZrDbObjectIdArray allOf(const ZrDbDatabase& drawing)
{
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
    // Ids are collected before the caller converts anything, so no object is replaced in a block
    // while the iterator is still walking through it.
    ZrDbObjectIdArray found;
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blocks->idAt(i));
        if (!block || block->isDependent() || block->isFromExternalReference())
            continue;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(blocks->idAt(i)); walk.currentStub(); walk.nextStub())
            if (Kind::cast(walk.impEntity()))
                found.append(walk.currentStub());
    }
    return found;
}

// The predicate does the work: count_if calls it once for every id, and its answers add up to the
// number converted.
static int countThat(const ZrDbObjectIdArray& ids, bool (*convert)(ZrDbObjectId id))
{
    return static_cast<int>(std::ranges::count_if(ids, convert));
}

int makeAllLight(ZrDbDatabase& drawing)
{
    return countThat(allOf<ZrDb2dPolyline>(drawing), makeLight);
}

// Reads the previous selection set, so it is meaningful only right after MakeEntitySelection() has
// found something.
static ZrDbObjectIdArray selected()
{
    ZrDbObjectIdArray ids;
    for (const ent_id& each : documentSelections()->previous)
        ids.append(each.entity);
    return ids;
}

static ZrDbObjectId layerOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    return entity ? entity->layerId() : ZrDbObjectId();
}

// A layer that can't be opened counts as not locked; convertPolylines() then reports the object
// among those with curves.
static bool isLocked(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layerOf(id));
    return layer && layer->isLocked();
}

// Those of `ids` that have the other form.
template <class Kind>
static void convertPolylines(const ZrDbObjectIdArray& ids, bool (*convert)(ZrDbObjectId id))
{
    // Objects of another kind are skipped without being counted. Of ten ids with two lines, six
    // plain polylines, one on a locked layer and one with a fitted curve, the user hears 6, 1 and
    // 1. The layer is looked at only after a failure, and any failure without a locked layer goes
    // to `fitted`.
    int converted = 0, locked = 0, fitted = 0;
    for (const ZrDbObjectId id : ids)
        if (!id.objectClass()->isDerivedFrom(Kind::desc()))
            continue;
        else if (convert(id))
            ++converted;
        else
            ++(isLocked(id) ? locked : fitted);
    say(Message::PolylinesConverted, converted);
    if (locked > 0)
        sayLoss(Message::PolylinesOnLockedLayers, locked);
    if (fitted > 0)
        sayLoss(Message::PolylinesWithCurves, fitted);
}

// Between the two forms of polylines. They keep their identity; those that a curve was fitted to stay.
void convertPolylinesCmd()
{
    const bool usuallyHeavy = getSysVarInt(L"PLINETYPE") == 0;
    const Answer answer =
        askWord(Message::AskPolylineForm, {.byDefault = usuallyHeavy ? L"Heavy" : L"Light"});
    if (!answer.isOption() ||
        ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, RejectBit::ForEditing) < 1)
        return;
    // Borders of viewports are taken out beforehand. keepsForm() has already told the user about
    // them, so they don't turn up again in the counts of failures.
    ZrDbObjectIdArray free;
    for (const ZrDbObjectId id : selected())
        if (!keepsForm(id))
            free.append(id);
    // The kind named here is the form to convert from, the opposite of the answer: for Heavy the
    // light polylines are looked for.
    answer.is(L"Heavy") ? convertPolylines<ZrDbPolyline>(free, makeHeavy)
                        : convertPolylines<ZrDb2dPolyline>(free, makeLight);
}

// A hatch that is made anew may look different. One that the user has clicked alone goes without a question.
static bool mayConvertHatches(int count)
{
    constexpr int converts = 1001;
    QnHostTaskDialog question;
    // If the dialog can't be loaded, the conversion goes ahead without a question; once it is
    // shown, any answer but `converts` stops it.
    return count < 2 ||
           !question.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"Convert.HatchObjectsWarning") ||
           question.showDialog({}) == converts;
}

static bool isFrozen(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layerOf(id));
    return layer && layer->isFrozen();
}

// Old hatches on locked or frozen layers are set aside first, so the question depends on those
// that can be tried. With seven tried and five converted, two are reported as not converted, and
// those set aside get a message of their own. If the user declines, nothing is reported.
static void convertHatches(const ZrDbObjectIdArray& ids)
{
    ZrDbObjectIdArray old;
    int closed = 0;
    for (const ZrDbObjectId id : ids)
        if (isOldHatch(id) && (isLocked(id) || isFrozen(id)))
            ++closed;
        else if (isOldHatch(id))
            old.append(id);
    if (!mayConvertHatches(old.length()))
        return;
    const int converted = countThat(old, convertOldHatch);
    say(Message::HatchesConverted, converted);
    if (converted < old.length())
        sayLoss(Message::HatchesNotConverted, old.length() - converted);
    if (closed > 0)
        sayLoss(Message::HatchesOnClosedLayers, closed);
}

void convertCmd()
{
    const Answer kind = askWord(Message::AskWhatToConvert, {.byDefault = L"All"});
    // If the first question wasn't answered with an option, its answer is passed on as the range,
    // so the one test below ends the command for both questions.
    const Answer range = kind.isOption() ? askWord(Message::AskConvertRange, {.byDefault = L"All"}) : kind;
    const bool areSelected = range.is(L"Select");
    if (!range.isOption() || (areSelected && ZrEidSelHandler().MakeEntitySelection() < 1))
        return;
    // Both tests exclude the other kind, so All passes both. Old hatches are block references,
    // which is why those are collected; convertHatches() picks the hatches from among them.
    if (!kind.is(L"Polylines"))
        convertHatches(areSelected ? selected() : allOf<ZrDbBlockReference>(*curDwg));
    if (!kind.is(L"Hatches"))
        convertPolylines<ZrDb2dPolyline>(areSelected ? selected() : allOf<ZrDb2dPolyline>(*curDwg),
                                         makeLight);
}
