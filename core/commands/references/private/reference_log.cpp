/*
 * Writes what is done to references into a text file of the current document. A ReferenceLog opens
 * the file and puts it into the document's OpenLog; xlg_only and xlg_text find it there, so they
 * need no log handed to them. Its destructor closes the file and empties OpenLog, after which
 * xlg_only writes nothing. Only one entry may live at a time in a document, since a second would
 * take the place of the first one's file.
 */
#include "references/private/reference_log.h"

#include <set>
#include <utility>

#include "application/alerts.h"
#include "application/open_file.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_files.h"
#include "database/classic_print.h"
#include "database/ZrDbDate.h"
#include "documents/ZrApDocImpDocument.h"
#include "references/message_names.h"
#include "variables/system_variables.h"

namespace
{

struct OpenLog {
    AFILE* file = nullptr;
};

AFILE* openLog()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<OpenLog>().file : nullptr;
}

ZrString now()
{
    const ZrDbDate date(ZrDbDate::kLocalNow);
    return ZrString::format(L"%02d/%02d/%02d %02d:%02d:%02d", date.month(), date.day(), date.year() % 100,
                            date.hour(), date.minute(), date.second());
}

unsigned nameOf(LoggedStep step)
{
    switch (step) {
    case LoggedStep::Attach: return Message::LogAttach;
    case LoggedStep::Overlay: return Message::LogOverlay;
    case LoggedStep::Bind: return Message::LogBind;
    case LoggedStep::Detach: return Message::LogDetach;
    case LoggedStep::Unload: return Message::LogUnload;
    default: return Message::LogReload;
    }
}

// What was listed before isn't followed again.
void xlogTree(const ZrDbXrefGraphNode& node, int depth, std::set<const ZrDbXrefGraphNode*>& listed)
{
    xlg_only(ZrString(static_cast<std::size_t>(depth), L'-') +
             ZrString::format(L"%-31s", L"\"" + node.name + L"\""));
    const bool isNew = listed.insert(&node).second;
    xlg_only(isNew ? ZrString(L"\n") : rcCoreMsg(Message::ListedAbove));
    if (isNew)
        for (const ZrDbXrefGraphNode* const inner : node.outgoing)
            xlogTree(*inner, depth + 1, listed);
}

} // namespace

void xlogNestedRefs(const ZrDbXrefNodes& nodes)
{
    std::set<const ZrDbXrefGraphNode*> listed;
    for (const ZrDbXrefGraphNode* const node : nodes) {
        xlg_only(ZrString::format(rcCoreMsg(Message::LoggedReference).c_str(), node->name));
        xlogTree(*node, 0, listed);
    }
}

ReferenceLog::ReferenceLog(LoggedStep step)
{
    ZrDocGlobals* const globals = GetDocGlobals();
    // Only the lowest bit of XREFCTL counts.
    if (!globals || !(getSysVarInt(L"XREFCTL") & 1))
        return;
    ZrString path;
    GetDefaultNameFromDocName(L"xlg", path);
    // Opened for appending, so earlier entries stay.
    AFILE* const file =
        path.starts_with(L"/") ? AFILE::openUnlinked(path, L"a") : nullptr; // else it has no place yet
    globals->part<OpenLog>().file = file;
    if (!file) {
        if (muttering())
            say(Message::NoReferenceLog);
        return;
    }
    constexpr const wchar_t* border = L"==============================";
    afprintf(file, L"\n\n\n%s", border);
    afprintf(file, rcCoreMsg(Message::LogHead), globals->document()->fileName(), now(),
             rcCoreMsg(nameOf(step)));
    afprintf(file, L"\n%s\n", border);
}

// The file is taken out of OpenLog before it is closed, so no later text can reach a closed file.
ReferenceLog::~ReferenceLog()
{
    if (ZrDocGlobals* const globals = GetDocGlobals())
        if (AFILE* const file = std::exchange(globals->part<OpenLog>().file, nullptr))
            cfclose(file);
}

void xlg_only(const ZrString& text)
{
    if (AFILE* const file = openLog())
        afputs(text, file);
}

void xlg_text(const ZrString& text)
{
    xlg_only(text);
    if (muttering())
        aprint(text);
}
