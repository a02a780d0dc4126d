/*
 * Turns the pages of a plot into files, either one PDF with all of them or a picture for each.
 * newPlotFile() chooses by the driver of the device, and the caller then adds the pages in order
 * and finishes. The PDF is written to its file only at the end, while pictures are written as they
 * are added. The limit on dots and the mark for whole drawings are shared by the program and keep
 * their value until somebody sets them again.
 */
#include "layouts/plot_document.h"

#include "graphics/hardvrel.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotters/pdf.h"
#include "plotters/picture.h"
#include "plotting/ZrPlPlotConfig.h"
#include "runtime/units.h"

namespace
{
class PdfFile : public PlotDocument
{
public:
    explicit PdfFile(const ZrString& file) : m_file(file) {}

    bool add(const HardVrel& page, const PageSheet& sheet) override
    {
        // exchange() returns the old value and clears it, so only the first sheet names the
        // document.
        if (std::exchange(m_isEmpty, false)) {
            m_document.setTitle(sheet.title.c_str());
            m_document.setDrawing(sheet.drawing);
            m_document.setSource(sheet.source);
        }
        return page.writePage(m_document.addPage(sheet.width, sheet.height, sheet.stepsPerUnit, sheet.left,
                                                 sheet.bottom, sheet.isUpsideDown));
    }
    // Without pages nothing is written, and that counts as success.
    bool finish() override { return m_isEmpty || m_document.write(m_file); }

private:
    const ZrString m_file;
    PdfDocument m_document;
    bool m_isEmpty = true;
};

// The second page of "plan.png" is "plan-2.png".
class PictureFiles : public PlotDocument
{
public:
    PictureFiles(const ZrString& file, int dotsPerInch) : m_file(file), m_dotsPerInch(dotsPerInch) {}

    // Of sheets one wants to read the smallest letters.
    double resolutionFor(const PageSheet&, double ofDevice) const override
    {
        constexpr double least = 300;
        // A number from the device file wins even below 300. Otherwise a device with 100 dots an
        // inch is raised to 300, and a limit of 200 brings that down to 200.
        const double dots = m_dotsPerInch > 0 ? m_dotsPerInch : std::max(ofDevice * zr::inch, least);
        return (mostDotsPerInch() > 0 ? std::min<double>(dots, mostDotsPerInch()) : dots) / zr::inch;
    }
    bool add(const HardVrel& page, const PageSheet& sheet) override
    {
        constexpr double millimetres = 1000; // in a metre
        // One step per unit means that the sheet counts pixels; the picture then gets 0 instead of
        // dots per metre.
        const bool isOnPaper = sheet.stepsPerUnit != 1;
        return writePicturePlot(page, nameOf(++m_pages).c_str(), sheet.isUpsideDown,
                                isOnPaper ? sheet.stepsPerUnit * millimetres : 0);
    }

private:
    std::wstring nameOf(int page) const
    {
        std::wstring name = m_file.c_str();
        if (page == 1)
            return name;
        const auto dot = name.rfind(L'.'), slash = name.rfind(L'/');
        // A dot in a folder's name is no ending: the second page of "/old.plans/a" is
        // "/old.plans/a-2".
        const bool hasDot = dot != name.npos && (slash == name.npos || dot > slash);
        return name.insert(hasDot ? dot : name.size(), L"-" + std::to_wstring(page));
    }

    const ZrString m_file;
    const int m_dotsPerInch; // that somebody has written into the device file; 0: nobody
    int m_pages = 0;
};
} // namespace

int& mostDotsPerInch()
{
    static int most = 0;
    return most;
}

bool& plotsAllSheets()
{
    static bool areAll = false;
    return areAll;
}

std::unique_ptr<PlotDocument> newPlotFile(const ZrPlPlotConfig& device, const ZrString& file)
{
    if (device.plotConfig() && device.plotConfig()->driver == MR_Plot_Config::Driver::Png)
        return std::make_unique<PictureFiles>(file, device.customNumber(L"Hardcopy_Resolution"));
    return std::make_unique<PdfFile>(file);
}
