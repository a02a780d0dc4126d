/*
 * Brings a drawing's changed actions up to date in rounds, each action behind those whose results
 * it reads. They wait in a list kept with the database; evaluateTopLevelNetwork() hands it to an
 * Evaluation, Order adds the readers and sorts, and those marked as changed are run. What an
 * action changes marks further ones, which run later in the same round or in the next. The
 * callback tells whether objects or rules give way, and a report keeps the first failure for the
 * caller and for getLastReport().
 */
#include "database/ZrDbAssocManager.h"

#include <algorithm>
#include <memory>
#include <set>
#include <utility>
#include <vector>

#include "database/assoc/action_data.h"
#include "database/host/texts.h"
#include "database/losses.h"
#include "database/message_names.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpDatabase.h"

using Status = Zorv::ErrorStatus;
using Report = ZrDbAssocEvaluationErrorReport;
using zr::seen;

// Made on first use. evaluateTopLevelNetwork() doesn't call this but takes a missing one to mean
// that nothing waits.
zr::AssocEvaluation& zr::evaluationOf(ZrDbImpDatabase* database)
{
    if (!database->evaluation)
        database->evaluation = std::make_unique<AssocEvaluation>();
    return *database->evaluation;
}

// ---- Who looks on

DocumentEvaluationCallback::DocumentEvaluationCallback(const wchar_t* commandName)
    : m_commandName(ZrString(commandName ? commandName : L"").makeUpper())
{
    // So "#trim" is compared as "TRIM". A null name has become an empty one and matches no
    // command.
    if (m_commandName.starts_with(L"#"))
        m_commandName = m_commandName.substr(1);
}

// These commands change where objects end. Solving the old rules could undo that, so here the
// rules adapt to the objects.
ZrDbAssocEvaluationCallback::Mode DocumentEvaluationCallback::evaluationMode() const
{
    static constexpr const wchar_t* cutting[] = {L"BREAK",  L"BREAKATPOINT", L"TRIM",
                                                 L"EXTEND", L"CHAMFER",      L"FILLET"};
    const auto isIt = [&](const wchar_t* each) { return m_commandName == each; };
    return std::ranges::any_of(cutting, isIt) ? ActionsAdapt : ObjectsFollow;
}

zr::ObjectInUse::ObjectInUse(ZrDbAssocEvaluationCallback& callback, ZrDbAssocAction& action,
                             ZrDbObjectId object, bool modifies)
{
    // The callback may supply an object of its own. It isn't opened here then and mustn't be
    // closed here either, which m_isOpen tells the destructor.
    callback.beginActionEvaluationUsingObject(&action, object, modifies, m_entity);
    if (!m_entity)
        m_isOpen = zrdbOpenObject(m_entity, object, modifies ? ZrDb::kForWrite : ZrDb::kForRead) == Zorv::eOk;
}

zr::ObjectInUse::~ObjectInUse()
{
    if (m_isOpen)
        m_entity->close();
}

// ---- Reports

void Report::setActionEvaluationStatus(ZrDbObjectId action, Zorv::ErrorStatus status)
{
    // For each action the latest status is kept, but the error is that of the first failure, since
    // later ones may just follow from it.
    m_actions[action] = status;
    if (status != Zorv::eOk && isOkErrorStatus()) {
        m_error = status;
        m_failed = action;
    }
}

Report::Status Report::getEvaluationStatus(Zorv::ErrorStatus& error) const
{
    error = m_error;
    return isOkErrorStatus() ? Ok : seen<ZrDbAssocVariable>(m_failed) ? ExpressionFailed : ConstraintsFailed;
}

bool Report::onlyConstraintsRelatedActionHasEvaluated() const
{
    // An id without a class doesn't count against the answer, and a report without actions gives
    // true.
    return std::ranges::all_of(m_actions, [](const auto& each) {
        const ZrRxClass* const kind = each.first.objectClass();
        return !kind || kind->isDerivedFrom(ZrDbAssocNetwork::desc()) ||
               kind->isDerivedFrom(ZrDbAssoc2dConstraintGroup::desc()) ||
               kind->isDerivedFrom(ZrDbAssocVariable::desc());
    });
}

// The reference is to the drawing's own report, which the next evaluation overwrites. Copy it to
// compare two runs.
const Report& Report::getLastReport(const ZrDbDatabase* database)
{
    static const Report none;
    return database && database->imp()->evaluation ? database->imp()->evaluation->last : none;
}

// ---- Evaluation

namespace
{
// Actions behind those whose results they read.
class Order
{
public:
    // An action is put down after its readers, and reversing sets it before them. If B reads A and
    // C reads B, the walk puts down C, B, A, and the result is A, B, C.
    explicit Order(const ZrDbObjectIdArray& first)
    {
        for (const ZrDbObjectId each : first)
            visit(each);
        std::ranges::reverse(m_actions);
    }
    const std::vector<ZrDbObjectId>& actions() const { return m_actions; }
    bool isInCircle(ZrDbObjectId action) const { return m_circles.contains(action); }

private:
    struct Step {
        ZrDbObjectId action;
        std::vector<ZrDbObjectId> readers;
        std::size_t next;
    };

    // Down to the last reader, then back. Chains of files can be long, so it doesn't call itself.
    void visit(ZrDbObjectId first)
    {
        begin(first);
        while (!m_path.empty()) {
            Step& step = m_path.back();
            if (step.next < step.readers.size()) {
                // begin() may grow m_path and leave step dangling, so next is raised before the
                // call and step isn't touched after it.
                begin(step.readers[step.next++]);
            } else {
                m_actions.push_back(step.action);
                m_path.pop_back();
            }
        }
    }

    void begin(ZrDbObjectId action)
    {
        // An action that is on the path already closes a circle from there down: with A, B, C on
        // the path and C leading back to B, B and C are marked and A isn't. One met before isn't
        // walked again.
        const auto onPath = std::ranges::find(m_path, action, &Step::action);
        std::for_each(onPath, m_path.end(), [this](const Step& each) { m_circles.insert(each.action); });
        if (m_known.insert(action).second)
            m_path.push_back({action, readersOf(action), 0});
    }

    // Of the action itself, as of a variable, and of what it changes. Who changes the same objects has no
    // place before or behind it.
    static std::vector<ZrDbObjectId> readersOf(ZrDbObjectId id)
    {
        std::set<ZrDbObjectId> readers;
        const auto* const action = seen<ZrDbAssocAction>(id);
        const auto addOf = [&](const ZrDbObject* object) {
            ZrDbObjectIdArray dependencies;
            // The search also finds dependencies that read and write, so the access is compared
            // again below. Otherwise two constraint groups on the same line would each stand
            // behind the other and count as a circle.
            ZrDbAssocDependency::getDependenciesOnObject(object, true, false, dependencies);
            for (const ZrDbObjectId each : dependencies)
                if (const auto* const dependency = seen<ZrDbAssocDependency>(each);
                    dependency && dependency->access() == ZrDbAssocDependency::Reads)
                    readers.insert(dependency->ownerId());
        };
        addOf(action);
        if (action)
            for (const ZrDbObjectId each : action->dependencies())
                if (const auto* const own = seen<ZrDbAssocDependency>(each);
                    own && own->access() & ZrDbAssocDependency::Writes)
                    addOf(seen<ZrDbObject>(own->dependentOnObject()));
        return {readers.begin(), readers.end()};
    }

    std::vector<ZrDbObjectId> m_actions;
    std::vector<Step> m_path;
    std::set<ZrDbObjectId> m_known, m_circles;
};

class Evaluation
{
public:
    // The database must have its evaluation by now; the caller has checked that.
    Evaluation(ZrDbDatabase& database, ZrDbAssocEvaluationCallback& callback)
        : m_state(*database.imp()->evaluation), m_callback(callback)
    {
        if (m_state.hasNewActions)
            findNewActions(database);
    }

    Status run()
    {
        constexpr int mostRounds = 10; // actions that change the same objects may never agree
        for (int round = 0; !m_state.changed.isEmpty(); ++round) {
            // The list is emptied before the round, so actions that change during it gather for
            // the next. Rounds 0 to 9 evaluate. Round 10 lets what still waits fail, and clearing
            // the list then ends the loop.
            runInOrder(std::exchange(m_state.changed, {}), round == mostRounds);
            if (round == mostRounds)
                m_state.changed.clear();
        }
        m_state.last = m_report;
        Status error = Zorv::eOk;
        m_report.getEvaluationStatus(error);
        return error;
    }

private:
    // They may still wait for their network.
    void findNewActions(ZrDbDatabase& database) const
    {
        const auto* const blocks = seen<ZrDbSymbolTable>(database.tableId(SymbolKind::Block));
        for (int i = 0; i < blocks->recordCount(); ++i) {
            const auto* const block = seen<ZrDbObject>(blocks->idAt(i));
            const ZrDbObjectId id =
                block ? zrdbAttached(block, ZrDbAssocNetwork::dictionaryKey) : ZrDbObjectId();
            const ZrDbObjectPointer<ZrDbAssocNetwork> network(id, ZrDb::kForWrite);
            if (!network)
                continue;
            network->connect();
            for (const ZrDbObjectId each : network->getActions())
                if (const auto* const action = seen<ZrDbAssocAction>(each);
                    action && action->status() == ZrDbAssocStatus::Changed) {
                    // The status is Changed already, but setting it again puts the action on the
                    // waiting list, which setStatus() can't do while the action has no database.
                    action->setStatus(ZrDbAssocStatus::Changed);
                    m_state.hasNewActions = false;
                }
        }
    }

    void runInOrder(const ZrDbObjectIdArray& changed, bool neverEnds)
    {
        // Order finds readers through reactors and owners, so the links of the waiting actions
        // have to stand before it is built.
        for (const ZrDbObjectId each : changed)
            if (const ZrDbObjectPointer<ZrDbAssocAction> action(each, ZrDb::kForWrite); action)
                action->connect();
        const Order order(changed);
        for (const ZrDbObjectId each : order.actions()) {
            const ZrDbObjectPointer<ZrDbAssocAction> action(each, ZrDb::kForWrite);
            // Order also holds readers that may turn out unaffected. They are skipped unless an
            // action before them has marked them as changed.
            if (!action || action->status() != ZrDbAssocStatus::Changed)
                continue;
            // An action earlier in this round may have queued this one again; running it now
            // covers that, and no further round is needed for it.
            m_state.changed.removeFirst(each);
            run(*action, neverEnds || order.isInCircle(each));
        }
    }

    void run(ZrDbAssocAction& action, bool isHopeless)
    {
        // The flag stays up until the callback has ended, so the action's own changes don't wake
        // it. A hopeless action isn't evaluated and fails with eDependsOnItself. Neither of the
        // two final statuses queues it, so a failed action rests until something changes again.
        zr::dataOf(&action).isRunning = true;
        m_callback.beginActionEvaluation(&action);
        const Status status = isHopeless ? Zorv::eDependsOnItself : action.evaluate(m_callback);
        m_callback.endActionEvaluation(&action);
        action.setStatus(status == Zorv::eOk ? ZrDbAssocStatus::UpToDate : ZrDbAssocStatus::Failed);
        m_report.setActionEvaluationStatus(action.objectId(), status);
        zr::dataOf(&action).isRunning = false;
    }

    zr::AssocEvaluation& m_state;
    ZrDbAssocEvaluationCallback& m_callback;
    Report m_report;
};
} // namespace

Status ZrDbAssocManager::evaluateTopLevelNetwork(ZrDbDatabase* database,
                                                 ZrDbAssocEvaluationCallback* callback)
{
    if (!database || !database->imp()->evaluation)
        return Zorv::eOk;
    const zr::AssocEvaluation& state = *database->imp()->evaluation;
    // New actions may not be on the list yet, so an empty list alone is no reason to stop.
    if (state.changed.isEmpty() && !state.hasNewActions)
        return Zorv::eOk;
    // Stands in for a missing callback, so the code behind it needn't test for null.
    ZrDbAssocEvaluationCallback nobody;
    return Evaluation(*database, callback ? *callback : nobody).run();
}

void zrdbTriggerAssocNetworkEvaluation(ZrDbDatabase* database, const wchar_t* command)
{
    if (!database || !database->imp()->evaluation)
        return;
    DocumentEvaluationCallback callback(command);
    // The result is eOk when nothing waited, so an earlier failure isn't told again after each
    // command.
    if (const Status status = ZrDbAssocManager::evaluateTopLevelNetwork(database, &callback);
        status != Zorv::eOk)
        zrdbTellLoss(
            ZrString::format(zr::databaseText(Message::RulesAreBroken), zorvErrorStatusText(status)));
}
