// What a document is called: its file, its folder, the title of its window.
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "database/ZrDbDatabase.h"
#include "documents/current_document.h"
#include "documents/document_services.h"
#include "documents/message_names.h"
#include "documents/private/document_state.h"
#include "documents/private/drawing_access.h"
#include "documents/ZrApDocImpManager.h"
#include "settings/log_files.h"
#include "settings/preferences.h"

namespace
{

// NewFile counts too: a drawing that is not on disk yet has a name all the same. Folders and empty
// paths do not.
bool namesFile(const CZrUiPathname& path)
{
    return path.Kind() == PathKind::NewFile || path.Kind() == PathKind::File;
}

// Cuts at the last dot only: "plan.v2.dwg" gives "plan.v2".
ZrString withoutExtension(const ZrString& name)
{
    const ZrString::size_type dot = name.rfind(L'.');
    return dot == ZrString::npos ? name : name.substr(0, dot);
}

// "Drawing.dwg" gives "Drawing1": what the first untitled drawing is called.
ZrString firstUntitledStem()
{
    // The model text comes from the message table. If it has no dot the stem is empty, which
    // IsUnmodifiedStartupDoc takes as no match.
    const ZrString model = rcCoreMsg(Message::UntitledDrawing);
    const ZrString::size_type dot = model.find(L'.');
    return dot == ZrString::npos ? ZrString() : model.substr(0, dot) + L"1";
}

} // namespace

// --- File and folder ---

const wchar_t* ZrApDocImpDocument::fileName() const
{
    return m->fileName;
}

// Null while the path is a folder or nothing, so callers need not look at its kind. The pointer
// leads into the document and shows later renames.
const CZrUiPathname* ZrApDocImpDocument::GetDocumentName() const
{
    return namesFile(m->name) ? &m->name : nullptr;
}

CZrUiPathname* ZrApDocImpDocument::getNonConstDocumentName()
{
    return namesFile(m->name) ? &m->name : nullptr;
}

// False for a null document or a path that does not parse. In the second case the document has
// still taken over what Parse left in the name.
bool ZrApDocImpDocument::SetDocumentName(ZrApDocImpDocument* document, const wchar_t* path)
{
    if (!document)
        return false;
    CZrUiPathname name;
    const bool parsed = name.Parse(path, false) == 0;
    document->SetDocumentName(name);
    return parsed;
}

void ZrApDocImpDocument::SetDocumentName(const CZrUiPathname& path)
{
    // Must be worked out before m->name is overwritten. Setting the same file again, or something
    // that is no file, starts no new log.
    const bool isNewFile = namesFile(path) && !path.PathMatch(m->name);
    m->name = path;
    m->fileName = namesFile(path) ? path.GetPathString() : ZrString();
    UpdateDocPrefixAndLibraryPath();
    // Comes last, because the hook gets the document and should find its new name and prefix in
    // place.
    if (isNewFile)
        commandHistoryHooks.beginLogAnew(*this);
}

void ZrApDocImpDocument::RemoveDocumentName()
{
    // A path that names no file is left alone, so that a folder is not trimmed.
    if (namesFile(m->name))
        m->name.TrimComponent();
    m->fileName.clear();
    m->initialView.clear();
}

ZrString ZrApDocImpDocument::GetDocumentNameStrNoExt() const
{
    return withoutExtension(fileName());
}

// The full path appears only once the document counts as named; before that it is the bare file
// name. If nothing results, the text for an untitled drawing stands in, so callers can show the
// result as it is.
ZrString ZrApDocImpDocument::GetDrawingNameFullPath() const
{
    ZrString name;
    if (namesFile(m->name))
        name = m->named ? m->name.GetFullPath() : m->name.GetFilename();
    return name.empty() ? rcCoreMsg(Message::UntitledName) : name;
}

// A file gives its parent folder, a folder gives itself, and with neither the application's
// current directory is used. SetDocumentName calls this on each change, since the library search
// goes by this prefix too.
void ZrApDocImpDocument::UpdateDocPrefixAndLibraryPath()
{
    if (namesFile(m->name))
        m->prefix.AssignCopy(m->name.GetParent());
    else
        m->prefix =
            m->name.Kind() == PathKind::Folder ? m->name : ZrApAppImp::theApp()->GetCurrentDirPrefix();
    ZrApAppImp::theApp()->SetLibrarySearchPathDocPrefix(&m->prefix);
}

const CZrUiPathname& ZrApDocImpDocument::GetDocumentPrefix() const
{
    return m->prefix;
}

// Falls back to the current directory when the prefix is empty, which GetDocumentPrefix does not
// do.
ZrString ZrApDocImpDocument::GetDocumentPrefixStr() const
{
    const ZrString prefix = m->prefix.GetFullPath();
    return prefix.empty() ? ZrString(ZrApAppImp::theApp()->GetCurrentDirPrefixStr()) : prefix;
}

const ZrString& ZrApDocImpDocument::previousDrawingName() const
{
    return m->previousDrawing;
}

void ZrApDocImpDocument::setPreviousDrawingName(const wchar_t* name)
{
    m->previousDrawing = name;
}

bool ZrApDocImpDocument::isNamed() const
{
    return m->named;
}

void ZrApDocImpDocument::setNamed(bool named)
{
    m->named = named;
}

const wchar_t* ZrApDocImpDocument::temporaryFile() const
{
    return m->temporaryFile;
}

void ZrApDocImpDocument::setTemporaryFile(const wchar_t* path)
{
    m->temporaryFile = path;
}

// An empty name is reported as null, unlike linkedFileName and temporaryFile, which give an empty
// text.
const wchar_t* ZrApDocImpDocument::GetHostName() const
{
    return m->hostName.empty() ? nullptr : m->hostName.c_str();
}

void ZrApDocImpDocument::SaveHostName(const wchar_t* name)
{
    m->hostName = name;
}

const wchar_t* ZrApDocImpDocument::linkedFileName() const
{
    return m->linkedFileName;
}

void ZrApDocImpDocument::SetLinkedFileName(const wchar_t* name)
{
    m->linkedFileName = name;
}

// The name is written only when true is returned; otherwise the caller's text stays as it was. It
// is the file name without its folder.
bool zrediGetDocumentName(const ZrApDocument* document, ZrString& name)
{
    const CZrUiPathname* path =
        document ? static_cast<const ZrApDocImpDocument*>(document)->GetDocumentName() : nullptr;
    if (path)
        name = path->GetFilename();
    return path != nullptr;
}

// --- The title ---

const wchar_t* ZrApDocImpDocument::docTitle() const
{
    return m->title;
}

// An empty title gives up the explicit one, and updateTitle goes back to the title made from the
// name.
void ZrApDocImpDocument::setDocTitle(const wchar_t* title)
{
    m->explicitTitle = title;
    updateTitle();
}

// An associated URL goes before the drawing's name. With the setting at 0, "/work/plan.dwg"
// becomes "plan.dwg"; if it is read-only with an open count of 2, ":2" follows and then the
// read-only mark.
ZrString ZrApDocImpDocument::titleFromName() const
{
    const ZrString& remote = m->globals->associatedUrl();
    const ZrString name = remote.empty() ? GetDrawingNameFullPath() : remote;

    ZrString title = name;
    if (!GetRegistryProfileInt(L"General", L"ShowFullPathInTitle", 0, false)) {
        const ZrString::size_type slash = name.rfind(L'/');
        title = slash == ZrString::npos ? name : name.substr(slash + 1);
    }
    if (m->readOnly) {
        if (m->readOnlyOpenCount > 0)
            title += ZrString::format(L":%d", m->readOnlyOpenCount);
        if (!isInDrawingViewerMode())
            title += rcCoreMsg(Message::ReadOnlyMark);
    }
    // The database is null while the document has no drawing yet, and a title may be asked for by
    // then.
    if (m->database && m->database->isPartiallyOpened())
        title += rcCoreMsg(Message::PartiallyOpenedMark);
    return title;
}

// The host gets m->title by reference and can change it, so listeners are told only afterwards and
// read the final text.
void ZrApDocImpDocument::updateTitle()
{
    m->title = m->explicitTitle.empty() ? titleFromName() : m->explicitTitle;
    updateTitle(m->title);
    ZrApDocImpManager::zrDocMgrObj()->sendDocumentTitleUpdated(this);
}

void ZrApDocImpDocument::updateTitle(ZrString& title)
{
    if (m->host)
        m->host->updateTitle(title);
}

// If the model text is "Drawing.dwg", this needs the file name "Drawing1.dwg", a title that is
// "Drawing1" once its extension is cut, no name given by the user's side (m->named is false) and a
// dbMod of 0. One difference is enough for false.
bool ZrApDocImpDocument::IsUnmodifiedStartupDoc() const
{
    const ZrString stem = firstUntitledStem();
    return !m->named && !stem.empty() && m->name.GetFilename() == stem + L".dwg" &&
           withoutExtension(m->title) == stem && m->undo->dbMod() == 0;
}

// --- The same for the current document ---

const CZrUiPathname* cGetDocumentName()
{
    const ZrApDocImpDocument* document = currentDocument();
    return document ? document->GetDocumentName() : nullptr;
}

// Null means that no document is current; a document without a file gives an empty text. The
// pointer leads into the document's own string, so it should not be kept across a change of name.
const wchar_t* cGetDocumentNameStr()
{
    const ZrApDocImpDocument* document = currentDocument();
    return document ? document->fileName() : nullptr;
}
