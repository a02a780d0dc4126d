// The list of classes that exchange files begin with. Other programs drop or refuse objects without one.
#pragma once

class ZrDbImpDatabase;

namespace zr
{

class GroupWriter;
class WrittenScales;

// For a drawing that came from another program: its own classes, and those of what was added here. Nobody
// else needs them.
void writeClasses(GroupWriter& out, ZrDbImpDatabase& drawing, int version, const WrittenScales* scales);

} // namespace zr
