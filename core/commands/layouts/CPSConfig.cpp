/*
 * Holds the settings that PSOUT starts from and turns its two scales into text for prompts.
 * setupdf fills in the defaults once and calls updatecfg, which resets just origin, resolution and
 * largest paper.
 */
#include "layouts/CPSConfig.h"

#include "application/messages.h"
#include "database/unit_texts.h"
#include "layouts/message_names.h"
#include "runtime/units.h"
#include "variables/system_variables.h"

void CPSConfig::setupdf()
{
    if (m_isSetUp)
        return;
    *this = CPSConfig();
    type = Display;
    printableBounds[0] = 7.5;
    printableBounds[1] = 10.5;
    paperName = rcCoreMsg(Message::UsualPaperName);
    updatecfg();
    // Comes last, since the assignment above resets the whole object, this flag included.
    m_isSetUp = true;
}

void CPSConfig::updatecfg()
{
    constexpr double dotsPerInch = 300, largestPaper = 218;
    for (int axis = 0; axis < 2; ++axis) {
        origin[axis] = 0;
        deviceResolution[axis] = dotsPerInch;
        maximumBounds[axis] = largestPaper;
    }
}

ZrString CPSConfig::display_plot_scale() const
{
    constexpr int decimal = 2;
    return distanceText(isMetric ? scalePaper * zr::inch : scalePaper, {decimal, 4, DimZin::NoTrailingZeros});
}

ZrString CPSConfig::display_drawing_scale() const
{
    constexpr int finest = 8;
    return distanceText(scaleDrawing, {getSysVarInt(L"LUNITS"), finest, DimZin::NoTrailingZeros});
}
