// Files that commands write. Behind a refused one a script means by their names none that was there before.
#pragma once

#include "runtime/ZrString.h"

// What a command that begins has for answers names the file.
class FileOfCommand
{
public:
    explicit FileOfCommand(const ZrString& command);
    void miss() const; // the command was refused

private:
    const ZrString m_command, m_answers;
};

void missFileOf(const ZrString& command, const ZrString& answers);
void missFileOfUnknown(const ZrString& name); // a command that isn't there
