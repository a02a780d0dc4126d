// Marks of points (PDMODE) in blocks that came from drawings in another unit. PDSIZE tells how large they are
// in this drawing, so what only brings a block into its unit doesn't enlarge them; what the user enlarges
// himself has larger marks.
#pragma once

#include <optional>

#include "database/ZrDbObject.h"

class ZrDbBlockReference;
class ZrDbBlockTableRecord;

namespace zr
{

enum class SizeOfMarks {
    InDrawing, // by the numbers of the one that the point lies in: references to that enlarge them with the
               // rest
    InView     // by its height, wherever the point comes from
};

// While its block is drawn.
class ShownReference
{
public:
    explicit ShownReference(const ZrDbBlockReference& reference);
    ~ShownReference();
    ShownReference(const ShownReference&) = delete;
    ShownReference& operator=(const ShownReference&) = delete;

    // So many times marks that are being drawn would be enlarged by units alone.
    static double enlargedByUnits(SizeOfMarks size);

private:
    double enlarged(SizeOfMarks size);
    double findEnlarged(SizeOfMarks size) const;

    const ZrDbBlockReference& m_reference;
    ShownReference* const m_outer;
    std::optional<double> m_enlarged[2]; // by size, for thousands of points
};

// Those in drawings that were made before keep the size that they had there: somebody may have chosen PDSIZE
// for it.
void takeMarksAsHere(const ZrDbObjectIdArray& blocks);
bool hasMarksAsHere(const ZrDbBlockTableRecord& block);
// Other programs enlarge the marks with the block. 1: they show them as they are seen here.
double enlargedForOthers(const ZrDbBlockReference& reference);
// So many times its marks are larger than others in this drawing, which was made before. 1: they aren't.
double enlargedInOldBlock(const ZrDbBlockReference& reference);

} // namespace zr
