/*
 * Turns the stored records of an old solid into a tree of placed shapes and booleans, then
 * computes the bodies that tree describes. readTree starts a TreeReader at the object in the
 * drawing and follows the operand handles down to the leaves, giving up at the first operand that
 * can't be read. evaluate then walks the finished tree, multiplying placements on the way down and
 * combining shapes on the way back up. It relies on what reading ensures: a node has either a
 * shape or both operands.
 */
#include "oldsolids/private/solid_tree.h"

#include <algorithm>
#include <cmath>

#include "application/say.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "oldsolids/message_names.h"
#include "oldsolids/private/leaf_shapes.h"
#include "throat/machine.h"

namespace
{

// Only the sign of the scale and its size count: old solids keep their proportions.
ZrGeMatrix3d placement(const ZrGePoint3d& origin, const ZrGeVector3d& zAxis, double rotation, double scale)
{
    // A negative scale mirrors along x alone: -2 gives (-2, 2, 2), twice the size and turned
    // inside out.
    const double size = std::abs(scale);
    return ZrGeMatrix3d::translation(origin.asVector()) * ZrGeMatrix3d::planeToWorld(zAxis) *
           ZrGeMatrix3d::rotation(rotation, ZrGeVector3d::kZAxis) *
           ZrGeMatrix3d::scaling(ZrGeScale3d(scale, size, size));
}

ZrGeMatrix3d placementOf(const LgsNodeRecord& operand)
{
    // The record keeps its origin in the plane of its own z axis, so it is brought to world
    // coordinates first; a block reference's position is used as it is.
    return placement(ZrGeMatrix3d::planeToWorld(operand.zAxis) * operand.origin, operand.zAxis,
                     operand.rotation, operand.scale);
}

ZrGeMatrix3d placementOf(const ZrDbBlockReference& reference)
{
    return placement(reference.position(), reference.normal(), reference.rotation(),
                     reference.blockScale().sx);
}

class TreeReader
{
public:
    explicit TreeReader(const ZrDbDatabase* drawing) : m_drawing(drawing) {}

    LgsReading read(const ZrDbObject& object, const ZrDbBlockReference* root)
    {
        const std::optional<LgsNodeRecord> record = readNode(object, m_above.empty());
        if (!record)
            return {};
        auto node = std::make_unique<LgsCSGNode>();
        if (record->kind != LgsNodeKind::Boolean)
            node->shape = shapeOf(*record);
        else if (const LgsReading::Outcome outcome = readOperands(object, *record, *node);
                 outcome != LgsReading::Whole)
            return {outcome, nullptr};
        // m_above is empty again here only for the topmost object, since readOperands removes what
        // it adds. That object must be a block reference, because its placement comes from there.
        if ((record->kind != LgsNodeKind::Boolean && !node->shape) || (m_above.empty() && !root))
            return {LgsReading::Broken, nullptr};
        node->placement = root ? placementOf(*root) : placementOf(*record);
        // A root doesn't use the record's z axis, so a zero one matters only for operands.
        const bool hasPlace = (root || !record->zAxis.isZeroLength()) && node->placement.scale() > 0;
        return hasPlace ? LgsReading{LgsReading::Whole, std::move(node)}
                        : LgsReading{LgsReading::Broken, nullptr};
    }

private:
    LgsReading::Outcome readOperands(const ZrDbObject& object, const LgsNodeRecord& record, LgsCSGNode& node)
    {
        // This also keeps the operation inside the table that Evaluation::combined indexes with
        // it.
        if (record.operation < kLgsSubtract || record.operation > kLgsUnion)
            return LgsReading::Broken;
        node.type = static_cast<LgsCSGType>(record.operation);
        m_above.push_back(object.objectId());
        LgsReading left = readOperand(record.left);
        LgsReading right = left.outcome == LgsReading::Whole ? readOperand(record.right) : LgsReading();
        m_above.pop_back();
        if (left.outcome != LgsReading::Whole)
            return left.outcome;
        node.left = std::move(left.tree);
        node.right = std::move(right.tree);
        return right.outcome;
    }

    // Damaged records may name a node above, or share one so often that the tree never ends.
    LgsReading readOperand(const ZrDbHandle& handle)
    {
        constexpr std::size_t deepest = 1000;
        constexpr int most = 100000;
        ZrDbObjectId id;
        m_drawing->getZrDbObjectId(id, false, handle);
        // The path catches cycles; the count catches sharing. If each boolean named one node
        // twice, 16 levels would already ask for 131,070 operands. m_count runs over the whole
        // tree and isn't lowered on the way back.
        if (std::ranges::find(m_above, id) != m_above.end() || m_above.size() > deepest || ++m_count > most)
            return {LgsReading::Broken, nullptr};
        const ZrDbObjectPointer<ZrDbEntity> operand(id);
        return operand ? read(*operand, nullptr) : LgsReading();
    }

    const ZrDbDatabase* m_drawing;
    std::vector<ZrDbObjectId> m_above;
    int m_count = 0;
};

int booleansIn(const LgsCSGNode& node)
{
    // Testing the left operand is enough, as reading sets both or yields no node. A union of (a
    // minus b) with c counts 2.
    return node.left ? 1 + booleansIn(*node.left) + booleansIn(*node.right) : 0;
}

class Evaluation
{
public:
    explicit Evaluation(int booleans) : m_booleans(booleans) {}

    zr::SharedShape shapeOf(const LgsCSGNode& node, const ZrGeMatrix3d& above)
    {
        // A boolean's placement carries over to everything below it, so leaves come out in the
        // coordinates of the whole solid.
        const ZrGeMatrix3d place = above * node.placement;
        if (!node.left)
            return zr::shapeKernel()->transformed(node.shape, place).shape;
        const zr::SharedShape left = shapeOf(*node.left, place);
        const zr::SharedShape right = m_isCancelled ? nullptr : shapeOf(*node.right, place);
        // Once set, the flag stays: no further right operand is begun and each boolean above
        // returns null.
        m_isCancelled = m_isCancelled || usrbrk();
        if (m_isCancelled)
            return nullptr;
        say(Message::CombiningPieces, ++m_booleansDone, m_booleans);
        return combined(node.type, left, right);
    }

    bool isCancelled() const { return m_isCancelled; }
    std::vector<zr::SharedShape>& leftOver() { return m_leftOver; }

private:
    zr::SharedShape combined(LgsCSGType type, const zr::SharedShape& left, const zr::SharedShape& right)
    {
        // Numbers of old drawings are rounded: faces that were one may lie so far apart.
        constexpr double gap = 1e-5;
        // The order must match the values of LgsCSGType, which serve as the index.
        constexpr zr::Combination ways[] = {zr::Combination::Subtract, zr::Combination::Intersect,
                                            zr::Combination::Unite};
        // A missing operand counts as empty: an intersection vanishes, a subtraction keeps its
        // left side even if that is missing, and a union keeps whichever side exists.
        if (!left || !right)
            return type == kLgsIntersect ? nullptr : left || type == kLgsSubtract ? left : right;
        const zr::ShapeResult result = zr::shapeKernel()->combined(ways[type], left, right, gap);
        // An empty result is a proper answer. A shape that is solid where the left one isn't, or
        // the reverse, counts as failure; then the left side goes on alone and the right one is
        // kept as a body of its own.
        const bool hasWorked = result.status == Zorv::eNothingThere ||
                               (result.shape && result.shape->isSolid() == left->isSolid());
        if (!hasWorked)
            m_leftOver.push_back(right);
        return hasWorked ? result.shape : left;
    }

    int m_booleans, m_booleansDone = 0;
    bool m_isCancelled = false;
    std::vector<zr::SharedShape> m_leftOver;
};

} // namespace

LgsReading readTree(const ZrDbEntity& root)
{
    return TreeReader(root.database()).read(root, ZrDbBlockReference::cast(&root));
}

LgsBodies evaluate(const LgsCSGNode& tree)
{
    Evaluation evaluation(booleansIn(tree));
    LgsBodies bodies;
    // Nothing is added for an empty result, so the list may start with a left-over piece or stay
    // empty.
    if (zr::SharedShape main = evaluation.shapeOf(tree, {}))
        bodies.all.push_back(std::move(main));
    bodies.isCancelled = evaluation.isCancelled();
    if (const std::size_t count = evaluation.leftOver().size(); count > 0 && !bodies.isCancelled)
        sayLoss(Message::PiecesLeftOver, static_cast<int>(count));
    std::ranges::move(evaluation.leftOver(), std::back_inserter(bodies.all));
    return bodies;
}
