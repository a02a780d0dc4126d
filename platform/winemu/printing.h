// Printers of this system. The plotters' layer knows them and defines these.
#pragma once

#include "runtime/CStdStr.h"

#include <vector>

namespace WinAPIPlotUtils
{
wchar_t* getDefaultSystemPrinterName(); // the caller deletes it as an array; null without one
bool getPrinterInfo(const wchar_t* name, CStdStr<wchar_t>* driver, CStdStr<wchar_t>* location,
                    CStdStr<wchar_t>* server);
} // namespace WinAPIPlotUtils

namespace print_utils
{
// Millimetres.
struct generic_paper_info {
    CStdStr<wchar_t> display_name;
    CStdStr<wchar_t> name;
    double width = 0;
    double height = 0;
    double xmin = 0;
    double xmax = 0;
    double ymin = 0;
    double ymax = 0;
};

void system_custom_papers(std::vector<generic_paper_info>& papers);
bool add_system_custom_paper(const generic_paper_info& paper);
bool remove_system_custom_paper(const wchar_t* name);
} // namespace print_utils
