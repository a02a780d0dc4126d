/*
 * Saves drawing references that look like one already drawn in the same pass. A BlockRegenOpt
 * around the pass creates the record of what was drawn and ends it. For each reference a shape is
 * made first; copy() looks for a drawn one of the same block, level, turn and look and moves its
 * output. If that fails, the reference is drawn as usual and noteDrawn() then offers it as a
 * source for later ones.
 */
#include "drawcontext/shared_blocks.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "display/entity_segments.h"
#include "drawcontext/private/context_state.h"
#include "drawcontext/private/SharedBlocks.h"
#include "regeneration/header_tailer.h"
#include "regeneration/plot_queries.h"
#include "variables/system_variables.h"
#include "viewports/generation_list.h"
#include "viewports/regen_marks.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// The value 2 has no name here: being above AtTop it shares nested references as well, but without
// the report.
enum Mode : int { Off = 0, AtTop = 1, WithReport = 3 };

// From the side, in perspective or without hidden lines a moved copy looks different.
bool canCopy()
{
    if (drawsForPlotter)
        return false;
    // One viewport of this kind is enough to turn sharing off in all, as a copy is made for the
    // whole pass.
    for (ZrViewport* const each : generationList())
        if (each->projection().clipsDepth() || each->regenMarks().type > RegenMarks::Vectors ||
            each->regenMarks().faces)
            return false;
    return true;
}

// Compares the upper 3 by 3 part, which holds turn and scale; the translation is left out. There
// is no tolerance: a difference in the last bit means that the reference is drawn anew.
bool sameTurn(const ZrGeMatrix3d& a, const ZrGeMatrix3d& b)
{
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            if (a(row, column) != b(row, column))
                return false;
    return true;
}
} // namespace

BlockRegenOpt::BlockRegenOpt()
{
    const int mode = getSysVarInt(L"BLOCKOPT");
    if (mode != Off && canCopy())
        regenContext().startSharing(mode > AtTop);
}

BlockRegenOpt::~BlockRegenOpt()
{
    // Also runs when sharing never started; endSharing() then finds no record and prints nothing.
    regenContext().endSharing(getSysVarInt(L"BLOCKOPT") == WithReport);
}

void ZrGiContextImp::startSharing(bool alsoNested)
{
    m->sharedBlocks = std::make_unique<SharedBlocks>(alsoNested);
}

void ZrGiContextImp::endSharing(bool reports)
{
    const std::unique_ptr<SharedBlocks> ended = std::move(m->sharedBlocks);
    if (ended && reports)
        ended->printOptBlkInfo();
}

// Nothing for what has more of its own than a copy could show.
std::optional<SharedBlocks::Shape> SharedBlocks::shapeOf(const ZrGiDrawable& drawable, const OutputLook& look,
                                                         Path around) const
{
    // The exact class is asked for, so objects of derived classes are drawn themselves. The cast
    // below relies on this.
    if (drawable.isA() != ZrDbBlockReference::desc() || (!around.empty() && !m_alsoNested))
        return {};
    const auto& reference = static_cast<const ZrDbBlockReference&>(drawable);
    if (reference.numAttributes() > 0 || !reference.extensionDictionary().isNull())
        return {};
    // mp must still be the transform around the reference here, before its own block transform is
    // pushed, or that would count twice.
    return Shape{reference.objectId(), reference.blockTableRecord(),
                 toMatrix(mp) * reference.blockTransform(), look, std::move(around)};
}

bool SharedBlocks::Shape::isLike(const Shape& other) const
{
    return sameTurn(placement, other.placement) && look == other.look;
}

bool SharedBlocks::copy(const Shape& shape, const Drawn& drawn)
{
    // As turn and scale are equal, the difference of the places is the whole move: from (10, 0, 0)
    // to (25, 5, 0) it is (15, 5, 0).
    const ZrGeVector3d way = shape.placement.translation() - drawn.shape.placement.translation();
    if (shape.around.empty())
        return copyDrawn(shape.entity, drawn.shape.entity, drawn.extents, way);
    Path path = drawn.shape.around;
    // A nested source has no segment at the top; it is found through the keys of the objects
    // around it, followed by its own.
    path.push_back(segmentKey(drawn.shape.entity));
    return copyPart(shape.entity, path, drawn.extents, way);
}

bool SharedBlocks::copy(const Shape& shape)
{
    ++m_references;
    const std::size_t level = shape.around.size();
    m_levels.resize(level + 1); // what was inside of objects that have ended is gone
    const auto found = m_levels[level].find(shape.block);
    if (found == m_levels[level].end())
        return false;
    for (const Drawn& drawn : found->second)
        if (drawn.shape.isLike(shape) && copy(shape, drawn)) {
            // The shape is stored with the first copy only; the count starts at 0 and is raised at
            // once.
            ++m_copies.try_emplace(drawn.shape.entity, 0, drawn.shape).first->second.first;
            return true;
        }
    return false;
}

void SharedBlocks::noteDrawn(const Shape& shape, const std::optional<xtstruc>& extents)
{
    constexpr std::size_t most = 33; // of a block: a longer search would cost more than it saves
    m_levels.resize(shape.around.size() + 1);
    std::vector<Drawn>& drawn = m_levels.back()[shape.block];
    // A reference may be drawn more than once in a pass; a second entry would only lengthen the
    // search.
    const bool isKnown =
        std::ranges::any_of(drawn, [&](const Drawn& each) { return each.shape.entity == shape.entity; });
    // The flag has to cover just what this reference has drawn, so this belongs inside the life of
    // its Reference, whose end mixes in what was noted around it. Without extents there is nothing
    // that a copy could move.
    if (!m_dependsOnBlock && extents && !isKnown && drawn.size() < most)
        drawn.push_back({shape, *extents});
}

void SharedBlocks::printOptBlkInfo() const
{
    if (m_copies.empty())
        return;
    constexpr const wchar_t* rule = L"\n---------------------------------------------------------";
    zrutPrintf(L"\nBlock regen sharing information in latest regen:");
    zrutPrintf(rule);
    zrutPrintf(L"\n   Object ID  |  Shared Count  |  Level  |  Block Name");
    int copies = 0, atTop = 0;
    for (const auto& [entity, source] : m_copies) {
        const auto& [count, shape] = source;
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(shape.block);
        const ZrString name = record ? record->getName() : ZrString();
        copies += count;
        atTop += shape.around.empty() ? count : 0;
        zrutPrintf(L"\n%12lx  |%14d  |%7d  |  %-s  ", reinterpret_cast<unsigned long>(entity), count,
                   static_cast<int>(shape.around.size()) + 1, name.c_str());
    }
    zrutPrintf(rule);
    zrutPrintf(L"\nTotal %d block references, %d provide sharing, %d regen optimized, %d top level.",
               m_references, static_cast<int>(m_copies.size()), copies, atTop);
    zrutPrintf(L"\n");
}
