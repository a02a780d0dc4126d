// What opening, closing and saving ask of external references.
#pragma once

void end_xscan();
bool zorvRegenXref();

class ZrXrefRegistry;
ZrXrefRegistry* xrefRegistry(); // null: no references are watched
