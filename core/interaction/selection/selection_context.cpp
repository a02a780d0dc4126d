/*
 * Passes a marker on, so callers needn't see the query's class.
 */
#include "selection/selection_context.h"

#include "selection/ZrQueryEntity.h"

void zrediSetSelectedEntitySelectionMarker(ZrQueryEntity& query, long long marker)
{
    query.SetMarker(marker);
}
