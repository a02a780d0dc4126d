#include "application/open_file.h"

#include "application/alerts.h"
#include "application/CZrUiPathname.h"
#include "application/message_names.h"
#include "application/messages.h"
#include "application/prompt_hooks.h"
#include "application/say.h"
#include "database/classic_files.h"
#include "documents/document_services.h"
#include "reporting/fatal_error.h"
#include "settings/program_folders.h"

bool CZrUiPathname::Open(AFILE** file, const wchar_t* mode) const
{
    *file = Kind() != PathKind::None ? AFILE::open(GetFullPath(), mode) : nullptr;
    return *file != nullptr;
}

namespace
{
std::vector<ZrString> split(const wchar_t* extensions)
{
    const ZrString list = extensions;
    std::vector<ZrString> all;
    int position = 0;
    for (ZrString one = list.tokenize(L";", position); !one.empty(); one = list.tokenize(L";", position))
        all.push_back(one);
    return all;
}

bool addExtension(CZrUiPathname& path, const wchar_t* extensions, int flags)
{
    const std::vector<ZrString> known = split(extensions);
    if (known.empty())
        return true;
    const ZrString extension = path.GetExtension();
    const bool isKnown = std::any_of(known.begin(), known.end(),
                                     [&](const ZrString& one) { return one.equalsNoCase(extension); });
    const bool stays = !extension.empty() && (isKnown || !(flags & OpenFile::MustMatchList));
    return stays || path.AddExtensionAlways(known.front()) == 0;
}

bool check(int flags, const wchar_t* folder, const wchar_t* name, const wchar_t* extensions,
           CZrUiPathname& path)
{
    CZrUiPathname base;
    const bool hasFolder = folder && *folder;
    if (!name || (hasFolder && base.Parse(folder, false) != 0))
        return false;
    if ((hasFolder ? path.ParseRelative(name, &base) : path.Parse(name, false)) != 0)
        return false;
    if (path.Kind() == PathKind::None || path.Kind() == PathKind::Device)
        return true;
    return addExtension(path, extensions, flags) && !path.GetFilename().empty();
}

void report(int flags, unsigned message, const wchar_t* name)
{
    const ZrString text = rcCoreMsg(message);
    if (flags & OpenFile::Quiet || text.empty())
        return;
    if (promptHooks.mayShowDialog())
        alert(ZrString::format(L"\"%s\"\n%s", name, text));
    else
        tellFailure(ZrString::format(L"\n\"%s\":  %s\n", name, text));
}
} // namespace

int ValidateFilename(int flags, const wchar_t* folder, const wchar_t* name, const wchar_t* extensions,
                     CZrUiPathname* path)
{
    CZrUiPathname checked;
    const bool isValid = check(flags, folder, name, extensions, checked);
    if (!isValid)
        report(flags, Message::NotAFileName, name);
    if (path)
        *path = isValid ? checked : CZrUiPathname();
    return isValid ? 0 : 1;
}

int open_file(int flags, const wchar_t* folder, const wchar_t* name, const wchar_t* extensions,
              const wchar_t* mode, AFILE** file, ZrString* fullName)
{
    if (file)
        *file = nullptr;
    CZrUiPathname path;
    if (!check(flags, folder, name, extensions, path)) {
        report(flags, Message::NotAFileName, name);
        if (fullName)
            fullName->clear();
        return 1;
    }
    if (mode && *mode == L'r')
        path.Find();
    if (fullName)
        *fullName = folder ? path.GetFullPath() : path.GetPathString();
    if (!file)
        return 0;
    if (path.Kind() == PathKind::Device && !(flags & OpenFile::AcceptsDevices)) {
        report(flags, Message::IsADevice, name);
        return 2;
    }
    if (!path.Open(file, mode)) {
        report(flags, Message::CannotOpenFile, path.GetFullPath());
        return 2;
    }
    return 0;
}

void GetDefaultNameFromDocName(const wchar_t* extension, ZrString& name)
{
    name.clear();
    const CZrUiPathname* document = cGetDocumentName();
    if (!document)
        return;
    CZrUiPathname path = *document;
    path.RemoveExtensionAlways();
    path.AddExtensionAlways(extension);
    name = path.GetFullPath();
}
