/*
 * Answers that no gizmos will show; setup and picks do nothing.
 */
#include "gizmos/gizmo_queries.h"

void InitStockGizmos() {}
bool willShowGizmos()
{
    return false;
}
void doPickFirstGizmo(const SSet*) {}
