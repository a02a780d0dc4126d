// Most of a large drawing are lines: workers write thousands of them side by side, each a piece of the file.
#pragma once

#include <functional>
#include <span>

struct ZrDbStub;

namespace zr
{

class GroupWriter;
class ObjectWriter;

// Writes all of these, in their order, as `objects` would. What isn't a plain line, `writeOther` has to
// write.
void writeWithLinesAhead(GroupWriter& out, const ObjectWriter& objects, std::span<ZrDbStub* const> entities,
                         const std::function<void(ZrDbStub&)>& writeOther);

} // namespace zr
