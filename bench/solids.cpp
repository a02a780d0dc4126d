// Drawing and turning solids in a view that fills their faces.
#include "start_host.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <string>

namespace
{
constexpr int side = 20; // of a square of boxes
using Clock = std::chrono::steady_clock;

std::wstring box(int place, int height)
{
    const int x = place % side * 3, y = place / side * 3;
    const auto corner = [&](int add, int z) {
        return std::to_wstring(x + add) + L"," + std::to_wstring(y + add) + L"," + std::to_wstring(z) + L" ";
    };
    return L"BOX " + corner(0, height) + corner(2, height) + L"2\n";
}
} // namespace

int main()
{
    const auto host = startHost();
    auto& driver = host->driver();
    Clock::time_point start;
    const auto begin = [&] { start = Clock::now(); };
    const auto tell = [&](const char* what, int count) {
        const double took = std::chrono::duration<double, std::milli>(Clock::now() - start).count();
        std::printf("%-60s %9.2f ms\n", what, took / count);
    };
    driver.type(L"VSCURRENT Conceptual\nVPOINT 1,-1,1\nZOOM C 30,30 70\n");
    driver.then(begin);
    for (int i = 0; i < side * side; ++i)
        driver.type(box(i, 0));
    driver.then([&] { tell("a box typed among 400", side * side); });
    driver.then([&] { host->windows().picture(); });
    driver.then(begin);
    for (int i = 0; i < side; ++i) {
        driver.type(box(i * side, 3));
        driver.then([&] { host->windows().picture(); });
    }
    driver.then([&] { tell("a box typed and looked at", side); });
    driver.type(L"ROTATE ALL \n0,0\n");
    driver.move({500, 400});
    driver.then([&] { host->windows().picture(); });
    driver.then(begin);
    for (int i = 1; i <= side; ++i) {
        driver.move({500 + 10 * i, 400});
        driver.then([&] { host->windows().picture(); });
    }
    driver.then([&] { tell("all of them turned with the pointer, a picture", side); });
    driver.type(L"\x1B\x1B");
    host->run();
    host->stop();
}
