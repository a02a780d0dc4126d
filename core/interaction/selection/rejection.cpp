/*
 * Decides whether objects may be selected, and counts, prints and collects the reasons why not.
 * ZrRejEntHandler::chkreject() wraps the object in a RejInfo, asks the built-in reasons that the
 * mask names, then the functions that applications registered for the document, and stops at the
 * first refusal. refuse() books that under the reason's index, and print() later turns the counts
 * into summaries. SSet::chkreject() runs a whole set through one handler and drops what is
 * refused. Reactors get a handler's results through sendNotification().
 */
#include <bit>
#include <numeric>

#include "application/alerts.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "documents/ZrApDocImpDocument.h"
#include "selected/SSet.h"
#include "selection/message_names.h"
#include "selection/private/reject_reasons.h"

// RejInfo

RejInfo::~RejInfo()
{
    if (m_entity)
        m_entity->close();
}

const ZrDbEntity* RejInfo::entity() const
{
    // Opened at the first question that needs it, then shared by the later ones until the
    // destructor closes it.
    if (!m_entity)
        zrdbOpenObject(m_entity, id);
    return m_entity;
}

namespace
{

struct ApplicationReasons {
    std::vector<const ZrRejectFunction*> functions;
};

constexpr int firstOfApplications = 21; // below: bits of the mask

const std::vector<const ZrRejectFunction*>& applicationReasons()
{
    // Lets the function return a reference even where there are no document globals.
    static const std::vector<const ZrRejectFunction*> none;
    ZrDocGlobals* const globals = GetDocGlobals();
    return globals ? globals->part<ApplicationReasons>().functions : none;
}

void collectAndPrint(ZrRejEntHandler::Texts& texts, int index, ZrString text)
{
    if (text.empty())
        return;
    // The text is an argument and not the format, so a percent sign in it is printed as it stands.
    aprintf(L"%s", text);
    texts[1 << index].push_back(text.trim(L" \n") + L"\n");
}

} // namespace

// ZrRejEntHandler

bool ZrRejEntHandler::chkreject(int mask, ZrDbObjectId entity, int selectionType)
{
    if (entity.isNull())
        return false;
    const RejInfo candidate(entity, mask, selectionType);
    // Clearing the lowest set bit moves on to the next one: of 0b10100, index 2 is asked first,
    // then index 4.
    for (auto asked = static_cast<unsigned>(mask); asked; asked &= asked - 1) { // few of many
        const int index = std::countr_zero(asked);
        const RejectReason* const reason = rejectReason(index);
        if (!reason || reason->accepts(candidate))
            continue;
        ZrString text;
        if (mask & RejectBit::Report && reason->each)
            text = m_warningIds[reason->bit] = rcCoreMsg(reason->each);
        refuse(mask, index, reason->each != 0, text);
        return false;
    }
    if (applicationReasons().empty())
        return true;
    const auto functions = applicationReasons(); // asking may change the list
    for (std::size_t i = 0; i < functions.size(); ++i)
        if (!functions[i]->DoReject(candidate)) {
            // The second function in the list has index 22, so its texts are kept under 1 << 22.
            refuse(mask, firstOfApplications + static_cast<int>(i),
                   !functions[i]->getOneEntityString().empty(), functions[i]->getOneObjectString());
            return false;
        }
    return true;
}

void ZrRejEntHandler::refuse(int mask, int index, bool isExplained, const ZrString& text)
{
    if (mask & RejectBit::Count) {
        ++m_counts[static_cast<std::size_t>(index)];
        m_explained += isExplained;
    }
    if (mask & RejectBit::Report) {
        const Aloud failure;
        collectAndPrint(m_errors, index, text);
    }
}

int ZrRejEntHandler::refusals() const
{
    // chkreject() stops at the first refusal, so an object that would fail several reasons adds
    // one to this sum.
    return std::accumulate(m_counts.begin(), m_counts.end(), 0);
}

void ZrRejEntHandler::reset()
{
    *this = {};
}

void ZrRejEntHandler::print()
{
    const auto say = [this](int index, const ZrString& one, const ZrString& many) {
        const int count = m_counts[static_cast<std::size_t>(index)];
        if (count == 1)
            collectAndPrint(m_summaries, index, one);
        else if (count > 1 && !many.empty())
            collectAndPrint(m_summaries, index, ZrString::format(many, count));
    };
    for (const RejectReason& reason : rejectReasons())
        if (reason.one)
            say(std::countr_zero(static_cast<unsigned>(reason.bit)), rcCoreMsg(reason.one),
                rcCoreMsg(reason.many));
    // The counts belong to places in this list, so the functions must keep their order between
    // chkreject() and print().
    const auto functions = applicationReasons();
    for (std::size_t i = 0; i < functions.size(); ++i)
        say(firstOfApplications + static_cast<int>(i), functions[i]->getOneEntityString(),
            functions[i]->getMultipleEntitiesString());
}

bool SSet::chkreject(int mask, bool unhighlight)
{
    ZrRejEntHandler rejects;
    // Report is taken out for the single objects, so that 50 objects refused for one reason give
    // one summary and not 50 messages.
    for (Walk entry = begin(); entry != end(); ++entry)
        if (!rejects.chkreject((mask & ~RejectBit::Report) | RejectBit::Count, entry->entity))
            del_ind(entry.place(), unhighlight);
    if (mask & RejectBit::Report)
        rejects.print();
    return !is_empty();
}

// Reasons of applications

std::vector<const ZrRejectFunction*>* reasonsOfApplications(ZrApDocument* document)
{
    // Null for a null document or one of another class. Otherwise the caller gets the document's
    // own list, not a copy, so changes to it count for later checks.
    auto* const own = dynamic_cast<ZrApDocImpDocument*>(document);
    return own ? &own->globals()->part<ApplicationReasons>().functions : nullptr;
}

// RejectErrorHandling

namespace RejectErrorHandling
{

namespace
{
std::vector<ZrRejectEntityReactor*>& reactors()
{
    // Built inside the first reactor's constructor, so it outlives reactors that are static
    // objects themselves.
    static std::vector<ZrRejectEntityReactor*> all;
    return all;
}
} // namespace

ZrRejectEntityReactor::ZrRejectEntityReactor(Callback callback) : m_callback(std::move(callback))
{
    reactors().push_back(this);
}

ZrRejectEntityReactor::~ZrRejectEntityReactor()
{
    std::erase(reactors(), this);
}

// One may end another.
void ZrRejectEntityReactor::sendNotification(const ZrRejEntHandler& handler, ZrString message,
                                             bool wasPickedFirst)
{
    if (reactors().empty())
        return;
    const ErrorResources results{handler.warningIdMap(), handler.rejectErrors(), handler.rejectCounts(),
                                 message.trim(L" \n") + L"\n", wasPickedFirst};
    // A reactor may change the list while it is told, so the loop runs over a copy; one that is
    // added meanwhile waits for the next message.
    for (const ZrRejectEntityReactor* reactor : std::vector<ZrRejectEntityReactor*>(reactors()))
        if (std::ranges::find(reactors(), reactor) != reactors().end())
            reactor->send(results);
}

} // namespace RejectErrorHandling
