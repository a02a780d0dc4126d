/*
 * Changes where the drawing looks for its references and pictures. changePaths asks for a new file
 * for each chosen drawing, stores it through moveTo, which reloads and can go back, and then turns
 * to the pictures. changePathTypes keeps the files and rewrites their paths in another form, while
 * ZorvXrefChangePath takes new paths from a program without asking. These three change drawings
 * through updateXRefPath, so programs hear of it between Activity::Starts and Activity::Ended;
 * storePathAsWanted and storePicturePath send no such notices themselves. Relative paths and
 * searches start from the folder of curDwg.
 */
#include "references/private/change_paths.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <vector>

#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/say.h"
#include "database/classic_print.h"
#include "database/external_references.h"
#include "database/xref/references.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbImageDefinition.h"
#include "hostui/file_requests.h"
#include "hostui/file_types.h"
#include "imaging/pictures.h"
#include "notices/ZrEditorImp.h"
#include "pal/FileSystem.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "references/attach_picture.h"
#include "references/message_names.h"
#include "references/private/activities.h"
#include "references/private/reference_log.h"
#include "references/private/reference_work.h"
#include "references/reference_changes.h"
#include "references/reference_command.h"
#include "references/save_paths.h"
#include "requests/prompts.h"
#include "runtime/file_names.h"
#include "runtime/utf8.h"
#include "variables/system_variables.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{

Zorv::ErrorStatus tell(int activity, ZrDbObjectId block = {}, const wchar_t* path = nullptr)
{
    return ZrEditorImp::zrEditorObj()->sendXrefSubcommandPathItem(activity, block, path);
}

// Built from the full path of the loaded database, not from the stored path, so the form can
// change whatever is stored now. A block that can't be opened leaves nothing to build from.
ZrString pathAs(PathForm kind, ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    return pathAs(kind, block ? zrdbOriginalXrefFullPathFor(block->xrefDatabase()) : ZrString());
}

ZrString pathOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    return block ? block->pathName() : ZrString();
}

// An empty path is refused before any notice goes out, so callers can pass on an empty answer that
// means "leave it". If WillChange isn't answered with eOk, Aborted follows and the path stays.
bool updateXRefPath(ZrDbObjectId id, const ZrString& path)
{
    if (path.empty())
        return false;
    if (tell(Activity::WillChange, id, path) != Zorv::eOk) {
        tell(Activity::Aborted);
        return false;
    }
    {
        // The inner scope closes the record before HasChanged is sent, so listeners don't meet it
        // open for writing.
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id, ZrDb::kForWrite);
        if (!block || block->setPathName(path) != Zorv::eOk)
            return false;
    }
    zredUnmarkForDelayXRefRelativePathResolve(id); // it is as the user wants it
    tell(Activity::HasChanged, id, path);
    return true;
}

// The file comes from there from now on. False: it can't be read, and the old path stays.
bool moveTo(ZrDbObjectId id, const ZrString& path)
{
    // Read before the change, as the block holds a single path. A failed reload puts this one back
    // through updateXRefPath, with the same notices.
    const ZrString before = pathOf(id);
    if (!updateXRefPath(id, path))
        return false;
    if (zrdbReloadXref(id) == Zorv::eOk)
        return true;
    tell(Activity::Failed, id, path);
    updateXRefPath(id, before);
    return false;
}

// Without its folder a file may be found nowhere, or another one in its place.
bool leadsToSameFile(const ZrString& path, ZrDbObjectId id)
{
    if (!IsCurrentDwgNamed())
        return true; // nobody knows yet what will lie beside it
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    const ZrString now = block ? zrdbOriginalXrefFullPathFor(block->xrefDatabase()) : ZrString(),
                   found = path.empty() ? ZrString()
                                        : zrdbFindXrefFile(path, zr::folderOf(curDwg->getFilename()), curDwg);
    return path.empty() || (!found.empty() && FileSystem::equivalent(found, now));
}

// Who types a path means that file, and no other one of its name.
ZrString fileOf(const ZrString& path)
{
    const ZrString folder = zr::folderOf(curDwg->getFilename()),
                   file = zrdbFindXrefFile(path, folder, curDwg);
    return zrdbIsStandIn(file, path, folder) ? ZrString() : file;
}

bool choosesInDialog()
{
    return mayShowFileDialog(0) && ZrApHostDialogFileSelect::instance()->isAvailable();
}

// The old folder, if it is still there; else what was sent along mostly lies beside the drawing.
ZrString likelyPlace(const ZrString& before)
{
    const std::filesystem::path own = zr::toUtf8(zr::folderOf(curDwg->getFilename()));
    const std::filesystem::path old = own / zr::toUtf8(before); // which may be a whole path
    std::error_code error;
    const bool isThere = std::filesystem::is_directory(old.parent_path(), error);
    return zr::fromUtf8((isThere ? old : own / old.filename()).string());
}

// Empty if the dialog ends without a file or nothing is typed, which askPath takes as keeping the
// old path.
ZrString chosenOrTyped(const ZrString& before)
{
    if (choosesInDialog()) {
        ZrArray<ZrString> files;
        const int answer = askFileNamesInDialog(rcCoreMsg(Message::AttachTitle), likelyPlace(before),
                                                L"dwg;dxf", FileRequest::ForOpening, files);
        return answer == FileRequest::Given && !files.isEmpty() ? files[0] : ZrString();
    }
    ZrString path;
    askNameInLine(Message::AskNewPath, path);
    return path;
}

// A path that is found; empty: the old one stays.
ZrString askPath(const ZrString& name, const ZrString& before)
{
    for (;;) {
        say(Message::PathOfReference, name, before);
        ZrString path = chosenOrTyped(before);
        if (cancel() || path.empty() || path.equalsNoCase(before)) {
            say(Message::PathStays);
            return {};
        }
        // A dot counts as the start of an ending only after the last slash: refs.v2/plan becomes
        // refs.v2/plan.dwg, while plan.dxf stays as it is.
        if (const std::size_t dot = path.rfind(L'.');
            dot == ZrString::npos || path.find(L'/', dot) != ZrString::npos)
            path += L".dwg";
        // Has to follow the added ending, since the search goes by the whole file name.
        path = knownToDrawing(path);
        const ZrString file = fileOf(path);
        if (file.empty())
            say(Message::PathNotFound, path);
        else if (file == curDwg->getFilename())
            say(Message::PathIsOfDrawing);
        else
            return path;
    }
}

// A definition that can't be opened counts as not missing, so nothing is tried on it.
bool isMissing(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbImageDefinition> picture(id);
    return picture && picture->getActiveFileName().empty();
}

ZrString sourceOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbImageDefinition> picture(id);
    return picture ? picture->getSourceFileName() : ZrString();
}

// Missing pictures that lay beside a file have mostly moved with it.
void findPicturesBeside(const ZrString& before, const ZrString& now)
{
    const ZrString folder = zr::folderOf(now);
    for (const ZrDbObjectId id : zr::imageDefinitions(*curDwg, ZrDbImageDefinition::desc())) {
        const ZrString path = sourceOf(id), file = folder + zr::withoutFolder(path);
        if (isMissing(id) && zr::folderOf(path) == zr::folderOf(before) && FileSystem::exists(file))
            storePicturePath(id, file);
    }
}

// Who names a file means it as it is, and is told once what that changes.
void takeShapeOf(ZrDbObjectId id)
{
    // The pointer lives only as long as this if statement, so the definition is closed again
    // before takeShapeOfFile gets it.
    if (const ZrDbObjectPointer<ZrDbImageDefinition> picture(id); !picture || !picture->hasOtherShape())
        return;
    sayLoss(Message::PictureHasOtherShape);
    zr::takeShapeOfFile(id);
}

// Their new files are asked for. Those that one before has brought along need no question.
void movePictures(const ZrDbObjectIdArray& pictures)
{
    const auto isLost = [](ZrDbObjectId id) { return isMissing(id); };
    // Noted before the first question. Who is in this list but no longer missing was found by
    // findPicturesBeside in an earlier round and is skipped; a picture that was there from the
    // start is still asked for, as the user chose it.
    std::vector<ZrDbObjectId> lost;
    std::ranges::copy_if(pictures, std::back_inserter(lost), isLost);
    for (const ZrDbObjectId id : pictures) {
        if (std::ranges::find(lost, id) != lost.end() && !isMissing(id))
            continue;
        const ZrString before = sourceOf(id);
        say(Message::PathOfReference, zr::withoutFolder(before), before);
        const ZrString file = askPictureFile(Message::FindPictureTitle, Message::AskFoundPicture);
        if (cancel())
            return;
        if (file.empty()) {
            say(Message::PathStays);
        } else if (!zr::shownPicture({file})) {
            say(Message::NoPictureInFile, file);
        } else {
            // The path goes in first, because takeShapeOf looks at the definition as it is with
            // the new file.
            storePicturePath(id, file);
            takeShapeOf(id);
            findPicturesBeside(before, file);
        }
    }
}

} // namespace

ZrString pathAs(PathForm kind, const ZrString& file)
{
    switch (kind) {
    case PathForm::NameOnly: return zr::withoutFolder(file);
    case PathForm::Relative:
        return IsCurrentDwgNamed() && !file.empty()
                   ? zrdbConstructRelativePath(file, zr::folderOf(curDwg->getFilename()))
                   : ZrString();
    default: return file;
    }
}

// The current folder is tried only if the drawing's own search fails. If that fails too, the text
// comes back as typed, so the caller can name it in its message.
ZrString knownToDrawing(const ZrString& typed)
{
    const ZrString here = fileOf(typed).empty() ? zr::fileIn(FileSystem::current_path(), typed) : ZrString();
    return here.empty() ? typed : here;
}

// The number is cast unchecked, so the order of PathForm must match the variable: 0 name only, 1
// relative, 2 full. pathAs treats other values like Full.
PathForm wantedPathForm()
{
    return static_cast<PathForm>(getSysVarInt(L"REFPATHTYPE"));
}

void storePicturePath(ZrDbObjectId id, const ZrString& file)
{
    const PathForm wanted = wantedPathForm();
    const ZrString path = pathAs(wanted, file);
    // Without a drawing name there is no relative path yet, so the definition is marked for later
    // and the full path is stored below.
    if (path.empty() && wanted == PathForm::Relative && !IsCurrentDwgNamed())
        zredMarkForDelayXRefRelativePathResolve(id);
    const ZrDbObjectPointer<ZrDbImageDefinition> picture(id, ZrDb::kForWrite);
    if (!picture)
        return;
    picture->setUnderlayItem(path.empty() ? file : path, file, picture->getItemName());
    // The active file shows what the stored path really leads to. With the name alone,
    // /p/img/a.png is stored as a.png; if /p/a.png is picked up instead, the relative path
    // replaces it, or the full one if there is none.
    if (picture->getActiveFileName() == file)
        return;
    const ZrString relative = pathAs(PathForm::Relative, file); // another of its name lies beside the drawing
    picture->setUnderlayItem(relative.empty() ? file : relative, file, picture->getItemName());
}

// What is typed is stored so. A whole path breaks when both drawings move to another folder.
static void tellWholePath(ZrDbObjectId id)
{
    const ZrString relative = pathAs(PathForm::Relative, id);
    if (wantedPathForm() == PathForm::Relative && !relative.empty() &&
        pathOf(id) == pathAs(PathForm::Full, id))
        say(Message::PathIsWhole, relative);
}

// Nothing is asked if a program objects to the start. After Esc the loop is left with break rather
// than return, so that Ended still goes out for the references already moved.
static void changePathsOfDrawings(const ZrDbXrefNodes& chosen)
{
    if (chosen.empty() || tell(Activity::Starts) != Zorv::eOk)
        return;
    // Must exist before xlogNestedRefs, which writes nothing without an open entry.
    const ReferenceLog log(LoggedStep::Reload);
    xlogNestedRefs(chosen);
    for (const ZrDbXrefGraphNode* const node : chosen) {
        const ZrString before = pathOf(node->btrId), path = askPath(node->name, before);
        if (cancel())
            break;
        // An empty answer from askPath also ends here, because updateXRefPath refuses it.
        if (!moveTo(node->btrId, path))
            continue;
        findPicturesBeside(before, fileOf(path));
        if (choosesInDialog()) // dialogs know full paths alone
            storePathAsWanted(node->btrId);
        tellWholePath(node->btrId);
    }
    tell(Activity::Ended);
}

void changePaths()
{
    ZrDbXrefGraph graph;
    getXrefGraphForDb(curDwg, graph);
    ZrDbObjectIdArray pictures = zr::imageDefinitions(*curDwg, ZrDbImageDefinition::desc());
    // The pictures are handed over by pointer, and movePictures later walks what askReferences has
    // left in the array.
    changePathsOfDrawings(askReferences(Message::AskReferencesForPath, graph, &pictures));
    if (!cancel())
        movePictures(pictures);
}

// Each path stands alone: one that fails doesn't undo those before it.
bool ZorvXrefChangePath::applyChanges(ZrDbDatabase* host, const wchar_t*)
{
    const ReferenceWork work;
    ZrDbXrefGraph graph;
    if (getXrefGraphForDb(host ? host : static_cast<ZrDbDatabase*>(curDwg), graph) != Zorv::eOk ||
        tell(Activity::Starts) != Zorv::eOk)
        return false;
    std::size_t changed = 0;
    // Starts at 1, since node 0 is the host drawing itself.
    for (std::size_t i = 1; i < graph.numNodes(); ++i)
        if (const auto wanted = paths.find(graph.xrefNode(i)->name); wanted != paths.end())
            changed += moveTo(graph.xrefNode(i)->btrId, wanted->second);
    tell(Activity::Ended);
    // A name that the drawing doesn't have counts as a failure too: with three paths and two moved
    // references the answer is false, though the two have moved.
    return changed == paths.size();
}

// Nothing is reloaded here, since a path is only accepted if it leads to the file already shown.
void changePathTypes()
{
    ZrDbXrefGraph graph;
    getXrefGraphForDb(curDwg, graph);
    const ZrDbXrefNodes chosen = askReferences(Message::AskReferencesForPath, graph);
    if (chosen.empty())
        return;
    constexpr std::pair<const wchar_t*, PathForm> kinds[] = {
        {L"Full", PathForm::Full}, {L"Relative", PathForm::Relative}, {L"None", PathForm::NameOnly}};
    const auto* const kind = askWord(Message::AskPathKind, {.isNeeded = true}).rowIn(kinds);
    if (!kind || tell(Activity::Starts) != Zorv::eOk)
        return;
    // The condition does the work: it stores the path and is true only if that succeeded. An empty
    // path passes leadsToSameFile without a message, is refused by updateXRefPath, and so ends up
    // among those left.
    const auto changed = std::ranges::count_if(chosen, [&](const ZrDbXrefGraphNode* node) {
        const ZrString path = pathAs(kind->second, node->btrId);
        const bool isSame = leadsToSameFile(path, node->btrId);
        if (!isSame)
            say(Message::PathNotFound, path);
        return isSame && updateXRefPath(node->btrId, path);
    });
    say(Message::PathsChanged, static_cast<int>(changed));
    // With five chosen and three changed, two are reported as left.
    if (const auto left = static_cast<int>(chosen.size()) - static_cast<int>(changed); left > 0)
        sayLoss(Message::PathsLeft, left);
    tell(Activity::Ended);
}

// A drawing without a name has no place from which a relative path could start.
void storePathAsWanted(ZrDbObjectId id)
{
    const PathForm wanted = wantedPathForm();
    ZrString path = pathAs(wanted, id);
    if (path.empty() && wanted == PathForm::Relative && !IsCurrentDwgNamed())
        zredMarkForDelayXRefRelativePathResolve(id);
    if (path.empty())
        return;
    if (!leadsToSameFile(path, id)) // another of its name lies beside the drawing
        path = pathAs(PathForm::Relative, id);
    // Opened for writing only now, as pathAs and leadsToSameFile open the same block for reading.
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id, ZrDb::kForWrite);
    if (block && block->pathName() != path)
        block->setPathName(path);
}
