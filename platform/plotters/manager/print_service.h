// The part of system_printers.h that is loaded with the first question.
#pragma once

#include "plotters/manager/system_printers.h"

struct PrintService {
    std::vector<SystemPrinter> (*printers)();
    std::vector<SystemPaper> (*papersOf)(const std::wstring& printer);
    bool (*print)(const PrintJob& job);
    PrinterState (*stateOf)(const std::wstring& printer);
};

extern "C" const PrintService* zrPrintService();
