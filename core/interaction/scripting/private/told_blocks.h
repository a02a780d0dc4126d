// Lists of symbols in references name their blocks as the drawing there does. Another block may have that
// name here: who makes a symbol of such a list would get that one.
#pragma once

#include <map>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

struct resbuf;

class ToldBlocks
{
public:
    static ToldBlocks& ofDocument();

    void note(ZrDbObjectId object);             // whose list a program gets
    bool isOtherHere(const resbuf* list) const; // what it names looks otherwise in its own drawing

private:
    ZrDbObjectId blockMeantBy(const resbuf* list) const;

    std::map<ZrString, ZrDbObjectId> m_ofReferences; // by their names in capitals, as lists told them last
};
