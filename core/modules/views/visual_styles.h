// Modules make, change and show visual styles. Without a drawing the current one is meant; styles go by id or
// by name, and without a style of that name they answer NotThere. Questions answer Yes or No.
#pragma once

#include "database/open_objects.h"
#include "gi/colour.h"
#include "runtime/ZrArray.h"
#include "viewports/ZrVSUtil.h"

class ZrDbVisualStyle;

namespace ZrVSUtil
{
inline constexpr auto NameIsTaken = static_cast<Zorv::ErrorStatus>(20068);
inline constexpr auto HasOwnNow = static_cast<Zorv::ErrorStatus>(20069);

// --- What the current viewport shows; eNothingThere without one
Zorv::ErrorStatus getCvpVSId(ZrDbObjectId& id);
Zorv::ErrorStatus getCvpVSName(ZrString& name);
Zorv::ErrorStatus openCvpVS(ZrDbVisualStyle*& style, ZrDb::OpenMode mode);
Zorv::ErrorStatus setCvpVSId(ZrDbObjectId id); // the view before goes into the history
Zorv::ErrorStatus setCvpVSName(const wchar_t* name);
Zorv::ErrorStatus setCvpVS2d();
Zorv::ErrorStatus isCvpVS2dType();
Zorv::ErrorStatus isCvpVS3dType();
Zorv::ErrorStatus setActVpsVSId(ZrDbObjectId id); // all viewports; copies of one that has no name
ZrDbObjectId getCurVportTableRecordId();          // null on a sheet
Zorv::ErrorStatus viewres(bool set, short* percent);

// --- Styles of a drawing. New ones may be named "*": they are for a single viewport.
Zorv::ErrorStatus addNewVS(const wchar_t* name, ZrDbObjectId& made, ZrDbDatabase* drawing = nullptr);
Zorv::ErrorStatus duplicateVS(const wchar_t* name, ZrDbObjectId& made, ZrDbObjectId source,
                              ZrDbDatabase* drawing = nullptr);
Zorv::ErrorStatus addOneOffVS(ZrDbObjectId& made, ZrDbObjectId source, ZrDbDatabase* drawing = nullptr);
Zorv::ErrorStatus addOneOffVS(ZrDbObjectId& made, const wchar_t* source, ZrDbDatabase* drawing = nullptr);
Zorv::ErrorStatus copyVS(ZrDbObjectId target, ZrDbObjectId source); // how it looks
Zorv::ErrorStatus copyVisualStyle(const ZrDbVisualStyle* source, ZrDbVisualStyle* target);
// The options of SHADEMODE in their order, from 0 on. `style` is to be shown then: a named one, the current
// one if it has no name, or a new one.
Zorv::ErrorStatus shademode(int mode, ZrDbObjectId& style, ZrDbObjectId current);
Zorv::ErrorStatus renameVS(const wchar_t* newName, ZrDbObjectId id);
Zorv::ErrorStatus renameVS(const wchar_t* newName, const wchar_t* name, ZrDbDatabase* drawing = nullptr);
Zorv::ErrorStatus deleteVS(ZrDbObjectId id); // whoever shows it
Zorv::ErrorStatus deleteVS(const wchar_t* name, ZrDbDatabase* drawing = nullptr);
void PurgeUnUsedAnonymousVS(ZrDbDatabase* drawing = nullptr);

Zorv::ErrorStatus getVSList(ZrArray<ZrDbObjectId>& ids, ZrDbDatabase* drawing = nullptr); // users see these
Zorv::ErrorStatus getVSIdByType(ZrDbObjectId& id, int type,
                                const ZrDbDatabase* drawing = nullptr); // the first
Zorv::ErrorStatus isVSExisting(const wchar_t* name, const ZrDbDatabase* drawing = nullptr);
Zorv::ErrorStatus isVSAnonymous(ZrDbObjectId id); // made for a single viewport
Zorv::ErrorStatus isVS3dType(ZrDbObjectId id);
Zorv::ErrorStatus isVSOneOff(ZrDbObjectId id);
Zorv::ErrorStatus isVSInUse(ZrDbObjectId id);
Zorv::ErrorStatus isVSInUse(const wchar_t* name, ZrDbDatabase* drawing = nullptr);
Zorv::ErrorStatus isVSValidUserVisible(ZrDbObjectId id);
Zorv::ErrorStatus isVSValidUserVisible(const wchar_t* name, ZrDbDatabase* drawing = nullptr);
Zorv::ErrorStatus isZorvDefault(ZrDbObjectId id); // every drawing has it
Zorv::ErrorStatus isZorvDefault(const wchar_t* name, ZrDbDatabase* drawing = nullptr);
Zorv::ErrorStatus resetDefaultFactoryVS(ZrDbObjectId id); // eBadArgument: it is none of those
Zorv::ErrorStatus resetDefaultFactoryVS(const wchar_t* name, ZrDbDatabase* drawing = nullptr);

Zorv::ErrorStatus getVSDescription(ZrDbObjectId id, ZrString& text);
Zorv::ErrorStatus getVSDescription(const wchar_t* name, ZrString& text, ZrDbDatabase* drawing = nullptr);
Zorv::ErrorStatus setVSDescription(ZrDbObjectId id, const wchar_t* text);
Zorv::ErrorStatus setVSDescription(const wchar_t* name, const wchar_t* text, ZrDbDatabase* drawing = nullptr);
ZrString getAnonymousVSName(); // what users read where a viewport has a style of its own

// --- Single values, as the variables of these names have them
bool IsVisualStyleSysVar(const wchar_t* name);
// With `makesOwn` a named style keeps its look: `style` becomes a copy for a single viewport, HasOwnNow says
// so, and the caller shows it.
#define ZR_STYLE_VALUE(name, type, field)                                                                    \
    Zorv::ErrorStatus name(bool set, type* value, ZrDbObjectId& style, bool makesOwn);
#include "modules/views/visual_style_values.inc"
#undef ZR_STYLE_VALUE
} // namespace ZrVSUtil
