/*
 * Remembers for each drawing whether another product saved it, from the moment this is noted until
 * the user is told.
 */
#include "files/drawing_origin.h"

#include <utility>

#include "application/message_names.h"
#include "application/messages.h"
#include "application/tray_items.h"
#include "application/ZrDocGlobals.h"
#include "input/warnings.h"
#include "reporting/session_counts.h"
#include "reporting/ZrTelemetryReporter.h"
#include "settings/product_texts.h"
#include "variables/system_variables.h"

namespace
{
struct DrawingOrigin {
    bool isUntold = false; // another product has saved it
};
} // namespace

void noteWhoSavedDrawing(ZrDocGlobals& drawing, bool ownProduct)
{
    AddDwgIconToStatusBar(drawing, ownProduct);
    // Written in both cases, so that the mark of a former drawing in the same document doesn't
    // stay.
    drawing.part<DrawingOrigin>().isUntold = !ownProduct;
    if (!ownProduct)
        noteForeignDrawing();
}

void DisplayTrustedOrUntrustedDWGMessage(ZrDocGlobals& drawing)
{
    // Taking the mark away as it is read gives one warning per opening; with DWGCHECK at 0 it is
    // gone too, though the log still gets its entry.
    if (!std::exchange(drawing.part<DrawingOrigin>().isUntold, false))
        return;
    zredLogNonFatalCoreErrorHelper(Message::SavedByAnotherProduct);
    if (getSysVarInt(L"DWGCHECK") > 0)
        zrutWarning(rcCoreMsgId(Message::SavedByAnotherProduct), true, L"%s",
                    ZrCoreStringUtils::replaceProductMacroStrings(rcCoreMsg(Message::SavedByAnotherProduct)));
}
