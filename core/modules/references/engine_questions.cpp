#include "modules/references/engine_questions.h"

#include "application/current_drawing.h"
#include "database/external_references.h"

bool zorvRegenXref()
{
    if (curDwg)
        zrdbRegenXrefs(curDwg);
    return curDwg;
}
