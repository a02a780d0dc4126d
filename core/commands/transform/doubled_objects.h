#pragma once

#include "database/stub.h"

// What a command adds to the drawing from here on, and whether it lies exactly on the same things there: a
// middle line that was mirrored on itself, the hub of what goes round, posts that were set twice. Nobody sees
// these, but they are cut twice, and stand twice in lists.
class AddedObjects
{
public:
    AddedObjects();
    void tellOfDoubled() const;

private:
    const ZrDbObjectId m_space;
    const ZrDbStub* const m_before; // the newest of them; null: there was nothing
};
