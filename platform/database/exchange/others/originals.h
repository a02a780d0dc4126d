// Objects of other programs that say more than their class here holds keep the groups that they came with,
// and go back with these as long as nobody has changed what they hold here.
#pragma once

#include "database/exchange/fields.h"

namespace zr
{

bool saysMoreThanHeld(const ObjectGroups& from);
// Some have single groups that go back whatever becomes of them: see kept_groups.inc.
bool hasKeptGroups(const ObjectGroups& from);
std::vector<SetAside> keptGroups(const ZrDbObject& object);

// When its whole file is in. The release is the file's, with the letters of its program: "XY1015".
enum class Writer { ThisProgram, Another }; // of the file: this one gives back what it had kept, too
void keepOriginal(ZrDbObject& object, const ObjectGroups& from, std::string_view release, Writer writer);

// Blocks and styles that these groups name: they stay with the object.
ZrDbObjectIdArray symbolsOfOriginal(const ZrDbObject& object);

bool hasOriginal(const ZrDbObject& object); // it came from another program, whatever has become of it
bool hasChanged(const ZrDbObject& object);  // since then, if it has

// The groups behind its type and its common properties, for a file of that release. False: it has become
// something else, or that file's readers may not know them.
bool findOriginal(const ZrDbObject& object, std::string_view release, GroupWriter& groups);

// Its groups as a binary file, whatever has become of it since: numbers and flags can be read from there, but
// neither places nor what is named. Empty: it has none.
std::string numbersOfOriginal(const ZrDbObject& object);

} // namespace zr
