// Traces are notes of others over a drawing. A module keeps them and tells how they are; here stands what has
// changed about them since the activity log last looked.
#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string>
#include <vector>

struct TolvanTraceInfo {
    std::wstring traceId, name, layout;
    bool editOnly = false; // that it came or went counts as an edit of the drawing's traces
    std::wstring markupPath = {};
};

struct TolvanTraceEditInfo {
    std::wstring traceId;
    std::wstring operation; // "Create", "Edit", "Rename" or "Delete"
    std::chrono::system_clock::time_point time;
    bool editOnly = false;
    std::wstring oldName = {}; // of a renamed one
};

class TraceStateCaptureUtility
{
public:
    using Traces = std::vector<TolvanTraceInfo>;
    using Edits = std::vector<TolvanTraceEditInfo>; // the latest first, back to the first one ever

    struct TraceDiff {
        enum Op { Created, Deleted, Renamed, Edited } op;
        std::wstring name, layout, oldName, markupPath;
        std::chrono::system_clock::time_point time;
    };

    void capture(const Traces& traces, const Edits& edits, bool initial);
    void captureMarkupImport(const std::wstring& traceId, const std::wstring& markupPath);

    std::vector<TraceDiff> diff() const; // none while nobody has told how the traces are now
    void reset();                        // the next difference counts from here

private:
    struct State {
        std::map<std::wstring, TolvanTraceInfo> traces;
        Edits edits; // the latest last
    };
    Edits newEdits() const;
    void addRenamed(std::vector<TraceDiff>& changes, const Edits& edits) const;
    void addUnlogged(std::vector<TraceDiff>& changes, const State& from, const State& to,
                     TraceDiff::Op op) const;

    State m_initial;
    std::optional<State> m_current;
    std::map<std::wstring, std::wstring> m_markupImports; // files, by the trace that shows them
};
