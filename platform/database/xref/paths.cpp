// Where referenced files are.
#include "database/editor_hooks.h"
#include "database/external_references.h"
#include "database/xref/references.h"
#include "database/ZrDbDwgFiler.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "pal/FileSystem.h"
#include "runtime/encoded_text.h"
#include "runtime/file_names.h"
#include "runtime/fold.h"
#include "runtime/named_files.h"

using namespace Quenlark::Zorvexa::PAL;
using Services = ZrDbHostApplicationServices;

namespace
{

bool isFile(const ZrString& path)
{
    return FileSystem::exists(path) && !FileSystem::is_directory(path);
}

// As the search takes names: other systems pass over capitals.
ZrString fileAt(const ZrString& name, const ZrString& folder)
{
    const ZrString file = zr::fileToRead(FileSystem::concatPathToBasePath(name, folder));
    return isFile(file) ? file : ZrString();
}

bool endsAlike(const ZrString& file, const ZrString& name)
{
    // The slash makes the match begin at a whole name: "/a/floorplan.dwg" doesn't end like
    // "plan.dwg".
    return zr::fold(zr::composed(file)).ends_with(L"/" + zr::fold(zr::composed(name)));
}

// Nobody knows where drives and servers of other systems lie here: the last folder has to tell.
ZrString belowUnknownRoot(const ZrString& name)
{
    // "C:/jobs/parts/bolt.dwg" loses its drive and then all but the last folder, which leaves
    // "parts/bolt.dwg". "//server/share/bolt.dwg" loses the server and gives "share/bolt.dwg".
    // With no folder left, the name alone remains.
    const ZrString below = name.substr(name.find(L'/', 2) + 1);
    const std::size_t end = below.rfind(L'/');
    return end == ZrString::npos ? below : below.substr(below.rfind(L'/', end - 1) + 1);
}

ZrString alongSearchPath(const ZrString& name, ZrDbDatabase* host)
{
    constexpr int longestPath = 4096;
    wchar_t found[longestPath] = {};
    // Project folders are asked first, and the first hit ends the search.
    for (const auto hint : {Services::kProjectFolderOnly, Services::kReferencedDrawing})
        if (zrdbHostApplicationServices()->findFile(found, longestPath, name, host, hint) == Zorv::eOk)
            return found;
    return {};
}

// Applications may provide files under names of their own.
ZrString mappedFile(const wchar_t* name)
{
    // A mapped name counts only if a file is there; otherwise the usual search goes on.
    ZrString file;
    const Zorv::ErrorStatus status = zrdbHostApplicationServices()->mapFile(file, name, 0, nullptr);
    return status == Zorv::eOk && isFile(file) ? file : ZrString();
}

ZrString findNamed(const ZrString& name, const ZrString& folder, ZrDbDatabase* host)
{
    const ZrString alone =
        name.substr(name.rfind(L'/') + 1); // drawings are often sent with all that they show
    // For "parts/bolt.dwg" named in "/plans" this tries "/plans/parts/bolt.dwg", then
    // "/plans/bolt.dwg", and after that the search path. A relative name without a folder has no
    // place to start from and goes to the search path at once.
    if (!folder.empty() || name.starts_with(L"/"))
        for (const ZrString& each : {name, alone})
            if (const ZrString file = fileAt(each, folder); !file.empty())
                return file;
    return alongSearchPath(name, host);
}

} // namespace

// Points are part of names: the ending comes behind them, never in place of ".2".
ZrString zrdbFindXrefFile(const wchar_t* path, const wchar_t* folderOfDrawing, ZrDbDatabase* host)
{
    // Applications get the path as it was written, before its slashes are turned.
    if (const ZrString file = mappedFile(path); !file.empty())
        return file;
    ZrString name(path);
    name.replaceAll(L"\\", L"/");
    if (name.empty())
        return {};
    // The name as it stands goes through the whole search before the ending is added: "house.2"
    // first, then "house.2.dwg".
    const ZrString file = findNamed(name, folderOfDrawing, host);
    return file.empty() ? findNamed(name + L".dwg", folderOfDrawing, host) : file;
}

bool zrdbIsStandIn(const ZrString& file, const ZrString& path, const ZrString& folder)
{
    ZrString name = path;
    name.replaceAll(L"\\", L"/");
    // A name without a folder says nothing about the place, so no file can contradict it. A file
    // that the application mapped is the one meant.
    const bool isNameAlone = zr::withoutFolder(name) == name;
    if (file.empty() || name.empty() || isNameAlone || file == mappedFile(path))
        return false;
    // Paths of other systems, and relative ones that don't begin with a point or slash, may also
    // be found below a search folder: "parts/bolt.dwg" is met by "/lib/parts/bolt.dwg".
    // "./parts/bolt.dwg" has to lie exactly where it says.
    const bool isForeign = name.find(L':') == 1 || path.starts_with(L"\\\\"),
               isBelowSearched = isForeign || name.find_first_of(L"./") != 0;
    const ZrString below = isForeign ? belowUnknownRoot(name) : name;
    // The same two endings that zrdbFindXrefFile tries, or a file found by the added one would
    // look misplaced.
    for (const wchar_t* ending : {L"", L".dwg"})
        if (!fileAt(name + ending, folder).empty() || (isBelowSearched && endsAlike(file, below + ending)))
            return false;
    return true;
}

bool zrdbIsOtherThanNamed(const ZrString& file, const ZrString& path, const ZrString& folder)
{
    const ZrString place = zr::folderOf(file);
    // Covers the names without a folder that zrdbIsStandIn lets pass: such a file counts as
    // another if it lay in the current directory of the process and that isn't the drawing's
    // folder.
    const bool isFoundWhereStarted =
        !folder.empty() && !place.empty() && path.find_first_of(L"/\\") == path.npos &&
        FileSystem::equivalent(place, FileSystem::current_path()) && !FileSystem::equivalent(place, folder);
    return isFoundWhereStarted || zrdbIsStandIn(file, path, folder);
}

ZrString zrdbStandInFor(ZrDbObjectId reference)
{
    const zr::ReferencedDrawing& shown = zr::referenceOf(reference);
    return shown.drawing && zrdbIsOtherThanNamed(shown.file, shown.path, shown.folder) ? shown.file
                                                                                       : ZrString();
}

ZrString zrdbConstructRelativePath(const ZrString& file, const ZrString& folder)
{
    // Both must start at the root, or there is no common point to count from; pathFrom then falls
    // back to the full path.
    if (!file.starts_with(L"/") || !folder.starts_with(L"/"))
        return {};
    return FileSystem::pathRelativePathTo(folder + L"/.", file);
}

static ZrString fileSeenFrom(const ZrDbDatabase& drawing, const ZrString& path)
{
    return zrdbFindXrefFile(path, zr::folderOf(drawing.getFilename()), drawing.imp()->database());
}

// Doesn't ask whether the file exists, since folderNaming and showSameFile need a place for
// missing files too.
ZrString zr::placeIn(const ZrString& folder, const ZrString& path)
{
    ZrString name = path;
    name.replaceAll(L"\\", L"/");
    return FileSystem::getRealPath(FileSystem::concatPathToBasePath(name, folder));
}

static ZrString placeNamedBy(const ZrDbBlockTableRecord& reference)
{
    return zr::placeIn(zr::folderOfDrawing(reference), reference.pathName());
}

ZrString zr::fileShownBy(const ZrDbBlockTableRecord& reference)
{
    const ReferencedDrawing& loaded = referenceOf(reference.objectId());
    // What is loaded answers only while the block still has the path it was loaded with; after a
    // change of path the file is searched for again.
    return loaded.drawing && loaded.path == reference.pathName()
               ? loaded.file
               : fileSeenFrom(*reference.database(), reference.pathName());
}

bool zr::showSameFile(const ZrDbBlockTableRecord& theirs, const ZrDbBlockTableRecord& ours)
{
    // Their path is tried from their own drawing first, then from ours, as a copied block may name
    // a file that lies beside this one.
    const ZrString here = fileShownBy(ours), there = fileShownBy(theirs),
                   file = there.empty() ? fileSeenFrom(*ours.database(), theirs.pathName()) : there;
    // If their file is found nowhere, the places that both paths name are compared, without regard
    // to capitals. If only ours is missing, they differ.
    return file.empty() ? placeNamedBy(theirs).equalsNoCase(placeNamedBy(ours))
                        : !here.empty() && FileSystem::equivalent(file, here);
}

ZrString zr::fileBeside(const ZrDbDatabase& drawing, const ZrString& path)
{
    return fileIn(folderOf(drawing.getFilename()), path);
}

ZrString zr::fileIn(const ZrString& folder, const ZrString& path)
{
    ZrString name = path;
    name.replaceAll(L"\\", L"/");
    if (folder.empty() || name.empty() || name[0] == L'/' || name.find(L':') == 1)
        return {};
    const ZrString file = FileSystem::concatPathToBasePath(name, folder);
    if (!isFile(file))
        return {};
    // A relative folder gives a relative file, which is completed from the current directory.
    return file.starts_with(L"/") ? file : FileSystem::concatPathToBasePath(file, FileSystem::current_path());
}

ZrString zr::folderOfDrawing(const ZrDbObject& object)
{
    return object.database() ? folderOf(object.database()->getFilename()) : ZrString();
}

bool zr::startsAtDrawing(const ZrString& path)
{
    // "parts/bolt.dwg" starts at the drawing. "bolt.dwg" has no slash and doesn't count, nor do
    // paths from a root, a server or a drive.
    const bool startsAtRoot = path.starts_with(L"/") || path.starts_with(L"\\") || path.find(L':') == 1;
    return path.size() > 1 && !startsAtRoot && path.find_first_of(L"/\\") != ZrString::npos;
}

ZrString zr::pathFrom(const ZrString& now, const ZrString& before, const ZrString& path)
{
    if (now == before || !before.starts_with(L"/") || !startsAtDrawing(path))
        return path;
    ZrString name = path;
    name.replaceAll(L"\\", L"/");
    // With before "/plans", now "/plans/new" and path "parts/bolt.dwg", the file is
    // "/plans/parts/bolt.dwg", and the path becomes "../parts/bolt.dwg".
    const ZrString file = FileSystem::concatPathToBasePath(name, before);
    const ZrString relative = zrdbConstructRelativePath(file, now);
    return relative.empty() ? file : relative;
}

void zr::writePath(ZrDbDwgFiler& filer, const ZrString& path, const ZrString& folder)
{
    filer.writeText(path);
    // The folder goes along for undo only, so that a drawing saved elsewhere in between still gets
    // a path to the same file. readPath must make the same test, or it would read the wrong item
    // next.
    if (filer.filerType() == ZrDbDwgFiler::kUndo && startsAtDrawing(path))
        filer.writeText(folder);
}

ZrString zr::readPath(ZrDbDwgFiler& filer, const ZrString& folderNow)
{
    const ZrString path = filer.readText();
    return filer.filerType() == ZrDbDwgFiler::kUndo && startsAtDrawing(path)
               ? pathFrom(folderNow, filer.readText(), path)
               : path;
}

void zr::tellIfMoved(const ZrDbDatabase& from, const ZrString& path, ZrDbObjectId reference)
{
    if (const auto tell = zrdbEditorHooks().referenceMoved; tell && !fileBeside(from, path).empty())
        tell(reference);
}
