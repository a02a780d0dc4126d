// Steps through the borders and names in a file of undo records, the newest first, without undoing anything.
#pragma once

#include <utility>

#include "database/classic_files.h"
#include "database/ZrDbImpUndoController.h"
#include "runtime/ZrString.h"

class ControlRecords
{
public:
    explicit ControlRecords(AFILE* file, bool withVariables = false)
        : m_file(file), m_before(file ? file->tell() : 0), m_position(m_before),
          m_withVariables(withVariables)
    {
    }
    ~ControlRecords()
    {
        if (m_file)
            m_file->seek(m_before);
    }
    ControlRecords(const ControlRecords&) = delete;
    ControlRecords& operator=(const ControlRecords&) = delete;

    bool previous();    // false at the start of the file
    bool previousAny(); // record of any kind
    long long position() const { return m_position; }
    bool isControl() const; // a border or a name, no change
    bool has(int flags) const { return isControl() && (m_code & flags) != 0; }
    bool hasChangedObject() const; // which is no longer as it was
    bool isWithoutEffect() const;  // a border within a step, or of an object that was only touched
    bool isAnswer();               // what a command remembers of its last one
    bool isVariable() const;       // a setting was changed; only met when asked for
    ZrString variable();           // its name
    ZrString name();               // of the step, with its tag
    void replaceBy(int flags);     // a border or name is another one from now on
    bool hasPassedChanges() const { return m_hasPassedChanges; }                  // on the way to this one
    bool takePassedChanges() { return std::exchange(m_hasPassedChanges, false); } // and counts anew

private:
    AFILE* m_file;
    const long long m_before;
    long long m_position;
    const bool m_withVariables;
    unsigned short m_code = 0;
    bool m_hasPassedChanges = false;
};
