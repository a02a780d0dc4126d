// Printers that the system's print service knows.
#pragma once

#include <string>
#include <vector>

struct SystemPrinter {
    std::wstring name, driver, location, server;
    bool isDefault = false;
};

struct SystemPaper {
    std::wstring name;
    double width = 0, height = 0;                    // millimetres
    double left = 0, bottom = 0, right = 0, top = 0; // margins
    bool isDefault = false;
};

std::vector<SystemPrinter> systemPrinters(); // none without a service
std::vector<SystemPaper> papersOf(const std::wstring& printer);
bool printFile(const std::wstring& printer, const std::wstring& file, const std::wstring& title,
               int copies = 1); // a PDF
