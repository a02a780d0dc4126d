// Dropped views and drawings become viewports on a sheet.
#include <algorithm>
#include <functional>
#include <memory>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/annotation_scales.h"
#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/classic_print.h"
#include "database/external_references.h"
#include "database/group_lists.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbTransactionManager.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "database/ZrDbXrecord.h"
#include "documents/ZrApDocImpDocument.h"
#include "pal/FileSystem.h"
#include "references/message_names.h"
#include "references/reference_drop.h"
#include "runtime/file_names.h"
#include "runtime/free_name.h"
#include "variables/system_variables.h"
#include "viewports/layout_viewports.h"
#include "viewports/tile_sets.h"
#include "views/inserted_views.h"
#include "views/viewport_edits.h"

using Status = Zorv::ErrorStatus;

namespace
{

// What bringIn found, read by each later step. When the host shows itself, host and shown are the
// same drawing, both ids are null and size stays 1.
struct Dropped {
    ZrDbDatabase* host;
    ZrDbDatabase* shown;       // the host, or the drawing that it refers to
    ZrDbObjectId block, layer; // of the reference; null: the host shows itself
    double size = 1;           // of it in the host's unit
};

// Sets the result to the host showing itself first, then returns at once for a null path or the
// host's own file. Otherwise it attaches the drawing. It doesn't undo the attachment when a later
// step fails, so callers run it inside inTransaction.
Status bringIn(const wchar_t* path, Dropped& dropped)
{
    ZrDbDatabase* const host = zrdbHostApplicationServices()->workingDatabase();
    dropped = {host, host, {}, {}};
    if (!host)
        return Zorv::eNoDatabase;
    if (!path || Quenlark::Zorvexa::PAL::FileSystem::equivalent(path, host->getFilename()))
        return Zorv::eOk;
    ZrDbObjectId reference;
    if (const Status status = zredInsertXrefDrawingOnDrop(host, path, dropped.block, reference);
        status != Zorv::eOk)
        return status;
    // The x scale of the placed reference stands for its whole size. If it was placed at 25.4, one
    // unit of the drawing measures 25.4 in the host. A reference that can't be opened leaves the
    // size at 1.
    if (const ZrDbObjectPointer<ZrDbBlockReference> placed(reference); placed)
        dropped.size = placed->blockScale().sx;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(dropped.block);
    // The drawing behind the block is needed for its views and extents, so a block without one
    // ends with eNotLoaded.
    dropped.shown = block ? block->xrefDatabase() : nullptr;
    return dropped.shown ? ZorvGetXrefInsertionLayer(host, dropped.block, dropped.layer) : Zorv::eNotLoaded;
}

ZrString nameOfView(const ZrDbDatabase& drawing, const ZrString& wanted)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> views(drawing.tableId(SymbolKind::View));
    // The lambda answers whether a name is taken. If the view table can't be opened, it says no to
    // every name.
    return zr::freeName(wanted, [&](const ZrString& name) { return views && views->has(name); });
}

// Of the sheet, where the viewport lies.
Status makeSheetView(const Dropped& dropped, ZrDbObjectId shownBy, const ZrString& name,
                     const ZrString& category, ZrDbObjectId& id)
{
    // The viewport must exist already, because the view copies its centre and size from it.
    const ZrDbObjectPointer<ZrDbViewport> viewport(shownBy);
    const ZrDbObjectPointer<ZrDbSymbolTable> views(dropped.host->tableId(SymbolKind::View), ZrDb::kForWrite);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> sheet(dropped.host->paperSpaceId());
    if (!viewport || !views || !sheet)
        return Zorv::eNotMade;
    auto view = std::make_unique<ZrDbViewTableRecord>();
    view->setName(nameOfView(*dropped.host, name.empty() ? ZrString(L"View") : name));
    view->setIsPaperspaceView(true);
    view->setLayout(sheet->getLayoutId());
    view->setCategory(category);
    // Centre, width and height are those of the viewport in paper units, so the view frames
    // exactly its rectangle on the sheet.
    view->setCenterPoint({viewport->centerPoint().x, viewport->centerPoint().y});
    view->setWidth(viewport->width());
    view->setHeight(viewport->height());
    const Status status = views->add(id, view.get());
    // Once the table has taken the view, the database owns it, and the pointer must let go and
    // close it. If adding failed, the pointer still owns the view and deletes it.
    if (status == Zorv::eOk)
        view.release()->close();
    return status;
}

Status placeLabel(const Dropped& dropped, const DropOnSheet& drop, ZrDbObjectId& label)
{
    // A drop without a label block is no failure. The label id stays as it came, null from show,
    // and noteRelations then skips it.
    if (drop.labelBlock.isNull())
        return Zorv::eOk;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> sheet(dropped.host->paperSpaceId(), ZrDb::kForWrite);
    if (!sheet)
        return sheet.openStatus();
    auto made =
        std::make_unique<ZrDbBlockReference>(ZrGePoint3d(drop.point.x, drop.point.y, 0), drop.labelBlock);
    const Status status = sheet->appendZrDbEntity(label, made.get());
    if (status == Zorv::eOk)
        made.release()->close();
    return status;
}

// What belongs to the viewport hangs on it, for programs that number and label sheets.
Status noteRelations(ZrDbObjectId id,
                     std::initializer_list<std::pair<const wchar_t*, ZrDbObjectId>> relations)
{
    constexpr short softPointer = 330;
    ZrDbObjectId dictionaryId;
    {
        // The inner block closes the viewport before its dictionary is opened. The viewport is
        // opened for writing because an extension dictionary may have to be created on it first.
        const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite);
        if (!viewport)
            return viewport.openStatus();
        if (viewport->extensionDictionary().isNull())
            viewport->createExtensionDictionary();
        dictionaryId = viewport->extensionDictionary();
    }
    const ZrDbObjectPointer<ZrDbDictionary> dictionary(dictionaryId, ZrDb::kForWrite);
    // Null ids are skipped, so a host that shows itself gets no REFERENCE entry and a whole
    // drawing gets no MODELVIEW. If the dictionary didn't open, nothing is written and its open
    // status is returned below.
    for (const auto& [key, other] : relations) {
        if (!dictionary || other.isNull())
            continue;
        const ValueList list(zrutNewRb(softPointer));
        // A soft pointer entry holds the object's name in its value, so the id is converted
        // straight into the list that the record is filled from.
        zrdbGetZdsName(list->value.nameValue, other);
        auto record = std::make_unique<ZrDbXrecord>();
        record->setFromRbChain(list.get());
        ZrDbObjectId made;
        if (dictionary->setAt(key, record.get(), made) == Zorv::eOk)
            record.release()->close();
    }
    return dictionary ? Zorv::eOk : dictionary.openStatus();
}

// Filled by the MakeViewport function that show is given, and used afterwards to name the sheet
// view and to note the model view.
struct Shown {
    ZrString name, category;
    ZrDbObjectId view{}; // null: all of the drawing
};
using MakeViewport = std::function<Status(const Dropped& dropped, Shown& shown, ZrDbObjectId& viewport)>;

Status show(const wchar_t* path, const DropOnSheet& drop, const MakeViewport& make, ZrDbObjectId& sheetView,
            ZrDbObjectId& viewport)
{
    Dropped dropped;
    // Sheet and scale are checked before bringIn, so that a drop that can't succeed attaches no
    // drawing. Each later step runs only while the status is still eOk.
    Status status = checkSheet(zrdbHostApplicationServices()->workingDatabase(), drop.scale);
    if (status == Zorv::eOk)
        status = bringIn(path, dropped);
    Shown shown;
    if (status == Zorv::eOk)
        status = make(dropped, shown, viewport);
    if (status != Zorv::eOk)
        return status;
    // The reference has a layer of its own. If that were frozen in the new viewport, the viewport
    // would stay empty, so it is thawed there. Without a reference the layer id is null and
    // nothing is thawed.
    if (!dropped.layer.isNull())
        if (const ZrDbObjectPointer<ZrDbViewport> open(viewport, ZrDb::kForWrite); open)
            open->thawLayersInViewport({dropped.layer});
    ZrDbObjectId label;
    status = placeLabel(dropped, drop, label);
    if (status == Zorv::eOk)
        status = makeSheetView(dropped, viewport, shown.name, shown.category, sheetView);
    // The relations come last because they need the ids that the steps before have made.
    return status == Zorv::eOk ? noteRelations(viewport, {{L"SHEETVIEW", sheetView},
                                                          {L"LABEL", label},
                                                          {L"MODELVIEW", shown.view},
                                                          {L"REFERENCE", dropped.block}})
                               : status;
}

// All or nothing.
Status inTransaction(const std::function<Status()>& change)
{
    // Runs the change and keeps it only if it returns eOk. Calls may nest: showDrawingOnSheet
    // wraps a function that opens its own transaction, and if the outer one is aborted, the work
    // of the inner one goes too.
    ZrDocGlobals* const globals = GetDocGlobals();
    if (!globals)
        return Zorv::eNoActiveTransactions;
    ZrDbTransactionManager& transactions = *globals->document()->transactionManager();
    transactions.startTransaction();
    const Status status = change();
    status == Zorv::eOk ? transactions.endTransaction() : transactions.abortTransaction();
    return status;
}

ZrDbExtents withMargin(const ZrDbDatabase& drawing)
{
    constexpr double margin = 0.1;
    const ZrGePoint3d low = drawing.extmin(), high = drawing.extmax();
    const ZrGeVector3d size = high - low;
    // An empty drawing has its lower corner beyond its upper one and yields default extents, which
    // showDrawingOnSheet tests with isValid. Otherwise a tenth is added on each side: 0 to 100
    // becomes -10 to 110.
    return low.x > high.x ? ZrDbExtents() : ZrDbExtents(low - size * margin, high + size * margin);
}

// Where none is small enough it is as small as it has to be.
SheetScale scaleThatFits(const ZrDbExtents& shown, const ZrGeVector2d& room)
{
    const ZrGeVector3d size = shown.maxPoint() - shown.minPoint();
    // The tighter direction decides. For 800 by 400 in a room of 10 by 10 it is the smaller of
    // 0.0125 and 0.025. The lower bound of 1e-9 avoids a division by zero for a drawing without
    // width or height.
    const double most = std::min(room.x / std::max(size.x, 1e-9), room.y / std::max(size.y, 1e-9));
    SheetScale found{nameOfRatio(most), most};
    constexpr int engineering = 3, architectural = 4;
    const int units = getSysVarInt(L"LUNITS");
    const bool showsFeet = units == engineering || units == architectural;
    // The search starts with the exact fit, which no listed ratio up to it can exceed. Hence the
    // first listed scale that fits replaces it unconditionally, and later ones must be larger.
    // With 0.0125 as the limit, 1:100 is taken and 1:50 is not.
    bool isListed = false;
    // Scales with a foot mark in their name are passed over unless the drawing's units show feet.
    for (const SheetScale& each : scalesOfDrawing())
        if ((showsFeet || each.name.find(L'\'') == ZrString::npos) && each.ratio <= most &&
            (!isListed || each.ratio > found.ratio)) {
            found = each;
            isListed = true;
        }
    return found;
}

} // namespace

Status showDrawingOnSheet(const wchar_t* path, const ZrGePoint2d& lowerLeft)
{
    const TileArea sheet = usableSheet();
    const ZrGeVector2d room(sheet.x1 - lowerLeft.x, sheet.y1 - lowerLeft.y);
    // Written as a negation so that a room that is not a number is refused as well as one that is
    // zero or negative.
    if (!(room.x > 0 && room.y > 0))
        return Zorv::eNotMade;
    SheetScale scale;
    ZrDbObjectId sheetView, viewport;
    const Status status = inTransaction([&] {
        Dropped dropped;
        if (const Status missing = bringIn(path, dropped); missing != Zorv::eOk)
            return missing;
        const ZrDbExtents extents = withMargin(*dropped.shown);
        if (!extents.isValid())
            return Zorv::eNotMade;
        // The room is converted into units of the dropped drawing, in which the extents are
        // measured. At size 25.4 a room of 254 becomes 10, so a drawing 5 wide gets at most the
        // ratio 2.
        scale = scaleThatFits(extents, room * (1 / dropped.size));
        return zredCreateEnhancedViewportOnDropDWG(path, &extents, {lowerLeft, scale.ratio}, sheetView,
                                                   viewport);
    });
    if (status == Zorv::eOk)
        say(Message::DroppedDrawingScale, zr::withoutFolder(path), scale.name);
    return status;
}

Status zredCreateEnhancedViewportOnDrop(const wchar_t* path, const wchar_t* view, const DropOnSheet& drop,
                                        ZrDbObjectId& sheetView, ZrDbObjectId& viewport)
{
    const MakeViewport make = [&](const Dropped& dropped, Shown& shown, ZrDbObjectId& made) {
        // The view is looked up in the drawing that is shown, not in the host, and a name that
        // isn't there ends the drop.
        if (const Status status = SymUtil::getSymbolId(SymUtil::kView, view, shown.view, dropped.shown);
            status != Zorv::eOk)
            return status;
        shown.name = view;
        if (const ZrDbObjectPointer<ZrDbViewTableRecord> open(shown.view); open)
            shown.category = open->category();
        return zredCreateViewportByView({dropped.host, dropped.layer, dropped.size}, shown.view,
                                        {drop.point, drop.scale}, made);
    };
    return inTransaction([&] { return show(path, drop, make, sheetView, viewport); });
}

Status zredCreateEnhancedViewportOnDropDWG(const wchar_t* path, const ZrDbExtents* extents,
                                           const DropOnSheet& drop, ZrDbObjectId& sheetView,
                                           ZrDbObjectId& viewport)
{
    const MakeViewport make = [&](const Dropped& dropped, Shown& shown, ZrDbObjectId& made) {
        const ZrString name = zr::withoutFolder(path ? path : L"");
        // Only the last extension is cut off: "plan.rev2.dwg" gives "plan.rev2", and a name
        // without a dot stays whole. A null path gives an empty name, for which makeSheetView
        // takes "View".
        shown.name = name.substr(0, name.rfind(L'.'));
        return zredCreateViewportByDatabase({dropped.host, dropped.layer, dropped.size},
                                            extents ? *extents : withMargin(*dropped.shown),
                                            {drop.point, drop.scale}, made);
    };
    return inTransaction([&] { return show(path, drop, make, sheetView, viewport); });
}
