/*
 * Publishes a panel context that is active while the selection is made up of external references
 * alone and no comparison with a reference is running. It keeps no selection data of its own but
 * asks the context registered as SELECTION, so its answer depends on how that one groups objects
 * by kind.
 */
#include "panels/reference_context.h"

#include "panels/context_members.h"
#include "panels/selection_context.h"
#include "panels/WatchedVariable.h"

static constexpr wchar_t variable[] = L"XREFSTATE"; // 1: the list of references is open

// The module that compares drawings says so.
static bool isInXrefCompare()
{
    constexpr int comparesReference = 3;
    return ZrRxVariablesDictionary::getInt16(L"DWGCOMPAREMODE") == comparesReference;
}

static void referenceMembers(ZrRxMemberCollectionBuilder& builder, void*)
{
    ContextMembers<ZrDiExternalReferenceContext> members(builder, L"Reference");
    members.add<bool>(
        L"XrefState", [] { return ZrRxVariablesDictionary::getInt16(variable) == 1; },
        [](const bool& isOpen) { ZrRxVariablesDictionary::setInt16(variable, isOpen); });
    members.add<bool>(L"IsInXrefCompare", isInXrefCompare);
}

ZR_RX_QUEUED_CLASS(ZrDiExternalReferenceContext, L"ZrDiContext", nullptr, 0, nullptr, nullptr,
                   referenceMembers)

bool ZrDiExternalReferenceContext::subIsActive() const
{
    const ZrDiContext* const selection = ZrDiManager::getContextManager().getContext(L"SELECTION");
    const auto* const items = dynamic_cast<const IZrDiSelectionItemProvider*>(selection);
    // The count is of kinds, not objects: five references make one entry and pass, a reference and
    // a line make two and fail. It is tested before selectedItem(0), which throws when there is no
    // entry.
    return items && selection->isActive() && items->selectedItemCount() == 1 &&
           items->selectedItem(0).typeName == L"ZrDbXref" && !isInXrefCompare();
}

static WatchedVariable<ZrDiExternalReferenceContext> context(L"EXTERNALREFERENCE", variable);

void addReferenceContext()
{
    context.begin();
}

void removeReferenceContext()
{
    context.end();
}
