// Sets a running prompt aside while something else asks the user, and puts it back as it was.
#pragma once

#include <memory>

#include "base/forward.h"
#include "runtime/status.h"

class InputState
{
public:
    explicit InputState(bool saveNow);
    virtual ~InputState();
    InputState(const InputState&) = delete;
    InputState& operator=(const InputState&) = delete;

    virtual Zorv::ErrorStatus save();
    virtual Zorv::ErrorStatus restore();
    bool saved() const { return m_saved != nullptr; }

private:
    struct Saved;
    std::unique_ptr<Saved> m_saved;
};

// The same for code of the application's context that may ask while a command waits.
class CZrApplicationContextInputMgr : private InputState
{
public:
    explicit CZrApplicationContextInputMgr(bool enter);
    ~CZrApplicationContextInputMgr() override;

    void saveInputState();
    void restoreInputState();
};

// The throat is paused for input by hand, or runs something in between.
class InputRequestSetter
{
public:
    explicit InputRequestSetter(bool paused);
    ~InputRequestSetter();
    InputRequestSetter(const InputRequestSetter&) = delete;
    InputRequestSetter& operator=(const InputRequestSetter&) = delete;

private:
    CCmdThroat* const m_throat;
    const bool m_before;
};

class CalledFromMainCmdLoopSetter
{
public:
    explicit CalledFromMainCmdLoopSetter(int value);
    ~CalledFromMainCmdLoopSetter();
    CalledFromMainCmdLoopSetter(const CalledFromMainCmdLoopSetter&) = delete;
    CalledFromMainCmdLoopSetter& operator=(const CalledFromMainCmdLoopSetter&) = delete;

private:
    ZrApDocument* const m_document;
    int m_before = 0;
};
