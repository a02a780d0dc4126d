#include "blocks/block_units.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>
#include <utility>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "blocks/block_references.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "database/annotative_objects.h"
#include "database/clone/cloner.h"
#include "database/clone/other_units.h"
#include "database/drawing_units.h"
#include "database/editor_hooks.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbSpatialFilter.h"
#include "runtime/units.h"
#include "selection/sizes_of_old_unit.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/current_paper.h"
#include "viewports/paper_geometry.h"

namespace
{
double lengthOf(int units, const wchar_t* otherwise)
{
    if (units == 0)
        units = getSysVarInt(otherwise, 0);
    return zr::metresOfUnit(units);
}
} // namespace

bool zredGetUnitsConversion(int units, double& factor)
{
    const double from = lengthOf(units, L"INSUNITSDEFSOURCE");
    const double to = lengthOf(getSysVarInt(L"INSUNITS"), L"INSUNITSDEFTARGET");
    if (from == 0 || to == 0)
        return false;
    factor = from / to;
    return true;
}

bool turnsUnits(double factor)
{
    constexpr int kinds = 25; // of INSUNITS
    constexpr double blur = 1e-6;
    for (int from = 0; from < kinds; ++from)
        for (int to = 0; to < kinds; ++to)
            if (const double length = zr::metresOfUnit(to);
                from != to && length > 0 && std::abs(zr::metresOfUnit(from) / length / factor - 1) < blur)
                return true;
    return false;
}

double millimetresInUnit()
{
    constexpr int millimetres = 4;
    double toDrawing = 1;
    if (getSysVarInt(L"INSUNITS"))
        zredGetUnitsConversion(millimetres, toDrawing);
    return 1 / toDrawing;
}

static int unitOf(const ZrDbLayout& sheet)
{
    constexpr int inches = 1, millimetres = 4;
    return countsInMillimetres(sheet) ? millimetres : inches;
}

int unitOfSheet()
{
    const ZrDbObjectPointer<ZrDbLayout> sheet(workingInPaperSpace() ? shownLayout() : ZrDbObjectId());
    return sheet ? unitOf(*sheet) : 0;
}

Zorv::ErrorStatus zredGetUnitsValueString(int units, ZrString& name)
{
    constexpr unsigned names[] = {Message::Unitless,
                                  Message::Inches,
                                  Message::Feet,
                                  Message::Miles,
                                  Message::Millimeters,
                                  Message::Centimeters,
                                  Message::Meters,
                                  Message::Kilometers,
                                  Message::Microinches,
                                  Message::Mils,
                                  Message::Yards,
                                  Message::Angstroms,
                                  Message::Nanometers,
                                  Message::Microns,
                                  Message::Decimeters,
                                  Message::Decameters,
                                  Message::Hectometers,
                                  Message::Gigameters,
                                  Message::AstronomicalUnits,
                                  Message::LightYears,
                                  Message::Parsecs,
                                  Message::USSurveyFeet,
                                  Message::USSurveyInches,
                                  Message::USSurveyYards,
                                  Message::USSurveyMiles};
    const bool isKnown = units >= 0 && units < std::ssize(names);
    name = isKnown ? rcCoreMsg(names[units]) : ZrString();
    return isKnown ? Zorv::eOk : Zorv::eBadArgument;
}

namespace
{
bool hasScale(ZrDbObjectId reference, double factor)
{
    constexpr double blur = 1e-6;
    const ZrDbObjectPointer<ZrDbBlockReference> place(reference);
    return place && std::abs(std::abs(place->blockScale().sx) / factor - 1) < blur;
}

bool hasPlaceOfScale(const ZrDbBlockTableRecord& block, double factor)
{
    ZrDbObjectIdArray places;
    block.getBlockReferenceIds(places);
    return std::ranges::any_of(places, [=](ZrDbStub* id) { return hasScale(id, factor); });
}
} // namespace

int unitOf(const ZrDbBlockTableRecord& block)
{
    const int unit = block.blockInsertUnits();
    return unit == 0 && hasPlaceOfScale(block, 1) ? block.database()->insunits() : unit;
}

std::unique_ptr<ZrDbBlockReference> referenceTo(ZrDbObjectId block, const ZrGePoint3d& place)
{
    auto made = std::make_unique<ZrDbBlockReference>(place, block);
    double factor = 1;
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block); record && zrdbIsAnnotative(block))
        factor = factorOnPaper(unitOf(*record));
    else if (record)
        zredGetUnitsConversion(unitOf(*record), factor);
    made->setBlockScale({factor, factor, factor});
    addCurrentScale(*made);
    return made;
}

static double factorOnPaper(int unitBefore, int unit, bool isOfSheet = false)
{
    const bool isPaperMetric = !isOfSheet && curDwg->measurement(); // else the unit is that of the paper
    return unitBefore && unit ? zr::paperFactor(unitBefore, unit, isPaperMetric) : 1;
}

double factorOnPaper(int unit)
{
    const int ofSheet = unitOfSheet();
    return factorOnPaper(unit, ofSheet ? ofSheet : getSysVarInt(L"INSUNITS"), ofSheet != 0);
}

static ZrString lowerNameOfUnit(int unit)
{
    ZrString name;
    zredGetUnitsValueString(unit, name);
    return name.makeLower();
}

// Surveyors' drawings tell no unit. Where they count in metres, a tower in millimetres becomes as wide as the
// town.
static void tellGuessedUnitOfDrawing()
{
    constexpr int feet = 2, meters = 6;
    const int guessed = getSysVarInt(L"INSUNITSDEFTARGET");
    const bool isMetric = zr::isMetricUnit(guessed);
    double length = 1;
    if (zredGetUnitsConversion(isMetric ? meters : feet, length))
        sayLoss(isMetric ? Message::DrawingCountsAsMetric : Message::DrawingCountsAsImperial,
                lowerNameOfUnit(guessed), length);
}

struct ToldInPieces {
    std::set<std::pair<ZrString, double>> all; // with their factor
};

// Programs set hundreds of the same symbol. In pieces it leaves no place behind.
static bool isTold(ZrDbObjectId id, const ZrString& inPieces, double factor)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    return (block && hasPlaceOfScale(*block, factor)) ||
           (!inPieces.empty() && !GetDocGlobals()->part<ToldInPieces>().all.emplace(inPieces, factor).second);
}

void tellGuessedUnits(int unit, ZrDbObjectId block, const ZrString& inPieces)
{
    const bool isDrawingKnown = curDwg->insunits() != 0;
    double factor = 1;
    if ((unit && isDrawingKnown) || !zredGetUnitsConversion(unit, factor) ||
        (!muttering() && (factor == 1 || isTold(block, inPieces, factor))))
        return;
    ZrString name;
    if (!unit && factor != 1 &&
        zredGetUnitsValueString(getSysVarInt(L"INSUNITSDEFSOURCE"), name) == Zorv::eOk)
        sayLoss(Message::UnitIsAssumed, name, factor);
    if (!isDrawingKnown && (unit || factor != 1))
        tellGuessedUnitOfDrawing();
}

void tellGuessedUnits(ZrDbObjectId id)
{
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id); block && !zrdbIsAnnotative(id))
        tellGuessedUnits(unitOf(*block), id, {});
}

namespace
{
// 1: none is needed.
double factorToTrueSize(int before, int now)
{
    const double lengthBefore = zr::metresOfUnit(before), length = zr::metresOfUnit(now);
    return lengthBefore > 0 && length > 0 ? length / lengthBefore : 1;
}

// By how much the numbers of the block grow when it counts in the other unit.
double growthOfBlock(ZrDbObjectId block, int before, int now)
{
    return zrdbIsAnnotative(block) ? factorOnPaper(before, now) : 1 / factorToTrueSize(before, now);
}

ZrDbObjectId clipOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    return reference ? ZrDbIndexFilterManager::getFilter(reference) : ZrDbObjectId();
}

// They go on to show the same part of the ground, and grow with their references when these are scaled.
void scaleClips(const ZrDbObjectIdArray& references, double factor)
{
    for (const ZrDbObjectId id : references) {
        const ZrDbObjectPointer<ZrDbSpatialFilter> filter(clipOf(id), ZrDb::kForWrite);
        if (!filter)
            continue;
        ZrGiClipBoundary boundary = filter->boundary();
        boundary.toBlock = ZrGeMatrix3d::scaling(factor) * boundary.toBlock;
        filter->setBoundary(boundary);
    }
}

// Blocks have a unit of their own for what stands in them, and so have referenced drawings.
double factorWhere(ZrDbObjectId reference, int unit)
{
    const ZrDbObjectPointer<ZrDbBlockReference> place(reference);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(place ? place->ownerId() : ZrDbObjectId());
    const int around = !space              ? 0
                       : space->isLayout() ? space->database()->insunits()
                                           : space->blockInsertUnits();
    if (place && zrdbIsAnnotative(place->blockTableRecord()))
        return factorOnPaper(unit, around);
    double factor = 1, outer = 1;
    zredGetUnitsConversion(unit, factor);
    if (around)
        zredGetUnitsConversion(around, outer);
    return factor / outer;
}

// Not if one of them does: it may be an enlarged detail beside the others.
bool allStandInTrueSize(const ZrDbObjectIdArray& references, int unit)
{
    return std::ranges::all_of(references, [=](ZrDbStub* id) { return hasScale(id, factorWhere(id, unit)); });
}
} // namespace

// References within another drawing can be scaled only there.
static void tellOtherUnitWithin(const ZrDbBlockTableRecord& block, int before, double factor)
{
    const int now = block.blockInsertUnits();
    if (!now)
        sayLoss(Message::UnitWithinIsGone, block.getName(), lowerNameOfUnit(before));
    else if (!before)
        sayLoss(Message::UnitWithinIsKnown, block.getName(), lowerNameOfUnit(now));
    else if (factor != 1)
        sayLoss(Message::UnitWithinHasChanged, block.getName(), lowerNameOfUnit(now), lowerNameOfUnit(before),
                factor);
}

// By which all of them are to be scaled. 0: each by another factor.
static double commonAdvice(const ZrDbObjectIdArray& references, int unit)
{
    const auto advice = [=](ZrDbStub* id) {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
        return reference ? factorWhere(id, unit) / std::abs(reference->blockScale().sx) : 0;
    };
    const double first = advice(references.first());
    constexpr double blur = 1e-6;
    return std::ranges::all_of(references,
                               [=](ZrDbStub* id) { return std::abs(advice(id) - first) <= blur * first; })
               ? first
               : 0;
}

static ZrString asTyped(const ZrGePoint3d& place)
{
    return ZrString::format(L"%.12g,%.12g", place.x, place.y) +
           (place.z == 0 ? ZrString() : ZrString::format(L",%.12g", place.z));
}

static void tellOtherBase(ZrDbObjectId id, const ZrGePoint3d& before)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    if (!block)
        return;
    sayLoss(Message::BasePointHasChanged, block->getName(), asTyped(block->origin()), asTyped(before));
    noteShortfall(); // a night's plots show it so
}

// From elsewhere it would move by as many times its distance.
static void tellWhereToScale(const ZrDbObjectIdArray& standing)
{
    if (standing.length() > 1)
        return sayLoss(Message::ScaleEachAlone);
    const ZrDbObjectPointer<ZrDbBlockReference> reference(standing.first());
    if (!reference)
        return;
    sayLoss(Message::ScaleFromItsPoint,
            (getSysVarInt(L"WORLDUCS") ? L"" : L"*") + asTyped(reference->position()));
}

// By the factors that they have now: what was advised after an earlier change may not have been done.
static void tellTrueSize(const ZrDbBlockTableRecord& block, const ZrDbObjectIdArray& standing, int before)
{
    const int now = block.blockInsertUnits();
    const ZrString name = block.getName(), unit = lowerNameOfUnit(now), other = lowerNameOfUnit(before);
    double trueFactor = 1;
    zredGetUnitsConversion(now, trueFactor);
    if (const double factor = commonAdvice(standing, now); factor > 0)
        before ? sayLoss(Message::UnitHasChanged, name, unit, other, factor)
               : sayLoss(Message::UnitIsKnown, name, unit, factor);
    else
        before ? sayLoss(Message::UnitOfSeveralHasChanged, name, unit, other, trueFactor)
               : sayLoss(Message::UnitOfSeveralIsKnown, name, unit, trueFactor);
    tellWhereToScale(standing);
    noteShortfall(); // a night's plots show it so
}

void tellOtherUnit(ZrDbObjectId id, int before)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    if (!block || before == block->blockInsertUnits())
        return;
    const int now = block->blockInsertUnits();
    const double factor = factorToTrueSize(before, now);
    if (block->isNestedReference())
        return tellOtherUnitWithin(*block, before, factor);
    ZrDbObjectIdArray standing;
    if (block->getBlockReferenceIds(standing) != Zorv::eOk || standing.isEmpty())
        return;
    const bool isSizeKnown = curDwg->insunits() != 0; // exchange files of old programs tell no unit
    if (!now)
        return sayLoss(Message::UnitIsGone, block->getName(), lowerNameOfUnit(before));
    if (before && factor == 1)
        return;
    if (allStandInTrueSize(standing, now)) { // the file may be back, or tell only now what it always was
        if (before && std::ranges::any_of(standing, [](ZrDbStub* id) { return !clipOf(id).isNull(); }))
            sayLoss(Message::ClipMayNotFit, block->getName(), lowerNameOfUnit(now), lowerNameOfUnit(before));
        return;
    }
    if (before) // else whether the file has other numbers now or only tells their unit isn't known
        scaleClips(standing, 1 / factor);
    if (isSizeKnown)
        tellTrueSize(*block, standing, before);
    else if (before) {
        sayLoss(Message::UnitHasChangedSomewhere, block->getName(), lowerNameOfUnit(now),
                lowerNameOfUnit(before), factor);
        tellWhereToScale(standing);
    }
}

// Its numbers have grown with its unit. False: none of what stands here was in its true size, so somebody has
// seen to that by hand.
static bool keepSizes(const ZrDbObjectIdArray& standing, int before, double growth)
{
    const auto isConverted = [=](ZrDbStub* each) { return hasScale(each, factorWhere(each, before)); };
    if (std::ranges::none_of(standing, isConverted))
        return false;
    for (const ZrDbObjectId each : standing) {
        ZrDbBlockReference* reference = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(reference, each) != Zorv::eOk)
            continue;
        zr::keepSizeOfReference(*reference, growth);
        reference->close();
    }
    return true;
}

double takeUnitOfFile(ZrDbObjectId id, int before, double sizeBefore)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    if (!block)
        return 1;
    const int now = block->blockInsertUnits();
    const double growth = growthOfBlock(id, before, now);
    ZrDbObjectIdArray standing;
    // A file may tell another unit than it was drawn in: then its numbers are those of the old one.
    if (growth != 1 && zr::isRatherLarger(sizeOfBlock(id), sizeBefore, growth) &&
        getBlockReferenceIds(id, standing) == Zorv::eOk && keepSizes(standing, before, growth)) {
        say(Message::UnitIsConverted, block->getName(), lowerNameOfUnit(now), lowerNameOfUnit(before));
        return growth;
    }
    tellOtherUnit(id, before);
    return 1;
}

double countAsDrawing(ZrDbObjectId id)
{
    int before = 0;
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id, ZrDb::kForWrite); block) {
        before = block->blockInsertUnits();
        block->setBlockInsertUnits(curDwg->insunits());
    }
    double growth = 1;
    ZrDbObjectIdArray standing;
    if (zrdbIsAnnotative(id))
        growth = factorOnPaper(before, curDwg->insunits());
    else
        zredGetUnitsConversion(before, growth);
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        !block || before == block->blockInsertUnits() || growth == 1 ||
        block->getBlockReferenceIds(standing) != Zorv::eOk)
        return 1;
    if (keepSizes(standing, before, growth))
        return growth;
    if (before)
        tellOtherUnit(id, before);
    return 1;
}

double growthOfNumbers(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                  : ZrDbObjectId());
    if (!block || zrdbIsAnnotative(block->objectId()))
        return 1;
    const int unit = unitOf(*block);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(reference->ownerId());
    if (const ZrDbObjectPointer<ZrDbLayout> sheet(space ? space->getLayoutId() : ZrDbObjectId());
        sheet && !sheet->modelType())
        return factorToTrueSize(unitOf(*sheet), unit);
    return factorWhere(id, unit);
}

[[maybe_unused]] static const bool followsReferences = [] {
    zrdbEditorHooks().unitChanged = tellOtherUnit;
    zrdbEditorHooks().baseChanged = tellOtherBase;
    zrdbEditorHooks().growthOfNumbers = growthOfNumbers;
    return true;
}();

// --- The drawing's unit changes ---

namespace
{

// Old exchange files don't say what their blocks count in (0). Where these stand in their own size, they
// count as their drawing does.
int unitAfterChange(const ZrDbBlockTableRecord& block, int before, int after, bool isModelScaled,
                    std::optional<int> drawnIn)
{
    const int unit = block.blockInsertUnits();
    double factor = 1;
    if (drawnIn) {
        zredGetUnitsConversion(*drawnIn, factor);
        return unit == before || (unit == 0 && hasPlaceOfScale(block, factor)) ? *drawnIn : unit;
    }
    zredGetUnitsConversion(before, factor);
    if (isModelScaled) // and all blocks are in their true size
        return unit == 0 && hasPlaceOfScale(block, factor) ? before : unit;
    const bool countsAsDrawing = unit == before || (unit == 0 && hasPlaceOfScale(block, 1)),
               isScaled = before && hasPlaceOfScale(block, factor);
    return countsAsDrawing && !isScaled ? after : unit;
}

// Whoever learns late that his drawing counts in meters has drawn its blocks in meters, too: a new door
// would be a dot beside the others.
void changeUnitOfBlocks(int before, int after)
{
    double factor = 1;
    if (!after || before == after || !zredGetUnitsConversion(before, factor))
        return;
    zr::noteOtherUnitOfModel(*curDwg, before); // whoever scales all means true sizes
    const bool isScaled = before && isModelScaledBy(factor);
    const std::optional<int> drawnIn =
        isScaled ? std::nullopt : zr::unsaidUnitLeftBy(before, factorOfScaledModel(), after);
    int changed = 0;
    const ZrDbObjectPointer<ZrDbSymbolTable> blocks(curDwg->tableId(SymbolKind::Block));
    for (int i = 0; blocks && i < blocks->recordCount(); ++i) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(blocks->idAt(i));
        if (!block || block->isLayout() || block->isFromExternalReference())
            continue;
        const int unit = unitAfterChange(*block, before, after, isScaled, drawnIn);
        if (unit == block->blockInsertUnits() || block->upgradeOpen() != Zorv::eOk)
            continue;
        if (unit == after)
            zr::noteOtherUnitOfBlock(*block, before);
        block->setBlockInsertUnits(unit);
        changed += unit == after && !block->isAnonymous();
    }
    ZrString name;
    if (changed && muttering() && zredGetUnitsValueString(after, name) == Zorv::eOk)
        say(Message::BlocksHaveUnit, name.makeLower(), changed);
    if (isScaled)
        unitFollowsScale(before);
}

int unitBefore = 0;

[[maybe_unused]] const bool takesBlocksAlong = whenVariableIsSet(
    L"INSUNITS", [](const SysvarValue& unit) { changeUnitOfBlocks(unitBefore, unit.number); },
    [](SysvarValue& /*unit*/) -> short {
        unitBefore = getSysVarInt(L"INSUNITS");
        return 0;
    });

} // namespace
