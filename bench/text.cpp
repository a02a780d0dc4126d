// Measuring and painting text.
#include "stopwatch.h"

#include <cmath>
#include <cwchar>
#include <random>
#include <string>

#include "database/classic_text.h"
#include "database/text_editing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbText.h"
#include "fonts/ZrFontHandle.h"
#include "graphics/records.h"
#include "graphics/vrel.h"

#ifdef ZR_HAS_CAIRO
#include <cairo.h>

// Compares ways of measuring and painting the same short text, without a host. main measures
// stroke and outline fonts, then puts texts into a device of 1920 x 1080 pixels and paints them;
// this function paints as many with Cairo, or does nothing where Cairo is missing. Both draw
// places from the same seed and ranges, and 10 units of main's viewport are one pixel here. List
// editing is timed apart, before the rest.
static void compare(const wchar_t* letters, int texts)
{
    cairo_surface_t* const surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, 1920, 1080);
    cairo_t* const cairo = cairo_create(surface);
    cairo_select_font_face(cairo, "Arial", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_source_rgb(cairo, 1, 1, 1);
    // Copying letter by letter into char is right only for ASCII, which the text in main is.
    const std::string narrow(letters, letters + std::wcslen(letters));
    std::mt19937 random(1);
    std::uniform_int_distribution<int> x(0, 18000), y(0, 10600);
    report("the same with Cairo", [&] {
        for (int i = 0; i < texts; ++i) {
            // Sizes 11, 14, 17 and 20, against text heights of 8, 10, 12 and 14 pixels in main.
            cairo_set_font_size(cairo, 11 + 3 * (i % 4));
            cairo_move_to(cairo, x(random) / 10.0, y(random) / 10.0);
            cairo_show_text(cairo, narrow.c_str());
        }
        // Brings drawing that is still pending into the measured time.
        cairo_surface_flush(surface);
    });
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
}
#else
static void compare(const wchar_t*, int) {}
#endif

static void writeLists()
{
    constexpr int items = 750;
    std::wstring list;
    // \P parts paragraphs, so it stands before every item but the first.
    for (int i = 1; i <= items; ++i)
        list += (i > 1 ? L"\\P" : L"") + std::to_wstring(i) + L".\tone thing that has to be done";
    ZrDbMText text;
    text.setTextHeight(1);
    text.setWidth(40);
    text.setContents(list.c_str());
    TextEditor editor(text);
    editor.moveTo(editor.endOfLine(0), false);
    // The text isn't set back between the runs, so each Enter works on what the one before left.
    report("Enter before 750 items of a list", [&] { editor.new_paragraph(); });
    report("a letter there", [&] { editor.new_char(L'a'); });
}

int main()
{
    constexpr wchar_t letters[] = L"Twelve signs";
    // length has to match the letters above, because it goes along with them and sizes widths.
    constexpr int length = 12, texts = 20'000, measured = 1'000'000;
    ZrDbDatabase database;
    // A working database has to be set before the text functions below are used.
    zrdbHostApplicationServices()->setWorkingDatabase(&database);
    getts(0, &database);
    writeLists();
    double low[2], high[2], sum = 0;
    report("a million texts of strokes measured", [&] {
        for (int i = 0; i < measured; ++i) {
            // Heights go round from 1 to 7, so successive calls differ.
            txtbox(letters, 1 + i % 7, true, length, false, 0, 0, 1, 0, low, high);
            // sum is used for the exit status, so the compiler can't drop the measuring as
            // useless.
            sum += high[0];
        }
    });

    Vrel vrel;
    ZrFontHandle* const font = vrel.LoadFont({L"Arial"}, 1, nullptr, nullptr);
    double box[4][3];
    float widths[length];
    report("a million texts of outlines measured", [&] {
        for (int i = 0; i < measured; ++i) {
            vrel.GetTextBox(font, letters, length, 1 + i % 7, 1, 1, font->emPerHeight(), box, widths);
            sum += box[1][0];
        }
    });

    ZrGfxWin window;
    window.setsize(1920, 1080);
    DisplayInfo info;
    vrel.InitializeGraphics(&window, info);
    vrel.OpenViewport(2, 0, 0, 1919, 1079);
    // 1920 pixels show 19200 units, so a height of 80 is 8 pixels.
    vrel.SetViewportLogicalView(2, 0, 0, 19199, 10799);
    std::mt19937 random(1);
    std::uniform_int_distribution<int> x(0, 18000), y(0, 10600);
    // One run only: another would open the same segment numbers again.
    report(
        "20 000 texts into the device",
        [&] {
            for (int i = 0; i < texts; ++i) {
                const double height = 80 + 20 * (i % 4), left = x(random), base = y(random);
                vrel.GetTextBox(font, letters, length, height, 1, 1, font->emPerHeight(), box, widths);
                TextInfo text;
                text.text = letters;
                text.length = length;
                text.font = font;
                text.widths = widths;
                for (int corner = 0; corner < 4; ++corner) {
                    // The box is measured from the text's own origin and has to be moved to its
                    // place.
                    text.corners[corner][0] = left + box[corner][0];
                    text.corners[corner][1] = base + box[corner][1];
                }
                vrel.OpenSegment(40000 + i, kMainMode, 0, 1, 0);
                vrel.AddText(2, text, ComplexColor::rgb(255, 255, 255), kMainMode, {});
                vrel.CloseSegment(kMainMode);
            }
        },
        1);
    report(
        "painted for the first time", [&] { vrel.UpdateDisplay(true); }, 1);
    report("painted again", [&] {
        // Asks for the whole window again, as no segment has changed since the last update.
        vrel.RedrawScreenBounded(0, 0, 1919, 1079);
        vrel.UpdateDisplay(true);
    });
    compare(letters, texts);
    return sum > 0 ? 0 : 1;
}
