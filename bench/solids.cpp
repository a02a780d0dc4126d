// Drawing and turning solids in a view that fills their faces. With the word "bare" the kernel works in this
// process, which shows what the way to its own one costs.
#include "start_host.h"
#include "stopwatch.h"

#include "modeler/shape_kernel.h"

#include <string>

namespace
{
// Times solids first by direct calls to the kernel, then through commands typed into a host. The
// typing, pointer moves and callbacks are lined up in main and carried out in order in
// host->run(), so each begin and tell takes effect between the commands it stands between. What
// they capture by reference must therefore live until run() returns. Where a picture is asked for
// before tell, its drawing counts too.
constexpr int side = 20; // of a square of boxes

// Boxes 2 wide stand 3 apart, so neighbours don't touch: place 21 at height 0 gives "BOX 3,3,0
// 5,5,0 2".
std::wstring box(int place, int height)
{
    const int x = place % side * 3, y = place / side * 3;
    const auto corner = [&](int add, int z) {
        return std::to_wstring(x + add) + L"," + std::to_wstring(y + add) + L"," + std::to_wstring(z) + L" ";
    };
    return L"BOX " + corner(0, height) + corner(2, height) + L"2\n";
}

void uniteBoxes()
{
    constexpr int count = 200;
    zr::ShapeKernel& kernel = *zr::shapeKernel();
    report("200 times two boxes united", [&] {
        for (int i = 0; i < count; ++i) {
            const zr::SharedShape box = kernel.box(2, 2, 2).shape;
            // The shift in z grows from 1 to 1.199, so no two pairs within a run are alike.
            kernel.united({box, zr::movedShape(*box, {1, 1, 1 + i / 1000.})});
        }
    });
}
} // namespace

int main(int count, char**)
{
    // The kernel has to be chosen before uniteBoxes asks for it.
    if (count > 1)
        zr::useShapeKernel(*zrNewShapeKernel());
    uniteBoxes();
    const auto host = startHost();
    auto& driver = host->driver();
    Stopwatch watch;
    const auto begin = [&] { watch.start(); };
    const auto tell = [&](const char* what, int count) { watch.taken().print(what, count); };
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
    // The angle stays open, so that the pointer turns the solids. The first move and picture come
    // before the clock starts.
    driver.type(L"ROTATE ALL \n0,0\n");
    driver.move({500, 400});
    driver.then([&] { host->windows().picture(); });
    driver.then(begin);
    for (int i = 1; i <= side; ++i) {
        driver.move({500 + 10 * i, 400});
        driver.then([&] { host->windows().picture(); });
    }
    driver.then([&] { tell("all of them turned with the pointer, a picture", side); });
    driver.type(L"\x1B\x1B"
                L"ERASE ALL\n\nBOX 0,0 40,40 20\nZOOM C 20,20 100\nPRESSPULL 20,20,20\n");
    driver.move({500, 400});
    driver.then([&] { host->windows().picture(); });
    driver.then(begin);
    for (int i = 1; i <= side; ++i) {
        driver.move({500, 400 - 5 * i});
        driver.then([&] { host->windows().picture(); });
    }
    driver.then([&] { tell("a face pulled with the pointer, a picture", side); });
    const std::wstring path = (benchFolder / "solids.dwg").wstring();
    // The Escapes end the pull. One block with a bore, in 50 rows and 60 columns, makes the 3000.
    driver.type(L"\x1B\x1B"
                L"ERASE ALL\n\nBOX 0,0 2,2 2\n(setq a (entlast))\nCYLINDER 1,1 0.5 3\nSUBTRACT !a\n\nL\n\n"
                L"-ARRAY L\n\nR\n50\n60\n3\n3\nZOOM E\nSAVEAS\n\n" +
                path + L"\nSAVEAS\n\n" + path + L"2\n"); // what is open already isn't read
    driver.then(begin);
    driver.type(L"OPEN " + path + L"\n");
    driver.then([&] { host->windows().picture(); });
    driver.then([&] { tell("a drawing of 3000 drilled blocks opened", 1); });
    host->run();
    host->stop();
    std::filesystem::remove_all(benchFolder);
}
