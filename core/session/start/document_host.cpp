#include "start/private/document_host.h"

#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrRgDoc.h"

namespace
{
class DocumentHost : public IZrRgDocHost, public IZrRgDocLockHost
{
public:
    ZrRgDoc* currentDoc() const override;
    ZrRgDoc* document(ZrDbDatabase* database) const override;
    IZrRgDocLockHost* lockHost() override { return this; }

    int lockMode(const ZrRgDoc* document) const override;
    int lockDocument(ZrRgDoc* document, int mode, const wchar_t* globalName, const wchar_t* localName,
                     bool prompt) override;
    int unlockDocument(ZrRgDoc* document) override;
    int lockCurDocument(const wchar_t* name, int mode, bool prompt, bool lock) override;
    int unlockCurDocument() override;
};

ZrRgDoc* DocumentHost::currentDoc() const
{
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    return documents ? zrediGetZrRgDoc(documents->curDocument()) : nullptr;
}

// Drawings that a document has beside its own are shown nowhere, and may be gone at the next repaint.
ZrRgDoc* DocumentHost::document(ZrDbDatabase* database) const
{
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    ZrApDocument* const owner = documents && database ? documents->document(database) : nullptr;
    return owner && owner->database() == database ? zrediGetZrRgDoc(owner) : nullptr;
}

int DocumentHost::lockMode(const ZrRgDoc* document) const
{
    const ZrApDocument* found = document ? ZrApDocImpDocument::fromIZrRgDoc(document) : nullptr;
    return found ? found->lockMode(false) : 0;
}

int DocumentHost::lockDocument(ZrRgDoc* document, int mode, const wchar_t* globalName,
                               const wchar_t* localName, bool prompt)
{
    return ZrApDocImpManager::zrDocMgrObj()->lockDocument(ZrApDocImpDocument::fromIZrRgDoc(document),
                                                          static_cast<ZrAp::DocLockMode>(mode), globalName,
                                                          localName, prompt);
}

int DocumentHost::unlockDocument(ZrRgDoc* document)
{
    return ZrApDocImpManager::zrDocMgrObj()->unlockDocument(ZrApDocImpDocument::fromIZrRgDoc(document));
}

int DocumentHost::lockCurDocument(const wchar_t* name, int mode, bool prompt, bool lock)
{
    return ZrApDocImpManager::zrDocMgrObj()->lockCurDocument(name, mode, prompt, lock);
}

int DocumentHost::unlockCurDocument()
{
    return ZrApDocImpManager::zrDocMgrObj()->unlockCurDocument();
}

} // namespace

IZrRgDocHost& documentHost()
{
    static DocumentHost host;
    return host;
}
