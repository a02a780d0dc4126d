/*
 * Gives fixed answers about external references: true, a null registry, and otherwise empty
 * bodies.
 */
#include "references/engine_questions.h"

#include "references/watch_reactors.h"

void end_xscan() {}

bool zorvRegenXref()
{
    return true;
}

ZrXrefRegistry* xrefRegistry()
{
    return nullptr;
}

void registerUpdateXRefRelativePathReactor() {}

void unregisterUpdateXRefRelativePathReactor() {}
