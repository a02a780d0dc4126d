// The bars below the drawing area, pictures of commands, and how the command line looks up names, for
// applications.
#pragma once

#include "runtime/status.h"

// STATUSBAR tells which bars there are.
bool zredDrawingStatusBarsVisible();
bool zredIsApplicationStatusBarVisible();
bool zredShowDrawingStatusBars(signed char show); // true: they are as asked for
void zredShowApplicationStatusBar(bool show);

// A bitmap of the host's, or null. The first program that knows the command gives its picture.
using CommandBitmapQuery = void* (*)(const wchar_t* command, const unsigned& size);
bool zredRegisterCommandBitmapQuery(CommandBitmapQuery query); // false: it was there
bool zredRemoveCommandBitmapQuery(CommandBitmapQuery query);
void* zredGetBitmapQueryForCommand(const wchar_t* command, const unsigned& size);

// INPUTSEARCHDELAY in milliseconds, INPUTSEARCHOPTIONFLAGS
int zredGetInputSearchDelay();
Zorv::ErrorStatus zredSetInputSearchDelay(int milliseconds);
int zredGetInputSearchOptions();
Zorv::ErrorStatus zredSetInputSearchOptions(int options);
