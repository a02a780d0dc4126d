/*
 * Lets a regeneration show a block reference as a moved copy of one already drawn. While a
 * BlockRegenOpt exists, the context holds a SharedBlocks, provided that BLOCKOPT and the viewports
 * permit it. copy looks for a drawn reference to the same block with the same turn, scale and
 * look; noteDrawn records one that had to be drawn in full. Both belong to the same reference, in
 * this order, because copy clears the m_dependsOnBlock that noteDrawn reads. The counts they keep
 * feed the closing report.
 */
#include "drawcontext/shared_blocks.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "drawcontext/private/context_state.h"
#include "drawcontext/private/SharedBlocks.h"
#include "layouts/plot_queries.h"
#include "regeneration/header_tailer.h"
#include "variables/system_variables.h"
#include "viewports/regen_marks.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
// Any value but 0 turns sharing on, 1 and 2 included; 3 also prints the report.
enum Mode : int { Off = 0, WithReport = 3 };

// From the side, in perspective or without hidden lines a moved copy looks different.
bool canCopy()
{
    if (plotgen)
        return false;
    // One unsuitable viewport rules sharing out for the whole regeneration.
    for (ZrViewport* each = genlist; each; each = each->nextgen())
        if (each->projection().clipsDepth() || each->regenMarks().type > RegenMarks::Vectors)
            return false;
    return true;
}

// Leaves out the translation, which copy makes up for by moving. The comparison is exact: a tiny
// difference costs one more full drawing, not a wrong picture.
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
    const int mode = getSysVarInt(L"BLOCKOPT", Off);
    if (mode != Off && canCopy())
        regenContext().startSharing();
}

BlockRegenOpt::~BlockRegenOpt()
{
    // Read afresh, so the value at the end decides about the report and the value at the start
    // about sharing.
    regenContext().endSharing(getSysVarInt(L"BLOCKOPT", Off) == WithReport);
}

void ZrGiContextImp::startSharing()
{
    m->sharedBlocks = std::make_unique<SharedBlocks>();
}

void ZrGiContextImp::endSharing(bool reports)
{
    // Taken out first, so the context no longer shares while the report prints. Null if the
    // constructor started nothing.
    const std::unique_ptr<SharedBlocks> ended = std::move(m->sharedBlocks);
    if (ended && reports)
        ended->printOptBlkInfo();
}

// Null for what has more of its own than a copy could show.
std::optional<SharedBlocks::Shape> SharedBlocks::shapeOf(const ZrGiDrawable& drawable, const OutputLook& look)
{
    // The exact class, which also makes the cast below valid.
    if (drawable.isA() != ZrDbBlockReference::desc())
        return {};
    const auto& reference = static_cast<const ZrDbBlockReference&>(drawable);
    if (reference.numAttributes() > 0 || !reference.extensionDictionary().isNull())
        return {};
    return Shape{reference.objectId(), reference.blockTableRecord(), reference.blockTransform(), look};
}

bool SharedBlocks::Shape::isLike(const Shape& other) const
{
    return sameTurn(placement, other.placement) && look == other.look;
}

bool SharedBlocks::copy(const Shape& shape)
{
    ++m_references;
    m_dependsOnBlock = false;
    const auto found = m_drawn.find(shape.block);
    if (found == m_drawn.end())
        return false;
    for (Drawn& drawn : found->second) {
        // Drawn at (10, 0, 0) and wanted at (25, 5, 0), the copy moves by (15, 5, 0).
        const ZrGeVector3d way = shape.placement.translation() - drawn.shape.placement.translation();
        // If copying fails, the search goes on with the next like one; false at the end means that
        // the reference must be drawn.
        if (drawn.shape.isLike(shape) && copyDrawn(shape.entity, drawn.shape.entity, drawn.extents, way)) {
            ++drawn.copies;
            return true;
        }
    }
    return false;
}

void SharedBlocks::noteDrawn(const Shape& shape)
{
    constexpr std::size_t most = 33; // of a block: a longer search would cost more than it saves
    std::vector<Drawn>& drawn = m_drawn[shape.block];
    const std::optional<xtstruc> extents = extentsOfDrawn(shape.entity);
    if (!m_dependsOnBlock && extents && drawn.size() < most)
        drawn.push_back({shape, *extents});
}

void SharedBlocks::printOptBlkInfo() const
{
    int sources = 0, copies = 0;
    for (const auto& [block, list] : m_drawn)
        for (const Drawn& drawn : list) {
            // Adds 1 for a reference that was copied at least once.
            sources += drawn.copies > 0;
            copies += drawn.copies;
        }
    if (copies == 0)
        return;
    constexpr const wchar_t* rule = L"\n---------------------------------------------------------";
    constexpr int topLevel = 1;
    zrutPrintf(L"\nBlock regen sharing information in latest regen:");
    zrutPrintf(rule);
    zrutPrintf(L"\n   Object ID  |  Shared Count  |  Level  |  Block Name");
    for (const auto& [block, list] : m_drawn) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block);
        // A block that cannot be opened still gets its rows, with an empty name.
        const ZrString name = record ? record->getName() : ZrString();
        for (const Drawn& drawn : list)
            if (drawn.copies > 0)
                zrutPrintf(L"\n%12lx  |%14d  |%7d  |  %-s  ",
                           reinterpret_cast<unsigned long>(drawn.shape.entity), drawn.copies, topLevel,
                           name.c_str());
    }
    zrutPrintf(rule);
    // Ten references, two of them drawn and copied 5 and 3 times, print 10, 2, 8 and 8.
    zrutPrintf(L"\nTotal %d block references, %d provide sharing, %d regen optimized, %d top level.",
               m_references, sources, copies, copies);
    zrutPrintf(L"\n");
}
