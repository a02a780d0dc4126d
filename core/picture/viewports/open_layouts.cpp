/*
 * Opens layouts and closes them again, with a stack in the document's globals that remembers how
 * each was opened. A layout that is already open for writing is taken from a transaction instead,
 * and closeLayout reads from the stack whether to end that transaction or to close the object
 * itself. Layouts therefore have to be closed in the reverse order of opening. The remaining
 * functions give the name of the active layout and tell whether a block holds anything.
 */
#include "viewports/open_layouts.h"

#include <utility>
#include <vector>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTransactionManager.h"
#include "database/ZrDbViewport.h"
#include "documents/ZrApDocImpDocument.h"
#include "reporting/fatal_error.h"
#include "viewports/layout_viewports.h"
#include "viewports/viewport_list.h"

namespace
{
// Layouts that somebody else writes to are taken from a transaction, which ends when they are closed.
struct OpenLayouts {
    std::vector<std::pair<ZrDbLayout*, ZrDbTransactionManager*>> opened; // null: without one
};

OpenLayouts* openLayouts()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? &globals->part<OpenLayouts>() : nullptr;
}

// On success the transaction is left running, and closeLayout ends it. If the id yields no layout
// it ends here, because nothing reaches the stack that could end it later.
ZrDbLayout* fromTransaction(ZrDbTransactionManager& transactions, ZrDbObjectId id, ZrDb::OpenMode mode)
{
    ZrDbObject* object = nullptr;
    transactions.startTransaction();
    transactions.getObject(object, id, mode);
    ZrDbLayout* const layout = ZrDbLayout::cast(object);
    if (!layout)
        transactions.endTransaction();
    return layout;
}
} // namespace

ZrDbLayout* openLayout(ZrDbObjectId id, ZrDb::OpenMode mode)
{
    OpenLayouts* const layouts = openLayouts();
    if (!layouts)
        return nullptr;
    const ZrDbObjectId ofBlock = ZrDbLayoutManagerImp::getLayoutIdFromBTR(id);
    // The id of a block is replaced by that of its layout; where none is found, the id is taken
    // for a layout's own.
    const ZrDbObjectId wanted = ofBlock.isNull() ? id : ofBlock;
    ZrDbLayout* layout = nullptr;
    ZrDbTransactionManager* transactions = nullptr;
    if (zrdbOpenObject(layout, wanted, mode) == Zorv::eOpenForWrite) {
        transactions = GetDocGlobals()->document()->transactionManager();
        layout = fromTransaction(*transactions, wanted, mode);
    }
    if (layout)
        layouts->opened.emplace_back(layout, transactions);
    return layout;
}

ZrDbLayout* openShownLayout(ZrDb::OpenMode mode)
{
    return openLayout(zrdbLayoutManager()->getActiveLayoutBTRId(), mode);
}

void closeLayout(ZrDbLayout* layout)
{
    OpenLayouts* const layouts = openLayouts();
    // Only the layout on top of the stack is closed. With any other pointer, null included, the
    // call does nothing and the stack stays as it is.
    if (!layouts || layouts->opened.empty() || layouts->opened.back().first != layout)
        return;
    ZrDbTransactionManager* const transactions = layouts->opened.back().second;
    layouts->opened.pop_back();
    if (transactions)
        transactions->endTransaction();
    else if (layout->close() != Zorv::eOk)
        erabt(L"!laymgr2 210");
}

ZrString activeLayoutName(bool allowModel, const ZrDbDatabase* database)
{
    const ZrString name = zrdbLayoutManager()->getActiveLayoutName(allowModel, database);
    return name.empty() ? ZrString(L"Model") : name;
}

bool layoutIsEmpty(ZrDbObjectId block)
{
    constexpr int sheet = 1;
    ZrDbQuickSpaceIterator objects;
    for (objects.setSpace(block); objects.currentStub(); objects.nextStub()) {
        const auto* const viewport = ZrDbViewport::cast(objects.impEntity());
        // One entity that isn't a viewport, or a viewport with another number than 1, is enough to
        // end the search. A block without entities counts as empty.
        if (!viewport || viewport->number() != sheet)
            return false;
    }
    return true;
}
