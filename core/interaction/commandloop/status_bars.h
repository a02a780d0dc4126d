// The bars below the drawing area, pictures of commands, and how the command line looks up names, for
// applications.
#pragma once

#include "runtime/status.h"

class ZrApApplicationStatusBar;
struct ZrCommandToolTipInfo;

// STATUSBAR tells which bars there are.
bool zredDrawingStatusBarsVisible();
bool zredIsApplicationStatusBarVisible();
bool zredShowDrawingStatusBars(signed char show); // true: they are as asked for
void zredShowApplicationStatusBar(bool show);
ZrApApplicationStatusBar* zredGetApplicationStatusBar(); // null: the host has none

// What it tells while something takes long.
int zredSetStatusBarProgressMeter(const wchar_t* label, int low, int high);
int zredSetStatusBarProgressMeterPos(int position);
int zredSetStatusBarMessage(const wchar_t* text); // -1: there is no bar
void zredRestoreStatusBar();

// A bitmap of the host's, or null. The first program that knows the command gives its picture.
using CommandBitmapQuery = void* (*)(const wchar_t* command, const unsigned& size);
bool zredRegisterCommandBitmapQuery(CommandBitmapQuery query); // false: it was there
bool zredRemoveCommandBitmapQuery(CommandBitmapQuery query);
void* zredGetBitmapQueryForCommand(const wchar_t* command, const unsigned& size);
void* zredGetBitmapForCommand(const wchar_t* command, const unsigned& size); // also the host's own
bool zredGetToolTipInfoForCommand(const wchar_t* command, ZrCommandToolTipInfo* info);

// INPUTSEARCHDELAY in milliseconds, INPUTSEARCHOPTIONFLAGS
int zredGetInputSearchDelay();
Zorv::ErrorStatus zredSetInputSearchDelay(int milliseconds);
int zredGetInputSearchOptions();
Zorv::ErrorStatus zredSetInputSearchOptions(int options);
