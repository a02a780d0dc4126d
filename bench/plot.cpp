// A million lines on a page.
#include "stopwatch.h"

#include "graphics/hardvrel.h"
#include "plotters/pdf.h"

#include <random>

#ifdef ZR_HAS_CAIRO
#include <cairo-pdf.h>

// Times a page of a million random lines written to a PDF in memory, and a hundredth as many with
// Cairo where it is available. The lines are recorded once in a HardVrel device, which then writes
// the page into a fresh document in each round. Both sides start from the same seed and ranges.
static void compare(int count, int width, int height)
{
    report(
        "a hundredth of them with Cairo",
        [&] {
            // Throws the bytes away but reports success, as Cairo stops writing after an error.
            const auto forget = [](void*, const unsigned char*, unsigned) { return CAIRO_STATUS_SUCCESS; };
            cairo_surface_t* const surface =
                cairo_pdf_surface_create_for_stream(forget, nullptr, width, height);
            cairo_t* const cairo = cairo_create(surface);
            std::mt19937 random(1);
            std::uniform_int_distribution<int> x(0, width - 1), y(0, height - 1), step(-200, 200);
            for (int i = 0; i < count; ++i) {
                const int x1 = x(random), y1 = y(random);
                cairo_move_to(cairo, x1, y1);
                cairo_line_to(cairo, x1 + step(random), y1 + step(random));
                // One stroke for each line; gathered into one path they would be a different and
                // cheaper task.
                cairo_stroke(cairo);
            }
            cairo_destroy(cairo);
            // Makes Cairo write out the rest of the document within the measured time.
            cairo_surface_finish(surface);
            cairo_surface_destroy(surface);
        },
        1);
}
#else
static void compare(int, int, int) {}
#endif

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
        // The page size is in millimetres, and 600 / 25.4 = 23.6 dots go to each.
        device.writePage(document.addPage(1189, 841, 600 / 25.4));
        // Overwritten in each round, so it stays the size of one document.
        size = document.bytes().size();
    });
    compare(count / 100, width, height);
    std::printf("%-60s %9.2f MB\n", "its size", static_cast<double>(size) / 1e6);
}
