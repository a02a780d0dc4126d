// The engine behind PLOT, PUBLISH and programs that plot.
#include <malloc.h>
#include <optional>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "layouts/page_run.h"
#include "layouts/plot_document.h"
#include "pal/FileSystem.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotters/manager/system_printers.h"
#include "plotting/plot_lock.h"
#include "plotting/plot_reactors.h"
#include "plotting/plot_status.h"
#include "plotting/spooling.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "plotting/ZrPlPlotConfig.h"
#include "plotting/ZrPlPlotEngine.h"
#include "plotting/ZrPlPlotInfo.h"
#include "plotting/ZrPlPlotPageInfo.h"
#include "regeneration/PlotState.h"
#include "variables/system_variables.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
// Keeps the order of calls with one state: plot, document, page and graphics are begun inwards and
// ended outwards, and a call out of turn is refused without changing anything. It holds the plot
// lock for as long as it lives, and destroy() deletes it.
class PlotEngine final : public ZrPlPlotEngine
{
public:
    bool canPlot() const { return m_lock.status(); }

    Status beginPlot(ZrPlPlotProgress* progress, void*) override
    {
        if (m_state != Ready)
            return PlotStatus::OutOfTurn;
        m_plot.emplace(progress);
        m_progress = progress;
        m_isCancelled = false;
        // Even if this reports a cancelled plot, the state is InPlot, so endPlot() is still due.
        return reach(InPlot);
    }

    Status endPlot(void*) override
    {
        if (m_state != InPlot)
            return PlotStatus::OutOfTurn;
        // The status has to be taken first, because reach() asks the progress that is dropped
        // below.
        const Status status = reach(Ready);
        m_plot.reset();
        m_progress = nullptr;
        malloc_trim(
            0); // large sheets take gigabytes, which the system wouldn't get back before the program's end
        return status;
    }

    Status beginDocument(ZrPlPlotInfo& sheet, const wchar_t* drawing, void*, int copies, bool isToFile,
                         const wchar_t* file) override
    {
        if (m_state != InPlot)
            return PlotStatus::OutOfTurn;
        if (!sheet.isValidated() || !sheet.validatedConfig())
            return PlotStatus::SheetNotChecked;
        const ZrPlPlotConfig& device = *sheet.validatedConfig();
        m_isSpooled = !isToFile && isSpooled(device);
        // Such a device can't print by itself, so without a file or the spooler there is nowhere
        // for the plot to go.
        if (!isToFile && !m_isSpooled && device.plotToFileCapability() == PlotToFileCapability::Always)
            return PlotStatus::OnlyToFile;
        if (isToFile && (!file || !*file))
            return Zorv::eBadArgument;
        // The engine keeps its own copy of the first sheet: later pages are compared with it, and
        // the job for the printer or spooler is built from it when the document ends.
        m_first = std::make_unique<ZrPlPlotInfo>();
        if (const Status status = m_first->copyFrom(&sheet); status != Zorv::eOk)
            return status;
        m_title = drawing;
        m_pages = 0;
        m_copies = isToFile ? 1 : copies;
        // An empty name means that no system printer is involved, and endDocument() relies on that
        // for printing and for removing the file.
        m_printer = isToFile || m_isSpooled
                        ? ZrString()
                        : ZrString(device.plotConfig()->definition->meta->model->printers[0].c_str());
        // Three cases: the caller's file, a new file for the spooler, or a temporary PDF with a
        // random name that is handed to the printer.
        m_file = isToFile      ? ZrString(file)
                 : m_isSpooled ? newSpoolFile()
                               : FileSystem::temp_directory_path() + L"/" +
                                     FileSystem::unique_path(L"%%%%%%%%%%%%.pdf");
        if (m_file.empty())
            return Zorv::eNoAccess;
        m_target = newPlotFile(device, m_file);
        m_document.emplace(*m_plot, sheet, drawing, m_copies, isToFile ? file : L"");
        return reach(InDocument);
    }

    Status endDocument(void*) override
    {
        if (m_state != InDocument && m_state != AfterLastPage)
            return PlotStatus::OutOfTurn;
        Status status = reach(InPlot);
        // A cancelled plot or sheet skips this, so a PDF isn't written at all, and nothing is
        // printed or spooled either.
        if (status == Zorv::eOk && !m_target->finish())
            status = Zorv::eNoAccess;
        if (status == Zorv::eOk && !m_printer.empty() && !print(jobOnPrinter()))
            status = PlotStatus::NotTransferred;
        if (status == Zorv::eOk && m_isSpooled &&
            !spool({*m_first->validatedConfig(), m_title, m_file, m_copies},
                   GetDocGlobals()->part<PlotState>()))
            status = PlotStatus::NotTransferred;
        // The temporary file for a printer goes whether printing worked or not. A spooled file is
        // removed only on failure, as the spooler needs it otherwise. The caller's own file is
        // never removed here.
        if (!m_printer.empty() || (m_isSpooled && status != Zorv::eOk))
            FileSystem::remove(m_file);
        m_document.reset();
        m_target.reset();
        m_first.reset();
        return status;
    }

    Status beginPage(ZrPlPlotPageInfo& page, ZrPlPlotInfo& sheet, bool isLast, void*) override
    {
        if (m_state != InDocument)
            return PlotStatus::OutOfTurn;
        if (!sheet.isValidated() || !sheet.validatedSettings() || !m_first->isCompatibleDocument(&sheet))
            return PlotStatus::SheetNotChecked;
        // draw() passes on the settings but not the layout of the sheet, so that layout must
        // already be the current one.
        if (sheet.layout() != ZrDbLayoutManagerImp::getLayoutIdFromBTR(curDwg->currentSpaceId()))
            return PlotStatus::LayoutNotCurrent;
        page.prescan();
        // This copy lasts until endPage(), which makes it the previous plot.
        m_settings = std::make_unique<ZrDbPlotSettings>(sheet.validatedSettings()->modelType());
        if (const Status status = m_settings->copyFrom(sheet.validatedSettings()); status != Zorv::eOk)
            return status;
        m_page.emplace(*m_plot, page, sheet, isLast);
        ++m_pages;
        m_isLast = isLast;
        return reach(InPage);
    }

    Status beginGenerateGraphics(void*) override { return draw(nullptr); }
    Status beginGenerateGraphics(ZrGiDrawable& over, void*) override { return draw(&over); }

    Status endGenerateGraphics(void*) override
    {
        return m_state == InGraphics ? reach(InPage) : PlotStatus::OutOfTurn;
    }

    Status endPage(void*) override
    {
        if (m_state != InPage)
            return PlotStatus::OutOfTurn;
        m_page.reset();
        // After the last page only endDocument() is accepted; otherwise another page may begin.
        const Status status = reach(m_isLast ? AfterLastPage : InDocument);
        // A cancelled page doesn't become the previous plot.
        if (status == Zorv::eOk)
            ZrPlotSettingsManager::getInstance()->updatePreviousPlot(m_settings.get());
        m_settings.reset();
        return status;
    }

    void destroy() override { delete this; }

private:
    Status draw(ZrGiDrawable* over)
    {
        if (m_state != InPage)
            return PlotStatus::OutOfTurn;
        const Status status =
            plotPage(*m_settings, *m_first->validatedConfig(), *m_target, m_plot->info(), m_progress, over);
        // The cancellation is remembered, so that reach() reports it now and at each later step
        // until the next beginPlot().
        m_isCancelled |= status == Zorv::eCancelled;
        // After a failure the state stays InPage, so the caller can still end the page. Only
        // eNoAccess is passed on as it is.
        if (status != Zorv::eOk && !m_isCancelled)
            return status == Zorv::eNoAccess ? status : PlotStatus::NothingDrawn;
        // If cancelled, the graphics don't count as begun, and endPage() is the next call in turn.
        return reach(InGraphics, InPage);
    }

    // People find their sheets by the name of the drawing in the printer's list, so it bears one.
    PrintJob jobOnPrinter() const
    {
        const ZrDbPlotSettings& settings = *m_first->validatedSettings();
        const ZrDbObjectPointer<ZrDbLayout> layout(m_first->layout());
        PrintJob job;
        job.printer = m_printer.c_str();
        job.file = m_file.c_str();
        job.title = getSysVarString(L"DWGNAME").c_str();
        // Only a job with a single page bears the name of a layout, as in "plan.dwg Layout1"; with
        // more pages the first one's name would mislead.
        if (layout && m_pages == 1)
            job.title += L" " + std::wstring(layout->getLayoutName().c_str());
        job.paper = settings.getCanonicalMediaName().c_str();
        settings.getPlotPaperSize(job.width, job.height);
        double left = 0, low = 0, right = 0, high = 0;
        settings.getPlotPaperMargins(left, low, right, high);
        // Borderless only if all four margins are 0.
        job.isBorderless = left == 0 && low == 0 && right == 0 && high == 0;
        job.copies = m_copies;
        return job;
    }

    enum State { Ready, InPlot, InDocument, InPage, InGraphics, AfterLastPage };

    Status reach(State state) { return reach(state, state); }
    // Moves to the state, or to whenCancelled if the progress or an earlier drawing says stop. The
    // form with one argument moves on in both cases, so that everything begun can still be ended
    // in order. A cancelled plot takes precedence over a cancelled sheet.
    Status reach(State state, State whenCancelled)
    {
        const bool isPlotCancelled =
            m_isCancelled || (m_progress && m_progress->plotCancelStatus() != ZrPlPlotProgress::kPlotGoesOn);
        const bool isSheetCancelled =
            m_progress && m_progress->sheetCancelStatus() != ZrPlPlotProgress::kSheetGoesOn;
        m_state = isPlotCancelled || isSheetCancelled ? whenCancelled : state;
        return isPlotCancelled    ? PlotStatus::PlotCancelled
               : isSheetCancelled ? PlotStatus::SheetCancelled
                                  : Zorv::eOk;
    }

    // As the first member it is destroyed last, so the lock is held until the announcements below
    // have ended.
    const ZrPlPlotPipelineLockImp m_lock;
    State m_state = Ready;
    ZrPlPlotProgress* m_progress = nullptr;
    bool m_isCancelled = false, m_isLast = false, m_isSpooled = false;
    int m_copies = 1, m_pages = 0;
    ZrString m_title, m_file, m_printer; // no printer: the file stays
    std::unique_ptr<ZrPlPlotInfo> m_first;
    std::unique_ptr<PlotDocument> m_target;
    std::unique_ptr<ZrDbPlotSettings> m_settings; // of the page
    std::optional<AnnouncedPlot> m_plot;          // what is inside ends first
    std::optional<AnnouncedDocument> m_document;
    std::optional<AnnouncedPage> m_page;
};
} // namespace

Zorv::ErrorStatus ZrPlPlotFactory::createPublishEngine(ZrPlPlotEngine*& engine)
{
    // The engine takes the lock as it is created, so a running plot must be noticed before that.
    // The pointer is then left untouched.
    if (const Zorv::ErrorStatus busy = ZrPlPlotPipelineLockImp::anyLock(); busy != Zorv::eOk)
        return busy;
    engine = new PlotEngine;
    return Zorv::eOk;
}
