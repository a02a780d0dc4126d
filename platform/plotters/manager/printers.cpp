// Printers and papers of this system, for the code that asks the system itself.
#include "winemu/printing.h"

#include "pal/folders.h"
#include "plotters/config/media.h"
#include "plotters/manager/device_file.h"
#include "plotters/manager/system_printers.h"

#include <algorithm>

// The caller owns the result and has to free it with delete[]. Null means that no printer is
// marked as the default.
wchar_t* WinAPIPlotUtils::getDefaultSystemPrinterName()
{
    for (const SystemPrinter& printer : systemPrinters())
        if (printer.isDefault) {
            auto* const name = new wchar_t[printer.name.size() + 1];
            std::copy_n(printer.name.c_str(), printer.name.size() + 1, name);
            return name;
        }
    return nullptr;
}

bool WinAPIPlotUtils::getPrinterInfo(const wchar_t* name, CStdStr<wchar_t>* driver,
                                     CStdStr<wchar_t>* location, CStdStr<wchar_t>* server)
{
    // The name must match exactly, case included, unlike in openPrinter. The three results are
    // written only on a match, and none of the pointers may be null.
    for (const SystemPrinter& printer : systemPrinters())
        if (printer.name == name) {
            *driver = printer.driver;
            *location = printer.location;
            *server = printer.server;
            return true;
        }
    return false;
}

namespace
{

// The three functions below share this one file in the user's roaming folder.
std::wstring papersFile()
{
    return std::wstring(zrudGetSpecialFolder(zr::Folder::Roaming).c_str()) + L"/papers.pmp";
}

} // namespace

void print_utils::system_custom_papers(std::vector<generic_paper_info>& papers)
{
    MR_Media_Capabilities media;
    readPapers(papersFile(), media);
    papers.clear();
    // A size whose description is missing is left out, since there would be no measures to report.
    for (const auto& size : media.sizes)
        if (const auto its = media.get_media_description(size->description))
            papers.push_back({size->local, size->canonical, its->size.x, its->size.y, its->printable.xmin,
                              its->printable.xmax, its->printable.ymin, its->printable.ymax});
}

bool print_utils::add_system_custom_paper(const generic_paper_info& paper)
{
    // Written as "not greater than 0" so that NaN is refused too.
    if (paper.name.empty() || !(paper.width > 0) || !(paper.height > 0))
        return false;
    MR_Media_Capabilities media;
    // The file is written as a whole, so the papers already in it have to be read first or they
    // would be lost. The kind matters as well: writePapers passes over whatever isn't marked as
    // made by the user.
    readPapers(papersFile(), media);
    const auto length = [](double value) { return static_cast<float>(value); };
    media.add({paper.name,
               paper.display_name,
               MR_Media_Group::Millimetres,
               {length(paper.width), length(paper.height)},
               {length(paper.xmin), length(paper.xmax), length(paper.ymin), length(paper.ymax)},
               MR_Media_Size::UserDefined});
    return writePapers(papersFile(), media);
}

bool print_utils::remove_system_custom_paper(const wchar_t* name)
{
    MR_Media_Capabilities media;
    readPapers(papersFile(), media);
    // Erasing the size is enough, because writePapers goes by sizes and numbers the rest anew. If
    // nothing had that name, the file isn't written and the result is false.
    const auto removed =
        std::erase_if(media.sizes, [&](const auto& size) { return size->canonical == name; });
    return removed && writePapers(papersFile(), media);
}
