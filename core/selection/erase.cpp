/*
 * Erasing and bringing back work on two sets that the document keeps. The selection has to stand
 * in the previous set before erase_do_it runs, which takes it from there, erases the whole objects
 * and keeps the set as the erased one. OOPS takes that set, restores what is still erased and
 * makes it the previous selection again.
 */
#include "selection/erase.h"

#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "regeneration/append.h"
#include "selection/document_selections.h"
#include "transform/ZrEidSelHandler.h"

void oeidsel()
{
    if (DocumentSelections* selections = documentSelections())
        selections->previous.wipe(false);
}

bool erase_select(bool)
{
    return ZrEidSelHandler().MakeEntitySelection() > 0;
}

void erase_do_it()
{
    DocumentSelections* const selections = documentSelections();
    if (!selections)
        return;
    SSet erased = std::move(selections->previous); // listeners may select anew
    // An entry in parts does not erase its object, and an object that can't be opened for writing
    // is left as it is.
    for (const ent_id& entry : erased)
        if (!entry.parts)
            if (const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity, ZrDb::kForWrite); entity)
                entity->erase();
    selections->erased = std::move(erased);
}

bool erase_entity(bool usePreview)
{
    const bool isAny = erase_select(usePreview);
    if (isAny)
        erase_do_it();
    return isAny;
}

void eraseCmd()
{
    erase_entity(true);
}

// What undo has brought back already is passed over.
void oopsCmd()
{
    DocumentSelections* const selections = documentSelections();
    if (!selections)
        return;
    SSet erased = std::move(selections->erased);
    for (const ent_id& entry : erased)
        if (entry.entity.isErased())
            entdel(entry.entity);
    selections->previous = std::move(erased);
}
