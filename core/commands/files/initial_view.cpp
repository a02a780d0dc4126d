// The view that whoever opens a drawing wants to see first.
#include <algorithm>
#include <vector>

#include "application/current_drawing.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbViewportTableRecord.h"
#include "documents/message_names.h"
#include "documents/ZrApDocImpDocument.h"
#include "files/CZrEditor.h"
#include "hostui/drawing_dialogs.h"
#include "hostui/file_requests.h"
#include "variables/system_variables.h"
#include "viewports/viewport_list.h"
#include "views/zoom.h"
#include "window/viewport_services.h"

namespace
{

struct View {
    ZrDbObjectId id;
    ZrString name;
    bool isOfSheet = false;
};

std::vector<View> viewsOfDrawing()
{
    std::vector<View> views;
    const ZrDbObjectPointer<ZrDbViewTable> table(curDwg->tableId(SymbolKind::View));
    for (int i = 0; table && i < table->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbViewTableRecord> view(table->idAt(i)); view)
            views.push_back({view->objectId(), view->getName(), view->isPaperspaceView()});
    return views;
}

// Empty: the drawing shall look as it was saved.
ZrString chosenName(const std::vector<View>& views)
{
    ZrArray<ZrString> names;
    names.append(rcCoreMsg(Message::AsItWasSaved));
    for (const View& each : views)
        names.append(each.name);
    ZrApDwgInitialViewDialogParams question;
    question.setViewNames(names);
    if (views.empty() || !askInDialog<ZrApHostDialogDwgInitialView>(question))
        return {};
    const auto chosen = static_cast<std::size_t>(question.initialViewIndex());
    return chosen >= 1 && chosen <= views.size() ? views[chosen - 1].name : ZrString();
}

void showWhole()
{
    if (workingInPaperSpace())
        setSysVarInt(L"TILEMODE", 1);
    zredZoomAuto(ZoomAuto::Extents);
}

// The message that tells where the view is seen; 0 when it is seen where the user is.
unsigned placeOf(const View& view)
{
    if (view.isOfSheet == workingInPaperSpace())
        return 0;
    if (!view.isOfSheet)
        return Message::ViewIsOfModel;
    return isTileModeOn() ? Message::ViewIsOfSheetElsewhere : Message::ViewIsOfSheet;
}

} // namespace

// Applies once; a view that can't be shown is told and forgotten.
void CZrEditor::EditorSetInitialView()
{
    ZrString name = m_document->GetInitialView();
    m_document->SetInitialView(nullptr);
    const std::vector<View> views = viewsOfDrawing();
    if (isDialogRequest(name))
        name = chosenName(views);
    if (name.empty())
        return;

    const auto view =
        std::ranges::find_if(views, [&](const View& each) { return each.name.equalsNoCase(name); });
    if (view == views.end()) {
        if (name == L"*EXTENTS*")
            showWhole();
        else
            say(Message::ViewNotFound, name);
        return;
    }
    const unsigned place = placeOf(*view);
    if (place)
        say(place, view->name);
    if (place != Message::ViewIsOfSheetElsewhere && zredRestoreCurrentView(view->id) != Zorv::eOk)
        say(Message::NoViewportForView, view->name);
}
