/*
 * Runs the reference command at the prompt: cchXREF asks for a word and calls the routine beside
 * it in a table. The routines written out here work on the current drawing and take a new graph of
 * its references each time. To change or show references they let askReferences pick nodes by
 * pattern, while the listing matches names by itself and adds pictures. What askReferences returns
 * points into the caller's graph, so the graph has to live as long as the result. In changeAll the
 * graph is older than the changes, which is why each block is looked at again.
 */
#include "references/reference_command.h"

#include <algorithm>
#include <utility>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "commandline/text_window.h"
#include "database/classic_print.h"
#include "database/clone/arrivals.h"
#include "database/external_references.h"
#include "database/ZrDbImageDefinition.h"
#include "hostui/command_dialogs.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "references/message_names.h"
#include "references/missing_files.h"
#include "references/private/attach.h"
#include "references/private/change_paths.h"
#include "references/private/reference_work.h"
#include "references/reference_changes.h"
#include "references/show_references.h"
#include "runtime/file_names.h"
#include "throat/application_services.h"
#include "variables/system_variables.h"

namespace
{

// Which drawings show it besides, for those that only these name.
ZrString kindOf(const ZrDbXrefGraphNode& node)
{
    // Only a reference of the drawing itself is told as an overlay or an attachment; a block that
    // can't be opened counts as an attachment.
    if (!node.isNested) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(node.btrId);
        return rcCoreMsg(block && block->isFromOverlayReference() ? Message::IsOverlay
                                                                  : Message::IsAttachment);
    }
    // Joins the names with commas: shown by "site" and "plan", it gives "site, plan".
    ZrString parents;
    for (const ZrDbXrefGraphNode* const each : node.incoming)
        parents += (parents.empty() ? L"" : L", ") + each->name;
    return parents.empty() ? ZrString(rcCoreMsg(Message::IsNested)) // what names it isn't loaded
                           : ZrString::format(rcCoreMsg(Message::IsNestedIn), parents);
}

ZrString shownInstead(const ZrString& file)
{
    return file.empty() ? file : ZrString::format(rcCoreMsg(Message::IsStandIn), file);
}

// Empty: the file that it names is shown.
ZrString troubleOf(const ZrDbXrefGraphNode& node)
{
    switch (node.status) {
    case ZrDb::kXrfUnloaded: return rcCoreMsg(Message::IsUnloaded);
    case ZrDb::kXrfUnreferenced: return rcCoreMsg(Message::IsUnreferenced);
    case ZrDb::kXrfFileNotFound: return rcCoreMsg(Message::IsMissing);
    case ZrDb::kXrfUnresolved: return rcCoreMsg(Message::IsNotRead);
    default: return shownInstead(zrdbStandInFor(node.btrId));
    }
}

ZrString nameOfPicture(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbImageDefinition> picture(id);
    return picture ? zr::withoutFolder(picture->getSourceFileName()) : ZrString();
}

ZrString troubleOf(const ZrDbImageDefinition& picture)
{
    if (picture.getActiveFileName().empty())
        return rcCoreMsg(Message::IsMissing);
    if (picture.sizeNow().x == 0)
        return rcCoreMsg(Message::IsOfOtherKind);
    return shownInstead(picture.standIn()) +
           (picture.hasOtherShape() ? ZrString(rcCoreMsg(Message::IsOfOtherShape)) : ZrString());
}

int listPictures(const ZrDbDatabase& drawing, const ZrString& kind, const ZrString& pattern)
{
    int count = 0;
    for (const ZrDbObjectId id : zr::imageDefinitions(drawing, ZrDbImageDefinition::desc())) {
        const ZrString name = nameOfPicture(id);
        const ZrDbObjectPointer<ZrDbImageDefinition> picture(id);
        if (!picture || !wcmatch(name, pattern, true))
            continue;
        // The quoted name is padded to 33 characters: "walls" takes 7 with its quotes and gets 26
        // blanks. A longer name isn't cut but moves the columns after it.
        aprintf(L"%-33s %-12s %s%s\n", L"\"" + name + L"\"", kind, picture->getSourceFileName(),
                troubleOf(*picture));
        ++count;
    }
    return count;
}

void list()
{
    ZrString pattern;
    if (!askText(Message::AskReferencesToList, pattern, {.byDefault = L"*", .kind = TextKind::Name})
             .isGiven())
        return;
    openTextWindow();
    say(Message::ReferenceListHead);
    ZrDbXrefGraph graph;
    getXrefGraphForDb(curDwg, graph);
    int count = 0;
    // Node 0 is the drawing itself, so references start at 1, here as in the other loops over a
    // graph.
    for (std::size_t i = 1; i < graph.numNodes(); ++i) {
        const ZrDbXrefGraphNode& node = *graph.xrefNode(i);
        if (!wcmatch(node.name, pattern, true))
            continue;
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(node.btrId);
        aprintf(L"%-33s %-12s %s%s\n", L"\"" + node.name + L"\"", kindOf(node), block->pathName(),
                troubleOf(node));
        ++count;
    }
    count += listPictures(*curDwg, rcCoreMsg(Message::IsPicture), pattern);
    // Who sends the drawing has to send these, too.
    for (std::size_t i = 1; i < graph.numNodes(); ++i)
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(graph.xrefNode(i)->btrId);
            block && block->xrefDatabase())
            count += listPictures(*block->xrefDatabase(),
                                  ZrString::format(rcCoreMsg(Message::IsNestedIn), graph.xrefNode(i)->name),
                                  pattern);
    // Counts lines, not files: 2 references, 1 picture of the drawing and 3 in a loaded reference
    // make 6, and a picture shown by two references counts twice.
    say(Message::ReferenceCount, count);
}

// No more once one before has taken it along: it is gone, or a block of the drawing.
bool isStillReference(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    return block && block->isFromExternalReference();
}

bool binds(ReferenceChange change)
{
    return change == ReferenceChange::Bind || change == ReferenceChange::BindAndMerge;
}

bool losesObjects(ReferenceChange change, ZrDbObjectId reference)
{
    return binds(change) && showsUnknown(reference);
}

// Each by itself: one that can't be changed doesn't stop the others.
void changeAll(unsigned question, ReferenceChange change)
{
    ZrDbXrefGraph graph;
    getXrefGraphForDb(curDwg, graph);
    const ZrDbXrefNodes meant = askReferences(question, graph);
    const zr::ToldTogether told; // twelve drawings with the same layers would tell of each twelve times
    for (const ZrDbXrefGraphNode* const node : change == ReferenceChange::Unload ? toUnload(meant) : meant) {
        const ZrString name = node->name;
        // An earlier turn of this loop may have taken a nested reference along with the one that
        // shows it. The graph still lists it, so the block itself is asked.
        if (!isStillReference(node->btrId))
            continue;
        if (losesObjects(change, node->btrId)) {
            say(Message::UnknownKeepReference, name);
            continue;
        }
        const bool isOld = binds(change) && isOutdatedReference(name); // once bound, nothing tells it
        // changeReferences stops at the first that fails, so it gets one block at a time; each is
        // then a step of its own.
        const Zorv::ErrorStatus status = changeReferences(change, {node->btrId}, curDwg);
        if (status != Zorv::eOk)
            say(Message::ReferenceNotChanged, name, zorvErrorStatusText(status));
        else if (isOld)
            sayShortfall(Message::OldIsBound, name);
    }
    if (change == ReferenceChange::Reload)
        tellOfOtherFiles();
}

void bindAll()
{
    const bool merges = getSysVarInt(L"BINDTYPE") != 0;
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
        // Nested references are left out, and so is whatever isn't resolved. If only one of three
        // is left, it is shown without a word about the rest.
        if (!node->isNested && node->status == ZrDb::kXrfResolved)
            blocks.append(node->btrId);
    }
    if (blocks.isEmpty()) {
        if (isAnyUnloaded)
            say(Message::UnloadedIsNotShown);
    } else if (Quenlark::Zorvexa::Core::Xrefs::showInModelSpace(blocks) == 2) {
        say(Message::OnlyInModelSpace);
    }
}

// Each word stands in one row with its routine, so that neither is changed without the other in
// view. The lambdas capture nothing and therefore fit the plain function pointers.
constexpr std::pair<const wchar_t*, void (*)()> routines[] = {
    {L"?", list},
    {L"Bind", bindAll},
    {L"Detach", [] { changeAll(Message::AskReferencesToDetach, ReferenceChange::Detach); }},
    {L"Path", changePaths},
    {L"Unload", [] { changeAll(Message::AskReferencesToUnload, ReferenceChange::Unload); }},
    {L"Reload", [] { changeAll(Message::AskReferencesToReload, ReferenceChange::Reload); }},
    {L"Overlay", [] { attachReference(AttachKind::Overlay); }},
    {L"Attach", [] { attachReference(AttachKind::Attachment); }},
    {L"pathType", changePathTypes},
    {L"Show", showPlaces},
};

} // namespace

ZrDbXrefNodes askReferences(unsigned question, const ZrDbXrefGraph& graph, ZrDbObjectIdArray* pictures)
{
    // On entry the array holds all candidates, and they are moved out at once. A cancelled
    // question therefore leaves it empty, as it does the result.
    const ZrDbObjectIdArray allPictures = pictures ? std::exchange(*pictures, {}) : ZrDbObjectIdArray();
    ZrString pattern;
    if (!askForName(question, pattern).isGiven())
        return {};
    ZrDbXrefNodes found;
    std::vector<ZrString> names;
    for (std::size_t i = 1; i < graph.numNodes(); ++i)
        names.push_back(graph.xrefNode(i)->name);
    for (const ZrDbObjectId id : allPictures)
        names.push_back(nameOfPicture(id));
    // Gets every candidate name along with the typed text, before any is matched. What is unused
    // may be read only after both loops below, since a pattern may fit nothing but a picture.
    TypedPatterns wanted(pattern, names);
    for (std::size_t i = 1; i < graph.numNodes(); ++i)
        if (wanted.fit(graph.xrefNode(i)->name))
            found.push_back(graph.xrefNode(i));
    for (const ZrDbObjectId id : allPictures)
        if (wanted.fit(nameOfPicture(id)))
            pictures->append(id);
    // If one of two patterns fits, the other is told by itself. When nothing fits at all, one
    // message at the end replaces those for single patterns.
    const bool isNoneFound = found.empty() && (!pictures || pictures->isEmpty());
    if (!isNoneFound)
        for (const ZrString& missing : wanted.unused())
            sayShortfall(Message::NoReferenceLike, missing);
    std::ranges::stable_sort(found, [](const ZrDbXrefGraphNode* a, const ZrDbXrefGraphNode* b) {
        return a->name.collateNoCase(b->name) < 0;
    });
    if (isNoneFound)
        pattern == L"*" ? sayShortfall(Message::NoSuchReference) : say(Message::NoSuchReference);
    return found;
}

void cchXREF()
{
    if (!curDwg)
        return;
    // Lasts until the routine has returned. It must have a name, since an unnamed object would be
    // gone at the end of its own line.
    const ReferenceWork work;
    if (const ZrString project = getSysVarString(L"PROJECTNAME"); !project.empty() && muttering())
        say(Message::ProjectInUse, ZrString(project).makeUpper());
    if (const auto* const routine =
            askWord(Message::AskReferenceOption, {.byDefault = L"Attach"}).rowIn(routines))
        routine->second();
}

void ccXREF()
{
    zredIsSDI() ? runInDialogOr<ZrApHostDialogClassicXref>(cchXREF) : cchXREF();
}
