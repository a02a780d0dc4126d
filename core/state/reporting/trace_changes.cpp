/*
 * Finds out what happened to traces between two captured states. capture fills the initial or the
 * current state, reset makes the current one the initial, and diff compares them. It goes by the
 * new entries of the edit log first, then adds renamed, new and missing traces that the log
 * doesn't explain. Without a current state there are no changes.
 */
#include "reporting/trace_changes.h"

#include <algorithm>
#include <tuple>

using std::chrono::system_clock;
using Diff = TraceStateCaptureUtility::TraceDiff;

namespace
{
// Traces that are editOnly are never reported as created or deleted; both count as edits. An
// operation not named here gives nothing, and diff passes over it.
std::optional<Diff::Op> opOf(const TolvanTraceEditInfo& edit, bool editOnly)
{
    if (edit.operation == L"Rename")
        return Diff::Renamed;
    if (edit.operation == L"Edit")
        return Diff::Edited;
    if (edit.operation == L"Create")
        return editOnly ? Diff::Edited : Diff::Created;
    if (edit.operation == L"Delete")
        return editOnly ? Diff::Edited : Diff::Deleted;
    return std::nullopt;
}

// The first edit of a new trace belongs to its making.
void dropFirstEdits(TraceStateCaptureUtility::Edits& edits)
{
    // Erasing the element after edit leaves edit valid. Of Create, Edit, Edit for one trace the
    // first Edit goes; the loop then moves on to the second, which stays as a change of its own.
    for (auto edit = edits.begin(); edit != edits.end(); ++edit)
        if (const auto next = edit + 1; edit->operation == L"Create" && next != edits.end() &&
                                        next->operation == L"Edit" && next->traceId == edit->traceId)
            edits.erase(next);
}
} // namespace

void TraceStateCaptureUtility::capture(const Traces& traces, const Edits& edits, bool initial)
{
    // The first capture that isn't initial makes the current state; later ones add to it.
    State& state = initial ? m_initial : m_current ? *m_current : m_current.emplace();
    // Traces are merged by identifier, so those from an earlier capture of this state stay, while
    // the edits below are replaced as a whole.
    for (const TolvanTraceInfo& trace : traces)
        state.traces.insert_or_assign(trace.traceId, trace);
    // Turned round, because newEdits takes the known entries to stand at the front.
    state.edits.assign(edits.rbegin(), edits.rend());
}

void TraceStateCaptureUtility::captureMarkupImport(const std::wstring& traceId,
                                                   const std::wstring& markupPath)
{
    m_markupImports[traceId] = markupPath;
}

void TraceStateCaptureUtility::reset()
{
    // Without a current state the initial one stays as it is.
    if (m_current)
        m_initial = std::move(*m_current);
    m_current.reset();
}

std::vector<Diff> TraceStateCaptureUtility::diff() const
{
    std::vector<Diff> changes;
    if (!m_current)
        return changes;
    const Edits edits = newEdits();
    for (const TolvanTraceEditInfo& edit : edits) {
        const auto now = m_current->traces.find(edit.traceId), before = m_initial.traces.find(edit.traceId);
        const bool isNow = now != m_current->traces.end(), wasBefore = before != m_initial.traces.end();
        // A trace that is gone takes its name and layout from the initial state.
        const TolvanTraceInfo trace = isNow ? now->second : wasBefore ? before->second : TolvanTraceInfo();
        const auto op = opOf(edit, trace.editOnly);
        // A trace that was made and deleted between the captures is in neither state, so there is
        // no name to report.
        if (!op || (edit.operation == L"Delete" && !isNow && !wasBefore))
            continue;
        Diff change{*op, trace.name, trace.layout, {}, {}, edit.time};
        if (change.op == Diff::Renamed)
            change.oldName = edit.oldName;
        else if (const auto file = m_markupImports.find(edit.traceId);
                 edit.operation != L"Delete" && file != m_markupImports.end())
            change.markupPath = file->second;
        changes.push_back(std::move(change));
    }
    // These come after the loop because they add only what isn't told yet: addRenamed checks the
    // edits, addUnlogged the changes so far. Swapping the two states turns the search for new
    // traces into one for missing ones.
    addRenamed(changes, edits);
    addUnlogged(changes, m_initial, *m_current, Diff::Created);
    addUnlogged(changes, *m_current, m_initial, Diff::Deleted);
    return changes;
}

// By their time. What happened to several traces at once was one thing that the user did.
TraceStateCaptureUtility::Edits TraceStateCaptureUtility::newEdits() const
{
    // With 3 edits at first and 5 now, the last 2 are new. If the log got shorter, min keeps the
    // start within it and nothing is new.
    const std::size_t known = std::min(m_initial.edits.size(), m_current->edits.size());
    Edits edits(m_current->edits.begin() + static_cast<std::ptrdiff_t>(known), m_current->edits.end());
    for (TolvanTraceEditInfo& edit : edits)
        for (const State* const state : {&*m_current, &m_initial})
            if (const auto trace = state->traces.find(edit.traceId); trace != state->traces.end()) {
                // The current state comes first in the list, and the break keeps the initial one
                // from overriding it.
                edit.editOnly = trace->second.editOnly;
                break;
            }
    // Must come before sorting, as it needs a Create and its Edit side by side as they were
    // logged.
    dropFirstEdits(edits);
    // false sorts before true, so among edits of one time an ordinary trace precedes an editOnly
    // one, and unique keeps that first one. Times 5, 5 and 7 leave two edits.
    std::ranges::stable_sort(
        edits, {}, [](const TolvanTraceEditInfo& edit) { return std::tuple(edit.time, edit.editOnly); });
    const auto rest = std::ranges::unique(edits, {}, &TolvanTraceEditInfo::time);
    edits.erase(rest.begin(), rest.end());
    return edits;
}

void TraceStateCaptureUtility::addRenamed(std::vector<Diff>& changes, const Edits& edits) const
{
    for (const auto& [id, trace] : m_current->traces) {
        const auto before = m_initial.traces.find(id);
        const auto tellsIt = [&](const TolvanTraceEditInfo& edit) {
            return edit.traceId == id && edit.operation == L"Rename";
        };
        // Looks only at the edits that newEdits kept: a rename dropped there because it shared its
        // time with another edit is still found here by the names.
        if (before != m_initial.traces.end() && !trace.editOnly && before->second.name != trace.name &&
            std::ranges::none_of(edits, tellsIt))
            changes.push_back(
                {Diff::Renamed, trace.name, trace.layout, before->second.name, {}, system_clock::now()});
    }
}

// Traces that came or went although no edit says so. They did it before this moment.
void TraceStateCaptureUtility::addUnlogged(std::vector<Diff>& changes, const State& from, const State& to,
                                           Diff::Op op) const
{
    // Whole seconds less one: at 12:00:05.7 this gives 12:00:04.
    const auto justBefore =
        std::chrono::floor<std::chrono::seconds>(system_clock::now()) - std::chrono::seconds(1);
    for (const auto& [id, trace] : to.traces) {
        const Diff change{trace.editOnly ? Diff::Edited : op, trace.name, trace.layout, {}, {}, justBefore};
        // Goes by operation and name, so what the log already told isn't repeated.
        const auto isSame = [&](const Diff& other) {
            return other.op == change.op && other.name == change.name;
        };
        if (!from.traces.contains(id) && std::ranges::none_of(changes, isSame))
            changes.push_back(change);
    }
}
