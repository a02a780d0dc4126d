/*
 * Changes scales and origin, then runs updatecfg and a second setupdf: the scales must persist
 * while the origin returns to 0.
 */
#include "support/Drafting.h"

#include "layouts/CPSConfig.h"

class PageSettings : public Drafting
{
};

TEST_F(PageSettings, StayForTheNextPage)
{
    CPSConfig settings;
    settings.setupdf();
    settings.scalePaper = 0.5;
    settings.scaleDrawing = 12;
    settings.origin[0] = 3;
    settings.updatecfg();
    settings.setupdf();
    EXPECT_EQ(settings.origin[0], 0);
    EXPECT_EQ(settings.printableBounds[1], 10.5);
    EXPECT_EQ(settings.display_plot_scale(), ZrString(L"0.5"));
    // Metric display multiplies the paper scale by 25.4, so 0.5 becomes 12.7.
    settings.isMetric = true;
    EXPECT_EQ(settings.display_plot_scale(), ZrString(L"12.7"));
    EXPECT_EQ(settings.display_drawing_scale(), ZrString(L"12"));
    set(L"LUNITS", 4);
    EXPECT_EQ(settings.display_drawing_scale(), ZrString(L"1'"));
}
