// New objects come into the drawing here, and old ones leave it.
#pragma once

#include "base/forward.h"
#include "database/stub.h"
#include "runtime/status.h"

// What a new object gets from the settings: layer, linetype, colour, lineweight … It is open for writing.
void setEntityDefaultProps(ZrDbEntity* entity);

// The drawing owns the object from then on, and it is closed. On failure the object is gone, and the user has
// been told.
[[nodiscard]] Zorv::ErrorStatus apndrZrDbEntity(ZrDbEntity* entity); // to where the user works
int apndrZrDbEntity(ZrDbEntity* entity, int paper);                  // 0, or -1: failed
Zorv::ErrorStatus moveEntityTo(ZrDbStub* entity, int paper);
Zorv::ErrorStatus moveEntityTo(ZrDbStub* entity, ZrDbObjectId block);

// The object becomes this one, perhaps of another class, and stays who it was.
bool reshape(ZrDbStub* entity, const ZrDbEntity& shape);

// Erases an object and takes it from the display. False: it can't be erased, on a locked layer for example.
bool delent(ZrDbStub* entity);

// Erases an object, or brings an erased one back; also one that can't be seen. False: neither is possible.
bool entdel(ZrDbStub* object);

// Objects that a program hands over one by one: a polyline or a reference, its vertices or attributes, the
// mark of their end. What comes out of turn is refused: the object is gone, and the user has been told.
class AppendStream
{
public:
    enum class Follows { Nothing, Parts };

    Zorv::ErrorStatus appendZrDbEntity(ZrDbEntity* entity, Follows follows = Follows::Nothing);
    bool checkComplexEntity(); // true: one never got its end, and is erased

private:
    Zorv::ErrorStatus appendPart(ZrDbEntity* part);

    ZrDbStub* m_whole = nullptr; // whose parts are coming
};
AppendStream& appendStream(); // of the current document
