// The drawing of the current document, for code that knows no documents.
#pragma once

bool zrdbCreateCurDwg(); // a new empty one in place of the one before
void zrdbReleaseCurDwg();
bool whenCurrentDrawingEnds(void (*follow)()); // called just before; true, so that constants can register
void zrdbMakeDatabaseCurrent(ZrDbDatabase* database);

ZrDbObjectId zrdbNamedObjDict();

bool isTransactionSafeForSave(); // no transaction is open
