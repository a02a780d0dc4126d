/*
 * Keeps a copy of the plot info of the document being plotted, from beginDocument to endDocument,
 * and hands it out through the one planted reactor. Outside that span, or with no reactor planted,
 * callers get null.
 */
#include "layouts/running_plot.h"

#include "plotting/ZrPlPlotInfo.h"

static std::unique_ptr<CZorvPlotReactor> planted;

bool CZorvPlotReactor::plant()
{
    if (planted)
        return false;
    planted = std::make_unique<CZorvPlotReactor>();
    zrplPlotReactorMgrPtr()->addReactor(planted.get());
    return true;
}

bool CZorvPlotReactor::remove()
{
    if (!planted)
        return false;
    zrplPlotReactorMgrPtr()->removeReactor(planted.get());
    planted.reset();
    return true;
}

void CZorvPlotReactor::beginDocument(ZrPlPlotInfo& sheet, const wchar_t*, int, bool, const wchar_t*)
{
    m_sheet = std::make_unique<ZrPlPlotInfo>();
    // A failed copy leaves null rather than a half-filled sheet.
    if (m_sheet->copyFrom(&sheet) != Zorv::eOk)
        m_sheet.reset();
}

void CZorvPlotReactor::endDocument(ZrPlPlotProgress::PlotCancelStatus)
{
    m_sheet.reset();
}

const ZrPlPlotInfo* zredGetRunningPlotInfo()
{
    return planted ? planted->sheet() : nullptr;
}
