// Names of drawings: of those without a file, of files that were asked for, of the folder used last.
#include <algorithm>

#include "application/CLastDirUsed.h"
#include "application/CZrStdSupport.h"
#include "application/CZrUiPathname.h"
#include "application/host_hooks.h"
#include "application/messages.h"
#include "application/open_file.h"
#include "application/ZrApAppImp.h"
#include "documents/message_names.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "files/private/drawing_opener.h"

namespace
{

// Goes up with each name that GetDefaultFileName tries, also with those it passes over, so the
// numbers of a session may have gaps.
int m_nUntitledDwgCount = 0;
CLastDirUsed lastFolder;
ZrString lastName;

// Folders and case don't count here: with "/a/Plan.dwg" open, "plan.dwg" is taken. Documents
// without a file are passed over; the counter keeps their names apart.
bool isNameOfOpenFile(const ZrString& name)
{
    return std::ranges::any_of(ZrApDocImpManager::zrDocMgrObj()->documents(), [&](const auto* document) {
        return document->isNamed() && document->GetDocumentName() &&
               document->GetDocumentName()->GetFilename().equalsNoCase(name);
    });
}

} // namespace

ZrString drawingExtensions()
{
    ZrString extensions = L"dwg;dwt;dxf";
    ZrApAppImp::theApp()->stdSupportManager()->appendStdExtensionToList(extensions);
    return extensions;
}

ZrString ZrDwgOpen::GetDefaultFileName()
{
    const ZrString model = rcCoreMsg(Message::UntitledDrawing);
    // find gives npos when the model has no dot, and min turns that into its length, so the number
    // lands at the end. "Plan.dwg" becomes "Plan1.dwg", "Plan" becomes "Plan1".
    const ZrString::size_type dot = std::min(model.find(L'.'), model.size());
    ZrString name;
    do
        name = ZrString::format(L"%s%d%s", model.substr(0, dot), ++m_nUntitledDwgCount, model.substr(dot));
    while (isNameOfOpenFile(name)); // two tabs would look the same, and saving would offer to replace it
    return name;
}

void ZrDwgOpen::ResetUntitledDwgCount()
{
    m_nUntitledDwgCount = 0;
}

const wchar_t* ZrDwgOpen::GetLastDwgDir()
{
    return lastFolder.GetDir();
}

void ZrDwgOpen::SetLastDwgDir(const wchar_t* folder)
{
    if (folder && !*folder)
        lastFolder.CopyDir({});
    lastFolder.SetDir(folder);
}

const wchar_t* ZrDwgOpen::GetLastDwgName()
{
    return lastName;
}

void ZrDwgOpen::SetLastDwgName(const wchar_t* name)
{
    lastName = name;
}

// No folder here is kept in step with a server.
bool ZrDwgOpen::IsCloudSourceDwg(const wchar_t*)
{
    return false;
}

// --- Naming the document ---

int ZrDwgOpen::estname(const wchar_t* name)
{
    CZrUiPathname path;
    // Checked before the document is touched: with a bad name, or one without a file part, it
    // keeps its name, rights and title.
    if (ValidateFilename(OpenFile::Quiet, nullptr, name, drawingExtensions(), &path) != 0 ||
        path.GetFilename().empty())
        return -1;
    m->document->SetDocumentName(path);
    m->document->setNamed(m->named);
    m->document->setReadOnly(m->readOnly);
    m->document->updateTitle();
    // Untitled drawings and those that a program controls leave the folder and name used last as
    // they are.
    if (m->named && !m->document->isOwnerControlled()) {
        if (!path.VerifyExtension(L"dwt")) // drawings lie elsewhere
            SetLastDwgDir(path.GetParent().GetFullPath());
        SetLastDwgName(path.GetFilename());
    }
    if (!m->initialView.empty())
        m->document->SetInitialView(m->initialView);
    return 0;
}

void ZrDwgOpen::NewEmptyDrawing()
{
    m->document->CloseInputDrawingFile();
    m->readOnly = false;
    // Set before estname, which hands both to the document and would otherwise note the made-up
    // name as the one used last.
    m->named = false;
    estname(GetDefaultFileName());
}
