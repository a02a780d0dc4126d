// Other programs keep where texts and symbols lie at each scale of annotations in their dictionaries. Here
// they lie at all scales where the file has them itself.
#pragma once

#include <set>

class ZrDbImpDatabase;
class ZrDbStub;

namespace zr
{

int countWithSeveralPlaces(ZrDbImpDatabase& drawing);
// What was moved, or copied elsewhere, since: others would show it at its old places.
void leaveOutOldPlaces(ZrDbImpDatabase& drawing, std::set<const ZrDbStub*>& leftOut);

} // namespace zr
