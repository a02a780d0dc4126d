#include "references/reference_command.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "commandline/text_window.h"
#include "commandloop/application_services.h"
#include "database/classic_print.h"
#include "database/external_references.h"
#include "hostui/command_dialogs.h"
#include "input/CZrGetUserInput.h"
#include "input/prompts.h"
#include "references/message_names.h"
#include "references/private/attach.h"
#include "references/private/change_paths.h"
#include "references/private/reference_work.h"
#include "references/reference_changes.h"
#include "references/show_references.h"
#include "variables/system_variables.h"

namespace
{

// Which drawings show it besides, for those that only these name.
ZrString kindOf(const ZrDbXrefGraphNode& node)
{
    if (!node.isNested) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(node.btrId);
        return rcCoreMsg(block && block->isFromOverlayReference() ? Message::IsOverlay
                                                                  : Message::IsAttachment);
    }
    ZrString parents;
    for (const ZrDbXrefGraphNode* const each : node.incoming)
        parents += (parents.empty() ? L"" : L", ") + each->name;
    return ZrString::format(rcCoreMsg(Message::IsNestedIn), parents);
}

// Empty: it is shown.
ZrString troubleOf(const ZrDbXrefGraphNode& node)
{
    switch (node.status) {
    case ZrDb::kXrfUnloaded: return rcCoreMsg(Message::IsUnloaded);
    case ZrDb::kXrfUnreferenced: return rcCoreMsg(Message::IsUnreferenced);
    case ZrDb::kXrfFileNotFound: return rcCoreMsg(Message::IsMissing);
    case ZrDb::kXrfUnresolved: return rcCoreMsg(Message::IsNotRead);
    default: return {};
    }
}

void list()
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(Message::AskReferencesToList));
    ZrString pattern;
    input.GetSymbolString(pattern, true);
    if (cancel())
        return;
    gotext();
    aprint(rcCoreMsg(Message::ReferenceListHead));
    ZrDbXrefGraph graph;
    getXrefGraphForDb(curDwg, graph);
    int count = 0;
    for (std::size_t i = 1; i < graph.numNodes(); ++i) {
        const ZrDbXrefGraphNode& node = *graph.xrefNode(i);
        if (!wcmatch(node.name, pattern.empty() ? L"*" : pattern.c_str(), true))
            continue;
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(node.btrId);
        aprintf(L"%-34s%-13s%s%s\n", L"\"" + node.name + L"\"", kindOf(node), block->pathName(),
                troubleOf(node));
        ++count;
    }
    aprintf(rcCoreMsg(Message::ReferenceCount), count);
}

// Each by itself: one that can't be changed doesn't stop the others.
void changeAll(unsigned question, ReferenceChange change)
{
    ZrDbXrefGraph graph;
    getXrefGraphForDb(curDwg, graph);
    for (const ZrDbXrefGraphNode* const node : askReferences(question, graph)) {
        const ZrString name = node->name;
        if (node->btrId.isErased()) // it went with one before
            continue;
        const Zorv::ErrorStatus status = changeReferences(change, {node->btrId}, curDwg);
        if (status != Zorv::eOk && muttering())
            aprintf(rcCoreMsg(Message::ReferenceNotChanged), name, zorvErrorStatusText(status));
    }
}

void bindAll()
{
    const bool merges = getSysVarInt(L"BINDTYPE", 0) != 0;
    changeAll(Message::AskReferencesToBind, merges ? ReferenceChange::BindAndMerge : ReferenceChange::Bind);
}

void showPlaces()
{
    ZrDbXrefGraph graph;
    getXrefGraphForDb(curDwg, graph);
    ZrDbObjectIdArray blocks;
    bool isAnyUnloaded = false;
    for (const ZrDbXrefGraphNode* const node : askReferences(Message::AskReferencesToShow, graph)) {
        isAnyUnloaded |= node->status == ZrDb::kXrfUnloaded;
        if (!node->isNested && node->status == ZrDb::kXrfResolved)
            blocks.append(node->btrId);
    }
    if (blocks.isEmpty()) {
        if (isAnyUnloaded)
            aprint(rcCoreMsg(Message::UnloadedIsNotShown));
    } else if (Quenlark::Zorvexa::Core::Xrefs::showInModelSpace(blocks) == 2) {
        aprint(rcCoreMsg(Message::OnlyInModelSpace));
    }
}

// In the order of their keywords.
void (*const routines[])() = {
    list,
    bindAll,
    [] { changeAll(Message::AskReferencesToDetach, ReferenceChange::Detach); },
    changePaths,
    [] { changeAll(Message::AskReferencesToUnload, ReferenceChange::Unload); },
    [] { changeAll(Message::AskReferencesToReload, ReferenceChange::Reload); },
    [] { attachReference(AttachKind::Overlay); },
    [] { attachReference(AttachKind::Attachment); },
    changePathTypes,
    showPlaces,
};

} // namespace

ZrDbXrefNodes askReferences(unsigned question, const ZrDbXrefGraph& graph)
{
    CZrGetUserInput input(InputControl::AllowNull, nullptr);
    input.prompt(rcCoreMsg(question));
    ZrString pattern;
    input.GetSymbolString(pattern, true);
    if (cancel() || pattern.empty())
        return {};
    ZrDbXrefNodes found;
    for (std::size_t i = 1; i < graph.numNodes(); ++i)
        if (wcmatch(graph.xrefNode(i)->name, pattern, true))
            found.push_back(graph.xrefNode(i));
    std::ranges::stable_sort(found, [](const ZrDbXrefGraphNode* a, const ZrDbXrefGraphNode* b) {
        return a->name.collateNoCase(b->name) < 0;
    });
    if (found.empty() && muttering())
        aprint(rcCoreMsg(Message::NoSuchReference));
    return found;
}

void cchXREF()
{
    if (!curDwg)
        return;
    const ReferenceWork work;
    if (const ZrString project = getSysVarString(L"PROJECTNAME"); !project.empty() && muttering())
        aprintf(rcCoreMsg(Message::ProjectInUse), ZrString(project).makeUpper());
    CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                          rcCoreMsg(Message::ReferenceOptions));
    input.prompt(rcCoreMsg(Message::AskReferenceOption));
    const int option = input.GetKeyword();
    if (option > 0)
        routines[option - 1]();
    else if (option == UDStatus::Null)
        attachReference(AttachKind::Attachment);
}

void ccXREF()
{
    zredIsSDI() ? runInDialogOr<ZrApHostDialogClassicXref>(cchXREF) : cchXREF();
}
