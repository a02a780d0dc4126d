#include "selection/selection_context.h"

#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "selected/document_selections.h"
#include "selection/private/query_search.h"
#include "viewports/ZrViewport.h"

bool zrdbHatchHitTest(ZrDbObjectId entity, const ZrGePoint3d& point, const ZrGeVector3d&)
{
    const ZrDisplay* const display = ZrDisplay::curDisplay();
    const SelectionView view;
    if (!display || !view)
        return false;
    const ZrGePoint3d seen = view.viewport().cvwtd(point);
    CrossingBox shape;
    if (!view.pickBox({seen.x, seen.y}, false, shape.box))
        return false;

    std::vector<svector> borders; // of painted areas, and of the islands in them
    long long marker = 0;
    bool isMet = false;
    ZorvVectorIterator vectors;
    vectors.start(*display, segmentOf(entity), view.viewport().index());
    for (; !vectors.atEnd() && !isMet; vectors.next()) {
        const LogicalVector& v = vectors.segment();
        const svector stroke{v.x1, v.y1, v.x2, v.y2};
        marker = vectors.marker();
        isMet = shape.test(stroke) == Verdict::Take;
        if (vectors.isEdgeOfArea())
            borders.push_back(stroke);
    }
    if (!isMet && !shape.takesArea(borders))
        return false;
    if (const DocumentSelections* const selections = documentSelections(); selections && selections->query)
        zrediSetSelectedEntitySelectionMarker(*selections->query, marker);
    return true;
}

void zrediSetSelectedEntitySelectionMarker(ZrQueryEntity& query, long long marker)
{
    query.SetMarker(marker);
}
