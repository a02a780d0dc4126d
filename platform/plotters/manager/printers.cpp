// Printers and papers of this system, for the code that asks the system itself.
#include "winemu/printing.h"

#include "pal/folders.h"
#include "plotters/config/media.h"
#include "plotters/manager/device_file.h"

#include <algorithm>

// No print service is asked yet: plots go to files.
wchar_t* WinAPIPlotUtils::getDefaultSystemPrinterName()
{
    return nullptr;
}

bool WinAPIPlotUtils::getPrinterInfo(const wchar_t*, CStdStr<wchar_t>*, CStdStr<wchar_t>*, CStdStr<wchar_t>*)
{
    return false;
}

namespace
{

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
    for (const auto& size : media.sizes)
        if (const auto its = media.get_media_description(size->description))
            papers.push_back({size->local, size->canonical, its->size.x, its->size.y, its->printable.xmin,
                              its->printable.xmax, its->printable.ymin, its->printable.ymax});
}

bool print_utils::add_system_custom_paper(const generic_paper_info& paper)
{
    if (paper.name.empty() || !(paper.width > 0) || !(paper.height > 0))
        return false;
    MR_Media_Capabilities media;
    readPapers(papersFile(), media);
    const auto length = [](double value) { return static_cast<float>(value); };
    MR_Media_Size size;
    size.canonical = size.description = paper.name;
    size.local = paper.display_name;
    size.group = MR_Media_Group::Millimetres;
    size.kind = MR_Media_Size::UserDefined;
    MR_Media_Description description;
    description.canonical = paper.name;
    description.size = {length(paper.width), length(paper.height)};
    description.printable = {length(paper.xmin), length(paper.xmax), length(paper.ymin), length(paper.ymax)};
    media.add(size, description);
    return writePapers(papersFile(), media);
}

bool print_utils::remove_system_custom_paper(const wchar_t* name)
{
    MR_Media_Capabilities media;
    readPapers(papersFile(), media);
    const auto removed =
        std::erase_if(media.sizes, [&](const auto& size) { return size->canonical == name; });
    return removed && writePapers(papersFile(), media);
}
