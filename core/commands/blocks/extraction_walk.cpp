#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <utility>
#include <vector>

#include "application/current_drawing.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "blocks/block_units.h"
#include "blocks/extract_attributes.h"
#include "blocks/message_names.h"
#include "blocks/private/extraction.h"
#include "blocks/private/seen_symbols.h"
#include "database/dynamic_blocks.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbMInsertBlock.h"
#include "database/ZrDbSpatialFilter.h"
#include "geometry/classic_vectors.h"
#include "notices/following.h"
#include "selection/selection_update.h"
#include "selection/sizes_of_old_unit.h"

namespace
{
// What the blocks around a reference do to it.
struct Surroundings {
    ZrGeMatrix3d toSpace;
    ZrGeMatrix3d growth; // the same for sizes and angles: what only turns units doesn't count
    ZrGeScale3d scale{1, 1, 1};
    double orientation = 0; // radians
    ZrDbObjectId layer;     // what layer 0 stands for
    int level = 1;
    bool isHidden = false; // then nothing in them is seen
    ZrDbObjectId space;
};

double signOf(double a, double b)
{
    return (a < 0) == (b < 0) ? 1 : -1;
}

bool isOnlyMoved(const ZrGeMatrix3d& shown)
{
    return shown == ZrGeMatrix3d::translation(shown.translation());
}

class Walk
{
public:
    explicit Walk(const std::function<bool(const ExtractedReference&)>& take) : m_take(take) {}

    bool visit(ZrDbObjectId id, const Surroundings& around)
    {
        if (!id.objectClass()->isDerivedFrom(ZrDbBlockReference::desc()))
            return true;
        const ZrDbObjectPointer<ZrDbBlockReference> opened(id);
        if (!opened) // it can't be read: the others can
            return true;
        const ZrDbBlockReference& reference = *opened;
        const ZrDbObjectId block = reference.blockTableRecord();
        const bool hasTexts = reference.numAttributes() > 0 || blockOf(block).hasConstants;
        if (!hasTexts && !blockOf(block).hasTextsInside)
            return true;
        m_number += hasTexts;
        const bool isLimited = limit(reference, around);
        const bool goesOn = visitPlaces(reference, around, hasTexts);
        if (isLimited)
            m_symbols.boundaries.pop_back();
        return goesOn;
    }

    // Its own attributes follow it, and most symbols have no others that tell anything of objects.
    bool hasFieldsInside(ZrDbObjectId symbol)
    {
        const ZrDbObjectPointer<ZrDbBlockReference> reference(symbol);
        return reference && blockOf(reference->blockTableRecord()).hasFieldsInside;
    }

    const std::set<ZrString>& notLoaded() const { return m_notLoaded; } // referenced drawings

private:
    struct Block {
        bool hasConstants = false, hasTextsInside = false, hasFieldsInside = false;
    };

    // Thousands of references may show the same one. A block that shows itself, in a damaged drawing, is
    // looked into once.
    const Block& blockOf(ZrDbObjectId id)
    {
        const auto [found, isNew] = m_blocks.try_emplace(id);
        if (!isNew)
            return found->second;
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(id);
        if (record && record->isFromExternalReference() && !record->xrefDatabase())
            m_notLoaded.insert(record->getName());
        Block block;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(id); record && walk.currentStub(); walk.nextStub()) {
            const ZrDbEntity* const entity = walk.impEntity();
            if (const auto* const pattern = ZrDbAttributeDefinition::cast(entity)) {
                block.hasConstants |= pattern->isConstant();
                block.hasFieldsInside |= pattern->isConstant() && ZrDbField::hasFields(pattern);
            } else if (const auto* const nested = ZrDbBlockReference::cast(entity)) {
                const Block& inside = blockOf(nested->blockTableRecord());
                block.hasTextsInside |=
                    nested->numAttributes() > 0 || inside.hasConstants || inside.hasTextsInside;
                block.hasFieldsInside |= inside.hasFieldsInside;
                for (int i = 0; i < nested->numAttributes() && !block.hasFieldsInside; ++i)
                    block.hasFieldsInside = ZrDbField::hasFields(nested->attributeAt(i));
            }
        }
        return m_blocks[id] = block;
    }

    // Its own boundary cuts off its texts, too. Rows and columns are limited as a whole, where the first of
    // them lies.
    bool limit(const ZrDbBlockReference& reference, const Surroundings& around)
    {
        const ZrGiClipBoundary* const shown = getClipBoundaryFromBlockReference(&reference);
        if (!shown)
            return false;
        ClipBoundary boundary(*shown, around.toSpace * reference.blockTransform());
        if (!boundary.isValid())
            return false;
        m_symbols.boundaries.push_back(std::move(boundary));
        return true;
    }

    bool visitPlaces(const ZrDbBlockReference& reference, const Surroundings& around, bool hasTexts)
    {
        const auto* const grid = ZrDbMInsertBlock::cast(&reference);
        for (int row = 0; row < (grid ? grid->rows() : 1); ++row)
            for (int column = 0; column < (grid ? grid->columns() : 1); ++column) {
                const ZrGeVector3d x =
                    reference.normal().perpVector().rotateBy(reference.rotation(), reference.normal());
                const ZrGeVector3d offset =
                    grid ? x * (column * grid->columnStep()) +
                               reference.normal().crossProduct(x) * (row * grid->rowStep())
                         : ZrGeVector3d();
                if (!visitPlace(reference, offset, around, hasTexts))
                    return false;
            }
        return true;
    }

    bool visitPlace(const ZrDbBlockReference& reference, const ZrGeVector3d& offset,
                    const Surroundings& around, bool hasTexts)
    {
        const ZrGeMatrix3d toSpace =
            around.toSpace * ZrGeMatrix3d::translation(offset) * reference.blockTransform();
        ExtractedReference found = placed(reference, toSpace, around);
        found.point = around.toSpace * (reference.position() + offset);
        found.space = around.space.isNull() ? reference.ownerId() : around.space;
        const ZrDbObjectId own = static_cast<ZrDbStub*>(reference.layerId())->actual(); // of this drawing
        const ZrDbObjectId layer = own == curDwg->layerZero() && !around.layer.isNull() ? around.layer : own;
        found.layer = ZrDbSymbolUtilities::getSymbolName(layer);
        found.isHidden = around.isHidden || !m_symbols.isSeen(reference, layer, toSpace);
        const ZrGeMatrix3d growth = around.growth * growthOf(reference);
        if (hasTexts) {
            collectTexts(reference, around.level > 1 ? around.growth : ZrGeMatrix3d(), growth, found);
            if (!m_take(found))
                return false;
        }
        return !blockOf(reference.blockTableRecord()).hasTextsInside ||
               enter(reference.blockTableRecord(),
                     {toSpace, growth, found.scale, found.orientation * M_PI / 180, layer, around.level + 1,
                      around.isHidden || SeenSymbols::hidesAll(reference, layer), found.space});
    }

    // Numbers of another unit are told in it.
    ZrGeMatrix3d growthOf(const ZrDbBlockReference& reference)
    {
        const ZrDbObjectId block = reference.blockTableRecord();
        const ZrGeMatrix3d shown = reference.blockTransform();
        if (const Block& inside = blockOf(block);
            isOnlyMoved(shown) || !(inside.hasConstants || inside.hasTextsInside))
            return {};
        const auto [unit, isNew] = m_units.try_emplace({block, reference.ownerId()}, 1);
        if (isNew)
            unit->second = growthOfNumbers(reference.objectId());
        return shown * ZrGeMatrix3d::scaling(1 / unit->second);
    }

    bool enter(ZrDbObjectId block, const Surroundings& around)
    {
        if (!m_entered.insert(block).second)
            return true;
        bool goesOn = true;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(block); goesOn && walk.currentStub(); walk.nextStub())
            goesOn = visit(walk.currentStub(), around);
        m_entered.erase(block);
        return goesOn;
    }

    ExtractedReference placed(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toSpace,
                              const Surroundings& around) const
    {
        ExtractedReference found;
        found.id = reference.objectId();
        found.shown = reference.blockTableRecord();
        found.toSpace = toSpace;
        found.level = around.level;
        found.number = m_number;
        found.block = ZrDbBlockRepresentation::nameOf(reference.blockTableRecord());
        found.handle = found.id.handle().toString();
        found.extrusion = (around.toSpace * reference.normal()).normal();
        const ZrGeVector3d x = toSpace * ZrGeVector3d::kXAxis, y = toSpace * ZrGeVector3d::kYAxis,
                           z = toSpace * ZrGeVector3d::kZAxis;
        const ZrGeScale3d own = reference.blockScale();
        found.scale = {x.length() * signOf(around.scale.sx, own.sx),
                       y.length() * signOf(around.scale.sy, own.sy),
                       z.length() * signOf(around.scale.sz, own.sz)};
        // A mirrored block turns the other way round.
        const double turn = signOf(around.scale.sx, around.scale.sy) * reference.rotation();
        const ZrGeVector3d direction = x * (found.scale.sx < 0 ? -1 : 1);
        const bool isFlat =
            found.extrusion == ZrGeVector3d::kZAxis && reference.normal() == ZrGeVector3d::kZAxis;
        const double angle = isFlat ? turn + around.orientation
                                    : found.extrusion.perpVector().angleTo(direction, found.extrusion);
        found.orientation = fixangle(angle) * 180 / M_PI;
        return found;
    }

    // Attributes tell sizes and angles of their own symbol, constant texts that in the block.
    static void collectTexts(const ZrDbBlockReference& reference, const ZrGeMatrix3d& around,
                             const ZrGeMatrix3d& inside, ExtractedReference& found)
    {
        const auto add = [&](const ZrDbTaggedText& text, const ZrGeMatrix3d& growth) {
            const ZrString written = text.plainText();
            const ZrString drawn = isOnlyMoved(growth) ? written : zrdbValueWithin(text, growth);
            found.texts.push_back(
                {text.tag(), drawn, drawn != written && !text.isInvisible(), ZrDbField::hasFields(&text)});
        };
        for (int i = 0; i < reference.numAttributes(); ++i)
            if (const ZrDbAttribute* const text = reference.attributeAt(i))
                add(*text, around);
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(reference.blockTableRecord()); walk.currentStub(); walk.nextStub())
            if (const auto* const text = ZrDbAttributeDefinition::cast(walk.impEntity());
                text && text->isConstant())
                add(*text, inside);
    }

    const std::function<bool(const ExtractedReference&)>& m_take;
    std::map<ZrDbObjectId, Block> m_blocks;
    std::map<std::pair<ZrDbObjectId, ZrDbObjectId>, double> m_units; // of a block in another
    std::set<ZrDbObjectId> m_entered;
    SeenSymbols m_symbols;
    std::set<ZrString> m_notLoaded;
    int m_number = 0;
};
} // namespace

std::set<ZrString> extractReferences(const ZrDbObjectIdArray& entities,
                                     const std::function<bool(const ExtractedReference&)>& take)
{
    Walk walk(take);
    for (const ZrDbObjectId id : entities)
        if (!walk.visit(id, {}))
            break;
    return walk.notLoaded();
}

namespace
{
// All symbols of a block share what is within it: that goes on to tell what is true there.
class LabelsInside
{
public:
    // That tell another size or angle than is drawn, and didn't do so before the change.
    int countUntrue(ZrDbObjectId symbol, const std::optional<ZrGeMatrix3d>& change)
    {
        if (!m_walk.hasFieldsInside(symbol))
            return 0;
        const std::vector<ZrString> now = trueValues(symbol, {});
        const std::vector<ZrString> before =
            change ? trueValues(symbol, change->inverse()) : std::vector<ZrString>(now.size());
        int count = 0;
        for (std::size_t i = 0; i < now.size(); ++i)
            count += !now[i].empty() && now[i] != before[i];
        return count;
    }

private:
    // Empty where the label tells them.
    std::vector<ZrString> trueValues(ZrDbObjectId symbol, const ZrGeMatrix3d& around)
    {
        m_values.clear();
        Surroundings surroundings;
        surroundings.growth = around;
        m_walk.visit(symbol, surroundings);
        return m_values;
    }

    std::vector<ZrString> m_values;
    const std::function<bool(const ExtractedReference&)> m_take = [this](const ExtractedReference& found) {
        for (const ExtractedReference::Text& text : found.texts)
            m_values.push_back(text.isResized ? text.value : ZrString());
        return true;
    };
    Walk m_walk{m_take};
};

void tellOfLabels(int untrue)
{
    if (untrue)
        sayLoss(Message::LabelsStay, untrue);
}

// By the command that runs, which may copy them to many places.
struct TurnedSymbols {
    std::vector<std::pair<ZrDbObjectId, ZrGeMatrix3d>> all;
};

void noteTurned(const ZrDbObjectIdArray& objects, const ZrGeMatrix3d& change)
{
    const double factor = change.scale();
    if (change.isUniScaledOrtho() && turnsUnits(factor) && isModelScaledBy(factor))
        return; // labels keep the unit that they name
    for (const ZrDbObjectId each : objects)
        if (each.objectClass()->isDerivedFrom(ZrDbBlockReference::desc()))
            GetDocGlobals()->part<TurnedSymbols>().all.emplace_back(each, change);
}

[[maybe_unused]] const bool tellsOfTurned =
    objectsAreTurned.follow(noteTurned) && changesHaveRested.follow([] {
        ZrDocGlobals* const document = GetDocGlobals();
        if (!document || document->part<TurnedSymbols>().all.empty())
            return;
        LabelsInside labels;
        int untrue = 0;
        for (const auto& [symbol, change] : std::exchange(document->part<TurnedSymbols>().all, {}))
            untrue += labels.countUntrue(symbol, change);
        tellOfLabels(untrue);
    });
} // namespace

void tellIfLabelsStay(ZrDbObjectId symbol)
{
    tellOfLabels(LabelsInside().countUntrue(symbol, {}));
}
