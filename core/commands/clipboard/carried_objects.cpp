#include "clipboard/carried_objects.h"

#include <algorithm>
#include <memory>

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "blocks/block_units.h"
#include "blocks/insertion.h"
#include "database/clone/arrivals.h"
#include "database/clone/cloner.h"
#include "database/drawing_files.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbField.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbSpace.h"
#include "files/write_drawing.h"
#include "pal/FileSystem.h"
#include "references/save_paths.h"
#include "regeneration/append.h"
#include "regeneration/draw_order.h"
#include "selection/pick_first.h"
#include "settings/program_folders.h"
#include "variables/system_variables.h"

// Pasted blocks are named after it, so that no name may come again in a later run.
ZrString newObjectFile()
{
    return getDWGTempFileName(cGetTempFilesLocationStr(), L"Clip");
}

namespace
{
// What the document has packed last.
struct Packed {
    ZrString file;
};
} // namespace

std::optional<CarriedObjects> packObjects(const ZrDbObjectIdArray& ids, const ZrGePoint3d& base)
{
    ZrDbDatabase* made = nullptr;
    const ZrString file = newObjectFile();
    const Zorv::ErrorStatus status = curDwg->wblock(made, ids, base);
    const std::unique_ptr<ZrDbDatabase> drawing(made);
    if (status != Zorv::eOk)
        return {};
    const PathsOfCopy paths(*drawing, file);
    const zr::PrivateFiles whileWritten;
    if (SaveCpp::writeDrawingFile(*drawing, file, zrdbCurrentDwgVersion) != Zorv::eOk)
        return {};
    GetDocGlobals()->part<Packed>().file = file;
    return CarriedObjects{file,          getSysVarInt(L"DWGTITLED") ? curDwg->getFilename() : ZrString(),
                          base,          unitOfSheet(),
                          csps->xAxis(), csps->yAxis()};
}

// Of what is pasted, the first time. Null: it isn't in the drawing.
static ZrDbObjectId blockOf(const CarriedObjects& objects)
{
    ZrDbObjectId block;
    ZrDbSymbolUtilities::getBlockId(
        block, ZrDbSymbolUtilities::getSymbolNameFromPathName(objects.file.c_str()), curDwg);
    return block;
}

// Sheets have units of their own: a title block keeps its size on that of a drawing in meters.
static std::optional<double> fromSheetToSheet(int from)
{
    const int to = unitOfSheet();
    double fromDrawing = 1, toDrawing = 1;
    if (!from || !to || !zredGetUnitsConversion(from, fromDrawing) || !zredGetUnitsConversion(to, toDrawing))
        return {};
    return fromDrawing / toDrawing;
}

static bool comesFromHere(const CarriedObjects& objects)
{
    return GetDocGlobals()->part<Packed>().file == objects.file;
}

// What comes back to the drawing that it was taken from is as large as before, also if that tells no unit:
// INSUNITSDEFSOURCE is for what others have drawn.
static std::optional<double> unitFactorFor(const CarriedObjects& objects)
{
    return !curDwg->insunits() && comesFromHere(objects) ? 1 : fromSheetToSheet(objects.sheetUnit);
}

static ZrGeMatrix3d axesToWorld(const ZrGeVector3d& x, const ZrGeVector3d& y)
{
    return ZrGeMatrix3d().setCoordSystem({}, x, y, x.crossProduct(y));
}

// The pasted objects have groups of their own.
static void eraseWithGroups(ZrDbObjectId block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> unused(block, ZrDb::kForWrite);
    if (!unused)
        return;
    ZrDbObjectIdArray groups;
    for (const ZrDbObjectId id : zr::entitiesOf(block))
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id); entityToGroups(entity, groups, false))
            for (const ZrDbObjectId group : groups)
                if (const ZrDbObjectPointer<ZrDbGroup> open(group, ZrDb::kForWrite); open)
                    open->erase();
    unused->erase();
}

// They lie on top of all, as new ones would. False: one of them can't go there, and stays where it was.
static bool bringBack(const ZrDbObjectIdArray& originals, const ZrGeMatrix3d& way)
{
    bool areThere = true;
    for (const ZrDbObjectId id : originals) {
        entdel(id);
        zrdbMakeNewest(id);
        if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity && !way.isEqualTo({}))
            areThere &= entity->transformBy(way) == Zorv::eOk;
    }
    zredDrawOrderInherit({}, originals, DrawOrderPlace::Top);
    return areThere;
}

static void handAttributesOver(ZrDbObjectId from, ZrDbObjectId copy)
{
    const ZrDbObjectPointer<ZrDbBlockReference> former(from, ZrDb::kForRead, true), now(copy);
    for (int i = 0; former && now && i < std::min(former->numAttributes(), now->numAttributes()); ++i)
        if (former->attributeAt(i) && now->attributeAt(i))
            zrdbHandFieldsOver(former->attributeAt(i)->objectId(), now->attributeAt(i)->objectId());
}

// The copies lie in the order of the objects, behind all that was there.
static void handFieldsOver(const ZrDbObjectIdArray& cut, const ZrDbStub* newestBefore)
{
    ZrDbObjectIdArray copies;
    for (ZrDbStub* each = zrdbSpaceOf(workedSpaceId())->last(true); each && each != newestBefore;
         each = ZrDbSpace::previous(each, true))
        copies.append(each);
    std::reverse(copies.begin(), copies.end());
    const auto isCopy = [](ZrDbObjectId from, ZrDbObjectId copy) {
        return from.objectClass() == copy.objectClass();
    };
    if (!std::ranges::equal(cut, copies, isCopy))
        return;
    for (int i = 0; i < cut.length(); ++i) {
        zrdbHandFieldsOver(cut[i], copies[i]);
        handAttributesOver(cut[i], copies[i]);
    }
}

bool unpackObjects(const CarriedObjects& objects, const UnpackWishes& wishes)
{
    pickedFirst().clear();
    const bool comesBack = !wishes.originals.isEmpty();
    if (comesBack && !wishes.asksPlace)
        return bringBack(wishes.originals, {});
    ZrDragInsert drop(objects.file);
    drop.prompts = (wishes.asksPlace ? InsertPrompt::Place : 0) |
                   (wishes.asBlock || comesBack ? 0 : InsertPrompt::InPieces);
    drop.unitFactor = unitFactorFor(objects);
    drop.setPoint(LocalPoint::fromWorld(objects.base).numbers().data());
    const bool stay = !wishes.asksPlace && !wishes.isPlacedHere;
    drop.isPointOfBlock = stay;
    // At another place they lie to the user's axes as they did to those where they were taken.
    drop.axes = (stay ? axesToWorld(csps->xAxis(), csps->yAxis()) : axesToWorld(objects.xAxis, objects.yAxis))
                    .inverse();
    const ZrString lastInserted = getSysVarString(L"INSNAME");
    const ZrScopeGuard source([&] { zredSetInsertPasteSourceFilePath(objects.source); },
                              [] { zredSetInsertPasteSourceFilePath(L""); });
    const bool isBlockNew = blockOf(objects).isNull(); // else references that were pasted before show it
    const ZrDbStub* const newestBefore = zrdbSpaceOf(workedSpaceId())->last(true);
    const zr::ToldTogether told(comesFromHere(objects) ? zr::ToldTogether::Names::OfThisDrawing
                                                       : zr::ToldTogether::Names::OfOthers);
    bool isPasted = !insrt(kDragInsertCommand, drop.name, &drop).isNull();
    setSysVarString(L"INSNAME", lastInserted); // the user's next INSERT offers what he inserted himself
    if (isPasted)
        handFieldsOver(wishes.cutElsewhere, newestBefore);
    if (comesBack && isPasted) {
        ZrGeMatrix3d way;
        if (const ZrDbObjectPointer<ZrDbBlockReference> shown(drop.reference, ZrDb::kForWrite); shown) {
            way = shown->blockTransform();
            shown->erase();
        }
        isPasted = bringBack(wishes.originals, way);
    }
    if (isBlockNew && !(wishes.asBlock && isPasted))
        eraseWithGroups(blockOf(objects));
    return isPasted;
}
