/*
 * Looks through the installed updates in the settings and returns the one with the highest number.
 */
#include "reporting/product_updates.h"

#include <cwchar>
#include <utility>

#include "pal/Settings.h"

ZrProductInfo getProductInfo()
{
    namespace Settings = Quenlark::Zorvexa::PAL::Settings;
    ZrProductInfo newest;
    // Lower than 0.0, so an update whose SPNum can't be read is still taken when nothing better is
    // found.
    std::pair<int, int> highest{-1, 0};
    Settings::read().getProductSettings(L"ProductInfo", [&](const Settings::Container& updates) {
        updates.enumerate([&](const Settings::Container& update) {
            std::pair<int, int> number{0, 0};
            std::swscanf(update.getString(L"SPNum", L"").c_str(), L"%d.%d", &number.first, &number.second);
            // Compared as numbers, so 2.10 beats 2.9; of equal ones the first stays.
            if (number > highest) {
                highest = number;
                newest = {update.name(), update.getString(L"BuildVer", L""), number.first};
            }
            return true;
        });
        return true;
    });
    return newest;
}
