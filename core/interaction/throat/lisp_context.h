// Where a list program stands that was interrupted by the command that it asked for: its phase, and which of
// its functions are active, one inside the other. The bridge to list programs keeps it; each running command
// has its own.
#pragma once

#include <memory>
#include <vector>

using ZrSlFuncId = int;

// One active function. Kinds of functions check here whether they may be called, or returned to, now.
class ZrSlFuncState
{
public:
    explicit ZrSlFuncState(ZrSlFuncId id) : m_id(id) {}
    virtual ~ZrSlFuncState() = default;
    virtual void validateCaller() const {}
    virtual void validateReturner() const {}
    ZrSlFuncId functionId() const { return m_id; }

private:
    ZrSlFuncId m_id;
};

class ZrSlContext
{
public:
    enum State : int {
        Idle = 1,
        Evaluates = 2,
        Resumes = 4,      // goes on where a command had interrupted it
        InputPending = 8, // has asked for a command whose answers aren't all there
        Interactive = 16, // evaluates what the user has typed: no program answers
    };

    State contextState() const { return m_state; }
    void setContextState(State state); // other values are ignored
    bool saveYourState() const { return m_state == Evaluates || m_state == Interactive; }
    bool restoreYourState() const { return m_state == Resumes; }
    bool inputPending() const { return m_state == InputPending; }

    // Functions by their depth; -1: none is active. Null, or 0, for one that nobody described.
    int callLevel() const { return m_level; }
    ZrSlFuncState* functionState() const { return at(m_level); }
    ZrSlFuncId callerId() const { return idAt(m_level - 1); }
    ZrSlFuncId returnerId() const { return m_level < 0 ? 0 : idAt(m_level + 1); }
    ZrSlFuncState* incrementCallLevel(ZrSlFuncId id);
    void decrementCallLevel(ZrSlFuncId id);
    void throwCallLevel(int level);
    void setFunctionState(std::unique_ptr<ZrSlFuncState> state); // of the active function

private:
    State m_state = Idle;
    int m_level = -1;
    std::vector<std::unique_ptr<ZrSlFuncState>> m_functions;

    int count() const { return static_cast<int>(m_functions.size()); }
    ZrSlFuncState* at(int level) const;
    ZrSlFuncId idAt(int level) const;
};

// A context of its own for what runs while this lives.
class ZrSlContextStacker
{
public:
    ZrSlContextStacker();
    ~ZrSlContextStacker();
    ZrSlContextStacker(const ZrSlContextStacker&) = delete;
    ZrSlContextStacker& operator=(const ZrSlContextStacker&) = delete;

private:
    const ZrSlContext* m_context;
};

ZrSlContext* zredVVC(); // the one that applies now; null: the running command has ended
bool zredPendingCmdCTokens();
