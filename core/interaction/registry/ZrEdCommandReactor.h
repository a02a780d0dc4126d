// Who wants to hear that commands come, start, end and go.
#pragma once

#include "runtime/ZrRxClass.h"
#include "runtime/ZrString.h"

class ZrEdCommand;

// How a command ended.
namespace CommandOutcome
{
inline constexpr int Ended = 0;
inline constexpr int Cancelled = 1;
inline constexpr int Failed = 2;
} // namespace CommandOutcome

class ZrEdCommandEventArgs
{
public:
    explicit ZrEdCommandEventArgs(ZrString groupName, int status = CommandOutcome::Ended)
        : m_groupName(std::move(groupName)), m_status(status)
    {
    }

    const wchar_t* groupName() const { return m_groupName.c_str(); }
    int status() const { return m_status; }
    void setStatus(int status) { m_status = status; }

private:
    ZrString m_groupName;
    int m_status;
};

// A keyword chosen at a command's prompt, in its global form: "_Mode".
class ZrEdCommandKeywordEventArgs : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdCommandKeywordEventArgs)

public:
    explicit ZrEdCommandKeywordEventArgs(ZrString keyword) : m_keyword(std::move(keyword)) {}
    const ZrString& keyword() const { return m_keyword; }

private:
    ZrString m_keyword;
};

// Hears about one command.
class ZrEdCommandReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdCommandReactor)

public:
    virtual void commandWillStart(ZrEdCommand*, ZrEdCommandEventArgs*) {}
    virtual void commandEnded(ZrEdCommand*, ZrEdCommandEventArgs*) {}
    virtual void goodbye(ZrEdCommand*, ZrEdCommandEventArgs*) {}
};

class ZrEdCommandReactor2 : public ZrEdCommandReactor
{
    ZR_RX_MEMBERS(ZrEdCommandReactor2)

public:
    virtual void onCommandKeyword(ZrEdCommand*, ZrEdCommandKeywordEventArgs*) = 0;
};

// Hears about all commands.
class ZrEdCommandStackReactor : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrEdCommandStackReactor)

public:
    virtual void commandAdded(ZrEdCommand*, ZrEdCommandEventArgs*) {}
    virtual void commandRemoved(ZrEdCommand*, ZrEdCommandEventArgs*) {}
    virtual void commandWillStart(ZrEdCommand*, ZrEdCommandEventArgs*) {}
    virtual void commandEnded(ZrEdCommand*, ZrEdCommandEventArgs*) {}
};

// Tells the reactors of the command that runs in the current document.
void zredSendCommandKeywordEvent(ZrEdCommandKeywordEventArgs& args);
