// What plot dialogs, plot devices and modules ask of the editor.
#pragma once

#include <memory>

#include "database/ZrDbPlotSettings.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "viewports/view_scale.h"

class ZrDbLayout;
class ZrPlPlotConfig;
class ZrPlPlotEngine;
struct MR_Plotter_Definition;

class Answer;

class ZorvPlotInternalServices
{
public:
    using Settings = ZrDbPlotSettings;

    static ZorvPlotInternalServices* instance();

    // Who plots; the background may be for some of them alone.
    enum PlotClientType : int { kNoClient = 0, kPlotCommand = 1, kPublisher = 2 };
    void setCurrentClient(PlotClientType client) { m_client = client; }

    // The validator of plot settings, for modules that don't know it.
    void setDialogValidator(bool on) { validator().setDialogValidator(on); }
    bool dialogValidator() const { return validator().dialogValidator(); }
    void setDoValidate(bool on) { validator().setDoValidate(on); }
    bool doValidate() const { return validator().doValidate(); }
    bool plotSetupIsUninitialized(const Settings* settings) const
    {
        return validator().plotSetupIsUninitialized(settings);
    }
    void setNoneDeviceDefaults(Settings* settings) { validator().setNoneDeviceDefaults(settings); }
    void refreshValidatorLists(Settings* settings, RefreshCode code)
    {
        validator().refreshLists(settings, code);
    }
    void refreshNoneMedia() { validator().refreshNoneMedia(); }
    void setNoneUserMediaInfo(const NoneMediaInfo& media) { validator().getNoneUserMedia() = media; }

    bool calcEffectiveArea(Settings* settings, Settings::PlotType type, ZrPlotSetValidator::Area& area)
    {
        return validator().calcPrintScaleOffsetsAndEffectiveArea(settings, type, area) == Zorv::eOk;
    }

    // What the user's profile keeps for them.
    const Settings& getPreviousLayoutPlotSettings() const;
    const Settings& getPreviousModelPlotSettings() const;
    ZrString getDefaultConfigName() const; // of the device for new settings
    void setDefaultConfigName(const wchar_t* name);
    void set_default_newdwg_style_sheet(const ZrString& table);
    bool getSheetSetTemplatePath(ZrString& folder) const; // false: there is none
    void getStartUpDirPath(ZrString& folder) const;       // where the program was started

    // What the user types into their fields, and whether he has broken off the command that shows them.
    bool scanRVal(const wchar_t* text, double* value, bool fractions) const;
    bool get1Dist(const wchar_t* text, double* value) const;
    bool isCancelled() const;
    void setCommandCancelledState(bool cancelled);
    // Who breaks off a question of a dialog goes back to the dialog. True: he has, and typed nothing since.
    bool clearETXCommandDelimiterIfNecessary();

    // Page setups: plot settings with a name. A layout remembers which one it has.
    void initLayout(ZrDbObjectId layout); // with the settings that new layouts get
    void applyNamedPageSetupToLayout(ZrDbObjectId layout, const wchar_t* name);
    // True: the layout is set up differently by now, and has forgotten the name.
    bool clearNamedPageSetupRefFromLayoutIfBogus(ZrDbObjectId layout) const;
    bool isSamePlotSettings(const Settings* a, const Settings* b) const; // as far as a user can tell
    bool updateRequiresZoom(const Settings& before,
                            const Settings& now) const;      // the sheet has to be found anew
    ZrString getPlotCfgName(const Settings* settings) const; // empty for null
    std::unique_ptr<ZrPlPlotConfig>
    getPlotConfigFromName(const ZrString& device) const; // null: it doesn't load

    // How viewports are shaded on paper. What they show "as displayed" can be written down with the layout,
    // and not every device paints pictures.
    struct ShadePlot {
        int type = 0; // of ZrDbViewport::ShadePlotType
        ZrDbObjectId id;
        bool isAlike = true;  // in all viewports
        bool isSimple = true; // as displayed, or rendered
    };
    ShadePlot sameShadePlot() const;
    struct ShadePlotQuestions {
        bool save = false, raster = false;
    };
    ShadePlotQuestions areShadePlotPromptsNeeded(const MR_Plotter_Definition& device, int type,
                                                 ZrDbObjectId id) const;
    bool showSaveShadePlotPrompt() const; // true: save it
    bool showVectorDeviceWarning() const; // true: go on
    void saveShadePlotSetting(ZrDbLayout& layout) const;

    // What of the drawing is plotted, in display coordinates of the current viewport; sheets have but one
    // kind of coordinates.
    DisplayRect getActiveDisplayInDisplaySpace() const;
    DisplayRect
    getActiveNamedViewInDisplaySpace(const Settings& settings) const; // without one: the current view
    DisplayRect getActiveExtentsInDisplaySpace(const Settings& settings) const;
    DisplayRect plottedPartOfModel(const Settings& settings) const; // some layers never are
    DisplayRect getProjectedExtents(const Settings& settings, const ZrGePoint3d& low,
                                    const ZrGePoint3d& high) const;
    bool existExtents(const Settings& settings) const; // there is something to see

    double getActiveScale(const Settings& settings) const; // -1: the plot shall fit its sheet
    // Without what lies beyond the printable part, where the scale is larger than the one that fits.
    DisplayRect clipScaledUpPlotArea(const Settings& settings, double scale, double fittingScale,
                                     ZrGePoint2d room, const DisplayRect& area) const;
    // How large the last plot that was computed is on paper, with what is cut off.
    void setPreClipRectArea(const DisplayRect& area) { m_beforeClipping = area; }
    const DisplayRect& getPreClipRectArea() const { return m_beforeClipping; }

    // With highlight what lies outside of the window that is handed over is in shade.
    Answer getWindow(bool highlight, DisplayRect& window);

    ZrString getPlotFileName(const ZrPlPlotConfig* device, const ZrString& drawing,
                             const ZrString& layout) const;
    // Of a file that can be written. Flags: FileRequest.
    bool promptPlotFileName(const ZrPlPlotConfig* device, ZrString& name) const;

    // Plots in the background belong to a module.
    bool shouldPackage() const;    // this one goes there
    bool zrbgDenyPlotLock() const; // one runs, and lets nobody else plot
    Zorv::ErrorStatus createPackageEngine(ZrPlPlotEngine*& engine) const;
    bool bgPublishDSD(const wchar_t* job) const;
    Zorv::ErrorStatus initializeBGPlot(bool flag) const;

private:
    static ZrPlotSetValidator& validator() { return ZrPlotSettingsManager::getInstance()->validator(); }

    PlotClientType m_client = kNoClient;
    DisplayRect m_beforeClipping;
};

ZrString GetFileExtension(const ZrPlPlotConfig* device);    // without its dot; "plt" where there is none
Zorv::ErrorStatus zrbgCancelBGPlot(bool flag, unsigned id); // nothing where none could run
Zorv::ErrorStatus zrbgKillJob();
