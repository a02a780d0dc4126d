// Plot styles and the layout in use, as panels show and change them.
#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "database/open_objects.h"
#include "database/reserved_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "documents/ZrAxDocLock.h"
#include "layouts/plot_style_lists.h"
#include "layouts/plot_style_names.h"
#include "layouts/preview_window.h"
#include "panels/message_names.h"
#include "panels/providers.h"
#include "plotting/plot_files.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "variables/system_variables.h"

// The layout in use, changed as one step for UNDO. False: there is none, or it refuses.
template <class Change> static bool changeLayout(const ZrDataItemPlotHost& host, const Change& change)
{
    const ZrAxDocLock lock(curDwg, L"LAYOUT");
    const ZrDbObjectPointer<ZrDbLayout> layout(host.getActiveLayoutId(), ZrDb::kForWrite);
    return lock.lockStatus() == Zorv::eOk && layout && change(*layout);
}

ZrArray<ZrString> ZrDataItemPlotHost::getPlotStyles(const ZrDbDatabase* database) const
{
    ZrArray<ZrString> names;
    ZrString table, layout;
    if (database && !database->plotStyleMode())
        GetListOfPlotStyles(names, table, layout, true);
    return names;
}

bool ZrDataItemPlotHost::isInPlotPreview() const
{
    return isPreviewShown();
}

ZrString ZrDataItemPlotHost::getCurrentActivePlotStyleTable() const
{
    ZrString table;
    ::getCurrentActivePlotStyleTable(table);
    return table;
}

bool ZrDataItemPlotHost::setCurrentActivePlotStyleTable(const ZrString& table) const
{
    const bool isNone = zrdbIsReservedString(table, ZrDb::kNoneName);
    return changeLayout(*this, [&](ZrDbLayout& layout) {
        return plotValidator().setCurrentStyleSheet(&layout, isNone ? L"" : table.c_str()) == Zorv::eOk;
    });
}

ZrString ZrDataItemPlotHost::getCurrentAttachmentSpace() const
{
    ZrString name;
    GetCurrentAttachmentSpace(name);
    return name;
}

ZrString ZrDataItemPlotHost::getPlotStyleTableType() const
{
    switch (GetPlotStyleTableType(nullptr)) {
    case PlotStyleTableType::ByColour: return rcCoreMsg(Message::StylesByColour);
    case PlotStyleTableType::ByName: return rcCoreMsg(Message::StylesByName);
    case PlotStyleTableType::None: break;
    }
    return rcCoreMsg(Message::NoPlotStyles);
}

ZrArray<ZrString> ZrDataItemPlotHost::getListOfPlotStyleTables() const
{
    ZrArray<ZrString> names;
    GetListOfPlotStyleTables(names, true, false);
    for (ZrString& each : names)
        each = fileNameOf(each.c_str()).c_str();
    return names;
}

ZrDbObjectId ZrDataItemPlotHost::getActiveLayoutId() const
{
    return curDwg ? zrdbLayoutManager()->findActiveLayout(true, curDwg) : ZrDbObjectId();
}

bool ZrDataItemPlotHost::setCurrentActiveLayout(const ZrString& name) const
{
    const ZrAxDocLock lock(curDwg, L"LAYOUT");
    return lock.lockStatus() == Zorv::eOk && curDwg &&
           zrdbLayoutManager()->renameLayout(getSysVarString(L"CTAB"), name, curDwg) == Zorv::eOk;
}

ZrString ZrDataItemPlotHost::getPlotSettingsNameOfActiveLayout() const
{
    const ZrDbObjectPointer<ZrDbLayout> layout(getActiveLayoutId());
    return layout ? layout->getPlotSettingsName() : ZrString();
}

bool ZrDataItemPlotHost::setRasterDPIOfActiveLayout(short dpi) const
{
    constexpr short coarsest = 100;
    return dpi >= coarsest && changeLayout(*this, [=](ZrDbLayout& layout) {
               if (layout.assertWriteEnabled() != Zorv::eOk)
                   return false;
               static_cast<ZrDbImpPlotSettings*>(layout.imp())->setRasterDPI(dpi);
               return true;
           });
}

short ZrDataItemPlotHost::getRasterDPIOfActiveLayout() const
{
    const ZrDbObjectPointer<ZrDbLayout> layout(getActiveLayoutId());
    return layout ? static_cast<short>(static_cast<const ZrDbImpPlotSettings*>(layout->imp())->getRasterDPI())
                  : short();
}
