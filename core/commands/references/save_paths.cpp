#include "references/save_paths.h"

#include <algorithm>
#include <memory>

#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/ZrApAppImp.h"
#include "database/editor_hooks.h"
#include "database/exchange/others/foreign_objects.h"
#include "database/external_references.h"
#include "database/symbol_tables.h"
#include "database/xref/references.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImageDefinition.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbXrefGraph.h"
#include "database/ZrRxEvent.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "documents/ZrApDocument.h"
#include "pal/FileSystem.h"
#include "pal/View.h"
#include "requests/prompts.h"
#include "runtime/file_names.h"
#include "runtime/registry.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "ui/QnHostTaskDialog.h"

namespace
{

bool isAutomaticSave(const wchar_t* name)
{
    return CZrUiPathname(name).VerifyExtension(L"sv$");
}

// The path as it is stored, and where the file lies. Of a drawing that isn't loaded nobody knows that.
struct Reference {
    ZrString path, file;
};

Reference referenceOf(ZrDbObjectId id)
{
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id); block)
        return {block->pathName(),
                block->xrefDatabase() ? zrdbOriginalXrefFullPathFor(block->xrefDatabase()) : ZrString()};
    const ZrDbObjectPointer<ZrDbImageDefinition> picture(id);
    return picture ? Reference{picture->getSourceFileName(), picture->getActiveFileName()} : Reference{};
}

// Paths go with the place of the drawing's file. That is no change of the drawing, and no U takes it back.
Zorv::ErrorStatus storePath(ZrDbObjectId id, const ZrString& path)
{
    const ZrDbImpDatabase::Quiet quiet(id.database()->imp());
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id, ZrDb::kForWrite); block)
        return block->setPathName(path);
    const ZrString file = referenceOf(id).file;
    const ZrDbObjectPointer<ZrDbImageDefinition> picture(id, ZrDb::kForWrite);
    return picture ? picture->setUnderlayItem(path, file, picture->getItemName()) : picture.openStatus();
}

// Paths of inner references start at the drawings that show them, wherever this one lies.
ZrDbObjectIdArray referencesOf(const ZrDbDatabase& drawing)
{
    ZrDbObjectIdArray ids = zr::imageDefinitions(drawing, ZrDbImageDefinition::desc());
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(drawing.tableId(SymbolKind::Block));
    for (ZrDbSymbolTableIterator each(blocks, true); !each.done(); each.step())
        if (const ZrDbObjectPointer<ZrDbBlockTableRecord> block(each.getRecordId());
            block && block->isFromExternalReference() && !block->isNestedReference())
            ids.append(block->objectId());
    return ids;
}

// A drawing out of an exchange file has no file of its own yet.
ZrString fileOf(const ZrDbDatabase& drawing, const ZrApDocument* document)
{
    const ZrString& own = drawing.getFilename();
    return own.empty() && document ? ZrString(document->fileName()) : own;
}

// Paths change before the file is written. When that fails, the drawing stays in its old folder.
class PathReactor : public ZrRxEventReactor
{
public:
    PathReactor()
    {
        if (auto* const events = zr::registered<ZrRxEvent>(L"ZrRxEvent"))
            events->addReactor(this);
    }
    ~PathReactor() override
    {
        if (auto* const events = zr::registered<ZrRxEvent>(L"ZrRxEvent"))
            events->removeReactor(this);
    }

    void abortSave(ZrDbDatabase* drawing) override
    {
        for (const auto& [id, path] : m_former)
            if (id.database() == drawing)
                storePath(id, path);
        zr::giveBack(m_formerFonts, *drawing);
        forgetFormer(drawing);
    }
    void saveComplete(ZrDbDatabase* drawing, const wchar_t*) override { forgetFormer(drawing); }

protected:
    void store(ZrDbObjectId id, const ZrString& path)
    {
        const ZrString before = referenceOf(id).path;
        if (!path.empty() && !path.equalsNoCase(before) && storePath(id, path) == Zorv::eOk)
            m_former.emplace_back(id, before);
    }
    void nameFontsInFull(ZrDbDatabase& drawing, const ZrString& folder)
    {
        const ZrDbImpDatabase::Quiet quiet(drawing.imp());
        for (auto& each : zr::nameFontsInFull(drawing, folder))
            m_formerFonts.push_back(std::move(each));
    }

private:
    void forgetFormer(const ZrDbDatabase* drawing)
    {
        const auto isOfDrawing = [=](const auto& each) { return each.first.database() == drawing; };
        std::erase_if(m_former, isOfDrawing);
        std::erase_if(m_formerFonts, isOfDrawing);
    }

    std::vector<std::pair<ZrDbObjectId, ZrString>> m_former;
    zr::FormerFonts m_formerFonts;
};

// As long as the drawing goes to the folder of the file that it is saved to.
std::unique_ptr<PathReactor> followsDrawing;

bool isCopy(const ZrDbDatabase& drawing, const wchar_t* name)
{
    const ZrApDocument* const document = zrDocManagerPtr()->document(&drawing);
    return document && !followsDrawing && zr::folderOf(name) != zr::folderOf(fileOf(drawing, document));
}

class ResolvesMarked : public PathReactor
{
public:
    void beginSave(ZrDbDatabase* drawing, const wchar_t* name) override
    {
        const CZrUiPathname file(name);
        if (!(file.VerifyExtension(L"dwg") || file.VerifyExtension(L"dwt")) || isCopy(*drawing, name))
            return;
        for (const ZrDbObjectId id : ZrDbObjectIdArray(zredGetDelayResolveXRefRelativePaths()))
            if (id.database() == drawing)
                store(id, zrdbConstructRelativePath(referenceOf(id).file, zr::folderOf(name)));
    }
    // An automatic save gives the drawing no folder, nor does one that fails.
    void saveComplete(ZrDbDatabase* drawing, const wchar_t* name) override
    {
        PathReactor::saveComplete(drawing, name);
        if (!isAutomaticSave(name) && !isCopy(*drawing, name))
            forget(drawing);
    }
    void databaseToBeDestroyed(ZrDbDatabase* drawing) override { forget(drawing); }

private:
    static void forget(const ZrDbDatabase* drawing)
    {
        for (const ZrDbObjectId id : ZrDbObjectIdArray(zredGetDelayResolveXRefRelativePaths()))
            if (id.database() == drawing)
                zredUnmarkForDelayXRefRelativePathResolve(id);
    }
};

// Seen from another folder. Where the file isn't found now, it may lie on a disk that comes back.
ZrString pathFrom(const ZrString& now, const ZrString& before, const Reference& reference)
{
    if (reference.file.empty())
        return zr::pathFrom(now, before, reference.path);
    const ZrString path = zrdbConstructRelativePath(reference.file, now);
    return path.empty() ? reference.file : path;
}

// Partners write names alone of what lies beside their drawing.
bool countsFrom(const ZrString& folder, const ZrString& path)
{
    return zr::startsAtDrawing(path) || !zr::fileIn(folder, path).empty();
}

// A name without a folder leads to what lies beside the drawing, wherever the shown file was found.
bool wouldBeAnother(const ZrString& folder, const Reference& reference)
{
    const ZrString there = zr::fileIn(folder, reference.path);
    return !there.empty() && !reference.file.empty() &&
           !Quenlark::Zorvexa::PAL::FileSystem::equivalent(there, reference.file);
}

// Paths of others that lead nowhere here are right at their place, wherever a copy lies here.
bool leadsOnlyOthers(const ZrDbDatabase& drawing, const Reference& reference, const ZrString& folder)
{
    return reference.file.empty() && zr::namesOfSender(*drawing.imp()) &&
           zrdbFindXrefFile(reference.path, folder, curDwg).empty();
}

bool isUpdateWanted()
{
    if (ZrRxVariablesDictionary::getBool(L"*UPDATEXREFPATHFORSAVE", false))
        return true;
    if (!isModalUiAllowed() || activity().scriptAnswers)
        return true;            // nobody to ask, and the next opening would miss them
    constexpr int leave = 1002; // the only answer that loses them
    QnHostTaskDialog dialog;
    return !dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"Zorv.UpdateXRefRelativePathOnSave",
                                nullptr, 0) ||
           dialog.showDialog({}) != leave;
}

class FollowsDrawing : public PathReactor
{
public:
    void beginSave(ZrDbDatabase* drawing, const wchar_t* name) override
    {
        const ZrApDocument* const document = zrDocManagerPtr()->document(drawing);
        if (!document)
            return;
        const ZrString file = fileOf(*drawing, document), from = zr::folderOf(file), to = zr::folderOf(name);
        if (isAutomaticSave(name) || isAutomaticSave(file) || (from == to && document->isNamedDrawing()))
            return;
        if (from != to)
            nameFontsInFull(*drawing, from); // also from beside a template
        const auto startsElsewhere = [&](const Reference& each) {
            return from != to && countsFrom(from, each.path) && !leadsOnlyOthers(*drawing, each, from);
        };
        ZrDbObjectIdArray relative;
        for (const ZrDbObjectId id : referencesOf(*drawing)) // those that were marked start there by now
            if (const Reference each = referenceOf(id); !zredIsMarkedForDelayXRefRelativePathResolve(id) &&
                                                        (wouldBeAnother(to, each) || startsElsewhere(each)))
                relative.append(id);
        if (relative.isEmpty() || (document->isNamedDrawing() && !isUpdateWanted()))
            return;
        for (const ZrDbObjectId id : relative)
            store(id, pathFrom(to, from, referenceOf(id)));
    }
};

// Where a reference of the current drawing lies that was attached before there was a folder. Its copies have
// the same path, but neither its mark nor its file.
ZrString fileOfMarked(const ZrString& path)
{
    for (const ZrDbObjectId id : zredGetDelayResolveXRefRelativePaths())
        if (id.database() == curDwg)
            if (const auto [theirs, file] = referenceOf(id); theirs == path)
                return file;
    return {};
}

// Copies have the path alone.
Reference asShownHere(Reference reference)
{
    if (reference.file.empty())
        for (const ZrDbObjectId id : referencesOf(*curDwg))
            if (const auto [path, file] = referenceOf(id); path == reference.path)
                reference.file = file;
    return reference;
}

std::unique_ptr<ResolvesMarked> resolvesMarked;

} // namespace

ZrDbObjectIdArray& zredGetDelayResolveXRefRelativePaths()
{
    static ZrDbObjectIdArray marked;
    return marked;
}

void zredMarkForDelayXRefRelativePathResolve(const ZrDbObjectId& block)
{
    if (!block.isNull() && !zredIsMarkedForDelayXRefRelativePathResolve(block))
        zredGetDelayResolveXRefRelativePaths().append(block);
}

void zredUnmarkForDelayXRefRelativePathResolve(const ZrDbObjectId& block)
{
    zredGetDelayResolveXRefRelativePaths().removeFirst(block);
}

bool zredIsMarkedForDelayXRefRelativePathResolve(const ZrDbObjectId& block)
{
    return zredGetDelayResolveXRefRelativePaths().contains(block);
}

void registerXRefDelayedPathResolveReactor()
{
    if (!resolvesMarked)
        resolvesMarked = std::make_unique<ResolvesMarked>();
    zrdbEditorHooks().referenceMoved = [](ZrDbObjectId id) { zredMarkForDelayXRefRelativePathResolve(id); };
}
void unregisterXRefDelayedPathResolveReactor()
{
    resolvesMarked.reset();
    zrdbEditorHooks().referenceMoved = nullptr;
}

void registerUpdateXRefRelativePathReactor()
{
    if (!followsDrawing)
        followsDrawing = std::make_unique<FollowsDrawing>();
}
void unregisterUpdateXRefRelativePathReactor()
{
    followsDrawing.reset();
}

bool showsFile(const ZrDbDatabase& written, const ZrString& file)
{
    const auto isFile = [&](const ZrDbXrefGraphNode* each) {
        const auto [path, loaded] = referenceOf(each->btrId);
        const ZrString theirs =
            loaded.empty() ? zrdbFindXrefFile(path, zr::folderOf(curDwg->getFilename()), curDwg) : loaded;
        return !theirs.empty() && Quenlark::Zorvexa::PAL::FileSystem::equivalent(theirs, file);
    };
    ZrDbXrefGraph known;
    getXrefGraphForDb(curDwg, known);
    ZrDbXrefNodes shown;
    const ZrDbObjectPointer<ZrDbBlockTable> blocks(written.tableId(SymbolKind::Block));
    for (std::size_t i = 1; blocks && i < known.numNodes(); ++i)
        if (blocks->has(known.xrefNode(i)->name))
            shown.push_back(known.xrefNode(i));
    known.getOutgoing(shown);
    return std::ranges::any_of(shown, isFile);
}

PathsOfCopy::PathsOfCopy(ZrDbDatabase& written, const wchar_t* file) : m_written(written)
{
    const ZrString from = zr::folderOf(fileOf(*curDwg, zrDocManagerPtr()->document(curDwg)));
    const ZrString to = zr::folderOf(file);
    const ZrDbImpDatabase::Quiet quiet(written.imp()); // that is no change of the drawing
    if (from != to)
        m_formerFonts = zr::nameFontsInFull(written, from);
    for (const ZrDbObjectId id : referencesOf(written)) {
        const auto [before, loaded] = asShownHere(referenceOf(id));
        const ZrString attached = fileOfMarked(before);
        const bool wasRelative = !attached.empty() || zredIsMarkedForDelayXRefRelativePathResolve(id);
        if (!wasRelative && !wouldBeAnother(to, {before, loaded}) &&
            (from == to || !countsFrom(from, before) || leadsOnlyOthers(*curDwg, {before, loaded}, from)))
            continue;
        const ZrString shown = !attached.empty() ? attached
                               : wasRelative     ? before
                               : !loaded.empty() ? loaded
                                                 : zrdbFindXrefFile(before, from, curDwg);
        const ZrString path = pathFrom(to, from, {before, shown});
        if (!path.empty() && storePath(id, path) == Zorv::eOk)
            m_former.emplace_back(id, before);
    }
}

PathsOfCopy::~PathsOfCopy()
{
    const ZrDbImpDatabase::Quiet quiet(m_written.imp());
    for (const auto& [id, path] : m_former)
        storePath(id, path);
    zr::giveBack(m_formerFonts, m_written);
}
