// Documents of other programs, which lie in drawings as frames. A module that can run those programs derives
// its own class and puts it here; until then each wish is answered with a sentence that such a module is
// missing.
#pragma once

class ZrDbOle2Frame;

class EmbeddedDocuments
{
public:
    virtual ~EmbeddedDocuments() = default;
    virtual bool paste(); // what another program left on the clipboard. False: nothing
    virtual void open(const ZrDbOle2Frame& frame); // so that the user can change the document
};

EmbeddedDocuments& embeddedDocuments();
void setEmbeddedDocuments(EmbeddedDocuments* installed); // stays the module's; null before it goes

namespace Quenlark::Zorvexa::Core
{
void onOlePreviewReady(); // the module has drawn some anew. Commands show them at their end
}
