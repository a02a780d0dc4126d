#include "database/clone/differences.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <cwctype>
#include <iterator>
#include <map>
#include <memory>
#include <numbers>
#include <set>
#include <utility>

#include "database/annotative/annotation_data.h"
#include "database/annotative_objects.h"
#include "database/cells/table_data.h"
#include "database/classic_lists.h"
#include "database/clone/cloner.h"
#include "database/clone/layer_looks.h"
#include "database/clone/part_looks.h"
#include "database/clone/style_looks.h"
#include "database/fields/field_code.h"
#include "database/group_lists.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/xref/references.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbObjectIterator.h"
#include "database/ZrDbTable.h"

namespace zr
{
namespace
{

// Handles, and names that the program gave, are others in each drawing.
bool isOfDrawing(const resbuf& item)
{
    const ValueKind kind = zrutValueKind(item.restype);
    return kind == ValueKind::Name || (kind == ValueKind::Text && *item.value.stringValue == L'*');
}

// Letters of names count alike, and old files write them all large. What a reference calls "Standard" is
// "site|Standard" here until it is bound.
void makeComparable(resbuf& item)
{
    constexpr int text = 1;
    if (item.restype == text || zrutValueKind(item.restype) != ValueKind::Text)
        return;
    wchar_t* const name = item.value.stringValue;
    if (const wchar_t* const bar = std::wcsrchr(name, L'|'))
        std::wmemmove(name, bar + 1, std::wcslen(bar));
    for (wchar_t* letter = name; *letter; ++letter)
        *letter = static_cast<wchar_t>(std::towupper(static_cast<std::wint_t>(*letter)));
}

// Whether a hatch follows objects, and where somebody clicked to make it. The latter comes last.
bool tellsOrigin(const resbuf& item, bool& isBehindLoops)
{
    constexpr int follows = 71, objects = 97, clicks = 98, place = 10;
    isBehindLoops = isBehindLoops || item.restype == clicks;
    return item.restype == follows || item.restype == objects || item.restype == clicks ||
           (isBehindLoops && item.restype == place);
}

// Behind what a cell with a field shows here and now its code comes. Where that names an object, it has the
// object's number in this drawing, and only what is shown tells anything.
bool isOfPlace(const resbuf& item, const resbuf* next)
{
    constexpr int text = 1, code = 302;
    const auto namesObject = [](const resbuf& field) {
        return std::wcsstr(field.value.stringValue, zr::namesObject) != nullptr;
    };
    return item.restype == code
               ? namesObject(item)
               : item.restype == text && next && next->restype == code && !namesObject(*next);
}

// Whether a note says how it looks, or its style does.
bool tellsWhoSaysIt(const ZrDbEntity& entity, const resbuf& item)
{
    constexpr int ownFields = 90;
    return ZrDbMLeader::cast(&entity) && item.restype == ownFields;
}

// Letters may be as large by the scale of a table or by its style.
void tellSizeSeen(const ZrDbTable& table, resbuf& item)
{
    constexpr int scale = 40, letters = 140, blocks = 144;
    if (item.restype == scale)
        item.value.realValue = letterHeight(table);
    else if (item.restype == letters || item.restype == blocks)
        item.value.realValue *= table.scale();
}

// What users see of an entity and could read in a list.
ValueList looksOf(const ZrDbEntity& entity)
{
    const auto* const table = ZrDbTable::cast(&entity);
    const bool isHatch = ZrDbHatch::cast(&entity) != nullptr;
    bool isBehindLoops = false;
    ValueList fields = zrdbFieldList(entity);
    ValueListBuilder looks;
    while (resbuf* const item = fields.release()) {
        fields.reset(std::exchange(item->next, nullptr));
        ValueList taken(item);
        constexpr int linetypeScale = 48; // see areAlike
        if (isOfDrawing(*item) || item->restype == linetypeScale ||
            (isHatch && tellsOrigin(*item, isBehindLoops)) || (table && isOfPlace(*item, fields.get())) ||
            tellsWhoSaysIt(entity, *item))
            continue;
        if (table)
            tellSizeSeen(*table, *item);
        makeComparable(*item);
        looks.add(taken.release());
    }
    return looks.take();
}

// Whatever moves or turns a copy rounds the last digits of its angles and places.
bool isNear(double one, double other)
{
    constexpr double rounding = 1e-12;
    return std::abs(one - other) <= rounding * std::max({1., std::abs(one), std::abs(other)});
}

// One may count them from -180 to 180 degrees, the other to 360.
bool isSameNumber(int group, double one, double other)
{
    constexpr int firstAngle = 50, lastAngle = 58;
    return isNear(one, other) || (group >= firstAngle && group <= lastAngle &&
                                  isNear(std::remainder(one - other, 2 * std::numbers::pi), 0));
}

bool lookSame(const resbuf* one, const resbuf* other)
{
    for (; one && other; one = one->next, other = other->next) {
        if (one->restype != other->restype)
            return false;
        resbuf a = *one, b = *other;
        a.next = b.next = nullptr;
        const ValueKind kind = zrutValueKind(a.restype);
        const auto& from = a.value.pointValue;
        const bool isSame =
            kind == ValueKind::Real    ? isSameNumber(a.restype, a.value.realValue, b.value.realValue)
            : kind == ValueKind::Point ? std::equal(from, from + 3, b.value.pointValue, isNear)
                                       : zrutEqualRb(&a, &b);
        if (!isSame)
            return false;
    }
    return one == other;
}

// The vertices of polylines and meshes, or the attributes of a block reference.
bool havePartsAlike(const ZrDbEntity& one, const ZrDbEntity& other)
{
    const Parts *const ours = one.impEntity()->parts(), *const theirs = other.impEntity()->parts();
    if (!ours || !theirs)
        return !ours && !theirs;
    ZrDbObjectIterator a(*ours), b(*theirs);
    for (; !a.done() && !b.done(); a.step(), b.step())
        if (!areAlike(*a.entity(), *b.entity()))
            return false;
    return a.done() && b.done();
}

// Lists tell no place of bodies.
bool fillSameRoom(const resbuf* looks, const ZrDbEntity& one, const ZrDbEntity& other)
{
    for (; looks; looks = looks->next)
        if (zrutValueKind(looks->restype) == ValueKind::Point)
            return true;
    ZrDbExtents a, b;
    if (one.getGeomExtents(a) != Zorv::eOk || other.getGeomExtents(b) != Zorv::eOk)
        return true;
    constexpr double rounding = 1e-6; // of their size
    const double allowed = rounding * a.minPoint().distanceTo(a.maxPoint());
    return a.minPoint().distanceTo(b.minPoint()) <= allowed &&
           a.maxPoint().distanceTo(b.maxPoint()) <= allowed;
}

// Null: it is as it is there already, or never seen at that scale.
std::unique_ptr<ZrDbEntity> atScaleOf(const ZrDbEntity& example, const ZrDbEntity& entity)
{
    const ZrDbObjectId scale = annotationOf(example).shown;
    return zrdbAnnotationView(entity, scale, false) == AnnotationView::Otherwise
               ? zrdbCopyAtScale(entity, scale)
               : nullptr;
}

// Attributes of a copy that is in no drawing are texts, and show none.
bool haveDashesAlike(const ZrDbEntity& one, const ZrDbEntity& other)
{
    return !one.database() || !other.database() || one.linetypeScale() == other.linetypeScale();
}

bool lookAlike(const ZrDbEntity& one, const ZrDbEntity& other, bool haveSameField)
{
    if (const auto told = haveSameField ? copyWithWordsOf(other, one) : nullptr)
        return lookAlike(*told, other, false);
    const ValueList looks = looksOf(one);
    return lookSame(looks.get(), looksOf(other).get()) && fillSameRoom(looks.get(), one, other) &&
           havePartsAlike(one, other);
}

} // namespace

// Annotative ones have the size of the scale at which their drawing was left.
bool areAlike(const ZrDbEntity& one, const ZrDbEntity& other)
{
    if (one.isA() != other.isA() || zrdbIsAnnotative(&one) != zrdbIsAnnotative(&other) ||
        !haveDashesAlike(one, other))
        return false;
    const bool haveSameField = zr::haveSameField(one, other);
    if (const auto atOther = atScaleOf(other, one))
        return lookAlike(*atOther, other, haveSameField);
    const auto atOne = atScaleOf(one, other);
    return lookAlike(one, atOne ? *atOne : other, haveSameField);
}

bool showsTheSame(ZrDbObjectId block, ZrDbObjectId other)
{
    return std::ranges::equal(entitiesAsDrawn(block), entitiesAsDrawn(other),
                              [](ZrDbObjectId one, ZrDbObjectId another) {
                                  const ZrDbObjectPointer<ZrDbEntity> a(one), b(another);
                                  return a && b ? areAlike(*a, *b) : !a && !b;
                              });
}

namespace
{

// A block, what stands in its place, and how users call what shows it.
struct BlockInPlace {
    ZrDbObjectId theirs, ours;
    ZrString name;
};

// What both blocks, which look alike by themselves, show inside. Names of the program's own blocks tell users
// nothing: there the one around counts.
std::vector<BlockInPlace> blocksInside(const BlockInPlace& around)
{
    const ZrDbObjectIdArray theirs = entitiesAsDrawn(around.theirs), ours = entitiesAsDrawn(around.ours);
    std::vector<BlockInPlace> inside;
    for (int i = 0; i < theirs.length(); ++i) {
        const ZrDbObjectPointer<ZrDbBlockReference> one(theirs[i]), other(ours[i]);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> shown(other ? other->blockTableRecord()
                                                                  : ZrDbObjectId());
        if (one && shown)
            inside.push_back({one->blockTableRecord(), shown->objectId(),
                              shown->isAnonymous() ? around.name : shown->getName()});
    }
    return inside;
}

// Shapes are compared first: these tell which parts belong to one another.
bool haveSameLooks(const BlockInPlace& block)
{
    return std::ranges::equal(entitiesAsDrawn(block.theirs), entitiesAsDrawn(block.ours),
                              [](ZrDbObjectId one, ZrDbObjectId another) {
                                  const ZrDbObjectPointer<ZrDbEntity> a(one), b(another);
                                  return !a || !b || haveSameLook(*a, *b);
                              });
}

class BlockComparison
{
public:
    explicit BlockComparison(Differences& found) : m_found(found) {}

    void compare(ZrDbObjectId theirs, ZrDbObjectId ours);
    const std::vector<ZrString>& layers() const { return m_layers; } // of references

private:
    void compare(const BlockInPlace& block);
    bool isReference(const BlockInPlace& block);
    static void add(const ZrString& name, std::vector<ZrString>& names)
    {
        if (std::ranges::find(names, name) == names.end())
            names.push_back(name);
    }

    std::set<ZrDbObjectId> m_compared;
    std::vector<ZrString> m_layers;
    Differences& m_found;
};

// False: one of them is none. What its file holds is the same for both.
bool BlockComparison::isReference(const BlockInPlace& block)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> theirs(block.theirs), ours(block.ours);
    if (!theirs || !ours || !theirs->isFromExternalReference() || !ours->isFromExternalReference())
        return false;
    const bool isNested = theirs->isNestedReference() || ours->isNestedReference(); // the loader found it
    const bool isSameDrawing =
        isNested || showSameFile(*theirs, *ours) || holdTheSame(fileShownBy(*theirs), fileShownBy(*ours));
    if (theirs->isUnloaded() != ours->isUnloaded() || !isSameDrawing)
        add(block.name, m_found.names);
    else
        for (const ZrString& layer : differingLayersOf(*theirs, *ours))
            add(layer, m_layers);
    return true;
}

void BlockComparison::compare(ZrDbObjectId theirs, ZrDbObjectId ours)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> present(ours);
    if (present && !present->isLayout())
        compare({theirs, ours, present->getName()});
}

void BlockComparison::compare(const BlockInPlace& block)
{
    if (!m_compared.insert(block.theirs).second || isReference(block))
        return;
    const bool hasSameShape = showsTheSame(block.theirs, block.ours);
    if (!hasSameShape)
        m_found.blocks.push_back({block.theirs, block.ours});
    if (!hasSameShape || !haveSameLooks(block))
        add(block.name, m_found.names);
    if (hasSameShape)
        for (const BlockInPlace& each : blocksInside(block))
            compare(each);
}

} // namespace

// Where the layers' linetypes have one name, and something takes them from there.
static void compareLinetypes(const ZrDbLayerTableRecord& theirs, const ZrDbLayerTableRecord& ours,
                             const ZrDbObjectIdArray& shownOnThem, StyleComparison& styles)
{
    const ZrDbLinetypeTableRecord *const original = linetypeOf(theirs), *const present = linetypeOf(ours);
    if (original && present && isSameName(original->getName(), present->getName()) &&
        !haveSameDashes(*original, *present) && showLinetypeOfLayer(shownOnThem))
        styles.compare(*original, *present);
}

// Of the sheets that may freeze the one layer and not the other.
static ZrDbObjectIdArray viewsOfBoth(const ZrDbIdMapping& inPlace)
{
    const auto isOfOneDrawing = [](const ZrDbIdPair& pair) {
        return pair.key.database() == pair.value.database();
    };
    const auto found = std::ranges::find_if(inPlace.pairs(), isOfOneDrawing);
    return found == inPlace.pairs().end() ? ZrDbObjectIdArray() : found->key.database()->getViewportArray();
}

Differences differencesOf(const ZrDbIdMapping& inPlace, const ZrDbObjectIdArray& shown,
                          const ZrDbIdMapping& map)
{
    std::map<const ZrDbStub*, ZrDbObjectIdArray> shownOn; // by their layers
    for (ZrDbStub* const each : shown)
        if (const auto* const entity = ZrDbEntity::cast(each->slowObject()))
            shownOn[static_cast<ZrDbStub*>(entity->layerId())->actual()].append(each);
    Differences found;
    std::vector<ZrString> layers;
    BlockComparison blocks(found);
    StyleComparison styles(map);
    const ZrDbObjectIdArray views = viewsOfBoth(inPlace);
    for (const ZrDbIdPair& pair : inPlace.pairs()) {
        const ZrDbObject &original = *static_cast<ZrDbStub*>(pair.key)->slowObject(),
                         &present = *static_cast<ZrDbStub*>(pair.value)->slowObject();
        const auto* const theirs = ZrDbLayerTableRecord::cast(&original);
        const auto* const ours = ZrDbLayerTableRecord::cast(&present);
        if (ZrDbBlockTableRecord::cast(&original)) {
            blocks.compare(original.objectId(), present.objectId());
        } else if (theirs && ours) {
            const ZrDbObjectIdArray& onIt = shownOn[pair.key];
            if (const ZrString name = differingLayer(*theirs, *ours, onIt, views); !name.empty())
                layers.push_back(name);
            compareLinetypes(*theirs, *ours, onIt, styles);
        } else {
            styles.compare(original, present);
        }
    }
    for (const ZrDbIdPair& shownByStyle : styles.blocks())
        blocks.compare(shownByStyle.key, shownByStyle.value);
    std::ranges::copy(styles.names(), std::back_inserter(found.names));
    std::ranges::copy(blocks.layers(), std::back_inserter(layers));
    std::ranges::copy(readable(layers), std::back_inserter(found.names));
    return found;
}

} // namespace zr
