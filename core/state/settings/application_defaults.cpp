/*
 * Reads and changes application preferences, which live in the shared block behind prefs(), in
 * members, in hooks or in system variables. The setters made from the .inc list go through set,
 * which can note a field for undo; many of those written out by hand hand back the earlier value
 * instead. Setup takes start values from the General section, and UpdateToSystem writes them back
 * there.
 */
#include "settings/application_defaults.h"

#include <cwchar>
#include <utility>

#include "application/messages.h"
#include "application/prompt_hooks.h"
#include "application/ZrApAppImp.h"
#include "documents/ZrApDocImpManager.h"
#include "gi/colour.h"
#include "pal/Settings.h"
#include "settings/log_files.h"
#include "settings/message_names.h"
#include "settings/preferences.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"

namespace
{
const UndoMemory preferencesMayBeUndone(&prefs(), sizeof(PreferenceBlock));

template <class Value> bool set(Value& field, Value value, bool undo)
{
    // umode has to come before the assignment, because afterwards the old value is gone.
    if (undo)
        umode(field);
    field = value;
    return true;
}

constexpr const wchar_t* kViewportBackground = L"42,150,213";
constexpr const wchar_t* kReferenceBackground = L"106,182,226";

// An index or three numbers.
bool readColor(const wchar_t* text, ZrCmColor& color)
{
    // Each number must lie between 0 and 255, with commas between. "42,150,213" gives an RGB
    // colour and "7" the index 7, while "1,2" ends with a count of 2 and is refused.
    int parts[3] = {};
    int count = 0;
    for (wchar_t* end = nullptr; count < 3; text = end + 1) {
        const long part = std::wcstol(text, &end, 10);
        if (end == text || part < 0 || part > 255)
            return false;
        parts[count++] = static_cast<int>(part);
        if (!*end)
            break;
        if (*end != L',')
            return false;
    }
    if (count == 1)
        color.setColorIndex(static_cast<short>(parts[0]));
    else if (count == 3)
        color.setRGB(static_cast<std::uint8_t>(parts[0]), static_cast<std::uint8_t>(parts[1]),
                     static_cast<std::uint8_t>(parts[2]));
    // A lone "0" passes the range check but is refused here. By then color has already been set,
    // so callers must go by the result and not by color.
    return count == 3 || (count == 1 && parts[0] > 0);
}

ZrCmColor colorOf(const ZrString& text, const wchar_t* usual)
{
    ZrCmColor color;
    // The second reading overwrites whatever the failed first one may have left in color.
    if (!readColor(text, color))
        readColor(usual, color);
    return color;
}

unsigned screenColor(const ZrCmColor& color)
{
    // Red is in the lowest byte and blue in the third, as in a Windows COLORREF: 42,150,213
    // becomes 0xD5962A.
    return static_cast<unsigned>(color.red() | color.green() << 8 | color.blue() << 16);
}
} // namespace

#define ZR_DEFAULT(name, field, variable)                                                                    \
    bool CZrAppDefaults::Set##name(decltype(PreferenceBlock::field) value, bool undo)                        \
    {                                                                                                        \
        return set(prefs().field, value, undo);                                                              \
    }
#include "settings/application_defaults.inc"
#undef ZR_DEFAULT

// The machine's settings name the modes that are allowed, one bit each; 0, or none named: all.
bool CZrAppDefaults::SetNAVHelmdialMode(short mode, bool undo)
{
    const unsigned allowed = Quenlark::Zorvexa::PAL::Settings::getProductSettingsUInt32(
        L"3DNavTool\\HelmdialSettings", L"HelmdialEnableDisable", 0);
    // With allowed at 5, binary 101, modes 0 and 2 pass, while mode 1 is refused with a message
    // and the preference stays as it was. The mode is a shift count, so it must lie between 0 and
    // 31.
    if (allowed != 0 && !(allowed >> mode & 1)) {
        promptHooks.prompt(ZrString::format(rcCoreMsg(Message::HelmdialModeIsOff), mode));
        return false;
    }
    return set(prefs().NAVHELMDIALMODE, mode, undo);
}

bool CZrAppDefaults::SetNAVHelmdialDisplay(short display, bool)
{
    // Kept in a member outside the preference block; the undo argument has no effect.
    m_helmdialDisplay = display;
    return true;
}

bool CZrAppDefaults::SetUseScrollBars(bool use)
{
    // The result is the earlier value and not a sign of success, unlike that of the setters with
    // an undo argument. The setters below that use exchange do the same.
    return std::exchange(prefs().Scrollbars, use);
}

bool CZrAppDefaults::SetDisableTrueColor(bool disable)
{
    return std::exchange(prefs().DisableTrueColor, disable);
}

bool CZrAppDefaults::SetMaxAppOnStartup(bool maximise)
{
    return std::exchange(prefs().MaxApp, maximise);
}

bool CZrAppDefaults::SetMaxDwgOnStartup(bool maximise)
{
    return std::exchange(prefs().MaxDwg, maximise);
}

bool CZrAppDefaults::SetUseMenuHeader(bool use)
{
    return std::exchange(prefs().UseMenuHeader, use);
}

bool CZrAppDefaults::SetShowNavigationBar(bool show)
{
    return std::exchange(m_showNavigationBar, show);
}

bool CZrAppDefaults::SetAutoSave(bool save)
{
    return std::exchange(m_autoSave, save);
}

unsigned CZrAppDefaults::SetAutoSaveInterval(unsigned minutes)
{
    constexpr unsigned longest = 600;
    constexpr unsigned usual = 120;
    // Too long an interval becomes the usual one and not the longest: 600 is kept, 601 gives 120.
    // Zero is kept as well.
    return std::exchange(m_autoSaveInterval, minutes <= longest ? minutes : usual);
}

bool CZrAppDefaults::SetUseCustomColors(bool use)
{
    return std::exchange(prefs().CustomColors, static_cast<int>(use)) != 0;
}

bool CZrAppDefaults::GetUseCustomColors() const
{
    return prefs().CustomColors != 0;
}

int CZrAppDefaults::SetMaxCmdHistoryLines(int lines)
{
    // The number is held behind the hooks, so the old one must be fetched before it is replaced.
    const int before = GetMaxCmdHistoryLines();
    commandHistoryHooks.setMostLines(lines);
    return before;
}

int CZrAppDefaults::GetMaxCmdHistoryLines() const
{
    return commandHistoryHooks.mostLines();
}

bool CZrAppDefaults::SetLogFileMode(bool on)
{
    // Without an open drawing there is no log to open or close, and the mode is simply stored.
    // Otherwise OpenAll or CloseAll must return more than 0; if not, the preference keeps its
    // value and the result is false.
    const ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    const bool followed =
        !manager || manager->documentCount() < 1 || (on ? LogFile::OpenAll() : LogFile::CloseAll()) > 0;
    if (followed)
        prefs().LogFileOpen = on;
    return followed;
}

// There is no module that would show one.
void CZrAppDefaults::SetShowHyperlinkCursor(bool show)
{
    prefs().ShowHyperlinkCursor = show;
}

void CZrAppDefaults::SetDefaultPlotStyle(const wchar_t* name, bool)
{
    // Null is stored as an empty name.
    prefs().DefaultPlotStyle = name ? name : L"";
}

void CZrAppDefaults::SetDefaultLayerZeroPlotStyle(const wchar_t* name, bool)
{
    prefs().DefaultLayerZeroPlotStyle = name ? name : L"";
}

ZrCmColor CZrAppDefaults::GetVpOvrBackgColor() const
{
    return colorOf(prefs().VPOverrideBackgroundColor, kViewportBackground);
}

ZrCmColor CZrAppDefaults::GetXrefOvrBackgColor() const
{
    return colorOf(prefs().XrefOverrideBackgroundColor, kReferenceBackground);
}

unsigned CZrAppDefaults::GetVpOvrBackgColorValue() const
{
    return screenColor(GetVpOvrBackgColor());
}

unsigned CZrAppDefaults::GetXrefOvrBackgColorValue() const
{
    return screenColor(GetXrefOvrBackgColor());
}

void CZrAppDefaults::SetVpOvrBackgColorAsString(const wchar_t* text)
{
    // The colour serves only as a test: a readable text is stored just as it was given, any other
    // is replaced by the usual one.
    ZrCmColor color;
    prefs().VPOverrideBackgroundColor = readColor(text, color) ? text : kViewportBackground;
}

void CZrAppDefaults::SetXrefOvrBackgColorAsString(const wchar_t* text)
{
    ZrCmColor color;
    prefs().XrefOverrideBackgroundColor = readColor(text, color) ? text : kReferenceBackground;
}

ZrString CZrAppDefaults::GetDefaultPlotToFileLocation() const
{
    return getSysVarString(L"PlotToFilePath");
}

void CZrAppDefaults::SetDefaultPlotToFileLocation(const wchar_t* folder)
{
    setSysVarString(L"PlotToFilePath", folder);
}

void CZrAppDefaults::Setup()
{
    // Only a stored 1 counts as on; a 2 would be off.
    const auto isOn = [](const wchar_t* key) {
        return GetRegistryProfileInt(L"General", key, 0, false) == 1;
    };
    SetUseScrollBars(isOn(L"Scrollbars"));
    SetUseCustomColors(isOn(L"CustomColors"));
    SetMaxAppOnStartup(isOn(L"MaxApp"));
    // Not read from the settings: Setup turns this off whatever UpdateToSystem has written for
    // MaxDwg.
    SetMaxDwgOnStartup(false);
    SetUseMenuHeader(isOn(L"UseMenuHeader"));
}

void CZrAppDefaults::UpdateToSystem()
{
    // Switches and numbers share one table as int, so true is written as 1, which is what Setup
    // looks for.
    const std::pair<const wchar_t*, int> values[] = {{L"CustomColors", GetUseCustomColors()},
                                                     {L"Scrollbars", prefs().Scrollbars},
                                                     {L"MaxApp", prefs().MaxApp},
                                                     {L"MaxDwg", prefs().MaxDwg},
                                                     {L"UseMenuHeader", prefs().UseMenuHeader},
                                                     {L"CmdHistLines", GetMaxCmdHistoryLines()}};
    for (const auto& [key, value] : values)
        WriteRegistryProfileInt(L"General", key, static_cast<unsigned>(value), false);
}
