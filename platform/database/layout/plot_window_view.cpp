// Beside the window in the extended data of its page: other programs know nothing of views there, and set
// windows of their own.
#include "database/plot_window_view.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "database/classic_lists.h"
#include "database/group_lists.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbPlotSettings.h"

using View = zr::PlotWindowView;

// Names both the application and its data on the page. With another name, views noted in existing
// drawings would no longer be found.
static constexpr wchar_t mark[] = L"ZORV_PLOTWINDOW";
static constexpr int programName = 1001, number = 1040;

View::Numbers View::numbers() const
{
    // This order is also that of the filed numbers, and the constructor takes them by index, so
    // the two must change together. The mode travels as a double at index 10.
    return {direction.x, direction.y, direction.z, target.x, target.y,    target.z,
            twist,       eyeDistance, frontClip,   backClip, double(mode)};
}

View::PlotWindowView(const Numbers& n)
    : direction(n[0], n[1], n[2]), target(n[3], n[4], n[5]), twist(n[6]), eyeDistance(n[7]), frontClip(n[8]),
      backClip(n[9]), mode(static_cast<int>(n[10]))
{
}

void View::enlarge(double factor)
{
    // Scales what is a length or a place, the target from the origin. Twist and mode have no
    // length and stay.
    direction *= factor;
    target = ZrGePoint3d() + target.asVector() * factor;
    for (double* const length : {&eyeDistance, &frontClip, &backClip})
        *length *= factor;
}

ZrGeVector3d View::seen(const ZrGeVector3d& world) const
{
    // The result has right as x, up as y and towards the eye as z. The direction is normalised, or
    // its length would scale the result.
    const ZrGeVector3d towardsEye = direction.normal();
    const ZrGeVector3d right = towardsEye.perpVector().rotateBy(-twist, towardsEye);
    return {world.dotProduct(right), world.dotProduct(towardsEye.crossProduct(right)),
            world.dotProduct(towardsEye)};
}

static std::array<double, 4> windowOf(const ZrDbPlotSettings& page)
{
    std::array<double, 4> window{};
    page.getPlotWindowArea(window[0], window[1], window[2], window[3]);
    return window;
}

static bool isSame(double one, double other)
{
    // Relative above 1 and absolute below: at 1000000 a difference of 0.001 still passes, at 0.5
    // only 0.000000001.
    constexpr double rounding = 1e-9; // of files with text
    return std::abs(one - other) <= rounding * std::max(1.0, std::abs(one));
}

std::optional<View> zr::viewOfPlotWindow(const ZrDbPlotSettings& page)
{
    const ValueList noted(page.xData(mark));
    std::vector<double> numbers;
    for (const resbuf* item = noted.get(); item; item = item->next)
        if (item->restype == number)
            numbers.push_back(item->value.realValue);
    const auto window = windowOf(page);
    View::Numbers view{};
    // The four numbers of the window come first, then those of the view. If the window differs
    // from the one noted, it was set without a view since, and the noted view no longer belongs to
    // it. The size is compared first, so that equal() doesn't read past the end.
    if (numbers.size() != window.size() + view.size() ||
        !std::equal(window.begin(), window.end(), numbers.begin(), isSame))
        return {};
    std::copy_n(numbers.begin() + window.size(), view.size(), view.begin());
    return View(view);
}

void zr::noteViewOfPlotWindow(ZrDbPlotSettings& page, const std::optional<View>& view)
{
    // With nothing to note and nothing noted, the page isn't written to.
    if (!view && !ValueList(page.xData(mark)))
        return;
    ValueListBuilder list;
    list.add(programName).stringValue = strsave(mark);
    const auto add = [&](const auto& numbers) {
        for (const double each : numbers)
            list.add(number).realValue = each;
    };
    // Without a view the list holds just the name, which removes what was noted under it.
    if (view) {
        add(windowOf(page));
        add(view->numbers());
    }
    // Extended data is only accepted under a registered name, so this precedes setXData.
    if (view && page.database())
        page.database()->registerApp(mark);
    page.setXData(list.take().get());
}
