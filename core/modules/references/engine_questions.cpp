#include "modules/references/engine_questions.h"

#include "application/current_drawing.h"
#include "database/external_references.h"
#include "database/ZrDbXrefGraph.h"

bool zorvRegenXref()
{
    if (curDwg)
        zrdbRegenXrefs(curDwg);
    return curDwg;
}

Zorv::ErrorStatus zredGetCurDwgXrefGraph(ZrDbXrefGraph& graph)
{
    return curDwg ? getXrefGraphForDb(curDwg, graph) : Zorv::eNothingThere;
}
