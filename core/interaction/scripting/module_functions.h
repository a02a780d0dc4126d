// Functions that modules add to list programs, and what modules ask of those programs. All answer a
// ListStatus. Without an evaluator (list_evaluator.h) nothing is defined, and every question answers Failed.
#pragma once

#include "runtime/resbuf.h"
#include "runtime/ZrString.h"

// A function is known in the current drawing, and takes the place of an older one with its name. When it is
// called, the module runs the address registered for its code, or gets the message CallFunction.
int zredDefun(const wchar_t* name, int code);
int zredDefunEx(const wchar_t* globalName, const wchar_t* localName, int code);
int zredUndef(const wchar_t* name, int code);
bool isListFunction(const wchar_t* name);
int zredRegFunc(int (*function)(), int code); // it answers 0, 1 or 100 when all went well

// For the function that runs: its module, code and arguments, which aren't its own. −1, null: none runs.
int zredGetFunCode();
const resbuf* zredGetArgs();

// What the function gives back; the last one counts. Error outside any function.
int returnFromFunction(resbuf* value, short type); // takes the value
int zredRetList(const resbuf* list);
int zredRetVal(const resbuf* value);
int zredRetNil();
int zredRetVoid();

// The first item names a function, the others are its arguments. The result is the caller's: null for nil and
// for functions that give nothing back.
int zredInvoke(const resbuf* call, resbuf** result);
int zdsi_invoke(const resbuf* call, resbuf** result, int* type); // also tells RTVOID from ItemType::Nil

// Symbols of list programs. The value is null while the symbol has none.
int zredGetSym(const wchar_t* name, resbuf** value);
int zredPutSym(const wchar_t* name, resbuf* value);

// A function has failed in a way that list programs handle: the text goes to their own error function. Null:
// it is handled.
int zrediSetFailString(const char* text);

// Modules, along the support path.
bool findModuleFile(const wchar_t* name, ZrString& path);

// Whoever opens a drawing has its programs loaded, and their start function run.
void startListPrograms(bool hasOneDrawing);
void reclaimSelectionSets(); // of programs that let go of them
