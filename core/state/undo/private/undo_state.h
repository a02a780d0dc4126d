// What the sources of the undo controller share.
#pragma once

#include <limits>
#include <optional>
#include <utility>
#include <vector>

#include "documents/ZrApDocImpDocument.h"
#include "notices/ZrUndoRedoReactorManagerImp.h"
#include "undo/undo_readers.h"
#include "undo/undo_records.h"
#include "undo/ZrDocUndoController.h"

// Where a mode record's value stands.
struct UndoLocation {
    short registration = -1; // -1: nowhere
    int number = 0;          // of the block
    int offset = 0;

    bool isThere() const { return registration >= 0; }
};
UndoLocation findUndoLocation(ZrApDocument* document, const void* address, int size);
void* resolveUndoLocation(ZrApDocument* document, const UndoLocation& location, int size); // null: gone

// DBMOD as it was before each change that set more of its bits, and how long the history was then: whoever
// takes all changes back has a drawing as it was saved.
class ChangeMarks
{
public:
    void wasSaved(long long length)
    {
        m_savedAt = length;
        m_marks.clear();
        m_undone.clear();
    }
    void changes(long long length, int bitsBefore)
    {
        m_marks.push_back({length, bitsBefore, 0});
        m_undone.clear();
    }
    void isCutTo(long long length) // what stood behind it has changed nothing
    {
        if (isBeforeSave(length))
            m_savedAt = length;
    }
    void forget() { wasSaved(never); } // something changed that can't be undone
    bool isBeforeSave(long long length) const { return length < m_savedAt && m_savedAt < never; }
    // Nothing: as it is now.
    std::optional<int> undoneTo(long long length, int bitsNow)
    {
        std::optional<int> bits;
        for (; !m_marks.empty() && m_marks.back().length >= length; m_marks.pop_back()) {
            m_undone.push_back(m_marks.back());
            m_undone.back().bitsAfter = bits.value_or(bitsNow);
            bits = m_marks.back().bitsBefore;
        }
        return bits;
    }
    std::optional<int> redoneTo(long long length)
    {
        std::optional<int> bits;
        for (; !m_undone.empty() && m_undone.back().length < length; m_undone.pop_back()) {
            m_marks.push_back(m_undone.back());
            bits = m_undone.back().bitsAfter;
        }
        if (bits || !m_marks.empty() || length <= m_savedAt)
            return bits;
        m_marks.push_back({m_savedAt, 0, 0}); // it was saved without what comes back now
        return DbMod::Entities;
    }

private:
    static constexpr long long never = std::numeric_limits<long long>::max();
    struct Mark {
        long long length;
        int bitsBefore, bitsAfter; // the latter of those that are undone
    };
    long long m_savedAt = 0;
    std::vector<Mark> m_marks, m_undone;
};

// Where the name of the open step comes from. The outermost source names it.
enum class StepNaming { None, Macro, Menu, Program, Command };

// A list program that runs. Its commands are steps that it may take back one by one; at its end they are one.
struct ProgramStep {
    static constexpr long long nowhere = -1;
    long long from = nowhere;   // where its first step stands
    long long undone = nowhere; // where that stood, as long as REDO can bring it back
    std::size_t unwritten = 0;  // steps without change that were there before it
    short groupLevel = 0;       // of the group that it runs in; it may open others
    StepNaming naming = StepNaming::None;
    ZrString name, command;
};

struct ZrDocUndoController::State {
    explicit State(ZrApDocument* document) : document(static_cast<ZrApDocImpDocument*>(document)) {}

    ZrApDocImpDocument* document;
    int sequenceNumber = 0;
    bool writesControls = false;

    // The step that is open, or about to be.
    bool scanClosed = true;
    bool scanStarted = false; // its border is still to be written
    bool isForgotten = false; // and nothing was written since: it only took steps back
    bool autoGroupPending = false;
    bool groupClosePending = false;
    bool isLeftOut = false;     // nothing of it is recorded
    long long redoKeptFrom = 0; // by what was written since, if it leaves objects alone
    // Names of the newest steps, which changed nothing: kept out of the file, they leave REDO what was
    // undone.
    std::vector<ZrString> unwritten;
    // They stand before the open step, as that has written something.
    std::vector<ZrString> written;
    long long writtenFrom = 0;
    StepNaming naming = StepNaming::None;
    ZrString name;
    ZrString command;         // its global name; empty: no command began it
    bool leavesSheet = false; // it shows another one, which is all that it does
    std::optional<ProgramStep> program;
    bool isInGroup = false; // that is undone, and said as a whole
    ZrString groupName;     // its oldest command

    ChangeMarks marks;
    unsigned short effects = 0; // UndoMode, gathered while an undo runs for the refresh after it

    ZrUndoRedoReactorManagerImp listeners;
};

// A run of these is undone as one.
namespace StepTag
{
inline constexpr const wchar_t* Zoom = L".....z";
inline constexpr const wchar_t* Pan = L".....p";
inline constexpr const wchar_t* Layer = L".....l";
} // namespace StepTag
ZrString tagOf(const ZrString& command, const ZrString& name); // empty: none
ZrString wordOfGesture(const ZrString& name); // of the wheel and its like: the command that does the same
enum class StepRun { None, View, Layer, SpaceMouse };
StepRun takeTag(ZrString& name); // off the name
bool isGrouped(StepRun run);     // the user wants such runs as one step
// How many steps the next count steps really are, with runs counted whole.
int widenByRuns(AFILE* file, int count, bool isRedo);
