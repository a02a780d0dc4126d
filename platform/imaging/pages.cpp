#include "imaging/pages.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "imaging/SharedPicture.h"
#include "pal/FileSystem.h"
#include "pal/Process.h"
#include "runtime/ZrString.h"

namespace zr
{

namespace
{

constexpr double sharp = 300, pointsInInch = 72; // dots in an inch, enough to read small print close by
constexpr double mostDots = 64e6;                // of a page: a large sheet with 200 in an inch
constexpr double longestSide = largestSide - 1;  // in dots, which are rounded up

// Documents come from strangers and are read by a program of its own: what they do to it does no harm here.
constexpr ProcessLimits limits{.seconds = 60, .memory = std::size_t{3} << 30, .output = std::size_t{1} << 30};

// "Page    2 size:  595.28 x 841.89 pts (A4)" and "Page    2 rot:   90"
bool readSize(const std::string& report, Page& page)
{
    const auto valuesBehind = [&](const char* label, const char* form, auto&... values) {
        const std::size_t place = report.find(label);
        return place != std::string::npos &&
               std::sscanf(report.c_str() + place, form, &values...) == sizeof...(values);
    };
    int angle = 0;
    if (!valuesBehind(" size:", " size: %lf x %lf", page.width, page.height) || !(page.width > 0) ||
        !(page.height > 0) || !std::isfinite(page.width + page.height))
        return false;
    if (valuesBehind(" rot:", " rot: %d", angle) && angle % 180 != 0)
        std::swap(page.width, page.height);
    return true;
}

// A name that begins with a dash would be an option.
std::wstring wholeName(const wchar_t* path)
{
    return Quenlark::Zorvexa::PAL::FileSystem::getRealPath(path).c_str();
}

} // namespace

Page readPageSize(const wchar_t* path, int number)
{
    const std::wstring file = wholeName(path), which = std::to_wstring(number);
    Page page;
    const bool isRead =
        number > 0 && file.starts_with(L'/') &&
        readSize(outputOfProcess(L"pdfinfo", {L"-f", which, L"-l", which, file}, limits), page);
    return isRead ? std::move(page) : Page();
}

// Only the page itself says it, perhaps in a packed part of the file: a copy of that page has it unpacked.
double unitOfPage(const wchar_t* path, int number)
{
    const std::wstring which = std::to_wstring(number);
    const std::string page = outputOfProcess(
        L"pdfseparate", {L"-f", which, L"-l", which, wholeName(path), L"/dev/stdout"}, limits);
    const std::size_t place = page.rfind("/UserUnit");
    double unit = 1;
    return place != page.npos && std::sscanf(page.c_str() + place, "/UserUnit %lf", &unit) == 1 && unit > 0 &&
                   std::isfinite(unit)
               ? unit
               : 1;
}

static Imvel::Image painted(const wchar_t* path, int number, double dots,
                            const std::vector<std::wstring>& part = {})
{
    const std::wstring which = std::to_wstring(number);
    std::vector<std::wstring> words{L"-png", L"-transp", L"-cropbox", L"-singlefile", L"-f",
                                    which,   L"-l",      which,       L"-r",          std::to_wstring(dots)};
    words.insert(words.end(), part.begin(), part.end());
    words.insert(words.end(), {wholeName(path), L"-"});
    return decodePng(outputOfProcess(L"pdftocairo", words, limits));
}

Page readPage(const wchar_t* path, int number)
{
    Page page = readPageSize(path, number);
    if (!(page.width > 0))
        return {};
    const double dots = std::min({sharp, pointsInInch * std::sqrt(mostDots / page.width / page.height),
                                  pointsInInch * longestSide / std::max(page.width, page.height)});
    page.picture = painted(path, number, dots);
    return page;
}

Imvel::Image readPagePart(const wchar_t* path, int number, double widthOfPage, const PagePart& part)
{
    return painted(path, number, pointsInInch * part.pageWidth / widthOfPage,
                   {L"-x", std::to_wstring(part.left), L"-y", std::to_wstring(part.top), L"-W",
                    std::to_wstring(part.width), L"-H", std::to_wstring(part.height)});
}

} // namespace zr
