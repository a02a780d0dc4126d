// How views show faces and edges. Styles stand in the drawing's dictionary of them, under their names.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"
#include "gi/colour.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;

class ZrGiVisualStyle
{
public:
#define ZR_FIELD(type, name, initial) type name = initial;
#include "database/visual_style_fields.inc"
#undef ZR_FIELD

    bool operator==(const ZrGiVisualStyle&) const = default;
    bool hidesLines() const; // though no face is filled
};

class ZrDbVisualStyle : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbVisualStyle)

public:
    ZrDbVisualStyle();
    const ZrGiVisualStyle& look() const;
    Zorv::ErrorStatus setLook(const ZrGiVisualStyle& look);
    const ZrString& description() const; // may be empty
    Zorv::ErrorStatus setDescription(const wchar_t* text);
};

// Every drawing has the usual ones, and they keep their names. Older drawings get them when one is wanted.
void addUsualVisualStyles(ZrDbDatabase& drawing);
bool isUsualVisualStyle(const wchar_t* name);
ZrGiVisualStyle usualVisualStyle(const wchar_t* name);               // that of a new one for other names
std::vector<ZrString> visualStyleNames(const ZrDbDatabase& drawing); // without those of single viewports
// A new style, or another look for the one of that name. "*" makes one for a single viewport. Null: refused.
ZrDbObjectId keepVisualStyle(ZrDbDatabase& drawing, const wchar_t* name, const ZrGiVisualStyle& look);
void eraseLeftVisualStyles(ZrDbDatabase& drawing); // of viewports that show others by now
