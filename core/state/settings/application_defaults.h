// Settings of the application that don't belong to a drawing. They are preferences, so a profile brings and
// keeps them; here they get what a change needs besides.
#pragma once

#include "settings/preference_block.h"

class ZrCmColor;

class CZrAppDefaults
{
public:
    CZrAppDefaults() { Setup(); }

    // `undo`: an undo of the running command puts the old value back. Ranges are the caller's business.
#define ZR_DEFAULT(name, field, variable)                                                                    \
    bool Set##name(decltype(PreferenceBlock::field) value, bool undo);                                       \
    decltype(PreferenceBlock::field) Get##name() const                                                       \
    {                                                                                                        \
        return prefs().field;                                                                                \
    }
#include "settings/application_defaults.inc"
#undef ZR_DEFAULT
    // Modes of the steering wheel may be switched off for the whole machine.
    bool SetNAVHelmdialMode(short mode, bool undo);
    bool SetNAVHelmdialDisplay(short display, bool undo);

    // These answer the old value.
    bool SetUseScrollBars(bool use);
    bool SetDisableTrueColor(bool disable);
    bool SetMaxAppOnStartup(bool maximise);
    bool SetMaxDwgOnStartup(bool maximise);
    bool SetUseMenuHeader(bool use);
    bool SetShowNavigationBar(bool show);
    bool SetAutoSave(bool save);
    unsigned SetAutoSaveInterval(unsigned minutes); // above 600: 120
    bool SetUseCustomColors(bool use);
    int SetMaxCmdHistoryLines(int lines);
    bool GetShowNavigationBar() const
    {
        return m_showNavigationBar;
    }
    bool GetUseScrollBars() const
    {
        return prefs().Scrollbars;
    }
    bool GetDisableTrueColor() const
    {
        return prefs().DisableTrueColor;
    }
    bool GetUseCustomColors() const;
    int GetMaxCmdHistoryLines() const;

    // True when at least one open document followed, or none is open.
    bool SetLogFileMode(bool on);
    bool GetLogFileMode() const
    {
        return prefs().LogFileOpen;
    }
    void SetShowHyperlinkCursor(bool show);

    ZrString GetDefaultPlotStyle() const
    {
        return prefs().DefaultPlotStyle;
    }
    ZrString GetDefaultLayerZeroPlotStyle() const
    {
        return prefs().DefaultLayerZeroPlotStyle;
    }
    void SetDefaultPlotStyle(const wchar_t* name, bool undo);
    void SetDefaultLayerZeroPlotStyle(const wchar_t* name, bool undo);
    ZrString GetTextEditorName() const
    {
        return prefs().MTextEditor;
    }
    void SetTextEditorName(const wchar_t* name)
    {
        prefs().MTextEditor = name;
    }
    ZrString GetFontMappingFileName() const
    {
        return prefs().FONTMAP;
    }
    void SetFontMappingFileName(const wchar_t* name)
    {
        prefs().FONTMAP = name;
    }
    ZrString GetTemplatePath() const
    {
        return prefs().TemplatePath;
    }
    void SetTemplatePath(const wchar_t* folder)
    {
        prefs().TemplatePath = folder;
    }
    ZrString GetSheetSetTemplatePath() const
    {
        return prefs().SheetSetTemplatePath;
    }
    void SetSheetSetTemplatePath(const wchar_t* folder)
    {
        prefs().SheetSetTemplatePath = folder;
    }
    ZrString GetQnewTemplate() const
    {
        return prefs().QnewTemplate;
    }
    void SetQnewTemplate(const wchar_t* file)
    {
        prefs().QnewTemplate = file;
    }
    ZrString GetAltPageSetUpsTemplate() const
    {
        return prefs().AlternativePageSetUpsTemplate;
    }
    void SetAltPageSetUpsTemplate(const wchar_t* file)
    {
        prefs().AlternativePageSetUpsTemplate = file;
    }
    ZrString GetPlotLogPath() const
    {
        return prefs().PlotLogPath;
    }
    void SetPlotLogPath(const wchar_t* folder)
    {
        prefs().PlotLogPath = folder;
    }
    ZrString GetDefaultDGNMappingPath() const
    {
        return prefs().DGNMAPPINGPATH;
    }
    void SetDefaultDGNMappingPath(const wchar_t* folder)
    {
        prefs().DGNMAPPINGPATH = folder;
    }
    // Behind viewports and references whose layers are overridden. As a text: an index, "red,green,blue", or
    // "book$colour"; what is none of these gives the usual colour.
    ZrCmColor GetVpOvrBackgColor() const;
    ZrCmColor GetXrefOvrBackgColor() const;
    unsigned GetVpOvrBackgColorValue() const; // 0x00BBGGRR
    unsigned GetXrefOvrBackgColorValue() const;
    ZrString GetVpOvrBackgColorAsString() const
    {
        return prefs().VPOverrideBackgroundColor;
    }
    ZrString GetXrefOvrBackgColorAsString() const
    {
        return prefs().XrefOverrideBackgroundColor;
    }
    void SetVpOvrBackgColorAsString(const wchar_t* text);
    void SetXrefOvrBackgColorAsString(const wchar_t* text);

    ZrString GetDefaultPlotToFileLocation() const;
    void SetDefaultPlotToFileLocation(const wchar_t* folder);

    void Setup();          // from the current profile
    void UpdateToSystem(); // back into it

private:
    bool m_showNavigationBar = false;
    bool m_autoSave = false;
    unsigned m_autoSaveInterval = 0;
    short m_helmdialDisplay = 0;
};
