// A million lines on a page.
#include "stopwatch.h"

#include "graphics/hardvrel.h"
#include "plotters/pdf.h"

#include <random>

int main()
{
    constexpr int count = 1'000'000, width = 28000, height = 20000; // A0 with 600 dots an inch
    HardVrel device(width, height, 600 / 25.4);
    device.OpenViewport(2, 0, 0, width - 1, height - 1);
    std::mt19937 random(1);
    std::uniform_int_distribution<int> x(0, width - 1), y(0, height - 1), step(-200, 200);
    for (int i = 0; i < count; ++i) {
        const int x1 = x(random), y1 = y(random);
        device.OpenSegment(40000 + i, kMainMode, i % 10, 1, 0);
        device.AddVector(2, x1, y1, x1 + step(random), y1 + step(random), ComplexColor::layer(i % 10),
                         kMainMode, 32, {}, {});
        device.CloseSegment(kMainMode);
    }
    std::size_t size = 0;
    report("a million lines to a PDF file in memory", [&] {
        PdfDocument document;
        device.writePage(document.addPage(1189, 841, 600 / 25.4));
        size = document.bytes().size();
    });
    std::printf("%-60s %9.2f MB\n", "its size", static_cast<double>(size) / 1e6);
}
