// Keeps out of a selection what a command can't take, and tells the user why.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <vector>

#include "base/forward.h"
#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"
#include "selected/selection_codes.h"

class ZrDbEntity;

// One candidate of a selection.
class RejInfo
{
public:
    RejInfo(ZrDbObjectId id, int mask, int selectionType) : id(id), mask(mask), selectionType(selectionType)
    {
    }
    ~RejInfo();
    RejInfo(const RejInfo&) = delete;
    RejInfo& operator=(const RejInfo&) = delete;

    const ZrDbObjectId id;
    const int mask;                   // RejectBit
    const int selectionType;          // LNSEL_TYP
    const ZrDbEntity* entity() const; // open for reading from the first call on; null when it can't be opened

private:
    mutable ZrDbEntity* m_entity = nullptr;
};

// A reason of an application's own. It belongs to the application, which takes it back before it ends.
class ZrRejectFunction
{
public:
    virtual ~ZrRejectFunction() = default;
    virtual bool DoReject(const RejInfo& candidate) const = 0; // true: the object may be taken
    virtual ZrString getOneEntityString() const { return {}; }
    virtual ZrString getMultipleEntitiesString() const { return {}; } // with a place for the number
    virtual ZrString getOneObjectString() const { return {}; }
};
using ZrCustomRejectFunction = ZrRejectFunction;

class ZrRejEntHandler
{
public:
    using Texts = std::map<int, std::vector<ZrString>>; // by RejectBit; those of applications follow

    // True: the object may be taken. With RejectBit::Count a refusal is remembered for print, with
    // RejectBit::Report the user is told at once.
    bool chkreject(int mask, ZrDbObjectId entity, int selectionType = LNSEL_NONE);
    void reset();
    void print(); // one line for each reason
    int refusals() const;
    int explainedRefusals() const { return m_explained; } // of which print says something

    const std::map<int, ZrString>& warningIdMap() const { return m_warningIds; }
    const Texts& rejectErrors() const { return m_errors; }    // of each object
    const Texts& rejectCounts() const { return m_summaries; } // what print has said

private:
    void refuse(int mask, int index, bool isExplained, const ZrString& text);

    static constexpr int mostReasons = 32;
    std::array<int, mostReasons> m_counts{};
    int m_explained = 0;
    std::map<int, ZrString> m_warningIds;
    Texts m_errors, m_summaries;
};

// Commands that tell in their own way which objects were refused.
namespace RejectErrorHandling
{

struct ErrorResources {
    std::map<int, ZrString> warningIds;
    ZrRejEntHandler::Texts rejectErrors, rejectCounts;
    ZrString message;    // how many objects were found
    bool wasPickedFirst; // before the command
};

class ZrRejectEntityReactor
{
public:
    using Callback = std::function<void(const ErrorResources&)>;

    explicit ZrRejectEntityReactor(Callback callback); // hears of selections as long as it lives
    ~ZrRejectEntityReactor();
    ZrRejectEntityReactor(const ZrRejectEntityReactor&) = delete;
    ZrRejectEntityReactor& operator=(const ZrRejectEntityReactor&) = delete;

    void send(const ErrorResources& results) const { m_callback(results); }
    static void sendNotification(const ZrRejEntHandler& handler, ZrString message, bool wasPickedFirst);

private:
    Callback m_callback;
};

} // namespace RejectErrorHandling

// Those that programs have added. Null: the document has gone.
std::vector<const ZrRejectFunction*>* reasonsOfApplications(ZrApDocument* document);
