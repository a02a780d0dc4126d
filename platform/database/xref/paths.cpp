// Where referenced files are.
#include "database/external_references.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "pal/FileSystem.h"

using namespace Quenlark::Zorvexa::PAL;

namespace
{

bool isFile(const ZrString& path)
{
    return FileSystem::exists(path) && !FileSystem::is_directory(path);
}

ZrString alongSearchPath(const ZrString& name, ZrDbDatabase* host)
{
    constexpr int longestPath = 4096;
    wchar_t found[longestPath] = {};
    const Zorv::ErrorStatus status = zrdbHostApplicationServices()->findFile(
        found, longestPath, name, host, ZrDbHostApplicationServices::kReferencedDrawing);
    return status == Zorv::eOk ? ZrString(found) : ZrString();
}

} // namespace

ZrString zrdbFindXrefFile(const wchar_t* path, const wchar_t* folderOfDrawing, ZrDbDatabase* host)
{
    ZrString name(path);
    name.replaceAll(L"\\", L"/");
    if (name.empty())
        return {};
    const ZrString folder(folderOfDrawing);
    const ZrString alone =
        name.substr(name.rfind(L'/') + 1); // drawings are often sent with all that they show
    if (!folder.empty() || name.starts_with(L"/"))
        for (const ZrString& each : {name, alone})
            if (const ZrString file = FileSystem::concatPathToBasePath(each, folder); isFile(file))
                return file;
    return alongSearchPath(name, host);
}

ZrString zrdbConstructRelativePath(const ZrString& file, const ZrString& folder)
{
    if (!file.starts_with(L"/") || !folder.starts_with(L"/"))
        return {};
    return FileSystem::pathRelativePathTo(folder + L"/.", file);
}
