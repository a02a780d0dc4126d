// Dialogs that single commands open in the middle of their work.
#pragma once

#include <optional>

#include "geometry/points.h"
#include "requests/host_dialogs.h"
#include "runtime/forward.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrPoint.h"
#include "throat/Command.h"
#include "viewports/tile_sets.h"
#include "winemu/classes.h"

class IZrSysvarMonitorExtend;
class ZorvAppInfo;
class ZrDb3dSolid;
class ZrDbBlockPropertiesTable;
class ZrDbLoftCommandPreview;
class ZrPlPlotProgressDialog;

// Whole commands in a dialog: they take no parameters.
ZR_HOST_DIALOG(ZrApHostDialogAboutBox)
ZR_HOST_DIALOG(ZrApHostDialogAccessSubCtr)
ZR_HOST_DIALOG(ZrApHostDialogClassicXref)
ZR_HOST_DIALOG(ZrApHostDialogGroup)
ZR_HOST_DIALOG(ZrApHostDialogLinetype)
ZR_HOST_DIALOG(ZrApHostDialogMenuload)
ZR_HOST_DIALOG(ZrApHostDialogRename)
ZR_HOST_DIALOG(ZrApHostDialogXbind)

// The dialog, or the command line where nobody shows that dialog or the command may show none.
template <class Dialog> void runInDialogOr(void (*commandLineForm)())
{
    constexpr int notRun = 1;
    if (Command::UseCommandLineUI() || Dialog::instance()->showDialog(nullptr) == notRun)
        commandLineForm();
}

ZR_HOST_DIALOG(ZrApHostDialogBoundary)
ZR_HOST_DIALOG(ZrApHostDialogGetValidBlockName)
ZR_HOST_DIALOG(ZrApHostDialogGetValidXRefBlockName)
ZR_HOST_DIALOG(ZrApHostDialogReinitDevice)
ZR_HOST_DIALOG(ZrApHostDialogLoftSettings)
ZR_HOST_DIALOG(ZrApHostDialogDraggerLDim)
ZR_HOST_DIALOG(ZrApHostDialogProxyInfo)
ZR_HOST_DIALOG(ZrApHostDialogCreatePlotProgress)
ZR_HOST_DIALOG(ZrApHostDialog3DPrinting)
ZR_HOST_DIALOG(ZrApHostDialogBlockPropertyTable)
ZR_HOST_DIALOG(ZrApHostDialogResetSysvarMonitor)
ZR_HOST_DIALOG(ZrApHostDialogViewports)

class ZrApBoundaryDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(int, useDialog, setUseDialog, -1) // 1 dialog, 0 command line
};

class ZrApGetValidBlockNameDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(ZrString, blockName, setBlockName, {})
};

class ZrApReinitDeviceDialogParams : public ZrApHostDialogParams
{
public:
    static constexpr short kInputPorts = 1, kDisplay = 4, kAliases = 16;
    ZR_DIALOG_VALUE(short, reinitFlags, setReinitFlags, 0)
    ZR_DIALOG_VALUE(bool, isNullDriver, setIsNullDriver, false) // the pointer is the system's own
};

class ZrApLoftSettingsDialogParams : public ZrApHostDialogParams
{
public:
    using Profiles = ZrArray<ZrDbLoftProfileData*>;

    ZrApLoftSettingsDialogParams(Profiles* crossSections, Profiles* guides, ZrDbLoftProfileData* path,
                                 ZrDbLoftOptions* options, ZrDbLoftCommandPreview* preview)
        : m_crossSections(crossSections), m_guides(guides), m_path(path), m_options(options),
          m_preview(preview)
    {
    }
    Profiles* crossSections() const { return m_crossSections; }
    Profiles* guides() const { return m_guides; }
    ZrDbLoftProfileData* path() const { return m_path; }
    ZrDbLoftOptions* loftOptions() const { return m_options; }
    ZrDbLoftCommandPreview* preview() const { return m_preview; }

private:
    Profiles *m_crossSections, *m_guides;
    ZrDbLoftProfileData* m_path;
    ZrDbLoftOptions* m_options;
    ZrDbLoftCommandPreview* m_preview;
};

// The value of a dimension that is being dragged.
class ZrApDraggerLDimDialogParams : public ZrApHostDialogParams
{
public:
    ZrApDraggerLDimDialogParams(wchar_t firstCharacter, const ZrPoint<int>& field)
        : m_firstCharacter(firstCharacter), m_field(field)
    {
    }
    wchar_t getCharToStuff() const { return m_firstCharacter; }
    const ZrPoint<int>& fieldPostion() const { return m_field; } // pixels of the screen
    const wchar_t* getInput() const { return m_input.c_str(); }
    void setInput(const wchar_t* text) { m_input = text; }

private:
    wchar_t m_firstCharacter;
    ZrPoint<int> m_field;
    ZrString m_input;
    ZR_DIALOG_VALUE(bool, isCmdLineInput, setIsCmdLineInput, false)
    ZR_DIALOG_VALUE(double, getInputValue, setInputValue, 0.0)
};

class ZrApProxyInfoDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(int, getProxyShow, setProxyShow, 0)
};

class ZrApCreatePlotProgressDialogParams : public ZrApHostDialogParams
{
public:
    using Help = void (*)(ZrPlPlotProgressDialog*);

    ZrApCreatePlotProgressDialogParams(void* parent, bool isPreview, int sheets, Help help,
                                       bool cancelsSheets)
        : m_parent(parent), m_isPreview(isPreview), m_sheets(sheets), m_help(help),
          m_cancelsSheets(cancelsSheets)
    {
    }
    void* getParent() const { return m_parent; }
    bool isPreview() const { return m_isPreview; }
    int sheets() const { return m_sheets; }
    Help helpProc() const { return m_help; }
    bool isShowCancelSheetButton() const { return m_cancelsSheets; }

private:
    void* m_parent;
    bool m_isPreview;
    int m_sheets;
    Help m_help;
    bool m_cancelsSheets;
    ZR_DIALOG_VALUE(ZrPlPlotProgressDialog*, getPlotProgressDialog, setPlotProgressDialog, nullptr)
};

class ZrAp3DPrintingDialogParams : public ZrApHostDialogParams
{
public:
    ZrAp3DPrintingDialogParams(ZrDb3dSolid*& solid, int& selected) : m_solid(solid), m_selected(selected) {}
    ZrDb3dSolid*& getSolidEntity() const { return m_solid; }
    void setSolidEntity(ZrDb3dSolid*& solid) { m_solid = solid; }
    int& getSelObjCounts() const { return m_selected; }

private:
    ZrDb3dSolid*& m_solid;
    int& m_selected;
    ZR_DIALOG_VALUE(double, getScaleValue, setScaleValue, 0.0)
};

class ZrApAuthBeginDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(ZrString, getInitialString, setInitialString, {})
    ZR_DIALOG_VALUE(bool, getDeferEnabled, setDeferEnabled, true)
    ZR_DIALOG_VALUE(bool, getDeferSelected, setDeferSelected, false)
};

class ZrApBlockPropertyTableDialogParams : public ZrApHostDialogParams
{
public:
    ZrApBlockPropertyTableDialogParams(ZrDbBlockPropertiesTable* table, const ZrRxObject* reference,
                                       short row)
        : m_table(table), m_reference(reference), m_activeRowIndex(row)
    {
    }
    ZrDbBlockPropertiesTable* blockPropertiesTable() const { return m_table; }
    const ZrRxObject* blockRef() const { return m_reference; }

private:
    ZrDbBlockPropertiesTable* m_table;
    const ZrRxObject* m_reference;
    ZR_DIALOG_VALUE(short, activeRowIndex, setActiveRowIndex, 0)
};

class ZrApResetSysvarMonitorDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(IZrSysvarMonitorExtend*, getSysvarMonitor, setSysvarMonitor, nullptr)
};

class ZrApTabbedHostDialogParams : public ZrApHostDialogParams
{
    ZR_DIALOG_VALUE(int, tabNumber, setTabNumber, -1) // -1: the dialog's own choice
};

// One of the tiles, and what it shows: places in the lists of the question. 0: what it shows anyway.
struct VportObj {
    TileArea area; // as shares of the drawing area
    int view = 0, style = 0;
    int viewFromItsSide = 0; // as drawings of machines have it: above, front, right, and the whole body
};

class VportCfgObj final : public CObject
{
public:
    ZrString name;
    std::vector<VportObj> tiles;
    std::wstring_view pieces; // how they are cut; empty: a set that was saved under the name
    bool isDeleted = false;   // which the user can do to a saved one
    ZrString newName;         // likewise; empty: it keeps its name
};

class ZrApViewportsDialogParams : public ZrApTabbedHostDialogParams
{
public:
    using Configurations = std::vector<CObject*>;
    using CleanUp = void (*)(void*);

    ~ZrApViewportsDialogParams() override
    {
        if (m_cleanUp)
            m_cleanUp(m_cleanUpData);
    }
    void setupCleanUpCallBack(CleanUp function, void* data)
    {
        m_cleanUp = function;
        m_cleanUpData = data;
    }
    const wchar_t* newConfigurationName() const { return m_name.c_str(); }
    void setNewConfigurationName(const wchar_t* name) { m_name = name; }

private:
    CleanUp m_cleanUp = nullptr;
    void* m_cleanUpData = nullptr;
    ZrString m_name;
    ZR_DIALOG_VALUE(int, curWindNumber, setCurWindNumber, 0)
    ZR_DIALOG_VALUE(bool, imperialLayout, setImperialLayout, false)
    ZR_DIALOG_VALUE(unsigned, backgroundColor, setBackgroundColor, 0)
    ZR_DIALOG_VALUE(unsigned, foregroundColor, setForegroundColor, 0)
    ZR_DIALOG_VALUE(bool, applyConfigurationToDisplay, setApplyConfigurationToDisplay, false)
    ZR_DIALOG_VALUE(bool, isForSheet, setIsForSheet, false)
    ZR_DIALOG_VALUE(std::vector<ZrString>, viewNames, setViewNames, {})
    ZR_DIALOG_VALUE(std::vector<ZrString>, styleNames, setStyleNames, {}) // visual ones
    ZR_DIALOG_VALUE(double, spacing, setSpacing, 0)                       // between viewports on the sheet
    ZR_DIALOG_VALUE(VportCfgObj*, selectedViewportConfig, setSelectedViewportConfig, nullptr)
    ZR_DIALOG_VALUE(Configurations*, getViewportConfigurations, setViewportConfigurations, nullptr)
    ZR_DIALOG_VALUE(ZrGePoint2d, paperMargins, setPaperMargins, {})
    ZR_DIALOG_VALUE(bool, paperVisible, setPaperVisible, false)
};
