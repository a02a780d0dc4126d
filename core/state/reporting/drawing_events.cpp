/*
 * Writes opened and saved drawings and written blocks to the activity log, together with what
 * changed in the files they show. One reactor, follower(), hears of the events: beginSave notes
 * the state before a save, saveComplete pairs it with the state after, and abortSave drops it. For
 * a database it also holds a baseline of attached files, set at opening and moved on by each
 * logged save; the differences from it become events. An event has a source and a target side,
 * each with version, path and metadata. Blocks come in through logWrittenBlock instead of the
 * reactor.
 */
#include "reporting/drawing_events.h"

#include <fstream>

#include "database/ZrDbDatabase.h"
#include "database/ZrDbImageDefinition.h"
#include "documents/ZrApDocManager.h"
#include "notices/ZrEditorImp.h"
#include "pal/FileSystem.h"
#include "reporting/attached_pictures.h"
#include "reporting/attached_references.h"
#include "reporting/trace_changes.h"
#include "reporting/ZrTolvanMgr.h"
#include "runtime/utf8.h"
#include "settings/program_folders.h"
#include "variables/system_variables.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
bool runsOneOf(std::initializer_list<const wchar_t*> commands)
{
    // Any part of the running names counts: PLOT is found in -PLOT too.
    const ZrString running = getSysVarString(L"CMDNAMES");
    return std::any_of(commands.begin(), commands.end(),
                       [&](const wchar_t* name) { return running.find(name) != ZrString::npos; });
}

// Copies that the program makes for itself, of which the user knows nothing.
bool isOwnCopy(const ZrString& path)
{
    const ZrString lower = ZrString(path).makeLower();
    // Without the check for empty, an unset folder would match the start of any path.
    const auto liesIn = [&](const ZrString& folder) { return !folder.empty() && path.find(folder) == 0; };
    return lower.ends_with(L".sv$") || lower.ends_with(L".tmp") ||
           liesIn(FileSystem::temp_directory_path()) || liesIn(cGetTempFilesPrefixStr()) ||
           runsOneOf({L"PLOT", L"PUBLISH", L"EXPORT", L"SHARE"});
}

// Drawings begin with the name of their format; files for exchange begin otherwise.
EventMetadata formatOf(const ZrString& path)
{
    char tag[6];
    std::ifstream file(zr::toUtf8(path), std::ios::binary);
    // A file that begins with AB1234 gives that as its version. One that is missing, shorter than
    // six bytes or begins with blanks, as a DXF file may, gives no entry, and isDrawing then says
    // no.
    if (!file.read(tag, sizeof tag) ||
        !std::all_of(tag, tag + sizeof tag, [](unsigned char character) { return std::isalnum(character); }))
        return {};
    return {{L"DwgVersion", zr::fromUtf8(std::string_view(tag, sizeof tag))}};
}

DrawingFormatName nameOfFormat = nullptr; // a module's

EventSide sideOf(const ZrDbDatabase& drawing, const ZrString& path)
{
    // formatOf reads the file itself, so after a save this tells what was really written; a name
    // from a module replaces it.
    EventSide side{drawing.getVersionGuid(), path, formatOf(path)};
    if (const ZrString name = nameOfFormat ? nameOfFormat(drawing, path) : ZrString(); !name.empty())
        side.metadata[L"DwgVersion"] = name;
    return side;
}

bool isNamed(const ZrApDocument* document)
{
    return document && document->isNamedDrawing();
}

EventSide sourceOf(const ZrDbDatabase& drawing)
{
    const ZrApDocument* const document = zrDocManagerPtr()->document(&drawing);
    EventSide source = sideOf(drawing, fileOf(drawing));
    // DBMOD speaks of the current drawing, so for another one it would be wrong.
    if (document && document == zrDocManagerPtr()->curDocument())
        source.metadata[L"dbmod"] = getSysVarInt(L"DBMOD");
    return source;
}

// Files for exchange hold no version.
bool isDrawing(const EventSide& side)
{
    return side.metadata.contains(L"DwgVersion");
}

// What a drawing shows out of other files, in the order in which it is told.
struct AttachedFiles {
    ReferenceState references;
    DictionaryState pages[3]{DictionaryState(ZrDbPdfDefinition::desc()),
                             DictionaryState(ZrDbDgnDefinition::desc()),
                             DictionaryState(ZrDbDwfDefinition::desc())};
    DictionaryState images{ZrDbRasterImageDef::desc()};
    TraceStateCaptureUtility traces; // a module tells how they are

    // Sets the baseline: the differences that update returns are dropped, and the next update
    // counts from here. Traces aren't touched.
    void look(ZrDbDatabase& drawing)
    {
        references.update(drawing);
        for (DictionaryState& each : pages)
            each.update(drawing);
        images.update(drawing);
    }
};

void logChanges(const std::vector<TraceStateCaptureUtility::TraceDiff>& changes, const EventSide& saved)
{
    // change.op picks the entry, so the order must follow the values of that enum.
    constexpr const wchar_t* operations[] = {L"TRACECREATED", L"TRACEDELETED", L"TRACERENAMED",
                                             L"TRACEEDITED"};
    for (const auto& change : changes) {
        const EventSide target{saved.versionId, saved.path, {}};
        EventSide source = target;
        source.metadata = {{L"Name", ZrString(change.name.c_str())},
                           {L"Layout", ZrString(change.layout.c_str())}};
        if (!change.oldName.empty())
            source.metadata[L"OldName"] = ZrString(change.oldName.c_str());
        if (!change.markupPath.empty())
            source.metadata[L"MarkupPath"] = FileSystem::getRealPath(change.markupPath.c_str());
        ZrTolvanMgr::instance()->logEvent(operations[change.op], source, target, change.time);
    }
}

void logChanges(const std::vector<DictionaryState::Diff>& changes, const EventSide& saved, bool areImages)
{
    for (const DictionaryState::Diff& change : changes) {
        EventSide source{saved.versionId, saved.path, {}};
        const EventSide target = source;
        source.metadata = {{L"XrefPath", FileSystem::getRealPath(change.activeFileName)},
                           {L"SavedPath", change.sourceFileName}};
        if (!change.itemName.empty())
            source.metadata[L"ItemName"] = change.itemName;
        // How the path was written is told for a new attachment alone; it is judged by the saved
        // path, since the real one is already resolved.
        if (change.op == DictionaryState::OpType::Attach) {
            source.metadata[L"PathType"] = ZrString(
                DictionaryState::PathTypeToString(DictionaryState::GetPathType(change.sourceFileName)));
            if (areImages)
                source.metadata[L"XrefType"] = ZrString(L"ATTACH");
        }
        ZrTolvanMgr::instance()->logEvent(DictionaryState::OpTypeToString(change.op), source, target);
    }
}

// Told twice: of the drawing, and of the one that it shows.
void logChanges(const std::vector<ReferenceState::Diff>& changes, const EventSide& saved)
{
    using enum ReferenceState::Change;
    for (const ReferenceState::Diff& change : changes) {
        const ZrString path = FileSystem::getRealPath(change.path);
        EventMetadata ofHost = formatOf(path), ofReference;
        ofHost[L"XrefVersionId"] = change.versionId;
        ofHost[L"XrefPath"] = path;
        ofReference[L"HostDwgPath"] = FileSystem::getRealPath(saved.path);
        ofReference[L"HostDwgVersionId"] = saved.versionId;
        // A bound reference has become part of the drawing, so it has a kind of binding but no
        // saved path.
        if (change.change == Bound)
            ofHost[L"BindType"] = ofReference[L"BindType"] =
                ZrString(getSysVarInt(L"BINDTYPE") ? L"Insert" : L"Bind");
        else
            ofHost[L"SavedPath"] = change.savedPath;
        if (change.change == Attached) {
            const auto kind = DictionaryState::GetPathType(change.savedPath);
            ofHost[L"PathType"] = ofReference[L"PathType"] =
                ZrString(DictionaryState::PathTypeToString(kind));
            ofHost[L"XrefType"] = ofReference[L"XrefType"] =
                ZrString(change.isOverlay ? L"Overlay" : L"Attach");
        }
        // The number of the change picks the row: 0 must be detached, 1 bound and 2 attached. A
        // bound one logs BIND for the drawing and BOUNDTO for the reference.
        constexpr const wchar_t* operations[][2] = {
            {L"DETACH", L"DETACHFROM"}, {L"BIND", L"BOUNDTO"}, {L"ATTACH", L"REFERENCEDBY"}};
        const auto& [host, reference] = operations[static_cast<std::size_t>(change.change)];
        ZrTolvanMgr& log = *ZrTolvanMgr::instance();
        log.logEvent(host, {saved.versionId, saved.path, ofHost}, {saved.versionId, saved.path, {}});
        log.logEvent(reference, {change.versionId, path, ofReference}, {change.versionId, path, {}});
    }
}

void logWritten(const wchar_t* operation, const EventSide& source, const ZrDbDatabase& drawing,
                const ZrString& path)
{
    const EventSide written = sideOf(drawing, path);
    ZrTolvanMgr::instance()->logEvent(operation, source, written);
    if (isDrawing(written))
        ZrTolvanMgr::instance()->noteSaved(drawing.getFingerprintGuid(), written);
}

// A save replaces the version and often the file, so what was there is noted when it begins.
class DrawingFollower final : public ZrEditorReactor
{
public:
    void endDwgOpen(const wchar_t* path, ZrDbDatabase* drawing) override
    {
        // Done before the checks below, since a save may be logged later even if this opening
        // isn't.
        if (drawing)
            m_files[drawing].look(*drawing);
        const ZrApDocument* const document = zrDocManagerPtr()->document(drawing);
        ZrTolvanMgr& log = *ZrTolvanMgr::instance();
        if (!isNamed(document) || !log.isEnabled())
            return;
        EventSide opened = sideOf(*drawing, path);
        // Noted even when openings aren't logged: the setting below governs the OPEN event alone.
        if (isDrawing(opened))
            log.noteOpened(drawing->getFingerprintGuid(), opened);
        if (!getSysVarInt(L"TRAILWISEVIEWEDLOGGING") || runsOneOf({L"RECOVER"}))
            return;
        const EventSide target{opened.versionId, path, {}};
        opened.metadata[L"ReadOnly"] = document->isReadOnly();
        log.logEvent(L"OPEN", opened, target);
    }

    void beginSave(ZrDbDatabase* drawing, const wchar_t* path) override
    {
        // What an earlier save left must go first; if this one is skipped, saveComplete would take
        // the old note for its own.
        m_before.erase(drawing);
        if (!drawing || !path || !ZrTolvanMgr::instance()->isEnabled() || isOwnCopy(path))
            return;
        m_before[drawing] = saveOf(*drawing, path);
    }

    void saveComplete(ZrDbDatabase* drawing, const wchar_t* path) override
    {
        // Taken out and used once. There is none if beginSave passed over this save, and then the
        // baseline stays too, so the changes are told by the next logged save.
        const auto save = m_before.extract(drawing);
        if (!save)
            return;
        logWritten(save.mapped().operation, save.mapped().source, *drawing, path);
        const EventSide saved = sideOf(*drawing, path);
        AttachedFiles& files = m_files[drawing];
        // Traces need two steps, diff and then reset, to start afresh; for the others update
        // compares and moves the baseline on in one.
        logChanges(files.traces.diff(), saved);
        files.traces.reset();
        logChanges(files.references.update(*drawing), saved);
        for (DictionaryState& each : files.pages)
            logChanges(each.update(*drawing), saved, false);
        logChanges(files.images.update(*drawing), saved, true);
    }

    // The baseline stays, so the next completed save still tells of the changes.
    void abortSave(ZrDbDatabase* drawing) override { m_before.erase(drawing); }
    void databaseToBeDestroyed(ZrDbDatabase* drawing) override
    {
        // The keys are bare addresses: a new drawing at the same one would inherit the old state.
        m_before.erase(drawing);
        m_files.erase(drawing);
    }

    void noteAsOpened(ZrDbDatabase& drawing) { m_files[&drawing].look(drawing); }
    // Makes an entry if there is none. The reference holds while others come and go, until the
    // database is destroyed.
    TraceStateCaptureUtility& tracesOf(const ZrDbDatabase* drawing) { return m_files[drawing].traces; }

private:
    struct Save {
        const wchar_t* operation;
        EventSide source;
    };

    static Save saveOf(const ZrDbDatabase& drawing, const ZrString& path)
    {
        EventSide source = sourceOf(drawing);
        const ZrApDocument* const document = zrDocManagerPtr()->document(&drawing);
        // A new drawing still bears the file and version of its template, or no path at all; its
        // first save is a NEW whatever the target.
        if (source.path.empty() || (document && !document->isNamedDrawing())) {
            source.versionId.clear(); // that of its template
            return {L"NEW", source};
        }
        // Saving a.dwg through a link to it is a SAVE if both resolve to one path; another path
        // makes it SAVEAS.
        const bool isSameFile = FileSystem::getRealPath(source.path) == FileSystem::getRealPath(path);
        return {isSameFile ? L"SAVE" : L"SAVEAS", source};
    }

    std::map<const ZrDbDatabase*, Save> m_before;
    std::map<const ZrDbDatabase*, AttachedFiles> m_files; // as the last save or opening had them
};

DrawingFollower& follower()
{
    static DrawingFollower one;
    return one;
}
} // namespace

ZrString fileOf(const ZrDbDatabase& drawing)
{
    const ZrApDocument* const document = zrDocManagerPtr()->document(&drawing);
    return isNamed(document) ? ZrString(document->fileName()) : drawing.getFilename();
}

void followDrawings()
{
    if (ZrEditorImp* const editor = ZrEditorImp::zrEditorObj())
        editor->addReactor(&follower());
}

void stopFollowingDrawings()
{
    if (ZrEditorImp* const editor = ZrEditorImp::zrEditorObj())
        editor->removeReactor(&follower());
}

DrawingFormatName zredSetZrTrailmarkSaveFileFormatString(DrawingFormatName name)
{
    // The caller gets the former function, so a module that leaves can put it back.
    return std::exchange(nameOfFormat, name);
}

void noteAsOpened(ZrDbDatabase& drawing)
{
    follower().noteAsOpened(drawing);
}

TraceStateCaptureUtility& tracesOf(const ZrDbDatabase& drawing)
{
    return follower().tracesOf(&drawing);
}

void logWrittenBlock(const ZrDbDatabase& block, const ZrString& path)
{
    const ZrTolvanMgr* const log = ZrTolvanMgr::instance();
    const ZrApDocument* const from = zrDocManagerPtr()->curDocument();
    // The source is the drawing the block was taken from, the written side the block's own file.
    // An unnamed drawing logs nothing.
    if (log && log->isEnabled() && isNamed(from))
        logWritten(L"WBLOCK", sourceOf(*from->database()), block, path);
}
