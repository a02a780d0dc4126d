/*
 * Passes questions about printers on to the print service through its table of functions. Without
 * a service the answers are empty lists, false or a default state.
 */
#include "plotters/manager/system_printers.h"

#include "pal/services.h"
#include "plotters/manager/print_service.h"

static const PrintService* service()
{
    // The search happens once, on the first call, and its outcome is kept, even if nothing was
    // found.
    static const auto find = reinterpret_cast<decltype(&zrPrintService)>(zr::findService("zrPrintService"));
    return find ? find() : nullptr;
}

std::vector<SystemPrinter> systemPrinters()
{
    return service() ? service()->printers() : std::vector<SystemPrinter>();
}

std::vector<SystemPaper> papersOf(const std::wstring& printer)
{
    return service() ? service()->papersOf(printer) : std::vector<SystemPaper>();
}

bool print(const PrintJob& job)
{
    return service() && service()->print(job);
}

PrinterState stateOf(const std::wstring& printer)
{
    return service() ? service()->stateOf(printer) : PrinterState();
}
