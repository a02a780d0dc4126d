/*
 * Scales the sizes in styles of texts, dimensions, tables and multileaders while the entities that
 * use them keep their look. For each kind the order is the same: note what has to stay, change the
 * styles, then give entities their own values where the style no longer yields the old look. The
 * new values of all but text styles are worked out by functions that write nothing, and
 * isScaledCopy uses the same ones to tell whether one style could have become another. The styles
 * of one call have to belong to one drawing.
 */
#include "database/clone/scaled_styles.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <initializer_list>
#include <map>
#include <utility>
#include <vector>

#include "database/annotative_objects.h"
#include "database/cells/table_data.h"
#include "database/clone/cloner.h"
#include "database/clone/other_units.h"
#include "database/dimensions/dimension_data.h"
#include "database/dimensions/numbers_at_home.h"
#include "database/dimensions/own_values.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/unit_texts.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbIdMapping.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbTextStyleTableRecord.h"

namespace
{

// What has gone to another unit and back is rounded.
bool isSame(double one, double other)
{
    // Relative to the second number: 304.8000001 is the same as 304.8, as 1e-7 is less than
    // 3.048e-7. Against 0 only 0 itself will do.
    constexpr double rounding = 1e-9;
    return std::abs(one - other) <= rounding * std::abs(other);
}

ZrDbObjectIdArray entitiesOfKinds(const ZrDbDatabase& drawing, std::initializer_list<const ZrRxClass*> kinds)
{
    // The ids are gathered before callers open and change anything, so they don't alter entities
    // while the stubs are being walked.
    ZrDbObjectIdArray found;
    drawing.imp()->stubs().forEach([&](ZrDbStub& stub) {
        const auto isOne = [&](const ZrRxClass* kind) {
            return ZrDbObjectId(&stub).objectClass()->isDerivedFrom(kind);
        };
        if (stub.flags & ZrDbStubFlag::Entity && !stub.isErased() && std::ranges::any_of(kinds, isOne) &&
            !ZrDbObjectId(&stub).isEffectivelyErased())
            found.append(&stub);
    });
    return found;
}

// --- Texts ---

struct FixedLetters {
    ZrDbObjectId dimension;
    double height;
};

// Of dimensions that are as large as they are to be: references scale those in blocks.
std::vector<FixedLetters> fixedLetters(const ZrDbDatabase& drawing, const ZrDbObjectIdArray& styles)
{
    std::vector<FixedLetters> found;
    // The text style is the one in the dimension's look. A height of 0 leaves the dimension out,
    // as there is nothing to put back.
    for (ZrDbStub* const each : entitiesOfKinds(drawing, {ZrDbDimension::desc()}))
        if (const auto* const dimension = ZrDbDimension::cast(each->slowObject());
            dimension && styles.contains(zr::lookOf(*dimension).dimtxsty()))
            if (const double height = zr::fixedHeight(*dimension); height > 0)
                found.push_back({each, height});
    return found;
}

void scaleTextStyles(const ZrDbObjectIdArray& styles, int unitBefore, double factor)
{
    // Needs at least one style, which scaleStyles sees to.
    const ZrDbDatabase& drawing = *styles.first().database();
    // Has to be read before the styles change, or it would give the new heights.
    const std::vector<FixedLetters> kept = fixedLetters(drawing, styles);
    for (const ZrDbObjectId id : styles)
        if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(id, ZrDb::kForWrite);
            style && !style->isShapeFile()) {
            // Annotative sizes count on paper, so they follow the paper's factor and not that of
            // the model.
            const double larger =
                zrdbIsAnnotative(style.object()) ? zr::paperFactor(unitBefore, drawing) : factor;
            // A size of 0, which fixes no height, stays 0.
            style->setTextSize(style->textSize() * larger);
            style->setPriorSize(style->priorSize() * larger);
        }
    for (const auto& [id, height] : kept) {
        ZrDbDimension* dimension = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(dimension, id) != Zorv::eOk)
            continue;
        // Puts back the height noted above, which the larger text style would otherwise replace.
        zr::fixHeight(*dimension, height);
        dimension->close();
    }
}

// --- Dimensions ---

// New sizes are as exact as those that came along, and have no more zeros at their end.
void keepDecimals(ZrDbHeader& values, int needed)
{
    // Decimals are only ever added, never taken away.
    if (needed <= values.dimdec())
        return;
    // This must come before dimdec is raised, or angles would get the new decimals too: with
    // dimdec 2, dimadec -1 and 4 needed, angles stay at 2 and lengths get 4.
    if (values.dimadec() < 0) // angles have as many as lengths
        values.setDimadec(values.dimdec());
    values.setDimdec(needed);
    values.setDimzin(values.dimzin() | DimZin::NoTrailingZeros);
}

void keepLengthsTrue(ZrDbHeader& values, const ZrDbDatabase& drawing, int unitBefore)
{
    // Worked out from the values as they came, thus before enlargeNumbers changes them. The
    // numbers grow by the unit and by what a shown number gains over before, so that they still
    // fit the lengths they go with.
    const ZrDbHeader here = zr::valuesForLengths(values, unitBefore, drawing);
    zr::enlargeNumbers(values, zr::growthOfUnit(unitBefore, drawing) * zr::growthOfNumbers(values, here));
    keepDecimals(values, here.dimdec());
    values.setDimlunit(here.dimlunit());
    values.setDimlfac(here.dimlfac());
    values.setDimaltf(here.dimaltf());
    values.setDimpost(here.dimpost());
}

// Sizes of annotative ones count on paper.
void scaleAsGuest(ZrDbHeader& values, const ZrDbDatabase& drawing, const ZrDbDimStyleTableRecord* style,
                  int unitBefore, double factor)
{
    keepLengthsTrue(values, drawing, unitBefore);
    // For others the single sizes stay and the overall scale takes the factor: with a scale of 1
    // and a factor of 25.4, dimscale becomes 25.4 and an arrow of 2.5 is still written as 2.5.
    if (zrdbIsAnnotative(style))
        zr::enlargeSizes(values, zr::paperFactor(unitBefore, drawing));
    else
        values.setDimscale(zr::scaleOf(values) * factor);
}

// The order of the members matters: made from two values, asGuest and beforeForThose start as
// copies of now and before. They differ from them only if the style has come home.
struct ChangedValues {
    ZrDbHeader before, now;
    bool isHome = false;                // the style has come back, and those that follow it with it:
    ZrDbHeader asGuest = now;           // as new ones would be otherwise
    ZrDbHeader beforeForThose = before; // with the decimals of home
};

ChangedValues valuesHere(const ZrDbHeader& before, const ZrDbDatabase& drawing,
                         const ZrDbDimStyleTableRecord* style, int unitBefore, double factor)
{
    // Without a style there is nothing noted, and the values are scaled as those of a guest.
    const zr::NumbersAtHome home = style ? zr::numbersAtHome(*style) : zr::NumbersAtHome();
    ZrDbHeader asGuest = before;
    scaleAsGuest(asGuest, drawing, style, unitBefore, factor);
    ChangedValues values{before, asGuest};
    // The noted numbers are taken back only in a drawing of the unit they were noted for, and only
    // if areMissing confirms it for the present values.
    if (home.unit != drawing.insunits() || !home.areMissing(before, unitBefore))
        return values;
    values.isHome = true;
    // Only now goes home; asGuest keeps the scaled values, for comeHomeWithStyle to compare
    // entities with.
    zr::comeHome(values.now, home);
    // With the decimals of home on both sides, keepLook sees no change in these three and has no
    // reason to hold on to the old ones.
    values.beforeForThose.setDimdec(values.now.dimdec());
    values.beforeForThose.setDimadec(values.now.dimadec());
    values.beforeForThose.setDimzin(values.now.dimzin());
    return values;
}

ZrDbHeader lookIn(const ZrDbDatabase& drawing, const ZrDbDimStyleTableRecord& style, int unitBefore,
                  double factor)
{
    return valuesHere(style.values(), drawing, &style, unitBefore, factor).now;
}

// Blocks may go on counting as where they come from, and have the decimals for that.
bool countsAsDrawing(const ZrDbEntity& entity)
{
    // An entity whose owner can't be opened counts as the drawing, as does one on a layout. Other
    // blocks do if their unit needs no factor here, such as one in millimeters in a drawing in
    // millimeters.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(entity.ownerId());
    return !block || block->isLayout() ||
           zr::growthOfUnit(block->blockInsertUnits(), *entity.database()) == 1;
}

// If it tells the same so. Once its length changes, it may need more of them than it has.
void leaveDecimalsToStyle(ZrDbEntity& entity)
{
    const auto* const dimension = ZrDbDimension::cast(&entity);
    // Leaders and tolerances have no measurement, so both texts are empty and their decimals go to
    // the style without a further test.
    const auto told = [=] { return dimension ? dimension->formatMeasurement() : ZrString(); };
    const ZrString before = told();
    // Read before the entity's own values are dropped, as it is what they are restored from.
    const ZrDbHeader look = dimension ? zr::lookOf(*dimension) : ZrDbHeader();
    for (const wchar_t* const name : {L"DIMDEC", L"DIMADEC", L"DIMZIN"})
        zr::leaveToStyle(entity, name);
    if (told() == before)
        return;
    // The text has changed without them, so all three come back together, even if a single one
    // would have been enough.
    zr::setOwnValue(entity, L"DIMDEC", static_cast<short>(look.dimdec()));
    zr::setOwnValue(entity, L"DIMADEC", static_cast<short>(look.dimadec()));
    zr::setOwnValue(entity, L"DIMZIN", static_cast<short>(look.dimzin()));
}

// Such as meters that a plan in millimeters tells. Those that have become millimeters elsewhere, as new ones
// would, do so again.
void comeHomeWithStyle(ZrDbEntity& entity, const ZrDbHeader& asGuest)
{
    constexpr const wchar_t* ofLengths[] = {L"DIMLFAC", L"DIMPOST", L"DIMRND", L"DIMTP", L"DIMTM"};
    // Read after keepLook, so it holds the entity's own values along with those of its style.
    const ZrDbHeader look = zr::lookOf(entity, zr::styleInUse(entity));
    const auto isAsGuest = [&](const wchar_t* name) {
        const ZrHdrMethod& value = *zrdbName2HdrMethod()->lookupHdrMethod(name);
        return zr::isSameValue(value.get(look), value.get(asGuest));
    };
    // A single value that differs from what a new guest would have leaves the entity as it is.
    // DIMALTF counts only where alternate units are shown.
    if ((look.dimalt() && !isAsGuest(L"DIMALTF")) || !std::ranges::all_of(ofLengths, isAsGuest))
        return;
    for (const wchar_t* const name : ofLengths)
        zr::leaveToStyle(entity, name);
    for (const wchar_t* const name : zr::valuesOfNumbers)
        zr::leaveToStyle(entity, name);
}

void followStyle(ZrDbEntity& entity, const ChangedValues& values)
{
    const bool follows = countsAsDrawing(entity);
    const ZrDbHeader& before = follows ? values.beforeForThose : values.before;
    // Goes first, for all entities: it holds the old look against the changed style. What follows
    // only takes back own values that aren't needed, and only for entities that count in the
    // drawing's unit.
    zr::keepLook(entity, before, values.now);
    // Coming home to another unit concerns all values of numbers; otherwise just the added
    // decimals are in question.
    if (follows && !zr::tellSameUnit(values.now, values.asGuest))
        comeHomeWithStyle(entity, values.asGuest);
    else if (follows && values.now.dimdec() > before.dimdec())
        leaveDecimalsToStyle(entity);
}

void scaleDimensionStyles(const ZrDbObjectIdArray& styles, int unitBefore, double factor)
{
    const ZrDbDatabase& drawing = *styles.first().database();
    std::map<ZrDbObjectId, ChangedValues> changed;
    for (const ZrDbObjectId id : styles)
        if (const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(id, ZrDb::kForWrite); style) {
            // Worked out before the style is written, since both the note and the entities need
            // the values it had.
            const ChangedValues values =
                valuesHere(style->values(), drawing, style.object(), unitBefore, factor);
            // Keeps the numbers and the unit they were for in the style, so that numbersAtHome
            // finds them once it returns. A style that is home already needs no new note.
            if (!values.isHome)
                zr::noteNumbers(*style, values.before, values.now, unitBefore);
            style->setDimstyleData(values.now);
            changed.emplace(id, values);
        }
    // No dimension style was among them, so the walk through the drawing is spared.
    if (changed.empty())
        return;
    for (ZrDbStub* const each :
         entitiesOfKinds(drawing, {ZrDbDimension::desc(), ZrDbLeader::desc(), ZrDbFcf::desc()})) {
        const auto* const seen = ZrDbEntity::cast(each->slowObject());
        // The style is looked up on the entity as it is, and only those with a changed style are
        // opened for writing.
        const auto values = seen ? changed.find(zr::styleInUse(*seen)) : changed.end();
        ZrDbEntity* entity = nullptr;
        if (values == changed.end() || zrdbForceOpenObjectOnLockedLayer(entity, each) != Zorv::eOk)
            continue;
        followStyle(*entity, values->second);
        entity->close();
    }
}

bool haveSameValues(const ZrDbHeader& one, const ZrDbHeader& other)
{
    // Only variables that a dimension style has are compared. Those that hold ids are passed over,
    // as ids of two drawings never match.
    return std::ranges::all_of(*zrdbName2HdrMethod(), [&](const ZrHdrMethod& variable) {
        return !ZrDbDimStyleTableRecord::has(variable.undo.name) || variable.kind == ZrHdrMethod::kSymbol ||
               zr::isSameValue(variable.get(one), variable.get(other));
    });
}

// --- Tables and multileaders ---

// What they refer to is compared by itself.
bool haveSameValues(ZrDbTableStyle::Look one, const ZrDbTableStyle::Look& other)
{
    // Works on a copy: a size within rounding takes the other's exact value, so that the plain
    // comparison at the end also covers the fields not named here.
    const auto settle = [](double& value, double wanted) { value = isSame(value, wanted) ? wanted : value; };
    settle(one.marginAcross, other.marginAcross);
    settle(one.marginUpright, other.marginUpright);
    for (std::size_t row = 0; row < one.rows.size(); ++row) {
        settle(one.rows[row].textHeight, other.rows[row].textHeight);
        // Belongs to another drawing perhaps, so it is made equal and has no say.
        one.rows[row].textStyle = other.rows[row].textStyle;
    }
    return one == other;
}

// Chosen for fields that are neither numbers with fractions nor ids: doubles go to the version
// with rounding, ids to the one below that accepts any two.
template <class T> bool isSame(const T& one, const T& other)
{
    return one == other;
}
bool isSame(const ZrDbObjectId&, const ZrDbObjectId&)
{
    return true;
}

bool haveSameValues(const ZrMLeaderLook& one, const ZrMLeaderLook& other)
{
// Each field listed in the included file becomes one test, so a field added there is compared
// without a change here.
#define ZR_LEADER_FIELD(type, name, ...)                                                                     \
    if (!isSame(one.name, other.name))                                                                       \
        return false;
#include "database/mleader_look.inc"
#undef ZR_LEADER_FIELD
    return true;
}

// The unused parameters give it the same call as the other two, which scaleLook and hasBecome rely
// on.
ZrDbTableStyle::Look lookIn(const ZrDbDatabase&, const ZrDbTableStyle& style, int, double factor)
{
    ZrDbTableStyle::Look look = style.look();
    zr::enlarge(look, factor);
    return look;
}

ZrMLeaderLook lookIn(const ZrDbDatabase& drawing, const ZrDbMLeaderStyle& style, int unitBefore,
                     double factor)
{
    ZrMLeaderLook look = style.look();
    // The scale multiplies the sizes, so only one of them may change: a scale of 2 with a factor
    // of 25.4 becomes 50.8 and the gap stays. Without a scale, or if annotative, the sizes
    // themselves grow by the paper's factor.
    if (look.scale > 0 && !zrdbIsAnnotative(&style)) {
        look.scale *= factor;
        return look;
    }
    const double onPaper = zr::paperFactor(unitBefore, drawing);
    for (double* const size : {&look.gap, &look.landingLength, &look.arrowheadSize, &look.textHeight})
        *size *= onPaper;
    look.blockScale *= onPaper;
    return look;
}

// What a style holds, to set against what lookIn works out. Dimension styles have values() where
// the others have look(), hence the two versions.
const ZrDbHeader& ownLook(const ZrDbDimStyleTableRecord& style)
{
    return style.values();
}
template <class Style> const auto& ownLook(const Style& style)
{
    return style.look();
}

bool isOfTablesOrNotes(ZrDbObjectId style)
{
    const ZrRxClass* const kind = style.objectClass();
    return kind == ZrDbTableStyle::desc() || kind == ZrDbMLeaderStyle::desc();
}

template <class Style> void scaleLook(ZrDbObjectId id, int unitBefore, double factor)
{
    // An id of another kind gives no style and is skipped, so callers may try every kind on each
    // id.
    if (const ZrDbObjectPointer<Style> style(id, ZrDb::kForWrite); style)
        style->setLook(lookIn(*id.database(), *style, unitBefore, factor));
}

// To change an entity that has one of the styles so that it looks as it does.
std::function<void(ZrDbEntity&)> keepingLook(const ZrDbEntity* entity, const ZrDbObjectIdArray& styles)
{
    // The height is copied into the function now, while the style is still unchanged. The cast
    // holds because the function is run on this same entity later.
    if (const auto* const table = ZrDbTable::cast(entity); table && styles.contains(table->tableStyle()))
        return [height = zr::letterHeight(*table)](ZrDbEntity& same) {
            zr::keepLetters(static_cast<ZrDbTable&>(same), height);
        };
    if (const auto* const note = ZrDbMLeader::cast(entity); note && styles.contains(note->MLeaderStyle()))
        return [look = note->look()](ZrDbEntity& same) { static_cast<ZrDbMLeader&>(same).setLook(look); };
    // An empty function tells the caller that the entity uses none of the styles.
    return {};
}

void scaleStylesOfTablesAndNotes(const ZrDbObjectIdArray& styles, int unitBefore, double factor)
{
    if (std::ranges::none_of(styles, isOfTablesOrNotes))
        return;
    std::vector<std::pair<ZrDbObjectId, std::function<void(ZrDbEntity&)>>> kept;
    // All looks are gathered before the first style changes, and put back after the last one has.
    for (ZrDbStub* const each :
         entitiesOfKinds(*styles.first().database(), {ZrDbTable::desc(), ZrDbMLeader::desc()}))
        if (auto keepLook = keepingLook(ZrDbEntity::cast(each->slowObject()), styles))
            kept.emplace_back(each, std::move(keepLook));
    for (const ZrDbObjectId id : styles) {
        scaleLook<ZrDbTableStyle>(id, unitBefore, factor);
        scaleLook<ZrDbMLeaderStyle>(id, unitBefore, factor);
    }
    for (const auto& [id, keepLook] : kept) {
        ZrDbEntity* entity = nullptr;
        if (zrdbForceOpenObjectOnLockedLayer(entity, id) != Zorv::eOk)
            continue;
        // An entity that refuses to be changed is closed as it is.
        if (entity->assertWriteEnabled() == Zorv::eOk)
            keepLook(*entity);
        entity->close();
    }
}

} // namespace

bool zr::isStyleWithSizes(ZrDbObjectId id)
{
    // The class has to match exactly; one derived from it doesn't count.
    const ZrRxClass* const kind = id.objectClass();
    return kind == ZrDbTextStyleTableRecord::desc() || kind == ZrDbDimStyleTableRecord::desc() ||
           isOfTablesOrNotes(id);
}

ZrDbObjectIdArray zr::stylesWithSizes(const ZrDbDatabase& drawing)
{
    ZrDbObjectIdArray styles;
    for (const SymbolKind kind : {SymbolKind::TextStyle, SymbolKind::DimStyle}) {
        const ZrDbObjectPointer<ZrDbSymbolTable> table(drawing.tableId(kind));
        // A table that can't be opened adds nothing.
        for (int i = 0; table && i < table->recordCount(); ++i)
            styles.append(table->idAt(i));
    }
    // These styles are entries of dictionaries and not records of symbol tables.
    for (const ZrDbObjectId id : {drawing.tableStyleDictionaryId(), drawing.mLeaderStyleDictionaryId()}) {
        const ZrDbObjectPointer<ZrDbDictionary> dictionary(id);
        for (ZrDbDictionaryIterator style(dictionary); dictionary && !style.done(); style.next())
            styles.append(style.objectId());
    }
    return styles;
}

ZrDbObjectIdArray zr::newStylesWithSizes(const ZrDbIdMapping& copies)
{
    ZrDbObjectIdArray styles;
    // A pair that wasn't cloned stands for a style that was there before, whose sizes already fit
    // this drawing.
    for (const ZrDbIdPair& pair : copies.pairs())
        if (pair.isCloned && isStyleWithSizes(pair.value))
            styles.append(pair.value);
    return styles;
}

void zr::scaleStyles(const ZrDbObjectIdArray& styles, int unitBefore, double factor)
{
    // Also makes sure that the steps below have a first style to take the drawing from.
    if (styles.isEmpty() || factor == 1)
        return;
    const ZrDbDatabase& drawing = *styles.first().database();
    const double growth = growthOfUnit(unitBefore, drawing);
    // A factor taken from a matrix may be off in its last digits. Within 1e-9 of the growth, the
    // growth itself is used, the number hasBecome reckons with too.
    const double exact = isSame(growth, factor) ? growth : factor; // for isScaledCopy
    scaleTextStyles(styles, unitBefore, exact);
    scaleDimensionStyles(styles, unitBefore, exact);
    scaleStylesOfTablesAndNotes(styles, unitBefore, exact);
}

void zr::countStylesInUnit(ZrDbDatabase& drawing, int unitBefore)
{
    // The drawing has to have its new unit already; unitBefore is the one its numbers were in
    // until now.
    const double growth = growthOfUnit(unitBefore, drawing);
    if (growth == 1)
        return;
    scaleStyles(stylesWithSizes(drawing), unitBefore, growth);
    const ZrDbImpDatabase::Quiet quiet(drawing.imp());
    const ZrDbObjectPointer<ZrDbDimStyleTableRecord> style(drawing.dimstyle());
    ZrDbHeader& next = drawing.imp()->header();
    // The header's values serve as those before and are then replaced. valuesHere works on copies,
    // so reading and writing the same header don't mix.
    next = valuesHere(next, drawing, style.object(), unitBefore, growth).now;
}

// Scales the one style from its drawing's unit to that of the other, without writing it, and
// compares the result with what the other holds.
template <class Style> static bool hasBecome(const Style& before, const Style& now)
{
    const int unit = before.database()->insunits();
    const ZrDbDatabase& drawing = *now.database();
    const double growth = zr::growthOfUnit(unit, drawing);
    return haveSameValues(lookIn(drawing, before, unit, growth), ownLook(now));
}

template <class Style> static bool isFromOther(const ZrDbObject& original, const ZrDbObject& present)
{
    const auto* const theirs = Style::cast(&original);
    const auto* const ours = Style::cast(&present);
    // Both directions are tried, since rounding and added decimals can make one of them fail where
    // the other fits.
    return theirs && ours && (hasBecome(*theirs, *ours) || hasBecome(*ours, *theirs));
}

// Either may have come from the other: 12in becomes 304.8mm, and this 12".
bool zr::isScaledCopy(const ZrDbObject& original, const ZrDbObject& present)
{
    // Text styles aren't among these, so for two of them the answer is false.
    return isFromOther<ZrDbDimStyleTableRecord>(original, present) ||
           isFromOther<ZrDbTableStyle>(original, present) || isFromOther<ZrDbMLeaderStyle>(original, present);
}
