#include "modules/documents/purging.h"

#include "database/ZrDbDatabase.h"
#include "questions/questions.h"

Zorv::ErrorStatus collectIdsForPurging(ZrDbDatabase* drawing, const ZrDbObjectIdArray& ids,
                                       ZrDbObjectIdArray& candidates)
{
    if (!drawing)
        return Zorv::eBadArgument;
    candidates = ids;
    return drawing->purge(candidates);
}
