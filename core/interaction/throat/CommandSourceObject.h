// The object of which a command makes others, as long as it does. Whoever hears of new objects asks for it.
#pragma once

#include "base/forward.h"
#include "runtime/ZrDbObjectId.h"

class CommandSourceObject
{
public:
    explicit CommandSourceObject(ZrDbObjectId source);
    ~CommandSourceObject();
    CommandSourceObject(const CommandSourceObject&) = delete;
    CommandSourceObject& operator=(const CommandSourceObject&) = delete;

    static ZrDbObjectId currentCommandSourceObjectId(); // in the current document; null: there is none

private:
    const ZrApDocument* const m_document;
    const ZrDbObjectId m_source;
};
