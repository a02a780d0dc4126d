/*
 * Walks block references and those nested in their blocks, and hands what carries texts to a
 * callback, placed as the outermost space sees it. A reference goes from visit, which skips what
 * has no texts in or below it, through the cells of its grid to visitPlace, which calls the
 * callback and then enters the block, where visit starts again with new Surroundings. True means
 * go on; a false from the callback travels up through these calls and ends the walk.
 */
#include <cmath>
#include <map>
#include <set>

#include "application/current_drawing.h"
#include "blocks/private/extraction.h"
#include "database/dynamic_blocks.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbMInsertBlock.h"
#include "geometry/classic_vectors.h"

namespace
{
// What the blocks around a reference do to it.
struct Surroundings {
    ZrGeMatrix3d toSpace;
    ZrGeScale3d scale{1, 1, 1};
    double orientation = 0; // radians
    ZrDbObjectId layer;     // what layer 0 stands for
    int level = 1;
};

// The sign that the product of two scales has: -2 and 3 give -1, -2 and -3 give 1. Zero counts as
// positive.
double signOf(double a, double b)
{
    return (a < 0) == (b < 0) ? 1 : -1;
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
        // Counted before the grid is laid out, so the cells of one grid share a number: 2 rows of
        // 3 give six results with the same one. A nested reference is counted again whenever the
        // walk comes to it.
        m_number += hasTexts;
        return visitPlaces(reference, around, hasTexts);
    }

    const std::set<ZrString>& notLoaded() const { return m_notLoaded; } // referenced drawings

private:
    struct Block {
        bool hasConstants = false, hasTextsInside = false;
    };

    // Thousands of references may show the same one. A block that shows itself, in a damaged drawing, is
    // looked into once.
    const Block& blockOf(ZrDbObjectId id)
    {
        // The empty entry goes in before the block is looked into, so a block met again inside
        // itself finds it and the recursion ends. A std::map keeps its elements in place while
        // others are added, so the references returned from here stay valid.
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
            } else if (const auto* const nested = ZrDbBlockReference::cast(entity)) {
                // Passes up what lies deeper: if A shows B, B shows C and C has a constant text,
                // both B and A have texts inside.
                const Block& inside = blockOf(nested->blockTableRecord());
                block.hasTextsInside |=
                    nested->numAttributes() > 0 || inside.hasConstants || inside.hasTextsInside;
            }
        }
        return m_blocks[id] = block;
    }

    bool visitPlaces(const ZrDbBlockReference& reference, const Surroundings& around, bool hasTexts)
    {
        const auto* const grid = ZrDbMInsertBlock::cast(&reference);
        for (int row = 0; row < (grid ? grid->rows() : 1); ++row)
            for (int column = 0; column < (grid ? grid->columns() : 1); ++column) {
                // The x axis of the grid, along which its columns run; rows run along the normal
                // crossed with it. Column 2 with a step of 10 lies 20 along x.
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
        // Read from the right: from the block to its owner, then the shift of the grid cell in the
        // owner's axes, then out to the outermost space.
        const ZrGeMatrix3d toSpace =
            around.toSpace * ZrGeMatrix3d::translation(offset) * reference.blockTransform();
        ExtractedReference found = placed(reference, toSpace, around);
        found.point = around.toSpace * (reference.position() + offset);
        const ZrDbObjectId own = static_cast<ZrDbStub*>(reference.layerId())->actual(); // of this drawing
        // The surrounding layer was itself resolved this way, so it reaches down through several
        // levels. At the top there is none, and layer 0 stays what it is.
        const ZrDbObjectId layer = own == curDwg->layerZero() && !around.layer.isNull() ? around.layer : own;
        found.layer = ZrDbSymbolUtilities::getSymbolName(layer);
        if (hasTexts) {
            collectTexts(reference, found);
            if (!m_take(found))
                return false;
        }
        // Scale and angle are handed on as already combined, the angle back in radians: 90 becomes
        // about 1.5708.
        return !blockOf(reference.blockTableRecord()).hasTextsInside ||
               enter(reference.blockTableRecord(),
                     {toSpace, found.scale, found.orientation * M_PI / 180, layer, around.level + 1});
    }

    bool enter(ZrDbObjectId block, const Surroundings& around)
    {
        // Holds the blocks that the walk is inside of at the moment. One that shows itself isn't
        // entered again, while two references side by side to the same block both are, as it is
        // taken out on leaving.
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
        found.level = around.level;
        found.number = m_number;
        found.block = ZrDbBlockRepresentation::nameOf(reference.blockTableRecord());
        found.handle = found.id.handle().toString();
        found.extrusion = (around.toSpace * reference.normal()).normal();
        const ZrGeVector3d x = toSpace * ZrGeVector3d::kXAxis, y = toSpace * ZrGeVector3d::kYAxis,
                           z = toSpace * ZrGeVector3d::kZAxis;
        const ZrGeScale3d own = reference.blockScale();
        // A length has no sign, so it is put back from the scale around and the reference's own: 3
        // within -2 has the length 6 and becomes -6.
        found.scale = {x.length() * signOf(around.scale.sx, own.sx),
                       y.length() * signOf(around.scale.sy, own.sy),
                       z.length() * signOf(around.scale.sz, own.sz)};
        // A mirrored block turns the other way round.
        const double turn = signOf(around.scale.sx, around.scale.sy) * reference.rotation();
        const ZrGeVector3d direction = x * (found.scale.sx < 0 ? -1 : 1);
        const bool isFlat =
            found.extrusion == ZrGeVector3d::kZAxis && reference.normal() == ZrGeVector3d::kZAxis;
        // In the plane the angles add up: 30 degrees within a block that is mirrored in x and
        // turned by 90 gives -30 + 90 = 60. Elsewhere the angle is measured about the extrusion,
        // from its perpendicular vector.
        const double angle = isFlat ? turn + around.orientation
                                    : found.extrusion.perpVector().angleTo(direction, found.extrusion);
        found.orientation = fixangle(angle) * 180 / M_PI;
        return found;
    }

    static void collectTexts(const ZrDbBlockReference& reference, ExtractedReference& found)
    {
        for (int i = 0; i < reference.numAttributes(); ++i)
            if (const ZrDbAttribute* const text = reference.attributeAt(i))
                found.texts.push_back({text->tag(), text->plainText()});
        // Constant texts have no attribute in the reference, so they are read from the block.
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(reference.blockTableRecord()); walk.currentStub(); walk.nextStub())
            if (const auto* const text = ZrDbAttributeDefinition::cast(walk.impEntity());
                text && text->isConstant())
                found.texts.push_back({text->tag(), text->plainText()});
    }

    const std::function<bool(const ExtractedReference&)>& m_take;
    std::map<ZrDbObjectId, Block> m_blocks;
    std::set<ZrDbObjectId> m_entered;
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
    // Also after the callback has ended the walk; then these are the ones met up to there.
    return walk.notLoaded();
}
