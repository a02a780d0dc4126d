// Papers, pens and page setups that modules ask for.
#pragma once

#include "database/ZrDbPlotSettings.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class ZrPlPlotConfig;
class ZrPlPlotLogger;

Zorv::ErrorStatus zrplGetDefaultMediaSize(const ZrPlPlotConfig* device, ZrString& media);
// Of release 14, whose pens are lineweights now: it has nothing left to ask, but modules still call it.
void R14PenSettingsWizard();
void* getDMMHelper(); // of the module for electronic sheets; null without it

// Applications tell each other whether the device that plots nothing may be chosen; the editor doesn't ask.
void zredAllowNoneDevice(bool allow);
bool zredIsNoneDeviceAllowed();
ZrString getNPSName(const ZrDbPlotSettings* settings); // of its page setup; empty for null

bool zrbgAllowBGPlot(); // plots may go on while the user works

// It hears all messages of jobs, too. eNothingThere: nobody logs them. eAlreadyDone: another one does. Null:
// nobody any more.
Zorv::ErrorStatus zrplSetExtraLogger(ZrPlPlotLogger* logger);

// Plots that become pictures have at most so many dots an inch, until somebody says otherwise. 0: as many as
// their device wants.
void zredSetPlotAsRasterDPI(int dotsPerInch);
int zredGetPlotAsRasterDPI();
void zredSetPlotAsRaster(bool on); // programs tell each other; the device chosen decides
bool zredGetPlotAsRaster();

bool plotterIsSetForMergeControl(); // lines that cross merge on the device that was plotted on last

void setLastPlotStyleName(const wchar_t* name); // that a user gave
const ZrString& getLastPlotStyleName();         // empty: none yet

ZrArray<ZrString> getMissingPlotStyleTables(ZrDbDatabase* database); // that its layouts want

// For each of the 255 colours the style that a table has for it; empty: none. False: there is no such table.
bool getPlotStyleTranslationTable(const wchar_t* table, wchar_t (&styles)[255][256]);
// What the device says of itself on which is plotted now; without one nothing changes.
void getCurrentPlotConfigDescriptionFields(ZrString& driver, ZrString& location, ZrString& comment,
                                           ZrString& port, ZrString& server, ZrString& meta);
// Flat or in space, for the module that publishes sheets. Without it nothing happens.
enum class DwfFormat : int { Flat, InSpace };
void setDefaultDwfFormat(DwfFormat format);
