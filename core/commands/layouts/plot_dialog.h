// PLOT and PAGESETUPEDIT in a window. Whoever shows it changes the settings through the validator of
// plotting/ZrPlotSettingsManager.h, which knows devices, papers and styles, and keeps all sound.
#pragma once

#include "database/ZrDbPlotSettings.h"
#include "requests/host_dialogs.h"

ZR_HOST_DIALOG(ZrApHostDialogPlot)

class ZrApPlotDialogParams : public ZrApHostDialogParams
{
public:
    // Besides plotting: what is done in the drawing before the dialog comes back.
    enum class Wish { None, Preview, PickWindow };

    ZrApPlotDialogParams(ZrDbPlotSettings& settings, bool plots) : m_settings(settings), m_plots(plots) {}
    ZrDbPlotSettings& settings() const { return m_settings; }
    bool plots() const { return m_plots; } // false: they are only set up

private:
    ZrDbPlotSettings& m_settings;
    const bool m_plots;
    ZR_DIALOG_VALUE(Wish, wish, setWish, Wish::None)
    ZR_DIALOG_VALUE(bool, keepsSettings, setKeepsSettings, true)   // for later plots of the layout
    ZR_DIALOG_VALUE(ZrString, missingDevice, setMissingDevice, {}) // another has taken its place
    ZR_DIALOG_VALUE(int, copies, setCopies, 1)                     // on paper
};
