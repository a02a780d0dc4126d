// Status bars, their meters and the little pictures in their trays.
#pragma once

#include <vector>

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

class ZrApApplicationStatusBar;
struct ZrCommandToolTipInfo;

ZrApApplicationStatusBar* zredGetApplicationStatusBar(); // null: the host has none

// What it tells while something takes long.
int zredSetStatusBarProgressMeter(const wchar_t* label, int low, int high);
int zredSetStatusBarProgressMeterPos(int position);
int zredSetStatusBarMessage(const wchar_t* text); // -1: there is no bar
void zredRestoreStatusBar();

void* zredGetBitmapForCommand(const wchar_t* command, const unsigned& size); // also the host's own
bool zredGetToolTipInfoForCommand(const wchar_t* command, ZrCommandToolTipInfo* info);

// Pictures in the tray of the current drawing. False: there is none, or it wasn't done.
bool zrediAddCloudSourceDwgTrayItem(const ZrString&, const ZrString&, const ZrString&, const ZrString&,
                                    const ZrString&);
bool zrediRemoveCloudSourceDwgTrayItem();
bool zrediAddCloudSourceAwareTrayItem(const ZrString& text, bool flag);
bool zrediRemoveCloudSourceAwareTrayItem();
bool zrediAddZrTraceTrayItem(const ZrString& name, const ZrString& tip);
bool zrediRemoveZrTraceTrayItem();
bool zrediShowBubbleZrTraceTrayItem(int kind, const std::vector<ZrString>& names, const ZrString& title,
                                    const ZrString& text);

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
