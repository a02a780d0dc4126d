// How long the program takes to answer each movement of the pointer among a million lines.
#include "million_lines.h"
#include "start_host.h"

#include "registry/command_registry.h"
#include "variables/system_variables.h"

#include <algorithm>
#include <cstring>
#include <ctime>
#include <vector>

int main(int count, char** words)
{
    const auto host = startHost();
    commandRegistry()->addCommand(L"BENCH", L"ADDLINES", L"ADDLINES", 0, addMillionLines);
    std::clock_t start = 0;
    std::vector<double> waits;
    // Small steps near the middle of the window; between them the pointer rests, which may show something.
    // A word leaves out what does not begin with it.
    const auto moved = [&](const char* what, const wchar_t* keys) {
        if (count > 1 && std::strncmp(what, words[1], std::strlen(words[1])))
            return;
        host->driver().type(keys);
        host->driver().then([&] { waits.clear(); });
        for (int i = 0; i < 30; ++i) {
            host->driver().then([&] { start = std::clock(); });
            host->driver().move({500 + 7 * i, 400 - 3 * i});
            constexpr int rest = 60; // milliseconds
            host->driver().wait(rest);
            host->driver().then([&] { waits.push_back((std::clock() - start) * 1000.0 / CLOCKS_PER_SEC); });
        }
        host->driver().then([&, what] {
            std::ranges::sort(waits);
            std::printf("%-40s %8.2f ms, at most %8.2f ms\n", what, waits[waits.size() / 2], waits.back());
        });
        host->driver().type(L"\x1B\x1B");
    };
    host->driver().type(L"ADDLINES\n");
    moved("nothing runs", L"");
    moved("LINE", L"LINE 1,1\n");
    moved("LINE without snaps", L"OSMODE 0\nLINE 1,1\n");
    moved("LINE with all snaps", L"OSMODE 16383\nLINE 1,1\n");
    host->driver().type(L"OSMODE 4133\n");
    moved("ERASE", L"ERASE\n");
    moved("TRIM", L"TRIM\n\n"); // all lines are edges
    moved("EXTEND", L"EXTEND\n\n");
    moved("LENGTHEN", L"LENGTHEN DE 0.1\n");
    moved("FILLET", L"FILLET\n");
    moved("a window that selects", L"ERASE W 1,1\n");
    moved("MOVE of one line", L"MOVE L \n1,1\n");
    host->run();
    host->stop();
}
