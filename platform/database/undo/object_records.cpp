#include "database/ZrDbImpUndoController.h"

void zrdbUndo(AFILE*, unsigned short, ZrDbDwgUndoFiler*) {}
void zrdbRedoCreation(AFILE*, unsigned short) {}
void ZrDbImpUndoController::writeHdrVar(const SysVarUndoDescriptor*, const ZrDbDatabase*, const void*, int) {}
void ZrDbImpUndoController::readHdrVar() {}
bool ZrDbImpUndoController::isMainDatabase(const ZrDbDatabase*) const
{
    return false;
}
void ZrDbImpUndoController::addDatabase(ZrDbImpDatabase*) {}
void ZrDbImpUndoController::removeDatabase(ZrDbImpDatabase*) {}
