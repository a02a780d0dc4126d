/*
 * Turns the progress of sheets and within a sheet into one fraction, which tell() hands to the
 * face together with the latest text.
 */
#include "window/PlotProgress.h"

#include "host/face.h"
#include "pal/Operation.h"

#include <algorithm>

ZrPlPlotProgress::PlotCancelStatus PlotProgress::plotCancelStatus() const
{
    const bool isStopped =
        Quenlark::Zorvexa::PAL::Operation::userBreak(true, 0); // also lets the window repaint
    return isStopped ? kPlotCancelled : m_plotStatus;
}

bool PlotProgress::setStatusText(const wchar_t* text)
{
    m_text = text ? text : L"";
    tell();
    return true;
}

void PlotProgress::getRange(int& low, int& high) const
{
    low = m_sheet.from;
    high = m_sheet.to;
}

void PlotProgress::setPosition(int position)
{
    m_sheet.at = position;
    tell();
}

bool PlotProgress::setText(Text which, const wchar_t* text)
{
    if (which == kSheetName)
        setStatusText(text);
    return true;
}

void PlotProgress::setSheetPosition(int sheet)
{
    m_sheets.at = sheet;
    // A new sheet starts from nothing, or the old one's progress would be counted twice.
    m_sheet.at = m_sheet.from;
    tell();
}

void PlotProgress::tell()
{
    // At least 1, as it divides. With sheets from 0 to 4, the position 1 and half a sheet done
    // give 0.25 + 0.125 = 0.375.
    const int sheets = std::max(m_sheets.to - m_sheets.from, 1);
    m_face.progressChanged(m_text, std::min(m_sheets.part() + m_sheet.part() / sheets, 1.0));
}

void PlotProgress::destroy()
{
    m_face.progressEnded();
    delete this;
}
