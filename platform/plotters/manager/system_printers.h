// Printers that the system's print service knows.
#pragma once

#include <string>
#include <vector>

struct SystemPrinter {
    std::wstring name, driver, location, server;
    bool isDefault = false;
};

struct SystemPaper {
    std::wstring name, title;                        // for the service, and for people
    double width = 0, height = 0;                    // millimetres
    double left = 0, bottom = 0, right = 0, top = 0; // margins
    bool isDefault = false;
};

struct PrintJob {
    std::wstring printer, file, title; // a PDF
    std::wstring paper;                // as the printer names it; others are known by their size
    double width = 0, height = 0;      // millimetres
    bool isBorderless = false;
    int copies = 1;
};

// What its keeper says of a printer that doesn't print now.
struct PrinterState {
    bool isThere = false, isStopped = false;
    std::wstring reason;
};

// None without a service, or while it doesn't answer. What it says counts for some seconds.
std::vector<SystemPrinter> systemPrinters();
std::vector<SystemPaper> papersOf(const std::wstring& printer);
bool print(const PrintJob& job); // with what the user has set for the printer
PrinterState stateOf(const std::wstring& printer);
