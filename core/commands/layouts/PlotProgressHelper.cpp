/*
 * Drives the progress window by scope: a constructor begins the plot or the sheet, and the
 * destructor calls the end that matches. Each end sets m_dialog to null, so after an end called by
 * hand the destructor's own does nothing. Between them SetProgressInfo fills in the texts of the
 * window, and SetPlotStatus, which is static, those of the progress object it is given.
 */
#include "layouts/PlotProgressHelper.h"

#include "application/messages.h"
#include "hostui/command_dialogs.h"
#include "layouts/message_names.h"
#include "plotting/plot_files.h"
#include "scripting/application_files.h"

namespace
{

using Dialog = ZrPlPlotProgressDialog;

void PlotProgressHelpProc(Dialog* dialog)
{
    if (dialog)
        zredHelp(nullptr, L"PlotJobProgress", 0);
}

Dialog* dialogOfHost(void* parent, bool preview, int sheets, bool cancelsSheets)
{
    ZrApCreatePlotProgressDialogParams wanted(parent, preview, sheets, PlotProgressHelpProc, cancelsSheets);
    // The request object also carries the answer back. It is read only if showDialog gave 0;
    // otherwise the helper works without a window.
    return ZrApHostDialogCreatePlotProgress::instance()->showDialog(&wanted) == 0
               ? wanted.getPlotProgressDialog()
               : nullptr;
}

} // namespace

// m_ownsDialog is true only if no window was passed in and the host delivered one. Such a window
// is destroyed in Fire_EndPlot, while one passed in is left to its owner.
PlotProgressHelper::PlotProgressHelper(void* parentWindow, bool preview, int sheetCount, Dialog* dialog,
                                       bool cancelsSheets)
    : m_dialog(dialog ? dialog : dialogOfHost(parentWindow, preview, sheetCount, cancelsSheets)),
      m_isOfSheet(false), m_sheetCount(sheetCount), m_ownsDialog(!dialog && m_dialog)
{
    Fire_BeginPlot();
}

// With a sheet count of 0, a plot bracketed this way leaves the window's sheet range and position
// alone.
PlotProgressHelper::PlotProgressHelper(bool sheetMode, Dialog* dialog)
    : m_dialog(dialog), m_isOfSheet(sheetMode), m_sheetCount(0)
{
    sheetMode ? Fire_BeginSheet() : Fire_BeginPlot();
}

PlotProgressHelper::~PlotProgressHelper()
{
    m_isOfSheet ? Fire_EndSheet() : Fire_EndPlot();
}

void PlotProgressHelper::Fire_BeginPlot()
{
    if (!m_dialog)
        return;
    m_dialog->beginPlot();
    if (m_sheetCount > 1)
        m_dialog->setSheetRange(0, m_sheetCount);
    m_dialog->show(true);
}

void PlotProgressHelper::Fire_EndPlot()
{
    if (!m_dialog)
        return;
    // The same test as in Fire_BeginPlot, so the position is moved to its end only where a range
    // was set.
    if (m_sheetCount > 1)
        m_dialog->setSheetPosition(m_sheetCount);
    m_dialog->show(false);
    m_dialog->endPlot();
    if (m_ownsDialog)
        m_dialog->destroy();
    m_dialog = nullptr;
}

void PlotProgressHelper::Fire_BeginSheet()
{
    constexpr int percent = 100;
    if (!m_dialog)
        return;
    m_dialog->beginSheet();
    m_dialog->setRange(0, percent);
}

void PlotProgressHelper::Fire_EndSheet()
{
    if (!m_dialog)
        return;
    // The range is read back instead of taking 100 for granted, as it may have been changed since
    // the sheet began.
    int low = 0, high = 0;
    m_dialog->getRange(low, high);
    m_dialog->setPosition(high);
    m_dialog->endSheet();
    m_dialog = nullptr;
}

bool PlotProgressHelper::SetProgressInfo(const ZrString& document, const ZrString& layout, int sheet,
                                         int sheetCount, PlotKind kind)
{
    if (!m_dialog)
        return false;
    const auto set = [&](Dialog::Text which, const ZrString& text) { return m_dialog->setText(which, text); };
    // Indexed by PlotKind, so the order has to follow the enum, and kind must be one of its three
    // values.
    static constexpr unsigned kinds[] = {Message::PreviewWord, Message::PlotWord, Message::PublishWord};
    const ZrString word = rcCoreMsg(kinds[kind]);
    const auto sheetOf = [&](const ZrString& drawing) { // which may have no name yet
        return drawing.empty() ? layout
                               : ZrString::format(rcCoreMsg(Message::SheetOfDrawing), layout, drawing);
    };
    // The chain stops at the first text refused; those set before it stay in the window.
    if (!set(Dialog::kTitle, ZrString::format(rcCoreMsg(Message::ProgressTitle), word)) ||
        !set(Dialog::kSheetPath, sheetOf(document)) ||
        !set(Dialog::kSheetName, sheetOf(fileNameOf(document.c_str()))) ||
        !set(Dialog::kLayout, ZrString::format(rcCoreMsg(Message::ProgressOfLayout), layout)) ||
        !set(Dialog::kSheetCaption, rcCoreMsg(Message::ProgressOfSheet)))
        return false;
    // A single sheet is done here: its cancel button stops the plot. With more sheets the caption
    // set above is replaced, and there is one button for the sheet and one for all.
    if (sheetCount < 2)
        return set(Dialog::kCancelSheet, rcCoreMsg(Message::CancelPlot));
    // Sheets count from 0 but are shown from 1: sheet 2 of 5 reads as 3 of 5, while the position
    // becomes 2, the number of sheets before it.
    if (!set(Dialog::kSheetsCaption, ZrString::format(rcCoreMsg(Message::ProgressOfAll), word)) ||
        !set(Dialog::kSheetsDone,
             ZrString::format(rcCoreMsg(Message::SheetOfSheets), sheet + 1, sheetCount)) ||
        !set(Dialog::kSheetCaption, rcCoreMsg(Message::ProgressOfThisSheet)) ||
        !set(Dialog::kCancelAll, rcCoreMsg(Message::CancelAllSheets)))
        return false;
    m_dialog->setSheetPosition(sheet);
    return set(Dialog::kCancelSheet, rcCoreMsg(Message::CancelSheet));
}

bool PlotProgressHelper::SetPlotStatus(PlotStatus status, ZrPlPlotProgress* progress)
{
    // In the order of PlotStatus. The range test below comes before the lookup, so a status of 4
    // gives false.
    static constexpr unsigned texts[] = {Message::PlotIsPrepared, Message::PlotStarts, Message::PlotRuns,
                                         Message::PlotEnds};
    return progress && status >= kPrepares && status <= kEnds &&
           progress->setStatusText(
               ZrString::format(rcCoreMsg(Message::StatusOfPlot), rcCoreMsg(texts[status])));
}
