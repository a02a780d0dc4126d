/*
 * Publishes a panel context for work in paper space that is active only while its system variable
 * is 1. WatchedVariable ties the context to that variable between begin() and end(), and the one
 * method here quits by writing 0 to it.
 */
#include "panels/sheet_context.h"

#include "application/current_drawing.h"
#include "panels/context_members.h"
#include "panels/WatchedVariable.h"
#include "window/locked_viewport.h"

static constexpr wchar_t variable[] = L"PAPERSPACEVISOR";

static void sheetMembers(ZrRxMemberCollectionBuilder& builder, void*)
{
    builder.add(new ContextMethod<ZrDiPaperSpaceContext>(L"PaperSpaceQuit", [](const ZrRxValue&) {
        // If the variable can't be set, the caller gets eNotApplicable.
        return ZrRxVariablesDictionary::setInt16(variable, 0) ? Zorv::eOk : Zorv::eNotApplicable;
    }));
}

ZR_RX_QUEUED_CLASS(ZrDiPaperSpaceContext, L"ZrDiContext", nullptr, 0, nullptr, nullptr, sheetMembers)

bool ZrDiPaperSpaceContext::subIsActive() const
{
    return ZrRxVariablesDictionary::getInt16(variable) == 1 && workingInPaperSpace() &&
           !isTemporarilyInPspace();
}

static WatchedVariable<ZrDiPaperSpaceContext> context(L"PAPERSPACE", variable);

void addSheetContext()
{
    context.begin();
}

void removeSheetContext()
{
    context.end();
}
