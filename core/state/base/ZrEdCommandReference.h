// Remembers a command without keeping it: reads null once the command is gone.
#pragma once

#include <memory>

class ZrEdCommand;

class ZrEdCommandReference
{
public:
    ZrEdCommandReference() = default;
    explicit ZrEdCommandReference(ZrEdCommand* command);

    ZrEdCommand* command() const { return m_cell ? *m_cell : nullptr; }
    void release() { m_cell.reset(); }
    void commandIsGone(); // for all copies

private:
    std::shared_ptr<ZrEdCommand*> m_cell;
};
