/*
 * Selects objects ahead of a command. With PICKADD at 2 they become the pick-first set, which is
 * then marked to be kept; with another value they are only drawn again with draw(false), and the
 * pick-first set isn't touched here.
 */
#include "transform/select.h"

#include "selection/current_selection.h"
#include "selection/document_selections.h"
#include "selection/pick_first.h"
#include "transform/ZrEidSelHandler.h"
#include "variables/system_variables.h"

void selcmd()
{
    constexpr int pickedForNext = 2; // PICKADD
    constexpr int anyVisible = RejectBit::OtherSpace | RejectBit::SheetViewport;
    if (ZrEidSelHandler().MakeEntitySelection(ZrEidSelHandler::Editing, anyVisible) <= 0)
        return;
    SSet& selected = documentSelections()->previous;
    if (getSysVarInt(L"PICKADD", pickedForNext) != pickedForNext) {
        selected.draw(false);
        return;
    }
    pickfirst(PickFirst::Replace, &selected, nullptr);
    pickfirst(PickFirst::Changed, nullptr, nullptr);
    zredSetKeepPickfirstSelectionSet(true);
    zredStorePickfirstSelectionSetIfRequested();
}
