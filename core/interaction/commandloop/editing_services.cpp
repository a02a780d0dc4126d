/*
 * Reads the block editor's mode from the globals of the current document, and answers 0 where
 * there are no such globals.
 */
#include "commandloop/editing_services.h"

#include <algorithm>

#include "application/block_editor_state.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbFullSubentPath.h"
#include "gi/colour.h"
#include "grips/grips.h"

// Blocks

unsigned zredGetBlockEditMode()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<BlockEditorState>().mode : 0;
}

// Others
