#include "gizmos/gizmo_queries.h"

#include "gizmos/ZrTransientManagerService.h"

void InitStockGizmos() {}
bool willShowGizmos()
{
    return false;
}
void doPickFirstGizmo(const SSet*) {}
ZrGiTransientManager* zrgiGetTransientManager()
{
    return nullptr;
}
