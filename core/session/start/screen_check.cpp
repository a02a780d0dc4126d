// Tells at the start that the screen is too small for the program's windows.
#include "application/message_names.h"
#include "application/messages.h"
#include "display/display_services.h"
#include "pal/Seat.h"
#include "pal/Settings.h"
#include "pal/View.h"
#include "settings/product_texts.h"
#include "start/startup_steps.h"
#include "ui/QnHostTaskDialog.h"
#include "winemu/messages.h"

// Only warns: the startup step that calls it goes on whatever the screen is like.
void checkScreen()
{
    constexpr int screenWidth = 0, screenHeight = 1; // of GetSystemMetrics
    constexpr float leastWidth = 1024, leastHeight = 768;
    const float scale = zredGetDpiScalingValue();
    // The least size grows with the scaling: at 1.5 the screen needs 1536 by 1152 pixels. A screen
    // of just that size fits.
    const int width = static_cast<int>(leastWidth * scale), height = static_cast<int>(leastHeight * scale);
    const bool fits = GetSystemMetrics(screenWidth) >= width && GetSystemMetrics(screenHeight) >= height;
    if (fits || zr::Seat::get().screen().isAlwaysEnough ||
        Quenlark::Zorvexa::PAL::Settings::getProductSettingsUInt32(L"", L"DisableLowResWarning", 0) == 1)
        return;

    // One message holds two texts with a bar between them. The first is for scaled screens and
    // takes the percentage before the product name, width and height; the second takes only those
    // three. Adding 0.5 rounds the percentage, so 1.25 is shown as 125.
    const ZrString texts = rcCoreMsg(Message::SmallScreen);
    const std::size_t bar = texts.find(L'|');
    const ZrString text = scale > 1
                              ? ZrString::format(texts.substr(0, bar), static_cast<int>(scale * 100 + 0.5F),
                                                 GetProductName(), width, height)
                              : ZrString::format(texts.substr(bar + 1), GetProductName(), width, height);
    QnHostTaskDialog dialog;
    dialog.setWindowTitle(GetProductName());
    dialog.setContent(text);
    dialog.showDialog({});
}
