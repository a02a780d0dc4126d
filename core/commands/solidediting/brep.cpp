// BREP: solids and surfaces that are nothing but their faces and edges. Here they never are more: no history
// of how they were made hangs on them, so all that the command has to do is to find them and to say so.
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "selection/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "solidediting/message_names.h"
#include "solidediting/solid_commands.h"
#include "solids/seen_faces.h"

void brepCommand()
{
    ZrEntitySelectorPrompts prompts;
    prompts.firstPrompt = rcCoreMsg(Message::AskWithoutHistory);
    if (ZrEidSelHandler().MakeEntitySelection(SelectionFlag::InSpace, RejectBit::ForEditing, prompts) < 1)
        return;
    int count = 0;
    for (const ent_id& each : documentSelections()->previous)
        count += hasFaces(each.entity, FacesOf::SurfacesToo);
    say(Message::WithoutHistory, count);
}
