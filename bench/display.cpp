// The display device with a million lines.
#include "stopwatch.h"

#include "graphics/vrel.h"

#include <random>

#ifdef ZR_HAS_CAIRO
#include <cairo.h>

// The same lines, one after the other as colours change with each.
static void compare(int count)
{
    // An image of the same size as the window in main, held in memory, so no screen takes part in
    // the time.
    cairo_surface_t* const surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, 1920, 1080);
    cairo_t* const cairo = cairo_create(surface);
    cairo_set_line_width(cairo, 1);
    cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
    std::mt19937 random(1);
    // Tenths of a pixel, as in the logical view that main sets up; hence the divisions by 10
    // below.
    std::uniform_int_distribution<int> x(0, 19199), y(0, 10799), step(-60, 60);
    report(
        "the same with Cairo, without smoothing",
        [&] {
            for (int i = 0; i < count; ++i) {
                const int x1 = x(random), y1 = y(random);
                // The remainder is taken in whole numbers first, so red runs through 0, 0.1 up to
                // 0.9 and changes with each line.
                cairo_set_source_rgb(cairo, i % 10 / 10.0, 1, 1);
                cairo_move_to(cairo, x1 / 10.0, y1 / 10.0);
                cairo_line_to(cairo, (x1 + step(random)) / 10.0, (y1 + step(random)) / 10.0);
                cairo_stroke(cairo);
            }
            // Makes Cairo finish pending drawing while the clock still runs.
            cairo_surface_flush(surface);
        },
        1);
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
}
#else
static void compare(int) {}
#endif

int main()
{
    constexpr int count = 1'000'000;
    Vrel vrel;
    ZrGfxWin window;
    window.setsize(1920, 1080);
    DisplayInfo info;
    vrel.InitializeGraphics(&window, info);
    vrel.OpenViewport(2, 0, 0, 1919, 1079);
    // Ten logical units to a pixel: 19200 / 1920 and 10800 / 1080.
    vrel.SetViewportLogicalView(2, 0, 0, 19199, 10799);

    std::mt19937 random(1);
    std::uniform_int_distribution<int> x(0, 19199), y(0, 10799), step(-60, 60);
    Vrel::Segment last = 0;
    report(
        "a million lines into the device",
        [&] {
            for (int i = 0; i < count; ++i) {
                const int x1 = x(random), y1 = y(random);
                // Each line gets a segment of its own, so that a single one can be highlighted or
                // removed later.
                vrel.OpenSegment(40000 + i, kMainMode, i % 10, 1, 0);
                vrel.AddVector(2, x1, y1, x1 + step(random), y1 + step(random), ComplexColor::layer(i % 10),
                               kMainMode, 32, {}, {});
                // After the loop this holds the newest segment, which the last two measurements
                // work on.
                last = vrel.CloseSegment(kMainMode);
            }
        },
        1);
    std::printf("%-60s %9.0f bytes\n", "memory a line", static_cast<double>(vrel.bytesUsed()) / count);
    // Brings the display up to date first, so that the repaint below doesn't also pay for the new
    // lines.
    vrel.UpdateDisplay(true);
    report("full repaint", [&] {
        vrel.RedrawScreenBounded(0, 0, 1919, 1079);
        vrel.UpdateDisplay(true);
    });
    compare(count);
    report("a rubber line over them", [&] {
        vrel.AddVector(2, 100, 100, 9000, 9000, ComplexColor::rgb(255, 255, 255), kStrokeMode, {}, {}, {});
        vrel.UpdateDisplay(true);
    });
    report("one line highlighted", [&] {
        vrel.HighlightSegment(last, Vrel::kEntityHighlight);
        vrel.UpdateDisplay(true);
    });
    report("one line removed", [&] {
        // Asked before the removal, while the segment still exists. Stepping back lets a repeated
        // round remove another line instead of one already gone.
        const auto before = vrel.SegmentPrior(last);
        vrel.RemoveSegment(last, kMainMode, Vrel::kDropHighlight);
        last = before;
        vrel.UpdateDisplay(true);
    });
}
