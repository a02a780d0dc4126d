// Names of plot styles. In drawings that use them each layer and object has one, and new objects get the
// current one; in all others colours choose the style. A table of styles, which belongs to the layout, says
// what they do.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

// Of new drawings.
int getDefPlotStyle(const wchar_t*& name);          // objects have it
int getDefLayerZeroPlotStyle(const wchar_t*& name); // and their layer 0
int plotStylePolicy();                              // 0: named styles; else colours choose them
void usePlotStylePolicy(ZrDbDatabase& drawing);     // that has just been made, and is the current one
void useTableOfDrawing(ZrDbObjectId newSheet);      // the usual one, or that of the page that is shown
// The drawing takes styles from colours or by name; each kind has tables of its own.
bool isTableOfOtherKind(const ZrString& table);
void replaceTableOfOtherKind(ZrDbObjectId sheet); // that has come from elsewhere

// Their table, which the user's settings name, has it. Layers can't take theirs from elsewhere.
bool isStyleOfNewDrawings(const wchar_t* name, bool forLayer);

// ByLayer, ByBlock and Normal. Users see them in their language; drawings keep one form.
bool isFixedName(const wchar_t* name);
// True: it was a fixed name in the other form. Other names stay as they are.
bool swapReservedPlotStyleName(const ZrString& name, ZrString& swapped, bool display);
ZrString storedForm(const ZrString& name); // as drawings keep it
ZrString shownForm(const ZrString& name);
ZrString plotStyleOf(const ZrDbEntity& entity);   // as drawings keep it
ZrString plotStyleNameOf(ZrDbObjectId plotStyle); // also of a referenced drawing

Zorv::ErrorStatus getCurrentPlotStyleName(ZrString& name, bool display); // of new objects
Zorv::ErrorStatus setCurrentPlotStyleName(const wchar_t* name);

// The names that the drawing uses, and those that the table of the layout offers.
void addUniqueToPlotStyleNameDictionary(const wchar_t* name);
bool plotStyleNameExistsInDictionary(const wchar_t* name);
bool getCurrentActivePlotStyleTable(ZrString& table);                              // "None" without one
void getPlotStylesFromStyleSheet(const ZrString& table, ZrArray<ZrString>& names); // adds them
bool plotStyleNameExistsInStyleTable(const wchar_t* name, bool add); // to those that the drawing uses
void ensureValidCurrentPlotStyleName(); // new objects go by their layer when the table has lost their style
// In their order, each once; letters don't count.
void sortPlotStyleList(const ZrArray<ZrString>& names, ZrArray<ZrString>& sorted);

// On the command line. Each answers how the last question ended: UDStatus::Value when there is a name.
int plotStyleNamePrompt(ZrString& name);    // the name given is the default
int setcurrentPSName(ZrString& name);       // one to make current
int plotStyleNameSelection(ZrString& name); // -PLOTSTYLE: lists styles, and makes one current
void listPlotStyleNames();
ZrString& lastPlotStyleName(); // that a user gave; empty: none yet

void GetCurrentAttachmentSpace(ZrString& name); // where new objects go: "Model", or the name of a layout
