// -WBLOCK: objects, a block, a layout, or the whole drawing into a new file.
#include "blocks/write_block.h"

#include <algorithm>
#include <functional>

#include "application/alerts.h"
#include "application/CLastDirUsed.h"
#include "application/current_drawing.h"
#include "application/host_hooks.h"
#include "application/say.h"
#include "blocks/block_dialogs.h"
#include "blocks/block_preview.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "blocks/private/block_choice.h"
#include "blocks/private/BlockSource.h"
#include "database/blocks/block_contents.h"
#include "database/classic_print.h"
#include "database/clone/arrivals.h"
#include "database/clone/cloner.h"
#include "database/coordinates.h"
#include "database/drawing_files.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbField.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbViewportTableRecord.h"
#include "database/ZrDwgFileHandle.h"
#include "documents/DocumentActivity.h"
#include "documents/drawing_input.h"
#include "documents/field_updates.h"
#include "documents/input_file.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "drawing/new_curves.h"
#include "files/exchange_files.h"
#include "files/save_formats.h"
#include "files/save_path.h"
#include "files/thumbnail.h"
#include "files/write_drawing.h"
#include "geometry/matrices.h"
#include "hostui/file_requests.h"
#include "hostui/message_names.h"
#include "layouts/layout_command.h"
#include "pal/FileSystem.h"
#include "properties/property_values.h"
#include "properties/purging.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "references/save_paths.h"
#include "reporting/drawing_events.h"
#include "selection/pick_first.h"
#include "selection/selection_update.h"
#include "throat/Command.h"
#include "throat/command_state.h"
#include "throat/LongChange.h"
#include "variables/system_variables.h"
#include "viewports/tiles.h"

// Puts the extents of model space into the header and lets the active tile show them. An empty
// model space changes nothing, and without an active tile only the header is set.
void lookAtContents(ZrDbDatabase& drawing)
{
    constexpr double roomAround = 1.1, usualAspect = 1.5;
    const ZrDbExtents extents = zr::extentsOfBlock(drawing.modelSpaceId());
    if (!extents.isValid())
        return;
    {
        const ZrDbImpDatabase::Quiet quiet(drawing.imp());
        drawing.imp()->header().setExtmin(extents.minPoint());
        drawing.imp()->header().setExtmax(extents.maxPoint());
    }
    const ZrDbObjectPointer<ZrDbViewportTable> tiles(drawing.tableId(SymbolKind::Viewport));
    ZrDbObjectId shown;
    if (!tiles || tiles->getAt(activeTiles, shown) != Zorv::eOk)
        return;
    const ZrGeVector3d size = extents.maxPoint() - extents.minPoint();
    // Contents 30 wide and 10 high need a height of 20 at this aspect, so the view becomes 22 high
    // and 33 wide.
    const double height = roomAround * std::max(size.y, size.x / usualAspect);
    const ZrGePoint3d centre = extents.minPoint() + size / 2;
    const ZrDbObjectPointer<ZrDbViewportTableRecord> view(shown, ZrDb::kForWrite);
    // The height is 0 for a single point or a line along Z. Written this way round, the test also
    // refuses a height that isn't a number.
    if (!view || !(height > 0))
        return;
    // The centre counts from the target. With that at the origin, the x and y of the contents can
    // be used as they are while the view looks straight down.
    view->setTarget({});
    view->setCenterPoint({centre.x, centre.y});
    view->setHeight(height);
    view->setWidth(height * usualAspect);
}

namespace
{
using Drawing = std::unique_ptr<ZrDbDatabase>;

int usualVersion()
{
    // The version of this program stands in if the call sets none. The exchange flag is dropped,
    // since writeTo goes by the ending of the file.
    int version = zrdbCurrentDwgVersion;
    bool isExchange = false;
    zredGetDefaultDwgVersion(version, isExchange);
    return version;
}

// An old file stays until the new one is whole.
Zorv::ErrorStatus writeTo(ZrDbDatabase& drawing, const CZrUiPathname& path,
                          const ZrDwgFileHandle* own = nullptr)
{
    const ZrString target = path.GetFullPath();
    // Held until the function returns, so over all of the writing. If it can't be had, nothing is
    // written.
    const KeepDrawingLock lock(target, own);
    if (lock.status() != Zorv::eOk)
        return lock.status();
    // Any ending other than dxf gets the format of a drawing.
    return path.VerifyExtension(L"dxf") ? SaveCpp::writeExchangeFile(drawing, target, exchangeOptions())
                                        : SaveCpp::writeDrawingFile(drawing, target, usualVersion());
}

// A part gets a view that fits what is in it. The whole drawing keeps the one that keepView stored
// before the copy.
enum class Views { OfContents, AsTheyAre };

// Null, and the user has been told why, unless all was copied.
Drawing whole(Drawing made, Zorv::ErrorStatus status, Views views = Views::OfContents)
{
    // Success has to come with a drawing, since it is used without a test. After a failure,
    // whatever was made goes with the pointer.
    if (status == Zorv::eOk) {
        if (views == Views::OfContents)
            lookAtContents(*made);
        return made;
    }
    // Who has stopped the command needs no message.
    if (!zr::isStopped())
        tellFailure(L"\n" + ZrString(zorvErrorStatusText(status)) + L"\n");
    return nullptr;
}

// Of what went into it, for those who choose among files.
Drawing withPicture(Drawing made, const std::function<Imvel::Image(int size)>& picture)
{
    constexpr int most = 512;
    // A null drawing passes through, so this can be put round whole() without a test between them.
    // The picture is drawn only if THUMBSAVE is on.
    if (made && getSysVarInt(L"THUMBSAVE"))
        if (const Imvel::Image seen = picture(getPreviewSize(most)); !seen.isEmpty())
            made->setThumbnail(zr::encodePng(seen));
    return made;
}

// The block belongs to the drawing that is open, not to the one made: takeAll gives the model
// space of curDwg.
Drawing withPictureOf(ZrDbObjectId block, Drawing made)
{
    return withPicture(std::move(made), [=](int size) { return pictureOfBlock(block, size, size); });
}

// Whoever opens the part draws in its plane, and not where the user has worked in the whole drawing.
void useWorldUcs(ZrDbDatabase& part)
{
    const ZrDbImpDatabase::Quiet quiet(part.imp());
    ZrDbHeader& header = part.imp()->header();
    // The axes set below are no longer those of the UCS that had this name.
    header.setUcsname({});
    header.setUcsorg({});
    header.setUcsxdir({1, 0, 0});
    header.setUcsydir({0, 1, 0});
}

// The base point is given in the user's coordinates and goes to wblock in world ones. Null if the
// questions were cancelled or the copy failed; whole() has then told about the copy.
Drawing takeObjects(BlockSource& source)
{
    if (!source.ask())
        return nullptr;
    const LongChange all; // fields and links of the originals may follow
    ZrDbDatabase* made = nullptr;
    const auto status = curDwg->wblock(made, source.objects(), inWorld(source.base()));
    // The new drawing gets its owner here whatever the status is. The picture is drawn from the
    // originals before this returns, so the reference to source holds.
    return withPicture(whole(Drawing(made), status),
                       [&](int size) { return pictureOfObjects(source.objects(), size, size); });
}

// In place of those that the new drawing has.
Zorv::ErrorStatus takeSheets(const std::vector<ZrString>& names, ZrDbDatabase& to)
{
    ZrDbLayoutManager& layouts = *zrdbLayoutManager();
    std::vector<ZrString> before = sheetsOf(to);
    // Sheets already there step aside, so that the copies can have their names: "Layout1" becomes
    // "Layout1 -". If one can't be renamed, the list keeps its old name, under which it is deleted
    // below.
    for (ZrString& each : before) {
        const ZrString aside = each + L" -";
        if (layouts.renameLayout(each, aside, &to) == Zorv::eOk)
            each = aside;
    }
    // Names without a sheet in the current drawing are passed over without an error.
    for (const ZrString& name : names)
        if (ZrDbLayout* const layout = layouts.findLayoutNamed(name, curDwg)) {
            const auto status = layouts.cloneLayout(layout, name, -1, &to);
            // Closed before the status is looked at, else a failed copy would leave the layout
            // open.
            layout->close();
            if (status != Zorv::eOk)
                return status;
        }
    // Only now, when the copies are there: a drawing can't be left without any sheet.
    for (const ZrString& each : before)
        if (const auto status = layouts.deleteLayout(each, &to); status != Zorv::eOk)
            return status;
    return Zorv::eOk;
}

// But for what nothing uses any more.
Drawing takeAll()
{
    ZrDbDatabase* made = nullptr;
    // Before the copy, so that it takes the present view along.
    SaveCpp::keepView(*curDwg);
    auto status = curDwg->wblock(made);
    if (status == Zorv::eOk)
        status = purgeDatabase(made);
    return withPictureOf(curDwg->modelSpaceId(), whole(Drawing(made), status, Views::AsTheyAre));
}

// Gives what takeLayout copies first to bring the styles along. Viewports are left out. Without a
// sheet of that name the list is empty.
ZrDbObjectIdArray drawnOnSheet(const ZrString& name)
{
    ZrDbObjectIdArray objects;
    ZrDbLayout* const layout = zrdbLayoutManager()->findLayoutNamed(name, curDwg);
    if (!layout)
        return objects;
    for (const ZrDbObjectId id : zr::entitiesOf(layout->getBlockTableRecordId()))
        if (!id.objectClass()->isDerivedFrom(ZrDbViewport::desc()))
            objects.append(id);
    layout->close();
    return objects;
}

// The sheet alone, with what its objects need. They bring the styles that they have here: a new drawing's own
// would stay, and texts in tables would get the size of these.
Drawing takeLayout(const ZrString& name)
{
    ZrDbDatabase* made = nullptr;
    SaveCpp::keepView(*curDwg); // else it seems never to have been shown, and gets a first viewport
    auto status = curDwg->wblock(made, drawnOnSheet(name), ZrGePoint3d());
    // The objects came into model space only for the sake of their styles, which stay when they
    // are erased. The sheet is copied with its own contents afterwards.
    if (status == Zorv::eOk)
        status = eraseContents(*ZrDbObjectPointer<ZrDbBlockTableRecord>(made->modelSpaceId()));
    if (status == Zorv::eOk)
        status = takeSheets({name}, *made);
    return whole(Drawing(made), status);
}

// A block without a unit (0) leaves the new drawing the one it has.
Zorv::ErrorStatus countAsBlock(ZrDbDatabase& made, const ZrDbBlockTableRecord& block)
{
    const int unit = block.blockInsertUnits();
    return unit ? made.setInsunits(unit) : Zorv::eOk;
}

// Null for an unknown name as well as for a failed copy; in both cases askContents asks again.
// Each step runs only if the one before succeeded, and whole() tells the first failure.
Drawing takeBlock(const ZrString& name)
{
    ZrDbObjectId block;
    ZrDbDatabase* made = nullptr;
    if (ZrDbSymbolUtilities::getBlockId(block, name, curDwg) != Zorv::eOk) {
        refuseAnswer(Message::NoSuchBlock, name);
        return nullptr;
    }
    auto status = curDwg->wblock(made, block);
    if (status == Zorv::eOk)
        useWorldUcs(*made);
    if (status == Zorv::eOk)
        status = countAsBlock(*made, *ZrDbObjectPointer<ZrDbBlockTableRecord>(block));
    if (status == Zorv::eOk)
        status = markFileOfBlock(*made, block);
    return withPictureOf(block, whole(Drawing(made), status));
}

// What was written matters after the copy, too: only for All does the open drawing's own file get
// replaced without the question about parts, and only Objects are treated by applyMode at the end.
enum class Contents { Objects, Block, Layout, All };

// Null: the user gave up, or selected nothing.
Drawing askContents(BlockSource& source, const ZrString& file, Contents& contents)
{
    ZrString name;
    for (;;) {
        // Objects that are already selected answer the question themselves; otherwise an empty
        // name means that they are to be selected.
        const bool isPicked = hasPickedFirst();
        if (!isPicked && askForName(Message::AskWhatToWrite, name).isCancelled())
            return nullptr;
        contents = isPicked || name.empty() ? Contents::Objects
                   : name == L"*"           ? Contents::All
                                            : Contents::Block;
        if (contents == Contents::Objects)
            return takeObjects(source);
        if (name == L"*")
            return takeAll();
        // "=" stands for the block that is called like the file: "Door" for "Door.dwg". Only this
        // branch goes round again; giving up the selection or failing to copy the whole drawing
        // ends the command.
        if (Drawing block =
                takeBlock(name == L"=" ? ZrDbSymbolUtilities::getSymbolNameFromPathName(file) : name))
            return block;
    }
}

bool askFile(const ZrString* layout, ZrString& file)
{
    // Remembered from one call to the next. Layouts start in the template folder instead and leave
    // this one alone.
    static CLastDirUsed folder;
    const ZrString start = layout ? GetTemplateDir() : ZrString(folder.GetDir());
    const int flags = FileRequest::ForSaving | FileRequest::DefaultIsFolder;
    if (askFileName(rcCoreMsg(Message::WriteBlockTitle), start, layout ? L"dwt;dwg;dxf" : L"dwg;dxf", flags,
                    rcCoreMsg(Message::AskFileToWrite), nullptr, file) != FileRequest::Given)
        return false;
    if (!layout)
        folder.SetDirOf(file);
    return true;
}

// The written file as a block of this drawing. Null: the user keeps another one of that name.
ZrDbObjectId blockOf(const CZrUiPathname& file)
{
    // In the form "NAME=FILE", which findBlock takes as an order to get the block from that file,
    // also where the drawing has one of that name.
    const ZrString path = file.GetFullPath();
    const ZrString name = ZrDbSymbolUtilities::getSymbolNameFromPathName(path);
    const std::optional<BlockChoice> choice = findBlock(name + L"=" + path, kInsertCommand);
    return choice ? choice->block : ZrDbObjectId();
}

// Puts the written file in place of the objects it was made from, through the module's service if
// there is one, else as an ordinary block. There must be at least one object, since the first is
// handed over.
bool replaceByFile(const BlockSource& source, const CZrUiPathname& file)
{
    const ZrDbOpensOwnFiles unasked(curDwg);
    BlockZCXService* const module = ZrBlockZcx::getBlockZCXService();
    return module ? module->insertFile(file.GetFullPath(), inWorld(source.base()), curDwg,
                                       source.objects()[0]) == Zorv::eOk
                  : source.replaceByDrawing(blockOf(file));
}
} // namespace

// Null: the file isn't that of the drawing that is open, or nobody may write it.
static ZrApDocImpDocument* ownerOf(const CZrUiPathname& path)
{
    namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;
    // The file has to exist and the drawing to have a name before the two are compared: a new
    // drawing that was never saved owns no file.
    ZrApDocImpDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocumentImp();
    const bool isOwn = document && !document->isReadOnly() && path.Exists() &&
                       !curDwg->getFilename().empty() &&
                       FileSystem::equivalent(path.GetFullPath(), curDwg->getFilename());
    return isOwn ? document : nullptr;
}

// The open drawing's own handle on its file, for the checks and the lock that would otherwise meet
// it as a stranger's. Null for any other target.
static const ZrDwgFileHandle* handleOf(ZrApDocImpDocument* owner)
{
    return owner ? inputFileOf(*owner) : nullptr;
}

// Whoever agreed to replace the file may not have seen that it is this one.
static bool mayLeaveOnlyPart(const CZrUiPathname& path)
{
    // Where nobody can answer, as in a script, the part is written without the question. Otherwise
    // anything but Yes stops it.
    return !activity().userAnswers() ||
           askYesNo({Message::AskLeaveOnlyPart, path.GetFilename()}, false).is(L"Yes");
}

// Parts may go back into the reference that they came from, but a sheet leaves nothing of it.
static bool wouldEmptyReference(const CZrUiPathname& path)
{
    const bool isShown = showsFile(*curDwg, path.GetFullPath());
    if (isShown)
        alert(wordsOf(Message::IsShownHere, path.GetFilename()));
    return isShown;
}

// Writes a finished drawing without questions, picture or log. A missing argument or a path that
// can't be parsed gives eBadArgument, and since no handle is passed, the open drawing's own file
// gets no special treatment.
Zorv::ErrorStatus zredWblockFile(const wchar_t* path, ZrDbDatabase* drawing)
{
    CZrUiPathname file;
    return path && drawing && file.Parse(path) == 0 ? writeTo(*drawing, file) : Zorv::eBadArgument;
}

// A null file name is asked for, and so are the contents if the layout name is null. All questions
// and checks come before the write, and whatever changes the open drawing's state or its objects
// comes after it.
void WblockCommand(const wchar_t* fileName, const wchar_t* layoutName)
{
    if (!curDwg)
        return;
    // Before anything is copied, so that the parts carry the new values.
    updateFields(curDwg, FieldContext::Save);
    const ZrString layout(layoutName ? layoutName : L"");
    BlockSource source(L"WBLOCKCREATEMODE");
    ZrString file(fileName ? fileName : L"");
    CZrUiPathname path;
    if ((!fileName && !askFile(layoutName ? &layout : nullptr, file)) || path.Parse(file) != 0)
        return;
    const auto tellWhyNot = [&](Zorv::ErrorStatus status) {
        tellFailure(L"\n" + SaveCpp::whyNotWritten(status, path.GetFullPath()) + L"\n");
    };
    // Runs twice: early, and again once the contents are there, since somebody may have opened the
    // file while the user was answering. A missing folder is told here and counts as a refusal.
    const auto isRefused = [&] {
        if (CQnUiPathname(path).GetParent().Kind() == PathKind::Folder)
            return SaveCpp::FileInUse(path.GetFullPath(), handleOf(ownerOf(path)));
        tellWhyNot(Zorv::eNoAccess);
        return true;
    };
    if (isRefused() || // before somebody answers all the rest
        (layoutName && wouldEmptyReference(path)))
        return;
    ZrApDocument::SaveFormat format = ZrApDocument::kExchange;
    const FormOfCopy form;
    if (path.VerifyExtension(L"dxf") && getDxfOutOptsFromCmdLine(format, ExchangeContents::Known) != 0)
        return;
    // Stays as it is if a layout was named; otherwise askContents sets it.
    Contents contents = Contents::Layout;
    const Drawing drawing = layoutName ? takeLayout(layout) : askContents(source, file, contents);
    if (!drawing || isRefused() || SaveCpp::WouldShowItself(*drawing, path.GetFullPath()))
        return;
    const bool isProtected = zrdbProtectPart(drawing.get(), curDwg);
    wblockMakeDrawingPreview(drawing.get());
    const PathsOfCopy paths(*drawing, path.GetFullPath());
    // Looked up again after the questions, and kept for the lock and for what follows the write.
    ZrApDocImpDocument* const owner = ownerOf(path);
    if (owner && contents != Contents::All && !mayLeaveOnlyPart(path))
        return;
    // An exchange file is replaced without keeping the old one, unless it is the file of the open
    // drawing. If the old file can't be kept, nothing is written.
    const bool isDrawing = owner || !path.VerifyExtension(L"dxf"); // scripts aren't asked before
    if (isDrawing && !SaveCpp::KeepOldFile(*curDwg, path.GetFullPath()))
        return tellWhyNot(Zorv::eNotSaved);
    // After a failure the originals are as they were, since their replacement comes last.
    if (const Zorv::ErrorStatus status = writeTo(*drawing, path, handleOf(owner)); status != Zorv::eOk)
        return tellWhyNot(status);
    // The document still has the former file open and must go on with the new one; the last
    // argument says whether that holds only a part.
    if (owner)
        SaveCpp::goOnInReplacedFile(*owner, path.GetFullPath(), contents != Contents::All);
    if (path.VerifyExtension(L"dxf"))
        tellIfHardlyRead(*curDwg);
    else if (isProtected)
        say(Message::PartIsProtected);
    logWrittenBlock(*drawing, path.GetFullPath());
    // Only now is there a file that may take the place of the objects. applyMode gets the
    // replacement as a function, to be called if the mode wants it.
    if (contents == Contents::Objects)
        source.applyMode([&] { return replaceByFile(source, path); });
}

void cchWBLOCK()
{
    // With both null, the file and the contents are asked for.
    WblockCommand(nullptr, nullptr);
}

void cchHiddenWBlock()
{
    cchWBLOCK();
}

void ccWBLOCK()
{
    // Passes on the typed form of the command together with the name of the dialog command and its
    // bundle.
    Command::HybridCommandHelper(cchWBLOCK, L"_ZorvWblockDialog", L"ZrBlock.bundle");
}
