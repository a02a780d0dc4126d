/*
 * Wraps a publishing engine so that what is plotted lands in a file of its own, which the desktop
 * then opens. Calls go through to the inner engine in the order the caller makes them; only the
 * start of a document and the end of the plot do more. beginDocument picks a free file name and
 * keeps it in m_file, and endPlot reads it there once the inner engine has finished. The sheet
 * must already have a validated device and a layout, because the name is built from them.
 */
#include "modules/plotting/preview_engine.h"

#include "database/open_objects.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbLayout.h"
#include "pal/FileSystem.h"
#include "pal/Process.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/ZrPlPlotConfig.h"
#include "plotting/ZrPlPlotInfo.h"
#include "runtime/file_names.h"

using Status = Zorv::ErrorStatus;

namespace
{
ZrString temporaryFolder()
{
    wchar_t folder[4096];
    const unsigned length =
        zrdbHostApplicationServices()->getTempPath(static_cast<unsigned>(std::size(folder)), folder);
    // A length that reaches the size of the buffer means that the path didn't fit, and is treated
    // as no folder.
    return length < std::size(folder) ? ZrString(folder) : ZrString();
}

// "plan-Sheet-1.pdf", or the next number that is free. Empty: there is no name for it.
ZrString fileFor(const ZrPlPlotInfo& sheet, const wchar_t* drawing)
{
    const ZrString name = zr::withoutFolder(drawing ? drawing : L""), folder = temporaryFolder();
    const ZrDbObjectPointer<ZrDbLayout> layout(sheet.layout());
    const ZrPlPlotConfig* const device = sheet.validatedConfig();
    // Each missing part gives an empty name, which beginDocument turns into eBadArgument before
    // the inner engine hears of the document.
    if (name.empty() || folder.empty() || !layout || !device)
        return {};
    // The ending follows the driver, since the inner engine writes in the format of the device:
    // png for Png, and pdf for the others.
    const bool isPicture = device->plotConfig()->driver == MR_Plot_Config::Driver::Png;
    for (int number = 1;; ++number) {
        // Only the last ending is cut off: "a.b.dwg" becomes "a.b", and a name without a dot stays
        // whole. If "a.b-Sheet-1.pdf" exists, the next round tries "a.b-Sheet-2.pdf".
        const ZrString file =
            ZrString::format(L"%s/%s-%s-%d.%s", folder, ZrString(name.substr(0, name.rfind(L'.'))),
                             layout->getLayoutName(), number, isPicture ? L"png" : L"pdf");
        if (!Quenlark::Zorvexa::PAL::FileSystem::exists(file))
            return file;
    }
}

class PreviewEngine final : public ZrPlPlotEngine
{
public:
    explicit PreviewEngine(ZrPlPlotEngine* engine) : m_engine(engine) {}

    Status beginPlot(ZrPlPlotProgress* progress, void* parameters) override
    {
        return m_engine->beginPlot(progress, parameters);
    }
    Status endPlot(void* parameters) override
    {
        // The inner engine ends first, so that the file is complete when the desktop gets it.
        // After a failure nothing is opened, and the status goes back to the caller.
        const Status status = m_engine->endPlot(parameters);
        if (status == Zorv::eOk && !m_file.empty())
            zr::openWithDesktop(m_file);
        return status;
    }
    Status beginDocument(ZrPlPlotInfo& sheet, const wchar_t* drawing, void* parameters, int, bool,
                         const wchar_t*) override
    {
        m_file = fileFor(sheet, drawing);
        // The caller's last three arguments are ignored: 1, true and the chosen file take their
        // place, so the output can't go anywhere else.
        return m_file.empty() ? Zorv::eBadArgument
                              : m_engine->beginDocument(sheet, drawing, parameters, 1, true, m_file);
    }
    Status endDocument(void* parameters) override { return m_engine->endDocument(parameters); }
    Status beginPage(ZrPlPlotPageInfo& page, ZrPlPlotInfo& sheet, bool isLast, void* parameters) override
    {
        return m_engine->beginPage(page, sheet, isLast, parameters);
    }
    Status endPage(void* parameters) override { return m_engine->endPage(parameters); }
    Status beginGenerateGraphics(void* parameters) override
    {
        return m_engine->beginGenerateGraphics(parameters);
    }
    Status beginGenerateGraphics(ZrGiDrawable& over, void* parameters) override
    {
        return m_engine->beginGenerateGraphics(over, parameters);
    }
    Status endGenerateGraphics(void* parameters) override
    {
        return m_engine->endGenerateGraphics(parameters);
    }
    // The object deletes itself, so it must come from new, as in createPreviewEngine, and can't be
    // used after this call. Its member m_engine goes with it.
    void destroy() override { delete this; }

private:
    const PlotEnginePointer m_engine;
    ZrString m_file;
};
} // namespace

Status ZrPlPlotFactory::createPreviewEngine(ZrPlPlotEngine*& engine)
{
    ZrPlPlotEngine* plots = nullptr;
    const Status status = createPublishEngine(plots);
    // The caller's pointer is written only on success; otherwise it keeps its value and the status
    // of createPublishEngine is returned.
    if (status == Zorv::eOk)
        engine = new PreviewEngine(plots);
    return status;
}
