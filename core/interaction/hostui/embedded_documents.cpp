/*
 * Answers wishes about other programs' documents through the installed module, or else through a
 * base object that says one is missing, and redraws when previews are ready.
 */
#include "hostui/embedded_documents.h"

#include "application/say.h"
#include "database/classic_print.h"
#include "display/display_queue.h"
#include "documents/ZrApDocManager.h"
#include "hostui/message_names.h"
#include "throat/command_state.h"

namespace
{
EmbeddedDocuments* module = nullptr;
}

bool EmbeddedDocuments::paste()
{
    say(Message::NoModuleForDocuments);
    return false;
}

void EmbeddedDocuments::open(const ZrDbOle2Frame&)
{
    say(Message::NoModuleForDocuments);
}

EmbeddedDocuments& embeddedDocuments()
{
    static EmbeddedDocuments missing;
    // Chosen anew at each call, so a kept reference misses a later change of module.
    return module ? *module : missing;
}

void setEmbeddedDocuments(EmbeddedDocuments* installed)
{
    module = installed;
}

void Quenlark::Zorvexa::Core::onOlePreviewReady()
{
    if (zrDocManagerPtr()->mdiActiveDocument() && !zredCommandActive())
        synchZorvDisplay(true);
}
