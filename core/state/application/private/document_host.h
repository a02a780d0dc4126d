// Answers what the display asks about documents and their locks.
#pragma once

#include "documents/ZrRgDoc.h"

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
