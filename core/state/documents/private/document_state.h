// What the sources of one document share.
#pragma once

#include <vector>

#include "application/CZrUiPathname.h"
#include "application/ZrDocGlobals.h"
#include "documents/DocumentParts.h"
#include "documents/load_messages.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrDocImpLock.h"
#include "undo/ZrDocUndoController.h"

class DocumentLockReactor;

struct ZrApDocImpDocument::State {
    // In the order in which they are made. Ended in the order that ~ZrApDocImpDocument gives.
    std::unique_ptr<ZrDocGlobals> globals;
    std::unique_ptr<ZrDocUndoController> undo;
    std::unique_ptr<ZrDbTransactionManager> transactions;
    std::unique_ptr<ZrDocImpLock> lock;
    std::unique_ptr<DocumentLockReactor> lockReactor;
    std::unique_ptr<ModuleWatch> moduleWatch;
    std::unique_ptr<DocumentParts> parts;
    std::unique_ptr<ZrRgDoc> rgDoc;

    IZrApDocumentHost* host = nullptr;
    IZrApZorvDoc* zorvHost = nullptr;

    ZrDbDatabase* database = nullptr;
    CZrUiPathname name; // a file, or the folder that a new drawing starts in
    ZrString fileName;  // of the name, while it is a file
    CZrUiPathname prefix;
    ZrString previousDrawing;
    ZrString temporaryFile;
    ZrString hostName;
    ZrString linkedFileName;
    ZrString initialView;
    ZrString commandGroup;
    ZrString title;
    ZrString explicitTitle;

    SaveFormat format = kNoFormat;
    int readOnlyOpenCount = 0;
    int initialisations = 0;
    long long ownerData = 0;
    bool ownerControlled = false;
    bool named = false;
    bool readOnly = false;
    bool partialOpen = false;
    bool partialOpenFromCommandLine = false;
    bool downgradeAfterOpen = false;
    bool inDrawingEditor = false;
    bool drawingOpened = false;
    bool modified = false;
    bool invertLayerFilter = false;

    std::vector<std::unique_ptr<ZrLispAppInfo>> lispApplications;
};

// Passes changes of the document's lock on to those who watch documents.
class DocumentLockReactor : public ZrDbLockReactor
{
public:
    explicit DocumentLockReactor(ZrApDocument* document) : m_document(document) {}

    void lockModeWillChange(ZrDbImpLock* lock, ZrAp::DocLockMode mine, ZrAp::DocLockMode myNew,
                            ZrAp::DocLockMode strongest, const wchar_t* command) override;
    void lockModeChangeVetoed(ZrDbImpLock* lock, const wchar_t* command) override;
    Zorv::ErrorStatus lockModeChanged(ZrDbImpLock* lock, ZrAp::DocLockMode myOld, ZrAp::DocLockMode mine,
                                      ZrAp::DocLockMode strongest, const wchar_t* command) override;

private:
    ZrApDocument* m_document;
};
